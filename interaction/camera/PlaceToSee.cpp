/*
 * Steps back from the centre against the view: at 90 degrees, size 1 and margin 0.5 give a
 * distance of 1.5.
 */
#include "interaction/camera/PlaceToSee.h"

#include "engine/Transform.h"

#include <cmath>

using namespace Engine;

Vector3 PlaceToSee(const Camera& camera, const Vector3& center, float size, float margin) {
    const float slope = std::tan(glm::radians(camera.FieldOfView()) / 2);
    const Vector3 forward = camera.Transform().Rotation() * Vector3(0, 0, 1);
    return center - forward * (margin * size + size / slope);
}
