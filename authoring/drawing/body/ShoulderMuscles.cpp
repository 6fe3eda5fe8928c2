#include "authoring/drawing/body/ShoulderMuscles.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/BackMuscles.h"
#include "authoring/drawing/body/ChestWall.h"
#include "authoring/drawing/body/GirdleMuscles.h"
#include "authoring/drawing/body/Legs.h"
#include "authoring/drawing/body/MuscleFan.h"
#include "authoring/drawing/body/MuscleSheet.h"
#include "authoring/drawing/body/NeckMuscles.h"
#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Skull.h"

namespace Drawing {

namespace {

/// Each line follows the fibres, from the origin to the insertion.
struct BroadMuscle {
    std::string_view id;
    float thickness, free, edge; // as of `MuscleSheet`
    int acrossPieces, alongPieces;
    std::vector<std::vector<vec3>> lines;
    vec2 tendons{0.05f, 0.14f}; // their shares of its length, where it begins and where it ends
};

constexpr std::string_view Trapezius = "03320050", Latissimus = "03320030";
constexpr std::string_view Fascia = "03330020"; // spans both sides

/// From the deepest to the outermost.
const BroadMuscle Muscles[] = {
    {"03320060", // rhomboids
     0.30f,
     0.25f,
     6,
     14,
     14,
     {{{0.5f, 147.9f, -7.8f}, {3.4f, 144.0f, -10.8f}, OnInnerEdgeOfBlade(140.6f)},
      {{0.5f, 144.7f, -9.8f}, {3.4f, 141.3f, -11.8f}, OnInnerEdgeOfBlade(138.2f)},
      {{0.5f, 141.4f, -11.4f}, {3.4f, 138.6f, -12.5f}, OnInnerEdgeOfBlade(135.7f)},
      {{0.5f, 138.0f, -12.1f}, {3.9f, 135.4f, -12.8f}, OnInnerEdgeOfBlade(133.2f)},
      {{0.5f, 134.4f, -12.6f}, {4.6f, 132.2f, -12.8f}, OnInnerEdgeOfBlade(130.6f)}},
     {0.05f, 0.03f}},
    {Latissimus,
     0.24f,
     0.50f,
     5,
     22,
     40,
     // It winds around the lower edge of the teres major to the front of it, so what comes from above ends
     // below.
     {{{0.5f, 130.6f, -12.8f},
       {4.6f, 131.8f, -12.9f},
       {8.8f, 132.8f, -12.4f},
       {12.6f, 132.4f, -10.9f},
       {15.6f, 131.2f, -7.2f},
       {17.0f, 131.4f, -5.0f},
       {18.0f, 131.9f, -1.2f},
       {19.6f, 135.2f, -0.65f}},
      {{0.4f, 116.6f, -11.4f},
       {4.0f, 118.0f, -12.2f},
       {8.0f, 120.0f, -12.0f},
       {12.0f, 123.2f, -10.4f},
       {15.3f, 127.6f, -6.8f},
       {16.9f, 130.8f, -3.9f},
       {17.8f, 132.8f, -1.0f},
       {19.7f, 136.3f, -0.55f}},
      {{7.6f, 103.7f, -8.6f},
       {8.3f, 109.4f, -10.8f},
       {10.6f, 114.0f, -10.1f},
       {13.2f, 118.6f, -8.4f},
       {15.9f, 124.8f, -5.4f},
       {16.8f, 130.3f, -2.8f},
       {17.5f, 133.7f, -0.9f},
       {19.75f, 137.4f, -0.45f}},
      {{11.8f, 104.3f, -4.8f},
       {13.0f, 107.9f, -5.8f},
       {14.3f, 112.4f, -5.5f},
       {15.4f, 117.2f, -4.8f},
       {16.5f, 123.6f, -3.6f},
       {16.7f, 129.9f, -1.7f},
       {17.2f, 134.6f, -0.8f},
       {19.7f, 138.4f, -0.2f}}},
     {0.16f, 0.12f}},
    {Fascia,
     0.18f,
     0,
     8,
     20,
     18,
     {{{1.4f, 121.5f, -12.8f},
       {4.6f, 115.5f, -12.0f},
       {8.4f, 106.2f, -9.4f},
       {6.2f, 100.5f, -10.4f},
       {2.8f, 94.4f, -11.4f}},
      {{0.7f, 123.5f, -13.0f}, {3.4f, 113.5f, -12.0f}, {5.0f, 104.5f, -11.2f}, {1.3f, 93.8f, -11.4f}},
      {{0.0f, 124.5f, -13.2f}, {0.0f, 114.0f, -12.0f}, {0.0f, 104.0f, -11.0f}, {0.0f, 93.3f, -11.4f}},
      {{-0.7f, 123.5f, -13.0f}, {-3.4f, 113.5f, -12.0f}, {-5.0f, 104.5f, -11.2f}, {-1.3f, 93.8f, -11.4f}},
      {{-1.4f, 121.5f, -12.8f},
       {-4.6f, 115.5f, -12.0f},
       {-8.4f, 106.2f, -9.4f},
       {-6.2f, 100.5f, -10.4f},
       {-2.8f, 94.4f, -11.4f}}}},
    {Trapezius,
     0.26f,
     0,
     6,
     30,
     26,
     {{{1.75f, 161.5f, -6.8f}, // on the nuchal line, whose middle the next one's bend follows
       {3.4f, 157.5f, -6.6f},
       {6.6f, 151.0f, -4.2f},
       {10.0f, 147.6f, 0.0f},
       {12.6f, 145.9f, 2.8f}},
      {{0.1f, 160.3f, -7.0f},
       {3.8f, 152.6f, -7.6f},
       {8.0f, 149.0f, -5.4f},
       {12.6f, 147.4f, -2.4f},
       {16.8f, 146.4f, -0.8f}},
      {{0.1f, 148.6f, -8.8f},
       {4.6f, 147.6f, -9.8f},
       {9.6f, 146.6f, -9.4f},
       {14.2f, 146.2f, -7.2f},
       {18.4f, 145.8f, -3.6f}},
      {{0.1f, 142.0f, -12.2f},
       {4.2f, 142.6f, -12.8f},
       {8.4f, 143.4f, -12.8f},
       {12.2f, 144.2f, -11.6f},
       {15.8f, 145.0f, -7.8f}},
      {{0.1f, 133.0f, -13.4f},
       {3.0f, 135.8f, -13.6f},
       {5.8f, 138.6f, -13.6f},
       {8.6f, 140.8f, -13.2f},
       {11.4f, 142.4f, -12.4f}},
      {{0.1f, 115.2f, -11.2f},
       {2.5f, 123.0f, -13.2f},
       {4.9f, 130.0f, -13.6f},
       {6.8f, 136.0f, -13.6f},
       {8.2f, 140.2f, -13.2f}}},
     {0.06f, 0.07f}},
};

/// Slips that join the latissimus from within, each between two lines: from the last rib, the one above it
/// and the ninth. It lies on the tenth.
const std::vector<Curve> FromRibs[] = {
    {{{{8.5f, 112.0f, -4.8f, 0.06f}, {9.6f, 113.3f, -5.6f, 0.15f}, {10.8f, 114.8f, -6.0f, 0.06f}}},
     {{{7.7f, 113.4f, -6.0f, 0.06f}, {8.8f, 114.8f, -6.8f, 0.15f}, {9.8f, 116.4f, -6.9f, 0.06f}}}},
    {{{{10.05f, 115.7f, -5.0f, 0.06f}, {10.75f, 116.8f, -5.5f, 0.15f}, {11.4f, 118.2f, -5.85f, 0.06f}}},
     {{{9.5f, 116.4f, -6.2f, 0.06f}, {10.1f, 117.4f, -6.55f, 0.15f}, {10.7f, 118.8f, -6.7f, 0.06f}}}},
    {{{{13.55f, 121.3f, -3.0f, 0.06f}, {13.95f, 122.0f, -3.5f, 0.12f}, {14.3f, 123.0f, -3.8f, 0.06f}}},
     {{{13.2f, 122.5f, -4.7f, 0.06f}, {13.7f, 123.2f, -4.9f, 0.12f}, {14.15f, 124.2f, -5.0f, 0.06f}}}}};

/// What lies below them on the trunk.
const Sampled& Trunk() {
    constexpr float Slack = 0.12f; // the grid is coarser than what it tells of
    static const Sampled trunk = [] {
        std::vector<Muscle> muscles = MusclesOfBack();
        std::ranges::move(MusclesOfNeck(), std::back_inserter(muscles));
        std::ranges::move(MusclesOfShoulderBlade(), std::back_inserter(muscles));
        const auto below = [&](vec3 p) {
            float nearest = min(min(ChestWallWithSerratus().Distance(p), BonesOfShoulder().Distance(p)),
                                BonesOfLeg().Distance(p));
            for (const Muscle& muscle : muscles) {
                const NearPlace near = muscle.NearestTo(p, max(nearest, 0.0f) + 2);
                const float filled = min(muscle.spread, 0.1f + 0.8f * near.halfThickness);
                nearest = Join(nearest, near.distance - filled, 0.8f);
            }
            return min(nearest, Braincase(p - HeadAt)) - Slack;
        };
        return Sampled(below, {{-1, 91, -15}, {23, 163, 14}}, 0.4f);
    }();
    return trunk;
}

/// Where the trapezius lies over the others: above its lower edge, which rises from the spine to the blade.
float BelowTrapezius(vec3 p) {
    const float edge = 117.6f + 2.75f * std::abs(p.x);
    return smoothstep(-9.5f, -5.5f, p.y - edge) * smoothstep(14.0f, 8.0f, std::abs(p.x));
}

/// Of skin and fat, which are thin over the shoulder blade, the chest's spine and the skull.
float CoverAt(vec3 p) {
    const vec3 left = OnLeft(p);
    const float beside =
        min(smoothstep(0.2f, 1.5f, BonesOfShoulder().Distance(left)), smoothstep(2.5f, 6.0f, left.x));
    const float onTrunk = mix(0.18f, 0.35f, beside);
    const float besideSpine = max(smoothstep(0.3f, 2.0f, left.x), smoothstep(148.0f, 152.0f, p.y));
    const float onNape = mix(onTrunk, 0.5f, besideSpine * smoothstep(140.0f, 150.0f, p.y));
    return mix(onNape, 0.2f, smoothstep(157.0f, 160.5f, p.y));
}

std::size_t ColumnsOf(const LaidMuscle& laid) {
    const auto nextRow =
        std::ranges::find_if(laid.places, [&](const vec2& place) { return place.y > laid.places.front().y; });
    return std::size_t(nextRow - laid.places.begin());
}

/// Takes away small bends and bumps, without shrinking.
void Straighten(LaidMuscle& laid) {
    constexpr float Spike = 0.32f;
    const std::size_t columns = ColumnsOf(laid), rows = laid.places.size() / 2 / columns; // of each face
    for (int pass = 0; pass < 10; ++pass) {
        const std::vector<vec3> before = laid.mesh.points;
        const float part = pass % 2 ? -0.53f : 0.5f; // inwards, then outwards again
        for (std::size_t i = 0; i < before.size(); ++i) {
            const std::size_t row = i / columns % rows, column = i % columns;
            if (row <= 1 || row + 2 >= rows) // the lines close to edges have others beside them
                continue;
            const vec3 beside = (before[i - columns] + before[i + columns]) / 2.0f;
            const vec3 around = column > 1 && column + 2 < columns
                                    ? (beside + (before[i - 1] + before[i + 1]) / 2.0f) / 2.0f
                                    : beside;
            const bool isSpike = length(before[i] - around) > Spike;
            laid.mesh.points[i] = isSpike ? around : mix(before[i], beside, part);
        }
    }
}

/// Where it would stretch over a hollow, like that of the nape, it follows the skin.
void KeepBelow(const Shape& skin, LaidMuscle& laid, const Shape& cover) {
    constexpr float Thinnest = 0.2f;
    Mesh& mesh = laid.mesh;
    const auto isOnEdge = [&](std::size_t i) {
        const vec2 toEdge = glm::min(laid.places[i], 1.0f - laid.places[i]);
        return min(toEdge.x, toEdge.y) <= 0;
    };
    for (std::size_t i = 0; i < mesh.points.size(); ++i) {
        const vec3 out = SlopeOf(skin, mesh.points[i]);
        const bool isInner = isOnEdge(i) || dot(mesh.normals[i], out) < 0;
        const float depth = 0.8f * CoverAt(mesh.points[i]) + (isInner ? Thinnest : 0) + cover(mesh.points[i]);
        mesh.points[i] -= out * max(skin(mesh.points[i]) + depth, 0.0f);
    }
    mesh.SmoothNormals();
    for (std::size_t i = 0; i < mesh.points.size(); ++i) {
        if (isOnEdge(i)) // so thin that it is lit like the face beside it
            mesh.normals[i] = SlopeOf(skin, mesh.points[i]);
    }
}

/// Bends of its lines become wide and even where `share` is above 0; it is told across and along.
void Even(LaidMuscle& laid, const std::function<float(vec2 place)>& share) {
    std::vector<vec3>& points = laid.mesh.points;
    const std::size_t columns = ColumnsOf(laid);
    for (int pass = 0; pass < 16; ++pass) {
        const std::vector<vec3> before = points;
        for (std::size_t i = 0; i < points.size(); ++i) {
            if (const float part = share(laid.places[i]); part > 0) // never at the ends
                points[i] = mix(before[i], (before[i - columns] + before[i + columns]) / 2.0f, 0.5f * part);
        }
    }
    laid.mesh.SmoothNormals();
}

/// From the neck its front edge sweeps over the shoulder to the collarbone.
float FrontOfTrapezius(vec2 place) {
    return smoothstep(0.35f, 0.1f, place.x) * smoothstep(0.1f, 0.3f, place.y) *
           smoothstep(1.0f, 0.9f, place.y);
}

/// There it winds around the teres major.
float TurnOfLatissimus(vec2 place) {
    return smoothstep(0.55f, 0.7f, place.y) * smoothstep(1.0f, 0.95f, place.y);
}

/// It ends on the bones, not above them.
void FixToShoulder(LaidMuscle& trapezius) {
    constexpr float Near = 1.5f, Height = 0.03f;
    const Shape bones = [](vec3 p) { return BonesOfShoulder().Distance(p); };
    for (std::size_t i = 0; i < trapezius.places.size(); ++i) {
        vec3& point = trapezius.mesh.points[i];
        const float end = smoothstep(0.9f, 1.0f, trapezius.places[i].y);
        if (end > 0 && bones(point) < Near)
            point = mix(point, Onto(bones, point, Height), end);
    }
    trapezius.mesh.SmoothNormals();
}

/// Where it begins in the middle of the back, it touches its fellow of the other side, with an edge so thick
/// that it stays there in simpler meshes. On the skull it begins beside the middle, too.
void MeetInMiddle(LaidMuscle& laid) {
    constexpr float BesideMiddle = 0.3f;
    std::vector<vec3>& points = laid.mesh.points;
    const std::size_t columns = ColumnsOf(laid), ofFace = points.size() / 2;
    for (vec3& point : points)
        point.x = max(point.x, 0.0f);
    for (std::size_t i = 0; i < columns; ++i) {
        vec3 &end = points[i], &outer = points[i + columns], &inner = points[i + columns + ofFace];
        if (end.x > BesideMiddle)
            continue;
        outer = {0, outer.y, min(outer.z, points[i + 2 * columns].z)};
        // The edge turns away from the outer face, which else gets its light; not at the lower tip.
        const float slant = 0.4f * smoothstep(1.0f, 0.85f, laid.places[i].x);
        inner.x = slant * max(inner.z - outer.z, 0.0f);
        end = {0, end.y, outer.z};
    }
    for (std::size_t i = 0; i < points.size(); ++i) { // both are lit as one surface
        const std::size_t column = i % ofFace % columns;
        const vec3 down = points[min(column + 1, columns - 1)] - points[column > 0 ? column - 1 : 0];
        if (points[i].x < 0.02f)
            laid.mesh.normals[i] = normalize(vec3(0, -down.z, down.y));
    }
}

/// Below the end of the trapezius it is fixed to the spine.
void FixToSpine(LaidMuscle& fascia) {
    constexpr float OfOuter = 0.34f, OfInner = 0.16f; // how far behind the bones
    std::vector<vec3>& points = fascia.mesh.points;
    for (std::size_t i = 0; i < points.size(); ++i) {
        vec3& p = points[i];
        const float fixed = smoothstep(1.6f, 0.2f, std::abs(p.x)) * smoothstep(110.0f, 117.0f, p.y);
        const float onSpine = BehindSpine(p.y) - (i < points.size() / 2 ? OfOuter : OfInner);
        p.z = mix(p.z, max(p.z, onSpine), fixed);
    }
    fascia.mesh.SmoothNormals();
}

/// Around the lowest spines of the neck the trapezius of both sides has a diamond of tendon.
void PaintTendons(Part& part, const BroadMuscle& muscle, const std::vector<vec2>& places) {
    const bool isTrapezius = muscle.id == Trapezius;
    for (const vec2& place : places) {
        const float begins = muscle.tendons.x + (isTrapezius ? 0.20f * Hill(place.x, 0.42f, 0.13f) : 0);
        const float toFlesh = min(place.y / begins, (1 - place.y) / muscle.tendons.y);
        part.paint.push_back(TendonColor(smoothstep(1.5f, 0.6f, toFlesh)));
    }
}

} // namespace

Parts MakeShoulderMuscles() {
    const Sampled skin(SkinOfBoth, {{-1, 91, -17}, {26, 165, 17}}, 0.6f);
    const Shape toSkin = [&](vec3 p) { return skin.Distance(OnLeft(p)); };
    Parts parts;
    std::vector<Sheet> below;
    for (const BroadMuscle& muscle : Muscles) {
        const bool isOutermost = &muscle != std::begin(Muscles);
        const Shape cover = [&](vec3 p) { // of the trapezius, and over the rhomboids of the latissimus too
            const float latissimus = isOutermost ? 0 : 0.35f * smoothstep(135.0f, 132.0f, p.y);
            const float fascia = muscle.id == Latissimus ? 0.25f * smoothstep(114.0f, 109.0f, p.y) *
                                                               smoothstep(11.0f, 8.5f, std::abs(p.x))
                                                         : 0;
            return muscle.id == Trapezius ? 0 : 0.5f * BelowTrapezius(p) + latissimus + fascia;
        };
        const Shape bed = [&](vec3 at) {
            const vec3 p = OnLeft(at); // so that nothing slides off the middle
            // Between ribs and hip bone lies the belly's wall.
            const float wall =
                0.75f + 4 * smoothstep(112.0f, 121.0f, p.y) + 2 * smoothstep(105.0f, 100.0f, p.y);
            float nearest = Join(Trunk().Distance(p), skin.Distance(p) + wall, 0.6f);
            for (const Sheet& sheet : below)
                nearest = Join(nearest, sheet.NearestTo(p, max(nearest, 0.0f) + 1.0f).distance, 0.4f);
            const float lift = isOutermost ? 0.22f : 0; // over the many edges below it
            return max(nearest - lift, skin.Distance(p) + CoverAt(p) + muscle.thickness + cover(p));
        };
        LaidMuscle laid =
            LayOn(bed, {.course = Through(muscle.lines),
                        .thickness = muscle.thickness,
                        .free = muscle.free,
                        .overBones = muscle.id == Trapezius ? 0.42f : 0.06f * float(below.size() + 1),
                        .edge = muscle.edge,
                        .acrossPieces = muscle.acrossPieces,
                        .alongPieces = muscle.alongPieces,
                        .roomAcross = muscle.acrossPieces,
                        .roomAlong = muscle.alongPieces});
        Straighten(laid);
        KeepBelow(toSkin, laid, cover);
        if (muscle.id == Trapezius) {
            Even(laid, FrontOfTrapezius);
            KeepBelow(toSkin, laid, cover); // evening lifts it over hollows
            FixToShoulder(laid);
            MeetInMiddle(laid);
        }
        if (muscle.id == Latissimus)
            Even(laid, TurnOfLatissimus);
        if (muscle.id == Fascia)
            FixToSpine(laid);
        below.push_back(std::move(laid.room));
        if (muscle.id == Fascia) {
            parts.push_back({std::move(laid.mesh), Tissue::Muscle, std::string(muscle.id)});
        } else {
            Part part{std::move(laid.mesh), Tissue::Muscle, std::string(muscle.id)};
            PaintTendons(part, muscle, laid.places);
            part.fibres = std::move(laid.fibres);
            if (muscle.id == Latissimus) {
                for (const std::vector<Curve>& lines : FromRibs)
                    Append(part,
                           MakeFan(part.id, {.lines = lines, .tendonTo = 0.2f, .along = 10, .around = 12}));
            }
            AppendPair(parts, part);
        }
    }
    return parts;
}

} // namespace Drawing
