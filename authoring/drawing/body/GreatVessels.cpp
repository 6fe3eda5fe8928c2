/*
 * Keeps the courses of the large vessels at the heart as places with radii, and makes hollow pipes
 * of them. `MakeGreatVessels` goes through the table: vessels that end in the lungs are fitted
 * into them and get finer branches, while the others get short stumps where the caller's branches
 * leave them. The remaining functions measure distances and places on the same courses, so that a
 * change in the table moves the drawing and all that is measured by it.
 */
#include "authoring/drawing/body/GreatVessels.h"

#include "authoring/drawing/body/LungBranches.h"
#include "authoring/drawing/shapes/Pipes.h"

#include <algorithm>
#include <string_view>

namespace Drawing {

namespace {

struct GreatVessel {
    const char* id;
    Tissue tissue;
    // Its thickness, inward from the radius in `courses`.
    float wall;
    // The first one is also the trunk, by which `StumpOf`, `MiddleOfWall` and `AortaAt` go; side
    // courses do not count there.
    std::vector<Curve> courses; // the first one begins within its chamber's wall: both are one room
    bool isInLungs = false;     // where they end
};

// The aorta must stay first, because `AortaAt` takes it by its place; the others are sought by
// `id`. The tissue goes by the blood and not by the name: the arteries of the lungs carry blood
// poor in oxygen and count as veins, the veins of the lungs as arteries.
const GreatVessel GreatVessels[] = {
    {"04330010", // aorta
     Tissue::Artery,
     0.2f,
     {{{{1.72f, 130.8f, 2.04f, 1.34f},
        {1.35f, 131.5f, 2.1f, 1.32f},
        {0.95f, 132.7f, 2.35f, 1.5f},
        {0.6f, 134.5f, 2.6f, 1.28f},
        {0.4f, 136.8f, 2.45f, 1.26f},
        {1.3f, 138.9f, 1.5f, 1.2f}, // to the left of the windpipe
        {2.55f, 139.4f, -0.8f, 1.15f},
        {2.85f, 137.6f, -3.1f, 1.14f},
        {2.55f, 134.5f, -4.0f, 1.1f},
        {1.95f, 127.5f, -4.15f, 1.05f},
        {1.5f, 123.5f, -3.25f, 1.0f},
        {1.0f, 115.3f, -0.2f, 0.9f},
        {0.9f, 111.0f, 1.25f, 0.85f},
        {0.8f, 106.0f, 2.2f, 0.78f},
        {0.35f, 104.0f, 2.5f, 0.74f}}}}},
    {"04330030", // pulmonary trunk and arteries
     Tissue::Vein,
     0.18f,
     {{{{2.5f, 134.0f, 4.44f, 1.33f},
        {2.58f, 134.6f, 4.26f, 1.36f},
        {2.8f, 135.2f, 3.85f, 1.36f},
        {2.9f, 136.0f, 3.2f, 1.28f},
        {2.9f, 136.9f, 1.3f, 1.1f},
        {3.7f, 137.1f, -0.7f, 0.95f},
        {5.0f, 136.3f, -2.4f, 0.8f},
        {6.2f, 134.4f, -3.8f, 0.62f},
        {7.0f, 130.8f, -4.4f, 0.42f},
        {7.8f, 126.2f, -5.0f, 0.16f}}},
      {{{2.7f, 136.8f, 1.0f, 0.98f},
        {1.0f, 136.4f, 0.1f, 0.92f},
        {-1.6f, 136.0f, -0.5f, 0.88f},
        {-4.0f, 135.4f, -0.9f, 0.75f},
        {-5.8f, 133.6f, -2.2f, 0.58f},
        {-6.8f, 129.6f, -3.6f, 0.4f},
        {-7.8f, 125.0f, -4.4f, 0.16f}}},
      {{{4.6f, 136.7f, -1.8f, 0.55f}, {6.2f, 138.2f, -1.6f, 0.4f}, {7.4f, 141.0f, -1.6f, 0.13f}}},
      {{{5.1f, 136.6f, -1.7f, 0.42f}, {7.2f, 137.0f, 0.6f, 0.3f}, {8.4f, 135.0f, 2.4f, 0.12f}}},
      {{{6.3f, 133.6f, -3.9f, 0.4f}, {8.4f, 130.8f, -2.6f, 0.27f}, {9.8f, 127.0f, -1.4f, 0.11f}}},
      {{{-3.2f, 135.7f, -0.8f, 0.58f}, {-5.0f, 137.8f, -1.0f, 0.4f}, {-6.8f, 140.8f, -1.4f, 0.13f}}},
      {{{-4.8f, 137.3f, -0.9f, 0.38f}, {-7.2f, 137.0f, 1.6f, 0.28f}, {-8.0f, 135.4f, 2.8f, 0.11f}}},
      {{{-5.6f, 133.9f, -1.9f, 0.4f}, {-7.6f, 131.6f, 1.0f, 0.27f}, {-9.2f, 129.4f, 4.0f, 0.11f}}},
      {{{-6.3f, 131.8f, -2.9f, 0.36f}, {-8.8f, 128.4f, -1.8f, 0.24f}, {-10.2f, 124.8f, -1.0f, 0.1f}}}},
     true},
    {"05320020", // left pulmonary veins
     Tissue::Artery,
     0.16f,
     {{{{4.5f, 133.36f, -1.64f, 0.7f},
        {5.25f, 133.6f, -1.7f, 0.66f},
        {6.0f, 133.9f, -0.9f, 0.56f},
        {6.4f, 134.9f, 0.4f, 0.46f},
        {6.3f, 136.8f, 1.3f, 0.34f},
        {6.6f, 139.6f, 1.0f, 0.13f}}},
      {{{6.2f, 134.0f, -0.6f, 0.4f}, {8.2f, 133.2f, 1.4f, 0.26f}, {9.4f, 130.6f, 4.0f, 0.1f}}},
      {{{4.36f, 131.18f, -2.62f, 0.68f},
        {5.0f, 131.0f, -3.2f, 0.66f},
        {5.8f, 129.0f, -3.7f, 0.48f},
        {6.8f, 126.2f, -4.6f, 0.32f},
        {8.2f, 123.0f, -5.2f, 0.13f}}},
      {{{5.7f, 129.4f, -3.5f, 0.34f}, {7.0f, 127.4f, -1.6f, 0.24f}, {8.6f, 125.2f, 0.8f, 0.1f}}}},
     true},
    {"05310020", // right pulmonary veins
     Tissue::Artery,
     0.16f,
     {{{{-1.52f, 132.92f, -1.78f, 0.7f},
        {-2.3f, 133.17f, -2.08f, 0.7f},
        {-3.1f, 133.42f, -2.3f, 0.6f},
        {-4.4f, 133.3f, -1.2f, 0.5f},
        {-5.5f, 134.0f, 0.2f, 0.42f},
        {-6.1f, 135.8f, 0.2f, 0.32f},
        {-6.6f, 138.8f, -0.4f, 0.13f}}},
      {{{-4.8f, 133.4f, -0.7f, 0.4f}, {-6.8f, 132.2f, 2.4f, 0.26f}, {-8.2f, 130.2f, 5.0f, 0.1f}}},
      {{{-1.52f, 130.94f, -2.04f, 0.7f},
        {-2.3f, 130.9f, -2.4f, 0.7f},
        {-4.2f, 130.5f, -3.2f, 0.5f},
        {-6.0f, 127.8f, -4.4f, 0.34f},
        {-7.6f, 123.6f, -5.0f, 0.13f}}},
      {{{-4.8f, 129.8f, -3.6f, 0.34f}, {-7.8f, 127.4f, -3.2f, 0.24f}, {-9.8f, 124.6f, -2.2f, 0.1f}}}},
     true},
    {"05330010", // superior vena cava
     Tissue::Vein,
     0.16f,
     {{{{-1.57f, 133.4f, 1.36f, 1.12f},
        {-1.7f, 135.6f, 1.3f, 1.13f},
        {-1.85f, 137.4f, 1.6f, 1.1f},
        {-2.3f, 139.4f, 2.8f, 1.05f},
        {-2.6f, 140.8f, 3.8f, 0.95f}}}}},
    {"05330020", // inferior vena cava
     Tissue::Vein,
     0.16f,
     {{{{-1.55f, 127.2f, 1.4f, 1.2f},
        {-1.6f, 125.7f, 1.3f, 1.2f},
        {-1.75f, 123.8f, 1.1f, 1.2f},
        {-2.1f, 120.5f, 0.5f, 1.15f},
        {-1.95f, 113.0f, 1.2f, 1.08f},
        {-2.15f, 108.0f, 1.6f, 0.92f}, // beside the vertebrae's fronts
        {-1.95f, 105.4f, 1.68f, 0.83f},
        {-1.65f, 103.5f, 1.87f, 0.85f}}}}},
};

/// The beginning of a branch within its walls, widening towards the trunk and cut off shortly beyond it.
/// Empty if it begins elsewhere.
Curve StumpOf(const Curve& branch, const Wire& trunk, float trunkRadius) {
    constexpr int Steps = 100;
    constexpr float Wall = 0.12f, Length = 2, Funnel = 0.45f; // in parts of its radius
    Curve stump;
    // A branch belongs to this trunk only if its first place lies within it.
    if (trunk.Distance(vec3(branch.points.front())) > 0)
        return stump;
    // The thinner the branch, the wider its mouth: half as wide as the trunk gives 0.225, as wide
    // or wider gives none.
    const float funnel = Funnel * max(1 - branch.points.front().w / trunkRadius, 0.0f);
    float beyond = 0;
    // The distance is negative within the trunk, so the part inside is kept as well. It ends with
    // the first place at least two of its own radii outside, or with the branch itself if that is
    // shorter.
    for (int i = 0; i <= Steps && beyond < Length; ++i) {
        const vec4 place = branch.At(float(i) / Steps);
        beyond = trunk.Distance(vec3(place)) / place.w;
        // Away from the trunk 0.88 of the radius is left, which keeps the stump inside the
        // branch's own wall.
        stump.points.push_back(vec4(vec3(place), place.w * (1 - Wall + funnel * Hill(beyond, 0, 0.7f))));
    }
    return stump;
}

Wire MiddleOfWall(std::string_view id) {
    // The `id` must be in the table, for the result is used without a test.
    const GreatVessel& vessel = *std::ranges::find(GreatVessels, id, &GreatVessel::id);
    Curve course = vessel.courses.front();
    for (vec4& point : course.points)
        point.w -= vessel.wall / 2;
    return Wire(course, 100);
}

} // namespace

float FromWallOfAorta(vec3 p) {
    static const Wire aorta = MiddleOfWall("04330010");
    return aorta.Distance(p);
}

float FromWallsOfVenaeCavae(vec3 p) {
    static const Wire upper = MiddleOfWall("05330010"), lower = MiddleOfWall("05330020");
    // The nearer of the two counts.
    return min(upper.Distance(p), lower.Distance(p));
}

vec3 AortaAt(float height) {
    constexpr int Pieces = 100;
    const Curve& aorta = GreatVessels[0].courses.front();
    vec3 below(aorta.points.back());
    // Upwards from the lower end, because the aorta passes many heights twice. Height 132 is thus
    // found on the part that descends before the spine, not on the one that rises from the heart.
    for (int i = Pieces - 1; i > 0; --i) {
        const vec3 place(aorta.At(float(i) / Pieces));
        if (place.y > height)
            return mix(below, place, Saturate((height - below.y) / (place.y - below.y)));
        below = place;
    }
    // Reached when the height lies above the top of the arch: the answer is then the beginning at
    // the heart.
    return vec3(aorta.points.front());
}

// Each branch is tried on every vessel outside the lungs; `StumpOf` gives an empty curve where it
// does not begin, so the caller need not sort them.
Parts MakeGreatVessels(std::span<const Curve> branches) {
    constexpr float LeastWidth = 1.8f; // of a stump into which one looks, in parts of the wall
    Parts parts;
    for (const GreatVessel& vessel : GreatVessels) {
        std::vector<Curve> courses = vessel.isInLungs ? WithinLungs(vessel.courses) : vessel.courses;
        if (!vessel.isInLungs) {
            const Wire trunk(vessel.courses.front(), 100);
            for (const Curve& branch : branches) {
                // Measured against the radius at the trunk's far end, 0.74 for the aorta, and not
                // where the branch leaves.
                Curve stump = StumpOf(branch, trunk, vessel.courses.front().points.back().w);
                // A narrower stump would be nearly all wall. At the aorta its last radius must
                // exceed 1.8 * 0.2 = 0.36, at the venae cavae 0.288.
                if (!stump.points.empty() && stump.points.back().w > LeastWidth * vessel.wall)
                    courses.push_back(std::move(stump));
            }
        }
        // All courses go in together, so that trunk and stumps become one pipe with a common room.
        parts.push_back({Pipes(courses, vessel.wall), vessel.tissue, vessel.id});
        if (vessel.isInLungs)
            parts.back().mesh.Append(LungBranches(courses, 2));
    }
    return parts;
}

} // namespace Drawing
