/*
 * Places a canvas over its parent and turns it along the line from the eyes. Height and size grow
 * with the distance, so that both look the same from near and far. Without a camera or a parent it
 * stays as it is.
 */
#include "dicom/tools/FacesEyes.h"

#include "core/Session.h"
#include "engine/SceneObject.h"
#include "engine/drawing/Camera.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Tools {

void FacesEyes::Place() {
    constexpr float UnitAtOneMetre = 0.001f, Nearest = 0.3f;
    const Handle<Camera> eyes = Session::Current().PlayerCamera();
    const Engine::Transform* target = Transform().Parent();
    if (!eyes || !target)
        return;
    const Vector3 eye = eyes->Transform().Position();
    // Anything closer counts as 0.3 m, which keeps the canvas from shrinking to nothing.
    const float away = std::max(glm::distance(eye, target->Position()), Nearest);
    const Vector3 place = target->Position() + Vector3(0, _above * away, 0);
    Transform().SetPosition(place);
    if (place != eye)
        Transform().SetRotation(LookAlong(place - eye));
    const float enlarged = glm::length(Vector3(target->WorldMatrix()[0]));
    // Two metres away, on a parent enlarged 4 times, this is 0.001 * 2 / 4 = 0.0005.
    Transform().SetLocalScale(Vector3(UnitAtOneMetre * away / std::max(enlarged, 1e-6f)));
}

} // namespace Brantor::Tools
