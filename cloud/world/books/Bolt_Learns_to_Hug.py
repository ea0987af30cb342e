"""A robot practises hugging."""
from book import *

book("Bolt Learns to Hug", "Sci-Fi", "Jonas Weller", "Bolt the robot can do everything. Well, nearly everything.", featured=True)

ARMS = {"stand": "M-20 -40Q-32 -32 -30 -18M20 -40Q32 -32 30 -18", "hug": "M-20 -40Q-34 -44 -42 -34M20 -40Q34 -44 42 -34",
        "around": "M-20 -40Q-44 -42 -58 -26M20 -40Q32 -32 30 -18", "cheer": "M-20 -40Q-34 -46 -36 -62M20 -40Q34 -46 36 -62"}


MOUTHS = {"": "M-9 -64Q0 -56 9 -64", "sad": "M-8 -60Q0 -67 8 -60", "surprised": "M-3 -62a3 4 0 1 0 6 0a3 4 0 1 0 -6 0"}


def bolt(x, y, size, does="stand", mood="", sits=False):
    """A tin robot with a friendly face."""
    legs = ((-30, -12, 26, 11), (4, -12, 26, 11)) if sits else ((-15, -14, 10, 13), (5, -14, 10, 13))
    return (f'<g transform="translate({x} {y}) scale({size / 100})"{character_attribute("bolt", 0, -55, 70, 110)}><ellipse rx="34" ry="4" fill="#000" opacity=".15"/>'
            f'<path d="{ARMS[does]}" fill="none" stroke="#90a4ae" stroke-width="8" stroke-linecap="round"/>'
            + "".join(box(*leg, 3, "#78909c") for leg in legs) + box(-21, -48, 42, 37, 8, "#b0bec5")
            + box(-13, -40, 26, 16, 4, "#eceff1") + f'<circle cx="-6" cy="-32" r="3" fill="{RED}"/><circle cx="5" cy="-32" r="3" fill="{GREEN}"/>'
            + '<path d="M0 -98V-108M-6 -50H6" stroke="#78909c" stroke-width="4"/><circle cy="-110" r="4" fill="#ffc93c"/>' + box(-30, -82, 60, 16, 6, "#78909c")
            + box(-25, -98, 50, 47, 12, "#cfd8dc") + "".join(f'<circle cx="{x}" cy="-78" r="7.5" fill="#fff"/><circle cx="{x}" cy="-77" r="4" fill="#1c3a5b"/>'
                                                             for x in (-11, 11))
            + f'<path d="{MOUTHS[mood]}" fill="none" stroke="#1c3a5b" stroke-width="3" stroke-linecap="round"/></g>')


def lina(x, y, size, does="stand", mood=""):
    return friend("girl-medium-dark-skin-tone", x, y, size, does, shirt=YELLOW, trousers=BLUE, mood=mood)


def lamp(shade, light):
    """A floor lamp, 130 x 250."""
    return art(130, 250, f'<circle cx="65" cy="50" r="60" fill="#ffe27a" opacity="{light}"/>' + box(60, 70, 10, 168, 4, "#7a5a3c") + box(28, 236, 74, 12, 6, "#7a5a3c")
               + f'<path d="M40 14H90L112 82H18Z" fill="{shade}"/>')


cover("town", bolt(512, 930, 560, "hug"), colour="#1c6bb5")

page(whole("Bolt was a new robot. He could count to a million, and he could boil an egg without looking.", "kitchen",
           bolt(512, 950, 460, "cheer"), put("egg", 678, 640, 80), says={"bolt": "One, two, three… one million!"}))
page(
    wide("But he couldn’t hug. “It’s easy,” said Lina. “You do it with your arms.”", "playground", bolt(600, 480, 230, mood="sad"),
         lina(350, 480, 200, "cheer"), says={"bolt": "My arms are very new.", "girl": "Like this!"}),
    small("Bolt hugged a lamp. It went out.", "nursery", bolt(190, 480, 250, "hug", "surprised"),
          turns_into(lamp("#ffc93c", 0.6), lamp("#8a8fa8", 0), 305, 345, seconds=0.15, after=2.2), says={"bolt": "Sorry, lamp!"}),
    small("Bolt hugged a tree. It said nothing.", "forest", put("deciduous-tree", 320, 320, 290), bolt(170, 480, 250, "hug"),
          says={"bolt": "Hello, tree."}))
page(
    wide("Bolt hugged the postman. All the letters flew away.", "town", bolt(300, 480, 240, "hug", "surprised"),
         friend("man-medium-light-skin-tone", 470, 480, 240, "cheer", shirt=BLUE, trousers="#3a4a63", mood="surprised"),
         on("letters", blows("envelope", 50)), says={"bolt": "Sorry! Sorry! Sorry!", "man": "My letters!"}),
    wide("“Too hard,” said Lina. “Too stiff. And much too early in the morning.”", "town", bolt(760, 480, 230, mood="sad"),
         lina(500, 480, 200, "point", "cross"), says={"bolt": "I will practise.|practice.", "girl": "Ouch!"}))
page(whole("In the afternoon Lina fell off her scooter. It hurt, and she cried.", "playground", lina(400, 950, 340, "sit", "weeping"),
           put("kick-scooter", 730, 870, 250, turn=124), weeps((372, 740), (428, 740), 900, size=24), says={"girl": "Ouch, my knee!"}))
page(whole("Bolt sat down beside her. He didn’t count. He didn’t beep. He put one arm around her, very slowly.", "evening",
           lina(400, 950, 350, "sit", "sad"), bolt(610, 950, 430, "around", "sad", sits=True), says={"girl": "Stay with me.", "bolt": "I’m here."}))
page(
    wide("“That,” said Lina after a while, “was a hug.”", "evening", lina(400, 480, 210), bolt(530, 480, 250, "around"),
         on("hug", rises("red-heart", 40)), says={"girl": "One more, please!", "bolt": "Again?"}),
    wide("Bolt wrote it down: warm, slow, and one is never enough.", "bedtime", bolt(300, 480, 250, "hug"), put("notebook", 450, 400, 110),
         on("enough", pops("red-heart", 620, 370, 130, sound=bells("E5 G5 C6"))), says={"bolt": "Come here, you!"}))
