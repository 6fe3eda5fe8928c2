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
constexpr float RightWall = 0.25f;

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
        {{{{-0.8f, -2.4f, 4.8f, 1.5f}, {2.2f, -3.2f, 6.7f, 1.8f}, {4.7f, -3.4f, 7.5f, 1.0f}}},
         {{{-0.7f, -0.4f, 5.4f, 1.8f}, {2.2f, -0.8f, 7.1f, 2.45f}, {4.8f, -1.1f, 7.7f, 1.2f}}},
         {{{0.7f, 1.6f, 6.3f, 1.6f}, {2.3f, 1.4f, 7.0f, 1.75f}, {4.1f, 1.0f, 7.2f, 1.25f}}},
         {{{1.9f, 3.2f, 6.8f, 1.35f}, {2.4f, 3.2f, 6.8f, 1.32f}, {2.9f, 3.1f, 6.8f, 1.35f}}},
         {{{2.35f, 4.9f, 6.4f, 1.42f}, {2.55f, 4.9f, 6.4f, 1.42f}, {2.75f, 4.9f, 6.4f, 1.42f}}}},
        14, 8);
    static const Sampled sampled([](vec3 p) { return sheet.Distance(p); }, Room, 0.2f);
    return Overlap(sampled.Distance(q), RestingFace(q), 0.45f);
}

/// An atrium's ear is a flat flap, notched along its edge, that lies on the great arteries.
struct Ear {
    Curve course;
    vec3 outward; // from the heart
    vec3 along;

    float Distance(vec3 q) const {
        constexpr float Flatness = 1.7f, Notches = 0.2f;
        const auto flat = [&](vec3 p) { return p + outward * (dot(p, outward) * (Flatness - 1)); };
        float around = 1e9f;
        vec4 from = course.points.front();
        for (int i = 1; i <= 8; ++i) {
            const vec4 to = course.At(float(i) / 8);
            around = min(around, Rod(flat(q), flat(vec3(from)), flat(vec3(to)), from.w, to.w));
            from = to;
        }
        if (around > 1)
            return around / Flatness;
        const float place = dot(q, along) + 0.6f * Noise(q * 0.6f, 5);
        const float wave = std::cos(Pi * place / 1.1f);
        return (around + Notches * wave * wave * wave * wave) / Flatness;
    }
};

float LeftAtrium(vec3 q) {
    static const Ear ear{{{{3.8f, 2.6f, 1.9f, 1.0f},
                           {5.1f, 3.0f, 3.4f, 1.15f},
                           {5.3f, 3.1f, 5.0f, 1.1f},
                           {4.7f, 3.2f, 6.5f, 0.6f}}},
                         normalize(vec3(0.85f, 0.45f, 0.3f)),
                         normalize(vec3(0.15f, 0.1f, 1))};
    constexpr struct {
        vec3 from, to;
    } Veins[] = {{{3.4f, 2.7f, 1.0f}, {5.4f, 3.9f, 0.2f}},
                 {{3.4f, 1.0f, 0.6f}, {5.0f, 1.3f, -1.1f}},
                 {{-0.2f, 2.5f, 0.9f}, {-2.4f, 3.2f, 0.1f}},
                 {{-0.2f, 1.0f, 0.7f}, {-2.4f, 0.9f, -0.2f}}};
    float atrium = Ellipsoid(q - vec3(1.6f, 1.5f, 1.6f), {3.2f, 2.9f, 2.2f});
    for (const auto& [from, to] : Veins)
        atrium = Join(atrium, Rod(q, from, to, 0.95f, 0.82f), 0.45f);
    return Join(atrium, ear.Distance(q), 0.4f);
}

float RightAtrium(vec3 q) {
    static const Ear ear{{{{-1.9f, 1.7f, 5.3f, 1.5f},
                           {-1.0f, 2.8f, 6.3f, 1.45f},
                           {0.1f, 3.7f, 6.8f, 1.1f},
                           {0.9f, 4.3f, 6.7f, 0.5f}}},
                         normalize(vec3(-0.25f, 0.2f, 0.95f)),
                         normalize(vec3(0.75f, 0.65f, 0.1f))};
    float atrium = Ellipsoid(q - vec3(-1.7f, 0.3f, 3.9f), {2.45f, 3.2f, 2.9f});
    atrium = Join(atrium, Rod(q, {-1.5f, 2.0f, 3.6f}, {-1.65f, 5.0f, 3.5f}, 1.6f, 1.1f), 0.8f);
    atrium = Join(atrium, Rod(q, {-1.5f, -1.0f, 3.7f}, {-1.58f, -4.1f, 3.5f}, 1.7f, 1.12f), 0.6f);
    return Join(atrium, ear.Distance(q), 0.5f);
}

/// Both arteries leave the heart between its other parts.
float Aorta(vec3 q) {
    static const Curve root{{{1.72f, 0.8f, 4.24f, 1.34f},
                             {1.4f, 1.4f, 4.3f, 1.32f},
                             {0.95f, 2.7f, 4.55f, 1.5f},
                             {0.4f, 6.8f, 4.6f, 1.3f}}};
    return Around(q, root, 6);
}

float PulmonaryTrunk(vec3 q) { return Rod(q, {2.58f, 4.5f, 6.5f}, {2.9f, 6.9f, 3.6f}, 1.36f); }

/// How high the fat fills the groove between two chambers that are so far away.
float Filling(float one, float other) {
    constexpr float Width = 4 * GrooveFat;
    const float near = max(Width - std::abs(one - other), 0.0f) / Width;
    return near * near * GrooveFat;
}

/// Fat in small lobes goes with the heart's own vessels, most of which run in the grooves: how far from its
/// edge a place lies, above 0 within it.
float WithinFat(vec3 q) {
    const float width = 0.55f + 0.7f * (Noise(q * 0.7f, 41) - 0.5f);
    return width - FromHeartVessels(HeartAt + q);
}

/// None lies on the ventricles below the atria.
float WithinFat(Chamber chamber, vec3 q) {
    constexpr float Below = 0.15f;
    const float within = WithinFat(q);
    if (within <= 0 || chamber == Chamber::RightAtrium || chamber == Chamber::LeftAtrium)
        return within;
    // The coronary arteries come out between atria and great arteries there.
    constexpr vec3 Right(0.5f, 2.9f, 6.6f), Left(3.2f, 3.0f, 4.9f);
    const float near = min(length(q - Right), length(q - Left));
    return min(within - 0.9f * smoothstep(2.8f, 0.7f, near), min(RightAtrium(q), LeftAtrium(q)) + Below);
}

/// How high it lies there.
float HeightOfFat(Chamber chamber, vec3 q) {
    constexpr float Height = 0.13f, Edge = 0.4f;
    const float within = WithinFat(chamber, q);
    if (within <= 0)
        return 0;
    const float below = max(1 - within / Edge, 0.0f);
    return (Height + 0.08f * Noise(q * 1.8f, 43)) * (1 - below * below);
}

/// The right ventricle's back is cut there.
constexpr vec3 BehindTricuspid(-0.35f, -0.89f, 5.06f);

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
    static const vec3 back = normalize(vec3(-0.8f, 0.2f, -0.55f));
    leave(max(RightVentricle(q), dot(q - BehindTricuspid, back))); // which begins at its valve
    leave(PulmonaryTrunk(q));
    if (chamber == Chamber::RightAtrium)
        leave(LeftAtrium(q));
    return own;
}

/// The net of muscle cords that covers a ventricle's inner side and mostly runs lengthwise.
float Cords(vec3 q) {
    const vec3 across = q - LongAxis * dot(q, LongAxis) * 0.76f;
    const float one = Noise(across * 1.15f, 11) - 0.5f, other = Noise(across * 1.3f + 5.1f, 12) - 0.5f;
    return 0.34f * std::exp(-30 * min(one * one, other * other));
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
    std::vector<End> rims = {}; // around valves
};

const Opening Mitral{{2.3f, 0.9f, 1.4f}, {3.3f, 0.1f, 2.3f}, 1.42f},
    Tricuspid{{-1.6f, -0.7f, 4.3f}, {0.5f, -1.1f, 5.7f}, 1.5f},
    AorticWay{{2.6f, 0.2f, 4.2f}, {0.9f, 2.2f, 4.4f}, 1.1f},
    PulmonaryWay{{2.5f, 4.0f, 6.65f}, {2.5f, 6.6f, 6.3f}, 1.13f};

const Walls AllWalls[] = {
    {"08310010",
     Chamber::RightAtrium,
     0.25f,
     {Tricuspid, {{-1.7f, 4, 3.5f}, {-1.7f, 8, 3.5f}, 0.86f}, {{-1.6f, -3, 3.5f}, {-1.6f, -6, 3.4f}, 0.9f}},
     {{{-1.6f, 3.95f, 3.5f}, {0, 1, 0}}, {{-1.6f, -3.25f, 3.5f}, {0, -1, 0}}}},
    {"08310020",
     Chamber::RightVentricle,
     RightWall,
     {Tricuspid, PulmonaryWay},
     {{{2.5f, 4.55f, 6.5f}, {0.3f, 1.5f, -1.15f}}},
     {{BehindTricuspid, {-0.8f, 0.2f, -0.55f}, 9}}},
    {"08320010",
     Chamber::LeftAtrium,
     0.25f,
     {Mitral,
      {{4.0f, 3.05f, 0.75f}, {6.9f, 4.8f, -0.4f}, 0.42f},
      {{4.0f, 1.1f, -0.04f}, {6.0f, 1.5f, -2.2f}, 0.42f},
      {{-1.0f, 2.75f, 0.6f}, {-4.0f, 3.7f, -0.5f}, 0.42f},
      {{-1.0f, 0.95f, 0.4f}, {-4.0f, 0.85f, -0.85f}, 0.42f}},
     {{{4.98f, 3.65f, 0.37f}, {2, 1.2f, -0.8f}, 1.3f},
      {{4.78f, 1.26f, -0.87f}, {1.6f, 0.3f, -1.7f}, 1.3f},
      {{-2.03f, 3.08f, 0.24f}, {-2.2f, 0.7f, -0.8f}, 1.3f},
      {{-2.03f, 0.92f, -0.05f}, {-2.2f, -0.1f, -0.9f}, 1.3f}}},
    {"08320020",
     Chamber::LeftVentricle,
     1.0f,
     {Mitral, AorticWay},
     {},
     {{{1.62f, 0.96f, 4.27f}, {-0.5f, 1, 0.1f}}}},
};

float Wall(const Walls& walls, vec3 q) {
    constexpr float Near = 0.3f;
    float own = Own(walls.chamber, q);
    for (const End& rim : walls.rims) {
        float beyond = rim.Beyond(q);
        if (walls.chamber == Chamber::RightVentricle && beyond < Near) {
            constexpr float Further = 0.4f; // it goes on beside the atrium
            beyond = min(Overlap(beyond, RightAtrium(q), 0.4f), beyond + Further);
        }
        if (walls.chamber == Chamber::LeftVentricle)
            beyond = max(beyond, Aorta(q) + 0.04f); // whose root fills the place
        own = Carve(own, beyond, 0.12f);
    }
    float cavity = own + walls.thickness;
    if (std::abs(own) < Near)
        own -= HeightOfFat(walls.chamber, q);
    for (const End& end : walls.ends)
        own = Carve(own, end.Beyond(q), 0.15f);
    if (walls.chamber == Chamber::LeftVentricle)
        cavity = LeftCavity(q);
    else if (walls.chamber == Chamber::RightVentricle)
        cavity += 0.5f * Cords(q) * smoothstep(3.6f, 2.0f, q.y) + // the way out is smooth
                  0.17f * smoothstep(2.4f, 3.4f, q.y);            // and firm around its valve
    else if (walls.chamber == Chamber::RightAtrium)
        cavity += Comb(q, 4.2f);
    for (const Opening& opening : walls.openings)
        cavity = min(cavity, Rod(q, opening.from, opening.to, opening.radius));
    const float wall = Carve(own, cavity, 0.08f);
    if (walls.chamber != Chamber::RightVentricle)
        return wall;
    // A free band crosses the room, from the septum to the front papillary muscle.
    const float band = Rod(q, {3.2f, -2.4f, 6.2f}, {4.0f, -1.3f, 8.6f}, 0.2f);
    return Join(wall, max(band, own), 0.15f);
}

vec4 ColorOn(const Walls& walls, vec3 q) {
    constexpr vec3 Fat(0.87f, 0.69f, 0.38f);
    const auto isInside = [&](const Opening& way) { return Rod(q, way.from, way.to, way.radius) < 0.1f; };
    const bool isInner = Own(walls.chamber, q) < -0.5f * walls.thickness;
    if (isInner || HeartSurface(HeartAt + q) < -0.12f || std::ranges::any_of(walls.openings, isInside))
        return vec4(0);
    return vec4(Fat, 0.92f * smoothstep(-0.06f, 0.14f, WithinFat(walls.chamber, q)));
}

/// The outer fibres wind around the ventricles, from the base down to the tip.
float AcrossFibres(vec3 q) {
    static const vec3 across = normalize(vec3(0.45f, 0.85f, 0.25f));
    return dot(q, across) + 9;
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

float OutsideOfVentricles(vec3 q) {
    const float left = LeftVentricle(q), right = RightVentricle(q);
    return min(left, right - Filling(right, left));
}

float OutsideOfFat(vec3 q) {
    const float left = LeftVentricle(q), right = RightVentricle(q);
    float outside = OutsideOfVentricles(q);
    for (const float atrium : {RightAtrium(q), LeftAtrium(q)})
        outside = min(outside, atrium - max(Filling(atrium, left), Filling(atrium, right)));
    return outside;
}

float RoomOfVentricle(Chamber chamber, vec3 q) {
    if (chamber == Chamber::LeftVentricle)
        return LeftCavity(q);
    return max(RightVentricle(q) + RightWall, -LeftVentricle(q));
}

float HeartSurface(vec3 p) {
    const vec3 q = p - HeartAt;
    return min(min(RightAtrium(q), LeftAtrium(q)), min(RightVentricle(q), LeftVentricle(q)));
}

Parts MakeHeart(float cell) {
    Parts parts = MakeHeartValves();
    for (const Walls& walls : AllWalls) {
        const auto shape = [&](vec3 p) { return Wall(walls, p - HeartAt); };
        Mesh mesh = Polygonise(shape, {HeartAt + Room.low, HeartAt + Room.high}, cell * 0.6f, 2.0f);
        mesh.DropCrumbs();
        mesh.Polish(1);
        parts.push_back({std::move(mesh), Tissue::Heart, walls.id});
        Paint(parts.back(), [&](vec3 p) { return ColorOn(walls, p - HeartAt); });
        for (const vec3& point : parts.back().mesh.points)
            parts.back().fibres.push_back(AcrossFibres(point - HeartAt));
    }
    return parts;
}

} // namespace Drawing
