#include "authoring/drawing/body/Diaphragm.h"

#include "authoring/drawing/body/Belly.h"
#include "authoring/drawing/body/Chest.h"
#include "authoring/drawing/body/Figure.h"
#include "authoring/drawing/body/GreatVessels.h"
#include "authoring/drawing/body/Stomach.h"
#include "authoring/drawing/shapes/Curve.h"
#include "authoring/drawing/shapes/Leaf.h"
#include "authoring/drawing/shapes/Sampled.h"

#include <array>

namespace Drawing {

namespace {

constexpr float Thickness = 0.34f;
constexpr vec2 Middle(0, 1); // to the left, to the front

/// Where the dome stands on the wall of the trunk, in even steps from the front over the side to the back:
/// how far from the middle, and how high.
const Curve Rim{{{8.9f, 124.6f, 0, 0},
                 {9.4f, 124.0f, 0, 0},
                 {10.5f, 121.8f, 0, 0},
                 {11.5f, 118.2f, 0, 0},
                 {12.1f, 116.0f, 0, 0},
                 {12.3f, 114.7f, 0, 0},
                 {12.3f, 113.7f, 0, 0},
                 {12.0f, 113.2f, 0, 0},
                 {11.4f, 113.2f, 0, 0},
                 {10.3f, 113.6f, 0, 0},
                 {8.9f, 114.5f, 0, 0},
                 {7.4f, 115.2f, 0, 0},
                 {6.6f, 115.4f, 0, 0}}};

vec4 RimAt(vec2 plan) { return Rim.At(std::atan2(std::abs(plan.x), plan.y - Middle.y) / Pi); }

/// The heart rests between two domes, of which the liver lifts the right one higher.
float TopAt(vec2 plan) {
    const auto dome = [&](vec2 middle, float width) {
        const vec2 way = (plan - middle) / vec2(width, 5.2f);
        return std::exp(-dot(way, way));
    };
    return 125.1f + 2.0f * dome({-6.3f, 0.8f}, 4.4f) + 1.3f * dome({6.6f, 0.2f}, 4.0f);
}

/// How far it rises over the rim there.
float RiseAt(vec2 plan, float rim) {
    constexpr float Flattest = 0.6f;
    return max(TopAt(plan) - rim, Flattest);
}

constexpr float Fullness = 2.5f; // an ellipse has 2: this one is flatter above and steeper at its sides

/// On the dome above a place that lies so far from the middle, in shares of the way to the rim.
vec3 OnDome(vec2 plan) {
    const vec4 rim = RimAt(plan);
    const float share = min(length(plan - Middle) / rim.x, 1.0f);
    return {plan.x, rim.y + RiseAt(plan, rim.y) * std::sqrt(1 - std::pow(share, Fullness)), plan.y};
}

/// 0 on the dome, and less below it.
float BelowDome(vec3 p) {
    const vec2 plan(p.x, p.z);
    const vec4 rim = RimAt(plan);
    const float height = max(p.y - rim.y, 0.0f) / RiseAt(plan, rim.y);
    return std::pow(length(plan - Middle) / rim.x, Fullness) + height * height - 1;
}

constexpr float FromRib = 0.33f + 0.5f * Thickness - 0.06f; // it holds on to their inner side

/// On the inner side of a rib's cartilage, so far along it, or of the bone where that ends free.
vec3 InsideRib(int rib, float along) {
    const RibCourse course = CourseOfRib(rib);
    const vec3 place((course.cartilage.points.empty() ? course.bone : course.cartilage).At(along));
    return place - OutOfChest(place) * FromRib;
}

struct FibreEnds {
    vec2 tendon;
    vec3 end;
};

/// Where fibres leave the central tendon, which is shaped like a clover leaf, seen from above, and where they
/// end: on the arches over the muscles of the loin, along the ribs, on the tip of the breastbone. The left
/// half, from the back.
std::vector<FibreEnds> EndsOfFibres() {
    return {{{3.2f, -2.3f}, {2.9f, 115.4f, -3.0f}}, {{4.7f, -2.7f}, {3.8f, 116.5f, -2.8f}},
            {{6.1f, -2.8f}, {5.0f, 114.4f, -4.0f}}, {{7.4f, -2.4f}, {6.8f, 115.3f, -5.0f}},
            {{8.5f, -1.4f}, InsideRib(11, 0.68f)},  {{8.9f, -0.2f}, InsideRib(10, 0.75f)},
            {{8.5f, 0.9f}, InsideRib(9, 0)},        {{7.2f, 1.7f}, InsideRib(8, 0)},
            {{5.6f, 2.1f}, InsideRib(7, 0)},        {{4.3f, 2.8f}, InsideRib(6, 0)},
            {{3.4f, 3.9f}, InsideRib(6, 0.5f)},     {{2.0f, 4.9f}, InsideRib(6, 0.7f)}};
}
constexpr vec3 BehindTipOfBreastbone(0, 125.5f, 10.2f);
constexpr int Rows = 6;
using Fibre = std::array<vec3, Rows>;

/// The two legs hold on to the spine beside the aorta. Each has an edge towards the middle and an outer one.
constexpr Fibre RightLeg[] = {{{{0.55f, 123.7f, -1.75f},
                                {0.15f, 120.9f, -1.6f},
                                {0.15f, 117.5f, -0.9f},
                                {0.0f, 114.0f, -0.2f},
                                {-0.1f, 110.5f, 0.7f},
                                {-0.3f, 106.8f, 1.3f}}},
                              {{{-1.5f, 123.5f, -2.1f},
                                {-1.9f, 120.5f, -2.1f},
                                {-2.1f, 117.5f, -2.1f},
                                {-2.1f, 114.2f, -1.75f},
                                {-1.2f, 110.5f, 0.2f},
                                {-0.8f, 106.8f, 1.1f}}}},
                LeftLeg[] = {{{{2.45f, 123.7f, -1.75f},
                               {2.3f, 120.3f, -2.6f},
                               {2.35f, 117.5f, -1.7f},
                               {2.1f, 114.0f, -0.9f},
                               {1.9f, 111.2f, -0.1f},
                               {1.75f, 108.6f, 0.5f}}},
                             {{{2.9f, 123.4f, -2.1f},
                               {3.4f, 120.3f, -4.1f},
                               {3.3f, 117.5f, -3.0f},
                               {2.5f, 114.2f, -2.6f},
                               {2.7f, 111.2f, -0.8f},
                               {2.3f, 108.6f, 0.2f}}}};

/// Within the ribs, or as near to the skin as its fibre's end.
vec3 BehindRibs(vec3 p, vec3 end) {
    constexpr float Deepest = 2.6f;
    const float fromSkin = min(-FigureWithoutArms(end, Sex::Male), Deepest);
    const vec3 inwards = normalize(vec3(-p.x, 0, 1 - p.z));
    for (int i = 0; i < 12; ++i)
        p += inwards * max(FigureWithoutArms(p, Sex::Male) + fromSkin, 0.0f);
    return p;
}

/// Lungs lie on the dome and the liver below it, so the muscle has to be just there.
vec3 BetweenOrgans(vec3 p) {
    constexpr float BelowMiddle = 0.1f;
    for (int i = 0; i < 3; ++i)
        p -= SlopeOf(BelowDiaphragm, p) * (BelowDiaphragm(p) + BelowMiddle);
    return p;
}

/// On the inner side of the ribs that it meets.
vec3 WithinRibs(vec3 p, float toEnd) { return p - OutOfChest(p) * max(BeyondWall(p, toEnd), 0.0f); }

/// Over the dome, and from its side to where the fibre ends.
Fibre Spanned(vec2 tendon, vec3 end) {
    const vec2 from = tendon - Middle, to = vec2(end.x, end.z) - Middle;
    const float share = length(from) / RimAt(tendon).x;
    const float start = std::asin(std::pow(min(share, 1.0f), Fullness / 2));
    Fibre fibre;
    for (int row = 0; row < Rows; ++row) {
        const float part = float(row) / (Rows - 1), steepness = mix(start, Pi / 2, std::pow(part, 0.85f));
        const vec2 way = normalize(mix(normalize(from), normalize(to), part));
        const float reach = RimAt(Middle + way).x * std::pow(std::sin(steepness), 2 / Fullness);
        vec3 place = BehindRibs(OnDome(Middle + way * reach), end);
        place.y = Overlap(place.y, end.y, 1); // it never climbs to its end
        fibre[std::size_t(row)] = mix(place, end, smoothstep(0.68f, 1.0f, part));
    }
    return fibre;
}

/// From the right leg over the front to the left one.
const std::vector<Fibre>& AllFibres() {
    static const std::vector<Fibre> fibres = [] {
        std::vector<Fibre> all(std::begin(RightLeg), std::end(RightLeg));
        const std::vector<FibreEnds> ends = EndsOfFibres();
        for (const auto& [tendon, end] : ends)
            all.push_back(Spanned({-tendon.x, tendon.y}, {-end.x, end.y, end.z}));
        all.push_back(Spanned({0, 5.3f}, BehindTipOfBreastbone));
        for (auto fibre = ends.rbegin(); fibre != ends.rend(); ++fibre)
            all.push_back(Spanned(fibre->tendon, fibre->end));
        all.insert(all.end(), std::rbegin(LeftLeg), std::rend(LeftLeg));
        for (Fibre& fibre : all) // the legs hang on the tendon, too
            fibre.front() = OnDome({fibre.front().x, fibre.front().z});
        return all;
    }();
    return fibres;
}

/// One row through all fibres.
Curve Across(int row) {
    Curve line;
    for (const Fibre& fibre : AllFibres())
        line.points.push_back(vec4(fibre[std::size_t(row)], 0));
    return line;
}

Part Muscle() {
    std::vector<Curve> rows;
    for (int row = 0; row < Rows; ++row)
        rows.push_back(Across(row));
    const auto surface = [&](vec2 at) {
        const vec3 place(CurveAcross(rows, at.x).At(at.y));
        const float toLegs = smoothstep(0.07f, 0.11f, min(at.x, 1 - at.x));
        const float share = toLegs * smoothstep(0.85f, 0.6f, at.y);
        return WithinRibs(share > 0 ? mix(place, BetweenOrgans(place), share) : place,
                          smoothstep(0.55f, 0.9f, at.y));
    };
    constexpr int Columns = 108;
    Part muscle{Leaf(surface, Thickness, Columns, 16), Tissue::Muscle, "03330010"};
    constexpr float Girth = 60; // of the rim, along which the fibres lie side by side
    for (std::size_t i = 0; i < muscle.mesh.points.size(); ++i)
        muscle.fibres.push_back(Girth * float(i % (Columns + 1)) / Columns);
    // Behind the gullet both legs cross over the aorta, below which a tendon spans like an arch.
    const auto bridge = [&](vec2 at) {
        constexpr float Within = 0.012f; // their edges
        constexpr float FromAorta = 1.34f;
        const float aside = at.x * 2 - 1, arch = 1 - aside * aside, along = mix(0.46f, 0.18f, at.y);
        vec3 place = mix(surface({Within, along}), surface({1 - Within, along}), at.x);
        place += arch * mix(vec3(0, 1.2f, 0.7f), vec3(0, -0.6f, 0.4f), at.y);
        const vec3 aorta = AortaAt(place.y), way = (place - aorta) * vec3(1, 0, 1);
        return place + normalize(way) * max(FromAorta - length(way), 0.0f);
    };
    muscle.mesh.Append(Leaf(bridge, 0.7f * Thickness, 16, 8));
    muscle.fibres.resize(muscle.mesh.points.size(), 0.5f * Girth);
    const Wire end(rows.back(), 80);
    Paint(muscle, [&](vec3 p) {
        const float aside = std::abs(p.x - 0.6f);
        const float legs = smoothstep(113.0f, 108.5f, p.y);
        const float arches = smoothstep(0.75f, 0.25f, end.Distance(p)) * smoothstep(9.0f, 7.5f, aside) *
                             smoothstep(1.0f, -1.0f, p.z);
        const float median = smoothstep(118.2f, 117.4f, p.y) * smoothstep(1.7f, 1.2f, std::abs(p.x - 1.25f)) *
                             smoothstep(115.5f, 116.5f, p.y);
        return TendonColor(max(legs, max(arches, median)));
    });
    return muscle;
}

/// Around the opening for the inferior vena cava, and before the gullet.
Part Tendon() {
    constexpr vec2 Cava(-1.9f, 0.9f);
    constexpr float Opening = 1.3f, BesideGullet = 0.2f, HalfThickness = 0.4f * Thickness;
    const Curve edge = Across(0);
    std::vector<vec2> outline;
    constexpr int Pieces = 100;
    for (int i = 0; i <= Pieces; ++i) {
        const vec4 place = edge.At(float(i) / Pieces);
        outline.push_back({place.x, place.z});
    }
    outline.push_back(outline.front());
    const auto shape = [&](vec3 p) {
        const vec2 plan(p.x, p.z);
        const float openings = min(length(plan - Cava) - Opening, OesophagusSurface(p) - BesideGullet);
        constexpr float Step = 0.1f;
        const float height = OnDome(plan).y;
        const vec2 slope = vec2(OnDome(plan + vec2(Step, 0)).y, OnDome(plan + vec2(0, Step)).y) - height;
        const float fromDome = std::abs(p.y - height) / length(vec3(slope / Step, 1));
        return Plate(max(Polygon(plan, outline), -openings), fromDome - HalfThickness, 0.5f * HalfThickness);
    };
    Part tendon{Polygonise(shape, {{-9.5f, 121, -3.5f}, {9.5f, 128.5f, 6}}, 0.8f * HalfThickness, 2.0f),
                Tissue::Muscle, "03330030"};
    tendon.mesh.DropCrumbs();
    tendon.mesh.Polish(2);
    Paint(tendon, [](vec3) { return TendonColor(1); });
    return tendon;
}

} // namespace

float BelowDiaphragm(vec3 p) {
    static const Sampled dome(
        [](vec3 at) {
            constexpr float Step = 0.1f;
            const float here = BelowDome(at);
            const vec3 slope(BelowDome(at + vec3(Step, 0, 0)) - here, BelowDome(at + vec3(0, Step, 0)) - here,
                             BelowDome(at + vec3(0, 0, Step)) - here);
            return clamp(here * Step / max(length(slope), 0.004f), -8.0f, 8.0f);
        },
        {{-16, 111, -14}, {16, 133, 14}}, 0.5f);
    return dome.Distance(p);
}

float BeyondWall(vec3 p, float toEnd) {
    constexpr int First = 5, Places = 40;
    constexpr float Bulge = 0.5f, SameSide = 0.93f, Distant = 20; // between the ribs it may bulge a little
    constexpr float Breadth = 0.6f, Steep = 2, Free = 0.15f; // half of a rib's, beside it, and over its edges
    static const std::vector<vec3> ribs = [] {               // the left ones, in small steps
        std::vector<vec3> places;
        for (int rib = First; rib < RibPairs; ++rib) {
            const RibCourse course = CourseOfRib(rib);
            for (const Curve& piece : {course.bone, course.cartilage}) {
                for (int i = 0; i <= Places && !piece.points.empty(); ++i)
                    places.emplace_back(piece.At(float(i) / Places));
            }
        }
        return places;
    }();
    const vec3 left = OnLeft(p), out = OutOfChest(left);
    float beyond = -3;
    for (const vec3& place : ribs) {
        const vec3 way = left - place;
        const float outwards = dot(way, out), aside = max(SameSide - dot(OutOfChest(place), out), 0.0f);
        const float along = length(way - out * outwards);
        const float bulge = mix(Bulge * along, Steep * max(along - Breadth, 0.0f) - Free, toEnd);
        beyond = max(beyond, outwards + FromRib - bulge - Distant * aside);
    }
    return beyond;
}

Parts MakeDiaphragm() { return {Muscle(), Tendon()}; }

} // namespace Drawing
