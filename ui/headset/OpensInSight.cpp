#include "ui/headset/OpensInSight.h"

#include "core/Session.h"
#include "engine/drawing/Camera.h"

using namespace Engine;

void OpensInSight::OnCreated() {
    _window->OnOpened.Add(*this, [this] { Come(); });
}

void OpensInSight::Come() {
    const Handle<Camera> eyes = Brantor::Session::Current().PlayerCamera();
    Vector3 ahead = eyes ? eyes->Transform().Rotation() * Vector3(0, 0, 1) : Vector3(0);
    ahead.y = 0;
    if (AlmostEqual(ahead, Vector3(0)))
        return;
    const float height = Transform().Position().y;
    const Vector3 place = eyes->Transform().Position() + _distance * glm::normalize(ahead);
    Transform().SetPosition({place.x, height, place.z});
    Transform().SetRotation(LookAlong(ahead));
}
