#pragma once

#include <string>
#include <string_view>

namespace Engine {

/// The same for texts that differ only in capital and small letters, in any script. Not fit to be shown.
std::string WithoutCase(std::string_view text);
/// The same for texts that readers take for the same although one was typed more simply: without accents, in
/// capitals, "oe" for "œ", "l" for "ł". Signs that make another word, as vowels in Thai, stay. Not fit to be
/// shown.
std::string AsTyped(std::string_view text);
/// As at the beginning of a sentence, in any script.
std::string WithCapital(std::string_view text);
/// Chinese has signs that are words by themselves, as the one for "heart".
bool IsWholeWord(char32_t character);

} // namespace Engine
