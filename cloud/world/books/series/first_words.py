"""Ten words: the child hears them, and then catches their letters."""
from book import *
from book.stills import still
from kit.words import WORDS


def card(word, x, y):
    return box(x - 88, y - 115, 176, 230, 20, PAPER) + put(WORDS[word], x, y - 24, 140) + write([word], x, y + 82, 40, "#47301c")


def tell(ground, hello, words, test, surprise, goodbye, *scene, **more):
    """`hello` invites the child to touch the pictures of the words. `surprise` is a frame that fills the page
    after the first four words. After the last word, the child looks for the first letter of the word `test`.
    `goodbye` is a rhyme with some of the words, and `scene` its picture, which is also on the cover."""
    places = [(118 + 192 * (i % 5), 450 + 250 * (i // 5)) for i in range(len(words))]
    things = [card(word, x, y) for word, (x, y) in zip(words, places)]
    cover(*(thing if isinstance(thing, str) else still(thing, None) for thing in scene if not callable(thing)), middle=170)
    page(whole(hello, ground, *things, speaks(*((x, y, 176, 230, say(f"{word}!")) for word, (x, y) in zip(words, places)))))
    frames = [small("", ground, put(WORDS[word], 248, 260, 260), learns_word(word, on=ground)) for word in words]
    page(*frames[:4])
    page(surprise)
    page(*frames[4:8])
    page(*frames[8:], wide("", ground, put(WORDS[test], 500, 260, 260), spells(test, "xo", level="first", on=ground)))
    page(whole(goodbye, *scene, **more))
