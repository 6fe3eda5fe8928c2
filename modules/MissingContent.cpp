#include "modules/MissingContent.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/RegionalManager.h"
#include "core/ModuleSwitch.h"
#include "modules/MissingParts.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/ToastMessageUIManager.h"

namespace Brantor {

constexpr const char* Message = "QX0520";

void TellMissingContent(Engine::Component& module) {
    Anatomy::AnatomyDataManager::Instance()->OnBodyMissing.Add(module, [] {
        const ModuleSwitch& modules = ModuleSwitch::Current();
        modules.Close(modules._AppModule);
        DialogueUIManager::Instance()->OpenOkDialogue(Message);
    });
    RegionalManager::Instance()->OnPartsDelayed.Add(
        module, [](const Engine::Running& arrival) { MissingParts::Instance()->TellUntil(arrival); });
    RegionalManager::Instance()->OnPartsMissing.Add(
        module, [] { ToastMessageUIManager::Instance()->ShowToastTranslatedMessage(Message, 5); });
}

} // namespace Brantor
