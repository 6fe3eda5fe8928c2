/*
 * Shoots rays at trees of triangles and compares the distances they report with known answers. A
 * cube gives exact distances for edges, corners, limits and unusable rays, while random triangles
 * are checked against a plain search that works without the tree. The other tests strain the
 * building of the tree or the seams: collapsed triangles, a bumpy sheet, thousands of copies in
 * one place. Distances count in lengths of the ray's direction, which needn't be 1.
 */
#include "engine/picking/TriangleTree.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>
#include <random>

using namespace Engine;

namespace {

constexpr float Nan = std::numeric_limits<float>::quiet_NaN();
constexpr float Endless = std::numeric_limits<float>::infinity();

/// Between -1 and 1; two triangles a side, the sides in the order -x, +x, -y, +y, -z, +z.
TriangleTree Cube() {
    std::vector<Vector3> corners;
    // Bits 0, 1 and 2 of the index choose the sign of x, y and z, so corner 5 is (1, -1, 1). The
    // triples below rely on this numbering.
    for (int i = 0; i < 8; ++i)
        corners.push_back({i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1});
    const std::vector<std::uint32_t> indices{0, 2, 4, 2, 6, 4, 1, 3, 5, 3, 7, 5, 0, 1, 4, 1, 5, 4,
                                             2, 3, 6, 3, 7, 6, 0, 1, 2, 1, 3, 2, 4, 5, 6, 5, 7, 6};
    return {corners, indices};
}

/// Slow and plain, in doubles.
float NearestOf(const std::vector<Vector3>& positions, const Ray& ray) {
    using Vector = glm::dvec3;
    double nearest = Endless;
    for (std::size_t i = 0; i + 2 < positions.size(); i += 3) {
        const Vector a(positions[i]), b = Vector(positions[i + 1]) - a, c = Vector(positions[i + 2]) - a;
        const Vector direction(ray.direction), way = Vector(ray.origin) - a;
        // Solves for the hit as a + u * b + v * c. For the triangle (0,0,0), (1,0,0), (0,1,0) and
        // a ray from (0.2, 0.2, 1) along (0, 0, -1), across is (1, 0, 0) and along is (0, 1,
        // -0.2), so area is 1, u and v are 0.2 and the distance is 1.
        const Vector across = glm::cross(direction, c), along = glm::cross(way, b);
        const double area = glm::dot(b, across);
        const double u = glm::dot(way, across) / area, v = glm::dot(direction, along) / area;
        const double distance = glm::dot(c, along) / area;
        // A ray parallel to the plane makes the area 0 and u and v infinite or NaN. These
        // comparisons then fail, so no check for it is needed before the division.
        if (u >= 0 && v >= 0 && u + v <= 1 && distance >= 0)
            nearest = std::min(nearest, distance);
    }
    return float(nearest);
}

} // namespace

TEST(TriangleTree, ARayMeetsTheNearestSurfaceOfACube) {
    // The limit itself still counts: the side at 4 is hit with a furthest of 4, but not with 3.9.
    const struct {
        const char* what;
        Ray ray;
        float distance; // endless: no hit
        float furthest = Endless;
    } cases[] = {
        {"a side", {{0.3f, 0.2f, 5}, {0, 0, -1}}, 4},
        {"the line between a side's triangles", {{0, 0, 5}, {0, 0, -1}}, 4},
        {"an edge", {{1, 0.2f, 5}, {0, 0, -1}}, 4},
        {"a corner", {{1, 1, 5}, {0, 0, -1}}, 4},
        {"a corner, aslant", {{3, 3, 3}, {-1, -1, -1}}, 2},
        {"from inside, the back of a side", {{0.3f, 0.2f, 0}, {0, 0, -1}}, 1},
        {"begins on a side", {{0.3f, 0.2f, 1}, {0, 0, 1}}, 0},
        {"the direction's length is the measure", {{0.3f, 0.2f, 5}, {0, 0, -2}}, 2},
        {"in the plane of a side", {{0.3f, 1, 5}, {0, 0, -1}}, 4},
        {"parallel, outside", {{0.3f, 1.001f, 5}, {0, 0, -1}}, Endless},
        {"leads away", {{0.3f, 0.2f, 5}, {0, 0, 1}}, Endless},
        {"far away", {{0.3f, 0.2f, 10001}, {0, 0, -1}}, 10000},
        {"just far enough", {{0.3f, 0.2f, 5}, {0, 0, -1}}, 4, 4},
        {"too short", {{0.3f, 0.2f, 5}, {0, 0, -1}}, Endless, 3.9f},
        {"no direction", {{0, 0, 0}, {0, 0, 0}}, Endless},
        {"no number", {{0, Nan, 5}, {0, 0, -1}}, Endless},
        {"an endless direction", {{0, 0, 5}, {0, 0, -Endless}}, Endless},
    };
    const TriangleTree cube = Cube();
    for (const auto& [what, ray, distance, furthest] : cases) {
        const auto hit = cube.Cast(ray, furthest);
        EXPECT_FLOAT_EQ(hit ? hit->distance : Endless, distance) << what;
        EXPECT_EQ(cube.IsHit(ray, furthest), hit.has_value()) << what;
    }
}

TEST(TriangleTree, WhatHasNoSurfaceOrNoPlaceHidesNothing) {
    // The first triple names a corner twice and is a mere line, the second has a corner that is no
    // number, and the third is a proper triangle in the plane z = 0. That last one must still be
    // found behind the other two.
    const std::vector<Vector3> positions{{0, 0, 1}, {4, 0, 1}, {0, Nan, 1}, {0, 0, 0}, {4, 0, 0}, {0, 4, 0}};
    const std::vector<std::uint32_t> indices{0, 1, 1, 0, 1, 2, 3, 4, 5};
    const TriangleTree tree(positions, indices);
    const auto hit = tree.Cast({{1, 2, 5}, {0, 0, -1}});
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->distance, 5);
    // This ray crosses the collapsed triangle at distance 4. The limit of 4.5 keeps the proper
    // triangle, at 5, out of the answer.
    EXPECT_FALSE(tree.Cast({{1, 0, 5}, {0, 0, -1}}, 4.5f)) << "nothing but a line is there";

    EXPECT_FALSE(TriangleTree({}, {}).Cast({{0, 0, 5}, {0, 0, -1}}));
}

TEST(TriangleTree, FindsWhatASearchThroughAllTrianglesFinds) {
    std::mt19937 random(7);
    std::uniform_real_distribution<float> anywhere(-1, 1);
    const auto point = [&] { return Vector3(anywhere(random), anywhere(random), anywhere(random)); };
    for (const int triangles : {1, 7, 300, 30000}) { // the last has more corners than short indices reach
        // The area of one triangle shrinks as their number grows, so the total stays about the
        // same and rays go on hitting some and missing others.
        const float size = 1 / std::sqrt(float(triangles));
        std::vector<Vector3> positions;
        for (int i = 0; i < triangles; ++i) {
            const Vector3 middle = point();
            for (int corner = 0; corner < 3; ++corner)
                positions.push_back(middle + point() * size);
        }
        std::vector<std::uint32_t> indices(positions.size());
        // No corners are shared, so NearestOf can read the positions in threes without the
        // indices.
        std::iota(indices.begin(), indices.end(), 0u);
        const TriangleTree tree(positions, indices);
        int hits = 0;
        for (int i = 0; i < 300; ++i) {
            const Vector3 origin = point() * 3.0f;
            const Ray ray{origin, point() * 0.5f - origin};
            const auto hit = tree.Cast(ray);
            // The cap makes a miss on both sides compare 1e6 with 1e6, since infinity minus
            // infinity is no number.
            ASSERT_NEAR(hit ? hit->distance : 1e6f, std::min(NearestOf(positions, ray), 1e6f), 1e-4f)
                << triangles << " triangles, ray " << i;
            hits += hit.has_value();
        }
        EXPECT_GT(hits, 0) << triangles;
    }
}

TEST(TriangleTree, NoRaySlipsThroughBetweenTriangles) {
    // A bumpy sheet, seen aslant, hit exactly at its corners and on its edges.
    constexpr int Side = 40;
    std::mt19937 random(3);
    std::uniform_real_distribution<float> bump(-0.01f, 0.01f);
    std::vector<Vector3> positions;
    std::vector<std::uint32_t> indices;
    for (int i = 0; i < Side * Side; ++i)
        positions.push_back({float(i % Side) / 7, float(i / Side) / 7, bump(random)});
    // Two triangles for each square, left out where the last column has no right neighbour. Corner
    // 0 gives 0, 1, 40 and 1, 41, 40, which share the diagonal from 1 to 40.
    for (std::uint32_t i = 0; i + Side + 1 < Side * Side; ++i) {
        if (i % Side < Side - 1)
            indices.insert(indices.end(), {i, i + 1, i + Side, i + 1, i + Side + 1, i + Side});
    }
    const TriangleTree sheet(positions, indices);
    const Vector3 eye{1.7f, 2.9f, 5.5f};
    // The rim is left out, so that there is a triangle on both sides of each edge aimed at and
    // rounding to either side must still end in a hit.
    for (int y = 1; y < Side - 1; ++y) {
        for (int x = 1; x < Side - 1; ++x) {
            const Vector3 &corner = positions[std::size_t(y * Side + x)],
                          &next = positions[std::size_t(y * Side + x + 1)];
            for (const float share : {0.0f, 0.3f, 0.5f})
                EXPECT_TRUE(sheet.Cast({eye, glm::mix(corner, next, share) - eye})) << x << " " << y;
        }
    }
}

TEST(TriangleTree, ManyTrianglesInOnePlaceAreNoTrap) {
    const std::vector<Vector3> positions{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
    std::vector<std::uint32_t> indices;
    // No split can part triangles that lie in the same place, so building has to end without
    // reaching small groups.
    for (int i = 0; i < 5000; ++i)
        indices.insert(indices.end(), {0, 1, 2});
    EXPECT_TRUE(TriangleTree(positions, indices).Cast({{0.2f, 0.2f, 1}, {0, 0, -1}}));
}
