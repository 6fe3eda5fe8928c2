/*
 * Finds a pixel at which a click would reach a given part by trying points on its own surface.
 * Middles of triangles are projected to the screen, and each pixel is tested against the windows
 * and then with a ray into the scene. The first that passes is returned; there is none if the part
 * is absent, inactive or covered at all places tried.
 */
#include "interaction/PartOnScreen.h"

#include "anatomy/AnatomyDataManager.h"
#include "engine/MeshRenderer.h"
#include "engine/Picking.h"
#include "engine/Pointing.h"
#include "engine/Runtime.h"
#include "interaction/CameraController.h"

#include <algorithm>

using namespace Engine;
using Brantor::Anatomy::AnatomyDataManager;

namespace {

bool MeetsFirst(const SceneObject& part, const Vector2& pixel) {
    if (!Runtime::Current().Pointing().HitsAt(pixel).empty())
        return false; // a window lies over it
    const auto hit = Runtime::Current().Single<Picking>()->Cast(
        CameraController::s_Instance()->_CameraRef->ScreenToRay(pixel));
    // The nearest hit must belong to this very object; another part in front makes the pixel
    // useless.
    return hit && hit->collider && &hit->collider->Object() == &part;
}

} // namespace

std::optional<Vector2> PartOnScreen(const std::string& partId) {
    constexpr std::size_t MostTried = 400;
    const auto* state = AnatomyDataManager::Instance()->_SpawnedParts.Find(partId);
    const Handle<SceneObject> part = state ? (*state)->_PartObject : nullptr;
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!part || !part->IsActive() || !camera)
        return std::nullopt;
    const std::vector<MeshVertex>& vertices = part->Get<MeshRenderer>()->Mesh()->Vertices();
    const std::vector<std::uint32_t>& corners = part->Get<MeshRenderer>()->Mesh()->Levels().front().corners;
    // Spreads the tries over the whole mesh: 10000 triangles give a step of 25 and 400 tries.
    // Below 800 the step is 1 and each triangle is tried.
    const std::size_t triangles = corners.size() / 3, step = std::max<std::size_t>(triangles / MostTried, 1);
    for (std::size_t i = 0; i < triangles; i += step) {
        const Vector3 middle = (vertices[corners[3 * i]].position + vertices[corners[3 * i + 1]].position +
                                vertices[corners[3 * i + 2]].position) /
                               3.0f;
        const Vector2 pixel =
            Vector2(camera->_CameraRef->WorldToScreen(part->Transform().PointToWorld(middle)));
        // Moves to the centre of the pixel, such as 812.3 to 812.5. The same point is tested and
        // returned, so the answer holds for exactly that place.
        const Vector2 whole = glm::floor(pixel) + 0.5f;
        if (MeetsFirst(*part, whole))
            return whole;
    }
    return std::nullopt;
}
