/*
 * Infers from a camera's place and the model's pose what had been looked at. From asks in a fixed
 * order and the first hit wins: the pose of a known region, then a single part straight ahead,
 * then something within tall parts, and at last all parts as a whole. The answer fills at most one
 * of focused and shown. On the way the model is moved for a moment and put back.
 */
#include "interaction/camera/LeftView.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/RegionalManager.h"
#include "interaction/camera/CameraController.h"

#include <cmath>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

constexpr float Exactness = 1e-4f; // of places in files, in metres

// Leaves out z, so coming nearer or going back along it changes nothing.
bool IsStraightAhead(const Vector3& eye, const Vector3& thing) {
    return glm::distance(Vector2(eye), Vector2(thing)) < Exactness;
}

/// The one to which somebody has flown. None where it is the only one.
std::optional<Outlines> PartBefore(const Vector3& eye) {
    const auto& all = AnatomyDataManager::Instance()->_SpawnedParts;
    for (const auto& [id, part] : all) {
        Outlines outline;
        if (all.Size() > 1 && !part->_PartStateData()->_IsHidden)
            outline.Add(*part->_PartObject);
        if (!outline.Points().empty() && IsStraightAhead(eye, outline.Bounds().Center()))
            return outline;
    }
    return std::nullopt;
}

/// As it was when it came.
std::optional<ShownThing> RegionIn(Engine::Transform& model, const Camera& camera) {
    // By this the two rotations may differ by about half a degree. q and -q turn alike, hence the
    // abs below.
    constexpr float Alike = 1 - 1e-5f; // cosine of half the angle between
    const Vector3 position = model.Position();
    const Quaternion rotation = model.Rotation();
    const auto pose =
        RegionalManager::Instance()->PoseOf(AnatomyDataManager::Instance()->ShownParts(), rotation);
    if (!pose)
        return std::nullopt;
    // ShownThing::Of gets the model itself, so it has to stand in the region's pose for that call;
    // position and rotation are put back right after.
    model.SetPosition(pose->ModelPosition);
    model.SetRotation(pose->ModelRotation);
    std::optional<ShownThing> region = ShownThing::Of(
        Outlines::OfSolidParts(), ShownThing::Extent::BetweenWindows, model, camera, pose->CameraPosition);
    model.SetPosition(position);
    model.SetRotation(rotation);
    if (region && std::abs(glm::dot(rotation, pose->ModelRotation)) < Alike)
        region->Turn(rotation, camera);
    return region;
}

} // namespace

bool LeftView::IsOfWholeModel(const Vector3& eye) {
    const Vector3 start = CameraController::s_Instance()->_CameraStartPos(),
                  model = AnatomyDataManager::Instance()->_ModelHolder()->Position();
    // With the same x, the start at a height of 1.2 and the model at 0.2, eyes at 1.2 and at 1.0
    // both count.
    return IsStraightAhead(eye, start) || IsStraightAhead(eye, start - model); // it may have been moved since
}

LeftView LeftView::From(const Vector3& eye, Engine::Transform& model, const Outlines& parts, bool areTall) {
    const Camera& camera = *CameraController::s_Instance()->_CameraRef;
    const auto whole = [&](const Outlines& thing) {
        return ShownThing::Of(thing, ShownThing::Extent::Whole, model, camera, thing.PlaceBefore(camera));
    };
    if (const std::optional<ShownThing> region = RegionIn(model, camera))
        return {{}, region};
    if (const std::optional<Outlines> part = PartBefore(eye))
        return {whole(*part), {}};
    if (areTall)
        return {ShownThing::Of(parts, ShownThing::Extent::BetweenWindows, model, camera, eye), {}};
    return {{}, whole(parts)};
}

} // namespace Brantor::Anatomy
