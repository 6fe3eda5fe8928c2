#include "interaction/camera/PartInSight.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "interaction/camera/ArManager.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/ModelView.h"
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

/// A volume is seen in the middle of its holder at first.
ShownThing InPicture(const Transform& model) {
    if (AnatomyModule::Instance())
        return ModelView::Instance()->InPicture();
    ShownThing volume;
    volume.place = model.Parent()->Position();
    volume.camera = CameraController::s_Instance()->_CameraStartPos();
    return volume;
}

/// On most screens.
bool IsInPicture(const Rect& area) {
    constexpr Vector2 Frame{16 / 9.0f, 1};
    return std::abs(area.Center().x) < Frame.x && std::abs(area.Center().y) < Frame.y;
}

} // namespace

void PartInSight::Tell(MovedBy whom) {
    if (const Handle<PartInSight> sight = Current())
        sight->_movedBy = sight->_modelMovedBy = whom;
}

void PartInSight::Forget() {
    Tell(MovedBy::Nobody);
    Subject::Current()->selected.reset();
}

/// What the user moves himself goes on from where he sees it, until it is back.
void PartInSight::TellMove() const {
    constexpr float Near = 0.01f;
    Subject::Move& known = Subject::Current()->byOthers;
    const auto control = ModelTransformInteractionControllerNonVrBase::Current();
    if (!control || _modelMovedBy == MovedBy::Nobody || ArManager::s_IsArEnabled())
        known = {};
    else if (_modelMovedBy == MovedBy::Others || known != Subject::Move()) {
        const Engine::Transform& model = control->Transform();
        const Subject::Move move =
            InPicture(model).MovedWith(model, *CameraController::s_Instance()->_CameraRef);
        if (glm::length(move.way) < Near)
            known = {};
        else if (_modelMovedBy == MovedBy::Others)
            known = move;
    }
}

void PartInSight::OnLateUpdate(float) {
    TellMove();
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
