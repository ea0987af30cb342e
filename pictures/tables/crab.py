"""Draws the crab. It sidesteps, snaps its claws and steps back, or it runs as fast as eight legs can."""
from kit import *
from kit.puppet import *

SHELL, RED, LIGHT, DARK = "#ff5f00", "#f2330d", "#ff9003", "#b52d12"
SIDES = ("right", 1), ("left", -1)

crab = Puppet("crab", 2.75, feet=(64, 122))
crab.bone("body", 64, 112)

# ---- Legs ----

# Each row has the positions of the hip, the knee and the foot of a right leg. The first row is the leg at the
# back. The feet stay on the ground while the body moves.
LEGS = (
    ((90, 76), (111, 66), (131, 104)), ((92, 84), (115, 78), (124, 112)),
    ((92, 92), (111, 88), (114, 118)), ((87, 100), (102, 97), (102, 122)))


def shin(knee, foot, colour):
    (a, b), (c, d) = knee, foot
    middle = (b + d) / 2
    return path(colour, f"M{a - 3.2} {b + 1}Q{a} {b - 5} {a + 3.2} {b - 1}Q{c + 4.5} {middle - 4} {c} {d}Q{c - 3} {middle} {a - 3.2} {b + 1}Z")


for i, (hip, knee, foot) in enumerate(LEGS):
    crab.bones_on_both_sides(f"foot {i}", *foot)
    crab.bones_on_both_sides(f"thigh {i}", *hip, "body", to=knee)
    crab.bones_on_both_sides(f"shin {i}", *knee, f"thigh {i}", to=foot)
    for side, sign in SIDES:
        crab.reach(f"thigh {i} {side}", f"shin {i} {side}", target=f"foot {i} {side}", bend=sign)
    crab.pair(f"thigh {i}", limb(hip, knee, 3.6, 3, mix(RED, DARK, 0.5 - i * 0.15)))
    crab.pair(f"shin {i}", shin(knee, foot, mix(SHELL, RED, 0.6 - i * 0.2)))

# ---- Claws, eyes and shell ----

crab.bones_on_both_sides("arm", 92, 71, "body")
crab.bones_on_both_sides("claw", 103, 53, "arm")
crab.bones_on_both_sides("thumb", 92, 46, "claw")
crab.bones_on_both_sides("eye", 73, 66, "body")
crab.pair("arm", limb((92, 72), (103, 53), 4.6, 5.2, RED))
crab.pair("thumb", path(LIGHT, "M73 28Q70 32 74 39Q79 48 90 50L94 42Q83 40 77 30Q74 27 73 28Z"))
crab.pair("claw", path(SHELL, "M83.8 32.7c0 .9-2.4 1.8-3.1 5.2s-.7 6.1 5 10.4s12.9 8.1 17.7 2.5s2.6-16.8-6.5-24.1c-7.4-5.9-17.6-7.5-22-6"
                       "c-2.5.9 2 3.5 4.6 6.2c3.1 3 4.3 4.8 4.3 5.8"),
          path(LIGHT, "M95 30Q102 37 101 44Q99 47 96.5 44Q96 37 92 32Q92 28 95 30Z"))
STALK = path(LIGHT, "M70 67L68.6 57Q66 46 73.5 45.5Q81 46 78.5 57L77 67Z")
crab.pair("eye", STALK, oval(BLACK, 73.5, 53, 3.6, 4.5), oval("#fff", 72.3, 51, 1.3))
crab.pair_look("eye", "closed", STALK, line(BLACK, 1.6, "M70 53Q73.5 56 77 53"))
crab.part("shell", "body",
          path(DARK, "M36 67Q64 60 92 67Q100 71 97 86Q92 112 64 112Q36 112 31 86Q28 71 36 67Z"),
          path(SHELL, "M40 66.2Q64 60.2 88 66.2Q95.5 70 93.8 86Q89 112 64 112Q39 112 34.2 86Q32.5 70 40 66.2Z"),
          path(LIGHT, "M45 71C43 69 40 71 39 74S37 77 37 82S42 87 42 84S41 81 42 78S47 73 45 71M39 91c1 1 4 1 4-1s-1-3-3-3-2 3-1 4"),
          oval("#ff2f1c", 48.5, 84, 4, 2.6, alpha=0.45), oval("#ff2f1c", 79.5, 84, 4, 2.6, alpha=0.45))
crab.part("mouth", "body", line(DARK, 2.2, "M55 82Q64 91 73 82"))
crab.look("mouth", "laugh", path("#7d1a12", "M53 80Q64 83 75 80Q74 94 64 94Q54 94 53 80Z"),
          path("#ff6f61", "M58 91Q64 85 70 91Q67.5 94 64 94Q60.5 94 58 91Z"))

# ---- Walk ----

walk = crab.animation("walk", 3.6)
FAR, STRIDES = 11, 3
# The crab starts to walk to one side at `there`, and to the other side at `back`. These times are fractions
# of the animation.
there, back = 0.04, 0.54
walk("body", x=loop((there, -FAR), (there + 0.36, FAR), (back, FAR), (back + 0.36, -FAR)),
     y=loop(*((start + 0.06 * i, -3 * (i % 2)) for start in (there, back) for i in range(7))),
     rotation=loop((0, -1), (0.1, 5), (0.34, 4), (0.44, -3), (0.5, 0), (0.6, -5), (0.84, -4), (0.94, 3)),
     squash=loop((0, -0.04), (0.1, 0.03), (0.4, -0.05), (0.5, -0.03), (0.6, 0.03), (0.9, -0.05)))
for side, sign in SIDES:
    for i in range(len(LEGS)):
        late = 0.06 if (i + (sign < 0)) % 2 else 0  # half of the legs step while the others stand
        steps = [(start + late + 0.12 * stride, direction * FAR * (2 * stride / STRIDES - 1), direction * FAR * (2 * (stride + 1) / STRIDES - 1))
                 for start, direction in ((there, 1), (back, -1)) for stride in range(STRIDES)]
        walk(f"foot {i} {side}", x=loop(*(key for at, here, next in steps for key in ((at, here), (at + 0.06, next)))),
             y=loop(*(key for at, *_ in steps for key in ((at, 0, HARD), (at + 0.03, -7), (at + 0.06, 0, HARD)))))
    snaps = [key for at in (0.4, 0.46, 0.9, 0.96) for key in ((at, 0), (at + 0.03, 20 * sign))]
    walk(f"thumb {side}", rotation=loop(*snaps, (0.52, 0), (0.02, 0)))
    walk(f"arm {side}", rotation=loop((0.1, -8), (0.38, -6), (0.46, 6), (0.6, 8), (0.88, 6), (0.96, -6)))
    walk(f"claw {side}", rotation=loop((0.1, -8), (0.38, -6), (0.46, 8), (0.6, 8), (0.88, 6), (0.96, -8), late=0.03) + 8 * sign)
    walk(f"eye {side}", rotation=loop((0.1, -10), (0.34, -6), (0.44, 9), (0.6, 10), (0.84, 6), (0.94, -9), late=0.02))
    walk.blink(f"eye {side}", f"closed {side}", 0.5)

# ---- Run ----

run = crab.animation("run", 1.2)
run("body", y=wave(2, times=6, middle=-1), x=wave(2), rotation=wave(3, middle=-6), squash=wave(0.04, times=6, late=0.04))
run.show("mouth", (0, "laugh"))
for side, sign in SIDES:
    for i in range(len(LEGS)):
        late = (i + (sign < 0)) % 2 / 6 + i * 0.02
        run(f"foot {i} {side}", x=loop((0, 5), (0.5, -5), times=3, late=late), y=loop((0, 0, HARD), (0.25, -9), (0.5, 0, HARD), times=3, late=late))
    run(f"arm {side}", rotation=wave(13, late=0.5 * (sign < 0), middle=13) * sign)
    run(f"claw {side}", rotation=wave(14, late=0.08 + 0.5 * (sign < 0), middle=4) * sign)
    run(f"thumb {side}", rotation=loop((0, 0), (0.5, 22 * sign), times=3, late=0.1 * (sign < 0)))
    run(f"eye {side}", rotation=wave(5, times=3, middle=12, late=0.05 * sign))
crab.save("drawn after Noto's crab (Apache licence)")
