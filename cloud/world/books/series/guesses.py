"""Questions to laugh or wonder about. The answer waits on the next page."""
from book import *


def asks(question, ground, who, answer, *then, size=340, **more):
    """`who` asks: a name, or a drawing around (400, 700). `then`: what is seen with the answer."""
    page(whole(question, ground, who if who.startswith("<") else animal(who, 400, 700, size), bobs("question-mark", 740, 560, 190, by=14, seconds=0.7)))
    page(whole(answer, ground, *then, **more))
