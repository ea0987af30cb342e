"""Spanish: a cat in a tree, and a firefighter who is afraid of heights."""
import random

from book import *

book("El rescate de Nube", "Action/Adventure", "Lucía Ferrer", "La gata Nube no quiere bajar del árbol. ¡Que vengan los bomberos!", language="es")


def ines(x, y, size, does="stand", mood=""):
    return friend("woman-firefighter-medium-light-skin-tone", x, y, size, does, shirt="#cf3a2c", trousers="#3a4a63", mood=mood)


def martin(x, y, size, does="stand", mood=""):
    return friend("boy-medium-light-skin-tone", x, y, size, does, shirt=BLUE, trousers="#5a6b7d", mood=mood)


def crown(width):
    """The crown of the tree, with a branch from side to side at y 420."""
    dice = random.Random(width)
    puffs = [(x + dice.uniform(-30, 30), y + dice.uniform(-20, 20)) for y in range(160, 560, 70) for x in range(0, width + 60, 95)]
    leaves = "".join(f'<circle cx="{x:.0f}" cy="{y:.0f}" r="{dice.uniform(62, 84):.0f}" fill="{dice.choice(("#6ea82a", "#79b32c", "#83bb31"))}"/>' for x, y in puffs)
    bark = f'M-10 436Q{width * 0.3:g} 404 {width * 0.6:g} 424T{width + 10} 404'
    return (sky(width, 497) + box(0, 190, width, 307, 0, "#6ea82a") + leaves
            + f'<path d="{bark}" fill="none" stroke="#5d4037" stroke-width="44"/><path d="{bark}" fill="none" stroke="#7d5a4a" '
            f'stroke-width="26" transform="translate(0 -6)"/>' + put("leaf-fluttering-in-wind", width - 70, 330, 60))


cover("town", put("deciduous-tree", 512, 650, 580), put("cat", 540, 480, 170), put("fire-engine", 800, 730, 250))

page(whole("La gata Nube subió a un árbol muy alto. Y no quiso bajar.", "playground", put("deciduous-tree", 512, 640, 560), animal("cat", 540, 460, 150, mood="sad"),
           martin(180, 950, 260, "point", "surprised"), says={"cat": "¡Miau! Aquí estoy bien.", "boy": "¡Baja, Nube!"}))
page(
    wide("«¡Miau!», dijo Nube. «¡Socorro!», gritó Martín.", "playground", put("deciduous-tree", 600, 250, 500), animal("cat", 620, 215, 130, mood="afraid"),
         martin(300, 485, 210, "cheer", "afraid"), put("speech-balloon", 400, 270, 90), says={"cat": "¡Miau! ¡Qué alto!", "boy": "¡Socorro!"}),
    wide("Y llegaron los bomberos: ¡nino, nino, nino!", "town", glides("fire-engine", (1150, 350), (430, 350), 190, seconds=3, way="rightToLeft"),
         behind=marimba("A4 E5 A4 E5", every=0.5)))
page(
    small("La bombera Inés subió por la escalera. Un peldaño, y otro, y otro.", crown(497), put("ladder", 250, 350, 290),
          replays("Move", art(130, 130, ines(65, 128, 122, "cheer")), 250, 390, (250, 260), seconds=5), says={"woman": "Un peldaño, y otro."}),
    small("Arriba miró hacia abajo. «¡Uy!», dijo Inés. «¡Qué alto!».", crown(497), put("ladder", 250, 500, 200), ines(250, 450, 220, "hold", "afraid"),
          on("Uy", pops("sweat-droplets", 370, 290, 70)), says={"woman": "¡Uy, qué alto!"}),
    wide("Nube miró a Inés. Inés miró a Nube.", crown(1004), animal("cat", 640, 322, 190, mood="surprised"), put("ladder", 380, 480, 200),
         ines(380, 440, 220, mood="surprised"), says={"cat": "¿Tú también tienes miedo?", "woman": "Hola, Nube."}))
page(whole("Entonces Nube le dio la pata. Y las dos bajaron despacio, muy despacio.", "playground",
           put("deciduous-tree", 512, 600, 600), put("ladder", 530, 720, 420),
           replays("Move", art(300, 260, ines(100, 250, 240, "wave") + put("cat", 225, 185, 130)), 530, 450, (530, 830), seconds=7),
           says={"woman": "Despacito, Nube.", "cat": "¡Miau!"}))
page(whole("«¡Bravo!», gritaron todos. Y a Nube le dieron un casco.", "town", ines(230, 950, 380, "cheer"), martin(800, 950, 310, "cheer"),
           put("cat", 512, 800, 290), on("casco", pops("rescue-workers-helmet", 476, 668, 130, sound=bells("E5 G5 C6"))),
           says={"woman": "¡Bravo, Nube!", "boy": "¡Bravo!", "cat": "¡Soy bombera!"}))
