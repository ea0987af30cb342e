"""Ten words to spell: a walk in the wood, on which somebody small sees the most."""
from book import *
from series.words import learn

book("A Walk with Aunt Rose", "Language", "Rosa Finch", "Ten words to spell in the wood. Aunt Rose looks up, and Tim looks down.", kind="Toddler", pace=0.75)


def rose(x, y, size, does="stand"):
    return friend("old-woman-light-skin-tone", x, y, size, does, shirt="#7a4b8c", trousers="#4a2f5c")


def tim(x, y, size, does="stand"):
    return friend("boy-medium-skin-tone", x, y, size, does, shirt=RED, trousers=BLUE)


cover("forest", rose(400, 930, 470, "walk"), tim(720, 930, 330, "walk"))

learn("forest",
      ("Aunt Rose looks up at the sky. What does she see?", rose(420, 950, 440, "point"), tim(750, 950, 300)),
      "tree", "leaf", "owl", "nest", "bear",
      ("“A bear!” cries Aunt Rose. “It’s only a bush,” says Tim. And what does he see down there?", rose(300, 950, 400, "cheer"), tim(620, 950, 290, "point"),
       put("herb", 850, 860, 200)),
      "ant", "snail", "flower", "fox", "rabbit",
      ("“Where is the path?” asks Aunt Rose. She has only looked up.", rose(430, 950, 440, "hold"), tim(750, 950, 300), on("path", pops("question-mark", 640, 520, 130))),
      ("But Tim knows the way: along the snail, past the ant, and straight on at the flower.", tim(240, 950, 300, "point"), rose(480, 950, 400, "walk"), put("snail", 700, 900, 110),
       put("ant", 820, 920, 60), put("tulip", 910, 860, 130)))
