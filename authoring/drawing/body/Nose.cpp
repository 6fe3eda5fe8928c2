#include "authoring/drawing/body/Nose.h"

namespace Drawing {

namespace {

/// Goes on from the bony one, below the nasal bones and up to the tip.
float Septum(vec3 p) {
    static const std::vector<vec2> outline = {{7.60f, -5.20f},  {8.72f, -4.08f},  {8.95f, -4.60f},
                                              {9.25f, -5.15f},  {9.88f, -5.20f},  {10.62f, -6.05f},
                                              {11.00f, -6.55f}, {11.02f, -7.05f}, {10.60f, -7.15f},
                                              {9.00f, -7.25f},  {8.60f, -7.50f},  {7.60f, -7.50f}};
    return Plate(Polygon({p.z, p.y}, outline), std::abs(p.x) - 0.09f, 0.06f);
}

/// With the tissue that rounds tip and wings.
float SoftNose(vec3 p) {
    const vec3 q(p.x, p.y, max(p.z, 8.6f)), left = OnLeft(q); // open towards the bones
    const float tip = Ball(WithoutEdge(q) - vec3(0.20f, -6.84f, 10.64f), 0.46f);
    const float wing = Rod(left, {0.78f, -6.96f, 10.1f}, {1.14f, -6.94f, 9.25f}, 0.40f, 0.36f);
    return Join(SolidNose(q), Join(tip, wing, 0.5f), 0.25f);
}

/// Between the nostrils, and behind them where the lip begins.
float Foot(vec3 p) {
    const float between = Rod(p, {0, -6.95f, 10.5f}, {0, -7.28f, 9.2f}, 0.16f, 0.22f);
    return Join(between, Rod(WithoutEdge(p), {0.1f, -7.34f, 9.15f}, {1.14f, -7.18f, 8.95f}, 0.22f, 0.32f),
                0.3f);
}

/// How far the cartilages stand out at the nose's side: 1 on them.
float OnCartilage(vec3 left) {
    static const std::vector<vec2> roof = {{8.3f, -4.6f},  {9.7f, -4.6f},  {10.95f, -6.15f},
                                           {9.9f, -5.90f}, {9.2f, -5.72f}, {8.5f, -5.55f}};
    static const std::vector<vec2> bow = {{11.5f, -5.9f}, {10.7f, -6.05f}, {9.9f, -6.08f},
                                          {9.1f, -5.92f}, {8.9f, -6.4f},   {9.3f, -6.62f},
                                          {10.2f, -6.9f}, {10.7f, -7.1f},  {11.5f, -7.1f}};
    const float beside = 0.05f - left.x;
    const float away = min(Polygon({left.z, left.y}, roof), max(Polygon({left.z, left.y}, bow), beside));
    return smoothstep(0.08f, -0.08f, away);
}

} // namespace

float SolidNose(vec3 p) {
    const vec3 left = OnLeft(p);
    const float flank = dot(WithoutEdge(p) - vec3(0.14f, -5.15f, 9.7f), normalize(vec3(1.5f, 0.95f, 1.0f)));
    const float room = max(max(p.y + 4.6f, -7.2f - p.y), max(std::abs(p.z - 9.5f) - 1.5f, left.x - 1.36f));
    const float tip = Ball(left - vec3(0.27f, -6.72f, 10.58f), 0.42f);
    const float back = Rod(p, {0, -5.02f, 9.15f}, {0, -6.50f, 10.33f}, 0.55f, 0.45f);
    return Join(Join(Overlap(flank, room, 0.4f), back, 0.8f), tip, 0.4f);
}

float NoseCartilages(vec3 p) {
    const vec3 left = OnLeft(p);
    const float nose = SoftNose(p), outside = nose + 0.05f * (1 - OnCartilage(left));
    const float floor = Box(p - vec3(0, -7.3f, 7.9f), {1.12f, 0.6f, 1.0f}, 0.2f); // is the bones'
    const float wall = Carve(outside, min(nose + 0.2f, floor), 0.05f);
    const float room = max(8.0f - p.z, p.y + 5.28f - 0.42f * left.x); // up to the bones
    return min(Septum(p), Join(Overlap(wall, room, 0.15f), Foot(p), 0.25f));
}

} // namespace Drawing
