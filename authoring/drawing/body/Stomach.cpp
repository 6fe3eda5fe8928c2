#include "authoring/drawing/body/Stomach.h"

#include "authoring/drawing/body/Belly.h"
#include "authoring/drawing/body/Colon.h"
#include "authoring/drawing/body/Organs.h"
#include "authoring/drawing/shapes/Hose.h"
#include "authoring/drawing/shapes/Leaf.h"
#include "authoring/drawing/shapes/Noise.h"

#include <array>

namespace Drawing {

namespace {

constexpr vec3 Cardia(1.8f, 120.1f, 0.05f), Pylorus(-2.0f, 112.3f, 4.9f);
constexpr vec3 NeckOfStomach(3.5f, 117.5f, 0.9f); // where the cardia widens
constexpr float CardiaRadius = 0.84f, PylorusRadius = 0.88f;

const Curve Oesophagus{{{0, 146.5f, 1.63f, 0.54f}, // within the pharynx's end
                        {0, 146.1f, 1.5f, 0.61f},
                        {0.05f, 145.1f, 1.05f, 0.6f},
                        {0.2f, 143.6f, 0.3f, 0.6f},
                        {0.4f, 137.0f, -3.55f, 0.65f},
                        {0.35f, 134.8f, -3.75f, 0.66f},
                        {0.3f, 132.4f, -3.7f, 0.7f},
                        {0.5f, 129.2f, -3.25f, 0.7f},  // beside the aorta,
                        {1.15f, 126.2f, -2.25f, 0.7f}, // then before it
                        {1.65f, 123.4f, -1.2f, 0.74f}, // below the diaphragm
                        vec4(Cardia, CardiaRadius),
                        {2.15f, 119.2f, 0.35f, 0.74f}}}; // within the stomach's wall

/// From the vault below the diaphragm down to the bend, where the body ends.
const Curve Axis{{{5.0f, 120.5f, -1.5f, 2.7f},
                  {6.0f, 118.6f, 0.4f, 3.0f},
                  {6.6f, 116.2f, 2.7f, 3.0f},
                  {6.3f, 113.8f, 3.8f, 2.75f},
                  {5.2f, 112.0f, 4.3f, 2.45f}}};

/// From there to the pylorus. A ring of muscle closes it.
const Curve Antrum{{{4.8f, 111.7f, 4.5f, 2.3f},
                    {2.9f, 110.8f, 5.2f, 2.0f},
                    {0.9f, 110.7f, 5.5f, 1.7f},
                    {-0.7f, 111.4f, 5.3f, 1.3f},
                    vec4(Pylorus, PylorusRadius)}};

const Curve Duodenum{{{-1.4f, 112.0f, 5.05f, 0.78f}, // within the stomach's wall
                      vec4(Pylorus, PylorusRadius),
                      {-3.4f, 113.1f, 4.5f, 1.4f}, // its cap
                      {-4.8f, 112.7f, 3.1f, 1.3f},
                      {-5.5f, 110.3f, 1.9f, 1.25f},
                      {-5.3f, 107.5f, 1.7f, 1.25f},
                      {-4.0f, 105.6f, 2.9f, 1.2f},
                      {-1.4f, 105.2f, 3.95f, 1.05f},
                      {1.2f, 106.2f, 4.0f, 1.02f},
                      {2.7f, 108.2f, 3.4f, 1.1f},
                      vec4(EndOfDuodenum, EndRadiusOfDuodenum),
                      {3.9f, 110.1f, 3.4f, 0.92f}}}; // within the jejunum

/// Folds of the inner coat that run lengthwise.
float Folds(vec3 p) {
    const vec3 stretched(p.x * 0.9f, p.y * 0.3f + p.x * 0.2f, p.z * 0.9f);
    return 0.55f * smoothstep(0.45f, 0.8f, Noise(stretched, 41));
}

/// Across the pylorus, positive in the duodenum.
float BehindPylorus(vec3 p) { return dot(p - Pylorus, Duodenum.Direction(0)); }

float Lumen(vec3 p) {
    constexpr float Wall = 0.38f;
    const float hollow = StomachSurface(p) + Wall + Folds(p);
    const vec3 mouth(Oesophagus.points.back());
    const float entry =
        min(Rod(p, Cardia - 0.6f * Oesophagus.Direction(1), mouth, 0.3f), Rod(p, mouth, NeckOfStomach, 0.3f));
    const float way = Rod(p, vec3(Antrum.At(0.8f)), Pylorus + Duodenum.Direction(0), 0.5f);
    return min(hollow, min(entry, way));
}

float Stomach(vec3 p) {
    constexpr float Near = 1.7f;
    float outside = StomachSurface(p);
    if (length(p - Pylorus) < Near)
        outside = max(outside, BehindPylorus(p));
    return Carve(outside, Lumen(p), 0.1f);
}

/// An apron of fat that hangs from the stomach's greater curvature, and further right from the colon, before
/// the bowel and against the belly's wall.
vec3 TautOmentumAt(vec2 at) {
    static const Curve top{{{7.9f, 111.6f, 5.0f, 0},
                            {6.4f, 110.4f, 5.7f, 0},
                            {4.8f, 109.8f, 6.2f, 0},
                            {2.9f, 109.3f, 6.5f, 0},
                            {0.9f, 109.4f, 6.6f, 0},
                            {-0.8f, 110.2f, 6.2f, 0},
                            {-2.5f, 110.6f, 5.9f, 0},
                            {-4.3f, 109.7f, 6.1f, 0},
                            {-6.1f, 108.4f, 6.2f, 0},
                            {-8.2f, 108.5f, 5.1f, 0}}},
        hem{{{8.5f, 106.0f, 0, 0},
             {8.8f, 101.4f, 0, 0},
             {7.3f, 96.8f, 0, 0},
             {4.0f, 94.6f, 0, 0},
             {0.6f, 94.0f, 0, 0},
             {-3.0f, 95.2f, 0, 0},
             {-6.6f, 98.6f, 0, 0},
             {-8.8f, 104.4f, 0, 0}}};
    vec3 place = mix(vec3(top.At(at.x)), vec3(hem.At(at.x)), at.y);
    place.y += 0.45f * at.y * (std::sin(21 * at.x) + 0.6f * std::sin(47 * at.x + 1)) *
               (0.6f + 0.4f * std::sin(7 * at.x));
    const auto bearers = [](vec3 p) { return min(ColonSurface(p), StomachSurface(p)); };
    if (at.y == 0)
        return place;
    place.z = mix(place.z, FrontOfBelly(place.x, place.y) + 0.32f, smoothstep(0.0f, 0.35f, at.y));
    constexpr float Gap = 0.22f;
    for (int i = 0; i < 50 && bearers(place) < Gap; ++i)
        place.z += 0.05f;
    return place;
}

/// The same as it hangs, softly over what lies behind it.
vec3 OmentumAt(vec2 at) {
    constexpr int Columns = 24, Rows = 24, Passes = 14;
    using Places = std::array<std::array<vec3, Rows + 1>, Columns + 1>;
    static const Places places = [] {
        Places taut;
        for (int x = 0; x <= Columns; ++x)
            for (int y = 0; y <= Rows; ++y)
                taut[x][y] = TautOmentumAt({float(x) / Columns, float(y) / Rows});
        Places hung = taut;
        for (int pass = 0; pass < Passes; ++pass) {
            for (int x = 0; x <= Columns; ++x) {
                for (int y = 1; y < Rows; ++y) {
                    const float between = (hung[x][y - 1].z + hung[x][y + 1].z) / 2;
                    hung[x][y].z = max(taut[x][y].z, between);
                }
            }
        }
        return hung;
    }();
    const vec2 place = at * vec2(Columns, Rows);
    const int x = min(int(place.x), Columns - 1), y = min(int(place.y), Rows - 1);
    const vec2 part = place - vec2(x, y);
    vec3 hung = mix(mix(places[x][y], places[x + 1][y], part.x),
                    mix(places[x][y + 1], places[x + 1][y + 1], part.x), part.y);
    const float toEdge = min(min(at.x, 1 - at.x), 1 - at.y); // which turns back to the bowel
    hung.z -= 0.45f * smoothstep(0.1f, 0.0f, toEdge);
    return hung;
}

/// Lobes of fat, which are softly set off from each other.
Part Omentum() {
    constexpr float Thickness = 0.45f;
    Part omentum{Leaf(OmentumAt, Thickness, 60, 48), Tissue::Organ, "11430110"};
    const auto between = [](vec3 p) {
        const float bend = 2.4f * Noise({0.3f * p.x, 0.3f * p.y, 3}, 62);
        const float column = 0.5f + 0.5f * std::cos(3.1f * p.x + 2.4f * bend),
                    row = 0.5f + 0.5f * std::cos(2.1f * p.y + 3.5f * bend + 1.7f * p.x);
        return 0.65f * column * column + 0.35f * row * row;
    };
    for (std::size_t i = 0; i < omentum.mesh.points.size(); ++i) {
        const bool isInFront = omentum.mesh.normals[i].z > 0;
        const float deep = isInFront ? between(omentum.mesh.points[i]) : 0;
        omentum.mesh.points[i] -= omentum.mesh.normals[i] * 0.26f * deep;
        omentum.paint.push_back({mix(vec3(0.93f, 0.79f, 0.50f), vec3(0.83f, 0.52f, 0.34f), 0.8f * deep), 1});
    }
    HoldByMuscles(omentum.mesh);
    return omentum;
}

} // namespace

float StomachSurface(vec3 p) {
    static const Wire body(Axis, 14), antrum(Antrum, 14);
    static const Curve entry{{vec4(Cardia + 0.4f * Oesophagus.Direction(1), 0.7f),
                              vec4(Cardia + 1.1f * Oesophagus.Direction(1), 0.88f),
                              vec4(NeckOfStomach, 1.25f),
                              {5.0f, 116.2f, 1.3f, 2.0f}}};
    static const Wire neck(entry, 10);
    float stomach = Join(body.Distance(p), antrum.Distance(p), 0.5f);
    // It leaves a notch beside the vault.
    stomach = Join(stomach, neck.Distance(p), mix(0.5f, 0.1f, smoothstep(118.6f, 119.7f, p.y)));
    // Fibres that run across draw the wall in where the body ends, on both curvatures.
    stomach = Carve(stomach, Rod(p, {2.5f, 113.3f, 3.0f}, {2.8f, 113.3f, 7.5f}, 0.7f), 0.9f);
    // A shallow groove sets off the canal before the pylorus.
    stomach += 0.16f * Hill(dot(p - vec3(0.2f, 110.9f, 5.4f), vec3(0.93f, -0.35f, 0.1f)), 0, 0.7f) *
               smoothstep(3.0f, 1.5f, p.x);
    // The pancreas lies behind it, and leaves its mark.
    const float bed = Rod(p, {3.4f, 113.8f, 1.3f}, {8.4f, 117.3f, -1.3f}, 0.8f, 0.5f);
    return Overlap(Carve(stomach, bed, 2.2f), BellyRoom(p), 0.4f);
}

float OesophagusSurface(vec3 p) {
    static const Wire oesophagus(Oesophagus, 40);
    return oesophagus.Distance(p);
}

float DuodenumSurface(vec3 p) {
    static const Wire duodenum(Duodenum, 30);
    return duodenum.Distance(p);
}

vec3 DirectionOfDuodenum() { return Duodenum.Direction(1); }

Parts MakeStomach(float cell) {
    constexpr Organ Organs[] = {{"11430020", Stomach, {{-3.6f, 108, -5}, {10, 123.6f, 8}}}};
    Parts parts;
    AppendOrgans(parts, Organs, cell * 0.7f);
    parts.push_back({MakeHose({.path = Oesophagus, .wall = 0.36f, .rings = 60, .around = 14}), Tissue::Organ,
                     "11330010"});
    parts.push_back(
        {MakeHose({.path = Duodenum, .wall = 0.3f, .rings = 46, .around = 16}), Tissue::Organ, "11431010"});
    parts.push_back(Omentum());
    return parts;
}

} // namespace Drawing
