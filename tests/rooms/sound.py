"""What microphones take and speakers give, as files of 16-bit samples."""
import array
import math

RATE = 16000
QUIET = 500
PART = RATE // 50


def write_tone(file, hertz, seconds):
    one_second = array.array("h", (int(8000 * math.sin(2 * math.pi * hertz * i / RATE)) for i in range(RATE)))
    with file.open("wb") as out:
        for _ in range(seconds):
            one_second.tofile(out)


def end_of(file):
    """In samples."""
    return file.stat().st_size // 2 if file.exists() else 0


def heard(file, begin, end):
    samples = array.array("h")
    samples.frombytes(file.read_bytes()[2 * begin:2 * end])
    return samples


def loud_parts(samples):
    """Where in it something is heard, to 20 ms."""
    return [i for i in range(0, len(samples), PART) if max(map(abs, samples[i:i + PART])) > QUIET]


def frequency(samples):
    rises = sum(one < 0 <= other for one, other in zip(samples, samples[1:]))
    return rises * RATE / max(1, len(samples))
