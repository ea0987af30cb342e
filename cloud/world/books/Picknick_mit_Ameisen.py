"""German: counting to ten at a picnic, until the ants have taken everything."""
from book import *
from series import picnic

book("Picknick mit Ameisen", "Math", "Tallowin", "Zähl von eins bis zehn! Dann kommen die Ameisen.", language="de", pace=0.75)
picnic.tell("de")
