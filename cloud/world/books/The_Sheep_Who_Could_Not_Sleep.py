"""Wilma the sheep counts people."""
from book import *

book("The Sheep Who Could Not Sleep", "HumorTales", "Edda Birk", "Everybody counts sheep. But what does a sheep count?", featured=True, pace=0.75)


def fence(width, y):
    return "".join(box(x, y - 90, 16, 100, 5, "#fff4e0") for x in range(width // 2 - 120, width // 2 + 130, 60)) + "".join(
        box(width // 2 - 140, y - height, 290, 14, 5, "#fff4e0") for height in (72, 32))


HIGH = 900  # the radius of the arc along which the people jump


def jumpers(*who, size=150, apart=120, holding=""):
    """People side by side who jump to and fro over the fence all the time. The more there are, the shorter
    they jump, so that nobody lands on Wilma."""
    people = "".join(friend(one, size * 0.5 + i * apart, size * 1.1, size, "jump", shirt=(RED, BLUE, YELLOW, GREEN)[i % 4], trousers="#3a4a63")
                     for i, one in enumerate(who))
    return rocks(art(apart * (len(who) - 1) + size, HIGH, holding + people), 502, 195 + HIGH / 2, HIGH, by=20 - 2.5 * len(who), seconds=1.6)


LADDER = ('<g stroke="#e0a458" stroke-width="9" stroke-linecap="round"><path d="M10 96H425M10 128H425"/><path d="'
          + "".join(f"M{x} 96V128" for x in range(35, 420, 42)) + '"/></g>')


def counts_on(text, *things, **more):
    """A wide frame in which Wilma counts with closed eyes."""
    return wide(text, "night", fence(1004, 470), animal("ewe", 130, 405, 150, mood="asleep"), *things, **more)


cover("night", fence(1024, 900), put("ewe", 512, 620, 420), colour="#1c6bb5")

page(whole("Wilma the sheep could not sleep. “Count something,” said the cow. “It helps people.”", "night", animal("ewe", 350, 760, 330, mood="sad"),
           put("cow", 740, 740, 360), says={"ewe": "I’m not tired at all.", "cow": "Moo. Good night."}))
page(
    wide("“What do people count?” asked Wilma. “Sheep,” said the cow.", "night", put("ewe", 330, 390, 180), put("cow", 660, 380, 200),
         says={"ewe": "Sheep? But that’s me!", "cow": "Everybody counts sheep."}),
    wide("“But I AM a sheep!” “Then count people,” said the cow, and fell asleep.", "night", animal("ewe", 330, 390, 180, mood="surprised"), animal("cow", 660, 390, 200, mood="asleep"),
         on("asleep", pops("zzz", 780, 260, 90)), says={"ewe": "Count people?", "cow": "Zzz… moo… zzz!"}))
page(
    counts_on("So Wilma closed her eyes. One boy jumped over the fence.", jumpers("boy-medium-skin-tone"), says={"ewe": "One!", "boy": "Whee!"}),
    counts_on("Two girls jumped over the fence.", jumpers("girl-light-skin-tone", "girl-dark-skin-tone"), says={"ewe": "Two!", "girl": "Hop!"}))
page(
    counts_on("Three grandmothers jumped over the fence. One of them did it twice.",
              *(friend(f"old-woman-{tone}-skin-tone", x, 480, 150, shirt=shirt, trousers="#3a4a63", mood="surprised") for tone, x, shirt in (
                  ("light", 845, RED), ("dark", 937, YELLOW))), jumpers("old-woman-medium-skin-tone"),
              says={"ewe": "Three… or four?", "old-woman": ["Bravo!", "That was fun!", "Once more!"]}),
    counts_on("Four firefighters jumped over the fence. With their ladder.",
              jumpers(*(f"firefighter-{tone}-skin-tone" for tone in ("light", "medium", "dark", "medium-light")), size=130, apart=100,
                      holding=LADDER), says={"ewe": "Four!", "firefighter": ["Mind the ladder!", "Hop!"]}))
page(whole("“Ninety-eight,” murmured Wilma. “Ninety-nine… zzz.”", "night", animal("ewe", 512, 780, 400, mood="asleep"), bobs("zzz", 740, 560, 130, by=12, seconds=1.3),
           behind=air(softness=0.02), says={"ewe": "Zzz… one hundred!"}))
page(whole("Up in the house a little girl couldn’t sleep, either. “One sheep,” she counted, “two sheep…” “Not now,” said Wilma.", "night",
           put("house", 230, 600, 300), '<circle cx="237" cy="562" r="38" fill="#fff4e0"/><circle cx="237" cy="562" r="31" fill="#ffd98a"/>'
           + head("girl-medium-skin-tone", 237, 567, 48, "sad"), animal("ewe", 640, 820, 330, mood="cross"),
           on("Not", pops("speech-balloon", 800, 620, 130)), says={"ewe": "Count your toes!", "girl": "One sheep… two sheep…"}))
