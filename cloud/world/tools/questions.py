"""Questions for the pages of books and for the classroom's quizzes. Both use the same kind of file. The few
sizes and positions that differ are defined here.

Answers are texts or things. A thing is the name of a drawing, `word("7")`, `many("banana", 3)`, or any
drawing in a square of 100. If only one answer is right, it comes first in the arguments. The child sees the
answers in another order."""
import hashlib
import random
from typing import Callable, NamedTuple

from kit import EDGE, INK, box, picture, put, text
from kit.album import album
from kit.letters import width_of
from kit.places import place
from tags import tag


__all__ = ["word", "many", "one_of", "some_of", "is_true", "in_order", "belong_together", "fill_in", "choose", "touch", "bring"]

# The types of questions. In a page effect, the number of a type is its index plus 1.
TYPES = ("MultipleChoiceSingleAnswer MultipleChoiceMultipleAnswer TrueFalse SequenceArrange MatchingPairs FillInBlank "
         "MultipleChoiceDropdown Hotspot DragAndDrop ToddlerQuiz").split()


class Sheet(NamedTuple):
    """Where a question is asked, and the folder for its pictures."""
    on_page: bool
    folder: str

    def draw(self, width, height, *drawings):
        """Draws a picture, and returns its file name for the quiz."""
        name = hashlib.md5(repr((width, height, drawings)).encode()).hexdigest()[:10] + ".png"
        if f"{self.folder}/{name}" not in album:
            picture(f"{self.folder}/{name}", width, height, *drawings)
        return name


class Question(NamedTuple):
    type: str
    ask: str
    answers: Callable  # answers(sheet): the attributes and the elements of the answer block
    why: str = ""      # an explanation, which the child can open after answering
    beside: str = ""   # a thing next to the answers
    sound: str = ""    # the file of the spoken question

    def element(self, sheet, ground={}, rewards=()):
        if width_of(self.ask, 30) > 760:
            raise ValueError(f"too long for one line: {self.ask}")
        says, *elements = self.answers(sheet)
        image = {"image": sheet.draw(230, 230, thing(self.beside, 115, 115, 220))} if self.beside else {}
        sound = {"snd": self.sound} if self.sound else {}
        return tag("question", {"type": self.type} | ground, tag("ask", {"text": self.ask} | image | sound),
                   tag("answers", says | ({"feedback": self.why} if self.why else {}), *elements), *rewards)


# ---- Things ----

def thing(what, x, y, size):
    if not what.startswith("<"):
        return put(what, x, y, size)
    return f'<svg x="{x - size / 2:g}" y="{y - size / 2:g}" width="{size:g}" height="{size:g}" viewBox="0 0 100 100">{what}</svg>'


def word(words, colour=INK):
    return text(words, 50, 50, 92, 80, 64, colour)


def many(name, count):
    """Up to nine copies of a thing."""
    rows = {1: (1,), 2: (2,), 3: (2, 1), 4: (2, 2), 5: (3, 2), 6: (3, 3), 7: (3, 3, 1), 8: (3, 3, 2), 9: (3, 3, 3)}[count]
    size = 92 / max(rows)
    return "".join(put(name, 50 + (i - (row - 1) / 2) * size, 50 + (y - (len(rows) - 1) / 2) * size, size * 0.94)
                   for y, row in enumerate(rows) for i in range(row))


def card(sheet, what, width, height):
    """A card that can be moved."""
    return sheet.draw(width, height, box(2, 2, width - 4, height - 4, 18, "#ffffff", f'stroke="{EDGE}" stroke-width="4"'),
                      thing(what, width / 2, height / 2, min(width, height) * 0.84))


def mixed(ask, things, most=10):
    """Returns the answers in another order, and the old index of each. Each build has the same order."""
    if not 2 <= len(things) <= most:
        raise ValueError(f"{ask} has {len(things)} answers, but needs 2 to {most}. Is a comma missing?")
    order = list(range(len(things)))
    dice = random.Random(ask)
    while order == sorted(order):
        dice.shuffle(order)
    return [things[i] for i in order], order


def checked_pairs(ask, rows):
    """Returns the rows. Raises an error if one of them is not a pair."""
    if wrong := [row for row in rows if isinstance(row, str) or len(row) != 2 or not str(row[1]).strip()]:
        raise ValueError(f"{ask} needs pairs, not {wrong[0]!r}. Is a comma missing?")
    return rows


def scene(sheet, width, height, on, things):
    """Draws the place `on` with things on it: (thing, x, y, size). On a page, the upper part of the picture
    stays empty. Otherwise the picture would cover a part of the coloured band behind the question."""
    air = 32 if sheet.on_page else 0
    return sheet.draw(width, height, f'<clipPath id="edge">{box(0, air, width, height - air, 18 if air else 0, "#fff")}</clipPath>'
                      '<g clip-path="url(#edge)">', place(on, width, height), *(thing(*one) for one in things), "</g>")


# ---- Questions ----

def option(sheet, answer, are_things, more):
    """An answer to choose. A thing may have a caption: ("cow", "Cow")."""
    if not are_things:
        return tag("option", {"text": answer} | more)
    what, *caption = answer if isinstance(answer, tuple) else (answer,)
    return tag("option", {"image": sheet.draw(180, 180, thing(what, 90, 90, 172))} | ({"text": caption[0]} if caption else {}) | more)


def one_of(ask, *answers, things=False, beside="", why=""):
    """One answer is right."""
    def inside(sheet):
        options, order = mixed(ask, answers)
        return {"correct": order.index(0) + 1}, *(option(sheet, answer, things, {}) for answer in options)
    return Question("MultipleChoiceSingleAnswer", ask, inside, why, beside)


def some_of(ask, right, wrong, things=False, why=""):
    """Several answers are right."""
    def inside(sheet):
        if not right or isinstance(right, str) or isinstance(wrong, str):
            raise ValueError(f"{ask} needs two lists, the first of them not empty: [right, ...], [wrong, ...]")
        options, order = mixed(ask, [*right, *wrong])
        return {}, *(option(sheet, answer, things, {"correct": "yes"} if i < len(right) else {}) for answer, i in zip(options, order))
    return Question("MultipleChoiceMultipleAnswer", ask, inside, why)


def is_true(claim, so, beside="", why=""):
    return Question("TrueFalse", claim, lambda sheet: ({"correct": str(so)}, tag("option", {"text": "True"}), tag("option", {"text": "False"})),
                    why, beside)


def in_order(ask, *things, why=""):
    """Two to four things, from the first to the last."""
    def inside(sheet):
        items, order = mixed(ask, things, 4)
        size = (120, 120) if sheet.on_page else (175, 130)
        return {}, *(tag("item", {"image": card(sheet, item, *size), "correct": i + 1}) for item, i in zip(items, order))
    return Question("SequenceArrange", ask, inside, why)


def belong_together(ask, *pairs, why=""):
    """Two to four pairs of things."""
    def inside(sheet):
        size = (130, 110) if sheet.on_page else (158, 110)
        items, order = mixed(ask, [lower for _, lower in checked_pairs(ask, pairs)], 4)
        return {}, tag("partners", {}, *(tag("item", {"image": card(sheet, upper, *size)}) for upper, _ in pairs)), \
            tag("items", {}, *(tag("item", {"image": card(sheet, item, *size), "correct": i + 1}) for item, i in zip(items, order)))
    return Question("MatchingPairs", ask, inside, why)


def fill_in(ask, *lines, why=""):
    """Up to three lines, each with the word that the child writes below it: ("A young dog is a", "puppy")."""
    return Question("FillInBlank", ask, lambda sheet: ({}, *(
        element for line, missing in checked_pairs(ask, lines)
        for element in (tag("ques", {"text": line}), tag("blankbox", {"correct": str(missing).strip()})))), why)


def choose(ask, *lines, why=""):
    """Up to three lines, each with words to choose from: ("A spider has", "eight legs", "six legs")."""
    def inside(sheet):
        for line, *words in lines:
            yield tag("ques", {"text": line})
            yield tag("optionbox", {"correct": words[0]}, *(tag("option", {"text": one}) for one in mixed(line, words)[0]))
    return Question("MultipleChoiceDropdown", ask, lambda sheet: ({}, *inside(sheet)), why)


def touch(ask, on, *things, why=""):
    """The child finds one of several things in a picture of the place `on`, 760 x 360. Each thing is given as
    (thing, x, y), and is 130 large. The first one is right."""
    width, height = 760, 360
    def inside(sheet):
        left, top = 512 - width / 2, (342 if sheet.on_page else 362) - height / 2
        tiles, order = mixed(ask, things)
        return {"image": scene(sheet, width, height, on, [(*one, 130) for one in things]), "tileScaleX": 1, "tileScaleY": 1.5}, \
            *(tag("tile", {"tileX": left + x, "tileY": top + y} | ({"correct": "yes"} if i == 0 else {})) for (_, x, y), i in zip(tiles, order))
    return Question("Hotspot", ask, inside, why)


def bring(ask, on, *things, around=(), why=""):
    """Bring up to three things to their places in a picture of 640 x 360: (thing, x, y). If the child makes a
    mistake, the review shows the right thing to the left of its place. This needs room: x is at least 170,
    and places at the same height are at least 300 apart. `around`: the drawings in the picture, (thing, x, y,
    size)."""
    width, height = 640, 360
    def inside(sheet):
        left, top = 592 - width / 2, (342 if sheet.on_page else 362) - height / 2
        places = [(left + x, top + y) for _, x, y in things]
        return {"image": scene(sheet, width, height, on, around)}, \
            tag("boxes", {}, *(tag("box", {"tileX": x, "tileY": y}) for x, y in (mixed(ask, places, 3)[0] if places[1:] else places))), \
            tag("items", {}, *(tag("item", {"image": sheet.draw(100, 90, thing(what, 50, 45, 88)), "correctX": x, "correctY": y})
                               for (what, _, _), (x, y) in zip(things, places)))
    return Question("DragAndDrop", ask, inside, why)
