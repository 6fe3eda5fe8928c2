/*
 * Builds a mesh with three levels of detail: an octahedron refined into a ball, then made lumpy,
 * narrowed towards one end and stretched. Refining only appends points, so the index lists of
 * coarser levels stay valid in the one vertex array, which is filled from the finest ball.
 */
#include "tools/marks/MarkShape.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

using namespace Engine;

namespace Brantor::Tools {

namespace {

using Corners = std::vector<std::uint32_t>;

/// A ball of triangles. Finer ones keep the points of those before.
struct Ball {
    std::vector<Vector3> points;
    Corners corners;

    static Ball Octahedron() {
        return {{{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}},
                {0, 2, 4, 1, 4, 2, 0, 4, 3, 0, 5, 2, 1, 3, 4, 1, 2, 5, 0, 3, 5, 1, 5, 3}};
    }

    void Refine() {
        std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> middles;
        const auto middle = [&](std::uint32_t a, std::uint32_t b) {
            // The sorted pair is the same from both triangles at an edge, so they share one
            // middle. Its index is the number of points before it is added.
            const auto [found, isNew] = middles.try_emplace(std::minmax(a, b), std::uint32_t(points.size()));
            if (isNew)
                points.push_back(glm::normalize(points[a] + points[b]));
            return found->second;
        };
        const Corners old = std::exchange(corners, {});
        for (std::size_t i = 0; i < old.size(); i += 3) {
            const std::uint32_t a = old[i], b = old[i + 1], c = old[i + 2];
            const std::uint32_t ab = middle(a, b), bc = middle(b, c), ca = middle(c, a);
            corners.insert(corners.end(), {a, ab, ca, ab, b, bc, ca, bc, c, ab, bc, ca});
        }
    }
};

/// From -1 to 1.
float Unevenness(const Vector3& at) {
    return 0.6f * std::sin(3.1f * at.x + 1.3f) * std::sin(4.3f * at.y + 0.4f) * std::sin(3.7f * at.z + 2.1f) +
           0.4f * std::sin(7.3f * at.x + 5.1f * at.y) * std::sin(6.7f * at.z + 1.1f);
}

} // namespace

MeshRef MarkShape::MakeMesh() const {
    constexpr int Refinements = 3;
    Ball ball = Ball::Octahedron();
    std::vector<Mesh::Level> levels;
    for (int i = 0; i < Refinements; ++i) {
        ball.Refine();
        // Each finer level goes to the front. The errors come out as 0.25, 0.0625 and 0.015625,
        // and the last is then set to 0.
        levels.insert(levels.begin(), {ball.corners, 0.25f / float(1 << 2 * i)});
    }
    levels.front().error = 0;
    std::vector<MeshVertex> vertices;
    for (const Vector3& point : ball.points) {
        const float height = (point.z + 1) / 2;
        // With lumps at 0.1 the radius stays between 0.45 and 0.55; a taper of 0.25 leaves 0.75 of
        // the width at the top.
        const Vector3 grown = point * (0.5f * (1 + lumps * Unevenness(point * 2.0f)));
        const float width = 1 - taper * height;
        vertices.push_back({.position = {grown.x * width, grown.y * width, grown.z * length}});
    }
    return std::make_shared<const Mesh>(std::move(vertices), std::move(levels));
}

} // namespace Brantor::Tools
