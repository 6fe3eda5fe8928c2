/*
 * Finds a pixel where a click reaches the part by trying a grid of them in the rectangle around
 * its mesh. Each try sends a ray through the pixel and asks whether the interface covers it. Of
 * those that pass, the one nearest to their mean is taken, if possible one with room on both
 * sides.
 */
#include "interaction/camera/PartOnScreen.h"

#include "anatomy/AnatomyDataManager.h"
#include "core/Session.h"
#include "core/util/HelperFunctions.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/Picking.h"
#include "interaction/camera/CameraController.h"
#include "interaction/selection/BonemapSelect.h"

#include <algorithm>
#include <limits>
#include <numeric>

using namespace Engine;
using namespace Brantor::Anatomy;

namespace {

/// A part is seen itself, or all regions of its map are.
bool IsPieceOf(const SceneObject& hit, const SceneObject& seen) {
    return &hit == &seen || (hit.Get<BonemapSelect>() && hit.Transform().IsWithin(seen.Transform()));
}

bool CanBeClicked(const SceneObject& seen, const Camera& camera, const Vector2& pixel) {
    const auto hit = Runtime::Current().Single<Picking>()->Cast(camera.ScreenToRay(pixel));
    return hit && hit->collider && IsPieceOf(hit->collider->Object(), seen) &&
           !HelperFunctions::IsPointerOverUIElement(Runtime::Current().Pointing().HitsAt(pixel),
                                                    InterfaceLayer);
}

/// Around what is seen of it on the screen, with whole pixels; empty when nothing can be.
Rect PixelsAround(const SceneObject& object, const Box& extent, const Camera& camera) {
    Vector2 lower(std::numeric_limits<float>::max()), upper(std::numeric_limits<float>::lowest());
    for (const Vector3& point : extent.Corners()) {
        const Vector3 place = camera.WorldToScreen(object.Transform().PointToWorld(point));
        // A corner at or behind the camera has no usable place on the screen, so a part that
        // reaches there gives an empty rectangle.
        if (place.z <= 0)
            return {};
        lower = glm::min(lower, Vector2(place));
        upper = glm::max(upper, Vector2(place));
    }
    // Off the screen a side comes out at 0 or less: at a width of 1920, a part that begins at 2000
    // gets 1920 - 2000 = -80, and no pixel is tried.
    lower = glm::floor(glm::max(lower, Vector2(0)));
    upper = glm::ceil(glm::min(upper, Runtime::Current().Screen().Size()));
    return {lower.x, lower.y, upper.x - lower.x, upper.y - lower.y};
}

/// On a grid that is fine enough for a thin bone, in whole numbers like those of a mouse.
std::vector<Vector2> ClickablePixels(const SceneObject& seen, const Rect& area, const Camera& camera) {
    constexpr float Lines = 40;
    // An area of 100 by 30 gets steps of 2 and 1, so 50 by 30 tries. A step of 0 would never end
    // the loops.
    const Vector2 step = glm::max(glm::floor(area.Size() / Lines), Vector2(1));
    std::vector<Vector2> pixels;
    for (float y = 0; y < area.height; y += step.y) {
        for (float x = 0; x < area.width; x += step.x) {
            const Vector2 pixel = area.Position() + Vector2(x, y);
            if (CanBeClicked(seen, camera, pixel))
                pixels.push_back(pixel);
        }
    }
    return pixels;
}

} // namespace

std::optional<Vector2> PartOnScreen(const std::string& partId) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const std::string id = partId.starts_with('N') ? partId : "N" + partId;
    const Handle<SceneObject> object = data->SpawnedObject(id);
    const Handle<SceneObject> seen = data->ShownObject(id);
    // The mesh comes from the spawned object, while the rays have to hit the one that is shown;
    // the two may differ.
    const Handle<MeshRenderer> renderer = seen && seen->IsActive() ? object->Get<MeshRenderer>() : nullptr;
    const Handle<CameraController> controller = CameraController::s_Instance();
    const Handle<Camera> camera =
        controller ? controller->_CameraRef : Brantor::Session::Current().PlayerCamera();
    if (!renderer || !renderer->Mesh() || !camera)
        return std::nullopt;
    const Rect area = PixelsAround(*object, renderer->Mesh()->Extent(), *camera);
    std::vector<Vector2> pixels = ClickablePixels(*seen, area, *camera);
    if (pixels.empty())
        return std::nullopt;
    // The mean may lie beside a bent part, so it only ranks the pixels and isn't returned itself.
    const Vector2 middle = std::accumulate(pixels.begin(), pixels.end(), Vector2(0)) / float(pixels.size());
    std::ranges::sort(pixels, {}, [&](const Vector2& pixel) { return glm::distance(pixel, middle); });
    // A finger that aims at the edge of a curved bone misses it.
    const auto within = std::ranges::find_if(pixels, [&](const Vector2& pixel) {
        constexpr float Aside = 3;
        return CanBeClicked(*seen, *camera, pixel - Vector2(Aside, 0)) &&
               CanBeClicked(*seen, *camera, pixel + Vector2(Aside, 0));
    });
    // A part too thin for 3 pixels on each side still gets its pixel nearest to the mean.
    return within == pixels.end() ? pixels.front() : *within;
}
