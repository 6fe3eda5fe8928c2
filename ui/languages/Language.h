#pragma once

#include "engine/Handle.h"

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace Languages {

/// One of the languages offered, with its texts once its file has been read.
class Language : public Engine::Tracked {
public:
    using Table = std::unordered_map<std::string, std::string>;

    /// A line of the list: name, version, address and quiz flag. A damaged one gives a language without an
    /// address, which keeps its index and can't be installed.
    Language(int index, std::string_view line);

    const std::string& LanguageName() const { return _LanguageName; }
    const std::string& LanguageVersion() const { return _LanguageVersion; }
    /// Its place in the list; names its files and stored settings.
    const std::string& LanguageIndex() const { return _LanguageIndex; }
    const std::string& LanguageDLink() const { return _LanguageDLink; }
    int HasQuiz() const { return _HasQuiz; }

    bool IsDownloaded() const { return _IsDownloaded; }
    const std::optional<Table>& Translations() const { return _Translations; }

    /// Takes the texts of a language file. A bad one changes nothing and answers false.
    bool LoadLanguage(std::string_view file);

private:
    std::string _LanguageName, _LanguageVersion = "0", _LanguageIndex, _LanguageDLink;
    int _HasQuiz = 0;
    bool _IsDownloaded = false;
    std::optional<Table> _Translations;
};

} // namespace Languages
