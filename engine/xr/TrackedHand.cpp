/*
 * Moves its object along with one hand of the user and finds what its ray meets. The rig calls
 * Follow, which turns the reported aim into a place in the world; Ray and the search start from
 * there. ModelHit, InterfaceHit and HitDistance share one search for each frame, whose results are
 * kept in mutable members.
 */
#include "engine/xr/TrackedHand.h"

#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/input/Pointing.h"
#include "engine/ui/Canvas.h"
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"

#include <utility>

namespace Engine {

const HandReport& TrackedHand::Report() const { return Runtime::Current().Headset().Now().HandAt(_side); }
bool TrackedHand::IsTracked() const { return Report().kind == _kind; }

bool TrackedHand::IsClosed(HandSide side) {
    const Input& input = Runtime::Current().Input();
    return input.IsDown(side, HandButton::Trigger) || input.IsDown(side, HandButton::Grip);
}

void TrackedHand::Follow(const HeadsetRig& rig) {
    // A hand out of sight stays where it was last seen.
    if (!IsTracked())
        return;
    const Pose aim = rig.InWorld(Report().aim);
    Transform().SetPosition(aim.position);
    Transform().SetRotation(aim.rotation);
}

Ray TrackedHand::Ray() const { return {Transform().Position(), Transform().Rotation() * Vector3(0, 0, 1)}; }

Vector3 TrackedHand::Tip() const {
    constexpr float BeforeController = 0.02f;
    const Handle<HeadsetRig> rig = HeadsetRig::Current();
    if (_kind != HandKind::Fingers || !rig)
        return Ray().At(BeforeController);
    // Joints are reported in the headset's space, unlike the object's own transform.
    const auto at = [&](HandJoint joint) { return rig->InWorld(Report().JointAt(joint)).position; };
    return glm::mix(at(HandJoint::ThumbTip), at(HandJoint::IndexTip), 0.5f);
}

const std::optional<PickHit>& TrackedHand::ModelHit() const {
    FindHits();
    return _modelHit;
}

Handle<SceneObject> TrackedHand::InterfaceHit() const {
    FindHits();
    return _interfaceHit;
}

std::optional<float> TrackedHand::HitDistance() const {
    FindHits();
    return _hitDistance;
}

void TrackedHand::FindHits() const {
    Runtime& runtime = Runtime::Current();
    // The first question in a frame does the search, and later ones get its answer even if the
    // hand has moved since. Storing the frame before the early returns lets a search that finds
    // nothing count as well.
    if (std::exchange(_foundIn, runtime.FrameCount()) == runtime.FrameCount())
        return;
    _modelHit.reset();
    _interfaceHit = nullptr;
    _hitDistance.reset();
    if (!IsTracked())
        return;
    const std::vector<Pointing::Hit> elements = runtime.Pointing().HitsAt(Ray());
    if (!elements.empty()) {
        _interfaceHit = elements.front().object;
        _hitDistance = Canvas::Of(_interfaceHit->Transform())->DistanceAlong(Ray());
        return;
    }
    const Handle<Picking> picking = runtime.Single<Picking>();
    // Faded models are passed over at first; the second cast lets them count when nothing else is
    // within reach.
    _modelHit = picking->Cast(Ray(), Picking::AllLayers, _reach, &MeshRenderer::IsFaded);
    if (!_modelHit)
        _modelHit = picking->Cast(Ray(), Picking::AllLayers, _reach);
    if (_modelHit)
        _hitDistance = _modelHit->distance;
}

} // namespace Engine
