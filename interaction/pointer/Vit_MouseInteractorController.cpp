/*
 * Each frame between Begin and End, finds what the mouse points at and hands it to the hover.
 */
#include "interaction/pointer/Vit_MouseInteractorController.h"

using namespace Engine;
using Brantor::Input::InputManager;

Routine Vit_MouseInteractorController::Begin() {
    BindPresses();
    _isInitialized = true;
    co_await NextFrame();
}

Routine Vit_MouseInteractorController::End() {
    UnbindPresses();
    _isInitialized = false;
    co_await NextFrame();
}

void Vit_MouseInteractorController::OnUpdate(float) {
    if (!_isInitialized)
        return;
    const ModelPointer pointer(InputManager::s_PointerPos());
    LookForInterface(pointer);
    // Over a window, or while interaction is locked, no ray is cast and the hover moves to null.
    const bool isInScene = _CanInteract() && !s_IsMouseOverInterface();
    _hovering.MoveTo(isInScene ? GetFrom<IHoverable>(CastRay(pointer)) : nullptr);
}
