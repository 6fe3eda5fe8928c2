/*
 * Works out how much light reaches each vertex of a mesh and stores it as a byte. From every
 * vertex a fixed set of rays is sent into the half space above it, first against a tree of the
 * mesh itself and then against one of its neighbours. The shares are smoothed along the edges of
 * the triangles and written into a copy of the mesh. The tree of neighbours is made beforehand, so
 * it can serve many meshes.
 */
#include "authoring/body/Occlusion.h"

#include <array>
#include <numbers>

using namespace Engine;

namespace Content {

namespace {

constexpr int Rays = 64;
constexpr float Reach = 0.12f;         // of its own shadows, in metres
constexpr float PastNeighbours = 0.4f; // the light that they leave
constexpr float Clear = 0.0015f; // above the surface, and above the next bone where two meet in a suture

/// Spread over the half space above, more of them the steeper they stand: as light counts.
std::array<Vector3, Rays> SpreadRays() {
    // Equal steps of the share give rings of equal area on the unit disc, and lifting them to the
    // sphere weights rays by the cosine. So a plain average of the rays is enough. The first has a
    // height of about 0.996, the last of about 0.088. The angle between two, about 137.5 degrees,
    // keeps them from lining up.
    std::array<Vector3, Rays> rays;
    for (int i = 0; i < Rays; ++i) {
        const float share = (float(i) + 0.5f) / Rays, radius = std::sqrt(share);
        const float angle = float(i) * std::numbers::pi_v<float> * (3 - std::sqrt(5.0f));
        rays[std::size_t(i)] = {radius * std::cos(angle), radius * std::sin(angle), std::sqrt(1 - share)};
    }
    return rays;
}

/// Each vertex takes half of its neighbours' light, which hides that rays are few.
std::vector<std::uint8_t> Softened(const Mesh& mesh, const std::vector<float>& open) {
    std::vector<float> sums(open.size()), counts(open.size());
    const std::vector<std::uint32_t>& corners = mesh.Levels().front().corners;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        // The corner after this one in the same triangle; the third goes back to the first. Thus
        // each triangle gives a vertex one neighbour, and those around it together give the whole
        // ring.
        const std::uint32_t next = corners[i % 3 == 2 ? i - 2 : i + 1];
        sums[corners[i]] += open[next];
        ++counts[corners[i]];
    }
    std::vector<std::uint8_t> soft;
    for (std::size_t i = 0; i < open.size(); ++i) {
        // A vertex that no triangle uses has no neighbours and keeps its own light.
        const float around = counts[i] > 0 ? sums[i] / counts[i] : open[i];
        // With 0.5 of its own and 1 around it, a vertex gets 255 * 0.75, rounded to 191.
        soft.push_back(std::uint8_t(std::lround(255 * (open[i] + around) / 2)));
    }
    return soft;
}

} // namespace

TriangleTree TreeOf(const std::vector<MeshRef>& meshes) {
    std::vector<Vector3> positions;
    std::vector<std::uint32_t> corners;
    for (const MeshRef& mesh : meshes) {
        const auto first = std::uint32_t(positions.size());
        for (const MeshVertex& vertex : mesh->Vertices())
            positions.push_back(vertex.position);
        // Corners count from the start of their own mesh, so they are moved on by the vertices
        // already there.
        for (const std::uint32_t corner : mesh->Levels().front().corners)
            corners.push_back(first + corner);
    }
    return TriangleTree(positions, corners);
}

MeshRef Occluded(const Mesh& mesh, const TriangleTree& neighbours, float fromSoFar) {
    static const std::array<Vector3, Rays> rays = SpreadRays();
    // The tree wants shared pointers, but the mesh belongs to the caller. This one points to it
    // without owning it, so nothing is deleted.
    const TriangleTree own = TreeOf({MeshRef(MeshRef(), &mesh)});
    std::vector<MeshVertex> vertices = mesh.Vertices();
    std::vector<float> open;
    for (const MeshVertex& vertex : vertices) {
        const Vector3 up = vertex.Normal();
        // Another helper axis is taken where the normal is nearly upright, as the cross product
        // would come close to zero there.
        const Vector3 side =
            glm::normalize(glm::cross(up, std::abs(up.y) < 0.9f ? Vector3(0, 1, 0) : Vector3(1, 0, 0)));
        const glm::mat3 turn(side, glm::cross(up, side), up);
        float light = 0;
        for (const Vector3& direction : rays) {
            const Ray ray{vertex.position + up * Clear, turn * direction};
            // Its own folds take all the light, neighbours leave 0.4 of it. If 16 rays hit the
            // mesh, 20 a neighbour and 28 nothing, the light is (28 + 20 * 0.4) / 64 = 0.5625. The
            // mesh may be in the neighbours' tree as long as fromSoFar isn't more than Reach,
            // because its own hits are sorted out first.
            if (!own.IsHit(ray, Reach))
                light += neighbours.IsHit(ray, fromSoFar) ? PastNeighbours : 1;
        }
        open.push_back(light / Rays);
    }
    const std::vector<std::uint8_t> soft = Softened(mesh, open);
    for (std::size_t i = 0; i < vertices.size(); ++i)
        vertices[i].occlusion = soft[i];
    // Vertices keep their number and order, so the corners of all levels still fit.
    return std::make_shared<const Mesh>(std::move(vertices), mesh.Levels());
}

} // namespace Content
