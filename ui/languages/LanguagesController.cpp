#include "ui/languages/LanguagesController.h"

#include "core/content/LanguageSources.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "ui/widgets/ScrollingText_Legacy.h"

#include <algorithm>

namespace Languages {

using namespace Engine;

namespace {

const std::string* Find(const Handle<Language>& language, const std::string& dataId) {
    if (!language || !language->Translations())
        return nullptr;
    const auto found = language->Translations()->find(dataId);
    return found == language->Translations()->end() ? nullptr : &found->second;
}

} // namespace

Handle<LanguagesController> LanguagesController::Instance() {
    return Runtime::Current().Single<LanguagesController>();
}

const std::vector<std::unique_ptr<Language>>& LanguagesController::Languages() {
    return Instance()->_languages;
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
    for (int redirections = 0; redirections <= MostRedirections; ++redirections) {
        const std::string* text = Find(selectedlang, id);
        if (!text) {
            const std::string* inDefault = Find(_DefaultLanguage, id);
            return inDefault ? std::string(Trimmed(*inDefault)) : id;
        }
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
    _TextsToTranslate.push_back({dataId, label});
    label.SetText(ReturnTranslationofId(dataId));
}

void LanguagesController::TranslateAllTexts() {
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
    _SelectedLanguage = status ? language : LanguageAt(0);
    if (status)
        TranslateAllTexts();
    _SetPrimaryLanguage();
}

void LanguagesController::SetSecondaryLanguage(Handle<Language> language, bool status) {
    _SelectedSecondaryLanguage = status ? language : LanguageAt(1);
    _SetSecondaryLanguage();
}

void LanguagesController::SetPrimaryLanguageByIndex(int languageIndex) {
    SetPrimaryLanguage(LanguageAt(languageIndex), true);
}

void LanguagesController::SetSecondaryLanguageByIndex(int languageIndex) {
    const Handle<Language> language = LanguageAt(languageIndex);
    SetSecondaryLanguage(language && language->IsDownloaded() ? language : LanguageAt(1), true);
}

Handle<Language> LanguagesController::LanguageAt(int index) const {
    const bool isListed = index >= 0 && index < int(_languages.size());
    return isListed ? Handle<Language>(*_languages[std::size_t(index)]) : nullptr;
}

Routine LanguagesController::InitializeFeature(Action<>, Action<>, Action<>) {
    _languages.clear();
    const std::string list =
        BuiltInLanguageText("LanguagesTest/Test_Lang_Versions", "http://127.0.0.1").value_or("");
    for (const std::string_view line : Lines(list)) {
        const int index = int(_languages.size());
        _languages.push_back(std::make_unique<Language>(index, line));
        if (const auto file = BuiltInLanguageText("LanguagesTest/L-E_" + std::to_string(index), ""))
            _languages.back()->LoadLanguage(*file);
    }
    _DefaultLanguage = LanguageAt(0);
    SetPrimaryLanguageByIndex(0);
    SetSecondaryLanguageByIndex(1);
    co_await NextFrame();
}

} // namespace Languages
