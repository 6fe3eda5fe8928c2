/*
 * Builds the mesh of a solid from cross-sections along the z axis and gives it to a renderer when
 * the component is created. Both ends first get extra, smaller sections that round their edges.
 * Then every section becomes a ring with the same number of vertices, bands of triangles join
 * neighbouring rings, and a flat fan closes either end. The sections have to rise along the axis,
 * or the bands would face inwards.
 */
#include "ultrasound/RoundedSolid.h"

#include "engine/SceneObject.h"
#include "engine/drawing/MeshRenderer.h"
#include "ultrasound/PlainSurface.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Brantor::Ultrasound {

namespace {

using Section = RoundedSolid::Section;

constexpr int PiecesOfCorner = 8, PiecesOfEdge = 5;
// An arc of 8 pieces has 9 vertices, so a ring has 4 * 9 = 36. AddRing must add exactly as many,
// as Solid finds the vertex above another by adding this number.
constexpr std::uint32_t Around = 4 * (PiecesOfCorner + 1);

/// Smaller by this on each side.
Section Inset(const Section& section, float at, float inset) {
    // A corner keeps at least a fifth of its radius: 0.01 with an inset of 0.01 becomes 0.002, not
    // 0.
    return {at, section.size - 2 * inset, std::max(section.corner - inset, 0.2f * section.corner)};
}

/// With the ends rounded off.
std::vector<Section> WithEdges(const std::vector<Section>& sections, float edge) {
    std::vector<Section> all;
    // At step 5 the angle is 90 degrees: the ring lies at the very end, inset by the whole edge.
    // Step 0 would lie one edge further in, without an inset; there the full section goes instead.
    const auto round = [&](const Section& end, float inwards, int step) {
        const float angle = glm::radians(90.0f) * float(step) / PiecesOfEdge;
        all.push_back(
            Inset(end, end.at + inwards * edge * (1 - std::sin(angle)), edge * (1 - std::cos(angle))));
    };
    if (edge > 0) {
        for (int step = PiecesOfEdge; step > 0; --step)
            round(sections.front(), 1, step);
        Section first = sections.front();
        first.at += edge;
        all.push_back(first);
    } else {
        all.push_back(sections.front());
    }
    // With a single section this range would end before it begins. Those in between must lie
    // further than the edge from both ends, or the rings would no longer rise.
    all.insert(all.end(), sections.begin() + 1, sections.end() - 1);
    Section last = sections.back();
    last.at -= edge;
    all.push_back(last);
    for (int step = 1; edge > 0 && step <= PiecesOfEdge; ++step)
        round(sections.back(), -1, step);
    return all;
}

/// Counterclockwise, as seen from the end of the z axis.
void AddRing(const Section& section, std::vector<MeshVertex>& vertices) {
    // A radius beyond half a side would turn the middle negative, and the ring would cross itself.
    const float corner = std::min({section.corner, section.size.x / 2, section.size.y / 2});
    const Vector2 middle = section.size / 2.0f - corner;
    for (int quarter = 0; quarter < 4; ++quarter) {
        const Vector2 side(quarter == 0 || quarter == 3 ? 1 : -1, quarter < 2 ? 1 : -1);
        for (int i = 0; i <= PiecesOfCorner; ++i) {
            const float angle = glm::radians(90.0f) * (float(quarter) + float(i) / PiecesOfCorner);
            const Vector2 place = side * middle + corner * Vector2(std::cos(angle), std::sin(angle));
            vertices.push_back({.position{place, section.at}});
        }
    }
}

MeshRef Solid(const std::vector<Section>& sections) {
    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> corners;
    for (const Section& section : sections)
        AddRing(section, vertices);
    for (std::uint32_t ring = 0; ring + 1 < sections.size(); ++ring) {
        for (std::uint32_t i = 0; i < Around; ++i) {
            // The remainder leads from the last vertex back to the first, which closes the band.
            const std::uint32_t low = ring * Around + i, lowNext = ring * Around + (i + 1) % Around;
            for (const std::uint32_t corner :
                 {low, lowNext, low + Around, lowNext, lowNext + Around, low + Around})
                corners.push_back(corner);
        }
    }
    // The ends have vertices of their own, so that they are flat.
    for (const bool isUpper : {false, true}) {
        const auto first = std::uint32_t(vertices.size());
        AddRing(isUpper ? sections.back() : sections.front(), vertices);
        // A fan from one vertex is enough, as the ring is convex. The lower end swaps two corners
        // to face down.
        for (std::uint32_t i = 1; i + 1 < Around; ++i) {
            corners.push_back(first);
            corners.push_back(first + (isUpper ? i : i + 1));
            corners.push_back(first + (isUpper ? i + 1 : i));
        }
    }
    return std::make_shared<const Mesh>(std::move(vertices), std::move(corners));
}

} // namespace

void RoundedSolid::OnCreated() {
    MeshRenderer& solid = Object().Add<MeshRenderer>();
    solid.SetMesh(Solid(WithEdges(sections, edge)));
    solid.SetMaterial(PlainSurface(color, roughness));
}

} // namespace Brantor::Ultrasound
