"""A book like those that children make in the creator: places, pictures and words, and recorded effects."""
from book import *

book("My Dog Is a Pirate", "HumorTales", "Biscuit’s best friend", "By day Biscuit is a dog. But at night he sails the bath.", featured=True)

cover("sea", put("pirate-flag", 880, 540, 220), put("dog", 470, 565, 400), put("bathtub", 512, 695, 540), put("water-wave", 150, 860, 200),
      put("water-wave", 870, 860, 200), colour="#cf3a2c")


def chest(x, y):
    """An open, empty treasure chest."""
    return (box(x - 90, y - 92, 180, 60, 16, "#8a5530") + box(x - 78, y - 80, 156, 48, 8, "#5b3620") + box(x - 92, y - 34, 184, 96, 8, "#a86a3c")
            + "".join(box(x + at, y - 34, 14, 96, 2, "#5e6367") for at in (-76, 62)) + box(x - 14, y - 40, 28, 30, 5, "#fcc219"))


def island(x, y):
    """An old map of an island, with a way over the hill."""
    return (f'<g transform="translate({x} {y})">' + box(-140, -95, 280, 190, 8, "#f6e2b3", 'stroke="#b98d5a" stroke-width="6"')
            + '<path d="M-104 22Q-112 -44 -40 -52Q20 -84 74 -46Q122 -18 98 32Q60 76 2 56Q-76 82 -104 22Z" fill="#b5d98a" stroke="#7a5a33" stroke-width="4"/>'
            '<path d="M-72 36Q-50 -14 -16 14T36 0" fill="none" stroke="#7a5a33" stroke-width="6" stroke-dasharray="12 9"/>'
            '<path d="M-124 70q9 -9 18 0t18 0M84 66q9 -9 18 0t18 0M-120 -64q9 -9 18 0t18 0" fill="none" stroke="#4a9bc4" stroke-width="4"/>'
            + put("palm-tree", -46, -30, 56) + "</g>")


def panel(ground, *things):
    """A place or coloured paper, and stickers on it."""
    return [box(0, 0, 1004, 497, 0, ground) if ground.startswith("#") else ground, *collage(*things)]


page(
    wide("This is my dog. His name is Biscuit. He looks like a normal dog.", *panel(
        "meadow", ("house-with-garden", 180, 320, 230), ("deciduous-tree", 850, 310, 240), ("bone", 660, 430, 80), ("Biscuit", 500, 455)),
        replays("Rocking", "dog", 480, 310, size=220, seconds=0.5), says={"dog": "Woof?"}),
    small("But at night…", *panel("bedtime"),
          replays("Blink", "star", 250, 190, size=40, seconds=0.6), replays("FadeIn", "dog", 350, 390, size=170, seconds=2, after=1),
          says={"dog": "Zzz… ahoy!"}),
    small("…he is a PIRATE!", *panel("night"), replays("GrowShrink", "dog", 210, 340, size=190, seconds=0.8),
          replays("ZoomIn", "pirate-flag", 380, 340, size=150, seconds=1), says={"dog": "Woof! I mean: ahoy!"}))

page(
    wide("His ship is our bath. He sails from the soap to the sponge.", *panel(
        "#d8f0ff", ("bathtub", 500, 350, 300), ("soap", 120, 420, 90), ("sponge", 880, 420, 100)),
        replays("Move", art(120, 80, f'<svg width="120" height="80">{put("dog", 60, 60, 120)}</svg>'), 430, 304, (540, 304), seconds=4),
        replays("Fly", "bubbles", 300, 240, (300, 270), size=60, seconds=1.5),
        replays("Float", "water-wave", 720, 430, (780, 430), size=90, seconds=1.5), says={"dog": "To the sponge!"}),
    small("He looks for treasure.", *panel("beach"), island(250, 300), replays("SpinNMove", "compass", 120, 400, (380, 400), size=80, seconds=3),
          replays("Hint", "cross-mark", 290, 300, size=60, seconds=0, after=2.5)),
    small("It is always a sock.", *panel("beach"), chest(250, 400),
          replays("FlyIn", art(130, 130, sock(65, 65, 110, RED, "#ffffff")), 250, 270, seconds=1.5), replays("Pinwheel", "sparkles", 390, 240, size=90, seconds=1.5)))

page(
    small("Once he met a shark.", *panel("sea", ("water-wave", 100, 430, 120), ("water-wave", 400, 430, 120)),
          replays("Expand", "shark", 270, 320, size=260, seconds=1.2, after=1)),
    small("It was only Dad’s foot.", *panel("#d8f0ff", ("bathtub", 250, 345, 270)),
          turns_into("shark", art(150, 150, put("foot", 75, 62, 118, turn=170) + "".join(
              f'<circle cx="{x}" cy="{y}" r="{r}" fill="#f4fbff" stroke="#9fd3ee" stroke-width="3"/>'
              for x, y, r in ((30, 122, 18), (62, 128, 20), (96, 126, 19), (124, 132, 14)))),
                     215, 262, 150, after=1.5), says={"foot": "Hee hee! That tickles!"}),
    wide("He gave the treasure to our cat. She is the captain.", *panel(
        "castle_hall", ("couch-and-lamp", 760, 330, 280), ("cat", 740, 290, 130), ("crown", 728, 215, 60), ("dog", 230, 360, 190)),
        replays("Shrink", art(100, 100, sock(50, 50, 84, RED, "#ffffff")), 330, 400, (660, 380), seconds=3, after=1),
         replays("FlyOut", "red-heart", 330, 250, size=60, seconds=4), says={"dog": "For you, captain!", "cat": "Call me Captain Cat!"}))

page(whole(
    "In the morning he is a normal dog again. But why is he wet?",
    "meadow", put("house-with-garden", 240, 520, 340), put("bathtub", 780, 820, 260),
    put("dog", 460, 780, 360), on("wet", replays("Blink", "sweat-droplets", 260, 640, size=140, seconds=0.5)), says={"dog": "Me? A pirate? Woof!"}))
