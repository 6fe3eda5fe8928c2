/*
 * Moves the probe and keeps its pose the same for everybody in the room. OnUpdate compares the
 * transform with the pose remembered from the last frame: a difference is taken as the user's
 * movement and sent now and then, with a last message when it rests. Poses from the room arrive in
 * FollowRoom and glide in through Put, which also renews the remembered pose, so they aren't sent
 * back. While the probe is in the user's hand such poses are dropped, and the hand's own pose is
 * shared after it lets go.
 */
#include "ultrasound/UltraProbeController.h"

#include "anatomy/AnatomyDataManager.h"
#include "core/util/Gliding.h"
#include "engine/Runtime.h"
#include "engine/xr/Pose.h"
#include "multiuser/bus/RoomActions.h"
#include "ultrasound/ProbeGrip.h"
#include "ultrasound/ProbeHand.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Brantor::Ultrasound {

namespace {

constexpr float SecondsOfGlide = 0.3f; // of what comes from the room

// The manager and its model holder must exist before a pose is shared or a glide starts.
const Engine::Transform& Body() { return *Anatomy::AnatomyDataManager::Instance()->_ModelHolder(); }

// Holds the pose twice, in the world and relative to the body. FollowRoom prefers the latter,
// which fits wherever the receiver's body stands.
NetValues PoseOf(const Vector3& position, const Quaternion& rotation) {
    return RoomActions::ProbePose.Named(position, rotation, Body().PointToLocal(position),
                                        glm::normalize(glm::inverse(Body().Rotation()) * rotation));
}

bool IsSameTurn(const Quaternion& a, const Quaternion& b) {
    constexpr float Seen = 1e-5f;
    // For small turns the length is about half the angle, so anything below some 0.00002 radians
    // counts as no turn.
    return std::min(glm::length(a - b), glm::length(a + b)) < Seen; // both stand for the same
}

} // namespace

UltrasoundVisualization& UltraProbeController::Visualization() const {
    return *USCamera->Object().Get<UltrasoundVisualization>();
}

void UltraProbeController::ShowType(std::optional<USProbesIDs> type) {
    const struct {
        USProbesIDs type;
        const Part& object;
    } objects[] = {{USProbesIDs::Curved, CurvedRectangle},      {USProbesIDs::Curved, CurvedBody},
                   {USProbesIDs::Linear, LinearDepthRectangle}, {USProbesIDs::Linear, LinearRectangle},
                   {USProbesIDs::Linear, LinearBody},           {USProbesIDs::Cardiac, CardiacRectangle},
                   {USProbesIDs::Cardiac, CardiacBody}};
    // An empty `type` equals none of the owners, so everything is switched off.
    for (const auto& [owner, object] : objects)
        object->SetActive(owner == type);
}

void UltraProbeController::OnStarted() {
    // Remembered before the first update, which would otherwise take the starting pose for a
    // movement.
    oldPos = Transform().Position();
    _oldRotation = Transform().Rotation();
    FollowRoom();
}

void UltraProbeController::FollowRoom() {
    using std::optional;
    FollowAction(*this, RoomActions::ProbePose,
                 [this](const Vector3& position, const Quaternion& rotation, const optional<Vector3>& local,
                        const optional<Quaternion>& localRotation) {
                     // Counted before the hand is asked, so it also rises for poses that are then
                     // dropped.
                     ++_guidances;
                     if (IsInHand()) {
                         _isOverruled = true;
                     } else if (local && localRotation) {
                         ProbeMoveListener(Body().PointToWorld(*local),
                                           glm::normalize(Body().Rotation() * *localRotation),
                                           SecondsOfGlide);
                     } else {
                         ProbeMoveListener(position, rotation, SecondsOfGlide);
                     }
                 });
    // Whoever was just moving it has it elsewhere than all others.
    NetworkManager::Instance()->OnActingEnded.Add(*this, [this](const Player& player) {
        // Only one participant answers, and only to that player, who dropped the room's poses
        // while moving the probe.
        if (NetworkManager::State().isTrueMaster)
            SendAction(RoomActions::ProbePose.Key(), Pose(), &player);
    });
}

/// The user's own hand goes first, and tells where it has left the probe.
bool UltraProbeController::IsInHand() const {
    const Handle<ProbeHand> pointer = Object().Get<ProbeHand>();
    const Handle<ProbeGrip> hand = Object().Get<ProbeGrip>();
    // Either component may be absent. Once the user may no longer move the probe, the room's poses
    // get through even if it is still held.
    return CanMove() && ((pointer && pointer->IsInUse()) || (hand && hand->IsHeld()));
}

// Whoever holds the probe is told first, then the old glide ends, so that no two of them write the
// pose. The new one sets out from wherever the probe is now.
void UltraProbeController::ProbeMoveListener(Vector3 position, Quaternion rotation, float duration) {
    OnTakenAway();
    _glide.Stop();
    _glide = Start(Glide(position, rotation, duration));
}

Routine UltraProbeController::Glide(Vector3 position, Quaternion rotation, float duration) {
    // Both ends are kept relative to the body, so a body that moves meanwhile takes the whole path
    // along.
    const auto onBody = [](const Vector3& place, const Quaternion& turn) {
        return Engine::Pose{Body().PointToLocal(place), glm::inverse(Body().Rotation()) * turn};
    };
    const Engine::Pose from = onBody(Transform().Position(), Transform().Rotation()),
                       to = onBody(position, rotation);
    const auto put = [this, from, to](float share) {
        Put(Body().PointToWorld(glm::mix(from.position, to.position, share)),
            glm::normalize(Body().Rotation() * glm::slerp(from.rotation, to.rotation, share)));
    };
    const Gliding gliding(Transform(), [put] { put(1); });
    // Shares stay below 1 in here: over 0.3 seconds with frames of 0.125 they are 0, 0.42 and
    // 0.83, and the line after the loop sets the exact end. A duration of 0 goes there directly.
    for (float time = 0; time < duration; time += Runtime::Current().FrameSeconds()) {
        put(time / duration);
        co_await NextFrame();
        if (gliding.HasArrived())
            co_return;
    }
    put(1);
}

void UltraProbeController::PlaceAt(const Vector3& position, const Quaternion& rotation) {
    OnTakenAway();
    _glide.Stop();
    Put(position, rotation);
    // Put hides the change from HasMoved, so the pose has to be sent from here.
    SharePose();
    _isUnsent = false;
}

void UltraProbeController::GuideTo(const Vector3& position, const Quaternion& rotation) {
    ProbeMoveListener(position, rotation, SecondsOfGlide);
    // Sends the destination, not the present pose, so that the others glide to the same end.
    ShareValues(RoomActions::ProbePose.Key(), PoseOf(position, rotation));
    _isUnsent = false;
}

/// Not as a movement of the user's hand, which the room would get back.
void UltraProbeController::Put(const Vector3& position, const Quaternion& rotation) {
    Transform().SetPosition(position);
    Transform().SetRotation(rotation);
    // Read back instead of copied from the arguments, so that a difference from storing them can't
    // look like a movement.
    oldPos = Transform().Position();
    _oldRotation = Transform().Rotation();
}

bool UltraProbeController::HasMoved() const {
    return !AlmostEqual(Transform().Position(), oldPos) || !IsSameTurn(Transform().Rotation(), _oldRotation);
}

void UltraProbeController::OnUpdate(float) {
    constexpr int FramesBetween = 2;
    ChangeGrain();
    // Movement while settling, while locked or with a still grain is not sent from here.
    if (HasMoved() && !IsSettling && CanMove() && Visualization().DynamicNoise) {
        _glide.Stop();
        _isUnsent = true;
        // Two moving frames are counted and the third sends. If sharing fails, the counter stays
        // full and the next moving frame tries again.
        if (NetCounter < FramesBetween)
            ++NetCounter;
        else if (SharePose())
            NetCounter = 0, _isUnsent = false;
    } else if (_isUnsent && !HasMoved()) { // it has come to rest
        // The last movement may have fallen into the frames between, so the resting pose is sent
        // as well.
        SharePose();
        _isUnsent = false;
    }
    if (_isOverruled && !IsInHand()) {
        // Replaces the poses that the others sent meanwhile and that were dropped here.
        SharePose();
        _isOverruled = false;
    }
    // Has to come after all checks of HasMoved, which would find no difference any more.
    oldPos = Transform().Position();
    _oldRotation = Transform().Rotation();
}

/// As its place and direction say, so that everybody in a room sees the same.
void UltraProbeController::ChangeGrain() {
    constexpr double Most = 50;
    UltrasoundVisualization& picture = Visualization();
    const Vector3 place = Transform().Position(), right = Transform().Rotation() * Vector3(1, 0, 0),
                  outward = Transform().Rotation() * Vector3(0, 0, 1);
    // What travels arrives rounded.
    const glm::dvec3 steps =
        glm::round(1e4f * place) + glm::round(1e3f * right) * 7.0f + glm::round(1e3f * outward) * 11.0f;
    // Scatters neighbouring poses over 0 to 50: one step further along x adds 0.819 before the
    // whole part is dropped, which shifts the offset by about 41, wrapping at 50.
    const auto offset =
        float(Most * glm::fract(glm::dot(steps, glm::dvec3(0.8191725134, 0.6710436067, 0.5497004779))));
    // While the grain is still, `_grain` keeps its old value, so the first update after that
    // brings the picture up to date.
    if (!picture.DynamicNoise || _grain == offset)
        return;
    _grain = offset;
    picture.SetNoiseOffset(offset);
}

NetValues UltraProbeController::Pose() const {
    return PoseOf(Transform().Position(), Transform().Rotation());
}

bool UltraProbeController::SharePose() { return ShareValues(RoomActions::ProbePose.Key(), Pose()); }

} // namespace Brantor::Ultrasound
