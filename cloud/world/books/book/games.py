"""Learning activities: a page asks the child to do something. Each takes the whole screen, 1024 x 684, and stands on a ground of
its own: a place by name. Books of the kind "Toddler" suit them best: there a missed touch never closes the frame."""
from kit.places import place

from .effects import art, effect

__all__ = ["finds_pairs", "learns_word", "writes"]


def ground(name):
    """None: a plain one."""
    return {"bgImg": art(1024, 684, place(name, 1024, 684))} if name else {}


def writes(what, caption, on="classroom", kind=None):
    """Follow it with the finger: a letter, a number, or with its `kind` one of the "shapes", "patterns" and "object"s."""
    kind = kind or ("number" if what.isdigit() else "capital" if what.isupper() else "small")
    return effect("Trace", drawType=kind, pngName=f"res/{what}", pngText=caption, spellSndName=f"res/{what}.mp3", **ground(on))


def finds_pairs(*pairs, ask, on=None):
    """Three to six pairs: finds_pairs(("cat", "kitten"), ("dog", "puppy"), ..., ask="Who belongs together?"). Each is a short word,
    or art (180 x 180)."""
    ones, others = zip(*pairs)
    return effect("MemoryGame", objects1=ones, objects2=others, quesText=ask, **ground(on))


def learns_word(word, on="meadow"):
    """Its letters bounce about, and fly to their places: one of the words of pictures/kit/words.py."""
    return effect("spellGamePlay", pngName=f"res/{word}", path="LearnWords", spellSndName=f"res/{word}.mp3", **ground(on))
