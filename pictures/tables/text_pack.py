"""Draws the pack "Abc". From this pack, children add texts and speech bubbles to their books."""
from kit import *

HERE = "creator/Assets/Abc/"

for number, size in enumerate((34, 50, 68, 88)):
    picture(f"{HERE}Text/input_text{number or ''}.png", 160, 120, paper(160, 120, "#ffffff", 20),
            text("Abc", 80, 62, 150, 100, size, ("#1d6bb8", "#2c7f3a", "#c2451d", "#7a3fa0")[number]))

# Children can add a text in one of three widths, at which its lines wrap. Each picture shows one width.
for number, (width, *lines) in enumerate(((56, "I am", "a", "fox."), (84, "I am", "a fox."), (136, "I am a fox.")), 1):
    picture(f"{HERE}Paragraph/para{number}.png", 150, 120,
            box(75 - width / 2 - 5, 3, width + 10, 114, 14, "#ffffff", f'stroke="{BLUE}" stroke-width="4"'), write(lines, 75, 60, 26, INK))

# ---- Bubbles, with space for text ----

EDGE_LINE = f'fill="#ffffff" stroke="{INK}" stroke-width="5" stroke-linejoin="round"'


def balloon_of(name, width, height, shape, mirrored=True):
    """Draws a bubble, and its mirror image for a speaker on the other side."""
    picture(f"{HERE}Bubbles/{name}.png", width, height, shape)
    if mirrored:
        picture(f"{HERE}Bubbles/{name}_right.png", width, height, f'<g transform="translate({width} 0) scale(-1 1)">{shape}</g>')


def oval_with_tail(width, height):
    """Draws an oval bubble with its tail at the lower left."""
    x, y, across, down = width / 2, (height - 44) / 2, width / 2 - 4, (height - 50) / 2
    return (f'<path {EDGE_LINE} d="M{x - across * 0.62:g} {y + down * 0.78:g}Q{x - across * 0.7:g} {height - 18} {x - across * 0.86:g} {height - 5}'
            f'Q{x - across * 0.4:g} {height - 14} {x - across * 0.18:g} {y + down * 0.98:g}A{across} {down} 0 1 0 {x - across * 0.62:g} {y + down * 0.78:g}Z"/>')


def puffs(width, height, count, colour="#ffffff"):
    """Draws a cloud of equal puffs around an oval."""
    from math import cos, pi, sin
    x, y, across, down = width / 2, height / 2, width / 2, height / 2
    around = [(x + (across - 34) * cos(2 * pi * i / count), y + (down - 32) * sin(2 * pi * i / count)) for i in range(count)]
    return "".join(f'<g fill="{fill}">' + "".join(f'<circle cx="{a:.1f}" cy="{b:.1f}" r="{28 + grow}"/>' for a, b in around)
                   + f'<ellipse cx="{x}" cy="{y}" rx="{across - 30}" ry="{down - 28}"/></g>'
                   for fill, grow in ((INK, 2.5), (colour, -2.5)))


def burst(width, height, points):
    """Draws a jagged bubble for shouting."""
    from math import cos, pi, sin
    corners = ((width / 2 + (width / 2 - 5) * far * cos(pi * i / points),
                height / 2 + (height / 2 - 5) * far * sin(pi * i / points))
               for i in range(2 * points) for far in [1 if i % 2 else 0.78])
    return f'<path {EDGE_LINE} d="M{"L".join(f"{x:.1f} {y:.1f}" for x, y in corners)}Z"/>'


balloon_of("Speak", 260, 180, oval_with_tail(260, 180))
balloon_of("Speak_long", 400, 190, oval_with_tail(400, 190))
balloon_of("Speak_small", 170, 130, oval_with_tail(170, 130))
balloon_of("Think", 270, 210, puffs(270, 164, 13)
           + "".join(f'<circle cx="{x}" cy="{y}" r="{r}" {EDGE_LINE}/>' for x, y, r in ((66, 172, 13), (38, 195, 8))))
balloon_of("Whisper", 260, 180, oval_with_tail(260, 180).replace("stroke-width", 'stroke-dasharray="14 9" stroke-width'))
balloon_of("Shout", 300, 210, burst(300, 210, 14), mirrored=False)
balloon_of("Story", 400, 110, box(4, 4, 392, 102, 14, "#fff3c4", f'stroke="{INK}" stroke-width="5"'), mirrored=False)
balloon_of("Love", 240, 210,
           f'<path {EDGE_LINE} d="M120 200C40 140 5 105 5 62C5 24 34 5 62 5C90 5 110 20 120 42C130 20 150 5 178 5C206 5 235 24 235 62C235 105 200 140 120 200Z"/>', mirrored=False)
