#pragma once

#include <string>
#include <string_view>

namespace Engine {

/// The same for texts that differ only in capital and small letters, in any script. Not fit to be shown.
std::string WithoutCase(std::string_view text);
/// As at the beginning of a sentence, in any script.
std::string WithCapital(std::string_view text);

} // namespace Engine
