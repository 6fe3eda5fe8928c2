/*
 * Turns text into numbers of four types by handing each call on to `std::from_chars`, so a failed
 * read leaves the value as it was and reports through the result.
 */
#include "engine/files/data/Numbers.h"

namespace Engine {

using Read = std::from_chars_result;

Read ReadNumber(const char* begin, const char* end, std::int32_t& value) {
    return std::from_chars(begin, end, value);
}
Read ReadNumber(const char* begin, const char* end, std::int64_t& value) {
    return std::from_chars(begin, end, value);
}
Read ReadNumber(const char* begin, const char* end, float& value) {
    return std::from_chars(begin, end, value);
}
Read ReadNumber(const char* begin, const char* end, double& value) {
    return std::from_chars(begin, end, value);
}

} // namespace Engine
