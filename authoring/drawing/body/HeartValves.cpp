#include "authoring/drawing/body/HeartValves.h"

#include "authoring/drawing/body/Heart.h"
#include "authoring/drawing/shapes/Leaf.h"
#include "authoring/drawing/shapes/LeanTube.h"
#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Polygoniser.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

constexpr float Thickness = 0.08f;

vec2 Towards(float angle) { return {std::cos(angle), std::sin(angle)}; }

/// In the heart's space. The blood flows along `flow`; `towards` points at the first cusp.
struct Ring {
    const char* id;
    vec3 middle, flow, towards;
    float radius;
    int cusps;
    float firstHalf; // of the first cusp's share of the ring, in degrees; the others share the rest
    vec2 meeting{0}; // of all cusps, in parts of the radius

    /// From where to where a cusp hangs.
    vec2 Span(int cusp) const {
        const float first = glm::radians(firstHalf), each = (2 * Pi - 2 * first) / float(cusps - 1);
        return cusp == 0 ? vec2(-first, first) : first + each * vec2(cusp - 1, cusp);
    }

    /// From the middle in the ring's plane, and along the flow.
    vec3 At(vec2 beside, float height) const {
        const vec3 up = normalize(flow), front = normalize(towards - up * dot(towards, up));
        return HeartAt + middle + front * beside.x + cross(up, front) * beside.y + up * height;
    }
};

/// Through these places, each with its height over the ring's plane.
vec3 Over(const Ring& ring, const std::vector<vec3>& places, float along) {
    Curve line;
    for (const vec3& place : places)
        line.points.push_back(vec4(place, 0));
    const vec4 here = line.At(along);
    return ring.At(vec2(here), here.z);
}

/// Where cusps touch: from one end of a cusp's share over the common middle to the other. Two cusps meet in
/// an arch, three in a star.
vec2 Seam(const Ring& ring, vec2 span, float across) {
    const vec2 from = Towards(span.x), to = Towards(span.y);
    const vec2 arch =
        mix(from, to, (across + 1) / 2) + (ring.meeting - mix(from, to, 0.5f)) * (1 - across * across);
    const vec2 star = mix(ring.meeting, across < 0 ? from : to, std::abs(across));
    return ring.radius * (ring.cusps == 2 ? arch : star);
}

/// Where a pocket begins at the wall, from -1 to 1 across it.
float PocketFoot(float across) { return -0.8f + 1.2f * across * across; }

/// A pocket that bulges against the flow, with a firm edge that meets the others' in the middle.
vec3 Pocket(const Ring& ring, int cusp, vec2 at) {
    const vec2 span = ring.Span(cusp);
    const float across = (at.x * 2 - 1) * 0.985f, side = std::abs(across);
    const vec2 wall = Towards(mix(span.x, span.y, (across + 1) / 2)) * ring.radius,
               edge = Seam(ring, span, across) + Towards((span.x + span.y) / 2) * 0.05f;
    const float foot = PocketFoot(side), top = 0.10f + 0.28f * side * side + 0.07f * Hill(across, 0, 0.1f);
    return Over(ring,
                {{wall, foot},
                 {mix(wall, edge, 0.45f), mix(foot, top, 0.04f)},
                 {mix(wall, edge, 0.85f), mix(foot, top, 0.35f)},
                 {edge, top}},
                at.y);
}

/// A sail that bulges against the flow as far as the seam, where it leans on the next one. From there its
/// edge hangs down, scalloped, to be held by the chords.
vec3 Sail(const Ring& ring, int cusp, vec2 at) {
    const vec2 span = ring.Span(cusp);
    const float across = (at.x * 2 - 1) * 0.985f, middle = 1 - across * across;
    const vec2 wall = Towards(mix(span.x, span.y, (across + 1) / 2)) * ring.radius,
               seam = Seam(ring, span, across), back = wall - seam;
    const vec2 edge = seam + back * (0.045f / max(length(back), 0.05f));
    // The mitral valve's hind sail has three scallops.
    const float scallops = ring.cusps == 2 && cusp == 1 ? std::abs(std::cos(1.5f * Pi * across)) : 1;
    const float deep = 0.19f + 0.05f * middle - 0.04f * scallops;
    const float hem = 0.34f + 0.55f * std::sqrt(max(middle, 0.0f)) + 0.07f * std::cos(11 * across) * middle;
    const vec2 fold = back * (0.05f * std::sin(17 * across) * middle);
    return Over(ring,
                {{wall, 0},
                 {mix(wall, edge, 0.5f), 0.02f - 0.10f * middle * scallops},
                 {edge, deep},
                 {edge + back * 0.06f + fold, deep + hem * 0.55f},
                 {edge + back * 0.16f + fold, deep + hem}},
                at.y);
}

const Ring Tricuspid{"08310030", {-0.3f, -0.9f, 5.1f}, {0.8f, -0.2f, 0.55f}, {0.3f, 1, 0.2f}, 1.52f, 3,
                     68,         {-0.08f, 0.05f}},
    Mitral{"08320030", {2.35f, 0.85f, 1.45f}, {0.65f, -0.45f, 0.61f}, {-0.6f, 0.5f, 1}, 1.44f, 2, 62,
           {-0.22f, 0}};
const Ring Pulmonary{"08310040", {2.5f, 4.4f, 6.5f}, {0.1f, 1, -0.3f}, {0, 0, 1}, 1.04f, 3, 60},
    Aortic{"08320040", {1.2f, 1.8f, 4.35f}, {-0.5f, 1, 0.1f}, {0, 0, 1}, 1.05f, 3, 60};

/// A cone of muscle that grows out of a ventricle's wall, with chords to the sails.
struct Papillary {
    vec3 root, tip;
    float radius;
    float reach; // in degrees around the valve, to both sides: which edges it holds
    int chords;
};

struct PapillaryMuscles {
    const char* id;
    Chamber chamber;
    const Ring& valve;
    std::vector<Papillary> muscles;
};

const PapillaryMuscles Holders[] = {
    {"08310050",
     Chamber::RightVentricle,
     Tricuspid,
     {{{4.3f, -1.4f, 8.4f}, {2.5f, -1.0f, 7.3f}, 0.42f, 62, 7},
      {{3.0f, -3.5f, 6.7f}, {2.0f, -2.4f, 6.0f}, 0.42f, 75, 8}}},
    {"08320050",
     Chamber::LeftVentricle,
     Mitral,
     {{{6.9f, 0.0f, 5.4f}, {5.0f, 0.1f, 3.8f}, 0.60f, 82, 9},
      {{5.8f, -2.9f, 4.8f}, {4.4f, -1.6f, 3.4f}, 0.60f, 82, 9}}},
};

/// A cone of several cords that have grown together, with a few small heads.
class Fluted {
public:
    Fluted(const Papillary& muscle, Chamber chamber) : _muscle(muscle), _chamber(chamber) {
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
            _cords.push_back({{at(-0.45f, 0.85f, 0.55f), at(-0.1f, 0.75f, 0.55f), at(0.25f, 0.62f, 0.50f),
                               at(0.70f, 0.46f, 0.38f), at(length, 0.46f, 0.17f)}});
        }
    }

    float operator()(vec3 p) const {
        float all = 1e3f;
        for (const Curve& cord : _cords)
            all = Join(all, Around(p, cord, 10), 0.35f * _muscle.radius);
        return Overlap(all, RoomOfVentricle(_chamber, p) - 0.17f, 0.3f); // it ends in the wall
    }

    const std::vector<Curve>& Cords() const { return _cords; }

private:
    const Papillary& _muscle;
    Chamber _chamber;
    std::vector<Curve> _cords;
};

/// Where the valve's sails end, at this angle around it.
vec3 EdgeOf(const Ring& valve, float angle) {
    const float first = valve.Span(0).x;
    const float around = angle - 2 * Pi * std::floor((angle - first) / (2 * Pi)); // from there on
    int cusp = 0;
    while (cusp + 1 < valve.cusps && around > valve.Span(cusp).y)
        ++cusp;
    const vec2 span = valve.Span(cusp);
    return Sail(valve, cusp, {(around - span.x) / (span.y - span.x), 0.97f}) - HeartAt;
}

Part Grown(const Papillary& muscle, const Ring& valve, Chamber chamber) {
    const Fluted shape(muscle, chamber);
    const vec3 way = muscle.tip - muscle.root, reach(3 * muscle.radius);
    Part grown{
        Polygonise([&](vec3 p) { return shape(p); },
                   {glm::min(muscle.root, muscle.tip) - reach, glm::max(muscle.root, muscle.tip) + reach},
                   min(0.09f, 0.2f * muscle.radius), 2.0f),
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
        const auto addChord = [&](vec3 from, vec3 to, float thick, float thin) {
            grown.mesh.Append(
                MakeLeanTube({.path = {{vec4(from, thick), vec4(to, thin)}}, .around = 4, .exactness = 1}));
        };
        addChord(start, fork, 0.055f, 0.036f);
        for (const float side : {-0.07f, 0.07f})
            addChord(fork, EdgeOf(valve, angle + side), 0.034f, 0.026f);
    }
    grown.paint.resize(grown.mesh.points.size(), TendonColor(1));
    return grown;
}

/// Fibres that hold the sails in the heart's wall, all around them.
Mesh Annulus(const Ring& ring) {
    constexpr uint32_t Around = 5;
    constexpr int Pieces = 26;
    constexpr float Thickness = 0.13f;
    Mesh mesh;
    for (int i = 0; i <= Pieces; ++i) {
        const float angle = 2 * Pi * float(i) / Pieces;
        for (uint32_t k = 0; k < Around; ++k) {
            const vec2 beside = Towards(-2 * Pi * float(k) / Around) * Thickness;
            mesh.points.push_back(ring.At(Towards(angle) * (ring.radius + 0.6f * Thickness + beside.x),
                                          0.06f * std::cos(2 * angle) + beside.y));
        }
    }
    mesh.CloseRings(Around);
    return mesh;
}

/// The beginning of the great artery, which holds the pockets. Behind each of them its wall bulges.
Mesh Root(const Ring& ring) {
    constexpr float Wall = 0.07f, Bottom = -0.85f, Top = 0.62f, Bulge = 0.06f;
    const float share = 2 * Pi / float(ring.cusps);
    return RingLeaf(
        [&](vec2 at) {
            const float angle = 2 * Pi * at.x, height = mix(Bottom, Top, at.y);
            const float foot = PocketFoot(std::remainder(angle, share) / (0.5f * share));
            const float bulge =
                Bulge * smoothstep(foot, foot + 0.5f, height) * smoothstep(Top + 0.2f, 0.2f, height);
            return ring.At(Towards(angle) * (ring.radius + 0.5f * Wall + bulge), height);
        },
        Wall, 30, 6);
}

Mesh Cusps(const Ring& ring, vec3 (*cusp)(const Ring&, int, vec2), int columns, int rows) {
    Mesh mesh;
    for (int i = 0; i < ring.cusps; ++i)
        mesh.Append(Leaf([&](vec2 at) { return cusp(ring, i, at); }, Thickness, columns, rows));
    return mesh;
}

/// The line along which sails close is darker, and so are the pockets' grounds.
vec4 ColorOn(const Ring& ring, bool isSail, vec3 p) {
    const vec3 middle = ring.At({0, 0}, 0), from = p - middle;
    const vec2 beside(dot(from, ring.At({1, 0}, 0) - middle), dot(from, ring.At({0, 1}, 0) - middle));
    const float height = dot(from, ring.At({0, 0}, 1) - middle);
    if (!isSail)
        return {0.70f, 0.42f, 0.34f, 0.6f * smoothstep(0.1f, -0.7f, height)};
    float nearest = 1e9f;
    for (int cusp = 0; cusp < ring.cusps; ++cusp) {
        for (int i = -20; i <= 20; ++i)
            nearest = min(nearest, length(beside - Seam(ring, ring.Span(cusp), float(i) / 20)));
    }
    const float closing = smoothstep(0.28f, 0.06f, nearest) * smoothstep(0.5f, 0.35f, height);
    return {0.45f, 0.20f, 0.17f, 0.85f * closing};
}

} // namespace

Parts MakeHeartValves() {
    constexpr vec4 Red(0.77f, 0.25f, 0.21f, 0.8f), Blue(0.27f, 0.42f, 0.68f, 0.8f); // as the vessels
    Parts parts;
    for (const Ring& ring : {Tricuspid, Mitral}) {
        Part valve{Cusps(ring, Sail, 24, 12), Tissue::Ligament, ring.id};
        valve.mesh.Append(Annulus(ring));
        Paint(valve, [&](vec3 p) { return ColorOn(ring, true, p); });
        parts.push_back(std::move(valve));
    }
    for (const auto& [ring, color] : {std::pair(Pulmonary, Blue), std::pair(Aortic, Red)}) {
        Part valve{Cusps(ring, Pocket, 16, 9), Tissue::Ligament, ring.id};
        Paint(valve, [&](vec3 p) { return ColorOn(ring, false, p); });
        valve.mesh.Append(Root(ring));
        valve.paint.resize(valve.mesh.points.size(), color);
        parts.push_back(std::move(valve));
    }
    for (const PapillaryMuscles& holders : Holders) {
        Part all{{}, Tissue::Heart, holders.id};
        for (const Papillary& muscle : holders.muscles)
            Append(all, Grown(muscle, holders.valve, holders.chamber));
        all.mesh = all.mesh.Transformed(glm::translate(mat4(1), HeartAt));
        parts.push_back(std::move(all));
    }
    return parts;
}

} // namespace Drawing
