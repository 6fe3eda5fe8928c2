#include "authoring/drawing/body/Hand.h"

#include "authoring/drawing/body/SmallBones.h"
#include "authoring/drawing/shapes/Noise.h"

#include <glm/gtc/quaternion.hpp>

#include <array>

namespace Drawing {

namespace {

struct Finger {
    vec3 base;
    float spread, lean; // degrees to the side and to the front
    std::vector<float> lengths;
    float thickness;
    std::array<float, 3> bends; // degrees at the joints
};

const Finger Fingers[] = {
    {{-3.0f, -1.0f, 1.0f}, -30, 22, {4.5f, 3.2f, 2.35f}, 0.66f, {4, 8, 0}},
    {{-1.95f, 0.35f, 0.05f}, -11, 2, {6.6f, 4.1f, 2.45f, 1.85f}, 0.60f, {7, 9, 7}},
    {{-0.45f, 0.5f, 0}, -2.5f, 2, {6.5f, 4.6f, 2.85f, 1.95f}, 0.60f, {6, 9, 6}},
    {{0.95f, 0.25f, 0.05f}, 6, 3, {5.8f, 4.25f, 2.7f, 1.95f}, 0.55f, {8, 11, 7}},
    {{2.15f, -0.25f, 0.15f}, 15, 4, {5.3f, 3.4f, 1.95f, 1.75f}, 0.50f, {10, 12, 8}},
};

struct CoveredBone : FingerBone {
    float skinRadius;
};

std::vector<CoveredBone> BonesOf(const Finger& finger) {
    const bool isThumb = &finger == Fingers;
    const float thickness[] = {1.0f, 0.98f, isThumb ? 0.78f : 0.84f, 0.72f};
    constexpr float SkinThickness[] = {1.65f, 1.62f, 1.45f, 1.28f};

    vec3 direction = TurnZ({0, 1, 0}, -finger.spread);
    const vec3 hinge = normalize(vec3(direction.y, -direction.x, isThumb ? 0.7f : 0.0f));
    const auto bend = [&](float degrees) {
        direction = normalize(glm::angleAxis(glm::radians(degrees), hinge) * direction);
    };
    bend(finger.lean);
    std::vector<CoveredBone> bones;
    vec3 at = finger.base;
    for (size_t i = 0; i < finger.lengths.size(); ++i) {
        const vec3 end = at + direction * finger.lengths[i];
        const bool isTip = i + 1 == finger.lengths.size();
        bones.push_back({{at, end, cross(hinge, direction), finger.thickness * thickness[i], i == 0, isTip},
                         finger.thickness * SkinThickness[i]});
        at = end + direction * 0.16f; // the joint's gap
        if (!isTip)
            bend(finger.bends[i]);
    }
    return bones;
}

struct WristBone {
    const char* id;
    vec3 middle, radii;
    float turn;
};

constexpr WristBone WristBones[] = {
    {"01620150", {-2.85f, -1.95f, 0.55f}, {0.78f, 0.72f, 0.75f}, 25},
    {"01620160", {-1.92f, -0.80f, 0.05f}, {0.55f, 0.62f, 0.7f}, 8},
    {"01620170", {-0.55f, -0.75f, 0}, {0.68f, 1.15f, 0.85f}, -3},
    {"01620180", {0.98f, -0.95f, 0.1f}, {0.76f, 0.98f, 0.85f}, -16},
    {"01620110", {-1.95f, -2.35f, 0.25f}, {0.66f, 1.08f, 0.72f}, -38},
    {"01620120", {-0.35f, -2.65f, 0.05f}, {0.74f, 0.70f, 0.85f}, 6},
    {"01620130", {1.02f, -2.55f, 0}, {0.68f, 0.66f, 0.75f}, 20},
    {"01620140", {1.45f, -2.1f, 0.95f}, {0.52f, 0.62f, 0.5f}, 0},
};

float WristBoneShape(vec3 p, const WristBone& bone) {
    const vec3 q = TurnZ(p - bone.middle, bone.turn);
    const float smallest = min(bone.radii.x, min(bone.radii.y, bone.radii.z));
    const float pebble =
        Join(Box(q, bone.radii * 1.04f, smallest * 0.72f), Ellipsoid(q, bone.radii * 1.12f), 0.2f);
    return pebble + 0.10f * (Noise(p * 1.7f, 5) - 0.5f);
}

float Radius(vec3 p) {
    const Curve shaft{{{-1.1f, -4.6f, 0, 1.15f},
                       {-1.35f, -8.2f, 0.1f, 0.82f},
                       {-1.95f, -14, 0, 0.78f},
                       {-2.05f, -19, 0, 0.76f},
                       {-1.75f, -23.5f, 0.2f, 0.74f},
                       {-1.65f, -26.2f, 0.3f, 0.66f}}};
    float bone = Box(TurnZ(p - vec3(-1.15f, -4.35f, 0), 10), {1.62f, 0.72f, 0.98f}, 0.55f);
    bone = Join(bone, Around(p, shaft, 16), 0.9f);
    bone = Join(bone, Rod(p, {-2.3f, -4.4f, 0.1f}, {-2.7f, -3.25f, 0.1f}, 0.55f, 0.34f), 0.4f);
    bone = Join(bone, Ellipsoid(p - vec3(-1.25f, -24.3f, 0.6f), {0.6f, 1.0f, 0.6f}), 0.6f);
    const vec3 head = p - vec3(-1.7f, -26.55f, 0.3f);
    return Join(bone, Plate(length(vec2(head.x, head.z)) - 1.12f, std::abs(head.y) - 0.5f, 0.25f), 0.4f);
}

float Ulna(vec3 p) {
    const Curve shaft{{{1.75f, -4.8f, -0.1f, 0.78f},
                       {1.8f, -8, -0.1f, 0.62f},
                       {2.0f, -14, -0.4f, 0.68f},
                       {1.8f, -20, -0.8f, 0.80f},
                       {1.2f, -25, -0.9f, 1.05f},
                       {1.0f, -27.5f, -1.5f, 1.15f},
                       {0.9f, -29.3f, -1.4f, 1.05f}}};
    float bone = Ellipsoid(p - vec3(1.75f, -4.45f, -0.1f), {0.92f, 0.66f, 0.85f});
    bone = Join(bone, Around(p, shaft, 20), 0.5f);
    bone = Join(bone, Rod(p, {2.35f, -4.3f, -0.2f}, {2.4f, -3.55f, -0.2f}, 0.32f, 0.22f), 0.2f);
    bone = Join(bone, Ellipsoid(p - vec3(1.0f, -26.3f, 0.3f), {1.15f, 1.0f, 1.3f}), 0.8f);
    return Carve(bone, Rod(p, ElbowInHand - vec3(4, 0, 0), ElbowInHand + vec3(4, 0, 0), 1.2f), 0.25f);
}

float Palm(vec3 p) {
    float palm = Box(TurnZ(p - vec3(0.05f, 2.2f, 0.15f), -3), {3.75f, 3.9f, 1.25f}, 1.2f);
    palm = Join(palm, Ellipsoid(p - vec3(-2.4f, 0.2f, 1.2f), {1.9f, 3.0f, 1.5f}), 1.4f);
    palm = Join(palm, Box(p - vec3(-0.1f, -4.5f, 0), {3.05f, 3.2f, 1.95f}, 1.8f), 2.5f);
    return Join(palm, Rod(p, {0, -6, 0}, {0, -24, 0}, 3.05f, 4.2f), 2.0f);
}

} // namespace

Parts MakeHand(float cell) {
    Parts parts;
    int inPalm = 210, inFinger = 310;
    for (const Finger& finger : Fingers) {
        for (const CoveredBone& bone : BonesOf(finger)) {
            int& number = bone.isInPalm ? inPalm : inFinger;
            const vec3 margin(bone.radius * 2.2f);
            const Bounds bounds{glm::min(bone.from, bone.to) - margin, glm::max(bone.from, bone.to) + margin};
            const auto shape = [&](vec3 p) { return FingerBoneShape(p, bone); };
            parts.push_back({Polygonise(shape, bounds, cell), Tissue::Bone, PartId("0162", number)});
            number += 10;
        }
    }
    for (const WristBone& bone : WristBones) {
        const vec3 margin(max(bone.radii.x, max(bone.radii.y, bone.radii.z)) * 1.5f);
        const auto shape = [&](vec3 p) { return WristBoneShape(p, bone); };
        const Mesh mesh = Polygonise(shape, {bone.middle - margin, bone.middle + margin}, cell);
        parts.push_back({mesh, Tissue::Bone, bone.id});
    }
    const Mesh radius = Polygonise(Radius, {{-4, -28, -2.5f}, {1.5f, -2.5f, 2.5f}}, cell);
    const Mesh ulna = Polygonise(Ulna, {{-1, -31, -4}, {3.8f, -2.8f, 2.5f}}, cell);
    parts.push_back({radius, Tissue::Bone, "01620040"});
    parts.push_back({ulna, Tissue::Bone, "01620050"});
    return parts;
}

float HandSkin(vec3 p) {
    static const std::vector<CoveredBone> bones = [] {
        std::vector<CoveredBone> all;
        for (const Finger& finger : Fingers) {
            for (const CoveredBone& bone : BonesOf(finger))
                all.push_back(bone);
        }
        return all;
    }();
    float hand = Palm(p);
    for (const CoveredBone& bone : bones) {
        const float finger = Rod(p, bone.from, bone.to, bone.skinRadius, bone.skinRadius * 0.96f);
        hand = Join(hand, finger, bone.isInPalm ? 1.0f : 0.42f);
    }
    return hand;
}

Mesh MakeHandSkin(float cell) { return Polygonise(HandSkin, {{-11, -29, -5}, {7, 18, 8}}, cell, 1.8f); }

} // namespace Drawing
