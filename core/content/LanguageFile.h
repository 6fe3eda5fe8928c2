#pragma once

#include "engine/Result.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Languages {

/// Everything that one language says, by id.
struct LanguageTexts {
    std::string name;
    std::vector<std::pair<std::string, std::string>> texts; // ids and texts, in the author's order
};

/// The form in which a language is served and kept: one line of Base64 over an enciphered document.
std::string ToLanguageFile(const LanguageTexts& language);
/// Refuses what holds no texts at all. An id that comes twice is given twice.
Engine::Result<LanguageTexts> FromLanguageFile(std::string_view file);
/// The same for the plain document inside.
Engine::Result<LanguageTexts> FromLanguageDocument(std::string_view text);

} // namespace Languages
