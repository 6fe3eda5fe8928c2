#include "quiz/RegionBeforeUser.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/RegionalManager.h"
#include "core/util/LerpFunctions.h"
#include "engine/Scene.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/camera/ModelTransformInteractionControllerVR.h"

#include <algorithm>
#include <utility>

using namespace Engine;
using Brantor::Anatomy::AnatomyDataManager;
using Brantor::DevelopmentTools::SavedPose;

namespace {

const Quaternion Upright(1, 0, 0, 0);

/// Of what isn't glass, in this space.
Box ShownRegion(const Transform& space) {
    Box region;
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
        if (part->_Fade())
            continue;
        for (const Vector3& corner : BoundsOf(*part->_PartObject).Corners())
            region.Add(space.PointToLocal(corner));
    }
    return region;
}

/// What a screen shows of it from there; without a place, all.
Box OnScreen(Box region, const Vector3& camera) {
    constexpr float Slope = 0.176f; // half the height of what a screen's camera sees, a metre away
    const float reach = Slope * (camera.z - region.Center().z);
    if (region.IsEmpty() || reach <= 0)
        return region;
    const Vector3 low = camera - Vector3(reach, reach, 100), high = camera + Vector3(reach, reach, 100);
    region = {glm::max(region.low, low), glm::min(region.high, high)};
    return region;
}

} // namespace

void RegionBeforeUser::FollowViews() {
    RegionalManager::Instance()->OnPose.Add(*this, [this](const SavedPose& pose) { _pose = pose; });
}

void RegionBeforeUser::Show() {
    constexpr float Duration = 1;
    Engine::Transform& moved = *Transform().Parent();
    if (const auto hands = ModelTransformInteractionControllerVR::s_Instance())
        hands->ReplaceMovableObject(moved);
    const std::string& view = RegionalManager::Instance()->_CurrentTextAssetName;
    const std::optional<SavedPose> pose = std::exchange(_pose, std::nullopt);
    if (std::exchange(_view, view) != view) // else parts may still be on their way home
        _home = Center(pose.value_or(SavedPose()));

    Scheduler& routines = Scene().Routines(); // also while it is hidden
    routines.Start(LerpFunctions::LerpLocalPosition(moved, _home, Duration));
    routines.Start(LerpFunctions::LerpLocalRotation(moved, Upright, Duration));
    routines.Start(LerpFunctions::LerpLocalScale(moved, Vector3(1), Duration));
}

Vector3 RegionBeforeUser::Center(const SavedPose& pose) {
    Engine::Transform& moved = *Transform().Parent();
    Transform().SetLocalPosition(pose.ModelPosition);
    Transform().SetLocalRotation(pose.ModelRotation);
    Transform().SetLocalScale(Vector3(1));
    moved.SetRotation(Upright); // bounds follow the world's axes
    const Box region = OnScreen(ShownRegion(moved), pose.CameraPosition);
    moved.SetLocalRotation(Upright);
    if (region.IsEmpty())
        return _home;
    const Vector3 size = region.Size();
    const float scale = std::max(_Smallest / std::max({size.x, size.y, size.z}), 1.0f);
    Transform().SetLocalScale(Vector3(scale));
    Transform().SetLocalPosition(scale * (pose.ModelPosition - region.Center()));
    // Higher ones stand further away, and reach down rather than up.
    const float height = scale * size.y;
    return {0, -_Below - std::max(height - _Smallest, 0.0f) / 2,
            -std::max(_Reach, height) - scale * size.z / 2};
}
