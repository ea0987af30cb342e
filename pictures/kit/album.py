"""The album: every picture that a table has asked for, by the path under which the app loads it."""
import re
from typing import NamedTuple


WHO = ' who="[^"]*"'  # see drawings.py


class Picture(NamedTuple):
    path: str
    width: int
    height: int
    drawing: str  # SVG elements, in the picture's own units
    scales: tuple = (1, 2)  # 2: sharp on fine screens, too

    def svg(self):
        return (f'<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" '
                f'width="{self.width}" height="{self.height}" viewBox="0 0 {self.width} {self.height}">'
                f'{re.sub(WHO, "", self.drawing)}</svg>')


album = {}
files = {}  # what stands beside the pictures, by path


def picture(path, width, height, *drawing, **more):
    """Puts a picture into the album. Parts of the drawing are painted in the order given."""
    if path in album:
        raise ValueError(f"{path} is drawn twice")
    album[path] = Picture(path, width, height, "".join(drawing), **more)


def stretched(path, width, height, across, down, *drawing):
    """A picture that a screen stretches by these factors: drawn as it shall look there, width x height."""
    picture(path, round(width / across), round(height / down), f'<g transform="scale({1 / across:.5g} {1 / down:.5g})">',
            *drawing, "</g>")


def file(path, text):
    files[path] = text
