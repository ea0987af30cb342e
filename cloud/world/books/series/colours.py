"""The books about colours, in several languages. Each frame shows a thing and names its colour. The last
frame shows all colours together. One colour is wrong on purpose. Each thing says its colour when it is
touched."""
from book import *
from kit.places import bushes, land, woods

COLOURS = (("red-apple", "#ffd9d2", "#f0705f"), ("banana", "#fff3b8", "#f2c52e"), ("frog", "#dff2c4", "#8cc63f"), ("fish", "#cfe8fb", "#4aa3e8"),
           ("carrot", "#ffe1bd", "#f5922f"), ("grapes", "#e6d6f5", "#9a6bd8"))
TEXTS = {
    "de": ("Rot ist der Apfel.", "Blau ist die Banane. Blau? Nein, gelb!", "Grün ist der Frosch.", "Blau ist der Fisch.", "Orange|Orangsch ist die Möhre.",
           "Lila sind die Trauben.", "Und alle zusammen? Ein Regenbogen! Nur die Banane ist schon wieder blau."),
    "fr": ("Rouge comme une pomme.", "La banane est bleue.\nBleue ? Non, jaune !", "Vert comme une grenouille.", "Bleu comme un poisson.", "Orange comme une carotte.",
           "Violet comme du raisin.", "Et toutes ensemble ? Un arc-en-ciel ! Mais la banane est encore bleue !"),
    "es": ("La manzana es roja.", "El plátano es azul. ¿Azul? ¡No, amarillo!", "La rana es verde.", "El pez es azul.", "La zanahoria es naranja.",
           "Las uvas son moradas.", "¿Y todos los colores juntos? ¡Un arcoíris! Pero el plátano está azul otra vez."),
    "hi": ("सेब लाल है।", "केला नीला है। नीला? नहीं, पीला!", "मेंढक हरा है।", "मछली नीली है।", "गाजर नारंगी है।", "अंगूर बैंगनी हैं।", "और सब रंग मिलकर?|मिल्कर? इंद्रधनुष! पर केला फिर नीला हो गया।"),
}
NAMES = {"de": "rot gelb grün blau orangsch lila", "fr": "rouge jaune vert bleu orange violet", "es": "rojo amarillo verde azul naranja morado",
         "hi": "लाल पीला हरा नीला नारंगी बैंगनी"}
BLUE_BANANA = ('<filter id="blue"><feColorMatrix values="0 0 1 0 0 .2 .5 0 0 0 1 0 0 0 0 0 0 0 1 0"/></filter>'
               f'<g filter="url(#blue)">{put("banana", 110, 110, 220)}</g>')
# What is in front of the rainbow on the cover, and the colour of the title.
COVERS = {"de": (put("red-apple", 512, 700, 330), "#cf3a2c"),
          "fr": (friend("frog", 512, 880, 370, "hold") + put("red-apple", 512, 770, 130), "#cf3a2c"),
          "es": (f'<g transform="translate(336 520) scale(1.6)">{BLUE_BANANA}</g>', "#1c6bb5"),
          "hi": (put("artist-palette", 512, 700, 330), "#7a3fa0")}


def world(light, full):
    """A landscape in one colour, 1004 x 497."""
    deep = [mix(light, full, part) for part in (0.16, 0.26, 0.4, 0.5)]
    return ('<svg width="1004" height="497" viewBox="0 0 2020 1000">' + "".join((
        sky(2020, 1000, mix(light, "#ffffff", 0.1), mix(light, "#ffffff", 0.45), "#ffffff"), '<circle cx="1640" cy="420" r="80" fill="#fff" opacity=".8"/>',
        *(cloud(x, y, size, 0.8) for x, y, size in ((260, 430, 230), (1180, 360, 190))), woods(2020, 640, deep[0], 4), land(2020, 680, deep[1], 24),
        bushes(2020, 760, 60, deep[2], 300, 3), land(2020, 790, deep[3], 16))) + "</svg>")


def tell(language):
    *texts, together = TEXTS[language]
    names = NAMES[language].split()
    things = [animal(name, 130 + 150 * i, 870, 140) for i, (name, *_) in enumerate(COLOURS)]
    before, title = COVERS[language]
    cover("meadow", rainbow(512, 800, 430), before, *things, colour=title)
    frames = [wide(text, world(light, full), *(f'<g opacity=".5" transform="rotate({turn} {x} {y})">{animal(name, x, y, 110)}</g>' for x, y, turn in (
        (170, 340, -12), (840, 330, 14), (310, 430, 8), (700, 430, -8)) if name != "banana"),
                   turns_into(art(220, 220, BLUE_BANANA), name, 505, 330, 220, after=3.5) if name == "banana"
                   else bobs(moving(name, 220), 505, 320, by=12, seconds=0.9),
                   speaks((505, 320, 240, 240, say(colour, language=language))))
              for text, colour, (name, light, full) in zip(texts, names, COLOURS)]
    for first, second in zip(frames[::2], frames[1::2]):
        page(first, second)
    things[1], names[1] = f'<g transform="translate(210 800) scale(.64)">{BLUE_BANANA}</g>', names[3]
    page(whole(together, "meadow", rainbow(502, 800, 460), *things, shines(502, 420),
               speaks(*((130 + 150 * i, 870, 145, 145, say(colour, language=language)) for i, colour in enumerate(names)))))


def rainbow(x, y, size):
    bands = ("#e8423b", "#ff9a2e", "#ffd93b", "#5cc04a", "#3f8fe0", "#8a4fc4")
    return "".join(f'<path d="M{x - size + i * 34} {y}A{size - i * 34} {size - i * 34} 0 0 1 {x + size - i * 34} {y}" fill="none" stroke="{band}" '
                   'stroke-width="35"/>' for i, band in enumerate(bands))
