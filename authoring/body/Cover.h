/*
 * Turns triangles into a cloud of places and finds those near a point without going through all of
 * them. A Cover sorts its places into a grid of cubic cells, kept in a hash map, and a search
 * looks into the cells that its reach overlaps before it measures distances.
 */
#pragma once

#include "engine/Math.h"
#include "engine/drawing/Mesh.h"

#include <algorithm>
#include <cstdint>
#include <unordered_map>
#include <vector>

namespace Content {

/// `visit` hears places all over a triangle, some millimetres from each other.
template <typename Visitor>
void VisitTriangle(const Engine::Vector3& a, const Engine::Vector3& b, const Engine::Vector3& c,
                   const Visitor& visit) {
    // Example: a longest side of 5 mm gives 3 steps and 3 + 2 + 1 = 6 places. The shift by 0.33
    // keeps them all inside, and even the tiniest triangle gets one, near its middle.
    constexpr float Step = 0.002f;
    const float longest = std::max({glm::distance(a, b), glm::distance(b, c), glm::distance(c, a)});
    const int steps = int(longest / Step) + 1;
    for (int i = 0; i < steps; ++i) {
        for (int j = 0; i + j < steps; ++j)
            visit(a + (b - a) * ((float(i) + 0.33f) / float(steps)) +
                  (c - a) * ((float(j) + 0.33f) / float(steps)));
    }
}

/// Places all over a surface, which are found by where they lie.
class Cover {
public:
    explicit Cover(const std::vector<Engine::MeshRef>& meshes);

    const std::vector<Engine::Vector3>& Places() const { return _places; }

    /// `visit` hears each place that is no further away than `reach`, until it returns true.
    template <typename Visitor>
    bool Visit(const Engine::Vector3& middle, float reach, const Visitor& visit) const {
        const glm::ivec3 first = CellOf(middle - reach), last = CellOf(middle + reach);
        glm::ivec3 cell;
        for (cell.x = first.x; cell.x <= last.x; ++cell.x) {
            for (cell.y = first.y; cell.y <= last.y; ++cell.y) {
                for (cell.z = first.z; cell.z <= last.z; ++cell.z) {
                    const auto found = _cells.find(KeyOf(cell));
                    if (found != _cells.end() && std::ranges::any_of(found->second, [&](std::uint32_t place) {
                            // The cells fill a box around the sphere, so the distance still has to
                            // be tested.
                            return glm::distance(_places[place], middle) <= reach && visit(_places[place]);
                        }))
                        return true;
                }
            }
        }
        return false;
    }
    bool HasWithin(const Engine::Vector3& middle, float reach) const {
        return Visit(middle, reach, [](const Engine::Vector3&) { return true; });
    }

private:
    static constexpr float CellSize = 0.005f;

    static glm::ivec3 CellOf(const Engine::Vector3& place) {
        // Rounding down below zero too keeps the cells at zero as wide as the others.
        return glm::ivec3(glm::floor(place / CellSize));
    }
    static std::uint64_t KeyOf(const glm::ivec3& cell) {
        // Makes negative cells positive, so that each axis fits into 21 bits. This holds from
        // -2^20 to 2^20 - 1, about 5 km either way; beyond that, keys of different cells could be
        // the same.
        constexpr int Middle = 1 << 20;
        return std::uint64_t(cell.x + Middle) << 42 | std::uint64_t(cell.y + Middle) << 21 |
               std::uint64_t(cell.z + Middle);
    }

    std::vector<Engine::Vector3> _places;
    // Indices into `_places`, by cell.
    std::unordered_map<std::uint64_t, std::vector<std::uint32_t>> _cells;
};

} // namespace Content
