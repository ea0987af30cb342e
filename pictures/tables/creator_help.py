"""Draws the help for children who make books, and the panels for picture packs, the editors' ratings, the
contest and films."""
from kit import *

HERE = "creator/"


# The parrot gives these hints. Most of them point at a button or a picture that the child can touch.
for name, width, height, tail, words in (
        ("edit_frame", 290, 150, (245, 2), "Tap a picture twice to work on it."),
        ("preview", 290, 150, (245, 2), "Tap a picture twice to see it large."),
        ("select_pagelayout", 420, 130, (210, 2), "How many pictures should this page have?"),
        ("new_book", 310, 140, (155, 2), "Touch here to make a new book!"),
        ("existing_book", 340, 130, (170, 2), "Your books are waiting here."),
        ("hi", 360, 130, (60, 128), "Hi! I’ll show you how it works."),
        ("snapshot", 340, 130, (300, 2), "Touch here to take a photo of this page."),
        ("start_animation", 340, 130, (300, 2), "Touch here, then move it!"),
        ("stop_animation", 340, 130, (300, 2), "Is it there? Then touch here.")):
    bubble(f"{HERE}bird_help/{name}.png", width, height, words, "parrot", tail)
# This hint explains the button for pictures. The button for texts is between that button and the bubble. So
# the bubble's tail is slanted, and doesn't cover the button for texts.
bubble(HERE + "bird_help/add_asset.png", 370, 150, "Touch here, and choose something for your picture!", "parrot", (131, -59),
       root=162)
# The app shows this picture in front of the toolbar. The upper part of the picture is empty (`above`), so the
# bubble is below the toolbar.
bubble(HERE + "bird_help/asset_property.png", 440, 120, "Up here you can change its size, turn it and more.", "parrot", (220, 2),
       above=220)

# This finger shows children how to tap on a picture. The app shrinks it for each tap.
picture(HERE + "zoom_help.png", 240, 240, *(f'<circle cx="104" cy="76" r="{r}" fill="none" stroke="{CHILD}" stroke-width="9"/>'
                                            for r in (34, 62)),
        '<g stroke="#fff" stroke-width="3">', put("backhand-index-pointing-up", 124, 150, 170, turn=-14), "</g>")


def legend(x, y, colour, icon, name, words):
    """Explains a control of the main page."""
    return (f'<g transform="translate({x} {y - 35})">{key(70, 70, colour, 24)}{put(icon, 35, 32, 44, ink_on(colour))}</g>'
            + text(name, x + 86, y - 16, 300, 34, 26, align="start") + text(words, x + 86, y + 16, 332, 26, 19, align="start"))


CONTROLS = ((CHILD, "ph:plus-bold", "New", "Begin a new book."),
            (GO, "ph:book-open-fill", "Open", "Go on with one of your books."),
            (STOP, "ph:trash-fill", "Delete", "Throw away the book that is open."),
            (CHILD, "ph:trophy-fill", "Contest", "Join in, and win!"),
            (GO, "ph:monitor-play-fill", "Show", "Read it, and take photos."),
            (INFO, "ph:paper-plane-tilt-fill", "Publish", "Share your book with others."))
panel(HERE + "helppage.png", 880, 540, "What can I do here?",
      *(legend(120 + 424 * (i // 3), 230 + 116 * (i % 3), *row) for i, row in enumerate(CONTROLS)),
      text("Touch to go back", 512, 574, 400, 34, 22, BLUE))
panel(HERE + "tras_help.png", 700, 484, "Where is my book?",
      put("ph:clock-fill", 240, 230, 60, "#b3541e"), put("ph:check-circle-fill", 240, 330, 60, GREEN),
      put("ph:pencil-simple-fill", 240, 430, 60, BLUE),
      *(text(words, 292, y, 500, 60, 24, align="start") for y, words in (
          (230, "Pending: our editors are reading it."), (330, "Published: everybody can read it."),
          (430, "Needs Modification: touch it to see what you can make better."))))

# The app shows this parrot beside a message.
picture(HERE + "messenger.png", 100, 110, shadow(50, 104, 70), put("parrot", 50, 56, 98, flip=True), put("love-letter", 20, 84, 40, turn=-10))

# ---- Questions ----

picture(HERE + "assets/text2.png", 420, 44, text("What do you want to delete?", 210, 22, 420, 44, 29))
picture(HERE + "assets/text3.png", 420, 44, text("Are you sure? It will be gone.", 210, 22, 420, 44, 29))
picture(HERE + "assets/book1.png", 70, 70, put("closed-book", 35, 35, 68))
button(HERE + "audio.png", 216, 60, STOP, "The voices", "ph:microphone-fill", 24)
button(HERE + "book.png", 216, 60, STOP, "The book", "ph:book-fill", 24)


def pack_page(path, words):
    """Draws the panel on which a child can download a pack of pictures. The app writes the pack's name on the
    coloured band. If the pack has a picture of its own, this picture covers the gift."""
    panel(path, 620, 576, "", content_area(512, 230, 448, 196),
          *(put(name, x, y, size) for name, x, y, size in (
              ("wrapped-gift", 512, 232, 150), ("sparkles", 610, 180, 60), ("sparkles", 414, 270, 46))),
          text(words, 512, 400, 540, 80, 26))


pack_page(HERE + "asset_pack_page.png", "Do you want these pictures for your books?")
pack_page(HERE + "asset_pack_buy.png", "Ask a grown-up. Do you want these pictures for your books?")
# This sign looks like a sticker, so that children don't take it for a button.
picture(HERE + "assets/free.png", 108, 84, f'<g transform="rotate(-9 54 42)"><path d="M4 42L24 17H98Q104 17 104 23V61Q104 67 98 67H24Z" '
        f'fill="{CHILD}" stroke="#ffffff" stroke-width="4" stroke-linejoin="round"/><circle cx="25" cy="42" r="5.5" fill="#ffffff"/>'
        f'{write(["Free"], 66, 42, 28, INK)}</g>')

# ---- The editors' feedback ----

panel(HERE + "editors_rating_page.png", 720, 600, "What our editors say", put("ph:book-open-fill", 262, 160, 40, BLUE),
      put("ph:user-fill", 262, 226, 36, "#b3541e"),
      f'<path fill="{INFO}" d="M150 526H874V660H150Z"/>', f'<path d="M200 272H824" stroke="{EDGE}" stroke-width="4"/>')
hint_width = 420
picture(HERE + "editors_rating_help.png", hint_width, 100, box(2, 2, hint_width - 4, 96, 26, "#ffffff",
                                                               f'stroke="{CHILD}" stroke-width="5"'),
        put("ph:hand-tap-fill", 50, 50, 60, BLUE), text("Touch the stars to read more.", 245, 50, 310, 84, 25))
for stars in range(6):
    picture(f"{HERE}stars/{stars}.png", 240, 48, *(
        plump_star(24 + 48 * i, 25, 44, *(("#ffc21f", "#e89a00") if i < stars else ("#ffffff", "#c9b387"))) for i in range(5)))

# ---- The contest ----

panel(HERE + "no_competition.png", 620, 440, "No contest today",
      hill([(200, 480), (360, 452), (560, 490), (830, 450)], "#a9dc9a"), stand("trophy", 512, 500, 150),
      stand("snail", 330, 530, 80), stand("turtle", 690, 534, 90, flip=True),
      put("zzz", 590, 330, 60), text("Come back soon: the next one is on its way.", 512, 240, 560, 60, 25))

# ---- Films about making books ----

picture(HERE + "video_background.png", 1024, 684, sky(1024, 684, "#2b3a78", "#4a5aa8", "#8d7cc4"),
        *(put("star", x, y, size) for x, y, size in ((90, 90, 26), (170, 560, 20), (930, 300, 22), (860, 610, 28), (60, 340, 18),
                                                     (700, 60, 16))),
        write(["Watch and learn"], 530, 38, 40, "#ffffff"), put("clapper-board", 330, 36, 52))


def film(path, title, *scene):
    """Draws a tile that opens a film. Only the tile more_videos.png opens a panel instead."""
    clip = f'<clipPath id="screen">{box(10, 10, 180, 168, 16, "#fff")}</clipPath><g clip-path="url(#screen)">'
    picture(HERE + path, 200, 250, paper(200, 250, PAPER, 24), clip, sky(200, 180), *scene, "</g>",
            '<circle cx="100" cy="150" r="26" fill="#fff" opacity=".92"/>', put("ph:play-fill", 102, 150, 30, GREEN),
            text(title, 100, 210, 172, 54, 21))


film("types_of _books.png", "Kinds of books", put("books", 100, 84, 110))
film("page_and_frame.png", "Pages and pictures", put("framed-picture", 100, 84, 110))
film("flip_video.png", "Turn and mirror", put("fox", 58, 84, 70), put("fox", 142, 84, 70, flip=True))
film("text_video.png", "What they say", put("speech-balloon", 100, 84, 120))
film("effects.png", "Make it move", put("rabbit", 64, 92, 74), put("dashing-away", 142, 84, 70, flip=True))
film("more_videos.png", "More films", put("film-frames", 100, 84, 110))
panel(HERE + "more_videos_page.png", 620, 380, "More films", put("film-projector", 512, 300, 130),
      text("New films are on their way. Until then: try it out. You can’t break anything!", 512, 430, 520, 90, 25))
