#include "authoring/drawing/body/FootSkin.h"

#include "authoring/drawing/body/Digit.h"
#include "authoring/drawing/body/FootBones.h"

namespace Drawing {

namespace {

// At the joints, from the ball to the tip.
constexpr float Radii[][4] = {{1.45f, 1.24f, 1.20f},
                              {0.98f, 0.88f, 0.84f, 0.86f},
                              {0.96f, 0.85f, 0.81f, 0.83f},
                              {0.94f, 0.83f, 0.79f, 0.80f},
                              {0.94f, 0.85f, 0.80f, 0.78f}};
constexpr Nail Nails[] = {{0.80f, 0.70f}, {0.46f, 0.42f}, {0.43f, 0.40f}, {0.41f, 0.38f}, {0.36f, 0.32f}};
constexpr float BeyondBone = 0.45f;

std::vector<Digit> MakeToes() {
    std::vector<Digit> toes;
    for (std::size_t toe = 0; toe < Toes().size(); ++toe) {
        const std::vector<ToeBone>& bones = Toes()[toe];
        std::vector<Joint> joints;
        for (std::size_t i = 1; i <= bones.size(); ++i) {
            const ToeBone& bone = bones[min(i, bones.size() - 1)];
            const vec3 along = normalize(bone.to - bone.from), down(0, -1, 0);
            const float radius = Radii[toe][i - 1];
            const vec3 middle = i < bones.size() ? bone.from : bone.to - along * (radius - BeyondBone);
            joints.push_back({middle, normalize(down - along * dot(along, down)), radius});
        }
        toes.emplace_back(joints, Nails[toe]);
    }
    return toes;
}

const std::vector<Digit>& Digits() {
    static const std::vector<Digit> toes = MakeToes();
    return toes;
}

float Ankle(vec3 p) {
    float ankle = Rod(p, {0.1f, 10.5f, -0.4f}, {0.1f, 5.0f, -0.5f}, 2.95f, 2.8f);
    const float tendon = Rod(p, {0.2f, 11, -3.0f}, {0.3f, 4, -4.9f}, 1.05f, 1.6f);
    ankle = Join(ankle, tendon, 1.2f);
    const float inner = Ellipsoid(p - vec3(-2.45f, 8.5f, 0.15f), {1.2f, 1.5f, 1.5f});
    const float outer = Ellipsoid(p - vec3(2.55f, 7.1f, -0.55f), {1.15f, 1.6f, 1.25f});
    return Join(ankle, min(inner, outer), 1.3f);
}

/// From the heel to the ball, without toes.
float Midfoot(vec3 p) {
    const float heel = Ellipsoid(p - vec3(0.35f, 2.7f, -3.7f), {2.95f, 3.4f, 3.5f});
    const float innerEdge = Rod(p, {-1.2f, 2.8f, -1.5f}, {-2.2f, 2.4f, 11.0f}, 2.1f, 1.7f);
    const float outerEdge = Join(Rod(p, {1.7f, 2.5f, -2.5f}, {3.9f, 1.6f, 11.5f}, 2.1f, 1.4f),
                                 Rod(p, {1.6f, 4.4f, 1.5f}, {2.6f, 3.0f, 10.0f}, 2.2f, 1.6f), 1.4f);
    const float instep = Join(Rod(p, {-0.3f, 5.6f, 1.4f}, {-1.1f, 3.9f, 8.0f}, 2.75f, 2.0f),
                              Rod(p, {-1.1f, 3.9f, 8.0f}, {-1.1f, 2.2f, 12.6f}, 2.0f, 1.4f), 0.8f);
    const float sole = Rod(p, {0.2f, 2.3f, -2.0f}, {0.6f, 1.9f, 11.0f}, 1.9f, 1.6f);
    const float arched = Ellipsoid(p - vec3(-1.9f, 4.2f, 4.8f), {1.9f, 2.0f, 3.4f});
    float foot =
        Join(Join(heel, min(innerEdge, outerEdge), 1.8f), Join(Join(instep, arched, 1.0f), sole, 1.2f), 1.6f);
    vec3 before(0);
    for (const std::vector<ToeBone>& toe : Toes()) {
        const ToeBone &ray = toe[0], &next = toe[1];
        foot = Join(foot, Rod(p, ray.from, ray.to, ray.radius + 0.6f, ray.radius + 0.5f), 1.0f);
        const vec3 web = mix(next.from, next.to, 0.5f);
        if (before != vec3(0)) // the fold between two toes
            foot = Join(foot, Rod(p, before, web, 0.75f), 0.8f);
        before = web;
    }
    const float ball = Ellipsoid(p - vec3(-2.7f, 1.35f, 13.4f), {1.75f, 1.5f, 2.2f});
    const float pad = Rod(p, {-0.6f, 1.25f, 14.6f}, {4.3f, 1.15f, 12.4f}, 1.2f, 1.05f);
    foot = Join(foot, min(ball, pad), 1.0f);
    const float arch = Ellipsoid(p - vec3(-3.4f, -1.2f, 4.2f), {4.0f, 2.1f, 5.6f});
    return Carve(foot, arch, 1.2f);
}

} // namespace

float FootSkin(vec3 p) {
    float foot = Join(Midfoot(p), Ankle(p), 1.6f);
    if (p.z > 8) {
        float all = 1e9f;
        for (const Digit& toe : Digits())
            all = Join(all, toe.Distance(p), 0.12f);
        foot = Join(foot, all, 0.7f);
    }
    return Overlap(foot, -0.1f - p.y, 0.5f);
}

float ToToenail(vec3 p) {
    float nearest = 1e9f;
    for (const Digit& toe : Digits())
        nearest = min(nearest, toe.ToNail(p));
    return nearest;
}

} // namespace Drawing
