"""Words for vehicles, toys, the moon and a star."""
from book import *
from series import first_words

book("Ten Words on the Way", "EarlyReading", "Tallowin", "A bus, a boat, a rocket: touch them, hear them, and catch their letters!", kind="Toddler", pace=0.75)
first_words.tell("mountains", "What can you see on the way? Touch it!", "car bus boat train rocket kite ball drum moon star".split(), "bus",
                 whole("The boat is tired. Today she takes the bus!", "town", put("sailboat", 500, 560, 270), put("bus", 512, 800, 420),
                       says={"sailboat": "One ticket, please!"}),
                 "The car and the bus are much too slow.\nWe take the rocket, and off we go!",
                 "night", put("automobile", 190, 880, 190), put("bus", 830, 870, 220), bobs("rocket", 480, 580, 360, by=40, seconds=0.9),
                 rhymes("slow", "go"))
