"""Draws the moving things of a frame as still pictures. The reader shows them on the page while no frame is
open."""
import random
import textwrap

from kit import put, write

from .effects import Art

ACROSS = {"leftToRight", "rightToLeft", "topToDown", "downToTop", "flipAndMove"}
SWARMS = {"leafFall", "leafRise", "leafBlow"}
# For each animated animal: a drawing that looks like it, and the drawing's size if the animal isn't scaled.
PUPPETS = {"crab": ("crab", 352), "fish": ("tropical-fish", 550), "bee": ("honeybee", 320), "dolphin": ("dolphin", 435), "snail": ("snail", 333),
           "turtle": ("turtle", 550)}


def still(effect, frame):
    """Returns the still picture of an effect, or an empty text if it has none, such as a game or a sound."""
    values, name = effect.values, effect.name
    if values.get("removeOnComplete"):
        return ""
    if name in ACROSS:
        picture = values.get("pngName") or values["image1"]
        return shown(picture, *on_its_way(frame, values, picture.width))
    if name == "transitScale":  # at its start or end, wherever it is larger
        side = max("end", "start", key=lambda side: values[f"{side}ScaleX"])
        return shown(values["pngName"], values[f"{side}X"], values[f"{side}Y"], values["rotation"], values[f"{side}ScaleX"])
    if name in SWARMS:
        return swarm(values)
    if name == "playCreatorAnimation":
        return "".join(shown(cue["pngName"], *on_its_way(frame, cue, cue["pngName"].width), cue["rotation"]) for _, cue in effect.parts)
    if name == "Animation":
        return walker(frame, effect.parts[0][1])
    if name == "WordByWordTouch":
        return "".join(write([word["text"]], word["x"], word["y"], word["font"], colour(word)) for _, word in effect.parts)
    if name == "WordDetection":
        return "".join(paragraph(text) for _, text in effect.parts)
    if name == "rockingChair":
        chair = values["chairImg"]
        return shown(chair, values["x"], values["y"] - chair.height / 2)
    picture, x, y = {"bam": ("pngName", "x", "y"), "blink": ("pngName", "x", "y"), "spriteSheet": ("pngName", "x", "y"), "flip": ("image1", "x", "y"),
                     "fly": ("pngName", "startX", "startY"), "transitNBackScale": ("pngName", "startX", "startY"),
                     "transitDissolve": ("pngName1", "x1", "y1"), "callOtherEffect": ("touchImg", "touchImgX", "touchImgY")}.get(name, ("", "", ""))
    return shown(values[picture], values[x], values[y]) if picture else ""


def shown(art, x, y, turn=0, scale=1):
    if not isinstance(art, Art):
        return ""
    return (f'<g transform="translate({x:g} {y:g}) rotate({turn:g}) scale({scale:g}) translate({-art.width / 2:g} {-art.height / 2:g})">'
            f'<svg width="{art.width:g}" height="{art.height:g}">{art.drawings[0]}</svg></g>')


def on_its_way(frame, values, width):
    """Returns where a moving thing starts or arrives, if it is visible there, else the middle of its path."""
    start, end = ((values[f"{which}X"], values[f"{which}Y"]) for which in ("start", "end"))
    for x, y in (start, end):
        if width * 0.4 < x < frame.width - width * 0.4 and 0 < y < frame.height:
            return x, y
    return (start[0] + end[0]) / 2, (start[1] + end[1]) / 2


def swarm(values, many=8):
    dice, art = random.Random(values["pngName"].width), values["pngName"]
    left, right, top, bottom = (values[side] for side in ("xMin", "xMax", "yMin", "yMax"))
    return "".join(shown(art._replace(drawings=art.drawings[i % len(art.drawings):]), left + (right - left) * (i + dice.random()) / many,
                         dice.uniform(top, bottom), dice.uniform(-20, 20)) for i in range(many))


def walker(frame, cue):
    name, size = PUPPETS[cue["jsonPath"].split("/")[1]]
    size *= cue["yScaleStart"]
    x, feet = on_its_way(frame, cue, size)
    return put(name, x, feet - size * 0.45, size, flip=name != "crab" and cue["endX"] > cue["startX"])


def paragraph(text):
    size = text["fontSize"]
    lines = textwrap.wrap(text["text"], text["width"])
    return write(lines, text["textX"], text["textY"] + len(lines) * size * 0.56, size, colour(text), "start", "regular")


def colour(shades):
    return "#" + "".join(f"{round(255 * shades[shade]):02x}" for shade in "rgb")
