#include "authoring/drawing/body/Arms.h"

#include "authoring/drawing/body/Forearm.h"
#include "authoring/drawing/body/Hand.h"
#include "authoring/drawing/shapes/Column.h"
#include "authoring/drawing/shapes/Sheet.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

constexpr vec3 Socket(16.4f, 141.2f, -2.6f), UpperArmHead(18.4f, 141.5f, -2.0f), Elbow(23.0f, 111.5f, -3.0f);

/// 1 in the middle of a soft hill of this width.
float Hill(float place, float middle, float width) {
    const float away = (place - middle) / width;
    return std::exp(-away * away);
}

const Curve CollarboneCourse{{{2.3f, 143.0f, 5.8f, 0.6f},
                              {4.4f, 143.3f, 6.5f, 0.6f},
                              {7.0f, 143.9f, 6.2f, 0.6f},
                              {9.6f, 144.5f, 4.6f, 0.6f},
                              {12.4f, 145.0f, 2.2f, 0.6f},
                              {15.0f, 145.4f, -0.2f, 0.6f},
                              {17.5f, 145.3f, -1.5f, 0.6f}}};

Mesh Collarbone() {
    const auto size = [&](float t) {
        const float outer = smoothstep(0.55f, 0.92f, t), inner = smoothstep(0.28f, 0.0f, t);
        return vec2(0.60f + 0.45f * outer + 0.38f * inner, 0.58f - 0.10f * outer + 0.50f * inner);
    };
    // The tubercle below, from which the shoulder blade hangs, and the groove of the muscle below.
    const auto relief = [](float t, float angle) {
        const float below = Hill(angle, 0.5f * Pi, 0.6f);
        return (0.75f * Hill(t, 0.80f, 0.05f) - 0.22f * Hill(t, 0.55f, 0.12f)) * below;
    };
    return Sweep(CollarboneCourse, {size, [](float) { return vec3(0, 0, 1); }, 110, 22, 2.4f, relief});
}

/// The shoulder blade follows the curve of the chest's back.
float BackOfChest(vec2 at) {
    const vec2 q = at - vec2(11.0f, 135.0f);
    const float outwards = max(q.x + 4.5f, 0.0f);
    return -11.1f + 0.070f * outwards * outwards + (q.y > 0 ? 0.025f : 0.005f) * q.y * q.y;
}

vec4 OnChest(float x, float y, float halfThickness) { return {x, y, BackOfChest({x, y}), halfThickness}; }

float Blade(vec3 p) {
    static const Sheet blade(
        {{{OnChest(7.7f, 144.9f, 0.24f), OnChest(6.6f, 141.8f, 0.30f), OnChest(6.2f, 138.0f, 0.30f),
           OnChest(7.0f, 132.2f, 0.32f), OnChest(9.2f, 126.9f, 0.38f)}},
         {{OnChest(9.0f, 144.5f, 0.20f), OnChest(8.9f, 141.2f, 0.18f), OnChest(8.9f, 136.8f, 0.18f),
           OnChest(9.0f, 132.0f, 0.18f), OnChest(9.6f, 126.7f, 0.38f)}},
         {{OnChest(11.8f, 143.5f, 0.20f), OnChest(12.0f, 140.0f, 0.16f), OnChest(11.5f, 136.0f, 0.18f),
           OnChest(10.7f, 131.4f, 0.28f), OnChest(10.0f, 126.8f, 0.38f)}},
         {{OnChest(13.9f, 142.7f, 0.34f), OnChest(14.6f, 139.3f, 0.66f), OnChest(13.1f, 135.2f, 0.56f),
           OnChest(11.7f, 131.0f, 0.50f), OnChest(10.4f, 127.1f, 0.40f)}}},
        16, 20);
    return blade.Distance(p);
}

/// The ridge on the blade's back, which ends above the joint.
float BladeRidge(vec3 p) {
    const vec3 inner(6.6f, 140.2f, BackOfChest({6.6f, 140.2f}) - 0.1f),
        middle(11.5f, 142.0f, BackOfChest({11.5f, 142.0f}) - 1.9f), corner(16.2f, 144.35f, -6.5f),
        outer(18.5f, 144.85f, -3.2f), front(17.9f, 145.0f, -1.5f);
    const auto onBlade = [](vec3 at, float halfThickness) {
        return OnChest(at.x, at.y - 0.4f, halfThickness);
    };
    static const Sheet web(
        {{{onBlade(inner, 0.2f), onBlade(middle, 0.3f), onBlade({14.2f, 142.9f, 0}, 0.4f)}},
         {{vec4(inner, 0.2f), vec4(middle, 0.24f), vec4(mix(middle, corner, 0.75f), 0.3f)}}},
        8, 12);
    float ridge = Join(Rod(p, inner, middle, 0.32f, 0.58f), Rod(p, middle, corner, 0.58f, 0.66f), 0.4f);
    ridge = Join(ridge, Rod(p, corner, outer, 0.66f, 0.60f), 0.6f);
    ridge = Join(ridge, Rod(p, outer, front, 0.60f, 0.48f), 0.4f);
    const float roof = Ellipsoid(TurnZ(p - vec3(18.1f, 144.95f, -3.0f), 14), {1.55f, 0.5f, 2.4f});
    return Join(Join(ridge, roof, 0.5f), web.Distance(p), 0.6f);
}

float ShoulderBlade(vec3 p) {
    static const Curve hook{{{14.3f, 142.0f, -4.4f, 1.05f},
                             {13.9f, 143.6f, -2.6f, 0.85f},
                             {14.3f, 143.9f, -0.6f, 0.72f},
                             {15.3f, 143.3f, 0.9f, 0.62f}}};
    const vec3 inSocket = TurnY(p - Socket, 25);
    const vec3 pear(inSocket.x, inSocket.y, inSocket.z * (1 + 0.12f * inSocket.y)); // narrower above
    const float rim = Ellipsoid(pear - vec3(-0.35f, 0, 0), {0.95f, 2.0f, 1.5f});
    const float neck = Rod(p, {13.4f, 140.6f, -7.0f}, Socket - vec3(0.3f, 0, 0.2f), 0.6f, 1.35f);
    const float blade = Join(Blade(p), BladeRidge(p), 0.7f);
    const float whole = Join(Join(blade, Join(rim, neck, 0.9f), 1.6f), Around(p, hook, 12), 0.9f);
    return Carve(whole, Ball(p - UpperArmHead, 2.33f), 0.12f);
}

constexpr Level UpperArmShaft[] = {
    {110.5f, 2.65f, 0.78f, {22.7f, -2.75f}},  {112.6f, 2.75f, 0.80f, {22.65f, -2.95f}},
    {114.6f, 2.10f, 0.86f, {22.45f, -2.95f}}, {117.2f, 1.38f, 0.94f, {22.1f, -2.75f}},
    {121.5f, 1.08f, 1.05f, {21.5f, -2.4f}},   {126.0f, 1.12f, 1.12f, {20.95f, -2.1f}},
    {130.5f, 1.14f, 1.16f, {20.4f, -1.95f}},  {135.0f, 1.26f, 1.28f, {19.85f, -1.9f}},
    {138.0f, 1.62f, 1.60f, {19.45f, -1.95f}}, {141.0f, 1.95f, 1.80f, {19.2f, -2.0f}}};

/// The head with its two tubercles; the tendon of the biceps runs between them.
float UpperArmTop(vec3 p) {
    const vec3 q = p - UpperArmHead;
    const float greater = Ellipsoid(TurnZ(q - vec3(1.95f, -0.30f, 0.0f), -12), {1.05f, 2.05f, 1.66f});
    const float lesser = Ellipsoid(q - vec3(0.75f, -1.35f, 1.72f), {0.66f, 1.15f, 0.58f});
    const float groove = Rod(p, {20.05f, 142.6f, 0.15f}, {20.15f, 136.5f, -0.35f}, 0.36f, 0.22f);
    const float neck = Ellipsoid(TurnZ(q - vec3(0.75f, -1.35f, 0.0f), -25), {1.95f, 2.2f, 2.12f});
    const float rest = Carve(Join(Join(greater, lesser, 0.5f), neck, 0.4f), groove, 0.3f);
    return Join(Ball(q, 2.25f), rest, 0.15f);
}

/// The condyle that the forearm turns around, the two epicondyles above it and the pits for the ulna.
float UpperArmEnd(vec3 p, float shaft) {
    static const mat4 toHand = glm::inverse(BelowElbow());
    const vec3 inHand(toHand * vec4(p, 1));
    const float inner = Rod(p, {21.0f, 114.2f, -3.0f}, {19.95f, 112.4f, -3.15f}, 0.55f, 0.62f);
    const float outer = Rod(p, {24.4f, 114.2f, -2.9f}, {25.2f, 112.3f, -2.85f}, 0.45f, 0.55f);
    const float condyle = Join(Trochlea(inHand), Capitulum(inHand), 0.3f);
    const float bone = Join(Join(shaft, min(inner, outer), 0.8f), condyle, 0.45f);
    const float before = Ellipsoid(p - vec3(22.2f, 113.1f, -1.85f), {0.95f, 0.75f, 0.45f});
    return Carve(Carve(bone, Olecranon(inHand) - 0.06f, 0.3f), before, 0.3f);
}

float UpperArm(vec3 p) {
    static const Column column(UpperArmShaft);
    const float shaft = Overlap(column.Distance(p), max(111.4f - p.y, p.y - 140.5f), 0.4f);
    const float tuberosity = Ellipsoid(TurnZ(p - vec3(21.15f, 128.6f, -1.75f), -9), {0.75f, 4.2f, 0.75f});
    const float bone = Join(shaft, tuberosity, 0.6f); // for the deltoid
    return p.y > 125 ? Join(bone, UpperArmTop(p), 0.9f) : UpperArmEnd(p, bone);
}

} // namespace

mat4 BelowElbow() {
    const vec3 hinge = Elbow + vec3(0, 0, 0.5f), down = normalize(vec3(0.165f, -0.965f, 0.2f));
    const vec3 front = normalize(vec3(0, 0, 1) - down * down.z);
    const mat4 turn(vec4(cross(down, front), 0), vec4(down, 0), vec4(front, 0), vec4(0, 0, 0, 1));
    return glm::translate(mat4(1), hinge) * turn * glm::translate(mat4(1), -ElbowInHand);
}

const Sampled& BonesOfShoulder() {
    static const Sampled bones(
        [](vec3 p) { return min(min(ShoulderBlade(p), UpperArm(p)), Around(p, CollarboneCourse, 12)); },
        {{1, 124, -14.5f}, {24, 148, 8}}, 0.3f);
    return bones;
}

Parts MakeArms(float cell) {
    Mesh blade =
        Polygonise(ShoulderBlade, {{4.5f, 125.5f, -13.5f}, {20, 147.5f, 2.5f}}, min(cell, 0.16f), 2.2f);
    const Mesh upperArm = Polygonise(UpperArm, {{15.5f, 108.5f, -6.5f}, {28, 145, 2.5f}}, min(cell, 0.16f));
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
