"""All capital letters: an apple rolls from A to Z, and each letter is written on the way."""
from book import *
from series.letters import drawing_for, sheet
from kit.words import ALPHABET

book("The Runaway Apple", "EarlyReading", "Tallowin", "From A to Z: an apple rolls away, and everybody runs after it. Write each letter on the way!",
     kind="Toddler", pace=0.75)

cover("meadow", stand("goat", 200, 838, 250, flip=True), stand("cat", 430, 863, 220, flip=True), put("red-apple", 780, 780, 230, turn=24), middle=160)

JOURNEY = (
    ("meadow", "An apple rolls down the hill."), ("meadow", "A ball rolls after it."),
    ("meadow", "“Wait!” says the cat."), ("garden", "“Wait for me!” says the dog."),
    ("farm", "An egg wants to come, too."), ("pond", "Splash! A fish looks up."),
    ("farm", "“Yum!” says the goat."), ("town", "Whoops! There goes a hat."),
    ("snow", "Whee! Now there is ice."), ("kitchen", "Clink! What was that? A jar."),
    ("playground", "A kite shows the way."), ("jungle", "The lion opens one eye."),
    ("evening", "The moon comes up."), ("night", "Quiet! They’re asleep in the nest."),
    ("night", "“Who is there?” asks the owl."), ("farm", "“Good morning, apple!” says the pig."),
    ("castle_hall", "“Catch it!” says the queen."), ("meadow", "The rabbit is quick. The apple is quicker."),
    ("garden", "“Faster!” laughs the sun."), ("forest", "Bump! Here is a tree."),
    ("forest", "It’s raining. Who has an umbrella?"), ("town", "A violin plays. The apple dances."),
    ("sea", "Splash! The whale throws it back."), ("meadow", "The fox has got it! She puts it in a box."),
    ("bedroom", "She ties the box up with yarn."), ("desert", "And who gets the box? The zebra!"))


def parcel(size, tied=True):
    """The apple's box, `tied` up with red yarn."""
    yarn = f'<path d="M{size * 0.16:g} {size * 0.42:g}L{size * 0.5:g} {size * 0.62:g}L{size * 0.86:g} {size * 0.4:g}M{size * 0.5:g} {size * 0.62:g}V{size * 0.94:g}" ' \
           f'fill="none" stroke="#d9342b" stroke-width="{size * 0.05:g}" stroke-linecap="round"/>'
    return art(size, size, put("package", size / 2, size / 2, size) + yarn * tied)


# Additional effects in the frames of some letters.
BESIDES = {"U": [falls("droplet", 24)], "X": [on("box", pops(parcel(130, tied=False), 420, 410))], "Y": [pops(parcel(130), 420, 410, after=1)],
           "Z": [glides(parcel(110), (60, 420), (130, 420), seconds=3)]}
MOODS = dict(C="surprised", D="surprised", L="winking", O="surprised", P="surprised")


def stage(letter, ground, text):
    """A frame with the drawing for the letter. The apple rolls past the drawing, except at Y and Z, when it
    is in the box."""
    rolls = replays("SpinNMove", "red-apple", 45, 435, (420 if letter == "X" else 450, 435), size=70, seconds=4 if letter != "X" else 2, after=1, turn=720)
    who = {"A": put("deciduous-tree", 248, 330, 190), "Q": friend("princess-medium-skin-tone", 248, 440, 260, "cheer", shirt=RED, mood="surprised")}.get(letter)
    return small(text, ground, who or animal(drawing_for(letter), 248, 220 if letter in "KMS" else 330, 190, mood=MOODS.get(letter, "")), *[rolls] * (letter not in "YZ"),
                 *BESIDES.get(letter, []), says=quoted(drawing_for(letter), text))


frames = [frame for letter, (ground, text) in zip("ABCDEFGHIJKLMNOPQRSTUVWXYZ", JOURNEY)
          for frame in (stage(letter, ground, text), sheet(letter, writes(letter, f"{letter}, {ALPHABET[letter.lower()]}")))]
for first in range(0, len(frames), 4):
    page(*frames[first:first + 4])

page(whole("“An apple!” says the zebra. “Come, all of you! There is a bite for everybody.”", "meadow", put("zebra", 512, 720, 330),
           put("cat", 110, 890, 150, flip=True), put("dog", 920, 880, 160), put("goat", 230, 760, 190, flip=True), put("rabbit", 790, 810, 150),
           put("package", 330, 900, 130), put("red-apple", 470, 900, 130), gathers("red-heart pink-heart", 450, 800, 50),
           says={"zebra": "A bite for everybody!", "cat": "Yum!", "dog": "Me too!"}))
