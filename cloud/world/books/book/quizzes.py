"""Questions on a page. Each fills the screen, 1024 x 684, and is written as tools/questions.py describes."""
from types import SimpleNamespace

from kit import BLUE, box, put, reader
from kit.places import place
from questions import TYPES, Sheet, thing
from studio import marimba, say
from tags import tag

from .effects import add_sound, art, effect
from .life import rises

__all__ = ["quiz", "plays"]

asked = []  # the book's questions, in order
SHEET = Sheet(on_page=True, folder="effects")
# The paper behind the question and the answers. The question is on the coloured band.
PAPER_BOARD = (box(12, 90, 1004, 476, 34, "#3a2610", 'opacity=".2"') + box(8, 82, 1008, 480, 36, "#ffffff") + box(14, 88, 996, 468, 30, "#fffdf6")
               + '<path d="M14 170V118A30 30 0 0 1 44 88H980A30 30 0 0 1 1010 118V170Q760 182 512 172T14 170Z" fill="#ffe9a8"/>'
               + reader("fox", 110, 678, 112, BLUE))
SCREEN = SimpleNamespace(width=1024, height=684, scale=1, words=(), on_screen=lambda x, y: (x, y))


def reward(what, sound, **more):
    """Returns the part of a question that starts a page effect and a sound after an answer. The positions of
    the effect are on the whole screen, 1024 x 684, and not in a frame."""
    what = what(SCREEN) if callable(what) else what
    return what._replace(values=what.values | {"soundEffectName": sound} | more).element(SCREEN)


def shows(type, element):
    asked.append(element)
    return effect("quiz", xmlName="quiz.xml", quesNum=len(asked), flagQuesTypeId=TYPES.index(type) + 1)


def quiz(question, on="classroom", right=None, wrong=None):
    """Asks a question, which the narrator reads aloud: quiz(one_of("Who says moo?", ...), "farm"). The answer
    to `one_of`, `touch` or `bring` starts an effect with a sound: balloons if it is right, a thinking face if
    it is wrong. `right` and `wrong` replace these effects."""
    ground = SHEET.draw(1024, 684, place(on, 1024, 684), PAPER_BOARD)
    corner = dict(x=900, y=622, transitTime=350)
    rewards = (reward(right or rises("balloon glowing-star", 80), say("Yes! Well done!")),
               reward(wrong or effect("bam", pngName=art(110, 110, put("thinking-face", 55, 55, 104)), **corner), marimba("E4 C4")))
    return shows(question.type, question._replace(sound=add_sound(say(question.ask))).element(SHEET, {"bg": ground}, rewards))


def plays(ask, on, *things):
    """For the youngest: two or three things, each (thing, x, y, size, sound). When touched, they rock and
    play their sound; there is no wrong answer."""
    pictures, rewards = [], []
    for what, x, y, size, sound in things:
        drawing = thing(what, size / 2, size / 2, size)
        pictures.append({"image": SHEET.draw(size, size, drawing), "x": x, "y": y})
        rocks = effect("rockingChair", chairImg=art(size, size, drawing), x=x, y=y + size / 2, xReference=0.5, yReference=1, rotation=8,
                       rateTime=300, loop=6)
        rewards.append(reward(rocks, sound, hide="true"))
    middle = pictures[2] if len(pictures) > 2 else {}
    says = {"text": ask, "textX": 112, "textY": 92, "snd": add_sound(say(ask))}
    ground = SHEET.draw(1024, 684, place(on, 1024, 684), box(86, 84, 852, 52, 22, "#fffdf6", 'opacity=".94"'))
    return shows("ToddlerQuiz", tag("question", {"type": "ToddlerQuiz", "bg": ground},
                                    tag("ask", says | middle), tag("answers", {}, *(tag("thing", one) for one in pictures[:2])), *rewards))
