"""Drawings of things that are missing from the Noto illustrations. The books use them."""
from kit import box, character_attribute, mix, put
from kit.faces import head
from kit.friends import friend
from kit.scenery import FUR

from .effects import art


def animal(name, x, y, size, does="stand", flip=False, mood="", **clothes):
    """Draws an animal with its centre at x, y, in a mood such as "sad". Animals that are only a face in the
    illustrations get a body."""
    if name in FUR:
        return friend(name, x, y + size * 0.46, size * 0.95, does, flip=flip, mood=mood, **clothes)
    return head(name, x, y, size, mood, flip)


def moving(name, size, does="stand", **more):
    """Returns an animal as a drawing for effects: bobs(moving("frog", 200), 500, 600)."""
    return art(size, size, animal(name, size / 2, size / 2, size, does, **more))


def notes(size):
    """Music notes in several colours: rises(notes(50)). They have neither beams nor flags, which would
    look ugly where notes overlap."""
    return art(size, size, *(f'<g transform="scale({size / 100})"><ellipse cx="44" cy="70" rx="25" ry="20" transform="rotate(-20 44 70)" fill="{colour}"/>'
                             f'{box(58, 8, 10, 60, 5, colour)}<ellipse cx="36" cy="64" rx="8" ry="5" transform="rotate(-30 36 64)" fill="#fff" '
                             'opacity=".55"/></g>' for colour in ("#e23b2e", "#2272d9", "#ffb81f", "#8a44c8")))


def sock(x, y, size, colour="#ffc93c", rim="#ffe79a"):
    """A single sock, with its toes to the right."""
    return (f'<g transform="translate({x:g} {y:g}) rotate(8) scale({size / 150:g}) translate(-55 -74)" stroke="{mix(colour, "#3a1800", 0.3)}" stroke-width="4" '
            f'stroke-linejoin="round"><path d="M0 0H48V70Q50 88 66 94L98 106Q116 116 108 134Q98 148 74 144L22 130Q0 122 0 96Z" fill="{colour}"/>'
            f'<path d="M0 0H48V22H0Z" fill="{rim}"/></g>')


def coach(x, y, size, who="", colour="#ffecb3", mood=""):
    """A carriage with a large window that shows its passenger."""
    wheels = "".join(f'<circle cx="{at}" cy="37" r="6" fill="#37474f"/><circle cx="{at}" cy="37" r="2.4" fill="#90a4ae"/>' for at in (-32, -17, 17, 32))
    guest = head(who, 33, 23, 38, mood, flip=True) if who else ""
    return (f'<g transform="translate({x:g} {y:g}) scale({size / 100:g})">{wheels}{box(-48, 27, 96, 6, 2, "#607d8b")}{box(-46, -30, 92, 58, 5, colour)}'
            f'{box(-46, 17, 92, 6, 0, mix(colour, "#7a4a2b", 0.35))}{box(-49, -36, 98, 10, 5, "#00796b")}{box(-36, -23, 72, 39, 4, "#ffffff")}'
            f'{box(-33, -20, 66, 33, 2, "#bae2fd")}<svg x="-33" y="-20" width="66" height="33">{guest}</svg></g>')


def clay_pot(x, y, size, clay="#b5622f"):
    """A round pot with a narrow neck, as it is used in India to keep water cool. Its foot is at
    y + size / 2."""
    dark, light = mix(clay, "#3a1800", 0.28), mix(clay, "#ffe0b0", 0.3)
    return (f'<g transform="translate({x:g} {y:g}) scale({size / 100:g})">'
            f'<path d="M-17 -36Q-10 -28 -15 -22Q-46 -12 -46 14Q-46 46 0 50Q46 46 46 14Q46 -12 15 -22Q10 -28 17 -36Z" fill="{clay}"/>'
            f'<path d="M15 -22Q46 -12 46 14Q46 46 0 50Q34 40 32 10Q30 -12 9 -22Z" fill="{dark}" opacity=".55"/>'
            f'<ellipse cx="0" cy="-38" rx="22" ry="7" fill="{light}"/><ellipse cx="0" cy="-38" rx="15" ry="4" fill="#4a2412"/>'
            f'<path d="M-43 4Q0 18 43 4M-45 14Q0 29 45 14" fill="none" stroke="#fff3dc" stroke-width="2.4" stroke-dasharray="5 4" opacity=".85"/></g>')


def snail_shell(x, y, size):
    """The shell of a snail that is hiding in it."""
    return (f'<g transform="translate({x:g} {y:g}) scale({size / 100:g})"{character_attribute("snail", 0, 0, 92, 92)}>'
            '<ellipse cy="44" rx="52" ry="8" fill="#12402a" opacity=".3"/>'
            '<circle r="46" fill="#8a4b3c"/><path d="M0 46A46 46 0 0 0 46 0Q40 34 0 46Z" fill="#6d3529"/>'
            '<path d="M40 12Q34 -34 -4 -32Q-34 -28 -30 4Q-26 28 4 24Q24 18 18 -2Q12 -16 -4 -12Q-14 -6 -8 4" fill="none" stroke="#5a271e" '
            'stroke-width="8" stroke-linecap="round"/></g>')


def table(x, y, width, *meal):
    """A table with its top at y. Each thing on it is given as (drawing, distance from the middle, size)."""
    legs = "".join(box(x + side * (width / 2 - 34) - 9, y, 18, 120, 4, "#9a5f2c") for side in (-1, 1))
    return (legs + "".join(put(name, x + across, y - size * 0.44, size) for name, across, size in meal)
            + box(x - width / 2, y, width, 20, 8, "#9a5f2c") + box(x - width * 0.4, y - 4, width * 0.8, 44, 6, "#f4978e")
            + box(x - width * 0.4, y + 30, width * 0.8, 4, 0, "#fff3e6"))
