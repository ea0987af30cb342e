"""Counting to ten, and back to nothing."""
from book import *
from series import picnic

book("One Picnic, Ten Ants", "Math", "Tallowin", "Count from one to ten. Then the ants arrive.", pace=0.75)
picnic.tell("en")
