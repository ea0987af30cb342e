"""A rainy day in the attic: the child rubs a window clean, puts a torn photo together and colours a card."""
from book import *
from series.colours import rainbow

book("The Bear in the Attic", "EarlyReading", "Tallowin", "It rains, and Ida climbs up to the attic. Who is waiting there? Help her find out!",
     kind="Toddler", pace=0.75)

RAIN = air(softness=0.6, swell=0.1)


def ida(x, does="stand", y=800, size=380, mood=""):
    return friend("girl-medium-skin-tone", x, y, size, does, shirt=YELLOW, trousers=BLUE, mood=mood)


def grandma(x, does="stand"):
    return friend("old-woman-medium-skin-tone", x, 800, 410, does, shirt="#8a5fb5", trousers="#5d4a86")


def bear(x, y=680, size=260):
    return put("teddy-bear", x, y, size)


def torn_photo(x, y):
    """A child on one piece, and a bear on the other. Each piece is marked as a "photo", which says nothing
    when it is touched. Otherwise the child and the bear in the photo would speak."""
    return "".join(f'<g transform="translate({x + side * 8} {y}) rotate({side * 9})"{character_attribute("photo", 0, 0, 92, 92)}>'
                   f'<svg x="{-52 if side < 0 else 0}" y="-46" width="52" height="92" '
                   f'viewBox="{0 if side < 0 else 52} 0 52 92">{box(0, 0, 104, 92, 3, "#fffaf0")}{box(7, 7, 90, 78, 2, "#d9b98a")}{who}</svg></g>'
                   for side, who in ((-1, friend("girl-medium-skin-tone", 30, 84, 64, shirt=RED)), (1, put("teddy-bear", 73, 58, 46))))


cover("attic", ida(330, "wave", 920, 470), bear(700, 760, 330), middle=150)

page(whole("It rains and rains. Ida climbs up to the attic.", "attic", put("ladder", 512, 600, 440), ida(512, "walk"),
           on("attic", pops("mouse", 760, 760, 110)), below=True, behind=RAIN, says={"girl": "Who is there?"}))
page(whole("The window is so dusty! What is out there? Rub it!", "attic", ida(330, "point"), below=True, behind=RAIN, says={"girl": "So dusty!"}))
page(whole("", "attic", put("sponge", 512, 620, 300), rubs_free("garden", rainbow(375, 276, 250), put("frog", 240, 350, 100), put("snail", 520, 370, 90),
                                  put("butterfly", 470, 170, 80))))

page(whole("Look, an old photo! Oh no, it is torn.", "attic", put("package", 690, 680, 280), ida(350, "hold", mood="sad"), torn_photo(350, 680),
           below=True, says={"girl": "Who is that?"}))
page(whole("", "attic", put("puzzle-piece", 512, 620, 300),
           puts_together("meadow", friend("girl-medium-skin-tone", 235, 415, 290, "wave", shirt=RED), bear(480, 265, 320))))
page(whole("“That is me, when I was little!” says Grandma. “And that is my bear. Where can he be?”", "attic", grandma(350, "point"),
           ida(700), below=True, says={"old-woman": "I was so small!", "girl": "Let’s look for him!"}))

page(whole("", "attic", put("magnifying-glass-tilted-left", 512, 620, 300),
           finds_differences("attic", (310, 800, 190, None, "teddy-bear"), (512, 610, 170, "drum", "trumpet"), (700, 620, 160, "violin", "guitar"),
                             (820, 910, 130, "mouse", None), (540, 890, 150, "red-apple", "pear"), things=(put("chair", 330, 650, 190), box(420, 690, 380, 18, 6, "#9a6b43")),
                             ask="Where is the bear? And what else is different?")))
page(whole("There he is! Hello, bear!", "attic", ida(340, "cheer"), bear(690), on("Hello", gathers("red-heart pink-heart", 690, 560, 60)),
           below=True, says={"girl": "I’ve found you!", "teddy-bear": "I waited for you!"}))

page(whole("Today is his birthday. Ida paints him a card.", "kitchen", ida(340, "hold"), bear(700), on("card", pops("pencil", 440, 660, 90)),
           below=True, says={"girl": "Happy birthday, bear!", "teddy-bear": "Is it my birthday?"}))
page(whole("", "kitchen", put("artist-palette", 512, 620, 300), paints("heart", "flower")))
page(whole("Now they are having a party. Find two of each!", "kitchen", grandma(250, "cheer"), put("birthday-cake", 512, 710, 220), bear(780),
           falls("confetti-ball balloon ribbon", 50, bottom=600), below=True,
           says={"old-woman": "Three cheers for my old bear!", "teddy-bear": "Cake, please!"}))
page(whole("", "kitchen", put("party-popper", 512, 620, 300),
           finds_pairs(*((art(180, 180, put(thing, 90, 90, 130)),) * 2 for thing in ("cupcake", "teapot", "balloon", "wrapped-gift")),
                       ask="Find two of each!")))

page(whole("Good night, Ida. Good night, old bear. And good night, little bear!", "nursery", in_bed("girl-medium-skin-tone", 560, 700, 620),
           bear(860, 880, 210), says={"girl": "Good night!", "teddy-bear": "Good night!"}))
