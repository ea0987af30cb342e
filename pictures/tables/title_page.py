"""Draws the title page, on which a castle rises from an open book, with its two main buttons and the logo."""
from kit import *
from kit.places import bushes, flowers, woods
from kit.letters import advances


def lettering(text, x, y, size, colours, bend):
    """Writes thick letters with a white rim along an arc."""
    start = x - sum(advances()[letter] for letter in text) * size / 2
    rims, letters = "", ""
    for letter, colour in zip(text, colours):
        width = advances()[letter] * size
        off = (start + width / 2 - x) / size
        place = f'transform="translate({start + width / 2:.1f} {y + off * off * bend * size:.1f}) rotate({off * bend * 100:.1f})"'
        look = f'font-family="Andika" font-weight="bold" font-size="{size}" text-anchor="middle"'
        rims += f'<text {place} {look} fill="#fff" stroke="#fff" stroke-width="{size * 0.27:g}" stroke-linejoin="round">{letter}</text>'
        letters += f'<text {place} {look} fill="{colour}" stroke="{colour}" stroke-width="{size * 0.03:g}">{letter}</text>'
        start += width
    return f'<g transform="translate(0 5)" opacity=".25" filter="url(#dark)">{rims}</g>{rims}{letters}'


def sprig(x, y, size):
    """Draws two leaves of mint."""
    leaves = "M0 6C-30 8 -44 -10 -46 -30C-20 -32 0 -18 0 6C0 -18 14 -42 44 -44C46 -18 30 6 0 6Z"
    return (f'<g transform="translate({x} {y}) scale({size / 90:g})" stroke="#fff" stroke-linecap="round" stroke-linejoin="round">'
            f'<path d="{leaves}" fill="#fff" stroke-width="24"/><path d="{leaves}" fill="#3fa650" stroke="none"/>'
            '<path d="M-34 -21Q-12 -14 0 6Q10 -20 33 -33" fill="none" stroke-opacity=".6" stroke-width="4"/></g>')


def open_book(x, y, scale, shade=0.25):
    """Draws a large open book on the grass. x, y is the front end of its spine."""
    return (shadow(x, y + 8, 390 * scale, shade) + f'<g transform="translate({x} {y}) scale({scale})">'
            '<path fill="#b5322a" d="M-196 4L-152 -78H152L196 4Q196 16 184 16H14Q0 24 -14 16H-184Q-196 16 -196 4Z"/>'
            '<path fill="#d9483a" d="M-196 2L-152 -78H152L196 2Q100 -4 0 14Q-100 -4 -196 2Z"/>'
            '<path fill="#e3d3ae" d="M-182 -2Q-92 -30 0 10Q92 -30 182 -2V-10L0 -20L-182 -10Z"/>'
            '<path fill="#fffbee" d="M-182 -10Q-92 -38 0 2L0 -72Q-74 -98 -146 -80Z"/>'
            '<path fill="#fdf1d3" d="M182 -10Q92 -38 0 2L0 -72Q74 -98 146 -80Z"/>'
            '<path fill="none" stroke="#d9c596" stroke-width="3" stroke-linecap="round" d="M0 0V-70'
            'M-156 -26Q-92 -42 -34 -22M-150 -40Q-92 -56 -40 -37M156 -26Q92 -42 34 -22M150 -40Q92 -56 40 -37"/></g>')


FAR, WOOD, FIELD, MEADOW = "#a5dbc4", "#8ccf8c", "#74c163", "#5cb04d"

picture(
    "assets/title_page.png", 1024, 684,
    '<filter id="dark"><feFlood flood-color="#164a5e"/><feComposite in2="SourceGraphic" operator="in"/></filter>',
    sky(1024, 420),
    sun(128, 112, 44),
    cloud(236, 272, 120, 0.9), cloud(812, 282, 150, 0.9), cloud(24, 250, 130, 0.8), cloud(968, 176, 130, 0.8),
    hill([(0, 372), (150, 318), (330, 366), (520, 312), (720, 362), (890, 306), (1024, 344)], FAR),
    # A rainbow rises from the book.
    *(f'<circle cx="512" cy="520" r="{radius}" fill="none" stroke="{colour}" stroke-width="15" opacity=".5"/>' for radius, colour in zip(
        range(308, 220, -15), ("#f0705f", "#ffab52", "#ffd95e", "#7fce80", "#63b4ea", "#b095ea"))),
    woods(1024, 404, "#93d2ae", 3),
    hill([(0, 420), (200, 392), (420, 432), (640, 384), (860, 420), (1024, 378)], WOOD),
    *(put("evergreen-tree", x, y, size) for x, y, size in (
        (24, 392, 54), (62, 380, 70), (102, 388, 50), (930, 384, 50), (962, 366, 66), (1004, 360, 74))),
    hill([(0, 490), (220, 500), (512, 462), (800, 500), (1024, 470)], FIELD),
    bushes(1024, 478, 24, "#62b362", 150, 5), put("house-with-garden", 56, 458, 104),
    hill([(0, 590), (250, 560), (512, 540), (800, 556), (1024, 580)], MEADOW),
    grass((0, 585, 1024, 684), 90, "#3f9140", 4), flowers(1024, 590, 680, 44, 6),
    glow(512, 400, 190),
    open_book(512, 592, 1),
    put("castle", 512, 440, 168),
    put("deciduous-tree", 428, 512, 62), put("evergreen-tree", 598, 512, 60),
    *(put("star", x, y, size, turn=turn) for x, y, size, turn in (
        (452, 330, 20, -15), (574, 314, 26, 12), (482, 272, 26, 10), (548, 246, 18, -10))),
    reader("fox", 262, 642, 120, BLUE),
    reader("rabbit-face", 774, 640, 120, YELLOW),
    reader("bear", 912, 650, 130, GREEN),
    stand("hatching-chick", 358, 668, 56),
    *(put(name, x, y, size) for name, x, y, size in (
        ("blossom", 214, 664, 24), ("blossom", 444, 656, 22), ("blossom", 660, 664, 26),
        ("tulip", 1000, 640, 50), ("blossom", 840, 672, 22))),
    put("butterfly", 690, 520, 30, turn=20),
    sprig(668, 84, 62),
    lettering("Storym\u0131nt", 512, 150, 120, ["#d9542b"] * 5 + ["#2a7f3b"] * 4, 0.05),
)


def big_button(path, caption, colour, *scene):
    """Draws one of the two main buttons. It has a window with a small scene, and a caption below."""
    picture(
        path, 280, 180, key(280, 180, colour, 34),
        f'<clipPath id="{path}">{box(12, 11, 256, 106, 25, "#fff")}</clipPath><g clip-path="url(#{path})">', *scene, "</g>",
        write([caption], 140, 141, 44, ink_on(colour)))


big_button("assets/read.png", "Read", GO,
           sky(280, 120, "#2b3a78", "#5867b5", "#a98fd0"), glow(140, 78, 90),
           put("crescent-moon", 52, 46, 42, turn=-20), put("rocket", 222, 50, 62), put("open-book", 140, 72, 100),
           *(put("star", x, y, size) for x, y, size in ((96, 30, 12), (180, 26, 10), (30, 88, 10), (250, 96, 11))))
big_button("assets/create.png", "Create", CHILD,
           box(0, 0, 280, 120, 0, "#fffdf5"),
           *(f'<path d="M20 {y}Q70 {y - 44} 118 {y - 10}T204 {y - 22}" fill="none" stroke="{colour}" stroke-width="9" '
             'stroke-linecap="round"/>' for y, colour in ((66, "#e8503f"), (76, "#ffb52e"), (86, "#4caf50"), (96, "#2f8fe0"))),
           put("paintbrush", 222, 46, 84))

# When the title page opens, the app first shows the logo at four times its size. The logo is also the icon of
# the window.
for path in ("Reader/assets/logo.png", "assets/app_icon.png"):
    define, mint = fade("#8fe3c0", "#35a67e")
    picture(
        path, 256, 256,
        box(4, 8, 248, 246, 62, "#123c2c", 'opacity=".2"'), box(4, 2, 248, 246, 62, "#ffffff"),
        define, box(13, 11, 230, 228, 54, mint),
        glow(128, 120, 110), open_book(128, 204, 0.56, shade=0), sprig(128, 140, 112),
        put("star", 62, 70, 36, turn=-14), put("star", 198, 58, 26, turn=12))
