#include "authoring/drawing/body/HipMuscles.h"

#include "authoring/drawing/body/Legs.h"

namespace Drawing {

namespace {

constexpr vec3 ToBack(0, 0, -1), ToLeft(1, 0, 0);
constexpr std::string_view Iliopsoas = "03520010", GluteusMaximus = "03520020",
                           ObturatorInternus = "03520080", TensorOfFascia = "03520050";

/// Broad muscles as bundles of fibres from their origins to their ends, each with half its thickness.
const struct {
    std::string_view id;
    std::vector<Curve> fibres;
} Fans[] = {
    {GluteusMaximus,
     {{{{5.4f, 100.8f, -9.8f, 0.35f},
        {9.6f, 97.6f, -9.8f, 1.20f},
        {13.4f, 92.0f, -7.0f, 1.30f},
        {16.2f, 86.6f, -2.4f, 0.30f}}},
      {{{3.4f, 97.0f, -9.6f, 0.40f},
        {8.2f, 93.4f, -10.8f, 1.90f},
        {12.8f, 88.0f, -8.4f, 1.90f},
        {15.8f, 83.8f, -2.8f, 0.30f}}},
      {{{2.0f, 92.4f, -9.2f, 0.40f},
        {6.6f, 88.8f, -11.2f, 2.20f},
        {11.2f, 85.2f, -8.6f, 1.80f},
        {13.8f, 82.0f, -1.9f, 0.30f}}}, // the lower half ends on the femur
      {{{1.3f, 88.2f, -8.0f, 0.35f},
        {5.4f, 85.4f, -10.4f, 1.50f},
        {10.0f, 81.6f, -8.2f, 1.20f},
        {13.2f, 78.7f, -1.7f, 0.25f}}}}},
    {"03520030", // gluteus medius
     {{{{7.0f, 102.8f, -7.6f, 0.30f}, {10.8f, 97.6f, -6.8f, 1.20f}, {14.4f, 90.0f, -2.4f, 0.30f}}},
      {{{10.6f, 104.4f, -4.9f, 0.30f}, {13.0f, 98.2f, -4.0f, 1.40f}, {15.2f, 89.4f, -1.6f, 0.35f}}},
      {{{13.4f, 104.2f, -1.0f, 0.30f}, {14.8f, 97.8f, -0.8f, 1.30f}, {15.6f, 88.8f, -0.8f, 0.35f}}},
      {{{14.4f, 102.2f, 2.2f, 0.30f}, {14.8f, 96.8f, 2.2f, 1.00f}, {15.4f, 88.6f, 0.2f, 0.30f}}}}},
    {"03520040", // gluteus minimus
     {{{{9.0f, 99.8f, -4.6f, 0.25f}, {11.6f, 95.4f, -2.8f, 0.70f}, {14.4f, 90.6f, -0.2f, 0.25f}}},
      {{{11.4f, 100.8f, -1.8f, 0.25f}, {12.8f, 95.8f, -0.8f, 0.80f}, {14.6f, 90.2f, 0.4f, 0.25f}}},
      {{{12.9f, 99.6f, 1.6f, 0.25f}, {13.0f, 95.2f, 1.6f, 0.70f}, {14.6f, 89.6f, 0.8f, 0.25f}}}}},
    {Iliopsoas, // its part in the wing of the hip bone
     {{{{6.6f, 102.0f, -5.2f, 0.30f},
        {7.6f, 98.6f, -2.6f, 0.80f},
        {8.6f, 94.6f, 1.9f, 1.00f},
        {10.0f, 89.4f, 3.4f, 0.80f},
        {11.1f, 84.4f, -0.8f, 0.25f}}},
      {{{9.6f, 104.2f, -3.1f, 0.30f},
        {9.4f, 99.6f, -1.0f, 0.90f},
        {9.4f, 94.9f, 3.0f, 1.00f},
        {10.3f, 89.4f, 3.6f, 0.80f},
        {11.2f, 84.3f, -0.7f, 0.25f}}},
      {{{12.2f, 104.0f, 0.0f, 0.28f},
        {11.2f, 99.6f, 1.0f, 0.90f},
        {10.2f, 95.2f, 4.0f, 0.90f},
        {10.8f, 89.4f, 3.6f, 0.70f},
        {11.4f, 84.2f, -0.6f, 0.25f}}},
      {{{12.5f, 101.6f, 2.0f, 0.25f},
        {11.2f, 98.4f, 3.4f, 0.55f},
        {10.6f, 94.8f, 4.5f, 0.70f},
        {11.1f, 89.4f, 3.6f, 0.70f},
        {11.5f, 84.2f, -0.6f, 0.25f}}}}},
    {ObturatorInternus,
     {{{{3.6f, 90.2f, 3.2f, 0.25f},
        {5.4f, 90.0f, -1.4f, 0.50f},
        {5.9f, 88.8f, -5.0f, 0.50f},
        {9.4f, 89.3f, -5.3f, 0.45f},
        {11.8f, 89.8f, -3.8f, 0.22f},
        {13.2f, 89.9f, -2.4f, 0.14f}}},
      {{{3.2f, 87.8f, 3.0f, 0.25f},
        {5.2f, 88.0f, -1.4f, 0.50f},
        {6.0f, 88.3f, -5.0f, 0.50f},
        {9.4f, 88.9f, -5.3f, 0.45f},
        {11.8f, 89.5f, -3.8f, 0.22f},
        {13.2f, 89.7f, -2.4f, 0.14f}}},
      {{{4.2f, 85.9f, 1.0f, 0.25f},
        {5.4f, 86.6f, -1.6f, 0.40f},
        {6.1f, 87.8f, -5.0f, 0.45f},
        {9.4f, 88.5f, -5.3f, 0.40f},
        {11.8f, 89.2f, -3.8f, 0.20f},
        {13.2f, 89.5f, -2.4f, 0.14f}}}}},
    {"03520110", // obturator externus
     {{{{3.2f, 89.4f, 4.8f, 0.25f},
        {7.4f, 88.2f, 1.2f, 0.70f},
        {10.8f, 88.0f, -2.4f, 0.50f},
        {12.9f, 89.1f, -2.5f, 0.20f}}},
      {{{2.8f, 87.0f, 4.2f, 0.25f},
        {7.2f, 86.8f, 0.8f, 0.80f},
        {10.8f, 87.6f, -2.5f, 0.50f},
        {12.9f, 88.8f, -2.5f, 0.20f}}},
      {{{4.6f, 85.6f, 1.2f, 0.25f},
        {7.8f, 85.8f, -0.6f, 0.60f},
        {10.8f, 87.2f, -2.6f, 0.40f},
        {12.9f, 88.5f, -2.5f, 0.20f}}}}},
};

const struct {
    std::string_view id;
    std::vector<std::vector<Section>> strands;
} Bellies[] = {
    {TensorOfFascia,
     {{{{13.5f, 100.2f, 4.9f}, {1, 0, 0.6f}, 0.8f, 0.25f},
       {{15.2f, 95.4f, 4.4f}, {1, 0, 0.6f}, 1.4f, 0.8f},
       {{16.4f, 89.0f, 3.4f}, {1, 0, 0.5f}, 1.6f, 0.8f},
       {{17.2f, 84.0f, 1.6f}, {1, 0, 0.4f}, 1.1f, 0.3f},
       {{17.2f, 79.0f, 0.8f}, {1, 0, 0.3f}, 0.8f, 0.12f}}}},
    {"03520070", // piriformis
     {{{{3.0f, 94.0f, -6.1f}, {0, 0.3f, 1}, 1.4f, 0.25f},
       {{5.6f, 93.5f, -7.2f}, {0, 0.3f, -1}, 1.6f, 0.70f},
       {{8.6f, 92.6f, -6.6f}, {0.1f, 0.4f, -1}, 1.25f, 0.62f},
       {{11.0f, 91.7f, -4.9f}, {0.3f, 0.4f, -1}, 0.70f, 0.36f},
       {{12.6f, 91.1f, -3.4f}, {0.4f, 0.5f, -1}, 0.34f, 0.18f},
       {{13.5f, 90.7f, -2.5f}, {0.5f, 0.6f, -1}, 0.26f, 0.12f}}}},
    {"03520090", // quadratus femoris
     {{{{8.0f, 85.6f, -4.3f}, ToBack, 1.35f, 0.16f},
       {{9.4f, 85.6f, -4.5f}, ToBack, 1.45f, 0.36f},
       {{11.4f, 85.5f, -4.0f}, {0.2f, 0, -1}, 1.65f, 0.34f},
       {{12.9f, 85.3f, -2.9f}, {0.5f, 0, -1}, 2.0f, 0.14f}}}},
};

/// Runs down beside the spine and joins the muscle of the hip bone's inner side.
const std::vector<Section> Psoas = {
    {{3.2f, 117.0f, -4.2f}, {0.4f, 0, 1}, 0.8f, 0.5f}, {{4.2f, 110.0f, -2.0f}, {0.4f, 0, 1}, 1.5f, 1.4f},
    {{5.6f, 102.0f, 0.0f}, {0.2f, 0, 1}, 1.6f, 1.5f},  {{7.5f, 96.0f, 2.6f}, {0, 0, 1}, 1.4f, 1.2f},
    {{9.6f, 90.6f, 4.4f}, {0, 0, 1}, 1.1f, 0.8f},      {{10.9f, 84.6f, -0.4f}, {-0.6f, 0, 1}, 0.5f, 0.3f}};

/// The gluteus maximus is made of coarse bundles, which run down and outwards.
float BetweenBundles(vec3 p) {
    const float across = std::remainder(p.y + 1.05f * p.x - 0.25f * std::sin(p.x), 2.5f);
    return 0.22f * Hill(across, 0, 0.38f);
}

/// The band of tendon that lies over all others on the outer side, from the hip bone's crest to the tibia.
Muscle IliotibialTract() {
    const std::vector<Section> reach = {
        {{14.7f, 100.4f, 0.6f}, ToLeft, 1.9f, 2.2f}, {{15.8f, 95.0f, 0.3f}, ToLeft, 2.8f, 2.5f},
        {{16.8f, 86.0f, 0.2f}, ToLeft, 3.1f, 2.5f},  {{17.0f, 76.0f, 0.2f}, ToLeft, 2.8f, 2.5f},
        {{15.8f, 64.0f, 0.0f}, ToLeft, 2.1f, 2.5f},  {{14.0f, 54.0f, 0.0f}, ToLeft, 1.5f, 2.5f},
        {{13.0f, 48.0f, 0.2f}, ToLeft, 1.1f, 2.0f},  {{11.8f, 44.2f, 0.6f}, {1, 0, 0.5f}, 0.7f, 1.2f}};
    Curve middle, outward;
    for (const Section& section : reach) {
        middle.points.push_back(vec4(section.middle, section.halfWidth));
        outward.points.push_back(vec4(section.outward, 0));
    }
    const auto course = [=](float across, float along) {
        const vec4 place = middle.At(along);
        const vec3 side = normalize(cross(vec3(outward.At(along)), middle.Direction(along)));
        return vec3(place) + side * (2 * across - 1) * place.w;
    };
    return {.id = "03520060",
            .strands = {Strand(reach)},
            .cover = 0.68f,
            .bones = &BonesOfLeg(),
            .bandThickness = 0.28f,
            .course = course,
            .fleshFrom = 52};
}

} // namespace

std::vector<Muscle> MusclesOfHip() {
    constexpr float Cover = 0.8f;
    std::vector<Muscle> muscles = {IliotibialTract()};
    for (const auto& [id, fibres] : Fans) {
        muscles.push_back(
            {.id = std::string(id),
             .sheets = {Sheet(fibres, 12, 12)},
             .spread = id == Iliopsoas || id == ObturatorInternus ? 0.3f : 1, // bowel lies there
             .cover = Cover,
             .bones = &BonesOfLeg()});
        if (id == GluteusMaximus) {
            muscles.back().furrows = BetweenBundles;
            muscles.back().softLight = 2;
        }
        if (id == Iliopsoas) {
            muscles.back().strands.push_back(BelowSkin(Psoas));
            muscles.back().tendon = [](vec3 p) { return smoothstep(90.0f, 85.5f, p.y); };
        }
    }
    for (const auto& [id, strands] : Bellies) {
        muscles.push_back({.id = std::string(id),
                           .spread = id == TensorOfFascia ? 0.7f : 0.2f, // the deep ones keep their form
                           .cover = Cover,
                           .bones = &BonesOfLeg()});
        for (const std::vector<Section>& strand : strands)
            muscles.back().strands.push_back(BelowSkin(strand));
    }
    return muscles;
}

} // namespace Drawing
