/*
 * Keeps one scene object for each plane in the session's list. Each update first destroys the
 * objects of planes that have left the list, then makes or refreshes those of new and changed
 * ones. A map holds the plane last shown beside its object, so that an unchanged plane costs only
 * a comparison.
 */
#include "engine/xr/ArPlaneManager.h"

#include "engine/AnchoredRect.h"
#include "engine/SceneObject.h"
#include "engine/picking/MeshCollider.h"
#include "engine/ui/Canvas.h"

#include <algorithm>

namespace Engine {

namespace {

std::shared_ptr<const TriangleTree> Surface(const Vector2& size) {
    const Vector2 half = size / 2.0f;
    const Vector3 corners[] = {
        {-half.x, 0, -half.y}, {half.x, 0, -half.y}, {-half.x, 0, half.y}, {half.x, 0, half.y}};
    // Both wind so that their normal, by the right-hand rule, points along +y.
    constexpr std::uint32_t Triangles[] = {0, 2, 1, 1, 2, 3};
    return std::make_shared<const TriangleTree>(corners, Triangles);
}

} // namespace

void ArPlaneManager::SetTrackablesActive(bool active) {
    for (const auto& [id, trackable] : _trackables)
        trackable.object->SetActive(active);
}

void ArPlaneManager::OnUpdate(float) {
    const std::vector<FoundPlane>& planes = _session->Planes();
    std::erase_if(_trackables, [&](const auto& known) {
        const bool isGone = std::ranges::find(planes, known.first, &FoundPlane::id) == planes.end();
        if (isGone)
            known.second.object->Destroy();
        return isGone;
    });
    for (const FoundPlane& plane : planes) {
        Trackable& trackable = _trackables[plane.id];
        // A new entry has no object yet, so it is shown whatever its plane holds.
        if (trackable.object && trackable.plane == plane)
            continue;
        trackable.plane = plane;
        if (!trackable.object)
            trackable.object = _plane.Instantiate(Scene());
        Show(trackable);
    }
}

void ArPlaneManager::Show(Trackable& trackable) const {
    constexpr float Millimetres = 1000;
    const FoundPlane& plane = trackable.plane;
    SceneObject& object = *trackable.object;
    object.Transform().SetPosition(plane.pose.position);
    object.Transform().SetRotation(plane.pose.rotation);
    // Found even while it is inactive. A plane of 0.5 by 2 gets a rectangle of 500 by 2000.
    if (const Handle<Canvas> look = object.FindInChildren<Canvas>(Inactive::Include))
        AsRect(&look->Transform())->SetSize(plane.size * Millimetres);
    Handle<MeshCollider> surface = object.Get<MeshCollider>();
    if (!surface)
        surface = object.Add<MeshCollider>();
    surface->SetTree(Surface(plane.size));
}

} // namespace Engine
