/*
 * Reads numbers from a range of characters in the manner of std::from_chars: whole ones go
 * straight to it, real ones through Read, which wraps strtof or strtod and reports in the same
 * form.
 */
#include "engine/files/data/Numbers.h"

#include <cctype>
#include <cstdlib>
#include <string>

namespace Engine {

namespace {

/// What the C library would take beyond a plain decimal number, such as blanks or hexadecimal digits, isn't
/// one.
template <class Number, class Convert>
std::from_chars_result Read(const char* begin, const char* end, Number& value, Convert convert) {
    // The C functions read up to a closing zero, which a range needn't have, hence the copy.
    const std::string text(begin, end);
    if (text.empty() || text[0] == '+' || std::isspace(static_cast<unsigned char>(text[0])) ||
        text.find_first_of("xX") != text.npos)
        return {begin, std::errc::invalid_argument};
    char* stopped = nullptr;
    value = convert(text.c_str(), &stopped);
    // The stop in the copy is carried over to the caller's range: of "1.5mm" three characters are
    // taken, and the result points at the first m.
    const auto length = stopped - text.c_str();
    return {begin + length, length == 0 ? std::errc::invalid_argument : std::errc()};
}

} // namespace

std::from_chars_result ReadNumber(const char* begin, const char* end, std::int32_t& value) {
    return std::from_chars(begin, end, value);
}
std::from_chars_result ReadNumber(const char* begin, const char* end, std::int64_t& value) {
    return std::from_chars(begin, end, value);
}
std::from_chars_result ReadNumber(const char* begin, const char* end, float& value) {
    return Read(begin, end, value, std::strtof);
}
std::from_chars_result ReadNumber(const char* begin, const char* end, double& value) {
    return Read(begin, end, value, std::strtod);
}

} // namespace Engine
