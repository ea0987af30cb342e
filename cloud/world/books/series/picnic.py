"""Counting to ten at a picnic, until the ants have taken everything."""
from book import *

THINGS = "teddy-bear sandwich watermelon red-apple cupcake cookie strawberry lollipop candy ant".split()
TEXTS = {
    "en": ("One bear.", "Two sandwiches.", "Three slices of melon.", "Four apples.", "Five cupcakes.", "Six biscuits.", "Seven strawberries.",
           "Eight lollipops.", "Nine sweets.", "And ten ants.", "And now? One bear, and nothing at all."),
    "de": ("Ein Bär.", "Zwei belegte Brote.", "Drei Stücke Melone.", "Vier Äpfel.", "Fünf Törtchen.", "Sechs Kekse.|Kehksse.", "Sieben Erdbeeren.|Ehrtbeeren.",
           "Acht Lutscher.", "Neun Bonbons.|Bongbongs.", "Und zehn Ameisen.", "Und jetzt? Ein Bär, und sonst nichts mehr."),
    "fr": ("Un ours.", "Deux sandwichs.", "Trois tranches de pastèque.", "Quatre pommes.", "Cinq petits gâteaux.", "Six biscuits.", "Sept fraises.",
           "Huit sucettes.", "Neuf bonbons.", "Et dix fourmis.", "Et maintenant ? Un ours, et plus rien du tout."),
    "es": ("Un oso.", "Dos bocadillos.", "Tres trozos de sandía.", "Cuatro manzanas.", "Cinco magdalenas.", "Seis galletas.", "Siete fresas.",
           "Ocho piruletas.", "Nueve caramelos.", "Y diez hormigas.", "¿Y ahora? Un oso y nada más."),
    "hi": ("एक भालू।", "दो सैंडविच।", "तीन फाँक तरबूज़।", "चार सेब।", "पाँच केक।", "छह बिस्कुट।", "सात स्ट्रॉबेरियाँ।", "आठ लॉलीपॉप।", "नौ टॉफ़ियाँ।", "और दस चींटियाँ!",
           "और अब? एक भालू, और कुछ भी नहीं!"),
}
NUMBERS = {"en": "one two three four five six seven eight nine ten", "de": "eins zwei drei vier fünf sechs sieben acht neun zehn",
           "fr": "un deux trois quatre cinq six sept huit neuf dix", "es": "uno dos tres cuatro cinco seis siete ocho nueve diez",
           "hi": "एक दो तीन चार पाँच छह सात आठ नौ दस"}
WHERE = {"en": "Where is my picnic?", "de": "Wo ist mein Picknick?", "fr": "Où est mon pique-nique ?", "es": "¿Dónde está mi pícnic?",
         "hi": "मेरी पिकनिक कहाँ गई?"}
# On the cover: the colour of the cloth and the title, and the food.
COVERS = {"en": ("#3f8fd0", "sandwich"), "de": ("#cf3a2c", "pretzel"), "fr": ("#7a4b8c", "croissant"), "es": ("#e0801f", "tangerine"), "hi": ("#2a8f4b", "mango")}


def tell(language):
    *texts, nothing = TEXTS[language]
    colour, meal = COVERS[language]
    ants = "".join(put("ant", 80 + 96 * i, 916 - 12 * (i % 2), 66, flip=True) for i in range(10))
    cover("meadow", blanket(512, 770, 2.15, 1.5, colour), put("teddy-bear", 512, 610, 330), put("basket", 250, 750, 200), put(meal, 780, 760, 190), ants,
          colour=mix(colour, "#1d1030", 0.2))
    frames = [small(text, "meadow", blanket(248, 370), *row(name, number, language)) for number, (text, name) in enumerate(zip(texts, THINGS), 1)]
    page(*frames[:4])
    page(*frames[4:8])
    page(*frames[8:], wide(nothing, "meadow", blanket(500, 380, 1.6), animal("teddy-bear", 500, 320, 190, mood="surprised"),
                           walks_off(), behind=marimba("C5 E5 G5 E5 C5 E5 G5 C6", every=0.2), says={"teddy-bear": WHERE[language]}))


def blanket(x, y, wider=1, higher=1, colour="#3f8fd0"):
    """A checked cloth on the grass."""
    across, down = 205 * wider, 95 * higher
    shape, name = f'cx="{x}" rx="{across:g}" ry="{down:g}"', f"cloth-{x}-{y}"
    step = 34 * higher
    checks = "".join(box(x - across + i * step, y - down, step / 2, 2 * down, 0, colour, 'opacity=".4"') for i in range(round(2 * across / step) + 1))
    checks += "".join(box(x - across, y - down + i * step * 0.6, 2 * across, step * 0.3, 0, colour, 'opacity=".4"') for i in range(round(2 * down / step / 0.6) + 1))
    return (f'<ellipse cy="{y + 7}" {shape} fill="#1d4a28" opacity=".25"/><clipPath id="{name}"><ellipse cy="{y}" {shape}/></clipPath>'
            f'<ellipse cy="{y}" {shape} fill="#fffaf2"/><g clip-path="url(#{name})">{checks}</g>'
            f'<ellipse cy="{y}" {shape} fill="none" stroke="#fff" stroke-width="{7 * higher:g}"/>')


def row(name, number, language):
    """The things of one number, in one row or two. The last one appears after a second. Each says its number
    when it is touched."""
    rows = (number,) if number < 4 else (number // 2, number - number // 2)
    size = min(150 if number < 4 else 105, 330 / rows[-1])
    places = [(248 + (i - (count - 1) / 2) * size * 1.05, 365 + (r - (len(rows) - 1) / 2) * size) for r, count in enumerate(rows) for i in range(count)]
    return [*(put(name, x, y, size) for x, y in places[:-1]), pops(name, *places[-1], size, after=1, sound=marimba("C5 G5")),
            speaks(*((x, y, size, size, say(f"{count}!", language=language)) for (x, y), count in zip(places, NUMBERS[language].split())))]


def walks_off():
    ants = "".join(put("ant", 30 + 66 * i, 40, 50, flip=True) + put("candy strawberry cookie cupcake red-apple".split()[i % 5], 30 + 66 * i, 14, 30)
                   for i in range(10))
    return glides(art(690, 70, ants), (-300, 450), (1400, 450), seconds=12)
