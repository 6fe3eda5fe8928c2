#include "anatomy/PartTexts.h"

#include "core/content/RemoteContentLoader.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/Scheduler.h"
#include "engine/Text.h"
#include "ui/languages/LanguagesController.h"

using namespace Engine;
using Languages::Language;
using Languages::LanguagesController;

namespace Brantor::Anatomy {

namespace {

constexpr int English = 0, Latin = 1;

Routine Fetch(int language, std::string name) {
    return RemoteContentLoader::LoadAsset<std::string>(
        "Assets/Texts/" + name + ".xml", [language](const std::string& document) {
            const Result<> added = LanguagesController::Instance()->AddTexts(language, document);
            if (!added)
                Log::Error("The names of the body's parts can't be read: " + added.Why());
        });
}

Routine FetchAndShow(int language, std::string name) {
    co_await Fetch(language, name);
    LanguagesController::Instance()->ShowAddedTexts();
}

void Follow(const Handle<Language>& language) {
    const int index = language ? ParseInt(language->LanguageIndex()).value_or(English) : English;
    if (index > Latin)
        Runtime::Current().Scene().Routines().Start(FetchAndShow(index, language->LanguageName()));
}

} // namespace

Routine PartTexts::Load() {
    co_await Fetch(English, "English");
    co_await Fetch(Latin, "Latin");
    const Handle<LanguagesController> languages = LanguagesController::Instance();
    const auto followPrimary = [] { Follow(LanguagesController::Instance()->_SelectedLanguage); };
    const auto followSecondary = [] { Follow(LanguagesController::Instance()->_SelectedSecondaryLanguage); };
    followPrimary();
    followSecondary();
    languages->_SetPrimaryLanguage.Add(*this, followPrimary);
    languages->_SetSecondaryLanguage.Add(*this, followSecondary);
}

} // namespace Brantor::Anatomy
