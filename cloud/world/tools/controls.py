"""Drawings of the creator's buttons, for lessons and quizzes. They have to look like the buttons in the app,
which are drawn by creator.py, workspaces.py and preview.py in pictures/tables."""
from kit import CHILD, GO, INFO, PLAIN, STOP, fit, ink_on, key, put, write

CONTROLS = {
    "new": (CHILD, "ph:plus-bold", "New"), "open": (GO, "ph:book-open-fill", "Open"), "save": (GO, "ph:floppy-disk-fill", "Save"),
    "play": (GO, "ph:play-fill", "Play"), "ideas": (CHILD, "ph:lightbulb-fill", "Ideas"),
    "publish": (INFO, "ph:paper-plane-tilt-fill", "Publish"),
    "pictures": (CHILD, "ph:plus-bold"), "words": (CHILD, "ph:text-t-bold"), "next": (GO, "ph:caret-right-bold"),
    "pages": (INFO, "ph:sliders-horizontal-bold"), "insert": (GO, "ph:file-plus-fill"),
    "larger": ("#ff9d42", "ph:plus-bold"), "smaller": ("#ff9d42", "ph:minus-bold"), "turn": ("#6a3fa8", "ph:arrow-clockwise-bold"),
    "flip": ("#6a3fa8", "ph:flip-horizontal-fill"), "fade": ("#0d6e78", "ph:star-fill"), "pin": (PLAIN, "ph:push-pin-fill"),
    "delete": (STOP, "ph:trash-fill"), "copy": (INFO, "ph:copy-fill"), "move": (CHILD, "ph:person-simple-run-fill"),
    "start": (GO, "ph:flag-fill", "Start"), "stop": (STOP, "ph:flag-checkered-fill", "Stop"),
    "microphone": (CHILD, "ph:microphone-fill"), "listen": (GO, "ph:play-fill"), "border": (CHILD, "ph:frame-corners-bold")}


def control(name, x=50, y=50, size=92):
    """Draws a control with its centre at x, y. By default it is centred in a square of 100 by 100 units."""
    colour, icon, *caption = CONTROLS[name]
    ink = ink_on(colour)
    radius = 49.5 if name in ("microphone", "listen") else 32
    face = (put(icon, 50, 36, 50, ink) + write(caption, 50, 75, fit(caption[0], 84, 40, 25)[0], ink) if caption
            else put(icon, 50, 47, 62, ink))
    return f'<g transform="translate({x - size / 2:g} {y - size / 2:g}) scale({size / 100:g})">{key(100, 100, colour, radius)}{face}</g>'
