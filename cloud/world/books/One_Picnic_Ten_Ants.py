"""Counting to ten at a picnic, until the ants have taken everything."""
from book import *
from series import picnic

book("One Picnic, Ten Ants", "Math", "Tallowin", "Count from one to ten. Then the ants arrive.", pace=0.75)
picnic.tell("en")
