#include "authoring/drawing/sample/SampleModel.h"

#include "authoring/body/PartModel.h"
#include "authoring/drawing/body/Skin.h"

#include <meshoptimizer.h>

namespace Drawing {

namespace {

/// How far a simpler mesh may lie beside the shape, in centimetres. Skin and brain are large; the face is
/// looked at from near.
float ErrorOf(const Part& part) {
    constexpr std::pair<std::string_view, float> Fine[] = {
        {"141", 0.01f},     {"031", 0.005f},    {"08", 0.028f},      {"092", 0.012f},
        {"093", 0.045f},    {"1113001", 0.02f}, {"111", 0.03f},      {"1143005", 0.04f},
        {"1143102", 0.06f}, {"1143103", 0.06f}, {"114", 0.045f},     {"115", 0.045f},
        {"133", 0.06f},     {"1352", 0.02f},    {"1353501", 0.025f}, {"1353", 0.035f}};
    for (const auto& [group, error] : Fine) {
        if (part.id.starts_with(group))
            return error;
    }
    const Tissue tissue = part.tissue;
    if (tissue == Tissue::Skin || tissue == Tissue::Brain)
        return 0.06f;
    const bool isSoft = tissue == Tissue::Muscle || tissue == Tissue::Organ || tissue == Tissue::Airway ||
                        tissue == Tissue::Heart;
    return isSoft ? 0.03f : 0.022f;
}

/// Of the triangles whose middles `isChosen` takes. Where others follow, the edge stays as it is.
std::vector<std::uint32_t> Simplified(const Mesh& mesh, float error,
                                      const std::function<bool(vec3)>& isChosen = nullptr) {
    std::vector<std::uint32_t> corners;
    for (const glm::uvec3& triangle : mesh.triangles) {
        const vec3 sum = mesh.points[triangle.x] + mesh.points[triangle.y] + mesh.points[triangle.z];
        if (!isChosen || isChosen(sum / 3.0f))
            corners.insert(corners.end(), {triangle.x, triangle.y, triangle.z});
    }
    const float* points = &mesh.points.front().x;
    const float scale = meshopt_simplifyScale(points, mesh.points.size(), sizeof(vec3));
    corners.resize(meshopt_simplify(corners.data(), corners.data(), corners.size(), points,
                                    mesh.points.size(), sizeof(vec3), 0, error / scale,
                                    isChosen ? meshopt_SimplifyLockBorder : 0, nullptr));
    return corners;
}

std::vector<std::uint32_t> CornersOf(const Part& part) {
    if (part.tissue != Tissue::Skin)
        return Simplified(part.mesh, ErrorOf(part));
    constexpr float HeadError = 0.024f;
    std::vector<std::uint32_t> corners = Simplified(part.mesh, HeadError, IsHead);
    const std::vector<std::uint32_t> rest =
        Simplified(part.mesh, ErrorOf(part), [](vec3 p) { return !IsHead(p); });
    corners.insert(corners.end(), rest.begin(), rest.end());
    return corners;
}

} // namespace

std::string ToSampleModel(const Part& part) {
    // The engine's world is left-handed.
    std::vector<Engine::MeshVertex> vertices;
    for (const vec3& point : part.mesh.points)
        vertices.push_back({point * vec3(-0.01f, 0.01f, 0.01f)});
    std::vector<std::uint32_t> corners = CornersOf(part);
    for (std::size_t i = 0; i < corners.size(); i += 3)
        std::swap(corners[i + 1], corners[i + 2]);
    return Content::ToModelFile({"N" + part.id, "", vec3(0),
                                 std::make_shared<const Engine::Mesh>(
                                     vertices, std::vector<Engine::Mesh::Level>{{std::move(corners)}})});
}

} // namespace Drawing
