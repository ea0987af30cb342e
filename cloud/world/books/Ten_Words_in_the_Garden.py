"""Words for what grows and creeps outside."""
from book import *
from series import first_words

book("Ten Words in the Garden", "EarlyReading", "Tallowin", "An ant, a leaf, the sun: touch them, hear them, and catch their letters!", kind="Toddler", pace=0.75)
first_words.tell("garden", "What is in the garden? Touch it!", "The garden is full of words. Well done!",
                 "ant bird flower leaf snail frog apple pear rain sun".split(), test="sun")
