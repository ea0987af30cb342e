"""Numbers to write and to count, up to a tenth birthday."""
from kit.words import COUNT

from book import *

book("Balloons for Ten", "Math", "Anna Sandholm", "Write the numbers from one to ten, and count the balloons. Somebody has a birthday!", kind="Toddler", pace=0.75)


def ben(x, y, size, does="stand"):
    return friend("boy-medium-light-skin-tone", x, y, size, does, shirt=BLUE, trousers="#6b4a2f")


def balloons(many):
    return "".join(put("balloon", 170 + 165 * (i % 5), 420 + 170 * (i // 5), 150) for i in range(many))


cover("playground", ben(512, 940, 420, "cheer"), put("balloon", 230, 600, 230), put("balloon", 800, 570, 230))

page(whole("It’s Ben’s birthday! How old is he? Write it down, one year after the other.", "playground", ben(512, 950, 400, "wave")))
for number in range(1, 10):
    page(whole("", box(0, 0, 1004, 1004, 0, "#cfe8fb"), balloons(number), writes(str(number), COUNT[number], on="playground")))
    if number in (3, 6, 9):
        page(whole("", box(0, 0, 1004, 1004, 0, "#fff3b8"), balloons(number), counts(number)))
    if number == 5:
        page(whole("Five! Is that all? No, he is older than that.", "playground", ben(512, 950, 400, "point"), balloons(5)))
page(whole("And one more makes ten. Happy birthday, Ben!", "playground", ben(330, 960, 340, "cheer"), put("birthday-cake", 680, 860, 230), balloons(10)))
page(whole("", box(0, 0, 1004, 1004, 0, "#fff3b8"), balloons(10), counts(10)))
page(whole("“And how old are you?” asks Ben. Show it with your fingers!", "evening", ben(330, 950, 400, "point"), put("hand-with-fingers-splayed", 720, 720, 300)))
