"""Draws the backgrounds of games. For most of these games, a book can also have a background of its own.

The comment above each background says what the game shows in front of it, and where on the screen."""
from kit import *
from kit.friends import at_the_easel, friend

HERE = "Reader/sketch_kit/grounds/"
WOOD, DARK = "#d9a667", "#a8743c"


def planks(colour=WOOD, every=114):
    """Draws a wooden table, seen from above."""
    line = mix(colour, "#3a1800", 0.16)
    grain = "".join(f'<path d="M{(i * 331) % 700} {y + 34 + i % 3 * 22}q90 -9 190 0t180 3" fill="none" stroke="{line}" '
                    'stroke-width="2.5" stroke-linecap="round" opacity=".45"/>' for i, y in enumerate(range(-20, 684, every // 2)))
    return (box(0, 0, 1024, 684, 0, colour) + "".join(box(0, y, 1024, 5, 0, line) for y in range(every, 684, every)) + grain)


def rack(x, y, width, height):
    """Draws a wooden rack for tiles."""
    left, top = x - width / 2, y - height / 2
    return (box(left, top + 6, width, height, 20, "#3a2610", 'opacity=".28"') + box(left, top, width, height, 20, "#c08a4c")
            + box(left + 9, top + 9, width - 18, height - 18, 13, "#8f5f2e") + box(left + 9, top + 15, width - 18, height - 24, 12, "#a5713a"))


def tag(x, y, width, height=46):
    return box(x - width / 2 + 1, y - height / 2 + 3, width, height, 14, "#3a2610", 'opacity=".22"') + box(
        x - width / 2, y - height / 2, width, height, 14, PAPER)


def blanket():
    """Draws a blanket with pale squares."""
    squares = "".join(box(x, y, 52, 52, 0, "#f7c9bd" if (i + j) % 2 else "#fff3e6")
                      for i, x in enumerate(range(48, 976, 52)) for j, y in enumerate(range(70, 600, 52)))
    return (box(46, 76, 932, 532, 22, "#1d4a28", 'opacity=".25"') + f'<clipPath id="blanket">{box(44, 68, 936, 530, 22, "#fff")}</clipPath>'
            f'<g clip-path="url(#blanket)">{squares}</g>' + box(50, 74, 924, 518, 18, "none", 'stroke="#e8836e" stroke-width="4" '
                                                                'stroke-dasharray="14 10"'))


# In this game, children look for pairs under covered tiles. The game shows:
# - the tiles: between x 70 and 947, and between y 90 and 577
# - a question: above the tiles
# - the button "Show me": centre (512, 644)
# - the number of trials: centre (821, 627), 386 wide and 90 high
picture(HERE + "pairs.jpg", 1024, 684, wall("#9bd67f", "#7fc66c"), grass((0, 20, 1024, 684), 90, "#5fae54", 3), blanket(),
        *(put(name, x, y, size, turn=turn) for name, x, y, size, turn in (
            ("blossom", 30, 300, 34, 0), ("tulip", 996, 330, 44, 8), ("blossom", 1000, 520, 30, 0), ("tulip", 26, 470, 44, -8),
            ("basket", 60, 630, 76, 0), ("red-apple", 126, 650, 36, 0), ("lady-beetle", 210, 640, 30, 30))))

# In this game, children make words from a few letters. The game shows:
# - a question and the words: on the sheet of paper
# - the letters: on the two racks
# - the number of words and the score: on the two tags
# - the buttons "Clear" and "Enter": centres (100, 564) and (924, 564)
# - the button "Show me": centre (512, 654)
picture(HERE + "maker.jpg", 1024, 684, planks(),
        box(74, 52, 882, 350, 18, "#3a2610", 'opacity=".25"'), box(70, 46, 884, 350, 18, "#fffdf4"),
        "".join(f'<path d="M78 {y}H946" stroke="#d6e6f2" stroke-width="2"/>' for y in range(127, 390, 45)),
        *(f'<circle cx="{x}" cy="60" r="7" fill="#b98a52"/>' for x in range(112, 940, 50)),
        rack(512, 454, 626, 108), rack(512, 564, 626, 108), tag(100, 454, 194), tag(924, 454, 150),
        put("pencil", 300, 654, 50, turn=-38), put("crayon", 720, 654, 46, turn=60), put("crayon", 776, 656, 46, turn=100))


def block(letter, x, y, size, colour, turn=0):
    return (f'<g transform="translate({x} {y}) rotate({turn}) scale({size / 60:g})">' + box(-30, -27, 60, 60, 10, mix(colour, "#3a1800", 0.35))
            + box(-30, -30, 60, 60, 10, colour) + box(-23, -23, 46, 46, 6, PAPER) + write([letter], 0, 0, 38, colour) + "</g>")


# If there are at most six words, the game shows these characters on the right half of the sheet of paper.
picture(HERE + "maker_friends.png", 540, 226, '<ellipse cx="270" cy="213" rx="266" ry="12" fill="#b9e2aa"/>',
        block("a", 232, 184, 56, RED), block("b", 296, 184, 56, BLUE), block("c", 264, 128, 56, GREEN, -6),
        friend("fox", 120, 214, 190, "point", shirt=BLUE), friend("rabbit-face", 410, 214, 180, "cheer", shirt=YELLOW),
        put("butterfly", 330, 40, 36, turn=14))

# In this game, children look for words among 16 letters. The game shows:
# - a question and the selected letters: above the sandbox
# - the 16 letters: in the sandbox
# - the words that the child has found: on the board on the right
# - the number of words and the score: on the two tags
# - the button "Show me": centre (512, 654)
# - a list of all words, after a touch on "Show me": in front of the fox
picture(HERE + "search.jpg", 1024, 684, sky(1024, 420), sun(800, 50, 26), cloud(210, 130, 130, 0.9), cloud(820, 120, 150, 0.9),
        hill([(0, 330), (220, 300), (512, 322), (800, 290), (1024, 324)], "#a5dbc4"), put("deciduous-tree", 60, 286, 96),
        put("deciduous-tree", 972, 280, 104), hill([(0, 400), (260, 384), (700, 396), (1024, 380)], "#86cf6c"),
        grass((0, 420, 1024, 684), 60, "#55a64c", 5),
        rack(512, 417, 430, 430), box(306, 212, 412, 410, 10, "#f3d48c"),
        *(f'<circle cx="{316 + i * 67 % 392}" cy="{222 + i * 113 % 390}" r="2.4" fill="#d9b25e"/>' for i in range(70)),
        *(box(x, 560, 14, 100, 4, "#a8743c") for x in (780, 905)), rack(849, 437, 224, 350),
        friend("fox", 164, 592, 224, "point", shirt=BLUE), put("magnifying-glass-tilted-left", 248, 512, 66),
        put("bucket", 86, 640, 56), tag(100, 222, 196), tag(924, 222, 150))

# In this game, children connect dots, which are on the large sheet of paper.
picture(HERE + "dots.jpg", 1024, 684, at_the_easel())

# In this game, children pop bubbles, which rise everywhere. The game also shows:
# - a star: centre (512, 60)
# - a question: centre (512, 524) or (512, 634)
picture(HERE + "bubbles.jpg", 1024, 684, sky(1024, 684, "#a6def6", "#dcf4fb", "#fff6dc"), cloud(150, 190, 160, 0.8), cloud(860, 240, 180, 0.8),
        cloud(520, 330, 140, 0.6), hill([(0, 590), (240, 560), (520, 600), (800, 560), (1024, 588)], "#a9dc9a"),
        hill([(0, 640), (300, 616), (700, 644), (1024, 612)], "#7cc66c"), friend("frog", 96, 668, 190, "hold", shirt=RED),
        friend("bear", 934, 670, 190, "wave", shirt=BLUE, flip=True))

# In both word games, each letter is on such a tile. When children look for words, the app colours the
# selected tiles.
picture("Reader/sketch_kit/letter_tile.png", 84, 88, box(3, 5, 80, 82, 13, "#3a2610", 'opacity=".3"'), box(2, 4, 80, 80, 12, "#c99a58"),
        box(2, 0, 80, 78, 12, "#ffe9bd"), '<path d="M12 20q30 -6 58 0M14 62q22 -5 54 -1M30 69q20 -3 38 0" fill="none" stroke="#f0cf94" '
        'stroke-width="3" stroke-linecap="round"/>', box(4, 2, 76, 74, 10, "none", 'stroke="#fff7e2" stroke-width="2.5"'))
