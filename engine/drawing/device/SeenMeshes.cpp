#include "engine/drawing/device/SeenMeshes.h"

#include "engine/Prefetch.h"
#include "engine/SceneObject.h"
#include "engine/Transform.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/MeshRenderer.h"

#include <glm/gtc/matrix_access.hpp>

#include <algorithm>

namespace Engine {

namespace {

// The first looks like the finest level. The second can be seen, but not while it moves or on glass.
constexpr float MostErrorInPixels = 0.25f, MostErrorMoving = 0.5f;

/// How far a box reaches along a direction, to both sides of its centre.
float Reach(const Vector3& direction, const Box& box) {
    return glm::dot(glm::abs(direction), box.HalfSize());
}

bool IsOutside(const Box& box, const Matrix4& toClip) {
    const Vector4 w = glm::row(toClip, 3);
    for (int axis = 0; axis < 3; ++axis) {
        for (const float side : {-1.0f, 1.0f}) {
            const Vector4 plane = w + side * glm::row(toClip, axis);
            if (glm::dot(plane, Vector4(box.Center(), 1)) + Reach(Vector3(plane), box) < 0)
                return true;
        }
    }
    return false;
}

/// Each of them leads to what it shows, and where.
void PrefetchBehind(std::span<MeshRenderer* const> renderers) {
    constexpr std::size_t ToPlace = 6, ToRenderer = 12;
    if (renderers.size() <= ToRenderer)
        return;
    Prefetch(renderers[ToRenderer]);
    Prefetch(renderers[ToPlace]->Mesh().get());
    Prefetch(&renderers[ToPlace]->Object());
    Prefetch(&renderers[ToPlace]->Transform());
}

enum class Side { Kept, Through, CutAway };

/// Where a box lies that a plane of its own space cuts.
Side SideOf(const Box& box, const Vector4& plane) {
    const float middle = glm::dot(plane, Vector4(box.Center(), 1)), reach = Reach(Vector3(plane), box);
    return middle - reach >= 0 ? Side::Kept : middle + reach <= 0 ? Side::CutAway : Side::Through;
}

DrawingPass PassOf(const MeshRenderer& renderer) {
    const DrawingPass pass = renderer.Material()->Pass();
    return pass == DrawingPass::Solid && renderer.IsFaded() ? DrawingPass::Glass : pass;
}

} // namespace

bool IsOutside(const Box& box, std::span<const CameraView> views, const Matrix4& toCamera) {
    return std::ranges::all_of(
        views, [&](const CameraView& view) { return IsOutside(box, view.projection * toCamera); });
}

Rect PixelsOf(std::span<const SeenMesh* const> meshes, const Matrix4& projection, const Vector2& size,
              float room) {
    Vector2 low = size, high{0};
    for (const SeenMesh* seen : meshes) {
        const Matrix4 toClip = projection * seen->toView;
        for (const Vector3& corner : seen->extent.Corners()) {
            const Vector4 point = toClip * Vector4(corner, 1);
            if (point.w <= 0) // it reaches behind the camera
                return {0, 0, size.x, size.y};
            const Vector2 pixel = (Vector2(point) / point.w * 0.5f + 0.5f) * size;
            low = glm::min(low, pixel);
            high = glm::max(high, pixel);
        }
    }
    room += 1; // for rounding
    low = glm::max(glm::floor(low - room), Vector2(0));
    high = glm::max(glm::min(glm::ceil(high + room), size), low);
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

std::size_t LevelOf(const SeenMesh& seen, bool isCoarse) {
    isCoarse = isCoarse || seen.pass != DrawingPass::Solid;
    return seen.renderer->Mesh()->LevelWithin(seen.detail * (isCoarse ? MostErrorMoving : MostErrorInPixels));
}

std::vector<SeenMesh> MeshesSeenBy(const Camera& camera, std::span<const CameraView> views) {
    const Matrix4 view = camera.ViewMatrix(), fromView = glm::inverse(view),
                  projection = views.front().projection;
    const float pixels = projection[1][1] * views.front().PixelSize().y / 2; // a metre, one metre away
    const bool shrinks = projection[2][3] != 0;                              // with the distance
    std::vector<SeenMesh> seen;
    seen.reserve(MeshRenderer::All().size());
    const std::vector<MeshRenderer*>& all = MeshRenderer::All();
    for (std::size_t i = 0; i < all.size(); ++i) {
        PrefetchBehind(std::span(all).subspan(i));
        const MeshRenderer* renderer = all[i];
        const SceneObject& object = renderer->Object();
        if (!renderer->IsAlive() || !renderer->Mesh() || !renderer->Material() ||
            renderer->Mesh()->Levels().empty() || (camera.Layers() >> object.Layer() & 1) == 0 ||
            &renderer->Scene() != &camera.Scene())
            continue;
        MeshPlace place = renderer->Place();
        const Box& box = place.extent;
        const Matrix4 toView = view * place.toWorld;
        if (box.IsEmpty() || IsOutside(box, views, toView))
            continue;
        std::vector<Vector4> cuts;
        bool isLeft = !renderer->Cut(); // also what one cut takes away counts for the face of another one
        for (const Cut* cut = renderer->Cut().get(); cut; cut = cut->second.get()) {
            const Vector4 plane = cut->InWorld();
            const Side side = SideOf(box, plane * place.toWorld);
            if (side != Side::Kept)
                cuts.push_back(plane * fromView);
            isLeft |= side != Side::CutAway;
        }
        if (!isLeft)
            continue;
        const Vector4 depth = glm::row(toView, 2);
        const float distance = glm::dot(depth, Vector4(box.Center(), 1)) - Reach(Vector3(depth), box);
        const float scale = std::max({glm::length(Vector3(toView[0])), glm::length(Vector3(toView[1])),
                                      glm::length(Vector3(toView[2])), 1e-6f});
        const float away = shrinks ? std::max(distance, 0.0f) : 1;
        std::vector<glm::mat3x4> bones;
        for (const Matrix4& bone : place.bones)
            bones.emplace_back(glm::transpose(view * bone));
        seen.push_back({renderer, renderer->ShapeNumber(), renderer->LookNumber(), toView, box,
                        std::move(bones), distance, away / (pixels * scale), PassOf(*renderer),
                        std::move(cuts), &renderer->Solid()});
    }
    return seen;
}

MeshChange Compare(std::span<const SeenMesh> before, std::span<const SeenMesh> now) {
    MeshChange change = before.size() <= now.size() ? MeshChange::None : MeshChange::Other;
    for (std::size_t i = 0; i < std::min(before.size(), now.size()); ++i) {
        if (before[i].shape != now[i].shape)
            change = MeshChange::Other;
        else if (before[i].toView != now[i].toView || before[i].bones != now[i].bones)
            return MeshChange::Movement;
    }
    return change;
}

} // namespace Engine
