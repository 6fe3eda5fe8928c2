#include "interaction/Vit_MobileInteractorController.h"

#include "core/util/HelperFunctions.h"

using namespace Engine;

Routine Vit_MobileInteractorController::Begin() {
    BindPresses();
    co_await NextFrame();
}

Routine Vit_MobileInteractorController::End() {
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
