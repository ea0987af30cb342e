"""Draws the library: its home screen, the shelves of the store, and the panel about a book."""
from kit import *
from kit.friends import friend
from kit.places import bushes, flowers, woods

HERE = "Reader/assets/"

# ---- The home ----

picture(HERE + "categories_bg.jpg", 1024, 684,
        sky(1024, 660, "#bfe6f8", "#e2f4fb", "#fff6dc"),
        cloud(70, 330, 120, 0.9), cloud(960, 250, 130, 0.9), cloud(930, 470, 110, 0.8), cloud(60, 520, 110, 0.8),
        sun(970, 130, 34), woods(1024, 574, "#b9e2d2", 2),
        hill([(0, 600), (220, 566), (520, 604), (800, 560), (1024, 590)], "#a9dc9a"),
        put("deciduous-tree", 30, 540, 110), put("deciduous-tree", 992, 520, 130), put("evergreen-tree", 932, 544, 84),
        bushes(1024, 636, 30, "#6cbb6a", 210, 4), hill([(0, 650), (260, 628), (560, 648), (820, 626), (1024, 640)], "#7cc66c"),
        grass((0, 650, 1024, 684), 40, "#4d9f48"), flowers(1024, 650, 680, 52, 3),
        reader("rabbit-face", 62, 672, 92, YELLOW), reader("bear", 950, 676, 100, GREEN), stand("hatching-chick", 876, 676, 44))

badge(HERE + "search_button.png", 64, INFO, "ph:magnifying-glass-bold")
# The app shows these two buttons at 0.8 times their size.
button(HERE + "my_books_button.png", 200, 88, CHILD, "My books", "books", 28)
button(HERE + "my_creations_button.png", 200, 88, CHILD, "My creations", "artist-palette", 28)


def tile(name, top, bottom, *scene):
    """Draws the picture of a category. A sign with the category's name covers the lower 28 units."""
    define, fill = fade(top, bottom)
    picture(f"assets/categories/{name}.png", 140, 140, define,
            f'<clipPath id="{name}">{box(5, 5, 130, 130, 21, "#fff")}</clipPath>{box(0, 0, 140, 140, 26, "#ffffff")}',
            f'<g clip-path="url(#{name})">{box(0, 0, 140, 140, 0, fill)}', *scene, "</g>")


def sign(letters, x, y, size, colour):
    """Writes thick letters with a white rim."""
    look = f'x="{x}" y="{y}" font-family="Andika" font-weight="bold" font-size="{size}" text-anchor="middle"'
    return (f'<text {look} fill="#fff" stroke="#fff" stroke-width="{size * 0.2:g}" stroke-linejoin="round">{letters}</text>'
            f'<text {look} fill="{colour}">{letters}</text>')


def talk(x, y, width, height, colour, tail):
    return (box(x, y, width, height, 16, colour)
            + f'<path fill="{colour}" d="M{x + width / 2 - 12} {y + height - 4}L{x + width / 2 + tail} {y + height + 16}'
              f'L{x + width / 2 + 12} {y + height - 4}Z"/>')


tile("animatedbooks", "#ffd9a8", "#ff9f6b",
     box(14, 16, 112, 84, 16, "#47301c"), box(21, 23, 98, 70, 10, "#8fdcf4"),
     '<rect x="21" y="74" width="98" height="19" fill="#f5d48a"/>',
     put("crab", 62, 66, 56), f'<circle cx="108" cy="88" r="19" fill="{GREEN}" stroke="#fff" stroke-width="3"/>',
     put("ph:play-fill", 109, 88, 22, "#fff"))
tile("animaltales", "#fff0a8", "#ffc95e", put("lion", 70, 62, 96))
tile("action_adventure", "#8be0ef", "#3fb6d6", '<ellipse cx="70" cy="106" rx="62" ry="20" fill="#f5d48a"/>',
     put("palm-tree", 100, 58, 84), put("treasure-chest", 52, 82, 64))
tile("fairytales", "#e9c7ff", "#a98be6", put("castle", 70, 68, 92), put("sparkles", 28, 28, 28),
     put("star", 114, 26, 20, turn=12))
tile("moraltales", "#ffd3dc", "#ff9fb3", put("boy", 44, 74, 62), put("girl", 96, 74, 62), put("red-heart", 70, 32, 36))
tile("earlyreading", "#c9f2c4", "#86d089",
     *(f'<g transform="rotate({turn} {x} {y})">'
       f'{box(x - 25, y - 25, 50, 50, 9, colour)}{box(x - 19, y - 19, 38, 38, 6, "#fff8e8")}'
       f'{write([letter], x, y, 34, colour)}</g>' for letter, x, y, turn, colour in (
           ("B", 41, 86, 0, "#1c6bb5"), ("C", 99, 86, 0, "#cf3a2c"), ("A", 70, 35, -6, "#2a7f3b"))))
tile("folktales", "#35457f", "#7a6bb0", put("crescent-moon", 28, 30, 30, turn=-20), put("hut", 88, 58, 76),
     '<ellipse cx="70" cy="122" rx="90" ry="26" fill="#3f6b52"/>', put("fire", 44, 86, 50))
tile("humortales", "#fff3a6", "#ffd24a", put("clown-face", 70, 62, 92))
tile("mythologytales", "#ffe0b8", "#f2a65e", put("dragon", 70, 62, 98))
tile("scifi", "#232a5c", "#4d4f9c", put("ringed-planet", 38, 38, 46), put("rocket", 84, 70, 78), put("star", 112, 24, 14),
     put("star", 24, 92, 12))
tile("jokes", "#c4ecff", "#79c6f0", put("rolling-on-the-floor-laughing", 70, 62, 92))
tile("language", "#d5f5e6", "#7fd1b0", put("globe-showing-europe-africa", 52, 74, 70),
     talk(66, 12, 64, 38, "#ffffff", -14), write(["Hello"], 98, 31, 20, BLUE), talk(10, 18, 48, 30, "#ffc93c", 8),
     write(["Hola"], 34, 33, 16, INK))
tile("puzzles", "#ffe1f0", "#f4a3cb", put("puzzle-piece", 70, 62, 96))
tile("quotes", "#d9e4ff", "#94aef0", talk(14, 16, 112, 74, "#ffffff", -22), put("ph:quotes-fill", 70, 52, 74, BLUE))
tile("riddles", "#e2d3ff", "#a98be6", put("thinking-face", 54, 70, 78), sign("?", 108, 66, 66, "#cf3a2c"))
tile("others", "#ffd9c9", "#ff9a7a", put("wrapped-gift", 70, 62, 92))
tile("math", "#fff0c2", "#ffc56b", sign("1", 34, 66, 56, "#cf3a2c"), sign("2", 70, 58, 56, "#2a7f3b"),
     sign("3", 106, 66, 56, "#1c6bb5"),
     *(put("red-apple", x, 92, 30) for x in (34, 70, 106)))
tile("science", "#c9f4f0", "#74cfc8", put("microscope", 52, 62, 84), put("test-tube", 104, 74, 56))

# ---- The store ----

BOARD = "#c98a4b"
FLAGS = ("#e8503f", "#ffb52e", "#4caf50", "#2f8fe0", "#a98be6")


def shelf(y):
    return (box(70, y + 14, 884, 16, 8, "#7d4f20", 'opacity=".18"') + box(60, y, 904, 20, 8, mix(BOARD, "#3a1800", 0.3))
            + box(60, y, 904, 13, 6, BOARD))


def bunting(left, right, y, sag, count):
    """Draws flags on a sagging string."""
    def height(part):
        return y + 4 * sag * part * (1 - part)
    step = (right - left) / count
    flags = ""
    for i in range(count):
        x, low, high = left + i * step, height(i / count), height((i + 1) / count)
        flags += (f'<path d="M{x + 4:g} {low:g}L{x + step - 4:g} {high:g}L{x + step / 2:g} {(low + high) / 2 + 44:g}Z" '
                  f'fill="{FLAGS[i % 5]}"/>')
    return flags + (f'<path d="M{left} {y}Q{(left + right) / 2} {y + 2 * sag} {right} {y}" fill="none" '
                    f'stroke="#8a5a2b" stroke-width="4" stroke-linecap="round"/>')


picture(HERE + "store_bg.jpg", 1024, 684, wall("#fff1d2", "#fbdca6"),
        *(box(x, 0, 64, 684, 0, "#ffffff", 'opacity=".28"') for x in range(0, 1024, 128)),
        *(put("ph:star-fill", 96 + 128 * i, 130 + 110 * j + 55 * (i % 2), 22, "#f3c56f", turn=15 * (i + j), alpha=0.45) for i in range(8) for j in range(5)),
        glow(512, 250, 520), bunting(96, 928, 20, 42, 16), shelf(366), shelf(586),
        box(0, 644, 1024, 40, 0, "#d9a667"), box(0, 644, 1024, 5, 0, "#b98344"),
        put("potted-plant", 34, 618, 74), put("teddy-bear", 990, 628, 66))


def on_shelves(name, *who):
    """Draws animals for shelves without books. They sit on the boards, at y 366 and 586."""
    picture(f"{HERE}{name}.png", 800, 420, '<g transform="translate(-112 -170)">', *who, "</g>")


on_shelves("empty_shelf", reader("fox", 330, 368, 140, BLUE), reader("rabbit-face", 690, 368, 140, RED),
           stand("books", 512, 368, 90), friend("cat-face", 300, 588, 150, "sleep"),
           reader("panda", 560, 588, 140, YELLOW), stand("teacup-without-handle", 700, 588, 56))
on_shelves("lower_shelf", friend("cat-face", 280, 588, 150, "sleep"), reader("panda", 512, 588, 140, YELLOW),
           stand("teacup-without-handle", 640, 588, 56), stand("books", 756, 588, 96), stand("potted-plant", 856, 588, 90))
# This fox is on a shelf that isn't full, on the right of the last book. It takes the place of a book, so the
# picture is as large as a book.
picture(HERE + "shelf_reader.png", 176, 192, reader("fox", 88, 189, 138, BLUE))
on_shelves("empty_creations", friend("fox", 212, 368, 160, "point", BLUE), friend("rabbit-face", 812, 368, 160, "point", RED, flip=True),
           content_area(512, 290, 420, 130), text("Your books will stand here when they are in the store.", 512, 290, 380, 110, 32),
           stand("crayon", 250, 588, 80), friend("panda", 380, 588, 150, "sit", YELLOW), stand("artist-palette", 512, 588, 90),
           friend("koala", 640, 588, 150, "hold", GREEN), stand("memo", 770, 588, 84))
# The books on the shelves have four colours, which depend on their titles. The app adds the covers.
for name, colour in (("", "#d9483a"), ("_blue", BLUE), ("_green", GREEN), ("_orange", "#e08a1a")):
    picture(f"{HERE}book_cloud{name}.png", 176, 192,
            box(4, 5, 170, 187, 14, "#3a2610", 'opacity=".25"'), box(0, 0, 172, 189, 13, mix(colour, "#3a1800", 0.25)),
            box(0, 0, 14, 189, 7, mix(colour, "#3a1800", 0.45)),
            box(8, 172, 160, 13, 5, PAPER), f'<path d="M10 176H166M10 180H166" stroke="{EDGE}" stroke-width="1.5"/>',
            box(12, 4, 156, 166, 8, colour))
for path, colour, icon in ((HERE + "animated_badge.png", INFO, "ph:play-fill"),
                           (HERE + "featured_badge.png", CHILD, "ph:star-fill"),
                           ("Reader/Icons/check.png", GO, "ph:check-bold")):
    badge(path, 48, colour, icon)
picture("Reader/Icons/default_icon.png", 150, 150, wall("#8fe3c0", "#35a67e", 150, 150), put("open-book", 75, 66, 92),
        put("star", 112, 28, 22))

# The app adds, at these positions on the screen:
# - the fields for the author and the title, 350 wide: centres (552, 290) and (552, 370)
# - the button "OK": centre (692, 462)
panel(HERE + "search_page.png", 560, 380, "Find a book", put("bust-in-silhouette", 332, 290, 58),
      put("closed-book", 332, 370, 54), colour=INFO)

# This is the panel about a book. The app shows it at 1.1 times its size, and the drawing is scaled down as
# much. So all positions in the drawing are those on the screen. The app adds:
# - the cover of the book: on the white square
# - the title, the author and the category: between x 284 and 714, and between y 88 and 240
# - the stars and the number of downloads: between x 726 and 900, and between y 125 and 185
# - the state of the download, and the buttons for it: between x 111 and 600, and between y 260 and 352
# - the description: on the white area at the bottom
# - one of six animals: in the window with the beach, in the air, in the water or on the sand
picture(HERE + "details_page.png", 800, 560, paper(800, 560),
        f'<clipPath id="page">{box(6, 6, 788, 548, 28, "#fff")}</clipPath><g clip-path="url(#page)">',
        '<g transform="scale(.90909) translate(-72 -34)">',
        sky(1024, 420, "#cfeefb", "#e9f8fd", "#fff8e8"), cloud(690, 110, 90, 0.9), cloud(560, 300, 70, 0.8), woods(1024, 352, "#cfeadb", 3),
        hill([(60, 380), (260, 366), (520, 376), (780, 340), (1000, 366)], "#b4dfa6", 420), box(72, 404, 880, 260, 0, "#b4dfa6"),
        reader("fox", 668, 372, 92, BLUE), reader("rabbit-face", 764, 366, 88, YELLOW), reader("bear", 862, 370, 96, GREEN),
        content_area(190, 172, 168, 168), content_area(364, 500, 536, 244),
        f'<clipPath id="window">{box(646, 380, 280, 240, 24, "#fff")}</clipPath><g clip-path="url(#window)">',
        sky(1024, 700, "#a6def6", "#d3effa", "#fff2cc"), cloud(720, 440, 90), cloud(890, 420, 70, 0.8),
        '<path d="M640 500Q680 490 720 500T800 500T880 500T960 500V640H640Z" fill="#5cc3e6"/>'
        '<path d="M640 524Q680 514 720 524T800 524T880 524T960 524V640H640Z" fill="#3fb0da"/>',
        hill([(640, 596), (720, 582), (800, 590), (940, 574)], "#f5d48a"), put("spiral-shell", 684, 602, 24),
        put("coral", 900, 588, 36),
        f'</g>{box(646, 380, 280, 240, 24, "none", f"""stroke="{EDGE}" stroke-width="5" """)}</g></g>')
button(HERE + "download_button.png", 154, 60, GO, "Download", "ph:download-simple-bold", 24)
button(HERE + "open_button.png", 154, 60, GO, "Read", "ph:book-open-fill", 28)
button(HERE + "retry_button.png", 154, 60, GO, "Try again", "ph:arrow-clockwise-bold", 24)
picture(HERE + "delete_button.png", 116, 46, key(116, 46, mix(STOP, "#ffffff", 0.78), 18), put("ph:trash-fill", 25, 21, 24, STOP),
        text("Delete", 69, 21, 80, 30, 20, mix(STOP, "#3a1800", 0.2)))
button(HERE + "cancel_btn.png", 154, 60, PLAIN, "Cancel", size=26)

panel(HERE + "downloading_info.png", 520, 340, "Your book is on its way",
      hill([(250, 470), (420, 440), (600, 476), (780, 450)], "#a9dc9a"), cloud(350, 330, 100), cloud(690, 350, 110),
      put("balloon", 520, 312, 96), put("closed-book", 530, 390, 70, turn=6),
      reader("fox", 380, 504, 110, BLUE), reader("rabbit-face", 644, 504, 104, YELLOW))

# ---- Before the first page of a book ----

HAND = "backhand-index-pointing-up"


def lesson(x, words, *scene):
    return box(x - 145, 126, 290, 362, 34, "#ffffff") + box(x - 129, 142, 258, 216, 22,
                                                            "#e2f4fb") + "".join(scene) + text(words, x, 422, 250, 100, 28)


def page(x, y, width, animal):
    """Draws a page of a book with a picture."""
    return (box(x - width / 2, y - width * 0.4, width, width * 0.8, 8, "#fffdf4", 'stroke="#c9a36a" stroke-width="3"')
            + put(animal, x, y, width * 0.62))


picture(HERE + "help_page.jpg", 1024, 684,
        sky(1024, 684, "#8fd3f4", "#d3effa", "#fff2cc"),
        hill([(0, 560), (260, 520), (560, 566), (820, 520), (1024, 550)], "#8ccf8c"),
        hill([(0, 640), (300, 606), (700, 640), (1024, 610)], "#5cb04d"),
        text("How to read a book", 512, 70, 800, 70, 54),
        lesson(192, "Touch a picture twice, and it grows.", page(192, 240, 210, "bear"), page(112, 190, 70, "bear"),
               put(HAND, 218, 300, 90)),
        lesson(512, "Swipe to the next page.", page(494, 236, 180, "fox"),
               put("ph:arrow-fat-lines-left-fill", 480, 322, 60, GREEN), put(HAND, 580, 296, 90)),
        lesson(832, "Touch the house when you want to stop.",
               f'<g transform="translate(772 174)">{key(120, 120, PLAIN, 59.5)}</g>',
               put("ph:house-fill", 832, 231, 68, INK), put(HAND, 868, 300, 90)),
        f'<g transform="translate(372 532)">{key(280, 84, GO, 30)}</g>', text("Let’s go!", 512, 572, 250, 60, 42, "#ffffff"),
        reader("bear", 130, 650, 130, GREEN), reader("rabbit-face", 900, 650, 120, YELLOW))
