"""Draws the screens for classes: their lists, their courses, the works of the pupils, and the grades.

The app adds lists, fields and buttons to many panels. The comments above these panels say what it adds, and
where on the screen."""
from kit import *
from kit.friends import friend
from kit.letters import width_of

BOARD = "#2f6b57"
CHALK = "#f4f8ee"

for name, icon in (("prev", "ph:caret-left-bold"), ("next", "ph:caret-right-bold")):
    button(f"assets/{name}.png", 90, 70, GO, icon=icon)


def blackboard(x, y, width, height, *words, size=30):
    """Draws a blackboard centred at x, y. Each text in `words` is one line of chalk writing."""
    left, top = x - width / 2, y - height / 2
    rim = max(5, height / 16)
    return (box(left + 2, top + 5, width, height, 9, "#3a2610", 'opacity=".25"') + box(left, top, width, height, 9, "#b9783c")
            + box(left + rim, top + rim, width - 2 * rim, height - 2 * rim, 4, BOARD)
            + write(words, x, y, size, CHALK))


def easel(x, y, width, height, *words, size=30):
    """Draws a blackboard on legs, which stand on the ground at x, y."""
    top = y - height * 1.42
    legs = "".join(f'<path d="M{x + a * width:g} {top:g}L{x + b * width:g} {y:g}" stroke="#8a5a2b" stroke-width="{width / 18:g}" '
                   'stroke-linecap="round"/>' for a, b in ((-0.2, -0.38), (0.2, 0.38)))
    return shadow(x, y, width * 0.9) + legs + blackboard(x, top + height * 0.58, width, height, *words, size=size)


def island(x, y, wide):
    """Draws an island of sand with grass on it."""
    return (f'<ellipse cx="{x}" cy="{y + wide * 0.07:g}" rx="{wide * 0.54:g}" ry="{wide * 0.13:g}" fill="#fff" opacity=".5"/>'
            f'<ellipse cx="{x}" cy="{y + wide * 0.045:g}" rx="{wide / 2:g}" ry="{wide * 0.12:g}" fill="#e9cf8c"/>'
            f'<ellipse cx="{x}" cy="{y + wide * 0.025:g}" rx="{wide / 2:g}" ry="{wide * 0.115:g}" fill="#f7e0a6"/>'
            f'<ellipse cx="{x}" cy="{y}" rx="{wide * 0.41:g}" ry="{wide * 0.085:g}" fill="#86cf6c"/>')


def ripples(*places):
    return "".join(f'<path d="M{x} {y}q13 -8 26 0t26 0" fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round" opacity=".6"/>'
                   for x, y in places)


# ---- The school on the islands: the background of the classes and the tutorials ----

WATER, SHORE = wall("#a8e2f2", "#5fc2e2", 1024, 684), [(0, 596), (180, 572), (420, 588), (560, 622), (640, 690)]
WAY = curve([(512, 172), (300, 206), (66, 330), (280, 386), (520, 382), (760, 384), (962, 420), (900, 560), (560, 640)])

picture(
    "assets/scene.png", 1024, 684, WATER,
    f'<svg width="1024" height="136">{sky(1024, 136)}</svg>', sun(150, 66, 30), cloud(286, 74, 110, 0.9), cloud(760, 96, 120, 0.9),
    cloud(960, 118, 100, 0.8), island(90, 136, 150), island(890, 140, 190),
    put("palm-tree", 72, 104, 64), put("evergreen-tree", 860, 112, 50), put("evergreen-tree", 896, 104, 66), put("hut", 934, 118, 44),
    f'<path d="{WAY}" fill="none" stroke="#fff" stroke-width="9" stroke-dasharray="1 23" stroke-linecap="round" opacity=".75"/>',
    ripples((28, 236), (700, 190), (950, 250), (16, 470), (470, 410), (930, 500), (720, 600), (860, 640), (240, 196)),
    island(512, 146, 350), easel(512, 154, 150, 84, "Let’s learn!", size=21),
    reader("fox", 396, 158, 62, BLUE), reader("rabbit-face", 628, 158, 58, YELLOW), stand("hatching-chick", 444, 164, 26),
    put("sailboat", 968, 196, 46),
    hill([(x, y - 12) for x, y in SHORE], "#fff6dc"), hill(SHORE, "#f5d48a"),
    stand("umbrella-on-ground", 178, 674, 66), reader("bear", 134, 678, 62, GREEN),
    *(put(name, x, y, size) for name, x, y, size in (
        ("spiral-shell", 400, 664, 24), ("bucket", 74, 662, 24), ("coral", 986, 590, 40), ("spiral-shell", 36, 620, 20))))

# The app shows this picture for a class until the course of the class is downloaded.
picture("assets/class_photo.png", 150, 150,
        box(0, 0, 150, 150, 30, "#ffffff"), f'<clipPath id="edge">{box(6, 6, 138, 138, 24, "#fff")}</clipPath><g clip-path="url(#edge)">',
        sky(150, 150), hill([(0, 112), (70, 100), (150, 114)], "#74c163", 150), put("school", 75, 80, 96), "</g>")


def level(name, caption, colour, *scene):
    """Draws the island for a level of the tutorials, with its name on a board."""
    picture(f"assets/tutorials_{name}.png", 260, 260, island(130, 184, 238), *scene, '<g transform="translate(20 196)">',
            key(220, 60, colour, 24), text(caption, 110, 28, 200, 46, 31, ink_on(colour)), "</g>")


level("basic", "Basic", GO, put("palm-tree", 56, 112, 130), reader("rabbit-face", 150, 196, 130, YELLOW))
level("intermediate", "Intermediate", CHILD, put("house-with-garden", 74, 108, 124), friend("fox", 172, 194, 128, "wave", shirt=BLUE))
level("advance", "Advanced", STOP, put("castle", 130, 92, 176), put("rocket", 226, 60, 50),
      friend("bear", 76, 196, 92, "cheer", shirt=GREEN), friend("cat-face", 188, 196, 92, "cheer", shirt=YELLOW))


def choice_button(path, caption, colour, above, *scene):
    """Draws a large button on a cloud. It has a window with a small scene, a caption, and characters on
    top."""
    picture(path, 360, 420, cloud(180, 416, 350), '<g transform="translate(30 128)">', *above, key(300, 240, colour, 38),
            f'<clipPath id="{path}">{box(13, 12, 274, 156, 28, "#fff")}</clipPath><g clip-path="url(#{path})">', *scene, "</g>",
            write([caption], 150, 196, 46, ink_on(colour)), "</g>")


choice_button(
    "assets/create_book.png", "Create", CHILD,
    (friend("monkey-face", 92, 10, 124, "wave", shirt=RED), friend("cat-face", 206, 10, 124, "cheer", shirt=BLUE)),
    box(0, 0, 300, 180, 0, "#fffdf5"),
    *(f'<path d="M24 {y}Q84 {y - 62} 140 {y - 14}T236 {y - 30}" fill="none" stroke="{colour}" stroke-width="12" '
      'stroke-linecap="round"/>' for y, colour in ((84, "#e8503f"), (98, "#ffb52e"), (112, "#4caf50"), (126, "#2f8fe0"))),
    put("paintbrush", 240, 62, 104), put("open-book", 70, 144, 60))
choice_button(
    "assets/learn.png", "Learn", GO,
    (put("owl", 80, -42, 112), friend("bear", 200, 10, 130, "wave", shirt=YELLOW)), wall("#d8efe0", "#eef8ea", 300, 180), box(0, 146, 300, 40, 0, "#d9a667"),
    blackboard(150, 72, 200, 104, "A B C", size=42), reader("fox", 66, 172, 84, BLUE), reader("rabbit-face", 236, 172, 80, YELLOW))

for name, caption, colour, icon in (("classrooms", "Classes", INFO, "school"), ("learn", "Learn", GO, "light-bulb")):
    button(f"assets/door_{name}.png", 134, 60, colour, caption, icon, 22)

# ---- Pictures for the creator ----

panel("assets/download_assets_prompt_bg.png", 600, 400, "More pictures for your books",
      *(put(name, x, y, size) for name, x, y, size in (
          ("t-rex", 352, 296, 84), ("castle", 432, 288, 84), ("package", 512, 300, 100), ("unicorn", 594, 290, 84),
          ("rocket", 674, 292, 78))),
      text("Animals, castles, rockets: do you want them on this tablet? It may take a while.", 512, 392, 500, 66, 24))
button("assets/download_all.png", 200, 60, GO, "Fetch all", "ph:download-simple-bold", 22)
button("assets/download_later.png", 200, 60, PLAIN, "Later", "ph:clock-fill", 26)
panel("assets/download_later_help_bg.png", 600, 400, "You can fetch them later",
      *(text(f"{number}", 262, y, 40, 40, 32, BLUE) + text(words, 390, y, 410, 60, 23, align="start") for number, y, words in (
          (1, 276, "Open a book that you are making."), (2, 354, "Touch plus: there are the pictures."),
          (3, 432, "Touch a pack, and it comes to you."))),
      put("ph:book-open-fill", 330, 276, 54, GREEN), f'<g transform="translate(304 328)">{key(52, 52, CHILD, 17)}</g>',
      put("ph:plus-bold", 330, 352, 34, INK), put("package", 330, 432, 56), colour=INFO)

# ---- Questions ----

# The app shows a question on this panel. Below the question, it adds the buttons "Yes" and "No", with their
# centres at y 510 on the screen.
picture("assets/common_page.png", 600, 480, paper(600, 480))


def question(name, title, words, drawing, above=0):
    """Draws the picture and the words of a question. The lowest `above` units stay free, because the app
    shows the name of a class there."""
    size = 124 - above / 2
    picture(f"assets/{name}_bg_text.png", 480, 300, put(drawing, 240, 4 + size / 2, size), text(title, 240, 168 - above * 0.7, 470, 60, 38, BLUE),
            text(words, 240, 244 - above * 0.84, 470, 96, 24))


question("submit", "Shall we send it?", "Look once more: is it all done? What has been sent can’t be changed until it comes back.",
         "postbox")
question("leave_classroom", "Leave this class?", "All the books that you have made in it will be deleted from this tablet, too.",
         "school", above=44)
question("delete_classroom", "Delete this class?", "What your pupils have handed in will be deleted, too, and what you have made in it. Nobody can bring it back.",
         "wastebasket", above=44)

# ---- Lists ----


def class_panel(path, title, *headings, y, scene=()):
    """Draws a panel for a list. Its title bar has room for buttons on the right of the title. Each heading is
    (left end, word), and `y` is the centre of all headings. The scene is behind the rows of the list. All
    positions are those on the screen."""
    picture(path, 960, 560, paper(960, 560), f'<clipPath id="{path}">{box(6, 6, 948, 548, 28, "#fff")}</clipPath>',
            f'<g clip-path="url(#{path})">{box(0, 0, 960, 72, 0, BOARD)}{box(0, 72, 960, 7, 0, "#b9783c")}',
            box(0, 79, 960, y - 62 - 54, 0, mix(PAPER, "#8fcfb4", 0.32)), '<g transform="translate(-32 -62)">', *scene, "</g></g>",
            text(title, 34, 40, 320, 56, 33, CHALK, "start"), '<g transform="translate(-32 -62)">',
            *(text(words, x, y, 260, 40, 24, align="start") for x, words in headings), "</g>")


GRASS = "#b9e0b0"
# A teacher sees the works of her class on this panel. The app adds:
# - the rows of the list: between y 186 and 531
# - a box that selects all rows: centre (102, 163)
# - buttons in the title bar: between x 567 and 870
class_panel("assets/students_list_bg.png", "Work of the class", (127, "Name"), (322, "Status"), (544, "Stars"), (654, "Feedback"), y=162,
            scene=(hill([(32, 592), (300, 578), (640, 598), (1000, 576)], GRASS),
                   *(stand(name, x, 616, size) for name, x, size in (("potted-plant", 70, 46), ("books", 122, 40), ("red-apple", 166, 24))),
                   text("Open this list again to see what is new.", 234, 600, 730, 30, 19, align="start"),
                   # These lines end above y 588, because the app shows its messages below that.
                   put("raised-hand", 102, 554, 28), text("waits for your stars: touch the name.", 124, 555, 360, 30, 19, align="start"),
                   put("ph:paper-plane-tilt-fill", 522, 554, 26, GREEN),
                   text("has its stars: choose it, and touch Send back.", 544, 555, 400, 30, 19, align="start")))
# A pupil sees her own work on this panel. The app adds:
# - the rows of the list, usually only one: between y 186 and 426
# - steps_of_work.png, until there is feedback: centre (512, 334)
# - buttons in the title bar: between x 370 and 860
class_panel("assets/students_list__studentbg.png", "My work", (92, "Status"), (497, "Stars"), (657, "Feedback"), y=162, scene=(
    hill([(32, 520), (300, 492), (640, 524), (1000, 488)], GRASS),
    f'<path d="{curve([(250, 552), (380, 530), (512, 552), (650, 572), (780, 548)])}" fill="none" stroke="#fff" stroke-width="9" '
    'stroke-dasharray="1 22" stroke-linecap="round"/>',
    reader("fox", 200, 572, 130, BLUE), stand("postbox", 512, 580, 124), friend("rabbit-face", 822, 574, 130, "cheer", shirt=RED),
    put("glowing-star", 905, 470, 52)))
picture("assets/steps_of_work.png", 860, 60,
        *(put(f"ph:number-circle-{name}-fill", x, 30, 48, colour) + text(words, x + 32, 30, 190, 60, 25, align="start")
          for x, name, colour, words in ((40, "one", "#9a5a10", "Make it."), (350, "two", GREEN, "Touch Hand in."), (650, "three", BLUE, "Any answer? Stars!"))))
# This box is behind one of the three steps, and highlights it.
picture("assets/next_step.png", 270, 72, box(3, 3, 264, 66, 24, mix(CHILD, "#ffffff", 0.5), f'stroke="{CHILD}" stroke-width="4"'))
# In the teacher's list, these icons mark works that wait for stars, and works that can be sent back. The
# second icon is also on the "Send back" button.
picture("assets/waits.png", 36, 36, put("raised-hand", 18, 18, 36))
picture("assets/to_send_back.png", 36, 36, put("ph:paper-plane-tilt-fill", 18, 18, 32, GREEN))
picture("assets/to_your_stars.png", 560, 50, put("glowing-star", 30, 25, 44),
        text("Touch the number to see your stars!", 62, 25, 490, 44, 25, align="start"))
# The app adds the rows of this list between y 176 and 596.
class_panel("assets/list_classes_bg.png", "My classes", (82, "Class"), (582, "Class code"), y=158,
            scene=(hill([(32, 612), (340, 602), (700, 616), (1000, 598)], GRASS), reader("bear", 800, 135, 54, YELLOW)))
# A teacher who has no class yet sees this panel. The app adds a text, with its centre at (512, 372), and the
# button "New class", with its centre at (512, 470). The bear points at the button.
class_panel("assets/no_classes_bg.png", "My classes", y=116, scene=(
    hill([(32, 560), (300, 532), (640, 566), (1000, 530)], GRASS), easel(512, 322, 230, 116, "Class code", "? ? ? ?", size=24),
    friend("bear", 330, 592, 130, "point", shirt=GREEN), reader("rabbit-face", 720, 592, 118, YELLOW)))

# Users without a class see this arrow. It points at "Join a class", "Join a course" or "New class".
WAY_UP = '<path d="M12 206C92 196 118 130 116 36M88 66L116 34L142 68" fill="none" stroke="{}" stroke-width="{}" stroke-linecap="round" stroke-linejoin="round"/>'
picture("assets/way_to_class.png", 160, 220, WAY_UP.format("#ffffff", 22), WAY_UP.format(GREEN, 12))

picture("assets/square_blank.png", 40, 40, box(3, 3, 34, 34, 9, "#ffffff", f'stroke="{INK}" stroke-width="3.5"'))
picture("assets/right.png", 40, 40, '<path d="M10 21L18 29L32 11" fill="none" stroke="#2a7f3b" stroke-width="7" '
        'stroke-linecap="round" stroke-linejoin="round"/>')
button("assets/submit_feedback_button.png", 200, 50, GO, "Send back", "ph:paper-plane-tilt-fill", 24)
button("assets/submit_activity.png", 170, 50, GO, "Hand in", "ph:paper-plane-tilt-fill", 24)
button("assets/get_feedback.png", 200, 50, CHILD, "Any answer?", "ph:star-fill", 24)
button("assets/ebook.png", 80, 60, INFO, icon="ph:book-open-fill")
# In the list of a topic's activities, this button is on each activity that pupils hand in. For a pupil, it
# opens the panel "My work", where the "Hand in" button has the same icon. For a teacher, it opens the panel
# "Work of the class".
button("assets/global_student_print.png", 60, 60, GO, icon="ph:paper-plane-tilt-fill")

# ---- Grading ----

# On the screen, the centres of these stars are 50 units apart.
star("assets/star.png", 44, "#ffc21f", "#e08c00")
star("assets/empty_star.png", 44, "#ffffff", "#a08248")
for count in range(1, 6):
    picture(f"assets/stars/{count}.png", 300, 56, *(plump_star(30 + 60 * i, 29, 52, "#ffc21f", "#e89a00") for i in range(count)))
button("assets/done.png", 120, 50, GO, "Done", "ph:check-bold", 26)
picture("assets/error_page.png", 520, 320, paper(520, 320, radius=26), '<clipPath id="edge"><rect x="6" y="6" width="508" height="308" rx="20"/></clipPath>',
        '<g clip-path="url(#edge)">', hill([(0, 286), (130, 274), (330, 292), (520, 270)], GRASS, 330), "</g>",
        reader("fox", 62, 306, 62, BLUE), put("glowing-star", 470, 282, 40))
# A panel explains to teachers what the stars mean. For this panel, the app stretches common_page.png to a
# width of 960, and adds this scene at the lower edge.
picture("assets/criteria_scene.png", 940, 160, '<clipPath id="edge"><path d="M0 0H940V126Q940 160 895 160H45Q0 160 0 126Z"/></clipPath>',
        '<g clip-path="url(#edge)">', hill([(0, 108), (240, 84), (560, 112), (940, 76)], GRASS, 200), "</g>",
        reader("fox", 90, 146, 92, BLUE), reader("rabbit-face", 170, 150, 84, YELLOW), friend("bear", 850, 148, 104, "cheer", shirt=RED),
        put("glowing-star", 850, 26, 40))


def middle(words, x, y, size, colour=INK):
    """Writes centred text in a stretched picture. With text-anchor, the text would be too far to the left."""
    return write([words], x - width_of(words, size) / 2, y, size, colour, "start")


def graded(path, width, height, title, *scene):
    """Draws a panel for grades. The app stretches it to 1.2 times its width. Positions are those on the
    screen."""
    left, top = 512 - width * 0.6, 342 - height / 2
    stretched(path, round(width * 1.2), height, 1.2, 1, paper(width * 1.2, height),
              f'<clipPath id="{path}">{box(6, 6, width * 1.2 - 12, height - 12, 28, "#fff")}</clipPath><g clip-path="url(#{path})">',
              f'<g transform="translate({-left:g} {-top:g})">', *scene, "</g></g>", f'<g transform="translate({-left:g} {-top:g})">',
              title, "</g>")


# A teacher grades a work on this panel. The app adds:
# - the list of criteria with their stars: between x 212 and 812, and between y 112 and 392
# - a text field and a drop-down for the feedback, 720 wide: centres (512, 450) and (512, 520)
# - the button "Done": centre (812, 582)
graded("assets/grades_page.png", 640, 560, middle("How well is it done?", 512, 86, 29, CHALK),
       box(0, 0, 1024, 104, 0, BOARD), box(0, 104, 1024, 6, 0, "#b9783c"),
       box(0, 408, 1024, 300, 0, mix(PAPER, "#8fcfb4", 0.32)),
       *(write([words], 154, y, 19, INK, "start") for y, words in ((419, "A sentence of your own"), (486, "or one of these"))),
       hill([(120, 588), (330, 574), (600, 594), (900, 572)], "#a9d8a2"), reader("fox", 186, 612, 60, BLUE), reader("rabbit-face", 244, 612, 56, YELLOW),
       put("glowing-star", 300, 592, 28))
# A pupil sees the grades for a work on this panel. The app adds:
# - the list of criteria with their stars: between x 222 and 802, and between y 252 and 482
# - the overall grade: upper left corner (232, 499)
graded("assets/grades_bg.png", 560, 460, middle("Your stars", 512, 166, 42, CHALK),
       box(0, 0, 1024, 218, 0, BOARD), box(0, 218, 1024, 7, 0, "#b9783c"), box(0, 490, 1024, 200, 0, BOARD),
       put("glowing-star", 300, 168, 70), put("glowing-star", 724, 168, 70))

# ---- Joining and creating a class ----

# The app adds a field for the class code, with its centre at (600, 324), and the button "Join", with its
# centre at (600, 420).
panel("assets/join_class_bg.png", 600, 420, "Join your class",
      easel(330, 500, 196, 136, "Class code", "? ? ? ?", size=30), reader("fox", 738, 528, 104, BLUE),
      text("Your teacher writes the code on the board.", 600, 250, 340, 60, 23), colour=GO)
# The app adds a list of courses, with its centre at (512, 315), and the button "Join", with its centre at
# (512, 470).
panel("assets/join_class_global_bg.png", 600, 420, "Join a course", reader("fox", 300, 530, 100, BLUE),
      reader("rabbit-face", 724, 530, 96, YELLOW), text("What would you like to learn?", 512, 240, 500, 44, 26), colour=GO)
# The app adds the button "New class", with its centre at (512, 540).
panel("assets/create_clsss_bg.png", 700, 600, "A new class",
      text("letters and numbers, up to 16", 396, 341, 190, 44, 17, align="end"),
      fields=[(610, 164, 400, 50, "Course"), (610, 240, 400, 60, "Title"), (610, 305, 400, 60, "Class code"),
              (610, 424, 400, 120, "What it is about")], colour=GO)
button("assets/join.png", 140, 50, GO, "Join", "ph:sign-in-bold", 26)
for name, caption, colour, icon in (
        ("join_course", "Join a course", GO, "ph:plus-bold"), ("join_class", "Join a class", GO, "ph:plus-bold"),
        ("create_class", "New class", GO, "ph:plus-bold"), ("my_classrooms", "My classes", INFO, "ph:list-bullets-bold")):
    button(f"assets/{name}.png", 160, 50, colour, caption, icon, 22)
