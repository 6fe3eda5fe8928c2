#include "tools/groups/LeansTowardsUser.h"

#include "core/Session.h"
#include "engine/drawing/Camera.h"

using namespace Engine;

void LeansTowardsUser::OnLateUpdate(float) {
    constexpr float Nearest = 0.1f; // metres; above it there is no side from which one looks
    const Handle<Camera> eyes = Brantor::Session::Current().PlayerCamera();
    if (!eyes)
        return;
    Vector3 way = Transform().Position() - eyes->Transform().Position();
    way.y = 0;
    if (glm::length(way) > Nearest)
        Transform().SetRotation(LookAlong(way) * FromEuler({45, 0, 0}));
}
