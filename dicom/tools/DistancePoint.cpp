/*
 * Lets a hand carry an end of a measurement for as long as the user is entitled to. Grabbing notes
 * where the point lies on the controller and where it was in the volume, updates move it along,
 * and the release, whether it comes from the hand or from lost rights, ends with `OnLetGo`.
 */
#include "dicom/tools/DistancePoint.h"

#include "engine/SceneObject.h"
#include "engine/picking/MeshCollider.h"
#include "engine/xr/HandMeshes.h"
#include "interaction/hands/InnerLayer.h"
#include "multiuser/bus/NetworkManager.h"
#include "tools/marks/TubeMesh.h"

#include <algorithm>
#include <array>

using namespace Engine;

namespace Brantor::Tools {

void DistancePoint::OnCreated() {
    constexpr float Caught = 2; // a ray may miss it by as much
    _ball = AddShape(Transform(), "Ball", DotMesh(), {});
    static const auto tree = TreeOf(*MakeTube(std::array{Vector3(0)}, Caught));
    Object().Add<MeshCollider>().SetTree(tree);
    Object().SetLayer(InnerLayer);
}

void DistancePoint::OnGrab(Engine::Transform& controller) {
    if (!NetworkManager::Instance()->CheckNet())
        return;
    _hand = controller;
    // Kept relative to the controller, so that the point doesn't jump when it is taken.
    _inHand = controller.PointToLocal(Transform().Position());
    _before = Transform().LocalPosition();
}

/// Without rights it was never taken.
void DistancePoint::OnGrabRelease() {
    _hand = nullptr;
    if (!NetworkManager::Instance()->IsEntitled())
        Transform().SetLocalPosition(_before);
    // Raised after going back as well, so that listeners learn of the restored place.
    OnLetGo();
}

void DistancePoint::OnUpdate(float) {
    constexpr float Radius = 0.004f, Hovered = 1.4f; // metres before the eyes, however large the volume is
    // Has to come before the move below: the release clears `_hand`, and the point stays where it
    // was put back.
    if (_hand && !NetworkManager::Instance()->IsEntitled())
        OnGrabRelease();
    if (_hand)
        Transform().SetPosition(_hand->PointToWorld(_inHand));
    const float enlarged = glm::length(Vector3(Transform().Parent()->WorldMatrix()[0]));
    // In a volume enlarged twice the local scale is 0.002, which makes 0.004 in the world again,
    // or 0.0056 while hovered or held.
    Transform().SetLocalScale(
        Vector3((_isHovered || _hand ? Hovered : 1) * Radius / std::max(enlarged, 1e-6f)));
}

} // namespace Brantor::Tools
