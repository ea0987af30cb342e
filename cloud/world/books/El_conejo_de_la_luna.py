"""Spanish: why a rabbit can be seen in the moon, after an old tale from Mexico."""
from book import *

book("El conejo de la luna", "MythologyTales", "Lucía Ferrer", "¿Por qué vive un conejo en la luna? Un cuento muy antiguo de México.", language="es")

NIGHT = "#1c2a63"


def god(x, y, size, does="stand", mood=""):
    """He has a feather in his hair."""
    return (put("feather", x + 0.06 * size, y - 1.06 * size, 0.34 * size, turn=-40)
            + friend("man-medium-skin-tone", x, y, size, does, shirt="#2a8f7f", trousers="#c98a3c", mood=mood))


def moon_with_rabbit(x, y, size):
    return f'<circle cx="{x}" cy="{y}" r="{size / 2}" fill="#fff1b8"/>' + put("rabbit", x, y + size * 0.03, size * 0.62, alpha=0.45)


cover(box(0, 0, 1024, 1024, 0, NIGHT), moon_with_rabbit(512, 600, 560), put("star", 130, 420, 50), put("star", 890, 850, 60))

page(whole("Hace mucho tiempo, un dios bajó del cielo para ver la tierra. Caminó todo el día.", "mountains", god(420, 940, 430, "walk"),
           says={"man": "¡Qué bonita es la tierra!"}))
page(
    wide("Al anochecer estaba cansado y tenía hambre. Pero no había nada de comer.", "evening", god(300, 480, 220, "hold", "sad"),
         on("hambre", pops(art(150, 150, put("thought-balloon", 75, 75, 150) + put("ear-of-corn", 76, 60, 64)), 450, 240)),
         says={"man": "Tengo hambre."}),
    small("Un conejo comía hierba. «¿Quieres un poco?», preguntó.", "evening", put("rabbit", 290, 380, 200), put("herb", 130, 430, 90),
          says={"rabbit": "¿Quieres hierba?"}),
    small("«Gracias —dijo el dios—, pero yo no como hierba».", "evening", god(170, 480, 210, mood="sad"), put("rabbit", 380, 420, 120),
          says={"man": "Gracias, amigo.", "rabbit": "Está muy rica."}))
page(
    wide("«No tengo otra cosa», dijo el conejo. «Pero me puedo quedar contigo».", "night", put("rabbit", 570, 400, 160), god(350, 480, 220, "sit"),
         says={"rabbit": "Me quedo contigo.", "man": "Quédate conmigo."}),
    wide("Y le contó cuentos, uno tras otro, hasta que el dios olvidó el hambre.", "night", put("rabbit", 570, 400, 160), god(350, 480, 220, "sit"),
         rises("star sparkles", 40, left=500, right=900), says={"rabbit": "Había una vez…", "man": "¡Otro cuento!"}))
page(whole("«Eres pequeño —dijo el dios—, pero todos se acordarán de ti». Y lo levantó muy, muy alto.", "night", god(430, 950, 380, "cheer"),
           replays("Move", "rabbit", 430, 506, (800, 400), size=150, seconds=4, after=3), says={"man": "¡Arriba!", "rabbit": "¡Qué alto!"}))
page(whole("Tan alto que su sombra se quedó en la luna.", box(0, 0, 1004, 1004, 0, NIGHT), moon_with_rabbit(502, 620, 560), shines(502, 620),
           says={"rabbit": "¡Hola, luna!"}))
page(whole("Mira la luna esta noche. ¿Lo ves? Es él. Y todavía cuenta cuentos.", "bedtime", box(90, 300, 255, 255, 0, NIGHT),
           moon_with_rabbit(215, 425, 170), friend("girl-medium-skin-tone", 450, 950, 330, "point", shirt=RED, trousers=BLUE, flip=True),
           says={"rabbit": "Había una vez…", "girl": "¡Lo veo! ¡Lo veo!"}))
