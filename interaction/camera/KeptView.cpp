/*
 * Carries flights, turns, centring and zooming over to a stored model pose and camera, by
 * arithmetic on the stored values. LookAt and Centre run the looks through a LookOrder and store
 * them again; they also reset way and choice, so the next Zoom counts anew.
 */
#include "interaction/camera/KeptView.h"

#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelView.h"
#include "interaction/camera/ZoomController.h"

#include <algorithm>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

std::optional<ShownThing> KeptView::Thing() const {
    return lookedAt ? LookOrder(lookedAt->looks).Thing() : std::nullopt;
}

// Solves place = position + rotation * (scale * middle) for the position, so rotation and scale
// must have their new values before.
void KeptView::Bring(const Vector3& middle, const Vector3& place) {
    model._Position = place - model._Rotation * (model._Scale * middle);
}

Vector3 KeptView::Eye() const {
    const bool isAtStart = AlmostEqual(camera, Vector3(0));
    return isAtStart ? CameraController::s_Instance()->StartBefore(model._Position) : camera;
}

void KeptView::LookAt(Look look, const Vector3& from) {
    LookOrder looks(lookedAt ? lookedAt->looks : std::vector<Look>());
    if (!look.thing && look.parts.empty())
        looks = {};
    else
        looks.Add(std::move(look));
    lookedAt = {{}, {}, looks.Looks()};
    camera = from;
    way.reset();
    choice.reset();
}

void KeptView::TurnTo(const Quaternion& side) {
    // Taken with the old rotation, as Bring needs the place where the middle stood before the
    // turn.
    const Vector3 middle = Thing().value_or(ShownThing()).middle,
                  place = model._Position + model._Rotation * (model._Scale * middle);
    model._Rotation = side;
    Bring(middle, place);
    const Handle<CameraController> eye = CameraController::s_Instance();
    if (lookedAt && eye)
        lookedAt->Turn(side, *eye->_CameraRef);
}

void KeptView::Centre(const LookOrder::Ids& parts, const Vector3& start) {
    LookOrder looks(lookedAt ? lookedAt->looks : std::vector<Look>());
    looks.Widen(parts);
    lookedAt = {{}, {}, looks.Looks()};
    const ShownThing thing = looks.Thing().value_or(ShownThing{.place = start});
    Bring(thing.middle, thing.place);
    camera = thing.camera;
    way.reset();
    choice.reset();
}

void KeptView::Zoom(const Vector3& velocity, const std::optional<float>& wayBefore) {
    const Handle<ZoomController> zoom = ZoomController::Current();
    if (!zoom)
        return;
    // A stored 0 must become the real place first, or the steps below would start from the origin.
    camera = Eye();
    // way tells how much zooming is in camera already. With way 0.3, wayBefore 0.2 and a rest of
    // 0.4, after is 0.6 and just 0.3 is applied; hearing the same again adds nothing.
    const float before = wayBefore.value_or(0), after = before + ZoomController::RestOf(velocity);
    const std::optional<ShownThing> thing = Thing();
    // A camera nearer than the limit isn't pushed back: at 0.3 with a limit of 0.5, nearest is
    // 0.3.
    const float nearest = std::min(camera.z, thing ? thing->place.z : ZoomController::NearestToBody),
                wanted = camera.z + (after - way.value_or(before)) * zoom->TimesAsFar(),
                along = std::clamp(wanted, nearest, ZoomController::Furthest) - camera.z;
    const bool isByFingers = velocity == Vector3(0);
    const std::optional<Vector3> whole =
        isByFingers ? std::nullopt : ModelView::Instance()->PlaceBeforeWhole(*this);
    camera += thing ? thing->WayBack(camera, along, whole) : Vector3(0, 0, along);
    way = after;
}

} // namespace Brantor::Anatomy
