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

/// Breastbone, shoulder and knee: large forms whose light shows every plane.
bool IsAtLargeJoint(std::string id) {
    if (id == "01330010")
        return true;
    id[3] = '2'; // the right ones too
    constexpr std::string_view Bones[] = {"01620010", "01620020", "01620030",
                                          "01720190", "01720210", "01720290"};
    return std::ranges::find(Bones, id) != std::end(Bones);
}

/// How far a simpler mesh may lie beside the shape, in centimetres. Large parts are seen from further away.
float ErrorOf(const Part& part) {
    constexpr std::size_t MostOfTwigs = 20'000;
    const bool isPipe =
        part.tissue == Tissue::Artery || part.tissue == Tissue::Vein || part.tissue == Tissue::Nerve;
    if (isPipe && part.mesh.triangles.size() < MostOfTwigs)
        return 0.006f; // thin, and drawn with few triangles
    const bool isOfSkull = part.id.starts_with("011"), isOfEye = part.id.starts_with("141");
    if (isOfSkull || isOfEye) // soft forms, and circles that stay round
        return isOfSkull ? 0.017f : 0.001f;
    const bool isOfFace = part.id.starts_with("031");
    if (isOfFace) // it is looked at from near
        return 0.005f;
    if (IsAtLargeJoint(part.id))
        return 0.018f;
    return min(0.0075f * std::pow(ExtentOf(part.mesh), 0.7f), LargestErrorOf(part.tissue));
}

/// Of the triangles whose middles `isChosen` takes. Where others follow, the edge stays as it is.
std::vector<std::uint32_t> Simplified(const Mesh& mesh, float error,
                                      const std::function<bool(vec3)>& isChosen = nullptr) {
    constexpr std::uint32_t Unknown = ~0u;
    // Only their own points: errors are measured in parts of the whole extent, and not below 0.03 percent.
    std::vector<std::uint32_t> corners, own, places(mesh.points.size(), Unknown);
    std::vector<vec3> points;
    for (const glm::uvec3& triangle : mesh.triangles) {
        const vec3 sum = mesh.points[triangle.x] + mesh.points[triangle.y] + mesh.points[triangle.z];
        if (isChosen && !isChosen(sum / 3.0f))
            continue;
        for (int i = 0; i < 3; ++i) {
            std::uint32_t& place = places[triangle[i]];
            if (place == Unknown) {
                place = std::uint32_t(points.size());
                points.push_back(mesh.points[triangle[i]]);
                own.push_back(triangle[i]);
            }
            corners.push_back(place);
        }
    }
    const float scale = meshopt_simplifyScale(&points.front().x, points.size(), sizeof(vec3));
    corners.resize(meshopt_simplify(corners.data(), corners.data(), corners.size(), &points.front().x,
                                    points.size(), sizeof(vec3), 0, error / scale,
                                    isChosen ? meshopt_SimplifyLockBorder : 0, nullptr));
    for (std::uint32_t& corner : corners)
        corner = own[corner];
    return corners;
}

std::vector<std::uint32_t> CornersOf(const Part& part) {
    if (part.tissue != Tissue::Skin)
        return Simplified(part.mesh, ErrorOf(part));
    // The nearer one looks, the more they hold. Balls cut the surface squarely, which planes don't
    // everywhere.
    const auto ZoneOf = [](vec3 p) {
        if (IsOnBreast(p))
            return 6;
        const vec3 left = OnLeft(p);
        if (left.y < 10)
            return left.z + 0.53f * left.x > 19.8f ? 5 : 4;
        if (length(left - vec3(30.5f, 76.8f, 5.8f)) < 10)
            return left.y < 73.4f || left.x > 34.4f ? 5 : 4; // nails or the rest of a hand
        const float away = length(p - HeadAt + vec3(0, 4.7f, 1.6f));
        return away > 32 ? 0 : away > 15.5f ? 1 : p.z < HeadAt.z + 6.5f ? 2 : 3;
    };
    const float errors[] = {0.032f, 0.022f, 0.006f, 0.0025f, 0.015f, 0.008f, 0.012f};
    std::vector<std::uint32_t> corners;
    for (int zone = 0; zone < int(std::size(errors)); ++zone) {
        const std::vector<std::uint32_t> more =
            Simplified(part.mesh, errors[zone], [&](vec3 p) { return ZoneOf(p) == zone; });
        corners.insert(corners.end(), more.begin(), more.end());
    }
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
