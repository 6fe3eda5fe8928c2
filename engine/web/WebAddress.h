#pragma once

#include <string>
#include <string_view>

namespace Engine {

/// Whether it leads to the web, by "http" or "https", and nowhere else: files and programs have addresses
/// too.
bool IsWebAddress(std::string_view text);

/// What a user has typed as such an address, where it looks like one: "example.org" too. Empty for all else.
std::string ToWebAddress(std::string_view typed);

} // namespace Engine
