"""What people would see to differ between two pictures of one size."""
import struct
import zlib
from itertools import islice

CHANNELS = {2: 3, 6: 4}  # by the colour type


def rows_of(file):
    """The lines of a PNG with 8 bits a channel."""
    data, at, packed = file.read_bytes(), 8, b""
    while at < len(data):
        length, kind = struct.unpack(">I4s", data[at:at + 8])
        content = data[at + 8:at + 8 + length]
        if kind == b"IHDR":
            width, _, _, colour = struct.unpack(">IIBB", content[:10])
        elif kind == b"IDAT":
            packed += content
        at += length + 12
    pixel = CHANNELS[colour]
    size, lines = width * pixel, zlib.decompress(packed)
    before = bytes(size)
    for start in range(0, len(lines), size + 1):
        before = unfiltered(lines[start], lines[start + 1:start + 1 + size], before, pixel)
        yield before, pixel


def unfiltered(kind, line, above, pixel):
    if kind == 0:
        return line
    result = bytearray(line)
    for i in range(len(line)):
        left, corner = (result[i - pixel], above[i - pixel]) if i >= pixel else (0, 0)
        guess = (0, left, above[i], (left + above[i]) // 2, nearest(left, above[i], corner))[kind]
        result[i] = (line[i] + guess) & 255
    return bytes(result)


def nearest(left, above, corner):
    sum_of_both = left + above - corner
    return min((left, above, corner), key=lambda one: abs(sum_of_both - one))


def differing_pixels(one, other, area=None):
    """Without what rounding does to the edges of a model."""
    visible, count = 32, 0
    left, top, width, height = area or (0, 0, None, None)
    for (line, pixel), (line_of_other, _) in islice(zip(rows_of(one), rows_of(other)), top, height and top + height):
        inside = slice(left * pixel, width and (left + width) * pixel)
        line, line_of_other = line[inside], line_of_other[inside]
        if line != line_of_other:
            apart = [abs(a - b) > visible for a, b in zip(line, line_of_other)]
            count += sum(any(apart[i:i + pixel]) for i in range(0, len(apart), pixel))
    return count
