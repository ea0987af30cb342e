"""In the illustrations, people and animals only smile. This module gives their faces other expressions."""
import functools
import re

from .drawings import drawing, put
from .scenery import FUR

MOODS = "asleep winking sad weeping afraid cross surprised".split()
INK = "#2b2420"

TONE = "((medium-)?(light|dark)|medium)-skin-tone"
SKIN = {"light": "#f9ddbd", "medium-light": "#e0bb95", "medium": "#ba8d68", "medium-dark": "#a56c43", "dark": "#70534a"}
BROWS = {"light": "#454140", "medium-light": "#ab872f", "medium": "#613e31", "medium-dark": "#42312c", "dark": "#1a1717"}

# The eyes in a square of 128: their radius, the colour around them (or a colour for each eye), and the
# position of each eye.
EYES = {
    "bear": (8, "#855b52", (42.3, 59.5), (86.7, 59.5)),
    "black-bird": (4, "#4d4d4d", (31.9, 43.2)),
    "cat": (4.7, "#ffb800", (41.3, 40)),
    "cat-face": (9, "#ffc022", (39.5, 67), (89, 67)),
    "cow": (5, "#dfdfdf", (27.6, 39.3)),
    "cow-face": (7, "#bc8954 #dfdfdf", (50, 57.3), (84, 57.3)),
    "dog": (5, "#ffd2b1 #d27856", (35.4, 40.8), (64.6, 39)),
    "dog-face": (7.5, "#ffeac8 #d27856", (42.3, 71), (86, 71)),
    "duck": (3.7, "#00ab47", (46.8, 20.3)),
    "elephant": (3.4, "#bebebe", (40.4, 50.2)),
    "ewe": (5.4, "#b0b0b0", (26.3, 43.8), (49.7, 47.2)),
    "fox": (7.2, "#ff6011", (48.5, 72), (81, 72)),
    "frog": (10, "#b7d019", (34.4, 42), (95.7, 42)),
    "goat": (3.8, "#fff3dd", (51.5, 47.6)),
    "hamster": (6.7, "#f2a159", (44.4, 70.4), (84.7, 70.4)),
    "hedgehog": (4, "#fed3b4", (34, 75.4)),
    "koala": (8.5, "#b0b0b0", (38.8, 60.2), (90.3, 60.2)),
    "lion": (4.8, "#fec000", (49, 49), (79.6, 49)),
    "mage-light-skin-tone": (4.4, "#f9ddbd", (58, 69.4), (83.3, 69.4)),
    "monkey-face": (7.2, "#ffcd88", (49.7, 60), (78.8, 60)),
    "mouse-face": (7.2, "#b0b0b0", (42.9, 77.6), (86.2, 77.6)),
    "owl": (10, "#d07f5f", (49.3, 41.3), (79.3, 42)),
    "panda": (9, "#4d4d4d", (42.9, 63.8), (87.2, 63.8)),
    "penguin": (3.9, "#4d4d4d", (60.2, 22)),
    "pig": (4.8, "#ffd2b1", (22.8, 60.2), (52.6, 66.2)),
    "pig-face": (7.7, "#ffd3b0", (36.7, 69), (89.8, 69)),
    "polar-bear": (5.6, "#ffffff", (37.5, 46), (92, 46)),
    "rabbit-face": (6.5, "#b5c2c8", (49, 76), (80.6, 76)),
    "rooster": (3.4, "#ff6157", (36.5, 35.2)),
    "teddy-bear": (3.6, "#a65f3e", (52.7, 30.7), (80.6, 34.9)),
    "tiger-face": (6.8, "#ff8e01", (41.8, 41.3), (88.8, 41.3)),
    "zebra": (3, "#dfdfdf", (29.4, 27.4)),
}
# The patches that hide the smiles of these drawings: the y of the middle, half the width, half the height,
# and the colour. The other drawings in EYES keep their mouths.
SMILES = {"bear": (95.2, 20.5, 6.8, "#f2a258"), "cat-face": (91, 25, 7, "#ffc022"), "fox": (114, 13, 4.5, "#fee9c9"), "frog": (80, 46, 12, "#b7d019"),
          "koala": (97.5, 18, 5, "#b0b0b0"), "monkey-face": (84, 22, 9, "#ffcd88"), "mouse-face": (100, 18, 9, "#b0b0b0"), "rabbit-face": (103, 14, 9, "#ffffff")}


def fur_of(name):
    return FUR.get(name) or SKIN[re.search(TONE, name)[1]]


def head(name, x, y, size, mood="", flip=False, turn=0):
    """Like put(), but with one of the MOODS."""
    if not mood:
        return put(name, x, y, size, flip=flip, turn=turn)
    scale = size / 128
    return (f'<g transform="translate({x:g} {y:g}) rotate({turn:g}) scale({-scale if flip else scale:g} {scale:g}) translate(-64 -64)">'
            f'{put(name, 64, 64, 128)}{expression(name, mood)}</g>')


def expression(name, mood):
    """Returns what is painted over the drawing for a mood, in a square of 128."""
    if mood not in MOODS:
        raise ValueError(f"there is no mood {mood!r}, only {', '.join(MOODS)}")
    if name in EYES:
        (size, skins, *places), smile, brow = EYES[name], SMILES.get(name), ""
    elif tone := re.search(TONE, name):
        skins, brow = fur_of(name), "#9e9e9e" if "old-" in name else BROWS[tone[1]]
        size, places, smile = eyes_and_smile(re.sub(TONE, "light-skin-tone", name))
        smile += (skins,)
    else:
        raise ValueError(f"faces.py doesn't know where the eyes of {name} are")
    if mood == "winking":
        return eye("asleep", *places[-1], size, skins.split()[-1], 0, brow)
    noses = (1, -1) if len(places) == 2 else (-1,)  # faces in profile look to the left
    eyes = (eye(mood, *place, size, skin, nose, brow) for place, skin, nose in zip(places, skins.split() * 2, noses))
    return "".join(eyes) + (mouth(mood, *smile) if smile and mood != "asleep" else "")


@functools.cache
def eyes_and_smile(name):
    """Reads the size and positions of the eyes, and the smile, from a drawing. They are the same for all skin tones."""
    body, _ = drawing(name)
    eyes = re.findall(r'<ellipse cx="([\d.]+)" cy="([\d.]+)" rx="([\d.]+)" ry="[\d.]+"/>', body)
    _, y, width = re.search(r'd="M(7[\d.]+) ([\d.]+)c-[1-4][\d.]+ [1-3][\d.]+-1\d[\d.]+ [1-3][\d.]+-([\d.]+) 0', body).groups()
    return float(eyes[0][2]), [(float(x), float(y)) for x, y, _ in eyes], (float(y) + 2.5, float(width) * 0.78, float(width) * 0.34)


def eye(mood, x, y, size, skin, nose, brow):
    """`nose`: 1 if the nose is on the right of the eye, -1 if on the left."""
    ink = "#ffffff" if skin == "#4d4d4d" else INK
    if mood == "asleep":
        return (f'<circle cx="{x}" cy="{y}" r="{size + 1.5}" fill="{skin}"/>'
                f'<path d="M{x - size} {y}Q{x} {y + size * 1.3:g} {x + size} {y}" fill="none" stroke="{ink}" stroke-width="{size / 2:g}" stroke-linecap="round"/>')
    size = max(size, 5.5)  # the mood isn't visible in smaller eyes
    drawn, near = "", min(size, 7.5)
    if brow:  # covers the brow in the drawing
        drawn += f'<path d="M{x - size * 1.35:g} {y - size * 2.05:g}H{x + size * 1.35:g}" stroke="{skin}" stroke-width="{size * 1.6:g}" stroke-linecap="round"/>'
    if mood in ("afraid", "surprised"):
        drawn += (f'<circle cx="{x}" cy="{y}" r="{size * 1.35:g}" fill="#fff"/>'
                  f'<circle cx="{x}" cy="{y}" r="{size * (0.6 if mood == "afraid" else 0.8):g}" fill="{INK}"/>')
    # The height of the brow above the eye: at its outer end, in the middle and at the nose.
    outside, middle, inside = {"sad": (1.3, 2.5, 2.5), "weeping": (1.3, 2.5, 2.5), "afraid": (1.6, 2.9, 2.8), "cross": (2.2, 1.7, 1),
                               "surprised": (2.1, 3, 2.2)}[mood]
    drawn += (f'<path d="M{x - nose * near * 1.2:g} {y - near * outside:g}Q{x:g} {y - near * middle:g} {x + nose * near * 1.2:g} {y - near * inside:g}" '
              f'fill="none" stroke="{brow or ink}" stroke-width="{near * 0.48:g}" stroke-linecap="round"/>')
    if mood == "weeping":
        fall, drop = y + size * 1.2, size * 0.62
        drawn += (f'<path d="M{x} {fall:g}Q{x + drop * 1.5:g} {fall + drop * 2.4:g} {x} {fall + drop * 3.2:g}Q{x - drop * 1.5:g} {fall + drop * 2.4:g} {x} {fall:g}Z" '
                  'fill="#4fb2ee" stroke="#fff" stroke-width=".8"/>')
    return drawn


def mouth(mood, y, wide, high, skin):
    hidden = f'<path d="M{64 - wide + high:g} {y}H{64 + wide - high:g}" stroke="{skin}" stroke-width="{2 * high:g}" stroke-linecap="round"/>'
    reach, bow = min(wide * 0.6, 14), min(high * 0.55, 4.5)
    if mood == "surprised":
        return hidden + f'<ellipse cx="64" cy="{y + 1}" rx="{min(wide * 0.3, 6):g}" ry="{min(high, 8):g}" fill="#7a2430"/>'
    way = {"afraid": f"M{64 - reach:g} {y}q{reach / 4:g} {-bow * 1.6:g} {reach / 2:g} 0t{reach / 2:g} 0t{reach / 2:g} 0t{reach / 2:g} 0",
           "cross": f"M{64 - reach * 0.8:g} {y + bow * 0.5:g}Q64 {y - bow * 0.5:g} {64 + reach * 0.8:g} {y + bow * 0.5:g}"}.get(
        mood, f"M{64 - reach:g} {y + bow:g}Q64 {y - bow * 1.6:g} {64 + reach:g} {y + bow:g}")
    return hidden + f'<path d="{way}" fill="none" stroke="{INK}" stroke-width="3.6" stroke-linecap="round"/>'
