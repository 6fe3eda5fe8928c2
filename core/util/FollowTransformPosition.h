#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Transform.h"

/// Brings its object softly to where another one is, and turns it like a third one, as long as these are far
/// enough away.
class FollowTransformPosition : public Engine::Component {
public:
    using Target = Engine::Handle<Engine::Transform>;
    RECORD(FollowTransformPosition, _targetTransformToMatchPosition, _matchWorldPosition, _thresholdDistance,
           _targetTransformToMatchRotation, _matchWorldRotation, _thresholdAngle, _applyLocalPositionOffset,
           _localPositionOffset, _applyLocalEulerOffset, _localEulerOffset, smoothDamp)

    Target _targetTransformToMatchPosition;
    bool _matchWorldPosition = false;
    float _thresholdDistance = 0.5f; // in metres
    Target _targetTransformToMatchRotation;
    bool _matchWorldRotation = false;
    float _thresholdAngle = 0.1f; // in degrees
    // Added in each frame.
    bool _applyLocalPositionOffset = false;
    Engine::Vector3 _localPositionOffset{0};
    bool _applyLocalEulerOffset = false;
    Engine::Vector3 _localEulerOffset{0};
    float smoothDamp = 0.1f; // in seconds

protected:
    void OnLateUpdate(float seconds) override; // after whatever has moved the targets

private:
    void SmoothQuartation(const Engine::Quaternion& target, float seconds);

    Engine::Vector3 smoothDampVelocity{0};
    float smoothDampQuartanionVelocity = 0;
};
