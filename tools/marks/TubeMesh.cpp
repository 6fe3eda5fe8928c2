/*
 * Builds a closed tube mesh along a row of points, and adds simple coloured shapes to the scene.
 * RingsOf turns the points into rings from the first tip to the last, and MakeTube sets vertices
 * on each ring and joins it to the one before. The rings must therefore come in order along the
 * tube.
 */
#include "tools/marks/TubeMesh.h"

#include "engine/Scene.h"

#include <glm/gtc/constants.hpp>

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Brantor::Tools {

namespace {

constexpr int Sides = 8;

struct Ring {
    Vector3 middle{0}, along{0};
    float radius = 0; // as a share of the tube's
    float slope = 0;  // how much it looks ahead, from -1 to 1
};

// Points closer than 1e-6 would mean dividing by about zero, so doubled points keep the direction
// given as the last argument.
Vector3 Towards(const Vector3& from, const Vector3& to, const Vector3& otherwise) {
    const float way = glm::distance(from, to);
    return way > 1e-6f ? (to - from) / way : otherwise;
}

std::vector<Ring> RingsOf(std::span<const Vector3> points, float radius) {
    constexpr int OfEnd = 3;
    std::vector<Ring> rings;
    Vector3 along(0, 0, 1);
    for (std::size_t i = 0; i < points.size(); ++i) {
        // The direction runs from the point before to the point after, which halves each bend; at
        // the ends it uses the one neighbour there is. A single point keeps the z axis.
        along = Towards(points[i == 0 ? 0 : i - 1], points[std::min(i + 1, points.size() - 1)], along);
        const auto addEnd = [&](int side) { // half a ball
            for (int ring = 0; ring < OfEnd; ++ring) {
                // The first end runs from its tip inwards (3, 2, 1) and the last one outwards (1,
                // 2, 3), at 30, 60 and 90 degrees. Four points thus give 4 + 2 * 3 = 10 rings.
                const int outward = side < 0 ? OfEnd - ring : ring + 1;
                const float angle = float(outward) / float(OfEnd) * glm::half_pi<float>();
                const float ahead = float(side) * std::sin(angle);
                rings.push_back({points[i] + along * ahead * radius, along, std::cos(angle), ahead});
            }
        };
        if (i == 0)
            addEnd(-1);
        rings.push_back({points[i], along, 1, 0});
        if (i + 1 == points.size())
            addEnd(1);
    }
    return rings;
}

} // namespace

MeshRef MakeTube(std::span<const Vector3> points, float radius) {
    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> corners;
    Vector3 up(0, 1, 0);
    for (const Ring& ring : RingsOf(points, radius)) {
        Vector3 aside = glm::cross(up, ring.along);
        // If the tube runs along the up vector, their cross product vanishes and can't be
        // normalized, so the x axis steps in.
        if (glm::length(aside) < 1e-3f)
            aside = glm::cross(Vector3(1, 0, 0), ring.along);
        aside = glm::normalize(aside);
        up = glm::cross(ring.along, aside); // so that the next ring isn't twisted against this one
        const auto first = std::uint32_t(vertices.size());
        for (int side = 0; side < Sides; ++side) {
            const float around = glm::two_pi<float>() * float(side) / float(Sides);
            const Vector3 outward = aside * std::cos(around) + up * std::sin(around);
            MeshVertex& vertex = vertices.emplace_back();
            vertex.position = ring.middle + outward * ring.radius * radius;
            vertex.SetNormal(
                glm::normalize(outward * std::max(ring.radius, 0.01f) + ring.along * ring.slope));
            if (first == 0)
                continue;
            // Finds a corner on this ring (back 0) or the one before (back 1). For side 7, the
            // next one is 8 % 8 = 0, which closes the ring.
            const auto at = [&](int back, int next) {
                return first + std::uint32_t((side + next) % Sides) - std::uint32_t(back * Sides);
            };
            corners.insert(corners.end(), {at(1, 0), at(1, 1), at(0, 0), at(1, 1), at(0, 1), at(0, 0)});
        }
    }
    return std::make_shared<const Mesh>(std::move(vertices), std::move(corners));
}

MeshRenderer& AddShape(Transform& parent, const char* name, MeshRef mesh, const Color& color) {
    // One material serves all shapes; the colour is set on each renderer.
    static const auto material = [] {
        Material look("hand");
        look.Set("shaded", 1.0f);
        return std::make_shared<const Material>(std::move(look));
    }();
    MeshRenderer& shape = parent.Scene().Create(name, &parent).Add<MeshRenderer>();
    shape.SetMaterial(material);
    shape.SetMesh(std::move(mesh));
    shape.SetColor("color", color);
    return shape;
}

} // namespace Brantor::Tools
