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
    const Engine::Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    for (const std::string& id : data->ShownParts()) {
        if (selection->IsSelected(id) || data->GetPartState(id)->_Fade())
            continue;
        FadeOutPart(id);
        _fadedOthers.push_back(id);
    }
}

bool AnatomyFadeController::AreOthersFaded() const {
    const Engine::Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    return std::ranges::any_of(_fadedOthers, [&](const std::string& id) {
        return data->IsShown(id) && data->GetPartState(id)->_Fade();
    });
}

} // namespace Brantor::Anatomy
