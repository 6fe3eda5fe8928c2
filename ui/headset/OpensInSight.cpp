/*
 * Puts a window ahead of the user when it opens, then moves it aside if it would meet others as
 * seen from the eyes. Only the direction along the floor counts, and the window's height is kept.
 */
#include "ui/headset/OpensInSight.h"

#include "core/Session.h"
#include "engine/drawing/Camera.h"

using namespace Engine;

void OpensInSight::OnCreated() {
    if (_window)
        _window->OnOpened.Add(*this, [this] { Come(); });
}

void OpensInSight::Come() {
    const Handle<Camera> camera = Brantor::Session::Current().PlayerCamera();
    Vector3 ahead = camera ? camera->Transform().Rotation() * Vector3(0, 0, 1) : Vector3(0);
    ahead.y = 0;
    // Without a camera, or with a look straight up or down, there is no direction along the floor,
    // and the window stays where it is.
    if (AlmostEqual(ahead, Vector3(0)))
        return;
    const Vector3 eyes = camera->Transform().Position();
    const auto stand = [&](const Quaternion& direction) {
        // With the eyes at x 2 and z 3, looking along x from a distance of 1, the window comes to
        // x 3 and z 3.
        const Vector3 place = eyes + direction * Vector3(0, 0, _distance);
        Transform().SetPosition({place.x, Transform().Position().y, place.z});
        Transform().SetRotation(direction);
    };
    stand(LookAlong(ahead));
    // Measured from where the window stands now, so it must have been placed ahead first.
    const Bearing here = Bearing::Of(*AsRect(&Transform()), eyes);
    if (const std::vector<Bearing> others = Others(eyes); here.MeetsAny(others))
        stand(FromEuler({0, here.Beside(others).middle, 0}));
}

std::vector<Bearing> OpensInSight::Others(const Vector3& eyes) const {
    std::vector<Bearing> others = _beside ? Bearing::OfAllIn(*_beside, eyes) : std::vector<Bearing>();
    for (const Handle<SceneObject>& place : _besideControls) {
        const std::vector<Bearing> controls = Bearing::OfControlsIn(*place, eyes);
        others.insert(others.end(), controls.begin(), controls.end());
    }
    return others;
}
