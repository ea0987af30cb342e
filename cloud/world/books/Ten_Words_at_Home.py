"""Words for things in every room."""
from book import *
from series import first_words

book("Ten Words at Home", "EarlyReading", "Tallowin", "A shoe, a cup, a key: touch them, hear them, and catch their letters!", kind="Toddler", pace=0.75)
first_words.tell("bedroom", "What is in the house? Touch it!", "shoe chair door cup jar book key bell pen hat".split(), "cup",
                 whole("Don’t drink it! There’s a frog in the cup!", "kitchen", put("frog", 500, 560, 250), put("hot-beverage", 512, 730, 420)),
                 "Who is in the bed? The cat!\nWhat is on her head? The hat!",
                 "nursery", in_bed("cat-face", 560, 640, 640), put("top-hat", 350, 602, 130, turn=-12), put("closed-book", 190, 900, 110),
                 put("hot-beverage", 340, 930, 100), rhymes("cat", "hat"), says={"cat": "Purr, purr."})
