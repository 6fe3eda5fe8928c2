#include "authoring/drawing/shapes/Hose.h"

#include "authoring/drawing/shapes/Leaf.h"

namespace Drawing {

namespace {

/// Across the path at each of its places, turning as little as it can.
class Frames {
public:
    explicit Frames(const Curve& path) {
        vec3 across(0.2f, -0.2f, 1);
        for (int i = 0; i <= Count; ++i) {
            const vec3 along = path.Direction(float(i) / Count);
            across = normalize(across - along * dot(across, along));
            _across.push_back(across);
        }
    }

    vec3 At(float t) const {
        const float place = Saturate(t) * Count;
        const int i = min(int(place), Count - 1);
        return normalize(mix(_across[std::size_t(i)], _across[std::size_t(i) + 1], place - float(i)));
    }

private:
    static constexpr int Count = 400;
    std::vector<vec3> _across;
};

/// A blind end is as round as the hose is thick.
float Rounding(const Hose& hose, float t) {
    float rounding = 1;
    const auto end = [&](float at) {
        const vec4 last = hose.path.At(at);
        const float away = length(vec3(hose.path.At(t)) - vec3(last)) / last.w;
        if (away < 1)
            rounding = min(rounding, std::sqrt(max(1 - (1 - away) * (1 - away), 0.0f)));
    };
    if (hose.isBlindAtStart)
        end(hose.from);
    if (hose.isBlindAtEnd)
        end(hose.to);
    return rounding;
}

} // namespace

Mesh MakeBandOnHose(const Hose& hose, float angle, float halfWidth, float thickness) {
    const Frames frames(hose.path);
    const auto surface = [&](vec2 at) {
        const float t = mix(hose.from, hose.to, at.y);
        const vec4 middle = hose.path.At(t);
        const vec3 along = hose.path.Direction(t), front = frames.At(t), side = cross(along, front);
        const float here = angle + (at.x * 2 - 1) * halfWidth / middle.w;
        const float radius = (middle.w - (hose.relief ? hose.relief(t, here) : 0)) * Rounding(hose, t);
        return vec3(middle) + (front * std::cos(here) + side * std::sin(here)) * radius;
    };
    return Leaf(surface, thickness, 2, hose.rings);
}

Mesh MakeHose(const Hose& hose) {
    constexpr float Narrowest = 0.02f;
    const Frames frames(hose.path);
    const uint32_t around = uint32_t(hose.around);
    Mesh mesh;
    const auto addRing = [&](float t, float wall) {
        const vec4 middle = hose.path.At(t);
        const vec3 along = hose.path.Direction(t), front = frames.At(t), side = cross(along, front);
        for (uint32_t i = 0; i < around; ++i) {
            const float angle = 2 * Pi * float(i) / float(around);
            const float relief = hose.relief ? hose.relief(t, angle) : 0;
            const float radius =
                max((middle.w - relief) * Rounding(hose, t) - wall, wall > 0 ? Narrowest : 1.5f * Narrowest);
            mesh.points.push_back(vec3(middle) + (front * std::cos(angle) + side * std::sin(angle)) * radius);
        }
    };
    // Out along the outer side and back along the inner one, which needs fewer rings.
    uint32_t rings = 0;
    for (int i = 0; i <= hose.rings; ++i, ++rings)
        addRing(mix(hose.from, hose.to, float(i) / float(hose.rings)), 0);
    const int inner = max(hose.rings * 2 / 3, 2);
    for (int i = inner; i >= 0; --i, ++rings)
        addRing(mix(hose.from, hose.to, float(i) / float(inner)), hose.wall);
    for (uint32_t ring = 0; ring < rings; ++ring) {
        const uint32_t here = ring * around, next = (ring + 1) % rings * around;
        for (uint32_t i = 0; i < around; ++i) {
            const uint32_t beside = (i + 1) % around;
            mesh.triangles.push_back({here + i, here + beside, next + beside});
            mesh.triangles.push_back({here + i, next + beside, next + i});
        }
    }
    mesh.normals.resize(mesh.points.size());
    mesh.SmoothNormals();
    return mesh;
}

} // namespace Drawing
