/*
 * Owns the languages offered and turns text ids into the texts shown. InitializeFeature comes
 * first: it builds the list from the server or the built-in copy, loads the languages marked as
 * downloaded, then picks the default, primary and secondary one. Lookups go through Find, which
 * asks a language's own table before _addedTexts, and fall back to _DefaultLanguage. Choosing a
 * primary language stores its index, rewrites the registered labels and raises an event; indices 0
 * and 1 stand in where no usable choice is given.
 */
#include "ui/languages/LanguagesController.h"

#include "accounts/settings/PlayerRegistry.h"
#include "accounts/web/ServiceAddresses.h"
#include "accounts/web/WebUtilities.h"
#include "core/Session.h"
#include "core/content/LanguageSources.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "ui/widgets/ScrollingText_Legacy.h"

#include <algorithm>

namespace Languages {

using namespace Brantor;
using namespace Brantor::Utilities::Web;
using namespace Engine;

namespace {

const std::string* FindIn(const Language::Table& texts, const std::string& dataId) {
    const auto found = texts.find(dataId);
    return found == texts.end() ? nullptr : &found->second;
}

int IndexOf(const Handle<Language>& language) {
    // Null counts as index 0, so a number can be stored even when the list is empty.
    return language ? ParseInt(language->LanguageIndex()).value_or(0) : 0;
}

} // namespace

Handle<LanguagesController> LanguagesController::Instance() {
    return Runtime::Current().Single<LanguagesController>();
}

const std::vector<std::unique_ptr<Language>>& LanguagesController::Languages() {
    return Instance()->_languages;
}

// The pointer leads into one of the tables and holds until that text is overwritten or its table
// replaced, so callers copy the text at once.
const std::string* LanguagesController::Find(const Handle<Language>& language,
                                             const std::string& dataId) const {
    if (!language)
        return nullptr;
    if (const std::string* own =
            language->Translations() ? FindIn(*language->Translations(), dataId) : nullptr)
        return own;
    const auto added = _addedTexts.find(IndexOf(language));
    return added == _addedTexts.end() ? nullptr : FindIn(added->second, dataId);
}

Result<> LanguagesController::AddTexts(int languageIndex, std::string_view document) {
    Result<LanguageTexts> added = FromLanguageDocument(document);
    if (!added)
        return Error(added.Why());
    Language::Table& texts = _addedTexts[languageIndex];
    // A later document replaces texts of an earlier one, unlike a language file, where the first
    // of a repeated id holds. An unreadable document has returned above and changes nothing.
    for (auto& [id, text] : added->texts)
        texts.insert_or_assign(std::move(id), std::move(text));
    return {};
}

void LanguagesController::ShowAddedTexts() {
    // The labels are rewritten before the event, so its listeners find the new texts in place.
    TranslateAllTexts();
    OnAddedTextsShown();
}

std::string LanguagesController::ReturnTranslationofId(const std::string& dataId) const {
    return ReturnTranslationofId(dataId, _SelectedLanguage);
}

std::string LanguagesController::ReturnDefaultTranslation(const std::string& dataId) const {
    return ReturnTranslationofId(dataId, _DefaultLanguage);
}

std::string LanguagesController::ReturnTranslationofId(const std::string& dataId,
                                                       Handle<Language> selectedlang) const {
    constexpr int MostRedirections = 8; // they may lead in a circle
    std::string id = dataId;
    // Allows nine lookups, the first and eight redirections. If the default text of "A" is "A_x",
    // each round leads back to "A", and after the ninth dataId is returned unchanged.
    for (int redirections = 0; redirections <= MostRedirections; ++redirections) {
        const std::string* text = Find(selectedlang, id);
        // A default text found here is returned whole, even with an underscore in it. If that is
        // missing too, the id reached so far is shown, which after a redirection is no longer
        // dataId.
        if (!text) {
            const std::string* inDefault = Find(_DefaultLanguage, id);
            return inDefault ? std::string(Trimmed(*inDefault)) : id;
        }
        // This view points into the table's string and not into id, so id can be assigned from it
        // below.
        const std::string_view trimmed = Trimmed(*text);
        const std::size_t end = trimmed.find('_');
        if (end == std::string_view::npos)
            return std::string(trimmed);
        // "QX0001_anything" stands for the default language's text of "QX0001".
        id = trimmed.substr(0, end);
        selectedlang = _DefaultLanguage;
    }
    return dataId;
}

void LanguagesController::Translate(Label& label, const std::string& dataId) {
    // A label is listed once: asking again for a known one only changes its id, so the old id
    // can't come back with the next TranslateAllTexts.
    const auto known = std::ranges::find(_TextsToTranslate, Handle(label), &TranslatedText::_LabelText);
    if (known == _TextsToTranslate.end())
        _TextsToTranslate.push_back({dataId, label});
    else
        known->_TextId = dataId;
    label.SetText(ReturnTranslationofId(dataId));
}

void LanguagesController::TranslateAllTexts() {
    // Labels that are gone must leave first, for the loop below uses each handle without a test.
    std::erase_if(_TextsToTranslate, [](const TranslatedText& text) { return !text._LabelText; });
    for (const TranslatedText& text : _TextsToTranslate) {
        text._LabelText->SetText(ReturnTranslationofId(text._TextId));
        if (const auto scrolling = text._LabelText->Object().Get<ScrollingText_Legacy>()) {
            scrolling->AdjustMaskRect();
            scrolling->ConfigureTextRectTransform();
        }
    }
}

void LanguagesController::SetPrimaryLanguage(Handle<Language> language, bool status) {
    // With status off the given language is ignored. On an empty list LanguageAt gives null as
    // well, hence the test of _SelectedLanguage further down.
    _SelectedLanguage = status && language ? language : LanguageAt(0);
    PlayerRegistry::SetPrimaryLanguage(IndexOf(_SelectedLanguage));
    if (status) { // else another one follows
        // Set before TranslateAllTexts, so that the labels are rewritten under the new setting.
        Label::WriteTraditionalChinese(_SelectedLanguage &&
                                       _SelectedLanguage->LanguageName() == "Chinese traditional");
        TranslateAllTexts();
    }
    // Raised with status off as well, when the labels haven't been rewritten.
    _SetPrimaryLanguage();
}

void LanguagesController::SetSecondaryLanguage(Handle<Language> language, bool status) {
    // No registered label follows the second language, so storing the index and raising the event
    // is enough.
    _SelectedSecondaryLanguage = status && language ? language : LanguageAt(1);
    PlayerRegistry::SetSecondaryLanguage(IndexOf(_SelectedSecondaryLanguage));
    _SetSecondaryLanguage();
}

void LanguagesController::SetPrimaryLanguageByIndex(int languageIndex) {
    SetPrimaryLanguage(LanguageAt(languageIndex), true);
}

void LanguagesController::SetSecondaryLanguageByIndex(int languageIndex) {
    const Handle<Language> language = LanguageAt(languageIndex);
    // A language without loaded texts is passed on as null and thereby replaced: if index 5 isn't
    // downloaded, index 1 is chosen.
    SetSecondaryLanguage(language && language->IsDownloaded() ? language : nullptr, true);
}

void LanguagesController::AddLanguage(Handle<Language> language, Action<> onComplete) {
    language->DownloadLanguage(std::move(onComplete));
}

void LanguagesController::RemoveLanguage(Handle<Language> language, Action<> unSetSelectedPrimary,
                                         Action<> unSetSelectedSecondary) {
    // Another language is selected and stored before the files go.
    if (_SelectedLanguage == language) {
        SetPrimaryLanguageByIndex(0);
        unSetSelectedPrimary();
    }
    if (_SelectedSecondaryLanguage == language) {
        SetSecondaryLanguageByIndex(1);
        unSetSelectedSecondary();
    }
    language->DeleteLanguage();
}

Handle<Language> LanguagesController::LanguageAt(int index) const {
    // Stored settings and callers' numbers arrive here unchecked; outside the list they give null,
    // which the setters replace by their fallback.
    const bool isListed = index >= 0 && index < int(_languages.size());
    return isListed ? Handle<Language>(*_languages[std::size_t(index)]) : nullptr;
}

void LanguagesController::CheckDownloadedLanguages(std::string_view list) {
    std::vector<std::string_view> lines = Lines(list);
    // A line break at the end would otherwise count as one more language. Empty lines in the
    // middle stay, so that the languages after them keep their index.
    while (!lines.empty() && lines.back().empty())
        lines.pop_back();
    // The size is read before the new entry is added, so the first line gets index 0 and the
    // second 1.
    for (const std::string_view line : lines)
        _languages.push_back(std::make_unique<Language>(int(_languages.size()), line));
}

Routine LanguagesController::InitializeFeature(Action<>, Action<>, Action<>) {
    const std::string& server = Runtime::Current().Single<ServiceAddresses>()->Content();
    path = server + "/files/Dorv2024/Test_Lang_Versions.txt";
    _languages.clear();

    bool isOnline = false;
    if (Session::Current().Internet) {
        co_await WebUtilities::MakeSimpleGetRequest(
            path, [this](const Reply& reply) { CheckDownloadedLanguages(reply.body); });
        // A login page of a hotel's network arrives as a good reply.
        isOnline = std::count_if(_languages.begin(), _languages.end(), [](const auto& language) {
                       // A line that fails the checks in Language has no link, so a page of other
                       // text falls short of the two required.
                       return !language->LanguageDLink().empty();
                   }) >= 2;
    }
    if (!isOnline) {
        // Drops what an unusable reply has left, so that the built-in list starts at index 0
        // again.
        _languages.clear();
        CheckDownloadedLanguages(BuiltInLanguageText(resourcespath, server).value_or(""));
    }
    for (std::size_t i = 0; i < _languages.size(); ++i) {
        if (PlayerRegistry::HasDownloadedLanguage(int(i)))
            co_await BringUpToDate(*_languages[i], isOnline);
    }
    // The order matters: rewriting the labels for the primary language needs the default one, and
    // the secondary is accepted only if the loop above has loaded its texts.
    _DefaultLanguage = LanguageAt(0);
    const int primary = PlayerRegistry::GetPrimaryLanguage();
    SetPrimaryLanguageByIndex(PlayerRegistry::HasDownloadedLanguage(primary) ? primary : 0);
    SetSecondaryLanguageByIndex(PlayerRegistry::GetSecondaryLanguage());
    co_await NextFrame();
}

Routine LanguagesController::BringUpToDate(Handle<Language> language, bool isOnline) {
    // What the last run had serves until there is something newer, and when that can't be had.
    const bool isStored = language->LoadStoredFile();
    // A stored version 3 against 5 in the list is outdated; an equal or lower number in the list
    // starts no download while the stored file can be read.
    const bool isOutdated = PlayerRegistry::GetLanguageVersion(language->LanguageIndex()) <
                            ParseInt(language->LanguageVersion()).value_or(0);
    if (isOnline && (isOutdated || !isStored))
        co_await Language::DownloadLanguageEnum(language);
    // The built-in copy is tried last, when neither the stored file nor a download gave any texts.
    if (language->IsDownloaded() || language->LoadBuiltInCopy())
        co_return;
    // The mark goes only when offline and without a file. A damaged file keeps it, so the next
    // start online tries the download again.
    if (!isOnline && !language->HasStoredFile())
        PlayerRegistry::DeleteLanguage(language->LanguageIndex());
}

} // namespace Languages
