"""The effects on the pages of books. The scripts that describe the books give positions in units of a frame,
and contain drawings and sounds instead of file names. This module converts both to what the app expects."""
import hashlib
import re
from typing import NamedTuple

from kit import picture, put
from kit.album import album
from studio import Part
from voice import PRONUNCIATIONS, spoken_form

from tags import tag

# These fill the whole screen, and their positions and lengths are in its units.
ACTIVITIES = set("MagicPaint Paint Puzzle Scrabble CrossWord SpotTheDifference MemoryGame Counting ConnectTheDots TraceTest "
                 "TraceFullPage Trace Identify SpellTest spellGamePlay".split())

# The values that each effect requires, except for activities and quizzes.
EFFECTS = {
    "none": "", "CampFire": "pngName xMin xMax yMin yMax", "AppsPromotion": "pngName x y", "sequentialSndPlay": "",
    "WordByWordTouch": "", "WordHighlight": "", "ParaHighlight": "", "MultiObjectTouch": "", "WordDetection": "",
    "playCreatorAnimation": "", "CreatorPreview": "", "Animation": "", "CaptureSelfImage": "pageNum frameNum bgImg x y",
    "leafFall": "pngName pngNum xMin xMax yMin yMax", "leafRise": "pngName pngNum xMin xMax yMin yMax",
    "leafBlow": "pngName pngNum xMin xMax yMin yMax direction rotation endYRange", "gemsFall": "pngName pngNum xMin xMax yMax x y",
    "collect": "pngName pngNum xMin xMax yMin yMax x y", "magicStars": "pngName pngNum xMin xMax yMin yMax x y",
    "tears": "pngName x1Min x1Max y1Min y1Max x2Min x2Max y2Min y2Max rate",
    **dict.fromkeys(("leftToRight", "rightToLeft", "topToDown", "downToTop"), "pngName startX startY endX endY transitTime"),
    "bam": "pngName x y transitTime", "blink": "pngName x y rate loop", "fly": "pngName startX startY transitTime endYRange",
    "transitScale": "pngName startX startY endX endY endScaleX endScaleY delay transitTime",
    "transitNBackScale": "pngName startX startY endX endY startScaleX startScaleY endScaleX endScaleY transitTime",
    "transitDissolve": "pngName1 pngName2 x1 y1 x2 y2 startAlpha1 endAlpha1 startAlpha2 endAlpha2",
    "flip": "image1 image2 x y", "flipAndMove": "image1 image2 startX startY endX endY transitTime",
    "rockingChair": "chairImg x y xReference yReference rotation rateTime loop",
    "spriteSheet": "pngName x y frameW frameH frameNum rateTime loopNum", "callOtherEffect": "touchImg touchImgX touchImgY callEffectName",
    "fire": "x y", "star": "x y", "wisp": "x y",
    **dict.fromkeys(ACTIVITIES, ""), "quiz": ""}
# For these, the reader expects the picture's name with its ending.
WHOLE_NAMES = {"MagicPaint", "Paint", "Puzzle", "playCreatorAnimation", "CreatorPreview", "ConnectTheDots", "TraceTest", "MemoryGame",
               "CrossWord", "Trace", "TraceFullPage", "SpotTheDifference bgImg", "Counting pngName"}
ON_SCREEN = ACTIVITIES | {"CreatorPreview", "quiz"}
SEVERAL = {"none", "playCreatorAnimation", "Animation"}  # can run several times at once, all others only once
NUMBERED = {name for name, needs in EFFECTS.items() if "pngNum" in needs} | {"tears"}  # their `pngName` stands for numbered pictures
TOUCHED = {"MultiObjectTouch", "WordByWordTouch", "WordDetection", "callOtherEffect", "AppsPromotion"}

# Positions and lengths, which the reader expects in units of the screen. Some names have another meaning in
# some effects.
MEASURES = {
    **dict.fromkeys("x x1 x2 startX endX touchImgX overX overlayPngX bgX xMin xMax x1Min x1Max x2Min x2Max textX".split(), "across"),
    **dict.fromkeys("y y1 y2 startY endY touchImgY overY overlayPngY bgY yMin yMax y1Min y1Max y2Min y2Max textY".split(), "down"),
    **dict.fromkeys("w h font fontSize xScaleStart xScaleEnd yScaleStart yScaleEnd".split(), "length"),
    "leafBlow endYRange": "down", "fly endYRange": "length", "tears rate": "length"}


class Art(NamedTuple):
    """A picture drawn for an effect, in the units of its frame."""
    width: float
    height: float
    drawings: tuple  # if several: one at random, or the frames of a film


def art(width, height, *drawings):
    return Art(width, height, drawings)


def icons(names, size, **more):
    """icons("maple-leaf fallen-leaf", 60): one of them is chosen at random."""
    return Art(size, size, tuple(put(name, size / 2, size / 2, size, **more) for name in names.split()))


class Effect(NamedTuple):
    name: str
    values: dict
    parts: tuple   # its child elements: (name, values)
    word: str = ""  # it starts when the narrator reads this word

    def element(self, frame):
        """Returns the effect's element in the book's file."""
        if self.name in TOUCHED:
            for values in (self.values, *(values for _, values in self.parts)):
                check_touched(frame, self.name, values)
        check_arrival(frame, self.values)
        start = {"effectName": self.name, "effectType": "word" if self.word else "page"}
        return tag("effect", start | on_screen(frame, self.values.get("callEffectName", self.name), self.values),
                   *(tag(name, on_screen(frame, self.name, values)) for name, values in self.parts))


def effect(name, *parts, **values):
    """Any of the reader's effects. The values have the same names and meanings as in the book's file."""
    if name not in EFFECTS:
        raise ValueError(f"there is no effect {name}")
    drawn = {"pngNum", "frameW", "frameH", "frameNum"} if any(isinstance(value, Art) for value in values.values()) else set()
    if missing := {*EFFECTS[name].split()} - values.keys() - drawn:
        raise ValueError(f"{name} needs {', '.join(sorted(missing))}")
    return Effect(name, values, parts)


def on(word, start):
    """An effect that starts at a word of its frame: on("sun", shines(300, 200))."""
    return lambda frame: (start(frame) if callable(start) else start)._replace(word=word)


def on_screen(frame, name, values):
    """Converts the values to what the reader expects."""
    found = {}
    for key, value in values.items():
        measure = MEASURES.get(f"{name} {key}", MEASURES.get(key)) if name not in ON_SCREEN else None
        if isinstance(value, Art):
            found |= files_of(value, 1 if name in ON_SCREEN else frame.scale, name, key)
        elif isinstance(value, Part):
            found[key] = add_sound(value)
        elif type(value) is tuple:  # a list, each item of which ends with ";"
            found[key] = "".join(f"{on_screen(frame, name, {key: item})[key]};" for item in value)
        elif measure:
            found[key] = round({"across": frame.on_screen(value, 0)[0], "down": frame.on_screen(0, value)[1],
                                "length": value * frame.scale}[measure], 2)
        else:
            found[key] = value
    return found


def files_of(art, scale, effect, key):
    """Draws the art at its size on the screen: as one picture, as numbered pictures, or as the frames of a
    film."""
    numbered, film = (effect in NUMBERED and key == "pngName", "frameW" in EFFECTS[effect])
    width, height = round(art.width * scale), round(art.height * scale)
    name = "art" + digest(art, width, numbered)
    drawings = [f'<svg x="{i * width if film else 0}" width="{width}" height="{height}" viewBox="0 0 {art.width} {art.height}" '
                f'preserveAspectRatio="none">{drawing}</svg>' for i, drawing in enumerate(art.drawings)]
    if numbered:
        for number, drawing in enumerate(drawings, 1):
            draw_once(f"{name}{number}", width, height, drawing)
        return {key: name, "pngNum": len(drawings)}
    if len(drawings) > 1 and not film:
        raise ValueError(f"{effect} needs exactly one drawing")
    draw_once(name, width * len(drawings), height, *drawings)
    folder = "Project/" if effect == "CreatorPreview" else "effects/" if effect in ("Trace", "TraceFullPage") else ""
    return {key: folder + name + ".png" * bool({effect, f"{effect} {key}"} & WHOLE_NAMES)} | (
        {"frameW": width, "frameH": height, "frameNum": len(drawings)} if film else {})


def draw_once(name, *more):
    if f"effects/{name}.png" not in album:
        picture(f"effects/{name}.png", *more)


def check_touched(frame, name, values):
    """Raises an error if something to touch covers the reader's own buttons."""
    x, y = (values.get(f"touchImg{axis}", values.get(axis.lower())) for axis in "XY")
    if x is None:
        return
    size = next((value for value in values.values() if isinstance(value, Art)), (values.get("w", 1), values.get("h", 1)))
    left, top = frame.on_screen(x - size[0] / 2, y - size[1] / 2)
    right, bottom = frame.on_screen(x + size[0] / 2, y + size[1] / 2)
    for control, (a, b, c, d) in CONTROLS.items():
        if left < c and right > a and top < d and bottom > b:
            raise ValueError(f"{name} covers the {control}")


def check_arrival(frame, values):
    """Raises an error if a moving thing ends partly outside its frame. It has to be either completely inside
    or off the screen."""
    drawing = values.get("pngName", values.get("image1"))
    if "endX" not in values or "removeOnComplete" in values or not isinstance(drawing, Art):
        return
    width, height = (drawing[i] * values.get(f"endScale{axis}", 1) / 2 for i, axis in enumerate("XY"))
    x, y, air = values["endX"], values["endY"], 0.84  # drawings don't fill their picture completely
    left, top = frame.on_screen(x - width, y - height)
    right, bottom = frame.on_screen(x + width, y + height)
    if right <= 0 or left >= 1024 or bottom <= 0 or top >= 684:
        return
    if not (air * width <= x <= frame.width - air * width and air * height <= y <= frame.height - air * height):
        raise ValueError(f"the drawing that moves to {x:g}, {y:g} ends partly outside its frame: {frame.text}")


CONTROLS = {"home button": (949, 0, 1024, 75), "arrow back": (0, 65, 55, 170), "arrow on": (969, 65, 1024, 170)}


# ---- Sounds ----

noises = {}  # by file: the parts of a sound, and whether it is a loop


def add_sound(*parts, loop=False):
    """Adds a sound to the book, and returns its file. The file's name ends in _lp if the sound is a loop, and
    in _soft if it is a quiet chime under the narrator's voice."""
    for part in parts:
        if part.instrument == "say":
            check_spoken(part.given[0], part.named.get("language", "en"))
    kind = "_lp" if loop else "_soft" if all(part.beneath for part in parts) else ""
    file = f"sounds/{digest(parts, loop)}{kind}.mp3"
    noises[file] = parts, loop
    return file


def check_spoken(text, language):
    """Raises an error for words without a vowel that the voice doesn't know, since it would spell them: the
    German "Pst!" becomes "pee ess tee"."""
    for word in map(spoken_form, text.split()):
        bare = word.strip(".,;:!?")
        if re.fullmatch("(?i)[b-df-hj-np-tv-xz]{2,}", bare) and not (language == "en" and bare.lower() in PRONUNCIATIONS):
            raise ValueError(f"{bare!r} would be spelled letter by letter: give its spoken form behind a bar")


def digest(*things):
    return hashlib.md5(repr(things).encode()).hexdigest()[:10]
