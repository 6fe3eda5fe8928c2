#pragma once

#include "engine/Event.h"
#include "engine/Handle.h"
#include "engine/Routine.h"

#include <filesystem>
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

    bool IsDownloaded() const { return _IsDownloaded; }
    /// None until a file of texts has been read.
    const std::optional<Table>& Translations() const { return _Translations; }

    /// Above 0: its questions can be fetched; 0: those in English stand in; below: there are none.
    int HasQuiz() const { return _HasQuiz; }
    /// Where they lie once they have been fetched.
    std::filesystem::path QuizFile() const;

    bool HasStoredFile() const;
    /// The texts that an earlier run fetched. A missing or damaged file changes nothing and answers false.
    bool LoadStoredFile();
    bool LoadBuiltInCopy();

    /// Fetches the texts at once, beside the global queue, and after them the quiz, if there is one. What
    /// fails leaves everything as it was. `onComplete` comes in any case.
    void DownloadLanguage(Engine::Action<> onComplete = {});
    static Engine::Routine DownloadLanguageEnum(Engine::Handle<Language> language);
    /// Takes its files and stored settings away. The texts can still be looked up.
    void DeleteLanguage();

private:
    bool LoadLanguage(std::string_view file);
    std::filesystem::path File() const;

    std::string _LanguageName, _LanguageVersion = "0", _LanguageIndex, _LanguageDLink;
    int _HasQuiz = 0;
    bool _IsDownloaded = false;
    std::optional<Table> _Translations;
};

} // namespace Languages
