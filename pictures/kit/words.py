"""Words that children learn, each with its drawing. sounds/tables/learning.py makes the spoken words
from the same lists."""

WORDS = {
    "ant": "ant", "apple": "red-apple", "ball": "soccer-ball", "banana": "banana", "bear": "bear", "bed": "bed",
    "bee": "honeybee",
    "bell": "bell", "bird": "bird", "boat": "sailboat", "book": "closed-book", "bus": "bus", "cake": "birthday-cake",
    "car": "automobile",
    "cat": "cat-face", "chair": "chair", "cow": "cow-face", "crab": "crab", "cup": "hot-beverage", "dog": "dog-face",
    "door": "door", "drum": "drum", "duck": "duck", "ear": "ear", "egg": "egg", "fish": "tropical-fish", "flower": "tulip",
    "fox": "fox",
    "frog": "frog", "goat": "goat", "hat": "top-hat", "horse": "horse-face", "house": "house", "ice": "ice", "jar": "jar",
    "key": "key", "kite": "kite",
    "leaf": "maple-leaf", "lion": "lion", "moon": "crescent-moon", "mouse": "mouse-face", "nest": "nest-with-eggs",
    "nose": "nose",
    "owl": "owl", "pear": "pear", "pen": "pen", "pig": "pig-face", "queen": "princess", "rabbit": "rabbit-face",
    "rain": "cloud-with-rain",
    "ring": "ring", "rocket": "rocket", "shoe": "running-shoe", "snail": "snail", "snake": "snake", "star": "star",
    "sun": "sun-with-face",
    "tiger": "tiger-face", "train": "locomotive", "tree": "deciduous-tree", "umbrella": "umbrella", "violin": "violin",
    "whale": "spouting-whale",
    "yarn": "yarn", "zebra": "zebra",
}

# The word that stands for each letter.
ALPHABET = dict(zip("abcdefghijklmnopqrstuvwxyz", (
    "apple ball cat dog egg fish goat hat ice jar kite lion moon nest owl pig queen rabbit sun tree umbrella violin whale "
    "fox yarn zebra").split()))

COLOURS = {"red": "#e23b2e", "orange": "#ff8a1f", "yellow": "#ffd21f", "green": "#35a845", "blue": "#2272d9",
           "purple": "#8a44c8",
           "pink": "#ff7eb6", "brown": "#8a5a34", "black": "#2b2b30", "white": "#ffffff"}
COUNT = "zero one two three four five six seven eight nine ten".split()
