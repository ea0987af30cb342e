"""An elephant shares his large umbrella with everybody."""
from book import *

book("The Biggest Umbrella", "MoralTales", "Anna Sandholm", "Tembo’s umbrella has room for everybody. Well, for nearly everybody.", featured=True)

GUESTS = ("mouse", "cat", "duck", "pig", "goat", "fox")
COLOURS = (BLUE, YELLOW, GREEN, "#cf7a9b", "#7a4b8c", "#e8743b")


def brolly(x, y, size, colour=RED):
    """A wide umbrella, whose handle ends at x, y."""
    return (f'<g transform="translate({x} {y}) scale({size / 100})"><path d="M0 0V-52" stroke="#6b4a2f" stroke-width="2.4"/>'
            f'<path d="M-50 -40Q-46 -78 0 -80Q46 -78 50 -40Q42 -47 33 -40Q25 -47 16 -40Q8 -47 0 -40Q-8 -47 -16 -40Q-25 -47 -33 -40Q-42 -47 -50 -40Z" '
            f'fill="{colour}"/><path d="M-16 -40Q-14 -70 0 -80Q14 -70 16 -40M0 -80V-86" fill="none" stroke="#fff" stroke-width="1.6" opacity=".7"/></g>')


def fox_and_grandmother(x, y, size):
    return (animal("fox", x, y, size) + animal("fox", x - size * 0.75, y - size * 0.05, size * 1.05, shirt="#8d5a70")
            + put("glasses", x - size * 0.75, y - size * 0.29, size * 0.42))


RAIN = box(0, 0, 1004, 1004, 0, "#33506e", 'opacity=".34"')  # makes a grey day

cover("town", stand("elephant", 512, 905, 390), brolly(512, 740, 470))

page(whole("Tembo the elephant had the biggest umbrella in town.", "town", put("elephant", 512, 790, 330), brolly(512, 790, 620),
           says={"elephant": "There’s room for everybody!"}))
page(
    wide("It began to rain. “May I come under it?” asked the mouse. “Of course,” said Tembo.",
         "town", RAIN, put("elephant", 560, 400, 170), brolly(500, 470, 330), put("mouse", 380, 440, 70), falls("droplet", 22),
         says={"elephant": "Come in!", "mouse": "May I come in?"}),
    small("“And me?” asked the cat. The mouse moved over.", "town", RAIN, brolly(250, 500, 390), put("mouse", 160, 430, 70), put("cat", 310, 400, 140),
          falls("droplet", 22), says={"mouse": "There’s room here!", "cat": "And me?"}),
    small("“And us?” asked the ducks. “Ducks like rain!” “Not on Sundays.”", "town", RAIN, brolly(250, 500, 350),
          put("duck", 170, 410, 110), put("duck", 320, 410, 110),
          falls("droplet", 22), says={"duck": ["Not on Sundays!", "And us?"]}))
page(whole("The pig came too, and the goat, and the fox with his grandmother. “Is everybody dry?” asked Tembo. “Yes!” they cried.",
           "town", RAIN, brolly(420, 940, 800), *(put(who, x, y, size) for who, x, y, size in (
               ("pig", 180, 790, 170), ("goat", 330, 760, 190), ("cat", 470, 800, 140), ("duck", 580, 830, 110), ("duck", 660, 830, 100), ("mouse", 250, 900, 80))),
           fox_and_grandmother(680, 700, 150), put("elephant", 860, 740, 280), falls("droplet", 30, left=835),
           says={"mouse": "Squeak!", "fox": ["This is my grandmother.", "Mind your tail!"], "elephant": "Is everybody dry?"}))
page(
    wide("Only Tembo wasn’t. His back was wet, and his ears, and his tail.", "town", RAIN, animal("elephant", 500, 370, 240, mood="sad"),
         falls("droplet", 24, left=380, right=620), says={"elephant": "Achoo!"}),
    wide("The mouse saw it. And she whispered something to the cat.", "town", RAIN, put("cat", 560, 370, 200), put("mouse", 400, 420, 110, flip=True),
         on("whispered", pops("speech-balloon", 440, 300, 80)), says={"mouse": "Psst! I have an idea!"}))
page(whole("The next time it rained, they all came back. And each of them had brought an umbrella.",
           "town", RAIN, put("elephant", 512, 690, 330), brolly(512, 600, 380),
           *(animal(who, 90 + 165 * i, 910, 125) + brolly(90 + 165 * i, 905, 165, COLOURS[i]) for i, who in enumerate(GUESTS)), falls("droplet", 30),
           says={"elephant": "You’re all so kind!", "mouse": "Mine is blue!", "fox": "Mine is orange!"}))
page(whole("“Thank you,” said Tembo. “What a lovely day for a walk!”", "town", RAIN,
           *(animal(who, 75 + 112 * i, 890, 105, flip=True) + brolly(75 + 112 * i, 890, 118, COLOURS[i]) for i, who in enumerate(GUESTS)),
           put("elephant", 850, 760, 300, flip=True), brolly(850, 700, 300), falls("droplet", 26),
           says={"mouse": "Wait for me!", "fox": "Splish, splash!", "elephant": "What a lovely day!"}))
