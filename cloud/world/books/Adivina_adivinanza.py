"""Spanish riddles that grandparents know."""
from book import *
from series.guesses import asks

book("Adivina, adivinanza", "Riddles", "Lucía Ferrer", "Seis adivinanzas que también conoce tu abuela.", language="es")

cover("evening", shadow(512, 925, 330), *(put(name, x, y, size, turn=turn) for name, x, y, size, turn in (
    ("green-circle", 830, 430, 130, 0), ("feather", 190, 470, 170, -8), ("question-mark", 512, 470, 190, 0), ("coin", 310, 610, 170, -14),
    ("sewing-needle", 710, 620, 170, 10), ("tooth", 440, 690, 150, -6), ("watermelon", 590, 700, 150, 8), ("top-hat", 512, 800, 320, 180))))

# The cloud hides the background's moon, which is the riddle's answer.
WHOLE_MELON = (put("cloud", 814, 400, 340) + shadow(400, 880, 300)
               + '<g transform="translate(400 730)" fill="none" stroke="#2d6e2a" stroke-width="24">'
               '<circle r="150" fill="#5aa944" stroke="none"/>'
               '<path d="M-76 -128Q-128 0 -76 128M-26 -147Q-46 0 -26 147M30 -146Q50 0 30 146M80 -126Q132 0 80 126"/></g>')

# In the first two riddles, some words of the question sound like the answer: "plata no es" like "plátano es",
# and "espera" like "es pera".
asks("Oro parece, plata no es. ¿Qué es?", "kitchen", "coin", "¡Plátano es!", put("banana", 512, 680, 420))
asks("Blanca por dentro, verde por fuera.\nSi quieres que te lo diga, espera.", "meadow", "green-circle", "¡Es pera!", put("pear", 512, 680, 420))
asks("Tengo agujas y no sé coser,\ntengo números y no sé leer.", "classroom", "sewing-needle", "¡El reloj!", rocks("alarm-clock", 512, 680, 380, by=5,
                                                                                                         seconds=0.25))
asks("Vuelo de noche, duermo de día\ny nunca verás plumas en ala mía.", "night", "feather", "¡El murciélago!", bobs("bat", 512, 620, 420, by=40,
                                                                                                       seconds=0.8))
asks("Tiene dientes y no come,\ntiene cabeza y no es hombre.", "kitchen", "tooth", "¡El ajo!", put("garlic", 512, 680, 400))
asks("Sale de noche, se va de día,\ny es redonda como una sandía.", "night", WHOLE_MELON, "¡La luna!", put("full-moon", 814, 400, 250),
     shines(814, 400),
     friend("girl-medium-light-skin-tone", 400, 950, 380, "point", shirt=RED, trousers=BLUE, mood="surprised"))

page(whole("¿Y quién las ha adivinado todas? ¡Tú!", "meadow", put("trophy", 512, 700, 380), falls("party-popper star sparkles", 50)))
