"""A sheep counts people."""
from book import *

book("The Sheep Who Could Not Sleep", "HumorTales", "Edda Birk", "Everybody counts sheep. But what does a sheep count?", featured=True, pace=0.75)


def fence(width, y):
    return "".join(box(x, y - 90, 16, 100, 5, "#fff4e0") for x in range(width // 2 - 120, width // 2 + 130, 60)) + "".join(
        box(width // 2 - 140, y - height, 290, 14, 5, "#fff4e0") for height in (72, 32))


def jumpers(*who, size=150, apart=120):
    """They jump over the fence one behind the other."""
    people = "".join(friend(one, size * 0.5 + i * apart, size * 1.1, size, "jump", shirt=(RED, BLUE, YELLOW, GREEN)[i % 4], trousers="#3a4a63")
                     for i, one in enumerate(who))
    return art(apart * len(who) + size, size * 1.3, people)


def leap(art, seconds=4):
    return replays("Move", art, -art.width / 2, 300, (1004 + art.width / 2, 300), seconds=seconds, after=1)


cover("night", fence(1024, 900), put("ewe", 512, 620, 420), colour="#1c6bb5")

page(whole("Wilma the sheep could not sleep. “Count something,” said the cow. “It helps people.”", "night", animal("ewe", 350, 760, 330, mood="sad"), put("cow", 740, 740, 360)))
page(
    wide("“What do people count?” asked Wilma. “Sheep,” said the cow.", "night", put("ewe", 330, 390, 180), put("cow", 660, 380, 200)),
    wide("“But I AM a sheep!” “Then count people,” said the cow, and fell asleep.", "night", animal("ewe", 330, 390, 180, mood="surprised"), animal("cow", 660, 390, 200, mood="asleep"),
         on("asleep", pops("zzz", 780, 260, 90))))
page(
    wide("So Wilma closed her eyes. One boy jumped over the fence.", "night", fence(1004, 470), leap(jumpers("boy-medium-skin-tone"))),
    wide("Two girls jumped over the fence.", "night", fence(1004, 470), leap(jumpers("girl-light-skin-tone", "girl-dark-skin-tone"))))
page(
    wide("Three grandmothers jumped over the fence. One of them did it twice.", "night", fence(1004, 470),
         leap(jumpers("old-woman-light-skin-tone", "old-woman-medium-skin-tone", "old-woman-dark-skin-tone"))),
    wide("Four firefighters jumped over the fence. With their ladder.", "night", fence(1004, 470),
         leap(jumpers(*(f"firefighter-{tone}-skin-tone" for tone in ("light", "medium", "dark", "medium-light"))), 5), on("ladder", pops("ladder", 860, 340, 200))))
page(whole("“Ninety-eight,” murmured Wilma. “Ninety-nine… zzz.”", "night", animal("ewe", 512, 780, 400, mood="asleep"), bobs("zzz", 740, 560, 130, by=12, seconds=1.3),
           behind=air(softness=0.02)))
page(whole("Up in the house a little girl couldn’t sleep, either. “One sheep,” she counted, “two sheep…” “Not now,” said Wilma.", "night",
           put("house", 230, 600, 300), '<circle cx="237" cy="562" r="38" fill="#fff4e0"/><circle cx="237" cy="562" r="31" fill="#ffd98a"/>'
           + head("girl-medium-skin-tone", 237, 567, 48, "sad"), animal("ewe", 640, 820, 330, mood="cross"), on("Not", pops("speech-balloon", 800, 620, 130))))
