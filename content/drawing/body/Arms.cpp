/*
 * Models the collarbone, shoulder blade, upper arm, ulna and radius of one side, where x is
 * positive, and hands each to AppendPair. The shoulder blade and the upper arm are distance
 * functions, blended from simple solids with Join and then polygonised; the other three are
 * sections swept along curves. The coordinates all lie in one space, so moving a joint means
 * adjusting the bones on both sides of it.
 */
#include "content/drawing/body/Arms.h"

namespace Drawing {

namespace {

constexpr vec3 Socket(16.4f, 141.2f, -2.6f), UpperArmHead(18.4f, 141.5f, -2.0f), Elbow(23.0f, 111.5f, -3.0f);

Mesh Collarbone() {
    const Curve course{{{2.5f, 143.0f, 5.9f, 1.05f},
                        {5.2f, 143.6f, 6.5f, 0.70f},
                        {8.8f, 144.3f, 5.3f, 0.62f},
                        {12.4f, 145.0f, 2.2f, 0.64f},
                        {15.4f, 145.5f, -0.5f, 0.70f},
                        {17.5f, 145.4f, -1.5f, 0.66f}}};
    const auto size = [&](float t) {
        // Up to t = 0.6 the section is round. At t = 1 a w of 0.66 becomes 0.89 by 0.48, broad and
        // thin.
        const float outer = smoothstep(0.6f, 1.0f, t); // flat at the shoulder
        return course.At(t).w * vec2(mix(1.0f, 1.35f, outer), mix(1.0f, 0.72f, outer));
    };
    return Sweep(course, {size, [](float) { return vec3(0, 0, 1); }, 110, 20});
}

/// The shoulder blade follows the curve of the chest's back.
float BackOfChest(vec2 at) {
    // The result is a z for a place seen from the front. At (11, 135) it is -10.87; five units
    // further out it is -9.22, so the blade's outer side swings forward.
    const vec2 q = at - vec2(11.0f, 135.0f);
    return -10.9f + 0.030f * (q.x + 1) * (q.x + 1) + 0.12f * max(q.x, 0.0f) + 0.012f * q.y * q.y;
}

float Blade(vec3 p) {
    static const std::vector<vec2> triangle = {{-5.0f, 6.3f},  {-3.4f, 8.0f},  {1.5f, 7.8f},
                                               {4.7f, 6.5f},   {5.1f, 4.0f},   {2.6f, -1.0f},
                                               {-1.4f, -8.0f}, {-2.7f, -8.3f}, {-4.4f, -2.0f}};
    const vec2 q = vec2(p) - vec2(11.0f, 135.0f);
    // The shear leans the triangle: at q.y = 8 its outline shifts by 0.8 towards the spine, and at
    // -8 by as much away from it.
    const float outline = Polygon({q.x + 0.10f * q.y, q.y}, triangle) + 0.3f;
    // From 0.10 in the middle to 0.22 at the outline, so the blade gets a thicker rim.
    const float thickness = 0.10f + 0.12f * smoothstep(-1.2f, 0.0f, outline);
    // Taking off 0.22 inflates the plate and rounds its edge. The bent sheet and the shear make
    // the value change faster than a true distance would, which the factor 0.8 makes up for.
    return (Plate(outline, std::abs(p.z - BackOfChest(vec2(p))) - thickness, 0) - 0.22f) * 0.8f;
}

/// The ridge on the blade's back, which ends above the joint.
float BladeRidge(vec3 p) {
    // The first two points hang on BackOfChest, so the ridge follows if that surface changes. It
    // starts 0.1 behind the surface and stands 1.5 off it at the middle; the other three points
    // are fixed.
    const vec3 inner(6.6f, 140.2f, BackOfChest({6.6f, 140.2f}) - 0.1f),
        middle(11.5f, 142.0f, BackOfChest({11.5f, 142.0f}) - 1.5f), corner(16.2f, 144.6f, -6.6f),
        outer(18.6f, 145.2f, -3.2f), front(17.9f, 145.2f, -1.5f);
    float ridge = Join(Rod(p, inner, middle, 0.30f, 0.50f), Rod(p, middle, corner, 0.50f, 0.62f), 0.4f);
    ridge = Join(ridge, Rod(p, corner, outer, 0.66f, 0.60f), 0.6f);
    return Join(ridge, Rod(p, outer, front, 0.60f, 0.48f), 0.4f);
}

float ShoulderBlade(vec3 p) {
    const float rim = Ellipsoid(TurnY(p - Socket, 25), {0.75f, 1.9f, 1.35f});
    const float neck = Rod(p, {14.4f, 141.2f, -5.0f}, Socket, 1.15f);
    const vec3 bend(14.3f, 144.0f, -0.4f);
    const float hook = Join(Rod(p, {14.6f, 143.0f, -3.2f}, bend, 0.72f, 0.58f),
                            Rod(p, bend, {15.5f, 143.0f, 1.2f}, 0.58f, 0.46f), 0.4f);
    const float blade = Join(Blade(p), BladeRidge(p), 0.7f);
    return Join(Join(blade, Join(rim, neck, 0.8f), 1.0f), hook, 0.8f);
}

float UpperArmTop(vec3 p) {
    const vec3 q = p - UpperArmHead;
    const float head =
        Join(Ball(q, 2.25f), Ellipsoid(q - vec3(1.7f, -0.3f, 0.1f), {1.35f, 1.9f, 1.5f}), 0.6f);
    return Join(head, Ellipsoid(q - vec3(0.7f, -1.3f, 1.5f), {0.8f, 1.3f, 0.7f}), 0.6f);
}

float UpperArm(vec3 p) {
    // The shaft's narrowest place lies three quarters of the way from neck to elbow, at a height
    // of about 117.9. Both rods have the radius 1.08 there, so they meet without a step.
    const vec3 neck = UpperArmHead + vec3(1.0f, -4.6f, 0.1f), lower = mix(neck, Elbow, 0.75f), q = p - Elbow;
    float bone = Join(UpperArmTop(p), Rod(p, UpperArmHead + vec3(0.8f, -1.8f, 0), neck, 1.9f, 1.30f), 1.0f);
    bone = Join(bone, Rod(p, neck, lower, 1.25f, 1.08f), 0.8f);
    bone = Join(bone, Rod(p, lower, Elbow + vec3(0, 1.6f, 0), 1.08f, 1.25f), 0.8f);
    bone = Join(bone, Ellipsoid(q - vec3(0, 1.4f, 0), {2.7f, 1.6f, 0.95f}), 1.0f);
    bone = Join(bone, Rod(q, {-2.0f, 0, 0.5f}, {2.1f, 0, 0.5f}, 1.05f), 0.6f);
    return Join(bone, Ball(q - vec3(-3.0f, 1.1f, -0.2f), 0.7f), 0.8f);
}

// Points run from elbow to wrist, with the radius as the fourth number. This bone is thickest near
// the elbow, the other one at the wrist.
const Curve Ulna{{{22.1f, 113.2f, -3.6f, 1.0f},
                  {22.4f, 110.4f, -2.6f, 1.15f},
                  {22.9f, 106.0f, -1.6f, 0.78f},
                  {24.0f, 98, 0.0f, 0.66f},
                  {25.9f, 88.2f, 1.9f, 0.62f},
                  {26.0f, 86.9f, 2.2f, 0.72f}}};

const Curve Radius{{{24.6f, 110.3f, -1.8f, 1.05f},
                    {24.5f, 108.9f, -1.5f, 0.72f},
                    {25.5f, 103, -0.2f, 0.76f},
                    {27.0f, 95.5f, 1.6f, 0.74f},
                    {28.4f, 88.5f, 3.3f, 1.02f},
                    {28.3f, 86.9f, 3.5f, 1.35f}}};

} // namespace

Parts MakeArms(float cell) {
    // The box must hold the whole shape with its blends, or the surface is cut open at its sides.
    // A smaller cell refines only this bone and the upper arm, as the swept ones don't depend on
    // it.
    const Mesh blade = Polygonise(ShoulderBlade, {{4.5f, 125.5f, -13.5f}, {20, 147.5f, 2.5f}}, cell, 2.2f);
    const Mesh upperArm = Polygonise(UpperArm, {{15.5f, 108.5f, -6.5f}, {28, 145, 2.5f}}, cell);
    Parts parts;
    AppendPair(parts, {Collarbone(), Tissue::Bone, "collarbone"});
    AppendPair(parts, {blade, Tissue::Bone, "shoulder blade"});
    AppendPair(parts, {upperArm, Tissue::Bone, "upper arm"});
    AppendPair(parts, {Tube(Ulna), Tissue::Bone, "ulna"});
    AppendPair(parts, {Tube(Radius), Tissue::Bone, "radius"});
    return parts;
}

} // namespace Drawing
