"use strict";
// A made scan: a bright block in air, high at the patient's left, front and crown.
const fs = require("fs"), path = require("path");

const Size = [48, 40, 32];

function element(group, number, kind, content) {
    const isLong = kind === "OW", bytes = Buffer.isBuffer(content) ? content : Buffer.from(content + (content.length % 2 ? " " : ""));
    const head = Buffer.alloc(isLong ? 12 : 8);
    head.writeUInt16LE(group, 0);
    head.writeUInt16LE(number, 2);
    head.write(kind, 4);
    isLong ? head.writeUInt32LE(bytes.length, 8) : head.writeUInt16LE(bytes.length, 6);
    return Buffer.concat([head, bytes]);
}
const short = (group, number, value) => element(group, number, "US", Buffer.from([value & 255, value >> 8]));

function slice(z) {
    const [columns, rows, slices] = Size, pixels = Buffer.alloc(columns * rows * 2);
    for (let i = 0; i < columns * rows; ++i) {
        const isBlock = i % columns > columns * 0.6 && i / columns < rows * 0.4 && z > slices * 0.6;
        pixels.writeInt16LE(isBlock ? 1000 : -1000, i * 2);
    }
    return Buffer.concat([
        Buffer.alloc(128), Buffer.from("DICM"), element(2, 0x10, "UI", "1.2.840.10008.1.2.1\0"),
        element(8, 0x60, "CS", "CT"), element(0x20, 0xE, "UI", "1.2.3\0"), element(0x20, 0x13, "IS", String(z)),
        element(0x20, 0x32, "DS", `0\\0\\${z * 2}`), element(0x20, 0x37, "DS", "1\\0\\0\\0\\1\\0"),
        short(0x28, 2, 1), element(0x28, 4, "CS", "MONOCHROME2"), short(0x28, 0x10, rows), short(0x28, 0x11, columns),
        element(0x28, 0x30, "DS", "1\\1"), short(0x28, 0x100, 16), short(0x28, 0x101, 16), short(0x28, 0x102, 15),
        short(0x28, 0x103, 1), element(0x7FE0, 0x10, "OW", pixels),
    ]);
}

function writeSeries(folder) {
    fs.mkdirSync(folder, {recursive: true});
    for (let z = 0; z < Size[2]; ++z)
        fs.writeFileSync(path.join(folder, `${z}.dcm`), slice(z));
}

module.exports = {writeSeries};
