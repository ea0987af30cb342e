"""Draws the snail. It crawls, or it dances on the spot."""
from kit import *
from kit.puppet import *

NOTO = "snail"
SKIN, MOUTH = "#e9bb91", "#b5573a"

snail = Puppet("snail", 2.6, feet=(64, 120))
snail.bone("body", 64, 120)
snail.bone("shell", 88, 98, "body")
snail.bone("neck", 34, 100, "body")
snail.bone("tail", 92, 101.5, "body")
STALKS = ("far", 27, (5, 1), "M0 0H33V80H0Z"), ("near", 45, (5, 0), "M33 0H80V80H33Z")
for stalk, x, *_ in STALKS:
    snail.bone(f"{stalk} stalk", x, 57, "neck")
HEARTS = ("heart", 14, 0.05), ("small heart", 60, 0.45)
for heart, x, _ in HEARTS:
    snail.bone(heart, x, 22)

THROAT, REAR = (32.5, 98, 15.5), (92, 101.5, 3.8)
for heart, x, _ in HEARTS:
    snail.part(heart, heart, path("#ff5a6e", f"M{x} 28Q{x - 8} 21 {x - 5.5} 17Q{x - 2.5} 14 {x} 18Q{x + 2.5} 14 {x + 5.5} 17Q{x + 8} 21 {x} 28Z"))
snail.part("shell", "shell", pick(NOTO, 0, 1, (4, 1), (4, 2), 6))
snail.part("tail", "tail", cut("M92 60H128V120H92Z", pick(NOTO, 2), joints=[REAR]))
snail.part("foot", "body", cut("M0 98H41L48.5 77L92 80V128H0Z", pick(NOTO, 2), joints=[THROAT]))
for stalk, x, eye, half in STALKS:
    snail.part(f"{stalk} stalk", f"{stalk} stalk", cut(half, pick(NOTO, 3)), pick(NOTO, eye), oval("#fff", x - 2.6, 12.5, 1.2, 1.8))
    snail.look(f"{stalk} stalk", f"{stalk} closed", cut(half, pick(NOTO, 3)), line(BLACK, 2, f"M{x - 4.5} 15Q{x - 1} 10 {x + 2.5} 15"))
snail.part("head", "neck", cut("M0 40H64V84L50 98H0Z", pick(NOTO, 2), joints=[THROAT]),
           oval("#f08a66", 24, 69, 3.6, 2.6, alpha=0.6), oval("#f08a66", 45, 69, 3.6, 2.6, alpha=0.6))
snail.part("mouth", "neck", line(MOUTH, 2.2, "M28 68Q34.5 76 41 68"))
snail.look("mouth", "laugh", path("#7d2a1c", "M26.5 67Q34.5 69 42.5 67Q42 79 34.5 79Q27 79 26.5 67Z"), path("#ff8f7c", "M30 76Q34.5 71.5 39 76Q37 79 34.5 79Q32 79 30 76Z"))

# The body stretches forward, and the shell follows.
crawl = snail.animation("crawl", 2.4)
crawl("body", x=loop((0.1, 3), (0.5, -4)), xScale=loop((0.05, 0.96), (0.35, 1.06), (0.75, 0.98)), yScale=loop((0.05, 1.03), (0.35, 0.96), (0.75, 1.01)))
crawl("neck", rotation=loop((0.05, 3), (0.35, -6), (0.7, 1)), yScale=loop((0.05, 1), (0.35, 1.04), (0.7, 0.99)))
crawl("shell", x=loop((0.15, -1), (0.45, 1.5)), rotation=loop((0.15, -2.5), (0.45, 3.5), (0.85, -1)))
crawl("tail", rotation=loop((0.2, 4), (0.55, -1)), xScale=loop((0.1, 0.96), (0.45, 1.1)))
for i, (stalk, *_) in enumerate(STALKS):
    crawl(f"{stalk} stalk", rotation=loop((0.15, -7), (0.45, 8), (0.8, -3), late=0.04 + 0.03 * i), yScale=wave(0.05, middle=1, late=0.3 + 0.2 * i))
    crawl.blink(f"{stalk} stalk", f"{stalk} closed", 0.66)
for heart, *_ in HEARTS:
    crawl.show(heart, (0, None))

happy = snail.animation("happy", 2)
HOP = loop((0.02, -0.07), (0.22, 0.08), (0.42, -0.05), times=2)
happy("body", squash=HOP, rotation=wave(3), y=loop((0.04, 0, HARD), (0.24, -6), (0.44, 0, HARD), (0.5, 0), times=2))
happy("neck", rotation=wave(7, late=0.05))
happy("shell", rotation=wave(4, late=0.12), squash=loop((0.08, -0.04), (0.3, 0.05), (0.5, -0.03), times=2))
happy("tail", rotation=wave(5, times=2, late=0.1, middle=3))
for i, (stalk, *_) in enumerate(STALKS):
    happy(f"{stalk} stalk", rotation=wave(13, late=0.12 + 0.04 * i), yScale=loop((0.06, 0.9), (0.3, 1.1), (0.5, 0.96), times=2))
    happy.show(f"{stalk} stalk", (0, f"{stalk} stalk"), (0.25, f"{stalk} closed"), (0.75, f"{stalk} stalk"))
happy.show("mouth", (0, "laugh"))
for heart, x, start in HEARTS:
    happy(heart, x=wave(3, times=2), y=loop((start, 12, HARD), (start + 0.5, -24, HARD)), xScale=loop((start, 0.2), (start + 0.12, 1.2), (start + 0.2, 1)), yScale=loop((start, 0.2), (start + 0.12, 1.2), (start + 0.2, 1)))
    happy.appear(heart, start, start + 0.5)
snail.save("Noto's snail (Apache licence)")
