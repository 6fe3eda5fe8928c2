#pragma once

#include "core/content/LanguageFile.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace Languages {

/// The texts as an author wrote them, `content/languages/00-English.xml` and the like; none for a language
/// that is only listed.
std::optional<LanguageTexts> AuthoredTexts(int index);

/// `content/languages/list.xml` in the form in which programs fetch it: a line a language, with its name,
/// version, address and quiz flag. `addressOf` says where the file of an index is found.
std::string LanguageList(const std::function<std::string(int index)>& addressOf);

} // namespace Languages
