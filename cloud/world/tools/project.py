"""Writes creator projects byte for byte as the app saves them: the model (arr.xml, frame.xml) and the book
file.

A book is a list of pages, and a page a list of frames, from left to right and from top to bottom: four in a
comic, one in the other kinds. A wide(...) frame of a comic fills a row. A frame is a list of elements, from
the back to the front: image(...), character(...) and words(...). Their positions are those of their centre
(of a character: its feet), from the frame's top left corner. A comic's squares measure 497, its wide frames
1004 by 497, a single panel 502 and a whole page 1004."""
from math import floor

START = '<?xml version="1.0" encoding="utf-8" ?>\n'
WHOLE_PAGE = (0, 0, 1024, 1024), (10, 10, 1004, 1004)
# Maps the rectangle of a frame in the model to its two rectangles in the book file: that of the tag <frame>,
# and that of the <obj> inside it, which is relative to the <frame>.
POSITIONS = {
    (10, 10, 497, 497): ((0, 0, 512, 512), (10, 10, 497, 497)),
    (517, 10, 497, 497): ((512, 0, 512, 512), (5, 10, 497, 497)),
    (10, 517, 497, 497): ((0, 512, 512, 512), (10, 5, 497, 497)),
    (517, 517, 497, 497): ((512, 512, 512, 512), (5, 5, 497, 497)),
    (10, 10, 1004, 497): ((0, 0, 1024, 512), (10, 10, 1004, 497)),
    (10, 517, 1004, 497): ((0, 512, 1024, 512), (10, 5, 1004, 497)),
    (5, 5, 502, 502): WHOLE_PAGE,
    (10, 10, 1004, 1004): WHOLE_PAGE,
}


# ---- The elements of a page ----

def image(path, x, y, scale=1, turn=0, alpha=1, pinned=False, effect=None):
    """`scale`: a number or (x, y); negative values mirror. `effect`: the result of moves(...)."""
    return dict(kind="picture", name=path, x=x, y=y, **pose(scale, turn, alpha), pinned=pinned, effect=effect)


def character(name, animation, x, y, scale=1, turn=0, alpha=1, pinned=False, effect=None):
    """A character from the folder SpineAnimation/Spine. The app offers characters only in comics and single
    panels. An effect of a character has the name of one of its animations."""
    folder = "SpineAnimation/Spine/" + name
    return dict(kind="character", assetsPath=folder + "/Images", jsonPath=folder + "/skeleton.json", animation=animation, x=x, y=y,
                **pose(scale, turn, alpha), pinned=pinned, effect=effect)


def words(text, x, y, size="para2", colour=(0, 0, 0), width=450, height=None, turn=0):
    """`width`: the words wrap there; 450 units are about 36 letters."""
    return dict(kind="text", textstr=clean(text), x=x, y=y, **pose(1, turn, 1), size=size, colour=colour, width=width,
                height=height or 30 * -(-len(text) // 36), pinned=False, effect=None)


def moves(name, by=(0, 0), time=1000, delay=0, alpha=(1, 1), grows=1):
    """A recorded effect that moves an element by `by` units; `time` and `delay` in ms."""
    return dict(name=name, by=by, time=time, delay=delay, alpha=alpha, grows=grows)


def wide(*elements):
    return ("wide", list(elements))


def pose(scale, turn, alpha):
    across, down = scale if isinstance(scale, tuple) else (scale, abs(scale))
    return dict(xScale=across, yScale=down, rotation=turn, alpha=alpha)


# ---- The files ----

def project(title, author, description, category, kind, pages, *, name=None, published=True, competition=False, endDate="none",
            language="en"):
    """Returns the files of a project. `name` is the name of its folder and of its book file."""
    arr, frame = START + "<arr>\n", START + "<frame>\n"
    book = START + tag(0, "book", ">", version=17, published=flag(published), platform="Android",
                       appname="Storymint Children Book", competition=flag(competition), endDate=endDate)
    book += cover({"title": clean(title), "author": "Created By: " + author, "description": clean(description), "language": language,
                   "category": category, "bookType": kind, "grade": "NA", "feedback": "NA", "penName": clean(author),
                   "plot": "{bgIndex:1; charIndex:1; situationIndex:1; objIndex:1;}"})
    for number, page in enumerate(pages, 1):
        arr += tag(1, "page", ">", num=number)
        frame += tag(1, "page", ">", num=number)
        book += tag(1, "page", ">", num=number)
        used = 0
        for row_number, row in enumerate(rows(kind, page), 1):
            arr += tag(2, "panel", ">", num=row_number)
            frame += tag(2, "panel", ">", num=row_number)
            index = 0
            for side, (rectangle, elements) in enumerate(row, 1):
                frame += tag(3, "object", **framed(rectangle))
                if not elements:
                    continue
                used += 1
                outside, inside = POSITIONS[rectangle]
                book += tag(2, "frame", ">", num=used, **area(outside)) + tag(3, "obj", type="rect", **area(inside))
                characters = 0
                for element in elements:
                    index += 1
                    characters += element["kind"] == "character"
                    placed = place(element, rectangle)
                    arr += in_model(placed, rectangle, index, side, len(row))
                    book += in_book(placed, rectangle, characters)
                book += "\t\t</frame>\n"
            arr += "\t\t</panel>\n"
            frame += "\t\t</panel>\n"
        arr += "\t</page>\n"
        frame += "\t</page>\n"
        book += "\t</page>\n"
    return {"arr.xml": arr + "</arr>", "frame.xml": frame + "</frame>",
            (name or title.replace(" ", "_")) + ".xml": book + "</book>"}


def rows(kind, page):
    """Returns the rows of a page, as lists of (rectangle, elements)."""
    if kind != "Comic Book":
        return [[((5, 5, 502, 502) if kind == "Single Panel Book" else (10, 10, 1004, 1004), page[0] if page else [])]]
    frames, found = list(page), []
    for top in (10, 517):
        if frames and isinstance(frames[0], tuple):
            found.append([((10, top, 1004, 497), frames.pop(0)[1])])
        else:
            found.append([((left, top, 497, 497), frames.pop(0) if frames else []) for left in (10, 517)])
    return found


def tag(indent, element, end="/>", /, **attributes):
    values = (f' {key}="{escaped(value) if isinstance(value, str) else f"{value:.14g}"}"' for key, value in attributes.items())
    return "\t" * indent + f"<{element}{''.join(values)}{end}\n"


def escaped(text):
    return text.replace('"', "&quot;").replace("<", "&lt;")


def clean(text):
    """Replaces the same characters as the app does in a text that a child has typed."""
    return text.translate(str.maketrans('\n"&\\<>', " ',///"))


def flag(value):
    return "true" if value else "false"


def cover(lines):
    return (tag(1, "page", ">", num=0) + tag(2, "frame", ">", num=1, x=0, y=0, w=1024, h=1024)
            + tag(3, "obj", type="rect", x=10, y=10, w=1004, h=1004)
            + tag(3, "obj", name="Assets/CoverPage/Template1.png", x=512, y=512)
            + "".join(tag(3, "obj", type=key, textstr=value, x=0, y=0, w=0, h=0) for key, value in lines.items())
            + "\t\t</frame>\n\t</page>\n")


def framed(rectangle):
    return dict(zip(("frameX", "frameY", "frameWidth", "frameHeight"), rectangle))


def area(rectangle):
    return dict(zip("xywh", rectangle))


# ---- Places ----

def place(element, rectangle):
    """Returns the element with its position in the model. This is its position on the page, except for y in a
    comic. A comic's page has one row of frames in its upper half and one in its lower half. There, y is the
    distance from the upper edge of the element's half, plus 172."""
    left, top, _, height = rectangle
    placed = {**element, "x": left + element["x"], "y": top + element["y"]}
    if height == 497:
        placed["y"] += 172 - 512 * (top > 512)
    return placed


def model_effect(element, rectangle):
    """Returns the element's pose at the start and at the end of its effect. The positions are those on the
    screen when the frame is open in the editor, not those on the page."""
    effect = element["effect"]
    x, y = (0, 0) if rectangle[3] == 497 else (256, 172)
    x, y = x + element["x"], y + element["y"]
    return dict(startX=x, startY=y, endX=x + effect["by"][0], endY=y + effect["by"][1],
                startAlpha=effect["alpha"][0], endAlpha=effect["alpha"][1],
                startScaleX=element["xScale"], startScaleY=element["yScale"],
                endScaleX=element["xScale"] * effect["grows"], endScaleY=element["yScale"] * effect["grows"])


def in_model(element, rectangle, index, side, sides):
    kind, effect = element["kind"], element["effect"]
    identity = {"picture": ("name",), "character": ("assetsPath", "jsonPath", "animation"), "text": ("textstr",)}[kind]
    written = dict(objType="text") if kind == "text" else {}
    written.update((key, element[key]) for key in identity)
    written.update(x=element["x"], y=element["y"], panelType=sides, index=index, **framed(rectangle), frameNum=side,
                   xScale=element["xScale"], yScale=element["yScale"], rotation=element["rotation"])
    if kind == "text":
        written.update(width=element["width"], height=element["height"], textSizeType=element["size"],
                       **dict(zip("rgb", element["colour"])))
    written.update(alpha=element["alpha"])
    if effect:
        written.update(animated(element), effectName=effect["name"], **(dict(pngName=element["name"]) if kind == "picture" else {}),
                       **model_effect(element, rectangle), transitTime=effect["time"], delay=effect["delay"])
    return tag(3, "object", **written, isPinned=flag(element["pinned"]))


def animated(element):
    return dict(isAnimated="true", animationType="Static" if element["kind"] == "picture" else "Spine")


def in_book(element, rectangle, character_number):
    kind, effect = element["kind"], element["effect"]
    left, _, width, height = rectangle
    times = 2 if height == 502 else 1
    # Still pictures and texts have positions relative to the frame's corner. Characters and everything that
    # moves have positions on the reader's screen, where the frame is shown zoomed.
    from_left, from_top = (512 if left > 512 else 0), (172 if height == 497 else 0)
    zoom, x0, y0 = (0.66, 170, 0) if height > 497 else (1, 0, 86) if width > 497 else (1.33, 170, 0)

    def x(value, less=from_left):
        return floor(value - less) * times * zoom + x0

    def y(value, less=from_top):
        return floor(value - less) * times * zoom + y0

    if kind != "character" and not effect:
        written = dict(name=element["name"]) if kind == "picture" else dict(type=element["size"], textstr=element["textstr"])
        written.update(x=floor(element["x"] - from_left) * times, y=floor(element["y"] - from_top) * times)
        if kind == "text":
            written.update(w=floor(element["width"]) * times, h=floor(element["height"]) * times)
        written.update((key.lower(), abs(element[key]) * times) for key in ("xScale", "yScale") if times > 1 or abs(element[key]) != 1)
        written.update((flip, "yes") for flip, key in (("xflip", "xScale"), ("yflip", "yScale")) if element[key] < 0)
        written.update((key, element[key]) for key, usual in (("rotation", 0), ("alpha", 1)) if element[key] != usual)
        if kind == "text":
            written.update((key, floor(part * 255)) for key, part in zip("rgb", element["colour"]))
        return tag(3, "obj", **written)

    written = animated(element)
    if kind == "character":
        written.update(animIndex=f"id{character_number}", onStart="true", exitDelay=0, onExit=0, spineLoop="true",
                       stopAnimAfterTransit="true", assetsPath=element["assetsPath"], jsonPath=element["jsonPath"],
                       animation=effect["name"] if effect else element["animation"])
        if not effect:
            if height == 1004:  # a still character on a full page
                x0, from_left, from_top = 0, 256, 172
            return tag(3, "obj", **written, startX=x(element["x"], from_left), startY=y(element["y"], from_top),
                       xScaleStart=element["xScale"] * times * zoom, yScaleStart=element["yScale"] * times * zoom,
                       rotation=element["rotation"], startAlpha=element["alpha"], delay=0, transitTime=0)
    else:
        written.update(effectName=effect["name"], pngName=element["name"])
    less = (256, 172) if height > 497 else (from_left, from_top)
    ways = model_effect(element, rectangle)
    for key, value in ways.items():
        if key in ("startX", "endX"):
            ways[key] = x(value, less[0])
        elif key in ("startY", "endY"):
            ways[key] = y(value, less[1])
        elif "Scale" in key:
            ways[key] = value * times * zoom
    written.update({key: ways.pop(key) for key in ("startX", "startY", "endX", "endY")}, rotation=element["rotation"])
    if kind == "character":
        ways = {{"startScaleX": "xScaleStart", "startScaleY": "yScaleStart", "endScaleX": "xScaleEnd",
                 "endScaleY": "yScaleEnd"}.get(key, key): value for key, value in ways.items()}
    return tag(3, "obj", **written, **ways, transitTime=effect["time"] + (100 if kind == "character" else 0), delay=effect["delay"])
