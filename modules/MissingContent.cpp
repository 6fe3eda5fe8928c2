/*
 * Ties three messages about absent body data to events of the data and regional managers, with the
 * given module as the owner of each subscription. A missing body closes the open module and
 * explains why in a dialogue, late parts are reported while their arrival lasts, and missing ones
 * get a notice.
 */
#include "modules/MissingContent.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy_ui/views/SystemNames.h"
#include "core/ModuleSwitch.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LateContent.h"
#include "ui/services/NotSaved.h"

#include <algorithm>

namespace Brantor {

namespace {

/// "Skeletal 94/206, Joints 3/40"; empty when nothing is on its way.
std::string MissingParts() {
    const Engine::Handle<Anatomy::AnatomyDataManager> data = Anatomy::AnatomyDataManager::Instance();
    std::string list;
    for (const auto& [id, system] : data->_systemInfos) {
        // The first number counts the parts still expected, the second all that the system lists:
        // 94/206 leaves 112 that are not awaited.
        const auto missing = std::ranges::count_if(
            system._PartListIds, [&](const std::string& part) { return data->IsExpected(part); });
        if (missing > 0)
            list += (list.empty() ? "" : ", ") + Languages::Translated(Anatomy::NameOfSystem(id)) + " " +
                    std::to_string(missing) + "/" + std::to_string(system._PartListIds.size());
    }
    return list;
}

} // namespace

void TellMissingContent(Engine::Component& module) {
    Anatomy::AnatomyDataManager::Instance()->OnBodyMissing.Add(module, [] {
        const ModuleSwitch& modules = ModuleSwitch::Current();
        modules.Close(modules._AppModule);
        DialogueUIManager::Instance()->OpenOkDialogue(NotSaved::WhyContentLacks());
    });
    RegionalManager::Instance()->OnPartsDelayed.Add(module, [](const Engine::Running& arrival) {
        // The arrival is captured by value, because the condition is asked again after this
        // callback has returned.
        LateContent::Instance()->TellWhile([arrival] { return !arrival.HasEnded(); }, MissingParts);
    });
    RegionalManager::Instance()->OnPartsMissing.Add(module, [] { LateContent::TellThatItLacks(); });
}

} // namespace Brantor
