/*
 * Judges addresses by their text alone, with nothing looked up. ToWebAddress keeps what is typed
 * if it is complete, and otherwise puts a scheme before what looks like a host.
 */
#include "engine/web/WebAddress.h"

#include "engine/Text.h"

#include <algorithm>
#include <cctype>

namespace Engine {

namespace {

bool IsNumber(std::string_view text) {
    return !text.empty() && std::ranges::all_of(text, [](unsigned char c) { return std::isdigit(c); });
}

bool IsLabel(std::string_view text) {
    // Bytes from 128 up belong to UTF-8 characters, so names in other scripts pass.
    const auto fits = [](unsigned char c) { return std::isalnum(c) || c == '-' || c >= 128; };
    return !text.empty() && std::ranges::all_of(text, fits);
}

} // namespace

bool IsWebAddress(std::string_view text) {
    // Without "//" the sum wraps around to 1, and one character matches neither scheme.
    std::string scheme(text.substr(0, text.find("//") + 2));
    std::ranges::transform(scheme, scheme.begin(), [](unsigned char c) { return std::tolower(c); });
    return (scheme == "http://" || scheme == "https://") && text.size() > scheme.size() &&
           std::ranges::none_of(text, [](unsigned char c) { return c <= ' ' || c == 127; });
}

std::string ToWebAddress(std::string_view typed) {
    const std::string text(Trimmed(typed));
    if (IsWebAddress(text))
        return text;
    const auto [host, port] = SplitOnce(std::string_view(text).substr(0, text.find_first_of("/?#")), ':');
    const std::vector<std::string_view> labels = Split(host, '.');
    const bool isNumeric = IsNumber(labels.back()), isLocal = host == "localhost" || isNumeric;
    const bool isHost = std::ranges::all_of(labels, IsLabel) && (port.empty() || IsNumber(port)) &&
                        (isNumeric ? labels.size() == 4 : isLocal || labels.size() > 1);
    const std::string address = (isLocal ? "http://" : "https://") + text;
    return isHost && IsWebAddress(address) ? address : "";
}

} // namespace Engine
