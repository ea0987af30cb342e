"""German: four animals of the farm and what they say."""
from book import *
from series import farm

book("Wer macht Muh?", "EarlyReading", "Tallowin", "Vier Tiere vom Bauernhof und was sie sagen.", language="de", pace=0.75)
farm.tell("de")
