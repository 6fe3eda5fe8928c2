#include "authoring/drawing/body/Hemisphere.h"

#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/shapes/Strand.h"

namespace Drawing {

namespace {

constexpr float FromBone = 1.02f; // from the skull's outer face, with the meninges
constexpr float HalfGap = 0.09f;  // between the halves, for the falx

/// From its pole in the middle fossa to the occipital lobe.
float TemporalLobe(vec3 left) {
    static const Strand lobe({{{2.65f, -2.75f, 2.45f}, {0, 1, 0}, 1.45f, 1.35f},
                              {{3.10f, -2.75f, 1.2f}, {0, 1, 0}, 1.85f, 1.70f},
                              {{3.80f, -2.65f, -0.5f}, {0, 1, 0}, 2.15f, 1.85f},
                              {{4.00f, -2.20f, -3.0f}, {0, 1, 0}, 2.20f, 1.90f},
                              {{3.70f, -1.70f, -5.5f}, {0, 1, 0}, 2.00f, 1.80f}});
    return lobe.NearestTo(left).distance;
}

/// How far from the temporal lobe and from the others.
struct Lobes {
    float upper, temporal;
};

Lobes LobesAt(vec3 left) {
    const float inSkull = Braincase(left) + FromBone;
    // In front it rests on the roofs of the eye sockets, behind on the tentorium.
    const float eye = Ellipsoid(TurnY(left - vec3(2.9f, -3.5f, 5.2f), -20), {2.6f, 1.95f, 3.9f});
    const float floor = mix(HeightOfTentorium(left), -2.15f, smoothstep(-2.0f, 1.0f, left.z));
    const float upper = Carve(Overlap(inSkull, floor - left.y, 0.9f), eye, 0.7f);
    // The temporal lobe hangs lower, as far back as the ridge of the petrous bone.
    const float ridge = -0.7f - 0.42f * left.x;
    const float below = mix(HeightOfTentorium(left), -6.0f, smoothstep(ridge - 0.7f, ridge + 0.8f, left.z));
    const float lobe = Carve(TemporalLobe(left), PetrousBone(left), 0.5f);
    return {upper, Overlap(Overlap(lobe, inSkull, 0.5f), below - left.y, 0.5f)};
}

/// With it the halves close below, beside the third ventricle's floor and before it, above the optic tracts.
float BaseOfForebrain(vec3 left) {
    constexpr float HalfFloor = 0.68f;
    const float aroundFloor = (length(vec2(left.x / HalfFloor, (left.z - 0.3f) / 1.65f)) - 1) * HalfFloor;
    const float top = mix(-1.42f, -1.25f, smoothstep(1.9f, 3.0f, left.z)); // below the callosum's beak
    const float aboveTracts = -2.15f + 0.5f * max(0.9f - left.z, 0.0f) - left.y;
    const float behind = 0.4f * smoothstep(1.4f, 0.9f, left.x) - left.z; // there the midbrain begins
    return max(max(left.y - top, -aroundFloor), max(aboveTracts, behind));
}

} // namespace

float HalfWidthOfCallosum(vec3 p) {
    const float along = (p.z + 0.15f) / 4.8f, towardsBeak = smoothstep(-0.1f, -1.5f, p.y);
    return 1.45f * std::sqrt(max(1 - along * along, 0.1f)) * mix(1.0f, 0.4f, towardsBeak);
}

float HeightOfTentorium(vec3 left) {
    const float behind = max(-1.9f - left.z, 0.0f);
    return -1.45f - 0.21f * behind - 0.28f * std::sqrt(left.x * left.x + 0.5f);
}

float PetrousBone(vec3 left) { return Rod(left, {1.5f, -3.95f, 0.5f}, {5.9f, -4.0f, -2.2f}, 0.55f, 0.95f); }

float BelowCallosum(vec3 left) {
    const float arch = Ellipsoid(vec3(0, left.y + 0.1f, left.z + 0.25f), {1, 1.95f, 4.25f});
    constexpr float Thickness = 0.65f; // of the callosum
    const float room = min(Plate(arch, left.x - HalfWidthOfCallosum(left), 0.2f),
                           Plate(arch + Thickness, left.x - 1.5f, 0.4f));
    const float stem = Rod(left, {0, -1.2f, -0.6f}, {0, -4.5f, -1.4f}, 1.45f);
    return Carve(Join(room, stem, 0.3f), BaseOfForebrain(left), 0.1f);
}

float Hemisphere(vec3 left) {
    const Lobes lobes = LobesAt(left);
    return Overlap(Join(lobes.upper, lobes.temporal, 0.25f), HalfGap - left.x, 0.45f);
}

float InTemporalLobe(vec3 left) {
    const Lobes lobes = LobesAt(left);
    return lobes.upper - lobes.temporal;
}

} // namespace Drawing
