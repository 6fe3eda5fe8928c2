/*
 * Describes the muscles and tendons of the upper arm as numbers and fits them to bones and skin.
 * Most muscles are strands given by height, angle and distance from the arm's axis; the deltoid
 * and the brachialis are sheets spanned between lines, whose points are moved onto or out of the
 * bones. MusclesOfArm turns both sorts into Muscle records, with functions for furrows and for
 * where flesh becomes tendon, and adds the hand and the forearm. MakeArmTendons makes the separate
 * tendons as meshes and joins them to those of the fingers.
 */
#include "authoring/drawing/body/ArmMuscles.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/ForearmMuscles.h"
#include "authoring/drawing/body/HandMuscles.h"
#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Tendons.h"

#include <ranges>

namespace Drawing {

namespace {

// Heights, angles and distances of `InLimb` are taken from this line, so moving a point shifts
// whatever is laid along it. It runs on below the elbow because the brachialis reaches down to a
// height of about 107.
const std::vector<vec3> Axis = {{18.2f, 141, -1.9f}, {19.8f, 134, -1.7f}, {20.9f, 126, -1.6f},
                                {22.0f, 118, -1.9f}, {22.9f, 111, -2.3f}, {25.2f, 98, 0.4f},
                                {27.6f, 85, 3.1f}};

/// Between two heads, on their skin's side.
struct Furrow {
    // Both ends are places in the body, not in the limb's measures. A depth of 0 means that there
    // is no furrow.
    vec3 from, to;
    float depth = 0;
};

// Declared ahead, because the table below takes its address.
float TendonOfTriceps(vec3 p);

// The order of the members counts: the table fills them by place, and MusclesOfArm unpacks them by
// place.
struct ArmMuscle {
    const char* id;
    // One inner list for each head, from its upper end downwards.
    std::vector<std::vector<InLimb>> strands;
    Furrow furrow{};
    float (*tendon)(vec3 p) = nullptr; // as of `Muscle`
    std::vector<InLimb> intoBone{};    // joins the strands, and spreads into the bone
};

// Angles near 0 lie in front and those near 180 behind: the biceps stays between -40 and 36, and
// the triceps lies around 190. Heads that share a tendon end at nearly the same place, as those of
// the biceps at heights 112.9 and 113. The muscles that MusclesOfArm returns keep references to
// these furrows, so the table has to live as long as the program.
const ArmMuscle UpperArm[] = {
    {"03620080", // coracobrachialis
     {{{142.6f, -43, 4.0f, 0.40f, 0.28f},
       {138.0f, -47, 3.4f, 0.78f, 0.52f},
       {132.0f, -59, 2.8f, 0.90f, 0.68f},
       {127.0f, -84, 1.6f, 0.55f, 0.40f},
       {124.5f, -90, 1.2f, 0.25f, 0.18f}}}},
    {"03620020",                         // biceps brachii
     {{{139.6f, 36, 2.7f, 0.24f, 0.15f}, // in the groove of the upper arm
       {136.0f, 22, 2.05f, 0.30f, 0.20f},
       {133.0f, 12, 2.2f, 0.62f, 0.50f},
       {129.8f, 11, 2.8f, 1.05f, 0.90f},
       {125.5f, 14, 3.3f, 1.34f, 1.22f},
       {121.5f, 9, 3.3f, 1.35f, 1.22f},
       {117.5f, 3, 3.1f, 1.00f, 0.85f},
       {114.8f, 5, 3.05f, 0.50f, 0.34f},
       {112.9f, 8, 3.1f, 0.24f, 0.12f}},
      {{143.0f, -34, 3.85f, 0.30f, 0.18f}, // from the hook of the shoulder blade
       {139.5f, -37, 3.65f, 0.34f, 0.24f},
       {136.0f, -39, 3.3f, 0.55f, 0.38f},
       {132.5f, -40, 3.0f, 0.90f, 0.68f},
       {128.0f, -33, 3.4f, 1.25f, 1.15f},
       {122.5f, -27, 3.3f, 1.32f, 1.18f},
       {118.0f, -20, 3.1f, 1.00f, 0.85f},
       {115.0f, -2, 3.0f, 0.50f, 0.34f},
       {113.0f, 7, 3.1f, 0.24f, 0.12f}}},
     {{19.2f, 135.5f, 1.6f}, {21.6f, 117.5f, 1.2f}, 0.5f}},
    {"03620040", // triceps brachii
     {{{139.7f, 215, 2.9f, 0.35f, 0.20f},
       {137.8f, 221, 3.6f, 0.65f, 0.50f},
       {135.0f, 217, 4.2f, 1.05f, 0.85f},
       {131.5f, 219, 3.7f, 1.50f, 1.25f},
       {127.5f, 211, 3.6f, 1.90f, 1.35f},
       {122.0f, 205, 3.3f, 1.70f, 1.05f},
       {118.0f, 198, 2.9f, 1.10f, 0.60f},
       {114.8f, 190, 2.7f, 0.65f, 0.20f}},
      {{138.8f, 148, 1.5f, 0.35f, 0.20f}, // comes out below the deltoid
       {135.5f, 163, 2.0f, 0.85f, 0.55f},
       {132.0f, 165, 2.7f, 1.35f, 1.00f},
       {128.5f, 155, 3.0f, 1.80f, 1.25f},
       {124.5f, 147, 3.1f, 1.95f, 1.25f},
       {120.5f, 144, 3.0f, 1.70f, 1.00f},
       {117.0f, 154, 2.75f, 1.15f, 0.65f},
       {114.9f, 168, 2.5f, 0.80f, 0.38f},
       {113.6f, 182, 2.4f, 0.50f, 0.16f}},
      {{127.5f, 186, 1.8f, 1.06f, 0.45f},
       {121.5f, 184, 2.1f, 2.12f, 0.80f},
       {116.8f, 184, 2.3f, 1.70f, 0.62f},
       {114.0f, 186, 2.4f, 0.70f, 0.20f}},
      {{126.0f, 238, 1.5f, 0.45f, 0.35f}, // on the inner side
       {120.5f, 236, 2.1f, 1.10f, 0.70f},
       {116.2f, 226, 2.3f, 1.00f, 0.55f},
       {114.9f, 211, 2.5f, 0.75f, 0.36f},
       {114.0f, 194, 2.55f, 0.45f, 0.14f}}},
     {{20.3f, 134.5f, -5.6f}, {21.4f, 121.0f, -6.0f}, 0.4f},
     TendonOfTriceps,
     {{125.5f, 191, 2.7f, 0.25f, 0.05f}, // from within the flesh
      {122.5f, 190, 3.3f, 0.50f, 0.10f},
      {119.0f, 188, 3.4f, 0.90f, 0.14f},
      {115.3f, 187, 3.0f, 1.10f, 0.14f},
      {112.3f, 195, 2.75f, 0.60f, 0.07f}}},
};

/// On the body's left.
const std::vector<Section> TendonsOfUpperArm[] = {
    // Biceps: over the joint, and to the radius.
    {{{16.7f, 143.3f, -2.2f}, {0, 1, 0}, 0.24f, 0.14f},
     {{18.3f, 144.0f, -1.4f}, {0, 1, 0}, 0.24f, 0.14f},
     {{19.8f, 142.8f, 0.0f}, {0.5f, 0.6f, 1}, 0.24f, 0.14f},
     {{20.15f, 140.4f, 0.4f}, {0.3f, 0, 1}, 0.24f, 0.15f},
     {{20.2f, 137.0f, 0.5f}, {0.3f, 0, 1}, 0.24f, 0.14f}},
    {{{22.45f, 116.0f, 1.02f}, {0, 0, 1}, 0.14f, 0.06f},
     {{22.80f, 114.2f, 1.00f}, {0, 0, 1}, 0.22f, 0.10f},
     {{23.1f, 112.9f, 0.97f}, {0.1f, 0, 1}, 0.30f, 0.14f},
     {{23.7f, 111.2f, 0.85f}, {0.3f, 0, 1}, 0.32f, 0.16f},
     {{24.2f, 109.8f, 0.25f}, {0.3f, 0, 1}, 0.30f, 0.15f},
     {{24.55f, 108.7f, -0.4f}, {0.2f, 0, 1}, 0.30f, 0.14f},
     {{24.75f, 107.6f, -0.75f}, {0.2f, 0, 1}, 0.32f, 0.12f}},
};

/// From collarbone, acromion and the shoulder blade's ridge, in one cap down to its tuberosity.
Muscle Deltoid() {
    // Six lines of five points run side by side from the collarbone round to the back of the
    // shoulder blade, and the fourth number is half the thickness there. Their ends crowd together
    // near (21.6, 127.5, -1.7), which draws the sheet into a point.
    std::vector<Curve> lines = {{{{12.9f, 145.0f, 2.7f, 0.25f},
                                  {15.6f, 141.6f, 2.9f, 0.60f},
                                  {18.8f, 136.4f, 2.8f, 0.95f},
                                  {21.1f, 131.6f, -0.2f, 0.50f},
                                  {21.5f, 127.8f, -1.4f, 0.18f}}},
                                {{{15.2f, 145.6f, 1.0f, 0.20f},
                                  {17.7f, 142.8f, 2.6f, 0.78f},
                                  {20.5f, 136.3f, 2.3f, 1.00f},
                                  {21.5f, 131.5f, -0.5f, 0.58f},
                                  {21.55f, 127.6f, -1.5f, 0.19f}}},
                                {{{18.0f, 144.2f, 0.8f, 0.12f},
                                  {20.0f, 142.5f, 2.3f, 0.95f},
                                  {22.2f, 136.0f, 1.5f, 1.05f},
                                  {22.0f, 131.4f, -0.9f, 0.65f},
                                  {21.6f, 127.5f, -1.6f, 0.20f}}},
                                {{{20.8f, 143.9f, -2.9f, 0.12f},
                                  {22.6f, 141.5f, -1.9f, 0.95f},
                                  {23.4f, 135.8f, -1.9f, 1.10f},
                                  {22.3f, 131.2f, -1.9f, 0.70f},
                                  {21.7f, 127.3f, -1.8f, 0.20f}}},
                                {{{17.6f, 143.1f, -7.2f, 0.15f},
                                  {21.2f, 141.2f, -6.0f, 0.95f},
                                  {22.8f, 135.6f, -4.6f, 1.05f},
                                  {22.2f, 131.4f, -3.1f, 0.65f},
                                  {21.7f, 127.5f, -2.0f, 0.20f}}},
                                {{{12.0f, 141.9f, -10.3f, 0.24f},
                                  {17.4f, 138.6f, -7.2f, 0.65f},
                                  {20.4f, 134.4f, -6.0f, 0.70f},
                                  {21.6f, 131.2f, -4.1f, 0.45f},
                                  {21.6f, 127.8f, -2.3f, 0.18f}}}};
    const auto bones = [](vec3 p) { return BonesOfShoulder().Distance(p); };
    for (Curve& line : lines) {
        vec4& origin = line.points.front();
        // The origin is laid onto the bone and left out of the loop below, which would shift it
        // again to suit the skin.
        origin = vec4(Onto(bones, vec3(origin), 0.1f), origin.w);
        for (vec4& point : line.points | std::views::drop(1)) {
            // The depth grows with the thickness, so the flesh keeps room for skin above it: half
            // a thickness of 1 puts the middle 1.5 deep and leaves 0.5 above, one of 0.2 puts it
            // 0.54 deep and leaves 0.34.
            const vec3 place = MovedBelowSkin(vec3(point), 0.3f + 1.2f * point.w);
            // The addresses can be compared because `point` refers into the line itself. The last
            // point isn't moved out of the bones, since the muscle has to reach the bone there.
            // For the others the bones come after the skin and so have the last word.
            const bool isEnd = &point == &line.points.back();
            point = vec4(isEnd ? place : MovedOutOfBones(place, 0.4f * point.w), point.w);
        }
    }
    // They part what comes from the three bones, and meet at the tuberosity.
    const auto furrows = [](vec3 p) {
        // Angles are measured around an upright line through the shoulder: 0 points outwards and
        // 90 to the front. The two furrows thus lie at 42, outwards and in front, and at -44,
        // outwards and behind.
        const vec3 inside(19.4f, 0, -2.0f);
        const float angle = glm::degrees(std::atan2(p.z - inside.z, p.x - inside.x));
        // The second smoothstep has its edges reversed and falls as y rises. Furrows have their
        // full depth between heights 134 and 141 and are gone below 130 and above 144.
        const float along = smoothstep(130.0f, 134.0f, p.y) * smoothstep(144.0f, 141.0f, p.y);
        return 0.55f * along * (Hill(angle, 42, 11) + Hill(angle, -44, 11));
    };
    // Above a height of 131 it is flesh, below 128.5 tendon, and at 129.75 half of each.
    return {.id = "03620010",
            .sheets = {Sheet(lines, 14, 18)},
            .spread = 0.4f,
            .lead = 0.5f,
            .isWrapped = true,
            .furrows = furrows,
            .tendon = [](vec3 p) { return smoothstep(131.0f, 128.5f, p.y); }};
}

/// From the whole front of the upper arm's lower half, below the deltoid's end, to the ulna.
Muscle Brachialis() {
    // Like `InLimb` but without a width, because a sheet gets its breadth from the lines beside
    // each other.
    struct Place {
        float height, angle, distance, halfThickness; // as of `InLimb`
    };
    // A row is one line of fibres from its origin down to the ulna, and the rows go from the inner
    // side, at -30 degrees, round to the outer, at 100. The upper ends form an arch, highest at
    // 128.3 in the middle row, so that the muscle begins around the deltoid's end.
    constexpr Place Fibres[][6] = {{{125.0f, -30, 1.15f, 0.10f},
                                    {121.5f, -40, 1.70f, 0.35f},
                                    {117.5f, -48, 2.10f, 0.45f},
                                    {113.5f, -50, 1.90f, 0.38f},
                                    {110.0f, -48, 1.80f, 0.28f},
                                    {107.2f, -75, 1.20f, 0.08f}},
                                   {{127.0f, 0, 1.20f, 0.12f},
                                    {123.0f, -8, 2.00f, 0.70f},
                                    {118.2f, -14, 2.20f, 0.85f},
                                    {113.6f, -24, 1.95f, 0.75f},
                                    {110.0f, -36, 1.90f, 0.42f},
                                    {107.0f, -62, 1.12f, 0.14f}},
                                   {{128.3f, 35, 1.20f, 0.12f},
                                    {124.0f, 28, 2.10f, 0.85f},
                                    {118.8f, 20, 2.30f, 1.00f},
                                    {113.8f, 2, 2.00f, 0.85f},
                                    {110.0f, -24, 1.95f, 0.45f},
                                    {106.9f, -52, 1.12f, 0.16f}},
                                   {{127.8f, 68, 1.25f, 0.12f},
                                    {123.8f, 62, 2.10f, 0.80f},
                                    {118.6f, 54, 2.40f, 0.95f},
                                    {113.9f, 32, 2.05f, 0.78f},
                                    {110.0f, -10, 2.00f, 0.40f},
                                    {107.0f, -40, 1.12f, 0.14f}},
                                   {{126.5f, 100, 1.20f, 0.10f},
                                    {122.5f, 100, 1.90f, 0.45f},
                                    {118.3f, 90, 2.10f, 0.55f},
                                    {113.9f, 54, 2.10f, 0.32f},
                                    {110.2f, 8, 2.00f, 0.28f},
                                    {107.2f, -28, 1.20f, 0.08f}}};
    std::vector<Curve> lines;
    for (const auto& fibre : Fibres) {
        std::vector<InLimb> places;
        // The width is 0, since the loop below takes just the middle and the half thickness from a
        // section.
        for (const auto& [height, angle, distance, halfThickness] : fibre)
            places.push_back({height, angle, distance, 0, halfThickness});
        lines.emplace_back();
        for (const Section& section : InBody(Axis, places)) {
            // True for the first and the last point: with six places, when 0 or 5 points are there
            // already. This counts on InBody giving one section for each place.
            const bool isEnd = lines.back().points.empty() || lines.back().points.size() + 1 == places.size();
            const float half = section.halfThickness;
            // Ends are laid onto the bone closer than half their thickness, so the flesh reaches
            // it without a gap. Points between are just kept from sinking in: with half a
            // thickness of 1 the middle stays 0.7 away.
            const vec3 place = isEnd ? Onto(FromBones, section.middle, 0.5f * half)
                                     : MovedOutOfBones(section.middle, 0.7f * half);
            lines.back().points.push_back(vec4(place, half));
        }
    }
    return {.id = "03620030",
            .sheets = {Sheet(lines, 12, 18)},
            .spread = 0.4f,
            .cover = 0.55f,
            .isWrapped = true,
            .tendon = [](vec3 p) { return smoothstep(110.0f, 107.5f, p.y); }};
}

/// The triceps passes into a tendon that widens to the elbow, and begins between its heads.
float TendonOfTriceps(vec3 p) {
    // `down` goes from 0 at a height of 124 to 1 at 115. The middle moves outwards with it, as the
    // arm slants, and half the width grows: at 119.5 the middle is at x 21.3 and half the width is
    // 0.775.
    const float down = Saturate((124.0f - p.y) / 9), middle = mix(20.6f, 22.0f, down);
    // Negative within the tendon, positive beside it; the next line lets it fade out between 0.05
    // and 0.35 beyond the edge.
    const float beside = std::abs(p.x - middle) - mix(0.35f, 1.2f, down);
    const float between = smoothstep(0.35f, 0.05f, beside) * smoothstep(122.4f, 119.8f, p.y);
    // Below 113.6 the whole breadth is tendon, whichever head it belongs to. The last factor keeps
    // this to the back: it is 0 in front of z -3.5 and full behind -4.3.
    return max(between, smoothstep(115.2f, 113.6f, p.y)) * smoothstep(-3.5f, -4.3f, p.z);
}

float DepthOf(const Furrow& furrow, vec3 p) {
    // A muscle without a furrow returns here, before the division by the length of an axis that it
    // doesn't have.
    if (furrow.depth == 0)
        return 0;
    const vec3 axis = furrow.to - furrow.from;
    // The share of the furrow's length at the point nearest to p, held between its two ends.
    const float along = Saturate(dot(p - furrow.from, axis) / dot(axis, axis));
    const vec3 way = p - furrow.from - axis * along;
    // The depth rises over the first 0.4 of the length and falls over the last 0.4, so it is full
    // only in the middle fifth. A fifth of the way along the biceps' furrow of 0.5 it is at most
    // 0.25. The limit on z keeps the furrow from marking the muscle's far side.
    return furrow.depth * smoothstep(0.0f, 0.4f, min(along, 1 - along)) * Hill(way.x, 0, 0.5f) *
           smoothstep(2.5f, 1.0f, std::abs(way.z));
}

} // namespace

// The deltoid and the brachialis come ready made, the others from the table; hand and forearm are
// moved in at the end.
std::vector<Muscle> MusclesOfArm() {
    constexpr float Cover = 0.55f; // of skin and fat
    std::vector<Muscle> muscles = {Deltoid(), Brachialis()};
    // Unpacked by reference, so that the furrow captured below is the one in the table and stays
    // valid after this function returns. A copy made in the loop would be gone by then.
    for (const auto& [id, heads, furrow, tendon, intoBone] : UpperArm) {
        muscles.push_back({.id = id,
                           .spread = 0.55f,
                           .cover = Cover,
                           .isWrapped = true,
                           .furrows = [&furrow](vec3 p) { return DepthOf(furrow, p); },
                           .tendon = tendon});
        // Heads stay strands of their own, which `spread` is given to blend where they meet.
        for (const std::vector<InLimb>& head : heads)
            muscles.back().strands.push_back(Along(Axis, head));
        // The strand is laid below the skin first and led into the bone afterwards, so its end
        // keeps its hold on the bone. Of the muscles in the table the triceps alone has one.
        if (!intoBone.empty())
            muscles.back().strands.push_back(Strand(IntoBone(LaidBelowSkin(InBody(Axis, intoBone)))));
    }
    std::ranges::move(MusclesOfHand(), std::back_inserter(muscles));
    std::ranges::move(MusclesOfForearm(), std::back_inserter(muscles));
    return muscles;
}

Parts MakeArmTendons() {
    constexpr float Cover = 0.2f; // of skin
    Part tendons{{}, Tissue::Muscle, "03620420"};
    // Taken as a copy, because its sections are moved and the table has to stay as it is.
    for (std::vector<Section> tendon : TendonsOfUpperArm) {
        for (Section& section : tendon)
            section.middle = MovedBelowSkin(section.middle, section.halfThickness + Cover);
        tendons.mesh.Append(Tendon(tendon));
    }
    // Painting comes after the last mesh is appended, so that both tendons get the colour.
    Paint(tendons, [](vec3) { return TendonColor(1); });
    Parts parts = MakeFingerTendons();
    AppendPair(parts, tendons);
    return parts;
}

} // namespace Drawing
