"""Frames that introduce writing games: what the child sees on the page before it writes."""
from book import *
from kit.words import ALPHABET, WORDS


def drawing_for(letter):
    """Returns the drawing for a letter: an apple for A."""
    return WORDS[ALPHABET[letter.lower()]]


def sheet(sign, game, colour=BLUE):
    """A frame that shows the sign on a sheet of paper. When the child opens the frame, the writing game starts."""
    return small("", "classroom", box(68, 58, 360, 380, 24, "#fffdf6"), sign if sign.startswith("<") else write([sign], 248, 248, 290, colour), game)
