#include "authoring/drawing/body/TrunkMuscles.h"

#include "authoring/drawing/body/ChestWall.h"
#include "authoring/drawing/body/MuscleFan.h"
#include "authoring/drawing/body/MuscleSheet.h"
#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/shapes/Leaf.h"
#include "authoring/drawing/shapes/Noise.h"

namespace Drawing {

namespace {

vec3 Outwards(float angle) { return {std::sin(glm::radians(angle)), 0, std::cos(glm::radians(angle))}; }

/// From the middle of the trunk to its skin. Angles run from the front over the left side to the back.
float ToSkin(float height, float angle) {
    float inside = 0, outside = 24;
    for (int i = 0; i < 14; ++i) {
        const float middle = (inside + outside) / 2;
        const vec3 p = vec3(0, height, 0) + Outwards(angle) * middle;
        (max(FigureWithoutArms(p, Sex::Male), FigureWithoutArms(p, Sex::Female)) < 0 ? inside : outside) =
            middle;
    }
    return inside;
}

vec3 InTrunk(float height, float angle, float depth) {
    return vec3(0, height, 0) + Outwards(angle) * (ToSkin(height, angle) - depth);
}

struct Spot {
    float height, angle, depth, halfThickness; // below the trunk's skin
};

Spot SpotAt(vec3 p, float halfThickness) {
    const float angle = glm::degrees(std::atan2(p.x, p.z));
    return {p.y, angle, ToSkin(p.y, angle) - length(vec2(p.x, p.z)), halfThickness};
}

/// How far a muscle's lower end has to rise to lie so far from the hip bone, on whose crest it ends.
float LiftOntoCrest(const Spot& end, float fromBones) {
    constexpr float Most = 1;
    float lift = 0;
    for (int i = 0; i < 10; ++i)
        lift += max(fromBones - FromBones(InTrunk(end.height + lift, end.angle, end.depth)), 0.0f);
    return min(lift, Most);
}

/// Smooth lines through them, whose points have their values.
std::vector<Curve> CurvesThrough(const std::vector<std::vector<Spot>>& lines) {
    std::vector<Curve> curves;
    for (const std::vector<Spot>& line : lines) {
        curves.emplace_back();
        for (const Spot& spot : line)
            curves.back().points.push_back({spot.height, spot.angle, spot.depth, spot.halfThickness});
    }
    return curves;
}

Spot SpotBetween(const std::vector<Curve>& curves, float across, float along) {
    const vec4 values = CurveAcross(curves, along).At(across);
    return {values.x, values.y, values.z, values.w};
}

/// Follows the trunk's skin between the spots.
Sheet Wrapped(const std::vector<std::vector<Spot>>& lines) {
    constexpr int Columns = 15;
    const int rowCount = max(24, 2 * int(lines.size()) - 2);
    const std::vector<Curve> curves = CurvesThrough(lines);
    std::vector<Curve> rows;
    for (int row = 0; row <= rowCount; ++row) {
        const float across = float(row) / float(rowCount);
        const float lift = LiftOntoCrest(SpotBetween(curves, across, 1), 0.2f);
        rows.emplace_back();
        for (int column = 0; column <= Columns; ++column) {
            const float share = float(column) / Columns;
            const Spot spot = SpotBetween(curves, across, share);
            const float height = spot.height + lift * smoothstep(0.6f, 1.0f, share);
            rows.back().points.push_back(
                vec4(InTrunk(height, spot.angle, spot.depth), max(spot.halfThickness, 0.15f)));
        }
    }
    return Sheet(rows, rowCount, Columns);
}

/// From the middle of the front around the left side, in centimetres.
float AroundTrunk(vec3 p) { return 13 * std::atan2(p.x, p.z); }

// How the fibres of the flat muscles run, each way as `Muscle::acrossFibres`.

/// Down and forwards, as a hand goes into a trouser pocket: steeply behind, aslant in front.
float AcrossExternalOblique(vec3 p) {
    const float behind = AroundTrunk(p) - 7;
    return 0.65f * (129 - p.y + 0.84f * behind + 0.042f * behind * behind);
}

/// Like a fan that opens forwards from the crest of the hip bone: behind up to the last ribs, then up and
/// forwards, at the crest's front end across, and below it down to the pubis.
float AcrossInternalOblique(vec3 p) {
    constexpr vec2 Hinge(27, 98.6f);
    return 14 * (std::atan2(Hinge.x - AroundTrunk(p), p.y - Hinge.y) + 0.5f);
}

/// Like a belt.
float AcrossTransversus(vec3 p) { return p.y - 88; }

/// Its lines run from the upper edge to the lower one.
struct FlatMuscle {
    const char* id;
    float (*acrossFibres)(vec3 p);
    std::vector<std::vector<Spot>> lines;
};

// In front they arise from the outer part of the inguinal ligament and arch over what leads to the testis.
const FlatMuscle FlatMuscles[] = {
    {"03420030", // internal oblique
     AcrossInternalOblique,
     {{{121.0f, 34, 1.9f, 0.25f},
       {112.0f, 34, 1.9f, 0.25f},
       {100.5f, 27, 1.85f, 0.25f},
       {90.9f, 18.7f, 4.2f, 0.15f}},
      {{119.8f, 40, 1.9f, 0.25f},
       {111.8f, 40, 1.9f, 0.26f},
       {101.2f, 32, 1.9f, 0.26f},
       {91.9f, 24.5f, 3.7f, 0.15f}},
      {{118.5f, 46, 1.95f, 0.25f},
       {111.6f, 46, 1.95f, 0.28f},
       {102.2f, 38, 1.95f, 0.28f},
       {95.0f, 31.5f, 2.65f, 0.2f}},
      {{117.4f, 52, 2.0f, 0.25f},
       {111.3f, 52, 2.0f, 0.3f},
       {103.0f, 46, 2.0f, 0.3f},
       {96.8f, 41.5f, 2.3f, 0.2f}},
      {{116.5f, 58, 2.0f, 0.25f},
       {111.0f, 58, 2.0f, 0.3f},
       {103.2f, 54, 2.0f, 0.3f},
       {95.6f, 52.5f, 2.75f, 0.2f}},
      {{115.8f, 67, 2.2f, 0.25f},
       {111.0f, 66, 2.0f, 0.3f},
       {103.8f, 62, 2.0f, 0.3f},
       {96.3f, 58.3f, 2.3f, 0.2f}},
      {{115.0f, 77, 2.4f, 0.25f},
       {111.0f, 76, 2.0f, 0.3f},
       {105.0f, 72, 2.0f, 0.3f},
       {99.2f, 66, 1.8f, 0.22f}},
      {{114.3f, 88, 2.5f, 0.25f},
       {111.0f, 86, 2.0f, 0.3f},
       {107.0f, 84, 2.0f, 0.3f},
       {103.7f, 80, 2.0f, 0.25f}},
      {{113.4f, 104, 3.1f, 0.25f},
       {110.4f, 104, 2.1f, 0.3f},
       {107.6f, 102, 2.0f, 0.3f},
       {105.3f, 98, 2.3f, 0.25f}},
      {{112.6f, 119, 3.8f, 0.25f}, // on the last rib
       {109.8f, 122, 2.3f, 0.3f},
       {108.0f, 120, 2.1f, 0.3f},
       {106.3f, 116, 2.7f, 0.25f}}}},
    {"03420040", // transversus abdominis
     AcrossTransversus,
     {{{122.0f, 24, 2.45f, 0.22f},
       {113.0f, 30, 2.45f, 0.22f},
       {100.5f, 25, 2.4f, 0.22f},
       {91.1f, 18.7f, 4.5f, 0.15f}},
      {{120.4f, 31, 2.45f, 0.22f},
       {112.5f, 37, 2.45f, 0.22f},
       {101.4f, 31, 2.4f, 0.22f},
       {92.2f, 24.5f, 4.1f, 0.15f}},
      {{118.8f, 38, 2.45f, 0.22f},
       {112.0f, 43, 2.45f, 0.23f},
       {102.4f, 37, 2.4f, 0.22f},
       {95.2f, 31.5f, 3.2f, 0.2f}},
      {{117.4f, 45, 2.45f, 0.22f},
       {111.5f, 50, 2.45f, 0.24f},
       {103.4f, 45, 2.45f, 0.23f},
       {97.7f, 41.5f, 2.85f, 0.2f}},
      {{116.0f, 52, 2.45f, 0.22f},
       {111.0f, 56, 2.45f, 0.25f},
       {104.0f, 53, 2.45f, 0.25f},
       {97.2f, 52, 2.9f, 0.2f}},
      {{115.3f, 63, 2.45f, 0.22f},
       {111.0f, 66, 2.45f, 0.25f},
       {104.4f, 62, 2.45f, 0.25f},
       {97.3f, 60.5f, 2.6f, 0.2f}},
      {{114.6f, 74, 2.45f, 0.22f},
       {111.0f, 77, 2.45f, 0.25f},
       {105.4f, 73, 2.45f, 0.25f},
       {99.8f, 67, 2.3f, 0.22f}},
      {{114.0f, 86, 2.45f, 0.22f},
       {111.0f, 88, 2.45f, 0.25f},
       {107.0f, 86, 2.45f, 0.25f},
       {103.7f, 80, 2.45f, 0.22f}},
      {{113.4f, 104, 3.5f, 0.22f},
       {110.5f, 105, 2.8f, 0.24f},
       {107.6f, 104, 2.5f, 0.24f},
       {105.3f, 100, 2.8f, 0.22f}},
      {{112.8f, 122, 4.7f, 0.22f},
       {110.0f, 123, 3.2f, 0.22f},
       {108.0f, 123, 2.65f, 0.22f},
       {106.5f, 120, 3.2f, 0.22f}}}},
};

/// Both end in one on the pubis.
float TendonOnPubis(vec3 p) { return smoothstep(95.5f, 92.5f, p.y) * smoothstep(5.2f, 4.0f, std::abs(p.x)); }

struct DeepMuscle {
    const char* id;
    std::vector<std::vector<Section>> strands;
    float lead = 0; // as of `Muscle`
    bool isWrapped = false;
};

const DeepMuscle DeepMuscles[] = {
    {"03320070", // subclavius, from the first rib to the collarbone's lower side
     {{{{3.8f, 141.6f, 5.2f}, {0, -1, 0.3f}, 0.35f, 0.20f},
       {{6.0f, 142.6f, 4.95f}, {0, -1, 0.1f}, 0.40f, 0.24f},
       {{7.0f, 143.2f, 4.85f}, {0, -0.8f, -0.5f}, 0.38f, 0.20f},
       {{8.0f, 143.8f, 4.7f}, {0, -0.4f, -0.9f}, 0.34f, 0.15f}, // between the bone and the great vein
       {{9.0f, 144.2f, 3.9f}, {0, -0.8f, -0.6f}, 0.34f, 0.16f},
       {{10.2f, 144.35f, 2.9f}, {0, -0.8f, -0.6f}, 0.34f, 0.18f},
       {{11.8f, 144.6f, 1.7f}, {0, -0.8f, -0.6f}, 0.24f, 0.10f}}},
     0.15f,
     true},
};

/// Quadratus lumborum, from the front of the last rib to the crest of the hip bone: beside the vertebrae,
/// whose transverse processes hold it, in its middle, and along its outer edge.
const std::vector<Curve> FibresToLastRib = {{{{4.3f, 117.1f, -7.2f, 0.15f},
                                              {4.0f, 114.6f, -6.5f, 0.40f},
                                              {4.1f, 111.4f, -5.7f, 0.50f},
                                              {4.2f, 108.2f, -4.8f, 0.55f},
                                              {4.2f, 105.8f, -4.5f, 0.55f},
                                              {5.8f, 103.9f, -5.5f, 0.35f}}},
                                            {{{5.9f, 116.2f, -6.8f, 0.18f},
                                              {6.0f, 114.2f, -6.1f, 0.50f},
                                              {6.4f, 111.4f, -5.8f, 0.65f},
                                              {6.9f, 108.4f, -5.6f, 0.75f},
                                              {7.4f, 106.0f, -5.7f, 0.70f},
                                              {8.0f, 105.1f, -6.3f, 0.36f}}},
                                            {{{7.3f, 114.2f, -5.7f, 0.12f},
                                              {7.6f, 112.9f, -5.7f, 0.38f},
                                              {8.3f, 110.9f, -5.9f, 0.48f},
                                              {9.1f, 108.4f, -6.1f, 0.55f},
                                              {9.8f, 106.4f, -6.2f, 0.52f},
                                              {10.3f, 105.3f, -6.4f, 0.35f}}}};

/// Along the inguinal ligament and the crest of the hip bone: angles and heights.
const Curve LowerEdge{{{13, 90.2f, 0, 0},
                       {30, 91.8f, 0, 0},
                       {48, 94.3f, 0, 0},
                       {66, 98.7f, 0, 0},
                       {82, 103.9f, 0, 0},
                       {99, 105.0f, 0, 0},
                       {116, 104.6f, 0, 0}}};

float HeightOfEdge(float angle) {
    float from = 0, to = 1;
    for (int i = 0; i < 10; ++i)
        (LowerEdge.At((from + to) / 2).x < angle ? from : to) = (from + to) / 2;
    return LowerEdge.At(from).y;
}

/// Where the fibres at the side go over into their flat tendon: down along the rectus, then out to the hip
/// bone.
float AngleOfTendon(float height) {
    const float outwards = Saturate((107 - height) / 9.5f);
    return 33 + 2 * smoothstep(112.0f, 122.0f, height) + 26 * outwards * outwards;
}

/// How deep the ribs lie there, or the breastbone's tip.
float DepthOfRibs(float height, float angle) {
    const float deepest = 2.5f + 1.7f * smoothstep(98.0f, 111.0f, angle) + // the last ribs
                          2 * smoothstep(126.5f, 129.0f, height);          // below the pectoral muscle
    const float skin = ToSkin(height, angle);
    float depth = 0.6f;
    for (int i = 0; i < 12; ++i)
        depth += 0.8f * ChestWall().Distance(vec3(0, height, 0) + Outwards(angle) * (skin - depth));
    return clamp(depth, 0.6f, deepest);
}

/// Its teeth reach in between those of the serratus.
Muscle ExternalOblique() {
    constexpr const char* Id = "03420020";
    constexpr int Lines = 17;
    constexpr float FrontOfCrest = 0.48f; // along the lower edge
    constexpr float Thickness = 0.78f, Edge = 5;
    std::vector<std::vector<Spot>> lines;
    for (int i = 0; i < Lines; ++i) {
        const float t = float(i) / (Lines - 1), tooth = i % 2 ? 1.6f : -1.4f, belly = std::sin(t * Pi);
        const float front = 2.6f * smoothstep(0.2f, 0.0f, t); // below the pectoral muscle
        const float toFifthRib = 1.6f * Hill(t, 0.19f, 0.07f), toFreeRibs = 2.2f * Hill(t, 0.94f, 0.06f);
        const float top =
            mix(127.6f, 115.0f, t * t) + (t > 0.15f ? tooth : 0) + toFifthRib - toFreeRibs - front;
        const vec4 edge = LowerEdge.At(mix(FrontOfCrest, 1.0f, t));
        const float depth = 1.1f + 0.6f * smoothstep(0.65f, 0.9f, t); // behind, others lie over it
        const auto spot = [&](float height, float back, float thicker) {
            return Spot{height, mix(AngleOfTendon(height), back, t), depth, 0.25f + thicker * belly};
        };
        Spot onRib = spot(top, 121, 0);
        onRib.depth = max(DepthOfRibs(top, onRib.angle) - 0.55f, depth + 0.6f * smoothstep(0.55f, 0.8f, t));
        Spot onCrest{edge.y, edge.x, depth + 0.1f + 0.3f * smoothstep(0.4f, 0.7f, t), 0.2f};
        if (i > 0)
            onCrest.height += LiftOntoCrest(onCrest, -0.2f);
        else // where the inguinal ligament begins
            onCrest = SpotAt(vec3(InguinalLigament().At(0.08f)), 0.2f);
        const float sinking = // behind, the crest lies deeper
            max(FromBones(InTrunk(onCrest.height, onCrest.angle, onCrest.depth)), 0.0f);
        onCrest.depth += sinking;
        Spot above = spot(max(mix(102.0f, 107.0f, t), onCrest.height + 1.5f), 118, 0.1f);
        above.depth += 0.2f * sinking;
        lines.push_back({onRib, spot(mix(118.0f, 112.0f, t), 120.5f, 0.12f),
                         spot(mix(108.0f, 109.0f, t), 119.5f, 0.12f), above, onCrest});
    }
    const auto tendon = [](vec3 p) {
        const float angle = glm::degrees(std::atan2(std::abs(p.x), p.z));
        const float toSheath = smoothstep(7.5f, 1.0f, angle - AngleOfTendon(p.y));
        return max(toSheath, smoothstep(2.4f, 0.4f, p.y - HeightOfEdge(angle)));
    };
    const auto form = [=] {
        const std::vector<Curve> curves = CurvesThrough(lines);
        Curve onRibs; // depths
        for (const std::vector<Spot>& line : lines)
            onRibs.points.push_back(vec4(DepthOfRibs(line.front().height, line.front().angle)));
        const auto course = [&](float across, float along) { // of its inner face, from the ribs
            const Spot spot = SpotBetween(curves, across, along);
            const float ribs = DepthOfRibs(spot.height, spot.angle);
            const float thinner = Thickness * std::pow(max(1 - 2 * across, 0.0f), Edge); // in front
            const float over = Join(spot.depth + spot.halfThickness, ribs - 0.1f, 0.3f) - thinner;
            const float rise = mix(0.04f, 0.15f, smoothstep(0.0f, 0.12f, across)); // from them
            const float depth = mix(onRibs.At(across).x - 0.08f, over, smoothstep(0.0f, rise, along));
            return InTrunk(spot.height, spot.angle, min(depth, ribs));
        };
        const Shape fromMiddle = [](vec3 p) { return length(vec2(p.x, p.z)); };
        const auto fullness = [](float across, float along) { // it thins out towards the hip bone
            return 1 - 0.9f * smoothstep(mix(0.92f, 0.8f, across), 1.0f, along);
        };
        LaidMuscle laid = LayOn(fromMiddle, {.course = course,
                                             .thickness = Thickness,
                                             .free = 1000,
                                             .edge = Edge,
                                             .ends = 16,
                                             .fullness = fullness,
                                             .acrossPieces = 6 * (Lines - 1),
                                             .alongPieces = 24});
        Part part{std::move(laid.mesh), Tissue::Muscle, Id};
        Paint(part, [&](vec3 p) { return TendonColor(tendon(p)); });
        for (const vec3& p : part.mesh.points)
            part.fibres.push_back(AcrossExternalOblique(p));
        return part;
    };
    return {.id = Id, .sheets = {Wrapped(lines)}, .spread = 0.15f, .lead = 0.2f, .form = form};
}

/// The rectus from above, with the bands across that divide it.
constexpr struct {
    float height, halfThickness;
} RectusLevels[] = {{127.5f, 0.12f}, {126, 0.40f},   {123.4f, 0.58f}, {121.2f, 0.2f},
                    {119.8f, 0.6f},  {117, 0.7f},    {114.8f, 0.6f},  {113.6f, 0.2f},
                    {112.2f, 0.6f},  {109.6f, 0.7f}, {107.2f, 0.6f},  {106, 0.2f},
                    {104.4f, 0.6f},  {100, 0.7f},    {95.5f, 0.42f},  {90.8f, 0.16f}};

/// The same for any height.
float HalfThicknessOfRectus(float height) {
    static const Curve relief = [] {
        Curve levels;
        for (const auto& [level, halfThickness] : RectusLevels)
            levels.points.push_back({0, level, 0, halfThickness});
        return levels;
    }();
    float from = 0, to = 1;
    for (int i = 0; i < 12; ++i)
        (relief.At((from + to) / 2).y > height ? from : to) = (from + to) / 2;
    return relief.At(from).w;
}

/// Along the cartilages of the seventh, the sixth and the fifth rib, and on the tip of the breastbone.
float TopOfRectus(float across) {
    return 125.0f + 2.1f * smoothstep(0.2f, 1.3f, across) + 1.1f * smoothstep(2.0f, 4.6f, across) -
           1.7f * smoothstep(5.3f, 8.0f, across);
}

/// Where its fibres end: in a slip on each of the cartilages.
float EndOfFibres(float across) {
    const float between = 1.1f * Hill(across, 2.1f, 0.35f) + 1.5f * Hill(across, 3.7f, 0.4f);
    return TopOfRectus(across) - between - 1.2f * smoothstep(4.9f, 6.2f, across);
}

/// The place that a level has where the muscle reaches so high.
float RaisedLevel(float level, float top) {
    return level + (top - RectusLevels[0].height) * smoothstep(119.0f, 127.5f, level);
}

/// Its slips are flat, and thin only where they end.
float HalfThicknessOfRectus(float height, float across) {
    const float level = 2 * height - RaisedLevel(height, TopOfRectus(across));
    return min(HalfThicknessOfRectus(level), 0.12f + 0.6f * max(EndOfFibres(across) - height, 0.0f));
}

/// How much of it is flesh there: the bands across are no straight lines.
float FleshOfRectus(vec3 p) {
    const float across = 10.5f * std::abs(p.x) / max(p.z, 1.0f);
    const float band = p.y + 0.9f * (Noise({0.8f * across, 0.2f * p.y, p.x > 0 ? 1 : 4}, 3) - 0.5f);
    return smoothstep(0.2f, 0.6f, HalfThicknessOfRectus(band, across));
}

float HalfRectus(float height) { return mix(1.6f, 6.0f, smoothstep(88.0f, 106.0f, height)); }

float AngleOf(float across) { return glm::degrees(std::atan(across / 10.5f)); }

/// Of the middle of the rectus. Above it sinks down to the ribs, below to the pubis.
float DepthOfRectus(float height, float across) {
    const float angle = AngleOf(across), top = TopOfRectus(across);
    const float toPubis =
        (1.1f * smoothstep(98.0f, 91.5f, height) + 1.2f * smoothstep(92.5f, 89.5f, height)) *
        smoothstep(36.0f, 12.0f, angle);
    const float onRibs = DepthOfRibs(top, angle) - 0.15f;
    return mix(1.5f + toPubis, onRibs, smoothstep(top - 5, top, height));
}

/// What runs down behind the belly's skin ends on the front of the bone.
vec3 TowardsPubis(vec3 p) {
    constexpr float Front = 5.9f;
    return {p.x, p.y, mix(p.z, Front, smoothstep(94.5f, 90.8f, p.y))};
}

/// In the middle of the muscle's thickness.
vec3 InRectus(float height, float across) {
    return TowardsPubis(InTrunk(height, AngleOf(across), DepthOfRectus(height, across)));
}

float HalfLineaAlba(float height) {
    const float toBreastbone = 0.45f * smoothstep(122.0f, 125.5f, height);
    return mix(0.3f, 0.5f, smoothstep(90.0f, 94.0f, height)) + 0.35f * smoothstep(95.0f, 112.0f, height) -
           toBreastbone;
}

/// Between the linea alba and the outer edge.
Muscle RectusAbdominis() {
    constexpr int Lines = 13;
    std::vector<Curve> lines(Lines);
    for (const auto& [level, halfThickness] : RectusLevels) {
        for (int i = 0; i < Lines; ++i) {
            const float across = mix(HalfLineaAlba(level) - 0.1f, HalfRectus(level), float(i) / (Lines - 1));
            const float height = RaisedLevel(level, EndOfFibres(across));
            const float thickness = HalfThicknessOfRectus(height, across) * (i % (Lines - 1) ? 1.0f : 0.6f);
            lines[std::size_t(i)].points.push_back(vec4(InRectus(height, across), thickness));
        }
    }
    constexpr const char* Id = "03420010";
    const auto form = [lines] {
        Part part = MakeFan(Id, {.lines = lines, .along = 110, .around = 40, .fullness = 0.5f, .evened = 30});
        Paint(part, [](vec3 p) { return TendonColor(1 - FleshOfRectus(p)); });
        return part;
    };
    return {.id = Id, .sheets = {Sheet(lines, 10, 60)}, .spread = 0.1f, .lead = 0.4f, .form = form};
}

/// Where both sheaths meet, from the breastbone to the pubis. It reaches into the edges of the muscles beside
/// it.
Part LineaAlba() {
    const auto surface = [](vec2 at) {
        const float height = mix(90.2f, 126.0f, at.y), half = HalfLineaAlba(height);
        const float depth = DepthOfRectus(height, 0) - 0.1f;
        const float ontoBone = 0.3f * smoothstep(91.0f, 89.8f, height);
        return TowardsPubis(InTrunk(height, AngleOf(mix(-half, half, at.x)), depth)) - vec3(0, 0, ontoBone);
    };
    Part line{Leaf(surface, 0.2f, 4, 40), Tissue::Muscle, "03430010"};
    Paint(line, [](vec3) { return TendonColor(1); });
    return line;
}

/// A small triangle before the rectus, from the pubis up into the linea alba.
Part Pyramidalis() {
    constexpr float Low = 90.3f, High = 98;
    constexpr int Pieces = 8;
    MuscleFan fan{
        .lines = std::vector<Curve>(3), .tendonTo = 0.25f, .tendonFrom = 0.93f, .along = 16, .around = 16};
    for (int i = 0; i <= Pieces; ++i) {
        const float t = float(i) / Pieces, height = mix(Low, High, t),
                    half = mix(0.20f, 0.10f, t) * mix(0.35f, 1.0f, smoothstep(0.0f, 0.15f, t));
        for (std::size_t line = 0; line < fan.lines.size(); ++line) {
            const float across = 0.2f + float(line) * mix(0.75f, 0.12f, t);
            const float before = mix(1.25f, 0.75f, t) * HalfThicknessOfRectus(height) + 0.1f + 0.5f * half;
            fan.lines[line].points.push_back(vec4(InRectus(height, across) + vec3(0, 0, before), half));
        }
    }
    return MakeFan("03420060", fan);
}

/// The tendons of the muscles at the side. They come from the hip bone and from the groin and spread over the
/// rectus, whose bands show through.
Part RectusSheath() {
    constexpr float Cover = 0.27f;        // over the middle of what is below
    constexpr float DepthOnMuscle = 0.5f; // over the external oblique
    // How much of the muscle lies below a place, from its edges to its middle.
    const auto bellyAt = [](float across, float height) {
        const float half = HalfRectus(height);
        return max(smoothstep(0.1f, 1.3f, across), smoothstep(100.0f, 97.0f, height)) *
               smoothstep(half + 0.3f, half - 1.2f, across);
    };
    // Over the pubis, and into the inguinal ligament.
    const auto hem = [ligament = InguinalLigament()](float across) {
        constexpr float OnPubis = 0.25f;
        constexpr vec3 Middle(0, 89.9f, 6.2f), IntoIt(0, 0.1f, 0.05f);
        const vec3 place = vec3(ligament.At(1 - max(across - OnPubis, 0.0f) / (1 - OnPubis))) + IntoIt;
        const float aside = min(across / OnPubis, 1.0f); // evenly over the middle
        return mix(Middle, place, vec3(aside, aside * aside, aside * aside));
    };
    const auto surface = [&](vec2 at) {
        constexpr float Beyond = 3.2f; // over the edge of the oblique muscle
        const float widest = AngleOfTendon(0) + Beyond, side = at.x * widest;
        const float groin = 89.4f + 0.0021f * side * side;
        const float top = TopOfRectus(at.x * 7.5f) + 0.4f - 3.0f * smoothstep(0.52f, 1.0f, at.x);
        const float height = mix(groin, top, at.y);
        const float toHipBone = 4 * smoothstep(0.35f, 0.1f, at.y);
        const float edgeAngle = AngleOfTendon(height) + Beyond + toHipBone;
        const float angle = at.x * edgeAngle; // both halves meet in the middle
        const float across = 10.5f * std::tan(glm::radians(angle)), half = HalfRectus(height);
        const float belly = bellyAt(across, height);
        const float muscle = HalfThicknessOfRectus(height, min(across, half)); // its slips reach further up
        const float bulge = max(mix(0.25f, mix(0.55f, HalfThicknessOfRectus(height), 0.6f), belly),
                                (muscle + 0.25f) * smoothstep(119.0f, 122.5f, height));
        const float pyramidalis = 0.2f * smoothstep(99.0f, 96.0f, height) * smoothstep(3.0f, 1.5f, across);
        const float onRectus = DepthOfRectus(height, min(across, 7.5f)) - bulge - Cover - pyramidalis;
        const float beside = mix(1.6f, 0.6f, smoothstep(91.0f, 99.0f, height)); // more evenly near the pubis
        const float toTop = smoothstep(top - 2, top, height);
        const float aside = mix(DepthOnMuscle, max(DepthOfRibs(height, angle) - 0.75f, DepthOnMuscle),
                                toTop * smoothstep(1.0f, 0.85f, at.x));
        const float depth = mix(onRectus, aside, smoothstep(half, half + beside, across));
        const float edge = max(2.0f * smoothstep(0.96f, 1.0f, at.x), smoothstep(0.96f, 1.0f, at.y));
        const float ontoRibs = 0.4f * toTop * smoothstep(0.35f, 0.12f, muscle);
        const vec3 place = InTrunk(height, angle, depth + ontoRibs + 0.12f * edge);
        return mix(place, hem(at.x), smoothstep(0.13f, 0.0f, at.y));
    };
    Part sheath{Leaf(surface, 0.1f, 16, 64), Tissue::Muscle, "03420070"};
    for (std::size_t i = 0; i < sheath.mesh.points.size(); ++i) { // both halves are lit as one
        vec3& normal = sheath.mesh.normals[i];
        if (std::abs(sheath.mesh.points[i].x) < 0.01f)
            normal = normalize(vec3(0, normal.y, normal.z));
    }
    Paint(sheath, [&](vec3 p) { // the muscle shines through, but for the bands across it
        const float across = 10.5f * std::abs(p.x) / max(p.z, 1.0f);
        const float flesh = FleshOfRectus(p) * bellyAt(across, p.y);
        return vec4(0.66f, 0.36f, 0.31f, 0.62f * flesh * smoothstep(89.5f, 95.0f, p.y));
    });
    return sheath;
}

} // namespace

Curve InguinalLigament() {
    return {{{12.4f, 98.3f, 5.5f, 0.35f}, {7.6f, 93.8f, 6.6f, 0.40f}, {2.3f, 90.6f, 6.0f, 0.40f}}};
}

Parts MakeRectusSheath() {
    Parts parts;
    AppendPair(parts, RectusSheath());
    AppendPair(parts, Pyramidalis());
    parts.push_back(LineaAlba());
    return parts;
}

std::vector<Muscle> MusclesOfTrunk() {
    std::vector<Muscle> muscles = {ExternalOblique(), RectusAbdominis()};
    for (const FlatMuscle& muscle : FlatMuscles) {
        muscles.push_back({.id = muscle.id,
                           .sheets = {Wrapped(muscle.lines)},
                           .spread = 0.1f,
                           .lead = 0.25f,
                           .isWrapped = true,
                           .bed = &ChestWall(),
                           .deepestRoot = 1,
                           .acrossFibres = muscle.acrossFibres,
                           .tendon = TendonOnPubis});
    }
    for (const DeepMuscle& muscle : DeepMuscles) {
        muscles.push_back({.id = muscle.id,
                           .spread = 0.12f,
                           .lead = muscle.lead,
                           .isWrapped = muscle.isWrapped,
                           .bed = &ChestWallWithSerratus()});
        for (const std::vector<Section>& strand : muscle.strands)
            muscles.back().strands.push_back(BelowSkin(strand));
    }
    muscles.push_back({.id = "03420050",
                       .sheets = {Sheet(FibresToLastRib, 12, 16)},
                       .spread = 0.3f,
                       .lead = 0.5f,
                       .isWrapped = true,
                       .bed = &ChestWallWithSerratus()});
    return muscles;
}

} // namespace Drawing
