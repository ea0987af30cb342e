"""German: the musicians of Bremen, who never arrive there."""
from book import *

book("Die Bremer Stadtmusikanten", "FolkTales", "Greta Holm", "Ein Esel, ein Hund, eine Katze und ein Hahn wollen nach Bremen. Nach einem alten Märchen.",
     language="de", featured=True)

BAND = "donkey dog cat rooster".split()


def musician(who, x, y, size, asleep=False):
    """Draws one of the musicians, who all look to the right. The donkey among the Noto illustrations kicks,
    so a standing one is drawn here."""
    if who != "donkey":
        return put(who, x, y, size, flip=True)
    far, near = "#8f867d", "#b3a99e"
    legs = "".join(box(leg, 76, 11, 44, 5, shade) + box(leg, 111, 11, 9, 3, "#4a423b") for leg, shade in ((34, far), (76, far), (24, near), (66, near)))
    return (f'<g transform="translate({x} {y}) scale({size / 128}) translate(-64 -64)"{character_attribute("donkey", 64, 60, 120, 120)}>'
            f'<path d="M22 62Q8 70 10 92" fill="none" stroke="{far}" stroke-width="5" stroke-linecap="round"/><path d="M6 88h9l-3 14h-5Z" fill="#4a423b"/>'
            f'{legs}<path d="M20 70Q18 50 38 50H68Q78 46 84 28L104 34Q96 62 88 74Q84 88 66 88H36Q22 88 20 70Z" fill="{near}"/>'
            f'<path d="M84 28Q90 14 84 2Q74 12 77 30ZM94 26Q104 14 102 2Q90 8 86 26Z" fill="{near}"/><path d="M83 25Q86 15 83 9Q78 16 79 26Z" fill="#e6b8a6"/>'
            f'<path d="M80 30Q90 20 102 26L122 44Q126 56 114 58Q98 58 86 48Z" fill="{near}"/><ellipse cx="115" cy="50" rx="10" ry="8.5" fill="#f0e9df"/>'
            f'<circle cx="119" cy="47" r="1.8" fill="#4a423b"/>'
            + ('<path d="M94 36q4 4 8 0" fill="none" stroke="#2b2420" stroke-width="2.2" stroke-linecap="round"/>' if asleep
               else '<circle cx="98" cy="36" r="3.4" fill="#2b2420"/>') +
            f'<path d="M74 30Q66 38 64 50L70 52Q74 40 84 30Z" fill="#4a423b"/></g>')


def tower(x, y, size):
    """The musicians, one on the back of the other. The donkey's feet are at y."""
    places = ((0, 0.45, 1), (-0.1, 0.84, 0.6), (-0.1, 1.32, 0.46), (-0.08, 1.72, 0.4))
    return "".join(musician(who, x + dx * size, y - dy * size, part * size) for who, (dx, dy, part) in reversed([*zip(BAND, places)]))


def robber(tone, x, y, size, does="stand", mood=""):
    """A robber with a black mask around the eyes."""
    eyes = "".join(f'<circle cx="{x + side * size * 0.095:g}" cy="{y - size * 0.65:g}" r="{size * 0.026:g}" fill="#fff"/>' for side in (-1, 1))
    return (friend(f"man-{tone}-skin-tone", x, y, size, does, shirt="#5d4a3a", trousers="#3a3230", mood=mood)
            + box(x - size * 0.2, y - size * 0.7, size * 0.4, size * 0.1, size * 0.05, "#2b2420") + eyes)


def robbers_at_their_cake(x, y, size):
    """The robbers behind the lit window of a wooden house."""
    feast = "".join(robber(tone, 55 + 75 * i, 190, 130) for i, tone in enumerate(("light", "medium", "dark"))) + table(130, 170, 250, ("birthday-cake", 0, 70))
    return (f'<g transform="translate({x} {y}) scale({size / 400})"><path d="M-225 -130L0 -260L225 -130Z" fill="#7a3b2a"/>' + box(-190, -130, 380, 290, 6, "#8a5a3a")
            + "".join(box(-190, down, 380, 4, 0, "#6d4429") for down in range(-90, 160, 40)) + box(-142, -108, 284, 214, 10, "#5a3820")
            + f'<svg x="-130" y="-96" width="260" height="190">{box(0, 0, 260, 190, 0, "#ffd98a")}{feast}</svg></g>')


cover("evening", tower(512, 955, 350), colour="#7a4b8c")

page(whole("Der Esel war alt und müde. „Ich gehe nach Bremen“, sagte er, „und mache Musik.“", "farm", musician("donkey", 420, 760, 400),
           put("guitar", 760, 790, 210), says={"donkey": "Ich gehe nach Bremen!"}))
page(
    wide("Unterwegs traf er einen Hund, der nicht mehr rennen konnte. „Komm mit! Du spielst die Trommel.“", "meadow", musician("donkey", 260, 380, 190),
         put("dog", 600, 410, 140), on("Trommel", pops("drum", 760, 420, 100)), says={"donkey": "Komm mit!"}),
    small("Dann kam eine Katze, die keine Mäuse mehr mochte. „Komm mit! Du kannst singen.“", "town", musician("donkey", 130, 390, 190), put("cat", 370, 410, 130),
          says={"donkey": "Komm mit!"}),
    small("Auf einem Tor schrie ein Hahn. „Was für eine Stimme! Komm mit!“", "farm",
          "".join(box(x, 318, 18, 170, 5, "#8a5a3a") for x in range(150, 370, 50)) + box(130, 330, 258, 20, 5, "#7a4b2d")
          + box(130, 420, 258, 20, 5, "#7a4b2d"), put("rooster", 260, 248, 170), rises(notes(40), left=350, right=470)))
page(
    wide("Am Abend sahen sie ein Haus im Wald. Darin saßen Räuber und aßen Kuchen.", "night", robbers_at_their_cake(740, 360, 340),
         *(musician(who, 120 + 100 * i, 430, 90) for i, who in enumerate(BAND)), says={"man": ["Mehr Kuchen!", "Noch ein Stück!", "Alles meins!"]}),
    wide("Da stieg der Hund auf den Esel, die Katze auf den Hund und der Hahn auf die Katze.", "night", robbers_at_their_cake(790, 380, 290),
         tower(420, 490, 160), says={"man": ["Still!", "Was war das?", "Nur der Wind."]}))
page(whole("„I-ah! Wau! Miau! Kikeriki!“ So ein Lärm! Die Räuber rannten weg, so schnell sie konnten.", "night", tower(300, 960, 270),
           grows(art(230, 110, "".join(robber(tone, 40 + 72 * i, 102, 96, "walk", "afraid") for i, tone in enumerate(("light", "medium", "dark")))),
                 (730, 860), (880, 700), times=0.5, seconds=5, after=3),
           behind=marimba("C5 C5 E5 E5 G5 G5 E5 -", every=0.18), says={"man": "Hilfe! Ein Gespenst!"}))
page(whole("Die vier aßen den Kuchen auf. Und das Haus gefiel ihnen so gut, dass sie blieben.", "kitchen", musician("donkey", 170, 750, 290),
           table(520, 770, 400, ("shortcake", 0, 170)), put("dog", 330, 890, 180, flip=True), put("cat", 690, 900, 160), put("rooster", 870, 860, 180)))
page(whole("Und Bremen? Da wollen sie morgen hin. Oder übermorgen.", "evening", put("house", 720, 660, 330),
           musician("donkey", 310, 790, 290, asleep=True),
           animal("dog", 500, 890, 170, mood="asleep"),
           animal("cat", 180, 900, 150, mood="asleep"), animal("rooster", 720, 455, 130, mood="asleep"),
           bobs("zzz", 250, 600, 110, by=10, seconds=1.2),
           says={"donkey": "Gute Nacht, Bremen!", "dog": "Noch fünf Minuten!", "cat": "Schnurr, schnurr.", "rooster": "Weck mich nicht!"}))
