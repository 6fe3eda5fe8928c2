#include "modules/MissingContent.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/RegionalManager.h"
#include "core/ModuleSwitch.h"
#include "modules/MissingParts.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/NotSaved.h"
#include "ui/services/ToastMessageUIManager.h"

namespace Brantor {

void TellMissingContent(Engine::Component& module) {
    Anatomy::AnatomyDataManager::Instance()->OnBodyMissing.Add(module, [] {
        const ModuleSwitch& modules = ModuleSwitch::Current();
        modules.Close(modules._AppModule);
        DialogueUIManager::Instance()->OpenOkDialogue(NotSaved::WhyContentLacks());
    });
    RegionalManager::Instance()->OnPartsDelayed.Add(
        module, [](const Engine::Running& arrival) { MissingParts::Instance()->TellUntil(arrival); });
    RegionalManager::Instance()->OnPartsMissing.Add(
        module, [] { ToastMessageUIManager::Instance()->ShowToastMessage(NotSaved::WhyContentLacks(), 5); });
}

} // namespace Brantor
