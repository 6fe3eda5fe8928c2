#include "authoring/drawing/body/Gyri.h"

#include "authoring/drawing/body/Hemisphere.h"
#include "authoring/drawing/body/Insula.h"
#include "authoring/drawing/shapes/Noise.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

enum class Lobe { Upper, Temporal };

/// The crests of its folds, roughly; they are moved onto the hemisphere's surface. Furrows run in the middle
/// between them.
struct Gyrus {
    const char* id;
    Lobe lobe;
    std::vector<std::vector<vec3>> crests;
    bool isSingle = false; // one fold, however broad
};

const Gyrus Gyri[] = {
    // Superior frontal: over the edge, and on the inner face.
    {"07120010",
     Lobe::Upper,
     {{{0.9f, -0.6f, 8.0f},
       {1.0f, 2.0f, 7.6f},
       {1.1f, 4.2f, 5.9f},
       {1.1f, 5.7f, 3.4f},
       {1.1f, 6.4f, 0.8f},
       {1.1f, 6.6f, -1.2f}},
      {{0, -0.3f, 6.4f},
       {0, 1.4f, 6.1f},
       {0, 3.3f, 4.9f},
       {0, 4.4f, 2.6f},
       {0, 4.8f, 0.2f},
       {0, 4.6f, -0.8f}}}},
    // Middle frontal
    {"07120020",
     Lobe::Upper,
     {{{2.7f, 5.6f, 0.4f}, {2.9f, 4.8f, 2.9f}, {2.6f, 3.3f, 5.3f}, {2.3f, 1.4f, 6.9f}, {2.0f, -0.4f, 7.4f}},
      {{4.0f, 4.4f, 0.9f}, {4.1f, 3.5f, 3.0f}, {3.7f, 2.0f, 5.0f}, {3.3f, 0.4f, 6.3f}}}},
    // Inferior frontal, with its three pieces
    {"07120030",
     Lobe::Upper,
     {{{5.2f, 2.7f, 2.3f}, {5.6f, 1.4f, 2.6f}, {5.5f, 0.1f, 2.4f}},
      {{4.7f, 2.2f, 3.8f}, {4.9f, 1.0f, 3.9f}, {4.9f, -0.2f, 3.5f}},
      {{4.4f, 0.8f, 5.1f}, {4.2f, -0.5f, 5.0f}, {4.2f, -1.2f, 4.2f}}}},
    // Precentral
    {"07120040",
     Lobe::Upper,
     {{{0, 3.9f, -2.2f},
       {0, 5.0f, -2.3f},
       {0.8f, 6.5f, -2.8f},
       {2.4f, 6.1f, -2.0f},
       {3.7f, 5.1f, -1.0f},
       {4.9f, 3.6f, 0.1f},
       {5.7f, 1.9f, 0.9f},
       {6.0f, 0.5f, 1.3f}}},
     true},
    // Orbital
    {"07120050",
     Lobe::Upper,
     {{{3.2f, -1.2f, 6.2f}, {3.4f, -1.4f, 4.4f}, {3.0f, -1.9f, 2.8f}},
      {{2.1f, -1.5f, 7.0f}, {2.1f, -1.8f, 5.0f}, {2.1f, -2.2f, 2.8f}}}},
    // Straight, and around the optic chiasm
    {"07120060",
     Lobe::Upper,
     {{{0.5f, -1.9f, 7.0f},
       {0.5f, -2.2f, 5.6f},
       {0.5f, -2.2f, 3.8f},
       {0.6f, -2.2f, 2.3f},
       {1.0f, -2.2f, 1.3f},
       {1.1f, -2.1f, 0.3f}}},
     true},
    // Postcentral
    {"07120070",
     Lobe::Upper,
     {{{0, 3.9f, -3.4f},
       {0, 5.0f, -3.7f},
       {0.9f, 6.3f, -4.4f},
       {2.6f, 5.9f, -3.6f},
       {4.0f, 4.8f, -2.5f},
       {5.2f, 3.3f, -1.3f},
       {5.9f, 1.8f, -0.5f},
       {6.2f, 0.5f, -0.1f}}},
     true},
    // Superior parietal
    {"07120080",
     Lobe::Upper,
     {{{0.9f, 5.7f, -5.9f}, {1.2f, 4.6f, -7.2f}, {1.5f, 3.4f, -7.9f}},
      {{2.3f, 5.5f, -5.2f}, {2.7f, 4.6f, -6.3f}, {2.8f, 3.5f, -7.0f}}}},
    // Supramarginal, around the end of the lateral fissure
    {"07120090",
     Lobe::Upper,
     {{{6.2f, 0.9f, -1.7f},
       {5.9f, 2.1f, -2.2f},
       {5.4f, 3.0f, -3.2f},
       {5.6f, 2.3f, -4.3f},
       {5.9f, 1.2f, -4.6f}}}},
    // Angular
    {"07120110",
     Lobe::Upper,
     {{{4.0f, 4.3f, -4.4f}, {4.3f, 3.5f, -5.5f}, {4.5f, 2.3f, -6.1f}, {5.0f, 0.9f, -5.9f}}}},
    // Precuneus
    {"07120120",
     Lobe::Upper,
     {{{0, 4.9f, -5.3f}, {0, 3.6f, -4.9f}, {0, 2.7f, -4.7f}},
      {{0, 4.0f, -6.6f}, {0, 2.6f, -6.3f}, {0, 1.1f, -5.8f}}}},
    // Cuneus
    {"07120130", Lobe::Upper, {{{0, 2.3f, -8.0f}, {0, 1.0f, -7.4f}, {0, -0.1f, -6.4f}}}},
    // Lingual
    {"07120140",
     Lobe::Temporal,
     {{{0.2f, -1.9f, -8.4f}, {0.4f, -2.0f, -6.9f}, {0.6f, -1.7f, -5.4f}, {0.9f, -1.9f, -4.0f}}}},
    // Occipital
    {"07120150",
     Lobe::Upper,
     {{{1.1f, 2.3f, -8.6f}, {2.4f, 2.1f, -8.0f}, {3.5f, 2.0f, -7.1f}},
      {{1.2f, 0.4f, -8.9f}, {2.9f, 0.3f, -8.0f}, {4.2f, 0.1f, -6.9f}},
      {{1.2f, -1.3f, -8.7f}, {2.9f, -1.4f, -7.9f}, {4.3f, -1.5f, -6.6f}}}},
    // Superior temporal
    {"07120160",
     Lobe::Temporal,
     {{{3.6f, -1.7f, 3.6f},
       {4.6f, -1.6f, 2.3f},
       {5.5f, -1.2f, 0.6f},
       {6.1f, -0.8f, -1.2f},
       {6.3f, -0.3f, -2.8f},
       {6.2f, 0.2f, -3.8f}}},
     true},
    // Middle temporal
    {"07120170",
     Lobe::Temporal,
     {{{2.2f, -2.9f, 3.4f}, // around the lobe's tip
       {3.5f, -2.8f, 3.9f},
       {4.5f, -2.8f, 2.2f},
       {5.4f, -2.5f, 0.3f},
       {6.0f, -2.1f, -1.8f},
       {6.1f, -1.5f, -3.8f},
       {5.6f, -0.9f, -5.4f}}},
     true},
    // Inferior temporal
    {"07120180",
     Lobe::Temporal,
     {{{3.9f, -3.9f, 2.6f},
       {4.7f, -3.7f, 1.2f},
       {5.4f, -3.4f, -0.8f},
       {5.5f, -3.2f, -2.9f},
       {5.0f, -2.9f, -5.4f}}},
     true},
    // Fusiform
    {"07120190",
     Lobe::Temporal,
     {{{2.9f, -4.5f, 2.0f},
       {3.2f, -3.7f, 0.6f},
       {3.5f, -3.2f, -0.7f},
       {3.5f, -3.3f, -2.2f},
       {3.3f, -3.8f, -4.6f},
       {2.6f, -3.4f, -6.7f}},
      {{2.7f, -3.8f, 1.0f}, {2.8f, -3.2f, -0.4f}, {2.9f, -3.0f, -1.6f}, {2.8f, -3.2f, -2.8f}}},
     true},
    // Parahippocampal, with the uncus in front
    {"07120210",
     Lobe::Temporal,
     {{{1.9f, -2.4f, 1.6f}, {1.7f, -3.3f, 0.6f}, {1.9f, -3.5f, -1.0f}, {1.7f, -2.8f, -2.8f}}},
     true},
    // Cingulate
    {"07120220",
     Lobe::Upper,
     {{{0, -0.7f, 4.5f},
       {0, 1.3f, 4.6f},
       {0, 2.4f, 3.0f},
       {0, 2.9f, 0.8f},
       {0, 2.9f, -1.4f},
       {0, 2.1f, -3.6f},
       {0, 0.7f, -4.9f},
       {0.2f, -0.6f, -5.0f},
       {0.6f, -1.5f, -4.4f}}}},
};

/// Above the insula the lateral fissure is as deep as the cortex.
float AroundInsula(vec3 left) { return Ellipsoid(left - vec3(4, 0.0f, 0.9f), {3, 1.35f, 2.1f}); }

constexpr vec3 HemisphereCore(1.5f, 0, 0);

struct Crest {
    int gyrus;
    std::vector<vec3> line;
    std::vector<float> passed; // along the line, up to each of its points
    vec3 middle;
    float radius;
};

Crest MakeCrest(int gyrus, std::vector<vec3> line) {
    Crest crest{gyrus, std::move(line), {0}, vec3(0), 0};
    for (std::size_t next = 1; next < crest.line.size(); ++next)
        crest.passed.push_back(crest.passed.back() + length(crest.line[next] - crest.line[next - 1]));
    for (const vec3& point : crest.line)
        crest.middle += point / float(crest.line.size());
    for (const vec3& point : crest.line)
        crest.radius = max(crest.radius, length(point - crest.middle));
    return crest;
}

vec3 OnCrests(vec3 p) { return Onto(Hemisphere, p, -0.15f); }

std::vector<Crest> MakeListedCrests() {
    constexpr float Bends = 0.25f; // to both sides
    std::vector<Crest> crests;
    for (int i = 0; i < int(std::size(Gyri)); ++i) {
        for (const std::vector<vec3>& places : Gyri[i].crests) {
            Curve curve;
            for (const vec3& place : places)
                curve.points.push_back(vec4(OnCrests(place), 0));
            const int pieces = 5 * int(places.size() - 1);
            const float phase = 2 * Pi * Random(int(crests.size()), 0, 0, 47);
            std::vector<vec3> line;
            vec3 last(curve.points.front());
            float passed = 0;
            for (int piece = 0; piece <= pieces; ++piece) {
                const float place = float(piece) / float(pieces);
                const vec3 at(curve.At(place)), next(curve.At(min(place + 0.01f, 1.0f))),
                    before(curve.At(max(place - 0.01f, 0.0f)));
                passed += length(at - last);
                last = at;
                const vec3 aside = normalize(cross(next - before, SlopeOf(Hemisphere, at)));
                line.push_back(OnCrests(at + aside * Bends * std::sin(passed * 2.5f + phase)));
            }
            crests.push_back(MakeCrest(i, std::move(line)));
        }
    }
    return crests;
}

/// How far off a crest is, and how far along it the nearest place lies. On one side of it `along` counts on
/// from a place of its own, so that the furrows of both sides alternate.
struct FromCrest {
    float distance = 1e9f, along = 0;
};

FromCrest ToCrest(const Crest& crest, vec3 p) {
    constexpr float OtherSide = 51.3f;
    float least = 1e9f, part = 0;
    std::size_t nearest = 0;
    for (std::size_t i = 0; i + 1 < crest.line.size(); ++i) {
        const vec3 way = p - crest.line[i], piece = crest.line[i + 1] - crest.line[i];
        const float along = Saturate(dot(way, piece) / dot(piece, piece));
        const vec3 apart = way - piece * along;
        if (const float distance = dot(apart, apart); distance < least) {
            least = distance;
            nearest = i;
            part = along;
        }
    }
    const vec3 from = crest.line[nearest], piece = crest.line[nearest + 1] - from;
    const bool isBeside = dot(cross(piece, from - HemisphereCore), p - from) > 0;
    const float passed = mix(crest.passed[nearest], crest.passed[nearest + 1], part);
    return {std::sqrt(least), passed + (isBeside ? OtherSide : 0)};
}

/// By how much a gyrus seems further off than it is, so that it gets nothing of another lobe.
float AwayFromLobe(float inTemporalLobe, int gyrus) {
    return Gyri[gyrus].lobe == Lobe::Temporal ? 0 : 3 * smoothstep(0.0f, 0.4f, inTemporalLobe);
}

/// Of the hemisphere's surface.
struct Place {
    vec3 at;
    float inTemporalLobe = 0;
    int gyrus = 0;
    float distance = 1e9f; // to the nearest crest
    vec3 along{0};         // the way that one takes
};

std::vector<Place> EvenPlaces() {
    constexpr int Places = 5000;
    std::vector<Place> places;
    for (int i = 0; i < Places; ++i) {
        const float height = 1 - 2 * (float(i) + 0.5f) / Places, angle = 2.39996f * float(i);
        const float around = std::sqrt(1 - height * height);
        const vec3 towards(around * std::cos(angle), height, around * std::sin(angle));
        const vec3 at = OnCrests(vec3(2.8f, 0.6f, -0.4f) + towards * vec3(3.4f, 5.6f, 8.2f));
        if (at.x > 0 && BelowCallosum(at) > 0.3f)
            places.push_back({at, InTemporalLobe(at)});
    }
    return places;
}

void MeasureFrom(const Crest& crest, std::vector<Place>& places) {
    for (Place& place : places) {
        const float away = AwayFromLobe(place.inTemporalLobe, crest.gyrus);
        if (length(place.at - crest.middle) - crest.radius + away > place.distance)
            continue;
        if (const float distance = ToCrest(crest, place.at).distance + away; distance < place.distance) {
            const auto nearest =
                std::ranges::min_element(crest.line, {}, [&](vec3 p) { return length(p - place.at); });
            const auto next = nearest + 1 == crest.line.end() ? nearest : nearest + 1;
            place = {place.at, place.inTemporalLobe, crest.gyrus, distance, normalize(*next - *(next - 1))};
        }
    }
}

/// The listed ones, and short ones between them where folds would become too broad.
std::vector<Crest> MakeCrests() {
    constexpr float Broadest = 0.96f, HalfLength = 1.1f;
    std::vector<Crest> crests = MakeListedCrests();
    std::vector<Place> places = EvenPlaces();
    for (const Crest& crest : crests)
        MeasureFrom(crest, places);
    while (true) {
        const auto breadth = [](const Place& place) {
            return place.distance * (Gyri[place.gyrus].isSingle ? 0.7f : 1.0f);
        };
        const Place furthest = *std::ranges::max_element(places, {}, breadth);
        if (breadth(furthest) < Broadest)
            return crests;
        std::vector<vec3> line;
        for (int piece = -3; piece <= 3; ++piece)
            line.push_back(OnCrests(furthest.at + furthest.along * (HalfLength * float(piece) / 3)));
        crests.push_back(MakeCrest(furthest.gyrus, std::move(line)));
        MeasureFrom(crests.back(), places);
    }
}

/// No fold of a brain is straight, except for those above the nose.
vec3 Winding(vec3 p) {
    const vec3 wide(Noise(p * 0.55f, 31), Noise(p * 0.55f, 32), Noise(p * 0.55f, 33));
    const vec3 narrow(Noise(p * 1.2f, 34), Noise(p * 1.2f, 35), Noise(p * 1.2f, 36));
    const float overNose =
        smoothstep(-0.9f, -1.7f, p.y) * smoothstep(0.5f, 1.8f, p.z) * smoothstep(2.6f, 1.6f, p.x);
    const float inside = smoothstep(1.0f, 0.2f, p.x);  // the inner faces lie against the falx
    const float below = smoothstep(-2.2f, -3.0f, p.y); // long folds run along the temporal lobe's underside
    return p + ((wide - 0.5f) * 1.3f + (narrow - 0.5f) * 0.7f) * (1 - 0.85f * overNose) *
                   (1 - 0.5f * inside) * (1 - 0.65f * below);
}

/// The distances to the nearest crest, the next one of the same gyrus and the nearest of the others.
struct Nearest {
    int gyrus = 0;
    float own = 1e9f, ownNext = 1e9f, other = 1e9f;
    int otherGyrus = 0;
    float along = 0; // the nearest crest
};

/// Seen from `gyrus`, or from the gyrus that is nearest.
Nearest NearestCrests(vec3 left, int gyrus = -1) {
    static const std::vector<Crest> crests = MakeCrests();
    const vec3 p = Winding(left);
    const float inTemporalLobe = InTemporalLobe(left);
    struct OfGyrus {
        float first = 1e9f, second = 1e9f, along = 0;
    } all[std::size(Gyri)];
    float reach = 1e9f; // no crest beyond it matters
    for (const Crest& crest : crests) {
        if (crest.gyrus != gyrus && length(p - crest.middle) - crest.radius > reach)
            continue;
        const auto [apart, along] = ToCrest(crest, p);
        const float distance = apart + AwayFromLobe(inTemporalLobe, crest.gyrus);
        OfGyrus& of = all[crest.gyrus];
        if (distance < of.first)
            of.along = along;
        of.second = min(of.second, max(distance, of.first));
        of.first = min(of.first, distance);
        reach = min(reach, distance + 2.2f);
    }
    if (gyrus < 0)
        gyrus = int(std::ranges::min_element(all, {}, &OfGyrus::first) - all);
    Nearest nearest{gyrus, all[gyrus].first, all[gyrus].second, 1e9f, gyrus, all[gyrus].along};
    for (int i = 0; i < int(std::size(Gyri)); ++i) {
        if (i != gyrus && all[i].first < nearest.other) {
            nearest.other = all[i].first;
            nearest.otherGyrus = i;
        }
    }
    return nearest;
}

/// A fold is round, and meets its neighbour in a narrow cleft.
float BesideFold(float toBorder, float cleft, float rounding) {
    constexpr float HalfFold = 0.42f;
    const float aside = 1 - min(toBorder / HalfFold, 1.0f);
    return rounding * (1 - std::sqrt(max(1 - aside * aside, 0.0f))) +
           cleft * std::exp(-toBorder * toBorder * 70);
}

/// Where furrows branch into the folds, which they don't cross: 1 in the middle of such a branch.
float Branch(const Nearest& to) {
    constexpr float Apart = 2.8f;
    const float place = to.along / Apart, number = std::floor(place);
    const float middle = 0.3f + 0.4f * Random(int(number), to.gyrus, 0, 43);
    const float aside = (place - number - middle) * Apart;
    return std::exp(-aside * aside * 10) * smoothstep(0.10f, 0.5f, to.own);
}

/// How deep the surface lies below that of the filled hemisphere.
float FurrowDepth(const Nearest& to, vec3 left) {
    const float nearer = 1 - 0.55f * Branch(to);
    // Before and behind the central furrow, the folds are one lobule on the inner face.
    const auto isCentral = [](int gyrus) {
        return Gyri[gyrus].id == std::string_view("07120040") ||
               Gyri[gyrus].id == std::string_view("07120070");
    };
    const bool isLobule = isCentral(to.gyrus) && isCentral(to.otherGyrus);
    const float joined = isLobule ? 0.45f * smoothstep(1.3f, 0.5f, left.x) : 0.0f;
    const float between = max((to.other - to.own) / 2, 0.0f) * nearer + joined,
                within = max((to.ownNext - to.own) / 2, 0.0f) * nearer;
    constexpr float HalfWidth = 1.02f; // what is further from all crests is a furrow, too
    const float beyond =
        max(HalfWidth - to.own, 0.0f) + smoothstep(0.9f, 0.3f, left.x); // broader on the inner faces
    const bool isFissure = Gyri[to.gyrus].lobe != Gyri[to.otherGyrus].lobe;
    const float cleft = isFissure ? mix(1.4f, 0.62f, smoothstep(-0.3f, 0.2f, AroundInsula(left))) : 0.62f;
    // Of the inner face, two deep furrows part the cuneus from what lies above and below it.
    const auto isCuneus = [](int gyrus) { return Gyri[gyrus].id == std::string_view("07120130"); };
    const auto isBeside = [&](int gyrus) {
        return isCuneus(gyrus) || Gyri[gyrus].id == std::string_view("07120120") ||
               Gyri[gyrus].id == std::string_view("07120140");
    };
    const float onInnerFace = smoothstep(1.2f, 0.5f, left.x);
    const bool isDeep =
        isCuneus(to.gyrus) ? isBeside(to.otherGyrus) : isCuneus(to.otherGyrus) && isBeside(to.gyrus);
    const float deep = isDeep ? 0.85f * onInnerFace * std::exp(-between * between * 40) : 0.0f;
    const float calm = isBeside(to.gyrus) ? 1 - 0.5f * onInnerFace : 1.0f;
    return max(BesideFold(between, cleft, 0.28f) + deep,
               calm * BesideFold(min(within, beyond), 0.28f, 0.17f));
}

/// How deep the folds reach, to the white matter that they share. Furrows are deepest above, on the outer
/// side and around the cuneus.
float DepthOfFolds(vec3 left) {
    const float outside = smoothstep(2.2f, 3.6f, left.x) * smoothstep(-1.5f, 0.0f, left.y);
    const float above = smoothstep(2.8f, 3.8f, left.y), behind = smoothstep(-4.2f, -5.2f, left.z);
    return 1.15f + 0.55f * max(outside, max(above, behind));
}

float GyrusShape(vec3 left, int gyrus) {
    const float filled = Hemisphere(left);
    if (filled > 0.8f || filled < -3.5f)
        return max(filled, -1.3f - filled);
    const Nearest to = NearestCrests(left, gyrus);
    const float apart = (to.own - to.other) / 2;
    if (apart > 0.8f)
        return apart;
    const float outside = filled + FurrowDepth(to, left) + 0.025f; // polishing lifts thin folds a little
    // Below the furrows they overlap: where three folds meet, one would see through between them.
    const float region = apart + mix(0.015f, -0.02f, smoothstep(0.0f, -0.2f, outside));
    const float inside = min(-(filled + DepthOfFolds(left)), BesideInsula(left));
    const float others = min(BelowCallosum(left), Insula(left));
    return max(max(max(outside, inside), region), 0.02f - others) * 0.7f;
}

/// Where white matter goes on into a fold.
bool IsOnWhiteMatter(vec3 left) {
    constexpr float Near = 0.25f;
    return Hemisphere(left) + DepthOfFolds(left) < Near && BesideInsula(left) > Near;
}

} // namespace

float FromFurrow(vec3 p) {
    const Nearest to = NearestCrests(OnLeft(p));
    return min(to.other - to.own, to.ownNext - to.own) / 2;
}

float BelowCortex(vec3 left) { return Hemisphere(left) + DepthOfFolds(left); }

Parts MakeGyri(float cell) {
    Parts parts;
    for (int i = 0; i < int(std::size(Gyri)); ++i) {
        Bounds bounds{vec3(1e9f), vec3(-1e9f)};
        for (const std::vector<vec3>& crest : Gyri[i].crests) {
            for (const vec3& place : crest) {
                bounds.low = glm::min(bounds.low, place - 2.7f);
                bounds.high = glm::max(bounds.high, place + 2.7f);
            }
        }
        bounds.low.x = max(bounds.low.x, -0.1f);
        Mesh mesh = Polygonise([&](vec3 p) { return GyrusShape(p, i); }, bounds, min(cell, 0.12f), 4.0f);
        mesh.DropCrumbs();
        mesh.Polish(3);
        Part gyrus{std::move(mesh), Tissue::Brain, Gyri[i].id};
        Paint(gyrus, [](vec3 p) {
            if (IsOnWhiteMatter(p))
                return GoesOn;
            // More blood shows in the furrows.
            return vec4(0.58f, 0.33f, 0.31f, 0.55f * smoothstep(-0.12f, -0.55f, Hemisphere(p)));
        });
        for (std::size_t point = 0; point < gyrus.mesh.points.size(); ++point) {
            if (gyrus.paint[point] == GoesOn)
                gyrus.mesh.normals[point] = -SlopeOf(Hemisphere, gyrus.mesh.points[point]);
        }
        gyrus.mesh = gyrus.mesh.Transformed(glm::translate(mat4(1), HeadAt));
        AppendPair(parts, gyrus);
    }
    return parts;
}

} // namespace Drawing
