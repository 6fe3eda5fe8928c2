/*
 * Lets a hand carry a window without making the window its child. A grab puts an invisible carrier
 * under the hand, at the window's present pose, and each late update copies the carrier's pose to
 * the window until the grab is released.
 */
#include "interaction/panels/VrUiDrag.h"

#include "engine/Scene.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/TrackedHand.h"

#include <limits>

using namespace Engine;

namespace {

/// The hand that points along this ray.
Handle<TrackedHand> HandOf(const Ray& ray) {
    // The event brings a ray but not its hand, so the hand is known by where its ray begins.
    constexpr float SamePlace = 0.01f;
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    if (!user)
        return nullptr;
    for (const HandSide side : HandSides) {
        const Handle<TrackedHand> hand = user->HandAt(side);
        if (hand && glm::distance(hand->Ray().origin, ray.origin) < SamePlace)
            return hand;
    }
    return nullptr;
}

} // namespace

void VrUiDrag::OnCreated() {
    if (!_objectToMove)
        _objectToMove = Transform();
}

void VrUiDrag::OnPointerDown(const PointerEvent& event) {
    const Ray* ray = std::get_if<Ray>(&event.aim);
    const Handle<TrackedHand> hand = ray ? HandOf(*ray) : nullptr;
    // A press does not take the window again from a grab that is under way.
    if (hand && !_isGrabed)
        OnGrab(hand->Transform());
}

void VrUiDrag::OnGrab(Engine::Transform& controller) {
    if (!IsActive() || !_objectToMove)
        return;
    // Clears the carrier of an earlier grab, which would otherwise stay under the other hand.
    OnGrabRelease();
    _isGrabed = true;
    SceneObject& carrier = Scene().Create("Carrier", &controller);
    carrier.Transform().SetPosition(_objectToMove->Position());
    carrier.Transform().SetRotation(_objectToMove->Rotation());
    _dummyObj = carrier;
    if (_setOnTop)
        _objectToMove->SetSiblingIndex(std::numeric_limits<int>::max());
}

void VrUiDrag::OnLateUpdate(float) {
    if (_isGrabed)
        WhileGrabbed();
}

void VrUiDrag::WhileGrabbed() {
    // The carrier is a child of the hand and is destroyed with it.
    if (!_dummyObj || !_objectToMove) // the hand has gone, too
        return OnGrabRelease();
    _objectToMove->SetPosition(_dummyObj->Transform().Position());
    _objectToMove->SetRotation(_dummyObj->Transform().Rotation());
}

void VrUiDrag::OnGrabRelease() {
    _isGrabed = false;
    if (_dummyObj)
        _dummyObj->Destroy();
    _dummyObj = nullptr;
}
