#pragma once

#include <charconv>
#include <cstdint>

namespace Engine {

// As `std::from_chars`, which not every library has for decimal numbers.
std::from_chars_result ReadNumber(const char* begin, const char* end, std::int32_t& value);
std::from_chars_result ReadNumber(const char* begin, const char* end, std::int64_t& value);
std::from_chars_result ReadNumber(const char* begin, const char* end, float& value);
std::from_chars_result ReadNumber(const char* begin, const char* end, double& value);

} // namespace Engine
