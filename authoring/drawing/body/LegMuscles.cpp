#include "authoring/drawing/body/LegMuscles.h"

#include "authoring/drawing/body/Foot.h"
#include "authoring/drawing/body/FootBones.h"
#include "authoring/drawing/body/FootMuscles.h"
#include "authoring/drawing/body/LegCourse.h"
#include "authoring/drawing/body/MuscleFan.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Tendons.h"
#include "authoring/drawing/body/ThighMuscles.h"

namespace Drawing {

namespace {

constexpr vec3 Down(0, -1, 0), ToFront(0, 0, 1), ToBack(0, 0, -1), ToLeft(1, 0, 0), Inwards(-1, 0, 0);

const std::vector<LegMuscle> Muscles = {
    // The calf.
    {"03720080", // gastrocnemius
     {{{{{7.6f, 52.2f, -2.6f}, {0, 0.9f, -1}, 0.45f, 0.12f},
        {{7.3f, 51.2f, -4.2f}, {0, 0.6f, -1}, 0.70f, 0.24f},
        {{7.3f, 49.6f, -4.9f}, ToBack, 1.10f, 0.45f}},
       {{46, 199, 5.2f, 1.5f, 0.8f},
        {42, 200, 5.1f, 1.8f, 1.25f},
        {36, 206, 4.8f, 2.5f, 1.5f},
        {30, 202, 4.6f, 2.0f, 0.9f},
        {26.5f, 192, 4.15f, 1.1f, 0.2f}},
       {}},
      {{{{11.6f, 52.2f, -2.6f}, {0, 0.9f, -1}, 0.40f, 0.12f},
        {{11.2f, 51.2f, -4.1f}, {0, 0.6f, -1}, 0.62f, 0.22f},
        {{11.0f, 49.6f, -4.7f}, ToBack, 0.90f, 0.36f}},
       {{45.8f, 160, 5.2f, 1.15f, 0.45f},
        {42, 154, 5.0f, 1.8f, 1.05f},
        {37, 156, 4.6f, 2.2f, 1.4f},
        {32, 160, 4.5f, 1.8f, 0.85f},
        {28.5f, 170, 4.15f, 1.0f, 0.2f}},
       {}}},
     0,
     0.5f},
    {"03720180", // tibialis posterior
     {{{{{10.6f, 40.6f, -3.0f}, ToBack, 0.35f, 0.10f}},
       {{35, 145, 1.3f, 1.1f, 0.55f},
        {30, 135, 1.35f, 1.3f, 0.8f},
        {21, 165, 1.2f, 1.0f, 0.7f},
        {13, 238, 2.2f, 0.3f, 0.18f},
        {9, 256, 3.0f, 0.25f, 0.16f}},
       {InFoot({-2.8f, 5.4f, -1.0f}, Inwards, 0.25f, 0.16f),
        InFoot({-3.1f, 4.5f, 2.2f}, Inwards, 0.27f, 0.14f),
        InFoot({-3.45f, 3.8f, 4.75f}, Inwards, 0.3f, 0.12f)}}}},
    {"03720190",                                      // flexor digitorum longus
     {{{{{8.1f, 35.0f, -2.5f}, ToBack, 0.30f, 0.10f}, // close to the tibia
        {{8.1f, 32.0f, -3.1f}, {-0.3f, 0, -1}, 0.7f, 0.45f},
        {{8.0f, 27.5f, -3.5f}, {-0.3f, 0, -1}, 0.85f, 0.7f},
        {{7.8f, 22.0f, -3.7f}, {-0.3f, 0, -1}, 0.8f, 0.65f}},
       {{18, 222, 2.2f, 0.7f, 0.5f}, {13, 224, 2.9f, 0.28f, 0.18f}},
       {InFoot({-2.35f, 10.0f, -2.25f}, Inwards, 0.25f, 0.16f),
        InFoot({-2.67f, 7.5f, -2.16f}, Inwards, 0.25f, 0.16f),
        InFoot({-2.68f, 6.5f, -2.06f}, Inwards, 0.14f, 0.04f)},
       CordEnd::InOtherCord}}},
    {"03720370", // flexor hallucis longus
     {{{{{12.1f, 36.0f, -4.1f}, ToBack, 0.30f, 0.10f}},
       {{31, 135, 3.0f, 0.9f, 0.55f},
        {25, 142, 2.9f, 1.4f, 1.0f},
        {17, 162, 2.7f, 1.1f, 0.8f},
        {12.5f, 184, 2.9f, 0.24f, 0.18f}},
       {InFoot({0.0f, 10.0f, -3.0f}, {-1, 0, -1}, 0.20f, 0.18f),
        InFoot({-0.55f, 7.5f, -3.08f}, Inwards, 0.22f, 0.17f),
        InFoot({-0.74f, 6.5f, -2.98f}, Inwards, 0.15f, 0.09f)},
       CordEnd::InOtherCord}}},
    // The leg's front and outer side.
    {"03720380", // tibialis anterior
     {{{{{11.5f, 43.6f, 0.4f}, {0.7f, 0, 1}, 0.85f, 0.22f}},
       {{38, 34, 4.2f, 1.4f, 1.0f},
        {31, 26, 4.0f, 1.5f, 1.2f},
        {23, 14, 3.4f, 0.9f, 0.8f},
        {16, -4, 2.2f, 0.34f, 0.19f},
        {11, -16, 2.5f, 0.3f, 0.18f}},
       {InFoot({-1.3f, 7.4f, 2.4f}, ToFront, 0.3f, 0.16f),
        InFoot({-2.3f, 5.4f, 5.4f}, {-0.4f, 1, 0.4f}, 0.3f, 0.16f),
        InFoot({-3.3f, 4.35f, 6.5f}, {-1, 0.4f, 0}, 0.32f, 0.13f),
        InFoot({-3.4f, 2.95f, 7.5f}, {-1, -0.1f, 0}, 0.31f, 0.09f)}}}},
    {"03720210", // extensor digitorum longus
     {{{{{12.3f, 44.3f, -1.1f}, {1, 0, 0.6f}, 0.65f, 0.22f}},
       {{36, 58, 4.3f, 0.9f, 0.8f},
        {27, 50, 4.0f, 0.9f, 0.8f},
        {18, 36, 3.3f, 0.7f, 0.5f},
        {14, 22, 2.4f, 0.25f, 0.12f}},
       {InFoot({0.6f, 12.0f, 1.95f}, ToFront, 0.2f, 0.1f),
        InFoot({0.6f, 11.85f, 1.97f}, ToFront, 0.17f, 0.08f)},
       CordEnd::InOtherCord},
      {{{{12.5f, 41.0f, -1.9f}, {0.3f, 0, 1}, 0.3f, 0.25f}, // along the fibula
        {{12.6f, 37.0f, -2.0f}, {0.3f, 0, 1}, 0.4f, 0.4f},
        {{12.4f, 31.0f, -1.8f}, {0.3f, 0, 1}, 0.4f, 0.4f}},
       {},
       {}}}},
    {"03720220", // extensor hallucis longus
     {{{{{11.9f, 33.0f, -2.8f}, {0, 0, 1}, 0.5f, 0.25f}},
       {{24, 36, 2.6f, 0.8f, 0.7f}, {17, 15, 2.5f, 0.5f, 0.4f}, {13.8f, 7, 2.25f, 0.22f, 0.12f}},
       {InFoot({-0.1f, 12.0f, 2.05f}, ToFront, 0.2f, 0.1f),
        InFoot({-0.11f, 11.85f, 2.07f}, ToFront, 0.17f, 0.08f)},
       CordEnd::InOtherCord},
      {{{{11.7f, 31.0f, -2.6f}, {-0.3f, 0, 1}, 0.35f, 0.3f}, // along the fibula
        {{11.3f, 26.0f, -2.5f}, {-0.3f, 0, 1}, 0.4f, 0.4f},
        {{10.2f, 19.0f, -0.6f}, {-0.3f, 0, 1}, 0.3f, 0.3f}},
       {},
       {}}}},
    {"03720230", // fibularis longus
     {{{{{13.2f, 42.9f, -2.9f}, ToLeft, 0.75f, 0.22f}},
       {{36, 88, 4.8f, 1.3f, 0.8f},
        {28, 92, 4.3f, 1.2f, 0.7f},
        {19, 115, 4.4f, 0.4f, 0.19f},
        {11, 130, 3.8f, 0.3f, 0.18f}},
       TendonOfLongFibularis()}}},
    {"03720240", // fibularis brevis
     {{{{{12.6f, 29.0f, -3.2f}, ToLeft, 0.6f, 0.25f}},
       {{22, 106, 3.8f, 0.8f, 0.45f}, {16, 118, 3.8f, 0.6f, 0.40f}, {11, 124, 3.4f, 0.28f, 0.18f}},
       {InFoot({2.7f, 5.4f, -0.9f}, ToLeft, 0.25f, 0.16f), InFoot({3.4f, 3.6f, 2.8f}, ToLeft, 0.25f, 0.16f),
        InFoot({3.9f, 2.8f, 6.6f}, {1, 0.5f, 0}, 0.3f, 0.16f)}}}},
};

/// Of the gastrocnemius.
float BetweenHeads(vec3 p) {
    const float along = smoothstep(28.5f, 33.0f, p.y) * smoothstep(51.0f, 46.0f, p.y);
    return 0.5f * along * Hill(p.x, 9.3f, 0.6f);
}

/// From the back of the fibula's head over an arch to the inner edge of the tibia; below, it joins the
/// tendon.
Muscle Soleus() {
    const std::vector<Curve> fibres = {{{{12.9f, 42.4f, -4.0f, 0.10f},
                                         {13.4f, 37.5f, -4.8f, 0.45f},
                                         {13.1f, 30.0f, -5.3f, 0.55f},
                                         {11.4f, 22.5f, -5.6f, 0.45f},
                                         {9.6f, 16.8f, -5.6f, 0.22f},
                                         {8.9f, 12.5f, -5.7f, 0.12f}}},
                                       {{{12.2f, 41.8f, -4.2f, 0.18f},
                                         {11.7f, 37.0f, -5.1f, 0.80f},
                                         {11.1f, 30.0f, -5.8f, 1.10f},
                                         {10.1f, 22.5f, -5.8f, 0.80f},
                                         {9.2f, 16.8f, -5.6f, 0.45f},
                                         {8.8f, 12.5f, -5.7f, 0.16f}}},
                                       {{{10.5f, 39.9f, -4.7f, 0.20f},
                                         {10.0f, 36.0f, -5.5f, 1.00f},
                                         {9.5f, 29.5f, -5.8f, 1.25f},
                                         {9.1f, 22.5f, -5.8f, 0.95f},
                                         {8.8f, 16.8f, -5.6f, 0.50f},
                                         {8.65f, 12.5f, -5.7f, 0.18f}}},
                                       {{{8.8f, 37.4f, -2.3f, 0.14f},
                                         {8.3f, 33.6f, -4.8f, 0.80f},
                                         {8.0f, 28.5f, -5.5f, 1.05f},
                                         {8.1f, 22.5f, -5.7f, 0.80f},
                                         {8.4f, 16.8f, -5.6f, 0.45f},
                                         {8.5f, 12.5f, -5.7f, 0.16f}}},
                                       {{{7.8f, 33.4f, -2.1f, 0.10f},
                                         {6.5f, 30.5f, -3.9f, 0.45f},
                                         {6.0f, 26.5f, -4.7f, 0.55f},
                                         {6.7f, 21.5f, -5.2f, 0.45f},
                                         {8.0f, 16.6f, -5.5f, 0.22f},
                                         {8.4f, 12.5f, -5.7f, 0.12f}}}};
    return {.id = "03720090", .sheets = {Sheet(fibres, 16, 20)}, .isWrapped = true, .tendon = [](vec3 p) {
                return smoothstep(18.0f, 13.0f, p.y);
            }};
}

/// Its tendon comes around the outer condyle of the femur; its flesh covers the back of the tibia.
Muscle Popliteus() {
    static const MuscleFan fan{.lines = {{{{13.05f, 49.2f, -1.8f, 0.10f},
                                           {12.7f, 47.9f, -3.3f, 0.14f},
                                           {11.4f, 46.8f, -4.3f, 0.20f},
                                           {9.6f, 45.3f, -4.3f, 0.28f},
                                           {7.3f, 43.2f, -3.1f, 0.10f}}},
                                         {{{12.95f, 49.0f, -1.9f, 0.12f},
                                           {12.5f, 47.5f, -3.5f, 0.18f},
                                           {11.3f, 46.1f, -4.6f, 0.40f},
                                           {9.5f, 43.6f, -4.0f, 0.70f},
                                           {7.6f, 40.3f, -2.7f, 0.14f}}},
                                         {{{12.85f, 48.8f, -2.0f, 0.10f},
                                           {12.3f, 47.1f, -3.6f, 0.14f},
                                           {11.1f, 45.2f, -4.5f, 0.22f},
                                           {9.9f, 41.4f, -3.4f, 0.46f},
                                           {8.5f, 36.8f, -2.4f, 0.08f}}}},
                               .tendonTo = 0.55f,
                               .along = 24};
    return {.id = "03720170", .sheets = {Sheet(fan.lines, 8, 16)}, .spread = 0.1f, .form = [] {
                return MakeFan("03720170", fan);
            }};
}

} // namespace

std::vector<Muscle> MusclesOfLeg() {
    std::vector<Muscle> muscles = Along(Muscles);
    muscles.front().furrows = BetweenHeads;
    muscles.front().tendon = [](vec3 p) {
        return max(smoothstep(47.5f, 51.5f, p.y), 0.6f * smoothstep(28.5f, 25.5f, p.y));
    };
    for (const char* id : {"03720380", "03720210", "03720230"}) // from the broad upper ends of the bones
        std::ranges::find(muscles, id, &Muscle::id)->beginsFlat = true;
    AddCord(*std::ranges::find(muscles, "03720380", &Muscle::id), // to the great toe's long bone
            {InFoot({-3.1f, 4.5f, 6.5f}, {-1, 0.5f, 0}, 0.15f, 0.06f),
             InFoot({-3.4f, 3.9f, 7.5f}, {-1, 0.2f, 0}, 0.22f, 0.09f),
             InFoot({-3.4f, 2.9f, 9.3f}, {-1, -0.1f, 0}, 0.25f, 0.08f)});
    AddCord(*std::ranges::find(muscles, "03720180", &Muscle::id), // around the navicular bone into the sole
            OverBones({InFoot({-3.15f, 4.1f, 3.0f}, Inwards, 0.15f, 0.06f),
                       InFoot({-3.0f, 3.3f, 4.4f}, {-1, -0.7f, 0}, 0.24f, 0.10f),
                       InFoot({-2.3f, 2.95f, 5.1f}, {-0.3f, -1, 0}, 0.27f, 0.10f),
                       InFoot({-1.0f, 2.9f, 5.8f}, Down, 0.27f, 0.09f),
                       InFoot({0.6f, 2.8f, 6.8f}, Down, 0.28f, 0.08f)}));
    std::ranges::find(muscles, "03720220", &Muscle::id)->cords.Append(ExtensorOfGreatToe());
    muscles.push_back(Soleus());
    muscles.push_back(Popliteus());
    std::ranges::move(MusclesOfThigh(), std::back_inserter(muscles));
    std::ranges::move(MusclesOfFoot(), std::back_inserter(muscles));
    return muscles;
}

Part MakeAchillesTendon() {
    std::vector<Section> sections{
        {{8.9f, 35.0f, -8.6f}, ToBack, 0.25f, 0.03f},      {{8.9f, 32.0f, -8.6f}, ToBack, 1.10f, 0.05f},
        {{8.9f, 28.5f, -8.4f}, ToBack, 2.10f, 0.08f},      {{8.9f, 25.0f, -7.9f}, ToBack, 1.90f, 0.14f},
        {{8.8f, 20.0f, -7.0f}, ToBack, 1.30f, 0.24f},      {{8.6f, 13.0f, -6.1f}, ToBack, 0.80f, 0.34f},
        InFoot({0.2f, 9.0f, -4.6f}, ToBack, 0.66f, 0.36f), InFoot({0.3f, 6.0f, -5.8f}, ToBack, 0.85f, 0.30f),
        InFoot({0.3f, 4.2f, -6.6f}, ToBack, 1.05f, 0.16f), InFoot({0.3f, 3.0f, -6.6f}, ToBack, 1.00f, 0.08f),
        InFoot({0.3f, 2.2f, -6.4f}, ToBack, 0.65f, 0.03f)};
    constexpr std::size_t OnHeel = 3; // so many of them lie on the bone
    const FootBone& bone = *std::ranges::find(FootBones(), "01720320", &FootBone::id);
    const auto heel = [&, toFoot = glm::inverse(BelowAnkle())](vec3 p) {
        return bone.shape(vec3(toFoot * vec4(p, 1)));
    };
    for (std::size_t i = 0; i < sections.size(); ++i) {
        Section& section = sections[i];
        // Of skin and fat; above, it lies on the flesh.
        const float cover = mix(0.3f, 0.43f, smoothstep(23.0f, 28.0f, section.middle.y));
        section.middle = MovedBelowSkin(section.middle, section.halfThickness + cover);
        if (i + OnHeel >= sections.size()) {
            section.middle = Onto(heel, section.middle, section.halfThickness - 0.03f);
        }
    }
    Part tendon{Tendon(sections, 14), Tissue::Muscle, "03720250"};
    Paint(tendon, [](vec3 p) { // the calf's flesh passes into it
        return vec4(0.62f, 0.33f, 0.28f, 0.9f * smoothstep(27.0f, 34.0f, p.y));
    });
    return tendon;
}

} // namespace Drawing
