/*
 * Unpacks run-length coded pixels in which the bytes of each number are split into planes.
 * DecodeRunLengths checks the header, sets the values to zero and hands one plane after another to
 * AddPlane, which pushes a byte into each value from below. The planes therefore have to come
 * highest first, and a plane that ends early makes the whole picture fail.
 */
#include "engine/files/dicom/RunLengths.h"

#include <algorithm>
#include <cstring>

namespace Engine {

namespace {

/// Adds one byte to each value. False when there are too few.
bool AddPlane(std::string_view bytes, std::span<std::int32_t> values) {
    const auto add = [&](std::int32_t& value, char byte) {
        // With 0x12 in the value and 0x34 as the byte, this gives 0x1234.
        value = std::int32_t(std::uint32_t(value) << 8 | std::uint8_t(byte));
    };
    std::size_t at = 0;
    while (at < values.size() && bytes.size() >= 2) {
        const int run = std::int8_t(bytes[0]);
        bytes.remove_prefix(1);
        // A run byte of 2 means 3 different bytes, -2 the next byte 3 times. What would reach past
        // the last value is cut off.
        const std::size_t count = std::min(std::size_t(run < 0 ? 1 - run : run + 1), values.size() - at);
        if (run >= 0) { // so many different ones
            if (bytes.size() < count)
                return false;
            for (std::size_t i = 0; i < count; ++i)
                add(values[at + i], bytes[i]);
            bytes.remove_prefix(count);
        } else if (run > -128) { // the same one as often
            for (std::size_t i = 0; i < count; ++i)
                add(values[at + i], bytes[0]);
            bytes.remove_prefix(1);
        } else { // nothing
            continue;
        }
        at += count;
    }
    return at == values.size();
}

} // namespace

Result<> DecodeRunLengths(std::string_view bytes, int bytesEach, std::span<std::int32_t> values) {
    constexpr std::size_t Planes = 15;
    std::uint32_t header[1 + Planes] = {}; // how many there are, and where each begins
    const Error damaged("A picture is damaged.");
    if (bytes.size() < sizeof header)
        return damaged;
    std::memcpy(header, bytes.data(), sizeof header);
    if (header[0] > Planes || header[0] < std::uint32_t(bytesEach))
        return damaged;
    std::ranges::fill(values, 0);
    for (int plane = 0; plane < bytesEach; ++plane) {
        const std::size_t begin = header[1 + plane];
        // substr would throw for a place behind the end.
        if (begin > bytes.size() || !AddPlane(bytes.substr(begin), values))
            return damaged;
    }
    return {};
}

} // namespace Engine
