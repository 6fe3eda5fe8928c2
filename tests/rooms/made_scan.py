"""Writes a CT of a simple body as scanners do, slice by slice.

    made_scan.py FOLDER chest|body
"""
import array
import pathlib
import struct
import sys

# Its size in millimetres (to the left, to the back, along the body), and how far its voxels are apart.
KINDS = {"chest": ((360, 260, 320), (5, 5, 5)), "body": ((500, 300, 1760), (7, 7, 12))}
AIR, LUNG, FLESH, BONE = -1000, -750, 50, 700


def value_at(x, y, z):
    """Each from -1 to 1, from the middle."""
    if x * x + y * y > 0.8 or abs(z) > 0.95:
        return AIR
    if x * x + (y - 0.6) ** 2 < 0.02:
        return BONE  # along the back
    if (abs(x) - 0.4) ** 2 / 0.08 + y * y / 0.2 + (z - 0.3) ** 2 / 0.3 < 1:
        return LUNG
    return FLESH


def element(group, number, kind, content):
    content = content.encode() if isinstance(content, str) else content
    content += (b"\0" if kind == "UI" else b" ") * (len(content) % 2)
    size = struct.pack("<HI", 0, len(content)) if kind == "OW" else struct.pack("<H", len(content))
    return struct.pack("<HH", group, number) + kind.encode() + size + content


def short(number):
    return struct.pack("<H", number)


def write(folder, kind):
    size, spacing = KINDS[kind]
    columns, rows, slices = (round(length / step) for length, step in zip(size, spacing))
    folder.mkdir(parents=True, exist_ok=True)
    shares = [[2 * (i + 0.5) / count - 1 for i in range(count)] for count in (columns, rows, slices)]
    for number, z in enumerate(shares[2]):
        pixels = array.array("h", (value_at(x, y, z) for y in shares[1] for x in shares[0]))
        meta = element(2, 0x10, "UI", "1.2.840.10008.1.2.1")
        content = [
            (8, 8, "CS", "ORIGINAL\\PRIMARY\\AXIAL"), (8, 0x60, "CS", "CT"), (0x20, 0xE, "UI", "1.2.3.1"),
            (0x20, 0x13, "IS", str(number + 1)), (0x20, 0x32, "DS", f"0\\0\\{number * spacing[2]}"),
            (0x20, 0x37, "DS", "1\\0\\0\\0\\1\\0"), (0x28, 2, "US", short(1)), (0x28, 4, "CS", "MONOCHROME2"),
            (0x28, 0x10, "US", short(rows)), (0x28, 0x11, "US", short(columns)),
            (0x28, 0x30, "DS", f"{spacing[1]}\\{spacing[0]}"), (0x28, 0x100, "US", short(16)),
            (0x28, 0x101, "US", short(16)), (0x28, 0x102, "US", short(15)), (0x28, 0x103, "US", short(1)),
            (0x28, 0x1052, "DS", "0"), (0x28, 0x1053, "DS", "1"), (0x7FE0, 0x10, "OW", pixels.tobytes())]
        (folder / f"{number:04}.dcm").write_bytes(
            bytes(128) + b"DICM" + element(2, 0, "UL", struct.pack("<I", len(meta))) + meta +
            b"".join(element(*one) for one in content))


if __name__ == "__main__":
    write(pathlib.Path(sys.argv[1]), sys.argv[2])
