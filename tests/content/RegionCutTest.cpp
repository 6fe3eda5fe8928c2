/*
 * Cuts a flat board into regions and compares the area of each piece with what geometry gives.
 * Board has two faces of one square metre, so the areas of every case add up to 2.
 */
#include "authoring/body/RegionCut.h"

#include <gtest/gtest.h>

#include <numbers>

using namespace Content;
using namespace Engine;

namespace {

/// A thin board of one by one metre, seen from above and from below.
Mesh Board() {
    constexpr float Thickness = 0.01f;
    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> corners;
    // Both faces use the same order of corners, so it is the normals that tell top from bottom.
    for (const float side : {1.0f, -1.0f}) {
        const std::uint32_t first = std::uint32_t(vertices.size());
        for (const Vector2& place : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
            vertices.push_back({{place.x, side * Thickness / 2, place.y}});
            vertices.back().SetNormal({0, side, 0});
        }
        for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3})
            corners.push_back(first + corner);
    }
    return {std::move(vertices), std::move(corners)};
}

float AreaOf(const MeshRef& mesh) {
    float area = 0;
    // A region that gets nothing may have no mesh, which counts as 0.
    for (std::size_t i = 0; mesh && i < mesh->Levels()[0].corners.size(); i += 3) {
        const auto corner = [&](std::size_t j) {
            return mesh->Vertices()[mesh->Levels()[0].corners[i + j]].position;
        };
        area += glm::length(glm::cross(corner(1) - corner(0), corner(2) - corner(0))) / 2;
    }
    return area;
}

} // namespace

TEST(RegionCut, RegionsAreAsLargeAsTheirReach) {
    constexpr float Circle = std::numbers::pi_v<float>;
    const Vector3 up(0, 1, 0), middle(0.5f, 0, 0.5f), aside(0.3f, 0, 0.5f);
    const CutRegion disc{{{middle, middle, 0.25f, up}}}, spot{{{aside, aside, 0.03f, up}}};
    // A circle of radius 0.25 has 0.0625 pi on one face, and twice that without a direction. The
    // spot takes its 0.0009 pi out of the disc, which leaves 0.0616 pi. An empty region takes what
    // the others leave, and the halves, which have no reach, share the board by which is nearer.
    const struct {
        const char* what;
        std::vector<CutRegion> regions;
        std::vector<float> areas;
    } cases[] = {
        {"on one side", {disc, {}}, {Circle * 0.0625f, 2 - Circle * 0.0625f}},
        {"on both sides", {{{{middle, middle, 0.25f}}}, {}}, {Circle * 0.125f, 2 - Circle * 0.125f}},
        {"a strip", {{{{{0, 0, 0.5f}, {1, 0, 0.5f}, 0.1f, up}}}, {}}, {0.2f, 1.8f}},
        {"a spot on the disc", {disc, spot, {}}, {Circle * 0.0616f, Circle * 0.0009f, 2 - Circle * 0.0625f}},
        {"halves", {{{{{0, 0, 0}, {0, 0, 1}}}}, {{{{1, 0, 0}, {1, 0, 1}}}}}, {1, 1}},
        {"out of reach", {{{{{3, 0, 3}, {3, 0, 3}, 0.1f}}}, {}}, {0, 2}},
    };
    for (const auto& [what, regions, areas] : cases) {
        const std::vector<MeshRef> meshes = CutIntoRegions(Board(), regions);
        ASSERT_EQ(meshes.size(), areas.size());
        for (std::size_t i = 0; i < areas.size(); ++i)
            EXPECT_NEAR(AreaOf(meshes[i]), areas[i], 0.002f) << what << ", " << i;
    }
}
