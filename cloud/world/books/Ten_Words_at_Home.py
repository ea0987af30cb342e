"""Words for things in every room."""
from book import *
from series import first_words

book("Ten Words at Home", "EarlyReading", "Tallowin", "A bed, a cup, a key: touch them, hear them, and catch their letters!", kind="Toddler", pace=0.75)
first_words.tell("bedroom", "What is in the house? Touch it!", "Everything is in its place. Well done!",
                 "bed chair door cup jar book key bell pen hat".split(), test="cup")
