#include "authoring/drawing/body/HeartValves.h"

#include "authoring/drawing/body/Heart.h"
#include "authoring/drawing/shapes/Leaf.h"
#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Polygoniser.h"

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

/// Where a pocket begins at the wall, from -1 to 1 across it.
float PocketFoot(float across) { return -0.8f + 1.2f * across * across; }

/// A pocket between the artery's wall and a free edge that meets the others in the middle.
vec3 Pocket(const Ring& ring, float turn, vec2 at) {
    const float across = (at.x * 2 - 1) * 0.97f, side = std::abs(across);
    const vec2 atWall = Towards(turn + across * ring.HalfCusp()) * ring.radius;
    const vec2 atEdge = Towards(turn + (across < 0 ? -0.97f : 0.97f) * ring.HalfCusp()) * ring.radius * side +
                        Towards(turn) * 0.04f;
    const float wallHeight = PocketFoot(side), edgeHeight = 0.1f + 0.3f * side;
    return ring.At(mix(atWall, atEdge, std::pow(at.y, 0.8f)), mix(wallHeight, edgeHeight, at.y * at.y));
}

/// A sail that hangs from the ring and nearly meets the others at its tip. Its edge is scalloped and thicker
/// folds run down to where the chords hold it.
vec3 Sail(const Ring& ring, float turn, vec2 at) {
    constexpr float Length = 1.9f;
    const float across = at.x * 2 - 1, angle = turn + across * ring.HalfCusp();
    const float scallop = 0.10f * std::cos(9 * across) * (1 - across * across);
    const float longest = Length * (0.32f + 0.64f * std::pow(1 - across * across, 0.65f) + scallop);
    const float height = at.y * longest;
    const float reach = ring.radius * (1 - 0.70f * std::pow(height / Length, 0.85f)) +
                        at.y * at.y * 0.07f * std::sin(13 * angle);
    return ring.At(Towards(angle) * reach, height);
}

const Ring Tricuspid{"08310030", {-0.3f, -0.9f, 5.1f}, {0.8f, -0.2f, 0.55f}, {0.3f, 1, 0.2f}, 1.52f, 3},
    Mitral{"08320030", {2.35f, 0.85f, 1.45f}, {0.65f, -0.45f, 0.61f}, {-0.6f, 0.5f, 1}, 1.44f, 2};
const Ring Pulmonary{"08310040", {2.5f, 4.4f, 6.5f}, {0, 1, -0.1f}, {0, 0, 1}, 1.06f, 3},
    Aortic{"08320040", {1.2f, 1.8f, 4.35f}, {-0.5f, 1, 0.1f}, {0, 0, 1}, 1.14f, 3};

/// A cone of muscle that grows out of a ventricle's wall, with chords to the sails.
struct Papillary {
    vec3 root, tip;
    float radius;
    float reach; // in degrees around the valve, to both sides: which edges it holds
    int chords;
};

struct PapillaryMuscles {
    const char* id;
    const Ring& valve;
    std::vector<Papillary> muscles;
};

const PapillaryMuscles Holders[] = {
    {"08310050",
     Tricuspid,
     {{{4.3f, -1.4f, 8.4f}, {2.5f, -1.0f, 7.3f}, 0.42f, 62, 7},
      {{3.0f, -3.5f, 6.7f}, {2.0f, -2.4f, 6.0f}, 0.42f, 58, 6},
      {{1.9f, 0.9f, 6.0f}, {1.4f, 0.45f, 6.1f}, 0.20f, 36, 3}}},
    {"08320050",
     Mitral,
     {{{6.9f, 0.0f, 5.4f}, {5.0f, 0.1f, 3.8f}, 0.60f, 82, 9},
      {{5.8f, -2.9f, 4.8f}, {4.4f, -1.6f, 3.4f}, 0.60f, 82, 9}}},
};

/// Several cords that come out of the wall side by side, grow together and end in a few small heads.
class Fluted {
public:
    explicit Fluted(const Papillary& muscle) : _muscle(muscle) {
        constexpr int Cords = 6;
        const vec3 way = muscle.tip - muscle.root, aside = normalize(cross(way, vec3(0.3f, 1, 0.2f))),
                   other = normalize(cross(way, aside));
        for (int i = 0; i < Cords; ++i) {
            const float angle = 2 * Pi * (float(i) + 0.4f * Random(i, int(muscle.radius * 100), 7)) / Cords;
            const float length = 0.82f + 0.22f * Random(i, int(muscle.root.y * 10), 8);
            const vec3 out = (aside * std::cos(angle) + other * std::sin(angle)) * muscle.radius;
            const auto at = [&](float along, float beside, float thickness) {
                return vec4(muscle.root + way * along + out * beside, muscle.radius * thickness);
            };
            _cords.push_back({{at(-0.45f, 0.30f, 0.16f), at(-0.10f, 0.85f, 0.40f), at(0.28f, 0.80f, 0.50f),
                               at(0.70f, 0.48f, 0.36f), at(length, 0.40f, 0.17f)}});
        }
    }

    float operator()(vec3 p) const {
        float all = 1e3f;
        for (const Curve& cord : _cords)
            all = Join(all, Around(p, cord, 10), 0.9f * _muscle.radius);
        return Overlap(all, HeartSurface(HeartAt + p) + 0.3f, 0.1f); // the roots stay within the wall
    }

    const std::vector<Curve>& Cords() const { return _cords; }

private:
    const Papillary& _muscle;
    std::vector<Curve> _cords;
};

/// Where the valve's sails end, at this angle around it.
vec3 EdgeOf(const Ring& valve, float angle) {
    const float whole = 2 * valve.HalfCusp(), cusp = std::round(angle / whole);
    return Sail(valve, cusp * whole, {(angle / whole - cusp) + 0.5f, 0.97f}) - HeartAt;
}

Part Grown(const Papillary& muscle, const Ring& valve) {
    const Fluted shape(muscle);
    const vec3 way = muscle.tip - muscle.root, reach(3 * muscle.radius);
    Part grown{
        Polygonise([&](vec3 p) { return shape(p); },
                   {glm::min(muscle.root, muscle.tip) - reach, glm::max(muscle.root, muscle.tip) + reach},
                   min(0.09f, 0.2f * muscle.radius)),
        Tissue::Heart};
    Paint(grown, [&](vec3 p) {
        const float along = dot(p - muscle.root, way) / dot(way, way);
        return vec4(vec3(TendonColor(1)), 0.85f * smoothstep(0.72f, 1.0f, along));
    });
    const vec3 front = valve.At({1, 0}, 0) - valve.At({0, 0}, 0),
               left = valve.At({0, 1}, 0) - valve.At({0, 0}, 0);
    const vec3 from = muscle.tip - valve.middle;
    const float towards = std::atan2(dot(from, left), dot(from, front));
    for (int i = 0; i < muscle.chords; ++i) { // each starts on a head and forks before the sail
        const float place = muscle.chords > 1 ? 2 * float(i) / float(muscle.chords - 1) - 1 : 0;
        const float angle = towards + glm::radians(muscle.reach) * place;
        const vec3 start(shape.Cords()[std::size_t(i) % shape.Cords().size()].points.back());
        const vec3 fork = mix(start, EdgeOf(valve, angle), 0.62f);
        grown.mesh.Append(Tube({{vec4(start, 0.055f), vec4(fork, 0.034f)}}, 3, 6));
        for (const float side : {-0.07f, 0.07f})
            grown.mesh.Append(Tube({{vec4(fork, 0.03f), vec4(EdgeOf(valve, angle + side), 0.026f)}}, 2, 5));
    }
    grown.paint.resize(grown.mesh.points.size(), TendonColor(1));
    return grown;
}

/// A ring of fibres holds the cusps in the heart's wall. `edge` tells where it ends downstream.
Mesh Annulus(const Ring& ring, float width, float low, const std::function<float(float angle)>& edge) {
    constexpr uint32_t Around = 36;
    const float inside = ring.radius - 0.02f, outside = inside + width;
    Mesh mesh;
    for (uint32_t i = 0; i <= Around; ++i) {
        const float angle = 2 * Pi * float(i) / Around, high = edge(angle);
        for (const vec2& corner : {vec2(inside, low), {inside, high}, {outside, high}, {outside, low}})
            mesh.points.push_back(ring.At(Towards(angle) * corner.x, corner.y));
    }
    mesh.CloseRings(4);
    return mesh;
}

/// Like a crown, along the edges at which the pockets hang.
Mesh Crown(const Ring& ring) {
    return Annulus(ring, 0.1f, -1.1f, [&](float angle) {
        const float whole = 2 * ring.HalfCusp();
        return 0.08f + PocketFoot(std::remainder(angle, whole) / ring.HalfCusp());
    });
}

Mesh Valve(const Ring& ring, vec3 (*cusp)(const Ring&, float, vec2)) {
    Mesh mesh = cusp == Sail ? Annulus(ring, 0.2f, -0.22f, [](float) { return 0.1f; }) : Crown(ring);
    for (int i = 0; i < ring.cusps; ++i) {
        const float turn = 2 * ring.HalfCusp() * float(i);
        mesh.Append(Leaf([&](vec2 at) { return cusp(ring, turn, at); }, Thickness, 20, 8));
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
        for (const Papillary& muscle : holders.muscles)
            Append(all, Grown(muscle, holders.valve));
        all.mesh = all.mesh.Transformed(glm::translate(mat4(1), HeartAt));
        parts.push_back(std::move(all));
    }
    return parts;
}

} // namespace Drawing
