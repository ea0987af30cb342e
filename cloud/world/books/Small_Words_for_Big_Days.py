"""Proverbs from all over the world, and a day on which one boy needs them all."""
from book import *

book("Small Words for Big Days", "Quotes", "Maud Allister", "Tim builds a house in a tree. What do they say to him in France, Japan, India, Sweden and Kenya?")


def tim(x, y, size, does="stand", mood="", **more):
    return friend("boy-medium-light-skin-tone", x, y, size, does, shirt=YELLOW, trousers=BLUE, mood=mood, **more)


def grandma(x, y, size, does="stand"):
    return friend("old-woman-medium-light-skin-tone", x, y, size, does, shirt="#cf7a9b", trousers="#8d5a70")


def tree_house(x, y, size, steps=4):
    """`steps`: how much is built, 1 for the floor, 2 with the walls, 3 with the roof, 4 with the flag. The
    tree stands at y."""
    wood, dark = "#d9965a", "#a8693a"
    parts = (box(-25, -62, 50, 5, 1, dark) + '<path d="M-18 -57L-4 -46M18 -57L4 -46" stroke="#8a5530" stroke-width="3"/>',
             box(-20, -86, 40, 24, 1, wood) + "".join(box(-20, at, 40, 0.8, 0, dark) for at in (-80, -74, -68)) + box(-5, -80, 10, 18, 1, "#5b3620"),
             '<path d="M-25 -85L0 -101L25 -85Z" fill="#c9463a"/>', '<path d="M0 -100V-114" stroke="#8a5530" stroke-width="1.6"/><path d="M0 -114L14 -110L0 -106Z" fill="#1c6bb5"/>')
    ladder = '<path d="M-24 0L-20 -60M-14 0L-11 -60M-23 -12H-13M-22 -24H-12M-21 -36H-12M-21 -48H-11" stroke="#e0a458" stroke-width="1.8"/>'
    return put("deciduous-tree", x, y - size * 0.47, size) + f'<g transform="translate({x} {y}) scale({size / 100})">{"".join(parts[:steps])}{ladder}</g>'


cover("meadow", tree_house(640, 940, 640), tim(250, 940, 400, "cheer"))

page(whole("Tim was building a house in the tree. One board, and one more board… “Little by little, the bird builds its nest,” they say in France.", "meadow",
           tree_house(640, 950, 560, 1), tim(240, 950, 330, "hold"), visits("bird", (140, 430), (560, 560), 120, seconds=2.5),
           says={"boy": "Today I’ll build a house!"}))
page(
    wide("Oops! He fell off the ladder. “Even monkeys fall from trees,” they say in Japan.", "meadow",
         tree_house(640, 480, 330, 1), tim(330, 480, 170, "sit", "weeping"),
         glides("monkey", (760, 250), (800, 420), 110, seconds=0.7, way="topToDown"), says={"boy": "Ouch!"}),
    wide("And he fell again. “Fall seven times, get up eight,” they say there, too.", "meadow", tree_house(760, 480, 330, 2),
         changes(art(320, 220, tim(60, 180, 190, "cheer", "surprised", turn=80)), art(320, 220, tim(160, 212, 190, "cheer")), 400, 375, every=1),
         says={"boy": "Ouch again! But I’m up."}))
page(
    small("He was thirsty. Drip, drip… “Drop by drop the jug is filled,” they say in India.", "meadow", tim(120, 480, 190, "hold"), clay_pot(320, 400, 170),
          weeps((310, 240), (332, 262), 325, size=22), says={"boy": "Drip, drop."}),
    small("Then it rained in. “A shared worry is half a worry,” they say in Sweden.", "evening", tree_house(248, 470, 300, 2),
          tim(170, 475, 190, "sit", "sad"),
          friend("girl-medium-light-skin-tone", 320, 475, 220, "sit", shirt=RED, trousers="#5a6b7d"), falls("droplet", 22),
          says={"boy": "It’s all wet.", "girl": "Come here, Tim."}),
    wide("“Quick, before it’s dark!” Now the roof was upside down. “Hurry, hurry has no blessing,” they say in Kenya.", "evening", tree_house(650, 485, 275, 2),
         '<path transform="translate(650 250) scale(2.75)" d="M-25 -16L0 0L25 -16Z" fill="#c9463a"/>', tim(330, 480, 200, "cheer", "surprised"),
         says={"boy": "Quick! Quick!"}))
page(whole("At last it was finished! And what did his grandmother say? “Put on a jacket!”", "evening", tree_house(700, 900, 520), grandma(220, 950, 400, "point"),
           tim(490, 950, 330, mood="cross"), on("jacket", pops("coat", 490, 868, 182, sound=bells("C5 G5"))),
           says={"old-woman": "And where is your scarf?", "boy": "But I’m not cold!"}))
page(whole("Then she climbed up, too. And up there it was really rather cold.", "night", tree_house(502, 1040, 1000), grandma(400, 440, 150, "wave"),
           put("coat", 590, 402, 104), head("boy-medium-light-skin-tone", 590, 335, 84), falls("snowflake", 26), below=True,
           says={"old-woman": "What a fine house!", "boy": "Grandma was right."}))
