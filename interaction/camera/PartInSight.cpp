#include "interaction/camera/PartInSight.h"

#include "anatomy/AnatomyDataManager.h"
#include "interaction/camera/ArManager.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ShownThing.h"
#include "interaction/parts/PartToolsManager.h"
#include "ui/windows/Subject.h"

#include <cmath>

using namespace Engine;
using namespace Brantor::Anatomy;

namespace {

Handle<PartInSight> Current() {
    const Handle<CameraController> camera = CameraController::s_Instance();
    return camera ? camera->Object().Get<PartInSight>() : nullptr;
}

/// While several are picked, the picture stays still.
std::string SelectedPart() {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    return selection && !SelectionController::s_MultiSelectionEnabled() ? selection->_SelectedPartId()
                                                                        : std::string();
}

/// On most screens.
bool IsInPicture(const Rect& area) {
    constexpr Vector2 Frame{16 / 9.0f, 1};
    return std::abs(area.Center().x) < Frame.x && std::abs(area.Center().y) < Frame.y;
}

} // namespace

void PartInSight::Tell(MovedBy whom) {
    if (const Handle<PartInSight> sight = Current())
        sight->_movedBy = whom;
}

void PartInSight::Forget() {
    Tell(MovedBy::Nobody);
    Subject::Current()->selected.reset();
}

void PartInSight::OnLateUpdate(float) {
    const Handle<Subject> subject = Subject::Current();
    const std::string id = SelectedPart();
    if (id != std::exchange(_partId, id))
        _movedBy = MovedBy::Nobody;
    const Handle<SceneObject> part = id.empty() ? nullptr : AnatomyDataManager::Instance()->ShownObject(id);
    subject->isMovedByHand = true; // where nobody is selected any more, one still looks there
    if (!part || !part->IsActive() || ArManager::s_IsArEnabled())
        return;
    Outlines seen;
    seen.Add(*part);
    const std::optional<Rect> area = seen.AreaFor(*CameraController::s_Instance()->_CameraRef);
    if (!area)
        return;
    subject->selected = area;
    subject->isMovedByHand =
        _movedBy == MovedBy::User || (_movedBy == MovedBy::Others && !IsInPicture(*area));
}
