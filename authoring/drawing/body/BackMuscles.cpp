#include "authoring/drawing/body/BackMuscles.h"

#include "authoring/drawing/body/Chest.h"
#include "authoring/drawing/body/ChestWall.h"
#include "authoring/drawing/body/MuscleSheet.h"
#include "authoring/drawing/body/Skin.h"

namespace Drawing {

namespace {

constexpr vec3 ToBack(0.15f, 0, -1);

struct Place {
    vec3 middle;
    float halfWidth, halfThickness;
};

struct LongMuscle {
    const char* id;
    std::vector<Place> column;               // from below
    std::vector<std::vector<Place>> slips{}; // to bones before it
};

const LongMuscle LongMuscles[] = {
    {"03320210", // iliocostalis
     {{{4.6f, 101.9f, -10.1f}, 0.40f, 0.25f},
      {{5.1f, 104.4f, -9.6f}, 1.40f, 0.9f},
      {{5.9f, 109.0f, -8.9f}, 1.82f, 1.4f},
      {{5.9f, 115.0f, -9.6f}, 1.72f, 1.1f},
      {{5.7f, 121.0f, -10.8f}, 1.52f, 0.75f},
      {{5.5f, 127.0f, -11.5f}, 1.32f, 0.60f},
      {{5.2f, 133.0f, -11.4f}, 1.17f, 0.55f},
      {{4.7f, 139.5f, -9.9f}, 0.92f, 0.50f},
      {{3.7f, 145.5f, -6.2f}, 0.60f, 0.36f},
      {{2.9f, 150.0f, -2.6f}, 0.46f, 0.28f},
      {{2.8f, 153.0f, -0.9f}, 0.30f, 0.15f}},
     {{{{5.0f, 138.6f, -10.0f}, 0.45f, 0.35f}, // to the third rib
       {{4.75f, 141.4f, -8.05f}, 0.35f, 0.22f}}}},
    {"03320220", // longissimus
     {{{2.1f, 95.1f, -9.2f}, 0.92f, 0.25f},
      {{2.8f, 99.0f, -10.3f}, 1.72f, 0.65f},
      {{3.2f, 105.0f, -9.4f}, 1.92f, 1.30f},
      {{3.4f, 112.0f, -9.0f}, 1.92f, 1.55f},
      {{3.3f, 119.0f, -10.1f}, 1.72f, 1.15f},
      {{3.1f, 126.0f, -11.3f}, 1.52f, 0.85f},
      {{2.9f, 133.0f, -11.1f}, 1.32f, 0.85f},
      {{2.75f, 139.5f, -9.6f}, 1.17f, 0.80f},
      {{3.0f, 145.0f, -6.5f}, 0.87f, 0.55f},
      {{2.7f, 150.0f, -3.2f}, 0.65f, 0.45f},
      {{3.9f, 154.5f, -1.8f}, 0.55f, 0.32f},
      {{5.0f, 158.5f, -0.4f}, 0.40f, 0.18f}},
     {{{{3.2f, 108.3f, -4.6f}, 0.40f, 0.25f}, {{3.3f, 110.6f, -7.4f}, 0.60f, 0.50f}},
      {{{3.05f, 111.6f, -5.8f}, 0.40f, 0.25f}, {{3.3f, 113.6f, -8.0f}, 0.60f, 0.50f}},
      {{{2.9f, 148.2f, -4.2f}, 0.40f, 0.35f},
       {{2.8f, 149.4f, -2.1f}, 0.30f, 0.25f},
       {{2.75f, 151.1f, -1.1f}, 0.25f, 0.20f}}}},
    {"03320230", // spinalis
     {{{0.50f, 109.9f, -8.3f}, 0.20f, 0.25f},
      {{0.85f, 117.0f, -9.9f}, 0.42f, 0.55f},
      {{0.90f, 125.0f, -11.6f}, 0.42f, 0.50f},
      {{0.80f, 133.0f, -11.5f}, 0.36f, 0.45f},
      {{0.65f, 140.5f, -9.8f}, 0.25f, 0.30f}}},
    {"03320240", // multifidus
     {{{1.0f, 93.7f, -10.4f}, 0.5f, 0.25f},
      {{1.7f, 96.6f, -9.5f}, 1.1f, 0.65f},
      {{1.7f, 102.0f, -7.0f}, 1.2f, 1.45f},
      {{1.6f, 109.0f, -6.9f}, 1.1f, 1.40f},
      {{1.4f, 117.0f, -8.6f}, 0.85f, 0.90f},
      {{1.3f, 126.0f, -10.7f}, 0.65f, 0.50f},
      {{1.2f, 134.0f, -10.6f}, 0.55f, 0.48f},
      {{1.0f, 141.5f, -8.6f}, 0.50f, 0.48f},
      {{0.85f, 145.0f, -7.0f}, 0.50f, 0.50f},
      {{1.1f, 148.0f, -4.8f}, 0.50f, 0.45f},
      {{0.9f, 152.0f, -2.9f}, 0.40f, 0.35f},
      {{0.8f, 155.2f, -2.3f}, 0.30f, 0.25f}}},
    {"03320250",                             // semispinalis cervicis and thoracis
     {{{2.6f, 122.0f, -9.9f}, 0.35f, 0.30f}, // between transverse and spinous processes
      {{2.1f, 128.0f, -10.7f}, 0.65f, 0.50f},
      {{1.65f, 134.5f, -10.7f}, 0.90f, 0.60f},
      {{1.5f, 138.5f, -9.8f}, 0.95f, 0.70f},
      {{1.45f, 141.5f, -8.9f}, 0.95f, 0.75f},
      {{1.4f, 144.5f, -7.5f}, 0.95f, 0.75f},
      {{1.5f, 146.7f, -6.0f}, 1.15f, 0.75f},
      {{1.25f, 149.6f, -4.8f}, 1.05f, 0.65f}, // along the neck's spinous processes
      {{1.1f, 152.5f, -3.6f}, 0.65f, 0.50f},
      {{0.6f, 155.6f, -3.2f}, 0.38f, 0.30f}}},
};

std::vector<Section> Column(const std::vector<Place>& places) {
    std::vector<Section> sections;
    for (const auto& [middle, halfWidth, halfThickness] : places)
        sections.push_back({middle, ToBack, halfWidth, halfThickness});
    return sections;
}

/// Below latissimus and trapezius.
std::vector<Section> Deep(std::vector<Section> sections) {
    for (Section& section : sections) {
        const float cover =
            mix(1.4f, 0.7f, smoothstep(154.0f, 158.0f, section.middle.y)); // thinner at the skull
        section.middle = MovedBelowSkin(section.middle, section.halfThickness + cover);
    }
    return sections;
}

/// A slip that leaves the column upwards and outwards for the angle of a rib.
std::vector<Section> SlipTo(int rib, const std::vector<Place>& column) {
    const Curve bone = CourseOfRib(rib).bone;
    float t = 0.05f;
    while (bone.At(t).x < 7.9f)
        t += 0.01f;
    const vec3 end = vec3(bone.At(t)) + OutOfChest(vec3(bone.At(t))) * 0.30f;
    constexpr float Below = 6;
    const auto above =
        std::ranges::find_if(column, [&](const Place& place) { return place.middle.y > end.y - Below; });
    const vec3 low = (above - 1)->middle, high = above->middle;
    const vec3 start = mix(low, high, (end.y - Below - low.y) / (high.y - low.y)) + vec3(0.5f, 0, 0);
    return {{start, ToBack, 0.55f, 0.40f},
            {mix(start, end, 0.55f) - vec3(0.15f, 0, 0.15f), ToBack, 0.45f, 0.26f},
            {end, ToBack, 0.30f, 0.12f}};
}

/// Thin, from the spinous processes over the long muscles to the ribs.
const struct {
    const char* id;
    std::vector<std::vector<vec3>> lines;
    float free = 0, beforeTips = 0; // as of `MuscleSheet`
    float notch = 0;                // between its slips, as a share of its length
} ToRibs[] = {
    {"03320260", // serratus posterior superior
     {{{0.6f, 148.0f, -7.6f}, {3.4f, 146.0f, -9.4f}, {7.1f, 142.2f, -5.8f}},
      {{0.6f, 144.6f, -9.8f}, {3.8f, 142.0f, -11.4f}, {8.2f, 139.0f, -7.6f}},
      {{0.6f, 140.1f, -11.4f}, {4.0f, 138.0f, -12.6f}, {8.8f, 135.4f, -9.7f}}},
     0,
     0.75f},
    {"03320270", // serratus posterior inferior
     {{{0.6f, 119.0f, -11.4f}, {5.2f, 121.0f, -12.4f}, {11.0f, 125.0f, -8.3f}},
      {{0.6f, 115.0f, -11.0f}, {5.4f, 118.2f, -12.2f}, {10.0f, 121.9f, -7.5f}},
      {{0.6f, 112.2f, -10.7f}, {5.6f, 115.0f, -11.8f}, {8.6f, 117.2f, -6.9f}},
      {{0.6f, 107.8f, -10.0f}, {5.6f, 111.9f, -11.4f}, {7.4f, 113.5f, -5.8f}}},
     0.2f,
     0,
     0.22f},
};

/// Its slips end about where the lines do, and part between them.
std::function<vec3(float across, float along)> InSlips(const std::vector<std::vector<vec3>>& lines,
                                                       float notch) {
    constexpr float Beside = 0.2f; // of a slip, over the outermost ones
    const float last = float(lines.size() - 1);
    return [=, through = Through(lines)](float across, float along) {
        const float line = mix(-Beside, last + Beside, across);
        const float aside = min(2 * std::abs(line - std::round(clamp(line, 0.0f, last))), 1.0f);
        return through(across, along * (1 - notch * std::pow(aside, 2.5f)));
    };
}

} // namespace

std::vector<Muscle> MusclesOfBack() {
    constexpr int FirstSlip = 3;
    const auto tendon = [](vec3 p) { return smoothstep(103.0f, 97.0f, p.y); }; // on the sacrum
    const auto belowOthers = [](vec3) { return 0.45f; };
    std::vector<Muscle> muscles;
    for (const LongMuscle& muscle : LongMuscles) {
        muscles.push_back({.id = muscle.id,
                           .spread = 0.2f,
                           .lead = 0.5f,
                           .isWrapped = true,
                           .furrows = belowOthers,
                           .bed = &ChestWall(),
                           .tendon = tendon});
        muscles.back().strands.emplace_back(Deep(Column(muscle.column)));
        for (const std::vector<Place>& slip : muscle.slips)
            muscles.back().strands.emplace_back(Deep(Column(slip)));
    }
    for (int rib = FirstSlip; rib + 2 < RibPairs; ++rib)
        muscles.front().strands.emplace_back(Deep(SlipTo(rib, LongMuscles[0].column)));
    return muscles;
}

Parts MakeMusclesToRibs() {
    const std::vector<Muscle> below = MusclesOfBack();
    const Shape bed = [&](vec3 p) {
        float nearest = ChestWall().Distance(p);
        for (const Muscle& muscle : below) {
            const NearPlace near = muscle.NearestTo(p, max(nearest, 0.0f) + 2);
            nearest = Join(nearest, near.distance - min(muscle.spread, 0.8f * near.halfThickness), 1.0f);
        }
        constexpr float Cover = 1; // with the muscles that lie over them
        return max(nearest, SkinOfBoth(p) + Cover);
    };
    Parts parts;
    for (const auto& [id, lines, free, beforeTips, notch] : ToRibs) {
        const MuscleSheet sheet{.course = notch > 0 ? InSlips(lines, notch) : Through(lines),
                                .thickness = 0.22f,
                                .free = free,
                                .overBones = 0.1f,
                                .beforeTips = beforeTips,
                                .edge = 30, // steep enough to stay whole
                                .ends = 30,
                                .acrossPieces = notch > 0 ? 20 : 12,
                                .alongPieces = 14};
        LaidMuscle laid = LayOn(bed, sheet);
        AppendPair(parts, {std::move(laid.mesh), Tissue::Muscle, id, {}, std::move(laid.fibres)});
    }
    return parts;
}

} // namespace Drawing
