#include "ultrasound/WeldedMesh.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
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

/// What the triangles around a vertex tell of the surface.
struct Surroundings {
    glm::mat3 faces{0}; // how much of them looks into each direction, whatever the side
    Vector3 outwards{0};
    std::uint32_t border = 0; // 0 where as many edges lead here as away

    WeldedMesh::Pipe Pipe() const {
        const float length = glm::length(outwards);
        return border == 0 && length > 0 ? WeldedMesh::Pipe{Axis(), WeldedMesh::Pack(outwards / length)}
                                         : WeldedMesh::Pipe{};
    }

private:
    /// Packed; where nothing looks along some direction, but to several sides around it.
    std::uint32_t Axis() const {
        constexpr float Bent = 0.03f, Straight = 0.07f;
        const Vector3 across[] = {glm::cross(faces[1], faces[2]), glm::cross(faces[2], faces[0]),
                                  glm::cross(faces[0], faces[1])};
        const float all = faces[0].x + faces[1].y + faces[2].z;
        const float around = across[0].x + across[1].y + across[2].z, solid = glm::dot(faces[0], across[0]);
        if (around <= Bent * all * all || solid * all > Straight * around * around)
            return 0;
        const auto squared = [](const Vector3& way) { return glm::dot(way, way); };
        return WeldedMesh::Pack(glm::normalize(*std::ranges::max_element(across, {}, squared)));
    }
};

std::vector<WeldedMesh::Pipe> FindPipes(const std::vector<Vector3>& positions,
                                        const std::vector<std::uint32_t>& corners) {
    constexpr std::uint32_t Mixing = 2654435761u;
    std::vector<Surroundings> surroundings(positions.size());
    for (std::size_t i = 0; i < corners.size(); i += 3) {
        const Vector3 &a = positions[corners[i]], &b = positions[corners[i + 1]],
                      &c = positions[corners[i + 2]];
        const Vector3 normal = glm::cross(b - a, c - a);
        const float area = glm::length(normal);
        if (!(area > 0))
            continue;
        const glm::mat3 face = glm::outerProduct(normal, normal / area);
        for (std::size_t j = 0; j < 3; ++j) {
            const std::uint32_t next = corners[i + (j + 1) % 3], before = corners[i + (j + 2) % 3];
            Surroundings& here = surroundings[corners[i + j]];
            const Vector3 &middle = positions[corners[i + j]], one = positions[next] - middle,
                          other = positions[before] - middle;
            here.faces += face;
            // By its angle, or two triangles of the same side would count twice.
            here.outwards += normal * (std::atan2(area, glm::dot(one, other)) / area);
            here.border += (next + 1) * Mixing ^ next >> 7;
            here.border -= (before + 1) * Mixing ^ before >> 7;
        }
    }
    std::vector<WeldedMesh::Pipe> pipes;
    pipes.reserve(surroundings.size());
    for (const Surroundings& here : surroundings)
        pipes.push_back(here.Pipe());
    const auto found =
        std::ranges::count_if(pipes, [](const WeldedMesh::Pipe& pipe) { return pipe.axis != 0; });
    if (3 * std::size_t(found) < pipes.size()) // it has but some ridges
        pipes.clear();
    return pipes;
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
    pipes = FindPipes(positions, corners);
    for (std::size_t i = 0; i < corners.size(); ++i) {
        if (i % (GroupedTriangles * 3) == 0)
            groups.emplace_back();
        groups.back().Add(positions[corners[i]]);
    }
}

} // namespace Brantor::Ultrasound
