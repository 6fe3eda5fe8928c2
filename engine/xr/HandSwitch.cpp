/*
 * Keeps one object for each pair of side and kind, and activates those that fit what the user's
 * hands are now. The headset's event drives it through Take; objects come from the children at the
 * start or from Install at any time.
 */
#include "engine/xr/HandSwitch.h"

#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/xr/Headset.h"
#include "engine/xr/TrackedHand.h"

namespace Engine {

namespace {

/// Before any was seen, controllers are expected.
bool IsShown(HandKind kind, HandKind used) {
    return (kind == HandKind::Fingers) == (used == HandKind::Fingers);
}

} // namespace

void HandSwitch::OnCreated() {
    Headset& headset = Runtime::Current().Headset();
    headset.OnHandsChanged.Add(*this, [this](HandKind kind) { Take(kind); });
    // The event tells only of changes, so the present kind is asked for once.
    _kind = headset.HandsKind();
}

void HandSwitch::OnStarted() {
    // A place that Install has already filled stays as it is, since try_emplace doesn't overwrite.
    for (const Handle<TrackedHand>& hand : Object().FindAllInChildren<TrackedHand>())
        _objects.try_emplace({hand->Side(), hand->Kind()}, hand->Object());
}

void HandSwitch::Install(HandSide side, HandKind kind, SceneObject& object) {
    Handle<SceneObject>& place = _objects[{side, kind}];
    // Installing the same object again must not switch it off first.
    if (place && place != &object)
        place->SetActive(false);
    place = object;
    object.SetActive(IsShown(kind, _kind));
}

Handle<SceneObject> HandSwitch::Installed(HandSide side, HandKind kind) const {
    const auto found = _objects.find({side, kind});
    return found == _objects.end() ? nullptr : found->second;
}

void HandSwitch::Take(HandKind kind) {
    const HandKind before = std::exchange(_kind, kind);
    for (const auto& [place, object] : _objects) {
        if (object)
            object->SetActive(IsShown(place.second, kind));
    }
    // Events come after the objects are switched, the ended one before the begun one. At the first
    // change from none, nothing has ended.
    if (before != HandKind::None)
        (before == HandKind::Fingers ? OnFingersEnded : OnControllersEnded)();
    (kind == HandKind::Fingers ? OnFingersBegan : OnControllersBegan)();
}

} // namespace Engine
