/*
 * Hands the transform that a part reports, on deselecting just as on selecting, to the interaction
 * controller as its target; without a controller nothing happens.
 */
#include "interaction/camera/PivotController.h"

using namespace Engine;

Routine PivotController::Begin() { co_await NextFrame(); }

Routine PivotController::End() { co_await NextFrame(); }

void PivotController::Follow(ISelectable& part) {
    part.OnSelectNotifyPivot.Add(
        *this, [this](Engine::Transform& target) { SelectTransformToRotateAround(target); });
    part.OnDeSelectNotifyPivot.Add(
        *this, [this](Engine::Transform& target) { DeselectTransformToRotateAround(target); });
}
