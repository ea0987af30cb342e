"""Animated characters: one set of bones and animations for all faces."""
from .drawings import put
from .faces import fur_of, head
from .look import mix
from .puppet import HARD, Puppet, line, loop, path, wave

SIDES = ("right", 1), ("left", -1)


def hero(name, face, shirt, trousers=None):
    """Creates a character, about 260 units high, with its origin at the feet."""
    fur = fur_of(face)
    paw = mix(fur, "#3a1800", 0.14)
    puppet = Puppet(name, 2.2, feet=(64, 124))
    puppet.bone("body", 64, 106)
    puppet.bones_on_both_sides("leg", 75, 105)
    puppet.bones_on_both_sides("arm", 81, 75, "body")
    puppet.bones_on_both_sides("hand", 92, 85, "arm")
    puppet.bone("head", 64, 68, "body")

    puppet.pair("leg", line(paw, 13.5, "M75 104V117.5"), line(trousers, 14, "M75 104V110") if trousers else "")
    puppet.part("body", "body",
                path(shirt, "M64 61C83 61 88 83 87 97C86 111 76 113 64 113C52 113 42 111 41 97C40 83 45 61 64 61Z"),
                path(trousers, "M41 97Q64 101 87 97C86 111 76 114 64 114C52 114 42 111 41 97Z") if trousers else "")
    puppet.pair("hand", line(fur, 13, "M92 85Q95 91 94 98"))
    puppet.pair("arm", line(mix(shirt, "#3a1800", 0.1), 14, "M81 75L92 85"))
    puppet.part("head", "head", put(face, 64, 38, 68))
    puppet.look("head", "closed", head(face, 64, 38, 68, "asleep"))

    # The body moves gently, and the other parts follow with a small delay.
    stand = puppet.animation("stand", 3)
    stand("body", squash=wave(0.015))
    stand("head", rotation=wave(2, late=0.2), y=wave(0.8, late=0.05))
    for side, sign in SIDES:
        stand(f"arm {side}", rotation=wave(3 * sign, late=0.1))
    stand.blink("head", "closed", 0.3, 0.8)

    walk = puppet.animation("walk", 1.2)
    walk("body", y=wave(2, times=2, middle=-2), rotation=wave(3))
    walk("head", rotation=wave(3, late=0.1))
    for side, sign in SIDES:
        late = 0.25 * (1 - sign)  # one foot after the other
        walk(f"leg {side}", rotation=loop((0, 0), (0.25, -24 * sign), (0.5, 0), (0.75, 4 * sign), late=late),
             y=loop((0, 0), (0.25, -7), (0.5, 0), (0.75, 0), late=late))
        walk(f"arm {side}", rotation=wave(24, late=0.5))
        walk(f"hand {side}", rotation=wave(12, late=0.58, middle=-10 * sign))
    walk.blink("head", "closed", 0.6)

    wave_ = puppet.animation("wave", 1.6)
    wave_("body", rotation=wave(2), squash=wave(0.01, times=2))
    wave_("head", rotation=wave(3, middle=4, late=0.1))
    wave_("arm right", rotation=wave(6, times=2, middle=-62))
    wave_("hand right", rotation=wave(24, times=2, middle=-64, late=0.05))
    wave_("arm left", rotation=wave(3))
    wave_.blink("head", "closed", 0.7)

    jump = puppet.animation("jump", 1.2)
    up = (0.18, 0, HARD), (0.43, -34), (0.68, 0, HARD)
    jump("all", y=loop(*up, (0.9, 0)))
    jump("body", squash=loop((0, 0), (0.14, -0.1), (0.26, 0.08), (0.6, 0.05), (0.74, -0.12), (0.9, 0.01)))
    jump("head", y=loop((0.12, 3), (0.3, -1), (0.74, 4), (0.9, 0)))
    for side, sign in SIDES:
        jump(f"arm {side}", rotation=loop((0.08, 14 * sign), (0.36, -80 * sign), (0.55, -70 * sign), (0.78, 8 * sign)))
        jump(f"hand {side}", rotation=loop((0.1, 0), (0.4, -50 * sign), (0.6, -30 * sign), (0.8, 0)))
        jump(f"leg {side}", rotation=loop((0.16, 0), (0.38, -30 * sign), (0.62, -8 * sign), (0.7, 0)))
    jump.show("head", (0, "head"), (0.3, "closed"), (0.6, "head"))

    dance = puppet.animation("dance", 1.6)
    dance("all", x=wave(7))
    dance("body", rotation=wave(9, late=0.05), y=wave(3, times=4, middle=-2))
    dance("head", rotation=wave(11, late=0.15))
    for side, sign in SIDES:
        dance(f"arm {side}", rotation=wave(42, late=0.05, middle=-62 * sign))
        dance(f"hand {side}", rotation=wave(20, late=0.12, middle=-24 * sign))
        dance(f"leg {side}", rotation=wave(12, late=0.02), y=loop((0, 0), (0.25, -7), (0.5, 0), (0.75, 0),
                                                                  late=0.25 * (1 - sign)))
    dance.show("head", (0, "head"), (0.2, "closed"), (0.35, "head"), (0.7, "closed"), (0.85, "head"))
    puppet.save("drawn after Noto's faces (Apache licence)")
