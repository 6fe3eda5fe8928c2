/*
 * Gives the distance from a point to the skin of a whole standing figure, male or female, as one
 * function that can be polygonised. Figure blends trunk, neck, shoulders, seat, breast, leg and
 * arm with Join, whose last number sets how softly two shapes merge. The trunk comes from tables
 * of outlines, resampled once to even heights so that a lookup needs no search. Hands and feet are
 * evaluated in spaces of their own.
 */
#include "content/drawing/body/Figure.h"

#include "content/drawing/body/Arms.h"
#include "content/drawing/body/Foot.h"
#include "content/drawing/body/Hand.h"

#include <array>
#include <span>

namespace Drawing {

namespace {

/// The trunk's outline at one height.
struct Level {
    float height, halfWidth, halfDepth, middle;
};

// Rows must rise in height, because Follow searches the curve through them by halving. A row gives
// half the width, half the depth and the z of the middle.
constexpr Level MaleTrunk[] = {
    {78, 15.5f, 9.5f, -1.2f},    {84, 17.0f, 10.8f, -1.3f},  {91, 17.5f, 11.4f, -1.4f},
    {98, 16.8f, 11.2f, -1.0f},   {105, 15.4f, 10.4f, -0.3f}, {111, 14.8f, 10.4f, 0.2f},
    {118, 15.3f, 11.3f, 0.6f},   {125, 16.4f, 12.2f, 0.8f},  {131, 17.4f, 12.4f, 0.7f},
    {136, 17.8f, 11.9f, 0.1f},   {141, 16.8f, 9.8f, -1.2f},  {144.5f, 13.0f, 7.8f, -1.8f},
    {147.5f, 8.6f, 6.9f, -1.2f}, {151, 6.4f, 6.4f, -0.2f}};
constexpr Level FemaleTrunk[] = {
    {78, 16.5f, 10.0f, -1.6f},   {84, 18.3f, 11.4f, -1.8f},  {91, 18.6f, 11.9f, -1.8f},
    {98, 17.2f, 11.2f, -1.2f},   {105, 15.0f, 10.0f, -0.3f}, {111, 14.2f, 9.9f, 0.2f},
    {118, 14.9f, 11.0f, 0.6f},   {125, 15.7f, 11.9f, 0.8f},  {131, 16.2f, 12.1f, 0.6f},
    {136, 16.4f, 11.5f, 0.0f},   {141, 15.6f, 9.4f, -1.2f},  {144.5f, 12.0f, 7.4f, -1.8f},
    {147.5f, 7.4f, 6.4f, -1.2f}, {151, 5.6f, 5.8f, 0.0f}};

// With 160 steps of 0.5 the table reaches from 75 to 154.5, beyond both ends of the trunk.
constexpr float LowestLevel = 75, LevelStep = 0.5f;
using Levels = std::array<vec4, 160>;

/// Half the width, the height, the middle's depth and half the depth, at even steps upwards.
Levels Follow(std::span<const Level> trunk) {
    Curve curve;
    for (const Level& level : trunk)
        curve.points.push_back({level.halfWidth, level.height, level.middle, level.halfDepth});
    Levels levels;
    for (std::size_t i = 0; i < levels.size(); ++i) {
        // The curve is known by its parameter, not by height, so halving finds the parameter for
        // each height; 14 steps narrow it to 1/16384. Heights under the first row, such as 75,
        // leave `below` at 0 and so repeat that row.
        float below = 0, above = 1;
        for (int step = 0; step < 14; ++step) {
            const float middle = (below + above) / 2;
            (curve.At(middle).y < LowestLevel + float(i) * LevelStep ? below : above) = middle;
        }
        levels[i] = curve.At(below);
    }
    return levels;
}

float Trunk(vec3 p, Sex sex) {
    // Built on the first call only, as this function runs for every point that is sampled.
    static const Levels male = Follow(MaleTrunk), female = Follow(FemaleTrunk);
    const Levels& levels = sex == Sex::Male ? male : female;
    // The limit of 158.99 keeps i + 1 within the table. A height of 100.25 gives place 50.5, so
    // levels 50 and 51 mix in equal parts.
    const float place = clamp((p.y - LowestLevel) / LevelStep, 0.0f, float(levels.size()) - 1.01f);
    const std::size_t i = std::size_t(place);
    const vec4 here = mix(levels[i], levels[i + 1], place - float(i));
    const vec2 q(std::abs(p.x) / here.x, std::abs(p.z - here.z) / here.w);
    // An exponent of 2 would give an ellipse; a little more makes the section slightly boxy.
    constexpr float Squareness = 2.3f;
    const float around = std::pow(std::pow(q.x, Squareness) + std::pow(q.y, Squareness), 1 / Squareness);
    // Scaling by the smaller half keeps the estimate low on the broad side: with halves of 15.4
    // and 10.4, a point 1.54 outside in x gives 1.04. The second term cuts the trunk off at 79 and
    // 151.5, where legs and neck carry on.
    return max((around - 1) * min(here.x, here.w), max(79 - p.y, p.y - 151.5f));
}

float Breast(vec3 left, Sex sex) {
    if (sex == Sex::Male)
        return Ellipsoid(left - vec3(8.2f, 133.0f, 7.4f), {7.4f, 5.6f, 5.2f});
    const float breast = Ellipsoid(left - vec3(8.3f, 129.2f, 9.6f), {5.9f, 6.0f, 5.6f});
    return Join(breast, Ball(left - vec3(8.9f, 128.6f, 14.7f), 0.7f), 0.6f);
}

float Arm(vec3 left, Sex sex) {
    // BelowElbow places the hand in the body, so its inverse takes a point of the body into the
    // hand's space. The distance comes back unscaled, so that matrix must keep lengths.
    static const mat4 toHand = glm::inverse(BelowElbow());
    static const Curve upper{{{17.6f, 141.0f, -1.9f, 5.3f},
                              {19.6f, 135.0f, -1.7f, 5.2f},
                              {20.9f, 126.0f, -1.6f, 4.8f},
                              {22.2f, 117.0f, -2.0f, 4.2f},
                              {23.1f, 110.5f, -2.0f, 4.1f}}};
    // Adding to a distance draws the surface inwards, here by 0.5, and for the upper arm alone,
    // since the hand joins afterwards.
    const float slimmer = sex == Sex::Female ? 0.5f : 0;
    return Join(Around(left, upper, 8) + slimmer, HandSkin(vec3(toHand * vec4(left, 1))), 2.5f);
}

float Leg(vec3 left, Sex sex) {
    static const mat4 toFoot = glm::inverse(BelowAnkle());
    static const Curve course{{{9.7f, 87, -0.8f, 8.5f},
                               {10.1f, 78, 0.2f, 8.4f},
                               {9.9f, 66, 0.7f, 7.4f},
                               {9.4f, 55, 0.2f, 6.2f},
                               {9.2f, 48, -0.1f, 5.6f},
                               {9.3f, 42, -1.5f, 5.4f},
                               {9.4f, 35, -2.7f, 5.7f},
                               {9.2f, 27, -2.8f, 4.8f},
                               {8.8f, 18, -2.7f, 3.6f},
                               {8.6f, 9, -2.7f, 3.4f}}};
    const float knee = Ellipsoid(left - vec3(9.2f, 50.0f, 2.2f), {3.2f, 3.8f, 3.2f});
    // Subtracted below, so it moves the surface outwards: nothing up to a height of 60, 0.175 at
    // 70, and 0.35 from 80 on. The foot joins later and keeps its size.
    const float fuller = sex == Sex::Female ? 0.35f * smoothstep(60.0f, 80.0f, left.y) : 0;
    const float leg = Join(Around(left, course, 18), knee, 1.5f) - fuller;
    return Join(leg, FootSkin(vec3(toFoot * vec4(left, 1))), 1.4f);
}

} // namespace

float Figure(vec3 p, Sex sex) {
    // Paired shapes are described on the left only and serve both sides through this point. The
    // neck lies on the midline and takes p itself.
    const vec3 left = OnLeft(p);
    const float neck = Rod(p, {0, 157, 1.4f}, {0, 146, -0.8f}, sex == Sex::Male ? 5.7f : 5.0f, 6.2f);
    const float slope = Rod(left, {2.6f, 150.5f, -2.0f}, {14.5f, 144.2f, -2.6f}, 3.0f);
    float body = Join(Join(Trunk(p, sex), neck, 3.5f), slope, 3.5f);
    // The wider blend lets the male shape melt into the chest.
    body = Join(body, Breast(left, sex), sex == Sex::Male ? 3.5f : 2.0f);
    const float seat = Ellipsoid(left - vec3(7.0f, 88.5f, -6.6f), {7.6f, 8.0f, 7.2f});
    body = Join(Join(body, seat, 2.5f), Leg(left, sex), 2.0f);
    return Join(body, Arm(left, sex), 2.4f);
}

} // namespace Drawing
