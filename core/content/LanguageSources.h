#pragma once

#include "core/content/LanguageFile.h"

#include <optional>
#include <string>
#include <string_view>

namespace Languages {

/// The texts as an author wrote them, `content/languages/00-English.xml` and the like; none for a language
/// that is only listed.
std::optional<LanguageTexts> AuthoredTexts(int index);

/// Where a server keeps a language's file.
std::string LanguageFilePath(int index);

/// `content/languages/list.xml` in the form in which programs fetch it: a line a language, with its name,
/// version (`versions.tsv`), address and quiz flag. The server as "http://127.0.0.1:8080".
std::string LanguageList(std::string_view server);

/// The copies that the program brings along: "LanguagesTest/Test_Lang_Versions", and "LanguagesTest/L-E_0"
/// and the like for the languages that are installed from the start.
std::optional<std::string> BuiltInLanguageText(std::string_view name, std::string_view server);

} // namespace Languages
