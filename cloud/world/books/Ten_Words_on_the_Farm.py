"""Words for those who live on a farm."""
from book import *
from series import first_words

book("Ten Words on the Farm", "EarlyReading", "Tallowin", "A cow, a pig, a duck: touch them, hear them, and catch their letters!", kind="Toddler", pace=0.75)
first_words.tell("farm", "What is on the farm? Touch it!", "The animals say: “Well done!”",
                 "cow pig horse goat duck egg dog cat tree bee".split(), test="pig")
