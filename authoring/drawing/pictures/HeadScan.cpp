#include "authoring/drawing/pictures/HeadScan.h"

#include "authoring/drawing/body/DeepBrain.h"
#include "authoring/drawing/body/Gyri.h"
#include "authoring/drawing/body/Hemisphere.h"
#include "authoring/drawing/body/LowerBrain.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/body/SkullBase.h"
#include "authoring/drawing/shapes/Noise.h"

namespace Drawing {

namespace {

float ScannedBrain(vec3 p, vec3 left) {
    constexpr float Water = 0.14f, Grey = 0.50f, White = 0.74f, FurrowDepth = 1.9f, Cortex = 0.32f;
    if (Ventricles(p) < 0)
        return 0.10f;
    if (const float lower = LowerBrain(p); lower < 0)
        return lower > -0.25f ? Grey : 0.66f;
    const float depth = -Hemisphere(left);
    if (depth < 0)
        return BelowCallosum(left) < 0 && p.y > -2.6f ? 0.62f : Water;
    if (DeepNuclei(left) < 0)
        return 0.54f;
    if (depth < FurrowDepth && BelowCallosum(left) > 0) { // furrows become narrower towards their ground
        const float furrow = FromFurrow(p), reach = depth / FurrowDepth;
        if (furrow < 0.09f * (1 - reach))
            return Water;
        if (depth < Cortex || furrow < Cortex * (1 - reach * reach))
            return Grey;
    }
    return White;
}

float ScannedFlesh(vec3 p, vec3 left) {
    const float skin = HeadSkin(p), eye = Ball(left - vec3(3.15f, -3.0f, 6.3f), 1.22f);
    if (skin > 0)
        return 0;
    if (eye < 0)
        return eye > -0.12f ? 0.5f : 0.24f;
    return skin > -0.16f ? 0.52f : 0.30f + 0.16f * Noise(p * 1.3f, 4);
}

/// In the room that the brain fills with its fluid.
bool IsInBraincase(vec3 p) { return Braincase(p) < 0 && BrainRoom(p) < 0; }

} // namespace

float ScannedHead(vec3 p) {
    const vec3 left = OnLeft(p);
    const float noise = (Noise(p * 9.0f, 3) - 0.5f) * 0.05f;
    if (IsInBraincase(p))
        return ScannedBrain(p, left) + noise;
    const float bone = min(Skull(p), Jaw(p));
    if (bone < 0) // dense outside, porous inside
        return bone < -0.16f ? 0.78f + (Noise(p * 6.0f, 8) - 0.5f) * 0.30f : 0.97f;
    return ScannedFlesh(p, left) + noise;
}

} // namespace Drawing
