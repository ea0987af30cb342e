"""The strokes of letters, numbers and shapes, in the order in which they are written.

The baseline is at y 100. Capitals and numbers are 100 high; small letters are 50 high, and reach from 0 to 145 with their
ascenders and descenders. `points_along` returns points along the strokes, for example for the stars of the
app's trace test. In this test a child traces a letter from star to star."""
import math

from .shapes import steps

CAPITALS = {
    "A": ["M40 0L8 100", "M40 0L72 100", "M20 64H60"],
    "B": ["M14 0V100", "M14 0H40A24 24 0 0 1 40 48H14", "M14 48H44A26 26 0 0 1 44 100H14"],
    "C": ["M67 15A36 50 0 1 0 67 85"],
    "D": ["M14 0V100", "M14 0H30A44 50 0 0 1 30 100H14"],
    "E": ["M16 0V100", "M16 0H66", "M16 50H58", "M16 100H66"],
    "F": ["M18 0V100", "M18 0H66", "M18 50H58"],
    "G": ["M67 15A36 50 0 1 0 77 58H48"],
    "H": ["M12 0V100", "M68 0V100", "M12 50H68"],
    "I": ["M40 0V100", "M18 0H62", "M18 100H62"],
    "J": ["M58 0V72A23 28 0 0 1 12 72"],
    "K": ["M14 0V100", "M66 0L14 56", "M32 38L70 100"],
    "L": ["M18 0V100H66"],
    "M": ["M6 0V100", "M6 0L42 74", "M78 0L42 74", "M78 0V100"],
    "N": ["M10 0V100", "M10 0L70 100", "M70 100V0"],
    "O": ["M40 0A35 50 0 1 0 40 100A35 50 0 1 0 40 0"],
    "P": ["M16 0V100", "M16 0H42A27 27 0 0 1 42 54H16"],
    "Q": ["M40 0A35 50 0 1 0 40 100A35 50 0 1 0 40 0", "M48 70L76 106"],
    "R": ["M16 0V100", "M16 0H42A27 27 0 0 1 42 54H16", "M40 54L70 100"],
    "S": ["M66 16C58 -6 14 -8 14 24C14 54 68 44 68 75C68 108 16 108 10 82"],
    "T": ["M40 0V100", "M6 0H74"],
    "U": ["M10 0V66A30 34 0 0 0 70 66V0"],
    "V": ["M6 0L40 100", "M40 100L74 0"],
    "W": ["M0 0L21 100", "M21 100L42 20", "M42 20L63 100", "M63 100L84 0"],
    "X": ["M10 0L70 100", "M70 0L10 100"],
    "Y": ["M8 0L40 50", "M72 0L40 50V100"],
    "Z": ["M10 0H70L10 100H70"],
}
SMALL = {
    "a": ["M56 60A25 25 0 1 0 56 90", "M60 50V100"],
    "b": ["M16 0V100", "M20 60A25 25 0 1 1 20 90"],
    "c": ["M56 59A25 25 0 1 0 56 91"],
    "d": ["M56 60A25 25 0 1 0 56 90", "M60 0V100"],
    "e": ["M13 75H61A24.5 25 0 1 0 54 92"],
    "f": ["M56 8C42 -6 28 2 28 24V100", "M10 50H50"],
    "g": ["M56 60A25 25 0 1 0 56 90", "M60 50V122A22 23 0 0 1 16 128"],
    "h": ["M16 0V100", "M16 76C18 41 60 41 60 76V100"],
    "i": ["M36 50V100", "M36 22V23"],
    "j": ["M42 50V124A16 20 0 0 1 12 132", "M42 22V23"],
    "k": ["M16 0V100", "M54 50L16 80", "M30 69L58 100"],
    "l": ["M36 0V100"],
    "m": ["M2 50V100", "M2 74C4 41 38 41 38 74V100", "M38 74C40 41 74 41 74 74V100"],
    "n": ["M16 50V100", "M16 76C18 41 60 41 60 76V100"],
    "o": ["M37 50A25 25 0 1 0 37 100A25 25 0 1 0 37 50"],
    "p": ["M16 50V145", "M20 60A25 25 0 1 1 20 90"],
    "q": ["M56 60A25 25 0 1 0 56 90", "M60 50V145"],
    "r": ["M22 50V100", "M22 74C24 54 40 46 56 54"],
    "s": ["M55 60C49 44 18 44 18 62C18 79 57 71 57 88C57 105 22 105 15 90"],
    "t": ["M32 16V82C32 102 48 104 56 94", "M12 50H54"],
    "u": ["M14 50V76C14 109 58 109 58 76V50", "M58 50V100"],
    "v": ["M12 50L36 100", "M36 100L60 50"],
    "w": ["M0 50L18 100", "M18 100L37 60", "M37 60L56 100", "M56 100L74 50"],
    "x": ["M12 50L60 100", "M60 50L12 100"],
    "y": ["M12 50L36 100", "M60 50L22 145"],
    "z": ["M12 50H60L12 100H60"],
}
NUMBERS = {
    "0": ["M40 0A31 50 0 1 0 40 100A31 50 0 1 0 40 0"],
    "1": ["M22 22L46 0V100"],
    "2": ["M14 26C14 -10 66 -10 66 26C66 52 30 72 12 100H70"],
    "3": ["M14 16C22 -6 64 -6 64 24C64 44 46 48 34 48", "M34 48C50 48 70 52 70 75C70 108 18 108 10 82"],
    "4": ["M50 0L8 68H74", "M54 36V100"],
    "5": ["M22 0L17 46C34 32 70 38 70 68C70 106 20 108 10 84", "M22 0H66"],
    "6": ["M60 2C34 14 12 42 12 70A29 30 0 1 0 16 56"],
    "7": ["M10 0H70L32 100"],
    "8": ["M62 22C60 -8 16 -6 16 22C16 50 68 48 68 76C68 108 12 108 12 76C12 48 64 50 62 22"],
    "9": ["M66 26A27 28 0 1 0 62 42", "M66 26C70 54 62 84 42 100"],
}
SHAPES = {
    "circle": ["M50 4A46 46 0 1 0 50 96A46 46 0 1 0 50 4"],
    "square": ["M8 8V92H92V8Z"],
    "triangle": ["M50 6L4 92H96Z"],
    "rectangle": ["M-4 20V80H104V20Z"],
    "diamond": ["M50 0L10 50L50 100L90 50Z"],
    "oval": ["M50 16A54 34 0 1 0 50 84A54 34 0 1 0 50 16"],
    "heart": ["M50 26C40 0 4 0 4 34C4 62 34 76 50 96C66 76 96 62 96 34C96 0 60 0 50 26"],
    "star": ["M50 2L36 36L0 39L27 62L19 97L50 78L81 97L73 62L100 39L64 36Z"],
}
PATTERNS = {
    "waves": [f"M-4 {y}Q14 {y - 26} 32 {y}T68 {y}T104 {y}" for y in (16, 50, 84)],
    "zigzag": [f"M-4 {y}L14 {y - 24}L32 {y}L50 {y - 24}L68 {y}L86 {y - 24}L104 {y}" for y in (28, 62, 96)],
    "bumps": [f"M-4 {y}A18 18 0 0 1 32 {y}A18 18 0 0 1 68 {y}A18 18 0 0 1 104 {y}" for y in (26, 61, 96)],
    "castle": [f"M-4 {y}V{y - 18}H18V{y}H40V{y - 18}H62V{y}H84V{y - 18}H104V{y}" for y in (26, 61, 96)],
    "rain": [f"M{x + 7} 4L{x - 7} 96" for x in (2, 26, 50, 74, 98)],
    "spiral": ["M50 52A8 8 0 0 1 66 52A20 20 0 0 1 26 52A30 30 0 0 1 86 52A41 41 0 0 1 4 52"],
}
OBJECTS = {
    "house": ["M16 44V98H84V44", "M6 50L50 6L94 50", "M42 98V68H58V98"],
    "boat": ["M4 68H96L80 94H20Z", "M50 68V4L88 58H50", "M42 58H16L42 20"],
    "fish": ["M70 50C56 20 20 18 0 50C20 82 56 80 70 50L100 26V74Z", "M22 42V43"],
    "apple": ["M50 30C30 14 4 26 8 56C12 90 36 104 50 94C64 104 88 90 92 56C96 26 70 14 50 30", "M50 30C50 18 54 8 60 2"],
    "flower": ["M50 22A12 12 0 1 1 70 34A12 12 0 1 1 62 56A12 12 0 1 1 38 56A12 12 0 1 1 30 34A12 12 0 1 1 50 22", "M50 62V100",
               "M50 92C60 72 74 72 84 76C80 88 68 96 50 92"],
    "kite": ["M50 0L16 36L50 78L84 36Z", "M50 78C40 86 60 90 50 100"],
}


def arc_points(start, numbers):
    """Converts an elliptical arc, with the parameters of SVG, into points."""
    (x1, y1), (rx, ry, _, large, sweep, x2, y2) = start, numbers
    dx, dy = (x1 - x2) / 2 / rx, (y1 - y2) / 2 / ry
    far = dx * dx + dy * dy
    if far > 1:  # the ellipse is too small for the distance: enlarge it
        rx, ry, dx, dy, far = rx * far ** 0.5, ry * far ** 0.5, dx / far ** 0.5, dy / far ** 0.5, 1
    off = (-1 if large == sweep else 1) * math.sqrt(max(0, 1 / far - 1))
    cx, cy = off * dy, -off * dx
    first, last = math.atan2(dy - cy, dx - cx), math.atan2(-dy - cy, -dx - cx)
    turn = (last - first) % math.tau if sweep else -((first - last) % math.tau)
    mx, my = (x1 + x2) / 2 + cx * rx, (y1 + y2) / 2 + cy * ry
    return [(mx + rx * math.cos(first + turn * i / 24), my + ry * math.sin(first + turn * i / 24)) for i in range(1, 25)]


def curve_points(points):
    """Converts a Bezier curve of any degree into points."""
    def at(t, points):
        return points[0] if len(points) == 1 else at(t, [(a + (c - a) * t, b + (d - b) * t)
                                                         for (a, b), (c, d) in zip(points, points[1:])])
    return [at(i / 16, points) for i in range(1, 17)]


def line_of(stroke):
    """Returns closely spaced points along a stroke."""
    line, handle = [], None
    for kind, numbers in steps(stroke):
        if kind == "Z":
            line.append(line[0])
        elif kind == "A":
            line += arc_points(line[-1], numbers)
        elif kind in "QCT":
            places = list(zip(numbers[::2], numbers[1::2]))
            if kind == "T":  # continues the direction of the previous curve
                places.insert(0, (2 * line[-1][0] - handle[0], 2 * line[-1][1] - handle[1]))
            handle = places[-2]
            line += curve_points([line[-1], *places])
        else:
            line.append(tuple(numbers))
    return line


def along(line, distance):
    """Returns the point at this distance from the start of a line, and the direction there in degrees."""
    for (a, b), (c, d) in zip(line, line[1:]):
        length = math.dist((a, b), (c, d))
        if distance <= length and length:
            return a + (c - a) * distance / length, b + (d - b) * distance / length, math.degrees(math.atan2(d - b, c - a))
        distance -= length
    return *line[-1], 0


def length_of(line):
    return sum(map(math.dist, line, line[1:]))


def points_along(strokes, every):
    """Returns points along all strokes, about `every` units apart, including both ends of each stroke."""
    places = []
    for line in map(line_of, strokes):
        length = length_of(line)
        count = max(1, round(length / every))
        places += [along(line, length * i / count)[:2] for i in range(count + 1)]
    return places


# ---- Positions on the pictures ----

WIDTH, HEIGHT = 400, 450

# For each kind of letter or drawing: its strokes, the factor by which they are enlarged, the y of their
# origin in the picture, and the width of the painted path that the child traces.
KINDS = {
    "big": (CAPITALS, 3.4, 55, 56),
    "small": (SMALL, 2.5, 44, 46),
    "number": (NUMBERS, 3.4, 55, 56),
    "shapes": (SHAPES, 3.1, 70, 50),
    "patterns": (PATTERNS, 3.1, 70, 44),
    "object": (OBJECTS, 3.2, 65, 26),
}


def left_of(strokes, scale):
    """Returns the x of the letter's origin that centres the letter in the picture."""
    across = [x for x, _ in points_along(strokes, 5)]
    return WIDTH / 2 - (min(across) + max(across)) / 2 * scale


def stars(kind, name, every=48):
    """Returns the positions of the stars along a letter, without overlaps. The app completes the letter as soon as the
    pen has passed all stars. If possible, no earlier stroke passes the last star: otherwise the letter would be complete
    before the child has finished the last stroke. The dot of an i has no star: children tap it, but only a moving pen
    reaches a star."""
    table, scale, top, _ = KINDS[kind]
    left, found, been = left_of(table[name], scale), [], []
    strokes = [stroke for stroke in table[name] if length_of(line_of(stroke)) > 2]
    for stroke in strokes:
        for x, y in points_along([stroke], every / scale):
            star = left + x * scale, top + y * scale
            if all(math.dist(star, other) > 30 for other in found):
                found.append(star)
        if stroke != strokes[-1]:
            been += [(left + x * scale, top + y * scale) for x, y in points_along([stroke], 3)]
    free = [i for i, star in enumerate(found) if all(math.dist(star, place) > 30 for place in been)]
    return found[:free[-1] + 1] if free and free[-1] > len(found) - 4 else found
