#include "authoring/drawing/body/Ligaments.h"

#include "authoring/drawing/body/Legs.h"
#include "authoring/drawing/body/MuscleSheet.h"
#include "authoring/drawing/body/Pelvis.h"
#include "authoring/drawing/shapes/Leaf.h"

namespace Drawing {

namespace {

/// Lies on the bones of the left leg; each line follows the fibres, from edge to edge.
struct OnBones {
    const char* id;
    float thickness, above; // the latter where it spans a joint
    std::vector<std::vector<vec3>> lines;
};

const OnBones Lying[] = {
    {"02720050", // tibial collateral
     0.20f,
     0,
     {{{5.0f, 51.2f, -0.5f},
       {4.6f, 48.4f, -0.2f},
       {5.0f, 45.4f, 0.0f},
       {6.6f, 41.6f, 0.0f},
       {7.6f, 38.0f, 0.0f}},
      {{5.0f, 51.2f, -1.9f},
       {4.6f, 48.4f, -2.1f},
       {5.0f, 45.4f, -2.0f},
       {6.8f, 41.6f, -1.4f},
       {7.8f, 38.0f, -0.9f}}}},
    {"02720120", // medial patellar retinaculum
     0.12f,
     0.08f,
     {{{7.9f, 51.2f, 3.9f}, {6.6f, 51.2f, 2.6f}, {5.2f, 51.2f, 0.2f}},
      {{7.8f, 49.8f, 4.0f}, {6.4f, 48.8f, 2.6f}, {5.2f, 48.4f, 0.4f}},
      {{8.4f, 48.0f, 3.6f}, {7.4f, 46.4f, 2.4f}, {6.6f, 44.9f, 1.2f}}}},
    {"02720130", // lateral patellar retinaculum
     0.12f,
     0.08f,
     {{{10.7f, 51.2f, 3.9f}, {11.9f, 51.0f, 2.4f}, {12.9f, 50.8f, 0.2f}},
      {{10.8f, 49.8f, 4.0f}, {12.1f, 48.8f, 2.4f}, {12.9f, 48.2f, 0.4f}},
      {{10.2f, 48.0f, 3.6f}, {11.3f, 46.4f, 2.3f}, {12.0f, 45.1f, 1.0f}}}},
};

/// Stretched between two edges of bone.
struct Fan {
    const char* id;
    float thickness;
    vec3 from[2], to[2];
    float waist; // how much narrower its middle is
};

const Fan Fans[] = {
    {"02520060", // iliolumbar
     0.22f,
     {{4.1f, 103.2f, -4.2f}, {4.1f, 102.4f, -4.4f}},
     {{6.6f, 104.0f, -7.0f}, {7.6f, 103.2f, -5.6f}},
     0.1f},
    {"02520070", // posterior sacroiliac
     0.24f,
     {{4.5f, 101.2f, -9.4f}, {4.4f, 97.6f, -9.2f}},
     {{2.4f, 97.8f, -8.3f}, {2.3f, 93.4f, -9.0f}},
     0},
};

/// From a long edge of bone to a short one: thick in its middle, with its width along both edges.
struct StrongBand {
    const char* id;
    Curve course; // its points tell half its width
    vec3 edges[2];
    float halfThickness;
};

const StrongBand StrongBands[] = {
    {"02520030", // sacrotuberous
     {{{1.9f, 92.0f, -8.8f, 3.2f},
       {3.7f, 90.4f, -8.1f, 2.3f},
       {5.0f, 88.4f, -6.8f, 1.25f},
       {5.9f, 87.0f, -5.6f, 1.05f},
       {7.0f, 85.7f, -3.8f, 1.25f}}}, // within the tuberosity
     {{0.14f, 0.98f, -0.16f}, {0.25f, 0.93f, -0.25f}},
     0.26f},
    {"02520040", // sacrospinous
     {{{1.6f, 89.7f, -7.6f, 2.0f},
       {3.2f, 89.8f, -6.7f, 1.15f},
       {4.5f, 89.7f, -5.6f, 0.55f},
       {5.4f, 89.6f, -5.0f, 0.35f}}},
     {{0.35f, 0.93f, -0.10f}, {0.1f, 0.98f, -0.1f}},
     0.20f},
};

Part Stretch(const StrongBand& band) {
    const auto size = [&](float t) { return vec2(band.course.At(t).w, band.halfThickness); };
    const auto towards = [&](float t) { return normalize(mix(band.edges[0], band.edges[1], t)); };
    return {Sweep(band.course, {size, towards, 24, 16, 2.2f}), Tissue::Ligament, band.id};
}

/// Three ligaments wrap the joint of the hip from the socket's edge to the femur, as one sleeve in which each
/// turns a little around the neck. Angles run from above over the front.
struct HipSleeve {
    const char* id;
    float thickness, from, to;
    vec3 ends[2]; // on the femur, of both edges
};

const HipSleeve HipSleeves[] = {
    // iliofemoral: to the line between the trochanters
    {"02520020", 0.34f, -35, 103, {{13.9f, 89.1f, 1.2f}, {11.7f, 85.2f, 1.2f}}},
    // pubofemoral
    {"02520090", 0.24f, 93, 186, {{11.5f, 85.5f, 1.1f}, {10.9f, 86.2f, -0.9f}}},
    // ischiofemoral: behind, it leaves the neck's end free
    {"02520080", 0.26f, 192, 326, {{10.7f, 86.9f, -1.3f}, {12.2f, 90.0f, -1.2f}}}};

Mesh Wrap(const HipSleeve& sleeve) {
    static constexpr vec3 NeckEnd(12.7f, 87.3f, -0.4f), FrontSpine(10.9f, 95.4f, 4.2f);
    const Shape bed = [](vec3 p) {
        return Join(BonesOfLeg().Distance(p), Rod(p, HipJoint, NeckEnd, 2.75f, 1.6f), 0.6f);
    };
    const auto course = [&](float across, float along) {
        const vec3 neck = normalize(NeckEnd - HipJoint), axis = normalize(mix(OutOfSocket, neck, along));
        const vec3 up = normalize(vec3(0, 1, 0) - axis * axis.y), ahead = cross(axis, up);
        const float angle = glm::radians(mix(sleeve.from, sleeve.to, across));
        const vec3 middle = mix(HipJoint + OutOfSocket * 0.5f, NeckEnd, along);
        const vec3 place = middle + (up * std::cos(angle) + ahead * std::sin(angle)) * mix(3.5f, 2.5f, along);
        // The strongest one begins further up, at the hip bone's lower front spine.
        const float upwards = sleeve.from < 0 ? (1 - along) * (1 - along) * Hill(angle, 0.75f, 0.5f) : 0.0f;
        return mix(mix(place, FrontSpine, 0.95f * upwards), mix(sleeve.ends[0], sleeve.ends[1], across),
                   smoothstep(0.2f, 1.0f, along));
    };
    return LayOn(bed, {.course = course,
                       .thickness = sleeve.thickness,
                       .edge = 4,
                       .acrossPieces = 8,
                       .alongPieces = 10})
        .mesh;
}

Mesh Stretch(const Fan& fan) {
    const auto surface = [&](vec2 at) {
        const float across = mix(at.x, 0.5f, fan.waist * std::sin(at.y * Pi));
        return mix(mix(fan.from[0], fan.from[1], across), mix(fan.to[0], fan.to[1], across), at.y);
    };
    return Leaf(surface, fan.thickness, 4, 10);
}

} // namespace

Parts MakeBroadLigaments() {
    Parts parts;
    for (const auto& [id, thickness, above, lines] : Lying) {
        const Shape bones = [height = above](vec3 p) { return BonesOfLeg().Distance(p) - height; };
        const MuscleSheet sheet{
            .course = Through(lines), .thickness = thickness, .acrossPieces = 5, .alongPieces = 12};
        AppendPair(parts, {LayOn(bones, sheet).mesh, Tissue::Ligament, id});
    }
    for (const HipSleeve& sleeve : HipSleeves)
        AppendPair(parts, {Wrap(sleeve), Tissue::Ligament, sleeve.id});
    for (const StrongBand& band : StrongBands)
        AppendPair(parts, Stretch(band));
    for (const Fan& fan : Fans)
        AppendPair(parts, {Stretch(fan), Tissue::Ligament, fan.id});
    return parts;
}

} // namespace Drawing
