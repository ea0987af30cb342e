"""Land, sky and animals for scenes. The light comes from the top left, so shadows fall to the right."""
import random

from .drawings import put
from .look import box, mix


def fade(top, bottom):
    """A vertical gradient: returns its definition, and the fill that refers to it."""
    name = f"fade-{top[1:]}-{bottom[1:]}"
    return (f'<linearGradient id="{name}" x2="0" y2="1"><stop stop-color="{top}"/>'
            f'<stop offset="1" stop-color="{bottom}"/></linearGradient>'), f"url(#{name})"


def wall(top, bottom, width=1024, height=684):
    """A plain background for a whole picture."""
    define, fill = fade(top, bottom)
    return f'{define}<rect width="{width}" height="{height}" fill="{fill}"/>'


def sky(width, horizon, top="#74c8f2", middle="#c9edfa", bottom="#fff2cc"):
    name = f"sky-{top[1:]}-{middle[1:]}-{bottom[1:]}"
    return (f'<linearGradient id="{name}" x2="0" y2="1"><stop stop-color="{top}"/><stop offset=".55" stop-color="{middle}"/>'
            f'<stop offset="1" stop-color="{bottom}"/></linearGradient><rect width="{width}" height="{horizon}" fill="url(#{name})"/>')


def glow(x, y, radius):
    """Warm light that fades outwards."""
    return ('<radialGradient id="glow"><stop stop-color="#fffbd0"/>'
            '<stop offset=".45" stop-color="#fff6bd" stop-opacity=".55"/>'
            '<stop offset="1" stop-color="#fff3b0" stop-opacity="0"/></radialGradient>'
            f'<circle cx="{x}" cy="{y}" r="{radius}" fill="url(#glow)"/>')


def sun(x, y, radius):
    return glow(x, y, radius * 3.6) + f'<circle cx="{x}" cy="{y}" r="{radius}" fill="#ffd54f"/>'


def cloud(x, y, size, alpha=1.0):
    """A cloud. x, y is the middle of its flat lower side."""
    puffs = ((-0.34, -0.12, 0.13), (-0.16, -0.22, 0.2), (0.08, -0.28, 0.24), (0.3, -0.15, 0.16))
    shape = "".join(f'<circle cx="{a}" cy="{b}" r="{r}"/>' for a, b, r in puffs)
    shape += '<rect x="-.47" y="-.2" width=".93" height=".2" rx=".1"/>'
    return (f'<g transform="translate({x} {y}) scale({size})" opacity="{alpha}"><g fill="#d6ecf7">{shape}</g>'
            f'<g fill="#fff" transform="translate(-.012 -.03)">{shape}</g></g>')


def curve(points):
    """A smooth line through the points."""
    around = [points[0], *points, points[-1]]
    path = f"M{points[0][0]:g} {points[0][1]:g}"
    for before, start, end, after in zip(around, around[1:], around[2:], around[3:]):
        path += "C" + " ".join(f"{v:g}" for v in (
            start[0] + (end[0] - before[0]) / 6, start[1] + (end[1] - before[1]) / 6,
            end[0] - (after[0] - start[0]) / 6, end[1] - (after[1] - start[1]) / 6, *end))
    return path


def hill(points, colour, floor=700):
    """Land below a smooth line from left to right, with a light edge."""
    ridge = curve(points)
    define, fill = fade(mix(colour, "#fff3b0", 0.22), mix(colour, "#0b5a4a", 0.12))
    return (f'{define}<path fill="{fill}" d="{ridge}L{points[-1][0]} {floor}L{points[0][0]} {floor}Z"/>'
            f'<path fill="none" stroke="#fffbd6" stroke-opacity=".3" stroke-width="4" d="{ridge}"/>')


def shadow(x, y, width, alpha=0.2):
    return f'<ellipse cx="{x + width * 0.08:g}" cy="{y:g}" rx="{width / 2:g}" ry="{width * 0.09:g}" fill="#12402a" opacity="{alpha}"/>'


def stand(name, x, y, size, **more):
    """A drawing that stands on the ground at x, y."""
    return shadow(x, y - size * 0.02, size * 0.8) + put(name, x, y - size * 0.47, size, **more)


FUR = {"bear": "#8d6550", "cat-face": "#f9b233", "cow-face": "#f2e3d6", "dog-face": "#efe0cf", "fox": "#ff8a30", "frog": "#a4c639",
       "hamster": "#f2c48d", "koala": "#8d9aa3", "lion": "#f7b94a", "monkey-face": "#a5714f", "mouse-face": "#a9b6bd",
       "panda": "#3d3d44", "pig-face": "#f8b8a8", "polar-bear": "#e9f2f6", "rabbit-face": "#b5c3c9", "tiger-face": "#f79a2b"}


def reader(animal, x, y, size, cover):
    """An animal that sits at x, y and reads a book. `animal` is any of the faces in FUR."""
    fur = FUR[animal]
    dark = mix(cover, "#1d1030", 0.25)
    paw = mix(fur, "#3a1800", 0.12)
    body = (f'<ellipse cx="0" cy="-28" rx="35" ry="30" fill="{fur}"/>'
            f'<ellipse cx="0" cy="-22" rx="22" ry="22" fill="{mix(fur, "#ffffff", 0.5)}"/>'
            f'<ellipse cx="-24" cy="-6" rx="16" ry="9" fill="{paw}"/><ellipse cx="24" cy="-6" rx="16" ry="9" fill="{paw}"/>')
    book = (f'<path fill="#fffdf4" d="M0 -40Q-18 -51 -39 -46V-17Q-18 -21 0 -11Q18 -21 39 -17V-46Q18 -51 0 -40Z"/>'
            f'<path fill="{cover}" d="M0 -36Q-18 -47 -41 -42V-13Q-18 -18 0 -7Z"/>'
            f'<path fill="{dark}" d="M0 -36Q18 -47 41 -42V-13Q18 -18 0 -7Z"/>'
            f'<circle cx="-21" cy="-29" r="6" fill="#fff" opacity=".75"/>'
            f'<ellipse cx="-41" cy="-25" rx="6.5" ry="8" fill="{paw}"/><ellipse cx="41" cy="-25" rx="6.5" ry="8" fill="{paw}"/>')
    return (shadow(x, y, size * 0.9) + f'<g transform="translate({x} {y}) scale({size / 100:g})">'
            + body + put(animal, 0, -74, 74) + book + "</g>")


def grass(area, count, colour, seed=1):
    """Tufts of three blades."""
    dice = random.Random(seed)
    left, top, right, bottom = area
    tufts = "".join(f"M{x:.0f} {y:.0f}q-1 -7 -6 -10M{x:.0f} {y:.0f}q0 -8 1 -14M{x:.0f} {y:.0f}q1 -6 7 -9"
                    for x, y in ((dice.uniform(left, right), dice.uniform(top, bottom)) for _ in range(count)))
    return f'<path d="{tufts}" fill="none" stroke="{colour}" stroke-width="2.6" stroke-linecap="round"/>'


def drawing_board(x, y, width, height):
    """A large sheet of paper on an easel, with a ledge for pencils below it; x, y is the sheet's centre."""
    left, top, bottom = x - width / 2, y - height / 2, y + height / 2
    wood, dark = "#d9965a", "#b9783c"
    legs = "".join(f'<path d="M{a} {top - 30}L{b} 1020" stroke="{dark}" stroke-width="22" stroke-linecap="round"/>'
                   for a, b in ((x - 40, left + 20), (x + 40, left + width - 20)))
    return (legs + box(left - 14, top - 10, width + 28, height + 34, 16, "#3a2610", 'opacity=".25"') + box(left - 14, top - 14, width + 28, height + 28, 16, dark)
            + box(left, top, width, height, 6, "#fffefa") + box(left - 34, bottom + 8, width + 68, 20, 8, wood)
            + box(left - 34, bottom + 22, width + 68, 7, 3, dark))
