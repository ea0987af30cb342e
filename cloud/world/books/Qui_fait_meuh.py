"""French: four animals of the farm and what they say."""
from book import *
from series import farm

book("Qui fait meuh ?", "EarlyReading", "Tallowin", "Quatre animaux de la ferme et leurs cris.", language="fr", pace=0.75)
farm.tell("fr")
