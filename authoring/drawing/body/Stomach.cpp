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

constexpr vec3 Cardia(1.95f, 120.05f, -1.5f), Pylorus(-2.0f, 112.2f, 4.0f);

const Curve Oesophagus{{{0, 146.4f, 1.8f, 0.64f},
                        {0.2f, 143.6f, 0.3f, 0.6f},
                        {0.4f, 137.0f, -3.7f, 0.65f},
                        {0.2f, 131.0f, -4.2f, 0.7f},
                        {0.6f, 126.0f, -3.4f, 0.7f},
                        {1.5f, 121.8f, -2.0f, 0.75f},
                        vec4(Cardia, 0.85f)}};

/// From the vault below the diaphragm to the pylorus.
const Curve Axis{{{5.4f, 120.4f, -1.2f, 2.75f},
                  {6.2f, 117.8f, 0.8f, 3.15f},
                  {6.1f, 114.6f, 3.4f, 3.15f},
                  {4.9f, 112.0f, 4.6f, 2.75f},
                  {2.6f, 110.9f, 5.2f, 2.05f},
                  {0.3f, 111.3f, 4.9f, 1.35f},
                  vec4(Pylorus, 0.95f)}};

const Curve Duodenum{{vec4(Pylorus, 1.0f),
                      {-3.6f, 112.9f, 3.2f, 1.35f},
                      {-5.0f, 112.2f, 2.0f, 1.3f},
                      {-5.5f, 109.9f, 1.5f, 1.25f},
                      {-5.2f, 107.2f, 1.8f, 1.25f},
                      {-3.8f, 105.6f, 3.0f, 1.2f},
                      {-1.4f, 105.3f, 4.2f, 1.1f},
                      {1.2f, 106.2f, 4.2f, 1.1f},
                      {2.7f, 108.2f, 3.0f, 1.1f},
                      vec4(EndOfDuodenum, 1.1f)}};

/// Folds of the inner coat that run lengthwise.
float Folds(vec3 p) {
    const vec3 stretched(p.x * 1.25f, p.y * 0.4f + p.x * 0.25f, p.z * 1.25f);
    return 0.55f * smoothstep(0.45f, 0.8f, Noise(stretched, 41));
}

/// Across the place where the oesophagus becomes the stomach, positive in the latter.
float BehindCardia(vec3 p) { return dot(p - Cardia, Oesophagus.Direction(1)); }

/// The same at the pylorus, positive in the duodenum.
float BehindPylorus(vec3 p) { return dot(p - Pylorus, Duodenum.Direction(0)); }

float Lumen(vec3 p) {
    constexpr float Wall = 0.38f;
    const float hollow = StomachSurface(p) + Wall + Folds(p);
    const float entry = Rod(p, Cardia, Cardia + vec3(1.4f, -0.9f, 0.5f), 0.5f);
    const float way = Rod(p, vec3(Axis.At(0.9f)), Pylorus + Duodenum.Direction(0), 0.5f);
    return min(hollow, min(entry, way));
}

float Stomach(vec3 p) {
    constexpr float Near = 1.7f;
    float outside = StomachSurface(p);
    if (length(p - Pylorus) < Near)
        outside = max(outside, BehindPylorus(p));
    return Carve(outside, Lumen(p), 0.1f);
}

/// An apron of fat that hangs from the stomach's greater curvature before the bowel, against the belly's
/// wall.
vec3 TautOmentumAt(vec2 at) {
    static const Curve top{{{7.4f, 110.8f, 0, 0},
                            {7.0f, 110.6f, 0, 0},
                            {6.2f, 110.4f, 0, 0},
                            {3.4f, 109.6f, 0, 0},
                            {0.4f, 110.4f, 0, 0},
                            {-2.2f, 111.0f, 0, 0},
                            {-4.8f, 110.2f, 0, 0}}},
        hem{{{8.7f, 106.4f, 0, 0},
             {8.2f, 99.8f, 0, 0},
             {5.8f, 95.4f, 0, 0},
             {2.2f, 93.8f, 0, 0},
             {-2.0f, 94.4f, 0, 0},
             {-6.2f, 97.2f, 0, 0},
             {-8.0f, 103.4f, 0, 0}}};
    vec3 place = mix(vec3(top.At(at.x)), vec3(hem.At(at.x)), at.y);
    place.y += 0.5f * at.y * std::sin(23 * at.x) * (0.6f + 0.4f * std::sin(7 * at.x));
    place.z = FrontOfBelly(place.x, place.y) + 0.32f;
    constexpr float Gap = 0.22f;
    for (int i = 0; i < 50 && min(ColonSurface(place), StomachSurface(place)) < Gap; ++i)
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
    hung.z -= 0.9f * smoothstep(0.06f, 0.0f, toEdge);
    return hung;
}

Part Omentum() {
    constexpr float Thickness = 0.5f;
    Part omentum{Leaf(OmentumAt, Thickness, 48, 30), Tissue::Organ, "11430110"};
    const auto lobules = [](vec3 p) { return Furrows(vec3(p.x, p.y * 0.7f, 0), 1.6f); };
    for (std::size_t i = 0; i < omentum.mesh.points.size(); ++i)
        omentum.mesh.points[i] -= omentum.mesh.normals[i] * 0.23f * lobules(omentum.mesh.points[i]);
    omentum.mesh.SmoothNormals();
    Paint(omentum, [&](vec3 p) {
        return vec4(mix(vec3(0.93f, 0.79f, 0.50f), vec3(0.85f, 0.62f, 0.38f), 0.7f * lobules(p)), 1);
    });
    return omentum;
}

} // namespace

float StomachSurface(vec3 p) {
    const float sack = Around(p, Axis, 22);
    const float neck = max(Rod(p, Cardia, {4.4f, 118.4f, -0.2f}, 0.9f, 1.7f), -BehindCardia(p));
    // The pancreas lies behind it, and leaves its mark.
    const float bed = Rod(p, {3.4f, 113.8f, 1.3f}, {8.4f, 117.3f, -1.3f}, 0.95f, 0.6f);
    return Overlap(Carve(Join(sack, neck, 0.6f), bed, 1.8f), BellyRoom(p), 0.4f);
}

float DuodenumSurface(vec3 p) { return Around(p, Duodenum, 30); }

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
