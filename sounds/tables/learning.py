"""Words that the learning activities speak: instructions, numbers and letters."""
from studio import say, sound

LEARN = "Reader/sketch_kit/sounds"
sound(f"{LEARN}/touchncount.mp3", say("Touch the balloons, and count!"))
sound(f"{LEARN}/spell.mp3", say("Touch the letters to spell the word."))
for number, word in enumerate("one two three four five six seven eight nine ten".split(), 1):
    sound(f"{LEARN}/{number}.mp3", say(word, speed=120))
for letter in "abcdefghijklmnopqrstuvwxyz":
    sound(f"{LEARN}/{letter}.mp3", say(letter.upper() + ".", speed=120))
