"""Builds a book: draws its pages, synthesizes the narrator's voice, and writes the package that the reader
opens."""
import base64
import inspect
import json
import re
from types import SimpleNamespace

import store
from kit import box, picture
from kit.finished import update
from kit.letters import fit, wrap, write
from kit.places import place
from studio import TOOLS, VOICE, packed, record
from voice import speak

from . import effects, quizzes, voices
from .pages import PAGE, Face, around_faces, arrange, draw, on_page
from .stills import still
from tags import tag

BEFORE = 400  # ms before the narrator begins, while the frame opens
AFTER = 1500  # ms from the last word to the next frame, in books that turn their own pages

about = SimpleNamespace(pages=[], animated=False)


def book(title, category, author, description, *, kind="TextEffect", language="en", pace=0.8, featured=False):
    """Sets the properties of the book. Each book begins with this call. `pace`: the speed of the narrator;
    0.75 suits the youngest."""
    about.__dict__.update(locals())


def cover(*drawing, colour="#d9542b", middle=170):
    """The first page, with the title centred at the height `middle`."""
    size, lines = fit(about.title, 900, 300, 120)
    for width in range(900, 300, -20):  # makes the lines nearly equally long
        narrower = wrap(about.title, size, width)
        lines = narrower if len(narrower) == len(lines) else lines
    by = [about.author]

    def title(middle):
        rim = write(lines, 512, middle, size, "#fff")
        return (f'<g stroke="#fff" stroke-width="{size * 0.22:g}" stroke-linejoin="round">{rim}</g>'
                + write(lines, 512, middle, size, colour))

    ground, *figures = (place(thing) if not thing.startswith("<") else thing for thing in drawing)
    scene = ground + "".join(figures)
    drawn = (scene + title(middle) + f'<g stroke="#fff" stroke-width="10" stroke-linejoin="round">{write(by, 512, 972, 40, "#fff")}</g>'
             + write(by, 512, 972, 40, "#47301c"))
    picture("pages/page0.jpg", 1024, 1024, drawn)
    # The store writes the title over the lower third of the icon. The icon has its own title there, too, for
    # places that show it alone. So the figures are moved up, and the ground is extended below them.
    up, end = 290, 1024
    more = f'<svg y="{end - up - 20}" width="{end}" height="{up + 20}" viewBox="0 {end - 0.6} {end} 0.5" preserveAspectRatio="none">{ground}</svg>'
    picture("icon.jpg", 150, 150, f'<g transform="scale({150 / 1024})">{more}'
            f'<svg y="{-up}" width="{end}" height="{end}">{scene}</svg>{title(850)}</g>', scales=(1,))


def page(*frames):
    """Adds a page: one whole frame, or two rows, each with one wide or two small frames."""
    number, drawings, closed, shown = len(about.pages) + 1, [], [], []
    for frame in arrange(frames):
        effects.check_spoken(frame.text, about.language)
        behind, paper, words = draw(frame, about.language)
        frame = frame._replace(words=words)
        moving = [thing(frame) if callable(thing) else thing for thing in frame.things if not isinstance(thing, str | Face)]
        # A thing that starts another effect ("callOtherEffect") blinks at first. It is also drawn into the
        # page's picture, so that it always hides what is behind it.
        hiders = "".join(still(effect, frame) for effect in moving if effect.name == "callOtherEffect")
        scene = behind + hiders + paper
        if frame.faces:
            moving.insert(0, effects.effect("CaptureSelfImage", pageNum=number, frameNum=len(shown) + 1, x=frame.width / 2, y=frame.height / 2,
                                            bgImg=effects.art(frame.width, frame.height, around_faces(frame, scene))))
        if frame.text and about.kind != "Text" and not {effect.name for effect in moving} & {"MultiObjectTouch", "callOtherEffect"}:
            # The effect that `answers` returns makes the figures respond to touches. Photos, and words that
            # can be touched, may be in front of a figure. This effect is the first in the list, so it is
            # below them, and they get their own touches.
            moving = voices.answers(frame, moving, about.language) + moving
        elif frame.options.get("says"):
            raise ValueError(f"page {number}: 'says' needs a frame with text, and nothing else to touch in it")
        names = [effect.name for effect in moving if not effect.word and effect.name not in effects.SEVERAL]
        if len(names) > len({*names}):
            raise ValueError(f"page {number}: only one effect of each name can run at a time: {', '.join(names)}")
        if moving and about.kind == "Text":
            raise ValueError(f"page {number}: a book of the kind Text can't have effects")
        about.animated |= bool({effect.name for effect in moving} - effects.TOUCHED)
        drawings.append(on_page(frame, scene))
        closed.append(on_page(frame, behind + "".join(still(effect, frame) for effect in moving) + paper))
        shown.append((frame, [(effect.word, effect.element(frame)) for effect in moving]))
        if "behind" in frame.options:
            effects.add_sound(frame.options["behind"], loop=True)
    # Pages without text are for games, which cover the page's picture. So it needs no high resolution.
    picture(f"pages/page{number}.jpg", 1024, 1024, box(0, 0, 1024, 1024, 0, PAGE), *drawings,
            scales=(1, 2) if any(frame.text for frame in frames) else (1,))
    # The reader shows this second picture while no frame is open. Only books of the kind TextEffect need it,
    # because in all other books with effects, a frame is always open.
    if closed != drawings and about.kind == "TextEffect":
        picture(f"pages/page{number}_still.jpg", 1024, 1024, box(0, 0, 1024, 1024, 0, PAGE), *closed, scales=(1,))
    about.pages.append(shown)


# ---- The narrator ----

def read_aloud(asked, target):
    speech = speak(*json.loads(asked))
    sound = packed(speech.samples, speech.rate, ["-t", "mp3", "-C", "-7.2"], VOICE)
    target.write_text(json.dumps({"mp3": base64.b64encode(sound).decode(), "words": speech.words,
                                  "length": len(speech.samples) / speech.rate}))


def narrate(folder):
    """Returns the speech of all frames that the narrator reads, by names such as "p1_f2" (page 1, frame 2). A
    speech has the compressed sound and the times of its words."""
    asked = {f"p{p}_f{f}.json": json.dumps([frame.text, about.language, about.pace])
             for p, page in enumerate(about.pages, 1) for f, (frame, *_) in enumerate(page, 1) if frame.text and about.kind != "Text"}
    update(folder, "speech", {name: TOOLS + inspect.getsource(read_aloud) + text for name, text in asked.items()},
           lambda name, target: read_aloud(asked[name], target))
    return {name[:-5]: json.loads((folder / name).read_text()) for name in asked}


# ---- The package ----

def segment(name, frame, moving, heard):
    """Returns the only segment of a frame. If a frame had several segments, the reader would play the child's
    recording once for each of them."""
    elements, waiting = [], [one for one in moving if one[0]]
    now = [element for word, element in moving if not word]
    times = heard["words"] if heard else []
    for word, (start, end), after in zip(frame.words, times, [*times[1:], (1e9, 0)]):
        mine = [one for one in waiting if one[0] == word.bare][:1]
        waiting = [one for one in waiting if one not in mine]
        x, y = frame.on_screen(*word.middle)
        # The reader marks each word from its start to its end. If the next word starts less than 0.15 s
        # later, the mark stays until then. Otherwise it would flicker.
        elements.append(tag("word", dict(text=word.text, start=round(start * 1000), x=round(x, 1), y=round(y, 1),
                                         end=round((after[0] if after[0] - end < 0.15 else end) * 1000)),
                            *(element for _, element in mine)))
    if waiting:
        raise ValueError(f"an effect starts at the word {waiting[0][0]!r}, which is not in {frame.text!r}")
    if about.kind == "AutoPlayBooks":
        length = heard["length"] * 1000 if heard else 2000
        now.append(tag("effect", dict(effectName="none", effectType="page", autoNextTimer=round(BEFORE + length + AFTER))))
    # An effect can follow the narrator. For example, the time "word 3 500" means 500 ms after the start of
    # word 3. Words are counted from 0.
    now = [re.sub('"word ([0-9]+) ([0-9]+)"', lambda asked: f'"{round(BEFORE + times[int(asked[1])][0] * 1000) + int(asked[2])}"', element)
           for element in now]
    sound = {"sndname": f"sounds/{name}.mp3", "snddelay": BEFORE} if heard else {}
    if "behind" in frame.options:
        sound["bgsndname"] = effects.add_sound(frame.options["behind"], loop=True)
    return tag("segment", {}, *elements, tag("sound", sound, *now))


def photo_slots():
    """Returns image_data.xml: the places for photos in all frames."""
    photo_width, empty_width = 216, 200  # the widths of a photo and of the app's picture for an empty place
    pages, sizes = "", {}
    for page in about.pages:
        frames = ""
        for frame, *_ in page:
            slots = ""
            for face in frame.faces:
                x, y = (round(place, 2) for place in frame.on_screen(face.x, face.y))
                size = face.size * frame.scale
                if not 0.98 < size / sizes.setdefault(face.person, size) < 1.02:
                    raise ValueError(f"all photos of {face.person} need the same size, but one in {frame.text!r} differs")
                slots += tag("image", dict(num=face.person, name="nil", x=x, y=y, xScale=round(size / photo_width, 3), yScale=round(size / photo_width, 3),
                                           defaultImg="res/face", defaultX=x, defaultY=y, defaultScaleX=round(size / empty_width, 3),
                                           defaultScaleY=round(size / empty_width, 3)))
            frames += tag("frame", {}, slots)
        pages += tag("page", {}, frames)
    return tag("book", {}, pages)


def give(world):
    """Called by the build when all pictures are drawn."""
    spoken = narrate(world.drawn / "speech")
    update(world.drawn, "sounds", {file: f"{TOOLS} {sound}" for file, sound in effects.noises.items()},
           lambda file, target: record(effects.noises[file], target))
    output, coordinates = "", ""
    for p, page in enumerate(about.pages, 1):
        output += tag("page", {}, *(tag("frame", {}, segment(f"p{p}_f{f}", *frame, spoken.get(f"p{p}_f{f}")))
                                    for f, frame in enumerate(page, 1)))
        coordinates += tag("page", {}, *(tag("frame", dict(x=frame.x, y=frame.y, w=frame.width, h=frame.height)) for frame, *_ in page))
    package = {str(file.relative_to(world.drawn)): file.read_bytes() for file in sorted(world.drawn.rglob("*/*.*"))
               if file.parent.name != "speech"}
    package |= {f"sounds/{name}.mp3": base64.b64decode(heard["mp3"]) for name, heard in spoken.items()}
    package["coordinates.xml"] = tag("book", {}, coordinates)
    if about.kind != "Text":
        package["output.xml"] = tag("book", {}, output)
    if about.kind == "MyFaceBooks":
        package["image_data.xml"] = photo_slots()
    if quizzes.asked:
        package["quiz.xml"] = tag("quiz", {}, *quizzes.asked)
    store.publish(world, world.name, package, (world.drawn / "icon.jpg").read_bytes(), author=about.author,
                  title=about.title + " - Animated" * about.animated, description=about.description, category=about.category,
                  language=about.language, kind=about.kind, featured=about.featured)
