#pragma once

#include "engine/Material.h"
#include "engine/Mesh.h"
#include "engine/Picture.h"

#include <vector>

namespace Content {

struct PaintedPart {
    Engine::MeshRef mesh; // where it lies in the body
    const Engine::Material* surface = nullptr;
    bool isGlass = false;
};

/// A square picture on a clear ground, lit as programs light the body. The camera at `eye` looks at the body
/// from the front.
Engine::Picture PaintView(const std::vector<PaintedPart>& parts, const Engine::Vector3& eye, int size);

} // namespace Content
