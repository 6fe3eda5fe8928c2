#include "authoring/drawing/body/Ligaments.h"

#include "authoring/drawing/body/Legs.h"
#include "authoring/drawing/body/MuscleSheet.h"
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
    {"02520020", // iliofemoral
     0.30f,
     0,
     {{{10.2f, 95.2f, 4.3f}, {10.1f, 91.4f, 3.8f}, {11.2f, 86.8f, 1.8f}},
      {{10.9f, 95.2f, 4.2f}, {11.2f, 92.0f, 3.4f}, {12.6f, 88.2f, 1.6f}},
      {{11.5f, 95.0f, 3.8f}, {12.4f, 92.6f, 2.4f}, {13.8f, 89.8f, 1.0f}}}},
    {"02520080", // ischiofemoral
     0.24f,
     0,
     {{{8.6f, 92.2f, -3.4f}, {10.8f, 92.8f, -2.8f}, {12.8f, 93.0f, -1.2f}},
      {{8.0f, 88.2f, -3.8f}, {10.4f, 89.4f, -3.2f}, {12.6f, 91.0f, -2.2f}}}},
    {"02520090", // pubofemoral
     0.22f,
     0,
     {{{5.8f, 91.8f, 4.4f}, {8.2f, 89.8f, 3.8f}, {10.4f, 87.4f, 2.2f}},
      {{6.2f, 90.2f, 3.2f}, {8.4f, 87.8f, 2.4f}, {10.6f, 86.0f, 0.6f}}}},
};

/// Stretched between two edges of bone.
struct Fan {
    const char* id;
    float thickness;
    vec3 from[2], to[2];
    float waist; // how much narrower its middle is
};

const Fan Fans[] = {
    {"02520030", // sacrotuberous
     0.30f,
     {{4.0f, 97.2f, -9.5f}, {1.2f, 88.4f, -7.9f}},
     {{7.2f, 86.2f, -4.9f}, {5.7f, 84.3f, -3.4f}},
     0.35f},
    {"02520040", // sacrospinous
     0.24f,
     {{2.9f, 91.8f, -8.1f}, {1.2f, 88.0f, -7.5f}},
     {{5.3f, 90.0f, -5.1f}, {5.2f, 89.3f, -5.0f}},
     0},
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
    for (const Fan& fan : Fans)
        AppendPair(parts, {Stretch(fan), Tissue::Ligament, fan.id});
    return parts;
}

} // namespace Drawing
