/*
 * Cuts, reads and writes text. The cutting functions return views into the caller's memory, which
 * must outlive the pieces; the changing ones return strings of their own. Numbers go through one
 * template for reading and one for writing, which the public functions instantiate by type. UTF-8
 * is decoded leniently: bad bytes become a replacement character and never stop the work.
 */
#include "engine/Text.h"

#include "engine/files/data/Numbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace Engine {

namespace {

template <class Number> std::optional<Number> Parse(std::string_view text) {
    // One plus sign is dropped, so "+5" is read as "5", but "+-5" isn't turned into "-5".
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    Number value{};
    const auto [end, error] = ReadNumber(text.data(), text.data() + text.size(), value);
    // An unread rest makes the whole fail, so "12px" is no number; infinity and NaN are refused
    // too.
    if (error != std::errc() || end != text.data() + text.size() || text.empty() || !std::isfinite(value))
        return std::nullopt;
    return value;
}

template <class Number> std::string Shortest(Number value) {
    // Without a precision, to_chars writes the fewest digits that read back the same. A double
    // takes 24 characters at most.
    char buffer[64];
    const auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, value);
    return {buffer, end};
}

} // namespace

std::vector<std::string_view> Lines(std::string_view text) {
    std::vector<std::string_view> lines;
    while (!text.empty()) {
        const std::size_t end = text.find('\n');
        std::string_view line = text.substr(0, end);
        if (line.ends_with('\r'))
            line.remove_suffix(1);
        lines.push_back(line);
        // Without a further line end all the rest goes; npos + 1 would wrap to 0 and the loop
        // would never end.
        text.remove_prefix(end == std::string_view::npos ? text.size() : end + 1);
    }
    return lines;
}

// Empty parts count: "a,,b," gives "a", "", "b" and "", and an empty text gives one empty part,
// where Lines gives none.
std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (;;) {
        const std::size_t end = text.find(separator);
        parts.push_back(text.substr(0, end));
        if (end == std::string_view::npos)
            return parts;
        text.remove_prefix(end + 1);
    }
}

std::pair<std::string_view, std::string_view> SplitOnce(std::string_view text, char separator) {
    const std::size_t end = text.find(separator);
    if (end == std::string_view::npos)
        return {text, {}};
    return {text.substr(0, end), text.substr(end + 1)};
}

std::string_view Trimmed(std::string_view text) {
    constexpr std::string_view Blank = " \t\r\n\v\f";
    const std::size_t first = text.find_first_not_of(Blank);
    if (first == std::string_view::npos)
        return {};
    return text.substr(first, text.find_last_not_of(Blank) - first + 1);
}

std::string Replaced(std::string text, std::string_view what, std::string_view with) {
    // An empty text is found at every place, so the loop below wouldn't end.
    if (what.empty())
        return text;
    // The search goes on behind what was put in, so replacing "a" by "aa" ends: "aba" becomes
    // "aabaa".
    for (std::size_t at = text.find(what); at != std::string::npos; at = text.find(what, at + with.size()))
        text.replace(at, what.size(), with);
    return text;
}

std::optional<float> ParseFloat(std::string_view text) { return Parse<float>(text); }
std::optional<double> ParseDouble(std::string_view text) { return Parse<double>(text); }
std::optional<std::int32_t> ParseInt(std::string_view text) { return Parse<std::int32_t>(text); }
std::optional<std::int64_t> ParseLong(std::string_view text) { return Parse<std::int64_t>(text); }
// Float has its own overload because widening shows: 0.1f is "0.1" here, but "0.10000000149011612"
// as a double.
std::string ToText(float value) { return Shortest(value); }
std::string ToText(double value) { return Shortest(value); }

std::u32string ToCodePoints(std::string_view text) {
    std::u32string points;
    points.reserve(text.size());
    for (std::size_t i = 0; i < text.size();) {
        const auto first = static_cast<unsigned char>(text[i]);
        // Counts the bytes that follow. C0 and C1 could only begin overlong forms, F5 and above
        // would pass U+10FFFF, and 80 to BF never come first.
        const int more = first < 0x80                    ? 0
                         : first >= 0xC2 && first < 0xE0 ? 1
                         : first >= 0xE0 && first < 0xF0 ? 2
                         : first >= 0xF0 && first < 0xF5 ? 3
                                                         : -1;
        // The mask keeps the first byte's payload. E2 82 AC: 2, then 0x82, then 0x20AC.
        char32_t point = more <= 0 ? first : first & (0x3F >> more);
        bool valid = more >= 0 && i + std::size_t(more) < text.size();
        for (int k = 1; valid && k <= more; ++k) {
            const auto next = static_cast<unsigned char>(text[i + std::size_t(k)]);
            valid = (next & 0xC0) == 0x80;
            point = point << 6 | (next & 0x3F);
        }
        // Refuses points written with more bytes than they need, and surrogates. `Least` is read
        // only while `valid` holds, so never at -1.
        constexpr char32_t Least[] = {0, 0x80, 0x800, 0x10000};
        valid = valid && point >= Least[more] && point <= 0x10FFFF && (point < 0xD800 || point > 0xDFFF);
        points.push_back(valid ? point : U'\uFFFD');
        // A bad sequence costs one byte, so what follows isn't swallowed: E2 82 41 gives two
        // U+FFFD and then "A".
        i += valid ? std::size_t(more) + 1 : 1;
    }
    return points;
}

std::string ToUtf8(std::u32string_view text) {
    std::string bytes;
    for (const char32_t point : text) {
        if (point < 0x80) {
            bytes += char(point);
        } else if (point < 0x800) {
            bytes += char(0xC0 | point >> 6);
            bytes += char(0x80 | (point & 0x3F));
        } else if (point < 0x10000) {
            bytes += char(0xE0 | point >> 12);
            bytes += char(0x80 | (point >> 6 & 0x3F));
            bytes += char(0x80 | (point & 0x3F));
        } else {
            bytes += char(0xF0 | point >> 18);
            bytes += char(0x80 | (point >> 12 & 0x3F));
            bytes += char(0x80 | (point >> 6 & 0x3F));
            bytes += char(0x80 | (point & 0x3F));
        }
    }
    return bytes;
}

std::string_view Shortened(std::string_view text, std::size_t most) {
    // Steps back until the cut stands before a first byte: four bytes 61 E2 82 AC cut at 2 leave
    // only 61.
    std::size_t end = std::min(text.size(), most);
    while (end > 0 && end < text.size() && (static_cast<unsigned char>(text[end]) & 0xC0) == 0x80)
        --end;
    return text.substr(0, end);
}

std::string PercentEncoded(std::string_view text) {
    constexpr char Digits[] = "0123456789ABCDEF";
    std::string encoded;
    for (const char c : text) {
        const bool plain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') ||
                           c == '-' || c == '.' || c == '_' || c == '~';
        if (plain) {
            encoded += c;
        } else {
            encoded += '%';
            // Bytes from 0x80 on may be negative as char; unsigned, they give an index from 0 to
            // 15. A space becomes "%20".
            encoded += Digits[static_cast<unsigned char>(c) >> 4];
            encoded += Digits[c & 15];
        }
    }
    return encoded;
}

} // namespace Engine
