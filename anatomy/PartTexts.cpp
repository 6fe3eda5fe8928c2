/*
 * Feeds the names of body parts to LanguagesController. Load waits for English and then Latin, so
 * that these are there when it ends. Any other chosen language is fetched in a routine of its own,
 * and its texts are shown when they arrive.
 */
#include "anatomy/PartTexts.h"

#include "core/content/RemoteContentLoader.h"
#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/Scheduler.h"
#include "engine/Text.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/LateContent.h"

using namespace Engine;
using Languages::Language;
using Languages::LanguagesController;

namespace Brantor::Anatomy {

namespace {

constexpr int English = 0, Latin = 1;

std::string AddressOf(const std::string& name) { return "Assets/Texts/" + name + ".xml"; }

void Add(int language, const std::string& document) {
    const Result<> added = LanguagesController::Instance()->AddTexts(language, document);
    if (!added)
        Log::Error("The names of the body's parts can't be read: " + added.Why());
}

Routine Fetch(int language, std::string name) {
    return RemoteContentLoader::LoadAsset<std::string>(
        AddressOf(name), [language](const std::string& document) { Add(language, document); });
}

Routine FetchAndShow(int language, std::string name) {
    return RemoteContentLoader::LoadAssetsByList<std::string>(
        AddressOf(name), [language](const AssetLoad& load) {
            Add(language, load.Asset<std::string>());
            // Comes after Add, which still reads the text out of this load.
            Runtime::Current().RemoteAssets().Release(load);
            LanguagesController::Instance()->ShowAddedTexts();
        });
}

void Follow(const Handle<Language>& language) {
    const int index = language ? ParseInt(language->LanguageIndex()).value_or(English) : English;
    // Load has fetched these two already. No language, or an index that isn't a number, counts as
    // English and ends here as well.
    if (index <= Latin)
        return;
    const Running coming =
        Runtime::Current().Scene().Routines().Start(FetchAndShow(index, language->LanguageName()));
    // The lambda holds its own copy of the routine's handle, so it can be asked after Follow has
    // returned.
    LateContent::Instance()->TellWhile([coming] { return !coming.HasEnded(); });
}

} // namespace

Routine PartTexts::Load() {
    co_await Fetch(English, "English");
    co_await Fetch(Latin, "Latin");
    const Handle<LanguagesController> languages = LanguagesController::Instance();
    const auto followPrimary = [] { Follow(LanguagesController::Instance()->_SelectedLanguage); };
    const auto followSecondary = [] { Follow(LanguagesController::Instance()->_SelectedSecondaryLanguage); };
    // The subscriptions below tell only of later changes; these calls cover the languages that are
    // selected already.
    followPrimary();
    followSecondary();
    languages->_SetPrimaryLanguage.Add(*this, followPrimary);
    languages->_SetSecondaryLanguage.Add(*this, followSecondary);
}

} // namespace Brantor::Anatomy
