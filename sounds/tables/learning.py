"""Words that the learning activities speak: instructions, numbers, letters, and the names of what is shown."""
from kit.words import ALPHABET, COLOURS, COUNT, WORDS
from kit.writing import OBJECTS, PATTERNS, SHAPES
from studio import say, sound

LEARN = "Reader/sketch_kit/sounds"
sound(f"{LEARN}/touchncount.mp3", say("Touch and count!"))
sound(f"{LEARN}/spell.mp3", say("Touch the letters to spell the word."))
sound(f"{LEARN}/find_colour.mp3", say("Touch this colour!"))
for number, word in enumerate(COUNT):
    sound(f"{LEARN}/{number}.mp3", say(word, pace=0.75))
for word in (*WORDS, *COLOURS):
    sound(f"{LEARN}/{word}.mp3", say(word, pace=0.75))
for letter in "abcdefghijklmnopqrstuvwxyz":
    sound(f"{LEARN}/{letter}.mp3", say(letter.upper() + ".", pace=0.75))

# These sounds name the letters, numbers and shapes that children trace. They are in the same folders as the
# pictures for tracing.
KIT = "Reader/sketch_kit"
for letter, word in ALPHABET.items():
    for path in (f"big/{letter.upper()}", f"small/{letter}"):
        sound(f"{KIT}/{path}.mp3", say(f"{letter.upper()}. {word}.", pace=0.75))
for number, word in enumerate(COUNT[:10]):
    sound(f"{KIT}/number/{number}.mp3", say(word, pace=0.75))
for kind, names in (("shapes", SHAPES), ("patterns", PATTERNS), ("object", OBJECTS)):
    for name in names:
        sound(f"{KIT}/{kind}/{name}.mp3", say(name, pace=0.75))
