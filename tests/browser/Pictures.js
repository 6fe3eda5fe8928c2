"use strict";
// How much two pictures differ.
const zlib = require("zlib");

/// The pixels of a PNG file with 8 bits a channel, without its transparency.
function read(file) {
    const width = file.readUInt32BE(16), height = file.readUInt32BE(20), channels = file[25] === 6 ? 4 : 3;
    const pieces = [];
    for (let at = 8; at < file.length; at += file.readUInt32BE(at) + 12) {
        if (file.toString("latin1", at + 4, at + 8) === "IDAT")
            pieces.push(file.subarray(at + 8, at + 8 + file.readUInt32BE(at)));
    }
    const packed = zlib.inflateSync(Buffer.concat(pieces)), row = width * channels;
    const pixels = Buffer.alloc(row * height);
    for (let y = 0; y < height; ++y) {
        const filter = packed[y * (row + 1)];
        for (let x = 0; x < row; ++x) {
            const left = x < channels ? 0 : pixels[y * row + x - channels], above = y === 0 ? 0 : pixels[(y - 1) * row + x];
            const corner = x < channels || y === 0 ? 0 : pixels[(y - 1) * row + x - channels];
            const guesses = [0, left, above, (left + above) >> 1, nearest(left, above, corner)];
            pixels[y * row + x] = packed[y * (row + 1) + 1 + x] + guesses[filter];
        }
    }
    return {width, height, channels, pixels};
}

function nearest(left, above, corner) {
    const guess = left + above - corner;
    const [a, b, c] = [left, above, corner].map(value => Math.abs(guess - value));
    return a <= b && a <= c ? left : b <= c ? above : corner;
}

/// The share of pixels that an eye tells apart, 0 to 1.
function difference(oneFile, otherFile) {
    const one = read(oneFile), other = read(otherFile);
    if (one.width !== other.width || one.height !== other.height)
        return 1;
    const Visible = 24; // of 255
    let count = 0;
    for (let i = 0; i < one.width * one.height; ++i) {
        const differs = channel =>
            Math.abs(one.pixels[i * one.channels + channel] - other.pixels[i * other.channels + channel]) > Visible;
        count += differs(0) || differs(1) || differs(2) ? 1 : 0;
    }
    return count / (one.width * one.height);
}

module.exports = {difference};
