"""Spanish: four animals of the farm and what they say."""
from book import *
from series import farm

book("¿Quién dice muuu?", "EarlyReading", "Tallowin", "Cuatro animales de la granja y lo que dicen.", language="es", pace=0.75)
farm.tell("es")
