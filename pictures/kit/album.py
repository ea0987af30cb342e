"""The album: all pictures that the tables define, by the path from which the app loads them."""
import re
from typing import NamedTuple


# This attribute marks a character in a drawing. Books use it to make the character respond to touches. SVG
# has no such attribute, so `svg` removes it.
WHO = ' who="[^"]*"'


class Picture(NamedTuple):
    path: str
    width: int
    height: int
    drawing: str  # SVG elements, in the picture's own units
    scales: tuple = (1, 2)  # 2: for high-resolution screens

    def svg(self):
        return (f'<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" '
                f'width="{self.width}" height="{self.height}" viewBox="0 0 {self.width} {self.height}">'
                f'{re.sub(WHO, "", self.drawing)}</svg>')


album = {}
files = {}  # text files that belong to the pictures, by path


def picture(path, width, height, *drawing, **more):
    """Adds a picture to the album. The parts of the drawing are painted in the given order."""
    if path in album:
        raise ValueError(f"{path} is drawn twice")
    album[path] = Picture(path, width, height, "".join(drawing), **more)


def stretched(path, width, height, across, down, *drawing):
    """Adds a picture that a screen stretches by these factors. width x height is the size on the screen."""
    picture(path, round(width / across), round(height / down), f'<g transform="scale({1 / across:.5g} {1 / down:.5g})">',
            *drawing, "</g>")


def file(path, text):
    files[path] = text
