"""With the child's own face: a trip to the moon, and somebody comes along on the way back."""
from book import *

book("My Trip to the Moon", "Sci-Fi", "Jonas Weller", "Put your own face into the rocket, and fly to the moon before dinner.",
     kind="MyFaceBooks", featured=True)

SUIT = "#e8ecf2"
# The captain's size in each kind of frame. The app enlarges each frame to fill the screen. There the
# captain must always have the same size, because the photo of the child's face has the same size in all
# frames.
WHOLE, WIDE, SMALL = 529, 353, 262


def me(x, y, size, does="stand"):
    """The captain: the face is the child's own, in a helmet."""
    head = 0.6 * size
    body = friend("boy-light-skin-tone", x, y, size, does, shirt=SUIT, trousers=SUIT)
    helmet = (f'<circle cx="{x}" cy="{y - 0.72 * size:g}" r="{head * 0.62:g}" fill="#cfd8e6"/>'
              f'<circle cx="{x}" cy="{y - 0.72 * size:g}" r="{head * 0.62:g}" fill="none" stroke="#8b97ad" stroke-width="{size * 0.02:g}"/>')
    return body + helmet, face(1, x, y - 0.72 * size, head)


def sledge(bump):
    pizza_box = box(30, 126, 140, 34, 5, "#f3e3c8", 'stroke="#b98d5a" stroke-width="4"') + put("pizza", 100, 143, 28)
    return art(200, 200, put("alien-monster", 100, 80 - bump, 110) + pizza_box)


cover("space", put("rocket", 500, 600, 480), put("star", 800, 700, 90))

page(whole("This is me. I am the captain of this rocket.", "meadow", put("rocket", 250, 640, 420, turn=-45), *me(680, 930, WHOLE, "wave"),
           says={"boy": "All aboard!"}))
page(
    wide("“Three, two, one… GO!” I said.", "meadow", put("office-building", 880, 300, 170),
         grows(art(320, 320, put("rocket", 160, 160, 220, turn=-45)), (520, 340), (520, -270), times=1, seconds=2.5, after=3.2),
         on("GO", sparks("fire", 470, 570, 320, 470, size=26)), *me(180, 470, WIDE, "cheer"), says={"boy": "Hold on tight!"}),
    small("The houses grew small. The clouds grew small.", "meadow", put("cloud", 390, 330, 110),
          glides("cloud", (130, 180), (130, 600), 140, seconds=6, way="topToDown"), put("house", 250, 450, 46), put("house-with-garden", 320, 455, 40)),
    small("And the moon grew BIG.", box(0, 0, 497, 497, 0, "#171a45"), put("star", 60, 220, 24), put("star", 440, 250, 30), grows("full-moon", (250, 320), size=290, times=4, seconds=3),
          glides("rocket", (90, 530), (190, 420), 90, seconds=4, way="downToTop")))
page(whole("On the moon I jumped so high that I met a star.", "space", *me(512, 800, WHOLE, "jump"), put("glowing-star", 800, 300, 140),
           shines(800, 300), says={"boy": "Hello, star!"}))
page(
    small("Somebody was there. It was purple, and it was shy.", "space", on("purple", pops("alien-monster", 370, 390, 120)), shines(370, 430, "wisp"),
          *me(140, 470, SMALL), says={"alien": "Bleep?", "boy": "Don’t be afraid!"}),
    small("I gave it half of my cheese sandwich.", "space", put("alien-monster", 370, 380, 130), *me(140, 470, SMALL, "hold"),
          visits("sandwich", (180, 390), (330, 390), 60, seconds=2), says={"alien": "Yum! Bleep!", "boy": "Half for you!"}),
    wide("It showed me how to slide down a crater on a pizza box.", "space", trots(sledge(0), sledge(12), (150, 300), (530, 370), seconds=3),
         *me(860, 520, WIDE, "cheer"),
         '<ellipse cx="860" cy="512" rx="200" ry="58" fill="#a7a3c4"/>', says={"boy": "My turn!"}))
page(whole("Then I flew home, because it was nearly time for dinner.", "space", put("rocket", 330, 1010, 1587),
           face(1, 330 + 0.12 * 1587, 1010 - 0.255 * 1587, 0.2 * 1587)))
page(whole("“What did you do today?” asked Mum. “Nothing much,” I said. “Then who is that?” she asked.", "kitchen", *me(280, 950, WHOLE),
           friend("woman-medium-light-skin-tone", 760, 960, 620, "hold", shirt="#cf7a9b", trousers="#4a5f86"),
           on("that", pops("alien-monster", 850, 850, 200, sound=bells("C5 G5 E6"))),
           says={"boy": "Oh, that’s a friend.", "woman": "What have you got there?", "alien": "Bleep! Is dinner ready?"}))
