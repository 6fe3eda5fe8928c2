#include "authoring/body/PartModel.h"

#include "authoring/drawing/body/Part.h"

#include <meshoptimizer.h>

#include <algorithm>
#include <map>
#include <ranges>
#include <set>

using namespace Engine;

namespace Content {

namespace {

/// How far a level may lie beside the finest, in metres. With the whole body in view, these are a fifth and
/// half of a pixel for windows 1080 and 720 pixels high; the last serves small pictures.
constexpr float Errors[] = {0.00035f, 0.0005f, 0.0009f, 0.0013f, 0.003f};
/// Of the triangles of the level before; otherwise a level isn't worth its memory.
constexpr float MostKept = 0.8f;
/// Thin tubes are round in the finest level, though they have few sides; only thin sheets have edges there.
constexpr float AcrossThinEdge = -0.2f, AcrossCoarseEdge = 0.6f;

/// As `Drawing::GoesOn`.
constexpr std::array<std::uint8_t, 4> GoesOn = [] {
    constexpr Vector4 Bytes = 255.0f * ::Drawing::GoesOn + 0.5f;
    return std::array{std::uint8_t(Bytes.x), std::uint8_t(Bytes.y), std::uint8_t(Bytes.z),
                      std::uint8_t(Bytes.w)};
}();

const float* FirstNumber(const std::vector<MeshVertex>& vertices) { return &vertices.front().position.x; }

void AddLevels(const std::vector<MeshVertex>& vertices, std::vector<Mesh::Level>& levels) {
    for (const float wanted : Errors) {
        std::vector<MeshVertex> risen = vertices;
        for (MeshVertex& vertex : risen) {
            const auto [red, green, blue, cover] = vertex.paint;
            vertex.position +=
                vertex.Normal() * RiseOfPaint(Vector4(red, green, blue, cover) / 255.0f, wanted);
        }
        const float scale = meshopt_simplifyScale(FirstNumber(risen), risen.size(), sizeof(MeshVertex));
        const std::vector<std::uint32_t>& finest = levels.front().corners;
        std::vector<std::uint32_t> corners(finest.size());
        float error = 0;
        corners.resize(meshopt_simplify(corners.data(), finest.data(), finest.size(), FirstNumber(risen),
                                        risen.size(), sizeof(MeshVertex), 0, wanted / scale, 0, &error));
        if (corners.empty() || float(corners.size()) > MostKept * float(levels.back().corners.size()))
            continue;
        meshopt_optimizeVertexCache(corners.data(), corners.data(), corners.size(), vertices.size());
        levels.push_back({std::move(corners), std::max(error * scale, levels.back().error)});
    }
}

/// Each vertex's faces, as places in `corners` where they begin.
std::vector<std::vector<std::uint32_t>> FacesAround(const std::vector<std::uint32_t>& corners,
                                                    std::size_t count) {
    std::vector<std::vector<std::uint32_t>> faces(count);
    for (std::uint32_t i = 0; i < corners.size(); ++i)
        faces[corners[i]].push_back(i / 3 * 3);
    return faces;
}

/// A triangle shows the light of its corners all over. Where these lie on an edge, their normals belong to
/// both sides of it, so the level gets vertices of its own there. `sameSide` is the cosine up to which two
/// neighbours count as one face.
void SplitEdges(std::vector<MeshVertex>& vertices, std::vector<std::uint32_t>& corners, float sameSide) {
    constexpr float CloseEnough = 0.9f; // a cosine, too
    const auto faces = FacesAround(corners, vertices.size());
    const std::vector<std::uint32_t> old = corners;
    const auto facing = [&](std::uint32_t face) { // as long as the triangle is large
        const Vector3 a = vertices[old[face]].position;
        return glm::cross(vertices[old[face + 1]].position - a, vertices[old[face + 2]].position - a);
    };
    const float side = [&] { // corners run either way, depending on where the mesh comes from
        float sum = 0;
        for (std::uint32_t face = 0; face < old.size(); face += 3)
            sum += glm::dot(facing(face), vertices[old[face]].Normal());
        return sum < 0 ? -1.0f : 1.0f;
    }();
    std::map<std::uint32_t, std::vector<std::uint32_t>> copies;
    for (std::uint32_t i = 0; i < old.size(); ++i) {
        if (vertices[old[i]].paint == GoesOn)
            continue;
        const Vector3 own = facing(i / 3 * 3);
        Vector3 sum(0);
        for (const std::uint32_t face : faces[old[i]]) {
            const Vector3 other = facing(face);
            if (glm::dot(own, other) >= sameSide * glm::length(own) * glm::length(other))
                sum += other * side;
        }
        if (glm::length(sum) <= 0)
            continue;
        const Vector3 normal = glm::normalize(sum);
        const auto isClose = [&](std::uint32_t vertex) {
            return glm::dot(vertices[vertex].Normal(), normal) > CloseEnough;
        };
        if (isClose(old[i]))
            continue;
        std::vector<std::uint32_t>& known = copies[old[i]];
        const auto copy = std::ranges::find_if(known, isClose);
        if (copy != known.end()) {
            corners[i] = *copy;
            continue;
        }
        corners[i] = std::uint32_t(vertices.size());
        known.push_back(corners[i]);
        vertices.push_back(vertices[old[i]]);
        vertices.back().SetNormal(normal);
    }
}

} // namespace

MeshRef Smoothed(const Mesh& mesh) {
    std::vector<Vector3> positions;
    for (const MeshVertex& vertex : mesh.Vertices())
        positions.push_back(vertex.position + Vector3(0)); // -0 and 0 are the same place
    const std::vector<std::uint32_t>& all = mesh.Levels().front().corners;
    std::vector<std::uint32_t> places(positions.size());
    const std::size_t count = meshopt_generateVertexRemap(
        places.data(), all.data(), all.size(), positions.data(), positions.size(), sizeof(Vector3));
    std::vector<MeshVertex> vertices(count);
    std::vector<std::uint32_t> corners;
    for (std::size_t i = 0; i < all.size(); i += 3) {
        const std::uint32_t a = places[all[i]], b = places[all[i + 1]], c = places[all[i + 2]];
        if (a != b && b != c && c != a)
            corners.insert(corners.end(), {a, b, c});
    }
    if (corners.empty())
        return nullptr;
    const bool isSmooth = count == std::set<std::uint32_t>(all.begin(), all.end()).size();
    for (const std::uint32_t corner : all) {
        MeshVertex& vertex = vertices[places[corner]];
        vertex.position = positions[corner];
        vertex.paint = mesh.Vertices()[corner].paint;
        vertex.fibre = mesh.Vertices()[corner].fibre;
        if (isSmooth)
            vertex.normal = mesh.Vertices()[corner].normal;
    }

    // Neighbours in the lists are neighbours in the mesh, so the device reads less.
    meshopt_optimizeVertexCache(corners.data(), corners.data(), corners.size(), vertices.size());
    vertices.resize(meshopt_optimizeVertexFetch(vertices.data(), corners.data(), corners.size(),
                                                vertices.data(), vertices.size(), sizeof(MeshVertex)));
    return std::make_shared<const Mesh>(std::move(vertices), std::move(corners));
}

MeshVertex Between(const MeshVertex& a, const MeshVertex& b, float share) {
    MeshVertex vertex;
    vertex.position = glm::mix(a.position, b.position, share);
    const Vector3 normal = glm::mix(a.Normal(), b.Normal(), share);
    vertex.SetNormal(glm::length(normal) > 0 ? glm::normalize(normal) : a.Normal());
    vertex.occlusion = std::uint8_t(std::lround(glm::mix(float(a.occlusion), float(b.occlusion), share)));
    vertex.fibre = std::uint8_t(std::lround(glm::mix(float(a.fibre), float(b.fibre), share)));
    for (std::size_t i = 0; i < vertex.paint.size(); ++i)
        vertex.paint[i] = std::uint8_t(std::lround(glm::mix(float(a.paint[i]), float(b.paint[i]), share)));
    return vertex;
}

float RiseOfPaint(const Vector4& paint, float error) {
    constexpr float Steepness = 12, Faintest = 0.13f; // a blush has no border
    const float darkness = 1 - glm::dot(Vector3(paint), Vector3(0.3f, 0.6f, 0.1f));
    return Steepness * error * std::max(paint.a * darkness - Faintest, 0.0f);
}

MeshRef Thinned(const Mesh& mesh) {
    constexpr float Flat = 0.0001f; // metres
    std::vector<MeshVertex> vertices = mesh.Vertices();
    const std::vector<std::uint32_t>& all = mesh.Levels().front().corners;
    const float scale = meshopt_simplifyScale(FirstNumber(vertices), vertices.size(), sizeof(MeshVertex));
    std::vector<std::uint32_t> corners(all.size());
    corners.resize(meshopt_simplify(corners.data(), all.data(), all.size(), FirstNumber(vertices),
                                    vertices.size(), sizeof(MeshVertex), 0, Flat / scale,
                                    meshopt_SimplifyLockBorder, nullptr));
    if (corners.empty())
        corners = all;
    vertices.resize(meshopt_optimizeVertexFetch(vertices.data(), corners.data(), corners.size(),
                                                vertices.data(), vertices.size(), sizeof(MeshVertex)));
    return std::make_shared<const Mesh>(std::move(vertices), std::move(corners));
}

/// What coarser levels show comes first, in the order in which they do, so that a device reads it in one go.
void OrderForDrawing(std::vector<MeshVertex>& vertices, std::vector<Mesh::Level>& levels) {
    std::vector<std::uint32_t> all;
    for (const Mesh::Level& level : levels | std::views::reverse)
        all.insert(all.end(), level.corners.begin(), level.corners.end());
    std::vector<std::uint32_t> places(vertices.size());
    const std::size_t count =
        meshopt_optimizeVertexFetchRemap(places.data(), all.data(), all.size(), vertices.size());
    meshopt_remapVertexBuffer(vertices.data(), vertices.data(), vertices.size(), sizeof(MeshVertex),
                              places.data());
    vertices.resize(count);
    for (std::vector<std::uint32_t>& corners : levels | std::views::transform(&Mesh::Level::corners))
        meshopt_remapIndexBuffer(corners.data(), corners.data(), corners.size(), places.data());
}

MeshRef WithEdges(const Mesh& mesh) {
    std::vector<MeshVertex> vertices = mesh.Vertices();
    std::vector<std::uint32_t> corners = mesh.Levels().front().corners;
    SplitEdges(vertices, corners, AcrossThinEdge);
    return std::make_shared<const Mesh>(std::move(vertices), std::move(corners));
}

MeshRef Finished(const Mesh& mesh, Looks looks) {
    std::vector<MeshVertex> vertices = mesh.Vertices();
    for (MeshVertex& vertex : vertices)
        vertex.position -= mesh.Extent().Center();
    std::vector<Mesh::Level> levels = {mesh.Levels().front()};
    if (looks == Looks::FromAnywhere)
        AddLevels(vertices, levels);
    for (std::size_t i = 0; i < levels.size(); ++i)
        SplitEdges(vertices, levels[i].corners, i == 0 ? AcrossThinEdge : AcrossCoarseEdge);
    OrderForDrawing(vertices, levels);
    return std::make_shared<const Mesh>(std::move(vertices), std::move(levels));
}

} // namespace Content
