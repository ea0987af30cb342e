"""The running contest: a poster that gives a begun book, and later the winners, with a page about their books."""
from kit import *
from kit.friends import friend
from kit.places import place
from project import image, project, wide, words

START, END = "2026-06-01T08:00:00Z", "2027-12-31T18:00:00Z"
BOOK = "Contest_2027_Fox_LetterBook"  # no child would choose this name for a folder of its own


def touch(words):
    return box(262, 556, 500, 62, 29, GREEN, 'stroke="#ffffff" stroke-width="4"') + text(words, 512, 587, 470, 50, 32, "#ffffff")


panel("poster.png", 780, 600, "The big contest: A letter for Fox",
      f'<g transform="translate(122 42)">{place("meadow", 780, 600)}</g>',
      text("Fox has found a letter. Who wrote it? And what happens then?", 512, 176, 660, 80, 32),
      friend("fox", 420, 520, 230, "hold", BLUE), put("love-letter", 420, 462, 78),
      friend("rabbit-face", 610, 524, 200, "wave", RED),
      friend("panda", 756, 526, 190, "cheer", YELLOW), put("trophy", 250, 480, 130),
      text("Until 31 December 2027", 512, 236, 400, 30, 22), touch("Touch to begin!"))
panel("results.png", 780, 600, "And the winners are ...",
      f'<g transform="translate(122 42)">{place("evening", 780, 600)}</g>',
      *(box(x - 85, 560 - high, 170, high + 90, 10, "#fff8e8", f'stroke="{YELLOW}" stroke-width="5"')
        + write([step], x, 600 - high, 44, INK)
        + friend(face, x, 564 - high, 190, does, shirt) for x, high, step, face, does, shirt in (
            (512, 165, "1", "girl-medium-skin-tone", "cheer", "#d6336c"),
            (320, 125, "2", "boy-dark-skin-tone", "wave", "#ff9d42"),
            (704, 95, "3", "child-light-skin-tone", "jump", GREEN))),
      *(put(name, x, y, size) for name, x, y, size in (("party-popper", 200, 250, 90), ("trophy", 820, 240, 90),
                                                       ("confetti-ball", 690, 220, 60))),
      touch("Touch to see their books"))

WINNERS = (("moon", "The letter from the moon", "Sofia, 8",
            "Nobody on earth had written it! Fox builds a ladder of 3,000 spoons.",
            ("night", (friend("fox", 110, 190, 120, "point", BLUE),))),
           ("rain", "The rain has washed off the name", "Kofi, 9",
            "Fox asks everybody in the wood, and finds out who needed a friend.",
            ("forest", (friend("fox", 100, 190, 110, "hold", BLUE), friend("bear", 200, 190, 120, "sit", GREEN)))),
           ("pirate", "A map instead of a letter", "Lou, 7", "The treasure is a cake. It is very good.",
            ("beach", (friend("fox", 90, 190, 110, "cheer", BLUE), put("treasure-chest", 200, 160, 80)))))
for name, *_, (where, scene) in WINNERS:
    picture(f"winners/{name}.png", 280, 200, place(where, 280, 200), *scene)

PAGE = """<html><head><title>The winners</title></head><body style="background-color:#fff8e8; color:#47301c">
<h1 align="center">A letter for Fox: the winners</h1>
<p align="center">Thank you for your wonderful books! We have laughed, we have held our breath, and we have eaten a lot of cake.</p>
<table cellpadding="12">%s</table>
<p align="center">The next contest is on its way.</p>
</body></html>
"""
LETTER = [
    [wide(image("Assets/Ideas/Places/Forest.png", 502, 248, scale=(3.36, 2.5)),
          image("Assets/Ideas/Heroes/Fox.png", 330, 330, scale=1.4),
          image("Assets/Ideas/Things/Letter.png", 640, 380),
          words("One morning Fox found a letter in front of his door.", 700, 70)),
     [words("It said ...", 248, 60)]],
    [], []]


def give(world):
    drawn = world.pictures()
    for name in "poster.png", "results.png":
        world.serve(f"/VYPCompete/{name}", drawn[name])
    rows = ""
    for name, title, who, about, _ in WINNERS:
        world.serve(f"/VYPCompete/winners/{name}.png", drawn[f"winners/{name}.png"])
        rows += f'<tr><td><img src="winners/{name}.png" width="280" height="200"></td><td><h2>{title}</h2><p><b>{who}</b></p><p>{about}</p></td></tr>\n'
    world.serve("/VYPCompete/winners.html", PAGE % rows)
    files = project("A Letter for Fox", "Storymint", "Who wrote to Fox?", "AnimalTales", "Comic Book", LETTER, name=BOOK,
                    published=False,
                    competition=True, endDate=END)
    world.archive(f"/VYPCompete/{BOOK}.zip", {f"{BOOK}/{name}": content for name, content in files.items()})
    world.record("Competition", "contestFoxLetter", isActive=True, appname="com.tallowin.MintChildrenBook", startDate=START,
                 endDate=END,
                 compimgUrl="/VYPCompete/poster.png", compbookUrl=f"/VYPCompete/{BOOK}.zip",
                 resultimgUrl="/VYPCompete/results.png",
                 resultwebUrl="/VYPCompete/winners.html")
