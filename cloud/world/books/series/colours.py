"""Colours, each with something that has it, and all of them together at the end. One of them is a lie, and a touch tells each colour."""
from book import *

COLOURS = (("red-apple", "#ffd9d2"), ("banana", "#fff3b8"), ("frog", "#dff2c4"), ("fish", "#cfe8fb"), ("carrot", "#ffe1bd"), ("grapes", "#e6d6f5"))
TEXTS = {
    "de": ("Rot ist der Apfel.", "Blau ist die Banane. Blau? Nein, gelb!", "Grün ist der Frosch.", "Blau ist der Fisch.", "Orange|Orangsch ist die Möhre.",
           "Lila sind die Trauben.", "Und alle zusammen? Ein Regenbogen!"),
    "fr": ("Rouge comme une pomme.", "La banane est bleue.\nBleue ? Non, jaune !", "Vert comme une grenouille.", "Bleu comme un poisson.", "Orange comme une carotte.",
           "Violet comme du raisin.", "Et toutes ensemble ?\nUn arc-en-ciel !"),
    "es": ("La manzana es roja.", "El plátano es azul. ¿Azul? ¡No, amarillo!", "La rana es verde.", "El pez es azul.", "La zanahoria es naranja.",
           "Las uvas son moradas.", "¿Y todos los colores juntos? ¡Un arcoíris!"),
    "hi": ("सेब लाल है।", "केला नीला है। नीला? नहीं, पीला!", "मेंढक हरा है।", "मछली नीली है।", "गाजर नारंगी है।", "अंगूर बैंगनी हैं।", "और सब रंग मिलकर? इंद्रधनुष!"),
}
NAMES = {"de": "rot gelb grün blau orangsch lila", "fr": "rouge jaune vert bleu orange violet", "es": "rojo amarillo verde azul naranja morado",
         "hi": "लाल पीला हरा नीला नारंगी बैंगनी"}
BLUE_BANANA = ('<filter id="blue"><feColorMatrix values="0 0 1 0 0 .2 .5 0 0 0 1 0 0 0 0 0 0 0 1 0"/></filter>'
               f'<g filter="url(#blue)">{put("banana", 110, 110, 220)}</g>')


def tell(language):
    *texts, together = TEXTS[language]
    things = [put(name, 230 + 280 * (i % 3), 560 + 240 * (i // 3), 210) for i, (name, _) in enumerate(COLOURS)]
    cover(box(0, 0, 1024, 1024, 0, "#d9f0fb"), *things)
    frames = [wide(text, box(0, 0, 1004, 497, 0, light), *(put(name, x, y, 110, turn=turn, alpha=0.55) for x, y, turn in (
        (170, 340, -12), (840, 330, 14), (310, 430, 8), (700, 430, -8)) if name != "banana"),
                   turns_into(art(220, 220, BLUE_BANANA), name, 505, 330, 220, after=3.5) if name == "banana" else bobs(name, 505, 320, 220, by=12, seconds=0.9),
                   speaks((505, 320, 240, 240, say(colour, language=language))))
              for text, colour, (name, light) in zip(texts, NAMES[language].split(), COLOURS)]
    for first, second in zip(frames[::2], frames[1::2]):
        page(first, second)
    page(whole(together, "meadow", rainbow(502, 800, 460), *(put(name, 130 + 150 * i, 890, 130) for i, (name, _) in enumerate(COLOURS)),
               shines(502, 420)))


def rainbow(x, y, size):
    bands = ("#e8423b", "#ff9a2e", "#ffd93b", "#5cc04a", "#3f8fe0", "#8a4fc4")
    return "".join(f'<path d="M{x - size + i * 34} {y}A{size - i * 34} {size - i * 34} 0 0 1 {x + size - i * 34} {y}" fill="none" stroke="{band}" '
                   'stroke-width="35"/>' for i, band in enumerate(bands))
