#include "interaction/camera/ModelTransformInteractionController.h"

#include "core/util/Gliding.h"
#include "core/util/LerpFunctions.h"
#include "engine/Scene.h"
#include "interaction/camera/ArManager.h"
#include "multiuser/bus/RoomActions.h"

using namespace Engine;

ModelHolderNonVRTransformValues ModelTransformInteractionController::GetModelHolderTransformValues() const {
    Gliding::End(Transform());
    return {Transform().Position(), Transform().Rotation(), Transform().LocalScale()};
}

void ModelTransformInteractionController::SetModelHolderTransformValues(
    const ModelHolderNonVRTransformValues& values) {
    if (ArManager::s_IsArEnabled()) // it stands in the user's room
        return;
    Transform().SetPosition(values._Position);
    Transform().SetRotation(values._Rotation);
    Transform().SetLocalScale(values._Scale);
}

void ModelTransformInteractionController::SmoothMoveObject(Vector3 targetPosition, float duration) {
    Scene().Routines().Start( // also while it is hidden
        LerpFunctions::LerpWorldPosition(Transform(), targetPosition, duration, {}, LerpFunctions::Even));
}

void ModelTransformInteractionController::SmoothRotObject(Quaternion targetRotation, float duration) {
    Scene().Routines().Start(LerpFunctions::LerpWorldRotation(Transform(), targetRotation, duration));
}

void ModelTransformInteractionController::FollowRoom() {
    constexpr float Duration = 0.3f;
    FollowAction(*this, RoomActions::BodyPosition,
                 [this](const Vector3& position) { SmoothMoveObject(position, Duration); });
    FollowAction(*this, RoomActions::BodyRotation,
                 [this](const Quaternion& rotation) { SmoothRotObject(rotation, Duration); });
}
