"""French proverbs, told by mice."""
from book import *

book("Quand le chat n’est pas là", "Quotes", "Odile Marchand", "Sept proverbes, un chat et beaucoup de souris.", language="fr")

cover("kitchen", put("cheese-wedge", 512, 760, 330), put("mouse", 260, 820, 190, flip=True), put("mouse", 780, 820, 190))


def dancers(*places, size=190):
    shirts = (RED, BLUE, YELLOW, GREEN)
    return "".join(friend("mouse-face", x, y, size, ("jump", "cheer", "wave")[i % 3], shirt=shirts[i % 4]) for i, (x, y) in enumerate(places))


page(whole("« Quand le chat n’est pas là, les souris dansent. »", "kitchen", dancers((190, 940), (400, 900), (620, 940), (830, 900), size=260),
           behind=marimba("C5 E5 G5 E5 F5 A5 G5 E5", every=0.25)))
page(
    small("« Qui va doucement va sûrement. »", "kitchen", friend("mouse-face", 150, 470, 170, "walk", shirt=RED), put("cheese-wedge", 390, 400, 120)),
    small("« Petit à petit, l’oiseau fait son nid. »", "forest", put("nest-with-eggs", 260, 390, 180), bobs("bird", 260, 260, 110, by=8)),
    wide("« Les petits ruisseaux font les grandes rivières. »", "pond", friend("mouse-face", 500, 420, 170, "cheer", shirt=BLUE), put("canoe", 500, 420, 230)))
page(
    wide("« Après la pluie, le beau temps. »", "meadow", turns_into("cloud-with-rain", "sun-with-face", 512, 270, 190, after=2),
         dancers((250, 475), (760, 475), size=180)),
    wide("Mais voilà le chat ! « Chat échaudé craint l’eau froide. »", "pond", put("cat", 760, 390, 180), dancers((180, 475), (330, 475), size=170)))
page(whole("« Tout est bien qui finit bien », dit le chat. Et il danse aussi.", "kitchen",
           friend("cat-face", 512, 930, 420, "jump", shirt="#7a4b8c"), dancers((150, 950), (300, 900), (730, 900), (880, 950), size=230),
           behind=marimba("C5 E5 G5 E5 F5 A5 G5 E5", every=0.25)))
