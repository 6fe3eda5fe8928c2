#pragma once

#include <string_view>
#include <vector>

namespace Engine {

/// For each character whether a word may be divided before it, with a hyphen: where most languages with an
/// alphabet begin a syllable. Compound words aren't known, so it's for those that no line has room for.
std::vector<bool> Syllables(std::u32string_view text);

} // namespace Engine
