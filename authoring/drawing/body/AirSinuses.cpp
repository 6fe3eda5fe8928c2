#include "authoring/drawing/body/AirSinuses.h"

namespace Drawing {

namespace {

/// Walls have to be much thicker than the cells of the bone.
float WithSinus(float bone, float wall, float sinus, float wayOut) {
    return Carve(bone, min(Overlap(sinus, bone + wall, 0.3f), wayOut), 0.05f);
}

/// The wall between left and right stands aslant, as in most people, so no cut runs along it.
float Parted(float sinus, vec3 p, float septumAt) {
    return Overlap(sinus, 0.08f - std::abs(p.x - septumAt), 0.1f);
}

} // namespace

float WithFrontalSinus(float bone, vec3 p) {
    const vec3 left = OnLeft(p);
    const float behindBrow = Ellipsoid(left - vec3(0.7f, -1.2f, 7.8f), {2.1f, 1.8f, 1.6f});
    return WithSinus(bone, 0.27f, Parted(Overlap(behindBrow, -2.05f - p.y, 0.3f), p, 0.3f * p.y - 0.1f),
                     Rod(left, {0.95f, -1.6f, 7.9f}, {1.0f, -2.6f, 7.1f}, 0.15f));
}

float WithSphenoidalSinus(float bone, vec3 p) {
    const float belowSaddle = Box(p - vec3(0, -4.1f, 2.4f), {1.35f, 1.5f, 1.5f}, 0.5f);
    return WithSinus(bone, 0.18f, Parted(belowSaddle, p, 0.45f * (p.y + 3.05f)),
                     Rod(OnLeft(p), {0.55f, -3.5f, 2.9f}, {0.38f, -3.5f, 4.0f}, 0.16f));
}

float WithMaxillarySinus(float bone, vec3 p) {
    const vec3 left = OnLeft(p);
    const float pyramid = Box(left - vec3(3.0f, -6.3f, 5.6f), {1.9f, 1.75f, 2.0f}, 0.9f);
    const float aroundNerve = Rod(left, {2.4f, -5.2f, 5.0f}, {2.8f, -5.95f, 7.6f}, 0.45f); // in its roof
    return WithSinus(bone, 0.18f, Carve(pyramid, aroundNerve, 0.3f),
                     Rod(left, {1.9f, -5.8f, 5.8f}, {1.0f, -5.0f, 5.8f}, 0.18f));
}

} // namespace Drawing
