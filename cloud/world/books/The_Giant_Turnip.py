"""An old tale from the fields: everybody pulls, and the smallest makes the difference."""
from book import *

book("The Giant Turnip", "FolkTales", "Rosa Finch", "Grandpa’s turnip has grown so big that it takes everybody to pull it out.")

GRANDPA = dict(shirt="#5a6b7d", trousers="#6b4a2f")
GRANDMA = dict(shirt="#cf7a9b", trousers="#8d5a70")
ANNA = dict(shirt=RED, trousers=BLUE)
PULLERS = (("old-man-light-skin-tone", GRANDPA, 250), ("old-woman-light-skin-tone", GRANDMA, 235), ("girl-light-skin-tone", ANNA, 200))


def turnip(x, y, size, earth='<path d="M-62 6Q-52 -8 -40 -4Q-20 -9 0 -5Q20 -9 40 -4Q52 -8 62 6Z" fill="#8a5a3a"/>'):
    """The upper half of the turnip. The ground is at y."""
    leaves = "".join(f'<path d="M0 -52C{-30 * side} -80 {-42 * side} -96 {-30 * side} -118C{-12 * side} -106 {-4 * side} -78 0 -52Z" fill="{green}" '
                     f'transform="rotate({turn})"/>' for side, green, turn in ((1, "#4d9a3c", 0), (-1, "#5cb04d", 0), (1, "#3f8a34", 38)))
    return (f'<g transform="translate({x} {y}) scale({size / 100})">{leaves}<path d="M-50 0C-50 -44 -26 -58 0 -58C26 -58 50 -44 50 0Z" fill="#b35a9c"/>'
            f'<path d="M-50 0C-50 -12 -47 -22 -43 -30Q0 -18 43 -30C47 -22 50 -12 50 0Z" fill="#f6ecd9"/>{earth}</g>')


def pull(many, x, y, size=1.0, mood="cross"):
    """The first `many` of the PULLERS, from right to left."""
    return "".join(friend(who, x - i * 130 * size, y, tall * size, "point", mood=mood, **clothes) for i, (who, clothes, tall) in enumerate(PULLERS[:many]))


cover("farm", turnip(630, 880, 465), pull(1, 220, 930, 1.5, ""))

page(whole("Grandpa planted a turnip. “Grow, little turnip,” he said. “Grow big and sweet!”", "farm", friend(*PULLERS[0][:1], 330, 930, 400, "point", **GRANDPA),
           put("seedling", 650, 860, 130), says={"old-man": "Grow, little turnip!"}))
page(
    small("And it grew.", "farm", turnip(250, 460, 100)),
    small("And it grew.", "farm", turnip(250, 460, 230)),
    wide("And it GREW.", "farm", grows(art(420, 440, turnip(210, 430, 330)), (500, 400), (500, 275), size=420, times=3, seconds=2, after=0.6)))
page(
    wide("Grandpa pulled. He pulled and he pulled, but the turnip stayed where it was.", "farm", turnip(650, 470, 260), pull(1, 400, 480),
         says={"old-man": "Heave!"}),
    wide("Grandma pulled Grandpa, and Grandpa pulled the turnip. They pulled and they pulled. No!", "farm", turnip(650, 470, 260), pull(2, 400, 480),
         says={"old-man": "Heave! Ho!", "old-woman": "I’ve got you!"}))
page(
    wide("Anna pulled Grandma, Grandma pulled Grandpa, and Grandpa pulled the turnip. No!", "farm", turnip(720, 470, 260), pull(3, 470, 480),
         says={"old-man": "My poor back!", "old-woman": "Pull, everybody!", "girl": "I’m strong!"}),
    wide("The dog pulled Anna, and the cat pulled the dog. The turnip only wobbled.", "farm", rocks(art(300, 330, turnip(150, 325, 260)), 790, 305, 330, by=3, seconds=0.3),
         pull(3, 560, 480), put("dog", 185, 420, 120, flip=True), put("cat", 80, 430, 100, flip=True),
         says={"old-man": "It moved!", "old-woman": "Heave! Ho!", "girl": "One, two, three!"}))
page(whole("“May I help?” asked the mouse. Everybody laughed. But the mouse took hold of the cat’s tail…", "farm", put("mouse", 418, 762, 230, flip=True, turn=-24),
           put("cat", 640, 740, 380, flip=True), says={"mouse": "I can help!", "cat": "Careful with my tail!"}))
page(whole("…and they pulled, all together, and POP!", "farm", pull(3, 530, 940, 0.9, "surprised"), put("dog", 190, 890, 120, flip=True), put("cat", 100, 900, 100, flip=True),
           put("mouse", 35, 925, 55, flip=True),
           on("POP", grows(art(460, 640, turnip(230, 400, 330, "") + '<path d="M65 396C70 510 180 540 230 620C280 540 390 510 395 396Z" fill="#f6ecd9"/>'),
                           (760, 800), (740, 600), size=460, times=1.5, seconds=0.6, turn=18)),
           says={"old-man": "Hurray!", "old-woman": "Look at that!", "girl": "Pop!", "mouse": "That was me!"}))
page(whole("There was turnip soup on Monday, turnip pie on Tuesday and turnip cake on Wednesday. “Next year,” said Grandma, “we’ll plant peas.”",
           "kitchen", friend(PULLERS[1][0], 850, 950, 400, "point", flip=True, **GRANDMA),
           table(360, 760, 640, ("pot-of-food", -210, 190), ("pie", 0, 180), ("shortcake", 200, 170)), put("mouse", 360, 910, 110),
           on("peas", pops("pea-pod", 610, 890, 130)), says={"old-woman": "Who wants more soup?", "mouse": "More cake, please!"}))
