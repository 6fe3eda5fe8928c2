/*
 * Builds the muscles of the left thigh from tables of hand-set coordinates. Long muscles stand in
 * one table as strands, which `Along` turns into muscles; the four adductors and the pectineus are
 * fans of fibre lines, from which `Sheet` makes flat bodies. Two of these fans are first fitted to
 * the bones, and the quadriceps' tendon is added last with settings of its own. The tables are
 * constant and shared by each call, but they are filled during static initialisation, so
 * `MusclesOfThigh` must not be called from another file's static initialiser.
 */
#include "authoring/drawing/body/ThighMuscles.h"

#include "authoring/drawing/body/LegCourse.h"
#include "authoring/drawing/body/Legs.h"
#include "authoring/drawing/body/Skeleton.h"

namespace Drawing {

namespace {

// x grows to the body's left, y upwards and z to the front. As these are constant expressions,
// they are ready before the tables below are filled.
constexpr vec3 ToFront(0, 0, 1), ToBack(0, 0, -1), ToLeft(1, 0, 0);

// A strand has places where it begins, rows along the leg and places where it ends. A row gives
// height, angle, distance and two measures of size; 0 degrees is in front, 180 behind, and the
// inner side is negative. Heights fall from beginning to end: the rectus femoris starts at 95.2,
// has rows from 91 to 57 and ends at 52.2. Angles run on past 180 instead of jumping, so 230 is
// the same direction as -130. Sartorius, gracilis and semitendinosus end below one another, at
// 41.2, 39.9 and 38.5; whoever moves one must look at the other two.
const std::vector<LegMuscle> Muscles = {
    // The front.
    {"03720010", // rectus femoris
     {{{{{10.9f, 95.2f, 4.4f}, {0.2f, 0, 1}, 0.5f, 0.25f}},
       {{91, 14, 5.8f, 0.9f, 0.6f},
        {85, 12, 6.6f, 1.7f, 1.0f},
        {77, 8, 6.7f, 2.3f, 1.3f},
        {68, 4, 6.2f, 2.3f, 1.3f},
        {61, 1, 5.2f, 1.7f, 0.8f},
        {57, 0, 4.6f, 1.5f, 0.55f}},
       {{{9.3f, 52.2f, 3.4f}, ToFront, 1.5f, 0.3f}}}}},
    {"03720020", // vastus lateralis
     {{{{{14.6f, 87.0f, -0.2f}, ToLeft, 1.2f, 0.35f}},
       {{81, 74, 5.4f, 3.4f, 1.5f},
        {72, 68, 5.4f, 3.8f, 1.8f},
        {63, 60, 4.9f, 3.3f, 1.6f},
        {56, 50, 4.5f, 1.9f, 0.9f}},
       {{{12.0f, 53.9f, 3.4f}, {0.6f, 0, 1}, 1.3f, 0.4f},
        {{11.6f, 52.7f, 3.5f}, {0.6f, 0, 1}, 1.0f, 0.22f},
        {{11.2f, 51.7f, 3.6f}, {0.5f, 0, 1}, 0.8f, 0.12f},
        {{10.8f, 50.9f, 3.7f}, {0.5f, 0, 1}, 0.5f, 0.08f}},
       CordEnd::None}}},
    {"03720030", // vastus medialis
     {{{{{11.6f, 83.0f, 1.0f}, {-0.4f, 0, 1}, 0.6f, 0.3f}},
       {{77, -18, 3.4f, 1.1f, 0.8f},
        {70, -32, 4.2f, 2.0f, 1.3f},
        {62, -42, 4.9f, 2.8f, 1.8f},
        {56, -49, 4.9f, 2.4f, 1.6f},
        {53.4f, -43, 4.7f, 1.3f, 0.6f}},
       {{{6.9f, 52.3f, 3.4f}, {-0.6f, 0, 1}, 1.1f, 0.22f},
        {{7.3f, 51.3f, 3.6f}, {-0.5f, 0, 1}, 0.8f, 0.12f},
        {{7.8f, 50.5f, 3.7f}, {-0.5f, 0, 1}, 0.5f, 0.08f}},
       CordEnd::None},
      {{{{11.9f, 85.2f, 1.7f}, {-0.3f, 0, 1}, 0.6f, 0.3f}, // along the inner side of the shaft
        {{11.2f, 81.5f, 1.9f}, {-0.8f, 0, 0.6f}, 0.8f, 0.6f},
        {{10.4f, 76.0f, 2.2f}, {-0.8f, 0, 0.6f}, 1.0f, 0.9f},
        {{9.6f, 70.0f, 2.2f}, {-0.8f, 0, 0.6f}, 1.2f, 1.0f},
        {{8.6f, 63.0f, 2.0f}, {-0.8f, 0, 0.6f}, 1.2f, 1.0f},
        {{7.9f, 57.0f, 1.8f}, {-0.8f, 0, 0.6f}, 1.0f, 0.6f}},
       {},
       {}}}},
    {"03720110", // vastus intermedius
     {{{{{13.1f, 84.6f, 1.4f}, {0.2f, 0, 1}, 0.9f, 0.3f}},
       {{77, 40, 4.0f, 2.8f, 1.2f}, {65, 26, 3.7f, 2.8f, 1.1f}, {58, 8, 3.4f, 2.0f, 0.9f}},
       {{{9.4f, 53.2f, 3.1f}, ToFront, 1.6f, 0.4f}}}}},
    {"03720040", // sartorius
     {{{{{12.6f, 98.6f, 5.7f}, {0.3f, 0, 1}, 0.5f, 0.25f}},
       {{94, 14, 7.2f, 1.1f, 0.5f},
        {86, -10, 7.4f, 1.5f, 0.6f},
        {76, -40, 7.2f, 1.6f, 0.6f},
        {66, -68, 6.6f, 1.6f, 0.7f},
        {57, -96, 5.9f, 1.5f, 0.6f},
        {50.5f, -100, 5.3f, 1.1f, 0.36f}},
       {{{4.65f, 46.5f, -0.9f}, {-1, 0, 0.1f}, 0.72f, 0.16f}, // from here on flat beside the next two
        {{5.50f, 44.0f, -0.2f}, {-0.9f, -0.3f, 0.3f}, 0.75f, 0.12f},
        {{6.95f, 42.3f, 0.4f}, {-0.8f, -0.2f, 0.5f}, 0.70f, 0.10f},
        {{7.95f, 41.2f, 0.8f}, {-0.7f, 0, 0.7f}, 0.60f, 0.08f}}}}},
    // The inner side.
    {"03720150", // gracilis
     {{{{{1.1f, 87.8f, 5.6f}, {-0.4f, 0, 1}, 0.45f, 0.15f},
        {{1.4f, 86.4f, 4.5f}, {-0.9f, 0, 0.4f}, 0.95f, 0.35f}},
       {{83.5f, -71, 7.9f, 1.35f, 0.45f},
        {77.5f, -87, 7.0f, 1.5f, 0.60f},
        {70, -94, 6.9f, 1.4f, 0.65f},
        {60, -110, 6.2f, 0.9f, 0.6f},
        {54.5f, -116, 5.7f, 0.52f, 0.36f},
        {50.5f, -113, 5.35f, 0.33f, 0.18f}},
       {{{4.55f, 47.0f, -2.2f}, {-1, 0, -0.2f}, 0.35f, 0.16f},
        {{5.50f, 43.9f, -1.6f}, {-0.9f, -0.3f, 0}, 0.40f, 0.12f},
        {{6.70f, 41.6f, -0.4f}, {-0.9f, -0.2f, 0.3f}, 0.45f, 0.10f},
        {{7.85f, 39.9f, 0.5f}, {-0.7f, 0, 0.7f}, 0.50f, 0.08f}}}},
     0.25f},
    // The back.
    {"03720060", // biceps femoris
     {{{{{6.4f, 86.7f, -5.2f}, ToBack, 0.5f, 0.2f}, {{7.3f, 85.0f, -5.5f}, ToBack, 0.7f, 0.3f}},
       {{78, 188, 6.0f, 1.5f, 1.1f},
        {70, 170, 6.0f, 2.1f, 1.6f},
        {62, 154, 5.6f, 2.0f, 1.5f},
        {55, 136, 5.4f, 1.3f, 0.95f},
        {50.5f, 122, 5.4f, 0.55f, 0.35f},
        {47, 116, 5.3f, 0.38f, 0.18f}},
       {{{13.1f, 44.0f, -3.4f}, {1, 0, -0.3f}, 0.45f, 0.14f}}},
      {{{{11.8f, 72.0f, -1.0f}, {0.6f, 0, -1}, 1.0f, 0.25f}},
       {{63, 132, 3.9f, 1.5f, 1.0f}, {55, 126, 4.9f, 1.2f, 0.9f}},
       {{{13.9f, 49.0f, -2.5f}, {1, 0, -0.3f}, 0.25f, 0.2f}}}}},
    {"03720070", // semitendinosus
     {{{{{6.6f, 84.9f, -4.9f}, ToBack, 0.7f, 0.3f}},
       {{78, 204, 6.4f, 1.5f, 1.1f},
        {70, 206, 6.4f, 1.9f, 1.4f},
        {62, 209, 6.0f, 1.5f, 1.1f},
        {56, 217, 5.7f, 0.6f, 0.5f},
        {50, 230, 5.6f, 0.33f, 0.19f}},
       {{{5.2f, 46.0f, -3.0f}, {-0.9f, 0, -0.4f}, 0.33f, 0.16f},
        {{5.90f, 43.0f, -2.4f}, {-1, -0.2f, -0.1f}, 0.38f, 0.12f},
        {{6.70f, 40.6f, -1.1f}, {-1, -0.1f, 0.1f}, 0.42f, 0.10f},
        {{7.85f, 38.5f, 0.4f}, {-0.7f, 0, 0.7f}, 0.50f, 0.08f}}}},
     0.35f},     // it lies in a groove of the next one
    {"03720160", // semimembranosus
     {{{{{7.8f, 86.6f, -4.9f}, ToBack, 0.6f, 0.25f}},
       {{79, 206, 4.6f, 1.3f, 0.4f},
        {70, 222, 5.1f, 2.1f, 1.1f},
        {61, 230, 5.1f, 2.6f, 1.5f},
        {57, 232, 5.0f, 2.3f, 1.4f},
        {54, 230, 5.1f, 1.6f, 1.0f},
        {51.8f, 226, 5.3f, 0.9f, 0.5f}},
       {{{5.6f, 50.0f, -4.65f}, {-0.4f, 0, -1}, 0.55f, 0.24f},
        {{5.6f, 48.0f, -4.4f}, {-0.4f, 0, -1}, 0.45f, 0.17f},
        {{5.75f, 46.4f, -4.1f}, {-0.4f, 0, -1}, 0.45f, 0.15f},
        {{6.1f, 44.9f, -4.0f}, {-0.4f, 0, -1}, 0.50f, 0.12f}}}}},
};

/// From the edge of the hip bone to the whole length of the femur; each line with half its thickness.
const std::vector<Curve> FibresOfAdductorMagnus = {
    {{{3.7f, 84.7f, 1.7f, 0.40f}, {7.4f, 84.2f, -0.6f, 0.70f}, {11.8f, 81.6f, -1.5f, 0.38f}}},
    {{{4.2f, 84.1f, 0.8f, 0.45f}, {8.0f, 80.4f, -1.4f, 1.10f}, {11.9f, 75.0f, -0.9f, 0.38f}}},
    {{{5.2f, 83.4f, -0.8f, 0.45f}, {8.0f, 76.4f, -2.2f, 1.50f}, {11.2f, 67.0f, -0.6f, 0.38f}}},
    {{{6.2f, 83.1f, -2.1f, 0.45f}, {7.6f, 73.0f, -2.4f, 1.70f}, {10.2f, 60.5f, -0.6f, 0.30f}}},
    {{{6.7f, 83.1f, -3.3f, 0.45f}, {7.2f, 70.0f, -2.4f, 1.50f}, {6.0f, 52.2f, -1.3f, 0.30f}}}};

/// Before the brevis and behind the femoral vessels, to the middle of the femur's rough line.
const std::vector<Curve> FibresOfAdductorLongus = {{{{2.8f, 89.6f, 5.8f, 0.25f},
                                                     {5.0f, 85.2f, 4.8f, 0.50f},
                                                     {8.4f, 79.0f, 2.2f, 0.55f},
                                                     {11.4f, 73.2f, -0.7f, 0.20f}}},
                                                   {{{2.3f, 89.4f, 6.0f, 0.35f},
                                                     {4.2f, 84.8f, 5.0f, 0.70f},
                                                     {7.2f, 77.4f, 2.3f, 0.85f},
                                                     {11.2f, 69.4f, -0.6f, 0.24f}}},
                                                   {{{1.9f, 89.0f, 6.0f, 0.25f},
                                                     {3.5f, 84.4f, 4.9f, 0.50f},
                                                     {6.0f, 76.0f, 2.1f, 0.60f},
                                                     {10.7f, 65.2f, -0.5f, 0.20f}}}};

// Its ends on the femur, from 80.6 down to 75.8, fit between those of the pectineus (83.6 to 80.8)
// and of the longus (73.2 to 65.2). The middle line is the thickest, 0.85 against 0.55 beside it,
// so that the sheet swells in the middle and thins towards its edges.
const std::vector<Curve> FibresOfAdductorBrevis = {
    {{{3.2f, 87.6f, 5.5f, 0.25f}, {7.4f, 84.1f, 2.3f, 0.55f}, {11.7f, 80.6f, -0.9f, 0.20f}}},
    {{{2.4f, 87.1f, 5.3f, 0.32f}, {6.6f, 82.7f, 1.8f, 0.85f}, {11.7f, 78.2f, -0.9f, 0.22f}}},
    {{{1.9f, 86.5f, 5.0f, 0.25f}, {5.9f, 81.3f, 1.2f, 0.55f}, {11.5f, 75.8f, -0.7f, 0.20f}}}};

/// Flat, from the upper edge of the pubis over its front to the femur, below the lesser trochanter.
const std::vector<Curve> FibresOfPectineus = {{{{6.3f, 93.5f, 2.4f, 0.15f},
                                                {7.3f, 91.6f, 4.0f, 0.35f},
                                                {9.2f, 88.0f, 2.7f, 0.45f},
                                                {11.7f, 83.6f, -0.8f, 0.20f}}},
                                              {{{5.0f, 92.6f, 3.7f, 0.20f},
                                                {6.1f, 90.5f, 4.9f, 0.55f},
                                                {8.5f, 86.7f, 3.1f, 0.80f},
                                                {11.5f, 82.2f, -0.8f, 0.25f}}},
                                              {{{3.6f, 91.5f, 5.0f, 0.15f},
                                                {4.8f, 89.3f, 5.4f, 0.35f},
                                                {7.7f, 85.3f, 3.3f, 0.50f},
                                                {11.3f, 80.8f, -0.8f, 0.20f}}}};

/// They begin and end on the bones' surface, and run over it.
std::vector<Curve> BetweenBones(std::vector<Curve> fibres) {
    // Works on its own copy, so the constant tables keep their values. Both ends go to where the
    // distance from the bones is 0, and their thickness in `w` stays. A line needs at least three
    // points: with two, the step after this would move the end that has just been set.
    for (Curve& line : fibres) {
        for (vec4* end : {&line.points.front(), &line.points.back()})
            *end = vec4(Onto(FromBones, vec3(*end), 0), end->w);
        // Asks for a clearance of 0.8 times the half thickness, which is 0.88 for a line of 1.10,
        // so the flesh runs close over the bone. Just the second point is moved: that is the
        // middle of the adductor magnus' lines, while the pectineus' third point stays as written.
        vec4& next = line.points[1];
        next = vec4(MovedOutOfBones(vec3(next), 0.8f * next.w), next.w);
    }
    return fibres;
}

/// Joins the muscles of the front to the kneecap.
Muscle QuadricepsTendon() {
    // From a narrow tip at 64, 0.2 wide, it broadens to 2.4 at 54 and narrows again to 1.3 at
    // 50.3. Both the strand and the course come from these sections, so that they keep together
    // when one is changed.
    const std::vector<Section> reach = {{{9.6f, 64.0f, 6.4f}, ToFront, 0.2f, 1.8f},
                                        {{9.5f, 58.5f, 5.6f}, ToFront, 1.8f, 2.2f},
                                        {{9.6f, 54.0f, 4.6f}, ToFront, 2.4f, 2.2f},
                                        {{9.4f, 52.0f, 4.4f}, ToFront, 2.1f, 1.8f},
                                        {{9.3f, 50.3f, 4.4f}, ToFront, 1.3f, 1.8f}};
    // `bed` takes just the address of the bones, so these must outlive the muscle. Designated
    // initialisers have to follow the order in which `Muscle` declares its members.
    return {.id = "03720410",
            .strands = {Strand(reach)},
            .cover = 0.76f,
            .bed = &BonesOfLeg(),
            .bandThickness = 0.34f,
            .course = UpAlong(reach),
            .fleshFrom = 53,
            .bridge = 1};
}

} // namespace

// The table's muscles come first, then the sheets, then the tendon. The vector is built anew on
// each call and belongs to the caller.
std::vector<Muscle> MusclesOfThigh() {
    std::vector<Muscle> muscles = Along(Muscles);
    // Has to run before the others are added, as it would overwrite the tendon's cover of 0.76 and
    // give one to the adductor magnus.
    for (Muscle& muscle : muscles)
        muscle.cover = 0.8f; // there is more fat than further down
    // Sets no `cover`, so the default of `Muscle` holds here, unlike for the other sheets. Its
    // five lines are fitted to the bones first, since they both begin and end there.
    muscles.push_back({.id = "03720050",
                       .sheets = {Sheet(BetweenBones(FibresOfAdductorMagnus), 16, 12)},
                       .spread = 0.5f,
                       .isWrapped = true});
    // Goes in without `BetweenBones`, as does the brevis: the ends lie exactly where the table
    // puts them, and have to be corrected there if the bones change.
    muscles.push_back({.id = "03720130",
                       .sheets = {Sheet(FibresOfAdductorLongus, 12, 16)},
                       .cover = 0.8f,
                       .lead = 0.3f,
                       .isWrapped = true});
    muscles.push_back({.id = "03720140",
                       .sheets = {Sheet(FibresOfAdductorBrevis, 12, 12)},
                       .cover = 0.8f,
                       .isWrapped = true});
    // Fitted to the bones because it runs over the front of the pubis, where its second points
    // could otherwise sink in.
    muscles.push_back({.id = "03720120",
                       .sheets = {Sheet(BetweenBones(FibresOfPectineus), 12, 16)},
                       .cover = 0.8f,
                       .isWrapped = true});
    muscles.push_back(QuadricepsTendon());
    return muscles;
}

} // namespace Drawing
