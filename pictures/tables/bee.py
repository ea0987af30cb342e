"""Draws the bee. It hovers on whirring wings, while its tail and legs swing."""
from kit import *
from kit.puppet import *

NOTO = "honeybee"

bee = Puppet("bee", 2.5, feet=(64, 128))
bee.bone("body", 60, 78)
bee.bone("head", 52, 72, "body")
bee.bone("tail", 74, 84, "body")
bee.bone("far wing", 70, 66, "body")
bee.bone("wing", 61, 66, "body")
bee.bone("far feeler", 27, 42, "head")
bee.bone("feeler", 45, 45, "head")
LEGS = ("far leg", 42, 93, 3), ("front leg", 50, 96, (9, 0)), ("middle leg", 56, 98, (9, 1)), ("back leg", 64, 98, (9, 2))
for leg, x, y, _ in LEGS:
    bee.bone(leg, x, y, "body")

bee.part("sting", "tail", pick(NOTO, 0))
bee.part("tail", "tail", pick(NOTO, 1, 2))
bee.part("far wing", "far wing", pick(NOTO, 4))
bee.part("far leg", "far leg", pick(NOTO, 3))
bee.part("far feeler", "far feeler", pick(NOTO, 7))
bee.part("far eye", "head", pick(NOTO, 6))
bee.part("wing", "wing", pick(NOTO, 5))
for leg, _, _, shape in LEGS[1:]:
    bee.part(leg, leg, pick(NOTO, shape))
bee.part("fur", "body", pick(NOTO, 8))
bee.part("head", "head", pick(NOTO, 10), oval("#ff7a3c", 20, 73, 4.5, 3, alpha=0.55), line("#6b4a00", 2.2, "M15 78Q20 87.5 30 82.5"))
bee.part("eye", "head", pick(NOTO, 11), oval("#fff", 31.5, 55, 3), oval("#fff", 38.5, 63.5, 1.4, alpha=0.8))
bee.look("eye", "closed", line(BLACK, 2.6, "M26 59Q35 68 44 59"))
bee.part("feeler", "feeler", pick(NOTO, 13))

fly = bee.animation("fly", 2.4)
fly("body", x=wave(4), y=wave(5, times=2, late=0.05), rotation=wave(4, late=0.15))
fly("head", rotation=wave(3, times=2, late=0.1))
fly("tail", rotation=wave(7, times=2, late=0.14), squash=wave(0.02, times=2))
fly("wing", rotation=wave(13, times=24, middle=4), xScale=wave(0.22, times=24, middle=0.85, late=0.01))
fly("far wing", rotation=wave(12, times=24, middle=-4, late=0.008), yScale=wave(0.12, times=24, middle=0.9))
fly("feeler", rotation=wave(7, times=2, late=0.18))
fly("far feeler", rotation=wave(7, times=2, late=0.22))
for i, (leg, *_) in enumerate(LEGS):
    fly(leg, rotation=wave(9, times=2, late=0.12 + 0.025 * i))
fly.blink("eye", "closed", 0.3, 0.36)
bee.save("Noto's honeybee (Apache licence)")
