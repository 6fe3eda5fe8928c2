#include "authoring/drawing/body/Arms.h"

#include "authoring/drawing/body/Hand.h"
#include "authoring/drawing/shapes/Sheet.h"

#include <glm/gtc/matrix_transform.hpp>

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
        const float outer = smoothstep(0.6f, 1.0f, t); // flat at the shoulder
        return course.At(t).w * vec2(mix(1.0f, 1.35f, outer), mix(1.0f, 0.72f, outer));
    };
    return Sweep(course, {size, [](float) { return vec3(0, 0, 1); }, 110, 20});
}

/// The shoulder blade follows the curve of the chest's back.
float BackOfChest(vec2 at) {
    const vec2 q = at - vec2(11.0f, 135.0f);
    const float outwards = max(q.x + 4.5f, 0.0f);
    return -10.9f + 0.070f * outwards * outwards + 0.010f * q.y * q.y;
}

vec4 OnChest(float x, float y, float halfThickness) { return {x, y, BackOfChest({x, y}), halfThickness}; }

float Blade(vec3 p) {
    static const Sheet blade(
        {{{OnChest(7.4f, 144.3f, 0.30f), OnChest(6.5f, 141.3f, 0.30f), OnChest(6.3f, 137.0f, 0.30f),
           OnChest(7.1f, 132.0f, 0.32f), OnChest(8.7f, 127.4f, 0.42f)}},
         {{OnChest(9.5f, 144.4f, 0.20f), OnChest(9.0f, 140.5f, 0.20f), OnChest(8.9f, 136.5f, 0.20f),
           OnChest(9.0f, 132.0f, 0.18f), OnChest(9.3f, 127.2f, 0.42f)}},
         {{OnChest(12.2f, 144.0f, 0.20f), OnChest(12.0f, 140.0f, 0.16f), OnChest(11.5f, 136.0f, 0.18f),
           OnChest(10.6f, 131.5f, 0.30f), OnChest(9.8f, 127.3f, 0.42f)}},
         {{OnChest(14.3f, 143.0f, 0.34f), OnChest(14.6f, 139.4f, 0.62f), OnChest(13.1f, 135.5f, 0.52f),
           OnChest(11.6f, 131.3f, 0.48f), OnChest(10.3f, 127.8f, 0.44f)}}},
        16, 20);
    return blade.Distance(p);
}

/// The ridge on the blade's back, which ends above the joint.
float BladeRidge(vec3 p) {
    const vec3 inner(6.6f, 140.2f, BackOfChest({6.6f, 140.2f}) - 0.1f),
        middle(11.5f, 142.0f, BackOfChest({11.5f, 142.0f}) - 1.5f), corner(16.2f, 144.6f, -6.6f),
        outer(18.6f, 145.2f, -3.2f), front(17.9f, 145.2f, -1.5f);
    const auto onBlade = [](vec3 at, float halfThickness) {
        return OnChest(at.x, at.y - 0.4f, halfThickness);
    };
    static const Sheet web(
        {{{onBlade(inner, 0.2f), onBlade(middle, 0.3f), onBlade({14.2f, 142.9f, 0}, 0.4f)}},
         {{vec4(inner, 0.2f), vec4(middle, 0.24f), vec4(mix(middle, corner, 0.75f), 0.3f)}}},
        8, 12);
    float ridge = Join(Rod(p, inner, middle, 0.30f, 0.50f), Rod(p, middle, corner, 0.50f, 0.62f), 0.4f);
    ridge = Join(ridge, Rod(p, corner, outer, 0.66f, 0.60f), 0.6f);
    ridge = Join(ridge, Rod(p, outer, front, 0.60f, 0.48f), 0.4f);
    const float roof = Ellipsoid(TurnZ(p - vec3(18.0f, 145.2f, -3.0f), 8), {1.35f, 0.55f, 2.2f});
    return Join(Join(ridge, roof, 0.5f), web.Distance(p), 0.6f);
}

float ShoulderBlade(vec3 p) {
    const Curve hook{{{14.5f, 142.4f, -4.0f, 0.95f},
                      {14.0f, 144.0f, -2.0f, 0.80f},
                      {14.4f, 144.1f, 0.0f, 0.68f},
                      {15.4f, 143.3f, 1.2f, 0.58f}}};
    const float rim = Ellipsoid(TurnY(p - Socket, 25), {0.75f, 1.95f, 1.4f});
    const float neck = Rod(p, {13.4f, 140.6f, -7.0f}, Socket - vec3(0.3f, 0, 0.2f), 0.6f, 1.35f);
    const float blade = Join(Blade(p), BladeRidge(p), 0.7f);
    return Join(Join(blade, Join(rim, neck, 0.9f), 1.6f), Around(p, hook, 12), 0.9f);
}

float UpperArmTop(vec3 p) {
    const vec3 q = p - UpperArmHead;
    const float head =
        Join(Ball(q, 2.25f), Ellipsoid(q - vec3(1.7f, -0.3f, 0.1f), {1.35f, 1.9f, 1.5f}), 0.6f);
    return Join(head, Ellipsoid(q - vec3(0.7f, -1.3f, 1.5f), {0.8f, 1.3f, 0.7f}), 0.6f);
}

float UpperArm(vec3 p) {
    const Curve shaft{{{18.9f, 140.4f, -2.0f, 1.90f},
                       {19.5f, 136.2f, -1.9f, 1.42f},
                       {20.4f, 130.0f, -1.9f, 1.22f},
                       {21.5f, 122.0f, -2.3f, 1.06f},
                       {22.5f, 115.8f, -2.8f, 1.10f},
                       {22.9f, 112.6f, -2.9f, 1.20f}}};
    const vec3 q = p - Elbow, above(-0.7f, 6.2f, 0.2f);
    float bone = Join(UpperArmTop(p), Around(p, shaft, 18), 1.6f);
    bone = Join(bone, Rod(p, {20.6f, 132.5f, -1.7f}, {21.3f, 126.5f, -1.9f}, 0.50f, 0.40f), 1.3f);
    const float sides =
        min(Rod(q, above, {-2.5f, 1.3f, 0}, 0.65f, 0.62f), Rod(q, above, {2.3f, 1.2f, 0}, 0.65f, 0.6f));
    bone = Join(bone, sides, 1.0f);
    bone = Join(bone, Ellipsoid(q - vec3(0, 1.2f, 0.1f), {2.5f, 1.4f, 0.85f}), 0.8f);
    const float inner = Rod(q, {-2.0f, 0, 0.5f}, {0.2f, 0, 0.5f}, 1.12f, 0.9f);
    bone = Join(bone, Join(inner, Ball(q - vec3(1.75f, 0.05f, 0.65f), 1.08f), 0.35f), 0.5f);
    return Join(bone, Ball(q - vec3(-3.0f, 1.1f, -0.2f), 0.7f), 0.8f);
}

} // namespace

mat4 BelowElbow() {
    const vec3 hinge = Elbow + vec3(0, 0, 0.5f), down = normalize(vec3(0.165f, -0.965f, 0.2f));
    const vec3 front = normalize(vec3(0, 0, 1) - down * down.z);
    const mat4 turn(vec4(cross(down, front), 0), vec4(down, 0), vec4(front, 0), vec4(0, 0, 0, 1));
    return glm::translate(mat4(1), hinge) * turn * glm::translate(mat4(1), -ElbowInHand);
}

Parts MakeArms(float cell) {
    Mesh blade =
        Polygonise(ShoulderBlade, {{4.5f, 125.5f, -13.5f}, {20, 147.5f, 2.5f}}, min(cell, 0.16f), 2.2f);
    const Mesh upperArm = Polygonise(UpperArm, {{15.5f, 108.5f, -6.5f}, {28, 145, 2.5f}}, cell);
    blade.Polish(5);
    Parts parts;
    AppendPair(parts, {Collarbone(), Tissue::Bone, "01620010"});
    AppendPair(parts, {blade, Tissue::Bone, "01620020"});
    AppendPair(parts, {upperArm, Tissue::Bone, "01620030"});
    for (const Part& bone : MakeHand(cell))
        AppendPair(parts, {bone.mesh.Transformed(BelowElbow()), bone.tissue, bone.id});
    return parts;
}

} // namespace Drawing
