"""The first words, with games: match pairs, put letters in order, and find hidden words."""
from book import *

book("Bella Can Spell", "EarlyReading", "Tallowin", "Bella’s cat is hiding. Spell, and you will find out where!", kind="Toddler",
     pace=0.75)

bella = dict(shirt=BLUE)


def block(letter, x, y, colour, size=130):
    return (box(x - size / 2, y - size / 2, size, size, 20, colour) + box(x - size * 0.38, y - size * 0.38, size * 0.76, size * 0.76, 12, PAPER)
            + write([letter], x, y, size * 0.62, colour))


def tile(word):
    """A card with a word or number, large enough to be read."""
    return art(180, 180, write([word], 90, 90, 110 if word.isdigit() else 54, BLUE))


cover("art_room", friend("bear", 512, 930, 470, "cheer", **bella), *(block(letter, x, y, colour) for letter, x, y, colour in (
    ("c", 130, 850, RED), ("a", 270, 850, GREEN), ("t", 850, 850, "#7a3fa0"))), put("cat", 850, 715, 150), middle=160)

page(whole("Bella plays hide-and-seek with her cat. She counts: “One, two, three!”", "classroom", friend("bear", 512, 800, 400, "hold", mood="asleep", **bella),
           glides(art(170, 170, put("cat", 85, 85, 170, flip=True)), (700, 690), (905, 690), seconds=3), below=True, says={"bear": "One, two, three!", "cat": "Shh!"}))
page(whole("", "classroom", finds_pairs(*((tile(word), tile(number)) for word, number in (("one", "1"), ("two", "2"), ("three", "3"))), ask="Which belong together?")))
page(whole("“Here I come!” But where is the cat? How do you spell “cat”?", "kitchen", friend("bear", 512, 800, 400, "point", mood="surprised", **bella),
           below=True, says={"bear": "Where are you?"}))
page(whole("", "meadow", learns_word("cat")))
page(whole("", "meadow", spells("cat", "dog", level="first")))
page(whole("Is she in the tree? No, that’s an owl! Is she under the hat?", "forest", put("deciduous-tree", 690, 560, 470), put("owl", 690, 470, 130),
           friend("bear", 300, 800, 360, "point", **bella), put("top-hat", 480, 760, 120), below=True, says={"bear": "Is that you, cat?"}))
page(whole("", "forest", spells("hat", "xo", level="last", on="forest")))
page(whole("No, that’s a mouse! And she has three letters.", "forest", friend("bear", 300, 800, 360, "hold", **bella),
           rocks(art(230, 250, put("top-hat", 120, 70, 140) + put("mouse", 115, 175, 150)), 680, 640, 250, by=3),
           *(block(letter, x, 740, colour, 90) for letter, x, colour in (("t", 840, "#7a3fa0"), ("c", 530, RED), ("a", 940, GREEN))),
           below=True, says={"bear": "Hello, mouse!"}))
page(whole("", "classroom", makes_words("cat", "cat", "at", "act")))
page(whole("Four words are hiding, too. One of them says where the cat is!", "forest", friend("bear", 512, 800, 400, "hold", **bella),
           put("magnifying-glass-tilted-left", 690, 620, 150), below=True, says={"bear": "Let me see…"}))
page(whole("", "classroom", searches_words(["debr", "dkhf", "gxos", "orfi"], "fox", "frog", "fish", "bed", ask="Find fox, frog, fish and bed!")))
page(whole("The last word was “bed”. And there she is! Good night, Bella. Good night, cat!", "nursery", in_bed("bear", 540, 450, 620),
           animal("cat", 660, 450, 150, mood="asleep"), below=True, says={"bear": "Found you… good night!", "cat": "Purr, purr."}))
