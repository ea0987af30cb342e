"""French: counting to ten at a picnic, until the ants have taken everything."""
from book import *
from series import picnic

book("Dix fourmis au pique-nique", "Math", "Tallowin", "Compte de un à dix ! Et puis les fourmis arrivent.", language="fr", pace=0.75)
picnic.tell("fr")
