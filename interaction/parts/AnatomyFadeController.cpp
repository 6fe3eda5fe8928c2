#include "interaction/parts/AnatomyFadeController.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/ListedIds.h"
#include "interaction/parts/PartToolsManager.h"

#include <algorithm>
#include <utility>

namespace Brantor::Anatomy {

namespace {

/// Whole ones, also where only a piece is selected.
std::vector<std::string> SelectedParts() {
    const Engine::Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    if (SelectionController::s_MultiSelectionEnabled())
        return selection->_SelectedPartsIds();
    return {AnatomyDataManager::Instance()->WholePartOf(selection->_SelectedPartId())};
}

} // namespace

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
    _standingOut = SelectedParts();
    const Engine::Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    for (const std::string& id : data->ShownParts()) {
        if (!IsListed(_standingOut, id))
            FadeOtherPart(id);
    }
}

void AnatomyFadeController::FadeOtherPart(const std::string& id) {
    const Engine::Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(id);
    if (!part || part->_Fade())
        return;
    FadeOutPart(id);
    _fadedOthers.push_back(id);
}

void AnatomyFadeController::FollowSelection() {
    if (!PartToolsManager::s_SelectionController()->AreAnyPartsSelected() || !AreOthersFaded())
        return;
    const std::vector<std::string> before = std::exchange(_standingOut, SelectedParts());
    for (const std::string& id : before) {
        if (!IsListed(_standingOut, id))
            FadeOtherPart(id);
    }
    std::erase_if(_fadedOthers, [this](const std::string& id) {
        const bool isSelected = IsListed(_standingOut, id);
        if (isSelected)
            FadeInPart(id);
        return isSelected;
    });
}

bool AnatomyFadeController::AreOthersFaded() const {
    const Engine::Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    return std::ranges::any_of(_fadedOthers, [&](const std::string& id) {
        return data->IsShown(id) && data->GetPartState(id)->_Fade();
    });
}

} // namespace Brantor::Anatomy
