"""Hindi: counting to ten, and back to nothing."""
from book import *
from series import picnic

book("दस चींटियाँ", "Math", "Tallowin", "एक से दस तक गिनो। फिर चींटियाँ आती हैं!", language="hi", pace=0.75)
picnic.tell("hi")
