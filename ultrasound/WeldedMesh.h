#pragma once

#include "engine/Box.h"
#include "engine/picking/TriangleTree.h"

#include <cstdint>
#include <vector>

namespace Brantor::Ultrasound {

/// A part's triangles as the scan plane cuts them: with one vertex for each place, so that neighbours meet in
/// exactly the same points.
struct WeldedMesh {
    explicit WeldedMesh(const Engine::TriangleTree& triangles);

    std::vector<Engine::Vector3> positions;
    std::vector<std::uint32_t> corners; // three a triangle
    Engine::Box extent;

    /// As many triangles in a row lie close to each other. Each such group has its box.
    static constexpr std::size_t GroupedTriangles = 32;
    std::vector<Engine::Box> groups;
};

} // namespace Brantor::Ultrasound
