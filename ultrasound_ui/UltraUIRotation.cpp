/*
 * Looks at each update which box the eyes are in and turns the object a step towards that box's
 * yaw.
 */
#include "ultrasound_ui/UltraUIRotation.h"

#include "core/Session.h"
#include "engine/SceneObject.h"
#include "engine/drawing/Camera.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Brantor::Ultrasound {

void UltraUIRotation::OnUpdate(float seconds) {
    constexpr float Speed = 10, There = 0.999999f;
    const Handle<Camera> eyes = Session::Current().PlayerCamera();
    if (!eyes || _sides.empty())
        return;
    const Vector3 place = eyes->Transform().Position();
    // With middle 0 and size 2 a box reaches from -1 to 1 on each axis, edges included; where
    // boxes overlap, the first one counts.
    const auto found = std::ranges::find_if(_sides, [&place](const Side& side) {
        return glm::all(glm::lessThanEqual(glm::abs(place - side.middle) * 2.0f, side.size));
    });
    if (found != _sides.end())
        _side = std::size_t(found - _sides.begin());
    const Quaternion wanted = FromEuler({0, _sides[_side].yaw, 0}), now = Transform().LocalRotation();
    if (now == wanted)
        return;
    // A quaternion and its negative are the same turn, hence the absolute value; near the end it
    // snaps, as steps by a share of the rest would only come closer.
    const bool isThere = std::abs(glm::dot(now, wanted)) > There;
    Transform().SetLocalRotation(isThere ? wanted : glm::slerp(now, wanted, std::min(seconds * Speed, 1.0f)));
}

} // namespace Brantor::Ultrasound
