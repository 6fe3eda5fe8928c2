#include "authoring/drawing/body/ArmMuscles.h"

#include "authoring/drawing/body/ForearmMuscles.h"
#include "authoring/drawing/body/HandMuscles.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Tendons.h"

namespace Drawing {

namespace {

const std::vector<vec3> Axis = {{18.2f, 141, -1.9f}, {19.8f, 134, -1.7f}, {20.9f, 126, -1.6f},
                                {22.0f, 118, -1.9f}, {22.9f, 111, -2.3f}, {25.2f, 98, 0.4f},
                                {27.6f, 85, 3.1f}};

struct ArmMuscle {
    const char* id;
    std::vector<std::vector<InLimb>> strands;
};

const ArmMuscle Muscles[] = {
    // Upper arm.
    {"03620020", // biceps brachii
     {{{136.5f, 22, 2.6f, 0.30f, 0.22f},
       {133, 19, 3.0f, 0.90f, 0.70f},
       {127, 14, 3.3f, 1.4f, 1.2f},
       {119, 6, 3.3f, 1.3f, 1.2f},
       {114.8f, 6, 3.1f, 0.75f, 0.6f},
       {112.2f, 10, 2.9f, 0.26f, 0.2f}},
      {{138.5f, -44, 3.7f, 0.35f, 0.24f},
       {134, -41, 3.5f, 0.90f, 0.70f},
       {127, -34, 3.5f, 1.4f, 1.2f},
       {119, -26, 3.3f, 1.3f, 1.2f},
       {114, 0, 3.0f, 0.5f, 0.4f}}}},
    {"03620030", // brachialis
     {{{127.5f, 35, 2.2f, 0.9f, 0.6f},
       {120, 28, 2.2f, 2.3f, 1.1f},
       {113.5f, 0, 2.0f, 2.2f, 1.0f},
       {108, -35, 1.6f, 0.7f, 0.5f}}}},
    {"03620080", // coracobrachialis
     {{{142.4f, -52, 3.4f, 0.5f, 0.4f}, {135, -66, 2.9f, 0.9f, 0.7f}, {126, -82, 1.8f, 0.7f, 0.5f}}}},
    {"03620040", // triceps brachii
     {{{139, 222, 3.6f, 0.7f, 0.6f},
       {132, 214, 3.9f, 1.6f, 1.3f},
       {124, 208, 3.6f, 1.7f, 1.4f},
       {118.5f, 196, 3.0f, 0.9f, 0.6f},
       {115.5f, 190, 3.0f, 0.4f, 0.2f}},
      {{136, 150, 3.1f, 0.8f, 0.7f},
       {130, 146, 3.8f, 1.6f, 1.3f},
       {122, 150, 3.5f, 1.5f, 1.2f},
       {117.5f, 164, 3.0f, 0.7f, 0.4f}},
      {{126, 190, 2.0f, 1.2f, 0.7f}, {119, 186, 2.1f, 2.0f, 0.9f}, {113.8f, 184, 2.3f, 1.0f, 0.4f}}}},
};

/// On the body's left.
const std::vector<Section> TendonsOfUpperArm[] = {
    // Biceps: over the joint, from the hook of the shoulder blade, and to the radius.
    {{{16.7f, 143.3f, -2.2f}, {0, 1, 0}, 0.24f, 0.14f},
     {{18.3f, 144.0f, -1.4f}, {0, 1, 0}, 0.24f, 0.14f},
     {{19.8f, 142.8f, 0.0f}, {0.5f, 0.6f, 1}, 0.24f, 0.14f},
     {{20.15f, 140.4f, 0.4f}, {0.3f, 0, 1}, 0.24f, 0.15f},
     {{20.2f, 137.0f, 0.5f}, {0.3f, 0, 1}, 0.26f, 0.16f},
     {{20.5f, 133.5f, 1.0f}, {0.3f, 0, 1}, 0.26f, 0.16f}},
    {{{15.4f, 143.2f, 1.2f}, {0, 0, 1}, 0.30f, 0.15f},
     {{16.4f, 139.8f, 1.3f}, {0, 0, 1}, 0.32f, 0.16f},
     {{17.4f, 134.5f, 0.9f}, {0, 0, 1}, 0.32f, 0.16f}},
    {{{22.7f, 115.0f, 0.9f}, {0, 0, 1}, 0.40f, 0.18f},
     {{23.2f, 112.0f, 0.7f}, {0, 0, 1}, 0.36f, 0.16f},
     {{24.2f, 109.3f, 0.0f}, {0.4f, 0, 1}, 0.30f, 0.15f},
     {{24.8f, 107.2f, -0.7f}, {0.6f, 0, 1}, 0.30f, 0.14f}},
    // Triceps, to the elbow.
    {{{21.2f, 122.5f, -5.9f}, {0, 0, -1}, 0.40f, 0.10f},
     {{21.6f, 119.5f, -5.9f}, {0, 0, -1}, 0.75f, 0.14f},
     {{21.8f, 116.0f, -5.6f}, {0, 0, -1}, 0.90f, 0.16f},
     {{21.8f, 112.9f, -5.0f}, {0, 0, -1}, 0.80f, 0.15f}},
};

/// From collarbone, acromion and the shoulder blade's ridge, in one cap down to its tuberosity.
Muscle Deltoid() {
    std::vector<Curve> lines = {{{{11.6f, 144.9f, 3.6f, 0.22f},
                                  {16.2f, 141.8f, 4.3f, 0.85f},
                                  {19.6f, 136.0f, 2.6f, 0.95f},
                                  {21.2f, 128.6f, -0.8f, 0.30f}}},
                                {{{16.4f, 146.0f, 0.0f, 0.25f},
                                  {20.0f, 142.5f, 2.3f, 0.95f},
                                  {22.2f, 136.0f, 1.5f, 1.05f},
                                  {21.6f, 128.2f, -1.1f, 0.32f}}},
                                {{{19.0f, 145.5f, -2.6f, 0.25f},
                                  {22.6f, 141.5f, -1.9f, 0.95f},
                                  {23.6f, 135.6f, -1.9f, 1.10f},
                                  {21.9f, 128.0f, -1.5f, 0.32f}}},
                                {{{16.8f, 145.0f, -6.4f, 0.25f},
                                  {21.2f, 141.2f, -6.0f, 0.95f},
                                  {23.0f, 135.4f, -4.6f, 1.05f},
                                  {21.8f, 128.2f, -1.9f, 0.32f}}},
                                {{{12.0f, 142.6f, -9.9f, 0.22f},
                                  {16.8f, 139.2f, -9.2f, 0.75f},
                                  {20.6f, 134.6f, -6.6f, 0.90f},
                                  {21.5f, 128.6f, -2.3f, 0.30f}}}};
    for (Curve& line : lines) {
        for (vec4& point : line.points)
            point = vec4(MovedBelowSkin(vec3(point), 0.3f + 1.2f * point.w), point.w);
    }
    return {.id = "03620010", .sheets = {Sheet(lines, 14, 18)}, .spread = 0.25f, .lead = 1.2f};
}

} // namespace

std::vector<Muscle> MusclesOfArm() {
    std::vector<Muscle> muscles = {Deltoid()};
    for (const ArmMuscle& muscle : Muscles) {
        muscles.push_back({.id = muscle.id, .spread = 0.45f});
        for (const std::vector<InLimb>& strand : muscle.strands)
            muscles.back().strands.push_back(Along(Axis, strand));
    }
    std::ranges::move(MusclesOfHand(), std::back_inserter(muscles));
    std::ranges::move(MusclesOfForearm(), std::back_inserter(muscles));
    return muscles;
}

Parts MakeArmTendons() {
    Part tendons{TendonsOfForearm(), Tissue::Muscle, "03620420"};
    for (const std::vector<Section>& tendon : TendonsOfUpperArm)
        tendons.mesh.Append(Tendon(tendon));
    Parts parts = MakeFingerTendons();
    AppendPair(parts, tendons);
    return parts;
}

} // namespace Drawing
