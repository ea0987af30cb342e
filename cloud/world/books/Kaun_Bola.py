"""Hindi: four animals and what they say."""
from book import *
from series import farm

book("कौन बोला?", "EarlyReading", "Tallowin", "चार जानवर और उनकी बोलियाँ।", language="hi", pace=0.75)
farm.tell("hi")
