/*
 * Keeps a map from part id to whether the part is pointed out, and passes changes between this
 * user and the room. Add and PointOut fire an event here and share the action, while Remove and
 * Mark stay local. FollowRoom leads the others' actions into the same methods.
 */
#include "interaction/selection/SelectedList.h"

#include "anatomy/AnatomyDataManager.h"
#include "interaction/pointer/IFocusable.h"
#include "multiuser/bus/RoomActions.h"

using namespace Engine;

namespace Brantor::Anatomy {

void SelectedList::FollowRoom() {
    FollowAction(*this, RoomActions::MultiSelectPart, [this](const std::string& id) {
        if (AnatomyDataManager::Instance()->_SpawnedParts.contains(id))
            Add(id);
    });
    FollowAction(
        *this, RoomActions::MultiSelectSelection,
        [this](const std::string& id, const std::optional<bool>& status, const std::optional<bool>& stays) {
            // Without a status the action toggles: a part that is pointed out gets false. With
            // `stays` set, just the mark changes, with no focus and nothing shared.
            const bool* isPointedOut = _parts.Find(id);
            if (isPointedOut && stays.value_or(false))
                Mark(id, status.value_or(true));
            else if (isPointedOut)
                PointOut(id, status.value_or(!*isPointedOut));
        });
}

void SelectedList::Add(const std::string& partId) {
    if (AnatomyDataManager::Instance()->_subPartInfos.contains(partId) || !_parts.Add(partId, false).second)
        return;
    OnAdded(partId);
    ShareAction(RoomActions::MultiSelectPart, partId);
}

void SelectedList::Remove(const std::string& partId) {
    if (!_parts.contains(partId))
        return;
    _parts.Erase(partId);
    OnRemoved(partId);
}

void SelectedList::Mark(const std::string& partId, bool isPointedOut) {
    if (bool* present = _parts.Find(partId)) {
        *present = isPointedOut;
        OnPointedOut(partId);
    }
}

void SelectedList::PointOut(const std::string& partId, bool isPointedOut) {
    if (!_parts.contains(partId))
        return;
    const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(partId);
    // Taking the pointing back doesn't call the part; it just changes the mark and is shared.
    if (const auto focusable = isPointedOut ? ScriptOf<IFocusable>(part) : nullptr)
        focusable->ToggleFocus(true);
    Mark(partId, isPointedOut);
    ShareAction(RoomActions::MultiSelectSelection, partId, isPointedOut, std::nullopt);
}

} // namespace Brantor::Anatomy
