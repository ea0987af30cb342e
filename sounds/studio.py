"""What sounds are made of: notes, claps and pops, computed here, and words (voice.py)."""
import array
import functools
import math
import pathlib
import random
from typing import NamedTuple

from voice import run, speak

RATE = 44100
TOOLS = "".join(file.read_text() for file in sorted(pathlib.Path(__file__).parent.glob("*.py")))  # what all sounds are made with
sounds = {}  # for each path under which the app loads a sound: its parts, and whether it is a loop


def sound(path, *parts, loop=False):
    if path in sounds:
        raise ValueError(f"{path} is made twice")
    sounds[path] = parts, loop


class Part(NamedTuple):
    instrument: str
    given: tuple
    named: dict
    at: float  # seconds after the sound's beginning
    volume: float

    def samples(self):
        return globals()[self.instrument].play(*self.given, **self.named)


def instrument(play):
    """In a table its call only notes what is to be played."""
    @functools.wraps(play)
    def note(*given, at=0.0, volume=1.0, **named):
        return Part(play.__name__, given, named, at, volume)
    note.play = play
    return note


def mix(parts):
    """The samples of all parts together."""
    played = [(int(part.at * RATE), part.volume, part.samples()) for part in parts]
    mixed = array.array("f", bytes(4 * max(start + len(samples) for start, _, samples in played)))
    for start, volume, samples in played:
        for i, sample in enumerate(samples, start):
            mixed[i] += volume * sample
    return mixed


def record(sound, target):
    """Soft at its loudest, with a little room around it, in the format that its name says; m4a is mp3 too, since the
    app looks at the content. Only with a variable bit rate does an mp3 tell its exact length."""
    parts, loop = sound
    raw = ["-t", "raw", "-e", "float", "-b", "32", "-c", "1", "-r", str(RATE), "-"]
    form = ["-t", "wav", "-b", "16"] if target.suffix == ".wav" else ["-t", "mp3", "-C", "-5.2"]
    room = [] if loop else ["norm", "-9", "pad", "0", "0.15", "reverb", "18", "40", "30"]
    run(["sox", "-V1", *raw, *form, str(target), *room, "norm", "-7"], mix(parts).tobytes())


def pitch(note):
    """C5 and F#3 as frequencies."""
    return 440 * 2 ** (("C C# D D# E F F# G G# A A# B".split().index(note[:-1]) - 9) / 12 + int(note[-1]) - 4)


def strike(frequency, length, overtones):
    """One struck note: each overtone has its ratio, its strength and the time in which it fades to a third."""
    samples = array.array("f", bytes(4 * int(length * RATE)))
    for ratio, strength, fade in overtones:
        step, decay = 2 * math.pi * frequency * ratio / RATE, math.exp(-1 / (fade * RATE))
        for i in range(len(samples)):
            samples[i] += strength * math.sin(step * i)
            strength *= decay
    for i in range(220):  # no click at either end
        samples[i] *= i / 220
        samples[-1 - i] *= i / 220
    return samples


def tune(notes, every, length, overtones):
    """Notes one after another; "-" is a rest, and those joined by "+" sound together."""
    notes = [[] if one == "-" else one.split("+") for one in notes.split()]
    samples = array.array("f", bytes(4 * int((every * len(notes) + length) * RATE) + 4))
    struck = {}
    for place, chord in enumerate(notes):
        for note in chord:
            if note not in struck:
                struck[note] = strike(pitch(note), length, overtones)
            for i, sample in enumerate(struck[note], int(place * every * RATE)):
                samples[i] += sample
    return samples


@instrument
def bells(notes, every=0.12, length=1.2):
    return tune(notes, every, length, ((1, 0.5, 0.35), (2, 0.12, 0.2), (3.01, 0.08, 0.1)))


@instrument
def marimba(notes, every=0.16, length=0.5):
    return tune(notes, every, length, ((1, 0.6, 0.12), (3.9, 0.12, 0.03), (9.2, 0.04, 0.01)))


@instrument
def harp(notes, every=0.09, length=1.4):
    return tune(notes, every, length, tuple((k, 0.5 / k ** 1.6, 0.4 / k) for k in range(1, 7)))


@instrument
def glide(low, high, time=0.12, noise=0.0):
    """A tone that slides from one frequency to another: drops, pops and swishes."""
    chance, phase, breath = random.Random(1), 0.0, 0.0
    samples = array.array("f", bytes(4 * int(time * RATE)))
    for i in range(len(samples)):
        done = i / len(samples)
        phase += 2 * math.pi * low * (high / low) ** done / RATE
        breath += 0.15 * (chance.uniform(-1, 1) - breath)
        samples[i] = math.sin(math.pi * done ** 0.6) ** 2 * ((1 - noise) * 0.6 * math.sin(phase) + noise * 2 * breath)
    return samples


@instrument
def air(time=6.0, softness=0.04, swell=0.3):
    """Wind, water or a far street, the softer the duller. Its end goes over into its beginning."""
    chance, breath, seam = random.Random(3), 0.0, RATE // 2
    samples = array.array("f")
    for i in range(int(time * RATE) + seam):
        breath += softness * (chance.uniform(-1, 1) - breath)
        samples.append(breath / softness ** 0.5 * (1 - swell * math.cos(2 * math.pi * i / time / RATE)))
    for i in range(seam):
        end = samples[len(samples) - seam + i]
        samples[i] = samples[i] * (i / seam) ** 0.5 + end * (1 - i / seam) ** 0.5
    return samples[:-seam]


@instrument
def applause(time=2.6, hands=14):
    """Several pairs of hands, each with its own rhythm and its own tone, that come to rest one by one."""
    chance = random.Random(7)
    samples = array.array("f", bytes(4 * int((time + 0.1) * RATE)))
    for _ in range(hands):
        moment, tone, end = chance.uniform(0, 0.25), chance.uniform(700, 1500), time * chance.uniform(0.75, 1)
        while moment < end:
            clap(samples, int(moment * RATE), tone * chance.uniform(0.9, 1.1), chance)
            moment += chance.uniform(0.17, 0.24)
    return samples


def clap(samples, start, tone, chance):
    """A short burst of noise, heard through the hollow of two hands."""
    turn, keep, last, before = 2 * math.cos(2 * math.pi * tone / RATE), 0.965, 0.0, 0.0
    for i in range(int(0.045 * RATE)):
        now = chance.uniform(-1, 1) * math.exp(-i / (0.006 * RATE)) + turn * keep * last - keep * keep * before
        samples[start + i] += 0.05 * now
        last, before = now, last


@instrument
def say(words, pace=0.85, language="en"):
    """The narrator's voice."""
    spoken = speak(words, language, pace)
    raw = run(["sox", "-t", "raw", "-e", "signed", "-b", "16", "-c", "1", "-r", str(spoken.rate), "-",
               "-t", "raw", "-e", "float", "-b", "32", "-r", str(RATE), "-", "pad", "0.03", "0.1", "norm", "-4"], spoken.samples.tobytes())
    samples = array.array("f")
    samples.frombytes(raw)
    return samples
