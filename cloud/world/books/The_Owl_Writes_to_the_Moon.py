"""An owl writes to the moon, and gets an answer. The child helps the owl by tracing all small letters."""
from book import *
from series.letters import sheet

book("The Owl Writes to the Moon", "EarlyReading", "Tallowin", "From a to z: the owl writes into the night sky. Follow the stars and help her!",
     kind="Toddler", pace=0.75)

LETTERS = "abcdefghijklmnopqrstuvwxyz"


def written(many):
    """The letters that the owl has written in the sky so far."""
    return f'<g>{write([" ".join(LETTERS[first:min(first + 8, many)]) for first in range(0, many, 8)], 560, 180, 76, "#ffd21f")}</g>'


def night(text, *things, mood="", many=0, **more):
    return whole(text, "night", put("deciduous-tree", 250, 640, 420), animal("owl", 300, 540, 170, mood=mood), written(many), *things, **more)


cover("night", put("full-moon-face", 780, 500, 400), write(["a b c"], 330, 480, 130, "#ffd21f"), put("deciduous-tree", 130, 900, 420), put("owl", 190, 760, 190),
      put("pencil", 330, 690, 130), middle=160)

page(night("The owl can’t sleep. “I will write to the moon,” she says.", on("moon", shines(834, 400)), mood="sad", below=True,
           says={"owl": "Dear Moon…"}))
for first, line, *story in (
        (0, "A, b, c…", "“What are you writing?” asks the mouse. “All my letters!”", put("mouse", 620, 710, 150)),
        (8, "It’s a long letter.", "The frog brings more stars. There are never enough.", animal("frog", 620, 700, 170),
         on("stars", gathers("star glowing-star", 620, 640, 50))),
        (16, "Can he read|reed it?", "Everybody wakes up and looks at the sky.", put("rabbit", 560, 700, 150), put("hedgehog", 740, 710, 140),
         put("mouse", 880, 720, 110))):
    for four in (first, first + 4):
        page(*(sheet(letter, traces(letter), "#3f4fa8") for letter in LETTERS[four:four + 4]))
    page(night(*story, many=first + 8, below=True, says={"owl": line} | ({} if first else {"mouse": "What are you writing?"})))
page(*(sheet(letter, traces(letter), "#3f4fa8") for letter in LETTERS[24:]),
     wide("And the moon? He reads it all, from a|ay to z.", "night", bobs("full-moon-face", 885, 199, 170, by=12, seconds=1.5),
          write([" ".join(LETTERS[:13]), " ".join(LETTERS[13:])], 400, 130, 62, "#ffd21f"), below=True, says={"full-moon": "What a lovely letter!"}))
page(night("“Good night, owl!” he writes back. And now she can sleep.", put("full-moon-face", 834, 400, 190), write(["Good night,", "owl!"], 530, 330, 66, "#ffd21f"),
           on("sleep", pops("zzz", 430, 430, 110)), mood="asleep", below=True, says={"owl": "Zzz… hoo!", "full-moon": "Good night, owl!"}))
