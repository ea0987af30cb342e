"""Spanish riddles that grandparents know."""
from book import *
from series.guesses import asks

book("Adivina, adivinanza", "Riddles", "Lucía Ferrer", "Seis adivinanzas que también conoce tu abuela.", language="es")

cover("garden", *(put(name, x, y, 210) for name, x, y in (
    ("banana", 200, 520), ("pear", 512, 540), ("alarm-clock", 824, 520), ("bat", 200, 790), ("garlic", 512, 810), ("full-moon", 824, 790))))

asks("Oro parece, plata no es. ¿Qué es?", "kitchen", "coin", "¡El plátano!", put("banana", 512, 680, 420))
asks("Blanca por dentro, verde por fuera.\nSi quieres que te lo diga, espera.", "garden", "green-circle", "¡La pera!", put("pear", 512, 680, 420))
asks("Tengo agujas y no sé coser,\ntengo números y no sé leer.", "classroom", "sewing-needle", "¡El reloj!", rocks("alarm-clock", 512, 680, 380, by=5,
                                                                                                         seconds=0.25))
asks("Vuelo de noche, duermo de día\ny nunca verás plumas en ala mía.", "night", "feather", "¡El murciélago!", bobs("bat", 512, 620, 420, by=40,
                                                                                                       seconds=0.8))
asks("Tiene dientes y no come,\ntiene cabeza y no es hombre.", "kitchen", "tooth", "¡El ajo!", put("garlic", 512, 680, 400))
asks("Sale de noche, se va de día,\ny es redonda como una sandía.", "evening", "watermelon", "¡La luna!", put("full-moon", 740, 470, 250), shines(740, 470),
     friend("girl-medium-light-skin-tone", 400, 950, 380, "point", shirt=RED, trousers=BLUE))

page(whole("¿Y quién las ha adivinado todas? ¡Tú!", "meadow", put("trophy", 512, 700, 380), falls("party-popper star sparkles", 50)))
