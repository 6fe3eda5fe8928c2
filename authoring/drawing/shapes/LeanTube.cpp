#include "authoring/drawing/shapes/LeanTube.h"

namespace Drawing {

namespace {

/// The next place where a ring is needed: where the path has turned, or has left the straight line.
float NextRing(const Curve& path, float from, float step, float thickness, float exactness) {
    // Bends of thick ones are seen more.
    const float leastCosine = 1 - max(0.21f - 0.55f * thickness, 0.035f) / (exactness * exactness);
    const float tolerance = min(0.02f + 0.3f * thickness, 0.06f) / exactness;
    const vec3 start(path.At(from)), direction = path.Direction(from);
    float reached = min(from + step, 1.0f);
    for (float t = reached; t < 1; t += step) {
        const vec3 way = vec3(path.At(t)) - start, middle = vec3(path.At((from + t) / 2)) - start;
        const vec3 along = normalize(way);
        const float aside = length(middle - along * dot(middle, along));
        if (aside > tolerance || dot(path.Direction(t), direction) < leastCosine)
            return reached;
        reached = t;
    }
    return 1;
}

std::vector<float> PlacesOfRings(const Curve& path, float thickness, float exactness) {
    constexpr int StepsBetweenPoints = 6;
    const float step = 1 / float(StepsBetweenPoints * (path.points.size() - 1));
    std::vector<float> places{0};
    while (places.back() < 1)
        places.push_back(NextRing(path, places.back(), step, thickness, exactness));
    return places;
}

} // namespace

Mesh LeanTube(const Curve& path, const std::function<float(float t)>& radius, int around, float exactness,
              float hollowFrom) {
    const std::vector<float> places = PlacesOfRings(path, radius(0.5f), exactness);
    const uint32_t sides = uint32_t(around);
    Mesh mesh;
    vec3 across(0.31f, 0.53f, 0.79f);
    const auto addRing = [&](float t, float share) {
        const vec3 along = path.Direction(t), centre(path.At(t));
        across = normalize(across - along * dot(across, along));
        for (uint32_t i = 0; i < sides; ++i) {
            const float angle = 2 * Pi * float(i) / float(sides);
            const vec3 out = across * std::cos(angle) + cross(along, across) * std::sin(angle);
            mesh.points.push_back(centre + out * radius(t) * share);
        }
    };
    constexpr float Mouth = 0.72f, MouthDepth = 1.6f, TipHeight = 0.7f; // in parts of the radius
    const bool isHollow[] = {radius(0) >= hollowFrom, radius(1) >= hollowFrom};
    if (isHollow[0])
        addRing(0, Mouth);
    for (const float t : places)
        addRing(t, 1);
    if (isHollow[1])
        addRing(1, Mouth);
    const uint32_t start = uint32_t(mesh.points.size()), end = start + 1, last = start - sides;
    const auto tip = [&](int i) { return radius(float(i)) * (isHollow[i] ? -MouthDepth : TipHeight); };
    mesh.points.push_back(vec3(path.At(0)) - path.Direction(0) * tip(0));
    mesh.points.push_back(vec3(path.At(1)) + path.Direction(1) * tip(1));
    for (uint32_t i = 0; i < sides; ++i) {
        const uint32_t next = (i + 1) % sides;
        mesh.triangles.push_back({start, next, i});
        for (uint32_t ring = 0; ring < last; ring += sides) {
            mesh.triangles.push_back({ring + i, ring + next, ring + next + sides});
            mesh.triangles.push_back({ring + i, ring + next + sides, ring + i + sides});
        }
        mesh.triangles.push_back({end, last + i, last + next});
    }
    mesh.SmoothNormals();
    return mesh;
}

} // namespace Drawing
