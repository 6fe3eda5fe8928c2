/*
 * Moves a part between its home in the model and a hand by changing its parent, and tells the room
 * where it is. Take hangs it on the hand and, if it has an id, starts a routine that shares its
 * pose until its parent changes. LetGo hangs it back below the old parent, after which Settle can
 * judge by its local position whether it glides home or stays. Initialize has to come first, while
 * the part still hangs below that parent.
 */
#include "interaction/hands/PulledPart.h"

#include "core/util/Gliding.h"
#include "core/util/LerpFunctions.h"
#include "engine/Scene.h"
#include "interaction/hands/WholeBody.h"
#include "multiuser/bus/RoomActions.h"

using namespace Engine;

namespace {

enum class Held { No, Yes };

// Sends the pose twice: as WholeBody places it, and relative to the home. The conjugate serves as
// the inverse, which holds for rotations of length 1.
void SharePose(const std::string& id, const Transform& home, const Pose& here, Held held) {
    const Pose place = WholeBody::There(id, here);
    ShareAction(RoomActions::DragPart, id, place.position, place.rotation, held == Held::Yes,
                home.PointToLocal(here.position), glm::conjugate(home.Rotation()) * here.rotation);
}

// The id is taken by value because the routine outlives the call that starts it.
Routine ShareWhileHeld(std::string id, Handle<Transform> part, Handle<Transform> home,
                       Handle<Transform> hand) {
    constexpr float Pause = 0.05f;
    for (;;) {
        co_await Seconds(Pause);
        // Checked after each wait, since the part may have been let go, taken by another hand or
        // removed meanwhile.
        if (!part || !home || !hand || part->Parent() != hand.Get())
            co_return;
        SharePose(id, *home, {part->Position(), part->Rotation()}, Held::Yes);
    }
}

} // namespace

void PulledPart::Initialize(Transform& part, const Vector3& position, const Quaternion& rotation) {
    _part = part;
    _parent = part.Parent();
    _homePosition = position;
    _homeRotation = rotation;
}

void PulledPart::Share(const std::string& id, Handle<Brantor::Anatomy::PartState> state) {
    _id = id;
    _state = state;
}

void PulledPart::Take(Transform& hand) {
    _hand = hand;
    _part->SetParent(&hand, KeepPlace::World);
    if (_state)
        _state->SetAtHome(false);
    if (!_id.empty())
        _part->Scene().Routines().Start(ShareWhileHeld(_id, _part, _parent, _hand));
}

void PulledPart::LetGo() {
    _hand = nullptr;
    // Has to precede the change of parent, so that the part's local pose is worked out from where
    // the model ends up.
    Gliding::End(*_parent); // where the others have it now
    _part->SetParent(_parent.Get(), KeepPlace::World);
    if (!_id.empty())
        SharePose(_id, *_parent, {_part->Position(), _part->Rotation()}, Held::No);
}

// The spread is asked for at each call, so the place follows a model that is being spread.
Vector3 PulledPart::Home() const { return _homePosition + (_state ? _state->Spread() : Vector3(0)); }

bool PulledPart::Settle(float enlarged) {
    constexpr float Near = 0.05f; // of its scale
    // For a scale of (1, 1, 1) the limit is 0.05 * 1.73, about 0.087. A part 0.06 away goes home
    // at normal size, but at twice the size counts as 0.12 away and stays.
    const bool isNear =
        enlarged * glm::distance(Home(), _part->LocalPosition()) < Near * glm::length(_part->LocalScale());
    if (isNear) {
        GoHome();
    } else if (_state) {
        _state->SetPartTransform(*_part);
        _state->SetAtHome(false); // also when somebody else has pulled it
    }
    return isNear;
}

void PulledPart::GoHome() {
    constexpr float Duration = 0.5f;
    // The glide runs in the parent's frame, so the part must hang there again before it starts.
    if (IsHeld())
        LetGo();
    Scheduler& routines = _part->Scene().Routines(); // also while it is hidden
    routines.Start(LerpFunctions::LerpLocalPosition(_part, Home(), Duration));
    routines.Start(LerpFunctions::LerpLocalRotation(_part, _homeRotation, Duration));
    if (!_state)
        return;
    // The state counts as at home at once, not only when the glide arrives.
    _state->ResetPartTransform();
    _state->SetAtHome(true);
}

void PulledPart::SendHome() {
    // Goes first because, for a held part, it shares the release; the pose at home must be the
    // last that the others get.
    GoHome();
    Gliding::End(*_parent); // where the others have it now
    if (!_id.empty())
        SharePose(_id, *_parent, {_parent->PointToWorld(Home()), _parent->Rotation() * _homeRotation},
                  Held::No);
}
