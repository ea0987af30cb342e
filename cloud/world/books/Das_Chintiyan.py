"""Hindi: counting to ten at a picnic, until the ants have taken everything."""
from book import *
from series import picnic

book("दस चींटियाँ", "Math", "Tallowin", "एक से दस तक गिनो। फिर चींटियाँ आती हैं!", language="hi", pace=0.75)
picnic.tell("hi")
