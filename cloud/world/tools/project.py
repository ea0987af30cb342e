"""Writes creator projects as the app saves them: the model (arr.xml, frame.xml) and the book file.

A book is a list of pages, a page a list of panels, a panel a list of elements: image(...) and words(...), placed by their
centre, counted from the panel's top left corner.
"""
from math import floor
from typing import NamedTuple
from xml.sax.saxutils import quoteattr

START = '<?xml version="1.0" encoding="utf-8" ?>\n'


class Panel(NamedTuple):
    model: tuple    # its rectangle in the model
    frame: tuple    # the book's frame that shows it
    inside: tuple   # its rectangle in that frame
    corner: tuple   # from the frame's corner to the panel's, in units of the model
    offset: tuple   # from there to the elements' places in the model
    scale: int      # of the book against the model


# The rows of a page by kind of book.
PANELS = {
    "Single Panel Book": [[Panel((5, 5, 502, 502), (0, 0, 1024, 1024), (10, 10, 1004, 1004), (5, 5), (0, 0), 2)]],
    "Comic Book": [
        [Panel((10, 10, 497, 497), (0, 0, 512, 512), (10, 10, 497, 497), (10, 10), (0, 172), 1),
         Panel((517, 10, 497, 497), (512, 0, 512, 512), (5, 10, 497, 497), (5, 10), (512, 172), 1)],
        [Panel((10, 517, 497, 497), (0, 512, 512, 512), (10, 5, 497, 497), (10, 5), (0, 172), 1),
         Panel((517, 517, 497, 497), (512, 512, 512, 512), (5, 5, 497, 497), (5, 5), (512, 172), 1)]],
}


def image(path, x, y):
    return {"name": path, "x": x, "y": y}


def words(text, x, y):
    """Black words that wrap at 450 units, about 36 letters."""
    return {"objType": "text", "textstr": text, "x": x, "y": y, "width": 450, "height": 30 * -(-len(text) // 36)}


def tag(indent, element, end="/>", /, **attributes):
    values = (f" {key}={quoteattr(str(value))}" for key, value in attributes.items())
    return "\t" * indent + f"<{element}{''.join(values)}{end}\n"


def project(title, author, description, category, kind, pages):
    """The files of a project by name."""
    arr, frame = START + "<arr>\n", START + "<frame>\n"
    book = START + tag(0, "book", ">", version=17, published="true", platform="Android", appname="Storymint Children Book",
                       competition="false", endDate="none") + cover(title, author, description, category, kind)
    for number, page in enumerate(pages, 1):
        panels = iter(page)
        arr += tag(1, "page", ">", num=number)
        frame += tag(1, "page", ">", num=number)
        book += tag(1, "page", ">", num=number)
        used = 0
        for row_number, row in enumerate(PANELS[kind], 1):
            arr += tag(2, "panel", ">", num=row_number)
            frame += tag(2, "panel", ">", num=row_number)
            index = 0
            for side, panel in enumerate(row, 1):
                elements = next(panels, [])
                frame += tag(3, "object", **rectangle(panel))
                if elements:
                    used += 1
                    book += tag(2, "frame", ">", num=used, **dict(zip("xywh", panel.frame)))
                    book += tag(3, "obj", type="rect", **dict(zip("xywh", panel.inside)))
                for element in elements:
                    index += 1
                    arr += in_model(element, panel, index, side, len(row))
                    book += in_book(element, panel)
                book += "\t\t</frame>\n" if elements else ""
            arr += "\t\t</panel>\n"
            frame += "\t\t</panel>\n"
        arr += "\t</page>\n"
        frame += "\t</page>\n"
        book += "\t</page>\n"
    return {"arr.xml": arr + "</arr>", "frame.xml": frame + "</frame>", title.replace(" ", "_") + ".xml": book + "</book>"}


def cover(title, author, description, category, kind):
    lines = {"title": title, "author": "Created By: " + author, "description": description, "language": "en",
             "category": category, "bookType": kind, "grade": "NA", "feedback": "NA", "penName": author,
             "plot": "{bgIndex:1; charIndex:1; situationIndex:1; objIndex:1;}"}
    return (tag(1, "page", ">", num=0) + tag(2, "frame", ">", num=1, x=0, y=0, w=1024, h=1024)
            + tag(3, "obj", type="rect", x=10, y=10, w=1004, h=1004)
            + tag(3, "obj", name="Assets/CoverPage/Template1.png", x=512, y=512)
            + "".join(tag(3, "obj", type=key, textstr=value, x=0, y=0, w=0, h=0) for key, value in lines.items())
            + "\t\t</frame>\n\t</page>\n")


def rectangle(panel):
    return dict(zip(("frameX", "frameY", "frameWidth", "frameHeight"), panel.model))


def in_model(element, panel, index, side, sides):
    x, y = (element[key] + panel.corner[i] + panel.offset[i] for i, key in enumerate("xy"))
    place = dict(x=x, y=y, panelType=sides, index=index, **rectangle(panel), frameNum=side, xScale=1, yScale=1, rotation=0)
    if "name" in element:
        return tag(3, "object", name=element["name"], **place, alpha=1, isPinned="true")
    return tag(3, "object", objType="text", textstr=element["textstr"], **place, width=element["width"],
               height=element["height"], textSizeType="para2", r=0, g=0, b=0, alpha=1, isPinned="false")


def in_book(element, panel):
    place = {key: floor(element[key] + panel.corner[i]) * panel.scale for i, key in enumerate("xy")}
    scale = dict(xscale=panel.scale, yscale=panel.scale) if panel.scale != 1 else {}
    if "name" in element:
        return tag(3, "obj", name=element["name"], **place, **scale)
    return tag(3, "obj", type="para2", textstr=element["textstr"], **place, w=element["width"] * panel.scale,
               h=element["height"] * panel.scale, **scale, r=0, g=0, b=0)
