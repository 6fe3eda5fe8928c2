/*
 * Builds the muscles of head and neck as strands and sheets and returns them in one list. Two
 * tables hold most of them: neck strands are written out as full sections in the body's space,
 * while face strands are only places with a width in the head's space, which are then laid on skin
 * or skull. Temporalis and the tendon over the skull are sheets, each built by its own function.
 * MusclesOfHead brings all four sources together. The places in the tables have x at or above 0,
 * so they describe one half of the head.
 */
#include "authoring/drawing/body/HeadMuscles.h"

#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Skull.h"

namespace Drawing {

namespace {

// Each strand is a row of sections from one end of the muscle to the other. A muscle with several
// parts, such as the sternocleidomastoid, has one strand for each.
struct NeckMuscle {
    const char* id;
    std::vector<std::vector<Section>> strands;
};

// A section is a place, the direction it faces, half its width and half its thickness. The
// directions aren't of unit length. Masseter and buccinator stand here too, so they get the same
// spread and cover as the neck. The vectors are filled while the program starts, so other static
// initialisers must not rely on this table or the next.
const NeckMuscle NeckMuscles[] = {
    {"03220010", // sternocleidomastoid
     {{{{6.4f, 158.6f, -0.6f}, {1, 0, 0}, 1.0f, 0.5f},
       {{5.6f, 153.0f, 1.4f}, {1, 0, 0.5f}, 1.5f, 0.8f},
       {{3.6f, 147.0f, 4.2f}, {0.6f, 0, 1}, 1.1f, 0.7f},
       {{1.6f, 142.8f, 6.4f}, {0.2f, 0, 1}, 0.6f, 0.4f}},
      {{{5.8f, 154.0f, 0.6f}, {1, 0, 0.4f}, 0.9f, 0.5f},
       {{5.4f, 148.6f, 3.0f}, {1, 0, 0.8f}, 1.1f, 0.5f},
       {{5.2f, 144.6f, 6.0f}, {0.3f, 0, 1}, 1.3f, 0.35f}}}},
    {"03220020", // splenius
     {{{{5.6f, 159.4f, -2.8f}, {0.8f, 0, -1}, 1.5f, 0.5f},
       {{4.4f, 154.0f, -4.4f}, {0.7f, 0, -1}, 1.7f, 0.6f},
       {{2.0f, 148.6f, -6.4f}, {0.3f, 0, -1}, 1.5f, 0.5f},
       {{0.9f, 143.6f, -9.4f}, {0.2f, 0, -1}, 0.8f, 0.35f}}}},
    {"03220030", // semispinalis
     {{{{2.2f, 159.6f, -5.2f}, {0.2f, 0, -1}, 1.5f, 0.7f},
       {{1.8f, 154.0f, -4.6f}, {0.2f, 0, -1}, 1.4f, 1.1f},
       {{2.6f, 147.0f, -5.8f}, {0.2f, 0, -1}, 1.2f, 0.8f}}}},
    {"03220040", // levator scapulae
     {{{{4.2f, 157.4f, -0.8f}, {1, 0, -0.3f}, 0.6f, 0.5f},
       {{5.2f, 151.6f, -2.4f}, {1, 0, -0.4f}, 1.0f, 0.7f},
       {{7.0f, 145.4f, -9.6f}, {0.4f, 0.4f, -1}, 0.8f, 0.4f}}}},
    {"03220050", // scalenes
     {{{{3.0f, 154.6f, 0.8f}, {1, 0, 0.4f}, 0.7f, 0.6f},
       {{4.0f, 149.4f, 1.2f}, {1, 0, 0.4f}, 1.0f, 0.8f},
       {{4.6f, 145.0f, 2.8f}, {1, 0, 0.4f}, 0.9f, 0.5f}},
      {{{3.2f, 154.6f, -0.8f}, {1, 0, 0}, 0.7f, 0.6f},
       {{4.8f, 149.4f, -0.8f}, {1, 0, 0}, 1.1f, 0.8f},
       {{6.0f, 144.6f, 0.0f}, {1, 0, 0}, 1.0f, 0.5f}}}},
    {"03220060", // longus colli
     {{{{0.9f, 157.6f, 2.0f}, {0, 0, 1}, 0.5f, 0.3f},
       {{1.5f, 152.0f, 2.0f}, {0, 0, 1}, 0.7f, 0.4f},
       {{1.2f, 145.0f, 1.0f}, {0, 0, 1}, 0.5f, 0.3f}}}},
    {"03220070", // sternohyoid
     {{{{0.8f, 152.0f, 6.8f}, {0.1f, 0, 1}, 0.7f, 0.25f},
       {{1.1f, 147.6f, 5.6f}, {0.2f, 0, 1}, 0.9f, 0.3f},
       {{1.6f, 142.6f, 5.4f}, {0.2f, 0, 1}, 0.9f, 0.25f}}}},
    {"03220080", // sternothyroid and thyrohyoid
     {{{{1.5f, 152.0f, 6.0f}, {0.5f, 0, 1}, 0.6f, 0.25f},
       {{2.0f, 147.6f, 4.6f}, {0.5f, 0, 1}, 0.9f, 0.3f},
       {{1.6f, 142.0f, 4.6f}, {0.3f, 0, 1}, 0.8f, 0.25f}}}},
    {"03220090", // omohyoid
     {{{{1.9f, 152.0f, 6.2f}, {0.5f, 0, 1}, 0.5f, 0.25f},
       {{3.4f, 147.6f, 4.8f}, {0.8f, 0, 1}, 0.5f, 0.25f},
       {{6.4f, 146.0f, 2.8f}, {0.8f, 0.5f, 1}, 0.4f, 0.25f},
       {{12.6f, 145.8f, -4.6f}, {0, 1, 0}, 0.5f, 0.25f}}}},
    {"03220190", // digastric
     {{{{5.4f, 157.8f, -0.8f}, {0.5f, -1, 0}, 0.5f, 0.4f},
       {{4.4f, 154.4f, 2.6f}, {0.5f, -1, 0}, 0.6f, 0.45f},
       {{2.4f, 153.0f, 5.6f}, {0.3f, -1, 0}, 0.3f, 0.25f},
       {{1.4f, 152.4f, 8.4f}, {0, -1, 0}, 0.7f, 0.4f},
       {{0.9f, 152.2f, 10.2f}, {0, -1, 0}, 0.5f, 0.3f}}}},
    {"03220110", // mylohyoid
     {{{{1.6f, 153.4f, 9.6f}, {0, -1, 0}, 1.2f, 0.3f},
       {{2.2f, 153.4f, 7.4f}, {0, -1, 0}, 2.0f, 0.3f},
       {{1.8f, 153.2f, 5.2f}, {0, -1, 0}, 1.6f, 0.3f}}}},
    {"03120010", // masseter
     {{{{6.8f, 159.8f, 6.2f}, {1, 0, 0.3f}, 1.4f, 0.45f},
       {{6.9f, 156.8f, 5.2f}, {1, 0, 0.2f}, 1.8f, 0.7f},
       {{6.5f, 153.4f, 4.2f}, {1, -0.2f, 0}, 1.5f, 0.45f}}}},
    {"03120030", // buccinator
     {{{{4.8f, 156.6f, 6.0f}, {1, 0, 0.3f}, 1.4f, 0.3f}, {{3.0f, 156.0f, 9.6f}, {0.8f, 0, 1}, 1.0f, 0.3f}}}},
};

// Chooses both the surface that OnFace lays a muscle on and the side of it on which the muscle
// lies.
enum class Bed { Skin, Skull };

/// Just below the skin of the face or on the roof of the skull, in whose space it is. `w` is half the width.
struct FaceMuscle {
    const char* id;
    std::vector<std::vector<vec4>> strands;
    // Only the two bellies of the epicranius name the skull; the rest keep this default.
    Bed bed = Bed::Skin;
};
constexpr float FaceThickness = 0.16f; // half of it

// The first strand of the orbicularis oculi repeats its first place at the end to close the ring,
// so change both together. That of the orbicularis oris is half a ring, which begins and ends at x
// = 0.
const FaceMuscle FaceMuscles[] = {
    {"03120040", // orbicularis oculi
     {{{1.1f, -2.9f, 9.0f, 0.5f},
       {1.5f, -1.3f, 9.6f, 0.7f},
       {3.2f, -0.5f, 9.0f, 0.9f},
       {5.2f, -1.4f, 7.4f, 0.9f},
       {5.7f, -3.2f, 6.8f, 0.9f},
       {4.9f, -5.0f, 7.8f, 0.9f},
       {3.2f, -5.4f, 8.8f, 0.8f},
       {1.7f, -4.5f, 9.2f, 0.6f},
       {1.1f, -2.9f, 9.0f, 0.5f}},
      {{2.0f, -2.5f, 8.6f, 0.4f}, {3.2f, -2.1f, 8.6f, 0.5f}, {4.5f, -2.8f, 7.8f, 0.4f}},
      {{2.0f, -3.5f, 8.6f, 0.4f}, {3.2f, -4.0f, 8.6f, 0.5f}, {4.5f, -3.4f, 7.8f, 0.4f}}}},
    {"03130010", // orbicularis oris
     {{{0, -7.7f, 11, 0.8f},
       {1.7f, -7.8f, 10.4f, 0.8f},
       {2.9f, -9.1f, 9.4f, 0.6f},
       {1.8f, -10.5f, 10, 0.8f},
       {0, -10.7f, 10.6f, 0.8f}}}},
    {"03120050", // frontal belly of the epicranius
     {{{1.4f, 0.0f, 10, 1.2f}, {1.6f, 3.8f, 9.4f, 1.4f}, {1.7f, 7.4f, 6.4f, 1.1f}},
      {{3.9f, -0.2f, 9, 1.3f}, {4.2f, 3.4f, 7.8f, 1.2f}, {4.0f, 6.8f, 5.4f, 0.9f}}},
     Bed::Skull},
    {"03120060", // occipital belly
     {{{1.8f, -4.4f, -9, 1.1f}, {2.0f, -2.2f, -10, 1.3f}, {2.2f, 0.2f, -10, 1.1f}},
      {{4.0f, -4.2f, -8, 1.1f}, {4.4f, -2.2f, -9, 1.3f}, {4.4f, 0.0f, -9, 1.1f}}},
     Bed::Skull},
    {"03120070", // zygomaticus
     {{{5.6f, -5.2f, 7.4f, 0.4f}, {4.4f, -7.0f, 8.6f, 0.45f}, {3.0f, -8.8f, 9.4f, 0.35f}},
      {{4.4f, -5.2f, 8.2f, 0.35f}, {3.4f, -6.8f, 9.4f, 0.35f}, {2.2f, -8.0f, 10, 0.3f}}}},
    {"03120080", // levator labii superioris
     {{{2.6f, -5.2f, 9, 0.6f}, {2.0f, -6.6f, 10, 0.5f}, {1.6f, -7.8f, 10.4f, 0.4f}}}},
    {"03120090", // nasalis
     {{{0.5f, -3.6f, 10, 0.45f}, {1.1f, -5.2f, 10.4f, 0.5f}, {1.5f, -6.6f, 9.8f, 0.35f}}}},
    {"03120190", // depressor anguli oris
     {{{2.9f, -9.6f, 9.4f, 0.35f}, {3.0f, -11.0f, 9.2f, 0.6f}, {3.2f, -12.4f, 8.4f, 0.7f}}}},
    {"03120110", // mentalis
     {{{0.6f, -10.9f, 10.4f, 0.4f}, {0.8f, -12.3f, 10.2f, 0.6f}}}},
};

// Gives each place of the table the direction and thickness that it leaves out, and turns it into
// a section.
Muscle OnFace(const FaceMuscle& muscle) {
    Muscle result{.id = muscle.id, .spread = 0.1f, .isSmall = true};
    const auto bed = muscle.bed == Bed::Skin ? HeadSkin : Skull;
    // To the middle of the muscle, so half the thickness is added on the far side of the gap: -0.2
    // - 0.16 = -0.36 under the skin, 0.1 + 0.16 = 0.26 over the bone.
    const float height = muscle.bed == Bed::Skin ? -0.2f - FaceThickness : 0.1f + FaceThickness;
    for (const std::vector<vec4>& strand : muscle.strands) {
        std::vector<Section> sections;
        for (const vec4& place : strand) {
            const vec3 at = Onto(bed, vec3(place), height);
            // The slope is taken before HeadAt is added, because the bed is measured in the head's
            // space while the section needs the body's.
            sections.push_back({HeadAt + at, SlopeOf(bed, at), place.w, FaceThickness});
        }
        result.strands.emplace_back(sections);
    }
    return result;
}

/// The tendon over the top of the skull, between the muscles of forehead and nape.
Muscle EpicranialAponeurosis() {
    std::vector<Curve> lines;
    // Degrees away from the middle plane; each gives one line from front to back.
    for (const float side : {0.0f, 17.0f, 34.0f, 50.0f}) {
        lines.emplace_back();
        for (int i = 0; i <= 8; ++i) {
            // 0 degrees is straight ahead, 90 up and 180 back. The middle line runs from 52 to
            // 170, the outermost from 57 to 160, so the sheet narrows to the side. The inner
            // strand of the frontal belly ends at about 49, just before it.
            const float over = glm::radians(mix(52.0f + 0.1f * side, 170.0f - 0.2f * side, float(i) / 8));
            const float aside = glm::radians(side);
            const vec3 way(std::sin(aside), std::cos(aside) * std::sin(over),
                           std::cos(aside) * std::cos(over));
            // The way has unit length, so the search for the bone starts 9 from the head's origin.
            // The height of 0.3 is close to the 0.26 of the bellies, which lets the tendon meet
            // them.
            lines.back().points.push_back(vec4(HeadAt + Onto(Skull, way * 9.0f, 0.3f), 0.18f));
        }
    }
    return {.id = "03130020", .sheets = {Sheet(lines, 16, 24)}, .spread = 0, .isSmall = true};
}

/// A fan over the temple that gathers behind the cheekbone.
Muscle Temporalis() {
    std::vector<Curve> lines;
    // Rays from the front to the back, each from the top down. Their upper ends spread over z from
    // 5.8 to -3.8, their lower ends only from 4.4 to 2.8, all at y = -7.
    const std::vector<vec3> fan[] = {
        {{5.2f, -0.2f, 5.8f}, {5.6f, -1.8f, 5.2f}, {5.4f, -4.2f, 4.6f}, {5.3f, -7.0f, 4.4f}},
        {{5.6f, 3.8f, 4.2f}, {6.4f, 0.6f, 4.2f}, {6.2f, -2.8f, 4.0f}, {5.4f, -7.0f, 4.0f}},
        {{6.2f, 5.0f, 0.6f}, {7.2f, 1.4f, 1.4f}, {6.8f, -2.2f, 2.8f}, {5.5f, -7.0f, 3.6f}},
        {{6.8f, 4.2f, -2.2f}, {7.4f, 0.2f, -1.4f}, {7.0f, -2.2f, 1.4f}, {5.5f, -7.0f, 3.2f}},
        {{7.0f, 1.4f, -3.8f}, {7.4f, -1.2f, -1.8f}, {7.0f, -2.6f, 0.6f}, {5.5f, -7.0f, 2.8f}}};
    for (const std::vector<vec3>& ray : fan) {
        lines.emplace_back();
        for (std::size_t i = 0; i < ray.size(); ++i) {
            // Only the upper two places follow the bone. Further down the muscle leaves it to pass
            // behind the cheekbone, so those places are used as they stand.
            const vec3 at = i < 2 ? Onto(Skull, ray[i], 0.25f) : ray[i];
            lines.back().points.push_back(vec4(HeadAt + at, i == 0 ? 0.15f : 0.3f));
        }
    }
    return {.id = "03120020", .sheets = {Sheet(lines, 16, 16)}, .spread = 0.1f, .isSmall = true};
}

} // namespace

// Temporalis and the tendon come first, then both tables in their own order.
std::vector<Muscle> MusclesOfHead() {
    std::vector<Muscle> muscles = {Temporalis(), EpicranialAponeurosis()};
    for (const NeckMuscle& muscle : NeckMuscles) {
        // The muscle goes into the list before its strands, which are then added through back();
        // nothing else may be pushed in between. Designated names must keep the order in which
        // Muscle declares them.
        muscles.push_back({.id = muscle.id, .spread = 0.4f, .cover = 0.4f});
        for (const std::vector<Section>& strand : muscle.strands)
            muscles.back().strands.push_back(BelowSkin(strand));
    }
    for (const FaceMuscle& muscle : FaceMuscles)
        muscles.push_back(OnFace(muscle));
    return muscles;
}

} // namespace Drawing
