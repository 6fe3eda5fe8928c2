/*
 * Makes three child objects, a shape, a ray and a dot, and each frame shows, hides and places them
 * by what the hand beside it reports. The shape and its joints go to world poses that the rig
 * works out from the report. Ray and dot are only moved and stretched along the z axis of this
 * component's own object. Without a rig nothing is moved.
 */
#include "engine/xr/HandLook.h"

#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"
#include "engine/drawing/Material.h"
#include "engine/xr/HandMeshes.h"
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/TrackedHand.h"

#include <algorithm>

namespace Engine {

void HandLook::OnCreated() {
    _hand = Object().Get<TrackedHand>();
    Require(bool(_hand), "A hand's look stands beside the hand");
    const bool isBare = _hand->Kind() == HandKind::Fingers;
    _shape = AddMesh("Shape", isBare ? HandMesh() : ControllerMesh(), _handColor, 1);
    _ray = AddMesh("Ray", RayMesh(), _rayColor, 0);
    _dot = AddMesh("Dot", DotMesh(), _rayColor, 0);
    // Bones, mesh and report share the order of `HandJoint`, so index i means the same joint in
    // all three. A controller gets no joints.
    for (std::size_t i = 0; isBare && i < HandJointCount; ++i) {
        SceneObject& joint = Scene().Create("Joint");
        joint.Transform().SetParent(&_shape->Transform());
        _joints.push_back(joint.Transform());
    }
    if (isBare)
        _shape->SetBones(_joints, std::size_t(HandJoint::Palm));
}

MeshRenderer& HandLook::AddMesh(const char* name, MeshRef mesh, const Color& color, float shaded) {
    SceneObject& object = Scene().Create(name);
    object.Transform().SetParent(&Transform());
    object.SetLayer(Object().Layer());
    Material material("hand");
    material.Set("color", color);
    material.Set("shaded", shaded);
    MeshRenderer& renderer = object.Add<MeshRenderer>();
    renderer.SetMesh(std::move(mesh));
    renderer.SetMaterial(std::make_shared<const Material>(std::move(material)));
    // Hidden until OnLateUpdate finds the hand tracked and in sight.
    object.SetActive(false);
    return renderer;
}

void HandLook::SetRayColor(const Color& color) {
    _rayColor = color;
    for (const Handle<MeshRenderer>& part : {_ray, _dot})
        part->SetColor("color", color);
}

void HandLook::OnLateUpdate(float) {
    const bool isSeen = _hand->IsTracked() && Runtime::Current().Headset().Now().hasHandsInSight;
    // A tool replaces only the controller; bare fingers stay visible around it.
    _shape->Object().SetActive(isSeen && !(HoldsTool && _hand->Kind() == HandKind::Controller));
    _ray->Object().SetActive(isSeen && !HoldsTool);
    _dot->Object().SetActive(isSeen && !HoldsTool && _hand->HitDistance());
    const Handle<HeadsetRig> rig = HeadsetRig::Current();
    if (!isSeen || !rig)
        return;
    const Pose grip = rig->InWorld(_hand->Report().grip);
    _shape->Transform().SetPosition(grip.position);
    _shape->Transform().SetRotation(grip.rotation);
    // The joints are children of the shape, so it has to be placed before them. Moved afterwards,
    // it would carry them away from the world poses they were given.
    FollowFingers();
    EndRay();
}

void HandLook::FollowFingers() {
    const HandReport& report = _hand->Report();
    const Handle<HeadsetRig> rig = HeadsetRig::Current();
    for (std::size_t i = 0; i < _joints.size(); ++i) {
        const Pose joint = rig->InWorld(report.joints[i]);
        _joints[i]->SetPosition(joint.position);
        _joints[i]->SetRotation(joint.rotation);
    }
}

/// In the air it is short, so that it doesn't lie across everything behind.
void HandLook::EndRay() {
    constexpr float Begin = 0.005f, InTheAir = 0.6f, Thickness = 0.003f, DotOfDistance = 0.007f;
    const std::optional<float> distance = _hand->HitDistance();
    // A hit nearer than Begin would give the ray a negative length. At 0.003 the end becomes 0.005
    // and the length 0.
    const float end = std::max(distance.value_or(InTheAir), Begin);
    _ray->Transform().SetLocalPosition({0, 0, Begin});
    _ray->Transform().SetLocalScale({Thickness, Thickness, end - Begin});
    _dot->Transform().SetLocalPosition({0, 0, end});
    // The dot's mesh has radius 1, so the scale is its radius. It grows with distance to stay
    // visible: 0.014 at 2 m, but no less than 0.0035 up close and no more than 0.021 from 3 m on.
    _dot->Transform().SetLocalScale(Vector3(DotOfDistance * std::clamp(end, 0.5f, 3.0f)));
}

} // namespace Engine
