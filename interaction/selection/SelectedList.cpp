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
    FollowAction(*this, RoomActions::MultiSelectSelection, [this](const std::string& id) {
        if (const bool* isPointedOut = _parts.Find(id))
            PointOut(id, !*isPointedOut);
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

void SelectedList::LeaveAlone(const std::string& partId) {
    if (bool* isPointedOut = _parts.Find(partId)) {
        *isPointedOut = false;
        OnPointedOut(partId);
    }
}

void SelectedList::PointOut(const std::string& partId, bool isPointedOut) {
    bool* present = _parts.Find(partId);
    if (!present)
        return;
    *present = isPointedOut;
    const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(partId);
    if (const auto focusable = isPointedOut ? ScriptOf<IFocusable>(part) : nullptr)
        focusable->ToggleFocus(true);
    OnPointedOut(partId);
    ShareAction(RoomActions::MultiSelectSelection, partId);
}

} // namespace Brantor::Anatomy
