"""For the very first readers: four animals of the farm. A touch makes them speak."""
from book import *
from series import farm

book("Who Says Moo?", "EarlyReading", "Tallowin", "Four animals of the farm and what they say.", pace=0.75)
farm.tell("en")
