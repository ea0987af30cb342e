"""The figures in a story answer when a child touches them. They make their usual sound, or say a line that
their frame has for them in its option `says`."""
import re
from collections import Counter
from math import cos, hypot, radians, sin
from xml.etree import ElementTree

from studio import Part, bells, glide, harp, marimba, say

from .effects import Art
from .life import speaks

# What figures say if the frame has no line for them, by the illustration's name without "-face".
VOICES = {
    "en": {"alien-monster": "Bleep, bloop!", "ant": "Tip, tap, tip, tap!", "bear": "Hello! Is there any honey?", "bird": "Tweet, tweet!",
           "black-cat": "Meow!", "butterfly": "Flutter, flutter!", "cat": "Meow!", "cow": "Moo!", "crab": "Snip, snap!", "dog": "Woof, woof!",
           "duck": "Quack, quack!", "elephant": "Toot, toot!", "ewe": "Baa!", "fish": "Blub, blub!", "fly": "Buzz!", "fox": "Hee hee!",
           "frog": "Ribbit!", "front-facing-baby-chick": "Peep, peep!", "giraffe": "What nice leaves!", "goat": "Maa!", "hamster": "Squeak!",
           "hatching-chick": "Peep, peep!", "hedgehog": "Sniff, sniff!", "honeybee": "Buzz, buzz!", "kangaroo": "Boing, boing!",
           "koala": "I’m so sleepy.", "lady-beetle": "I have six spots. You can count them!", "lion": "Roar!", "locomotive": "Choo, choo!",
           "monkey": "Ooh, ooh, ooh!", "mouse": "Squeak, squeak!", "octopus": "Eight arms, and nobody to hug!", "owl": "Hoo, hoo!", "ox": "Moo!",
           "penguin": "Honk, honk!", "pig": "Oink, oink!", "rabbit": "Hop, hop, hop!", "rooster": "Cock-a-doodle-doo!", "shark": "Snap!",
           "snail": "I’m coming!", "spouting-whale": "Splash!", "sun-with": "Good morning!", "swan": "Honk!", "teddy-bear": "Give me a hug!",
           "tropical-fish": "Blub!", "turtle": "There’s no hurry.", "unicorn": "Neigh!", "whale": "Splash!", "worm": "Wiggle, wiggle!",
           "zebra": "Neigh!", "people": "Hello!"},
    "de": {"camel": "Durst? Ich doch nicht.", "cat": "Miau!", "dog": "Wau, wau!", "donkey": "I-ah!", "ewe": "Mäh!", "hedgehog": "Hallo, du!",
           "rabbit": "Hopp, hopp!", "rooster": "Kikeriki!", "turtle": "Immer mit der Ruhe!", "people": "Hallo!"},
    "fr": {"cat": "Miaou !", "mouse": "Couic, couic !", "people": "Bonjour !"},
    "es": {"cat": "¡Miau!", "rabbit": "¡Hop, hop!", "teddy-bear": "¡Un abrazo!", "people": "¡Hola!"},
    "hi": {"black-bird": "काँव, काँव!", "elephant": "पों, पों!", "monkey": "खी, खी, खी!", "peacock": "पिहू, पिहू!", "people": "नमस्ते!"},
}
PEOPLE = "baby", "boy", "girl", "man", "old-man", "old-woman", "prince", "princess", "woman"
# Things sound the same in all languages.
SOUNDS = {"alarm-clock": bells("E5 E5 E5 E5 - E5 E5 E5 E5", every=0.1), "balloon": glide(300, 900, 0.12), "bell": bells("E5 C5 E5", every=0.3),
          "birthday-cake": marimba("C5 C5 D5 - C5 - F5 - E5", every=0.2), "bubbles": glide(500, 1200, 0.1), "door": marimba("C3 C3 C3", every=0.18),
          "drum": marimba("C3 C3 G3 C3"), "fire-engine": marimba("A4 E5 A4 E5", every=0.4), "full-moon": harp("C4 G4 C5 E5"), "glowing-star": bells("C6 E6 G6"),
          "guitar": harp("E3 A3 D4 G4 B4"), "mantelpiece-clock": marimba("G4 C4 G4 C4", every=0.5), "mirror": bells("G5 C6"),
          "musical-keyboard": marimba("C4 E4 G4 C5 G4 C5"), "question-mark": marimba("C5 G5"), "rocket": glide(90, 700, 0.9, noise=0.5),
          "sailboat": marimba("G3 C4"), "soccer-ball": glide(260, 130, 0.1), "star": bells("E6 G6"), "violin": harp("G4 D5 A5 E5", every=0.2)}
# The effects whose pictures can be touched. For each effect: the name of the value that contains the picture,
# and the names of the values with the picture's final position.
PLACES = {"fly": ("pngName", "startX", "startY"), "flip": ("image1", "x", "y"), "rockingChair": ("chairImg", "x", "y"),
          "transitDissolve": ("pngName2", "x2", "y2"), **dict.fromkeys(("bam", "blink", "spriteSheet"), ("pngName", "x", "y")),
          **dict.fromkeys(("leftToRight", "rightToLeft", "topToDown", "downToTop", "transitScale", "creatorAnim"), ("pngName", "endX", "endY"))}
EDGES = 60, 930  # in a wide frame, the reader's buttons are left and right of these x


def matrix_of(transform):
    """Returns an SVG transform as a matrix (a, b, c, d, x, y)."""
    result = 1, 0, 0, 1, 0, 0
    for kind, numbers in re.findall(r"(\w+)\(([^)]*)\)", transform):
        first, *more = map(float, numbers.replace(",", " ").split())
        if kind == "translate":
            step = 1, 0, 0, 1, first, *(more or [0])
        elif kind == "scale":
            step = first, 0, 0, *(more or [first]), 0, 0
        else:
            turn, (x, y) = radians(first), more or (0, 0)
            step = (cos(turn), sin(turn), -sin(turn), cos(turn), x - x * cos(turn) + y * sin(turn), y - x * sin(turn) - y * cos(turn))
        result = multiply(result, step)
    return result


def multiply(outer, inner):
    """Returns the matrix that applies `inner` first, then `outer`."""
    a, b, c, d, x, y = outer
    e, f, g, h, u, v = inner
    return a * e + c * f, b * e + d * f, a * g + c * h, b * g + d * h, a * u + c * v + x, b * u + d * v + y


def figures(drawing, matrix=(1, 0, 0, 1, 0, 0)):
    """Returns (who, x, y, width, height) of all figures in a drawing, from back to front."""
    return find_figures(ElementTree.fromstring(f'<g xmlns:xlink="http://www.w3.org/1999/xlink">{drawing}</g>'), matrix)


def find_figures(element, matrix):
    """Returns the figures in an SVG element. `matrix` converts its coordinates to those of the frame."""
    if element.tag.endswith("svg"):
        left, top, across, down = 0, 0, 1, 1
        if box := element.get("viewBox"):
            left, top, width, height = map(float, box.split())
            across, down = float(element.get("width")) / width, float(element.get("height")) / height
        matrix = multiply(matrix, (across, 0, 0, down, float(element.get("x", 0)) - left * across, float(element.get("y", 0)) - top * down))
    matrix = multiply(matrix, matrix_of(element.get("transform", "")))
    if element.get("who"):
        name, *numbers = element.get("who").split()
        x, y, width, height = map(float, numbers)
        a, b, c, d, right, under = matrix
        yield name, a * x + c * y + right, b * x + d * y + under, hypot(a * width, c * height), hypot(b * width, d * height)
    else:
        for inside in element:
            yield from find_figures(inside, matrix)


def figures_of_effect(effect):
    """Returns (who, x, y, width, height) of all figures in an effect, at their final positions."""
    for name, values in [(effect.name, effect.values), *effect.parts]:
        picture, x, y = PLACES.get(name, ("", "", ""))
        art = values.get(picture)
        if isinstance(art, Art) and not values.get("removeOnComplete"):
            up = art.height if name == "rockingChair" else art.height / 2
            yield from figures(art.drawings[0], (1, 0, 0, 1, values[x] - art.width / 2, values[y] - up))


def find_name(who, names):
    """Returns the first of the names that fits a figure: "girl" is any girl, "girl-dark" one of them."""
    return next((name for name in names if f"{who}-".startswith(f"{name}-")), None)


def usual_answer(who, language):
    """Returns the usual sound or words of a figure, or None if it has none, like a tree."""
    voices, name = VOICES[language], who.removesuffix("-face")
    return voices.get(name) or SOUNDS.get(name) or (voices["people"] if find_name(who, PEOPLE) else None)


def quoted(who, text):
    """Lets a figure repeat its words from the text when a child touches it. Returns a value for the frame's
    option `says`, with the words that are in quotation marks."""
    return {who: " ".join(spoken)} if (spoken := re.findall("“(.+?),?”", text)) else {}


def touchable_figures(frame, effects):
    """Returns (who, x, y, width, height) of all figures in a frame that a child can touch, from back to
    front."""
    found = [one for thing in frame.things if isinstance(thing, str) and thing.startswith("<") for one in figures(thing)]
    for who, x, y, width, height in found + [one for effect in effects for one in figures_of_effect(effect)]:
        left, right = x - width / 2, x + width / 2
        if frame.width > frame.height:
            left, right = max(left, EDGES[0]), min(right, EDGES[1])
        if right - left >= 40 and 0 < y < frame.height:
            yield who, (left + right) / 2, y, right - left, height


def answers(frame, effects, language):
    """Returns the effect that makes the figures of a frame answer, if any of them can. The frame's option
    `says` can have lines for them: {"girl": "Look!"} for every girl, {"girl": ["Look!", "Where?"]} for one
    girl after the other, from back to front. A line can also be a sound."""
    says = {name: lines if isinstance(lines, list) else [lines] for name, lines in frame.options.get("says", {}).items()}
    places, turns = [], Counter()
    for who, *place in touchable_figures(frame, effects):
        if name := find_name(who, says):
            answer = says[name][turns[name] % len(says[name])]
            turns[name] += 1
        else:
            answer = usual_answer(who, language)
        if answer:
            places.append((*place, answer if isinstance(answer, Part) else say(answer, language=language)))
    for name, lines in says.items():
        if unsaid := lines[turns[name]:]:
            raise ValueError(f"there is no {name} to touch that could say {unsaid[0]!r} (moving figures can't be touched): {frame.text}")
    return [speaks(*places)] if places else []
