"""Draws the editor in which children make the pages of their books, with its toolbars, shelves and
palette."""
from kit import *
from kit.friends import friend
from kit.places import place

HERE = "creator/"

# Each group of tools has its own colour. As on all other screens, red means delete, and green means continue.
SIZE, TURN, FADE, ORDER = "#ff9d42", "#6a3fa8", "#0d6e78", "#f7dfae"

# ---- The toolbars ----

# The app stretches these backgrounds to the size of each toolbar and shelf.
for name, width, height in (("asset_shelf", 800, 140), ("asset_shelf2", 1040, 196), ("asset_shelf3", 1040, 117)):
    picture(f"{HERE}{name}.png", width, height, box(2, 4, width - 4, height - 4, 26, "#3a2610", 'opacity=".22"'),
            box(1, 0, width - 2, height - 3, 26, "#ffffff"), box(6, 5, width - 12, height - 13, 21, PAPER))


def tool(name, colour, *icon):
    """Draws a toolbar button with a symbol or a small drawing."""
    icon = put(icon[0], 26, 24, 36, ink_on(colour)) if not icon[0].startswith("<") else "".join(icon)
    picture(f"{HERE}{name}.png", 52, 52, key(52, 52, colour, 17), icon)


def word(name, words, width=84):
    """Draws a label for the tools above and below it."""
    picture(f"{HERE}{name}.png", width, 30, text(words, width / 2, 15, width, 30, 23))


# The toolbars for pictures and texts have two rows of tools, with a row of labels between them. In the
# toolbar for pictures, the three columns with the tools for the size are 58 units apart. All other columns
# are at least 84 units apart.
tool("plus_button", SIZE, "ph:plus-bold")
tool("minus_button", SIZE, "ph:minus-bold")
picture(HERE + "scale_bar.png", 168, 34, *(put(icon, x, 17, 34, "#b3541e") for x, icon in (
    (26, "ph:arrows-out-cardinal-bold"), (84, "ph:arrows-vertical-bold"), (142, "ph:arrows-horizontal-bold"))))
word("text_scale", "Size")

tool("rotate_cl", TURN, "ph:arrow-clockwise-bold")
tool("rotate_anti_cl", TURN, "ph:arrow-counter-clockwise-bold")
word("rotate", "Turn")
tool("flip_x_button", TURN, "ph:flip-horizontal-fill")
tool("flip_y_button", TURN, "ph:flip-vertical-fill")
word("flip", "Flip")

tool("opacity_plus", FADE, put("ph:star-fill", 26, 24, 38, "#ffffff"))
tool("opacity_minus", FADE, put("ph:star-fill", 26, 24, 38, "#ffffff", alpha=0.35),
     put("ph:star", 26, 24, 38, "#ffffff", alpha=0.7))
word("opacity", "Fade")
word("color_txt", "Colour")
picture(HERE + "color.png", 60, 60, '<circle cx="30" cy="30" r="29" fill="#d8d8d8"/><circle cx="30" cy="30" r="25" fill="#fff"/>')

tool("to_front_button", ORDER, box(9, 8, 20, 20, 4, "none", f'stroke="{INK}" stroke-width="3" opacity=".55"'),
     box(19, 17, 23, 23, 5, INK),
     '<path d="M30.5 35V23M25 28L30.5 22.5L36 28" fill="none" stroke="#fff" stroke-width="3" stroke-linecap="round" stroke-linejoin="round"/>')
tool("replace", ORDER, "ph:swap-fill")
tool("lock", ORDER, "ph:push-pin-fill")
tool("unlock", ORDER, "ph:push-pin-slash-fill")
tool("delete_button", STOP, "ph:trash-fill")
tool("clear_button", STOP, "ph:broom-fill")
for name in ("copy_button", "asset_copy"):
    tool(name, INFO, "ph:copy-fill")
for name in ("paste_button", "asset_paste"):
    tool(name, INFO, "ph:clipboard-text-fill")
tool("insert_button", GO, "ph:file-plus-fill")
tool("frame_property", CHILD, "ph:frame-corners-bold")
tool("animate", CHILD, "ph:person-simple-run-fill")

# ---- Navigation ----

for name, colour, icon in (
        ("add_new", CHILD, "ph:plus-bold"), ("text", CHILD, "ph:text-t-bold"), ("home_button", PLAIN, "ph:house-fill"),
        ("zoom_out_button", PLAIN, "ph:magnifying-glass-minus-bold"), ("prev", GO, "ph:caret-left-bold"),
        ("next", GO, "ph:caret-right-bold"),
        ("frame_options", INFO, "ph:sliders-horizontal-bold"), ("page_options", INFO, "ph:sliders-horizontal-bold")):
    button(f"{HERE}{name}.png", 60 if colour == CHILD else 64, 64, colour, icon=icon)
button(HERE + "save_button.png", 100, 96, GO, "Save", "ph:floppy-disk-fill", 24)
button(HERE + "preview_button.png", 100, 96, GO, "Play", "ph:play-fill", 24)
button(HERE + "generateplot.png", 100, 96, CHILD, "Ideas", "ph:lightbulb-fill", 24)
button(HERE + "give_feedback.png", 100, 96, INFO, "Feedback", "ph:chat-circle-dots-fill", 24)

# ---- Shelves ----

for name, icon in (("left_btn", "ph:caret-left-bold"), ("right_btn", "ph:caret-right-bold")):
    picture(f"{HERE}{name}.png", 44, 92, key(44, 92, PLAIN, 20), put(icon, 22, 43, 38, INK))
badge(HERE + "back_button.png", 36, PLAIN, "ph:arrow-left-bold")
# Folders and pictures stand on this board. The app writes the names of the folders on the board's front.
picture(HERE + "shelf_board.png", 760, 46, box(4, 12, 752, 34, 9, "#3a2610", 'opacity=".2"'), box(0, 8, 760, 34, 9, "#efc88f"),
        box(0, 0, 760, 11, 5, "#c98f4e"))
# The app shows a picture of the content in the white window of this folder. The window is large, because
# children look for this picture.
picture(HERE + "folder.png", 100, 84,
        '<path d="M4 14Q4 4 14 4H36L46 13H86Q96 13 96 23V70Q96 80 86 80H14Q4 80 4 70Z" fill="#d98a12"/>'
        '<path d="M4 26Q4 18 12 18H88Q96 18 96 26V70Q96 80 86 80H14Q4 80 4 70Z" fill="#ffc93c"/>', box(8, 22, 84, 54, 7, "#fffdf4"))


def pack(name, *drawing, at="", fill="#fffdf4"):
    """Draws what the app shows in the window of a pack's folder. Folders without such a drawing show their
    first picture."""
    picture(f"{HERE}packs/{name}.png", 82, 52, f'<clipPath id="window">{box(0, 0, 82, 52, 6, "#fff")}</clipPath><g clip-path="url(#window)">',
            place(at, 82, 52) if at else box(0, 0, 82, 52, 0, fill), '<g transform="translate(-1.9 -1.4) scale(1.16)">', *drawing, "</g></g>")


for name, drawing, at in (
        ("Animals", "lion", "desert"), ("Fairytales", "castle", "evening"), ("Food", "watermelon", "kitchen"), ("Homes", "house-with-garden", "meadow"),
        ("Nature", "deciduous-tree", "garden"), ("People", "firefighter-medium-skin-tone", "town"), ("School", "backpack", "classroom"),
        ("Sea", "tropical-fish", "underwater"), ("Space", "rocket", "space"), ("Toys", "teddy-bear", "nursery"), ("Vehicles", "automobile", "town"),
        ("Weather", "sun-behind-rain-cloud", "sea")):
    pack(name, put(drawing, 37, 24, 42), at=at)
for name, drawing, fill in (("Abc", "speech-balloon", "#bfe3f7"), ("CoverPage", "closed-book", "#ffe3a3"), ("Faces", "star-struck", "#cfe9ff"),
                            ("Ideas", "light-bulb", "#4a3f8f"), ("Sketch", "crayon", "#ffffff"), ("User", "camera-with-flash", "#d8efd0")):
    pack(name, put(drawing, 37, 23, 42), fill=fill)
pack("Animation", friend("monkey-face", 37, 46, 44, "jump", RED), at="jungle")
pack("Friends", friend("fox", 22, 45, 44, "wave", BLUE), friend("rabbit-face", 54, 45, 44, "stand", RED), at="garden")
pack("Children", friend("girl-medium-dark-skin-tone", 22, 45, 44, "stand", YELLOW), friend("boy-light-skin-tone", 54, 45, 44, "wave", GREEN),
     at="playground")
pack("Places", at="beach")

# These symbols mark the folder of a pack that can be downloaded, and of a pack that is being downloaded. They
# cover only a corner of the folder, so that the picture of its content stays visible.
for name, colour, icon in (("download_show", INFO, "ph:download-simple-bold"), ("downloading", CHILD, "ph:hourglass-medium-fill")):
    picture(f"{HERE}{name}.png", 100, 84, '<g transform="translate(60 44)">', key(40, 40, colour, 19.5), put(icon, 20, 18.5, 22, ink_on(colour)), "</g>")

# ---- Effects ----

# The toolbar for effects has three columns of these buttons, 120 units apart, and two rows, 74 units apart.
for name, colour, words, icon in (
        ("start", GO, "Start", "ph:flag-fill"), ("stop", STOP, "Stop", "ph:flag-checkered-fill"),
        ("help", INFO, "Help", "ph:question-bold"),
        ("clear", STOP, "Clear", "ph:eraser-fill"), ("clear_all", STOP, "Clear all", "ph:broom-fill"),
        ("preview", GO, "Play", "ph:play-fill"), ("preview_all", GO, "Play all", "ph:fast-forward-fill")):
    button(f"{HERE}animation_{name}.png", 112, 62, colour, words, icon, 23)


# The app shows these icons in the list of effects, beside the names.
for name, icon in {
    "Blink": "eye-closed-bold", "Expand": "arrows-out-line-horizontal-bold", "FadeIn": "sun-fill", "FadeOut": "sun-dim-bold",
    "Float": "arrows-horizontal-bold", "Fly": "arrows-vertical-bold", "FlyIn": "sign-in-bold",
    "FlyOut": "sign-out-bold", "GrowShrink": "heartbeat-bold", "Move": "arrow-right-bold", "Pinwheel": "pinwheel-fill",
    "Rocking": "metronome-fill", "Shrink": "arrows-in-line-horizontal-bold", "SpinNMove": "spiral-bold",
    "ZoomIn": "arrows-out-bold", "ZoomOut": "arrows-in-bold",
}.items():
    picture(f"{HERE}effects/{name}.png", 28, 28, put("ph:" + icon, 14, 14, 28, BLUE))


def steps(name, title, *rows):
    """Draws a page of the help for effects. Each row is (picture, words)."""
    panel(f"{HERE}animation_{name}.png", 950, 620, title, *(
        put(f"ph:number-circle-{('one', 'two', 'three', 'four')[i]}-fill", 110, 184 + i * 122, 62, BLUE)
        + scene(224, 184 + i * 122)
        + text(words, 340, 184 + i * 122, 610, 100, 28, align="start") for i, (scene, words) in enumerate(rows)))


def symbol(colour, icon):
    return lambda x, y: f'<g transform="translate({x - 45} {y - 40})">{key(90, 80, colour, 26)}{put(icon, 45, 36, 52, ink_on(colour))}</g>'


steps("help1", "Make it move!",
      (lambda x, y: put("rabbit", x, y, 96), "Touch what you want to move, and choose an effect: Move, Fly, Float…"),
      (symbol(GO, "ph:flag-fill"), "Put it where it should start, and touch Start."),
      (lambda x, y: put("rabbit", x + 34, y, 76, flip=True) + put("dashing-away", x - 36, y + 4, 60, flip=True),
       "Put it where it should stop."),
      (symbol(STOP, "ph:flag-checkered-fill"), "Touch Stop. Done!"))
steps("help2", "Fast or slow?",
      (lambda x, y: put("stopwatch", x, y, 92), "Duration: how many seconds it moves."),
      (lambda x, y: put("hourglass-not-done", x, y, 88), "Delay: how many seconds it waits first."),
      (symbol(GO, "ph:play-fill"), "Play shows you how it looks."),
      (symbol(STOP, "ph:eraser-fill"), "Clear makes it stand still again."))

# ---- Pages and frames ----


def sheet_of_paper(path, width, height, openings):
    """Draws a dark page with white openings for the frames. An opening is (x, y, width, height). The dark
    area around the openings looks like the lines of the frames."""
    picture(HERE + path, width, height, f'<rect width="{width}" height="{height}" fill="{INK}"/>',
            *(box(*opening, 0, "#ffffff") for opening in openings))


SQUARES, WIDE = ((7.4, 291.3), (304.4, 291.3)), ((5.8, 588.5),)
for row, top in (("upper", 5.9), ("lower", 2.9)):
    for name, frames in (("single", WIDE), ("divided", SQUARES)):
        sheet_of_paper(f"templates/{row}_{name}_panel.png", 600, 300, [(x, top, width, 291.3) for x, width in frames])
# 1.jpg lies behind each page. It is slightly larger than the page, so that the page has a dark edge.
sheet_of_paper("1.jpg", 604, 604, [])
sheet_of_paper("2.jpg", 1024, 1024, [(10, 10, 1004, 1004)])
sheet_of_paper("single_panel.png", 512, 512, [(5, 5, 502, 502)])
# A large page doesn't fit on the screen. The app shows one of these backgrounds, depending on whether the
# top, the middle or the bottom of the page is visible.
for name, top in (("up", 10), ("middle", -20), ("down", -502)):
    sheet_of_paper(name + ".jpg", 1024, 512, [(10, top, 1004, 1004)])
picture(HERE + "scroll.png", 44, 76, key(44, 76, INFO, 21), put("ph:arrows-vertical-bold", 22, 35, 34, "#ffffff"))
picture(HERE + "empty_frame.png", 110, 110, box(4, 4, 102, 102, 30, "#eef7fc", 'stroke="#b5d5e8" stroke-width="4" stroke-dasharray="13 9"'),
        put("ph:plus-bold", 55, 55, 56, "#8fbdd8"))
picture(HERE + "block_page.png", 498, 512, box(0, 0, 498, 512, 0, "#6fa6c6", 'opacity=".6"'))
# The editor has a row with a button for each page. The app writes the number of the page on the button: in
# dark letters if the page is open, otherwise in white letters.
for name, rim, fill in (("page2", "#ffffff", BLUE), ("page2_open", INK, CHILD)):
    picture(f"{HERE}{name}.png", 104, 52, box(1, 3, 102, 48, 14, "#3a2610", 'opacity=".22"'), box(1, 1, 102, 47, 14, rim),
            box(4.5, 4.5, 95, 40, 10.5, fill))

for number, rows in enumerate(((2, 2), (1, 2), (2, 1), (1, 1)), 1):
    picture(f"{HERE}templates/icon{number}.png", 104, 104, key(104, 104, CHILD, 20), box(13, 11, 78, 76, 5, "#ffffff"), *(
        box(17 + i * 37, 15 + row * 35, 70 / count - (count - 1) * 1.5, 33, 3, mix(BLUE, "#ffffff", 0.55),
            f'stroke="{INK}" stroke-width="2"')
        for row, count in enumerate(rows) for i in range(count)))

# The app shows this puff of smoke where a child has deleted a picture.
picture(HERE + "puff.png", 160, 160, *(f'<circle cx="{x}" cy="{y}" r="{r}" fill="{fill}"/>'
                                       for fill, grow in (("#c9dbe6", 4), ("#ffffff", 0))
                                       for x, y, r in ((80, 80, 40 + grow), (42, 70, 26 + grow), (60, 40, 26 + grow),
                                                       (102, 40, 28 + grow),
                                                       (122, 76, 26 + grow), (104, 116, 27 + grow), (58, 118, 27 + grow))))

# ---- The palette ----

# The app puts 14 spots of paint on this palette. A larger spot has the colour that the child has chosen. Its
# centre is 187 units on the right of the palette's centre, and 127 units below it.
picture(HERE + "paint_pallete.png", 840, 560,
        *(f'<path transform="translate(0 {down})" fill="{fill}" d="M430 14C650 14 806 120 820 262C830 380 740 400 690 392C640 384 610 420 640 456C676 504 610 544 430 544'
          f'C190 544 20 440 20 280C20 124 200 14 430 14Z"/>' for fill, down in (("#9a5a26", 8), ("#e0a45c", 0))))
picture(HERE + "color_circle.png", 84, 84,
        '<circle cx="42" cy="42" r="41" fill="#e4e4e4"/><circle cx="42" cy="42" r="37" fill="#fff"/>')
picture(HERE + "selected_color.png", 120, 120,
        '<circle cx="60" cy="60" r="59" fill="#d6d6d6"/><circle cx="60" cy="60" r="52" fill="#fff"/>')
