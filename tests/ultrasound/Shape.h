/*
 * Collects triangles in a plain list of positions, from which the tests build the solids that they
 * cut. No corner is shared in the list, so a triangle can be taken out by erasing three positions.
 * The order of a triangle's corners says which side is outside, so cavities are boxes with that
 * order reversed.
 */
#pragma once

#include "engine/Box.h"
#include "engine/picking/TriangleTree.h"

#include <cmath>
#include <cstdint>
#include <numbers>
#include <numeric>
#include <vector>

/// Corners as a file brings them: each triangle with its own three.
struct Shape {
    std::vector<Engine::Vector3> positions;

    void Add(const Engine::Vector3& a, const Engine::Vector3& b, const Engine::Vector3& c) {
        positions.insert(positions.end(), {a, b, c});
    }
    void AddBox(const Engine::Vector3& low, const Engine::Vector3& high, bool isCavity = false) {
        const auto corners = Engine::Box{low, high}.Corners();
        constexpr int Sides[][4] = {{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4},
                                    {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}};
        // The order of the sides matters to callers that erase one: six positions each, the left
        // side fifth, the right one last.
        for (const auto& side : Sides) {
            // Swapping the second and fourth corner turns both triangles round: the first side
            // gives 0-2-3 and 0-3-1, as a cavity 0-1-3 and 0-3-2.
            const int second = isCavity ? 3 : 1, last = isCavity ? 1 : 3;
            Add(corners[side[0]], corners[side[second]], corners[side[2]]);
            Add(corners[side[0]], corners[side[2]], corners[side[last]]);
        }
    }
    void AddBall(float radius, int rings) {
        const auto at = [&](int ring, int side) {
            const float down = std::numbers::pi_v<float> * float(ring) / float(rings);
            const float around = std::numbers::pi_v<float> * float(side % (2 * rings)) / float(rings);
            return radius * Engine::Vector3(std::sin(down) * std::cos(around), std::cos(down),
                                            std::sin(down) * std::sin(around));
        };
        // At the poles one triangle of each pair shrinks to a line.
        for (int ring = 0; ring < rings; ++ring) {
            for (int side = 0; side < 2 * rings; ++side) {
                Add(at(ring, side), at(ring, side + 1), at(ring + 1, side));
                Add(at(ring, side + 1), at(ring + 1, side + 1), at(ring + 1, side));
            }
        }
    }
    Engine::TriangleTree Tree() const {
        std::vector<std::uint32_t> corners(positions.size());
        std::iota(corners.begin(), corners.end(), 0u);
        return {positions, corners};
    }
};

inline Shape BoxOf(const Engine::Vector3& low, const Engine::Vector3& high) {
    Shape shape;
    shape.AddBox(low, high);
    return shape;
}
