"""For children who can't read yet: a day at school, with its activities. "Bella Can Spell" continues with
words."""
from book import *

book("A Day at School", "EarlyReading", "Tallowin", "The school bell is gone! Write, count, draw and play with Bella the bear until it rings.",
     kind="Toddler", pace=0.75)

bella = dict(shirt=BLUE)
cover("classroom", friend("bear", 512, 900, 520, "wave", **bella), middle=160)

page(whole("Bella is at school. But where is the school bell?", "playground", friend("bear", 340, 800, 380, "wave", mood="surprised", **bella),
           friend("rabbit-face", 700, 800, 340, shirt=YELLOW, mood="surprised"), bobs("question-mark", 520, 480, 110, by=12), below=True,
           says={"bear": "Ding-dong? No. Where is it?", "rabbit": "I didn’t take it!"}))
page(whole("", "classroom", writes("B", "B, ball")))
page(whole("", "classroom", traces("b")))
page(whole("Is the bell up there? No, only balloons! How many are there?", "playground", friend("bear", 330, 800, 380, "point", mood="surprised", **bella),
           *(put("balloon", x, y, 150) for x, y in ((560, 300), (660, 210), (760, 310), (860, 210), (920, 340))), below=True,
           says={"bear": "Not here!"}))
page(whole("", "meadow", counts(5, on="meadow")))
page(whole("", "meadow", finds_colour("red", "blue", "yellow", "white")))
page(whole("Is it behind the easel? No, but there is paper! What will it be?", "art_room", drawing_board(512, 560, 330, 300), friend("bear", 250, 800, 350, "point", **bella),
           friend("rabbit-face", 800, 800, 320, "hold", shirt=YELLOW), below=True, says={"bear": "Not here, either!", "rabbit": "Look, paper!"}))
page(whole("", "night", joins_dots("M50 2L36 36L0 39L27 62L19 97L50 78L81 97L73 62L100 39L64 36Z", "#ffd21f", "A star!",
                                   '<circle cx="42" cy="50" r="3.4"/><circle cx="58" cy="50" r="3.4"/><path d="M41 60Q50 69 59 60" '
                                   'fill="none" stroke="#000" stroke-width="2.4" stroke-linecap="round"/>')))
page(whole("", "art_room", draws("house")))
page(whole("", "art_room", paints("house", "fish")))
page(whole("Is it under the paint? Rub, and you will see!", "art_room", friend("bear", 512, 800, 400, "cheer", **bella), below=True,
           says={"bear": "It must be somewhere."}))
page(whole("", "art_room", rubs_free("beach", friend("bear", 300, 400, 190, "wave", **bella), put("sailboat", 560, 250, 90))))
page(whole("", "classroom", puts_together("farm", put("cow", 240, 370, 130), put("duck", 470, 380, 80), put("pig", 610, 350, 90))))
page(whole("", "farm", finds_differences("farm", (600, 716, 110, None, "bell"), (460, 870, 190, "cow", "ox"),
                                         (880, 900, 120, "hatching-chick", None), (690, 900, 150, None, "dog"),
                                         (200, 890, 130, "tulip", "sunflower"), ask="Where is the bell? And what else is different?")))
page(whole("There it is! Bella rings the bell. Ding-dong! See you tomorrow!", "evening", friend("bear", 300, 800, 380, "cheer", **bella),
           friend("rabbit-face", 760, 800, 340, "wave", shirt=YELLOW), rocks("bell", 434, 500, 150, by=16, seconds=0.4),
           behind=bells("E5 C5 E5 C5", every=0.5), below=True, says={"bear": "Ding-dong!", "rabbit": "See you tomorrow!"}))
