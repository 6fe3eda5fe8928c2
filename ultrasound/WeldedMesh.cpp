#include "ultrasound/WeldedMesh.h"

#include <algorithm>
#include <array>
#include <bit>
#include <numeric>
#include <utility>

namespace Brantor::Ultrasound {

using namespace Engine;

namespace {

/// An order of places that holds for whatever a file may bring.
std::array<std::uint32_t, 3> Bits(const Vector3& place) {
    const Vector3 signless = place + 0.0f; // -0 is 0
    return {std::bit_cast<std::uint32_t>(signless.x), std::bit_cast<std::uint32_t>(signless.y),
            std::bit_cast<std::uint32_t>(signless.z)};
}

} // namespace

WeldedMesh::WeldedMesh(const TriangleTree& triangles)
    : corners(triangles.Corners()), extent(triangles.Bounds()) {
    const std::vector<Vector3>& all = triangles.Positions();
    std::vector<std::uint32_t> order(all.size()), welded(all.size());
    std::iota(order.begin(), order.end(), 0u);
    std::ranges::sort(order, {}, [&all](std::uint32_t vertex) { return Bits(all[vertex]); });
    for (const std::uint32_t vertex : order) {
        if (positions.empty() || Bits(positions.back()) != Bits(all[vertex]))
            positions.push_back(all[vertex]);
        welded[vertex] = std::uint32_t(positions.size() - 1);
    }
    // In the order of the triangles, so that those of a group are read from one place.
    constexpr std::uint32_t Unused = ~0u;
    std::vector<std::uint32_t> numbers(positions.size(), Unused);
    std::vector<Vector3> ordered;
    ordered.reserve(positions.size());
    for (std::uint32_t& corner : corners) {
        std::uint32_t& number = numbers[welded[corner]];
        if (number == Unused) {
            number = std::uint32_t(ordered.size());
            ordered.push_back(positions[welded[corner]]);
        }
        corner = number;
    }
    positions = std::move(ordered);
    for (std::size_t i = 0; i < corners.size(); ++i) {
        if (i % (GroupedTriangles * 3) == 0)
            groups.emplace_back();
        groups.back().Add(positions[corners[i]]);
    }
}

} // namespace Brantor::Ultrasound
