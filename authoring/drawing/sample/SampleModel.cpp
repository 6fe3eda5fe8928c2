#include "authoring/drawing/sample/SampleModel.h"

#include "authoring/body/PartModel.h"

#include <meshoptimizer.h>

namespace Drawing {

namespace {

/// How far a simpler mesh may lie beside the shape, in centimetres. Skin and brain are large; the face is
/// looked at from near.
float ErrorOf(const Part& part) {
    constexpr std::pair<std::string_view, float> Fine[] = {{"141", 0.01f}, {"031", 0.005f}};
    for (const auto& [group, error] : Fine) {
        if (part.id.starts_with(group))
            return error;
    }
    const Tissue tissue = part.tissue;
    if (tissue == Tissue::Skin || tissue == Tissue::Brain)
        return 0.06f;
    return tissue == Tissue::Muscle ? 0.03f : 0.022f;
}

std::vector<std::uint32_t> Simplified(const Mesh& mesh, float error) {
    std::vector<std::uint32_t> corners;
    for (const glm::uvec3& triangle : mesh.triangles)
        corners.insert(corners.end(), {triangle.x, triangle.y, triangle.z});
    const float* points = &mesh.points.front().x;
    const float scale = meshopt_simplifyScale(points, mesh.points.size(), sizeof(vec3));
    corners.resize(meshopt_simplify(corners.data(), corners.data(), corners.size(), points,
                                    mesh.points.size(), sizeof(vec3), 0, error / scale, 0, nullptr));
    return corners;
}

} // namespace

std::string ToSampleModel(const Part& part) {
    // The engine's world is left-handed.
    std::vector<Engine::MeshVertex> vertices;
    for (const vec3& point : part.mesh.points)
        vertices.push_back({point * vec3(-0.01f, 0.01f, 0.01f)});
    std::vector<std::uint32_t> corners = Simplified(part.mesh, ErrorOf(part));
    for (std::size_t i = 0; i < corners.size(); i += 3)
        std::swap(corners[i + 1], corners[i + 2]);
    return Content::ToModelFile({"N" + part.id, "", vec3(0),
                                 std::make_shared<const Engine::Mesh>(
                                     vertices, std::vector<Engine::Mesh::Level>{{std::move(corners)}})});
}

} // namespace Drawing
