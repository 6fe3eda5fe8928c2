#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

// What all that rooms carry is made of: whole numbers and floats of four bytes, the highest first, and texts
// in UTF-8 behind their length in bytes.

namespace Wire {

struct Writer {
    std::string bytes;

    void Byte(std::uint8_t value) { bytes += char(value); }
    void Whole(std::int32_t value);
    void Float(float value) { Whole(std::bit_cast<std::int32_t>(value)); }
    /// A text, or what else has a length of its own.
    void Sized(std::string_view content);
    /// Readers skip them.
    void Filler(std::size_t count) { bytes.append(count, '\0'); }
};

/// Reads what comes from outside. After the first damage nothing is left, and all that is asked for is 0 or
/// empty; so it is enough to ask at the end whether it was sound.
class Reader {
public:
    explicit Reader(std::string_view bytes) : _left(bytes) {}

    std::uint8_t Byte();
    std::int32_t Whole();
    float Float(); // a finite one
    std::string Text();
    std::string_view Sized() { return Bytes(Count(1)); }
    std::string_view Bytes(std::size_t count);
    /// How many things follow that take at least this many bytes each. So nobody makes room for more than
    /// what has come.
    std::size_t Count(std::size_t bytesOfEach);

    std::string_view Left() const { return _left; }
    void Refuse();
    bool IsSound() const { return _isSound; }

private:
    std::string_view _left;
    bool _isSound = true;
};

} // namespace Wire
