#include "core/util/FollowTransformPosition.h"

#include "core/util/SmoothDamp.h"

using namespace Engine;

namespace {

float AngleBetween(const Quaternion& a, const Quaternion& b) {
    const float cosine = std::min(std::abs(glm::dot(a, b)), 1.0f);
    return cosine > 0.999999f ? 0 : glm::degrees(2 * std::acos(cosine));
}

} // namespace

void FollowTransformPosition::OnUpdate(float seconds) {
    if (_matchWorldPosition && _targetTransformToMatchPosition) {
        const Vector3 position = Transform().Position();
        const Vector3 target = _targetTransformToMatchPosition->Position();
        if (glm::distance(position, target) > _thresholdDistance)
            Transform().SetPosition(SmoothDamp(position, target, smoothDampVelocity, smoothDamp, seconds));
    }
    if (_applyLocalPositionOffset)
        Transform().SetLocalPosition(Transform().LocalPosition() + _localPositionOffset);
    if (_matchWorldRotation && _targetTransformToMatchRotation) {
        const Quaternion target = _targetTransformToMatchRotation->Rotation();
        if (AngleBetween(Transform().Rotation(), target) > _thresholdAngle)
            SmoothQuartation(target, seconds);
    }
    if (_applyLocalEulerOffset)
        Transform().SetLocalEuler(Transform().LocalEuler() + _localEulerOffset);
}

void FollowTransformPosition::SmoothQuartation(const Quaternion& target, float seconds) {
    const Quaternion rotation = Transform().Rotation();
    const float angle = AngleBetween(rotation, target);
    if (angle == 0)
        return;
    const float left = SmoothDamp(angle, 0.0f, smoothDampQuartanionVelocity, smoothDamp, seconds);
    Transform().SetRotation(glm::slerp(rotation, target, 1 - left / angle));
}
