"""German: the musicians of Bremen, who never arrive there."""
from book import *

book("Die Bremer Stadtmusikanten", "FolkTales", "Greta Holm", "Ein Esel, ein Hund, eine Katze und ein Hahn wollen nach Bremen. Nach einem alten Märchen.",
     language="de", featured=True)

BAND = "donkey dog cat rooster".split()


def musician(who, x, y, size):
    """They all look to the right. The donkey of the illustrations kicks, so here is one that stands."""
    if who != "donkey":
        return put(who, x, y, size, flip=True)
    far, near = "#8f867d", "#b3a99e"
    legs = "".join(box(leg, 76, 11, 44, 5, shade) + box(leg, 111, 11, 9, 3, "#4a423b") for leg, shade in ((34, far), (76, far), (24, near), (66, near)))
    return (f'<g transform="translate({x} {y}) scale({size / 128}) translate(-64 -64)">'
            f'<path d="M22 62Q8 70 10 92" fill="none" stroke="{far}" stroke-width="5" stroke-linecap="round"/><path d="M6 88h9l-3 14h-5Z" fill="#4a423b"/>'
            f'{legs}<path d="M20 70Q18 50 38 50H68Q78 46 84 28L104 34Q96 62 88 74Q84 88 66 88H36Q22 88 20 70Z" fill="{near}"/>'
            f'<path d="M84 28Q90 14 84 2Q74 12 77 30ZM94 26Q104 14 102 2Q90 8 86 26Z" fill="{near}"/><path d="M83 25Q86 15 83 9Q78 16 79 26Z" fill="#e6b8a6"/>'
            f'<path d="M80 30Q90 20 102 26L122 44Q126 56 114 58Q98 58 86 48Z" fill="{near}"/><ellipse cx="115" cy="50" rx="10" ry="8.5" fill="#f0e9df"/>'
            f'<circle cx="119" cy="47" r="1.8" fill="#4a423b"/><circle cx="98" cy="36" r="3.4" fill="#2b2420"/>'
            f'<path d="M74 30Q66 38 64 50L70 52Q74 40 84 30Z" fill="#4a423b"/></g>')


def tower(x, y, size):
    """One on the back of the other; the donkey's feet stand at y."""
    places = ((0, 0.45, 1), (-0.1, 0.84, 0.6), (-0.1, 1.32, 0.46), (-0.08, 1.72, 0.4))
    return "".join(musician(who, x + dx * size, y - dy * size, part * size) for who, (dx, dy, part) in reversed([*zip(BAND, places)]))


cover("evening", tower(512, 955, 350), colour="#7a4b8c")

page(whole("Der Esel war alt und müde. „Ich gehe nach Bremen“, sagte er, „und mache Musik.“", "farm", musician("donkey", 420, 760, 400),
           put("guitar", 760, 790, 210)))
page(
    wide("Unterwegs traf er einen Hund, der nicht mehr rennen konnte. „Komm mit! Du spielst die Trommel.“", "meadow", musician("donkey", 260, 380, 190),
         put("dog", 600, 410, 140), on("Trommel", pops("drum", 760, 420, 100))),
    small("Dann kam eine Katze, die keine Mäuse mehr mochte. „Komm mit! Du kannst singen.“", "town", musician("donkey", 130, 390, 190), put("cat", 370, 410, 130)),
    small("Auf einem Tor schrie ein Hahn. „Was für eine Stimme! Komm mit!“", "farm", put("rooster", 260, 350, 190), rises("musical-note", 40, left=300, right=460)))
page(
    wide("Am Abend sahen sie ein Haus im Wald. Darin saßen Räuber und aßen Kuchen.", "night", put("house", 650, 340, 270), put("birthday-cake", 850, 430, 80),
         *(musician(who, 120 + 100 * i, 430, 90) for i, who in enumerate(BAND))),
    wide("Da stieg der Hund auf den Esel, die Katze auf den Hund und der Hahn auf die Katze.", "night", tower(500, 490, 125)))
page(whole("„I-ah! Wau! Miau! Kikeriki!“ So ein Lärm! Die Räuber rannten weg, so schnell sie konnten.", "night", tower(300, 960, 270),
           grows(art(150, 75, "".join(put(f"man-running-{tone}-skin-tone", 25 + 48 * i, 40, 60, flip=True) for i, tone in enumerate(("light", "medium", "dark")))),
                 (700, 880), (880, 700), times=0.33, seconds=5, after=3),
           behind=marimba("C5 C5 E5 E5 G5 G5 E5 -", every=0.18)))
page(whole("Die vier aßen den Kuchen auf. Und das Haus gefiel ihnen so gut, dass sie blieben.", "bedroom", musician("donkey", 230, 760, 300), put("dog", 460, 830, 200),
           put("cat", 640, 850, 170), put("rooster", 830, 830, 180), put("shortcake", 540, 620, 120)))
page(whole("Und Bremen? Da wollen sie morgen hin. Oder übermorgen.", "evening", put("house", 720, 660, 330), musician("donkey", 310, 790, 290), put("dog", 480, 880, 170),
           put("cat", 180, 900, 150), put("rooster", 720, 440, 130), bobs("zzz", 250, 600, 110, by=10, seconds=1.2)))
