#include "interaction/pointer/Vit_InteractorController.h"

#include "engine/Runtime.h"
#include "interaction/pointer/ModelLock.h"

using namespace Engine;
using Brantor::Input::InputManager;

namespace {

struct Pointed : Tracked {
    bool isOverInterface = false;
    std::optional<PickHit> hit;
};

Pointed& ThePointed() { return *Runtime::Current().Single<Pointed>(); }

bool ReachesParts(const ModelPointer& pointer) {
    return Vit_InteractorController::_CanInteract() && !Vit_InteractorController::ToolBlocker() &&
           !pointer.IsOnWindow();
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
    return hit && hit->collider ? Handle(hit->collider->Object()) : nullptr;
}

void Vit_InteractorController::BindPresses() {
    using Self = Vit_InteractorController;
    InputManager::SetLeftMouseTapAction(CallOn(*this, &Self::ToggleSelection));
    InputManager::SetLeftMouseDoubleTapAction(CallOn(*this, &Self::Focus));
    InputManager::SetLeftMousePressDownAction(CallOn(*this, &Self::SetItemsForController));
}

void Vit_InteractorController::SetItemsForController(const ModelPointer& pointer) {
    if (!ReachesParts(pointer))
        return;
    if (const Handle<ISelectable> part = GetFrom<ISelectable>(CastRay(pointer)))
        part->NotifyPivot(true);
}

void Vit_InteractorController::ToggleSelection(const ModelPointer& pointer) {
    if (!ReachesParts(pointer))
        return;
    const Handle<ISelectable> part = GetFrom<ISelectable>(CastRay(pointer));
    if (!part)
        return OnForceDeselect();
    if (part->_IsSelected())
        part->OnDeselect(false);
    else
        part->OnSelect();
}

void Vit_InteractorController::Focus(const ModelPointer& pointer) {
    const Handle<IFocusable> part = ReachesParts(pointer) ? GetFrom<IFocusable>(CastRay(pointer)) : nullptr;
    if (!part)
        return;
    if (_focusedFocusable)
        _focusedFocusable->ToggleFocus(false);
    _focusedFocusable = part;
    _focusedFocusable->ToggleFocus(true);
}
