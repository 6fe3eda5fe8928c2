#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Transform.h"

/// Draws its object softly after others, once these have gone far enough away.
class FollowTransformPosition : public Engine::Component {
public:
    RECORD(FollowTransformPosition, _targetTransformToMatchPosition, _matchWorldPosition, _thresholdDistance,
           _targetTransformToMatchRotation, _matchWorldRotation, _thresholdAngle, _applyLocalPositionOffset,
           _localPositionOffset, _applyLocalEulerOffset, _localEulerOffset, smoothDamp)

protected:
    void OnUpdate(float seconds) override;

private:
    void SmoothQuartation(const Engine::Quaternion& target, float seconds);

    Engine::Handle<Engine::Transform> _targetTransformToMatchPosition;
    bool _matchWorldPosition = false;
    float _thresholdDistance = 0.5f;
    Engine::Handle<Engine::Transform> _targetTransformToMatchRotation;
    bool _matchWorldRotation = false;
    float _thresholdAngle = 0.1f; // degrees
    // The offsets are added in every frame.
    bool _applyLocalPositionOffset = false;
    Engine::Vector3 _localPositionOffset{0};
    bool _applyLocalEulerOffset = false;
    Engine::Vector3 _localEulerOffset{0};
    float smoothDamp = 0.1f; // seconds
    Engine::Vector3 smoothDampVelocity{0};
    float smoothDampQuartanionVelocity = 0;
};
