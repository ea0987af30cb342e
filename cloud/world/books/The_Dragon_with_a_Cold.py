"""Narrated, with much that moves: a dragon sneezes, and the village below is rather glad of it."""
from book import *

book("The Dragon with a Cold", "FairyTales", "Rosa Finch",
     "Ember is a small dragon with a big cold. When she sneezes, things get warm.", featured=True)


def ember(x, y, size, asleep=False):
    eye = ('<ellipse cx="20.5" cy="-38" rx="6.5" ry="5" fill="#00ab47"/><path d="M15.5 -39.5q5 5 10 0" fill="none" stroke="#2b2420" stroke-width="2.4"/>'
           if asleep else "")
    return put("dragon", x, y, size, flip=True) + f'<g transform="translate({x} {y}) scale({size / 128})">{eye}</g>'


# A washing line across a small frame.
LINE = ('<path d="M78 356V236M428 356V236" stroke="#8a5a2b" stroke-width="9" stroke-linecap="round"/>'
        '<path d="M78 242Q252 268 428 242" fill="none" stroke="#fffdf4" stroke-width="4"/>')

cover("mountains", ember(470, 720, 520), put("fire", 840, 640, 170, turn=70), colour="#2a7f3b")

page(whole(
    "Ember was a very small dragon on a very high hill. One morning she woke up with a very big cold.",
    "mountains", ember(500, 720, 470), weeps((704, 640), (722, 636), 880), behind=air(), says={"dragon": "Ah… ah…"}))

page(
    wide("“Ah… ah… ACHOO!” Out flew smoke, and sparks, and a little fire.",
         "mountains", ember(240, 340, 250),
         on("ACHOO", puffs("fire sparkles dashing-away", 370, 320, 900, 200, 420, size=70)), says={"dragon": "Achoo!"}),
    small("Down in the village it had rained all week. Nothing would dry.",
          "town", LINE, put("t-shirt", 150, 300, 110), put("socks", 255, 300, 90), put("jeans", 360, 305, 110), falls("droplet", 26)),
    small("“ACHOO!” Now the washing was dry, and it smelled of summer.",
          "town", LINE, put("t-shirt", 150, 300, 110), put("jeans", 360, 305, 110), rocks("socks", 255, 300, 90),
          turns_into("cloud-with-rain", "sun", 430, 200, 90, after=1),
          on("summer", falls("blossom", 34))))

page(
    wide("In the square stood a big bowl of corn. “ACHOO!” Pop! Pop-pop! POP!",
         "town", put("ear-of-corn", 330, 420, 90), put("ear-of-corn", 700, 420, 90, flip=True), put("bowl-with-spoon", 512, 410, 170),
         on("Pop", pours("cloud", 512, 330, 470, size=44, left=150, right=880))),
    small("“More!” cried the children.",
          "town", friend("girl-medium-skin-tone", 120, 470, 210, "cheer", shirt=RED, trousers=BLUE),
          friend("boy-dark-skin-tone", 260, 470, 200, "jump", shirt=YELLOW, trousers="#5a6b7d"),
          friend("girl-light-skin-tone", 395, 470, 210, "cheer", shirt=GREEN, trousers="#7a4b8c"),
          says={"girl": ["More! More!", "Me too!"], "boy": "Pop, pop, pop!"}),
    small("She warmed the soup. She lit the lamps.",
          "night", ember(105, 380, 180), rocks(art(200, 230, "".join(put("fire", x, 185, 80) for x in (60, 100, 140)) + put("pot-of-food", 100, 85, 170)), 310, 360, 230, by=2, seconds=0.2),
          on("lamps", pops("red-paper-lantern", 430, 220, 110)), says={"dragon": "Soup is ready!"}))

page(whole(
    "That night they all sat around Ember and were warm, even the mayor’s toes.",
    "night", ember(500, 690, 300), friend("old-man-light-skin-tone", 170, 930, 250, "sit", shirt="#7a4b8c", trousers="#3a4a63"),
    friend("girl-medium-skin-tone", 350, 960, 210, "sit", shirt=RED, trousers=BLUE),
    friend("boy-dark-skin-tone", 680, 960, 210, "sit", shirt=YELLOW, trousers="#5a6b7d"),
    friend("old-woman-medium-skin-tone", 850, 930, 240, "sit", shirt="#cf7a9b", trousers="#8d5a70"),
    sparks("fire", 440, 570, 350, 820, size=20), behind=air(softness=0.02),
    says={"dragon": "Come closer!", "old-man": "My toes are warm!", "girl": "So warm!", "boy": "I’m toasty!", "old-woman": "Bless you, dear!"}))

page(
    small("Grandmother Rose brought tea with honey.",
          "mountains", ember(150, 350, 190), friend("old-woman-medium-skin-tone", 390, 470, 210, "hold", shirt="#cf7a9b", trousers="#8d5a70"),
          bobs("hot-beverage", 390, 395, 60, by=4), says={"dragon": "Thank you. Sniff.", "old-woman": "Drink it up, dear!"}),
    small("Ember drank it all, and slept and slept.",
          "night", ember(210, 350, 230, asleep=True), bobs("zzz", 380, 250, 70, by=8, seconds=1.2), says={"dragon": "Zzz… achoo… zzz!"}),
    wide("In the morning her cold was gone. Now the village was cold instead.",
         "snow", put("house", 200, 310, 210), put("house-with-garden", 800, 310, 210), friend("old-man-light-skin-tone", 500, 470, 180, "hold",
                                                                                             shirt="#7a4b8c", trousers="#3a4a63", mood="sad"),
         falls("snowflake", 26), says={"old-man": "Brr! My toes!"}))

page(
    wide("So the mayor wrote a letter.", "town", friend("old-man-light-skin-tone", 170, 480, 230, "point", shirt="#7a4b8c", trousers="#3a4a63", mood="sad"),
         '<path d="M330 140H890V470H330Z" fill="#fffdf6" stroke="#ecd9b4" stroke-width="4"/>', put("fountain-pen", 850, 430, 80),
         letter("Dear Ember, we hope you are well. We are not. We are cold. Please come to tea. There will be cake.", 360, 165, 29, 32),
         says={"old-man": "I must write to her."}),
    wide("Then he climbed up the hill, with something small in his pocket.", "mountains",
         trots(*steps("old-man-light-skin-tone", 200, shirt="#7a4b8c", trousers="#3a4a63"), (100, 385), (800, 330), seconds=7)))

page(whole(
    "“Dear Ember,” he said, and he bowed, “would you like some pepper?”",
    "mountains", ember(270, 740, 400), friend("old-man-light-skin-tone", 740, 930, 340, "hold", shirt="#7a4b8c", trousers="#3a4a63"),
    on("pepper", pops("hot-pepper", 740, 830, 120, sound=bells("G5 E6"))), says={"dragon": "Pepper? Ah… ah… achoo!", "old-man": "A little pepper?"}))
