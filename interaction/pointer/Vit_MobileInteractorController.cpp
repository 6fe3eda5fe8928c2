/*
 * Binds the tap handling when the manager begins and unbinds it at its end.
 */
#include "interaction/pointer/Vit_MobileInteractorController.h"

using namespace Engine;

Routine Vit_MobileInteractorController::Begin() {
    BindPresses();
    co_await NextFrame();
}

Routine Vit_MobileInteractorController::End() {
    UnbindPresses();
    co_await NextFrame();
}
