#include "authoring/drawing/body/HandSkin.h"

#include "authoring/drawing/body/Digit.h"
#include "authoring/drawing/body/Hand.h"
#include "authoring/drawing/shapes/Column.h"
#include "authoring/drawing/shapes/Polygoniser.h"

namespace Drawing {

namespace {

constexpr Level ForearmLevels[] = {
    {-31, 3.9f, 4.1f, {0.0f, -0.1f}}, {-26, 4.25f, 4.15f, {0.0f, 0.05f}},  {-22, 4.25f, 3.95f, {0.0f, 0.15f}},
    {-17, 3.9f, 3.5f, {0.0f, 0.15f}}, {-12, 3.35f, 2.85f, {0.02f, 0.12f}}, {-8, 2.98f, 2.3f, {0.05f, 0.08f}},
    {-5, 2.9f, 2.0f, {0.08f, 0.08f}}, {-2, 3.0f, 1.9f, {0.1f, 0.2f}},      {1, 3.3f, 1.7f, {0.2f, 0.25f}}};

// At the joints, from the knuckle to the tip.
constexpr float Radii[][4] = {{1.22f, 1.10f, 0.98f},
                              {1.05f, 0.97f, 0.86f, 0.76f},
                              {1.05f, 0.98f, 0.88f, 0.78f},
                              {1.00f, 0.93f, 0.83f, 0.74f},
                              {0.90f, 0.82f, 0.73f, 0.65f}};
constexpr Nail Nails[] = {{0.74f, 0.78f}, {0.56f, 0.64f}, {0.58f, 0.66f}, {0.55f, 0.63f}, {0.46f, 0.52f}};
constexpr float BeyondBone = 0.42f; // the tip's pad

std::vector<Digit> MakeFingers() {
    std::vector<Digit> fingers;
    for (int finger = 0; finger < 5; ++finger) {
        const int tip = finger == 0 ? 3 : 4;
        std::vector<Joint> joints;
        for (int i = 1; i <= tip; ++i) {
            const FingerPlace place = AlongFinger(finger, i < tip ? float(i) : float(i) - 0.001f);
            joints.push_back({place.middle, place.front, Radii[finger][i - 1]});
        }
        Joint& end = joints.back();
        const vec3 along = normalize(end.middle - joints[joints.size() - 2].middle);
        end.middle -= along * (end.radius - BeyondBone);
        fingers.emplace_back(joints, Nails[finger]);
    }
    return fingers;
}

const std::vector<Digit>& Fingers() {
    static const std::vector<Digit> fingers = MakeFingers();
    return fingers;
}

// The lines of the palm, seen from before.
const std::vector<vec2> Creases[] = {
    {{-3.3f, 5.2f}, {-2.3f, 5.1f}, {-1.4f, 4.6f}, {-0.7f, 3.7f}, {-0.3f, 2.6f}, {-0.2f, 1.4f}, {-0.4f, 0}},
    {{-3.3f, 5.3f}, {-2.0f, 5.4f}, {-0.6f, 5.1f}, {0.7f, 4.5f}, {1.8f, 3.7f}, {2.6f, 2.8f}},
    {{4.5f, 4.9f}, {3.3f, 5.4f}, {2.0f, 5.8f}, {0.7f, 6.2f}, {-0.3f, 6.8f}, {-0.9f, 7.6f}, {-1.1f, 8.4f}},
    {{-2.9f, -1.3f}, {-1.4f, -1.1f}, {0, -1.05f}, {1.4f, -1.15f}, {3.0f, -1.5f}},
    {{-2.8f, -2.2f}, {-1.4f, -2.0f}, {0, -1.9f}, {1.4f, -2.0f}, {2.9f, -2.3f}}};

float DepthOfCreases(vec3 p) {
    float depth = 0;
    for (const std::vector<vec2>& line : Creases) {
        float nearest = 1e9f, place = 0;
        for (std::size_t i = 0; i + 1 < line.size(); ++i) {
            const vec2 way = vec2(p) - line[i], axis = line[i + 1] - line[i];
            const float along = Saturate(dot(way, axis) / dot(axis, axis));
            if (const float apart = length(way - axis * along); apart < nearest) {
                nearest = apart;
                place = (float(i) + along) / float(line.size() - 1);
            }
        }
        const float fading = std::sqrt(4 * place * (1 - place));
        depth += 0.07f * fading * std::exp(-nearest * nearest / (0.15f * 0.15f));
    }
    return depth;
}

/// Between wrist and fingers.
float Palm(vec3 p) {
    struct Ray {
        vec3 base, knuckle, web;
    };
    static const std::vector<Ray> rays = [] {
        std::vector<Ray> all;
        for (int finger = 1; finger < 5; ++finger)
            all.push_back({AlongFinger(finger, 0).middle, AlongFinger(finger, 1).middle,
                           AlongFinger(finger, 1.40f).middle});
        return all;
    }();
    float palm = Box(TurnZ(p - vec3(0.45f, 3.9f, 0.42f), -4), {3.1f, 3.9f, 1.05f}, 1.0f);
    for (std::size_t i = 0; i < rays.size(); ++i) {
        const auto& [base, knuckle, web] = rays[i];
        const float smaller = i == 3 ? 0.12f : 0;
        const vec3 lower(0, 0, 0.12f);
        palm = Join(palm, Rod(p, base, knuckle + lower, 1.05f, 1.2f - smaller), 0.9f);
        const vec3 back = knuckle - vec3(0, 0, 0.75f);
        const float tendon = Rod(p, {0.25f * float(i), -1.0f, -0.55f}, back, 0.3f, 0.42f);
        palm = Join(palm, min(tendon, Ball(p - back, 0.56f)), 0.7f);
        if (i > 0) // the fold between two fingers
            palm = Join(palm, Rod(p, rays[i - 1].web + lower, web + lower, 0.62f), 0.9f);
    }
    const float thenar = Join(Rod(p, {-1.6f, 0.2f, 1.3f}, {-4.5f, 3.0f, 2.5f}, 1.5f, 1.25f),
                              Ellipsoid(p - vec3(-2.3f, 2.2f, 1.8f), {1.7f, 2.5f, 1.5f}), 1.0f);
    const float web = Rod(p, {-2.4f, 2.6f, 0.5f}, {-3.7f, 4.0f, 1.5f}, 1.1f, 0.7f);
    palm = Join(Join(palm, thenar, 1.2f), web, 1.6f);
    const float hypothenar = Ellipsoid(p - vec3(2.6f, 1.9f, 1.2f), {1.5f, 3.7f, 1.4f});
    palm = Join(palm, hypothenar, 1.2f);
    const float pads = Rod(p, {-1.9f, 7.4f, 0.7f}, {3.2f, 6.0f, 1.1f}, 0.85f);
    return Join(palm, pads, 1.0f);
}

} // namespace

float HandSkin(vec3 p) {
    static const Column forearm(ForearmLevels);
    const float sides = Overlap(Overlap(forearm.Distance(p), p.y + 0.5f, 2.0f), -30 - p.y, 3.5f);
    const float ulna = Ball(p - vec3(1.75f, -2.7f, -0.75f), 0.95f);
    float hand = Join(Join(sides, ulna, 1.0f), Palm(p), 2.4f);
    if (p.y < -4)
        return hand;
    for (const Digit& finger : Fingers())
        hand = Join(hand, finger.Distance(p), 0.5f);
    return p.z > 0.4f && std::abs(hand) < 0.5f ? hand + smoothstep(0.4f, 1.0f, p.z) * DepthOfCreases(p)
                                               : hand;
}

float ToFingernail(vec3 p) {
    float nearest = 1e9f;
    for (const Digit& finger : Fingers())
        nearest = min(nearest, finger.ToNail(p));
    return nearest;
}

Mesh MakeHandSkin(float cell) { return Polygonise(HandSkin, {{-11, -33, -6}, {7, 18, 8}}, cell, 1.8f); }

} // namespace Drawing
