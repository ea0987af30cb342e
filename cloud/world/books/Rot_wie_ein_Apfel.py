"""The German book about colours."""
from book import *
from series import colours

book("Rot wie ein Apfel", "Language", "Tallowin", "Sechs Farben, und am Ende alle zusammen.", language="de", pace=0.75)
colours.tell("de")
