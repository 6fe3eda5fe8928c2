#include "authoring/drawing/sample/SampleModel.h"

#include "authoring/body/PartModel.h"
#include "authoring/drawing/body/Skin.h"

#include <meshoptimizer.h>

namespace Drawing {

namespace {

/// From corner to corner.
float ExtentOf(const Mesh& mesh) {
    vec3 low = mesh.points.front(), high = low;
    for (const vec3& point : mesh.points) {
        low = glm::min(low, point);
        high = glm::max(high, point);
    }
    return length(high - low);
}

float LargestErrorOf(Tissue tissue) {
    switch (tissue) {
    case Tissue::Bone:
    case Tissue::Tooth:
    case Tissue::Cartilage:
        return 0.025f;
    case Tissue::Heart: // cords and combs on its inside
        return 0.028f;
    case Tissue::Muscle:
        return 0.035f;
    default:
        return 0.06f;
    }
}

/// How far a simpler mesh may lie beside the shape, in centimetres. Large parts are seen from further away.
float ErrorOf(const Part& part) {
    constexpr std::size_t MostOfTwigs = 20'000;
    const bool isPipe =
        part.tissue == Tissue::Artery || part.tissue == Tissue::Vein || part.tissue == Tissue::Nerve;
    if (isPipe && part.mesh.triangles.size() < MostOfTwigs)
        return 0.006f;              // thin, and drawn with few triangles
    if (part.id.starts_with("031")) // the face is looked at from near
        return 0.005f;
    return min(0.0075f * std::pow(ExtentOf(part.mesh), 0.7f), LargestErrorOf(part.tissue));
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
    return Content::ToModelFile(
        {"N" + part.id, "", vec3(0), std::make_shared<const Engine::Mesh>(vertices, std::move(corners))});
}

} // namespace Drawing
