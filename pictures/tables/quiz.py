"""Draws the quizzes on a book's page and in the classroom. The classroom's quiz is a train ride."""
from kit import *
from kit.friends import friend

HERE = "Quiz/quiz_asset/"

# ---- For both quizzes ----

# In the classroom, this button ends the whole quiz. It has no tick, because children would understand a tick
# as "my answer is ready".
button(HERE + "submit_button.png", 180, 60, GO, "Finish", "ph:flag-checkered-fill", 30)
badge(HERE + "info1.png", 62, INFO, "ph:lightbulb-fill")
badge(HERE + "info2.png", 62, INFO, "ph:x-bold")
badge(HERE + "right.png", 50, GO, "ph:check-bold")
badge(HERE + "wrong.png", 50, STOP, "ph:x-bold")

WAY = "#7d5a2e"
picture(HERE + "circle_blank.png", 50, 50, f'<circle cx="25" cy="25" r="21" fill="#fff" stroke="{WAY}" stroke-width="4.5"/>')
picture(HERE + "circle_marked.png", 50, 50,
        f'<circle cx="25" cy="25" r="21" fill="#fff" stroke="{BLUE}" stroke-width="5"/><circle cx="25" cy="25" r="12" '
        f'fill="{BLUE}"/>')
picture(HERE + "square_blank.png", 40, 40, box(3, 3, 34, 34, 8, "#fff", f'stroke="{WAY}" stroke-width="3.8"'))
picture(HERE + "square_marked.png", 40, 40, box(3, 3, 34, 34, 8, BLUE, f'stroke="{BLUE}" stroke-width="3.8"'),
        put("ph:check-bold", 20, 20, 26, "#ffffff"))

stretched(HERE + "arrow.png", 660, 44, 1, 0.8,
          f'<path d="M8 22H622" stroke="{WAY}" stroke-width="9" stroke-linecap="round" stroke-dasharray="0.1 17"/>'
          f'<path d="M618 4L652 22L618 40Z" fill="{WAY}" stroke="{WAY}" stroke-width="6" stroke-linejoin="round"/>')
# This arrow is between two pictures. The app turns it upright, so in a question it is 40 high and 26 wide.
# When the app shows wrong answers beside the right ones, the arrow is 70 high.
stretched(HERE + "twoarrow.png", 40, 26, 0.2, 0.4,
          f'<path d="M3 13L14 4V9H26V4L37 13L26 22V17H14V22Z" fill="{WAY}" stroke="{WAY}" stroke-width="2" '
          f'stroke-linejoin="round"/>')

# These translucent boxes mark places on a picture. A blue box marks the child's answer. If it is wrong, a
# green box marks the right one.
for name, colour, more in (("blank_box", WAY, 'fill-opacity=".15" stroke-dasharray="12 8"'),
                           ("blue_box", BLUE, 'fill-opacity=".25"'),
                           ("box_green", GREEN, 'fill-opacity=".25"')):
    picture(f"{HERE}{name}.png", 150, 100, box(3, 3, 144, 94, 16, "#fff" if name == "blank_box" else mix(colour, "#ffffff", 0.7),
                                               f'stroke="{colour}" stroke-width="6" {more}'))

# In the classroom, the app shows this thinking bear beside the answers if there is room.
picture(HERE + "friend.png", 250, 280, friend("bear", 110, 262, 222, "hold", shirt=RED), put("pencil", 112, 184, 68),
        '<circle cx="196" cy="86" r="9" fill="#dcecf5"/><circle cx="208" cy="58" r="36" fill="#dcecf5"/>', text("?", 208, 58, 60, 60, 46, BLUE))

# ---- The train ----

# The rails are at this y on the screen. The wheels of the train have to be on them. The app shows:
# - the engine: centre (824, 436)
# - a carriage: centre (512, 362)
RAILS = 622

picture(HERE + "train_bg.jpg", 1024, 684, sky(1024, 684, "#d4eefa", "#eef8fc", "#fff8e6"),
        hill([(0, 520), (240, 480), (520, 526), (800, 478), (1024, 510)], "#cfeac6"),
        hill([(0, 570), (300, 548), (640, 574), (1024, 550)], "#b4dfa6"),
        *(put("evergreen-tree", x, y, size, alpha=0.55) for x, y, size in ((40, 500, 60), (86, 512, 46), (980, 490, 60))),
        box(0, RAILS + 4, 1024, 90, 0, "#e2cfa4"), *(box(x, RAILS + 6, 16, 22, 3, "#a5784a") for x in range(8, 1024, 44)),
        box(0, RAILS, 1024, 8, 0, "#7b8794"), box(0, RAILS + 18, 1024, 5, 0, "#96a1ad"))
picture(HERE + "train_bg_top.png", 1024, 76,
        *(f'<path d="M{x} 0H{x + 64}V60A32 14 0 0 1 {x} 60Z" fill="{"#d9483a" if x // 64 % 2 else "#fff4e0"}"/>'
          for x in range(0, 1024, 64)),
        '<path d="M0 0H1024V8H0Z" fill="#8c2219"/>')
# In the classroom's quiz, the app writes white texts on three of these boards, at the top of the screen. It
# stretches one of them to 1.55 times its width.
picture(HERE + "board.png", 262, 50, box(0, 2, 262, 48, 18, "#3a2610", 'opacity=".3"'), box(0, 0, 262, 46, 18, "#ffffff"),
        box(3, 3, 256, 40, 15, "#5b2018"))


def train_board(name, title, *more):
    """Draws a board with a title. The app shows the board's centre at (430, 330). `more`: drawings on the
    board, with their positions on the screen."""
    picture(f"{HERE}{name}.png", 440, 430, box(2, 6, 438, 424, 34, "#3a2610", 'opacity=".25"'),
            f'<g transform="translate(0 0)">{paper(440, 422)}</g><path fill="{CHILD}" d="M6 40Q6 6 40 6H400Q434 6 434 '
            f'40V70Q330 90 220 78T6 78Z"/>',
            text(title, 220, 42, 380, 60, 36), '<g transform="translate(-210 -115)">', *more, "</g>")


# The app writes on this board:
# - the number of questions: centre (430, 330)
# - the time limit, if there is one: centre (430, 376)
train_board("board_start", "All aboard!", text("Quiz train", 430, 262, 300, 60, 44, BLUE),
            put("ticket", 430, 450, 100, turn=-8))
# The app adds to this board:
# - the grade: in the circle
# - a row of stars: centre (430, 310)
# - numbers: on the right of the words
# - the child's marks and the possible marks: in the square, above and below the line
train_board("board_review", "Your result",
            f'<g transform="rotate(-9 430 246)"><circle cx="430" cy="246" r="33" fill="#fff3cc" stroke="{CHILD}" '
            f'stroke-width="5" stroke-dasharray="11 5"/></g>',
            *(put(icon, 250, y, 30, colour) + text(words, 274, y, 96, 40, 17, align="start") for y, icon, colour, words in (
                (368, "ph:minus-circle-fill", "#8a7a66", "Not done"), (408, "ph:check-circle-fill", GREEN, "Right"),
                (448, "ph:x-circle-fill", RED, "Wrong"), (488, "ph:question-fill", BLUE, "Questions"))),
            f'<g transform="rotate(-9 542 424)">'
            f'{box(472, 352, 140, 144, 20, "#ffffff", f"""stroke="{EDGE}" stroke-width="4" """)}'
            f'<path d="M502 424H582" stroke="{INK}" stroke-width="4" stroke-linecap="round"/></g>')

# The app shows one of these buttons below a board, at 1.3 times its size. The button blinks: its two pictures
# alternate. After a touch, the flag takes its place.
for name, colour, caption, icon in (("start_button", GO, "Start", "ph:play-fill"),
                                    ("review_button", INFO, "Look", "ph:magnifying-glass-bold")):
    button(f"{HERE}{name}2.png", 150, 60, colour, caption, icon, 28)
    button(f"{HERE}{name}1.png", 150, 60, mix(colour, "#000000", 0.2), caption, icon, 28)
picture(HERE + "flag.png", 76, 76, put("chequered-flag", 38, 38, 72))
picture(HERE + "train_engine.png", 400, 400, put("locomotive", 200, 200, 398))

# The app shows a whole question in this carriage.
picture(HERE + "train.png", 1000, 560, *(f'<circle cx="{x}" cy="526" r="34" fill="#4a4f5c"/><circle cx="{x}" cy="526" r="20" '
                                         f'fill="#c7ccd6"/><circle cx="{x}" cy="526" r="7" fill="#4a4f5c"/>'
                                         for x in (130, 220, 780, 870)),
        box(0, 522, 1000, 20, 10, "#4a4f5c"), box(10, 4, 980, 532, 34, "#b5322a"), box(10, 0, 980, 528, 34, "#d9483a"),
        box(22, 12, 956, 506, 26, "#fffdf6"),
        # The carriage has curtains at the top, and wood at the bottom.
        f'<clipPath id="carriage">{box(22, 12, 956, 506, 26, "#fff")}</clipPath><g clip-path="url(#carriage)">',
        *(f'<path d="M{x} 0h68v26a34 14 0 0 1 -68 0Z" fill="{"#cfe6f5" if x // 68 % 2 else "#e4f1f9"}"/>' for x in range(16, 984, 68)),
        box(22, 476, 956, 50, 0, "#f6e3bf"), box(22, 472, 956, 7, 0, "#e6c48d"), *(box(x, 479, 3, 50, 0, "#e9d0a0") for x in range(62, 978, 44)), "</g>")
for number, animal, cover in ((1, "fox", BLUE), (2, "rabbit-face", GREEN)):
    picture(f"{HERE}character{number}.png", 110, 110, reader(animal, 55, 102, 92, cover))
# When the child goes on to the next question, a hand waves from the carriage that leaves: the app shows these
# two pictures by turns.
for number, turn in ((1, -14), (2, 14)):
    picture(f"{HERE}hand{number}.png", 100, 100, put("waving-hand", 50, 50, 80, turn=turn))

# While a carriage moves, the app shows the grey pictures of these buttons.
for name, icon in (("prev", "ph:arrow-left-bold"), ("next", "ph:arrow-right-bold")):
    button(f"{HERE}{name}_button1.png", 100, 66, GO, icon=icon)
    button(f"{HERE}{name}_button2.png", 100, 66, "#d8d2c6", icon=icon)
button(HERE + "result_button.png", 116, 66, CHILD, "Result", size=28)

for name, face in (("happy", "star-struck"), ("sad", "confused-face"), ("normal", "thinking-face")):
    picture(f"{HERE}{name}.png", 64, 64, '<circle cx="32" cy="32" r="31" fill="#fff"/>', put(face, 32, 32, 56))
define, blue = fade("#8fd3f4", "#3fb0da")
picture(HERE + "logo.png", 256, 256, box(4, 8, 248, 246, 62, "#123c2c", 'opacity=".2"'), box(4, 2, 248, 246, 62, "#ffffff"),
        define,
        box(13, 11, 230, 228, 54, blue), put("locomotive", 128, 146, 150), text("?", 196, 66, 60, 90, 84, "#ffffff"),
        text("?", 62, 70, 60, 70, 56, "#ffffff"))
