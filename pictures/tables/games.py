"""Draws the pictures of the learning games. Those for tracing letters are in writing.py."""
from kit import *
from kit.friends import friend
from kit.letters import width_of
from kit.words import COLOURS, WORDS

HERE = "Reader/sketch_kit/"

# ---- Bouncing letters, their slots, and the pictures of the words ----

BLOCKS = ("#cf3a2c", "#1c6bb5", "#2a7f3b", "#a3480f", "#7a3fa0", "#b02a6b")


def letter_block(path, letter, colour, ink, edge=""):
    """Draws a letter block for the spelling games. While the block bounces, the app stretches it to 1.3 times
    its height. In the row that forms the word, the app shows the blocks at 0.7 times their width. Their
    centres are 55 units apart."""
    stretched(path, 76, 78, 1, 1.3, box(2, 2, 72, 74, 16, colour, edge),
              write([letter], 38 - width_of(letter, 56) / 2, 35 if letter in "gjpqy" else 38, 56, ink, "start"))


for place, letter in enumerate("abcdefghijklmnopqrstuvwxyz"):
    colour = BLOCKS[place % len(BLOCKS)]
    letter_block(f"{HERE}LearnAlphabetBig/options/{letter}.png", letter, colour, "#ffffff", 'stroke="#fff" stroke-width="4"')
    letter_block(f"{HERE}LearnAlphabetBig/ques/{letter}.png", letter, "#fffdf4", "#7d6a55",
                 'stroke="#b07a3c" stroke-width="3" stroke-dasharray="9 6"')
letter_block(HERE + "LearnAlphabetBig/ques/fill.png", "", "#fffdf4", "#fff",
             'stroke="#b07a3c" stroke-width="4" stroke-dasharray="9 6"')

for word, drawing in WORDS.items():
    stretched(f"{HERE}LearnWords/{word}.png", 250, 250, 1, 1.3, put(drawing, 125, 125, 240))
picture(HERE + "LearnWords/asset_delete.png", 200, 154, put("framed-picture", 100, 77, 150))
POINTING = put("backhand-index-pointing-up", 62, 62, 100)
picture(HERE + "LearnWords/cursor.png", 124, 124,
        f'<g stroke="#fff" stroke-width="14" stroke-linejoin="round">{POINTING}</g>', POINTING)

# The plane pulls a banner. The app shows the letters of the word on the left part of the banner.
picture(HERE + "LearnWords/plane.png", 990, 104,
        '<path d="M800 52H880" stroke="#8a5a2b" stroke-width="4"/><path d="M6 14Q200 2 400 12T806 12V90Q600 102 400 92T6 '
        '92L30 53Z" fill="#3a2610" opacity=".2" transform="translate(0 5)"/>'
        '<path d="M6 12Q200 0 400 10T806 10V88Q600 100 400 90T6 90L30 51Z" fill="#ffc93c" stroke="#fff" stroke-width="5" '
        'stroke-linejoin="round"/>',
        *(put("ph:star-fill", x, 50 + 9 * (-1) ** i, 34, "#ffdf80", turn=20 * i) for i, x in enumerate(range(570, 770, 48))),
        put("small-airplane", 900, 52, 100, turn=18))

# ---- Counting ----

for number in range(1, 11):
    colour = ("#e2453a", "#f08a24", "#f2b90f", "#43a047", "#2b9fd9", "#3f5bd0", "#8a4fd0", "#e0559b", "#12a594",
              "#9a6a3f")[number - 1]
    # The balloons bounce off each other. For this, the app treats a balloon as a circle with a radius of 50,
    # around the centre of the picture. So the drawn balloon has the same size and place.
    picture(f"{HERE}LearnCounting/balloons/{number}.png", 104, 140,
            f'<path d="M52 118Q60 128 50 139" fill="none" stroke="#6b5a48" stroke-width="2.5"/><path d="M52 114L43 126H61Z" '
            f'fill="{mix(colour, "#3a1800", 0.25)}"/>'
            f'<circle cx="52" cy="70" r="50" fill="{mix(colour, "#3a1800", 0.18)}"/><ellipse cx="50" cy="67" rx="47" ry="46" '
            f'fill="{colour}"/>'
            '<ellipse cx="33" cy="46" rx="11" ry="17" fill="#fff" opacity=".55" transform="rotate(32 33 46)"/>')
    count = "".join(f'<circle cx="{130 + (i % 5 - (min(5, number - i // 5 * 5) - 1) / 2) * 40:g}" cy="{228 + i // 5 * 38}" '
                    f'r="15" fill="{colour}"/>'
                    for i in range(number))
    picture(f"{HERE}LearnCounting/{number}.png", 260, 300, paper(260, 300),
            write([str(number)], 130, 112, 170, mix(colour, "#3a1800", 0.3)), count)
stretched(HERE + "LearnCounting/layer1.png", 850, 166, 0.83, 1,
          '<path d="M0 0H850V130Q850 160 820 160H30Q0 160 0 130Z" fill="#3a2610" opacity=".2" transform="translate(0 5)"/>'
          '<path d="M0 0H850V130Q850 160 820 160H30Q0 160 0 130Z" fill="#fff"/>'
          f'<path d="M6 0H844V128Q844 154 818 154H32Q6 154 6 128Z" fill="{PAPER}"/>',
          '<path d="M30 14Q425 44 820 14" fill="none" stroke="#8a5a2b" stroke-width="4"/>',
          *(f'<path d="M{x + 6} {18 + 24 * (1 - ((x + 30 - 425) / 400) ** 2) / 1.9:.0f}h48l-24 44Z" fill="{colour}"/>' for x, colour in zip(
              range(44, 790, 60), ("#e8503f", "#ffb52e", "#4caf50", "#2f8fe0", "#a98be6") * 3)),
)
picture(HERE + "LearnCounting/welldone.png", 560, 300, paper(560, 300), put("party-popper", 84, 186, 120),
        put("party-popper", 476, 186, 120, flip=True),
        *(plump_star(x, y, size, "#ffc21f", "#e89a00") for x, y, size in ((148, 72, 60), (214, 56, 76), (290, 50, 92), (366, 56, 76), (430, 72, 60))),
        text("Well done!", 280, 186, 272, 66, 54, GREEN))

# ---- The game "Identify" ----

# Balloons in many colours rise, and the child touches those that have the colour of the paint pot.
for name, colour in COLOURS.items():
    edge = mix(colour, "#3a1800", 0.35)
    stretched(f"{HERE}LearnColors/options/{name}.png", 110, 150, 1, 1.3,
              f'<path d="M55 118Q64 132 54 148" fill="none" stroke="#6b5a48" stroke-width="3"/><path d="M55 112L45 126H65Z" '
              f'fill="{edge}"/>'
              f'<ellipse cx="55" cy="60" rx="50" ry="57" fill="{colour}" stroke="{edge}" stroke-width="4"/>'
              '<ellipse cx="35" cy="36" rx="10" ry="17" fill="#fff" opacity=".55" transform="rotate(28 35 36)"/>')
    stretched(f"{HERE}LearnColors/ques/{name}.png", 230, 240, 0.9, 1.1,
              '<path d="M40 92A75 72 0 0 1 190 92" fill="none" stroke="#7b8794" stroke-width="9"/>'
              '<path d="M30 90H200L188 216Q186 232 168 232H62Q44 232 42 216Z" fill="#dfe6ec" stroke="#7b8794" '
              'stroke-width="6"/>'
              f'<ellipse cx="115" cy="90" rx="86" ry="25" fill="{colour}" stroke="{edge}" stroke-width="6"/>'
              f'<path d="M48 104V150Q48 164 60 164T72 150V138Q72 128 82 128T92 140V176Q92 190 104 190T116 176V112Z" '
              f'fill="{colour}" stroke="{edge}" stroke-width="5" stroke-linejoin="round"/>'
              f'<path d="M46 100Q80 118 118 115L116 108Q80 108 48 96Z" fill="{colour}"/>')
    picture(f"{HERE}LearnColors/{name}.png", 26, 30,
            f'<path d="M13 2Q24 14 24 19A11 10 0 0 1 2 19Q2 14 13 2Z" fill="{colour}" stroke="{edge}" stroke-width="2"/>')
picture(HERE + "LearnNumbers/star.png", 40, 36, put("star", 20, 18, 36))
stretched(HERE + "LearnNumbers/cake.png", 420, 440, 0.9, 1.1, put("birthday-cake", 210, 220, 400))

# ---- Sums in bubbles ----

picture(HERE + "bubble.png", 120, 120,
        '<radialGradient id="bubble"><stop offset=".6" stop-color="#f4fcff" stop-opacity=".92"/><stop offset="1" '
        'stop-color="#8fd3f4"/></radialGradient>'
        '<circle cx="60" cy="60" r="57" fill="url(#bubble)" stroke="#4aa8d8" stroke-width="3"/>'
        '<path d="M24 46Q30 24 52 18" fill="none" stroke="#fff" stroke-width="8" stroke-linecap="round"/><circle cx="92" '
        'cy="90" r="6" fill="#fff"/>')

# ---- Signs and buttons that several games use ----

badge("Reader/assets/wrong.png", 52, STOP, "ph:x-bold")
# This ring marks a difference between two pictures. The difference stays visible inside the ring.
picture("Reader/assets/right.png", 100, 100, '<circle cx="50" cy="52" r="42" fill="none" stroke="#3a2610" stroke-width="12" opacity=".25"/>'
        '<circle cx="50" cy="50" r="42" fill="none" stroke="#fff" stroke-width="14"/>'
        f'<circle cx="50" cy="50" r="42" fill="none" stroke="{GREEN}" stroke-width="8"/><circle cx="80" cy="80" r="17" fill="{GREEN}" '
        'stroke="#fff" stroke-width="3"/>', put("ph:check-bold", 80, 80, 22, "#ffffff"))
# These two pictures mark a spelled word as right or wrong. The app places their centre near the first
# letter. The empty space on the right and below moves the visible mark to the left of the word.
for name, colour, icon in (("right", GO, "ph:check-bold"), ("wrong", STOP, "ph:x-bold")):
    badge(f"{HERE}{name}.png", 52, colour, icon, right=108, below=80)
button("Reader/assets/solve.png", 200, 50, INFO, "Show me", "ph:lightbulb-fill", 26)

for number, (colour, drawing) in enumerate((("#4a90d9", "star"), ("#e2674a", "paw-prints"), ("#5aa85a", "four-leaf-clover"),
                                            ("#a06cd5", "butterfly")), 1):
    picture(f"Reader/assets/hide_tile_{number}.png", 180, 180, box(0, 0, 180, 180, 26, "#ffffff"),
            box(7, 7, 166, 166, 20, colour),
            *(f'<circle cx="{x}" cy="{y}" r="9" fill="#fff" opacity=".35"/>' for x in (32, 148) for y in (32, 148)),
            put(drawing, 90, 90, 96))

# ---- Painting, magic painting and puzzles ----

picture(HERE + "bg_paint.jpg", 1024, 684, wall("#ffe9c7", "#f6cf9a"),
        box(100, 36, 500, 122, 40, "#fff8e8", 'opacity=".8"'),
        box(123, 150, 786, 458, 26, "#3a2610", 'opacity=".25"'), box(119, 139, 786, 458, 26, "#b9783c"),
        box(119, 139, 786, 452, 26, "#d9965a"),
        friend("bear", 58, 640, 170, "cheer", shirt=RED), friend("rabbit-face", 966, 640, 170, "wave", shirt=YELLOW, flip=True))
picture(HERE + "bg.jpg", 1024, 684, wall("#d8f0f7", "#bfe3d6"),
        *(put("ph:puzzle-piece-fill", 64 + 128 * i + 64 * (j % 2), 50 + 98 * j, 46, "#ffffff", turn=40 * (i + j), alpha=0.4)
          for j in range(7) for i in range(-1, 8)),
        # Inside this frame, the app shows a picture that is up to 750 wide and 450 high.
        box(118, 134, 792, 492, 24, "#3a2610", 'opacity=".22"'), box(114, 126, 796, 492, 24, "#b9783c"), box(114, 126, 796, 484, 24, "#d9965a"),
        box(128, 138, 768, 468, 10, "#8a5a2b"), box(132, 142, 760, 460, 8, "#fff8e8"))
# Two games use this round spot. In magic painting it erases the cover that hides the picture. In the painting
# game it marks the selected tool: the app enlarges this picture to a width of 250, and colours it yellow.
# Even then the spot must not reach the board below the tools.
picture(HERE + "brush.png", 136, 136, '<radialGradient id="brush"><stop offset=".52" stop-color="#fff"/><stop offset=".62" '
                                      'stop-color="#fff" stop-opacity="0"/></radialGradient>'
        '<circle cx="68" cy="68" r="55" fill="url(#brush)"/>')

# ---- The palette ----

# The app puts 13 spots of paint on this palette. A larger spot, with its centre at (699, 469) on the screen,
# has the colour that the child has chosen.
WOOD = ("M-20 -262C230 -270 372 -190 380 -60C386 40 330 44 322 92C310 130 300 196 226 222C116 262 -40 262 -170 226C-330 180 "
        "-392 80 -388 -20"
        "C-380 -170 -220 -256 -20 -262ZM318 -34A34 30 0 1 0 250 -34A34 30 0 1 0 318 -34Z")
picture(HERE + "paint_pallete.png", 800, 560,
        f'<g transform="translate(400 280)"><path d="{WOOD}" fill="#8a5a2b" transform="translate(0 9)"/>'
        f'<path d="{WOOD}" fill="#e9b97c" stroke="#c98a4b" stroke-width="6"/></g>')
picture(HERE + "color_circle.png", 90, 90, '<circle cx="45" cy="45" r="41" fill="#fff" stroke="#47301c" stroke-width="5"/>')
picture(HERE + "selected_color.png", 150, 116,
        '<path d="M24 26C50 -2 96 6 120 20C152 40 150 84 116 100C84 114 66 94 46 104C16 114 -6 62 24 26Z" '
        'fill="#fff" stroke="#47301c" stroke-width="6"/>')
button(HERE + "ok_button.png", 130, 60, GO, "OK", size=32)
