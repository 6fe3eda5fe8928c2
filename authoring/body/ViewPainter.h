#pragma once

#include "engine/Material.h"
#include "engine/Mesh.h"
#include "engine/Picture.h"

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

/// On a clear ground, in colours and light as programs show the body.
Engine::Picture PaintView(const std::vector<PaintedPart>& parts, const PictureCamera& camera, int width,
                          int height);

} // namespace Content
