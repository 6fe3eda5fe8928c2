#include "authoring/drawing/body/Lungs.h"

#include "authoring/drawing/body/Chest.h"
#include "authoring/drawing/body/Heart.h"
#include "authoring/drawing/body/Muscles.h"
#include "authoring/drawing/shapes/Sampled.h"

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
                                 {12.7f, -8.2f, 9.0f, 0},
                                 {12.5f, -8.3f, 8.7f, 0},
                                 {12.1f, -8.3f, 8.1f, 0},
                                 {10.9f, -8.0f, 7.2f, 0},
                                 {9.0f, -7.5f, 5.9f, 0},
                                 {5.9f, -6.8f, 2.6f, 0}}};
    const float place = (p.y - Lowest) / (Step * float(outlines.points.size() - 1));
    const vec4 here = outlines.At(place);
    const float middle = (here.y + here.z) / 2, depth = (here.z - here.y) / 2;
    const vec2 q(std::abs(p.x) / here.x, std::abs(p.z - middle) / depth);
    const float around = std::pow(std::pow(q.x, 2.3f) + std::pow(q.y, 2.3f), 1 / 2.3f);
    return Overlap((around - 1) * min(here.x, depth), p.y - 141.6f, 3);
}

/// The ribs with the membrane on their inner side, on which they leave soft marks.
float Ribs(vec3 p) {
    static const Sampled ribs(
        [](vec3 at) {
            static const std::vector<Wire> wires = [] {
                constexpr int LowestBesideLungs = 10;
                constexpr float Apart = 0.45f, Broadest = 0.7f; // the first one lies flat
                std::vector<Wire> all;
                for (int rib = 0; rib < LowestBesideLungs; ++rib) {
                    const RibCourse course = CourseOfRib(rib);
                    for (Curve piece : {course.bone, course.cartilage}) {
                        for (vec4& point : piece.points)
                            point.w = rib == 0 ? Broadest : Apart;
                        if (!piece.points.empty())
                            all.emplace_back(piece, 16);
                    }
                }
                return all;
            }();
            float nearest = 1e9f;
            for (const Wire& wire : wires)
                nearest = min(nearest, wire.Distance(at));
            return nearest;
        },
        {{0, 118, -10}, {14, 146, 10}}, 0.5f);
    return ribs.Distance(OnLeft(p));
}

/// How far a lung's front edge lies beside the middle, at this height. On the left it draws back before the
/// heart, and a small tongue returns below; above, both leave room for the thymus.
float FrontEdge(float height, bool isLeft) {
    constexpr float From = 121, Step = 1.5f;
    static const Curve left{{{5.2f, 0, 0, 0},
                             {4.2f, 0, 0, 0},
                             {3.3f, 0, 0, 0},
                             {3.2f, 0, 0, 0},
                             {4.2f, 0, 0, 0},
                             {4.9f, 0, 0, 0},
                             {4.2f, 0, 0, 0},
                             {2.7f, 0, 0, 0},
                             {1.5f, 0, 0, 0},
                             {1.7f, 0, 0, 0},
                             {2.0f, 0, 0, 0},
                             {2.2f, 0, 0, 0}}},
        right{{{5.0f, 0, 0, 0},
               {3.3f, 0, 0, 0},
               {2.0f, 0, 0, 0},
               {1.2f, 0, 0, 0},
               {0.7f, 0, 0, 0},
               {0.5f, 0, 0, 0},
               {0.4f, 0, 0, 0},
               {0.3f, 0, 0, 0},
               {0.3f, 0, 0, 0},
               {1.0f, 0, 0, 0},
               {1.7f, 0, 0, 0},
               {2.1f, 0, 0, 0}}};
    return (isLeft ? left : right).At((height - From) / (Step * 11)).x;
}

/// What lies between the lungs, besides the heart.
float Mediastinum(vec3 p) {
    const float spine = Rod(p, {0, 147, -5.0f}, {0, 112, -6.8f}, 3.0f);
    const float halfGap = mix(2.5f, FrontEdge(p.y, p.x > 0), smoothstep(0.5f, 5.0f, p.z));
    const float vessels = Ellipsoid(p - vec3(0.3f, 137.8f, 0.8f), {3.8f, 6.2f, 6.4f});
    const float toArms = min(min(Rod(p, {1.9f, 141.2f, -0.9f}, {3.5f, 145.4f, 0.4f}, 1.1f),
                                 Rod(p, {-2.4f, 143.5f, 1.2f}, {-4.6f, 145.4f, 0.4f}, 0.9f, 0.6f)),
                             Rod(p, {-2.6f, 140.2f, 3.9f}, {-3.9f, 144.4f, 3.6f}, 0.95f));
    const float aorta = min(Rod(p, {2.6f, 137, -3.7f}, {2.0f, 118, -3.8f}, 1.35f),
                            Rod(p, {2.4f, 139.3f, -0.6f}, {2.85f, 137.8f, -3.0f}, 1.3f)); // its arch
    return Join(min(min(spine, min(aorta, toArms)), (std::abs(p.x) - halfGap) * 0.8f), vessels, 0.8f);
}

/// All below the lung, which rests on the diaphragm and ends in a sharp edge between it and the ribs. It
/// doesn't reach all the way down into this gap.
float BelowLung(vec3 p) {
    static const Curve border{{{125.6f, 0, 0, 0},
                               {125.0f, 0, 0, 0},
                               {121.9f, 0, 0, 0},
                               {119.4f, 0, 0, 0},
                               {118.2f, 0, 0, 0},
                               {118.0f, 0, 0, 0},
                               {119.5f, 0, 0, 0},
                               {120.3f, 0, 0, 0},
                               {121.0f, 0, 0, 0}}};
    const float lowest = border.At(std::atan2(std::abs(p.x), p.z) / Pi).x;
    return min((p.y - lowest) * 0.8f, BelowDiaphragm(p) - 0.24f);
}

/// With the room in which the heart beats, down to the diaphragm.
float HeartsRoom(vec3 p) {
    static const Sampled room(
        [](vec3 at) {
            const float below = Ellipsoid(at - vec3(2.2f, 126.4f, 3.0f), {4.5f, 3.6f, 5.0f}),
                        besideArteries = Ellipsoid(at - vec3(3.2f, 133.4f, 1.4f), {3.0f, 2.4f, 3.2f});
            return Join(HeartSurface(at) - 0.35f, min(below, besideArteries), 1.4f);
        },
        {{-8, 119, -9}, {13, 141, 12}}, 0.35f);
    return room.Distance(p);
}

float Lung(vec3 p) {
    const vec3 left = OnLeft(p);
    const float top =
        Overlap(Ellipsoid(left - vec3(3.7f, 138.6f, -1.9f), {2.2f, 7.0f, 4.4f}), p.y - 144.8f, 2.5f);
    const float lung = Join(Cage(p), top, 4.5f);
    if (lung > 2)
        return lung;
    // Bronchi and vessels enter here.
    const float hilum = Ellipsoid(left - vec3(3.0f, 133.4f, -2.2f), {2.1f, 3.5f, 2.0f});
    const float edge =
        mix(2.8f, 0.8f, smoothstep(-5.0f, 2.0f, p.z)); // blunt beside the spine, sharp in front
    const float beside = Carve(Carve(Carve(lung, Ribs(p), 1.3f), Mediastinum(p), edge), HeartsRoom(p), 0.9f);
    const float free = Carve(beside, hilum, 0.4f);
    return Carve(free, BelowLung(p), 0.25f);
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

float LungSurface(vec3 p) { return Lung(p); }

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
