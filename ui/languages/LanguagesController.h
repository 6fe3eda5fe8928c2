#pragma once

#include "engine/Event.h"
#include "engine/Result.h"
#include "engine/Routine.h"
#include "ui/languages/Language.h"
#include "ui/windows/TranslatedText.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Languages {

/// Gives every text of the interface in the user's language. One for the whole run.
class LanguagesController : public Engine::Tracked {
public:
    static Engine::Handle<LanguagesController> Instance();

    /// Those offered, in the order of the list; the first is English, the second Latin.
    static const std::vector<std::unique_ptr<Language>>& Languages();

    Engine::Handle<Language> _SelectedLanguage;          // of all texts
    Engine::Handle<Language> _SelectedSecondaryLanguage; // of the second names of anatomical parts
    Engine::Handle<Language> _DefaultLanguage;           // where others lack a text

    /// The text of an id in the user's first language; what is missing there comes in English, and what has
    /// no text at all is shown as it is.
    std::string ReturnTranslationofId(const std::string& dataId) const;
    std::string ReturnTranslationofId(const std::string& dataId, Engine::Handle<Language> selectedlang) const;
    std::string ReturnDefaultTranslation(const std::string& dataId) const;

    /// Texts that come with other content, as a document like that of a language. The language's own ones
    /// stand before them.
    Engine::Result<> AddTexts(int languageIndex, std::string_view document);
    /// Shows those that came after their language had been chosen.
    void ShowAddedTexts();
    Engine::Event<> OnAddedTextsShown;

    /// Labels that follow the first language; those that no longer exist are dropped by themselves.
    std::vector<TranslatedText> _TextsToTranslate;
    /// Registers a label and shows its text.
    void Translate(Engine::Label& label, const std::string& dataId);
    void TranslateAllTexts();

    std::string path; // where the list is fetched
    std::string resourcespath = "LanguagesTest/Test_Lang_Versions";

    Engine::Event<> _SetPrimaryLanguage, _SetSecondaryLanguage;
    /// `status` off chooses English, or Latin as the second one.
    void SetPrimaryLanguage(Engine::Handle<Language> language, bool status);
    void SetSecondaryLanguage(Engine::Handle<Language> language, bool status);
    void SetPrimaryLanguageByIndex(int languageIndex);
    void SetSecondaryLanguageByIndex(int languageIndex);

    /// Downloads and reads it, beside the global queue. `onComplete` comes in any case: ask `IsDownloaded`.
    void AddLanguage(Engine::Handle<Language> language, Engine::Action<> onComplete = {});
    /// The actions are called when it was the first, or the second, language, which then is English, or
    /// Latin.
    void RemoveLanguage(Engine::Handle<Language> language, Engine::Action<> unSetSelectedPrimary = {},
                        Engine::Action<> unSetSelectedSecondary = {});

    /// Fetches the list and what is missing, or takes what the machine has, and chooses the languages of the
    /// last run. Calls none of the callbacks.
    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {});

private:
    Engine::Handle<Language> LanguageAt(int index) const;
    /// Null where the language lacks it.
    const std::string* Find(const Engine::Handle<Language>& language, const std::string& dataId) const;
    void CheckDownloadedLanguages(std::string_view list);
    Engine::Routine BringUpToDate(Engine::Handle<Language> language, bool isOnline);

    std::vector<std::unique_ptr<Language>> _languages;
    std::map<int, Language::Table> _addedTexts; // by language
};

/// The text of an id in the user's language.
inline std::string Translated(const std::string& textId) {
    return LanguagesController::Instance()->ReturnTranslationofId(textId);
}

} // namespace Languages
