/*
 * Unpacks gzipped JSON through a window of 256 KiB and hands it on value by value. What lies
 * between `_next` and `_end` is unpacked but not yet taken; HasMore and Number call Refill, which
 * moves this rest to the front and adds more behind it. Most text goes letter by letter through
 * TakeLetter, while numbers are read right in the window. A fault empties the window for good, so
 * that all loops end by themselves and Finish can tell of it.
 */
#include "dicom/documents/PackedJson.h"

#include "engine/files/Json.h"
#include "engine/files/data/Numbers.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <limits>

using namespace Engine;

namespace {

constexpr std::size_t BufferSize = 256 * 1024;
// A number read in place must stand whole in the window, so this many letters are wanted ahead of
// it. The buffer is longer than the window by as much, so ReadShortNumber may look past the end.
constexpr std::ptrdiff_t LongestNumber = 64;

bool IsBlank(char letter) { return letter == ' ' || letter == '\n' || letter == '\r' || letter == '\t'; }
bool EndsValue(char letter) {
    return letter == ',' || letter == ']' || letter == '}' || letter == '\0' || IsBlank(letter);
}

/// Most numbers are short and whole. Null for others. Looks at eight letters at once, as the processor can't
/// foresee where each number ends; so some must follow the text.
const char* ReadShortNumber(const char* text, float& value) {
    static_assert(std::endian::native == std::endian::little);
    constexpr std::uint64_t Each = 0x0101010101010101;
    const bool isNegative = *text == '-';
    text += isNegative;
    std::uint64_t digits = 0;
    std::memcpy(&digits, text, sizeof digits);
    // A digit becomes its value from 0 to 9. Adding 0x76 lifts a byte from 10 on to at least 0x80,
    // which marks it. A carry can spoil just the bytes behind such a one, and only the first mark
    // counts.
    digits ^= Each * '0';
    const std::uint64_t others =
        (digits | (digits + Each * (0x80 - 10))) & (Each * 0x80); // right up to the first
    const int bits = std::countr_zero(others) & ~7;
    // Eight digits leave no mark and give 64, so one to seven pass: at most 9999999, which a float
    // holds exactly. A point or an exponent doesn't end a value, so such numbers are left to
    // ReadNumber.
    if (bits == 0 || bits == 64 || !EndsValue(text[bits / 8]))
        return nullptr;

    // To the end of eight, which then are added up in pairs, fours and all together.
    digits <<= 64 - bits;
    // "123," has 24 bits, so the shift leaves 0 0 0 0 0 1 2 3. The pairs are then 0, 0, 1 and 23,
    // and the upper half of the sum becomes 1 * 100 + 23 = 123.
    digits = digits * 10 + (digits >> 8);
    constexpr std::uint64_t Pairs = 0x000000FF000000FF;
    const std::uint64_t sum = (digits & Pairs) * (100 + (std::uint64_t(1000000) << 32)) +
                              (digits >> 16 & Pairs) * (1 + (std::uint64_t(10000) << 32));
    const int whole = int(sum >> 32);
    value = float(isNegative ? -whole : whole);
    return text + bits / 8;
}

} // namespace

PackedJson::PackedJson(std::string_view packed)
    : _source(packed), _buffer(BufferSize + LongestNumber, '\0'), _next(_buffer.data()), _end(_next) {
    constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";
    Refill();
    if (std::string_view(_next, std::size_t(_end - _next)).starts_with(ByteOrderMark))
        _next += ByteOrderMark.size();
}

void PackedJson::EachMember(const std::function<void(const std::string&)>& visit) {
    Expect('{');
    if (Take('}'))
        return;
    do {
        // Value gives the key with its quotes and escapes, which FromJson resolves.
        const Result<std::string> key = FromJson<std::string>(Value());
        if (!key)
            return Fail("A key can't be read: " + key.Why());
        Expect(':');
        visit(*key);
    } while (Take(','));
    Expect('}');
}

std::string PackedJson::Value() {
    std::string text;
    TakeValue(&text);
    return text;
}

void PackedJson::Skip() { TakeValue(nullptr); }

void PackedJson::Numbers(LargeArray<float>& numbers, std::size_t most) {
    Expect('[');
    if (Take(']'))
        return;
    do {
        TakeShortNumbers(numbers, most);
        // Here another number must follow, either at the start or behind a comma, so with `most`
        // of them there it would be one too many. What the array held before counts as well.
        if (numbers.size() == most)
            return Fail("There are too many numbers");
        numbers.push_back(Number());
    } while (Take(','));
    Expect(']');
}

void PackedJson::TakeShortNumbers(LargeArray<float>& numbers, std::size_t most) {
    const char* next = _next;
    // So many letters ahead keep the look at eight within the unpacked text. The last number has
    // no comma behind it and is left to Number, as are fractions and "null".
    while (_end - next >= LongestNumber && numbers.size() < most) {
        float value = 0;
        const char* const end = ReadShortNumber(next, value);
        if (!end || *end != ',')
            break;
        numbers.push_back(value);
        next = end + 1;
    }
    _next = next;
}

Result<> PackedJson::Finish() {
    // Looking for the next letter reads the source to its end, so a fault that the stream reports
    // there is known before `_fault` is looked at.
    if (Peek() != '\0')
        Fail("Something follows the document");
    return _fault.empty() ? Result<>() : Error(_fault);
}

char PackedJson::Peek() {
    while (HasMore() && IsBlank(*_next))
        ++_next;
    return *_next;
}

bool PackedJson::Take(char letter) {
    const bool isNext = Peek() == letter;
    _next += isNext;
    return isNext;
}

void PackedJson::Expect(char letter) {
    if (!Take(letter))
        Fail(std::string("The document lacks a \"") + letter + '"');
}

float PackedJson::Number() {
    Peek();
    // Otherwise the window could end within a number, and "12" of "1234" would pass as whole,
    // since the '\0' behind it ends a value.
    if (_end - _next < LongestNumber)
        Refill();
    float value = 0;
    if (const char* end = ReadShortNumber(_next, value)) {
        _next = end;
        return value;
    }
    constexpr std::string_view None = "null";
    if (std::string_view(_next, std::size_t(_end - _next)).starts_with(None)) {
        _next += None.size();
        return std::numeric_limits<float>::quiet_NaN();
    }
    const auto [end, error] = ReadNumber(_next, _end, value);
    if (error != std::errc() || !EndsValue(*end))
        Fail("A number can't be read");
    else
        _next = end;
    return value;
}

void PackedJson::TakeValue(std::string* text) {
    const char first = Peek();
    if (first == '"')
        return TakeQuoted(text);
    if (first != '{' && first != '[') {
        while (HasMore() && !EndsValue(*_next))
            TakeLetter(text);
        return;
    }
    // For {"a":[1]} this goes 1, 2, 1, 0. Strings are taken whole, so brackets within them don't
    // count.
    int depth = 0;
    do {
        if (Peek() == '"') {
            TakeQuoted(text);
            continue;
        }
        const char letter = TakeLetter(text);
        depth += (letter == '{' || letter == '[') - (letter == '}' || letter == ']');
    } while (depth > 0 && HasMore());
}

void PackedJson::TakeQuoted(std::string* text) {
    TakeLetter(text);
    for (char letter = 0; letter != '"' && HasMore();) {
        letter = TakeLetter(text);
        if (letter == '\\')
            TakeLetter(text); // not the end, whatever it is
    }
}

char PackedJson::TakeLetter(std::string* text) {
    constexpr std::size_t Longest = 1 << 20;
    if (!HasMore()) {
        Fail("The document ends too early");
        return '\0';
    }
    // This bounds the memory for one value to 1048576 letters. Skip keeps nothing and so has no
    // such limit.
    if (text && text->size() == Longest) {
        Fail("A value is too long");
        return '\0';
    }
    if (text)
        *text += *_next;
    return *_next++;
}

bool PackedJson::HasMore() {
    if (_next == _end)
        Refill();
    return _next != _end;
}

/// Keeps what hasn't been taken yet.
void PackedJson::Refill() {
    if (_sourceHasEnded)
        return;
    char* const begin = _buffer.data();
    char* const rest = std::copy(_next, _end, begin);
    const std::size_t room = BufferSize - std::size_t(rest - begin);
    const Result<std::size_t> read = _source.Read(rest, room);
    if (!read)
        return Fail(read.Why());
    // Less than was asked for means the end. If the text fills the room exactly, the next call
    // finds that out by reading nothing.
    _sourceHasEnded = *read < room;
    _next = begin;
    _end = rest + *read;
    _buffer[std::size_t(_end - begin)] = '\0';
}

void PackedJson::Fail(const std::string& why) {
    if (_fault.empty())
        _fault = why;
    // The first fault is kept, as later ones may just follow from it. With an empty window and an
    // ended source HasMore stays false, and Peek gives '\0' from now on.
    _sourceHasEnded = true;
    _end = _next = _buffer.data() + BufferSize; // where a '\0' stands
}
