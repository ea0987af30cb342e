"""Text-to-speech for books and for the app. It returns the start and the end of each word.

English is spoken by festival, every other language by espeak-ng. If a word is pronounced wrongly, add a
spoken form after a bar: "A tear|tier fell." A spoken form can have several words, with "_" between them."""
import array
import ctypes
import functools
import os
import re
import subprocess
import threading
from typing import NamedTuple

COMMA, SENTENCE = 0.25, 0.6  # seconds of silence that are added at a comma and between sentences
LEAD = 0.02                  # seconds of silence that are kept before the first word

# sox arguments for a more natural sound. The English voice has too much bass and weak consonants, the others are shrill.
ENGLISH = "equalizer 165 1q -8 equalizer 930 1q -6 equalizer 2900 1.5q 4 equalizer 7100 1.5q -4"
OTHERS = "equalizer 1050 1q -7 equalizer 3100 0.8q -6 equalizer 4000 3.8q -6"
EVEN = "compand 0.005,0.1 6:-60,-60,-40,-28,-20,-14,0,-8 0 -90 0.02"  # makes soft syllables audible in a noisy room

# Pronunciations that are missing in festival's dictionary. " . " separates syllables. The voice swallows a
# syllable that is too long.
PRONUNCIATIONS = {"hmm": "hh ah m", "mmm": "m ah m", "shh": "sh ah sh", "sh": "sh ah sh", "zzz": "z ih z", "brr": "b er", "baa": "b aa",
                  "psst": "p ih s t", "achoo": "ah . ch uw", "vroom": "v r uw m", "whoosh": "w uw sh", "ribbit": "r ih . b ih t",
                  "gulls": "g ah l z", "hurray": "hh uh . r ey", "ember": "eh m b er", "houses": "hh aw . z ih z"}


one_at_a_time = threading.Lock()  # neither speech engine is thread-safe


class Speech(NamedTuple):
    rate: int
    samples: array.array  # one channel; `speak` returns numbers from -1 to 1, the engines 16-bit integers
    words: list           # the start and the end of each word, in seconds


def speak(text, language="en", pace=0.8):
    """Speaks a text, whose words are separated by blanks. A `pace` of 0.8 is about 130 words per minute; less is slower."""
    words, spoken = [], []
    for word in map(spoken_form, text.split()):
        spoken.append(re.search(r"\w", word) is not None)
        if words and word and (word[0] == "," or not spoken[-1]) and words[-1][-1] not in ".,;:!?":
            words[-1] += word[0]  # a dash is only a pause after the previous word
        if spoken[-1]:
            words.append(word.lstrip(","))
    if not words:
        raise ValueError(f"{text!r} can't be spoken")
    with one_at_a_time:
        speech = (festival if language == "en" else espeak)(words, language, pace)
    input_format = ["-t", "raw", "-e", "signed", "-b", "16", "-c", "1", "-r", str(speech.rate), "-"]
    evened = run(["sox", "-V1", *input_format, *raw(speech.rate), "gain", "-4", *(ENGLISH if language == "en" else OTHERS).split(),
                  *EVEN.split()], speech.samples.tobytes())
    times = []
    for has_sound in spoken:
        times.append(speech.words[sum(spoken[:len(times)])] if has_sound else 2 * times[-1][1:] if times else (0, 0))
    return Speech(speech.rate, floats(evened), times)


def spoken_form(word):
    """Returns the spoken form of a word, without quotes and with plain apostrophes. A long dash becomes a
    comma, unless another punctuation mark follows it."""
    word = word.rpartition("|")[2].replace("_", " ")
    word = re.sub("[“”„«»\"*()]", "", word).replace("’", "'").replace("‘", "'").replace("…", "...").strip("'")
    word = re.sub("^[.]+(?=\\w)", "", word)  # otherwise the voice says "dot dot dot"
    word = re.sub("[–—]([.,;:!?]?)", lambda dash: dash[1] or ",", word)
    word = word.replace("-a-", "-uh-")  # as in "Cock-a-doodle-doo!"
    return re.sub("^A(?=[.,!?])", "Ay", word)  # the letter A, not the article


def sentences(words):
    """Groups the words into sentences. A sentence doesn't end before a word with a small first letter, such
    as "asks" in: “Who?” asks the owl."""
    found = [[]]
    for word, after in zip(words, [*words[1:], ""]):
        found[-1].append(word)
        if re.search(r"(?<!\.\.)[.!?।]$", word) and not after[:1].islower():
            found.append([])
    return found if found[-1] else found[:-1]


# ---- English ----

@functools.cache
def narrator():
    """Starts festival. Starting takes longer than speaking, so one process speaks all texts. Most of the time
    for starting is spent on the allocation of the heap. So this heap has only a tenth of the default size,
    which is enough."""
    started = subprocess.Popen(["festival", "--heap", "1000000", "--pipe"], stdin=subprocess.PIPE, stdout=subprocess.PIPE, text=True)
    entries = {word: sounds.replace(" . ", ") 1) ((") for word, sounds in PRONUNCIATIONS.items()}
    started.stdin.write(SCRIPT + "".join(f'(lex.add.entry \'("{word}" nil ((({sounds}) 1))))\n' for word, sounds in entries.items()))
    started.stdin.flush()
    return started, synthesizer(started.stdout.readline().strip())


def synthesizer(voice):
    """Loads the HTS engine, which turns phonemes into sound. Festival could call the engine itself, but can't
    set the weight of the pitch's global variance, and without a weight of 4 the speech is monotonous. The
    engine's command line program would load the voice again for each sentence."""
    hts, files, engine = ctypes.CDLL("libHTSEngine.so.1"), ctypes.CDLL(None), ctypes.create_string_buffer(4096)
    hts.HTS_Engine_load.restype = hts.HTS_Engine_synthesize_from_strings.restype = ctypes.c_bool
    files.open_memstream.restype = ctypes.c_void_p
    hts.HTS_Engine_initialize(engine)
    if not hts.HTS_Engine_load(engine, ctypes.byref(ctypes.c_char_p(voice.encode())), ctypes.c_size_t(1)):
        raise SystemExit(f"sounds: the voice {voice!r} can't be loaded")
    pitch_stream = 1
    hts.HTS_Engine_set_gv_weight(engine, ctypes.c_size_t(pitch_stream), ctypes.c_double(4))

    def written(save):
        """Makes the engine write into memory, because it doesn't report a full disk."""
        buffer, length = ctypes.c_void_p(), ctypes.c_size_t()
        file = ctypes.c_void_p(files.open_memstream(ctypes.byref(buffer), ctypes.byref(length)))
        save(engine, file)
        files.fclose(file)
        content = ctypes.string_at(buffer, length.value)
        files.free(buffer)
        return content

    def synthesize(sounds, pace):
        """Synthesizes a sentence from festival's output, which has a line for each phoneme. Returns the
        sample rate, the samples, and the end of each phoneme in seconds."""
        hts.HTS_Engine_set_speed(engine, ctypes.c_double(pace))
        lines = (ctypes.c_char_p * len(sounds))(*(sound.encode() for sound in sounds))
        if not hts.HTS_Engine_synthesize_from_strings(engine, lines, ctypes.c_size_t(len(sounds))):
            raise SystemExit("sounds: the voice can't say a sentence")
        rate, samples = read_wav(written(hts.HTS_Engine_save_riff))
        ends = [int(line.split()[1]) / 1e7 for line in written(hts.HTS_Engine_save_label).splitlines()]
        hts.HTS_Engine_refresh(engine)
        return rate, samples, ends
    return synthesize


def festival(words, _, pace):
    speaker, synthesize = narrator()
    parts = sentences(words)
    for part in parts:
        # Before a vowel, "the" is pronounced "thee", as in "the owl".
        text = re.sub("(?i)\\b(th)e (?=[aeiou])(?!uni|one)", r"\1ee ", " ".join(part))
        speaker.stdin.write(f'(speak "{text}")\n(next)\n')
    speaker.stdin.flush()
    output = [([], [])]  # the phonemes and the words of each sentence
    while len(output) <= len(parts):
        line = speaker.stdout.readline()
        if not line:
            raise SystemExit("sounds: the voice has ended unexpectedly")
        if line == "--\n":
            output.append(([], []))
        else:
            output[-1]["/" not in line].append(line.strip())
    spoken = [synthesize(sounds, pace) for sounds, _ in output[:-1]]

    rate, whole, times = spoken[0][0], array.array("h"), []
    for part, (_, lines), (_, samples, ends) in zip(parts, output, spoken):
        if times:
            whole.extend(silence(rate, SENTENCE))
        moments = times_of(part, lines, ends)
        done = max(0, moments[0][0] - LEAD)
        for word, (start, end), after in zip(part, moments, [*moments[1:], None]):
            offset = len(whole) / rate - done
            times.append((start + offset, end + offset))
            if after and word[-1] in ",;:.!?":
                pause = (end + after[0]) / 2
                whole.extend(samples[int(done * rate):int(pause * rate)])
                whole.extend(silence(rate, COMMA))
                done = pause
        whole.extend(samples[int(done * rate):])
    return Speech(rate, whole, times)


def times_of(words, lines, ends):
    """Returns the start and the end of each word. A word can have several parts, with blanks between them.
    `lines` has a line for each part, with the numbers of the phonemes at whose ends the part starts and
    ends."""
    times = []
    for word in words:
        count = len(word.split())
        moments = [ends[int(sounds) - 1] for line in lines[:count] for sounds in line.split() if int(sounds)]
        del lines[:count]
        if not moments:
            break
        times.append((min(moments), max(moments)))
    if lines or len(times) < len(words):
        raise ValueError(f"the voice finds other words in {' '.join(words)!r}")
    return times


# Festival only writes the phonemes of a sentence and numbers them. The engine determines when they end.
SCRIPT = """(voice_cmu_us_slt_arctic_hts)
(format t "%s\\n" (cadr (assoc "-m" hts_engine_params)))
(fflush nil)
(define (HTS_Synthesize utt)
  (hts_dump_feats utt nil "-")
  (let ((sound (utt.relation.first utt 'Segment)) (number 0))
    (while sound
      (set! number (+ number 1))
      (item.set_feat sound "end" number)
      (set! sound (item.next sound)))))
(define (speak text)
  (set! sentence (SynthText text))  ; a global variable, which the garbage collector keeps
  (let ((token (utt.relation.first sentence 'Token)))
    (while token
      (mapcar (lambda (word) (format t "%d %d " (item.feat word "word_start") (item.feat word "word_end")))
              (item.daughters token))
      (format t "\\n")
      (set! token (item.next token)))))
(define (next)
  (format t "--\\n")
  (fflush nil))
"""


# ---- Other languages ----

MELODY = 70  # the pitch range; 50 is the default
SPEED = {"fr": 0.75, "es": 0.9, "de": 0.95}  # gives all languages about the same number of words per minute


class Event(ctypes.Structure):
    _fields_ = [("kind", ctypes.c_int), ("id", ctypes.c_uint), ("text", ctypes.c_int), ("length", ctypes.c_int),
                ("moment", ctypes.c_int), ("sample", ctypes.c_int), ("data", ctypes.c_void_p), ("name", ctypes.c_char * 8)]


CALLBACK = ctypes.CFUNCTYPE(ctypes.c_int, ctypes.POINTER(ctypes.c_short), ctypes.c_int, ctypes.POINTER(Event))


@functools.cache
def library():
    found = ctypes.CDLL("libespeak-ng.so.1")
    return found, found.espeak_Initialize(2, 400, None, 0)  # synchronous, without playback


def espeak(words, language, pace):
    """Speaks with espeak-ng, whose events have the position in the text and the start time of each word."""
    speaker, rate = library()
    samples, begins = array.array("h"), []

    @CALLBACK
    def collect(wave, count, event):
        if wave and count:
            samples.frombytes(ctypes.string_at(wave, 2 * count))
        i = 0
        while event[i].kind:
            if event[i].kind == 1:
                begins.append((event[i].text - 1, event[i].moment / 1000))
            i += 1
        return 0

    speaker.espeak_SetParameter(4, MELODY, 0)
    text = " ".join(words).encode()
    speaker.espeak_SetSynthCallback(collect)
    if speaker.espeak_SetVoiceByName(f"{language}+f2".encode()):
        raise ValueError(f"the voice does not speak {language}")
    speaker.espeak_SetParameter(1, round(165 * pace * SPEED.get(language, 1)), 0)
    speaker.espeak_Synth(text, len(text) + 1, 0, 1, 0, 1, None, None)  # the last 1: the text is in UTF-8

    cut = max(0, begins[0][1] - LEAD)
    del samples[:int(cut * rate)]
    starts, place = [], 0
    for word in words:
        starts.append(next((moment - cut for at, moment in begins if place <= at < place + len(word)), None))
        place += len(word) + 1
    end = len(samples) / rate
    # espeak-ng joins some short words with their neighbours, and sends no event for them. Their start is
    # estimated.
    for i in reversed(range(len(words))):
        if starts[i] is None:
            before = next((start for start in reversed(starts[:i]) if start is not None), 0)
            starts[i] = (before + min(end, *starts[i + 1:], before + 0.6)) / 2
    times = [(start, after - (0.5 if word[-1] in ".!?।" else 0.2 if word[-1] in ",;:" else 0))
             for word, start, after in zip(words, starts, starts[1:])]
    times.append((starts[-1], end))
    return Speech(rate, samples, times)


# ---- Samples ----

def silence(rate, seconds):
    return array.array("h", bytes(2 * int(rate * seconds)))


def raw(rate):
    return ["-t", "raw", "-e", "float", "-b", "32", "-c", "1", "-r", str(rate), "-"]


def floats(packed):
    samples = array.array("f")
    samples.frombytes(packed)
    return samples


def read_wav(data):
    start = data.index(b"data") + 8
    samples = array.array("h")
    samples.frombytes(data[start:start + (len(data) - start) // 2 * 2])
    return int.from_bytes(data[24:28], "little"), samples


def run(command, given=None):
    """Runs sox and returns its output. sox writes into memory, because it doesn't report a full disk. It
    can't write into a pipe, because it returns to the start of an mp3 file at the end, to write the file's
    length."""
    with open(os.memfd_create("sound"), "rb") as made:
        done = subprocess.run(command, input=given, stdout=made, stderr=subprocess.PIPE)
        # If there is no room in /tmp for the temporary files of sox, it prints FAIL, but returns 0.
        if done.returncode or b"FAIL" in done.stderr:
            raise SystemExit(f"sounds: {' '.join(command)}: {done.stderr.decode().strip()}")
        made.seek(0)
        return made.read()
