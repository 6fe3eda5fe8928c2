#include "authoring/drawing/body/SmallBones.h"

namespace Drawing {

float FingerBoneShape(vec3 p, const FingerBone& bone) {
    const float length = glm::length(bone.to - bone.from), r = bone.radius;
    const vec3 up = (bone.to - bone.from) / length, front = normalize(bone.front - up * dot(bone.front, up));
    const vec3 way = p - bone.from;
    vec3 q(dot(way, cross(up, front)), dot(way, up), dot(way, front));
    q.z += 0.10f * r * std::sin(Saturate(q.y / length) * Pi); // slightly bowed

    const float shaft =
        Rod(q, {0, r, 0}, {0, length - r * 0.9f, 0}, r * 0.66f, r * (bone.isTip ? 0.36f : 0.56f));
    const float base = Ellipsoid(q - vec3(0, r * 0.62f, 0), vec3(1.16f, 0.85f, 1.0f) * r);
    const float whole = Join(shaft, base, r * 0.7f);
    if (bone.isTip) {
        const float end = Ellipsoid(q - vec3(0, length - r * 0.45f, 0), vec3(0.74f, 0.52f, 0.36f) * r);
        return Join(whole, end, r * 0.5f) * 0.9f;
    }
    // The head: one ball at the knuckle, two side by side at the other joints.
    const float apart = bone.isInPalm ? 0.12f : 0.36f, width = bone.isInPalm ? 0.95f : 0.62f;
    const vec3 head(std::abs(q.x) - r * apart, q.y - length + r * 0.62f, q.z);
    return Join(whole, Ellipsoid(head, vec3(width, 0.80f, 0.92f) * r), r * 0.45f) * 0.9f;
}

} // namespace Drawing
