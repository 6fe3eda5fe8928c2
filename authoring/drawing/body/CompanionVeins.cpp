/*
 * Samples the artery at 17 places from `from` to `to`, sets a point of each long vein on either
 * side of it there, and returns these two first, followed by the six bridges.
 */
#include "authoring/drawing/body/CompanionVeins.h"

namespace Drawing {

namespace {

struct Place {
    vec4 middle;
    vec3 aside, before;
};

// `before` is the part of +z square to the artery, so it leans to the front. The artery must not
// run straight along z, where the cross product is zero.
Place PlaceOn(const Curve& artery, float t) {
    const vec3 front(0, 0, 1), along = artery.Direction(t);
    const vec3 aside = normalize(cross(along, front));
    return {artery.At(t), aside, cross(aside, along)};
}

} // namespace

std::vector<Curve> CompanionVeins(const Curve& artery, float from, float to, float radius,
                                  const Curve* trunk) {
    constexpr int Pieces = 16, BetweenBridges = 3;
    Curve sides[2];
    std::vector<Curve> bridges;
    for (int i = 0; i <= Pieces; ++i) {
        const float part = float(i) / Pieces;
        const auto [middle, aside, before] = PlaceOn(artery, mix(from, to, part));
        // With 0.8 instead of 1, a vein sinks a fifth of its radius into the artery where it
        // doesn't wind.
        const float width = radius * mix(1.0f, 0.65f, part), away = middle.w + width * 0.8f;
        // They wind a little, and not in step.
        const float left = 0.35f * std::sin(float(i) * 1.9f), right = 0.35f * std::sin(float(i) * 1.4f + 2);
        const vec3 one = vec3(middle) + (aside + before * left) * away;
        const vec3 other = vec3(middle) + (before * right - aside) * away;
        // These points only come first; the ones pushed below follow them. Without a trunk, the
        // second vein starts on the first and crosses before the artery to its own side.
        if (i == 0 && trunk)
            sides[0].points = sides[1].points = {vec4(vec3(trunk->points.back()), width)};
        else if (i == 0) // they part there
            sides[1].points = {vec4(one, width), vec4(vec3(middle) + before * away, width)};
        sides[0].points.push_back(vec4(one, width));
        sides[1].points.push_back(vec4(other, width));
        if (i % BetweenBridges == 1) {
            // Bridges come at 1, 4, 7, 10, 13 and 16, so odd and even take turns: before the
            // artery, then behind it.
            const vec3 over = vec3(middle) + before * (i % 2 ? away : -away);
            bridges.push_back(
                {{vec4(one, width * 0.6f), vec4(over, width * 0.6f), vec4(other, width * 0.6f)}});
        }
    }
    std::vector<Curve> veins(std::begin(sides), std::end(sides));
    std::ranges::move(bridges, std::back_inserter(veins));
    return veins;
}

} // namespace Drawing
