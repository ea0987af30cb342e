"""Frames: their positions on the page, their drawings, and the positions of things on the screen when a frame
is open."""
from typing import NamedTuple

from kit import box
from kit.places import place, with_shadow

from .script import LINE, set_text, write_words

SCREEN = 1024, 684
PAGE = "#fffdf6"
# The offsets that the reader adds to the position of an open frame, by the frame's size.
SHIFTS = {(1004, 1004): (280, 110), (1004, 497): (162, -10), (497, 497): (40, -130)}

# Sizes of words and their paper strip, in units of the screen.
LARGEST, SMALLEST = 37, 27
MARGIN, ROOM = 16, 12  # around the paper strip, and inside it
ARROWS = 62            # at the sides of the strip, where the reader's arrows cover the frame
MOST = 0.46            # the strip takes at most this part of a frame's height


class Face(NamedTuple):
    """A round place for a photo, in a book of the kind "MyFaceBooks". The same person has the same photo on
    all pages."""
    person: int
    x: float
    y: float
    size: float


class Frame(NamedTuple):
    width: int
    height: int
    text: str
    things: tuple  # the name of the background, such as "forest"; drawings, effects, and places for photos
    # `below`: the words stand at the lower edge. `behind`: a sound that goes on all the time. `says`: what
    # the figures say when they are touched (voices.py).
    options: dict
    x: int = 0     # position of its upper left corner on the page
    y: int = 0
    words: tuple = ()  # with their positions, after typesetting

    @property
    def faces(self):
        return [thing for thing in self.things if isinstance(thing, Face)]

    @property
    def scale(self):
        """How many units of the screen one unit of the page takes when the frame is open."""
        return min(SCREEN[0] / self.width, SCREEN[1] / self.height)

    def on_screen(self, x, y):
        """Returns where a point of the frame is on the screen when the frame is open."""
        across, down = SHIFTS[self.width, self.height]
        return (SCREEN[1] / 2 * self.scale + across + (x - self.width / 2) * self.scale,
                SCREEN[1] / 2 * self.scale + down + (y - self.height / 2) * self.scale)


def whole(text, *things, **options):
    """A frame that fills the page: 1004 x 1004."""
    return Frame(1004, 1004, text, things, options)


def wide(text, *things, **options):
    """A frame as wide as the page: 1004 x 497."""
    return Frame(1004, 497, text, things, options)


def small(text, *things, **options):
    """A frame that fills a quarter of the page: 497 x 497. Two of them form a row."""
    return Frame(497, 497, text, things, options)


def arrange(frames):
    """Sets the positions of the frames, from left to right and from top to bottom."""
    x = y = 10
    placed = []
    for frame in frames:
        placed.append(frame._replace(x=x, y=y))
        x += frame.width + 10
        if x > 1000:
            x, y = 10, y + frame.height + 10
    if (x, y) != (10, 1024) or any(frame.x + frame.width > 1014 for frame in placed):
        raise ValueError("a page has one whole frame, or two rows, each with one wide or two small frames")
    return placed


def draw(frame, language):
    """Returns the picture of the frame with empty places for photos, the paper strip in front of it, and the
    words on the strip."""
    drawings = [thing for thing in frame.things if isinstance(thing, str)]
    on = next((thing for thing in drawings if not thing.startswith("<")), "space")
    scene = "".join(place(thing, frame.width, frame.height) if not thing.startswith("<") else with_shadow(on, frame.height, thing)
                    for thing in drawings)
    paper, words = caption(frame, language) if frame.text else ("", [])
    return scene + circles(frame.faces, 0.5, "#fff3d6"), paper, words


def on_page(frame, scene):
    """Returns the frame with round corners. Shapes in the colour of the page cover its square corners, since
    clipping the frame would take twice as long."""
    width, height, round = frame.width, frame.height, 22
    corners = "".join(f'<path transform="translate({x} {y}) rotate({turn})" d="M-1 -1H{round}V0A{round} {round} 0 0 0 0 {round}H-1Z" fill="{PAGE}"/>'
                      for x, y, turn in ((0, 0, 0), (width, 0, 90), (width, height, 180), (0, height, 270)))
    return f'<svg x="{frame.x}" y="{frame.y}" width="{width}" height="{height}">{scene}{corners}</svg>'


def around_faces(frame, scene):
    """Returns a ring of the scene around each place for a photo. The app draws these rings in front of the
    photos, so that a photo that is larger than its place doesn't cover the scene."""
    return (f'<mask id="faces">{circles(frame.faces, 0.9, "#fff")}{circles(frame.faces, 0.5, "#000")}</mask>'
            f'<g mask="url(#faces)">{scene}</g>')


def circles(faces, radius, colour):
    return "".join(f'<circle cx="{face.x:g}" cy="{face.y:g}" r="{face.size * radius:g}" fill="{colour}"/>' for face in faces)


def caption(frame, language):
    """Returns the words on a strip of paper, as large as possible. Lines of verse are printed smaller rather
    than broken."""
    margin, room = MARGIN / frame.scale, ROOM / frame.scale
    beside = ARROWS / frame.scale if frame.width > frame.height else margin
    width = frame.width - 2 * (beside + 2 * room)
    sizes = [letters / frame.scale for letters in range(LARGEST, SMALLEST - 1, -1)]
    verses = frame.text.count("\n") + 1
    for lines, size in [(verses, size) for size in sizes if verses > 1] + [(99, size) for size in sizes]:
        words, text_height = set_text(frame.text, language, size, width)
        height = text_height + 2 * room
        if height <= frame.height * MOST and text_height < (lines + 0.5) * LINE * size:
            break
    else:
        raise ValueError(f"too much text for its frame: {frame.text}")
    while (narrower := set_text(frame.text, language, size, width - size))[1] == text_height:  # avoids a single word in the last line
        words, width = narrower[0], width - size
    top = frame.height - margin - height if frame.options.get("below") else margin
    words = [word._replace(x=word.x + (frame.width - width) / 2, y=word.y + top + room) for word in words]
    return (box(beside, top, frame.width - 2 * beside, height, 20 / frame.scale, "#fffdf6", 'opacity=".94"')
            + write_words(words, language, "#2f2118")), words
