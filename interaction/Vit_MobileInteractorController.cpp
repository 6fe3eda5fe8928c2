#include "interaction/Vit_MobileInteractorController.h"

#include "core/util/HelperFunctions.h"

using namespace Engine;

Routine Vit_MobileInteractorController::InitializeFeature(Action<>, Action<>, Action<>) {
    BindPresses();
    co_await NextFrame();
}

Routine Vit_MobileInteractorController::DestroyFeature(Action<>, Action<>, Action<>) {
    UnbindPresses();
    co_await NextFrame();
}

void Vit_MobileInteractorController::OnTap() {
    if (HelperFunctions::IsPointerOverUIElement())
        return;
    const Handle<SceneObject> object = CastRay();
    _selectable = object ? object->Get<ISelectable>() : nullptr;
    _currentFocusableCandidate = object ? object->Get<IFocusable>() : nullptr;
    ToggleSelection();
}

void Vit_MobileInteractorController::OnDoubleTap() {
    if (!HelperFunctions::IsPointerOverUIElement())
        Focus();
}
