"""The first words: pairs, letters to put in order, and words that hide."""
from book import *

book("Bella Can Spell", "EarlyReading", "Tallowin", "Who sits at the window? Spell it! Make words, and find those that are hiding.", kind="Toddler",
     pace=0.75)

bella = dict(shirt=BLUE)


def block(letter, x, y, colour, size=130):
    return (box(x - size / 2, y - size / 2, size, size, 20, colour) + box(x - size * 0.38, y - size * 0.38, size * 0.76, size * 0.76, 12, PAPER)
            + write([letter], x, y, size * 0.62, colour))


cover("art_room", friend("bear", 512, 930, 470, "cheer", **bella), *(block(letter, x, y, colour) for letter, x, y, colour in (
    ("a", 190, 850, RED), ("b", 840, 850, GREEN), ("c", 840, 715, "#7a3fa0"))), middle=160)

page(whole("Bella looks at the words. She knows them all!", "classroom", friend("bear", 512, 800, 400, "point", **bella), below=True))
page(whole("", "classroom", finds_pairs(("one", "1"), ("two", "2"), ("three", "3"), ask="Which belong together?")))
page(whole("Who sits at the window? A cat! How do you spell it?", "kitchen", put("cat", 240, 470, 190), friend("bear", 640, 800, 380, "point", flip=True, **bella),
           below=True))
page(whole("", "meadow", learns_word("cat")))
page(whole("", "meadow", spells("cat", "dog", level="first")))
page(whole("", "classroom", makes_words("cat", "cat", "at", "act")))
page(whole("Now the words are hiding. Where is the fox? Where is the fish?", "forest", friend("bear", 512, 800, 400, "hold", **bella),
           put("magnifying-glass-tilted-left", 690, 620, 150), below=True))
page(whole("", "classroom", searches_words(["debr", "dkhf", "gxos", "orfi"], "fox", "frog", "fish", "bed", ask="Find fox, frog, fish and bed!")))
page(whole("The last word was “bed”. Good night, Bella!", "nursery", in_bed("bear", 540, 560, 620), below=True))
