/*
 * Advances a value and its velocity together by one damped step, with one formula for vectors and
 * numbers.
 */
#include "core/util/SmoothDamp.h"

#include <algorithm>
#include <cmath>

using Engine::Vector3;

namespace {

template <class Value>
Value Step(const Value& current, const Value& target, Value& velocity, float smoothTime, float seconds) {
    // A critically damped spring, solved for the whole step, so that long frames do no harm.
    const float pull = 2 / std::max(smoothTime, 0.0001f), fade = std::exp(-pull * seconds);
    // Must be worked out before the velocity is overwritten, as the new place depends on the old
    // one.
    const Value away = current - target, drive = velocity + pull * away;
    velocity = (velocity - pull * seconds * drive) * fade;
    // From rest at distance 1, with both times 0.1, `pull` is 20 and `drive` 20, leaving (1 + 2) *
    // exp(-2), about 0.41.
    return target + (away + drive * seconds) * fade;
}

} // namespace

Vector3 SmoothDamp(const Vector3& current, const Vector3& target, Vector3& velocity, float smoothTime,
                   float seconds) {
    return Step(current, target, velocity, smoothTime, seconds);
}

float SmoothDamp(float current, float target, float& velocity, float smoothTime, float seconds) {
    return Step(current, target, velocity, smoothTime, seconds);
}
