"""For the very first readers: a day at school, and what there is to do."""
from book import *

book("A Day at School", "EarlyReading", "Tallowin", "Write, count, play and spell with Bella the bear and her friends.", kind="Toddler",
     pace=0.75)

bella = dict(shirt=BLUE)
cover("classroom", friend("bear", 512, 900, 520, "wave", **bella), middle=160)

page(whole("Bella goes to school. Her friends are there!", "playground", friend("bear", 340, 800, 380, "wave", **bella),
           friend("rabbit-face", 700, 800, 340, shirt=YELLOW), below=True))
page(whole("", "classroom", writes("B", "B, ball")))
page(whole("", "classroom", traces("b")))
page(whole("“How many balloons are there?” asks Bella.", "playground", friend("bear", 380, 800, 380, "point", **bella),
           *(put("balloon", x, y, 150) for x, y in ((640, 420), (760, 360), (860, 470))), below=True))
page(whole("", "playground", counts(5)))
page(whole("", "meadow", finds_colour("red", "blue", "yellow", "green")))
page(whole("Now they are drawing. What will it be?", "classroom", friend("bear", 512, 800, 400, "hold", **bella), below=True))
page(whole("", "night", joins_dots("M50 2L36 36L0 39L27 62L19 97L50 78L81 97L73 62L100 39L64 36Z", "#ffd21f", "A star!",
                                   '<circle cx="42" cy="50" r="3.4"/><circle cx="58" cy="50" r="3.4"/><path d="M41 60Q50 69 59 60" '
                                   'fill="none" stroke="#000" stroke-width="2.4" stroke-linecap="round"/>')))
page(whole("", "classroom", draws("house")))
page(whole("", "classroom", paints("house", "fish")))
page(whole("Look what Bella has painted!", "classroom", friend("bear", 512, 800, 400, "cheer", **bella), below=True))
page(whole("", "classroom", rubs_free("beach", friend("bear", 300, 400, 190, "wave", **bella), put("sailboat", 560, 250, 90))))
page(whole("", "classroom", puts_together("farm", put("cow", 240, 370, 130), put("duck", 470, 380, 80), put("pig", 610, 350, 90))))
page(whole("", "farm", finds_differences("farm", (800, 260, 120, "kite", "balloon"), (520, 860, 170, "cow", "ox"),
                                         (800, 880, 120, "hatching-chick", None), (420, 640, 130, None, "dog"),
                                         (240, 880, 120, "tulip", "sunflower"))))
page(whole("", "classroom", finds_pairs(("one", "1"), ("two", "2"), ("three", "3"), ask="Which belong together?")))
page(whole("A cat sits at the window. How do you spell it?", "classroom", put("cat", 512, 640, 320), below=True))
page(whole("", "meadow", learns_word("cat")))
page(whole("", "meadow", spells("cat", "dog", level="first")))
page(whole("", "classroom", makes_words("cat", "cat", "at", "act")))
page(whole("", "classroom", searches_words(["cats", "oxxu", "wx n", "bedx"], "cat", "sun", "cow", "bed",
                                            ask="Find cat, sun, cow and bed!", on="meadow")))
page(whole("The bell rings. Goodbye, school! See you tomorrow!", "evening", friend("bear", 340, 800, 380, "wave", **bella),
           friend("rabbit-face", 700, 800, 340, "wave", shirt=YELLOW), below=True))
