#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine {

/// Without their ends, be they "\n" or "\r\n". No empty last one for a text that ends with a line's end.
std::vector<std::string_view> Lines(std::string_view text);
std::vector<std::string_view> Split(std::string_view text, char separator);
/// What stands before and after the first separator; the second is empty without one.
std::pair<std::string_view, std::string_view> SplitOnce(std::string_view text, char separator);
std::string_view Trimmed(std::string_view text);
/// An empty `what` replaces nothing.
std::string Replaced(std::string text, std::string_view what, std::string_view with);

/// The whole text must be the number, and the point is always ".", whatever the machine's language.
std::optional<float> ParseFloat(std::string_view text);
std::optional<double> ParseDouble(std::string_view text);
std::optional<std::int32_t> ParseInt(std::string_view text);
std::optional<std::int64_t> ParseLong(std::string_view text);
/// The shortest text that reads back as the same number.
std::string ToText(float value);
std::string ToText(double value);

/// UTF-8. Bytes that are none become U+FFFD.
std::u32string ToCodePoints(std::string_view text);
std::string ToUtf8(std::u32string_view text);
/// Its beginning, of so many bytes at most. No character is cut.
std::string_view Shortened(std::string_view text, std::size_t most);

/// As one segment of an address's path or one value of its query: all but letters, digits and "-._~" escaped.
std::string PercentEncoded(std::string_view text);

} // namespace Engine
