/*
 * Represents one language of the list: parses its line, reads its texts from a stored, built-in or
 * downloaded file, and keeps the files on disk. The three sources meet in LoadLanguage, which
 * replaces the table only once the whole file has been read. A download goes through texts,
 * downloaded mark, quiz and version in this order; because the version is written last, a download
 * that breaks off leaves the old one in PlayerRegistry.
 */
#include "ui/languages/Language.h"

#include "accounts/settings/PlayerRegistry.h"
#include "accounts/web/ServiceAddresses.h"
#include "accounts/web/WebUtilities.h"
#include "core/content/LanguageFile.h"
#include "core/content/LanguageSources.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "engine/files/Files.h"
#include "engine/files/XmlDocument.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/NotSaved.h"

#include <limits>
#include <vector>

namespace Languages {

using namespace Engine;
using namespace Brantor::Scheduling::Coroutines;
using namespace Brantor::Utilities::Web;

namespace {

/// The name becomes a file's name.
bool IsPlainFileName(std::string_view name) {
    // The explicit length 4 takes in the final NUL, at which a plain C string would end.
    return !name.empty() && name.find_first_of(std::string_view("/\\:\0", 4)) == std::string_view::npos &&
           name.find("..") == std::string_view::npos;
}

bool IsVersion(std::string_view text) {
    const std::optional<int> version = ParseInt(text);
    // Admits 0 to 32767; 32768, -1 or a text that is no number makes the whole line count as
    // damaged.
    return version && *version >= 0 && *version <= std::numeric_limits<std::int16_t>::max();
}

bool IsWebAddress(std::string_view text) {
    return text.starts_with("http://") || text.starts_with("https://");
}

/// `reply` stays empty when the request fails.
Routine Fetch(std::string address, std::shared_ptr<std::optional<std::string>> reply) {
    // The string is shared by the callback and the awaiting coroutine, so it lives as long as
    // either needs it.
    return WebUtilities::MakeSimpleGetRequest(
        address, [reply](const Reply& whole) { *reply = whole.body; },
        [address](const std::string& why) { Log::Warning(address + ": " + why); }, {},
        [](float share) {
            LoadingUIManager::TryRunInstanceMethod(
                [share](LoadingUIManager& screen) { screen.LoadingPercent(share); });
        });
}

bool Keep(const std::filesystem::path& path, const std::string& content) {
    // The false after a failed write keeps the caller from recording the file in PlayerRegistry.
    const Result<> written = WriteFile(path, content);
    if (!written)
        NotSaved::Tell(written.Why());
    return bool(written);
}

/// Empty for what is no language file.
std::optional<Language::Table> ReadTable(std::string_view file) {
    Result<LanguageTexts> language = FromLanguageFile(file);
    if (!language) {
        Log::Warning("A language file can't be read: " + language.Why());
        return std::nullopt;
    }
    Language::Table table;
    table.reserve(language->texts.size());
    for (auto& [id, text] : language->texts)
        table.try_emplace(std::move(id), std::move(text)); // of a repeated id the first holds
    return table;
}

} // namespace

Language::Language(int index, std::string_view line) : _LanguageIndex(std::to_string(index)) {
    const std::vector<std::string_view> fields = Split(line, '*');
    // Three fields are enough: without a fourth the quiz flag stays 0. "Latin*7" returns here and
    // keeps version "0", an empty name and no link.
    if (fields.size() < 3 || !IsPlainFileName(fields[0]) || !IsVersion(fields[1]))
        return;
    _LanguageName = fields[0];
    _LanguageVersion = fields[1];
    // Any other address leaves the link empty while name and version stay; the controller counts
    // the links to recognise a real list.
    if (IsWebAddress(fields[2]))
        _LanguageDLink = fields[2];
    if (fields.size() > 3)
        _HasQuiz = ParseInt(fields[3]).value_or(0);
}

std::filesystem::path Language::File() const {
    // Index 3 gives "L-E_3.xml", so a stored file fits its language only as long as the list keeps
    // its order between runs.
    return Runtime::Current().DataFolder() / ("L-E_" + _LanguageIndex + ".xml");
}

std::filesystem::path Language::QuizFile() const {
    return Runtime::Current().DataFolder() / (_LanguageName + ".xml");
}

bool Language::LoadLanguage(std::string_view file) {
    std::optional<Table> table = ReadTable(file);
    if (!table)
        return false;
    _Translations = std::move(table);
    return _IsDownloaded = true;
}

bool Language::HasStoredFile() const {
    std::error_code error; // a file that can't be looked at isn't there
    return std::filesystem::exists(File(), error);
}

bool Language::LoadStoredFile() {
    const Result<std::string> file = ReadFile(File());
    return file && LoadLanguage(*file);
}

bool Language::LoadBuiltInCopy() {
    const std::optional<std::string> file = BuiltInLanguageText("LanguagesTest/L-E_" + _LanguageIndex, "");
    return file && LoadLanguage(*file);
}

void Language::DownloadLanguage(Action<> onComplete) {
    CoroutineInvoker::Instance()->RunFeature(DownloadLanguageEnum(*this), std::move(onComplete));
}

// The handle is tested again after each wait, because the list that owns the language can be
// cleared in the meantime. A failure just ends the coroutine, so callers have to ask the language
// for its state.
Routine Language::DownloadLanguageEnum(Handle<Language> language) {
    const auto file = std::make_shared<std::optional<std::string>>();
    co_await Fetch(language->_LanguageDLink, file);
    // Read before it is kept: a wrong reply would else spoil the language until its next version.
    if (!language || !*file || !ReadTable(**file) || !Keep(language->File(), **file))
        co_return;
    language->LoadLanguage(**file);
    // Marked before the quiz is fetched, so the texts count as downloaded even if the quiz fails.
    PlayerRegistry::SetDownloadedLanguage(language->_LanguageIndex);

    if (language->_HasQuiz > 0) {
        const auto quiz = std::make_shared<std::optional<std::string>>();
        // Encoding lets a name with a space stand in the address: "Chinese traditional" becomes
        // "Chinese%20traditional".
        co_await Fetch(Runtime::Current().Single<ServiceAddresses>()->Content() +
                           "/files/Assets/QuizLanguagesXml/" + PercentEncoded(language->_LanguageName) +
                           ".xml",
                       quiz);
        if (!language || !*quiz || !XmlDocument::Parse(**quiz) || !Keep(language->QuizFile(), **quiz))
            co_return; // the next start fetches both again
    }
    // ParseInt has a value here, since the version either passed IsVersion or is the default "0".
    PlayerRegistry::SetLanguageVersion(language->_LanguageIndex, *ParseInt(language->_LanguageVersion));
}

void Language::DeleteLanguage() {
    std::error_code missing; // a file that isn't there needn't go
    std::filesystem::remove(File(), missing);
    std::filesystem::remove(QuizFile(), missing);
    PlayerRegistry::DeleteLanguage(_LanguageIndex);
    _IsDownloaded = false;
}

} // namespace Languages
