#include "authoring/drawing/body/Lungs.h"

#include "authoring/drawing/body/Heart.h"
#include "authoring/drawing/body/Muscles.h"

namespace Drawing {

namespace {

enum class Side { Left, Right };

/// The room within the ribs: half its width, and how far it reaches to the back and to the front.
float Cage(vec3 p) {
    constexpr float Lowest = 112, Step = 3;
    static const Curve outlines{{{10.0f, -6.8f, 9.4f, 0},
                                 {10.9f, -7.0f, 9.5f, 0},
                                 {11.7f, -7.2f, 9.5f, 0},
                                 {12.3f, -7.5f, 9.5f, 0},
                                 {12.5f, -7.9f, 9.4f, 0},
                                 {12.5f, -8.2f, 9.0f, 0},
                                 {12.1f, -8.2f, 8.5f, 0},
                                 {11.5f, -8.0f, 7.9f, 0},
                                 {10.4f, -7.6f, 6.8f, 0},
                                 {8.7f, -6.8f, 5.5f, 0},
                                 {6.9f, -5.8f, 3.4f, 0}}};
    const float place = (p.y - Lowest) / (Step * float(outlines.points.size() - 1));
    const vec4 here = outlines.At(place);
    const float middle = (here.y + here.z) / 2, depth = (here.z - here.y) / 2;
    const vec2 q(std::abs(p.x) / here.x, std::abs(p.z - middle) / depth);
    const float around = std::pow(std::pow(q.x, 2.3f) + std::pow(q.y, 2.3f), 1 / 2.3f);
    return Overlap((around - 1) * min(here.x, depth), p.y - 141, 2);
}

/// What lies between the lungs, besides the heart.
float Mediastinum(vec3 p) {
    const float spine = Rod(p, {0, 147, -5.0f}, {0, 112, -6.8f}, 3.0f);
    const float narrower = p.x > 0 ? 1.9f : 2.2f; // behind the breastbone they nearly meet
    const float halfGap = 2.5f - narrower * smoothstep(1.0f, 5.0f, p.z);
    const float vessels = Ellipsoid(p - vec3(0.3f, 140.4f, 0.8f), {3.9f, 8.6f, 6.4f});
    const float aorta = Rod(p, {2.6f, 137, -3.7f}, {2.0f, 118, -3.8f}, 1.35f);
    return Join(min(min(spine, aorta), std::abs(p.x) - halfGap), vessels, 0.8f);
}

/// The lower border runs lower and lower from the breastbone over the side to the back.
float BorderAt(vec3 p) {
    constexpr float Front = 123.2f, Side = 119.0f, Back = 114.2f;
    const float angle = std::atan2(std::abs(p.x), p.z) / Pi;     // 0 in front, 1 behind
    const float corner = 1.9f * smoothstep(0.17f, 0.03f, angle); // is round
    return corner +
           mix(mix(Front, Side, smoothstep(0.08f, 0.42f, angle)), Back, smoothstep(0.42f, 0.85f, angle));
}

/// All below the lung: the dome of the diaphragm, from which it thins out to a sharp edge along the ribs.
float BelowLung(vec3 p, float cage) {
    constexpr float Top = 125.6f, Wide = 5.5f;
    const float inwards = Saturate(-cage / Wide), border = BorderAt(p);
    const float rise = inwards * (1.4f - 0.4f * inwards);
    const float base = (p.y - mix(border, Top, rise)) * 0.55f;
    return Join(base, BelowDiaphragm(p) - 0.5f, 0.6f);
}

float Lung(vec3 p) {
    const vec3 left = OnLeft(p);
    const float cage = Cage(p);
    const float top = Ellipsoid(left - vec3(4.9f, 138.6f, -2.0f), {3.9f, 6.4f, 4.7f});
    const float lung = Join(cage, top, 3.5f);
    const float below = Ellipsoid(p - vec3(1.6f, 121.5f, 0.5f), {3.8f, 7.0f, 6.0f});
    const float heart = Join(HeartSurface(p) - 0.35f, below, 3.0f);
    // The heart touches the chest's wall on the left, so the lung has a notch there, and a tongue below it.
    const float heartsPlace = Ellipsoid(p - vec3(2.4f, 128.0f, 9.0f), {4.4f, 3.4f, 5.0f});
    const float beforeIt = Rod(p, {0, 128, 9}, {0, 123, 10}, 2.4f, 2.2f);
    const float notch = Join(heartsPlace, beforeIt, 1.0f) + 3 * max(-p.x, 0.0f);
    // Bronchi and vessels enter here.
    const float hilum = Ellipsoid(left - vec3(2.9f, 134.2f, -2.3f), {1.7f, 2.7f, 1.7f});
    const float beside = Carve(Carve(lung, Mediastinum(p), 0.8f), heart, 0.9f);
    const float free = Carve(Carve(beside, notch, 0.8f), hilum, 0.4f);
    return Carve(free, BelowLung(p, cage), 0.35f);
}

/// Above the cleft that runs from behind and above to the front and below.
float AboveOblique(vec3 p) {
    const float bent = 0.3f * std::sin(0.35f * p.z);
    return (p.y - 136.5f) * 0.6f + (p.z + 6.5f) * 0.8f - 0.05f * std::abs(p.x) + bent;
}
/// Above the right lung's second cleft.
float AboveHorizontal(vec3 p) {
    return p.y - 130.6f - 0.12f * p.z + 0.06f * p.x + 0.25f * std::sin(0.6f * p.x);
}

struct Lobe {
    const char* id;
    Side side;
    float (*below)(vec3); // in which clefts it ends
    float (*above)(vec3);
};

const Lobe Lobes[] = {
    {"09320010", Side::Left, nullptr, AboveOblique},
    {"09320030", Side::Left, AboveOblique, nullptr},
    {"09310010", Side::Right, nullptr, [](vec3 p) { return min(AboveOblique(p), AboveHorizontal(p)); }},
    {"09310040", Side::Right, AboveHorizontal, AboveOblique},
    {"09310030", Side::Right, AboveOblique, nullptr},
};

float LobeShape(const Lobe& lobe, vec3 p) {
    constexpr float HalfCleft = 0.03f, Edge = 0.28f;
    float shape = max(Lung(p), lobe.side == Side::Left ? -p.x : p.x);
    if (lobe.below)
        shape = Overlap(shape, lobe.below(p) + HalfCleft, Edge);
    if (lobe.above)
        shape = Overlap(shape, HalfCleft - lobe.above(p), Edge);
    return shape;
}

} // namespace

Parts MakeLungs(float cell) {
    Parts parts;
    for (const Lobe& lobe : Lobes) {
        const float side = lobe.side == Side::Left ? 0.0f : -14.0f;
        Mesh mesh = Polygonise([&](vec3 p) { return LobeShape(lobe, p); },
                               {{side, 111, -9}, {side + 14, 146, 10}}, cell * 1.2f, 2.0f);
        mesh.DropCrumbs();
        mesh.Polish(2);
        parts.push_back({std::move(mesh), Tissue::Organ, lobe.id});
    }
    return parts;
}

} // namespace Drawing
