#include "authoring/drawing/body/HeartValves.h"

#include "authoring/drawing/body/Heart.h"
#include "authoring/drawing/shapes/Leaf.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

constexpr float Thickness = 0.08f;

/// In the heart's space. The blood flows along `flow`; `towards` points at the first cusp.
struct Ring {
    const char* id;
    vec3 middle, flow, towards;
    float radius;
    int cusps;

    float HalfCusp() const { return Pi / float(cusps); }

    /// From the middle in the ring's plane, and along the flow.
    vec3 At(vec2 beside, float height) const {
        const vec3 up = normalize(flow), front = normalize(towards - up * dot(towards, up));
        return HeartAt + middle + front * beside.x + cross(up, front) * beside.y + up * height;
    }
};

vec2 Towards(float angle) { return {std::cos(angle), std::sin(angle)}; }

/// A pocket between the artery's wall and a free edge that meets the others in the middle.
vec3 Pocket(const Ring& ring, float turn, vec2 at) {
    const float across = (at.x * 2 - 1) * 0.97f, side = std::abs(across);
    const vec2 atWall = Towards(turn + across * ring.HalfCusp()) * ring.radius;
    const vec2 atEdge = Towards(turn + (across < 0 ? -0.97f : 0.97f) * ring.HalfCusp()) * ring.radius * side +
                        Towards(turn) * 0.04f;
    const float wallHeight = -0.8f + 1.2f * side * side, edgeHeight = 0.1f + 0.3f * side;
    return ring.At(mix(atWall, atEdge, std::pow(at.y, 0.8f)), mix(wallHeight, edgeHeight, at.y * at.y));
}

/// A sail that hangs from the ring and nearly meets the others at its tip.
vec3 Sail(const Ring& ring, float turn, vec2 at) {
    constexpr float Length = 1.9f;
    const float across = (at.x * 2 - 1) * 0.97f;
    const float longest = Length * (0.4f + 0.6f * std::pow(1 - across * across, 0.8f));
    const float height = at.y * longest;
    const float reach = ring.radius * (1 - 0.72f * std::pow(height / Length, 0.8f));
    return ring.At(Towards(turn + across * ring.HalfCusp()) * reach, height);
}

const Ring Tricuspid{"08310030", {-0.3f, -0.9f, 5.1f}, {0.8f, -0.2f, 0.55f}, {0.3f, 1, 0.2f}, 1.52f, 3},
    Mitral{"08320030", {2.35f, 0.85f, 1.45f}, {0.65f, -0.45f, 0.61f}, {-0.6f, 0.5f, 1}, 1.44f, 2};
const Ring Pulmonary{"08310040", {2.5f, 4.4f, 6.5f}, {0, 1, -0.1f}, {0, 0, 1}, 1.14f, 3},
    Aortic{"08320040", {1.2f, 1.8f, 4.35f}, {-0.5f, 1, 0.1f}, {0, 0, 1}, 1.14f, 3};

/// A cone of muscle that grows out of a ventricle's wall, with chords to the sails.
struct Papillary {
    vec3 root, tip;
    float radius;
    std::vector<vec3> chords; // where they end
};

struct PapillaryMuscles {
    const char* id;
    std::vector<Papillary> muscles;
};

const PapillaryMuscles Holders[] = {
    {"08310050",
     {{{4.0f, -1.3f, 8.3f},
       {2.2f, -1.0f, 7.5f},
       0.34f,
       {{1.2f, -0.4f, 6.2f}, {1.2f, -1.0f, 6.3f}, {1.0f, -0.6f, 5.7f}}},
      {{2.6f, -3.6f, 6.6f}, {1.7f, -2.3f, 6.0f}, 0.38f, {{0.9f, -1.6f, 5.7f}, {1.0f, -1.4f, 6.0f}}},
      {{1.3f, 0.5f, 6.0f}, {1.2f, 0.2f, 6.3f}, 0.22f, {{1.0f, -0.3f, 6.0f}}}}},
    {"08320050",
     {{{6.6f, 0.0f, 5.2f},
       {5.0f, 0.0f, 3.9f},
       0.55f,
       {{3.8f, 0.3f, 2.5f}, {3.5f, 0.5f, 2.7f}, {3.7f, 0.1f, 2.8f}, {3.4f, 0.2f, 3.0f}}},
      {{5.4f, -2.6f, 4.4f},
       {4.3f, -1.6f, 3.4f},
       0.55f,
       {{3.6f, -0.2f, 2.2f}, {3.3f, -0.4f, 2.4f}, {3.4f, -0.3f, 2.8f}, {3.2f, -0.1f, 2.9f}}}}},
};

Part Grown(const Papillary& muscle) {
    const vec3 way = muscle.tip - muscle.root;
    const auto body = [&](float share, float thickness) {
        return vec4(muscle.root + way * share, muscle.radius * thickness);
    };
    const Curve course{
        {body(0.05f, 1.3f), body(0.25f, 1.1f), body(0.55f, 0.9f), body(0.85f, 0.62f), body(1.05f, 0.22f)}};
    const auto halfSize = [&](float t) { return vec2(course.At(t).w); };
    // It grows together of several cords.
    const auto cords = [](float t, float angle) {
        return 0.10f * std::sin(3 * angle + 1.5f * t) * (1 - 0.5f * t);
    };
    Part grown{
        Sweep(course, {.halfSize = halfSize, .rings = 16, .around = 18, .relief = cords, .endLength = 0.5f}),
        Tissue::Heart};
    Paint(grown, [&](vec3 p) {
        const float along = dot(p - muscle.root, way) / dot(way, way);
        return vec4(vec3(TendonColor(1)), 0.85f * smoothstep(0.75f, 1.05f, along));
    });
    for (const vec3& end : muscle.chords) { // each starts on the muscle's shoulder and forks before the sail
        const vec3 start = muscle.tip - way * 0.12f + (end - muscle.tip) * 0.05f,
                   fork = mix(start, end, 0.6f);
        const vec3 aside = 0.16f * normalize(cross(end - start, way));
        grown.mesh.Append(Tube({{vec4(start, 0.075f), vec4(fork, 0.04f)}}, 4, 6));
        for (const float side : {-1.0f, 1.0f})
            grown.mesh.Append(Tube({{vec4(fork, 0.035f), vec4(end + aside * side, 0.03f)}}, 3, 5));
    }
    grown.paint.resize(grown.mesh.points.size(), TendonColor(1));
    return grown;
}

Mesh Valve(const Ring& ring, vec3 (*cusp)(const Ring&, float, vec2)) {
    Mesh mesh;
    for (int i = 0; i < ring.cusps; ++i) {
        const float turn = 2 * ring.HalfCusp() * float(i);
        mesh.Append(Leaf([&](vec2 at) { return cusp(ring, turn, at); }, Thickness, 14, 8));
    }
    return mesh;
}

} // namespace

Parts MakeHeartValves() {
    Parts parts;
    for (const Ring& ring : {Tricuspid, Mitral})
        parts.push_back({Valve(ring, Sail), Tissue::Ligament, ring.id});
    for (const Ring& ring : {Pulmonary, Aortic})
        parts.push_back({Valve(ring, Pocket), Tissue::Ligament, ring.id});
    for (const PapillaryMuscles& holders : Holders) {
        Part all{{}, Tissue::Heart, holders.id};
        for (const Papillary& muscle : holders.muscles) {
            const Part grown = Grown(muscle);
            all.mesh.Append(grown.mesh);
            all.paint.insert(all.paint.end(), grown.paint.begin(), grown.paint.end());
        }
        all.mesh = all.mesh.Transformed(glm::translate(mat4(1), HeartAt));
        parts.push_back(std::move(all));
    }
    return parts;
}

} // namespace Drawing
