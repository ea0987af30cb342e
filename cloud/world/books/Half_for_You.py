"""Halves, quarters and eighths of a pizza."""
from math import cos, pi, sin

from book import *

book("Half for You", "Math", "Benny Quill", "Mila has one pizza. Then the doorbell rings, and rings, and rings.", featured=True)

BELL = bells("E5 C5", every=0.4)
MILA = "girl-medium-skin-tone", RED
BEN = "boy-medium-light-skin-tone"
CHILDREN = (MILA, ("boy-light-skin-tone", GREEN), ("girl-dark-skin-tone", YELLOW), (BEN, BLUE), (BEN, "#e8743b"), (BEN, "#2a8f7f"), (BEN, "#7a4b8c"), (BEN, "#cf7a9b"))


def pizza(x, y, size, parts):
    """A pizza, cut into this number of parts."""
    def slice_of(radius, colour):
        return f'<path d="M0 0L0 {-radius}A{radius} {radius} 0 0 1 {radius * sin(turn):.2f} {-radius * cos(turn):.2f}Z" fill="{colour}"/>'

    turn = 2 * pi / parts
    salami = "".join(f'<circle cx="{far * sin(at):.1f}" cy="{-far * cos(at):.1f}" r="4.4" fill="#c8402f"/>'
                     for i in range(16 // parts) for far, at in (((32, 18)[i % 2], pi / 8 * (i + 0.5)),))
    whole = '<circle r="50" fill="#d9965a"/><circle r="43" fill="#ffd93b"/>'
    piece = (whole if parts == 1 else slice_of(50, "#d9965a") + slice_of(43, "#ffd93b")) + salami
    away = 0 if parts == 1 else 4
    return f'<g transform="translate({x} {y}) scale({size / 110})"><circle r="58" fill="#fff" stroke="#c9dbe2" stroke-width="2"/>' + "".join(
        f'<g transform="rotate({360 / parts * i}) translate({away * sin(turn / 2):.2f} {-away * cos(turn / 2):.2f})">{piece}</g>' for i in range(parts)) + "</g>"


def children(many, y, size, apart, does="hold", middle=502, moods=()):
    """The first `many` of the CHILDREN. If there are fewer `moods` than children, the children on the right
    get them."""
    return "".join(friend(who, middle + (i - (many - 1) / 2) * apart, y, size * (0.8 if i > 3 else 1), does, shirt=shirt, trousers="#3a4a63",
                          mood=dict(enumerate(moods, many - len(moods))).get(i, ""))
                   for i, (who, shirt) in enumerate(CHILDREN[:many]))


def grandpa(x, y, size, does):
    return friend("old-man-medium-skin-tone", x, y, size, does, shirt="#5a6b7d", trousers="#6b4a2f")


cover("kitchen", friend(MILA[0], 190, 930, 400, "point", shirt=MILA[1], trousers="#3a4a63"), friend(BEN, 834, 930, 400, "point", shirt=BLUE, trousers="#3a4a63", flip=True),
      pizza(512, 640, 400, 4), colour="#cf3a2c")

page(whole("Mila had one pizza. It was round, it was hot, and it was hers.", "kitchen", children(1, 950, 380, 0, middle=250), pizza(640, 720, 440, 1),
           says={"girl-medium": "It’s mine!"}))
page(
    wide("Ding-dong! It was Sam. “Half for you,” said Mila, “and half for me.”", "kitchen", children(2, 480, 220, 560), pizza(502, 340, 230, 2),
         says={"girl-medium": "Half for you!", "boy-light": "Mmm!"}),
    wide("Ding-dong! It was Noor, and it was Ben. Now everybody got a quarter.", "kitchen", children(4, 488, 180, 210), pizza(502, 230, 170, 4),
         says={"girl-medium": "A quarter each!", "boy-light": "A quarter for me!", "girl-dark": "Hello, Mila!", "boy": "I can smell pizza!"}))
page(whole("Ding-dong! In came Ben’s four little brothers. So they cut the pizza into eight pieces.", "kitchen", children(8, 950, 230, 116),
           pizza(502, 510, 370, 8), says={"girl-medium": "Eight pieces!", "boy-light": "An eighth for me!", "girl-dark": "Yum!",
                 "boy": ["These are my brothers.", "I’m hungry!", "Me too!", "And me!", "Pizza!"]}))
page(
    wide("“An eighth is rather small,” said the smallest brother.", "kitchen", children(8, 485, 180, 112, "stand", moods=["sad"]),
         says={"girl": "But it’s good!", "boy": ["So small!", "One bite!", "Very small!"]}),
    wide("Ding-dong! “Oh no!” cried all eight of them.", "kitchen", children(8, 485, 180, 112, "cheer", moods=["afraid", "surprised"] * 4),
         on("no", pops("bell", 502, 220, 90, sound=BELL)), says={"girl": "Who is it now?", "boy": "Oh no!"}))
page(whole("But it was Grandpa, with three more pizzas! “Half for you,” said Mila again, “and half for you, and half for you…”", "kitchen",
           grandpa(170, 950, 380, "hold"), *(pizza(400 + 215 * i, y, 200, parts) for i, y, parts in ((0, 560, 8), (1, 560, 2), (0, 780, 2), (1, 780, 2))),
           children(1, 950, 330, 0, middle=860), says={"old-man": "Pizza for everybody!", "girl-medium": "Half for you!"}))
page(whole("And what did Grandpa get? Eight kisses. Whole ones.", "kitchen", grandpa(502, 880, 430, "cheer"), children(8, 975, 200, 122),
           on("kisses", rises("red-heart", 60)),
           says={"old-man": "One kiss, two kisses… eight!", "girl": "Thank you, Grandpa!", "boy": "Thank you, Grandpa!"}))
