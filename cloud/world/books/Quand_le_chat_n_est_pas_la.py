"""French proverbs: each of them answers something that the mice do."""
from book import *

book("Quand le chat n’est pas là", "Quotes", "Odile Marchand", "Le chat part et, quatre proverbes plus tard, il revient.", language="fr")

SHIRTS = (RED, BLUE, YELLOW, GREEN)
DANCE = marimba("C5 E5 G5 E5 F5 A5 G5 E5", every=0.25)


def mice(*places, size=190, does=("jump", "cheer", "wave"), mood=""):
    return "".join(friend("mouse-face", x, y, size, does[i % len(does)], shirt=SHIRTS[i % 4], mood=mood) for i, (x, y) in enumerate(places))


def cupboard(x=868):
    """A cupboard with the cheese on top. It covers the shelf on the kitchen's wall, because nothing should be
    higher than the cheese."""
    doors = "".join(box(x + at, 264, 104, 200, 8, "#e9b77c") + f'<circle cx="{x + at + knob}" cy="370" r="7" fill="#7d4f26"/>' for at, knob in ((-112, 92), (8, 12)))
    return (box(790, 150, 214, 60, 0, "#ffe9c2") + box(x - 126, 250, 252, 228, 10, "#b9783c") + box(x - 138, 240, 276, 16, 6, "#8d5a2b") + doors
            + put("cheese-wedge", x, 213, 70))


def pile(x, y, *books, size=90):
    return "".join(put(book, x + (i % 2) * 10 - 5, y - 0.42 * size - i * 0.5 * size, size) for i, book in enumerate(books))


cover("kitchen", put("cheese-wedge", 512, 760, 330), mice((230, 940), (790, 940), size=300, does=("point", "cheer")))

page(whole("Le chat s’en va. « Quand le chat n’est pas là, les souris dansent », disent les souris.", "kitchen",
           put("door", 890, 595, 370), glides(art(210, 210, put("cat", 105, 105, 210, flip=True)), (640, 690), (880, 690), seconds=5),
           mice((140, 940), (330, 900), (520, 950), (710, 940), size=230), behind=DANCE,
           says={"mouse": ["Youpi !", "On danse !", "La, la, la !", "Encore !"], "cat": "Soyez sages !"}))
page(
    wide("Le fromage est tout en haut. « Petit à petit, l’oiseau fait son nid. » Et elles empilent des livres.", "kitchen", cupboard(),
         pile(560, 470, "blue-book", "green-book", "orange-book"), mice((180, 480), (330, 480), size=170, does=("hold", "point")),
         friend("mouse-face", 560, 318, 130, "point", shirt=YELLOW), says={"mouse": ["Tout doucement.", "Attention !", "J’y suis presque !"]}),
    wide("« Qui va doucement va sûrement ! » Mais l’une d’elles court… et patatras !", "kitchen", cupboard(), mice((150, 480), size=170, does=("point",), mood="surprised"),
         *(put(name, x, 440, 90, turn=turn) for name, x, turn in (("blue-book", 560, -20), ("green-book", 690, 35), ("orange-book", 800, -50))),
         friend("mouse-face", 420, 480, 170, "jump", shirt=YELLOW, turn=-24, mood="afraid"), on("patatras", pops("collision", 620, 330, 130)),
         says={"mouse": ["Oh non !", "Aïe, aïe, aïe !"]}))
page(whole("Elles pleurent un peu. Et le fromage roule jusqu’à leurs pieds. « Après la pluie, le beau temps ! »", "kitchen",
           mice((200, 920), (400, 950), (600, 920), size=240, does=("sit", "hold"), mood="weeping"), weeps((190, 770), (215, 770), 900, size=20),
           on("roule", glides("cheese-wedge", (905, 800), (800, 880), 190, seconds=2.5, way="rightToLeft")),
           says={"mouse": ["Snif.", "Mon pauvre nez !", "Oh, regardez !"]}))
page(whole("Mais voilà le chat ! Il regarde. Et puis il danse aussi. « Tout est bien qui finit bien ! »", "kitchen",
           friend("cat-face", 512, 930, 420, "jump", shirt="#7a4b8c"), mice((150, 950), (300, 900), (730, 900), (880, 950), size=230), behind=DANCE,
           says={"cat": "Moi aussi, je danse !", "mouse": ["Youpi !", "Encore !", "Bravo, le chat !", "Couic, couic !"]}))
