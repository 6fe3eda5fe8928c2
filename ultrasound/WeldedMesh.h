#pragma once

#include "engine/Box.h"
#include "engine/picking/TriangleTree.h"

#include <glm/gtc/packing.hpp>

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

    /// How a vessel or nerve lies at a vertex. Its few sides stand for a round one.
    struct Pipe {
        std::uint32_t axis = 0, outwards = 0; // packed by `Pack`; 0: it isn't known, as at ends
    };
    std::vector<Pipe> pipes; // of each vertex; empty where the part has none

    static std::uint32_t Pack(const Engine::Vector3& direction) {
        return glm::packSnorm4x8(Engine::Vector4(direction, 0));
    }
    static Engine::Vector3 Unpack(std::uint32_t direction) { return glm::unpackSnorm4x8(direction); }
};

} // namespace Brantor::Ultrasound
