"""Draws the screens on which editors and reviewers check the books that children have submitted."""
from kit import *

CALM = "#dfe9f2"

# This desk is only visible while there are no books to check. Otherwise the list of books covers it.
picture("assets/review_mode_bg.png", 1024, 684, wall("#f2f6fa", CALM),
        *(box(x, 606, 26, 90, 5, "#b9783c") for x in (90, 908)), box(40, 594, 944, 44, 10, "#d9a56b"), box(40, 594, 944, 14, 7, "#b9783c"),
        stand("books", 236, 604, 120), stand("potted-plant", 120, 604, 96), reader("bear", 420, 606, 150, INFO), reader("fox", 600, 606, 144, GO),
        stand("hot-beverage", 740, 606, 62), stand("books", 856, 604, 96), stand("pencil", 790, 632, 46))
# In this form, an editor or a reviewer corrects the details of a book. The left sheet has the title, the
# description and the feedback. The right sheet has the language, the category and two check boxes.
picture("assets/review_form.png", 1024, 684, wall("#e9edf1", "#dde4ea"), *(
            box(x + 2, 19, width, 440, 22, "#3a2610", 'opacity=".14"') + box(x, 16, width, 440, 22, "#ffffff") for x, width in ((16, 594), (624, 384))),
        box(0, 622, 1024, 70, 0, "#d9a56b"), box(0, 616, 1024, 12, 0, "#b9783c"),
        reader("bear", 130, 630, 130, INFO), stand("books", 262, 628, 92), stand("hot-beverage", 352, 630, 52), stand("potted-plant", 560, 626, 84))
# These are the headings of the list of books. Each heading begins at the x of its column. "Approve" and
# "Reject" are centred above their columns.
for role, headings in (
        ("editor", ((10, "Title"), (265, "Author"), (420, "Reviewer"), (565, "State"), (720, "Verdict"))),
        ("reviewer", ((10, "Title"), (340, "Author"), (590, "State")))):
    picture(f"assets/review_books_list_{role}_header.png", 1014, 50, box(0, 0, 1014, 50, 14, INFO), box(0, 30, 1014, 20, 0, INFO),
            *(text(words, x, 25, 150, 40, 23, "#ffffff", "start") for x, words in headings),
            text("touch one to open it", 70, 26, 186, 30, 16, "#ffffff", "start"),
            # In the app, a touch on a book's state opens an explanation. This hint beside "State" says so.
            *(text("touch one", x + 66, 26, 84, 30, 16, "#ffffff", "start") for x, words in headings if words == "State"),
            *(text(words, x, 25, 76, 40, 20, "#ffffff") for x, words in ((895, "Approve"), (975, "Reject"))))
badge("assets/review_books_sync.png", 60, INFO, "ph:arrows-clockwise-bold")
badge("assets/review_approve.png", 40, GO, "ph:check-bold")
badge("assets/review_reject.png", 40, STOP, "ph:x-bold")
# The app adds the list of reviewers below the blue band.
picture("assets/list_reviewers_bg.png", 480, 480, paper(480, 480), '<clipPath id="band"><rect width="480" height="62"/></clipPath>',
        f'<g clip-path="url(#band)">{box(6, 6, 468, 100, 28, INFO)}</g>', text("Who will read it?", 190, 35, 300, 44, 29, "#ffffff"),
        text("reads now", 382, 47, 90, 24, 17, "#ffffff"))
button("creator/review_button.png", 100, 96, INFO, "Open", "ph:book-open-fill", 24)
