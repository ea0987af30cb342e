"""Spanish: counting to ten at a picnic, until the ants have taken everything."""
from book import *
from series import picnic

book("Diez hormigas de pícnic", "Math", "Tallowin", "Cuenta de uno a diez. Y entonces llegan las hormigas.", language="es", pace=0.75)
picnic.tell("es")
