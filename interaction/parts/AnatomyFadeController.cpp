#include "interaction/parts/AnatomyFadeController.h"

#include "anatomy/AnatomyDataManager.h"
#include "interaction/parts/PartToolsManager.h"

#include <algorithm>
#include <utility>

namespace Brantor::Anatomy {

void AnatomyFadeController::Fade(bool value) {
    const Engine::Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    std::vector<std::string> ids = selection->_SelectedPartsIds();
    if (!SelectionController::s_MultiSelectionEnabled())
        ids = {selection->_SelectedPartId()};
    for (const std::string& id : ids)
        value ? FadeOutPart(id) : FadeInPart(id);
}

void AnatomyFadeController::FadeOther(bool value) {
    if (!value) {
        for (const std::string& id : std::exchange(_fadedOthers, {}))
            FadeInPart(id);
        return;
    }
    const Engine::Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
        if (selection->IsSelected(id) || part->_PartStateData()->_IsFaded)
            continue;
        FadeOutPart(id);
        _fadedOthers.push_back(id);
    }
}

bool AnatomyFadeController::AreOthersFaded() const {
    return std::ranges::any_of(_fadedOthers, [](const std::string& id) {
        const PartState* part = SpawnedPart(id);
        return part && part->_Fade();
    });
}

} // namespace Brantor::Anatomy
