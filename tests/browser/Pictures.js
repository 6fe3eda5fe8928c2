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
        const filter = packed[y * (row + 1)], from = y * (row + 1) + 1, to = y * row;
        for (let x = 0; x < row; ++x) {
            const left = x < channels ? 0 : pixels[to + x - channels], above = y === 0 ? 0 : pixels[to + x - row];
            let guess = 0;
            if (filter === 1)
                guess = left;
            else if (filter === 2)
                guess = above;
            else if (filter === 3)
                guess = (left + above) >> 1;
            else if (filter === 4)
                guess = nearest(left, above, x < channels || y === 0 ? 0 : pixels[to + x - row - channels]);
            pixels[to + x] = packed[from + x] + guess;
        }
    }
    return {width, height, channels, pixels};
}

function nearest(left, above, corner) {
    const a = Math.abs(above - corner), b = Math.abs(left - corner), c = Math.abs(left + above - 2 * corner);
    return a <= b && a <= c ? left : b <= c ? above : corner;
}

/// The share of pixels that an eye tells apart, 0 to 1.
function difference(oneFile, otherFile) {
    const one = read(oneFile), other = read(otherFile);
    if (one.width !== other.width || one.height !== other.height)
        return 1;
    const Visible = 24; // of 255
    let count = 0;
    for (let i = 0, j = 0; i < one.pixels.length; i += one.channels, j += other.channels) {
        if (Math.abs(one.pixels[i] - other.pixels[j]) > Visible || Math.abs(one.pixels[i + 1] - other.pixels[j + 1]) > Visible ||
            Math.abs(one.pixels[i + 2] - other.pixels[j + 2]) > Visible)
            ++count;
    }
    return count / (one.width * one.height);
}

/// By how much the mean colour of any small square differs, of 255. Edges may be drawn a little differently, but not a
/// letter.
function largestDifference(oneFile, otherFile) {
    const one = read(oneFile), other = read(otherFile), Side = 8, Channels = 3;
    if (one.width !== other.width || one.height !== other.height)
        return 255;
    const columns = Math.ceil(one.width / Side), sums = new Int32Array(columns * Math.ceil(one.height / Side) * Channels);
    for (let y = 0, i = 0, j = 0; y < one.height; ++y) {
        const row = Math.floor(y / Side) * columns;
        for (let x = 0; x < one.width; ++x, i += one.channels, j += other.channels) {
            const square = (row + Math.floor(x / Side)) * Channels;
            for (let channel = 0; channel < Channels; ++channel)
                sums[square + channel] += one.pixels[i + channel] - other.pixels[j + channel];
        }
    }
    return sums.reduce((most, sum) => Math.max(most, Math.abs(sum)), 0) / Side ** 2;
}

module.exports = {difference, largestDifference};
