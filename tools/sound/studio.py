"""Functions that the programs in this folder share: sampled instruments, filters, loudness and Ogg files."""
import ctypes
import re
import subprocess
import sys

try:
    import numpy
except ImportError: sys.exit("Install python3-numpy to work on sounds.")

RATE = 44100
BLOCK = 64  # in samples; FluidSynth starts notes only at the beginning of a block
SOUNDFONT = "/usr/share/sounds/sf2/FluidR3_GM.sf2"

# The MIDI numbers of the available instruments: those that are struck or plucked, those that hold a note, and drums.
STRUCK = {"celesta": 8, "glockenspiel": 9, "music-box": 10, "vibraphone": 11, "marimba": 12, "xylophone": 13, "guitar": 24,
          "bass": 32, "pizzicato": 45, "harp": 46, "timpani": 47, "kalimba": 108}
HELD = {"tremolo": 44, "strings": 48, "soft-strings": 49, "horn": 60, "oboe": 68, "bassoon": 70, "clarinet": 71, "flute": 73,
        "recorder": 74, "ocarina": 79}
DRUMS = {"kick": 36, "rim": 37, "snare": 38, "clap": 39, "hat": 42, "low-tom": 45, "open-hat": 46, "tom": 47, "cymbal": 49,
         "high-tom": 50, "tambourine": 54, "bongo": 60, "low-bongo": 61, "shaker": 70, "woodblock": 76, "low-woodblock": 77,
         "triangle": 81}


def pitch(name):
    """Returns the MIDI number of a note. c4 is 60."""
    found = re.fullmatch(r"([a-g])([#b]?)(\d)", name)
    if not found: sys.exit(f'"{name}" isn\'t a note. An example of a note is f#5.')
    letter, sign, octave = found.groups()
    return 12 * int(octave) + 12 + "c d ef g a b".index(letter) + {"#": 1, "b": -1, "": 0}[sign]


def play(instrument, notes, seconds, side=0):
    """Renders an instrument. Its notes are (start, seconds, pitch, strength), with a strength of up to 127."""
    events, struck_next = [], {}
    for start, length, key, strength in sorted(notes, reverse=True):
        end = min(start + length, struck_next.get(key, seconds))
        struck_next[key] = start
        events += [(start, "noteon", key, min(127, max(12, round(strength)))), (end, "noteoff", key)]
        if instrument in HELD: events += breath(start, end - start)

    synth, fluid = synthesizer()
    channel = 9 if instrument in DRUMS else 0
    if channel == 0: fluid.fluid_synth_program_change(synth, channel, (STRUCK | HELD)[instrument])
    fluid.fluid_synth_cc(synth, channel, 10, 64 + side)
    sound, done = numpy.zeros((round(seconds * RATE), 2), numpy.float32), 0
    for time, *change in [*sorted(events), (seconds,)]:
        until = min(len(sound), round(time * RATE / BLOCK) * BLOCK) if change else len(sound)
        place = ctypes.c_void_p(sound.ctypes.data)
        fluid.fluid_synth_write_float(synth, until - done, place, 2 * done, 2, place, 2 * done + 1, 2)
        done = until
        if change: getattr(fluid, "fluid_synth_" + change[0])(synth, channel, *change[1:])
    fluid.delete_fluid_synth(synth)
    return sound


def breath(start, length):
    """Lets a long note of a wind or string instrument swell and fade, with a little vibrato."""
    loudness, vibrato = 11, 1
    yield start, "cc", loudness, 112
    yield start, "cc", vibrato, 0
    if length < 0.7: return
    for share, loud, trembling in (0.15, 104, 0), (0.3, 110, 4), (0.45, 118, 10), (0.6, 123, 14), (0.75, 116, 14), (0.9, 104, 8):
        yield start + share * length, "cc", loudness, loud
        yield start + share * length, "cc", vibrato, trembling


def synthesizer():
    try: fluid = ctypes.CDLL("libfluidsynth.so.3")
    except OSError: sys.exit("Install libfluidsynth3 to play instruments.")
    fluid.new_fluid_settings.restype = fluid.new_fluid_synth.restype = ctypes.c_void_p
    settings = ctypes.c_void_p(fluid.new_fluid_settings())
    fluid.fluid_settings_setnum(settings, b"synth.sample-rate", ctypes.c_double(RATE))
    fluid.fluid_settings_setint(settings, b"synth.dynamic-sample-loading", 1)
    for effect in b"synth.reverb.active", b"synth.chorus.active": fluid.fluid_settings_setint(settings, effect, 0)
    synth = ctypes.c_void_p(fluid.new_fluid_synth(settings))
    if fluid.fluid_synth_sfload(synth, SOUNDFONT.encode(), 1) < 0: sys.exit("Install fluid-soundfont-gm to play instruments.")
    return synth, fluid


def filtered(sound, answer):
    """Filters a sound as an endless loop, so that there is no seam. `answer` is the frequency response."""
    return numpy.fft.irfft(numpy.fft.rfft(sound, axis=0) * answer, len(sound), axis=0)


def pitches(sound):
    """Returns the frequencies in a sound's spectrum in Hz, for filters. None is 0."""
    return numpy.maximum(numpy.fft.rfftfreq(len(sound), 1 / RATE), 1e-3)[:, None]


def clear(sound, edge=100):
    """Removes everything below `edge` Hz, and boosts the treble, which distinguishes instruments on a phone's speaker."""
    treble = 1 + 0.7 / (1 + (2200 / pitches(sound)) ** 2)
    return filtered(sound, treble / numpy.sqrt(1 + (edge / pitches(sound)) ** 8))


def room(sound):
    """Returns the reverb of a small wooden hall, without the sound itself. The treble fades first."""
    noise = numpy.random.default_rng(1).standard_normal((int(1.6 * RATE), 2))
    time = numpy.arange(len(noise))[:, None] / RATE
    dark = sum(numpy.roll(noise, i, axis=0) for i in range(12)) / 12 ** 0.5
    echo = numpy.minimum(1, time / 0.012) * (0.5 * noise * numpy.exp(-14 * time) + dark * numpy.exp(-5.5 * time))
    late = numpy.zeros((len(sound), 2))
    late[int(0.018 * RATE):][:len(echo)] = (echo / numpy.sqrt((echo ** 2).sum(axis=0)))[:len(sound) - int(0.018 * RATE)]
    return filtered(clear(sound, edge=300), numpy.fft.rfft(late, axis=0))


def ended(sound):
    """Cuts a sound at its first silence. What follows is the ringing of looped filters before the first note."""
    heard = numpy.flatnonzero(abs(sound).max(axis=1) > 0.003)
    end = numpy.append(heard[:-1][numpy.diff(heard) > RATE // 3], heard[-1])[0] + 1
    fade = min(end, RATE // 20)
    return sound[:end] * numpy.minimum(1, numpy.arange(end, 0, -1) / fade)[:, None]


def by_phone(sound):
    """Returns a sound as a phone's small speaker plays it."""
    return filtered(sound, 1 / numpy.sqrt(1 + (450 / pitches(sound)) ** 8))


def loudness(sound):
    """Returns the loudness of the whole sound and that of its loudest moment, in LUFS."""
    moment, step = round(0.4 * RATE), round(0.1 * RATE)
    quick = 64 * BLOCK  # a length with which the filter is fast
    sound = numpy.pad(sound, ((moment, moment + -(len(sound) + 2 * moment) % quick), (0, 0)))
    head, ground = (pitches(sound) / 1682) ** 2, (pitches(sound) / 38.1) ** 2
    ears = numpy.sqrt(((1 - 1.585 * head) ** 2 + 3.17 * head) / (1 + head ** 2)) * ground / (1 + ground)
    energy = numpy.concatenate([[0], numpy.cumsum((filtered(sound, ears) ** 2).sum(axis=1))])
    moments = (energy[moment::step] - energy[:-moment:step]) / moment + 1e-12
    heard = moments[moments > 10 ** -6.931]
    heard = heard[heard > heard.mean() / 10] if len(heard) else moments
    return [float(-0.691 + 10 * numpy.log10(power)) for power in (heard.mean(), moments.max())]


def ffmpeg(*options, sound=b""):
    try: return subprocess.run(["ffmpeg", "-v", "error", "-y", *options], input=sound, capture_output=True, check=True).stdout
    except FileNotFoundError: sys.exit("Install ffmpeg to read and write sounds.")
    except subprocess.CalledProcessError as problem: sys.exit(problem.stderr.decode())


RAW = ["-f", "f32le", "-ar", str(RATE), "-ac", "2"]


def read(file):
    return numpy.frombuffer(ffmpeg("-i", str(file), *RAW, "-"), numpy.float32).reshape(-1, 2)


def write(file, sound):
    ffmpeg(*RAW, "-i", "-", "-c:a", "libvorbis", "-b:a", "96k", "-fflags", "+bitexact", str(file),
           sound=sound.astype(numpy.float32).tobytes())
