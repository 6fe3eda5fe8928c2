#pragma once

#include "engine/Math.h"

#include <algorithm>
#include <cmath>

/// A value one frame later on its way to a target that it reaches softly and never passes. `velocity` is kept
/// from frame to frame; the way takes about `smoothTime` seconds.
template <class Value>
Value SmoothDamp(const Value& current, const Value& target, Value& velocity, float smoothTime,
                 float seconds) {
    const float stiffness = 2 / std::max(smoothTime, 0.0001f);
    const float x = stiffness * seconds;
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    const Value distance = current - target;
    const Value step = (velocity + stiffness * distance) * seconds;
    const Value next = target + (distance + step) * decay;
    if (glm::dot(target - current, next - target) > 0) {
        velocity = Value(0);
        return target;
    }
    velocity = (velocity - stiffness * step) * decay;
    return next;
}
