"""The characters of stories: animals and children with a body that stands, walks, waves, jumps, sits or sleeps."""
from .drawings import character_attribute, put
from .faces import fur_of, head
from .look import BLUE, YELLOW, mix
from .places import place
from .scenery import drawing_board, shadow

# Arms and legs are curves from the shoulder or hip to the paw. The figure is 100 high, with its feet at 0.
ARMS = {
    "stand": ("M-15 -42Q-27 -34 -25 -22", "M15 -42Q27 -34 25 -22"),
    "walk": ("M-15 -42Q-28 -38 -31 -27", "M15 -42Q24 -32 16 -23"),
    "wave": ("M-15 -42Q-27 -34 -25 -22", "M15 -42Q32 -44 35 -60"),
    "cheer": ("M-15 -42Q-32 -46 -35 -62", "M15 -42Q32 -46 35 -62"),
    "hold": ("M-15 -41Q-22 -28 -7 -27", "M15 -41Q22 -28 7 -27"),
    "point": ("M-15 -42Q-27 -34 -25 -22", "M15 -42Q28 -44 40 -42"),
}
LEGS = {
    "stand": ("M-9 -16V-4", "M9 -16V-4"),
    "walk": ("M-8 -16Q-12 -10 -18 -6", "M8 -16Q14 -12 17 -4"),
    "jump": ("M-8 -20Q-20 -16 -16 -8", "M8 -20Q20 -16 16 -8"),
    "sit": ("M-10 -11Q-18 -4 -26 -5", "M10 -11Q18 -4 26 -5"),
}


def friend(animal, x, y, size, does="stand", shirt=None, legs=None, flip=False, turn=0, trousers=None, mood=""):
    """Draws an animal (any in FUR in scenery.py) or a child ("girl-medium-skin-tone") with its feet at x, y.
    `size` is its height. `does` is stand, walk, wave, cheer, hold, point, jump, sit or sleep. `legs` can have
    another pose: friend("fox", ..., "wave", legs="sit"). The character smiles, unless `mood` is one of the MOODS
    in faces.py."""
    fur = fur_of(animal)
    paw, light = mix(fur, "#3a1800", 0.14), mix(fur, "#ffffff", 0.5)
    if does == "sleep":
        return (shadow(x, y, size * 1.3) + at_feet(x, y, size, flip, turn, character_attribute(animal, 0, -25, 120, 60))
                + f'<ellipse cx="12" cy="-17" rx="40" ry="18" fill="{shirt or fur}"/><ellipse cx="46" cy="-7" rx="13" ry="7" '
                  f'fill="{paw}"/>'
                + head(animal, -34, -25, 54, "asleep", turn=-14)
                + f'<ellipse cx="-6" cy="-6" rx="13" ry="7" fill="{paw}"/>'
                + zzz(-6, -52, 11) + "</g>")
    legs = legs or {"jump": "jump", "sit": "sit", "walk": "walk"}.get(does, "stand")
    arms = ARMS[{"jump": "cheer", "sit": "hold"}.get(does, does)]
    lift, air = (7 if legs == "sit" else 0), (12 if legs == "jump" else 0)
    limb = 'fill="none" stroke-linecap="round" stroke-width="11"'
    body = f'<path d="{"".join(LEGS[legs])}" {limb} stroke="{paw}"/>'
    if trousers:
        body += f'<path d="{"".join(LEGS[legs])}" fill="none" stroke-width="12" stroke-dasharray="8 99" stroke="{trousers}"/>'
    body += (f'<path d="M0 -52C16 -52 20 -34 19 -22C18 -11 10 -9 0 -9C-10 -9 -18 -11 -19 -22C-20 -34 -16 -52 0 -52Z" '
             f'fill="{shirt or fur}"/>')
    if trousers:
        body += f'<path d="M-19 -23Q0 -19 19 -23C18 -10 10 -8 0 -8C-10 -8 -18 -10 -19 -23Z" fill="{trousers}"/>'
    if not shirt:
        body += f'<ellipse cy="-24" rx="11.5" ry="13" fill="{light}"/>'
    body += f'<path d="{"".join(arms)}" {limb} stroke="{fur}"/>'
    if shirt:  # sleeves
        sleeves = "".join(arm[:arm.index("Q")] + half(arm) for arm in arms)
        body += f'<path d="{sleeves}" {limb} stroke="{mix(shirt, "#3a1800", 0.1)}"/>'
    return (shadow(x, y, size * (0.6 if air else 0.75)) + at_feet(x, y - air * size / 100, size, flip, turn, character_attribute(animal, 0, -50, 70, 100))
            + f'<g transform="translate(0 {lift})">{body}</g>' + head(animal, 0, lift - 72, 56, mood) + "</g>")


def in_bed(animal, x, y, size):
    """Draws a character asleep in a bed. The bed fills the lower half of a square that is centred at x, y."""
    return (put("bed", x, y, size) + f'<g transform="translate({x:g} {y:g}) scale({size / 128:g})">'
            + head(animal, -38, 13, 38, "asleep", turn=-10)
            + '<path d="M-25 44V26Q-24 15 -8 13Q20 5 42 13Q58 17 58.5 30V44Z" fill="#3ca5e0"/>'
            '<path d="M-25 44V26Q-24 15 -14 14Q-18 26 -16 44Z" fill="#a9dcf5"/><path d="M-16 44V31H58.5V44Z" fill="#1b86cf"/>'
            + zzz(-14, -12, 9) + "</g>")


def zzz(x, y, size):
    return "".join(f'<text x="{x + size * i:g}" y="{y - 1.1 * size * i:g}" font-family="Andika" font-weight="bold" font-size="{size * (1 + 0.35 * i):g}" '
                   f'fill="#6f86b5">z</text>' for i in range(3))


def half(arm):
    """Returns the SVG command that draws a short sleeve: a line from the shoulder halfway to the elbow."""
    x, y, a, b = map(float, arm[1:arm.index("Q")].split() + arm[arm.index("Q") + 1:].split()[:2])
    return f"L{(x + a) / 2:g} {(y + b) / 2:g}"


def at_feet(x, y, size, flip, turn, who):
    scale = size / 100
    return f'<g transform="translate({x:g} {y:g}) rotate({turn:g}) scale({-scale if flip else scale:g} {scale:g})"{who}>'


def at_the_easel(*on_paper):
    """Draws a whole screen: two characters beside a large sheet of paper, 540 x 560 around (512, 322)."""
    return (place("art_room", 1024, 684) + drawing_board(512, 322, 540, 560) + "".join(on_paper)
            + friend("bear", 142, 676, 290, "point", shirt=BLUE) + friend("rabbit-face", 886, 676, 290, "wave", shirt=YELLOW, flip=True))
