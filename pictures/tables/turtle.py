"""Draws the turtle. It swims with slow strokes, and glides between them."""
from kit import *
from kit.puppet import *

NOTO = "turtle"
SKIN, SHADE, FAR, SHELL = "#bdcf47", "#a3b63a", "#93a535", "#6e823a"

turtle = Puppet("turtle", 4.3, feet=(62, 133), turned=True)
turtle.bone("body", 66, 76)
turtle.bone("head", 46, 78, "body")
turtle.bone("flipper", 56, 87, "body")
turtle.bone("far flipper", 50, 86, "body")
turtle.bone("paddle", 96, 86, "body")
turtle.bone("far paddle", 100, 82, "body")
turtle.bone("tail", 110, 76, "body")


def flipper(colour, spots):
    return (path(colour, "M46 84Q54 76 66 81Q84 92 92 116Q93 121 87 119Q64 114 52 98Q45 90 46 84Z"),
            path(spots, "M62 92q4-1 6 3q0 4-4 3q-4-2-2-6M72 101q4 0 5 4q-1 3-4 2q-4-3-1-6M60 101q3 0 4 3q-1 2-3 1q-3-2-1-4"))


def paddle(colour):
    return path(colour, "M90 82Q96 76 103 80Q115 88 119 101Q119 105 114 104Q101 102 93 93Q89 87 90 82Z")


turtle.part("far flipper", "far flipper", *flipper(FAR, SHADE))
turtle.part("far paddle", "far paddle", paddle(FAR))
turtle.part("tail", "tail", path(SKIN, "M104 70Q114 70 123 78Q114 84 102 82Z"))
turtle.part("belly", "body", path(SHADE, "M36 74Q40 97 72 97Q102 97 111 78L108 66H40Z"))
turtle.part("shell", "body", path(SHELL, "M27 68Q28 40 56 27L76 88Q34 94 27 68Z"), pick(NOTO, 1, 2))
turtle.part("head", "head", path(SKIN, "M5 72Q5 49 31 48.5Q54 49 61 72Q64 84 62 92Q48 98 30 95Q5 92 5 72Z"), oval("#f29a5a", 12, 78, 3.6, 2.6, alpha=0.6), oval("#f29a5a", 45, 79, 4, 2.6, alpha=0.6))
turtle.part("eyes", "head", pick(NOTO, (3, 0), (3, 1)), oval("#fff", 16.5, 63.5, 1.7), oval("#fff", 35, 63.5, 1.7))
turtle.look("eyes", "closed", line(BLACK, 2.2, "M14 66Q18.5 70.5 23 66M32 66Q36.5 70.5 41 66"))
turtle.part("mouth", "head", line(BLACK, 2.6, "M20 76.5Q27 84 34.5 76.5"))
turtle.part("paddle", "paddle", paddle(SKIN))
turtle.part("flipper", "flipper", *flipper(SKIN, SHADE))

swim = turtle.animation("swim", 3)
STROKE = loop((0.04, 34), (0.34, -34), (0.5, -38))
swim("body", x=loop((0.1, 3), (0.42, -4)), y=loop((0.06, 3), (0.36, -4)), rotation=loop((0.08, -3), (0.32, 4)), squash=loop((0.1, -0.015), (0.3, 0.02)))
swim("flipper", rotation=STROKE, yScale=loop((0.1, 1), (0.4, 1), (0.75, 0.8)))
swim("far flipper", rotation=loop((0.06, 24), (0.36, -40), (0.52, -44)), yScale=loop((0.1, 1), (0.4, 1), (0.75, 0.8)))
swim("paddle", rotation=wave(12, late=0.2, times=2, middle=-4))
swim("far paddle", rotation=wave(12, late=0.4, times=2, middle=-6))
swim("tail", rotation=wave(9, late=0.3, times=2))
swim("head", rotation=loop((0.14, 4), (0.42, -5)), x=loop((0.12, 1), (0.4, -3)))
swim.blink("eyes", "closed", 0.55, 0.62)
turtle.save("drawn after Noto's turtle (Apache licence)")
