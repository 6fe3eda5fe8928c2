#include "authoring/drawing/body/Ligaments.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/Band.h"
#include "authoring/drawing/body/Foot.h"
#include "authoring/drawing/body/FootBones.h"
#include "authoring/drawing/body/Hand.h"
#include "authoring/drawing/body/HipBone.h"
#include "authoring/drawing/body/Legs.h"
#include "authoring/drawing/body/MuscleSheet.h"
#include "authoring/drawing/body/Pelvis.h"
#include "authoring/drawing/body/Sacrum.h"
#include "authoring/drawing/body/Skeleton.h"

namespace Drawing {

namespace {

/// The bones of the knee with the fat between them in front.
float AroundKnee(vec3 p) {
    const float fat = Ellipsoid(p - vec3(9.25f, 49.2f, 0.7f), {3.55f, 4.2f, 2.6f});
    const float below = Rod(p, {9.3f, 48.2f, 3.1f}, {9.45f, 42.4f, 0.95f}, 0.70f, 0.55f);
    return Join(Join(BonesOfLeg().Distance(p), fat, 0.5f), below, 0.9f);
}

/// The bones of the knee with the inner meniscus.
float InnerSideOfKnee(vec3 p) {
    const float around = (length((vec2(p.x, p.z) - vec2(7.25f, -1.45f)) / vec2(2.25f, 2.6f)) - 1) * 2.25f;
    return Join(BonesOfKnee(p), Plate(around, std::abs(p.y - 46.9f) - 0.5f, 0.1f), 0.1f);
}

float AroundAnkle(vec3 p) {
    static const Sampled bones(
        [toFoot = glm::inverse(BelowAnkle())](vec3 place) {
            const vec3 inFoot(toFoot * vec4(place, 1));
            float nearest = BonesOfLeg().Distance(place);
            for (const FootBone& bone : FootBones())
                nearest = IsIn(inFoot, bone.bounds) ? min(nearest, bone.shape(inFoot)) : nearest;
            return nearest;
        },
        {{4.5f, 1.5f, -6.5f}, {13, 11, 4}}, 0.3f);
    return bones.Distance(p);
}

/// Sacrum and hip bone, without the groove between them.
float BehindPelvis(vec3 p) {
    static const Sampled bones([](vec3 place) { return Join(HipBone(place), Sacrum(place), 1.2f); },
                               {{0.5f, 90, -12}, {7, 103, -5}}, 0.4f);
    return bones.Distance(p);
}

/// The tendons that lie side by side on the back of the wrist, with its bones; in the space in which a hand
/// is made.
float BackOfWrist(vec3 p) {
    constexpr float Flatness = 3.2f;
    const vec2 size(2.25f, 1.38f), q = glm::abs(vec2(p.x - 0.18f, p.z) / size);
    const float tendons =
        (std::pow(std::pow(q.x, Flatness) + std::pow(q.y, Flatness), 1 / Flatness) - 1) * size.y;
    return min(HandBones(p) - 0.10f, max(tendons, p.z));
}

enum class Space { Body, Hand }; // the latter is that in which a hand is made

/// On the left side. Each line follows the fibres from bone to bone, the first and the last one are its
/// edges.
struct Ligament {
    const char* id;
    float thickness;
    std::vector<std::vector<vec3>> lines;
    float spread = 0.25f;
    float (*bed)(vec3 p) = nullptr; // what it lies on; none: the bones alone
    Space space = Space::Body;
    bool isMembrane = false;
    float deep = 0; // as of `Band`
};

const Ligament Ligaments[] = {
    // The shoulder.
    {"02620010", // coracoacromial
     0.20f,
     {{{16.3f, 142.9f, 0.9f}, {17.2f, 143.9f, 0.7f}, {18.2f, 144.8f, 0.3f}},
      {{15.5f, 143.9f, -1.0f}, {16.7f, 144.4f, -0.7f}, {17.8f, 145.0f, -0.5f}}},
     0.1f},
    {"02620190", // coracoclavicular: behind like a cone, before it a flat band
     0.30f,
     {{{13.9f, 143.9f, -2.3f}, {12.7f, 144.7f, 1.5f}},
      {{14.3f, 144.1f, -1.6f}, {13.7f, 144.8f, 0.7f}},
      {{14.8f, 144.1f, -0.4f}, {15.2f, 145.0f, -0.2f}}},
     0},
    {"02620090", // acromioclavicular
     0.18f,
     {{{15.5f, 145.7f, 0.6f}, {17.1f, 145.5f, -0.5f}, {18.7f, 145.6f, -1.6f}},
      {{15.0f, 145.8f, -0.8f}, {16.5f, 145.5f, -1.9f}, {17.9f, 145.5f, -3.3f}}},
     0.1f},
    {"02620080", // costoclavicular
     0.20f,
     {{{3.4f, 141.6f, 5.4f}, {3.8f, 142.6f, 6.0f}}, {{4.7f, 141.6f, 4.7f}, {5.3f, 142.9f, 6.2f}}},
     0},
    // The arm.
    {"02620020", // between radius and ulna, from edge to edge
     0.07f,
     {{{-1.10f, -22.6f, 0.20f}, {-0.45f, -20.6f, 0.00f}, {0.85f, -18.9f, -0.35f}}, // its edges are bowed
      {{-1.08f, -20.6f, 0.12f}, {-0.20f, -19.0f, -0.10f}, {0.98f, -17.4f, -0.35f}},
      {{-1.00f, -17.0f, 0.02f}, {0.00f, -15.8f, -0.15f}, {1.10f, -14.6f, -0.30f}},
      {{-0.86f, -13.0f, 0.00f}, {0.17f, -12.0f, -0.10f}, {1.21f, -11.0f, -0.19f}},
      {{-0.66f, -9.6f, 0.00f}, {0.35f, -9.0f, -0.05f}, {1.30f, -8.2f, -0.09f}},
      {{-0.35f, -7.4f, 0.00f}, {0.50f, -7.5f, -0.03f}, {1.32f, -6.6f, -0.05f}},
      {{0.05f, -5.6f, 0.00f}, {0.62f, -6.5f, 0.00f}, {1.25f, -5.0f, -0.05f}}},
     0,
     nullptr,
     Space::Hand,
     true},
    {"02620030", // ulnar collateral of the elbow
     0.24f,
     {{{2.75f, -29.8f, 0.00f}, {2.55f, -28.4f, 0.50f}, {2.10f, -26.6f, 0.75f}},
      {{2.85f, -29.8f, -0.35f}, {2.62f, -28.2f, -0.15f}, {2.05f, -26.1f, 0.00f}},
      {{2.80f, -29.8f, -0.70f}, {2.55f, -28.5f, -1.00f}, {1.95f, -27.2f, -1.45f}}},
     0,
     nullptr,
     Space::Hand},
    {"02620040", // radial collateral of the elbow
     0.24f,
     {{{-2.3f, -29.4f, 0.15f}, {-2.46f, -28.0f, 0.75f}, {-2.35f, -26.6f, 1.00f}},
      {{-2.4f, -29.4f, -0.10f}, {-2.74f, -27.9f, 0.10f}, {-2.98f, -26.5f, 0.15f}},
      {{-2.3f, -29.4f, -0.35f}, {-2.46f, -28.0f, -0.55f}, {-2.35f, -26.6f, -0.75f}}},
     0,
     nullptr,
     Space::Hand},
    {"02620060", // flexor retinaculum, from the pisiform and the hook beside it to the thumb's side
     0.14f,
     {{{1.55f, -1.95f, 1.30f},
       {1.10f, -2.00f, 1.54f},
       {0.45f, -2.00f, 1.74f},
       {-0.35f, -2.00f, 1.80f},
       {-1.05f, -1.95f, 1.64f},
       {-1.55f, -1.85f, 1.15f}},
      {{1.40f, -1.20f, 1.45f},
       {1.05f, -1.20f, 1.62f},
       {0.45f, -1.20f, 1.78f},
       {-0.35f, -1.20f, 1.82f},
       {-1.05f, -1.15f, 1.70f},
       {-1.60f, -1.15f, 1.45f}},
      {{1.25f, -0.45f, 1.70f},
       {0.90f, -0.42f, 1.73f},
       {0.40f, -0.40f, 1.75f},
       {-0.35f, -0.40f, 1.75f},
       {-1.05f, -0.40f, 1.70f},
       {-1.60f, -0.45f, 1.60f}}},
     0,
     nullptr,
     Space::Hand},
    {"02620210", // extensor retinaculum: close around the thumb's tendons, then over the others
     0.10f,
     {{{-1.45f, -4.7f, 0.95f},
       {-2.15f, -4.7f, 0.68f},
       {-2.62f, -4.7f, 0.10f},
       {-2.15f, -4.6f, -0.70f},
       {-0.5f, -4.5f, -1.2f},
       {1.2f, -4.1f, -1.1f},
       {2.3f, -3.5f, -0.4f},
       {2.1f, -3.2f, 0.6f}},
      {{-1.45f, -2.7f, 1.05f},
       {-2.20f, -2.7f, 0.80f},
       {-2.72f, -2.7f, 0.30f},
       {-2.25f, -2.6f, -0.60f},
       {-0.4f, -2.4f, -1.2f},
       {1.3f, -2.0f, -1.1f},
       {2.4f, -1.4f, -0.4f},
       {2.2f, -1.1f, 0.6f}}},
     0,
     BackOfWrist,
     Space::Hand},
    // The pelvis.
    {"02520060", // iliolumbar
     0.30f,
     {{{3.9f, 103.5f, -4.2f}, {8.6f, 104.4f, -4.5f}}, {{3.9f, 102.2f, -4.5f}, {6.3f, 101.9f, -6.3f}}},
     0},
    {"02520070", // posterior sacroiliac
     0.20f,
     {{{4.0f, 99.9f, -9.1f}, {3.6f, 99.6f, -8.2f}, {2.8f, 98.66f, -6.55f}},
      {{4.4f, 99.4f, -9.6f}, {3.5f, 98.0f, -8.5f}, {2.4f, 96.9f, -8.2f}},
      {{4.4f, 98.0f, -9.1f}, {3.6f, 96.5f, -8.8f}, {2.4f, 95.5f, -9.1f}},
      {{4.5f, 96.88f, -8.56f}, {3.6f, 95.4f, -8.9f}, {2.5f, 94.1f, -9.5f}}},
     0,
     BehindPelvis},
    {"02520030", // sacrotuberous, narrow in its middle
     0.34f,
     {{{4.75f, 97.4f, -8.0f}, {5.50f, 92.6f, -8.3f}, {6.50f, 90.2f, -7.2f}, {7.7f, 87.7f, -4.0f}},
      {{3.00f, 95.6f, -8.5f}, {5.05f, 91.4f, -8.2f}, {6.30f, 89.5f, -7.2f}, {7.4f, 86.9f, -4.0f}},
      {{2.50f, 93.5f, -9.1f}, {4.60f, 90.38f, -8.0f}, {6.10f, 88.8f, -7.1f}, {7.1f, 86.1f, -3.9f}},
      {{0.90f, 91.7f, -8.2f}, {4.00f, 89.6f, -7.72f}, {5.85f, 88.1f, -6.8f}, {6.8f, 85.3f, -3.7f}}},
     0},
    {"02520040", // sacrospinous
     0.30f,
     {{{2.8f, 93.6f, -8.4f}, {4.2f, 90.9f, -6.77f}, {5.3f, 89.9f, -5.0f}},
      {{1.8f, 92.7f, -8.4f}, {3.9f, 90.4f, -6.8f}, {5.3f, 89.6f, -5.0f}},
      {{1.0f, 91.6f, -8.1f}, {3.6f, 90.0f, -6.7f}, {5.3f, 89.3f, -5.0f}}},
     0},
    // The knee.
    {"02720050", // tibial collateral
     0.25f,
     {{{5.05f, 51.2f, -0.5f},
       {5.25f, 48.6f, -0.2f},
       {5.2f, 46.2f, 0.0f},
       {5.6f, 44.4f, 0.0f},
       {6.8f, 42.6f, -0.1f},
       {7.4f, 40.4f, -0.3f},
       {7.7f, 38.0f, -0.3f}},
      {{5.0f, 51.2f, -1.9f},
       {5.1f, 48.6f, -2.1f},
       {5.0f, 46.2f, -2.1f},
       {5.5f, 44.4f, -2.0f},
       {6.7f, 42.6f, -1.8f},
       {7.4f, 40.4f, -1.5f},
       {7.7f, 38.0f, -1.3f}}},
     0.25f,
     InnerSideOfKnee,
     Space::Body,
     false,
     0.9f},
    {"02720070", // patellar
     0.34f,
     {{{8.65f, 48.6f, 4.0f},
       {8.40f, 47.6f, 3.7f},
       {8.2f, 46.4f, 3.2f},
       {8.5f, 43.6f, 2.2f},
       {8.75f, 41.2f, 1.6f}},
      {{9.3f, 48.3f, 4.0f},
       {9.3f, 47.3f, 3.8f},
       {9.35f, 46.4f, 3.4f},
       {9.4f, 43.6f, 2.3f},
       {9.45f, 40.9f, 1.6f}},
      {{9.95f, 48.6f, 4.0f},
       {10.20f, 47.6f, 3.7f},
       {10.45f, 46.4f, 3.2f},
       {10.3f, 43.6f, 2.2f},
       {10.15f, 41.2f, 1.6f}}},
     0.1f,
     AroundKnee},
    {"02720120", // medial patellar retinaculum: beside the patellar ligament down to the tibia
     0.14f,
     {{{7.8f, 49.1f, 4.0f}, {7.8f, 46.9f, 3.2f}, {8.0f, 44.2f, 2.0f}},
      {{7.4f, 50.1f, 3.8f}, {6.9f, 47.5f, 2.9f}, {7.1f, 44.5f, 1.5f}},
      {{7.4f, 51.1f, 3.7f}, {6.0f, 49.0f, 2.2f}, {6.2f, 45.0f, 0.8f}}},
     0,
     AroundKnee},
    {"02720130", // lateral patellar retinaculum
     0.14f,
     {{{10.8f, 49.1f, 4.0f}, {10.8f, 46.9f, 3.2f}, {10.6f, 44.3f, 1.9f}},
      {{11.2f, 50.1f, 3.8f}, {11.7f, 47.5f, 2.8f}, {11.5f, 44.7f, 1.3f}},
      {{11.2f, 51.1f, 3.7f}, {12.5f, 49.0f, 2.1f}, {12.3f, 45.2f, 0.6f}}},
     0,
     AroundKnee},
    // Leg and ankle.
    {"02720080", // between tibia and fibula
     0.08f,
     {{{10.2f, 39.5f, -1.77f}, {12.1f, 38.3f, -3.12f}},
      {{9.82f, 36.0f, -1.73f}, {11.95f, 34.8f, -3.22f}},
      {{9.43f, 30.0f, -1.87f}, {11.61f, 28.8f, -3.26f}},
      {{9.09f, 22.0f, -2.27f}, {11.09f, 20.8f, -3.23f}},
      {{9.04f, 16.0f, -2.55f}, {10.75f, 15.0f, -3.08f}},
      {{9.26f, 12.0f, -2.68f}, {10.51f, 11.2f, -2.92f}}},
     0,
     nullptr,
     Space::Body,
     true},
    {"02720090", // deltoid
     0.20f,
     {{{5.9f, 7.7f, -1.3f}, {6.1f, 6.2f, 0.3f}, {6.3f, 4.6f, 2.0f}},
      {{5.6f, 7.5f, -1.9f}, {6.0f, 5.9f, -1.2f}, {6.5f, 4.3f, -0.6f}},
      {{5.7f, 7.5f, -2.5f}, {6.2f, 5.9f, -2.5f}, {6.8f, 4.4f, -2.4f}},
      {{6.0f, 7.7f, -3.1f}, {6.6f, 6.3f, -3.8f}, {7.3f, 5.2f, -4.4f}}},
     0,
     AroundAnkle},
    {"02720190", // anterior talofibular
     0.26f,
     {{{11.1f, 7.2f, -2.3f}, {10.6f, 6.8f, -0.9f}, {9.4f, 6.5f, -0.1f}},
      {{11.2f, 6.3f, -2.4f}, {10.7f, 5.9f, -0.9f}, {9.5f, 5.5f, 0.0f}}},
     0.15f,
     AroundAnkle},
    {"02720140", // anterior tibiofibular
     0.24f,
     {{{9.5f, 10.2f, -0.9f}, {10.3f, 9.5f, -1.5f}, {11.0f, 9.0f, -1.95f}},
      {{9.3f, 9.0f, -0.8f}, {10.2f, 8.3f, -1.4f}, {11.0f, 7.6f, -2.00f}}},
     0.1f,
     AroundAnkle},
    {"02720150", // posterior tibiofibular
     0.26f,
     {{{9.3f, 10.2f, -4.4f}, {10.2f, 9.5f, -4.2f}, {10.9f, 8.9f, -3.85f}},
      {{8.9f, 8.9f, -4.4f}, {10.0f, 8.2f, -4.2f}, {10.8f, 7.5f, -3.80f}}},
     0.1f,
     AroundAnkle},
    {"02720160", // posterior talofibular
     0.26f,
     {{{10.6f, 6.8f, -3.6f}, {9.8f, 6.2f, -4.5f}, {8.7f, 5.5f, -4.9f}},
      {{10.6f, 6.1f, -3.5f}, {9.8f, 5.5f, -4.5f}, {8.7f, 4.9f, -5.0f}}},
     0.1f,
     AroundAnkle},
    {"02720110", // calcaneofibular
     0.28f,
     {{{11.2f, 5.9f, -2.8f}, {11.0f, 4.6f, -3.2f}, {9.6f, 2.9f, -4.1f}},
      {{11.2f, 5.9f, -3.4f}, {11.0f, 4.6f, -4.0f}, {9.4f, 2.9f, -5.1f}}},
     0.1f,
     AroundAnkle},
};

/// Three ligaments wrap the joint of the hip from the hip bone to the femur, as one sleeve in which each
/// turns a little around the neck. Angles run from above over the front.
struct HipSleeve {
    struct Edge {
        float atSocket, atNeck; // angles
        vec3 end;               // on the femur
    };
    const char* id;
    float thickness;
    Edge edges[2];
    std::vector<float> bands; // where they end on the femur, from edge to edge
    vec3 bow{0};              // of the line there, in its middle
};

const HipSleeve HipSleeves[] = {
    // iliofemoral: from the hip bone's lower front spine it spreads to the line between the trochanters
    {"02520020",
     0.34f,
     {{20, -35, {13.3f, 89.1f, 1.1f}}, {66, 103, {11.2f, 85.4f, 0.8f}}},
     {0.14f, 0.86f},
     {0.35f, -0.55f, 0}},
    // pubofemoral
    {"02520090", 0.20f, {{28, 97, {11.45f, 85.6f, 0.9f}}, {186, 186, {10.9f, 86.2f, -0.9f}}}, {0.45f}},
    // ischiofemoral: behind, it leaves the neck's end free
    {"02520080",
     0.26f,
     {{192, 192, {10.7f, 86.9f, -1.3f}}, {400, 352, {13.2f, 89.4f, 0.5f}}},
     {0.3f, 0.75f}}};

/// How far a strong band lifts the sleeve there.
float BandsOf(const HipSleeve& sleeve, vec2 place) {
    float bands = 0;
    for (const float way : sleeve.bands)
        bands += Hill(place.x, mix(0.5f, way, smoothstep(0.0f, 0.6f, place.y)), 0.16f);
    return bands * smoothstep(0.05f, 0.30f, min(place.y, 1 - place.y));
}

Part Wrap(const HipSleeve& sleeve) {
    static constexpr vec3 NeckEnd(12.7f, 87.3f, -0.4f),
        FrontSpine[] = {{11.5f, 94.6f, 3.2f}, {10.2f, 94.4f, 4.1f}};
    const auto bed = [](vec3 p) {
        return Join(BonesOfLeg().Distance(p), Rod(p, HipJoint, NeckEnd, 2.75f, 1.6f), 0.6f);
    };
    const bool isFromSpine = &sleeve == HipSleeves; // the strongest one begins further up
    const auto course = [&](float across, float along) {
        const vec3 neck = normalize(NeckEnd - HipJoint), axis = normalize(mix(OutOfSocket, neck, along));
        const vec3 up = normalize(vec3(0, 1, 0) - axis * axis.y), ahead = cross(axis, up);
        const auto& [first, last] = sleeve.edges;
        const float angle = glm::radians(
            mix(mix(first.atSocket, first.atNeck, along), mix(last.atSocket, last.atNeck, along), across));
        const vec3 middle = mix(HipJoint + OutOfSocket * 0.3f, NeckEnd, along);
        vec3 place = middle + (up * std::cos(angle) + ahead * std::sin(angle)) * mix(3.6f, 2.5f, along);
        if (isFromSpine)
            place = mix(place, mix(FrontSpine[0], FrontSpine[1], across), (1 - along) * (1 - along));
        const vec3 end = mix(first.end, last.end, across) + sleeve.bow * (4 * across * (1 - across));
        return mix(place, end, smoothstep(0.2f, 1.0f, along));
    };
    return MakeBand(sleeve.id,
                    {.course = course,
                     .bones = FromBones,
                     .bed = bed,
                     .thickness = sleeve.thickness,
                     .spread = 0,
                     .fullness = [&](float across,
                                     float along) { return 0.4f + 1.1f * BandsOf(sleeve, {across, along}); },
                     .acrossPieces = 24});
}

float LengthOf(const std::vector<vec3>& line) {
    float length = 0;
    for (std::size_t i = 1; i < line.size(); ++i)
        length += glm::distance(line[i - 1], line[i]);
    return length;
}

/// Through its lines, in the body's space.
Part Make(const Ligament& ligament) {
    const bool isInHand = ligament.space == Space::Hand;
    std::vector<std::vector<vec3>> lines = ligament.lines;
    for (std::vector<vec3>& line : lines) {
        for (vec3& place : line)
            place = isInHand ? vec3(BelowElbow() * vec4(place, 1)) : place;
    }
    Shape bed = ligament.bed ? Shape(ligament.bed) : nullptr;
    if (isInHand && bed)
        bed = [toHand = glm::inverse(BelowElbow()), inHand = ligament.bed](vec3 p) {
            return inHand(vec3(toHand * vec4(p, 1)));
        };
    return MakeBand(ligament.id, {.course = Through(lines),
                                  .bones = FromBones,
                                  .bed = bed,
                                  .thickness = ligament.thickness,
                                  .spread = ligament.spread,
                                  .deep = ligament.deep,
                                  .isEven = ligament.isMembrane,
                                  .acrossPieces = ligament.isMembrane ? 18 : 6,
                                  .alongPieces = max(20, int(LengthOf(lines.front()) / 0.35f))});
}

} // namespace

Parts MakeBroadLigaments() {
    Parts parts;
    for (const Ligament& ligament : Ligaments)
        AppendPair(parts, Make(ligament));
    for (const HipSleeve& sleeve : HipSleeves)
        AppendPair(parts, Wrap(sleeve));
    return parts;
}

} // namespace Drawing
