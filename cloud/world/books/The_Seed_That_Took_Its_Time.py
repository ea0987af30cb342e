"""What happens under the ground while a boy waits."""
from book import *

book("The Seed That Took Its Time", "Science", "Tilda Moss", "Ravi plants a seed on Monday. On Tuesday he asks whether it is ready.")


def ravi(x, y, size, does="stand", mood=""):
    return friend("boy-medium-dark-skin-tone", x, y, size, does, shirt="#e8743b", trousers=BLUE, mood=mood)


def ground(root, shoot):
    """The garden cut open, with the seed, a root and a shoot of these lengths."""
    stones = "".join(f'<circle cx="{x * 97 % 1004}" cy="{310 + x * 53 % 170}" r="{4 + x % 4}" fill="#6d4429"/>' for x in range(24))
    plant = (f'<path d="M502 400Q490 {400 + root / 2} 506 {400 + root}" fill="none" stroke="#f6ecd9" stroke-width="9" stroke-linecap="round"/>'
             f'<path d="M502 350Q516 {350 - shoot / 2} 502 {350 - shoot}" fill="none" stroke="#7cc04a" stroke-width="11" stroke-linecap="round"/>'
             '<ellipse cx="502" cy="372" rx="27" ry="42" fill="#3a3230"/><path d="M502 340V404" stroke="#e9e0d2" stroke-width="5"/>')
    return box(0, 0, 1004, 497, 0, "#bfe6f7") + box(0, 270, 1004, 230, 0, "#8a5a3a") + box(0, 262, 1004, 22, 8, "#5cb04d") + stones + plant


cover("garden", put("sunflower", 660, 620, 480), ravi(300, 930, 400, "point"), colour="#2a7f3b")

page(whole("On Monday Ravi planted a seed. On Tuesday he asked it, “Are you ready?” The seed said nothing.", "garden", ravi(400, 940, 410, "point"),
           '<ellipse cx="700" cy="900" rx="130" ry="42" fill="#8a5a3a"/>', says={"boy": "Are you ready?"}))
page(
    wide("But it was busy. It drank, and it grew fat. Then it put out a small white root.", ground(60, 0), falls("droplet", 22, bottom=280)),
    small("On Friday Ravi sang it a song. Nothing.", "garden", ravi(180, 480, 240, "cheer"), rises(notes(40), left=280, right=460),
          says={"boy": "La, la, la!"}),
    small("On Saturday he read it a story. Nothing.", "garden", ravi(200, 480, 240, "hold", "sad"), put("open-book", 200, 405, 90),
          says={"boy": "Once there was a seed…"}))
page(
    wide("But the root went down, where it was wet. And a shoot went up, where it was light.", ground(85, 70), bobs("worm", 760, 420, 90, by=6),
         says={"worm": "Mind the roots!"}),
    wide("“I think it’s asleep,” said Ravi. So he went to bed, too.", "nursery", in_bed("boy-medium-dark-skin-tone", 600, 330, 340),
         says={"boy": "Zzz…"}))
page(whole("In the morning there were two green leaves! They ate sunlight for breakfast.", "garden", ravi(300, 950, 360, "cheer"), put("seedling", 690, 830, 200),
           shines(690, 800), says={"boy": "It’s awake!"}))
page(
    small("It grew up to his knee.", "garden", ravi(150, 480, 260), put("seedling", 350, 430, 90), says={"boy": "Up to my knee!"}),
    small("It grew up to his chin.", "garden", ravi(150, 480, 260), put("herb", 350, 390, 190), says={"boy": "Up to my chin!"}),
    wide("And it grew, and it grew, until Ravi had to look up.", "garden", ravi(380, 490, 200, "point", "surprised"),
         grows("sunflower", (620, 440), (620, 320), size=320, times=3, seconds=3), says={"boy": "Hello up there!", "sunflower": "Hello down there!"}))
page(whole("One day the sunflower bent down to him. “And you?” it asked. “Are you ready?”", "garden", ravi(260, 950, 350, mood="surprised"),
           put("sunflower", 620, 650, 560, turn=-12), says={"boy": "Me? I’m still growing!", "sunflower": "Are you ready?"}))
