"""A story with words to spell: the child touches the letters of each word, which then fly to their places."""
from kit.words import WORDS

from book import *


def learn(ground, *steps):
    """Steps are words, or frames that tell the story between them."""
    for step in steps:
        if isinstance(step, str):
            step = whole("", box(0, 0, 1004, 1004, 0, "#d9f0fb"), put(WORDS[step], 502, 502, 480), learns_word(step, on=ground))
        page(step)
