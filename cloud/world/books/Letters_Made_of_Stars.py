"""Letters a to z, from star to star: at night somebody writes to a girl on a hill."""
from book import *

book("Letters Made of Stars", "Language", "Anna Sandholm", "Every night a letter stands in the sky. Write it from star to star, from a to z.", kind="Toddler", pace=0.75)


def ida(x, y, size, does="stand"):
    return friend("girl-dark-skin-tone", x, y, size, does, shirt=YELLOW, trousers=BLUE)


ON_THE_WAY = {"h": ("“Is it for me?” asks Ida. But the sky only blinks.", "hold"), "p": ("Ida keeps them all. She has half a postcard now.", "cheer"),
              "v": ("Only a few are missing. Who can it be from?", "point")}

cover("night", ida(420, 940, 430, "point"), *(put("star", x, y, 60) for x, y in ((560, 420), (640, 350), (720, 430), (640, 520), (720, 560))))

page(whole("Every night a letter stands in the sky. Ida writes it down, from star to star.", "night", ida(420, 950, 400, "point"), shines(420, 420)))
for letter in "abcdefghijklmnopqrstuvwxyz":
    page(whole("", box(0, 0, 1004, 1004, 0, "#2b3f86"), write([letter], 502, 502, 520, "#fff6c9"), traces(letter)))
    if letter in ON_THE_WAY:
        text, does = ON_THE_WAY[letter]
        page(whole(text, "night", ida(420, 950, 400, does)))
page(whole("At last she reads them all together: “Dear Ida, look up more often. Your moon.”", "night", ida(420, 950, 400, "wave"), shines(814, 400)))
