#include "authoring/drawing/body/Hand.h"

#include "authoring/drawing/body/FingerBones.h"
#include "authoring/drawing/body/Forearm.h"
#include "authoring/drawing/body/WristBones.h"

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
};

const Finger Fingers[] = {
    {{-2.28f, -0.28f, 1.05f}, -38, 20, 58, {4.7f, 3.15f, 2.45f}, {0.68f, 0.74f, 0.58f}, {8, 10, 0}},
    {{-0.98f, 0.02f, 0.0f}, -10, 0, 8, {6.9f, 4.05f, 2.5f, 1.85f}, {0.69f, 0.75f, 0.60f, 0.47f}, {7, 10, 7}},
    {{0.0f, -0.08f, -0.05f}, -1.5f, 0, 0, {6.7f, 4.5f, 3.0f, 1.9f}, {0.67f, 0.76f, 0.62f, 0.49f}, {7, 10, 7}},
    {{0.95f, -0.08f, 0.0f}, 7, 1, -5, {6.0f, 4.2f, 2.85f, 1.85f}, {0.60f, 0.70f, 0.58f, 0.46f}, {9, 12, 8}},
    {{1.80f, -0.12f, 0.1f}, 16, 4, -10, {5.5f, 3.4f, 2.1f, 1.65f}, {0.57f, 0.62f, 0.50f, 0.40f}, {10, 13, 9}},
};

std::vector<HandBone> BonesOf(const Finger& finger) {
    vec3 direction = TurnZ(TurnX({0, 1, 0}, finger.lean), -finger.spread);
    const vec3 side = normalize(cross(direction, vec3(0, 0, 1)));
    const vec3 hinge = glm::angleAxis(glm::radians(finger.roll), direction) * side;
    std::vector<HandBone> bones;
    vec3 at = finger.base;
    for (size_t i = 0; i < finger.lengths.size(); ++i) {
        const vec3 end = at + direction * finger.lengths[i];
        const bool isTip = i + 1 == finger.lengths.size();
        const FingerPart part = i == 0 ? FingerPart::Palm : isTip ? FingerPart::Tip : FingerPart::Middle;
        bones.push_back({at, end, cross(hinge, direction), finger.radii[i], part});
        at = end;
        if (!isTip)
            direction = normalize(glm::angleAxis(glm::radians(finger.bends[i]), hinge) * direction);
    }
    return bones;
}

std::vector<LooseBone> LooseBonesOfHand(float cell) {
    const float fine = min(cell, 0.12f);
    std::vector<LooseBone> bones = BonesOfWrist(min(cell, 0.09f));
    std::ranges::move(BonesOfForearm(min(cell, 0.16f)), std::back_inserter(bones));
    int inPalm = 210, inFinger = 310;
    for (const Finger& finger : Fingers) {
        int firmness = 9; // each head presses its form upon the next bone's base
        for (const HandBone& bone : BonesOf(finger)) {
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
    const std::vector<HandBone> bones = BonesOf(Fingers[finger]);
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

} // namespace Drawing
