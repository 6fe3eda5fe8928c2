/*
 * Fades given parts, or all shown parts but a few, and remembers which ones it faded itself.
 * FadeOther starts and ends the second way, and FollowSelection passes the exception on to newly
 * selected parts. `_fadedOthers` and `_standingOut` must stay without a common part, which
 * LetStandOut sees to.
 */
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

void AnatomyFadeController::Fade(const std::vector<std::string>& parts, bool value) {
    for (const std::string& id : parts)
        value ? FadeOutPart(id) : FadeInPart(id);
}

void AnatomyFadeController::FadeOther(std::vector<std::string> standingOut, bool value) {
    if (!value) {
        // The list is emptied as it is taken, so switching off twice does nothing more.
        for (const std::string& id : std::exchange(_fadedOthers, {}))
            FadeInPart(id);
        return;
    }
    // Comes before the loop, so that parts faded by an earlier call return if they are to stand
    // out now.
    LetStandOut(std::move(standingOut));
    const Engine::Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    for (const std::string& id : data->ShownParts()) {
        if (!IsListed(_standingOut, id))
            FadeOtherPart(id);
    }
}

void AnatomyFadeController::FadeOtherPart(const std::string& id) {
    const Engine::Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(id);
    // A part that was faded already is not noted. So switching off leaves it faded, and no id gets
    // into the list twice.
    if (!part || part->_Fade())
        return;
    FadeOutPart(id);
    _fadedOthers.push_back(id);
}

void AnatomyFadeController::FollowSelection() {
    if (!PartToolsManager::s_SelectionController()->AreAnyPartsSelected() || !AreOthersFaded())
        return;
    // A copy, since LetStandOut replaces the list. If A stood out and B is selected now, B comes
    // back and leaves `_fadedOthers`, then A is faded and joins it.
    const std::vector<std::string> before = _standingOut;
    LetStandOut(SelectedParts());
    for (const std::string& id : before) {
        if (!IsListed(_standingOut, id))
            FadeOtherPart(id);
    }
}

void AnatomyFadeController::LetStandOut(std::vector<std::string> parts) {
    _standingOut = std::move(parts);
    std::erase_if(_fadedOthers, [this](const std::string& id) {
        const bool isWanted = IsListed(_standingOut, id);
        if (isWanted)
            FadeInPart(id);
        return isWanted;
    });
}

bool AnatomyFadeController::AreOthersFaded() const {
    const Engine::Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    return std::ranges::any_of(_fadedOthers, [&](const std::string& id) {
        // Hidden parts don't count: if C is hidden and D has been faded in again, the answer is
        // false, as it is for an empty list.
        return data->IsShown(id) && data->GetPartState(id)->_Fade();
    });
}

} // namespace Brantor::Anatomy
