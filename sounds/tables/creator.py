"""Sounds of the creator. Its other sounds are in shared.py."""
from studio import glide, marimba, sound

# A camera: the shutter opens and closes, softly.
sound("creator/snap.mp3", glide(1500, 700, time=0.05, noise=0.7), marimba("C6", length=0.08, at=0.02, volume=0.5),
      glide(700, 1400, time=0.06, noise=0.7, at=0.1), marimba("G5", length=0.08, at=0.12, volume=0.5))
