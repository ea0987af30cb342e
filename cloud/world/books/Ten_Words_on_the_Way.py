"""Words for all that drives, flies and rolls."""
from book import *
from series import first_words

book("Ten Words on the Way", "EarlyReading", "Tallowin", "A bus, a boat, a rocket: touch them, hear them, and catch their letters!", kind="Toddler", pace=0.75)
first_words.tell("mountains", "What can you see on the way? Touch it!", "We are there! Well done!",
                 "car bus boat train rocket kite ball drum moon star".split(), test="bus")
