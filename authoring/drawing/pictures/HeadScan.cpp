#include "authoring/drawing/pictures/HeadScan.h"

#include "authoring/drawing/body/Gyri.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/shapes/Noise.h"

namespace Drawing {

namespace {

/// The chambers in the middle of the brain, which are filled with water.
float Ventricles(vec3 p, vec3 left) {
    const vec3 middle(0.95f + 0.16f * max(0.0f, p.z - 1.0f), 1.3f + 0.05f * p.z, -0.8f);
    return min(Ellipsoid(left - middle, {0.52f, 0.95f, 4.4f}),
               Ellipsoid(p - vec3(0, -0.9f, -0.6f), {0.20f, 1.3f, 1.5f}));
}

/// Grey matter deep inside the white.
float Nuclei(vec3 left) {
    return min(Ellipsoid(left - vec3(1.45f, -0.9f, -1.4f), {0.85f, 1.1f, 1.7f}),
               Ellipsoid(left - vec3(2.35f, 0.0f, 1.4f), {0.65f, 1.3f, 1.9f}));
}

float ScannedBrain(vec3 p, vec3 left) {
    constexpr float Water = 0.14f, Grey = 0.50f, White = 0.74f, FurrowDepth = 2.1f;
    const float depth = -(Braincase(p) + 0.95f);
    if (depth < 0)
        return Water;
    const bool isBetweenHalves = std::abs(p.x) < 0.07f && (p.y > 1.5f || p.z > 4.5f || p.z < -5);
    if (isBetweenHalves)
        return 0.20f;
    if (Ventricles(p, left) < 0)
        return 0.10f;
    if (depth < FurrowDepth) { // furrows become narrower towards their ground
        const float furrow = FromFurrow(p), reach = depth / FurrowDepth;
        if (furrow < 0.10f * (1 - reach))
            return Water;
        if (depth < 0.32f || furrow < 0.36f * (1 - reach * 0.75f))
            return Grey;
    }
    return Nuclei(left) < 0 ? 0.54f : White;
}

float ScannedFlesh(vec3 p, vec3 left) {
    const float skin = HeadSkin(p), eye = Ball(left - vec3(3.15f, -3.0f, 6.3f), 1.22f);
    if (skin > 0)
        return 0;
    if (eye < 0)
        return eye > -0.12f ? 0.5f : 0.24f;
    return skin > -0.16f ? 0.52f : 0.30f + 0.16f * Noise(p * 1.3f, 4);
}

} // namespace

float ScannedHead(vec3 p) {
    const vec3 left = OnLeft(p);
    const float noise = (Noise(p * 9.0f, 3) - 0.5f) * 0.05f;
    const bool isInCavity = Braincase(p) + 0.62f < 0;
    if (isInCavity && p.y > -4.2f)
        return ScannedBrain(p, left) + noise;
    const float bone = min(Skull(p), Jaw(p));
    if (bone < 0) // dense outside, porous inside
        return bone < -0.16f ? 0.78f + (Noise(p * 6.0f, 8) - 0.5f) * 0.30f : 0.97f;
    return isInCavity ? 0.2f : ScannedFlesh(p, left) + noise;
}

} // namespace Drawing
