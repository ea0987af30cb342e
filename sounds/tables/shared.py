"""Sounds that the whole app uses: praise, applause, and most sounds of the creator."""
from studio import applause, bells, glide, harp, marimba, say, sound

# Praise: a rising chime, and the word.
LEARN = "Reader/sketch_kit/sounds"
sound(f"{LEARN}/good.mp3", bells("E5 G5", volume=0.5), say("Good!", at=0.3))
sound(f"{LEARN}/awesome.mp3", bells("E5 G5 C6", volume=0.5), say("Awesome!", at=0.4))
sound(f"{LEARN}/great.mp3", bells("C5 E5 G5 C6", volume=0.5), say("Great!", at=0.5))
sound(f"{LEARN}/right.mp3", marimba("G5 C6+E6", every=0.13))
for place in (f"{LEARN}/clapping.mp3", "creator/clapping.mp3"):
    sound(place, applause())

# Mistakes: two soft falling notes, without reproach.
sound("Reader/sounds/wrong.wav", marimba("E4 C4", every=0.18))
sound(f"{LEARN}/this_is_wrong.mp3", marimba("E4 C4", every=0.18), say("Almost! This is how you spell it.", at=0.5))
sound(f"{LEARN}/noyouneedto.mp3", marimba("E4 C4", every=0.18), say("Not quite. You need to touch", at=0.5))

# Objects that are touched, placed and thrown.
sound(f"{LEARN}/image_placed2.mp3", marimba("C5 G5", every=0.07, length=0.35))
sound(f"{LEARN}/image_down2.mp3", glide(900, 260, time=0.28))
sound(f"{LEARN}/water_blast.mp3", glide(300, 1100, time=0.09), glide(700, 1900, time=0.07, at=0.08, volume=0.6),
      glide(500, 200, time=0.2, noise=0.7, at=0.02, volume=0.7))
sound("Quiz/quiz_asset/star_merge.mp3", harp("C5 E5 G5 B5 C6 E6 G6 C7", every=0.05), bells("C6+E6+G6", at=0.45))

# A child opens the preview of a book that she has made.
sound("creator/book_start.mp3", glide(500, 1500, time=0.35, noise=0.9, volume=0.5),
      harp("C4 G4 C5 E5 G5 C6", every=0.08, at=0.25))

TUNE = """C5 - E5 G5 - E5 C5 - D5 - F5 A5 - F5 D5 - E5 - G5 C6 - G5 E5 - D5 F5 E5 D5 C5 - - -"""
CHORDS = "C3+G3 - - - A2+E3 - - - F3+C4 - - - G2+D3 - - - C3+G3 - - - A2+E3 - - - G2+D3 - - - C3+G3 - - -"
for place, every in (("creator/slap_happy.mp3", 0.2), ("Reader/sounds/simple_joy.mp3", 0.26)):
    sound(place, marimba(TUNE, every=every), harp(CHORDS, every=every, volume=0.7))
