#pragma once

#include "engine/drawing/Material.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/Picture.h"

#include <vector>

namespace Content {

/// The tangent of half the angle that programs show between the upper and the lower edge.
constexpr float HalfView = 0.17632698f;

struct PaintedPart {
    Engine::MeshRef mesh; // where it lies in the body
    const Engine::Material* surface = nullptr;
    bool isGlass = false;
};

/// It looks at the turned body from the front.
struct PictureCamera {
    Engine::Vector3 eye{0};
    Engine::Quaternion turn{1, 0, 0, 0}; // of the body, around the origin
    /// What the picture shows of the plane one metre before the eye, from which x goes to the right.
    Engine::Rect area{-HalfView, -HalfView, 2 * HalfView, 2 * HalfView};
};

// Pixels of a thumbnail, in the proportions of what the name leaves free of its button.
constexpr int ThumbnailWidth = 616, ThumbnailHeight = 408;
/// The camera's area for a thumbnail that is filled by this one.
Engine::Rect ThumbnailAround(const Engine::Rect& area);

/// On a clear ground, in colours and light as programs show the body.
Engine::Picture PaintView(const std::vector<PaintedPart>& parts, const PictureCamera& camera, int width,
                          int height);

} // namespace Content
