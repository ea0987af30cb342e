"""Questions to laugh or wonder about. The answer waits on the next page."""
from book import *
from book.binding import about


def asks(question, ground, who, answer, *then, size=340, **more):
    """Adds a page with the question and a page with the answer. `who` is the figure beside the question: its
    name, or a drawing with its centre at (400, 700). `then` are the drawings beside the answer. The
    question and the answer are repeated when their drawings are touched."""
    page(whole(question, ground, who if who.startswith("<") else animal(who, 400, 700, size), bobs("question-mark", 740, 560, 190, by=14, seconds=0.7),
               speaks((400, 700, size, size, say(question, language=about.language)))))
    page(whole(answer, ground, *then, speaks((502, 640, 860, 620, say(answer, language=about.language))), **more))
