"""Numbers to write, and balloons to count: one balloon lifts a leaf. And ten?"""
from book import *
from kit.words import COUNT
from series.letters import sheet

book("Who Flies with Ten Balloons?", "Math", "Tallowin", "One balloon lifts a leaf, and two lift a ladybird. Write the numbers, count the balloons, and off you go!",
     kind="Toddler", pace=0.75)

FLIGHTS = (("maple-leaf", "One balloon lifts a leaf."), ("lady-beetle", "Two balloons lift a ladybird."),
           ("mouse", "Three balloons lift a mouse."), ("bird", "Four balloons lift a bird. He says: “No, thank you.”"),
           ("rabbit", "Five balloons lift a rabbit."), ("cat", "Six balloons lift a cat. She shuts her eyes."),
           ("pig", "Seven balloons lift a pig. “I always knew it!”"), ("cow", "Eight balloons lift a cow. Moo!"),
           ("musical-keyboard", "Nine balloons lift a piano. It plays all by itself."), ("elephant", "And ten balloons lift the elephant!"))


def flyer(who, balloons, size=300):
    """A square picture of somebody who hangs on this number of balloons."""
    wide = min(34, 230 / balloons)
    places = [(150 + (i - (balloons - 1) / 2) * wide, 60 + (i % 2) * 34) for i in range(balloons)]
    strings = "".join(f'<path d="M{x:g} {y + 30:g}L150 210" stroke="#7a6a5c" stroke-width="2"/>' for x, y in places)
    colours = ("#e23b2e", "#2272d9", "#ffc21f", "#35a845", "#ff7eb6")
    drawn = "".join(f'<ellipse cx="{x:g}" cy="{y:g}" rx="22" ry="27" fill="{colours[i % 5]}"/><ellipse cx="{x - 7:g}" cy="{y - 9:g}" rx="5" ry="7" '
                    f'fill="#fff" opacity=".6"/>' for i, (x, y) in enumerate(places))
    return art(size, size, f'<g transform="scale({size / 300})">{strings}{drawn}{head(who, 150, 235, 110, "asleep" if who == "cat" else "")}</g>')


cover("meadow", f'<g transform="translate(192 290)">{flyer("elephant", 10, 640).drawings[0]}</g>', middle=150)

for number, (who, text) in enumerate(FLIGHTS, 1):
    up = glides(flyer(who, number, 260), (500, 370), (500, 245), seconds=4, way="downToTop")
    written = sheet(str(number), writes(str(number), f"{number}, {COUNT[number]}")) if number < 10 else small(
        "Hold on tight!", "meadow", put("ant", 248, 400, 60), bobs("balloon", 248, 300, 130))
    page(wide(text, "meadow", up, says=quoted(who, text)), written, small("", "meadow", *flyer("teddy-bear", number, 480).drawings, counts(number, on="meadow")))

page(wide("Then the bird comes back. Pop! Pop! Pop!", "meadow", put("bird", 680, 230, 110),
          glides(flyer("elephant", 3, 260), (450, 245), (450, 370), way="topToDown")),
     sheet("0", writes("0", "0, zero")), small("No balloon is left. Splash!", "pond", animal("elephant", 248, 350, 210, mood="surprised"), weeps((190, 260), (310, 260), 420)))
