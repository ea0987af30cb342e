"""Frames: where each stands on its page, how it looks, and where its things are once the reader has opened it."""
from typing import NamedTuple

from kit import box
from kit.places import place, stands_in

from .script import LINE, set_text, write_words

SCREEN = 1024, 684
PAGE = "#fffdf6"
# What the reader adds to the middle of an open frame, so that it fills the screen. It knows no other sizes.
SHIFTS = {(1004, 1004): (280, 110), (1004, 497): (162, -10), (497, 497): (40, -130)}

# Words, as they look on the screen.
LARGEST, SMALLEST = 37, 27
MARGIN, ROOM = 16, 12  # around the strip of paper that they stand on, and in it
ARROWS = 62            # the same beside it where the reader's arrows lie over the frame
MOST = 0.46            # of a frame that the strip may take


class Face(NamedTuple):
    """A round place for a photo, in a book of the kind "MyFaceBooks". The same person has the same photo on all pages."""
    person: int
    x: float
    y: float
    size: float


class Frame(NamedTuple):
    width: int
    height: int
    text: str
    things: tuple  # a place by name, drawings, and effects
    options: dict  # `below`: the words stand at the lower edge. `behind`: a sound that goes on all the time. `says`: see voices.py
    x: int = 0     # of its corner on the page
    y: int = 0
    words: tuple = ()  # in their places, once they are set

    @property
    def faces(self):
        return [thing for thing in self.things if isinstance(thing, Face)]

    @property
    def scale(self):
        """Of the open frame against the page."""
        return min(SCREEN[0] / self.width, SCREEN[1] / self.height)

    def on_screen(self, x, y):
        """Where a place in the frame is when it is open."""
        across, down = SHIFTS[self.width, self.height]
        return (SCREEN[1] / 2 * self.scale + across + (x - self.width / 2) * self.scale,
                SCREEN[1] / 2 * self.scale + down + (y - self.height / 2) * self.scale)


def whole(text, *things, **options):
    """Fills its page: 1004 x 1004."""
    return Frame(1004, 1004, text, things, options)


def wide(text, *things, **options):
    """Stands across the page: 1004 x 497."""
    return Frame(1004, 497, text, things, options)


def small(text, *things, **options):
    """A quarter of the page: 497 x 497. Two stand side by side."""
    return Frame(497, 497, text, things, options)


def arrange(frames):
    """Gives the frames their places, from left to right and from top to bottom."""
    x = y = 10
    placed = []
    for frame in frames:
        placed.append(frame._replace(x=x, y=y))
        x += frame.width + 10
        if x > 1000:
            x, y = 10, y + frame.height + 10
    if (x, y) != (10, 1024) or any(frame.x + frame.width > 1014 for frame in placed):
        raise ValueError("a page is one whole frame, or two rows of a wide one or two small ones")
    return placed


def draw(frame, language):
    """What is seen in the frame, the paper before it, and the words on that in their places. Faces are empty."""
    drawings = [thing for thing in frame.things if isinstance(thing, str)]
    on = next((thing for thing in drawings if not thing.startswith("<")), "space")
    scene = "".join(place(thing, frame.width, frame.height) if not thing.startswith("<") else stands_in(on, frame.height, thing)
                    for thing in drawings)
    paper, words = caption(frame, language) if frame.text else ("", [])
    return scene + circles(frame.faces, 0.5, "#fff3d6"), paper, words


def on_page(frame, scene):
    """With round corners, which are painted over it: to cut them out takes twice as long."""
    width, height, round = frame.width, frame.height, 22
    corners = "".join(f'<path transform="translate({x} {y}) rotate({turn})" d="M-1 -1H{round}V0A{round} {round} 0 0 0 0 {round}H-1Z" fill="{PAGE}"/>'
                      for x, y, turn in ((0, 0, 0), (width, 0, 90), (width, height, 180), (0, height, 270)))
    return f'<svg x="{frame.x}" y="{frame.y}" width="{width}" height="{height}">{scene}{corners}</svg>'


def around_faces(frame, scene):
    """Only what stands around the faces, with holes through which the photos are seen."""
    return (f'<mask id="faces">{circles(frame.faces, 0.9, "#fff")}{circles(frame.faces, 0.5, "#000")}</mask>'
            f'<g mask="url(#faces)">{scene}</g>')


def circles(faces, radius, colour):
    return "".join(f'<circle cx="{face.x:g}" cy="{face.y:g}" r="{face.size * radius:g}" fill="{colour}"/>' for face in faces)


def caption(frame, language):
    """The words on a strip of paper, as large as they can be. Verses are rather smaller than broken."""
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
        raise ValueError(f"too many words for their frame: {frame.text}")
    while (narrower := set_text(frame.text, language, size, width - size))[1] == text_height:  # no word stands alone
        words, width = narrower[0], width - size
    top = frame.height - margin - height if frame.options.get("below") else margin
    words = [word._replace(x=word.x + (frame.width - width) / 2, y=word.y + top + room) for word in words]
    return (box(beside, top, frame.width - 2 * beside, height, 20 / frame.scale, "#fffdf6", 'opacity=".94"')
            + write_words(words, language, "#2f2118")), words
