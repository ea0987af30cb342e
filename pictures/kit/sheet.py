"""A contact sheet: many pictures side by side, with their names, to compare them."""
from .album import Picture
from .letters import width_of, write

WIDTH, GAP, NAME = 1600, 16, 18


def sheet(pictures):
    """Arranges the pictures. Wide ones are shrunk to about a third of the sheet's width."""
    x, y, row = GAP, GAP, 0
    cells = []
    for picture in sorted(pictures, key=lambda picture: (picture.height, picture.path)):
        scale = min(1, WIDTH / 3.2 / picture.width)
        width, height = max(picture.width * scale, width_of(picture.path, 11)), picture.height * scale
        if x + width + GAP > WIDTH:
            x, y, row = GAP, y + row + NAME + GAP, 0
        cells.append(f'<svg x="{x}" y="{y}" width="{picture.width * scale}" height="{height}" '
                     f'viewBox="0 0 {picture.width} {picture.height}">{picture.drawing}</svg>'
                     + write([picture.path], x, y + height + NAME / 2, 11, "#ffffff", "start"))
        x, row = x + width + GAP, max(row, height)
    height = round(y + row + NAME + GAP)
    return Picture("sheet.png", WIDTH, height, '<rect width="100%" height="100%" fill="#5d7183"/>' + "".join(cells))
