"""Creates sounds from synthesized notes, claps and pops, and from spoken words (voice.py)."""
import array
import functools
import inspect
import math
import pathlib
import random
from statistics import fmean as mean
from typing import NamedTuple

from voice import floats, raw, run, speak

RATE = 44100
# The loudness in LUFS: of voices and effects, of chimes during speech, and of background loops.
VOICE, BENEATH, BEHIND = -18, -30, -44
# The text of these scripts. It is part of the cache key of each sound, so all sounds are made again when a
# script changes.
TOOLS = "".join(file.read_text() for file in sorted(pathlib.Path(__file__).parent.glob("*.py")))
# The key is the path from which the app loads a sound. The value has the parts of the sound, and whether it
# is a loop.
sounds = {}


def sound(path, *parts, loop=False):
    if path in sounds:
        raise ValueError(f"{path} is defined twice")
    sounds[path] = parts, loop


class Part(NamedTuple):
    instrument: str
    given: tuple
    named: dict
    at: float  # the start in seconds
    volume: float
    beneath: bool = False  # a quiet chime during speech; only the scripts for books set this

    def samples(self):
        return globals()[self.instrument].play(*self.given, **self.named)

    def beats(self):
        """Returns the length of the notes in samples, without the decay of the last one, or 0 if there are no notes."""
        given = inspect.signature(globals()[self.instrument].play).bind(*self.given, **self.named)
        given.apply_defaults()
        return int(len(given.arguments.get("notes", "").split()) * given.arguments.get("every", 0) * RATE)


def instrument(play):
    """Makes a function an instrument: a call in a table only creates a Part, which is played later."""
    @functools.wraps(play)
    def note(*given, at=0.0, volume=1.0, **named):
        return Part(play.__name__, given, named, at, volume)
    note.play = play
    return note


def mix(parts, loop=False):
    """Mixes all parts. A loop ends with its last beat, and the decay of its last notes is added to its start."""
    played = [(int(part.at * RATE), part.volume, part.samples()) for part in parts]
    end = max(start + (loop and part.beats() or len(samples)) for part, (start, _, samples) in zip(parts, played))
    voice, chimes = ([one for part, one in zip(parts, played) if (part.instrument == "say") == speaks] for speaks in (True, False))
    if voice and chimes:
        voice, chimes = overlay(voice, end), overlay(chimes, end)
        return overlay([(0, 1, voice), (0, 10 ** ((BENEATH - VOICE + loudness(voice) - loudness(chimes)) / 20), chimes)], end)
    return overlay(played, end)


def overlay(layers, end):
    """Mixes layers of (start, volume, samples), and scales the result to a peak of 0.5. `end` is the length
    of the result in samples. Samples after the end are added to the start."""
    mixed = array.array("f", bytes(4 * end))
    for start, volume, samples in layers:
        for i, sample in enumerate(samples, start):
            mixed[i % end] += volume * sample
    peak = max(1e-9, max(mixed), -min(mixed))  # sox clips samples above 1
    return array.array("f", [sample * 0.5 / peak for sample in mixed])


def record(sound, target):
    """Writes a sound in the format of its extension, and adds a little reverb unless it is a loop. An m4a
    file contains mp3 data, too: the app detects the format from the content. The bit rate is variable,
    because only then does an mp3 file contain its exact length."""
    parts, loop = sound
    samples = mix(parts, loop)
    if not loop:
        samples = floats(run(["sox", "-V1", *raw(RATE), *raw(RATE), "norm", "-9", "pad", "0", "0.15", "reverb", "18", "40", "30"],
                             samples.tobytes()))
    form = ["-t", "wav", "-b", "16"] if target.suffix == ".wav" else ["-t", "mp3", "-C", "-5.2"]
    level = BEHIND if loop else BENEATH if all(part.beneath for part in parts) else VOICE
    target.write_bytes(packed(samples, RATE, form, level))


def packed(samples, rate, form, level):
    """Returns the content of a sound file. sox must not write to /dev/stdout, because it deletes its output file on an error."""
    return run(["sox", "-V1", *raw(rate), *form, "/proc/self/fd/1", *gain_to(level, samples, rate)], samples.tobytes())


def loudness(samples, rate=RATE):
    """Returns the integrated loudness in LUFS, according to EBU R 128, for a mono sound that is played on two channels."""
    k_weighting = ["biquad", "1.53512485958697", "-2.69169618940638", "1.19839281085285", "1", "-1.69065929318241", "0.73248077421585",
                   "biquad", "1", "-2", "1", "1", "-1.99004745483398", "0.99007225036621"]
    weighted = floats(run(["sox", "-V1", *raw(rate), *raw(48000), "gain", "-6", "pad", "0.3", "0.3", "rate", *k_weighting], samples.tobytes()))
    # The mean square of each tenth of a second, and of overlapping blocks of four of them.
    tenths = [math.hypot(*weighted[i:i + 4800]) ** 2 / 4800 for i in range(0, len(weighted) - 4799, 4800)]
    blocks = [sum(tenths[i:i + 4]) / 4 for i in range(len(tenths) - 3)]
    audible = [block for block in blocks if block > 1e-7]
    loud = [block for block in audible if block > 0.1 * mean(audible)]
    return 10 * math.log10(2 * mean(loud)) - 0.691 + 6


def gain_to(level, samples, rate=RATE):
    """Returns the sox arguments that change the sound to this loudness. A limiter only reduces peaks that would be clipped."""
    change = level - loudness(samples, rate)
    peak = 20 * math.log10(max(max(samples), -min(samples))) + change
    return ["gain", "-l", f"{change + 2:.2f}", "gain", "-2"] if peak > -2 else ["gain", f"{change:.2f}"]


def pitch(note):
    """Returns the frequency of a note such as C5 or F#3."""
    return 440 * 2 ** (("C C# D D# E F F# G G# A A# B".split().index(note[:-1]) - 9) / 12 + int(note[-1]) - 4)


def strike(frequency, length, overtones):
    """Synthesizes a struck note. An overtone has a frequency ratio, an amplitude, and the time in which it decays to 1/e."""
    samples = array.array("f", bytes(4 * int(length * RATE)))
    for ratio, strength, fade in overtones:
        step, decay = 2 * math.pi * frequency * ratio / RATE, math.exp(-1 / (fade * RATE))
        for i in range(len(samples)):
            samples[i] += strength * math.sin(step * i)
            strength *= decay
    for i in range(220):  # fades both ends, because a sudden start or end would click
        samples[i] *= i / 220
        samples[-1 - i] *= i / 220
    return samples


def tune(notes, every, length, overtones):
    """Synthesizes a sequence of notes. "-" is a rest, and "+" joins the notes of a chord."""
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
    """Wind, water or distant traffic. A low softness gives a dull sound. The end is crossfaded into the start, for loops."""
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
    """Several pairs of hands, each with its own rhythm and tone, which stop one after the other."""
    chance = random.Random(7)
    samples = array.array("f", bytes(4 * int((time + 0.1) * RATE)))
    for _ in range(hands):
        moment, tone, end = chance.uniform(0, 0.25), chance.uniform(700, 1500), time * chance.uniform(0.75, 1)
        while moment < end:
            clap(samples, int(moment * RATE), tone * chance.uniform(0.9, 1.1), chance)
            moment += chance.uniform(0.17, 0.24)
    return samples


def clap(samples, start, tone, chance):
    """Adds a clap: a short burst of noise, mixed with the resonance of two hands. The resonance alone would sound like wood."""
    turn, keep, last, before = 2 * math.cos(2 * math.pi * tone / RATE), 0.93, 0.0, 0.0
    for i in range(int(0.045 * RATE)):
        noise = chance.uniform(-1, 1) * math.exp(-i / (0.005 * RATE))
        now = noise + turn * keep * last - keep * keep * before
        samples[start + i] += 0.05 * now - 0.15 * noise
        last, before = now, last


@instrument
def say(words, pace=0.85, language="en"):
    """The narrator's voice."""
    spoken = speak(words, language, pace)
    return floats(run(["sox", *raw(spoken.rate), *raw(RATE), "pad", "0.03", "0.1", "norm", "-4"], spoken.samples.tobytes()))
