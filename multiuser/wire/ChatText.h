#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// Rooms carry a line behind its sender's name, marked up. Anybody could write another's name there, so only
// the text behind it counts.

namespace Wire {

constexpr std::size_t LongestChatText = 2000; // bytes, with the name

inline std::string ToChatText(const std::string& name, const std::string& line) {
    return "<COLOR=BLUE>" + name + ":</color> " + line;
}

inline std::string_view LineOf(std::string_view chatText) {
    constexpr std::string_view Begin = "<COLOR=BLUE>", End = ":</color> ";
    const std::size_t end = chatText.starts_with(Begin) ? chatText.find(End) : chatText.npos;
    return end == chatText.npos ? chatText : chatText.substr(end + End.size());
}

} // namespace Wire
