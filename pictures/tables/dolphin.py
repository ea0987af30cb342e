"""Draws the dolphin. It leaps out of the water, claps its fins and laughs."""
from kit import *
from kit.puppet import *

NOTO = "dolphin"
SKIN = "#36b4e1"

dolphin = Puppet("dolphin", 3.4, feet=(66, 127))
dolphin.bone("body", 74, 70)
dolphin.bone("jaw", 39, 48, "body")
dolphin.bone("fin", 66, 33, "body")
dolphin.bone("far fin", 60, 54, "body")
dolphin.bone("tail", 84.7, 89.8, "body")
dolphin.bone("fluke", 71, 97.5, "tail")
dolphin.bone("water", 64, 120)
DROPS = (-27, -17, 18, 28)
for i, _ in enumerate(DROPS):
    dolphin.bone(f"drop {i}", 64, 119)


WAIST, ANKLE = (84.7, 89.8, 6.5), (71, 97.5, 5.4)
dolphin.part("pool", "water", oval("#8edcf4", 64, 120, 36, 6.5), oval("#b9ecfa", 64, 119.5, 29, 4.6))
dolphin.part("far fin", "far fin", moved(0, -2, pick(NOTO, 1)))
dolphin.part("fluke", "fluke", cut("M40 78H66L73 104L60 126H40Z", pick(NOTO, 0), joints=[ANKLE]))
dolphin.part("tail", "tail", cut("M69 80L76 81L94 99L80 108H72Z", pick(NOTO, 0), joints=[WAIST, ANKLE]))
dolphin.part("throat", "body", path("#8c1f2e", "M12 62Q26 58 37 45L44 52Q34 62 18 65Z"))
MOUTH = "M8 64Q22 63 37.5 46"
dolphin.part("jaw", "jaw", cut(f"{MOUTH}L45 50L43 57L18 74H0Z", pick(NOTO, 0)), path("#ff8f86", "M14 61Q23 58 33 47L34.5 49.5Q26 60 14 63Z"))
dolphin.part("body", "body", cut(f"{MOUTH}L43 58L60 72L76 81L94 99L128 84V0H0V64Z", pick(NOTO, 0, 2), joints=[WAIST]), pick(NOTO, (4, 0)),
             oval("#f7a6c4", 44.5, 42, 4.5, 3, alpha=0.8))
dolphin.part("eye", "body", pick(NOTO, 3), oval("#fff", 35.5, 31, 1.7))
dolphin.look("eye", "happy", line("#2d2b30", 2.4, "M32.5 35Q37 28 42 34"))
dolphin.part("fin", "fin", path(SKIN, "M62 29Q80 14 101 27.500Q86 40 72 39.500Z"), pick(NOTO, (4, 1)))
dolphin.part("wave", "water", path("#62c8ec", "M28 120Q30 129 64 129Q98 129 100 120Q90 125.5 80 121.500Q72 126 64 121.500Q56 126 47 121.500Q38 125.5 28 120Z"),
             line("#ffffff", 1.4, "M29 120.500Q38 125.5 47 121.500Q56 126 64 121.500Q72 126 80 121.500Q90 125.5 99 120.5"))
for i, _ in enumerate(DROPS):
    dolphin.part(f"drop {i}", f"drop {i}", path("#62c8ec", "M64 111Q71 119 64 122.5Q57 119 64 111Z"), oval("#fff", 62.5, 118.5, 1, 1.6))

happy = dolphin.animation("happy", 2.4)
happy("body", y=loop((0.08, 5), (0.34, -19), (0.6, 4), (0.74, -3), (0.88, 1)), rotation=loop((0.05, -3), (0.2, 10), (0.52, -9), (0.72, 3), (0.86, -1)),
      squash=loop((0.08, -0.05), (0.22, 0.05), (0.36, 0), (0.62, -0.05), (0.74, 0.02), (0.88, -0.01)))
happy("tail", rotation=loop((0.06, 6), (0.26, -10), (0.56, 9), (0.76, -5), (0.9, 2)))
happy("fluke", rotation=loop((0.1, 10), (0.32, -20), (0.62, 16), (0.8, -9), (0.95, 3)))
happy("fin", rotation=loop((0.1, 4), (0.3, -24), (0.4, 2), (0.48, -24), (0.58, 4), (0.7, -8)))
happy("far fin", rotation=loop((0.1, -6), (0.3, 26), (0.4, -4), (0.48, 26), (0.58, -6), (0.7, 8)))
LAUGH = [key for at in (0.24, 0.34, 0.44, 0.54) for key in ((at, -4), (at + 0.05, -17))]
happy("jaw", rotation=loop((0.12, 0), *LAUGH, (0.66, 0)))
happy("water", xScale=loop((0.08, 1.04), (0.3, 0.94), (0.62, 1.08), (0.8, 0.97)), yScale=loop((0.08, 0.9), (0.2, 1.15), (0.4, 0.95), (0.62, 1.2), (0.8, 0.95)))
for i, far in enumerate(DROPS):
    start, high = 0.56 + 0.01 * i, -46 + abs(far)
    happy(f"drop {i}", x=loop((start, far * 0.7, HARD), (start + 0.24, far * 1.5, HARD)), y=loop((start, 0, HARD), (start + 0.11, high), (start + 0.24, 2, HARD)), rotation=loop((start, far), (start + 0.24, far * 6)))
    happy.appear(f"drop {i}", start, start + 0.24)
happy.show("eye", (0, "eye"), (0.22, "happy"), (0.64, "eye"))
dolphin.save("drawn after Noto's dolphin (Apache licence)")
