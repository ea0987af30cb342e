"""Shapes to write, colour and join: a hamster builds a house out of them."""
from book import *

book("The Shape Shop", "Math", "Rosa Finch", "Hamster needs a house. The shop has a square, a triangle, a rectangle and a circle.", kind="Toddler", pace=0.75)

PARTS = {"square": box(330, 520, 340, 340, 6, "#ffc93c"), "triangle": '<path d="M300 530L500 330L700 530Z" fill="#cf3a2c"/>', "rectangle": box(450, 690, 100, 170, 4, "#1c6bb5"),
         "circle": '<circle cx="590" cy="610" r="42" fill="#bfe6f7" stroke="#fff" stroke-width="10"/>', "heart": put("red-heart", 500, 470, 90)}


def house(*parts):
    return "".join(PARTS[part] for part in parts)


def hamster(x, y, size, does="stand"):
    return friend("hamster", x, y, size, does, shirt=BLUE)


cover("meadow", house(*PARTS), hamster(830, 930, 260, "wave"))

page(whole("“I need a house,” says Hamster. “Have you got one?” “No,” says the shop. “Only shapes.”", "town", hamster(420, 950, 400, "hold")))
for number, (shape, says) in enumerate((("square", "A square! That’s a good strong wall."), ("triangle", "A triangle! Now the rain stays outside."),
                                        ("rectangle", "A rectangle! But how does one get in? Oh, it’s a door."), ("circle", "A circle! Hello, neighbours!")), 1):
    page(whole("", box(0, 0, 1004, 1004, 0, "#dff2c4"), house(*list(PARTS)[:number]), writes(shape, shape, on="meadow", kind="shapes")))
    page(whole(says, "meadow", house(*list(PARTS)[:number]), hamster(840, 930, 250, "cheer")))
page(whole("“Something is missing,” says Hamster.", "evening", house("square", "triangle", "rectangle", "circle"), hamster(840, 930, 250, "hold")))
page(whole("", box(0, 0, 1004, 1004, 0, "#ffe1ec"), put("red-heart", 502, 502, 400), writes("heart", "heart", on="meadow", kind="shapes")))
page(whole("“A heart! Now it’s not a house any more. Now it’s a home.”", "evening", house(*PARTS), hamster(840, 930, 250, "cheer"), rises("red-heart", 40, left=350, right=650)))
