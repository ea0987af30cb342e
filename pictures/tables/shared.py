"""Draws the pictures that many screens use, such as close buttons and stars."""
from kit import *

for path in ("assets/close.png", "creator/close.png", "creator/assets/close_button.png", "Reader/assets/close.png",
             "Reader/assets/close_button.png"):
    badge(path, 48, STOP, "ph:x-bold")
for path in ("Reader/assets/ok_button.png", "creator/ok_button.png", "creator/assets/ok.png"):
    button(path, 114, 46, GO, "OK")
for path in ("Reader/assets/cancel_button.png", "creator/cancel_button.png"):
    button(path, 114, 46, PLAIN, "Cancel")
button("creator/submit_button.png", 124, 52, GO, "Send", "ph:paper-plane-tilt-fill")

# The app writes messages and questions on these empty panels.
for path in ("creator/error_page.png", "Reader/assets/error_page.png"):
    picture(path, 540, 280, paper(540, 280, radius=26))

badge("creator/notify.png", 44, CHILD, "ph:bell-fill")
badge("assets/registration/user_icon.png", 44, CHILD, "ph:user-fill")
badge("assets/registration/info.png", 56, INFO, "ph:info-bold")
badge("creator/assets/registration/info.png", 44, INFO, "ph:info-bold")
badge("assets/activity_info.png", 80, INFO, "ph:info-bold")
badge("assets/clipboard_copy.png", 50, INFO, "ph:copy-fill")
picture("assets/open_list.png", 24, 24, put("ph:caret-down-bold", 12, 12, 24, INFO))
# The app shows this sign at the lower edge of a list while there are more rows below.
picture("assets/more_below.png", 76, 34, box(2, 4, 72, 40, 16, "#3a2610", 'opacity=".25"'), box(2, 2, 72, 40, 16, "#ffffff"),
        box(4.5, 4.5, 67, 40, 14, INFO), put("ph:caret-down-bold", 38, 20, 25, "#ffffff"))

# The app shows these pictures while the user has to wait. On loading_page.png, it writes a white text into
# the upper part of the sky, and rotates loading_circle.png in the middle.
button("assets/loading.png", 260, 72, PLAIN, "Loading…", "hourglass-not-done", 32)
NIGHT = sky(620, 620, "#1f2c63", "#34468c", "#7a78bd")
picture(
    "assets/loading_page.png", 620, 620, paper(620, 620),
    f'<clipPath id="night">{box(6, 6, 608, 608, 28, "#fff")}</clipPath><g clip-path="url(#night)">{NIGHT}',
    *(put("star", x, y, size) for x, y, size in (
        (60, 250, 16), (150, 330, 12), (520, 260, 14), (570, 380, 18), (110, 420, 18), (460, 420, 12))),
    put("crescent-moon", 530, 330, 60, turn=-20),
    hill([(0, 500), (160, 470), (340, 510), (500, 480), (620, 500)], "#3c6a7d"),
    hill([(0, 560), (200, 530), (420, 560), (620, 530)], "#2f5a5c"),
    reader("koala", 210, 590, 110, YELLOW), reader("panda", 410, 592, 116, RED),
    stand("owl", 312, 596, 74), "</g>")
# The bee flies around the flower when the app rotates this picture.
picture(
    "assets/loading_circle.png", 120, 120,
    '<circle cx="60" cy="60" r="58" fill="#fff8e8"/>'
    '<circle cx="60" cy="60" r="41" fill="none" stroke="#e2b65a" stroke-width="4" stroke-linecap="round" '
    'stroke-dasharray="0.1 10.63"/>',
    put("blossom", 60, 60, 46), put("honeybee", 60, 20, 38, flip=True))

for number, fill in enumerate(("#ffc93c", "#ff7a59", "#59b7f0", "#6cc04a"), 1):
    for place in ("creator", "Reader/sketch_kit"):
        star(f"{place}/star{number}.png", 50, fill, mix(fill, "#ffffff", 0.55))
    if number < 3:
        star(f"Reader/sketch_kit/learn_trace/star{number}.png", 40, fill, mix(fill, "#3a1800", 0.35))
star("Reader/assets/star.png", 88, "#ffc21f", "#e89a00")
star("Reader/assets/registration/empty_star.png", 88, "#ffffff", "#c9b387")
star("Quiz/quiz_asset/star_gold.png", 70, "#ffc21f", "#e89a00")
for number, fill in enumerate(("#ffd54f", "#ff9e80", "#80d8ff", "#b9f6ca", "#ea80fc", "#ffe57f", "#ff8a80", "#8c9eff",
                               "#a7ffeb"), 1):
    star(f"Quiz/quiz_asset/starImage{number}.png", 64, fill, "#ffffff")
star("Reader/sketch_kit/gold_star.png", 100, "#ffc21f", "#e89a00")
star("Reader/sketch_kit/grey_star.png", 100, "#e3e0da", "#a59c8e")

# This card recommends a book. The app shows the book's cover at the left end of the card, and the title below
# "Read a book today".
picture("assets/house_card.png", 540, 76, paper(540, 76, radius=24), reader("fox", 430, 72, 62, BLUE),
        text("Read a book today", 78, 24, 240, 24, 19, "#b3541e", "start"))
