"""The French book about colours."""
from book import *
from series import colours

book("Rouge comme une pomme", "Language", "Tallowin", "Six couleurs, et à la fin toutes ensemble.", language="fr", pace=0.75)
colours.tell("fr")
