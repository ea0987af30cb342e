"""Animated characters: the parts of a drawing, the bones to which they are attached, and looped animations of the bones.

A puppet is defined in the coordinates of the illustrations, a 128 x 128 square: all bones and parts have positions there.
The result is spine_example/NAME/skeleton.json, and the pictures of the parts."""
import hashlib
import json
import math
import re

from .album import Picture, file, picture
from .canvas import opacity
from .drawings import drawing
from .shapes import figures

HARD = "hard"


class Puppet:
    def __init__(self, name, scale, feet, turned=False):
        """`scale`: canvas units per unit of the drawing. `feet`: the origin. `turned`: mirrors the character."""
        self.name, self.scale, self.middle = name, scale, feet[0]
        self.bones, self.chains, self.slots, self.skin, self.animations = [], [], [], {}, {}
        self.places = {None: (*feet, 0)}  # x, y and rotation of each bone
        self.boxes = {}                   # the bounding boxes of the drawn pictures
        self.bone("all", *feet)
        if turned:
            self.bones[0]["xScale"] = -1

    def bone(self, name, x, y, parent="all", to=None):
        """Adds a bone that rotates about x, y. `to`: the position of its other end, needed only for `reach`."""
        parent = parent if self.bones else None
        turn = math.degrees(math.atan2(to[1] - y, to[0] - x)) if to else 0
        bone = {"name": name} | ({"parent": parent} if parent else {}) | self.relative_to_bone(x, y, turn, parent)
        if to:
            bone["length"] = round(math.dist((x, y), to) * self.scale, 2)
        self.bones.append(bone)
        self.places[name] = x, y, turn

    def bones_on_both_sides(self, name, x, y, parent="all", to=None):
        """Adds the bones "NAME right" and "NAME left". The position is that of the right one."""
        def mirrored(x, y):
            return 2 * self.middle - x, y
        for side, at in ("right", lambda x, y: (x, y)), ("left", mirrored):
            paired = f"{parent} {side}" if f"{parent} {side}" in self.places else parent
            self.bone(f"{name} {side}", *at(x, y), paired, at(*to) if to else None)

    def reach(self, *bones, target, bend=1):
        """Adds inverse kinematics: the end of the last bone follows the target."""
        self.chains.append({"bones": bones, "target": target, "bend": bend})

    def part(self, name, bone, *drawing, like=None):
        """Attaches a part to a bone, in front of all earlier parts. `like`: uses another part's picture, mirrored."""
        self.slots.append({"name": name, "bone": bone, "attachment": name})
        self.look(name, name, *drawing, like=like)

    def look(self, part, name, *drawing, like=None):
        """Adds another picture that the part can show, such as closed eyes or an open mouth."""
        bone = next(slot["bone"] for slot in self.slots if slot["name"] == part)
        if like:
            left, top, right, bottom = self.boxes[like]
            left, right = 2 * self.middle - right, 2 * self.middle - left
            more = {"picture": like, "xScale": -1}
        else:
            left, top, right, bottom = edges("".join(drawing))
            width, height = math.ceil((right - left) * self.scale), math.ceil((bottom - top) * self.scale)
            right, bottom = left + width / self.scale, top + height / self.scale
            self.boxes[name] = left, top, right, bottom
            more = {}
            picture(f"spine_example/{self.name}/Images/{name}.png", width, height,
                    f'<g transform="scale({self.scale}) translate({-left:g} {-top:g})">', *drawing, "</g>", scales=(1,))
        self.skin.setdefault(part, {})[name] = self.relative_to_bone((left + right) / 2, (top + bottom) / 2, 0, bone) | more

    def pair(self, name, *drawing):
        """Attaches a part to the bones "NAME right" and "NAME left". The drawing is that of the right one."""
        self.part(f"{name} right", f"{name} right", *drawing)
        self.part(f"{name} left", f"{name} left", like=f"{name} right")

    def pair_look(self, part, name, *drawing):
        self.look(f"{part} right", f"{name} right", *drawing)
        self.look(f"{part} left", f"{name} left", like=f"{name} right")

    def relative_to_bone(self, x, y, turn, bone):
        """Converts a position in the drawing into the coordinates of a bone."""
        fromx, fromy, fromturn = self.places[bone]
        angle = math.radians(-fromturn)
        across, down = (x - fromx) * self.scale, (y - fromy) * self.scale
        place = {"x": across * math.cos(angle) - down * math.sin(angle),
                 "y": across * math.sin(angle) + down * math.cos(angle), "rotation": turn - fromturn}
        return {key: round(value, 2) for key, value in place.items() if abs(value) >= 0.005}

    def animation(self, name, seconds):
        self.animations[name] = Animation(self, seconds)
        return self.animations[name]

    def save(self, source):
        file(f"spine_example/{self.name}/skeleton.json", json.dumps({
            "skeleton": {"name": self.name, "from": source}, "bones": self.bones, "ik": self.chains, "slots": self.slots,
            "skins": {"default": self.skin}, "events": [],
            "animations": {name: animation.tracks for name, animation in self.animations.items()},
        }, separators=(",", ":")))


class Animation:
    def __init__(self, puppet, seconds):
        self.puppet, self.seconds, self.tracks = puppet, seconds, {"bones": {}, "slots": {}}

    def __call__(self, bone, squash=None, **values):
        """Animates a bone. `values` are loops for x, y (in the drawing's units), rotation, xScale or yScale. `squash` is a loop,
        too: while its value is above 0, the bone is taller and narrower; while it is below 0, the bone is flatter and wider."""
        if squash:
            values |= {"yScale": squash + 1, "xScale": squash * -1 + 1}
        if bone not in self.puppet.places:
            raise ValueError(f"{self.puppet.name} has no bone {bone}")
        tracks = self.tracks["bones"].setdefault(bone, {})
        for value, loop in values.items():
            if value in tracks:
                raise ValueError(f"{value} of the bone {bone} is animated twice")
            tracks[value] = loop.track(self.seconds, self.puppet.scale if value in "xy" else 1)

    def show(self, part, *looks):
        """Switches the pictures of a part. `looks` are pairs of (start as a fraction of the loop, look)."""
        self.tracks["slots"].setdefault(part, {})["attachment"] = [[round(at * self.seconds, 3), look] for at, look in looks]

    def appear(self, part, start, end):
        """Shows a part only from `start` to `end` (fractions of the loop), and fades it in and out."""
        keys = (0, 0), (start, 0), (start + 0.03, 1), (end - 0.06, 1), (end, 0)
        self.tracks["slots"].setdefault(part, {})["colour"] = [
            [round(at * self.seconds, 3), f"#ffffff{round(alpha * 255):02x}"] for at, alpha in keys]

    def blink(self, part, closed, *moments):
        """Closes the eyes briefly at each of these moments."""
        self.show(part, (0, part), *((at + later, look) for at in moments for later, look in ((0, closed), (0.13 / self.seconds, part))))


class Loop:
    """A periodic value: a smooth curve through points. At a HARD point it may change its direction abruptly."""

    def __init__(self, points):
        """Points are (fraction of the loop, value, HARD or None), in any order."""
        self.points = sorted((at % 1, value, hard) for at, value, hard in points)

    def __add__(self, number):
        return Loop((at, value + number, hard) for at, value, hard in self.points)

    def __mul__(self, number):
        return Loop((at, value * number, hard) for at, value, hard in self.points)

    def slope(self, i, side):
        """Returns the slope before (-1) or after (1) a point."""
        (before, low, _), (at, value, hard), (after, high, _) = (self.point(i + k) for k in (-1, 0, 1))
        rising, going = (value - low) / (at - before), (high - value) / (after - at)
        if hard:
            return 2 * (going if side > 0 else rising)
        return 2 * rising * going / (rising + going) if rising * going > 0 else 0

    def point(self, i):
        turns, i = divmod(i, len(self.points))
        at, value, hard = self.points[i]
        return at + turns, value, hard

    def track(self, seconds, scale=1):
        """Returns the keyframes of a loop, from 0 to its end, each with the curve to the next one."""
        if len(self.points) == 1:
            return [[0, round(self.points[0][1] * scale, 3)]]
        keys = [(*self.point(i)[:2], self.slope(i, -1), self.slope(i, 1)) for i in range(len(self.points))]
        if keys[0][0] > 0:  # the loop starts between the last point and the first
            start, value, _, slope = keys[-1]
            end, goal, arriving, _ = keys[0]
            length, part = end + 1 - start, (1 - start) / (end + 1 - start)
            seam = hermite(value, goal, slope * length, arriving * length, part)
            keys.insert(0, (0, seam[0], seam[1] / length, seam[1] / length))
        keys.append((1, *keys[0][1:]))
        track = []
        for (at, value, _, slope), (end, goal, arriving, _) in zip(keys, keys[1:]):
            third, way = (end - at) / 3, goal - value
            curve = [[0.333, round(slope * third / way, 3), 0.667, round(1 - arriving * third / way, 3)]] if way else []
            track.append([round(at * seconds, 3), round(value * scale, 3), *curve])
        return track + [[seconds, track[0][1]]]


def hermite(start, end, leaving, arriving, t):
    """Returns the value and the slope of a cubic Hermite curve between two points."""
    a, b = 2 * (start - end) + leaving + arriving, 3 * (end - start) - 2 * leaving - arriving
    return ((a * t + b) * t + leaving) * t + start, (3 * a * t + 2 * b) * t + leaving


def loop(*points, late=0, times=1):
    """Creates a loop through the points (fraction, value) or (fraction, value, HARD). `times`: how often it runs while the
    animation runs once. `late`: a delay, as a fraction of the animation."""
    return Loop([((at + turn) / times + late, value, *(hard or [None]))
                 for turn in range(times) for at, value, *hard in points])


def wave(size, late=0, times=1, middle=0):
    """Creates a wave around `middle`. `late` is a delay, as a fraction of the animation."""
    return loop((0.25, middle + size), (0.75, middle - size), late=late, times=times)


def edges(drawing):
    """Returns the bounding box of a drawing (left, top, right, bottom). The drawing is painted to find it."""
    painted = opacity(Picture("edges", 384, 384, f'<svg viewBox="-32 -32 192 192">{drawing}</svg>'))
    rows = [painted[i:i + 384] for i in range(0, 384 * 384, 384)]
    full = [i for i, row in enumerate(rows) if any(row)]
    left = min(384 - len(rows[i].lstrip(b"\0")) for i in full)
    right = max(len(rows[i].rstrip(b"\0")) for i in full)
    return [(side - 64) / 2 for side in (left - 1, full[0] - 1, right + 1, full[-1] + 2)]


# ---- Drawing parts ----

BLACK = "#322d2e"


def pick(name, *which):
    """Returns some shapes of an illustration. Each of `which` is the index of a shape, or a pair
    (shape, figure) to take only one figure of the shape's path."""
    body, _ = drawing(name)
    shapes = re.findall(r"<(?:path|ellipse|circle)[^>]*/>", body)
    picked = re.findall(r"<(?:radial|linear)Gradient.*?</(?:radial|linear)Gradient>", body, re.DOTALL)
    for one in which:
        number, figure = one if isinstance(one, tuple) else (one, None)
        shape = shapes[number]
        if figure is not None:
            d = re.search(r' d="([^"]*)"', shape)[1]
            shape = shape.replace(d, figures(d)[figure])
        picked.append(shape)
    return "".join(picked)


def moved(x, y, *parts):
    return f'<g transform="translate({x} {y})">{"".join(parts)}</g>'


def cut(d, *parts, joints=()):
    """Clips the parts to a path. A joint (x, y, radius) is included completely, so that no gap opens there when a part rotates."""
    pieces = [f'<path d="{d}"/>', *(f'<circle cx="{x}" cy="{y}" r="{radius}"/>' for x, y, radius in joints)]
    return "".join(f'<clipPath id="{name}">{piece}</clipPath><g clip-path="url(#{name})">{"".join(parts)}</g>'
                   for piece in pieces for name in ["cut-" + hashlib.sha256(piece.encode()).hexdigest()[:8]])


def path(colour, d, more=""):
    return f'<path fill="{colour}" d="{d}" {more}/>'


def line(colour, width, d):
    return f'<path fill="none" stroke="{colour}" stroke-width="{width}" stroke-linecap="round" stroke-linejoin="round" d="{d}"/>'


def oval(colour, x, y, across, down=None, turn=0, alpha=1):
    return (f'<ellipse cx="{x}" cy="{y}" rx="{across}" ry="{down or across}" fill="{colour}" opacity="{alpha}" '
            f'transform="rotate({turn} {x} {y})"/>')


def limb(start, end, thick, thin, colour):
    """A tapered piece of a leg or an arm, with round ends."""
    (a, b), (c, d) = start, end
    length = math.dist(start, end)
    x, y = (b - d) / length, (c - a) / length
    return path(colour, f"M{a + x * thick:.2f} {b + y * thick:.2f}A{thick} {thick} 0 0 1 {a - x * thick:.2f} {b - y * thick:.2f}"
                f"L{c - x * thin:.2f} {d - y * thin:.2f}A{thin} {thin} 0 0 1 {c + x * thin:.2f} {d + y * thin:.2f}Z")
