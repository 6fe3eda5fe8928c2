#include "authoring/drawing/body/Diaphragm.h"

#include "authoring/drawing/body/Belly.h"
#include "authoring/drawing/body/Chest.h"
#include "authoring/drawing/body/Figure.h"
#include "authoring/drawing/body/GreatVessels.h"
#include "authoring/drawing/body/Stomach.h"
#include "authoring/drawing/shapes/Curve.h"
#include "authoring/drawing/shapes/Leaf.h"
#include "authoring/drawing/shapes/Sampled.h"
#include "authoring/drawing/shapes/Sheet.h"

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

constexpr float FromRib = 0.33f + 0.5f * Thickness - 0.09f; // it holds on to their inner side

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
/// end along the ribs and on the tip of the breastbone. The left half, from the back.
std::vector<FibreEnds> EndsOnRibs() {
    return {{{8.8f, -0.5f}, InsideRib(10, 0.74f)}, {{8.5f, 0.9f}, InsideRib(9, 0)},
            {{7.2f, 1.7f}, InsideRib(8, 0)},       {{5.6f, 2.1f}, InsideRib(7, 0)},
            {{4.3f, 2.8f}, InsideRib(6, 0)},       {{3.4f, 3.9f}, InsideRib(6, 0.5f)},
            {{2.0f, 4.9f}, InsideRib(6, 0.7f)}};
}
constexpr vec3 BehindTipOfBreastbone(0, 125.5f, 10.2f);

/// Every fibre begins at the tendon.
Curve Hung(Curve fibre) {
    fibre.points.front() = vec4(OnDome({fibre.points.front().x, fibre.points.front().z}), 0);
    return fibre;
}

/// It holds on to the spine beside the aorta, and tapers there towards its inner edge.
struct Leg {
    static constexpr float ToArch = 0.6f; // on its outer edge, where the first arch begins
    Curve inner, outer;

    vec3 At(float across, float along) const {
        const float reach = along * mix(1.0f, ToArch, across * across);
        return mix(vec3(inner.At(reach)), vec3(outer.At(reach)), across);
    }
};

const Leg RightLeg{Hung({{{0.55f, 0, -0.1f, 0},
                          {0.2f, 121.2f, -1.5f, 0},
                          {0.15f, 117.5f, -0.9f, 0},
                          {0.0f, 114.0f, -0.2f, 0},
                          {-0.1f, 110.5f, 0.7f, 0},
                          {-0.3f, 106.8f, 1.3f, 0}}}),
                   Hung({{{-1.2f, 0, -1.7f, 0},
                          {-1.9f, 120.5f, -2.1f, 0},
                          {-2.1f, 117.5f, -2.1f, 0},
                          {-2.1f, 114.2f, -1.75f, 0},
                          {-1.2f, 110.5f, 0.2f, 0},
                          {-0.8f, 106.8f, 1.1f, 0}}})},
    LeftLeg{Hung({{{2.45f, 0, -0.1f, 0},
                   {2.4f, 120.8f, -2.3f, 0},
                   {2.35f, 117.5f, -1.7f, 0},
                   {2.1f, 114.0f, -0.9f, 0},
                   {1.9f, 111.2f, -0.1f, 0},
                   {1.75f, 108.6f, 0.5f, 0}}}),
            Hung({{{2.85f, 0, -1.6f, 0},
                   {3.4f, 120.3f, -4.1f, 0},
                   {3.3f, 117.5f, -3.0f, 0},
                   {2.5f, 114.2f, -2.3f, 0},
                   {2.7f, 111.2f, -0.8f, 0},
                   {2.3f, 108.6f, 0.2f, 0}}})};

constexpr int Rows = 6;

/// Down its outer edge.
Curve BesideLeg(const Leg& leg) {
    constexpr int Pieces = 16;
    Curve fibre;
    for (int i = 0; i <= Pieces; ++i)
        fibre.points.push_back(vec4(leg.At(1, float(i) / Pieces), 0));
    return fibre;
}

/// Between the left leg and the last rib: before the psoas, between the two muscles of the loin, before the
/// quadratus lumborum, and on the rib.
const Curve FibresOnLoin[] = {{{{3.7f, 0, -2.4f, 0},
                                {4.1f, 122.3f, -4.6f, 0},
                                {4.2f, 119.8f, -5.4f, 0},
                                {4.2f, 118.2f, -4.9f, 0},
                                {4.05f, 116.8f, -3.5f, 0},
                                {3.9f, 115.0f, -1.9f, 0}}},
                              {{{4.9f, 0, -2.75f, 0},
                                {5.4f, 122.0f, -4.8f, 0},
                                {5.6f, 119.8f, -5.6f, 0},
                                {5.6f, 118.0f, -5.7f, 0},
                                {5.4f, 116.3f, -5.2f, 0},
                                {5.1f, 114.4f, -4.5f, 0}}},
                              {{{6.4f, 0, -2.75f, 0},
                                {7.1f, 121.6f, -4.4f, 0},
                                {7.3f, 119.6f, -5.3f, 0},
                                {7.2f, 117.8f, -5.7f, 0},
                                {7.0f, 116.0f, -5.7f, 0},
                                {6.6f, 114.2f, -5.2f, 0}}},
                              {{{7.9f, 0, -2.05f, 0},
                                {8.7f, 121.0f, -3.6f, 0},
                                {8.9f, 119.0f, -4.6f, 0},
                                {8.7f, 117.3f, -5.1f, 0},
                                {8.2f, 115.7f, -5.4f, 0},
                                {7.6f, 114.2f, -5.3f, 0}}}};

/// Over each of these muscles the edge rises like an arch: which part of a fibre's length is left, so many
/// fibres from the leg.
float UpToArch(float fibre) {
    constexpr float Height = 0.13f, BothArches = 4;
    return fibre < BothArches ? 1 - Height * std::pow(std::abs(std::sin(Pi * fibre / 2)), 0.7f) : 1;
}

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
Curve Spanned(vec2 tendon, vec3 end) {
    const vec2 from = tendon - Middle, to = vec2(end.x, end.z) - Middle;
    const float share = length(from) / RimAt(tendon).x;
    const float start = std::asin(std::pow(min(share, 1.0f), Fullness / 2));
    Curve fibre;
    for (int row = 0; row < Rows; ++row) {
        const float part = float(row) / (Rows - 1), steepness = mix(start, Pi / 2, std::pow(part, 0.85f));
        const vec2 way = normalize(mix(normalize(from), normalize(to), part));
        const float reach = RimAt(Middle + way).x * std::pow(std::sin(steepness), 2 / Fullness);
        vec3 place = BehindRibs(OnDome(Middle + way * reach), end);
        place.y = Overlap(place.y, end.y, 1); // it never climbs to its end
        fibre.points.push_back(vec4(mix(place, end, smoothstep(0.68f, 1.0f, part)), 0));
    }
    return fibre;
}

/// From the right leg over the front to the left one.
const std::vector<Curve>& FibresOfDome() {
    static const std::vector<Curve> fibres = [] {
        std::vector<Curve> left{BesideLeg(LeftLeg)}, all{BesideLeg(RightLeg)};
        for (const Curve& fibre : FibresOnLoin) {
            left.push_back(Hung(fibre));
            all.push_back(Hung(fibre.Mirrored()));
        }
        for (const auto& [tendon, end] : EndsOnRibs()) {
            left.push_back(Spanned(tendon, end));
            all.push_back(Spanned({-tendon.x, tendon.y}, {-end.x, end.y, end.z}));
        }
        all.push_back(Spanned({0, 5.3f}, BehindTipOfBreastbone));
        all.insert(all.end(), left.rbegin(), left.rend());
        return all;
    }();
    return fibres;
}

vec3 PlaceOnDome(float across, float along) {
    const float toLeg = min(across, 1 - across) * float(FibresOfDome().size() - 1); // in fibres
    along *= UpToArch(toLeg);
    const vec3 place(CurveAcross(FibresOfDome(), along).At(across));
    const float share = smoothstep(1.0f, 4.0f, toLeg) * smoothstep(0.85f, 0.6f, along);
    return WithinRibs(share > 0 ? mix(place, BetweenOrgans(place), share) : place,
                      smoothstep(0.55f, 0.9f, along));
}

constexpr int Columns = 154, ColumnsOfLeg = 4;

/// Across from the right leg's inner edge to that of the left one, along from the tendon.
vec3 PlaceOnMuscle(vec2 at) {
    constexpr float Seam = ColumnsOfLeg + 0.5f; // the dome's first column lies on the leg's last one
    const float column = at.x * Columns, toEnd = Columns - column;
    if (min(column, toEnd) < Seam)
        return (column < toEnd ? RightLeg : LeftLeg).At(min(min(column, toEnd) / ColumnsOfLeg, 1.0f), at.y);
    return PlaceOnDome(Saturate((column - ColumnsOfLeg - 1) / (Columns - 2 * ColumnsOfLeg - 2)), at.y);
}

/// Before the aorta both legs cross, and close around the gullet. Below, a tendon spans like an arch.
Mesh BetweenLegs() {
    constexpr int Lines = 14, Places = 6;
    constexpr float Lowest = 0.46f, FromAorta = 1.15f, BesideGullet = 0.08f;
    std::vector<Curve> lines;
    for (int line = 0; line <= Lines; ++line) {
        const float down = float(line) / Lines, along = Lowest * down;
        const vec3 right = RightLeg.At(0, along), left = LeftLeg.At(0, along);
        lines.emplace_back();
        for (int i = 0; i <= Places; ++i) {
            const float across = float(i) / Places, aside = across * 2 - 1;
            vec3 place = mix(right, left, across) +
                         (1 - aside * aside) * smoothstep(0.5f, 1.0f, down) * vec3(0, 1.2f, 0.7f);
            const vec3 way = (place - AortaAt(place.y)) * vec3(1, 0, 1);
            place += normalize(way) * max(FromAorta - length(way), 0.0f);
            lines.back().points.push_back(vec4(place, 0.5f * Thickness));
        }
    }
    const Sheet sheet(lines, 2 * Lines, 2 * Places);
    const auto shape = [&](vec3 p) {
        return Carve(sheet.Distance(p), OesophagusSurface(p) - BesideGullet, 0.1f);
    };
    Mesh mesh = Polygonise(shape, {{-1.2f, 115.5f, -4}, {3.8f, 126, 0.8f}}, 0.13f, 2.0f);
    mesh.DropCrumbs();
    mesh.Polish(2);
    return mesh;
}

Part Muscle() {
    Part muscle{Leaf(PlaceOnMuscle, Thickness, Columns, 16), Tissue::Muscle, "03330010"};
    constexpr float Girth = 60; // of the rim, along which the fibres lie side by side
    for (std::size_t i = 0; i < muscle.mesh.points.size(); ++i)
        muscle.fibres.push_back(Girth * float(i % (Columns + 1)) / Columns);
    muscle.mesh.Append(BetweenLegs());
    for (std::size_t i = muscle.fibres.size(); i < muscle.mesh.points.size(); ++i) // around the gullet
        muscle.fibres.push_back(1 + OesophagusSurface(muscle.mesh.points[i]));
    Curve edge;
    for (int i = 0; i <= Columns; ++i)
        edge.points.push_back(vec4(PlaceOnDome(float(i) / Columns, 1), 0));
    const Wire end(edge, Columns);
    Paint(muscle, [&](vec3 p) {
        const float aside = std::abs(p.x - 0.6f);
        const float legs = smoothstep(113.0f, 108.5f, p.y) * smoothstep(4.0f, 3.5f, aside);
        const float arches = smoothstep(0.6f, 0.2f, end.Distance(p)) * smoothstep(8.0f, 7.0f, aside) *
                             smoothstep(1.0f, -1.0f, p.z);
        const float median = smoothstep(118.2f, 117.4f, p.y) * smoothstep(1.7f, 1.2f, std::abs(p.x - 1.25f)) *
                             smoothstep(115.5f, 116.5f, p.y);
        return TendonColor(max(legs, max(arches, median)));
    });
    return muscle;
}

/// Around the opening for the inferior vena cava.
Part Tendon() {
    constexpr vec2 Cava(-1.9f, 0.9f);
    constexpr float Opening = 1.3f, OnMuscle = 0.15f, HalfThickness = 0.4f * Thickness;
    std::vector<vec2> outline;
    for (int i = 0; i <= Columns; ++i) {
        const vec3 place = PlaceOnMuscle({float(i) / Columns, 0});
        outline.push_back({place.x, place.z});
    }
    outline.push_back(outline.front());
    const auto shape = [&](vec3 p) {
        const vec2 plan(p.x, p.z);
        constexpr float Step = 0.1f;
        const float height = OnDome(plan).y;
        const vec2 slope = vec2(OnDome(plan + vec2(Step, 0)).y, OnDome(plan + vec2(0, Step)).y) - height;
        const float fromDome = std::abs(p.y - height) / length(vec3(slope / Step, 1));
        return Plate(max(Polygon(plan, outline) - OnMuscle, Opening - length(plan - Cava)),
                     fromDome - HalfThickness, 0.5f * HalfThickness);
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
