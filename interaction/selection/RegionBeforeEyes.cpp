/*
 * Turns the model, and brings the camera near if needed, until a region of a part can be seen
 * well. BringBeforeEyes first focuses the part when it looks small or the region isn't wholly in
 * view, then asks BestTurn for a rotation and has the model turn smoothly to it. BestTurn rates
 * the rotations it tries with SizeFrom, which casts rays at the sample triangles from SpotsOn. The
 * model stays still during this search; only the eye is imagined elsewhere.
 */
#include "interaction/selection/RegionBeforeEyes.h"

#include "anatomy/AnatomyDataManager.h"
#include "core/util/Gliding.h"
#include "core/util/LerpFunctions.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/MeshCollider.h"
#include "engine/picking/Picking.h"
#include "engine/picking/TriangleTree.h"
#include "interaction/camera/ArManager.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/ModelView.h"
#include "interaction/camera/ShownThing.h"
#include "interaction/pointer/IFocusable.h"
#include "interaction/pointer/ModelLock.h"
#include "multiuser/bus/RoomActions.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

/// A piece of the region's surface.
struct Spot {
    Vector3 place, outward; // in the world; the second is as long as the piece is large
};

std::vector<Spot> SpotsOn(const SceneObject& region) {
    constexpr std::size_t Count = 32;
    const Handle<MeshCollider> collider = region.Get<MeshCollider>();
    // Without spots SizeFrom is 0 from everywhere, and BestTurn then finds no turn.
    if (!collider || !collider->Tree())
        return {};
    const std::vector<std::uint32_t> corners = collider->Tree()->Corners();
    // Corners come in threes, one triangle each. 960 corners are 320 triangles, so every tenth is
    // taken, 32 in all; below 64 triangles none is left out.
    const std::size_t step = std::max<std::size_t>(corners.size() / 3 / Count, 1) * 3;
    std::vector<Spot> spots;
    for (std::size_t i = 0; i + 2 < corners.size(); i += step) {
        const auto at = [&](std::size_t corner) {
            return region.Transform().PointToWorld(collider->Tree()->Positions()[corners[i + corner]]);
        };
        // The cross product is twice as long as the triangle's area; the factor cancels out in
        // SizeFrom's quotient.
        spots.push_back({(at(0) + at(1) + at(2)) / 3.0f, glm::cross(at(1) - at(0), at(2) - at(0))});
    }
    return spots;
}

/// How large the region looks from there: 1 if all of it faces the eye, and nothing stands before it.
float SizeFrom(const Vector3& eye, const std::vector<Spot>& spots, const SceneObject& region) {
    Picking& picking = *Runtime::Current().Single<Picking>();
    float seen = 0, all = 0;
    for (const auto& [place, outward] : spots) {
        all += glm::length(outward);
        // Shrinks with the angle: of two pieces of length 2, one faced squarely and one at 60
        // degrees, 2 and 1 are seen out of 4, which gives 0.75. A piece counts only if the ray
        // below hits the region itself.
        const float facing = glm::dot(outward, glm::normalize(eye - place));
        if (facing <= 0)
            continue;
        const auto hit = picking.Cast({eye, place - eye});
        seen += hit && hit->collider && &hit->collider->Object() == &region ? facing : 0;
    }
    return all > 0 ? seen / all : 0;
}

/// How the model has to stand so that the region is seen well, if it isn't already: upright or leaning a
/// little, and turned no further than needed.
std::optional<Quaternion> BestTurn(const SceneObject& region, const Quaternion& now, const Vector3& middle,
                                   const Vector3& eye) {
    constexpr float Enough = 0.35f, Worth = 0.1f, Step = 15, Lean = 35; // degrees
    const std::vector<Spot> spots = SpotsOn(region);
    // A turn must gain more than 0.1 over the present view. With 0.4 now, best is 0.5, above the
    // limit of 0.45, and the model stays as it is; with 0.2, a rotation has to score over 0.3.
    // Leaning is tried only while best hasn't passed that limit.
    float best = SizeFrom(eye, spots, region) + Worth;
    std::optional<Quaternion> turn;
    for (const float lean : {0.0f, Lean, -Lean}) {
        if (best > Enough + Worth)
            return turn;
        for (float around = 0; around < 360; around += Step) {
            const Quaternion there = glm::angleAxis(glm::radians(lean), Vector3(1, 0, 0)) *
                                     glm::angleAxis(glm::radians(around), Vector3(0, 1, 0));
            // Moving the eye around the middle the opposite way gives the same view as turning the
            // model, so the colliders can stay where they are.
            const Vector3 eyeThere = middle + now * glm::inverse(there) * (eye - middle);
            // A quaternion and its negative are the same rotation, hence the absolute value. A
            // half turn has effort 1 and costs 0.1 of the size, a quarter turn about 0.03.
            const float effort = 1 - std::abs(glm::dot(now, there));
            const float size = SizeFrom(eyeThere, spots, region) - Worth * effort;
            if (size > best) {
                best = size;
                turn = there;
            }
        }
    }
    return turn;
}

/// In shares of the picture's height.
float HeightInPicture(const Box& box, const Camera& camera) {
    const Vector3 size = box.Size();
    const float distance = glm::distance(camera.Transform().Position(), box.Center());
    // A side of 0.5 at distance 2 with a field of view of 60 degrees gives 0.5 / 2.31, about 0.22.
    // That is below LeastHeight, so the part would be focused.
    return std::max({size.x, size.y, size.z}) /
           (2 * distance * std::tan(glm::radians(camera.FieldOfView()) / 2));
}

} // namespace

void BringBeforeEyes(const SceneObject& region, const std::string& partId) {
    constexpr float LeastHeight = 0.3f, Duration = 0.5f;
    const Handle<CameraController> camera = CameraController::s_Instance();
    const auto model =
        AnatomyDataManager::Instance()->_ModelHolder()->Object().Get<ModelTransformInteractionController>();
    const Handle<SceneObject> part = AnatomyDataManager::Instance()->SpawnedObject(partId);
    if (!model || !part || ArManager::s_IsArEnabled() || ModelLock::IsLocked(ModelControl::Turn) ||
        !NetworkManager::Instance()->CheckNet())
        return;
    // A glide under way would change the rotation and the middle that are read below.
    Gliding::End(model->Transform());
    const Handle<IFocusable> focusable = GetFrom<IFocusable>(part);
    Outlines chosen;
    chosen.Add(region);
    if (camera && focusable &&
        (HeightInPicture(BoundsOf(*part), *camera->_CameraRef) < LeastHeight ||
         !ModelView::Instance()->AreSeen(chosen, ModelView::Extent::Whole))) {
        focusable->ToggleFocus(true);
        focusable->ToggleFocus(false); // the pointer goes on naming regions
    }
    if (const auto turned = ModelTransformInteractionControllerNonVrBase::Current())
        turned->SetTransformToRotateAround(region.Transform());
    const Quaternion now = model->Transform().Rotation();
    const Vector3 middle = Outlines::Of({partId}).Bounds().Center(); // many a bone has several pieces
    const std::optional<Quaternion> turn = BestTurn(
        region, now, middle, camera ? camera->GetCurrentCameraPosition() : ModelView::Instance()->UserEyes());
    if (!turn)
        return;
    model->SmoothTurnAround(middle, *turn, Duration);
}

} // namespace Brantor::Anatomy
