"""The style of the whole app: colours, buttons, badges and panels. A change here restyles all of them."""
from .album import picture
from .drawings import put
from .letters import fit, write

GREEN, RED, BLUE, YELLOW, SAND = "#2a7f3b", "#cf3a2c", "#1c6bb5", "#ffc93c", "#f7dfae"

# One colour for each meaning.
GO = GREEN      # continues
STOP = RED      # closes, deletes, stops
INFO = BLUE     # informs, leads to more
CHILD = YELLOW  # the child's own: making, reading, playing
PLAIN = SAND    # everything else

INK = "#47301c"    # text on light backgrounds
PAPER = "#fff8e8"  # the background of panels
EDGE = "#ecd9b4"   # lines on paper


def channels(colour):
    return [int(colour[i:i + 2], 16) for i in (1, 3, 5)]


def mix(colour, other, part):
    """Mixes two colours. `part`, from 0 to 1, is the share of the second one."""
    return "#" + "".join(f"{round(a + (b - a) * part):02x}" for a, b in zip(channels(colour), channels(other)))


def ink_on(colour):
    """Returns white if it is readable on the colour (a contrast of at least 4.5 to 1), otherwise INK."""
    red, green, blue = (c / 255 / 12.92 if c <= 10 else ((c / 255 + 0.055) / 1.055) ** 2.4 for c in channels(colour))
    return "#ffffff" if 1.05 / (0.2126 * red + 0.7152 * green + 0.0722 * blue + 0.05) >= 4.5 else INK


def box(x, y, width, height, radius, fill, more=""):
    return f'<rect x="{x:g}" y="{y:g}" width="{width:g}" height="{height:g}" rx="{radius:g}" fill="{fill}" {more}/>'


def key(width, height, colour, radius):
    """The background of all buttons: a thick rounded key with a white rim and a soft shadow."""
    lip = 3 + height / 40
    inner = radius - 2.5
    return (box(1, 3, width - 2, height - 3, radius, "#3a2610", 'opacity="0.22"')
            + box(1, 0.5, width - 2, height - 3, radius, "#ffffff")
            + box(3.5, 3, width - 7, height - 8, inner, mix(colour, "#3a1800", 0.3))
            + box(3.5, 3, width - 7, height - 8 - lip, inner, colour))


def button(path, width, height, colour, caption="", icon=None, size=24):
    """A button with a caption, an icon, or both: side by side, or the icon above the caption on a tall button."""
    ink = ink_on(colour)
    face = height - 8 - 3 - height / 40
    middle = 3 + face / 2
    if not icon:
        size, lines = fit(caption, width - 24, face - 2, size)
        content = write(lines, width / 2, middle, size, ink)
    elif not caption:
        content = put(icon, width / 2, middle, face * 0.72, ink)
    elif height > 90:
        size, lines = fit(caption, width - 30, face * 0.3, size)
        content = put(icon, width / 2, 3 + face * 0.37, face * 0.6, ink) + write(lines, width / 2, 3 + face * 0.84, size, ink)
    else:
        side = face * 0.66
        size, lines = fit(caption, width - side - 26, face - 2, size)
        content = put(icon, 10 + side / 2, middle, side, ink) + write(lines, (width + side + 6) / 2, middle, size, ink)
    picture(path, width, height, key(width, height, colour, min(height * 0.4, 30)), content)


def badge(path, size, colour, icon, right=0, below=0):
    """A small round button or mark with only an icon. `right`, `below`: empty space that the picture has there."""
    picture(path, size + right, size + below, key(size, size, colour, size / 2 - 0.5),
            put(icon, size / 2, size / 2 - 1.5, size * 0.56, ink_on(colour)))


def text(words, x, y, width, height, size=22, colour=INK, align="middle"):
    """Text, by default centred at x, y. It wraps, and its font size is reduced if necessary, to fit into width x height."""
    size, lines = fit(words, width, height, size)
    return write(lines, x, y, size, colour, align)


def paper(width, height, colour=PAPER, radius=34):
    """The background of panels: paper with a white rim."""
    return box(0, 0, width, height, radius, "#ffffff") + box(6, 6, width - 12, height - 12, radius - 6, colour)


def panel(path, width, height, title, *scene, fields=(), colour=CHILD):
    """A panel in the middle of the screen, with its title on a coloured band.

    Its content has the same coordinates as on the screen. A field is (x, y, width, height, label): the app adds an entry field
    there, and the panel has the label on its left."""
    left, top = 512 - width / 2, 342 - height / 2
    picture(
        path, width, height, paper(width, height),
        f'<clipPath id="{path}">{box(6, 6, width - 12, height - 12, 28, "#fff")}</clipPath><g clip-path="url(#{path})">',
        f'<g transform="translate({-left:g} {-top:g})">', *scene, "</g>",
        f'<path fill="{colour}" d="M0 0H{width}V66Q{width * 0.75:g} 86 {width / 2:g} 74T0 74Z"/></g>',
        text(title, width / 2, 41, width - 150, 56, 35, ink_on(colour)),
        f'<g transform="translate({-left:g} {-top:g})">', *(field(*place, left + 20) for place in fields), "</g>")


def content_area(x, y, width, height):
    """A white area in a panel, centred at x, y, for content that the app adds."""
    return box(x - width / 2, y - height / 2, width, height, 14, "#ffffff", f'stroke="{EDGE}" stroke-width="3"')


def field(x, y, width, height, label, left):
    start = x - width / 2
    return text(label, start - 14, y, start - 14 - left, 56, 23, align="end")


def balloon(width, height, tail, root=None):
    """A speech bubble with a tail, in an area of this width and height. `tail` is the position of the tail's
    tip: on the upper or lower edge of the area, or above the area. On this side, the bubble itself ends about
    30 units before the edge of the area, which leaves space for the tail. `root`: the x where the tail
    starts, if it isn't vertical."""
    x, y = tail
    top, bottom = (32, height - 6) if y < height / 2 else (2, height - 36)
    root = min(max(root or x, 60), width - 60)
    foot = top + 8 if y < height / 2 else bottom - 8
    shape = ('<g fill="{0}">' + box(2, top, width - 4, bottom - top, 26, "{0}")
             + f'<path d="M{root - 22} {foot}L{x} {y}L{root + 22} {foot}Z"/></g>')
    return (f'<g transform="translate(0 4)" opacity=".25">{shape.format("#3a2610")}</g>'
            f'<g stroke="{CHILD}" stroke-width="4" stroke-linejoin="round">{shape.format(CHILD)}</g>' + shape.format("#ffffff"))


def bubble(path, width, height, words, drawing, tail, ok=False, above=0, root=None):
    """Help in a speech bubble. `ok` leaves space for an OK button in the middle, 40 above the bubble's lower
    edge. `above`: empty space in the picture above the bubble. If the tip of the tail is above the bubble's
    area (see `balloon`), the picture becomes taller, by the same length at the top and at the bottom. So the
    centre of the picture stays where it is."""
    reach = max(0, 2 - tail[1])
    room = height - 58 - (50 if ok else 0)
    middle = (42 if tail[1] < height / 2 else 12) + room / 2
    picture(path, width, height + above + 2 * reach, f'<g transform="translate(0 {above + reach})">',
            balloon(width, height, tail, root),
            put(drawing, 52, middle, 64), text(words, (width + 84) / 2, middle, width - 122, room, 23), "</g>")


STAR = "M0 -36L11 -13L36 -10L17 8L22 33L0 20L-22 33L-17 8L-36 -10L-11 -13Z"


def plump_star(x, y, size, fill, edge):
    """A star. Its thick outline rounds the corners."""
    return (f'<g transform="translate({x:g} {y:g}) scale({size / 100})" stroke-linejoin="round">'
            f'<path d="{STAR}" stroke="{edge}" stroke-width="24"/>'
            f'<path d="{STAR}" fill="{fill}" stroke="{fill}" stroke-width="14"/></g>')


def star(path, size, fill, edge):
    picture(path, size, size, plump_star(size / 2, size * 0.52, size, fill, edge))
