"""Draws the fish. It beats its tail and blows two bubbles."""
from kit import *
from kit.puppet import *

NOTO = "tropical-fish"
DARK = "#797c00"

fish = Puppet("fish", 4.3, feet=(64, 120), turned=True)
fish.bone("body", 60, 66)
fish.bone("tail", 99, 66, "body")
fish.bone("belly fin", 55, 101, "body")
fish.bone("back fin", 82, 97, "body")
fish.bone("side fin", 50, 74, "body")
fish.bone("lips", 12, 74, "body")
fish.bone("bubble", 8, 68)
fish.bone("small bubble", 8, 68)

# The tail continues behind the body. The body has two layers, and the upper one shows the scales. The lower
# layer is cut off a little earlier, so that its edge isn't visible as a line next to the tail.
fish.part("tail", "tail", cut("M95 60L100.8 50L128 26V108L100 76L95 74Z", pick(NOTO, 0, 1, 7)))
fish.part("belly fin", "belly fin", moved(1, -2.5, pick(NOTO, 2, 3)))
fish.part("back fin", "back fin", moved(0, -2, pick(NOTO, 4, 5)))
SCALES = "url(#tropical-fish-SVGPtuhTdGs)"
fish.part("body", "body",
          cut("M0 0H128V30L98 36Q104 50 101 66Q104 74 98 84L90 128H0Z", pick(NOTO, 0, 6)),
          cut("M0 0H128V30L98 36Q106 50 104 66Q106 74 98 84L90 128H0Z", pick(NOTO, 7, 16, 17, 18)),
          path(SCALES, "M19 58Q3 66 4.5 74Q6.5 81 17 83.5L28 76Z"), pick(NOTO, 13))
EYE = oval("#ffffff", 28.8, 64.3, 7.6, 8)
fish.part("eye", "body", EYE, oval(BLACK, 27.8, 64.6, 5.2, 5.8), oval("#fff", 26, 62.2, 1.9))
fish.part("cheek", "body", oval("#ff8a3c", 31, 77, 4.5, 3, alpha=0.5))
fish.look("eye", "closed", line(DARK, 1.8, "M22 64Q28.5 70 35.5 64"))
fish.part("side fin", "side fin", pick(NOTO, 8, 9, 10))
fish.part("mouth", "lips", line(DARK, 2, "M5.5 73.5Q11 80 19.5 76"))
BUBBLE = (oval("#bfeaf9", 8, 68, 3.6, alpha=0.7), '<circle cx="8" cy="68" r="3.6" fill="none" stroke="#62c8ec" stroke-width=".9"/>',
          oval("#fff", 6.8, 66.6, 1))
fish.part("bubble", "bubble", *BUBBLE)
fish.part("small bubble", "small bubble", *BUBBLE)

swim = fish.animation("swim", 2.4)
swim("body", x=wave(1.2), y=wave(3, late=0.2), rotation=wave(2.5), xScale=wave(0.02, times=3, middle=1))
swim("tail", xScale=wave(0.2, times=3, middle=0.84), rotation=wave(5, times=3, late=0.08))
swim("side fin", rotation=wave(14, times=3, late=0.1, middle=-4), xScale=wave(0.12, times=3, middle=0.94))
swim("belly fin", rotation=wave(9, times=3, late=0.06))
swim("back fin", rotation=wave(8, times=3, late=0.12))
swim("lips", xScale=loop((0.3, 1), (0.36, 1.25), (0.42, 1), (0.46, 1.2), (0.52, 1)), yScale=loop((0.3, 1), (0.36, 0.8), (0.42, 1), (0.46, 0.85), (0.52, 1)))
for bubble, start, size in (("bubble", 0.38, 1), ("small bubble", 0.48, 0.6)):
    swim(bubble, x=loop((start, 0), (start + 0.1, -5), (start + 0.25, -3), (start + 0.42, -6)),
         y=loop((start, 0, HARD), (start + 0.45, -50, HARD)), xScale=loop((start, 0.2), (start + 0.1, size)), yScale=loop((start, 0.2), (start + 0.1, size)))
    swim.appear(bubble, start, start + 0.45)
swim.blink("eye", "closed", 0.1, 0.75)
fish.save("Noto's tropical fish (Apache licence)")
