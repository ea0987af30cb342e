"""Everything that moves and sounds in a story. Times are in seconds. Places and sizes are in units of the
frame: a `wide` frame, for example, is 1004 units wide and 497 high."""
import importlib

from kit import CHILD, channels, put, write
from kit.friends import friend

from .effects import Art, art, effect, icons

LOOK_LEFT = {"bee", "dolphin", "snail"}


def art_of(drawing, size):
    """Returns the drawing with this name. If `drawing` is an `Art` and not a name, returns it unchanged."""
    return drawing if isinstance(drawing, Art) else icons(drawing, size)


def below_words(frame):
    """Returns the y from which things may fly about without covering words at the top of the frame."""
    last = max((word.y for word in frame.words), default=0)
    return max(frame.height * 0.2, last + frame.height * 0.07 if last < frame.height / 2 else 0)


def falls(drawings, size=60, left=None, top=None, right=None, bottom=None):
    """Leaves, snow and petals that fall all the time: falls("maple-leaf fallen-leaf")."""
    return lambda frame: effect("leafFall", pngName=art_of(drawings, size), xMin=left or size / 2, xMax=right or frame.width - size / 2,
                                yMin=top or below_words(frame), yMax=bottom or frame.height * 0.95)


def rises(drawings, size=60, left=None, top=None, right=None, bottom=None):
    """Bubbles, balloons and smoke."""
    return lambda frame: effect("leafRise", pngName=art_of(drawings, size), xMin=left or size / 2, xMax=right or frame.width - size / 2,
                                yMin=top or below_words(frame), yMax=bottom or frame.height * 0.95)


def blows(drawings, size=60, left=None, top=None, right=None, bottom=None):
    """Things that fly across the frame, from left to right."""
    return lambda frame: effect("leafBlow", pngName=art_of(drawings, size), xMin=left or size / 2, xMax=right or frame.width - size / 2,
                                yMin=top or below_words(frame), yMax=bottom or frame.height * 0.8,
                                endYRange=top or below_words(frame), direction="right", rotation=180)


def bobs(drawing, x, y, size=120, by=20, seconds=0.8, after=0):
    """Moves up and down all the time: a boat, a bird, a bee."""
    return effect("fly", pngName=art_of(drawing, size), startX=x, startY=y, endYRange=by, transitTime=seconds * 1000, delay=after * 1000)


def glides(drawing, start, end, size=120, seconds=3, way="leftToRight"):
    """Moves from one place to another and stays there. Up to four things can glide at once, if each has
    another `way`: "leftToRight", "rightToLeft", "topToDown" or "downToTop". The direction depends only on
    `start` and `end`, not on `way`."""
    return effect(way, pngName=art_of(drawing, size), startX=start[0], startY=start[1], endX=end[0], endY=end[1], transitTime=seconds * 1000)


def pops(drawing, x, y, size=120, after=0, sound=None):
    """Grows from nothing, and stays."""
    return effect("bam", pngName=art_of(drawing, size), x=x, y=y, transitTime=350, delay=after * 1000,
                  **({"soundEffectName": sound._replace(beneath=True)} if sound else {}))


def peeps(drawing, x, y, size=120, seconds=2):
    """Comes out of a place and disappears again."""
    return effect("transitScale", pngName=art_of(drawing, size), startX=x, startY=y, endX=x, endY=y - size * 0.4, startScaleX=0.3, startScaleY=0.3,
                  endScaleX=1, endScaleY=1, delay=0, transitTime=seconds * 1000, removeOnComplete="true")


def flashes(drawing, x, y, size=120, times=5, every=0.3):
    """The drawing is visible at first. Then it disappears or appears again every `every` seconds, `times` times
    in all. If `times` is odd, the drawing is gone at the end."""
    return effect("blink", pngName=art_of(drawing, size), x=x, y=y, rate=every * 1000, loop=times)


def rocks(drawing, x, y, size=200, by=8, seconds=0.9):
    """Swings to and fro around its lower edge: a tree in the wind, a chair."""
    return effect("rockingChair", chairImg=art_of(drawing, size), x=x, y=y + size / 2, xReference=0.5, yReference=1, rotation=by,
                  rateTime=seconds * 1000, loop=0)


def grows(drawing, start, end=None, size=200, times=3, seconds=1.5, after=0, turn=0):
    """Grows by the factor `times` on its way, up to `size`: a ship that comes nearer."""
    end = end or start
    return effect("transitScale", pngName=art_of(drawing, size), startX=start[0], startY=start[1], endX=end[0], endY=end[1], rotation=turn,
                  startScaleX=1 / times, startScaleY=1 / times, endScaleX=1, endScaleY=1, delay=after * 1000, transitTime=seconds * 1000)


def visits(drawing, start, end, size=120, seconds=1.5, after=0):
    """Moves to a place and returns at once."""
    return effect("transitNBackScale", pngName=art_of(drawing, size), startX=start[0], startY=start[1], endX=end[0], endY=end[1], startScaleX=1,
                  startScaleY=1, endScaleX=1, endScaleY=1, delay=after * 1000, transitTime=seconds * 1000)


def turns_into(before, then, x, y, size=200, seconds=1.2, after=0.5):
    """One thing dissolves into another."""
    return effect("transitDissolve", pngName1=art_of(before, size), pngName2=art_of(then, size), x1=x, y1=y, x2=x, y2=y, startAlpha1=1, endAlpha1=0,
                  startAlpha2=0, endAlpha2=1, transitTime=seconds * 1000, delay=after * 1000)


def changes(one, other, x, y, size=200, every=0.5):
    """Shows one thing and the other in turn, all the time: awake and asleep, open and closed."""
    return effect("flip", image1=art_of(one, size), image2=art_of(other, size), x=x, y=y, delay=every * 1000)


def trots(one, other, start, end, size=200, seconds=4):
    """Shows two pictures in turn while they move from one place to another: trots(*steps("fox"), (0, 400),
    (900, 400))."""
    return effect("flipAndMove", image1=art_of(one, size), image2=art_of(other, size), startX=start[0], startY=start[1], endX=end[0], endY=end[1],
                  transitTime=seconds * 1000)


def steps(who, size=200, **clothes):
    """The two pictures of a walking friend. Its feet are 0.45 of the size below the middle."""
    return tuple(art(size, size, friend(who, size / 2, size * 0.95, size * 0.94, "walk", flip=back, **clothes)) for back in (False, True))


def films(drawings, x, y, size=200, every=0.2, times=0):
    """Shows drawings one after another, all the time or a number of times."""
    return effect("spriteSheet", pngName=art(size, size, *drawings), x=x, y=y, rateTime=every * 1000 * len(drawings), loopNum=times)


def pours(drawings, x, y, floor, size=50, left=None, right=None):
    """Things that fall out of a place, each in another direction: coins out of a chest."""
    return lambda frame: effect("gemsFall", pngName=art_of(drawings, size), x=x, y=y, yMax=floor, xMin=left or x - 150, xMax=right or x + 150)


def gathers(drawings, x, y, size=50):
    """Things that come from the left, from the right and from above to one place."""
    return lambda frame: effect("collect", pngName=art_of(drawings, size), x=x, y=y, xMin=30, xMax=frame.width - 30, yMin=frame.height * 0.35,
                                yMax=frame.height * 0.9)


def puffs(drawings, x, y, end, top, bottom, size=50):
    """Ten things that are blown out of a place to the right, as far as x = `end`, at heights from `top` to
    `bottom`: seeds from a flower, soap bubbles."""
    return effect("magicStars", pngName=art_of(drawings, size), x=x, y=y, xMin=min(x, end) - 1, xMax=max(end, x), yMin=top, yMax=bottom)


def weeps(left, right, floor, drawing="droplet", size=24, speed=3):
    """Drops that fall from two places: the eyes of somebody sad, a leaking roof."""
    return effect("tears", pngName=art(size, size, *[put(drawing, size / 2, size / 2, size)] * 2), x1Min=left[0], x1Max=left[0], y1Min=left[1],
                  y1Max=floor, x2Min=right[0], x2Max=right[0], y2Min=right[1], y2Max=floor, rate=speed)


def sparks(drawing, left, right, top, bottom, size=14, every=0.6, after=0):
    """Many small things that rise and fade, again and again: over a fire, out of a pot."""
    return effect("CampFire", pngName=art_of(drawing, size), xMin=left, xMax=right, yMin=top, yMax=bottom, rate=every * 1000, delay=after * 1000,
                  endAlpha=0)


def shines(x, y, how="star"):
    """Light at a place: "star" sparkles, "fire" burns, "wisp" rises like magic."""
    return effect(how, x=x, y=y)


def replays(kind, drawing, x, y, to=None, size=120, seconds=1, after=0, turn=0):
    """Plays one of the effects that children can choose in the creator. `kind` is "Blink", "Expand", "FadeIn",
    "FadeOut", "Float", "Fly", "FlyIn", "FlyOut", "GrowShrink", "Move", "Pinwheel", "Rocking", "Shrink",
    "SpinNMove", "ZoomIn" or "ZoomOut". Books of the store can also use "Hint": the drawing appears after
    `after` seconds. It disappears again after `seconds`, or stays if `seconds` is 0."""
    end = to or (x, y)
    return effect("playCreatorAnimation", ("creatorAnim", dict(
        effectName=kind, pngName=art_of(drawing, size), startX=x, startY=y, endX=end[0], endY=end[1], startScaleX=1, startScaleY=1, endScaleX=1,
        endScaleY=1, startAlpha=1, endAlpha=1, rotation=turn, transitTime=round(seconds * 1000), delay=round(after * 1000))))


def collage(*things):
    """A panel like those that children make in the creator, for a `wide` or `small` frame: *collage(("sun",
    x, y, size), ("My sun", x, y)). Its pictures and words are drawn on the page. When the frame is open, the
    reader shows the pictures a second time, and they exactly cover those on the page. It doesn't show the
    words a second time, because they could be a little beside those on the page."""
    def where(frame):
        right, down = (10 if frame.width > 500 else 7.5), 7.5  # from the frame's coordinates to those of the creator
        parts = [("obj", dict(type="rect", x=0, y=0, w=frame.width, h=frame.height))]
        parts += [("obj", dict(name=art_of(what, *size), x=x + right, y=y + down)) for what, x, y, *size in things if size]
        return effect("CreatorPreview", *parts)
    return [*(put(what, x, y, *size) if size else write([what], x, y, 25, "#000000", weight="regular") for what, x, y, *size in things), where]


def wakes(drawing, x, y, then, size=200):
    """A thing that starts another effect when it is touched. That effect remains when the page is turned,
    unless it removes itself at its end, as peeps(...) does."""
    shown = art_of(drawing, size)
    sparkling = art(shown.width, shown.height, shown.drawings[0] + put("sparkles", shown.width * 0.84, shown.height * 0.16, shown.width * 0.22))
    return effect("callOtherEffect", touchImg=sparkling, touchImgX=x, touchImgY=y, callEffectName=then.name, **then.values)


def sings(*sounds, after=0.6):
    """Plays one sound after another."""
    return effect("sequentialSndPlay", *(("sound", {"sndName": sound}) for sound in sounds), delay=after * 1000)


def speaks(*places):
    """Places that play a sound when they are touched: speaks((x, y, width, height, say("Moo!")), ...)."""
    return effect("MultiObjectTouch", *(("rect", dict(x=x, y=y, w=w, h=h, snd=sound)) for x, y, w, h, sound in places))


def walks(who, does, start, end, seconds=5, scale=0.5, back=False):
    """One of the animated animals (crab, fish, bee, turtle, dolphin, snail) moves from one place to another.
    `back`: it also returns, again and again."""
    importlib.import_module(f"tables.{who}")
    common = dict(jsonPath=f"spine_example/{who}/skeleton.json", assetsPath=f"spine_example/{who}/Images", animation=does,
                  transitTime=round(seconds * 1000), startAlpha=1, endAlpha=1)

    def cue(index, start, end, **more):
        forward = (end[0] >= start[0]) != (who in LOOK_LEFT)
        facing = scale if forward else -scale
        return "Animation", common | dict(animIndex=index, startX=start[0], startY=start[1], endX=end[0], endY=end[1], xScaleStart=facing,
                                          xScaleEnd=facing, yScaleStart=scale, yScaleEnd=scale) | more
    if not back:
        return effect("Animation", cue("1", start, end, onStart="true", stopAnimAfterTransit="true"))
    return effect("Animation", cue("1", start, end, onStart="true", onExit="2"), cue("2", end, start, onExit="1"))


# ---- Words ----

def signs(*words, size=40, colour="#2f2118"):
    """Words in the picture that are spoken when they are touched: signs(("Moo", x, y, say("Moo")), ...)."""
    return effect("WordByWordTouch", *(("touchWord", dict(text=text, x=x, y=y, font=size, snd=sound, **shades(colour)))
                                       for text, x, y, sound in words))


def letter(text, x, y, columns, size=30, colour="#2f2118"):
    """A text in the picture, whose words are read when they are touched. x, y is its upper left corner,
    `columns` the number of letters in a line."""
    return effect("WordDetection", ("para", dict(text=text, textX=x, textY=y, width=columns, fontSize=size, **shades(colour))))


def rhymes(*which, colour=CHILD):
    """After the narrator has finished, these words of the frame light up one after another."""
    def where(frame):
        last = len(frame.words) - 1
        found = [(i, word) for i, word in enumerate(frame.words) if word.bare in which]
        return effect("WordHighlight", *(("wordrect", around([word], colour) | {"delay": f"word {last} {1200 + 600 * turn}"})
                                         for turn, (_, word) in enumerate(found)))
    return where


def follows(colour=CHILD):
    """A band that marks each line while it is read: for songs."""
    def where(frame):
        lines = {}
        for i, word in enumerate(frame.words):
            lines.setdefault(word.y, []).append((i, word))
        return effect("ParaHighlight", *(("wordrect", around([word for _, word in line], colour) | {"delay": f"word {line[0][0]} 0", "alpha": 0.3})
                                         for line in lines.values()))
    return where


def around(words, colour):
    """Returns the position, size and colour of a box around these words, which are all in one line."""
    left, right, size = words[0].x, words[-1].x + words[-1].width, words[0].size
    return dict(x=(left + right) / 2, y=words[0].y - 0.3 * size, w=right - left + 0.4 * size, h=1.2 * size, **shades(colour))


def shades(colour):
    return {name: round(shade / 255, 3) for name, shade in zip("rgb", channels(colour))}
