#include "core/util/SmoothDamp.h"

#include <cmath>

using Engine::Vector3;

Vector3 SmoothDamp(const Vector3& current, const Vector3& target, Vector3& velocity, float smoothTime,
                   float seconds) {
    // A critically damped spring, solved for the whole step, so that long frames do no harm.
    const float pull = 2 / smoothTime, fade = std::exp(-pull * seconds);
    const Vector3 away = current - target, drive = velocity + pull * away;
    velocity = (velocity - pull * seconds * drive) * fade;
    return target + (away + drive * seconds) * fade;
}
