"""Counting to ten at a picnic, until the ants come. Then it goes down to nothing, all at once."""
from book import *

THINGS = "teddy-bear sandwich watermelon red-apple cupcake cookie strawberry lollipop candy ant".split()
TEXTS = {
    "en": ("One bear.", "Two sandwiches.", "Three slices of melon.", "Four apples.", "Five cupcakes.", "Six cookies.", "Seven strawberries.",
           "Eight lollipops.", "Nine sweets.", "And ten ants.", "And now? One bear, and nothing at all."),
    "de": ("Ein Bär.", "Zwei belegte Brote.", "Drei Stücke Melone.", "Vier Äpfel.", "Fünf Törtchen.", "Sechs Kekse.", "Sieben Erdbeeren.",
           "Acht Lutscher.", "Neun Bonbons.|Bongbongs.", "Und zehn Ameisen.", "Und jetzt? Ein Bär, und sonst nichts mehr."),
    "fr": ("Un ours.", "Deux sandwichs.", "Trois tranches de pastèque.", "Quatre pommes.", "Cinq petits gâteaux.", "Six biscuits.", "Sept fraises.",
           "Huit sucettes.", "Neuf bonbons.", "Et dix fourmis.", "Et maintenant ? Un ours, et plus rien du tout."),
    "es": ("Un oso.", "Dos bocadillos.", "Tres trozos de sandía.", "Cuatro manzanas.", "Cinco magdalenas.", "Seis galletas.", "Siete fresas.",
           "Ocho piruletas.", "Nueve caramelos.", "Y diez hormigas.", "¿Y ahora? Un oso y nada más."),
    "hi": ("एक भालू।", "दो सैंडविच।", "तीन फाँक तरबूज़।", "चार सेब।", "पाँच केक।", "छह बिस्कुट।", "सात स्ट्रॉबेरियाँ।", "आठ लॉलीपॉप।", "नौ टॉफ़ियाँ।", "और दस चींटियाँ!",
           "और अब? एक भालू, और कुछ भी नहीं!"),
}


def tell(language):
    *texts, nothing = TEXTS[language]
    cloth = '<ellipse cx="512" cy="800" rx="440" ry="150" fill="#f4f0ff" stroke="#cf3a2c" stroke-width="22" stroke-dasharray="40 26"/>'
    cover("meadow", cloth, put("teddy-bear", 512, 640, 330), put("basket", 250, 780, 200), put("watermelon", 780, 790, 180), put("ant", 900, 930, 70))
    frames = [small(text, "meadow", blanket(248, 370), *row(name, number)) for number, (text, name) in enumerate(zip(texts, THINGS), 1)]
    page(*frames[:4])
    page(*frames[4:8])
    page(*frames[8:], wide(nothing, "meadow", blanket(500, 380, 1.6), put("teddy-bear", 500, 320, 190),
                           walks_off(), behind=marimba("C5 E5 G5 E5 C5 E5 G5 C6", every=0.2)))


def blanket(x, y, wider=1):
    return f'<ellipse cx="{x}" cy="{y}" rx="{205 * wider:g}" ry="95" fill="#f4f0ff" stroke="#cf3a2c" stroke-width="10" stroke-dasharray="20 13"/>'


def row(name, number):
    """So many of them, in one row or two; the last one comes when its number is read."""
    rows = (number,) if number < 4 else (number // 2, number - number // 2)
    size = min(150 if number < 4 else 105, 330 / rows[-1])
    places = [(248 + (i - (count - 1) / 2) * size * 1.05, 365 + (r - (len(rows) - 1) / 2) * size) for r, count in enumerate(rows) for i in range(count)]
    return [*(put(name, x, y, size) for x, y in places[:-1]), pops(name, *places[-1], size, after=1, sound=marimba("C5 G5"))]


def walks_off():
    ants = "".join(put("ant", 30 + 66 * i, 40, 50, flip=True) + put("candy strawberry cookie cupcake red-apple".split()[i % 5], 30 + 66 * i, 14, 30)
                   for i in range(10))
    return glides(art(690, 70, ants), (-300, 450), (1400, 450), seconds=12)
