"""A book for the very youngest. An animal hides behind a thing, and comes out when the child touches the
thing."""
from book import *

book("Who Is Hiding?", "EarlyReading", "Tallowin", "Touch the tree, the basket and the hat: somebody is hiding there!", kind="Toddler",
     pace=0.75, featured=True)
SMALL, LARGE = 200, 380


def comes_out(who, x, y):
    """A large picture of the animal grows from the place where a small one peeped out, and covers the small
    one."""
    return effect("transitScale", pngName=moving(who, LARGE), startX=x, startY=y, endX=x, endY=y, startScaleX=SMALL / LARGE, startScaleY=SMALL / LARGE,
                  endScaleX=1, endScaleY=1, delay=0, transitTime=2000, removeOnComplete="true")


cover("forest", put("rabbit-face", 270, 700, 260, turn=-14), put("mouse-face", 760, 720, 230, turn=14), put("deciduous-tree", 512, 650, 560),
      colour="#2a7f3b")

for ask, ground, hider, peeks, who, answer, sound in (
        ("Who is hiding behind the tree?", "forest", "deciduous-tree", (330, 700), "rabbit", "It’s a rabbit! Hop, hop, hop!", "Hop, hop, hop!"),
        ("Who is sleeping in the basket?", "kitchen", "basket", (512, 590), "cat", "It’s a cat! Meow!", "Meow!"),
        ("Who is under the umbrella?", "pond", "umbrella", (512, 690), "frog", "It’s a frog! Ribbit, ribbit!", "Ribbit, ribbit!"),
        ("Who is in the hat?", "bedroom", "top-hat", (512, 520), "mouse", "It’s a mouse! Squeak!", "Squeak!")):
    page(whole(f"{ask} Touch!", ground, animal(who, *peeks, SMALL, mood="asleep" if who == "cat" else ""), put(hider, 512, 700, 420),
               wakes(hider, 512, 700, comes_out(who, *peeks), 420)))
    page(whole(answer, ground, box(312, 905, 400, 84, 42, PAPER), bobs(moving(who, 400), 512, 680, by=25, seconds=0.45),
               signs((sound, 512, 947, say(sound)), size=50), speaks((512, 680, 400, 400, say(sound)))))

page(whole("And who is looking at this book? You!", "meadow", put("rabbit", 170, 850, 210, flip=True), put("cat", 850, 840, 220),
           animal("frog", 330, 910, 150), put("mouse", 700, 930, 130), put("mirror", 512, 620, 400), gathers("red-heart pink-heart", 512, 590, 60),
           sings(say("Hop, hop!"), say("Meow!"), say("Ribbit!"), say("Squeak!"), after=5)))
