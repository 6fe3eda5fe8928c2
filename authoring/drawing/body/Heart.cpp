#include "authoring/drawing/body/Heart.h"

#include "authoring/drawing/body/HeartValves.h"
#include "authoring/drawing/body/HeartVessels.h"
#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Sampled.h"
#include "authoring/drawing/shapes/Sheet.h"

namespace Drawing {

namespace {

/// Of the left ventricle, from its base to its tip.
const vec3 LongAxis = normalize(vec3(0.65f, -0.58f, 0.50f));
constexpr vec3 LeftMiddle(4.1f, -0.5f, 4.0f);
constexpr float BaseAt = -3.1f; // along the axis

constexpr Bounds Room{{-4.5f, -5.5f, -2.5f}, {9, 7, 10.5f}}; // in the heart's space

float AlongAxis(vec3 q) { return dot(q - LeftMiddle, LongAxis); }

/// Below 0 above the face with which the heart rests on the diaphragm.
float RestingFace(vec3 q) {
    static const vec3 down = normalize(vec3(-0.13f, -1, -0.26f));
    return dot(q - vec3(2.6f, -3.55f, 6.8f), down);
}

float Spindle(vec3 q, float halfLength, float radius) {
    const float along = AlongAxis(q);
    const float narrowing = 1 + 0.045f * max(along, 0.0f) + 0.06f * max(along - 1, 0.0f); // towards the tip
    const float around = length(q - LeftMiddle - LongAxis * along) * narrowing;
    return Ellipsoid({around, along, 0}, {radius, halfLength, radius});
}

float LeftVentricle(vec3 q) {
    const float ventricle = Overlap(Spindle(q, 5.6f, 3.5f), BaseAt - AlongAxis(q), 0.9f);
    return Overlap(ventricle, RestingFace(q) - 0.7f, 1.2f);
}

/// Wrapped around the left one, from the right atrium to the tip and up to the lung's artery. Between its
/// front and the diaphragm it has a sharp edge.
float RightVentricle(vec3 q) {
    static const Sheet sheet(
        {{{{-0.8f, -2.4f, 4.7f, 1.4f}, {2.2f, -3.2f, 6.5f, 1.6f}, {4.7f, -3.4f, 7.3f, 0.9f}}},
         {{{-0.7f, -0.4f, 5.2f, 1.7f}, {2.2f, -0.8f, 6.9f, 1.9f}, {4.8f, -1.1f, 7.5f, 1.05f}}},
         {{{0.7f, 1.6f, 6.2f, 1.5f}, {2.3f, 1.4f, 6.9f, 1.8f}, {4.1f, 1.0f, 7.1f, 1.2f}}},
         {{{1.9f, 3.2f, 6.8f, 1.35f}, {2.4f, 3.2f, 6.8f, 1.4f}, {2.9f, 3.1f, 6.8f, 1.35f}}},
         {{{2.3f, 4.4f, 6.5f, 1.42f}, {2.5f, 4.4f, 6.5f, 1.42f}, {2.7f, 4.4f, 6.5f, 1.42f}}}},
        14, 8);
    static const Sampled sampled([](vec3 p) { return sheet.Distance(p); }, Room, 0.2f);
    return Overlap(sampled.Distance(q), RestingFace(q), 0.45f);
}

/// An atrium's ear has soft lobes along its edge.
float Auricle(vec3 q, const Curve& course) {
    const float around = Around(q, course, 8);
    if (around > 1)
        return around * 0.85f;
    const float lobes = std::sin(3.4f * q.z + 1.2f * q.y) * std::cos(2.2f * q.x + 1.1f * q.y);
    return (around + 0.13f * lobes + 0.14f * (Noise(q * 1.2f, 5) - 0.5f)) * 0.85f;
}

float LeftAtrium(vec3 q) {
    static const Curve ear{{{3.8f, 2.6f, 1.9f, 1.0f},
                            {5.1f, 3.2f, 3.4f, 1.05f},
                            {5.4f, 3.4f, 5.0f, 0.95f},
                            {4.8f, 3.2f, 6.5f, 0.55f}}};
    constexpr struct {
        vec3 from, to;
    } Veins[] = {{{3.4f, 2.7f, 1.0f}, {5.4f, 3.9f, 0.2f}},
                 {{3.4f, 0.8f, 0.8f}, {5.2f, 0.9f, -0.5f}},
                 {{-0.2f, 2.5f, 0.9f}, {-2.4f, 3.2f, 0.1f}},
                 {{-0.2f, 1.0f, 0.7f}, {-2.4f, 0.9f, -0.2f}}};
    float atrium = Ellipsoid(q - vec3(1.6f, 1.5f, 1.6f), {3.2f, 2.9f, 2.2f});
    for (const auto& [from, to] : Veins)
        atrium = Join(atrium, Rod(q, from, to, 0.9f, 0.68f), 0.7f);
    return Join(atrium, Auricle(q, ear), 0.5f);
}

float RightAtrium(vec3 q) {
    static const Curve ear{{{-1.6f, 2.2f, 5.0f, 1.3f}, {-0.9f, 3.2f, 6.3f, 1.15f}, {0.3f, 4.0f, 7.0f, 0.6f}}};
    float atrium = Ellipsoid(q - vec3(-1.7f, 0.3f, 3.9f), {2.45f, 3.2f, 2.9f});
    atrium = Join(atrium, Rod(q, {-1.5f, 2.0f, 3.6f}, {-1.7f, 6.0f, 3.5f}, 1.3f, 1.12f), 0.8f);
    atrium = Join(atrium, Rod(q, {-1.5f, -1.0f, 3.7f}, {-1.6f, -4.2f, 3.5f}, 1.25f, 1.16f), 0.6f);
    return Join(atrium, Auricle(q, ear), 0.6f);
}

/// Both arteries leave the heart between its other parts.
float Aorta(vec3 q) {
    static const Curve root{{{1.4f, 1.4f, 4.3f, 1.3f}, {0.95f, 2.7f, 4.55f, 1.5f}, {0.4f, 6.8f, 4.6f, 1.3f}}};
    return Around(q, root, 6);
}

float PulmonaryTrunk(vec3 q) { return Rod(q, {2.5f, 4.5f, 6.5f}, {2.9f, 6.9f, 3.6f}, 1.4f); }

/// How high the fat fills the groove between two chambers that are so far away.
float Filling(float one, float other) {
    constexpr float Width = 4 * GrooveFat;
    const float near = max(Width - std::abs(one - other), 0.0f) / Width;
    return near * near * GrooveFat;
}

/// Soft stripes of fat go with the heart's own vessels, most of which run in the grooves; 0 to 1.
float FatBesideVessels(vec3 q) { return smoothstep(0.46f, 0.08f, FromHeartVessels(HeartAt + q)); }

/// What is left of a chamber where others come first. The fat between them belongs to the later one, and runs
/// out a little below the other's surface.
float Own(Chamber chamber, vec3 q) {
    constexpr float Below = 0.04f, Edge = 0.08f;
    const float surface = ChamberSurface(chamber, q);
    float own = surface;
    if (chamber == Chamber::LeftVentricle)
        return own;
    for (const Chamber other : {Chamber::LeftVentricle, Chamber::RightVentricle}) {
        if (other != chamber)
            own = min(own, surface - Filling(surface, ChamberSurface(other, q)));
    }
    const auto leave = [&](float other) { own = Carve(own, other + Below, Edge); };
    leave(LeftVentricle(q));
    leave(Aorta(q));
    if (chamber == Chamber::RightVentricle)
        return own;
    leave(RightVentricle(q));
    leave(PulmonaryTrunk(q));
    if (chamber == Chamber::RightAtrium)
        leave(LeftAtrium(q));
    return own;
}

/// The net of muscle cords that covers a ventricle's inner side and mostly runs lengthwise.
float Cords(vec3 q) {
    const vec3 across = q - LongAxis * dot(q, LongAxis) * 0.72f;
    const float one = Noise(across * 1.5f, 11) - 0.5f, other = Noise(across * 1.7f + 5.1f, 12) - 0.5f;
    return 0.4f * std::exp(-45 * min(one * one, other * other));
}

/// Like the teeth of a comb, in the front wall of an atrium and in its ear.
float Comb(vec3 q, float front) {
    const float tooth = std::sin(q.y * 6.5f + q.x * 2 + 0.8f * Noise(q, 13));
    return 0.2f * smoothstep(0.1f, 0.9f, tooth) * smoothstep(front, front + 1, q.z);
}

float LeftCavity(vec3 q) {
    const float cavity = Overlap(Spindle(q, 4.5f, 2.4f), BaseAt + 0.5f - AlongAxis(q), 0.5f);
    return cavity + Cords(q) * smoothstep(-2.0f, 1.0f, AlongAxis(q));
}

/// A round way through the walls.
struct Opening {
    vec3 from, to;
    float radius;
};

/// Where a vessel goes on, the wall ends square.
struct End {
    vec3 at, outward;
    float around = 2.0f; // how far from there it cuts

    float Beyond(vec3 q) const {
        const float along = dot(q - at, normalize(outward));
        return max(-along, length(q - at) - around);
    }
};

struct Walls {
    const char* id;
    Chamber chamber;
    float thickness;
    std::vector<Opening> openings;
    std::vector<End> ends;
    std::vector<End> rims = {}; // around valves, without a vessel's colour
};

const Opening Mitral{{2.3f, 0.9f, 1.4f}, {3.3f, 0.1f, 2.3f}, 1.42f},
    Tricuspid{{-1.6f, -0.7f, 4.3f}, {0.5f, -1.1f, 5.7f}, 1.5f},
    AorticWay{{2.6f, 0.2f, 4.2f}, {0.9f, 2.2f, 4.4f}, 1.1f},
    PulmonaryWay{{2.5f, 3.6f, 6.7f}, {2.5f, 6.6f, 6.3f}, 1.05f};

const Walls AllWalls[] = {
    {"08310010",
     Chamber::RightAtrium,
     0.3f,
     {Tricuspid, {{-1.7f, 4, 3.5f}, {-1.7f, 8, 3.5f}, 0.86f}, {{-1.6f, -3, 3.5f}, {-1.6f, -6, 3.4f}, 0.9f}},
     {{{-1.7f, 5.6f, 3.5f}, {0, 1, 0}}, {{-1.6f, -4.3f, 3.5f}, {0, -1, 0}}}},
    {"08310020",
     Chamber::RightVentricle,
     0.42f,
     {Tricuspid, PulmonaryWay},
     {{{2.5f, 4.55f, 6.5f}, {0.3f, 1.5f, -1.15f}}},
     {{{-0.35f, -0.89f, 5.06f}, {-0.8f, 0.2f, -0.55f}, 9}}},
    {"08320010",
     Chamber::LeftAtrium,
     0.3f,
     {Mitral,
      {{4.0f, 3.05f, 0.75f}, {6.9f, 4.8f, -0.4f}, 0.42f},
      {{4.0f, 0.85f, 0.35f}, {6.8f, 0.95f, -1.7f}, 0.42f},
      {{-1.0f, 2.75f, 0.6f}, {-4.0f, 3.7f, -0.5f}, 0.42f},
      {{-1.0f, 0.95f, 0.4f}, {-4.0f, 0.85f, -0.85f}, 0.42f}},
     {{{5.3f, 3.84f, 0.25f}, {2, 1.2f, -0.8f}},
      {{5.1f, 0.9f, -0.4f}, {1.8f, 0.1f, -1.3f}},
      {{-2.3f, 3.17f, 0.12f}, {-2.2f, 0.7f, -0.8f}},
      {{-2.3f, 0.9f, -0.2f}, {-2.2f, -0.1f, -0.9f}}}},
    {"08320020",
     Chamber::LeftVentricle,
     1.0f,
     {Mitral, AorticWay},
     {},
     {{{1.62f, 0.96f, 4.27f}, {-0.5f, 1, 0.1f}}}},
};

float Wall(const Walls& walls, vec3 q) {
    constexpr float FatHeight = 0.12f, Near = 0.3f;
    float own = Own(walls.chamber, q);
    for (const End& rim : walls.rims)
        own = Carve(own, rim.Beyond(q), 0.02f);
    float cavity = own + walls.thickness;
    if (std::abs(own) < Near)
        own -= FatHeight * FatBesideVessels(q);
    for (const End& end : walls.ends)
        own = Carve(own, end.Beyond(q), 0.02f);
    if (walls.chamber == Chamber::LeftVentricle)
        cavity = LeftCavity(q);
    else if (walls.chamber == Chamber::RightVentricle)
        cavity += Cords(q) * smoothstep(3.6f, 2.0f, q.y); // the way out is smooth
    else
        cavity += Comb(q, walls.chamber == Chamber::RightAtrium ? 4.2f : 3.4f);
    for (const Opening& opening : walls.openings)
        cavity = min(cavity, Rod(q, opening.from, opening.to, opening.radius));
    const float wall = Carve(own, cavity, 0.08f);
    if (walls.chamber != Chamber::RightVentricle)
        return wall;
    // A free band crosses the room, from the septum to the front papillary muscle.
    const float band = Rod(q, {3.2f, -2.4f, 6.2f}, {4.0f, -1.3f, 8.6f}, 0.2f);
    return Join(wall, max(band, own), 0.15f);
}

/// Where a vessel begins or ends, its colour does.
vec4 VesselOn(const Walls& walls, vec3 q) {
    constexpr vec3 Blue(0.29f, 0.42f, 0.64f), Red(0.77f, 0.21f, 0.18f);
    if (walls.chamber == Chamber::LeftVentricle)
        return vec4(0);
    float nearness = 0;
    for (const End& end : walls.ends) {
        const vec3 way = q - end.at, outward = normalize(end.outward);
        const float back = -dot(way, outward);
        nearness = max(nearness, length(way + outward * back) < 1.7f ? smoothstep(1.25f, 0.45f, back) : 0.0f);
    }
    return vec4(walls.chamber == Chamber::LeftAtrium ? Red : Blue, nearness);
}

vec4 ColorOn(const Walls& walls, vec3 q) {
    constexpr vec3 Fat(0.93f, 0.81f, 0.55f);
    if (ChamberSurface(walls.chamber, q) < -0.12f)
        return vec4(0);
    const vec4 vessel = VesselOn(walls, q);
    return vessel.w > 0.02f ? vessel : vec4(Fat, 0.85f * FatBesideVessels(q));
}

} // namespace

float ChamberSurface(Chamber chamber, vec3 q) {
    switch (chamber) {
    case Chamber::RightAtrium:
        return RightAtrium(q);
    case Chamber::RightVentricle:
        return RightVentricle(q);
    case Chamber::LeftAtrium:
        return LeftAtrium(q);
    case Chamber::LeftVentricle:
        return LeftVentricle(q);
    }
    return 1e9f;
}

float OutsideOfFat(vec3 q) {
    const float left = LeftVentricle(q), right = RightVentricle(q);
    float outside = min(left, right - Filling(right, left));
    for (const float atrium : {RightAtrium(q), LeftAtrium(q)})
        outside = min(outside, atrium - max(Filling(atrium, left), Filling(atrium, right)));
    return outside;
}

float HeartSurface(vec3 p) {
    const vec3 q = p - HeartAt;
    return min(min(RightAtrium(q), LeftAtrium(q)), min(RightVentricle(q), LeftVentricle(q)));
}

Parts MakeHeart(float cell) {
    Parts parts = MakeHeartValves();
    for (const Walls& walls : AllWalls) {
        const auto shape = [&](vec3 p) { return Wall(walls, p - HeartAt); };
        Mesh mesh = Polygonise(shape, {HeartAt + Room.low, HeartAt + Room.high}, cell * 0.75f, 2.0f);
        mesh.DropCrumbs();
        mesh.Polish(1);
        parts.push_back({std::move(mesh), Tissue::Heart, walls.id});
        Paint(parts.back(), [&](vec3 p) { return ColorOn(walls, p - HeartAt); });
    }
    return parts;
}

} // namespace Drawing
