/*
 * Connects taps with selecting and double taps with focusing from Begin until End, and ignores
 * those that land on a window.
 */
#include "interaction/Vit_MobileInteractorController.h"

using namespace Engine;

Routine Vit_MobileInteractorController::Begin() {
    BindPresses();
    co_await NextFrame();
}

Routine Vit_MobileInteractorController::End() {
    UnbindPresses();
    co_await NextFrame();
}

void Vit_MobileInteractorController::OnTap(const ModelPointer& pointer) {
    if (!pointer.IsOnWindow())
        ToggleSelection(pointer);
}

void Vit_MobileInteractorController::OnDoubleTap(const ModelPointer& pointer) {
    if (!pointer.IsOnWindow())
        Focus(pointer);
}
