#include "interaction/camera/PivotController.h"

#include "core/util/Gliding.h"

using namespace Engine;

Routine PivotController::Begin() { co_await NextFrame(); }

Routine PivotController::End() { co_await NextFrame(); }

void PivotController::Follow(ISelectable& part) {
    part.OnSelectNotifyPivot.Add(
        *this, [this](Engine::Transform& target) { SelectTransformToRotateAround(target); });
    part.OnDeSelectNotifyPivot.Add(
        *this, [this](Engine::Transform& target) { DeselectTransformToRotateAround(target); });
}

void PivotController::Notify(Engine::Transform& target) {
    if (!_interactionControllerNonVrBase)
        return;
    Gliding::End(
        target); // around a part that still hangs before the user's eyes, the body would turn out of sight
    _interactionControllerNonVrBase->SetTargetPosition(target);
}
