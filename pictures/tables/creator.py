"""Draws the home screen of the creator, where children start, open and publish their books.

The app adds lists, texts and buttons to many of these pictures. The comments above the pictures say what it
adds, and where on the screen."""
from kit import *

HERE = "creator/"

# This sky is the background of the creator's screens.
picture(HERE + "bg.jpg", 1024, 684,
        sky(1024, 684, "#a9ddf6", "#d8f1fb", "#fff6dc"),
        *(cloud(x, y, size, 0.5) for x, y, size in (
            (150, 290, 170), (880, 280, 190), (330, 470, 150), (760, 520, 170))))
button(HERE + "load_img.png", 260, 72, PLAIN, "Loading…", "hourglass-not-done", 32)

# ---- The main page ----

button(HERE + "new_button.png", 180, 104, CHILD, "New", "ph:plus-bold", 30)
button(HERE + "open_button.png", 180, 104, GO, "Open", "ph:book-open-fill", 30)
button(HERE + "export_to_gallary.png", 180, 104, GO, "Show", "ph:monitor-play-fill", 30)
button(HERE + "publish_button.png", 180, 104, INFO, "Publish", "ph:paper-plane-tilt-fill", 30)
button(HERE + "competition_button.png", 180, 104, CHILD, "Contest", "ph:trophy-fill", 30)
badge("assets/back.png", 60, PLAIN, "ph:arrow-left-bold")
badge(HERE + "help_create.png", 60, INFO, "ph:question-bold")


def parade(number, *animals):
    """Draws a row of animals. They carry what children need for making a book. Each animal has seven values:
    its drawing, its x, its size, the drawing of its load, the load's size, the load's distance from x, and
    the load's height above the ground."""
    ground = 156
    picture(f"{HERE}pack{number}.png", 1024, 170, *(
        shadow(x, ground - 3, size * 0.7) + put(load, x + beside, ground - high, small)
        + put(name, x, ground - size * 0.47, size, flip=True) for name, x, size, load, small, beside, high in animals))


parade(1, ("elephant", 90, 124, "books", 46, -12, 130), ("turtle", 270, 84, "crayon", 44, -14, 84),
       ("camel", 440, 116, "artist-palette", 40, -4, 112),
       ("duck", 610, 62, "pencil", 30, -12, 46), ("pig", 760, 80, "scissors", 34, -6, 82), ("goat", 920, 92, "memo", 38, -16, 74))
parade(2, ("rhinoceros", 90, 108, "books", 46, -8, 108), ("rabbit", 250, 72, "pencil", 30, -26, 40),
       ("zebra", 410, 108, "framed-picture", 42, -20, 88),
       ("hedgehog", 570, 64, "red-apple", 22, -8, 58), ("ewe", 730, 88, "yarn", 36, -6, 92),
       ("llama", 900, 116, "closed-book", 38, -20, 80))
parade(3, ("hippopotamus", 90, 108, "open-book", 48, -8, 98), ("cat", 260, 80, "paintbrush", 34, -32, 70),
       ("sauropod", 440, 128, "crayon", 40, -30, 78), ("rooster", 610, 70, "feather", 26, -28, 54),
       ("tiger", 760, 96, "artist-palette", 38, -8, 86),
       ("penguin", 920, 82, "magic-wand", 34, -22, 40))
picture(HERE + "cloud.png", 1024, 80, *(cloud(x, 130, size) for x, size in (
    (10, 190), (150, 170), (290, 200), (430, 170), (570, 190), (720, 170), (860, 200), (1000, 180))))

# On the main page, this painted arc is behind the six buttons.
picture(HERE + "button_bg1_ref.png", 900, 480,
        '<path d="M96 94C130 250 190 392 338 392H562C710 392 770 250 804 94" fill="none" stroke="#fff" stroke-width="66" stroke-linecap="round"/>',
        *(f'<path d="M96 94C130 250 190 392 338 392H562C710 392 770 250 804 94" fill="none" stroke="{colour}" stroke-width="{width}" stroke-linecap="round"/>'
          for colour, width in (("#f4705e", 54), ("#ffb648", 36), ("#ffe07a", 18))),
        # The app makes the buttons translucent while they are disabled. White paper behind them then hides
        # the arc.
        *(box(x - width / 2, y - height / 2, width, height, radius, "#ffffff") for x, y, width, height, radius in (
            (96, 94, 174, 98, 28), (198, 237, 174, 98, 28), (338, 391, 74, 72, 28), (562, 392, 174, 98, 28),
            (702, 237, 174, 98, 28), (804, 94, 174, 98, 28))))


# The parrot is on the main page. The app shows this picture at 0.7 times its size.
picture(HERE + "main_page_bird.png", 440, 400,
        f'<g transform="translate(146 0)">{balloon(290, 164, (40, 162))}</g>',
        text("What will you make today?", 291, 65, 250, 100, 38),
        shadow(150, 388, 180), put("parrot", 150, 262, 260, flip=True), put("paintbrush", 262, 282, 110, flip=True, turn=70))


# ---- Lists of books ----

def page(path, width, height, title, *scene, columns=(), top=0):
    """Draws a panel for a list. A column is (left end of its heading, heading). `top` is the headings' y."""
    panel(path, width, height, title, *scene, *(text(words, x, top, 130, 44, 20, align="start") for x, words in columns))


# The app adds the rows of this list between y 176 and 596.
page(HERE + "openpage_dir.png", 940, 610, "Open Existing Book",
     f'<path d="M72 172H952" stroke="{EDGE}" stroke-width="4" stroke-linecap="round"/>',
     top=146, columns=((222, "Title"), (484, "In the store"), (630, "Editor"), (735, "Readers"), (835, "Downloads")))
# In the creator's lists and messages, each of the child's books looks like one of these closed books. In the
# middle, the app shows the book's first frame that isn't empty, 104 units wide and high.
for number, colour in enumerate((RED, BLUE, GREEN, "#e08a1a"), 1):
    picture(f"{HERE}covers/{number}.png", 128, 126, box(6, 10, 122, 116, 9, "#3a2610", 'opacity=".25"'),
            box(3, 8, 122, 115, 8, mix(colour, "#1d1030", 0.25)), box(8, 9, 114, 111, 3, "#fffdf4"),
            box(0, 5, 119.5, 114.5, 7, colour), box(4, 11, 3, 102, 1.5, "#ffffff", 'opacity=".4"'))
# If all frames of the book are empty, the app shows this picture instead.
picture(HERE + "covers/empty.png", 104, 104, box(0, 0, 104, 104, 0, "#ffffff"), put("pencil", 52, 52, 64))
# The app adds the rows of this list between y 92 and 602.
page(HERE + "template_page.png", 1000, 664, "Make it your own",
     hill([(12, 622), (300, 604), (700, 626), (1012, 600)], "#a9dc9a"), reader("fox", 70, 668, 74, BLUE), reader("rabbit-face", 954, 668, 74, YELLOW),
     f'<g transform="translate(270 612)">{key(46, 46, INFO, 15)}</g>', put("ph:copy-fill", 293, 633, 30, "#ffffff"),
     text("makes a copy that is all yours.", 334, 634, 500, 40, 26, align="start"))

# ---- The title page of a book ----


def title_page(path, *more):
    """Draws the first page of a book."""
    picture(path, 600, 600, sheet_of_paper(), *more)


def sheet_of_paper():
    return box(0, 0, 600, 600, 4, "#ffffff") + box(5, 5, 590, 590, 2, PAPER)


def made_by_you(x, y):
    """Draws two animals that make a book."""
    return (hill([(5, y - 66), (160, y - 92), (360, y - 60), (595, y - 88)], "#a9dc9a", 595)
            + reader("fox", x - 70, y - 8, 130, BLUE) + reader("rabbit-face", x + 74, y - 6, 124, YELLOW)
            + put("pencil", x, y - 104, 50) + put("sparkles", x + 4, y - 158, 40))


ROW = f'stroke="{EDGE}" stroke-width="3"'
# The book's title is in the upper box, and the author's name in the box below. The app writes them there in
# the preview. For a copy of a course's template, the child enters them there.
title_page(HERE + "title_page_preview.png",
           box(14, 12, 572, 118, 22, CHILD), box(21, 19, 558, 104, 16, "#ffedb8"), put("glowing-star", 62, 71, 54),
           box(197, 136, 306, 62, 13, "#ffffff", ROW), put("ph:pencil-simple-fill", 166, 167, 40, "#b3541e"), made_by_you(300, 588))
# On this page, a child enters the title, the author and the kind of a new book. The app adds an info button
# on the right of the third box, the button "OK" above the parrot, and the button "Cancel" below the parrot.
picture(HERE + "title_page_new.png", 1024, 600, '<g transform="translate(212 0)">', sheet_of_paper(),
           *(box(x - 212 - width / 2, y - 84 - height / 2, width, height, 14, "#ffffff", ROW) for x, y, width, height in (
               (562, 153, 320, 76), (562, 251, 320, 66), (562, 345, 320, 62))),
           *(text(words, 176, y - 84, 160, 60, 25, align="end")
             for y, words in ((153, "Title"), (251, "Made by"), (345, "Kind of book"))),
           made_by_you(300, 588), "</g>",
           cloud(912, 318, 130), put("parrot", 912, 254, 104, flip=True))
# The app shows this thick book behind the title page. So the title page looks like the book's uppermost page.
picture(HERE + "depth.png", 648, 634,
        box(0, 0, 648, 634, 10, "#8f2f28"), box(5, 5, 643, 629, 6, "#c9473b"),
        *(box(48 - i * 5, 34 - i * 4, 600 + i * 5, 600 + i * 4, 4, "#fffdf4" if i % 2 else "#e3d3ae") for i in (5, 4, 3, 2, 1, 0)))


def kind_of_book(x, name, words, *frames):
    """Draws a sample page for a type of book, and writes its name and a description below."""
    return (box(x - 92, 170, 184, 184, 10, "#ffffff", ROW) + "".join(
        f'<svg x="{x - 92 + a}" y="{170 + b}" width="{w}" height="{h}" viewBox="0 0 {w} {h}">{sky(w, h)}'
        + hill([(0, h * 0.72), (w / 2, h * 0.62), (w, h * 0.75)], "#7cc46a", h) + put(who, w / 2, h * 0.62, h * 0.56) + "</svg>"
        + box(x - 92 + a, 170 + b, w, h, 4, "none", f'stroke="{INK}" stroke-width="3"') for a, b, w, h, who in frames)
        + text(name, x, 388, 250, 40, 27) + text(words, x, 458, 230, 90, 20))


panel(HERE + "types_of_books_page.png", 900, 540, "Which kind of book?",
      kind_of_book(230, "Multi Panel Book", "A comic: up to four pictures on every page.",
                   (8, 8, 80, 80, "fox"), (96, 8, 80, 80, "rabbit"), (8, 96, 168, 80, "elephant")),
      kind_of_book(512, "Single Panel Book", "A picture book: one picture on every page.", (22, 22, 140, 140, "unicorn")),
      kind_of_book(794, "Greeting", "A large page, for a card or a long story.", (5, 5, 174, 174, "birthday-cake")),
      text("Touch to go back", 512, 574, 400, 34, 22, BLUE))

# ---- Publishing and printing ----

# The app adds the buttons "Cancel" and "Next", with their centres at y 560.
panel(HERE + "publish_page.png", 760, 560, "Before you publish",
      put("ph:seal-check-fill", 240, 210, 64, GREEN), put("ph:shield-check-fill", 240, 290, 64, BLUE),
      put("ph:heart-fill", 240, 370, 64, RED),
      *(text(words, 300, y, 540, 64, 23, align="start") for y, words in (
          (210, "Your own story, your own words."), (290, "No names, no addresses, and no photos."),
          (370, "Nothing that hurts or frightens anybody."))),
      box(162, 412, 700, 56, 18, "#ffffff", f'stroke="{BLUE}" stroke-width="3"'),
      text("Read all the rules (for grown-ups)", 512, 440, 660, 50, 25, BLUE))
button(HERE + "next_button.png", 114, 46, GO, "Next")
# The app adds the buttons "Cancel" and "Next" below the fields of this form, with their centres at y 505.
FORM = ((145, "Title", 76), (235, "What it is about", 76), (325, "Language", 76), (415, "Category", 60))
panel(HERE + "title_page.png", 760, 664, "Tell us about your book",
      *(box(640 - 220, y - height / 2, 440, height, 14, "#ffffff", ROW) for y, _, height in FORM),
      hill([(132, 610), (340, 584), (640, 614), (892, 588)], "#a9dc9a"), reader("fox", 214, 668, 104, BLUE),
      reader("rabbit-face", 806, 668, 98, YELLOW), put("pencil", 282, 640, 40),
      fields=[(640, y, 440, height, label) for y, label, height in FORM])
# The app shows this panel 56 units higher than other panels. So the drawing adds 56 to each y on the screen.
# The app adds, at these positions on the screen:
# - the title and the other details: on the right of their labels
# - the book's cover: centre (262, 390)
# - the buttons "Cancel" and "Send": centres (412, 515) and (612, 515)
panel(HERE + "publish_page_fill.png", 760, 556, "Is everything right?",
      *(text(words, 364, y + 56, 200, 40, 23, "#8a5a22", "end") for y, words in (
          (120, "Title"), (170, "Made by"), (206, "Language"), (242, "Category"), (284, "What it is about"))),
      content_area(612, 370 + 56, 470, 208))
# When a child's book is sent or published, the app shows a message with the book's cover. These two pictures
# decorate the message: hooray.png is at its upper edge, and cover_stars.png is behind the cover.
picture(HERE + "hooray.png", 460, 120,
        *(f'<path fill="#d99a00" d="M{x} 40h{way * 90}v70h{-way * 90}l{way * 26} -35z"/>' for x, way in ((4, 1), (456, -1))),
        box(50, 12, 360, 84, 18, "#ffffff"), box(55, 17, 350, 74, 14, CHILD),
        *(plump_star(x, 54, 44, "#ffffff", "#e08c00") for x in (96, 364)), text("Hooray!", 230, 54, 210, 70, 46))
picture(HERE + "cover_stars.png", 280, 320, glow(140, 160, 138),
        *(plump_star(x, y, size, "#ffc21f", "#e08c00") for x, y, size in (
            (140, 40, 62), (70, 54, 44), (210, 54, 44), (70, 274, 40), (140, 286, 52), (210, 274, 40))))
for who, title, words, ask in (
        ("", "Your book on paper", "We’ll print your book and send it to your school. Your teacher will tell you what it costs.", "Shall we print it?"),
        ("_teacher", "Your class on paper", "We’ll print the books that you have chosen and send them to your school. Before that we’ll tell you what they cost.",
         "Shall we print them?")):
    panel(f"assets/print_pricing{who}_page.png", 700, 520, title,
          put("ph:printer-fill", 320, 250, 110, BLUE), put("ph:arrow-right-bold", 430, 250, 60, "#b3541e"),
          put("closed-book", 560, 250, 130), put("school", 700, 250, 110),
          text(words, 512, 380, 560, 80, 25), text(ask, 512, 450, 560, 40, 28))
button("assets/print.png", 180, 104, INFO, "Print", "ph:printer-fill", 30)

# ---- Yes and no ----

# yes_final.png and no_final.png are for answers that delete or discard something.
for here in (HERE, "assets/"):
    button(here + "yes.png", 124, 54, GO, "Yes", "ph:check-bold", 26)
    button(here + "yes_final.png", 124, 54, STOP, "Yes", "ph:trash-fill", 26)
    button(here + "no.png", 124, 54, PLAIN, "No", "ph:x-bold", 26)
button(HERE + "no_final.png", 124, 54, STOP, "No", "ph:trash-fill", 26)

# ---- The account corner ----

badge(HERE + "assets/registration/user_icon.png", 44, CHILD, "ph:user-fill")
button(HERE + "assets/registration/signup_button_main.png", 130, 52, INFO, "Sign up")
button(HERE + "feedback.png", 180, 56, INFO, "Write to us", "ph:chat-circle-dots-fill")
