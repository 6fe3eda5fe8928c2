#include "interaction/camera/ModelTransformInteractionController.h"

#include "engine/Runtime.h"
#include "interaction/camera/ArManager.h"
#include "multiuser/bus/RoomActions.h"

#include <algorithm>

using namespace Engine;

namespace {

/// `apply` gets how far it has come, from 0 to 1.
Routine Advance(float duration, Action<float> apply) {
    for (double begin = Runtime::Current().Time(), now = begin; now < begin + duration;
         now = Runtime::Current().Time()) {
        apply(std::clamp(float(now - begin) / duration, 0.0f, 1.0f));
        co_await NextFrame();
    }
    apply(1);
}

} // namespace

ModelHolderNonVRTransformValues ModelTransformInteractionController::GetModelHolderTransformValues() const {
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
    _smoothMove.Stop();
    _smoothMove = Start(Advance(duration, [this, from = Transform().Position(), targetPosition](float done) {
        Transform().SetPosition(glm::mix(from, targetPosition, done));
    }));
}

void ModelTransformInteractionController::SmoothRotObject(Quaternion targetRotation, float duration) {
    _smoothTurn.Stop();
    _smoothTurn = Start(Advance(duration, [this, from = Transform().Rotation(), targetRotation](float done) {
        const Quaternion nearer = glm::dot(from, targetRotation) < 0 ? -targetRotation : targetRotation;
        Transform().SetRotation(glm::normalize(from * (1 - done) + nearer * done));
    }));
}

void ModelTransformInteractionController::FollowRoom() {
    constexpr float Duration = 0.3f;
    FollowAction(*this, RoomActions::BodyPosition,
                 [this](const Vector3& position) { SmoothMoveObject(position, Duration); });
    FollowAction(*this, RoomActions::BodyRotation,
                 [this](const Quaternion& rotation) { SmoothRotObject(rotation, Duration); });
}
