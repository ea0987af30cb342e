"""The Spanish book about colours."""
from book import *
from series import colours

book("Los colores", "Language", "Tallowin", "Seis colores y, al final, todos juntos.", language="es", pace=0.75)
colours.tell("es")
