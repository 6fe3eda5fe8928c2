#include "authoring/drawing/body/LegMuscles.h"

#include "authoring/drawing/body/FootMuscles.h"
#include "authoring/drawing/body/LegCourse.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Tendons.h"
#include "authoring/drawing/body/ThighMuscles.h"

namespace Drawing {

namespace {

constexpr vec3 Down(0, -1, 0), ToFront(0, 0, 1), ToBack(0, 0, -1), ToLeft(1, 0, 0), Inwards(-1, 0, 0);

const std::vector<LegMuscle> Muscles = {
    // The calf.
    {"03720080", // gastrocnemius
     {{{{{7.6f, 53.6f, -1.7f}, {0, 0.7f, -1}, 0.40f, 0.10f},
        {{7.4f, 52.4f, -2.9f}, {0, 0.9f, -1}, 0.65f, 0.14f},
        {{7.3f, 51.2f, -4.2f}, {0, 0.6f, -1}, 0.90f, 0.18f},
        {{7.3f, 49.6f, -4.9f}, ToBack, 1.15f, 0.30f}},
       {{46, 199, 5.2f, 1.5f, 0.8f},
        {42, 200, 5.1f, 1.8f, 1.25f},
        {36, 206, 4.8f, 2.5f, 1.5f},
        {30, 202, 4.3f, 2.1f, 1.0f},
        {26, 194, 4.0f, 1.3f, 0.25f}},
       {}},
      {{{{11.7f, 53.6f, -1.5f}, {0, 0.7f, -1}, 0.40f, 0.10f},
        {{11.6f, 52.4f, -2.9f}, {0, 0.9f, -1}, 0.60f, 0.14f},
        {{11.2f, 51.2f, -4.1f}, {0, 0.6f, -1}, 0.75f, 0.14f},
        {{11.0f, 49.6f, -4.7f}, ToBack, 0.90f, 0.18f}},
       {{45.8f, 160, 5.2f, 1.15f, 0.45f},
        {42, 154, 5.0f, 1.8f, 1.05f},
        {37, 156, 4.6f, 2.2f, 1.4f},
        {32, 160, 4.2f, 1.8f, 0.9f},
        {28, 168, 4.0f, 1.2f, 0.25f}},
       {}}}},
    {"03720090", // soleus
     {{{{{12.0f, 42.2f, -4.6f}, ToBack, 0.9f, 0.5f}, {{10.9f, 39.8f, -4.9f}, ToBack, 2.6f, 0.8f}},
       {{37, 170, 3.0f, 3.4f, 1.1f},
        {30, 179, 3.0f, 3.5f, 1.3f},
        {23, 181, 2.9f, 2.5f, 1.0f},
        {17, 181, 2.6f, 1.5f, 0.6f},
        {12.5f, 181, 3.0f, 0.6f, 0.15f}}, // where it joins the tendon
       {}}}},
    {"03720170", // popliteus, around the condyle
     {{{{{12.9f, 49.1f, -1.9f}, {1, 0, -0.2f}, 0.30f, 0.10f},
        {{12.6f, 47.9f, -3.1f}, {1, 0, -0.7f}, 0.28f, 0.14f},
        {{11.7f, 46.9f, -3.8f}, {0.4f, 0, -1}, 0.4f, 0.20f},
        {{10.2f, 45.3f, -4.2f}, ToBack, 0.85f, 0.32f},
        {{9.0f, 42.9f, -3.7f}, ToBack, 1.50f, 0.42f}},
       {},
       {{{8.1f, 39.8f, -2.7f}, {-0.2f, 0, -1}, 1.20f, 0.30f},
        {{7.6f, 36.4f, -2.3f}, {-0.4f, 0, -1}, 0.45f, 0.18f}}}},
     0.35f,
     0.25f},
    {"03720180", // tibialis posterior
     {{{{{10.6f, 40.6f, -3.0f}, ToBack, 0.35f, 0.10f}},
       {{35, 150, 1.2f, 1.2f, 0.55f},
        {30, 155, 1.3f, 1.5f, 0.9f},
        {21, 185, 1.2f, 1.1f, 0.7f},
        {13, 238, 2.2f, 0.3f, 0.2f},
        {9, 256, 3.0f, 0.25f, 0.16f}},
       {InFoot({-2.8f, 5.4f, -1.0f}, Inwards, 0.25f, 0.16f),
        InFoot({-3.1f, 4.4f, 2.4f}, Inwards, 0.3f, 0.16f),
        InFoot({-2.6f, 4.0f, 5.0f}, Inwards, 0.4f, 0.16f)}}}},
    {"03720190", // flexor digitorum longus
     {{{{{8.2f, 37.4f, -2.5f}, ToBack, 0.30f, 0.10f}},
       {{34, 212, 2.2f, 0.8f, 0.40f},
        {28, 220, 2.5f, 1.2f, 0.8f},
        {19, 215, 2.4f, 0.8f, 0.6f},
        {13, 224, 2.9f, 0.3f, 0.2f},
        {9, 240, 3.3f, 0.25f, 0.16f}},
       {InFoot({-2.6f, 4.6f, -1.6f}, Inwards, 0.25f, 0.16f)}}}},
    {"03720370", // flexor hallucis longus
     {{{{{12.1f, 36.0f, -4.1f}, ToBack, 0.30f, 0.10f}},
       {{31, 135, 3.0f, 0.9f, 0.55f},
        {25, 142, 2.9f, 1.4f, 1.0f},
        {17, 162, 2.7f, 1.1f, 0.8f},
        {11, 188, 2.9f, 0.4f, 0.25f}},
       {InFoot({-0.9f, 5.0f, -2.6f}, {-0.4f, 0, -1}, 0.25f, 0.16f),
        InFoot({-2.1f, 3.6f, -0.8f}, Inwards, 0.25f, 0.16f)}}}},
    // The leg's front and outer side.
    {"03720380", // tibialis anterior
     {{{{{11.4f, 45.2f, 0.3f}, {0.7f, 0, 1}, 0.32f, 0.12f}},
       {{38, 34, 4.2f, 1.4f, 1.0f},
        {31, 26, 4.0f, 1.5f, 1.2f},
        {23, 14, 3.4f, 0.9f, 0.8f},
        {16, -4, 3.2f, 0.4f, 0.3f},
        {11, -16, 3.5f, 0.3f, 0.18f}},
       {InFoot({-1.3f, 7.4f, 2.4f}, ToFront, 0.3f, 0.16f),
        InFoot({-2.3f, 5.4f, 5.8f}, {-0.4f, 1, 0.4f}, 0.3f, 0.16f),
        InFoot({-3.0f, 3.8f, 8.0f}, {-1, 0.6f, 0}, 0.4f, 0.16f)}}}},
    {"03720210", // extensor digitorum longus
     {{{{{12.3f, 44.8f, -1.1f}, {1, 0, 0.6f}, 0.25f, 0.12f}},
       {{36, 58, 4.3f, 0.9f, 0.8f},
        {27, 50, 4.0f, 0.9f, 0.8f},
        {18, 36, 3.3f, 0.7f, 0.5f},
        {11.5f, 18, 3.3f, 0.45f, 0.2f}},
       {}}}},
    {"03720220", // extensor hallucis longus
     {{{{{11.9f, 33.0f, -2.8f}, {0, 0, 1}, 0.5f, 0.25f}},
       {{24, 36, 2.6f, 0.8f, 0.7f}, {16, 14, 3.0f, 0.5f, 0.4f}, {11.5f, 4, 3.3f, 0.3f, 0.18f}},
       {}}}},
    {"03720230", // fibularis longus
     {{{{{13.2f, 44.0f, -2.9f}, ToLeft, 0.28f, 0.12f}},
       {{36, 88, 4.8f, 1.3f, 0.8f},
        {28, 92, 4.3f, 1.2f, 0.7f},
        {19, 106, 3.4f, 0.6f, 0.35f},
        {11, 124, 3.5f, 0.3f, 0.18f}},
       {InFoot({2.5f, 5.2f, -1.8f}, {1, 0, -0.4f}, 0.3f, 0.16f),
        InFoot({3.1f, 2.9f, 1.8f}, ToLeft, 0.3f, 0.16f),
        InFoot({3.0f, 1.7f, 4.8f}, {0.6f, -1, 0}, 0.3f, 0.16f), InFoot({0.8f, 1.9f, 7.0f}, Down, 0.3f, 0.16f),
        InFoot({-1.9f, 2.5f, 8.8f}, Down, 0.3f, 0.16f)}}}},
    {"03720240", // fibularis brevis
     {{{{{12.6f, 29.0f, -3.2f}, ToLeft, 0.6f, 0.25f}},
       {{19, 88, 3.2f, 0.9f, 0.6f}, {11, 112, 3.2f, 0.35f, 0.2f}},
       {InFoot({2.7f, 5.4f, -0.9f}, ToLeft, 0.25f, 0.16f), InFoot({3.4f, 3.6f, 2.8f}, ToLeft, 0.25f, 0.16f),
        InFoot({3.9f, 2.8f, 6.6f}, {1, 0.5f, 0}, 0.3f, 0.16f)}}}},
};

} // namespace

std::vector<Muscle> MusclesOfLeg() {
    std::vector<Muscle> muscles = Along(Muscles);
    std::ranges::move(MusclesOfThigh(), std::back_inserter(muscles));
    std::ranges::move(MusclesOfFoot(), std::back_inserter(muscles));
    return muscles;
}

Part MakeAchillesTendon() {
    constexpr float Cover = 0.3f; // of skin and fat
    std::vector<Section> sections{
        {{8.9f, 31.5f, -8.6f}, ToBack, 0.25f, 0.05f},      {{8.9f, 29.0f, -8.5f}, ToBack, 1.05f, 0.10f},
        {{8.9f, 25.5f, -7.9f}, ToBack, 1.60f, 0.15f},      {{8.8f, 20.0f, -7.0f}, ToBack, 1.30f, 0.24f},
        {{8.6f, 13.0f, -6.1f}, ToBack, 0.80f, 0.34f},      InFoot({0.2f, 9.0f, -4.6f}, ToBack, 0.66f, 0.36f),
        InFoot({0.3f, 6.0f, -5.8f}, ToBack, 0.85f, 0.30f), InFoot({0.3f, 3.4f, -6.7f}, ToBack, 1.10f, 0.18f)};
    for (Section& section : sections)
        section.middle = MovedBelowSkin(section.middle, section.halfThickness + Cover);
    Part tendon{Tendon(sections, 14), Tissue::Muscle, "03720250"};
    Paint(tendon, [](vec3 p) { // the calf's flesh passes into it
        return vec4(0.62f, 0.33f, 0.28f, 0.9f * smoothstep(26.0f, 31.0f, p.y));
    });
    return tendon;
}

} // namespace Drawing
