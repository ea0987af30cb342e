"""German jokes."""
from book import *
from series.guesses import asks

book("Eine Lawine mit Heimweh", "Jokes", "Benny Quill", "Sechs Scherzfragen für lange Autofahrten.", language="de")

def snowball(x, y, size):
    return f'<circle cx="{x}" cy="{y}" r="{size / 2}" fill="#fff" stroke="#b9d0e0" stroke-width="{size * 0.03:g}"/>'


def caramel(x, y, size):
    """A brown sweet in clear paper."""
    return (f'<g transform="translate({x} {y}) rotate(24) scale({size / 100})"><path d="M-26 0L-50 -18V18ZM26 0L50 -18V18Z" fill="#f3dcae"/>'
            + box(-28, -19, 56, 38, 10, "#8a4f1f") + box(-20, -13, 30, 7, 3.5, "#c98a4a") + "</g>")


cover("mountains", put("snow-capped-mountain", 512, 640, 470), stand("snowman", 700, 908, 230))

asks("Was ist orange|orangsch und geht über die Berge?", "mountains", "orange-circle",
     "Eine Wanderine!", put("tangerine", 450, 700, 360), put("hiking-boot", 380, 900, 130, flip=True), put("hiking-boot", 540, 900, 130, flip=True),
     put("backpack", 690, 700, 190))
asks("Was ist weiß und rollt den Berg hinauf?", "snow", snowball(400, 720, 300),
     "Eine Lawine mit Heimweh!", put("snow-capped-mountain", 700, 560, 420),
     grows(art(180, 180, snowball(90, 90, 170)), (190, 840), (560, 620), times=0.6, seconds=4), falls("snowflake", 36))
asks("Was ist braun, klebrig|kleebrig und läuft durch die Wüste?|Wühste?", "desert", "brown-circle",
     "Ein Karamell!", put("camel", 450, 700, 430), caramel(770, 850, 190))
asks("Welcher Hahn kräht nicht?", "farm", "rooster",
     "Der Wasserhahn!", put("potable-water", 512, 680, 400), sings(say("Kikeriki!", language="de"), after=2.5))
asks("Wie nennt man einen Bumerang, der nicht zurückkommt?", "meadow", "boomerang",
     "Stock.", friend("dog-face", 502, 950, 430, "hold"),
     '<path d="M330 842L690 826M580 830L630 786" fill="none" stroke="#7a4f2c" stroke-width="22" stroke-linecap="round"/>')
asks("Was sagt der große Stift zum kleinen Stift?", "classroom", "pencil",
     "„Wachs|Wacks mal, Stift!“", put("pencil", 330, 680, 420), put("crayon", 720, 850, 180))

page(whole("Jetzt bist du dran!|drann! Welchen Witz kennst du?", "mountains", put("tangerine", 200, 850, 180), put("camel", 470, 800, 290),
           put("rooster", 780, 820, 230)))
