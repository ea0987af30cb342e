"""Typesetting in Latin letters and Devanagari. Each word has its own position, where the reader highlights
it."""
import functools
import json
import subprocess
from html import escape
from typing import NamedTuple

FAMILIES = {"hi": "Noto Sans Devanagari"}
LINE = 1.32  # line height, relative to the font size


class Word(NamedTuple):
    text: str
    x: float  # its left edge,
    y: float  # and its baseline
    width: float
    size: float

    @property
    def middle(self):
        return self.x + self.width / 2, self.y - 0.27 * self.size

    @property
    def bare(self):
        return self.text.strip(".,;:!?„“”‘’…«»¡¿।")


def family(language):
    return FAMILIES.get(language, "Andika")


@functools.cache
def font_file(language):
    found, file = run(["fc-match", "-f", "%{family[0]}\n%{file}", family(language)]).split("\n")
    if found != family(language):
        raise SystemExit(f"books: the font {family(language)} is missing")
    return file


@functools.cache
def widths(words, language):
    """Returns the width of each text after text shaping, relative to the font size."""
    shaped = run(["hb-shape", "--font-size=1000", "--output-format=json", "--no-glyph-names", "--text-file=/dev/stdin",
                  font_file(language)], "\n".join(words) + "\n")
    return [sum(glyph["ax"] for glyph in json.loads(line)) / 1000 for line in shaped.splitlines()]


def run(command, given=""):
    return subprocess.run(command, input=given, check=True, capture_output=True, text=True).stdout


def set_text(text, language, size, width):
    """Returns the words in lines centred in the width, and the height of all lines. The height is infinite
    if a word is too wide. A line feed begins a new line."""
    # "tear|tier" is printed as "tear" and spoken as "tier".
    printed = [[word.partition("|")[0] for word in paragraph.split()] for paragraph in text.split("\n")]
    (*measured, blank, none), lines = widths((*sum(printed, []), "a a", "aa"), language), []
    measured, blank = iter(measured), (blank - none) * size
    for paragraph in printed:
        lines.append([])
        for together in glued(paragraph):
            wides = [next(measured) * size for _ in together]
            wide = sum(wides) + blank * (len(wides) - 1)
            if wide > width:
                return [], float("inf")
            x = lines[-1][-1].x + lines[-1][-1].width + blank if lines[-1] else 0
            if x + wide > width:
                lines.append([])
                x = 0
            for word, own in zip(together, wides):
                lines[-1].append(Word(word, x, 0, own, size))
                x += own + blank
    placed = []
    for row, line in enumerate(lines):
        left = (width - line[-1].x - line[-1].width) / 2 if line else 0
        placed += [word._replace(x=word.x + left, y=(row + 0.78) * LINE * size) for word in line]
    return placed, len(lines) * LINE * size


def glued(words):
    """Returns the words in groups. Those in a group have to share a line: in French, a space separates a word
    from some punctuation marks."""
    groups = []
    for word in words:
        if groups and (groups[-1][-1] == "«" or word[0] in "»!?:;"):
            groups[-1].append(word)
        else:
            groups.append([word])
    return groups


def write_words(words, language, colour):
    return "".join(f'<text x="{word.x:.1f}" y="{word.y:.1f}" font-family="{family(language)}" font-size="{word.size:.2f}" '
                   f'fill="{colour}">{escape(word.text)}</text>' for word in words)
