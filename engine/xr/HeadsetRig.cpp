/*
 * Places the space in which the headset reports into the world: `_floor` leads from a report to
 * the rig's object, and the object's own pose leads on from there. StandAhead and StandBefore
 * decide whether the user has to be moved; StandAt then changes `_floor` alone, so the object
 * stays put, and calls Follow to set the camera and the hands anew. The enabled rig is shared
 * through the runtime's single Present, where a later one replaces an earlier one.
 */
#include "engine/xr/HeadsetRig.h"

#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/drawing/Camera.h"
#include "engine/xr/Headset.h"
#include "engine/xr/TrackedHand.h"

#include <algorithm>
#include <cmath>

#include <glm/gtc/matrix_transform.hpp>

namespace Engine {

namespace {

struct Present : Tracked {
    Handle<HeadsetRig> rig;
};

const Vector3 Ahead(0, 0, 1);

Pose PoseOf(const Transform& object) { return {object.Position(), object.Rotation()}; }

/// What leads from there to here.
Pose Back(const Pose& pose) {
    const Quaternion turn = glm::inverse(pose.rotation);
    return {turn * -pose.position, turn};
}

Vector3 AlongFloor(const Vector3& way) { return {way.x, 0, way.z}; }

// The cone reaches 50 degrees to each side. A way of length zero isn't ahead, as 0 > 0 fails.
bool IsAhead(const Vector3& way, const Quaternion& looks) {
    const float sight = std::cos(glm::radians(50.0f));
    return glm::dot(way, looks * Ahead) > sight * glm::length(way);
}

/// And not around the eyes.
bool IsInSight(const Vector3& place, const Pose& eyes) {
    constexpr float Within = 0.3f; // metres
    const Vector3 way = AlongFloor(place - eyes.position);
    return glm::length(way) > Within && IsAhead(way, eyes.rotation);
}

Matrix4 ToMatrix(const Pose& pose) {
    return glm::translate(Matrix4(1), pose.position) * glm::mat4_cast(pose.rotation);
}

} // namespace

Handle<HeadsetRig> HeadsetRig::Current() { return Runtime::Current().Single<Present>()->rig; }

void HeadsetRig::OnCreated() {
    Runtime::Current().Headset().OnWorn.Add(*this, [this](bool isWorn) {
        if (isWorn)
            StandAhead();
    });
}

void HeadsetRig::OnEnabled() { Runtime::Current().Single<Present>()->rig = *this; }

void HeadsetRig::OnDisabled() {
    Handle<HeadsetRig>& present = Runtime::Current().Single<Present>()->rig;
    // Another rig may have been enabled since; its entry has to stay.
    if (present == this)
        present = nullptr;
}

Handle<Camera> HeadsetRig::Eyes() const { return Object().FindInChildren<Camera>(); }

Handle<TrackedHand> HeadsetRig::HandAt(HandSide side) const {
    for (const Handle<TrackedHand>& hand : Object().FindAllInChildren<TrackedHand>()) {
        if (hand->Side() == side && hand->IsTracked())
            return hand;
    }
    return nullptr;
}

Pose HeadsetRig::InWorld(const Pose& reported) const { return PoseOf(Transform()) * (_floor * reported); }

Pose HeadsetRig::FromWorld(const Pose& inWorld) const {
    return Back(_floor) * (Back(PoseOf(Transform())) * inWorld);
}

Pose HeadsetRig::Head() const { return InWorld(Runtime::Current().Headset().Now().head); }

Quaternion HeadsetRig::Looks() const {
    // The head's right-hand axis stays level when it nods, even straight down, where the forward
    // axis has no direction along the floor. Crossed with up it gives the level way: (1, 0, 0) x
    // (0, 1, 0) = (0, 0, 1).
    return LookAlong(glm::cross(Head().rotation * Vector3(1, 0, 0), Vector3(0, 1, 0)));
}

bool HeadsetRig::HasTurnedFrom(const Quaternion& ahead) const { return !IsAhead(Looks() * Ahead, ahead); }

bool HeadsetRig::HasWalkedFrom(const Vector3& place) const {
    constexpr float Step = 0.5f; // metres
    return glm::length(AlongFloor(Head().position - place)) > Step;
}

void HeadsetRig::StandAhead() {
    const Pose middle = PoseOf(Transform());
    if (HasWalkedFrom(middle.position) || HasTurnedFrom(middle.rotation))
        StandAt(middle.position);
}

bool HeadsetRig::StandBefore(const Vector3& place, const Quaternion& looks) {
    constexpr float ArmsLength = 1; // metres
    const Pose middle = PoseOf(Transform());
    if (IsInSight(place, {Head().position, looks}))
        return false;
    const float away = std::max(glm::length(AlongFloor(place - middle.position)), ArmsLength);
    // With the object at the origin and looking along z, a place at (3, 1, 0) is out of its sight.
    // Then away is 3, and the user is put at (3, 1, -3) with the place 3 metres ahead. StandAt
    // ignores the height.
    StandAt(IsInSight(place, middle) ? middle.position : place - away * (middle.rotation * Ahead));
    return true;
}

/// On his feet, and looking ahead.
void HeadsetRig::StandAt(const Vector3& place) {
    const Pose middle = PoseOf(Transform()), head = Head();
    const Quaternion turn = middle.rotation * glm::inverse(Looks());
    const Vector3 eyes(place.x, head.position.y, place.z);
    const Pose moved{eyes - turn * head.position, turn};
    // `moved` turns the world until Looks() agrees with the object's rotation, and brings the head
    // to `eyes` at its old height. Back(middle) takes the object's pose out again, since `_floor`
    // is counted from the object.
    _floor = Back(middle) * (moved * (middle * _floor));
    Follow();
}

void HeadsetRig::Follow() {
    if (const Handle<Camera> camera = Eyes()) {
        const Pose head = Head();
        camera->Transform().SetPosition(head.position);
        camera->Transform().SetRotation(head.rotation);
        SetEyes(*camera);
    }
    for (const Handle<TrackedHand>& hand : Object().FindAllInChildren<TrackedHand>())
        hand->Follow(*this);
}

void HeadsetRig::SetEyes(Camera& camera) const {
    const Headset& headset = Runtime::Current().Headset();
    const HeadsetReport& report = headset.Now();
    std::vector<CameraView> views;
    for (const EyeReport& eye : report.eyes) {
        // Eye and head are both reported in the headset's space, so this leads from the camera,
        // which stands at the head, to the eye.
        const Matrix4 fromHead = glm::inverse(ToMatrix(eye.pose)) * ToMatrix(report.head);
        const float width = 1 / float(report.eyes.size());
        // views.size() is still the index of the eye being added: of two eyes, one begins at 0 and
        // the other at 0.5, each 0.5 wide.
        views.push_back(
            {eye.projection * fromHead, headset.Picture(), {float(views.size()) * width, 0, width, 1}});
    }
    camera.SetEyes(std::move(views));
}

} // namespace Engine
