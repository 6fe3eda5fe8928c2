#include "authoring/drawing/shapes/Hose.h"

#include "authoring/drawing/shapes/Leaf.h"

namespace Drawing {

namespace {

/// Across the path at each of its places, turning as little as it can besides the hose's own twist.
class Frames {
public:
    explicit Frames(const Hose& hose) {
        vec3 across(0.2f, -0.2f, 1);
        for (int i = 0; i <= Count; ++i) {
            const float t = float(i) / Count, twist = hose.twist ? hose.twist(t) : 0;
            const vec3 along = hose.path.Direction(t);
            across = normalize(across - along * dot(across, along));
            _across.push_back(across * std::cos(twist) + cross(along, across) * std::sin(twist));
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
    constexpr int Steps = 1000;
    constexpr float Folded = 0.1f, RoomForTurn = 3; // in centimetres
    struct Place {
        vec3 one, other, along; // its edges, and the path's direction
        float station;          // grows faster in bends, which need more rows
    };
    const Frames frames(hose);
    const Wire path(hose.path, 200);
    std::vector<Place> places;
    for (int i = 0; i <= Steps; ++i) {
        const float t = mix(hose.from, hose.to, float(i) / Steps);
        const vec4 middle = hose.path.At(t);
        const vec3 along = hose.path.Direction(t), front = frames.At(t), side = cross(along, front);
        const auto onWall = [&](float here) {
            const float radius = (middle.w - (hose.relief ? hose.relief(t, here) : 0)) * Rounding(hose, t);
            return vec3(middle) + (front * std::cos(here) + side * std::sin(here)) * radius;
        };
        const vec3 place = onWall(angle);
        if (path.Distance(place) < length(place - vec3(middle)) - middle.w - Folded)
            continue; // a sharp bend folds the wall inwards there
        const float half = halfWidth / middle.w;
        places.push_back({onWall(angle - half), onWall(angle + half), along, 0});
        if (places.size() > 1) {
            const Place& last = places[places.size() - 2];
            places.back().station = last.station + length(places.back().one - last.one) +
                                    RoomForTurn * length(along - last.along);
        }
    }
    const auto surface = [&](vec2 at) {
        const float station = at.y * places.back().station;
        const auto next = std::ranges::lower_bound(places, station, {}, &Place::station);
        const Place& last = next == places.begin() ? *next : *(next - 1);
        const float part = (station - last.station) / max(next->station - last.station, 1e-6f);
        return mix(mix(last.one, next->one, part), mix(last.other, next->other, part), at.x);
    };
    return Leaf(surface, thickness, 2, hose.rings);
}

Mesh MakeHose(const Hose& hose) {
    constexpr float Narrowest = 0.02f;
    const Frames frames(hose);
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
