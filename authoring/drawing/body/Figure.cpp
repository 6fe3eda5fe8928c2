#include "authoring/drawing/body/Figure.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/BodyForms.h"
#include "authoring/drawing/body/Foot.h"
#include "authoring/drawing/body/FootSkin.h"
#include "authoring/drawing/body/HandSkin.h"
#include "authoring/drawing/shapes/Column.h"

#include <array>

namespace Drawing {

namespace {

constexpr Level MaleTrunk[] = {
    {78, 14.5f, 9.0f, {0, -1.2f}},    {84, 17.0f, 10.8f, {0, -1.3f}},  {91, 17.5f, 11.4f, {0, -1.4f}},
    {98, 16.8f, 11.3f, {0, -0.9f}},   {105, 15.6f, 10.8f, {0, -0.2f}}, {111, 15.4f, 11.4f, {0, 0.2f}},
    {118, 16.0f, 12.7f, {0, 0.3f}},   {125, 16.8f, 13.5f, {0, 0.0f}},  {131, 17.4f, 13.5f, {0, -0.3f}},
    {136, 17.8f, 12.7f, {0, -0.8f}},  {141, 16.8f, 10.6f, {0, -1.7f}}, {144.5f, 12.2f, 7.9f, {0, -1.9f}},
    {147.5f, 7.2f, 6.6f, {0, -1.3f}}, {151, 5.6f, 5.8f, {0, -0.4f}}};
constexpr Level FemaleTrunk[] = {
    {78, 15.5f, 9.5f, {0, -1.6f}},    {84, 18.3f, 11.4f, {0, -1.8f}},  {91, 18.6f, 11.9f, {0, -1.8f}},
    {98, 17.2f, 11.3f, {0, -1.1f}},   {105, 15.0f, 10.6f, {0, -0.2f}}, {111, 14.4f, 11.1f, {0, 0.2f}},
    {118, 15.3f, 12.3f, {0, 0.3f}},   {125, 16.2f, 13.1f, {0, 0.0f}},  {131, 16.6f, 13.1f, {0, -0.3f}},
    {136, 16.8f, 12.4f, {0, -0.8f}},  {141, 15.8f, 10.3f, {0, -1.7f}}, {144.5f, 11.5f, 7.8f, {0, -1.9f}},
    {147.5f, 6.6f, 6.6f, {0, -1.4f}}, {151, 4.9f, 5.3f, {0, -0.4f}}};
constexpr Level LeftLeg[] = {
    {6, 3.3f, 3.6f, {8.6f, -2.7f}},   {11, 3.2f, 3.7f, {8.6f, -2.7f}}, {18, 3.7f, 4.1f, {8.8f, -2.8f}},
    {27, 5.0f, 5.3f, {9.2f, -2.8f}},  {35, 5.8f, 6.0f, {9.4f, -2.7f}}, {42, 5.3f, 5.8f, {9.4f, -1.2f}},
    {48, 5.6f, 6.2f, {9.2f, 0.0f}},   {55, 6.3f, 6.8f, {9.4f, 0.2f}},  {66, 7.5f, 7.9f, {9.9f, 0.4f}},
    {78, 8.4f, 8.9f, {10.1f, -0.2f}}, {90, 8.3f, 8.8f, {9.7f, -0.8f}}};
constexpr Level LeftArm[] = {{106, 3.7f, 3.9f, {23.5f, -1.2f}},   {112, 3.9f, 4.1f, {22.8f, -2.2f}},
                             {118, 4.2f, 4.6f, {22.0f, -1.9f}},   {126, 4.6f, 5.4f, {20.9f, -1.6f}},
                             {134, 5.1f, 5.8f, {19.8f, -1.7f}},   {141, 5.2f, 5.8f, {18.2f, -1.9f}},
                             {146.5f, 4.2f, 4.6f, {16.8f, -2.1f}}};

float Trunk(vec3 p, Sex sex) {
    static const Column male(MaleTrunk), female(FemaleTrunk);
    const float sides = (sex == Sex::Male ? male : female).Distance(p);
    return Overlap(Overlap(sides, 80 - p.y, 7), p.y - 151, 4);
}

/// A man's pectoral muscle, or a breast that hangs from the chest.
float Breast(vec3 left, Sex sex) {
    if (sex == Sex::Male)
        return Ellipsoid(left - vec3(8.2f, 133.6f, 7.6f), {7.6f, 6.4f, 5.8f});
    const float bowl = Ellipsoid(left - vec3(8.9f, 130.9f, 10.0f), {6.1f, 5.6f, 5.8f});
    const float slope = Rod(left, {7.8f, 141.5f, 5.0f}, {8.8f, 132.6f, 10.7f}, 2.6f, 4.7f);
    const float towardsArm = Rod(left, {11.0f, 133.7f, 9.2f}, {14.8f, 137.0f, 4.7f}, 3.4f, 2.4f);
    const float overMuscle = Rod(left, {12.5f, 131.3f, 6.4f}, {19.2f, 132.8f, 1.0f}, 1.9f); // to the arm
    return Join(Join(Join(bowl, slope, 2.5f), towardsArm, 3.0f), overMuscle, 2.0f);
}

/// Hand and foot have long formulas, so from afar a box stands in for them.
float Arm(vec3 left, Sex sex) {
    static const mat4 toHand = glm::inverse(BelowElbow());
    static const Column upper(LeftArm);
    const float slimmer = sex == Sex::Female ? 0.25f + 0.35f * smoothstep(126.0f, 137.0f, left.y) : 0;
    const float arm = Overlap(Overlap(upper.Distance(left) + slimmer, 107 - left.y, 3), left.y - 145.5f, 4);
    const vec3 hand(toHand * vec4(left, 1));
    const float box = Box(hand - vec3(-2, -5, 1), {9, 22, 6}, 0);
    return box > 4 ? min(arm, box) : Join(arm, HandSkin(hand), 1.2f);
}

float Leg(vec3 left, Sex sex) {
    static const mat4 toFoot = glm::inverse(BelowAnkle());
    static const Column column(LeftLeg);
    const float fuller = sex == Sex::Female ? 0.8f * smoothstep(52.0f, 78.0f, left.y) : 0;
    const float sides = Overlap(Overlap(column.Distance(left) - fuller, left.y - 92, 9), 5 - left.y, 1);
    const float knee = Ellipsoid(left - vec3(9.2f, 50.0f, 2.6f), {3.2f, 3.8f, 3.4f});
    const float leg = Join(sides, knee, 2.0f);
    return left.y > 17 ? leg : Join(leg, FootSkin(vec3(toFoot * vec4(left, 1))), 1.4f);
}

/// Shoulder blade and collarbone with what covers them.
float ShoulderGirdle(vec3 left) {
    const float blade = Join(Ellipsoid(left - vec3(11.6f, 138.0f, -7.2f), {6.6f, 9.0f, 5.4f}),
                             Rod(left, {13.5f, 143.6f, -6.2f}, {17.0f, 144.2f, -5.4f}, 1.7f), 1.5f);
    static const Wire collarbone({{{2.4f, 143.1f, 5.9f, 1.05f},
                                   {4.4f, 143.4f, 6.5f, 0.85f},
                                   {7.0f, 144.0f, 6.2f, 0.82f},
                                   {9.6f, 144.6f, 4.6f, 0.85f},
                                   {12.4f, 145.0f, 2.2f, 1.0f},
                                   {15.0f, 145.2f, -0.2f, 1.3f},
                                   {17.4f, 145.0f, -1.5f, 1.4f}}},
                                 14);
    const float fold = Rod(left, {10.0f, 137.0f, 5.4f}, {17.5f, 136.6f, 1.2f}, 3.6f); // before the armpit
    return Join(Join(blade, fold, 2.0f), collarbone.Distance(left), 1.0f);
}

} // namespace

float FigureWithoutArms(vec3 p, Sex sex) {
    const vec3 left = OnLeft(p);
    const float leg = p.y < 125 ? Leg(left, sex) : 1e9f;
    const float crotch = Box(p - vec3(0, 74.5f, -4), {1.1f, 8.3f, 10}, 1.1f);
    if (p.y < 70)
        return Carve(leg, crotch, 1.5f);
    const float neck = Rod(p, {0, 157, 1.4f}, {0, 146, -0.8f}, sex == Sex::Male ? 5.7f : 5.0f, 6.2f);
    const float slope = Rod(left, {3.2f, 148.2f, -2.8f}, {15.0f, 143.6f, -2.6f}, 2.6f, 2.9f);
    float body =
        Join(Join(Trunk(p, sex), neck, 3.5f), Join(slope, ShoulderGirdle(WithoutEdge(p)), 1.5f), 2.5f);
    const float fold = sex == Sex::Male ? 3.5f : mix(0.9f, 3.2f, smoothstep(126.2f, 135.2f, p.y));
    body = Join(body, Breast(WithoutEdge(p), sex), fold);
    body = Join(body, Ellipsoid(left - vec3(7.6f, 120.5f, 5.4f), {6.4f, 8.0f, 6.2f}), 2.5f); // lowest ribs
    const float seat = Ellipsoid(left - vec3(7.0f, 88.5f, -6.6f), {7.6f, 8.0f, 7.2f});
    const float cleft = Rod(p, {0, 99, -15.4f}, {0, 82, -12.2f}, 0.1f, 0.9f);
    return Carve(Carve(Join(Join(body, seat, 3.5f), leg, 3.0f), cleft, 2.2f), crotch, 1.5f);
}

float Figure(vec3 p, Sex sex) {
    static const auto layOn = [](auto ground, std::span<const SoftForm> forms) {
        return std::array{SoftForms([&](vec3 at) { return ground(at, Sex::Male); }, forms, Sex::Male),
                          SoftForms([&](vec3 at) { return ground(at, Sex::Female); }, forms, Sex::Female)};
    };
    static const std::array onArm = layOn(Arm, FormsOfArm());
    static const std::array onRest = layOn(FigureWithoutArms, FormsOfTrunkAndLeg());
    const vec3 left = WithoutEdge(p);
    const std::size_t which = sex == Sex::Male ? 0 : 1;
    constexpr float Hips = 20.2f, Shoulder = 12.5f; // half of their widths, without the arms
    const bool isInHand = p.y < 100 && left.x > Hips + 3;
    float rest = isInHand ? left.x - Hips : FigureWithoutArms(p, sex);
    if (std::abs(rest) < 3 && !isInHand)
        rest -= onRest[which].HeightAt(left);
    if (p.y > 158)
        return rest;
    float arm = left.x < Shoulder - 3 ? Shoulder - left.x : Arm(OnLeft(p), sex);
    if (std::abs(arm) < 3)
        arm -= onArm[which].HeightAt(left);
    return p.y < 70 ? min(rest, arm) : Join(rest, arm, 2.4f);
}

} // namespace Drawing
