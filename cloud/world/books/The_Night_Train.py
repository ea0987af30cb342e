"""A book without a voice: an adult reads it aloud. Rhymes about a train that takes its passengers to bed."""
from book import *

book("The Night Train", "Others", "Edda Birk", "All aboard! The night train goes from the lake to the land of sleep.", kind="Text", featured=True)


def train(x, y, size, *guests, mood=""):
    """The engine in front, and a carriage for each guest."""
    return put("locomotive", x, y, size, flip=True) + "".join(
        coach(x - (i + 1) * size * 0.95, y, size, guest, mood=mood)
        for i, guest in enumerate(guests))


def owl(x, y, size):
    coat = "M37 62Q27 86 40 107Q50 116 60 115L63 72Z"
    return put("owl", x, y, size) + put("billed-cap", x, y - size * 0.46, size * 0.5) + (
        f'<g transform="translate({x} {y}) scale({size / 128}) translate(-64 -64)" fill="#1c6bb5"><path d="{coat}"/><path d="{coat}" transform="translate(128) scale(-1 1)"/>'
        + "".join(f'<circle cx="56" cy="{button}" r="2.6" fill="#ffc93c"/>' for button in (84, 94, 104)) + "</g>")


cover("night", train(760, 800, 300, "duck", "pig-face"), colour="#1c6bb5")

page(whole("The sun is in bed,\nand the moon is awake.\nThe night train is waiting\nbeside the dark lake.",
           "night", '<ellipse cx="330" cy="960" rx="460" ry="64" fill="#2b5a9b"/><path d="M90 946h120M380 966h150M250 984h90" stroke="#6f9bd0" stroke-width="5" stroke-linecap="round"/>',
           train(820, 750, 280, "owl")))
page(
    wide("“All aboard!” calls the owl in his cap and his coat.\nThere’s a seat for the duck, for the pig and the goat.",
         "night", owl(150, 370, 170), put("duck", 420, 420, 120), put("pig", 590, 410, 150), put("goat", 780, 400, 170)),
    wide("Chuff, chuff, past the farm, where the tractor is still.\nChuff, chuff, through the wood, and chuff, chuff, up the hill.",
         "night", put("tractor", 140, 350, 130), train(880, 400, 170, "duck", "pig-face", "goat")))
page(
    wide("The goat counts the stars until seven or so.\nThe pig starts to yawn. And the duck cries, “Oh no!”",
         "night", put("goat", 220, 400, 180), animal("pig", 500, 410, 170, mood="asleep"), animal("duck", 780, 410, 160, mood="afraid")),
    wide("“I forgot my pyjamas!” The owl shakes his head.\n“You’re wearing your feathers. That’s plenty. To bed!”",
         "night", animal("duck", 330, 400, 190, flip=True, mood="sad"), owl(680, 370, 180)))
page(whole("And slower and slower\nthe little wheels go.\nThe lamps are turned down,\nand the whistle is low.",
           "night", train(850, 800, 260, "duck", "pig-face", "goat", mood="asleep"), put("zzz", 330, 600, 110)))
page(whole("The very last stop\nhas a beautiful name:\nit’s called Pillow and Blanket,\neach night just the same.",
           "bedtime", box(404, 560, 14, 330, 5, "#7a5a3c") + box(290, 500, 242, 112, 14, "#1c6bb5") + box(300, 510, 222, 92, 8, "#ffffff")
           + write(["Pillow and", "Blanket"], 411, 556, 36, "#1c6bb5"), owl(230, 810, 230)))
page(whole("But one passenger’s missing!\nThe owl wonders who.\nHe looks up, he looks down,\nand he looks straight at… you.",
           "bedtime", owl(512, 690, 470)))
