#include "authoring/drawing/body/Foot.h"

#include "authoring/drawing/body/SmallBones.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

/// The left foot points straight ahead here, with its ankle at x = 0 and z = 0.
float Talus(vec3 p) {
    const float pulley =
        Overlap(Rod(p, {-1.5f, 5.9f, 0}, {1.5f, 5.9f, 0}, 2.0f), std::abs(p.x - 0.1f) - 1.6f, 0.5f);
    const float body = Box(p - vec3(0.1f, 5.3f, -0.2f), {1.75f, 1.2f, 2.1f}, 0.7f);
    const float head = Ellipsoid(p - vec3(-0.9f, 5.0f, 3.6f), {1.5f, 1.25f, 1.15f});
    const float neck = Rod(p, {-0.2f, 5.4f, 1.2f}, {-0.8f, 5.1f, 3.2f}, 1.15f, 1.1f);
    return Join(Join(pulley, body, 0.5f), Join(neck, head, 0.4f), 0.7f);
}

float Calcaneus(vec3 p) {
    const vec3 narrow((p.x - 0.5f) * 1.25f + 0.5f, p.y, p.z);
    float bone = Rod(narrow, {0.4f, 2.8f, -4.6f}, {0.8f, 3.0f, -1.0f}, 1.95f, 1.6f);
    bone = Join(bone, Ellipsoid(p - vec3(0.35f, 2.4f, -5.2f), {1.45f, 2.15f, 1.5f}), 0.9f);
    bone = Join(bone, Rod(p, {0.9f, 2.9f, -0.5f}, {1.4f, 2.6f, 2.6f}, 1.45f, 1.2f), 0.9f);
    const float shelf = Ellipsoid(p - vec3(-1.1f, 3.4f, 0.4f), {1.1f, 0.6f, 1.2f});
    bone = Join(bone, shelf, 0.8f);
    return Carve(bone, Talus(p) - 0.12f, 0.2f);
}

struct Pebble {
    int number;
    vec3 middle, radii;
    float turn; // degrees to the side
};

constexpr Pebble Pebbles[] = {
    {330, {-1.0f, 4.55f, 5.35f}, {1.75f, 1.35f, 0.75f}, 8},
    {340, {-1.95f, 3.8f, 7.35f}, {0.85f, 1.45f, 1.25f}, 0},
    {350, {-0.45f, 4.45f, 7.05f}, {0.72f, 1.05f, 0.95f}, 0},
    {360, {0.95f, 4.05f, 7.05f}, {0.78f, 1.15f, 1.15f}, 0},
    {370, {2.25f, 2.95f, 5.75f}, {1.15f, 1.2f, 1.9f}, -10},
};

float PebbleShape(vec3 p, const Pebble& pebble) {
    const vec3 q = TurnY(p - pebble.middle, pebble.turn);
    const float smallest = min(pebble.radii.x, min(pebble.radii.y, pebble.radii.z));
    const float bone = Join(Box(q, pebble.radii, smallest * 0.85f), Ellipsoid(q, pebble.radii * 1.06f), 0.2f);
    return pebble.number == 330 ? Carve(bone, Talus(p) - 0.1f, 0.15f) : bone;
}

struct Toe {
    vec3 base, knuckle;
    float thickness;
    std::vector<float> lengths; // of the bones before the knuckle
};

const Toe Toes[] = {
    {{-2.25f, 3.55f, 8.75f}, {-2.9f, 1.65f, 14.1f}, 0.98f, {3.0f, 2.3f}},
    {{-0.7f, 4.35f, 8.2f}, {-0.65f, 1.55f, 14.9f}, 0.60f, {2.5f, 1.25f, 0.95f}},
    {{0.75f, 4.0f, 8.35f}, {1.15f, 1.45f, 14.4f}, 0.57f, {2.3f, 1.1f, 0.9f}},
    {{1.95f, 3.3f, 7.85f}, {2.8f, 1.35f, 13.6f}, 0.55f, {2.1f, 0.95f, 0.9f}},
    {{3.15f, 2.55f, 7.2f}, {4.35f, 1.2f, 12.6f}, 0.56f, {1.9f, 0.8f, 0.85f}},
};

std::vector<FingerBone> BonesOf(const Toe& toe) {
    const vec3 up(0, 1, 0);
    const bool isGreat = &toe == Toes;
    std::vector<FingerBone> bones = {{toe.base, toe.knuckle, -up, toe.thickness, true, false}};
    const vec3 ahead = normalize(vec3(toe.knuckle.x - toe.base.x, 0, toe.knuckle.z - toe.base.z) +
                                 vec3(isGreat ? 0.9f : 0.0f, 0, 0));
    const float slopes[] = {0.04f, -0.22f, -0.30f};
    vec3 at = toe.knuckle + ahead * 0.14f;
    for (std::size_t i = 0; i < toe.lengths.size(); ++i) {
        const vec3 end = at + normalize(ahead + up * (isGreat ? -0.08f : slopes[i])) * toe.lengths[i];
        const bool isTip = i + 1 == toe.lengths.size();
        bones.push_back({at, end, -up, toe.thickness * (0.86f - 0.06f * float(i)), false, isTip});
        at = end + ahead * 0.1f;
    }
    return bones;
}

} // namespace

mat4 BelowAnkle() {
    return glm::rotate(glm::translate(mat4(1), vec3(8.6f, 0, -2.6f)), glm::radians(9.0f), vec3(0, 1, 0));
}

float FootSkin(vec3 p) {
    static const std::vector<FingerBone> bones = [] {
        std::vector<FingerBone> all;
        for (const Toe& toe : Toes) {
            const std::vector<FingerBone> own = BonesOf(toe);
            all.insert(all.end(), own.begin() + 1, own.end());
        }
        return all;
    }();
    float foot = Rod(p, {0.1f, 9, -0.2f}, {0.2f, 4.0f, -0.4f}, 3.3f, 3.5f);
    foot = Join(foot, Ellipsoid(p - vec3(0.4f, 2.6f, -3.9f), {3.0f, 3.6f, 3.5f}), 1.6f);
    foot = Join(foot, Rod(p, {0.2f, 3.6f, 0}, {-0.3f, 2.6f, 8.5f}, 3.5f, 2.6f), 2.0f);
    foot = Join(foot, Rod(p, {-0.5f, 4.5f, 2.0f}, {-1.0f, 3.2f, 8.5f}, 2.4f, 1.9f), 1.2f);
    foot = Join(foot, Ellipsoid(p - vec3(0.7f, 1.6f, 10.8f), {4.7f, 2.0f, 4.4f}), 1.8f);
    for (const FingerBone& bone : bones)
        foot = Join(foot, Rod(p, bone.from, bone.to, bone.radius * 1.8f, bone.radius * 1.7f), 0.35f);
    return Overlap(foot, -0.1f - p.y, 0.8f);
}

Parts MakeFeet(float cell) {
    const float fine = min(cell, 0.12f);
    Parts foot = {{Polygonise(Talus, {{-3.5f, 3, -3.5f}, {3, 8.8f, 5.5f}}, cell), Tissue::Bone, "01720310"},
                  {Polygonise(Calcaneus, {{-3, 0, -7.5f}, {3.5f, 6, 4.5f}}, cell), Tissue::Bone, "01720320"}};
    for (const Pebble& pebble : Pebbles) {
        const vec3 margin(max(pebble.radii.x, max(pebble.radii.y, pebble.radii.z)) * 1.4f);
        const Mesh mesh = Polygonise([&](vec3 p) { return PebbleShape(p, pebble); },
                                     {pebble.middle - margin, pebble.middle + margin}, fine);
        foot.push_back({mesh, Tissue::Bone, PartId("0172", pebble.number)});
    }
    int inFoot = 410, inToe = 510;
    for (const Toe& toe : Toes) {
        for (const FingerBone& bone : BonesOf(toe)) {
            const vec3 margin(bone.radius * 2.2f);
            const Bounds bounds{glm::min(bone.from, bone.to) - margin, glm::max(bone.from, bone.to) + margin};
            int& number = bone.isInPalm ? inFoot : inToe;
            foot.push_back({Polygonise([&](vec3 p) { return FingerBoneShape(p, bone); }, bounds, fine),
                            Tissue::Bone, PartId("0172", number)});
            number += 10;
        }
    }
    Parts feet;
    for (const Part& bone : foot)
        AppendPair(feet, {bone.mesh.Transformed(BelowAnkle()), bone.tissue, bone.id});
    return feet;
}

} // namespace Drawing
