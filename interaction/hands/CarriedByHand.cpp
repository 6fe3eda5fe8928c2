/*
 * Keeps an object at a fixed offset from the hand that grabbed it, and reports its moves at
 * intervals. Grabbing stores the offset in the hand's own frame, and each update applies it to the
 * hand's new pose. Poses from elsewhere are glided to, but only while no hand holds the object.
 */
#include "interaction/hands/CarriedByHand.h"

#include "core/util/LerpFunctions.h"

#include <utility>

using namespace Engine;

namespace {

constexpr float SecondsOfGlide = 0.3f;

} // namespace

void CarriedByHand::OnGrab(Engine::Transform& controller) {
    if (_hand || !IsActive())
        return;
    _hand = controller;
    const Quaternion toHand = glm::inverse(controller.Rotation());
    // With the hand unrotated at (1, 1, 0) and the object at (1, 1, 0.5), this is (0, 0, 0.5).
    // After the hand has turned by 90 degrees about y, the object stands at (1.5, 1, 0).
    _position = toHand * (Transform().Position() - controller.Position());
    _rotation = toHand * Transform().Rotation();
    _sinceMoved = 0;
}

void CarriedByHand::OnGrabRelease() {
    // The hand is cleared before the event, so listeners already find the object free. A second
    // release does nothing.
    if (std::exchange(_hand, nullptr))
        OnMoved();
}

void CarriedByHand::OnUpdate(float seconds) {
    if (!_hand)
        return;
    if (!_hand->IsActive()) // it isn't seen any more
        return OnGrabRelease();
    Transform().SetPosition(_hand->Position() + _hand->Rotation() * _position);
    Transform().SetRotation(glm::normalize(_hand->Rotation() * _rotation));
    _sinceMoved += seconds;
    // With a pause of 0.2 s and frames of 0.05 s, about every fourth frame tells the listeners.
    if (_sinceMoved < _pause)
        return;
    _sinceMoved = 0;
    OnMoved();
}

void CarriedByHand::GlideTo(const Vector3& position, const Quaternion& rotation) {
    // Empty for a rotation that can't be normalized; then the position is ignored, too, rather
    // than half a pose taken over.
    const std::optional<Quaternion> turn = Normalized(rotation);
    if (!MayGlide() || !IsFinite(position) || !turn)
        return;
    Start(LerpFunctions::LerpWorldPosition(Transform(), position, SecondsOfGlide));
    Start(LerpFunctions::LerpWorldRotation(Transform(), *turn, SecondsOfGlide));
}

void CarriedByHand::GlideWithin(const Vector3& position, const Quaternion& rotation) {
    const std::optional<Quaternion> turn = Normalized(rotation);
    if (!MayGlide() || !IsFinite(position) || !turn)
        return;
    Start(LerpFunctions::LerpLocalPosition(Transform(), position, SecondsOfGlide));
    Start(LerpFunctions::LerpLocalRotation(Transform(), *turn, SecondsOfGlide));
}
