/*
 * Writes and reads the basic pieces of messages. The reads all draw on Reader::Bytes, which hands
 * out a whole piece or, when too little is left, refuses. Refuse empties the rest, so later reads
 * run dry as well and give 0 or empty without checks of their own.
 */
#include "multiuser/wire/Bytes.h"

#include "engine/Text.h"

#include <algorithm>
#include <cmath>

namespace Wire {

void Writer::Whole(std::int32_t value) {
    const auto bits = std::uint32_t(value);
    // 258 goes out as 0, 0, 1, 2, whatever the byte order of the machine.
    const char highestFirst[] = {char(bits >> 24), char(bits >> 16), char(bits >> 8), char(bits)};
    bytes.append(highestFirst, sizeof highestFirst);
}

void Writer::Sized(std::string_view content) {
    Whole(std::int32_t(content.size()));
    bytes += content;
}

std::string_view Reader::Bytes(std::size_t count) {
    if (count > _left.size()) {
        Refuse();
        return {};
    }
    const std::string_view bytes = _left.substr(0, count);
    _left.remove_prefix(count);
    return bytes;
}

std::uint8_t Reader::Byte() {
    const std::string_view byte = Bytes(1);
    return byte.empty() ? 0 : std::uint8_t(byte[0]);
}

std::int32_t Reader::Whole() {
    std::uint32_t bits = 0;
    for (const char byte : Bytes(sizeof bits))
        bits = bits << 8 | std::uint8_t(byte);
    return std::int32_t(bits);
}

float Reader::Float() {
    constexpr float Largest = 1e7f; // of what rooms tell; with more, scenes would soon reckon in infinities
    const auto value = std::bit_cast<float>(Whole());
    // False for NaN too, so that is refused along with the infinities.
    if (std::abs(value) <= Largest)
        return value;
    Refuse();
    return 0;
}

std::string Reader::Text() {
    const std::string_view text = Sized();
    const bool isAscii = std::ranges::all_of(text, [](char byte) { return std::uint8_t(byte) < 0x80; });
    return isAscii ? std::string(text) : Engine::ToUtf8(Engine::ToCodePoints(text)); // which mends the rest
}

std::size_t Reader::Count(std::size_t bytesOfEach) {
    const std::int32_t count = Whole();
    // With 10 bytes left and 4 for each, 2 is the highest count that passes. Dividing avoids the
    // overflow that count * bytesOfEach could bring, but bytesOfEach mustn't be 0.
    if (count >= 0 && std::size_t(count) <= _left.size() / bytesOfEach)
        return std::size_t(count);
    Refuse();
    return 0;
}

void Reader::Refuse() {
    _left = {};
    _isSound = false;
}

} // namespace Wire
