#include "content/body/PartModel.h"

#include <meshoptimizer.h>

using namespace Engine;

namespace Content {

namespace {

/// How far a level may lie beside the finest, in metres. With the whole body in view, these are a fifth and
/// half of a pixel for windows 1080 and 720 pixels high; the last serves small pictures.
constexpr float Errors[] = {0.00035f, 0.0005f, 0.0009f, 0.0013f, 0.003f};
/// Of the triangles of the level before; otherwise a level isn't worth its memory.
constexpr float MostKept = 0.8f;

const float* FirstNumber(const std::vector<MeshVertex>& vertices) { return &vertices.front().position.x; }

void AddLevels(const std::vector<MeshVertex>& vertices, std::vector<Mesh::Level>& levels) {
    const float scale = meshopt_simplifyScale(FirstNumber(vertices), vertices.size(), sizeof(MeshVertex));
    for (const float wanted : Errors) {
        const std::vector<std::uint32_t>& finest = levels.front().corners;
        std::vector<std::uint32_t> corners(finest.size());
        float error = 0;
        corners.resize(meshopt_simplify(corners.data(), finest.data(), finest.size(), FirstNumber(vertices),
                                        vertices.size(), sizeof(MeshVertex), 0, wanted / scale, 0, &error));
        if (corners.empty() || float(corners.size()) > MostKept * float(levels.back().corners.size()))
            continue;
        meshopt_optimizeVertexCache(corners.data(), corners.data(), corners.size(), vertices.size());
        levels.push_back({std::move(corners), std::max(error * scale, levels.back().error)});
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
    for (const std::uint32_t corner : all)
        vertices[places[corner]].position = positions[corner];

    // Neighbours in the lists are neighbours in the mesh, so the device reads less.
    meshopt_optimizeVertexCache(corners.data(), corners.data(), corners.size(), vertices.size());
    vertices.resize(meshopt_optimizeVertexFetch(vertices.data(), corners.data(), corners.size(),
                                                vertices.data(), vertices.size(), sizeof(MeshVertex)));
    return std::make_shared<const Mesh>(std::move(vertices), std::vector<Mesh::Level>{{std::move(corners)}});
}

MeshRef Finished(const Mesh& mesh) {
    std::vector<MeshVertex> vertices = mesh.Vertices();
    for (MeshVertex& vertex : vertices)
        vertex.position -= mesh.Extent().Center();
    std::vector<Mesh::Level> levels = {mesh.Levels().front()};
    AddLevels(vertices, levels);
    return std::make_shared<const Mesh>(std::move(vertices), std::move(levels));
}

} // namespace Content
