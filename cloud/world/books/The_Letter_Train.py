"""The child writes the letters A to Z. Each letter is the ticket of a new passenger: A is the ticket of the
apple. Next to it, a scene in the carriage tells of other things with this letter, such as an ant."""
from kit.words import ALPHABET, WORDS

from book import *

book("The Letter Train", "Language", "Edda Birk", "Write the letters from A to Z, and everybody can get on: the ant, the bear… no, wait. The apple, the ball, the cat!",
     kind="Toddler", pace=0.75)

COACHES = ("#ffd9d2", "#fff3b8", "#dff2c4", "#cfe8fb", "#ffe1bd", "#e6d6f5")
ON_THE_WAY = {"d": "The cat won’t sit beside the dog.", "h": "The goat looks at the hat. “Don’t you dare!”",
              "l": "The lion wants the window seat. Nobody says no.", "p": "The owl wants to sleep. The pig wants to sing.",
              "t": "The tree won’t fit in. It can stand on the roof.", "x": "The whale needs a bigger ticket."}
CHUFF = marimba("C4 G4 C4 G4", every=0.3)


def carriages(last, y=800):
    """The engine, and the last three passengers, each behind a window. Only the tree has to stay outside."""
    names = [ALPHABET[letter] for letter in "abcdefghijklmnopqrstuvwxyz"[:last]][-3:]
    return put("locomotive", 860, y, 240, flip=True) + "".join(
        coach(640 - 225 * i, y, 235, "" if name == "tree" else WORDS[name], COACHES[(last - i) % 6])
        + (put(WORDS[name], 640 - 225 * i, y - 152, 150) if name == "tree" else "") for i, name in enumerate(reversed(names)))


def shakes(drawing, x, y, size):
    """Moves a little up and down, as in a train."""
    return bobs(drawing, x, y, size, by=5, seconds=0.3)


def carriage(wall):
    """The inside of a carriage, 497 x 497: a bench under a window."""
    window = sky(330, 130) + hill([(0, 100), (110, 78), (220, 102), (330, 84)], "#8ccf6e", 130)
    return (box(0, 0, 497, 497, 0, wall) + box(73, 113, 350, 150, 18, mix(wall, "#7a4a2b", 0.55)) + f'<svg x="83" y="123" width="330" height="130">{window}</svg>'
            + box(0, 440, 497, 57, 0, mix(wall, "#7a4a2b", 0.4)) + box(36, 290, 425, 110, 22, "#c9463a") + box(24, 375, 449, 46, 16, "#a9342b")
            + box(50, 421, 18, 40, 4, "#7a4a2b") + box(429, 421, 18, 40, 4, "#7a4a2b"))


def ticket(letter, wall):
    notches = "".join(f'<circle cx="{x}" cy="248" r="26" fill="{wall}"/>' for x in (68, 428))
    return (box(0, 0, 497, 497, 0, wall) + box(68, 78, 360, 340, 24, "#fffdf6") + notches + write([letter.upper()], 248, 248, 270, BLUE))


def jam(x, y):
    return put("jar", x, y, 74) + box(x - 24, y + 4, 48, 29, 8, "#c2203c", 'opacity=".85"')


FLOOD = '<path d="M0 330q31 -24 62 0t62 0t62 0t62 0t62 0t62 0t62 0t63 0V497H0Z" fill="#4fb2dc" opacity=".8"/>'

# The inside of the carriage for each letter: the text, and the drawings.
INSIDE = {
    "a": ("The apple sits down. “Ah!” says an ant.", put("red-apple", 180, 335, 120), shakes("ant", 350, 420, 110)),
    "b": ("The ball bounces on the bear. Boing!", friend("bear", 248, 485, 220, "stand", shirt=BLUE, mood="surprised"),
          bobs("soccer-ball", 248, 190, 80, by=50, seconds=0.4)),
    "c": ("The cat carries a cake. Careful!",
          shakes(art(300, 260, friend("cat-face", 150, 250, 240, "hold", shirt=RED, mood="afraid") + put("birthday-cake", 150, 190, 100)), 248, 350, 300)),
    "d": ("The dog drums all day. Dum, dum, dum!", friend("dog-face", 248, 480, 240, "cheer", shirt=GREEN), shakes("drum", 248, 430, 120)),
    "e": ("Eek! The egg has eyes!", turns_into("egg", "hatching-chick", 248, 330, 170, after=1.5)),
    "f": ("The fish has found four flowers.", *(put("tulip", x, 345, 100) for x in (90, 170, 330, 410)), shakes("tropical-fish", 248, 400, 150)),
    "g": ("The goat gets a gift. Gulp! It’s gone.", animal("goat", 320, 370, 220), turns_into("wrapped-gift", "ribbon", 130, 400, 110, after=2.5)),
    "h": ("The hat hops. Hello, hamster!",
          bobs(art(220, 270, friend("hamster", 110, 262, 210, "wave") + put("top-hat", 110, 52, 110)), 248, 345, by=30, seconds=0.3)),
    "i": ("The ice feels ill. It’s too hot in here!", put("ice", 230, 330, 160), put("thermometer", 360, 340, 110), weeps((190, 390), (270, 390), 480)),
    "j": ("Who juggles jars of jam? A joker!", friend("man-medium-skin-tone", 248, 485, 230, "cheer", shirt="#8a44c8", trousers=YELLOW),
          bobs(art(80, 80, jam(40, 40)), 165, 200, by=40, seconds=0.4), jam(248, 165), jam(335, 210)),
    "k": ("The kangaroo kisses the kite.", put("kangaroo", 310, 370, 230), put("kite", 140, 320, 140), on("kisses", pops("kiss-mark", 160, 300, 60))),
    "l": ("The lion licks a long lollipop.", friend("lion", 248, 480, 260, "hold", shirt=BLUE), shakes("lollipop", 300, 370, 110)),
    "m": ("The moon and the mouse drink milk.", friend("mouse-face", 150, 480, 220, "hold", shirt=RED), shakes("last-quarter-moon-face", 350, 340, 150),
          put("glass-of-milk", 150, 415, 70), put("glass-of-milk", 260, 350, 70)),
    "n": ("The nest is noisy. No naps now!", shakes("nest-with-eggs", 248, 370, 240), rises(notes(34), top=110, bottom=260)),
    "o": ("The owl offers an orange to an octopus.", put("owl", 130, 340, 170), put("octopus", 370, 350, 190), glides("tangerine", (190, 390), (290, 410), 70, seconds=2.5)),
    "p": ("The pig plays the piano. Plink, plonk!", friend("pig-face", 248, 470, 250, "cheer", shirt="#8a44c8"),
          put("musical-keyboard", 248, 415, 160),
          rises(notes(34), top=110, bottom=260)),
    "q": ("“Quiet!” says the queen. “Quack!” says the duck.", friend("princess-medium-skin-tone", 340, 485, 260, "point", shirt=RED, flip=True, mood="cross"),
          shakes("duck", 130, 390, 130)),
    "r": ("The rabbit races on roller skates.",
          glides(art(220, 270, friend("rabbit-face", 110, 236, 210, "cheer", shirt=YELLOW) + put("roller-skate", 86, 236, 52) + put("roller-skate", 134, 236, 52)),
                 (110, 350), (380, 350), seconds=2)),
    "s": ("The sun is too sunny. She needs sunglasses!", put("sun-with-face", 248, 320, 230), on("sunglasses", pops("sunglasses", 248, 305, 130))),
    "t": ("The tree takes two tickets.", put("deciduous-tree", 248, 320, 270), put("ticket", 130, 420, 100, turn=-15), shakes("ticket", 370, 420, 100)),
    "u": ("Who is under the umbrella? A unicorn!", put("unicorn", 248, 390, 170), rocks("umbrella", 248, 260, 210, by=5)),
    "v": ("The violin plays. The volcano says: very nice!", put("volcano", 248, 194, 118), shakes("violin", 248, 350, 170), rises(notes(34), top=270, bottom=330)),
    "w": ("The whale wants water. Wow!", FLOOD, shakes("spouting-whale", 248, 330, 240)),
    "x": ("The fox has a box. What’s in it? An ox!", friend("fox", 130, 480, 240, "point", shirt=BLUE), put("package", 340, 410, 150), on("ox", pops("ox", 340, 300, 150))),
    "y": ("Yippee! The yarn plays with a yo-yo.", put("yarn", 170, 360, 150), bobs("yo-yo", 340, 340, 110, by=70, seconds=0.6)),
    "z": ("“Zzz,” says the zebra. “Zzz.”", animal("zebra", 230, 360, 230, mood="asleep"), bobs("zzz", 380, 230, 80, by=8, seconds=1.2)),
}


SAYS = {"a": {"ant": "Ah!"}, "c": {"cat": "Careful!"}, "j": {"man": "Jam for everybody!"}, "n": {"nest": "Peep, peep!"}, "q": {"princess": "Quiet!"}, "z": {"zebra": "Zzz!"}}


def boards(letter):
    """Two frames: the ticket with the letter to write, and the scene in the carriage."""
    wall = COACHES["abcdefghijklmnopqrstuvwxyz".index(letter) % 6]
    text, *things = INSIDE[letter]
    return (small("", ticket(letter, wall), writes(letter.upper(), f"{letter.upper()}, {ALPHABET[letter]}", on="meadow")),
            small(text, carriage(wall), *things, behind=CHUFF, says=SAYS.get(letter, {})))


cover("meadow", carriages(3))

page(whole("The letter train is waiting. Write a letter, and somebody gets on!", "meadow", carriages(0)))
for number, (one, other) in enumerate(zip("acegikmoqsuwy", "bdfhjlnprtvxz"), 1):
    page(*boards(one), *boards(other))
    if other in ON_THE_WAY:
        page(whole(ON_THE_WAY[other], "meadow", carriages(2 * number), behind=CHUFF))
page(whole("All aboard? Then off we go! “Where to?” asks the zebra.", "evening",
           glides(art(600, 200, f'<g transform="scale(.6) translate(0 -600)">{carriages(26)}</g>'), (310, 850), (690, 850), seconds=5), behind=CHUFF,
           says={"zebra": "Where to?"}))
