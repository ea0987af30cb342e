"""For the very first readers: four animals of the farm. A touch makes them speak."""
from book import *

book("Who Says Moo?", "EarlyReading", "Tallowin", "Four animals of the farm and what they say.", pace=0.75, version=2)

cover("farm", put("cow", 512, 640, 480), middle=160)

for animal, name, sound in (("cow", "cow", "Moo"), ("duck", "duck", "Quack"), ("ewe", "sheep", "Baa"), ("rooster", "rooster", "Cock-a-doodle-doo")):
    page(whole(f"“{sound}!” says the {name}.", "farm", put(animal, 512, 640, 480), speaks((512, 640, 440, 440, say(f"{sound}!"))), below=True))
