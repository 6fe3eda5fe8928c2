#include "authoring/drawing/body/Legs.h"

#include "authoring/drawing/body/Femur.h"
#include "authoring/drawing/body/HipBone.h"
#include "authoring/drawing/shapes/LazySampled.h"

namespace Drawing {

namespace {

/// A rounded triangle on its tip. Its back is shaped by the track in which it glides.
float Patella(vec3 p) {
    const vec3 q = TurnX(p - vec3(9.3f, 49.9f, 3.3f), 6);
    static const std::vector<vec2> outline = Rounded({{0, 1.95f},
                                                      {1.05f, 1.85f},
                                                      {1.85f, 1.35f},
                                                      {2.18f, 0.45f},
                                                      {1.85f, -0.55f},
                                                      {1.05f, -1.45f},
                                                      {0.45f, -2.15f},
                                                      {0, -2.4f},
                                                      {-0.45f, -2.15f},
                                                      {-1.05f, -1.45f},
                                                      {-1.85f, -0.55f},
                                                      {-2.18f, 0.45f},
                                                      {-1.85f, 1.35f},
                                                      {-1.05f, 1.85f},
                                                      {0, 1.95f}});
    const float tip = smoothstep(-0.9f, -2.2f, q.y);
    // Its front is vaulted, with faint lines along the tendon that runs over it.
    const float front = q.z - 0.98f + 0.10f * q.x * q.x + 0.08f * q.y * q.y + 0.012f * std::cos(9 * q.x);
    const float back = -q.z - mix(1.1f, 0.05f, tip);
    return Carve(Plate(Polygon(vec2(q), outline), max(front, back), 0.6f), Femur(p) - 0.1f, 0.12f);
}

/// Where the wheels of the femur stand, 0 to 1.
float OvalsOfTibia(vec3 p) {
    const vec2 at(p.x, p.z);
    const float inner = length((at - vec2(7.15f, -1.45f)) / vec2(1.65f, 2.35f)),
                outer = length((at - vec2(11.0f, -1.6f)) / vec2(1.65f, 2.05f));
    return smoothstep(1.05f, 0.95f, min(inner, outer));
}

constexpr Landmark InnerPeak{"Intercondylar eminence", {8.55f, 46.2f, -1.3f}, {8.6f, 47.1f, -1.5f}, 0.75f},
    OuterPeak{"Intercondylar eminence", {9.6f, 46.2f, -1.7f}, {9.55f, 47.0f, -1.8f}, 0.75f};
constexpr vec3 TibialTuberosity(9.45f, 42.0f, 1.0f), InnerMalleolus(6.35f, 8.7f, -2.2f);

float Tibia(vec3 p) {
    const auto condyle = [&](vec3 middle, vec2 size) {
        const vec3 q = p - middle;
        const float side = (length(vec2(q.x, q.z) / size) - 1) * size.x;
        const float below = max(0.95f - q.y, 0.0f); // its wall is upright, then it draws in towards the shaft
        return Plate(side + 0.20f * below * below, std::abs(q.y) - 1.75f, 0.3f);
    };
    const float inner = condyle({7.25f, 45.0f, -1.45f}, {2.28f, 2.85f});
    const float outer = condyle({10.95f, 45.0f, -1.6f}, {2.22f, 2.55f});
    // Two dishes for the wheels of the femur, and between them a ridge with two peaks.
    const float behind = Ellipsoid(p - vec3(9.1f, 45.9f, -4.5f), {0.95f, 2.2f, 1.2f});
    float top = Carve(Join(inner, outer, 0.9f), behind, 0.5f);
    top = Overlap(top, p.y - 46.60f - 0.12f * OvalsOfTibia(p), 0.45f);
    top = Carve(top, Ellipsoid(p - vec3(9.1f, 46.9f, 0.9f), {0.9f, 0.4f, 1.1f}), 0.4f);
    const float peaks = min(Rod(p, InnerPeak.from, InnerPeak.to, 0.65f, 0.22f),
                            Rod(p, OuterPeak.from, OuterPeak.to, 0.65f, 0.22f));
    top = Join(top, peaks, 0.5f);
    top = Carve(top, Femur(p) - 0.05f, 0.08f);
    static const Wire shaft(Curve{{{9.1f, 43.9f, -1.45f, 2.60f},
                                   {9.1f, 41.6f, -1.15f, 2.12f},
                                   {9.0f, 39.0f, -0.9f, 1.62f},
                                   {8.7f, 33.0f, -1.2f, 1.22f},
                                   {8.3f, 22.0f, -1.9f, 1.02f},
                                   {8.1f, 14.0f, -2.4f, 1.15f},
                                   {8.0f, 10.3f, -2.5f, 1.75f}}},
                            26);
    static const Wire shin(Curve{{{9.4f, 41.8f, 0.7f, 0.90f},
                                  {9.2f, 38.0f, 0.4f, 0.55f},
                                  {8.8f, 30.0f, -0.2f, 0.40f},
                                  {8.3f, 21.0f, -1.2f, 0.35f},
                                  {8.1f, 16.0f, -2.0f, 0.30f}}},
                           10);
    float bone = Join(top, Overlap(shaft.Distance(p), p.y - 45.6f, 0.4f), 1.8f);
    bone = Join(bone, shin.Distance(p), 0.9f);
    // Where the tendon of the thigh's extensor ends, and the fascia of the outer side.
    const float knobs = min(Ellipsoid(p - TibialTuberosity, {0.80f, 1.35f, 0.58f}),
                            Ellipsoid(p - vec3(11.35f, 44.9f, 0.0f), {0.75f, 0.6f, 0.42f}));
    bone = Join(bone, knobs, 0.5f);
    // The fibula's head leans on it.
    bone = Join(bone, Ellipsoid(p - vec3(11.3f, 43.9f, -2.5f), {1.0f, 0.9f, 0.9f}), 0.9f);
    const float foot = Box(p - vec3(8.1f, 9.5f, -2.5f), {2.0f, 1.4f, 1.9f}, 1.2f);
    bone = Join(bone, foot, 1.0f);
    const float ankle = Ellipsoid(TurnZ(p - InnerMalleolus, -8), {0.95f, 2.0f, 1.45f});
    return Carve(Join(bone, ankle, 0.6f), max(Rod(p, {5, 6.2f, -2.6f}, {12, 6.2f, -2.6f}, 2.15f), 6.9f - p.x),
                 0.3f);
}

/// Behind, but for the tip.
float CartilageOfPatella(vec3 p) { return smoothstep(0.3f, 0.1f, Femur(p)) * smoothstep(48.5f, 48.8f, p.y); }

/// Two ovals on top, and the roof over the ankle.
float CartilageOfTibia(vec3 p) {
    if (p.y < 20)
        return smoothstep(2.35f, 2.22f, length(vec2(p.y - 6.2f, p.z + 2.6f))) * smoothstep(6.5f, 6.8f, p.x);
    return OvalsOfTibia(p) * smoothstep(46.1f, 46.3f, p.y);
}

const Curve FibulaCourse{{{12.25f, 43.1f, -3.1f, 1.06f},
                          {12.4f, 41.9f, -3.25f, 0.88f},
                          {12.5f, 39.9f, -3.3f, 0.60f},
                          {12.2f, 33.0f, -3.5f, 0.62f},
                          {11.4f, 20.0f, -3.4f, 0.62f},
                          {10.9f, 11.0f, -3.0f, 0.78f},
                          {11.0f, 8.2f, -2.9f, 1.02f},
                          {11.1f, 6.2f, -3.1f, 0.62f}}};

float Fibula(vec3 p) {
    static const Wire shaft(FibulaCourse, 20);
    const float tip = Rod(p, {12.45f, 43.2f, -3.5f}, {12.6f, 44.4f, -3.95f}, 0.7f, 0.32f);
    return Carve(Join(shaft.Distance(p), tip, 0.5f), Tibia(p) - 0.08f, 0.15f);
}

std::vector<Landmark> LandmarksOfTibia() {
    const vec3 along(0, 0.6f, 0);
    return {InnerPeak,
            OuterPeak,
            {"Tibial tuberosity", TibialTuberosity - along, TibialTuberosity + along, 1.1f, {0, 0, 1}},
            {"Medial malleolus", InnerMalleolus - along, InnerMalleolus, 1.75f}};
}

std::vector<Landmark> LandmarksOfFibula() {
    const auto at = [](std::size_t place) { return vec3(FibulaCourse.points[place]); };
    return {{"Head of fibula", at(0), at(0) + vec3(0, 0.5f, -0.3f), 1.5f},
            {"Neck of fibula", mix(at(1), at(2), 0.2f), mix(at(1), at(2), 0.5f), 1.2f},
            {"Lateral malleolus", at(7), at(6), 1.6f}};
}

} // namespace

Parts MakeLegs(float cell) {
    const struct {
        const char* id;
        Shape shape;
        Bounds bounds;
        std::vector<Landmark> landmarks;
        float (*cartilage)(vec3) = nullptr;
    } bones[] = {{"01720190", Femur, {{4, 45, -6}, {17, 95, 5}}, LandmarksOfFemur(), CartilageOfFemur},
                 {"01720290", Patella, {{6.5f, 47, 2}, {12, 53, 6}}, {}, CartilageOfPatella},
                 {"01720210", Tibia, {{4, 5.5f, -6}, {14, 48, 3}}, LandmarksOfTibia(), CartilageOfTibia},
                 {"01720220", Fibula, {{9, 4.5f, -5.5f}, {14.5f, 46, -1}}, LandmarksOfFibula()}};
    Parts legs;
    for (const auto& [id, shape, bounds, landmarks, cartilage] : bones) {
        Mesh bone = Polygonise(shape, bounds, min(cell, 0.16f), 2.0f);
        bone.Polish(2);
        Part part{.mesh = bone, .id = id, .landmarks = landmarks};
        if (cartilage)
            Paint(part, [&](vec3 p) { return vec4(0.83f, 0.88f, 0.90f, 0.65f * cartilage(p)); });
        AppendPair(legs, part);
    }
    return legs;
}

const Sampled& BonesOfLeg() {
    static const Sampled bones(
        [](vec3 p) {
            if (p.y > 53)
                return min(HipBone(p), Femur(p));
            const float below = min(Tibia(p), Fibula(p));
            return p.y > 45 ? min(below, min(Femur(p), Patella(p))) : below;
        },
        {{0, 4, -11}, {18, 107, 7}}, 0.3f);
    return bones;
}

float BonesOfKnee(vec3 p) {
    static const LazySampled bones(
        [](vec3 place) { return min(min(Femur(place), Tibia(place)), min(Fibula(place), Patella(place))); },
        {{3.5f, 36, -7}, {15.5f, 54, 7}}, 0.1f);
    return bones.Distance(p);
}

} // namespace Drawing
