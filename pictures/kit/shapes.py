"""Splits an SVG path into its figures (subpaths), to separate the shapes of a drawing."""
import re

NUMBERS = {"M": 2, "L": 2, "H": 1, "V": 1, "C": 6, "S": 4, "Q": 4, "T": 2, "A": 7, "Z": 0}
TOKEN = re.compile(r"[a-zA-Z]|[-+]?(?:\d+\.\d*|\.\d+|\d+)(?:[eE][-+]?\d+)?")


def steps(path):
    """Yields the path's commands with absolute coordinates: (letter, numbers)."""
    tokens = TOKEN.findall(path)
    x = y = startx = starty = 0.0
    at, letter = 0, ""
    while at < len(tokens):
        if tokens[at].isalpha():
            letter, at = tokens[at], at + 1
        kind, count = letter.upper(), NUMBERS[letter.upper()]
        numbers = []
        while len(numbers) < count:
            # The two flags of an arc need no separators: "01.5" means 0, 1 and .5.
            if kind == "A" and len(numbers) in (3, 4) and len(tokens[at]) > 1:
                tokens[at:at + 1] = [tokens[at][0], tokens[at][1:]]
            numbers.append(float(tokens[at]))
            at += 1
        if letter.islower():
            if kind == "H":
                numbers[0] += x
            elif kind == "V":
                numbers[0] += y
            else:
                first = 5 if kind == "A" else 0
                numbers[first:] = [n + (y if i % 2 else x) for i, n in enumerate(numbers[first:])]
        if kind == "H":
            kind, numbers = "L", [numbers[0], y]
        elif kind == "V":
            kind, numbers = "L", [x, numbers[0]]
        if kind == "M":
            startx, starty = numbers
            letter = "l" if letter == "m" else "L"  # further pairs of numbers draw lines
        x, y = (startx, starty) if kind == "Z" else numbers[-2:]
        yield kind, numbers


def figures(path):
    """Returns the closed and open figures of a path, each as a separate path."""
    found = []
    for kind, numbers in steps(path):
        if kind == "M" or not found:
            found.append("")
        found[-1] += kind + " ".join(f"{number:.2f}".rstrip("0").rstrip(".") for number in numbers)
    return found
