#include "authoring/drawing/body/SkullBase.h"

#include "authoring/drawing/body/Hemisphere.h"
#include "authoring/drawing/body/LowerBrain.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/shapes/Curve.h"

namespace Drawing {

namespace {

/// Where vessels and nerves leave the skull.
constexpr struct {
    vec3 from, to;
    float radius;
} Foramina[] = {
    {{2.35f, -2.2f, 7.5f}, {2.35f, -1.6f, 9.6f}, 0.09f},     // supraorbital
    {{2.9f, -6.0f, 6.4f}, {2.6f, -6.5f, 9.0f}, 0.15f},       // infraorbital
    {{4.2f, -5.6f, 5.2f}, {5.3f, -6.0f, 7.4f}, 0.08f},       // zygomaticofacial
    {{1.8f, -3.2f, 2.0f}, {1.85f, -3.4f, 4.6f}, 0.22f},      // superior orbital fissure
    {{2.0f, -3.07f, 2.0f}, {2.0f, -3.25f, 4.6f}, 0.21f},     // its middle
    {{2.2f, -2.95f, 2.0f}, {2.15f, -3.1f, 4.6f}, 0.19f},     // and its outer, narrow end
    {{1.75f, -3.95f, 1.6f}, {1.95f, -4.35f, 4.4f}, 0.17f},   // round
    {{2.45f, -3.6f, 1.3f}, {2.55f, -8.0f, 1.5f}, 0.27f},     // oval
    {{3.1f, -4.0f, 0.7f}, {3.2f, -8.0f, 0.8f}, 0.15f},       // spinous
    {{1.35f, -3.8f, 0.6f}, {1.35f, -8.0f, 1.0f}, 0.28f},     // lacerated
    {{2.9f, -4.9f, -0.3f}, {3.0f, -8.0f, -0.3f}, 0.30f},     // carotid canal, which bends
    {{2.9f, -4.9f, -0.3f}, {1.3f, -4.3f, 0.7f}, 0.27f},      // forwards and inwards
    {{2.45f, -4.0f, -1.9f}, {3.0f, -8.0f, -1.2f}, 0.40f},    // jugular
    {{1.6f, -4.35f, -0.85f}, {3.2f, -4.3f, -0.72f}, 0.24f},  // inner meatus of the ear
    {{0.8f, -5.35f, -1.95f}, {2.5f, -5.62f, -1.15f}, 0.15f}, // hypoglossal canal
    {{4.5f, -5.5f, -0.75f}, {4.5f, -8.0f, -0.65f}, 0.13f},   // stylomastoid
    {{0.45f, -7.4f, 8.0f}, {0.1f, -9.2f, 7.7f}, 0.17f},      // incisive
    {{2.0f, -7.0f, 4.0f}, {1.9f, -9.4f, 4.3f}, 0.17f},       // greater palatine
    {{1.7f, -3.55f, 3.6f}, {0.5f, -2.67f, 2.0f}, 0.25f},     // optic canal
};

/// The sieve over the nose, through which the threads of smell run.
float Sieve(vec3 left) {
    float holes = 1e9f;
    for (int i = 0; i < 5; ++i) {
        const float z = 4.0f + 0.52f * float(i);
        holes = min(holes, Rod(left, {0.42f, -1.8f, z}, {0.42f, -3.4f, z}, 0.13f));
    }
    return holes;
}

/// Two plates that part towards the back; the inner one ends in a hook.
float PterygoidProcess(vec3 left) {
    static const std::vector<vec2> outerOutline = {{-0.75f, 1.6f},  {0.75f, 1.6f},   {0.70f, -1.3f},
                                                   {0.10f, -1.75f}, {-0.95f, -0.9f}, {-0.85f, 0.3f}},
                                   innerOutline = {
                                       {-0.55f, 1.8f}, {0.70f, 1.8f}, {0.60f, -1.7f}, {-0.25f, -1.9f}};
    const vec3 outside = TurnY(left - vec3(2.05f, -6.3f, 3.0f), -28),
               inside = left - vec3(1.35f, -6.4f, 3.1f);
    const float outer =
        Plate(Polygon({outside.z, outside.y}, outerOutline), std::abs(outside.x) - 0.14f, 0.12f);
    const float inner = Plate(Polygon({inside.z, inside.y}, innerOutline), std::abs(inside.x) - 0.14f, 0.12f);
    const float front = Rod(left, {1.55f, -4.9f, 3.65f}, {1.55f, -7.4f, 3.65f}, 0.30f, 0.20f);
    const float hook = Rod(left, {1.35f, -8.1f, 2.9f}, {1.6f, -8.5f, 2.5f}, 0.16f, 0.12f);
    return Join(Join(outer, inner, 0.15f), Join(front, hook, 0.1f), 0.25f);
}

/// Where the neck's muscles hold: a knob behind, from which two pairs of lines and a crest run.
float NuchalLines(vec3 left) {
    constexpr float Height = -0.01f;
    static const auto onSkull = [](Curve line) {
        for (vec4& point : line.points)
            point = vec4(Onto(Braincase, vec3(point), Height), point.w);
        return line;
    };
    static const Curve upper = onSkull({{{0, -3.3f, -9.0f, 0.26f},
                                         {1.4f, -3.0f, -8.9f, 0.10f},
                                         {3.0f, -3.3f, -8.0f, 0.08f},
                                         {4.6f, -4.0f, -6.0f, 0.05f}}}),
                       lower = onSkull({{{0, -4.9f, -7.6f, 0.09f},
                                         {1.8f, -4.9f, -7.2f, 0.08f},
                                         {3.6f, -5.4f, -5.4f, 0.08f}}}),
                       crest = onSkull(
                           {{{0, -3.3f, -9.0f, 0.20f}, {0, -4.9f, -7.6f, 0.13f}, {0, -6.0f, -5.6f, 0.08f}}});
    return min(Around(left, upper, 9), min(Around(left, lower, 6), Around(left, crest, 6)));
}

} // namespace

float BrainRoom(vec3 p) {
    constexpr float Beside = 0.22f; // between brain and bone
    const vec3 left = OnLeft(p);
    const float cerebrum = Hemisphere(vec3(max(left.x, 0.7f), left.y, left.z));
    const float aboveSaddle = Ellipsoid(p - vec3(0, -1.9f, 0.6f), {1.4f, 0.70f, 1.7f});
    const float saddle = Ellipsoid(p - vec3(0, -3.10f, 1.45f), {0.62f, 0.50f, 0.34f});
    const float upper = Join(cerebrum, min(aboveSaddle, saddle), 0.2f);
    const float bulb = Rod(left, {0.52f, -2.32f, 3.6f}, {0.50f, -2.32f, 5.9f}, 0.05f, 0.10f);
    const float comb = Box(p - vec3(0, -2.3f, 6.3f), {0.10f, 0.9f, 0.75f}, 0.08f); // for the falx
    return Carve(min(Join(upper, LowerBrain(p), 0.08f), bulb) - Beside, comb, 0.15f);
}

float WithBase(float skull, vec3 p) {
    const vec3 left = OnLeft(p);
    // The neck reaches up to the opening; before it lies the throat.
    skull = Carve(skull, Box(p - vec3(0, -7.4f, -0.9f), {3.7f, 1.95f, 3.0f}, 1.3f), 0.5f);
    skull = Join(skull, Rod(p, {0, -4.3f, 2.6f}, {0, -4.95f, -1.2f}, 1.05f, 0.62f), 0.7f);
    skull = Join(skull, Ellipsoid(left - vec3(2.6f, -4.5f, 1.3f), {1.6f, 0.95f, 1.9f}), 0.7f);
    // They fit the cups of the first vertebra.
    const float condyle = Ellipsoid(TurnY(left - vec3(1.45f, -5.15f, -2.05f), -12), {0.80f, 0.92f, 1.05f});
    skull = Join(skull, max(condyle, left.y + 5.0f), 0.15f);
    skull = Join(skull, NuchalLines(left), 0.35f);
    return Join(skull, PterygoidProcess(left), 0.3f);
}

float WithForamina(float skull, vec3 p) {
    const vec3 left = OnLeft(p);
    float holes = Sieve(left);
    for (const auto& [from, to, radius] : Foramina)
        holes = min(holes, Rod(left, from, to, radius));
    const vec3 great = p - vec3(0, -5.6f, -3.40f);
    const float opening =
        Plate((length(vec2(great.x / 1.35f, great.z / 1.75f)) - 1) * 1.35f, std::abs(great.y) - 1.6f, 0.3f);
    return Carve(Carve(skull, holes, 0.10f), opening, 0.25f);
}

} // namespace Drawing
