"""The running contest: a poster, and a begun book that children continue."""
from kit import *
from kit.friends import friend
from kit.places import place
from project import image, project, wide, words

START, END = "2026-06-01T08:00:00Z", "2027-12-31T18:00:00Z"
# The name of the begun book. When a child downloads the book, it gets a folder with this name among the
# child's own books. So this has to be a name that no child would choose.
BOOK = "Contest_2027_Fox_LetterBook"


def touch(words):
    return box(262, 556, 500, 62, 29, GREEN, 'stroke="#ffffff" stroke-width="4"') + text(words, 512, 587, 470, 50, 32, "#ffffff")


panel("poster.png", 780, 600, "The big contest: A letter for Fox",
      f'<g transform="translate(122 42)">{place("meadow", 780, 600)}</g>',
      text("Fox has found a letter. Who wrote it? And what happens next?", 512, 176, 660, 80, 32),
      friend("fox", 420, 520, 230, "hold", BLUE), put("love-letter", 420, 462, 78),
      friend("rabbit-face", 610, 524, 200, "wave", RED),
      friend("panda", 756, 526, 190, "cheer", YELLOW), put("trophy", 250, 480, 130),
      text("Until 31 December 2027", 512, 236, 400, 30, 22), touch("Touch to begin!"))

LETTER = [
    [wide(image("Assets/Ideas/Places/Forest.png", 502, 248, scale=(3.5, 2.65)),
          image("Assets/Ideas/Heroes/Fox.png", 330, 330, scale=1.4),
          image("Assets/Ideas/Things/Letter.png", 640, 380),
          words("One morning Fox found a letter in front of his door.", 700, 70)),
     [words("It said…", 248, 60)]],
    [], []]


def give(world):
    drawn = world.pictures()
    world.serve("/VYPCompete/poster.png", drawn["poster.png"])
    files = project("A Letter for Fox", "Storymint", "Who wrote to Fox?", "AnimalTales", "Comic Book", LETTER, name=BOOK,
                    published=False,
                    competition=True, endDate=END)
    world.archive(f"/VYPCompete/{BOOK}.zip", {f"{BOOK}/{name}": content for name, content in files.items()})
    world.record("Competition", "contestFoxLetter", isActive=True, appname="com.tallowin.MintChildrenBook", startDate=START,
                 endDate=END,
                 compimgUrl="/VYPCompete/poster.png", compbookUrl=f"/VYPCompete/{BOOK}.zip",
                 resultimgUrl="", resultwebUrl="")  # empty until there are winners
