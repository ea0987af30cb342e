"""The Hindi book about colours."""
from book import *
from series import colours

book("रंग", "Language", "Tallowin", "छह रंग, और अंत में सब एक साथ।", language="hi", pace=0.75)
colours.tell("hi")
