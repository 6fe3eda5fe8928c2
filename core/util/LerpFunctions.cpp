#include "core/util/LerpFunctions.h"

#include "engine/Runtime.h"

using namespace Engine;

namespace {

float EaseOut(float share) { return 1 - (share - 1) * (share - 1); }

Vector3 Between(const Vector3& start, const Vector3& target, float share) {
    return start + (target - start) * EaseOut(share);
}

Quaternion Between(const Quaternion& start, const Quaternion& target, float share) {
    const Quaternion nearer = glm::dot(start, target) < 0 ? -target : target; // the shorter way round
    return glm::normalize(start * (1 - share) + nearer * share);
}

/// Ends with the transform.
template <class Value, class Read, class Write>
Routine Move(Handle<Transform> transform, Value target, float duration, Read read, Write write,
             Action<> onComplete = {}) {
    if (!transform)
        co_return;
    const Value start = ((*transform).*read)();
    for (float elapsed = 0; elapsed < duration; elapsed += Runtime::Current().FrameSeconds()) {
        ((*transform).*write)(Between(start, target, elapsed / duration));
        co_await NextFrame();
        if (!transform)
            co_return;
    }
    ((*transform).*write)(target);
    onComplete();
}

} // namespace

Routine LerpFunctions::LerpLocalPosition(Handle<Transform> transform, Vector3 targetPosition, float duration,
                                         Action<> oncomplete) {
    return Move(transform, targetPosition, duration, &Transform::LocalPosition, &Transform::SetLocalPosition,
                std::move(oncomplete));
}

Routine LerpFunctions::LerpWorldPosition(Handle<Transform> transform, Vector3 targetPosition,
                                         float duration) {
    return Move(transform, targetPosition, duration, &Transform::Position, &Transform::SetPosition);
}

Routine LerpFunctions::LerpLocalRotation(Handle<Transform> transform, Quaternion targetRotation,
                                         float duration) {
    return Move(transform, targetRotation, duration, &Transform::LocalRotation, &Transform::SetLocalRotation);
}

Routine LerpFunctions::LerpWorldRotation(Handle<Transform> transform, Quaternion targetRotation,
                                         float duration) {
    return Move(transform, targetRotation, duration, &Transform::Rotation, &Transform::SetRotation);
}

Routine LerpFunctions::LerpFloat(float startValue, float endValue, float duration,
                                 Action<float> actionOnFloatLerp, Action<> onCompleteLerp) {
    for (float elapsed = 0; elapsed < duration; elapsed += Runtime::Current().FrameSeconds()) {
        actionOnFloatLerp(startValue + elapsed / duration * (endValue - startValue));
        co_await NextFrame();
    }
    actionOnFloatLerp(endValue);
    onCompleteLerp();
}

Routine LerpFunctions::LerpVector3(Vector3 startVector, Vector3 targetVector, float duration,
                                   Action<Vector3> actionOnVector3) {
    for (float elapsed = 0; elapsed < duration; elapsed += Runtime::Current().FrameSeconds()) {
        actionOnVector3(Between(startVector, targetVector, elapsed / duration));
        co_await NextFrame();
    }
    actionOnVector3(targetVector);
}
