#include "authoring/drawing/body/Nose.h"

#include "authoring/drawing/shapes/Sheet.h"

namespace Drawing {

namespace {

constexpr float HalfThickness = 0.075f;

/// Goes on from the bony one, below the nasal bones and up to the tip.
float Septum(vec3 p) {
    static const std::vector<vec2> outline = {{7.60f, -5.20f},  {8.72f, -4.08f},  {8.95f, -4.60f},
                                              {9.25f, -5.15f},  {9.65f, -5.20f},  {10.55f, -6.15f},
                                              {10.62f, -6.45f}, {10.40f, -6.85f}, {9.90f, -7.05f},
                                              {9.00f, -7.25f},  {8.60f, -7.50f},  {7.60f, -7.50f}};
    return Plate(Polygon({p.z, p.y}, outline), std::abs(p.x) - 0.09f, 0.06f);
}

vec4 OnNose(vec3 p) { return vec4(Onto(SolidNose, p, -HalfThickness), HalfThickness); }
vec4 Beside(vec3 p) { return vec4(p, HalfThickness); }

/// From the back of the nose down its side, below the nasal bone.
float Roof(vec3 left) {
    static const Sheet sheet(
        {{{OnNose({0.07f, -4.95f, 9.5f}), OnNose({0.07f, -5.60f, 10.1f}), OnNose({0.14f, -6.18f, 10.7f})}},
         {{OnNose({0.50f, -4.80f, 9.2f}), OnNose({0.50f, -5.45f, 9.6f}), OnNose({0.55f, -6.03f, 10.2f})}},
         {{OnNose({0.95f, -4.75f, 8.4f}), OnNose({1.00f, -5.40f, 8.7f}), OnNose({1.05f, -5.84f, 9.3f})}},
         {{OnNose({1.20f, -5.30f, 8.2f}), OnNose({1.22f, -5.60f, 8.3f}), OnNose({1.25f, -5.74f, 8.6f})}}},
        12, 12);
    return sheet.Distance(left);
}

/// Around the nostril: from its foot beside the septum over the tip to the wing.
float Bow(vec3 left) {
    static const Sheet sheet(
        {{{Beside({0.20f, -7.04f, 9.30f}), Beside({0.16f, -6.78f, 10.15f}), Beside({0.15f, -6.58f, 10.6f}),
           OnNose({0.34f, -6.38f, 10.9f}), OnNose({0.80f, -6.25f, 10.2f}), OnNose({1.15f, -6.12f, 9.4f}),
           OnNose({1.30f, -6.25f, 8.9f})}},
         {{Beside({0.23f, -7.16f, 9.25f}), Beside({0.16f, -6.96f, 10.15f}), Beside({0.14f, -6.82f, 10.7f}),
           OnNose({0.34f, -6.68f, 11.0f}), OnNose({0.82f, -6.52f, 10.3f}), OnNose({1.20f, -6.35f, 9.4f}),
           OnNose({1.32f, -6.35f, 8.8f})}},
         {{Beside({0.26f, -7.27f, 9.30f}), Beside({0.16f, -7.20f, 10.1f}), Beside({0.16f, -7.14f, 10.6f}),
           OnNose({0.36f, -7.05f, 10.9f}), OnNose({0.82f, -6.87f, 10.3f}), OnNose({1.22f, -6.68f, 9.5f}),
           OnNose({1.33f, -6.45f, 8.9f})}}},
        10, 40);
    return sheet.Distance(left);
}

} // namespace

float SolidNose(vec3 p) {
    const vec3 left = OnLeft(p);
    const float flank = dot(WithoutEdge(p) - vec3(0.14f, -5.15f, 9.7f), normalize(vec3(1.5f, 0.95f, 1.0f)));
    const float room = max(max(p.y + 4.6f, -7.2f - p.y), max(std::abs(p.z - 9.5f) - 1.5f, left.x - 1.36f));
    const float tip = Ball(left - vec3(0.27f, -6.72f, 10.58f), 0.42f);
    return Join(Overlap(flank, room, 0.4f), tip, 0.4f);
}

float NoseCartilages(vec3 p) {
    const vec3 left = OnLeft(p);
    const float small = min(Ellipsoid(TurnX(left - vec3(1.29f, -6.86f, 9.06f), 40), {0.08f, 0.15f, 0.27f}),
                            Ellipsoid(TurnX(left - vec3(1.29f, -7.10f, 8.68f), 25), {0.08f, 0.13f, 0.21f}));
    return min(min(Septum(p), Roof(left)), min(Bow(left), small));
}

} // namespace Drawing
