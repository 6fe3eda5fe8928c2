#include "authoring/drawing/body/FingerBones.h"

namespace Drawing {

namespace {

/// Half the width and half the depth at base, waist and head, counted in the bone's radius.
struct Girths {
    vec2 base, waist, head;
    float waistAt; // as a part of the length
};

constexpr Girths GirthsOf(FingerPart part) {
    switch (part) {
    case FingerPart::Palm:
        return {{1.06f, 1.14f}, {0.58f, 0.66f}, {0.92f, 0.86f}, 0.45f};
    case FingerPart::Middle:
        return {{1.0f, 0.76f}, {0.62f, 0.44f}, {0.70f, 0.46f}, 0.62f};
    case FingerPart::Tip:
        return {{1.0f, 0.64f}, {0.44f, 0.36f}, {0.56f, 0.28f}, 0.62f};
    }
    return {};
}

/// Round on the back, flatter towards the palm.
float Shaft(vec3 q, float length, float r, const Girths& girths) {
    const float t = q.y / length;
    const vec2 half = r * mix(mix(girths.base, girths.waist, smoothstep(0.04f, girths.waistAt, t)),
                              girths.head, smoothstep(girths.waistAt, 0.92f, t));
    const vec2 part(std::abs(q.x) / half.x, std::abs(q.z) / half.y);
    const float around = std::pow(std::pow(part.x, 2.4f) + std::pow(part.y, 2.4f), 1 / 2.4f);
    const float flat = q.z - half.y * 0.80f;
    return Overlap((around - 1) * min(half.x, half.y), flat, 0.25f * r);
}

/// The ball of a knuckle: flat at its sides, with a corner at each side of its back for the joint's bands.
float Knuckle(vec3 q, float r) {
    const vec3 left(std::abs(q.x), q.y, q.z);
    const float ball = Overlap(Ellipsoid(q, vec3(1.08f, 1.0f, 1.0f) * r), left.x - 0.88f * r, 0.16f * r);
    const float corner = Ellipsoid(left - vec3(0.72f, -0.62f, -0.38f) * r, vec3(0.36f, 0.50f, 0.44f) * r);
    const float horn = Ellipsoid(left - vec3(0.50f, -0.25f, 0.62f) * r, vec3(0.36f, 0.52f, 0.36f) * r);
    return Join(Join(ball, corner, 0.25f * r), horn, 0.3f * r);
}

/// A pulley with a groove between its two halves.
float Pulley(vec3 q, float halfWidth, float r) {
    const float beside = Saturate(std::abs(q.x) / (0.62f * halfWidth));
    const float groove = 0.16f * r * (1 + std::cos(beside * Pi)) / 2;
    return Plate(length(vec2(q.y, q.z)) - r + groove, std::abs(q.x) - halfWidth, 0.3f * r);
}

} // namespace

float HandBoneShape(vec3 p, const HandBone& bone) {
    const float length = glm::length(bone.to - bone.from), r = bone.radius;
    const vec3 up = (bone.to - bone.from) / length, front = normalize(bone.front - up * dot(bone.front, up));
    const vec3 way = p - bone.from;
    vec3 q(dot(way, cross(up, front)), dot(way, up), dot(way, front));
    const float bow = bone.part == FingerPart::Palm ? 0.20f : 0.14f;
    q.z += bow * r * std::sin(Saturate(q.y / length) * Pi);

    const float shaft = Shaft(q, length, r, GirthsOf(bone.part));
    // The base reaches around the head before it, which presses its form upon it.
    const float end = bone.part == FingerPart::Palm ? length - r : length - 0.5f * r;
    const float whole = Overlap(shaft, max(-q.y - 0.16f * r, q.y - end), 0.22f * r);
    switch (bone.part) {
    case FingerPart::Palm:
        return Join(whole, Knuckle(q - vec3(0, length - r, 0), r), 0.6f * r);
    case FingerPart::Middle:
        return Join(whole, Pulley(q - vec3(0, length - 0.52f * r, 0.04f * r), 0.74f * r, 0.52f * r),
                    0.25f * r);
    case FingerPart::Tip:
        return Join(whole, Ellipsoid(q - vec3(0, length - 0.42f * r, 0), vec3(0.66f, 0.42f, 0.30f) * r),
                    0.3f * r);
    }
    return whole;
}

} // namespace Drawing
