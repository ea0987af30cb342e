"""What moves and sounds in a story, in plain words. Places and sizes count in the frame, times in seconds."""
import importlib

from kit import put, write

from .effects import Art, art, effect, icons

__all__ = ["blows", "collage", "replays", "bobs", "falls", "flashes", "glides", "pops", "rises", "rocks", "shines", "speaks", "walks"]


LOOK_LEFT = {"bee", "dolphin", "snail"}


def of(drawing, size):
    """A drawing by name, or art as it is."""
    return drawing if isinstance(drawing, Art) else icons(drawing, size)


def falls(drawings, size=60, left=None, top=None, right=None, bottom=None):
    """Leaves, snow and petals, all the time: falls("maple-leaf fallen-leaf")."""
    return lambda frame: effect("leafFall", pngName=of(drawings, size), xMin=left or size / 2, xMax=right or frame.width - size / 2,
                                yMin=top or frame.height * 0.2, yMax=bottom or frame.height * 0.95)


def rises(drawings, size=60, left=None, top=None, right=None, bottom=None):
    """Bubbles, balloons and smoke."""
    return lambda frame: effect("leafRise", pngName=of(drawings, size), xMin=left or size / 2, xMax=right or frame.width - size / 2,
                                yMin=top or frame.height * 0.2, yMax=bottom or frame.height * 0.95)


def blows(drawings, size=60, left=None, top=None, right=None, bottom=None):
    """Across the frame, from the left to the right."""
    return lambda frame: effect("leafBlow", pngName=of(drawings, size), xMin=left or size / 2, xMax=right or frame.width - size / 2,
                                yMin=top or frame.height * 0.3, yMax=bottom or frame.height * 0.8,
                                endYRange=top or frame.height * 0.3, direction="right", rotation=180)


def bobs(drawing, x, y, size=120, by=20, seconds=0.8, after=0):
    """Up and down, all the time: a boat, a bird, a bee."""
    return effect("fly", pngName=of(drawing, size), startX=x, startY=y, endYRange=by, transitTime=seconds * 1000, delay=after * 1000)


def glides(drawing, start, end, size=120, seconds=3, way="leftToRight"):
    """From one place to another, where it stays. Four of them can glide at once: each has another `way` for a name."""
    return effect(way, pngName=of(drawing, size), startX=start[0], startY=start[1], endX=end[0], endY=end[1], transitTime=seconds * 1000)


def pops(drawing, x, y, size=120, after=0, sound=None):
    """Grows out of nothing, and stays."""
    return effect("bam", pngName=of(drawing, size), x=x, y=y, transitTime=350, delay=after * 1000,
                  **({"soundEffectName": sound} if sound else {}))


def flashes(drawing, x, y, size=120, times=5, every=0.3):
    """Comes and goes. After an odd number it is gone."""
    return effect("blink", pngName=of(drawing, size), x=x, y=y, rate=every * 1000, loop=times)


def rocks(drawing, x, y, size=200, by=8, seconds=0.9):
    """To and fro about its lower edge: a tree in the wind, a chair."""
    return effect("rockingChair", chairImg=of(drawing, size), x=x, y=y + size / 2, xReference=0.5, yReference=1, rotation=by,
                  rateTime=seconds * 1000, loop=0)


def shines(x, y, how="star"):
    """Light at a place: "star" sparkles, "fire" burns, "wisp" rises like magic."""
    return effect(how, x=x, y=y)


def replays(kind, drawing, x, y, to=None, size=120, seconds=1, after=0, turn=0):
    """As children let things move in the creator: "Blink", "Expand", "FadeIn", "FadeOut", "Float", "Fly", "FlyIn", "FlyOut",
    "GrowShrink", "Move", "Pinwheel", "Rocking", "Shrink", "SpinNMove", "ZoomIn", "ZoomOut" and "Hint"."""
    end = to or (x, y)
    return effect("playCreatorAnimation", ("creatorAnim", dict(
        effectName=kind, pngName=of(drawing, size), startX=x, startY=y, endX=end[0], endY=end[1], startScaleX=1, startScaleY=1, endScaleX=1,
        endScaleY=1, startAlpha=1, endAlpha=1, rotation=turn, transitTime=round(seconds * 1000), delay=round(after * 1000))))


def collage(*things):
    """A panel that a child has made, for a `wide` or `small` frame: *collage(("sun", x, y, size), ("My sun", x, y))."""
    def where(frame):
        right, down = (10 if frame.width > 500 else 7.5), 7.5  # from the frame's places to those of the creator
        parts = [("obj", dict(type="rect", x=0, y=0, w=frame.width, h=frame.height))]
        for what, x, y, *size in things:
            look = dict(name=of(what, *size)) if size else dict(type="para2", textstr=what)
            parts.append(("obj", look | dict(x=x + right, y=y + down)))
        return effect("CreatorPreview", *parts)
    return [*(put(what, x, y, *size) if size else write([what], x, y, 25, "#000000", weight="regular") for what, x, y, *size in things), where]


def speaks(*places):
    """Makes places sound when they are touched: speaks((x, y, width, height, say("Moo!")), ...)."""
    return effect("MultiObjectTouch", *(("rect", dict(x=x, y=y, w=w, h=h, snd=sound)) for x, y, w, h, sound in places))


def walks(who, does, start, end, seconds=5, scale=0.5, back=False):
    """One of the animals that move (crab, fish, bee, turtle, dolphin, snail) goes from one place to another. `back`: and returns,
    again and again."""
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
