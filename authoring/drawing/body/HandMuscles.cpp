#include "authoring/drawing/body/HandMuscles.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/Tendons.h"

namespace Drawing {

namespace {

/// Places in the hand's space.
struct HandMuscle {
    const char* id;
    std::vector<std::vector<InSpace>> strands;
    float spread = 0.17f; // more where muscles form one ball
};

constexpr float Ball = 0.32f;

const HandMuscle OnBones[] = {
    {"03620240", // abductor pollicis brevis
     {{{{-1.75f, -1.25f, 1.60f}, 0.60f, 0.16f},
       {{-2.45f, 0.00f, 2.60f}, 0.85f, 0.40f},
       {{-3.45f, 1.40f, 3.15f}, 0.78f, 0.42f},
       {{-4.45f, 2.55f, 3.25f}, 0.48f, 0.28f},
       {{-5.35f, 3.75f, 3.35f}, 0.24f, 0.10f}}},
     Ball},
    {"03620250", // flexor pollicis brevis
     {{{{-1.35f, -0.60f, 1.95f}, 0.46f, 0.10f},
       {{-1.55f, 0.40f, 2.38f}, 0.82f, 0.38f},
       {{-2.65f, 1.65f, 2.65f}, 0.95f, 0.52f},
       {{-3.75f, 2.90f, 3.00f}, 0.60f, 0.36f},
       {{-4.95f, 3.95f, 3.25f}, 0.26f, 0.12f}}},
     Ball},
    {"03620270", // adductor pollicis
     {{{{0.05f, 3.30f, 0.45f}, 1.80f, 0.10f},
       {{-1.60f, 3.40f, 0.50f}, 1.50f, 0.16f},
       {{-3.10f, 3.50f, 1.45f}, 0.95f, 0.34f},
       {{-4.80f, 3.75f, 2.50f}, 0.34f, 0.18f}},
      {{{-0.25f, -0.90f, 0.95f}, 0.40f, 0.12f}, // its oblique head, from the wrist
       {{-1.20f, 0.60f, 0.82f}, 0.60f, 0.22f},
       {{-2.90f, 2.20f, 1.60f}, 0.55f, 0.28f},
       {{-4.70f, 3.60f, 2.45f}, 0.30f, 0.16f}}},
     0.14f},
    {"03620280", // abductor digiti minimi
     {{{{2.20f, -1.50f, 1.50f}, 0.36f, 0.30f},
       {{3.00f, 0.80f, 1.05f}, 0.72f, 0.60f},
       {{3.70f, 3.20f, 0.70f}, 0.46f, 0.40f},
       {{4.00f, 5.70f, 0.45f}, 0.10f, 0.08f}}},
     Ball},
    {"03620290", // flexor digiti minimi brevis
     {{{{1.95f, -0.25f, 1.75f}, 0.25f, 0.16f},
       {{2.60f, 1.60f, 1.60f}, 0.58f, 0.40f},
       {{3.30f, 3.60f, 1.30f}, 0.42f, 0.28f},
       {{3.60f, 5.50f, 1.10f}, 0.10f, 0.08f}}},
     Ball},
    {"03620390", // lumbricals, from the tendons to the fingers' thumb side
     {{{{-1.25f, 2.00f, 1.05f}, 0.12f, 0.10f},
       {{-2.05f, 4.20f, 1.02f}, 0.22f, 0.13f},
       {{-2.70f, 6.30f, 0.70f}, 0.15f, 0.11f},
       {{-3.00f, 7.70f, 0.15f}, 0.05f, 0.05f}},
      {{{-0.42f, 2.00f, 1.05f}, 0.12f, 0.10f},
       {{-0.62f, 4.00f, 0.96f}, 0.22f, 0.13f},
       {{-0.85f, 6.10f, 0.65f}, 0.15f, 0.11f},
       {{-0.98f, 7.50f, 0.10f}, 0.05f, 0.05f}},
      {{{0.50f, 1.90f, 1.05f}, 0.12f, 0.10f},
       {{0.85f, 3.60f, 0.96f}, 0.22f, 0.13f},
       {{1.05f, 5.60f, 0.65f}, 0.15f, 0.11f},
       {{1.15f, 6.90f, 0.15f}, 0.05f, 0.05f}},
      {{{1.20f, 1.60f, 1.05f}, 0.12f, 0.10f},
       {{1.90f, 3.10f, 0.96f}, 0.22f, 0.13f},
       {{2.55f, 4.90f, 0.80f}, 0.14f, 0.11f},
       {{2.85f, 6.00f, 0.40f}, 0.05f, 0.05f}}},
     0.12f},
};

const HandMuscle Deep[] = {
    {"03620260", // opponens pollicis, along the thumb's metacarpal
     {{{{-1.70f, -0.90f, 1.55f}, 0.35f, 0.15f},
       {{-3.10f, 0.00f, 1.85f}, 0.50f, 0.26f},
       {{-3.95f, 1.20f, 2.10f}, 0.45f, 0.24f},
       {{-4.55f, 2.30f, 2.45f}, 0.26f, 0.14f}}},
     0.15f},
    {"03620350", // opponens digiti minimi, along the last metacarpal
     {{{{1.80f, -0.20f, 1.55f}, 0.32f, 0.22f},
       {{2.75f, 1.80f, 0.95f}, 0.55f, 0.30f},
       {{3.10f, 3.80f, 0.80f}, 0.34f, 0.16f}}},
     Ball},
    {"03620310", // dorsal interossei
     {{{{-2.20f, 0.90f, 0.40f}, 0.35f, 0.35f},
       {{-2.55f, 3.20f, 0.30f}, 0.85f, 0.48f},
       {{-2.90f, 5.20f, 0.18f}, 0.46f, 0.32f},
       {{-3.14f, 6.30f, 0.10f}, 0.20f, 0.16f},
       {{-3.04f, 7.20f, 0.05f}, 0.12f, 0.10f}},
      {{{-0.55f, 0.90f, -0.15f}, 0.20f, 0.35f},
       {{-0.84f, 3.30f, -0.10f}, 0.42f, 0.52f},
       {{-0.98f, 5.40f, 0.00f}, 0.32f, 0.36f},
       {{-0.85f, 6.68f, 0.05f}, 0.13f, 0.14f}},
      {{{0.48f, 0.90f, -0.10f}, 0.20f, 0.35f},
       {{0.60f, 3.00f, -0.05f}, 0.42f, 0.52f},
       {{0.68f, 5.10f, 0.00f}, 0.30f, 0.36f},
       {{0.50f, 6.62f, 0.05f}, 0.13f, 0.14f}},
      {{{1.40f, 0.80f, 0.00f}, 0.20f, 0.33f},
       {{1.90f, 2.80f, 0.10f}, 0.40f, 0.50f},
       {{2.30f, 4.70f, 0.15f}, 0.28f, 0.34f},
       {{2.38f, 5.96f, 0.20f}, 0.20f, 0.14f}}}},
};

std::vector<Section> FacingPalm(const std::vector<InSpace>& places) {
    std::vector<Section> sections;
    for (const auto& [middle, halfWidth, halfThickness] : places)
        sections.push_back({vec3(BelowElbow() * vec4(middle, 1)), vec3(BelowElbow() * vec4(0, 0, 1, 0)),
                            halfWidth, halfThickness});
    return sections;
}

} // namespace

std::vector<Muscle> MusclesOfHand() {
    std::vector<Muscle> muscles;
    const auto add = [&](const HandMuscle& muscle, const auto& toStrand) {
        muscles.push_back({.id = muscle.id, .spread = muscle.spread, .isWrapped = true, .isSmall = true});
        for (const std::vector<InSpace>& strand : muscle.strands)
            muscles.back().strands.push_back(toStrand(strand));
    };
    for (const HandMuscle& muscle : OnBones)
        add(muscle,
            [](const std::vector<InSpace>& strand) { return Strand(BetweenBones(OnForearm(strand))); });
    for (const HandMuscle& muscle : Deep)
        add(muscle,
            [](const std::vector<InSpace>& strand) { return BelowSkin(BetweenBones(FacingPalm(strand))); });
    return muscles;
}

} // namespace Drawing
