/*
 * Damps position and rotation separately towards their targets in late updates, each only while
 * beyond its threshold. Local offsets are added after the matching step, so the next frame starts
 * from the shifted pose. Velocities are kept between frames.
 */
#include "core/util/FollowTransformPosition.h"

#include "core/util/SmoothDamp.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace {

float AngleBetween(const Quaternion& a, const Quaternion& b) {
    // A quaternion and its negative are the same rotation, hence `abs`. Rounding may exceed 1, for
    // which `acos` has no result.
    const float likeness = std::min(std::abs(glm::dot(a, b)), 1.0f);
    return likeness > 0.999999f ? 0 : glm::degrees(2 * std::acos(likeness));
}

} // namespace

void FollowTransformPosition::OnLateUpdate(float seconds) {
    Engine::Transform& own = Transform();
    if (_matchWorldPosition && _targetTransformToMatchPosition) {
        const Vector3 place = own.Position(), target = _targetTransformToMatchPosition->Position();
        if (glm::distance(place, target) > _thresholdDistance)
            own.SetPosition(SmoothDamp(place, target, smoothDampVelocity, smoothDamp, seconds));
    }
    if (_applyLocalPositionOffset)
        own.SetLocalPosition(own.LocalPosition() + _localPositionOffset);
    if (_matchWorldRotation && _targetTransformToMatchRotation) {
        const Quaternion target = _targetTransformToMatchRotation->Rotation();
        if (AngleBetween(own.Rotation(), target) > _thresholdAngle)
            SmoothQuartation(target, seconds);
    }
    if (_applyLocalEulerOffset)
        own.SetLocalEuler(own.LocalEuler() + _localEulerOffset);
}

void FollowTransformPosition::SmoothQuartation(const Quaternion& target, float seconds) {
    const Quaternion rotation = Transform().Rotation();
    const float angle = AngleBetween(rotation, target);
    if (angle == 0)
        return;
    // Damps the remaining angle towards 0 and turns by the share covered: with 8 of 10 degrees
    // left, slerp gets 1 - 8 / 10 = 0.2.
    const float left = SmoothDamp(angle, 0, smoothDampQuartanionVelocity, smoothDamp, seconds);
    Transform().SetRotation(glm::slerp(rotation, target, 1 - left / angle));
}
