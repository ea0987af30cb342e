"""Text in pictures, in the font Andika. It is measured, so that every caption fits into its space."""
import functools
import pathlib
import struct
import subprocess
from html import escape

FONT = "Andika"
LINE = 1.12  # height of a line, relative to the font size


@functools.cache
def font_file(weight="bold"):
    found = subprocess.run(["fc-match", "-f", "%{family}\n%{file}", f"{FONT}:{weight}"], check=True, capture_output=True,
                           text=True).stdout.split("\n")
    if FONT not in found[0]:
        raise SystemExit("pictures: the font Andika is missing (Debian package fonts-sil-andika)")
    return pathlib.Path(found[1]).read_bytes()


@functools.cache
def advances():
    """Returns the advance width of each character, relative to the font size, from the tables of the font file."""
    data = font_file()
    tables = {}
    for i in range(struct.unpack_from(">H", data, 4)[0]):
        tag, _, offset, _ = struct.unpack_from(">4sLLL", data, 12 + 16 * i)
        tables[tag] = offset
    units, = struct.unpack_from(">H", data, tables[b"head"] + 18)
    measured, = struct.unpack_from(">H", data, tables[b"hhea"] + 34)
    widths = [struct.unpack_from(">H", data, tables[b"hmtx"] + 4 * min(i, measured - 1))[0] / units
              for i in range(struct.unpack_from(">H", data, tables[b"maxp"] + 4)[0])]
    glyphs = {}
    for i in range(struct.unpack_from(">H", data, tables[b"cmap"] + 2)[0]):
        platform, _, offset = struct.unpack_from(">HHL", data, tables[b"cmap"] + 4 + 8 * i)
        start = tables[b"cmap"] + offset
        if platform == 3 and struct.unpack_from(">H", data, start)[0] == 4:
            glyphs |= segments(data, start)
    return {character: widths[glyph] for character, glyph in glyphs.items()}


def segments(data, start):
    """Returns the glyph of each character from a cmap subtable in format 4, which stores ranges."""
    count = struct.unpack_from(">H", data, start + 6)[0] // 2
    glyphs = {}
    for i in range(count):
        last, = struct.unpack_from(">H", data, start + 14 + 2 * i)
        first, delta, reach = (struct.unpack_from(">H", data, start + 16 + 2 * (i + count * k))[0] for k in (1, 2, 3))
        for code in range(first, min(last, 0xFFFE) + 1):
            glyph = code
            if reach:
                glyph, = struct.unpack_from(">H", data, start + 16 + 2 * (i + count * 3) + reach + 2 * (code - first))
            glyphs[chr(code)] = (glyph + delta) & 0xFFFF
    return glyphs


def width_of(text, size):
    return sum(advances().get(character, 0.6) for character in text) * size


def wrap(text, size, width):
    """Wraps the text into lines of at most this width. A longer word gets a line of its own."""
    lines = []
    for paragraph in text.split("\n"):
        line = ""
        for word in paragraph.split(" "):
            longer = f"{line} {word}" if line else word
            if line and width_of(longer, size) > width:
                lines.append(line)
                longer = word
            line = longer
        lines.append(line)
    return lines


def fit(text, width, height, largest):
    """Reduces the font size until the text fits, but not below 8. Returns the size and the lines."""
    size = largest
    while True:
        lines = wrap(text, size, width)
        if size <= 8 or (len(lines) * size * LINE <= height and all(width_of(line, size) <= width for line in lines)):
            return size, lines
        size -= 0.5


def write(lines, x, y, size, colour, align="middle", weight="bold"):
    """Draws lines of text as a block, vertically centred at y. `align` says whether x is the middle, the
    start or the end of each line."""
    first = y - (len(lines) - 1) * size * LINE / 2 + size * 0.34
    return "".join(
        f'<text x="{x:g}" y="{first + i * size * LINE:g}" font-family="{FONT}" font-weight="{weight}" '
        f'font-size="{size:g}" fill="{colour}" text-anchor="{align}">{escape(line)}</text>'
        for i, line in enumerate(lines))
