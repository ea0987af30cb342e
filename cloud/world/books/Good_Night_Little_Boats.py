"""A lullaby that turns its own pages: the harbour goes to sleep."""
from book import *

book("Good Night, Little Boats", "Others", "Anna Sandholm", "The harbour goes to sleep, and one small boat is still out at sea.",
     kind="AutoPlayBooks", pace=0.75, featured=True)

LULLABY = harp("C4 G4 E5 G4 A3 E4 C5 E4 F3 C4 A4 C4 G3 D4 B4 D4", every=0.5, length=2.5, volume=0.5)


def harbour(*boats, light=False):
    """The sea at night, with the lighthouse on its rock."""
    stars = "".join(f'<circle cx="{x * 83 % 1000}" cy="{x * 37 % 330}" r="2.5" fill="#fff6c9"/>' for x in range(1, 50))
    beam = ('<linearGradient id="beam" x1="1" x2="0"><stop stop-color="#fffbe6" stop-opacity=".95"/><stop offset=".4" stop-color="#f7f3d8" '
            'stop-opacity=".5"/><stop offset="1" stop-color="#dfe6f5" stop-opacity=".14"/></linearGradient>'
            '<path d="M850 215L0 40V390Z" fill="url(#beam)"/>') if light else ""
    return "".join((box(0, 0, 1004, 497, 0, "#1c2a63"), stars, beam, put("rock", 850, 400, 190), put("lighthouse", 850, 290, 220),
                    box(0, 400, 1004, 97, 0, "#2a5a94"), *boats))


def gulls(wing):
    """Three gulls. The wings of the middle one are up when those of the others are down."""
    return "".join(f'<path transform="translate({x} {y}) scale({size})" d="M8 {50 + beat}Q30 {40 + beat / 2:g} 50 52Q70 {40 + beat / 2:g} 92 {50 + beat}" fill="none" '
                   'stroke="#5a4468" stroke-width="8" stroke-linecap="round"/>' for x, y, size, beat in ((10, 60, 0.7, wing), (90, 10, 0.9, -wing), (190, 70, 0.6, wing)))


def lamp_boat(size):
    """A boat with a lamp on its mast."""
    x, y = size * 0.52, size * 0.16
    return art(size, size, put("sailboat", size / 2, size / 2, size) + f'<circle cx="{x:g}" cy="{y:g}" r="{size * 0.16:g}" fill="#fff3a8" opacity=".45"/>'
               f'<circle cx="{x:g}" cy="{y:g}" r="{size * 0.07:g}" fill="#fffbe0"/>')


def crab_house(lit):
    """A cave with a door, and a lamp beside it."""
    return art(260, 230, '<path d="M0 230Q-4 90 70 40Q140 -20 210 50Q266 110 260 230Z" fill="#6f7f8f"/><path d="M84 230V130A46 46 0 0 1 176 130V230Z" fill="#a5592f"/>'
               '<path d="M130 86V230M84 160H176" stroke="#7d3f1e" stroke-width="4"/><circle cx="162" cy="166" r="6" fill="#ffc93c"/>'
               + f'<circle cx="212" cy="120" r="{34 if lit else 0}" fill="#ffe27a" opacity=".5"/><circle cx="212" cy="120" r="13" fill="{"#fff3a8" if lit else "#8b97ad"}"/>')


cover("night", put("lighthouse", 780, 600, 420), box(0, 790, 1024, 234, 0, "#2a5a94"), put("sailboat", 330, 740, 300),
      put("sailboat", 560, 850, 130), colour="#1c6bb5")

page(
    wide("Good night, little boats, for the day is all done.\nGood night to the gulls, and good night to the sun.",
         "sunset", bobs("sailboat", 300, 380, 120, by=6, seconds=1.5), put("sailboat", 470, 350, 80), put("sailboat", 600, 390, 100),
         films([gulls(wing) for wing in (-20, 0, 20, 0)], 640, 235, 260, every=0.18),
         follows(), behind=LULLABY, says={"sailboat": "Good night!"}),
    wide("The crab locks his door, and he puts out the light.\nThe fish blow a bubble each, meaning good night.",
         "underwater", changes(crab_house(True), crab_house(False), 190, 345, every=2.5),
         put("crab", 370, 420, 100), put("tropical-fish", 560, 330, 110), put("fish", 800, 370, 100),
         rises("bubbles", 40, left=480, right=880), follows(), behind=LULLABY, says={"crab": "Good night!"}))

page(
    wide("The whale hums a song that is older than trees.\nIt rocks the green seaweed, it rocks the warm seas.",
         "underwater", rocks("herb", 860, 390, 130, by=12, seconds=1.5), bobs("whale", 420, 340, 260, by=10, seconds=2),
         falls(notes(30), top=200, left=500, right=700, bottom=330), follows(), behind=LULLABY, says={"whale": "Hmm, hmm, hmm."}),
    wide("The lighthouse looks left, and the lighthouse looks right.\n“Is everyone home?” asks the lighthouse at night.",
         harbour(put("sailboat", 150, 400, 90), put("sailboat", 260, 420, 80), light=True), shines(850, 215),
         flashes("glowing-star", 850, 212, 50, times=40, every=0.8), follows(), behind=LULLABY, says={"sailboat": "I’m home!"}))

page(
    wide("One boat is still out, with a lamp like a star.\n“Come home,” says the lighthouse. “It isn’t too far.”",
         harbour(light=True), glides(lamp_boat(90), (60, 365), (420, 385), seconds=9), follows(), behind=LULLABY,
         says={"sailboat": "I’m on my way!"}),
    wide("And in comes the boat, and it bumps on the quay.|key.\n“I only stayed out to say thanks to the sea.”",
         harbour(put("sailboat", 130, 400, 90), put("sailboat", 250, 420, 80)),
         glides(lamp_boat(140), (930, 425), (440, 415), seconds=6, way="rightToLeft"), follows(), behind=LULLABY,
         says={"sailboat": ["There you are!", "Welcome home!", "Thank you, sea!"]}))

page(whole(
    "Good night, little boat.\nNow we all close our eyes.\nBut the lighthouse keeps one\nof them open. That’s wise.",
    "night", put("lighthouse", 760, 620, 400), box(0, 770, 1004, 234, 0, "#2a5a94"), put("sailboat", 200, 800, 150), put("sailboat", 380, 850, 170),
    put("sailboat", 560, 800, 130), flashes("zzz", 300, 640, 100, times=60, every=1.2), shines(760, 480),
    rhymes("eyes", "wise"), behind=LULLABY, says={"sailboat": "Good night!"}))
