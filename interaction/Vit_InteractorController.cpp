/*
 * Holds what the pointer is over and turns taps into selecting and focusing. The state lies in one
 * Pointed for the whole runtime, and the static accessors return references into it, so a write
 * through one of them counts for every interactor. Derived classes set the candidates, then call
 * ToggleSelection or Focus. BindPresses has to run before any press arrives.
 */
#include "interaction/Vit_InteractorController.h"

#include "core/input/InputManager.h"
#include "core/util/HelperFunctions.h"
#include "engine/Runtime.h"
#include "interaction/CameraController.h"

using namespace Engine;
using Brantor::Input::CallOn;
using Brantor::Input::InputManager;

namespace {

struct Pointed : Tracked {
    bool mayInteract = true, isToolOpen = false;
    bool isOverInterface = false;
    std::optional<PickHit> hit;
};

Pointed& ThePointed() { return *Runtime::Current().Single<Pointed>(); }

} // namespace

bool& Vit_InteractorController::_CanInteract() { return ThePointed().mayInteract; }
bool& Vit_InteractorController::ToolBlocker() { return ThePointed().isToolOpen; }

const std::optional<PickHit>& Vit_InteractorController::s_MouseRayHit() { return ThePointed().hit; }

bool Vit_InteractorController::s_IsMouseOverInterface() { return ThePointed().isOverInterface; }

void Vit_InteractorController::LookForInterface() {
    ThePointed().isOverInterface = HelperFunctions::IsPointerOverUIElement();
}

// The camera in use comes first, so that rays follow a switch to another camera. The one on this
// object serves only while there is no CameraController.
Handle<Camera> Vit_InteractorController::_mainCamera() const {
    const Handle<CameraController> camera = CameraController::s_Instance();
    return camera ? camera->_CameraRef : Object().Get<Camera>();
}

Handle<SceneObject> Vit_InteractorController::CastRay() {
    constexpr float Furthest = 100;
    const Ray ray = _mainCamera()->ScreenToRay(InputManager::s_PointerPos());
    std::optional<PickHit>& hit = ThePointed().hit;
    // Stored on a miss too, so s_MouseRayHit never keeps an older hit after a new cast.
    hit = Runtime::Current().Single<Picking>()->Cast(ray, Picking::AllLayers, Furthest);
    return hit && hit->collider ? Handle(hit->collider->Object()) : nullptr;
}

void Vit_InteractorController::BindPresses() {
    using Self = Vit_InteractorController;
    InputManager::SetLeftMouseTapAction(CallOn(*this, &Self::OnTap));
    InputManager::SetLeftMouseDoubleTapAction(CallOn(*this, &Self::OnDoubleTap));
    InputManager::SetLeftMousePressDownAction(CallOn(*this, &Self::SetItemsForController));
    // Starting an interactor lifts an earlier ban, so whoever forbids interaction has to do it
    // after this call.
    _CanInteract() = true;
}

// Casts its own ray at the moment of the press and does not rely on the candidates of the last
// update.
void Vit_InteractorController::SetItemsForController() {
    if (!_CanInteract() || ToolBlocker() || HelperFunctions::IsPointerOverUIElement())
        return;
    const Handle<SceneObject> object = CastRay();
    if (const Handle<ISelectable> part = GetFrom<ISelectable>(object))
        part->NotifyPivot(true);
}

void Vit_InteractorController::ToggleSelection() {
    if (ToolBlocker())
        return;
    if (!_selectable)
        return OnForceDeselect();
    if (_selectable->_IsSelected())
        _selectable->OnDeselect(false);
    else
        _selectable->OnSelect();
}

// The old focus ends before the new one begins. A second double tap on the same part therefore
// ends its focus and starts it again; it doesn't switch it off.
void Vit_InteractorController::Focus() {
    if (!_currentFocusableCandidate || ToolBlocker())
        return;
    if (_focusedFocusable)
        _focusedFocusable->ToggleFocus(false);
    _focusedFocusable = _currentFocusableCandidate;
    _focusedFocusable->ToggleFocus(true);
}
