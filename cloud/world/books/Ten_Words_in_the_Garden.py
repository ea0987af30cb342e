"""Words for what grows and creeps outside."""
from book import *
from series import first_words

book("Ten Words in the Garden", "EarlyReading", "Tallowin", "An ant, a leaf, the sun: touch them, hear them, and catch their letters!", kind="Toddler", pace=0.75)
first_words.tell("garden", "What is in the garden? Touch it!", "ant bird flower leaf snail frog apple pear rain sun".split(), "sun",
                 "It rains on the ant. It rains on the pear.\nThe snail is at home, and she doesn’t care!",
                 "garden", put("snail", 560, 760, 330), put("pear", 250, 850, 150), put("ant", 840, 900, 110), falls("droplet", 34), rhymes("pear", "care"))
