#include "authoring/drawing/body/ShoulderMuscles.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/BackMuscles.h"
#include "authoring/drawing/body/ChestWall.h"
#include "authoring/drawing/body/MuscleSheet.h"
#include "authoring/drawing/body/NeckMuscles.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Tendons.h"
#include "authoring/drawing/body/TrunkMuscles.h"

namespace Drawing {

namespace {

enum class Bed { Shoulder, Trunk, TrunkAndBelly };

/// Each line follows the fibres, from the origin to the insertion.
struct BroadMuscle {
    std::string_view id;
    Bed bed;
    float thickness, free, edge; // as of `MuscleSheet`
    int acrossPieces, alongPieces;
    std::vector<std::vector<vec3>> lines;
    vec2 tendons{0.05f, 0.14f}; // their shares of its length, where it begins and where it ends
};

constexpr std::string_view Trapezius = "03320050", Latissimus = "03320030";
constexpr std::string_view Fascia = "03330020"; // the one that lies on both sides

/// From the deepest to the outermost.
const BroadMuscle Muscles[] = {
    {"03320120", // subscapularis
     Bed::Shoulder,
     0.65f,
     0.15f,
     3,
     10,
     16,
     {{{7.7f, 143.8f, -10.0f}, {11.5f, 142.6f, -8.0f}, {15.4f, 142.2f, -1.6f}, {18.8f, 141.2f, 0.7f}},
      {{6.6f, 138.5f, -10.2f}, {11.5f, 138.6f, -7.8f}, {15.6f, 140.2f, -1.4f}, {19.0f, 140.2f, 0.7f}},
      {{9.2f, 128.2f, -9.8f}, {12.4f, 133.6f, -7.0f}, {16.2f, 138.0f, -2.0f}, {19.2f, 139.0f, 0.2f}}}},
    {"03320080", // supraspinatus
     Bed::Shoulder,
     0.90f,
     0.45f,
     2.5f,
     6,
     14,
     {{{7.9f, 144.4f, -11.4f}, {11.6f, 144.0f, -10.2f}, {15.2f, 144.0f, -6.2f}, {19.8f, 143.6f, -1.6f}},
      {{7.0f, 141.0f, -12.0f}, {11.0f, 142.6f, -11.6f}, {15.0f, 143.4f, -6.8f}, {20.1f, 143.3f, -2.8f}}}},
    {"03320090", // infraspinatus
     Bed::Shoulder,
     0.95f,
     0.15f,
     3,
     10,
     16,
     {{{6.3f, 139.8f, -12.0f}, {11.5f, 140.8f, -11.8f}, {15.8f, 142.2f, -7.6f}, {20.2f, 142.6f, -3.4f}},
      {{5.7f, 135.2f, -12.2f}, {11.5f, 137.6f, -11.4f}, {16.2f, 140.6f, -7.6f}, {20.5f, 141.8f, -3.8f}},
      {{8.5f, 127.2f, -12.0f}, {12.7f, 132.6f, -10.4f}, {16.7f, 138.0f, -7.2f}, {20.6f, 140.8f, -4.0f}}}},
    {"03320020", // pectoralis minor
     Bed::Trunk,
     0.50f,
     0.50f,
     3,
     6,
     14,
     {{{5.8f, 134.8f, 10.6f}, {9.6f, 139.0f, 8.0f}, {13.8f, 143.8f, -0.9f}},
      {{7.4f, 131.8f, 11.4f}, {11.0f, 137.2f, 8.2f}, {14.2f, 143.6f, 0.1f}},
      {{9.6f, 127.9f, 11.2f}, {12.4f, 135.2f, 7.8f}, {14.8f, 143.1f, 1.0f}}}},
    {"03320060", // rhomboids
     Bed::Trunk,
     0.38f,
     0,
     6,
     10,
     12,
     {{{0.5f, 147.4f, -8.0f}, {3.8f, 145.8f, -10.4f}, {7.3f, 143.8f, -11.9f}},
      {{0.5f, 141.6f, -11.4f}, {3.6f, 139.2f, -12.6f}, {6.5f, 136.6f, -12.4f}},
      {{0.5f, 135.6f, -12.6f}, {4.6f, 131.4f, -13.0f}, {8.8f, 127.4f, -12.2f}}}},
    {"03320010", // pectoralis major
     Bed::TrunkAndBelly,
     1.15f,
     0.45f,
     2.8f,
     18,
     18,
     {{{11.4f, 144.5f, 4.4f}, {13.8f, 142.2f, 5.2f}, {17.4f, 138.4f, 3.8f}, {20.5f, 132.8f, -0.5f}},
      {{5.4f, 143.4f, 7.2f}, {9.6f, 141.4f, 7.8f}, {16.4f, 138.0f, 5.0f}, {20.4f, 133.6f, -0.5f}},
      {{1.4f, 141.8f, 7.0f}, {7.2f, 139.2f, 9.6f}, {15.8f, 136.6f, 5.6f}, {20.3f, 134.4f, -0.5f}},
      {{0.7f, 136.6f, 9.4f}, {7.2f, 135.0f, 11.4f}, {15.4f, 135.2f, 5.8f}, {20.2f, 135.2f, -0.5f}},
      {{0.7f, 131.6f, 11.0f}, {7.2f, 130.2f, 12.2f}, {15.0f, 133.4f, 6.0f}, {20.2f, 136.0f, -0.5f}},
      {{0.9f, 127.6f, 11.2f},
       {4.6f, 125.5f, 12.2f},
       {9.2f, 125.9f, 11.9f},
       {14.6f, 131.2f, 6.2f},
       {20.1f, 136.8f, -0.5f}}},
     {0.07f, 0.20f}},
    {Latissimus,
     Bed::Trunk,
     0.42f,
     0.30f,
     5,
     16,
     20,
     {{{0.5f, 130.6f, -12.8f},
       {5.0f, 131.2f, -12.8f},
       {10.5f, 131.2f, -12.2f},
       {16.2f, 132.6f, -7.0f},
       {19.7f, 135.6f, -0.7f}},
      {{1.2f, 118.0f, -12.2f},
       {6.0f, 119.0f, -12.4f},
       {12.5f, 122.5f, -10.4f},
       {17.0f, 129.6f, -5.6f},
       {19.9f, 134.6f, -0.6f}},
      {{4.2f, 109.0f, -11.0f},
       {8.5f, 111.8f, -11.0f},
       {14.0f, 117.5f, -8.0f},
       {17.2f, 127.4f, -4.4f},
       {20.1f, 133.6f, -0.6f}},
      {{9.6f, 105.6f, -8.0f},
       {11.9f, 109.0f, -8.0f},
       {15.2f, 115.0f, -5.0f},
       {17.0f, 125.6f, -3.2f},
       {20.2f, 132.8f, -0.6f}}},
     {0.16f, 0.12f}},
    {Fascia,
     Bed::Trunk,
     0.18f,
     0,
     8,
     12,
     18,
     {{{-0.40f, 124.5f, -13.2f}, {-0.40f, 114.0f, -12.0f}, {-0.40f, 104.0f, -11.0f}, {-0.40f, 91.4f, -11.0f}},
      {{0.7f, 122.5f, -13.0f}, {3.0f, 113.5f, -12.0f}, {4.4f, 104.5f, -11.2f}, {1.3f, 92.2f, -11.0f}},
      {{1.4f, 120.5f, -12.8f}, {5.6f, 113.0f, -11.8f}, {8.2f, 104.6f, -9.8f}, {2.8f, 93.8f, -11.0f}}}},
    {Trapezius,
     Bed::Trunk,
     0.40f,
     0,
     6,
     22,
     16,
     {{{0.1f, 161.6f, -6.8f},
       {3.2f, 157.5f, -6.6f},
       {6.6f, 151.0f, -4.2f},
       {10.0f, 147.6f, 0.0f},
       {12.6f, 145.9f, 2.8f}},
      {{0.1f, 155.5f, -7.6f},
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
      {{0.1f, 117.6f, -12.4f},
       {2.5f, 123.0f, -13.2f},
       {4.9f, 130.0f, -13.6f},
       {6.8f, 136.0f, -13.6f},
       {8.2f, 140.2f, -13.2f}}},
     {0.06f, 0.07f}},
};

/// These hang free between shoulder blade and arm.
const struct {
    const char* id;
    std::vector<Section> sections;
} Cords[] = {{"03320190", // teres minor
              {{{11.0f, 130.4f, -10.8f}, {0.5f, -0.3f, -1}, 0.85f, 0.25f},
               {{12.9f, 133.0f, -10.0f}, {0.5f, -0.3f, -1}, 1.2f, 0.60f},
               {{15.7f, 136.2f, -8.3f}, {0.6f, -0.3f, -1}, 1.2f, 0.72f},
               {{18.4f, 138.8f, -5.9f}, {0.7f, -0.2f, -1}, 0.85f, 0.45f},
               {{20.4f, 140.0f, -3.9f}, {0.8f, 0, -1}, 0.75f, 0.16f}}},
             {"03320110", // teres major
              {{{9.3f, 127.5f, -11.5f}, {0.2f, 0.2f, -1}, 0.6f, 0.10f},
               {{10.5f, 128.4f, -11.1f}, {0.2f, 0.2f, -1}, 1.2f, 0.42f},
               {{12.3f, 129.6f, -10.4f}, {0.3f, 0.2f, -1}, 1.7f, 0.85f},
               {{15.4f, 131.2f, -7.4f}, {0.6f, 0.2f, -1}, 1.5f, 0.95f},
               {{18.0f, 133.2f, -3.8f}, {0.8f, 0, -0.6f}, 1.35f, 0.50f},
               {{19.6f, 134.8f, -1.2f}, {0.8f, 0, 0.5f}, 1.25f, 0.14f}}}};

/// What lies below them on the trunk.
const Sampled& Trunk() {
    constexpr float Slack = 0.12f; // the grid is coarser than what it tells of
    static const Sampled trunk = [] {
        std::vector<Muscle> muscles = MusclesOfBack();
        std::ranges::move(MusclesOfNeck(), std::back_inserter(muscles));
        const auto below = [&](vec3 p) {
            float nearest = min(ChestWallWithSerratus().Distance(p), BonesOfShoulder().Distance(p));
            for (const Muscle& muscle : muscles) {
                const NearPlace near = muscle.NearestTo(p, max(nearest, 0.0f) + 2);
                const float filled = min(muscle.spread, 0.1f + 0.8f * near.halfThickness);
                nearest = Join(nearest, near.distance - filled, 0.8f);
            }
            return nearest - Slack;
        };
        return Sampled(below, {{-1, 91, -15}, {23, 163, 14}}, 0.4f);
    }();
    return trunk;
}

/// The muscles at the front of the belly that reach up to the chest, with their sheath.
float BellyMuscles(vec3 p, float limit) {
    static const std::vector<Muscle> muscles = MusclesOfBellyFront();
    constexpr float Sheath = 0.45f;
    float nearest = limit;
    for (const Muscle& muscle : muscles)
        nearest = min(nearest, muscle.NearestTo(p, limit + Sheath).distance - Sheath);
    return nearest;
}

/// Where it would stretch over a hollow, like that of the nape, it follows the skin.
void KeepBelow(const Shape& skin, Mesh& mesh) {
    constexpr float Cover = 0.35f, Thinnest = 0.2f;
    for (std::size_t i = 0; i < mesh.points.size(); ++i) {
        const vec3 out = SlopeOf(skin, mesh.points[i]);
        const float depth = Cover + (dot(mesh.normals[i], out) < 0 ? Thinnest : 0);
        mesh.points[i] -= out * max(skin(mesh.points[i]) + depth, 0.0f);
    }
    mesh.SmoothNormals();
}

/// Takes away the steps of what lies below. Towards the arm it keeps its form.
void SmoothOnChest(Mesh& mesh) {
    const std::vector<vec3> before = mesh.points;
    mesh.Polish(12);
    for (std::size_t i = 0; i < before.size(); ++i)
        mesh.points[i] = mix(mesh.points[i], before[i], smoothstep(12.0f, 16.0f, before[i].x));
    mesh.SmoothNormals();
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
    constexpr float Cover = 0.45f; // of skin and fat
    const Sampled skin(SkinOfBoth, {{-1, 91, -17}, {26, 165, 17}}, 0.6f);
    const Shape toSkin = [&](vec3 p) { return skin.Distance(p); };
    Parts parts;
    std::vector<Sheet> below;
    for (const BroadMuscle& muscle : Muscles) {
        const bool isTrapezius = muscle.id == Trapezius;
        const bool isOnBlade = muscle.bed == Bed::Shoulder;
        const Shape bed = [&](vec3 at) {
            const vec3 p = OnLeft(at); // so that nothing slides off the middle
            float nearest = muscle.bed == Bed::Shoulder ? BonesOfShoulder().Distance(p) : Trunk().Distance(p);
            if (muscle.bed != Bed::Shoulder) {
                // Below the ribs lies the belly's wall.
                const float wall = 1.3f + 4 * smoothstep(112.0f, 121.0f, p.y);
                nearest = Join(nearest, skin.Distance(p) + wall, 0.6f);
                for (const Sheet& sheet : below)
                    nearest = Join(nearest, sheet.NearestTo(p, max(nearest, 0.0f) + 1.0f).distance, 0.4f);
            }
            if (muscle.bed == Bed::TrunkAndBelly)
                nearest = Join(nearest, BellyMuscles(p, max(nearest, 0.0f) + 1.0f), 0.4f);
            // Towards the belly it thins out.
            const bool reachesBelly = muscle.bed == Bed::TrunkAndBelly;
            const float thickness =
                muscle.thickness * (reachesBelly ? mix(0.2f, 1.0f, smoothstep(126.0f, 132.0f, p.y)) : 1);
            const bool isOutermost = isTrapezius || muscle.id == Latissimus;
            const float lift = isOutermost ? 0.32f : 0; // over the many edges below it
            return max(nearest - lift, skin.Distance(p) + Cover + thickness);
        };
        LaidMuscle laid = LayOn(bed, {.course = Through(muscle.lines),
                                      .thickness = muscle.thickness,
                                      .free = muscle.free,
                                      .edge = muscle.edge,
                                      .ends = isTrapezius ? 8
                                              : isOnBlade ? 5
                                                          : 2.5f,
                                      .acrossPieces = muscle.acrossPieces,
                                      .alongPieces = muscle.alongPieces});
        KeepBelow(toSkin, laid.mesh);
        if (muscle.bed == Bed::TrunkAndBelly)
            SmoothOnChest(laid.mesh);
        below.push_back(std::move(laid.room));
        if (muscle.id == Fascia) {
            laid.mesh.Append(laid.mesh.Mirrored());
            parts.push_back({std::move(laid.mesh), Tissue::Muscle, std::string(muscle.id)});
        } else {
            Part part{std::move(laid.mesh), Tissue::Muscle, std::string(muscle.id)};
            PaintTendons(part, muscle, laid.places);
            AppendPair(parts, part);
        }
    }
    for (const auto& [id, sections] : Cords) {
        Mesh cord = Tendon(sections);
        KeepBelow(toSkin, cord);
        AppendPair(parts, {std::move(cord), Tissue::Muscle, id});
    }
    return parts;
}

} // namespace Drawing
