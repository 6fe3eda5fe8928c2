#include "authoring/drawing/body/Hand.h"

#include "authoring/drawing/body/FingerBones.h"
#include "authoring/drawing/body/Forearm.h"
#include "authoring/drawing/body/WristBones.h"
#include "authoring/drawing/shapes/Column.h"

#include <glm/gtc/quaternion.hpp>

#include <array>

namespace Drawing {

namespace {

struct Finger {
    vec3 base;
    float spread, lean; // of the metacarpal, in degrees away from the thumb's side and towards the palm
    float roll;         // how far the finger's front looks to the other fingers
    std::vector<float> lengths, radii;
    std::array<float, 3> bends; // degrees at the joints
    float skinRadius;
};

const Finger Fingers[] = {
    {{-2.28f, -0.28f, 1.05f}, -38, 20, 58, {4.7f, 3.15f, 2.45f}, {0.68f, 0.74f, 0.58f}, {8, 10, 0}, 1.18f},
    {{-0.98f, 0.02f, 0.0f},
     -10,
     0,
     8,
     {6.9f, 4.05f, 2.5f, 1.85f},
     {0.69f, 0.75f, 0.60f, 0.47f},
     {7, 10, 7},
     1.05f},
    {{0.0f, -0.08f, -0.05f},
     -1.5f,
     0,
     0,
     {6.7f, 4.5f, 3.0f, 1.9f},
     {0.67f, 0.76f, 0.62f, 0.49f},
     {7, 10, 7},
     1.05f},
    {{0.95f, -0.08f, 0.0f},
     7,
     1,
     -5,
     {6.0f, 4.2f, 2.85f, 1.85f},
     {0.60f, 0.70f, 0.58f, 0.46f},
     {9, 12, 8},
     1.00f},
    {{1.80f, -0.12f, 0.1f},
     16,
     4,
     -10,
     {5.5f, 3.4f, 2.1f, 1.65f},
     {0.57f, 0.62f, 0.50f, 0.40f},
     {10, 13, 9},
     0.89f},
};

struct CoveredBone : HandBone {
    float skinRadius;
};

std::vector<CoveredBone> BonesOf(const Finger& finger) {
    vec3 direction = TurnZ(TurnX({0, 1, 0}, finger.lean), -finger.spread);
    const vec3 side = normalize(cross(direction, vec3(0, 0, 1)));
    const vec3 hinge = glm::angleAxis(glm::radians(finger.roll), direction) * side;
    std::vector<CoveredBone> bones;
    vec3 at = finger.base;
    for (size_t i = 0; i < finger.lengths.size(); ++i) {
        const vec3 end = at + direction * finger.lengths[i];
        const bool isTip = i + 1 == finger.lengths.size();
        const FingerPart part = i == 0 ? FingerPart::Palm : isTip ? FingerPart::Tip : FingerPart::Middle;
        bones.push_back({{at, end, cross(hinge, direction), finger.radii[i], part},
                         finger.skinRadius * (1 - 0.05f * float(i))});
        at = end;
        if (!isTip)
            direction = normalize(glm::angleAxis(glm::radians(finger.bends[i]), hinge) * direction);
    }
    return bones;
}

constexpr Level ForearmSkin[] = {
    {-31, 3.9f, 4.1f, {0.0f, -0.1f}}, {-26, 4.25f, 4.15f, {0.0f, 0.05f}},  {-22, 4.25f, 3.95f, {0.0f, 0.15f}},
    {-17, 3.9f, 3.5f, {0.0f, 0.15f}}, {-12, 3.35f, 2.85f, {0.02f, 0.12f}}, {-8, 2.98f, 2.3f, {0.05f, 0.08f}},
    {-5, 2.9f, 2.0f, {0.08f, 0.08f}}, {-2, 3.1f, 1.9f, {0.1f, 0.2f}},      {1, 3.4f, 1.7f, {0.2f, 0.25f}}};

float Palm(vec3 p) {
    static const Column forearm(ForearmSkin);
    const float sides = Overlap(forearm.Distance(p), p.y + 0.5f, 2.0f);
    float palm = Box(TurnZ(p - vec3(0.45f, 3.0f, 0.38f), -5), {3.70f, 4.6f, 1.25f}, 1.22f);
    const float ballOfThumb = Rod(p, {-1.7f, -1.3f, 1.25f}, {-4.2f, 2.0f, 2.45f}, 1.45f, 1.25f);
    const float web = Rod(p, {-2.2f, 3.0f, 0.6f}, {-4.2f, 3.5f, 2.05f}, 1.10f, 0.95f);
    palm = Join(Join(palm, ballOfThumb, 1.4f), web, 1.2f);
    palm = Join(palm, Ellipsoid(p - vec3(2.25f, 0.3f, 1.15f), {1.65f, 3.6f, 1.45f}), 1.4f);
    return Join(palm, Overlap(sides, -30 - p.y, 3.5f), 1.6f);
}

std::vector<LooseBone> LooseBonesOfHand(float cell) {
    const float fine = min(cell, 0.12f);
    std::vector<LooseBone> bones = BonesOfWrist(min(cell, 0.09f));
    std::ranges::move(BonesOfForearm(min(cell, 0.16f)), std::back_inserter(bones));
    int inPalm = 210, inFinger = 310;
    for (const Finger& finger : Fingers) {
        int firmness = 9; // each head presses its form upon the next bone's base
        for (const CoveredBone& bone : BonesOf(finger)) {
            int& number = bone.part == FingerPart::Palm ? inPalm : inFinger;
            const vec3 margin(bone.radius * 1.6f);
            bones.push_back({PartId("0162", number),
                             [bone](vec3 p) { return HandBoneShape(p, bone); },
                             {glm::min(bone.from, bone.to) - margin, glm::max(bone.from, bone.to) + margin},
                             firmness--,
                             fine});
            number += 10;
        }
    }
    return bones;
}

} // namespace

FingerPlace AlongFinger(int finger, float place) {
    const std::vector<CoveredBone> bones = BonesOf(Fingers[finger]);
    const std::size_t i = min(std::size_t(place), bones.size() - 1);
    return {mix(bones[i].from, bones[i].to, place - float(i)), bones[i].front};
}

float HandBones(vec3 p) {
    static const std::vector<LooseBone> bones = LooseBonesOfHand(1);
    float nearest = 1e9f;
    for (const LooseBone& bone : bones)
        nearest = min(nearest, bone.shape(p));
    return nearest;
}

Parts MakeHand(float cell) { return FitTogether(LooseBonesOfHand(cell)); }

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
        hand = Join(hand, finger, bone.part == FingerPart::Palm ? 1.0f : 0.42f);
    }
    return hand;
}

Mesh MakeHandSkin(float cell) { return Polygonise(HandSkin, {{-11, -33, -6}, {7, 18, 8}}, cell, 1.8f); }

} // namespace Drawing
