"""A penguin who is always cold, and a grandmother who knits."""
from book import *

book("Pim and the Very Long Scarf", "AnimalTales", "Tilda Moss", "Pim is a penguin, and Pim is always cold. Luckily he has a grandmother.",
     featured=True)


def scarf(way, wide=34):
    """A red scarf with stripes, along the SVG path `way`."""
    return (f'<path d="{way}" fill="none" stroke="{RED}" stroke-width="{wide}" stroke-linecap="butt" stroke-linejoin="round"/>'
            f'<path d="{way}" fill="none" stroke="#fff" stroke-width="{wide}" stroke-dasharray="{wide * 0.25:g} {wide * 1.4:g}" opacity=".8"/>')


def wool(x, y, size):
    """A ball of red wool with two needles in it."""
    return (f'<g transform="translate({x} {y}) scale({size / 100})" fill="none" stroke-linecap="round"><path d="M-42 -52L22 30M42 -52L-22 30" stroke="#7a8594" stroke-width="5"/>'
            f'<circle r="40" fill="{RED}"/><path d="M-34 -14Q0 -40 34 -14M-38 6Q0 -20 38 6M-30 24Q4 0 32 20M-14 -34Q16 0 -8 36M10 -36Q38 0 14 34" stroke="#ff9c8f" '
            'stroke-width="3"/></g>')


def pim(x, y, size, mood=""):
    return animal("penguin", x, y, size, mood=mood) + scarf(f"M{x - size * 0.2} {y - size * 0.08}Q{x} {y + size * 0.03} {x + size * 0.2} {y - size * 0.08}", size * 0.1)


def igloo(x, y, size):
    """Its floor is at y."""
    blocks = "M-50 -14H50M-46 -28H46M-35 -41H35M-20 0V-14M20 0V-14M-32 -14V-28M0 -28V-41M32 -14V-28M-18 -41V-50M18 -41V-50"
    return (f'<g transform="translate({x} {y}) scale({size / 100})"><path d="M-52 0A52 52 0 0 1 52 0Z" fill="#f4fbff"/>'
            f'<path d="{blocks}" stroke="#b5d6ea" stroke-width="2"/><path d="M-16 0V-12A16 16 0 0 1 16 -12V0Z" fill="#5d8fb0" stroke="#fff" stroke-width="4"/></g>')


cover("ice", stand("penguin", 512, 862, 430), scarf("M400 640Q512 700 620 640T760 760T1024 820", 56))

page(whole("Pim was a penguin, and Pim was always cold.", "ice", animal("penguin", 512, 720, 380, mood="sad"), falls("snowflake", 40), behind=air(),
           says={"penguin": "Brr!"}))
page(
    wide("“Jump!” said his brother. So Pim jumped. Now he was cold, and out of breath.",
         "ice", animal("penguin", 300, 390, 170, mood="sad"), bobs("penguin", 680, 350, 150, by=40, seconds=0.3),
         says={"penguin": ["Still cold!", "Hop, hop!"]}),
    small("“Eat!” said his father. Now he was cold, and full of fish.", "ice", put("penguin", 170, 370, 200), animal("penguin", 350, 400, 130, mood="sad"),
          put("fish", 420, 440, 70), says={"penguin": ["Eat up, Pim!", "Burp! And brr!"]}),
    small("“Hmm,” said his grandmother, and she took out her needles.", "ice", put("penguin", 190, 370, 210), put("glasses", 180, 300, 70),
          wool(380, 400, 120), says={"penguin": "Hmm. Red wool!"}))
page(
    wide("She knitted a scarf. It was red, and it was warm, and she didn’t stop.",
         "ice", put("penguin", 180, 370, 190), put("glasses", 172, 306, 62), scarf("M215 385C320 340 380 470 500 430S700 380 850 420", 38),
         rocks(art(130, 130, wool(65, 70, 120)), 880, 400, by=14, seconds=0.6), says={"penguin": "Knit one, purl one…"}),
    wide("On Monday the scarf reached the door. On Friday it reached the sea.",
         "ice", igloo(150, 400, 200), box(0, 430, 1004, 67, 0, "#3fb0da"), scarf("M210 390C350 330 420 450 560 390S760 440 900 470", 34),
         put("whale", 860, 420, 130), says={"whale": "Is that for me?"}))
page(whole("“It’s too long for me,” said Pim. So he put his brother in it, and his father, and all his cousins.",
           "ice", *(put("penguin", x, y, 230) for x, y in ((170, 700), (400, 680), (630, 690), (850, 710), (290, 860), (520, 870), (750, 860))),
           scarf("M60 715Q170 760 290 705T520 715T740 715T970 735M180 880Q290 920 400 880T640 890T870 880", 36),
           says={"penguin": ["So warm!", "Thank you, Pim!", "Room for one more!"]}))
page(whole("And nobody was cold, not even the wind.", "ice", *(put("penguin", 110 + 130 * i, 800 - 20 * (i % 2), 200) for i in range(7)),
           scarf("M40 790Q110 830 240 790T500 790T760 790T970 780", 38), on("wind", blows("snowflake", 50)),
           says={"penguin": ["Not cold at all!", "Honk!"]}))
page(whole("“Grandma?” said Pim. “Now my feet are cold.” And Grandma took out her needles.",
           "ice", pim(330, 740, 330, "sad"), put("penguin", 720, 720, 360), put("glasses", 704, 598, 120), wool(870, 890, 130),
           on("feet", pops("socks", 330, 900, 130, sound=bells("C5 E5"))), says={"penguin": ["Brr, my toes!", "Knit one, purl one…"]}))
