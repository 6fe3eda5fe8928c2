#include "ui/languages/Language.h"

#include "core/content/LanguageFile.h"
#include "engine/Text.h"

#include <limits>
#include <vector>

namespace Languages {

using namespace Engine;

namespace {

/// The name becomes a file's name.
bool IsPlainFileName(std::string_view name) {
    return !name.empty() && name.find_first_of(std::string_view("/\\:\0", 4)) == std::string_view::npos &&
           name.find("..") == std::string_view::npos;
}

bool IsVersion(std::string_view text) {
    const std::optional<int> version = ParseInt(text);
    return version && *version >= 0 && *version <= std::numeric_limits<std::int16_t>::max();
}

bool IsWebAddress(std::string_view text) {
    return text.starts_with("http://") || text.starts_with("https://");
}

} // namespace

Language::Language(int index, std::string_view line) : _LanguageIndex(std::to_string(index)) {
    const std::vector<std::string_view> fields = Split(line, '*');
    if (fields.size() < 3 || !IsPlainFileName(fields[0]) || !IsVersion(fields[1]) || !IsWebAddress(fields[2]))
        return;
    _LanguageName = fields[0];
    _LanguageVersion = fields[1];
    _LanguageDLink = fields[2];
    if (fields.size() > 3)
        _HasQuiz = ParseInt(fields[3]).value_or(0);
}

bool Language::LoadLanguage(std::string_view file) {
    Result<LanguageTexts> read = FromLanguageFile(file);
    if (!read)
        return false;
    Table table;
    table.reserve(read->texts.size());
    for (auto& [id, text] : read->texts)
        table.try_emplace(std::move(id), std::move(text)); // of a repeated id the first holds
    _Translations = std::move(table);
    _IsDownloaded = true;
    return true;
}

} // namespace Languages
