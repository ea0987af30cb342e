"""Draws the screen on which children read books, and the buttons for the child's own voice."""
from kit import *

HERE = "Reader/assets/"

# The arrows are at the left and right edges of the screen. A tap less than 50 units from these edges turns
# the page, so the arrows are no wider than that.
for name, icon in (("prev", "ph:arrow-fat-left-fill"), ("next", "ph:arrow-fat-right-fill")):
    picture(f"{HERE}{name}.png", 50, 92, key(50, 92, mix(CHILD, "#ffffff", 0.4), 22), put(icon, 25, 43, 40, INK))
badge(HERE + "home.png", 60, PLAIN, "ph:house-fill")
badge(HERE + "draw_button.png", 60, PLAIN, "ph:sliders-horizontal-bold")


def velvet(width, height, *more):
    """Draws a dark curtain, which makes the page stand out."""
    return ('<linearGradient id="folds" gradientUnits="userSpaceOnUse" x2="86" spreadMethod="repeat"><stop stop-color="#1c3556"/>'
            '<stop offset=".35" stop-color="#2c5079"/><stop offset=".55" stop-color="#27486e"/><stop offset=".9" stop-color="#162b47"/>'
            f'<stop offset="1" stop-color="#1c3556"/></linearGradient>{box(0, 0, width, height, 0, "url(#folds)")}', *more)


def hem(x, y, width, height):
    """Draws a golden hem at the moving edge of a curtain."""
    return box(x, y, width, height, 0, "#e0ac45") + (box(x + 3, y, 3, height, 0, "#f7d98a") if width < height else box(x, y + 3, width, 3, 0, "#f7d98a"))


# The reading room is behind a whole page. When a child opens a single frame of the page, four curtains close
# around the frame.
picture(HERE + "reading_room.jpg", 1024, 684, *velvet(1024, 684), box(0, 640, 1024, 44, 0, "#7a4a2c"), box(0, 640, 1024, 6, 0, "#a56a3f"),
        glow(86, 560, 190), glow(938, 560, 190), reader("fox", 84, 668, 124, BLUE), reader("rabbit-face", 940, 668, 120, YELLOW))
for side, *size in (("top", 1024, 342, 0, 332, 1024, 10), ("bottom", 1024, 342, 0, 0, 1024, 10), ("left", 512, 684, 502, 0, 10, 684), ("right", 512, 684, 0, 0, 10, 684)):
    picture(f"{HERE}curtain_{side}.jpg", *size[:2], *velvet(*size[:2]), hem(*size[2:]))

# The drawer slides down from the upper edge of the screen. The app adds:
# - my_audio.png or book_audio.png: centre (302, 48)
# - record_mode_btn.png or normal_mode_btn.png: centre (442, 48)
# - the number of the page: centre (630, 48)
# - ok.png: centre (782, 48)
# - the close button: centre (984, 48)
picture(
    HERE + "draw_bg.png", 1024, 104,
    f'<path d="M0 0H1024V76Q1024 101 998 101H26Q0 101 0 76Z" fill="#3a2610" opacity=".3" transform="translate(0 3)"/>'
    f'<path d="M0 0H1024V74Q1024 99 998 99H26Q0 99 0 74Z" fill="#ffffff"/>'
    f'<path d="M6 0H1018V70Q1018 93 994 93H30Q6 93 6 70Z" fill="{PAPER}"/>',
    reader("fox", 66, 92, 84, BLUE), put("musical-notes", 156, 46, 52, turn=-8),
    reader("rabbit-face", 890, 92, 78, GREEN))

button(HERE + "my_audio.png", 134, 74, CHILD, "My voice", "child", 22)
button(HERE + "book_audio.png", 134, 74, INFO, "Book’s voice", "open-book", 22)
button(HERE + "record_mode_btn.png", 134, 74, CHILD, "Record", "ph:microphone-fill", 22)
button(HERE + "normal_mode_btn.png", 134, 74, GO, "Listen", "ph:ear-fill", 22)
button(HERE + "ok.png", 82, 48, GO, "OK")

# The app shows these four buttons at 0.75 times their size.
badge(HERE + "rec_btn.png", 104, CHILD, "ph:microphone-fill")
picture(HERE + "recording.png", 104, 104, key(104, 104, STOP, 51.5), put("ph:microphone-fill", 52, 50, 50, "#ffffff"),
        '<path d="M26 34Q18 50 26 66M78 34Q86 50 78 66" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round"/>')
badge(HERE + "play_btn.png", 104, GO, "ph:play-fill")
badge(HERE + "stop_btn.png", 104, STOP, "ph:stop-fill")

# The app puts this translucent spot on the word that is being read aloud.
picture(HERE + "howerr_3letter.png", 116, 54,
        '<radialGradient id="word"><stop offset=".3" stop-color="#ffc400" stop-opacity=".55"/>'
        '<stop offset="1" stop-color="#ffc400" stop-opacity="0"/></radialGradient>'
        '<ellipse cx="58" cy="27" rx="58" ry="27" fill="url(#word)"/>'
        '<path d="M14 48Q58 42 102 48" fill="none" stroke="#e8590c" stroke-width="5" stroke-linecap="round" opacity=".85"/>')

# The tail of this bubble points at the record button, in the lower left corner of the screen.
bubble(HERE + "record_help.png", 380, 150, "Hold the button while you speak. Then touch play, and listen!",
       "studio-microphone", (30, 148))
