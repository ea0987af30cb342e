"""Learning activities. Each fills the screen, 1024 x 684. Most of them can have a place of
pictures/kit/places.py as their background, such as "meadow". Books of the kind "Toddler" suit them best:
there, a double tap doesn't close the frame."""
from kit import BLUE, box, drawing_board, put, shadow, sun
from kit.friends import at_the_easel, friend
from kit.letters import width_of
from kit.places import place, with_shadow
from kit.words import ALPHABET, COLOURS, WORDS
from kit.writing import HEIGHT, KINDS, OBJECTS, SHAPES, WIDTH, line_of, stars
from studio import say

from .effects import art, effect

__all__ = ["counts", "draws", "finds_colour", "finds_differences", "finds_pairs", "joins_dots", "learns_word", "makes_words", "paints",
           "puts_together", "rubs_free", "searches_words", "spells", "traces", "writes"]


def ground(name, *drawings):
    """Returns the background of a game: a place with drawings on it. Without a name, the game has its usual
    background."""
    return {"bgImg": art(1024, 684, place(name, 1024, 684) + "".join(drawings))} if name else {}


def asks(words):
    """Makes the narrator say `words` when a game starts. For games that are silent at that moment."""
    return {"soundEffectName": say(words)}


def known(what, among):
    """Returns `what`. Raises an error if the app has no picture and sound for it in this game."""
    if what not in among:
        raise ValueError(f"no picture and sound for {what!r} in this game, only for: {', '.join(map(str, among))}")
    return what


# The words that have only the letters a to z. The app has no pictures of other letters.
SPELLED = [word for word in WORDS if set(word) <= set(ALPHABET)]


# ---- Writing ----

def writes(what, caption, on="classroom", kind=None):
    """The child follows a letter or a number with the finger. If `kind` is "shapes", "patterns" or "object",
    `what` is the name of such a drawing instead."""
    kind = kind or ("number" if what.isdigit() else "capital" if what.isupper() else "small")
    known(what, KINDS[{"capital": "big"}.get(kind, kind)][0])
    return effect("Trace", drawType=kind, pngName=f"res/{what}", pngText=caption, spellSndName=f"res/{what}.mp3", **ground(on))


def draws(what, on="art_room", who=friend("bear", 856, 676, 330, "hold", shirt=BLUE)):
    """The child draws the outline of a thing on a large sheet, and colours the thing. `what`: one of the
    OBJECTS of pictures/kit/writing.py. `who` stands next to the sheet."""
    place, size = dict(x=374, y=316), dict(frameW=620, frameH=540)
    sheet = (drawing_board(place["x"], place["y"], size["frameW"], size["frameH"])
             + f'<g opacity=".4">{sun(610, 130, 34)}<path d="M110 150a22 22 0 0 1 6 -42a32 32 0 0 1 60 -6a26 26 0 0 1 30 48Z" fill="#9fcfe8"/>'
               f'<path d="M64 540q80 -34 160 -8t170 0t288 -6V566H64Z" fill="#a9dc9a"/></g>')
    return effect("TraceFullPage", drawType="object", pngName=f"res/{known(what, OBJECTS)}", **place, **size, **asks(f"Draw a {what}!"), **ground(on, sheet, who))


def traces(letter):
    """Write a letter or a number from star to star."""
    kind = "number" if letter.isdigit() else "big" if letter.isupper() else "small"
    word = f"{letter}." if letter.isdigit() else f"{letter.upper()}. {ALPHABET[letter.lower()]}."
    places = [("coordinates", dict(x=round(x + 412 - WIDTH / 2), y=round(y + 342 - HEIGHT / 2))) for x, y in stars(kind, letter)]
    return effect("TraceTest", *places, pngName=f"res/{kind}/{letter}.png", mask=f"res/{kind}/{letter}_mask.png",
                  pic=f"res/{kind}/{letter}_pic.png", sound=say(f"{word} Follow the stars!", pace=0.75))


def joins_dots(outline, colour, says, *details, on=None):
    """Join numbered dots with a finger until a picture appears. `outline`: an SVG path of straight lines in a
    square of 100, with a dot at each corner. `details`: drawings on this picture, such as a face."""
    size = 430
    dots = [(round(512 + (x / 100 - 0.5) * size), round(342 + (y / 100 - 0.5) * size)) for x, y in line_of(outline.rstrip("Z"))]
    edge = 6  # so that the outline isn't cut off
    drawing = (f'<g transform="translate({edge} {edge}) scale({size / 100})"><path d="{outline}" fill="{colour}" stroke="#47301c" '
               f'stroke-width="2.4" stroke-linejoin="round"/>{"".join(details)}</g>')
    picture = art(size + 2 * edge, size + 2 * edge, drawing)
    # Each dot and its number are on a pale spot, so that they are easy to find.
    spots = "".join(f'<circle cx="{x + (8 if x >= 512 else -8)}" cy="{y + (5 if y >= 342 else -5)}" r="30" fill="#fff0b8"/>' for x, y in dots)
    return effect("ConnectTheDots", *(("coordinates", dict(x=x, y=y)) for x, y in dots), pngName=picture, sound=say(says), **asks("Join the dots!"),
                  **(ground(on, spots) if on else {"bgImg": art(1024, 684, at_the_easel(spots))}))


# ---- Pictures ----

def scene(name, drawings, width=750, height=450):
    """A place of this size with drawings on it."""
    return art(width, height, place(name, width, height) + "".join(drawings))


def puts_together(on, *drawings, pieces=8):
    """A puzzle of 4, 8 or 16 pieces. Its picture is a place of 750 x 450 with drawings on it. If there are
    only 4 pieces, they are large, and at first cover the spots where they belong."""
    if pieces not in (4, 8, 16):
        raise ValueError(f"a puzzle has 4, 8 or 16 pieces, not {pieces}")
    return effect("Puzzle", pngName=scene(on, drawings), frameNum=pieces, **asks("Put the picture together!"))


def rubs_free(on, *drawings):
    """A picture that appears where it is rubbed: a place of 750 x 450 with drawings on it."""
    return effect("MagicPaint", pngName=scene(on, drawings), **asks("Rub the picture!"))


def paints(*things):
    """Colour up to three things: SHAPES or OBJECTS of pictures/kit/writing.py. They are white at first, and
    the paint shows only inside their outlines."""
    width, height, size = 750, 430, min(300, 620 / len(things))
    shapes = ""
    for i, thing in enumerate(things):
        x = width / 2 + (i - (len(things) - 1) / 2) * (size + 40) - size / 2
        shapes += (f'<g transform="translate({x:g} {(height - size) / 2:g}) scale({size / 100:g})">'
                   + "".join(f'<path d="{stroke}"/>' for stroke in (SHAPES | OBJECTS)[thing]) + "</g>")
    beside = "".join(f'<path d="{path}" transform="translate({x} {y})"/>' for path, x, y in (
        ("M0 -16L5 -5L17 -4L8 4L11 16L0 9L-11 16L-8 4L-17 -4L-5 -5Z", 52, 56), ("M0 14C-22 -2 -14 -18 0 -8C14 -18 22 -2 0 14Z", 700, 60),
        ("M-26 8A12 12 0 0 1 -18 -10A16 16 0 0 1 12 -14A12 12 0 0 1 26 8Z", 640, 32), ("M-30 0q10 -16 20 0t20 0t20 0", 60, 400),
        ("M0 16V-4M0 -4A7 7 0 1 1 1 -4M0 10q12 -2 14 -12", 700, 394)))
    paper = (f'<mask id="holes">{box(0, 0, width, height, 0, "#fff")}<g fill="#000">{shapes}</g></mask>'
             f'<g mask="url(#holes)">{box(0, 0, width, height, 0, "#fff3d6")}'
             f'<g fill="none" stroke="#f0cf94" stroke-width="5" stroke-linejoin="round" stroke-linecap="round">{beside}</g></g>'
             f'<g fill="none" stroke="#2b2622" stroke-width="2.6" stroke-linejoin="round" stroke-linecap="round">{shapes}</g>')
    return effect("Paint", pngName=art(width, height, paper), **asks("Colour the picture!"))


# ---- Colours, numbers and words ----

def finds_colour(colour, *others, on="meadow"):
    """Touch the balloons of a colour: finds_colour("red", "blue", "yellow"). The colours are those of
    pictures/kit/words.py. One boy in twelve can't tell some colours apart. So don't combine these in one
    game: green with red, brown or orange; red with brown; orange with yellow; blue with purple."""
    table = (box(728, 532, 214, 22, 8, "#d9965a") + box(728, 548, 214, 7, 3, "#b9783c")
             + "".join(box(x, 554, 18, 100, 4, "#b9783c") for x in (748, 904)))
    return effect("Identify", *(("option", {"pngName": f"res/{known(name, COLOURS)}"}) for name in (colour, *others)), path="LearnColors/",
                  pngName=f"res/{colour}", spellSndName=f"res/{colour}.mp3", infoSnd="res/find_colour.mp3", **ground(on, shadow(835, 654, 250), table))


def counts(number, on="playground"):
    """Count balloons, one to ten."""
    return effect("Counting", pngName=f"res/{known(int(number), range(1, 11))}.png", **ground(on))


def learns_word(word, on="meadow"):
    """The letters of `word` bounce about. When the child touches a letter, it flies to its place. The word
    has to be in pictures/kit/words.py."""
    return effect("spellGamePlay", pngName=f"res/{known(word, SPELLED)}", path="LearnWords", spellSndName=f"res/{word}.mp3", **ground(on))


def spells(word, wrong="", level="all", on="meadow"):
    """Like `learns_word`, but as a test with `wrong` letters among the others. The `level` says which letters
    the child has to find: "first", "last", "center1", "random1", "random2", "alternate" ..."""
    return effect("SpellTest", pngName="res/" + ";".join(known(letter, ALPHABET) for letter in word), wrongPng=";".join(wrong),
                  level=level, spellSndName=f"res/{word}.mp3", **asks(f"How do you spell {word}?"), **ground(on))


def makes_words(letters, *words, ask="Which words can you make?"):
    """Up to six letters, and up to 18 words to make of them: makes_words("cat", "cat", "at", "act")."""
    if not words or len(letters) > 6 or len({*words}) > 18:
        raise ValueError(f"{letters}: this game needs up to six letters, and 1 to 18 words")
    if left := [word for word in words if any(word.count(letter) > letters.count(letter) for letter in word)]:
        raise ValueError(f"{left[0]} can't be made of the letters {letters}")
    return effect("Scrabble", board="".join(f"{letter};" for letter in letters), wordlist="".join(f"{word};" for word in sorted({*words})),
                  quesText=ask, **asks(ask))


def hides(rows, word):
    """Returns whether a finger can follow the letters of the word on the board without touching any place
    twice."""
    def goes(way):
        return len(way) == len(word) or any(
            goes([*way, (x, y)]) for y in range(4) for x in range(4)
            if rows[y][x] == word[len(way)] and (x, y) not in way and (not way or max(abs(x - way[-1][0]), abs(y - way[-1][1])) == 1))
    return goes([])


def searches_words(rows, *words, ask="Find the words!", on=None):
    """Words are hidden among 16 letters, and can continue in any direction: searches_words(["cats", "oxxu",
    "wx n", "bedx"], "cat", "sun", "cow"). A blank is a hole."""
    if not words or len({*words}) < len(words):
        raise ValueError(f"{' '.join(words) or 'no word'}: this game needs at least one word, and each only once")
    if hidden := [word for word in words if not hides(rows, word)]:
        raise ValueError(f"{hidden[0]} isn't on the board")
    return effect("CrossWord", board="".join(f"{letter};" for letter in "".join(rows)), wordlist="".join(f"{word};" for word in words),
                  quesText=ask, **asks(ask), **ground(on))


# The background of the two pictures to compare.
DESK = (box(0, 0, 1024, 684, 0, "#f2cf9a") + "".join(box(0, y, 1024, 4, 0, "#dcb47a") for y in range(20, 684, 62))
        + put("magnifying-glass-tilted-left", 300, 642, 70) + put("pencil", 512, 44, 60, turn=45)
        + "".join(put("star", x, 44, 26) for x in (420, 460, 564, 604)))


def finds_differences(scene, *differences, things=(), ask="What is different?"):
    """Two pictures side by side. Both show the place `scene`, 1024 x 1024, with the drawings `things`. A
    difference is (x, y, size, "rose", "tulip"): a rose in the left picture, and a tulip in the right one.
    None stands for no drawing."""
    size, top = 500, 92
    lefts = 6, 518

    def draw(which):
        own = "".join(with_shadow(scene, 1024, put(difference[which], x, y, large)) for x, y, large, *difference in differences if difference[which])
        return (f'<svg x="{lefts[which]}" y="6" width="{size}" height="{size}" viewBox="0 0 1024 1024">'
                f'{place(scene)}{"".join(things)}{own}</svg>')
    places = []
    for x, y, large, *_ in differences:
        x, y, wide = x / 1024 * size, y / 1024 * size, max(60, large / 1024 * size)
        places.append(("spotCoord", dict(origX=round(lefts[0] + x), origY=round(top + y), diffX=round(lefts[1] + x), diffY=round(top + y),
                                         w=round(wide), h=round(wide), isAlreadyFound="false")))
    return effect("SpotTheDifference", *places, pngName=art(1024, 512, box(0, 0, 1024, 512, 0, "#fffdf6") + draw(0) + draw(1)),
                  bgImg=art(1024, 684, DESK), **asks(ask))


TILES = {3: 205, 4: 197, 5: 142, 6: 142}  # the size of the cards, by the number of pairs


def finds_pairs(*pairs, ask, on=None):
    """Three to six pairs: finds_pairs(("cat", "kitten"), ("dog", "puppy"), ..., ask="Who belongs together?").
    Each item is a short word, or art (180 x 180)."""
    if len(pairs) not in TILES or any(isinstance(pair, str) or len(pair) != 2 for pair in pairs):
        raise ValueError(f"{ask} needs three to six pairs. Is a comma missing?")
    for word in (item for pair in pairs for item in pair if isinstance(item, str)):
        if width_of(word, 30) > TILES[len(pairs)] - 20:
            raise ValueError(f"{word} doesn't fit on a tile")
    ones, others = zip(*pairs)
    return effect("MemoryGame", objects1=ones, objects2=others, quesText=ask, **asks(ask), **ground(on))
