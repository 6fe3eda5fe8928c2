/*
 * Turns presses on the flat screen into selection, focus and the point that the model turns
 * around. Each handler works on `_met`, which `Meet` fills with what lies under the press and
 * which outlasts the call, so that a double tap can act on what was met before it. What the
 * pointer is over is kept once for the whole runtime, for the static getters.
 */
#include "interaction/pointer/Vit_InteractorController.h"

#include "core/util/Gliding.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/FingerRoom.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/ModelTransformInteractionControllerPC.h"
#include "interaction/camera/TurningPoint.h"
#include "interaction/pointer/ModelLock.h"
#include "ui/windows/Subject.h"

using namespace Engine;
using Brantor::Input::InputManager;

namespace {

struct Pointed : Tracked {
    bool isOverInterface = false;
    std::optional<PickHit> hit;
};

Pointed& ThePointed() { return *Runtime::Current().Single<Pointed>(); }

/// To which he has flown. It keeps its place, whatever he presses beside it.
bool LooksAtOnePart() {
    return ModelTransformInteractionControllerPC::s_HasFocusedPart() && Subject::Current()->area;
}

} // namespace

bool Vit_InteractorController::_CanInteract() { return !ModelLock::IsLocked(ModelControl::Interact); }
bool Vit_InteractorController::ToolBlocker() { return ModelLock::IsLocked(ModelControl::Select); }

const std::optional<PickHit>& Vit_InteractorController::s_MouseRayHit() { return ThePointed().hit; }

bool Vit_InteractorController::s_IsMouseOverInterface() { return ThePointed().isOverInterface; }

void Vit_InteractorController::LookForInterface(const ModelPointer& pointer) {
    ThePointed().isOverInterface = pointer.IsOnWindow();
}

Handle<SceneObject> Vit_InteractorController::CastRay(const ModelPointer& pointer) {
    std::optional<PickHit>& hit = ThePointed().hit;
    hit = pointer.Hit();
    // The hit is kept even if its collider has gone since; then only the returned object is null.
    return hit && hit->collider ? Handle(hit->collider->Object()) : nullptr;
}

void Vit_InteractorController::BindPresses() {
    using Brantor::Input::CallOn;
    using Self = Vit_InteractorController;
    InputManager::SetLeftMouseTapAction(CallOn(*this, &Self::ToggleSelection));
    InputManager::SetLeftMouseDoubleTapAction(CallOn(*this, &Self::Focus));
    InputManager::SetLeftMousePressDownAction(CallOn(*this, &Self::SetItemsForController));
}

void Vit_InteractorController::Meet(const Click& click) {
    // The second click of a pair keeps what the first one met, even if the view has moved in
    // between.
    if (click.isSecond)
        return;
    const ModelPointer pointer(click.position);
    _met = {.isWindow = pointer.IsOnWindow()};
    if (_met.isWindow || !_CanInteract())
        return;
    _met.object = CastRay(pointer);
    _met.isNothing = !_met.object;
}

bool Vit_InteractorController::ReachesModel() const {
    // Empty space counts as reached, since a tap there deselects. A part may have been hidden or
    // removed since the press, so it is checked again.
    return _CanInteract() && !ToolBlocker() && (_met.isNothing || (_met.object && _met.object->IsActive()));
}

void Vit_InteractorController::SetItemsForController(const Click& click) {
    Meet(click);
    const auto model = ModelTransformInteractionControllerNonVrBase::Current();
    // Read before `NotifyPivot`, so that `SeenTurningPoint` gets the point as it was before this
    // press.
    const Vector3 before = model ? model->positionToRotateAround() : Vector3(0);
    const Handle<ISelectable> part = ReachesModel() ? GetFrom<ISelectable>(_met.object) : nullptr;
    if (part) {
        // Around one that hangs before the eyes, the body would turn out of sight.
        Gliding::End(_met.object->Transform());
        part->NotifyPivot(true);
    }
    // With a part, the point is set here only if the user looks at one part or the pressed one
    // goes beyond the picture. Without one, only empty space sets it: windows and things that
    // can't be selected leave it alone.
    if (model && (part ? LooksAtOnePart() || GoesBeyondPicture(*_met.object) : _met.isNothing))
        model->SetPositionToRotateAround(SeenTurningPoint(before));
}

/// A thin bone is hard to hit.
void Vit_InteractorController::MeetBesideFinger(const Click& click) {
    constexpr float Reach = 7; // pixels at 96 dots an inch: a quarter of a finger's breadth
    if (!_met.isNothing || click.isSecond || !FingerRoom::Current().IsNeeded())
        return;
    const float reach = Runtime::Current().Screen().AtThisDensity(Reach);
    // Replaces the miss, so that the tap goes on as if it had hit the neighbour.
    if (const std::optional<ModelPointer> beside = ModelPointer(click.position).Beside(reach))
        _met = {.object = CastRay(*beside)};
}

void Vit_InteractorController::ToggleSelection(const Click& click) {
    Meet(click);
    MeetBesideFinger(click);
    if (!ReachesModel())
        return;
    const Handle<ISelectable> part = GetFrom<ISelectable>(_met.object);
    // Empty space and things that can't be selected both end here.
    if (!part)
        return OnForceDeselect();
    if (part->_IsSelected())
        part->OnDeselect(false);
    else
        part->OnSelect();
}

void Vit_InteractorController::Focus(const Click&) {
    const Handle<IFocusable> part = ReachesModel() ? GetFrom<IFocusable>(_met.object) : nullptr;
    if (!part)
        return;
    // The old focus ends before the new one begins, also when both are the same part.
    if (_focusedFocusable)
        _focusedFocusable->ToggleFocus(false);
    _focusedFocusable = part;
    _focusedFocusable->ToggleFocus(true);
}
