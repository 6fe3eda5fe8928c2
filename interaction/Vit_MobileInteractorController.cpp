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
    _selectable = GetFrom<ISelectable>(object);
    _currentFocusableCandidate = GetFrom<IFocusable>(object);
    ToggleSelection();
}

void Vit_MobileInteractorController::OnDoubleTap() {
    if (!HelperFunctions::IsPointerOverUIElement())
        Focus();
}
