#include "authoring/drawing/body/HipMuscles.h"

#include "authoring/drawing/body/Legs.h"
#include "authoring/drawing/body/MuscleFan.h"
#include "authoring/drawing/body/Skeleton.h"

namespace Drawing {

namespace {

constexpr vec3 ToLeft(1, 0, 0);
constexpr std::string_view Iliopsoas = "03520010", GluteusMaximus = "03520020", TensorOfFascia = "03520050",
                           ObturatorInternus = "03520080";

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
      {{{3.4f, 97.3f, -9.9f, 0.40f},
        {8.2f, 93.4f, -10.8f, 1.90f},
        {12.8f, 88.0f, -8.4f, 1.90f},
        {15.9f, 84.0f, -2.5f, 0.30f}}},
      {{{2.0f, 94.3f, -9.7f, 0.40f},
        {6.6f, 88.8f, -11.2f, 2.20f},
        {11.2f, 85.2f, -8.6f, 1.80f},
        {13.9f, 81.3f, -1.8f, 0.30f}}}, // the lower half ends on the femur
      {{{1.3f, 91.6f, -8.7f, 0.35f},
        {5.4f, 85.4f, -10.4f, 1.50f},
        {10.0f, 81.6f, -8.2f, 1.20f},
        {13.2f, 78.5f, -1.4f, 0.25f}}}}},
    {"03520030", // gluteus medius
     {{{{6.0f, 97.4f, -8.2f, 0.25f}, {9.4f, 95.1f, -7.2f, 0.80f}, {13.8f, 90.8f, -2.9f, 0.20f}}},
      {{{6.0f, 100.6f, -9.0f, 0.30f}, {9.7f, 96.8f, -7.3f, 1.10f}, {14.1f, 90.4f, -2.7f, 0.25f}}},
      {{{7.0f, 102.8f, -7.6f, 0.30f}, {10.8f, 97.6f, -6.8f, 1.20f}, {14.4f, 90.0f, -2.4f, 0.30f}}},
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
};

const struct {
    std::string_view id;
    std::vector<std::vector<Section>> strands;
} Bellies[] = {
    {TensorOfFascia,
     {{{{13.5f, 100.2f, 4.9f}, {1, 0, 0.6f}, 0.8f, 0.25f},
       {{15.2f, 95.4f, 4.4f}, {1, 0, 0.6f}, 1.4f, 0.8f},
       {{16.4f, 89.0f, 3.4f}, {1, 0, 0.5f}, 1.6f, 0.8f},
       {{17.15f, 84.0f, 1.6f}, {1, 0, 0.3f}, 1.1f, 0.22f},
       {{17.55f, 79.5f, 0.7f}, {1, 0, 0.1f}, 0.8f, 0.10f}}}},
};

/// The short muscles behind the joint, which nothing presses together. They become tendons towards the femur.
const struct {
    std::string_view id;
    MuscleFan fan;
} ShortMuscles[] = {
    {"03520070", // piriformis: flat on the front of the sacrum, beside its openings
     {.lines = {{{{2.85f, 96.4f, -4.4f, 0.05f},
                  {3.4f, 96.0f, -4.7f, 0.18f},
                  {4.6f, 95.4f, -5.7f, 0.50f},
                  {6.4f, 94.7f, -6.3f, 0.75f},
                  {9.0f, 93.4f, -5.4f, 0.50f},
                  {11.4f, 91.9f, -3.8f, 0.24f},
                  {13.3f, 91.1f, -2.3f, 0.16f}}},
                {{{2.1f, 95.2f, -6.4f, 0.06f},
                  {3.1f, 94.9f, -6.7f, 0.24f},
                  {4.4f, 94.1f, -7.0f, 0.85f},
                  {6.4f, 93.0f, -7.0f, 1.20f},
                  {9.0f, 92.3f, -5.8f, 0.85f},
                  {11.4f, 91.5f, -4.0f, 0.36f},
                  {13.4f, 90.8f, -2.5f, 0.20f}}},
                {{{2.15f, 93.9f, -8.1f, 0.05f},
                  {2.7f, 93.6f, -8.2f, 0.18f},
                  {4.0f, 92.7f, -7.9f, 0.52f},
                  {6.3f, 91.3f, -7.1f, 0.75f},
                  {8.9f, 91.2f, -5.7f, 0.52f},
                  {11.3f, 91.1f, -4.0f, 0.30f},
                  {13.4f, 90.5f, -2.6f, 0.16f}}}},
      .tendonFrom = 0.72f,
      .along = 26,
      .evened = 2}},
    {ObturatorInternus, // which bends around the ischium
     {.lines = {{{{4.1f, 91.0f, 3.1f, 0.14f},
                  {4.9f, 91.2f, 0.3f, 0.32f},
                  {5.4f, 90.1f, -2.0f, 0.42f},
                  {5.55f, 89.1f, -3.9f, 0.44f},
                  {6.2f, 88.85f, -4.95f, 0.36f},
                  {7.3f, 88.95f, -5.25f, 0.30f},
                  {9.5f, 89.45f, -4.6f, 0.24f},
                  {11.5f, 90.0f, -3.25f, 0.18f},
                  {13.1f, 90.1f, -2.2f, 0.12f}}},
                {{{2.6f, 88.7f, 3.6f, 0.14f},
                  {4.4f, 88.7f, 0.9f, 0.50f},
                  {5.35f, 88.6f, -1.7f, 0.66f},
                  {5.6f, 88.5f, -3.8f, 0.62f},
                  {6.2f, 88.4f, -5.0f, 0.50f},
                  {7.3f, 88.5f, -5.4f, 0.40f},
                  {9.5f, 89.1f, -4.75f, 0.32f},
                  {11.5f, 89.8f, -3.35f, 0.24f},
                  {13.1f, 89.9f, -2.2f, 0.14f}}},
                {{{2.3f, 86.6f, 2.9f, 0.14f},
                  {3.7f, 86.1f, 0.8f, 0.32f},
                  {4.8f, 86.9f, -1.5f, 0.42f},
                  {5.3f, 87.7f, -3.6f, 0.44f},
                  {6.1f, 87.95f, -4.95f, 0.36f},
                  {7.3f, 88.05f, -5.3f, 0.30f},
                  {9.5f, 88.75f, -4.75f, 0.24f},
                  {11.5f, 89.6f, -3.4f, 0.18f},
                  {13.0f, 89.7f, -2.2f, 0.12f}}}},
      .tendonFrom = 0.42f,
      .along = 28,
      .around = 16}},
    {"03520110", // obturator externus
     {.lines = {{{{3.2f, 89.0f, 5.5f, 0.15f},
                  {5.2f, 89.5f, 3.6f, 0.50f},
                  {7.8f, 88.6f, 1.2f, 0.60f},
                  {10.6f, 88.2f, -2.2f, 0.38f},
                  {13.3f, 89.5f, -2.3f, 0.14f}}},
                {{{2.4f, 87.2f, 5.3f, 0.15f},
                  {4.8f, 87.0f, 2.8f, 0.70f},
                  {7.6f, 87.1f, 0.4f, 0.80f},
                  {10.6f, 87.7f, -2.4f, 0.46f},
                  {13.3f, 89.2f, -2.4f, 0.14f}}},
                {{{3.6f, 85.6f, 2.7f, 0.15f},
                  {5.6f, 85.4f, 0.9f, 0.50f},
                  {8.0f, 86.0f, -0.8f, 0.55f},
                  {10.6f, 87.2f, -2.6f, 0.38f},
                  {13.3f, 88.9f, -2.5f, 0.14f}}}},
      .tendonFrom = 0.75f}},
    {"03520090", // quadratus femoris
     {.lines = {{{{8.75f, 87.5f, -3.8f, 0.18f},
                  {9.8f, 87.7f, -4.0f, 0.38f},
                  {11.4f, 87.6f, -3.6f, 0.36f},
                  {13.0f, 87.6f, -2.9f, 0.16f}}},
                {{{8.65f, 86.4f, -3.7f, 0.18f},
                  {9.8f, 86.4f, -4.0f, 0.46f},
                  {11.4f, 86.2f, -3.6f, 0.44f},
                  {13.0f, 86.0f, -2.6f, 0.16f}}},
                {{{8.5f, 85.3f, -3.6f, 0.18f},
                  {9.7f, 85.1f, -3.9f, 0.46f},
                  {11.3f, 84.8f, -3.5f, 0.44f},
                  {12.9f, 84.5f, -2.2f, 0.16f}}},
                {{{8.1f, 84.3f, -3.3f, 0.18f},
                  {9.5f, 84.0f, -3.6f, 0.38f},
                  {11.2f, 83.5f, -3.2f, 0.36f},
                  {12.8f, 83.1f, -1.9f, 0.16f}}}},
      .tendonTo = 0.12f,
      .tendonFrom = 0.88f,
      .along = 12,
      .fullness = 0.7f}},
};

/// The gemelli: two small muscles that go with the obturator internus from the ischium on, one above its
/// tendon and one below.
const MuscleFan Gemelli[] = {
    {.lines = {{{{6.0f, 90.0f, -4.5f, 0.14f},
                 {7.6f, 89.95f, -4.9f, 0.31f},
                 {9.6f, 90.35f, -4.2f, 0.29f},
                 {11.5f, 90.55f, -3.1f, 0.17f},
                 {13.0f, 90.4f, -2.2f, 0.1f}}},
               {{{6.1f, 89.4f, -4.9f, 0.19f},
                 {7.6f, 89.4f, -5.25f, 0.48f},
                 {9.6f, 89.85f, -4.6f, 0.43f},
                 {11.5f, 90.25f, -3.3f, 0.24f},
                 {13.0f, 90.2f, -2.25f, 0.1f}}},
               {{{6.2f, 89.0f, -4.9f, 0.14f},
                 {7.6f, 88.95f, -5.2f, 0.31f},
                 {9.6f, 89.45f, -4.6f, 0.29f},
                 {11.5f, 90.0f, -3.3f, 0.17f},
                 {13.0f, 90.1f, -2.25f, 0.1f}}}},
     .tendonTo = 0.05f,
     .tendonFrom = 0.72f,
     .along = 12,
     .around = 10},
    {.lines = {{{{6.7f, 88.1f, -5.0f, 0.14f},
                 {8.0f, 88.35f, -5.2f, 0.31f},
                 {9.7f, 88.95f, -4.7f, 0.29f},
                 {11.5f, 89.65f, -3.4f, 0.17f},
                 {13.0f, 89.75f, -2.25f, 0.1f}}},
               {{{6.8f, 87.5f, -5.0f, 0.19f},
                 {8.1f, 87.85f, -5.25f, 0.5f},
                 {9.8f, 88.5f, -4.7f, 0.46f},
                 {11.5f, 89.3f, -3.4f, 0.24f},
                 {13.0f, 89.55f, -2.25f, 0.1f}}},
               {{{7.0f, 87.0f, -4.7f, 0.14f},
                 {8.2f, 87.4f, -4.9f, 0.31f},
                 {9.9f, 88.1f, -4.4f, 0.29f},
                 {11.5f, 89.0f, -3.2f, 0.17f},
                 {13.0f, 89.4f, -2.2f, 0.1f}}}},
     .tendonTo = 0.05f,
     .tendonFrom = 0.72f,
     .along = 12,
     .around = 10},
};

Part ShortMuscle(const std::string& id, const MuscleFan& fan) {
    Part muscle = MakeFan(id, fan);
    if (id == ObturatorInternus) {
        for (const MuscleFan& gemellus : Gemelli)
            Append(muscle, MakeFan(id, gemellus));
    }
    return muscle;
}

/// Runs down beside the spine and joins the muscle of the hip bone's inner side.
const std::vector<Section> Psoas = {
    {{3.2f, 117.0f, -4.2f}, {0.4f, 0, 1}, 0.8f, 0.5f}, {{4.1f, 110.0f, -2.0f}, {0.4f, 0, 1}, 1.5f, 1.4f},
    {{4.1f, 106.0f, -1.8f}, {0.3f, 0, 1}, 1.6f, 1.4f}, {{5.6f, 102.0f, -0.2f}, {0.2f, 0, 1}, 1.6f, 1.5f},
    {{7.5f, 96.0f, 2.6f}, {0, 0, 1}, 1.4f, 1.2f},      {{9.6f, 90.6f, 4.4f}, {0, 0, 1}, 1.1f, 0.8f},
    {{10.9f, 84.6f, -0.4f}, {-0.6f, 0, 1}, 0.5f, 0.3f}};

const std::vector<Section> FromLastVertebra = {{{2.6f, 103.2f, -1.5f}, {0.4f, 0, 1}, 0.5f, 0.3f},
                                               {{4.2f, 99.8f, 0.1f}, {0.2f, 0, 1}, 0.7f, 0.5f}};

const std::vector<Section> FromSacrum = {{{5.3f, 99.9f, -3.7f}, {0.6f, 0.3f, 1}, 0.5f, 0.2f},
                                         {{7.2f, 98.4f, -2.4f}, {-0.3f, 0.3f, 1}, 0.9f, 0.45f}};

/// The gluteus maximus is made of coarse bundles, which run down and outwards.
float BetweenBundles(vec3 p) {
    const float across = std::remainder(p.y + 1.05f * p.x - 0.25f * std::sin(p.x), 2.5f);
    return 0.24f * Hill(across, 0, 0.55f);
}

/// The band of tendon that lies over all others on the outer side. It comes out of the tensor of the fascia
/// in front and the gluteus maximus behind, and runs down to the tibia.
Muscle IliotibialTract() {
    const std::vector<Section> reach = {
        {{16.2f, 93.0f, 0.0f}, ToLeft, 4.4f, 2.5f},         {{16.8f, 86.0f, 0.1f}, ToLeft, 3.5f, 2.5f},
        {{17.0f, 76.0f, 0.2f}, ToLeft, 2.8f, 2.5f},         {{15.8f, 64.0f, 0.0f}, ToLeft, 2.1f, 2.5f},
        {{14.2f, 54.0f, 0.0f}, ToLeft, 1.5f, 2.5f},         {{13.3f, 49.0f, 0.3f}, {1, 0, 0.2f}, 1.1f, 2.0f},
        {{12.45f, 45.35f, 0.35f}, {1, 0, 0.8f}, 0.7f, 1.2f}};
    const auto course = [up = UpAlong(reach)](float across, float along) {
        const float side = 2 * across - 1, notch = 1 - side * side; // between both muscles
        vec3 place = up(across, along * (1 - 0.08f * notch * smoothstep(0.6f, 1.0f, along)));
        place.y += 0.6f * side * side * smoothstep(0.05f, 0.0f, along); // with round corners on the tibia
        return place;
    };
    return {.id = "03520060",
            .strands = {Strand(reach)},
            .cover = 0.68f,
            .bed = &BonesOfLeg(),
            .bandThickness = 0.28f,
            .course = course,
            .edge = 24,
            .ends = 8,
            .fleshFrom = 85};
}

} // namespace

std::vector<Muscle> MusclesOfHip() {
    constexpr float Cover = 0.8f;
    std::vector<Muscle> muscles = {IliotibialTract()};
    for (const auto& [id, fibres] : Fans) {
        muscles.push_back({.id = std::string(id),
                           .sheets = {Sheet(fibres, 12, 12)},
                           .spread = id == Iliopsoas ? 0.3f : 1, // bowel lies there
                           .cover = Cover});
        if (id == GluteusMaximus) {
            muscles.back().furrows = BetweenBundles;
            muscles.back().softLight = 2;
        }
        if (id == Iliopsoas) {
            muscles.back().strands.push_back(BelowSkin(Psoas));
            muscles.back().strands.push_back(BelowSkin(FromLastVertebra));
            muscles.back().strands.push_back(BelowSkin(FromSacrum));
            muscles.back().tendon = [](vec3 p) { return smoothstep(90.0f, 85.5f, p.y); };
        }
    }
    for (const auto& [id, strands] : Bellies) {
        muscles.push_back({.id = std::string(id),
                           .spread = id == TensorOfFascia ? 0.7f : 0.2f, // the deep ones keep their form
                           .cover = Cover});
        for (const std::vector<Section>& strand : strands)
            muscles.back().strands.push_back(BelowSkin(strand));
    }
    for (const auto& [id, fan] : ShortMuscles)
        muscles.push_back(
            {.id = std::string(id), .sheets = {Sheet(fan.lines, 8, 16)}, .spread = 0.1f, .form = [id, &fan] {
                 return ShortMuscle(std::string(id), fan);
             }});
    return muscles;
}

} // namespace Drawing
