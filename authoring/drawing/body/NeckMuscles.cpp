/*
 * Describes the muscles of the neck by a table of hand-set sections and fits them between bones
 * and skin. `MusclesOfNeck` copies each table entry into a `Muscle`, moving every section and
 * every point of a plate out of the bones and below the skin, and gives two muscles extras that
 * are found by their id. One of these extras, `TroughForVein`, is evaluated only when the surface
 * is asked for. `FromMusclesOfGlands` keeps its own fitted copy of two of the muscles and measures
 * the distance to them.
 */
#include "authoring/drawing/body/NeckMuscles.h"

#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/VesselTables.h"

namespace Drawing {

namespace {

// One row of the table below, filled by position: the order of these fields is the order of the
// values there, and values left out at the end take the defaults given here.
struct NeckMuscle {
    const char* id;
    // Each strand is a chain of sections. Side slips and further heads are strands of their own
    // that end close to the main one, such as the slips of the levator scapulae.
    std::vector<std::vector<Section>> strands;
    // Handed on to the `Muscle`; `FromMusclesOfGlands` takes it off the distance to the strands.
    float spread = 0.4f;
    // It has two effects in `MusclesOfNeck`: the muscle counts as small, and its sections first
    // keep their half thickness and 0.08 more from the bones.
    bool isOnLarynx = false;    // a strap between it and the skin
    float lead = 0;             // as of `Muscle`
    // Measured from the skin to the surface of the muscle, as the half thickness is added to it
    // for the middle. It also sets the cover, though that goes no higher than 0.4.
    float below = 0.45f;        // so much skin and flesh
    std::vector<Curve> plate{}; // where it spreads over the skull, as of a `Sheet`
};
constexpr float OfThin = 0.12f; // larynx and pharynx lie close behind and before these
// Less than the default of 0.45, so that the thin straps before the larynx can lie close under the
// skin.
constexpr float OverLarynx = 0.2f;

// Heights are in y, and larger z is further to the front; x is above 0 throughout, so one side of
// the body is described. The entries need not be sorted, as the code looks for an id and not for a
// position, but changing the id of the first entry or of the digastric would cut them off from
// their extras.
const NeckMuscle NeckMuscles[] = {
    {"03220010",                                          // sternocleidomastoid
     {{{{5.9f, 153.6f, 1.0f}, {1, 0, 0.3f}, 1.4f, 0.38f}, // over the great vessels
       {{4.1f, 148.2f, 4.2f}, {0.7f, 0, 1}, 0.95f, 0.55f},
       {{2.75f, 145.2f, 5.8f}, {0.4f, 0, 1}, 0.60f, 0.33f},
       {{2.1f, 144.0f, 6.5f}, {0.3f, 0, 1}, 0.42f, 0.2f}, // over the joint of breastbone and clavicle
       {{1.75f, 143.0f, 6.75f}, {0.2f, 0, 1}, 0.34f, 0.16f},
       {{1.5f, 141.6f, 6.7f}, {0.2f, 0.1f, 1}, 0.28f, 0.11f},
       {{1.35f, 140.6f, 6.7f}, {0.2f, 0.3f, 1}, 0.30f, 0.09f}},
      {{{5.6f, 155.0f, 0.7f}, {1, 0, 0.4f}, 0.9f, 0.4f},
       {{5.6f, 149.4f, 2.8f}, {1, 0, 0.8f}, 1.05f, 0.50f},
       {{5.45f, 146.6f, 4.5f}, {0.5f, 0, 1}, 1.05f, 0.28f},
       {{5.2f, 145.1f, 5.7f}, {0.3f, 0, 1}, 1.10f, 0.24f},
       {{5.35f, 143.95f, 6.2f}, {0.3f, 0, 1}, 1.15f, 0.26f}}},
     0.15f,
     false,
     0.9f,
     0.25f,
     // From the mastoid process along the nuchal line.
     {{{{5.6f, 158.2f, 1.5f, 0.16f}, {5.8f, 156.2f, 1.9f, 0.28f}, {5.7f, 153.0f, 2.2f, 0.30f}}},
      {{{5.65f, 159.5f, -0.15f, 0.14f}, {5.9f, 156.6f, 0.9f, 0.30f}, {5.9f, 153.0f, 1.3f, 0.36f}}},
      {{{5.2f, 160.15f, -2.6f, 0.14f}, {5.8f, 157.0f, -0.4f, 0.28f}, {5.9f, 153.0f, 0.5f, 0.36f}}},
      {{{4.5f, 160.7f, -4.5f, 0.12f}, {5.5f, 157.4f, -1.9f, 0.24f}, {5.8f, 153.0f, -0.2f, 0.28f}}}}},
    {"03220020",                                               // splenius
     {{{{4.4f, 159.4f, -1.2f}, {0.4f, -0.9f, 0}, 1.0f, 0.09f}, // flat on the skull
       {{4.7f, 158.5f, -1.6f}, {0.7f, -0.4f, -0.4f}, 1.0f, 0.16f},
       {{4.7f, 157.2f, -2.1f}, {0.8f, -0.1f, -0.6f}, 1.1f, 0.3f},
       {{4.3f, 154.4f, -3.5f}, {0.7f, 0, -1}, 1.7f, 0.5f},
       {{2.2f, 148.6f, -5.6f}, {0.3f, 0, -1}, 1.3f, 0.32f},
       {{1.15f, 143.4f, -9.2f}, {0.2f, 0, -1}, 0.7f, 0.22f},
       {{0.9f, 137.4f, -11.4f}, {0.2f, 0, -1}, 0.5f, 0.18f},
       {{0.6f, 131.4f, -12.3f}, {0.2f, 0, -1}, 0.3f, 0.15f}},
      {{{3.5f, 160.6f, -5.15f}, {0.25f, -0.7f, -0.65f}, 0.85f, 0.09f}, // to the nuchal line
       {{3.6f, 159.6f, -4.8f}, {0.4f, -0.4f, -0.8f}, 0.95f, 0.16f},
       {{3.6f, 158.3f, -4.4f}, {0.5f, -0.3f, -0.8f}, 1.1f, 0.3f},
       {{3.9f, 155.2f, -3.9f}, {0.6f, 0, -1}, 1.2f, 0.35f},
       {{3.2f, 152.0f, -4.4f}, {0.5f, 0, -1}, 1.2f, 0.35f}},
      {{{4.0f, 159.65f, -3.4f}, {0.45f, -0.8f, -0.35f}, 1.1f, 0.09f}, // between both
       {{4.2f, 158.8f, -3.4f}, {0.6f, -0.4f, -0.6f}, 1.1f, 0.16f},
       {{4.3f, 157.8f, -3.2f}, {0.6f, -0.2f, -0.7f}, 1.0f, 0.3f},
       {{4.1f, 155.2f, -3.7f}, {0.6f, 0, -1}, 1.2f, 0.35f}},
      {{{3.55f, 158.4f, 0.2f}, {1, 0, -0.5f}, 0.25f, 0.2f}, // to the first vertebra
       {{3.8f, 157.3f, -1.1f}, {1, 0, -0.5f}, 0.35f, 0.3f},
       {{4.1f, 155.4f, -2.6f}, {0.8f, 0, -1}, 0.5f, 0.4f}},
      {{{2.75f, 156.3f, -0.1f}, {1, 0, -0.5f}, 0.25f, 0.2f}, // and the second one
       {{3.1f, 155.8f, -1.3f}, {1, 0, -0.5f}, 0.35f, 0.3f},
       {{3.9f, 154.6f, -2.8f}, {0.8f, 0, -1}, 0.5f, 0.4f}}},
     0.4f,
     false,
     0.6f,
     0.6f},
    {"03220030",                                                      // semispinalis
     {{{{1.35f, 160.1f, -5.45f}, {0.1f, -0.7f, -0.7f}, 1.25f, 0.07f}, // below the nuchal line
       {{1.4f, 158.7f, -4.5f}, {0.1f, -0.4f, -1}, 1.35f, 0.35f},
       {{1.6f, 156.6f, -3.8f}, {0.2f, 0, -1}, 1.4f, 0.65f},
       {{1.7f, 153.6f, -3.7f}, {0.2f, 0, -1}, 1.4f, 0.7f},
       {{2.3f, 147.6f, -5.4f}, {0.2f, 0, -1}, 1.1f, 0.75f},
       {{2.4f, 142.6f, -8.4f}, {0.2f, 0, -1}, 0.6f, 0.35f},
       {{3.0f, 138.6f, -9.6f}, {0.2f, 0, -1}, 0.50f, 0.32f},
       {{3.0f, 134.4f, -10.4f}, {0.2f, 0, -1}, 0.40f, 0.26f}},
      {{{2.35f, 147.95f, -3.2f}, {0.3f, 0, -1}, 0.32f, 0.3f}, // from the neck's lowest vertebra
       {{2.2f, 149.4f, -4.1f}, {0.3f, 0, -1}, 0.5f, 0.45f},
       {{2.0f, 151.6f, -4.4f}, {0.2f, 0, -1}, 0.6f, 0.5f}},
      {{{2.25f, 144.15f, -6.8f}, {0.2f, 0, -1}, 0.3f, 0.2f}, // and the chest's upper ones
       {{2.35f, 146.4f, -6.3f}, {0.2f, 0, -1}, 0.5f, 0.4f}},
      {{{2.68f, 141.8f, -8.1f}, {0.2f, 0, -1}, 0.3f, 0.2f},
       {{2.4f, 144.2f, -7.7f}, {0.2f, 0, -1}, 0.45f, 0.35f}}},
     0.4f,
     false,
     0.5f,
     0.9f},
    {"03220040",                                            // levator scapulae
     {{{{3.8f, 158.0f, -0.1f}, {1, 0, -0.3f}, 0.35f, 0.3f}, // with slips from the next vertebrae
       {{4.2f, 156.0f, -0.4f}, {1, 0, -0.3f}, 0.45f, 0.35f},
       {{4.5f, 153.0f, -1.8f}, {1, 0, -0.4f}, 0.9f, 0.6f},
       {{5.6f, 148.4f, -5.4f}, {1, 0.2f, -0.6f}, 0.9f, 0.55f},
       {{7.6f, 144.4f, -9.2f}, {0.4f, 0.4f, -1}, 0.8f, 0.25f}},
      {{{3.0f, 155.9f, -0.3f}, {1, 0, -0.3f}, 0.25f, 0.25f},
       {{4.3f, 153.2f, -1.6f}, {1, 0, -0.4f}, 0.4f, 0.35f}},
      {{{2.9f, 154.95f, -0.3f}, {1, 0, -0.3f}, 0.25f, 0.25f},
       {{4.4f, 152.4f, -2.0f}, {1, 0, -0.4f}, 0.4f, 0.35f}},
      {{{2.9f, 152.9f, -0.5f}, {1, 0, -0.3f}, 0.3f, 0.3f},
       {{4.6f, 151.6f, -2.8f}, {1, 0, -0.4f}, 0.4f, 0.35f}}},
     0.4f,
     false,
     0.5f,
     0.95f},
    {"03220050",                                           // scalenes
     {{{{2.6f, 154.6f, 0.65f}, {0.4f, 0, 1}, 0.4f, 0.25f}, // flat, before the nerves of the arm
       {{3.3f, 151.6f, 0.8f}, {0.4f, 0, 1}, 0.6f, 0.35f},
       {{4.2f, 147.8f, 1.25f}, {0.4f, 0, 1}, 0.65f, 0.35f},
       {{5.2f, 144.1f, 1.9f}, {0.3f, 0.5f, 1}, 0.5f, 0.25f}},
      {{{2.9f, 155.6f, 0.05f}, {1, 0, 0}, 0.35f, 0.3f}, // behind them
       {{3.15f, 154.8f, -0.05f}, {1, 0, 0}, 0.45f, 0.4f},
       {{3.8f, 153.0f, -0.7f}, {1, 0, 0}, 0.6f, 0.5f},
       {{4.4f, 149.8f, -1.2f}, {1, 0, 0}, 0.9f, 0.8f},
       {{5.8f, 145.0f, -1.7f}, {1, 0, 0}, 0.8f, 0.35f}},
      {{{3.2f, 149.6f, -1.9f}, {1, 0, 0}, 0.4f, 0.4f}, // over the first rib to the second one
       {{5.2f, 146.6f, -2.9f}, {1, 0.3f, 0}, 0.6f, 0.45f},
       {{7.2f, 142.9f, -3.8f}, {1, 0.6f, 0}, 0.6f, 0.2f}},
      {{{2.85f, 151.4f, -0.35f}, {1, 0, 0}, 0.3f, 0.3f}, // with slips from the vertebrae beside them
       {{4.1f, 149.8f, -1.2f}, {1, 0, 0}, 0.5f, 0.45f}},
      {{{3.1f, 147.95f, -2.25f}, {1, 0, 0}, 0.3f, 0.3f}, {{4.9f, 146.6f, -2.8f}, {1, 0.3f, 0}, 0.4f, 0.35f}}},
     0.15f,
     false,
     0.4f},
    {"03220060", // longus colli
     {{{{0.9f, 157.6f, 2.0f}, {0, 0, 1}, 0.5f, 0.3f},
       {{1.5f, 152.0f, 2.0f}, {0, 0, 1}, 0.7f, 0.4f},
       {{1.1f, 146.6f, -0.3f}, {0, 0, 1}, 0.6f, 0.3f},
       {{0.9f, 141.4f, -3.1f}, {0, 0, 1}, 0.4f, 0.2f}}}, // on the third vertebra of the chest
     OfThin},
    {"03220070", // sternohyoid
     {{{{0.65f, 151.0f, 6.9f}, {0.1f, 0, 1}, 0.55f, 0.10f},
       {{0.75f, 149.0f, 6.2f}, {0.15f, 0, 1}, 0.60f, 0.13f},
       {{0.95f, 146.6f, 5.6f}, {0.2f, 0, 1}, 0.70f, 0.15f},
       {{1.35f, 143.8f, 5.3f}, {0.2f, 0, 1}, 0.75f, 0.15f},
       {{1.7f, 141.6f, 5.0f}, {0.2f, 0, 1}, 0.70f, 0.12f}}},
     OfThin,
     true,
     0,
     OverLarynx},
    {"03220080", // sternothyroid and thyrohyoid
     {{{{1.5f, 151.3f, 5.9f}, {0.5f, 0, 1}, 0.50f, 0.12f},
       {{1.7f, 150.0f, 5.0f}, {0.6f, 0, 1}, 0.65f, 0.13f},
       {{1.8f, 148.6f, 4.6f}, {0.6f, 0, 1}, 0.75f, 0.14f},
       {{1.9f, 146.0f, 4.7f}, {0.5f, 0, 1}, 0.80f, 0.15f},
       {{1.2f, 142.2f, 4.4f}, {0.3f, 0, 1}, 0.75f, 0.15f},
       {{0.6f, 140.2f, 5.2f}, {0.1f, 0.3f, 1}, 0.45f, 0.10f}}}, // behind the breastbone
     OfThin,
     true,
     0,
     OverLarynx},
    {"03220090", // omohyoid
     {{{{1.45f, 150.85f, 5.85f}, {0.5f, 0, 1}, 0.33f, 0.10f},
       {{2.2f, 149.0f, 5.2f}, {0.7f, 0, 1}, 0.42f, 0.15f},
       {{2.9f, 147.5f, 4.1f}, {0.8f, 0, 1}, 0.36f, 0.16f}, // below the sternocleidomastoid
       {{3.8f, 146.8f, 3.65f}, {0.6f, 0, 1}, 0.22f, 0.08f},
       {{4.7f, 146.2f, 2.8f}, {0.8f, 0.2f, 1}, 0.22f, 0.07f},
       {{5.9f, 145.75f, 1.5f}, {0.9f, 0.3f, 0.7f}, 0.42f, 0.14f},
       {{8.4f, 145.2f, -3.0f}, {0.6f, 0.8f, 0.3f}, 0.55f, 0.20f},
       {{10.4f, 144.4f, -6.2f}, {0.2f, 1, 0.3f}, 0.5f, 0.2f},
       {{11.7f, 142.8f, -7.8f}, {0.2f, 1, 0.6f}, 0.5f, 0.15f}}},
     OfThin,
     true,
     0.2f,
     OverLarynx},
    {"03220190",                                             // digastric
     {{{{4.25f, 158.4f, -0.1f}, {0.5f, -1, 0}, 0.3f, 0.25f}, // from the notch inside the mastoid process
       {{4.65f, 157.4f, 1.2f}, {1, -0.5f, 0}, 0.45f, 0.3f},  // between parotid gland and great vessels
       {{4.0f, 155.9f, 2.75f}, {1, -0.5f, 0}, 0.5f, 0.35f},
       {{3.2f, 154.0f, 4.4f}, {0.7f, -1, 0}, 0.4f, 0.33f},
       {{2.7f, 152.8f, 5.5f}, {0.5f, -1, 0}, 0.22f, 0.2f}, // a tendon joins its bellies
       {{2.2f, 151.9f, 6.4f}, {0.3f, -1, 0}, 0.2f, 0.18f},
       {{1.95f, 151.65f, 7.2f}, {0.1f, -1, 0}, 0.22f, 0.18f},
       {{1.5f, 151.5f, 8.6f}, {0, -1, 0}, 0.6f, 0.35f},
       {{0.8f, 151.8f, 10.05f}, {0, -1, 0}, 0.5f, 0.25f}}},
     0.15f},
    {"03220110", // mylohyoid
     {{{{1.0f, 152.7f, 9.9f}, {0, -1, 0}, 0.9f, 0.2f},
       {{1.4f, 152.4f, 8.2f}, {0, -1, 0}, 1.4f, 0.22f},
       {{1.1f, 151.9f, 6.6f}, {0, -1, 0}, 1.0f, 0.2f}}},
     OfThin},
};

/// The external jugular vein runs over the muscle, which leaves it a shallow trough.
float TroughForVein(vec3 p) {
    constexpr float Depth = 0.45f, HalfWidth = 0.8f;
    // Made at the first call and kept, because the trees need not be built again for each point
    // that is asked for.
    static const Wire vein = [] {
        const std::vector<VesselTree> veins = TreesOf(HeadVeins(), Tissue::Vein);
        // The result of the search is used straight away, so the veins of the head must hold a
        // tree with this id and at least one branch, its first one being the course of the trough.
        Curve middle =
            InItsRoom(std::ranges::find(veins, "05220020", &VesselTree::id)->branches.front(), Bones::Beside);
        // With its width taken away the curve is a bare line, so distances count from the middle
        // of the vein and not from its wall.
        for (vec4& point : middle.points)
            point.w = 0;
        // Two pieces for each point of the curve, so that the wire follows its bends.
        return Wire(middle, 2 * int(middle.points.size()));
    }();
    // The result is a depth and not a distance: it is scaled by `Depth` and depends only on how
    // far the point is from the vein.
    return Depth * Hill(vein.Distance(p), 0, HalfWidth);
}

} // namespace

std::vector<Muscle> MusclesOfNeck() {
    std::vector<Muscle> muscles;
    for (const NeckMuscle& muscle : NeckMuscles) {
        // A muscle with 0.6 above it gets a cover of 0.4, a strap with 0.2 keeps 0.2.
        muscles.push_back({.id = muscle.id,
                           .spread = muscle.spread,
                           .cover = min(muscle.below, 0.4f),
                           .lead = muscle.lead,
                           .isSmall = muscle.isOnLarynx});
        if (muscles.back().id == "03220010") {
            // Only the function is stored here; the veins are not read before it is first called.
            muscles.back().furrows = TroughForVein;
            muscles.back().cells = 0.6f; // there is little room between skull and skin
        }
        // The digastric is one strand with a thin stretch in the middle, and this paints that
        // stretch as tendon.
        if (muscles.back().id == "03220190")
            muscles.back().tendon = [](vec3 p) {
                // Full tendon within 0.8 of this point, half at 1.15 and none from 1.5 on. The
                // point lies on the thin sections of the strand, so when they are moved in the
                // table it has to move with them.
                return smoothstep(1.5f, 0.8f, distance(p, vec3(2.3f, 152.1f, 6.3f)));
            };
        // The strand is taken by value, since its sections are changed below and the table is
        // constant.
        for (std::vector<Section> strand : muscle.strands) {
            for (Section& section : strand) {
                const float half = section.halfThickness;
                // First out of the bones, so that the way below the skin starts from a place
                // outside them. A strap with half a thickness of 0.15 asks for 0.23 here, other
                // muscles for 0.
                const vec3 onBones = MovedOutOfBones(section.middle, muscle.isOnLarynx ? half + 0.08f : 0);
                // The bones come last and so have the final word where there is too little room
                // for both. A strap of 0.15 with 0.2 above it is brought 0.35 below the skin, then
                // kept 0.075 from the bones; thicker muscles ask for 0.1 at most, so they may
                // still sink partly into the bone they lie on.
                section.middle = // the skull has less skin and flesh over it
                    MovedOutOfBones(MovedBelowSkin(onBones, half + muscle.below), 0.5f * min(half, 0.2f));
            }
            muscles.back().strands.emplace_back(strand);
        }
        // The plate is copied for the same reason as the strands. An entry without one gets no
        // sheet.
        if (std::vector<Curve> plate = muscle.plate; !plate.empty()) {
            for (Curve& line : plate) {
                // Fitted like the sections, but with a fixed 0.1 from the bones: a point with `w`
                // 0.16 and 0.25 above it goes 0.41 below the skin. `w` itself stays, so the plate
                // keeps the thickness given in the table.
                for (vec4& point : line.points)
                    point = vec4(MovedOutOfBones(MovedBelowSkin(vec3(point), point.w + muscle.below), 0.1f),
                                 point.w);
            }
            muscles.back().sheets = {Sheet(plate, 12, 12)};
        }
    }
    return muscles;
}

// Gives the distance from a point to the nearer of the sternocleidomastoid and the digastric, less
// the spread of each, so it falls below 0 within that spread. Only their strands as `NearestTo`
// sees them count here; the trough for the vein is not taken off.
float FromMusclesOfGlands(vec3 p) {
    // Fitting all muscles of the neck to bones and skin is done once, at the first call, and the
    // two that remain serve all later ones.
    static const std::vector<Muscle> both = [] {
        std::vector<Muscle> muscles = MusclesOfNeck();
        // Exactly two entries must be left, as both places are read below without a check. Which
        // of them comes first does not matter, because the smaller value is taken.
        std::erase_if(
            muscles, [](const Muscle& muscle) { return muscle.id != "03220010" && muscle.id != "03220190"; });
        return muscles;
    }();
    // The spread is taken off before comparing, since each muscle has its own and the nearer
    // strand need not have the nearer surface.
    return min(both[0].NearestTo(p).distance - both[0].spread,
               both[1].NearestTo(p).distance - both[1].spread);
}

} // namespace Drawing
