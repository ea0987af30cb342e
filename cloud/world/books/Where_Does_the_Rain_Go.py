"""The way of water, as a drop sees it."""
from book import *

book("Where Does the Rain Go?", "Science", "Maud Allister", "Plip is a drop of rain. He falls, he flows, he floats, and then he wants to go again.", featured=True)


def plip(x, y, size):
    """A drop with a face."""
    eyes = "".join(f'<circle cx="{x + side * size:g}" cy="{y + 0.1 * size:g}" r="{0.05 * size:g}" fill="#12355b"/>' for side in (-0.13, 0.13))
    return f'<g{character_attribute("plip", x, y, size, size)}>' + put("droplet", x, y, size) + eyes + (f'<path d="M{x - 0.1 * size:g} {y + 0.22 * size:g}Q{x:g} {y + 0.32 * size:g} {x + 0.1 * size:g} {y + 0.22 * size:g}" '
                                                f'fill="none" stroke="#12355b" stroke-width="{0.035 * size:g}" stroke-linecap="round"/></g>')


def drop(size):
    return art(size, size, plip(size / 2, size / 2, size))



LEAF = ('<path d="M120 470Q90 430 84 400" fill="none" stroke="#3f8a34" stroke-width="12" stroke-linecap="round"/>'
        '<path d="M84 400Q190 290 420 350Q350 470 180 440Q110 430 84 400Z" fill="#6cc04a"/>'
        '<path d="M84 400Q230 400 420 350M190 396L230 346M270 384L314 344M220 394L262 436M300 378L340 408" fill="none" stroke="#3f8a34" stroke-width="5" stroke-linecap="round"/>')

cover("meadow", put("cloud", 512, 440, 460), plip(512, 720, 330), colour="#1c6bb5")

page(whole("Plip was a drop of rain. One morning he fell out of his cloud.", "meadow", put("cloud", 512, 370, 330),
           grows(drop(170), (512, 430), (512, 850), times=2, seconds=2.5, after=2.5), says={"cloud": "Off you go, Plip!", "plip": "Here I come!"}))
page(
    small("Plop! He landed on a leaf.", "forest", LEAF, bobs(drop(100), 250, 300, by=8, seconds=0.5),
          says={"plip": "Plop!"}),
    small("He slid down, and tickled a ladybird.", "forest", put("lady-beetle", 330, 420, 130),
          replays("Move", drop(80), 130, 210, (250, 410), seconds=2), says={"plip": "Excuse me, ladybird!", "lady-beetle": "That tickles!"}),
    wide("He ran into a stream, and the stream ran into a river. “Excuse me!” said a fish.", "meadow",
         '<path d="M-20 300Q250 220 500 330T1040 330V520H-20Z" fill="#4fb2dc" stroke="#e3d19a" stroke-width="12"/>',
         '<path d="M60 390q30 -14 60 0t60 0M330 450q30 -14 60 0t60 0M860 460q30 -14 60 0t60 0" fill="none" stroke="#a9def2" stroke-width="6" stroke-linecap="round"/>',
         put("fish", 740, 410, 130, turn=5), glides(drop(80), (100, 330), (560, 410), seconds=5), says={"plip": "Splash!", "fish": "Mind my fins!"}))
page(whole("And the river ran into the sea. There were more drops than anybody could count.", "sea",
           *(plip(90 + 118 * (i % 8) + 40 * (i // 8 % 2), 760 + 80 * (i // 8), 64) for i in range(24)),
           bobs("sailboat", 500, 590, 170, by=8, seconds=1.2), says={"plip": "Hello, hello, hello!"}))
page(
    wide("Then the sun shone. Plip grew warm, and light, and lighter still.", "sea", put("sun-with-face", 780, 240, 150),
         replays("FadeOut", drop(120), 400, 380, seconds=5, after=1), says={"plip": "So warm!"}),
    wide("He floated up, so fine that nobody could see him. That’s called vapour.|vapor.", "sea", rises("white-circle", 16, left=250, right=760)))
page(whole("High up it was cold. So the vapour|vapor turned into tiny drops again, and that’s how you make a cloud.", box(0, 0, 1004, 1004, 0, "#8fd3f4"),
           put("cloud", 502, 620, 640), *(plip(x, y, 80) for x, y in ((330, 660), (420, 590), (540, 570), (650, 650), (440, 700), (560, 720))),
           gathers(drop(60), 502, 640), says={"cloud": "Welcome back!", "plip": "Hello, hello, hello!"}))
page(whole("“Who wants to go again?” asked the cloud. “ME!” cried Plip.", "meadow", put("cloud", 512, 430, 460),
           on("ME", grows(drop(240), (512, 500), (512, 810), times=3, seconds=1)), falls("droplet", 30, top=500),
           says={"cloud": "Who wants to go again?", "plip": "Me! Me! Me!"}))
