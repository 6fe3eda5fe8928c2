#include "engine/xr/HeadsetRig.h"

#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/drawing/Camera.h"
#include "engine/xr/Headset.h"
#include "engine/xr/TrackedHand.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Engine {

namespace {

struct Present : Tracked {
    Handle<HeadsetRig> rig;
};

Matrix4 ToMatrix(const Pose& pose) {
    return glm::translate(Matrix4(1), pose.position) * glm::mat4_cast(pose.rotation);
}

} // namespace

Handle<HeadsetRig> HeadsetRig::Current() { return Runtime::Current().Single<Present>()->rig; }

void HeadsetRig::OnEnabled() { Runtime::Current().Single<Present>()->rig = *this; }

void HeadsetRig::OnDisabled() {
    Handle<HeadsetRig>& present = Runtime::Current().Single<Present>()->rig;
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

Pose HeadsetRig::InWorld(const Pose& reported) const {
    return {Transform().PointToWorld(reported.position), Transform().Rotation() * reported.rotation};
}

Pose HeadsetRig::FromWorld(const Pose& inWorld) const {
    return {Transform().PointToLocal(inWorld.position),
            glm::conjugate(Transform().Rotation()) * inWorld.rotation};
}

void HeadsetRig::Follow() {
    const HeadsetReport& report = Runtime::Current().Headset().Now();
    if (const Handle<Camera> camera = Eyes()) {
        const Pose head = InWorld(report.head);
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
        const Matrix4 fromHead = glm::inverse(ToMatrix(eye.pose)) * ToMatrix(report.head);
        const float width = 1 / float(report.eyes.size());
        views.push_back(
            {eye.projection * fromHead, headset.Picture(), {float(views.size()) * width, 0, width, 1}});
    }
    camera.SetEyes(std::move(views));
}

} // namespace Engine
