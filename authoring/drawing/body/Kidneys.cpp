#include "authoring/drawing/body/Kidneys.h"

#include "authoring/drawing/body/Organs.h"
#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Pipes.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

/// The left kidney's own space: x away from the spine, y along it, z to the front. It leans on the psoas, so
/// that its hilum looks inwards and to the front.
const mat4& ToKidney() {
    static const mat4 place = glm::rotate(
        glm::rotate(glm::translate(mat4(1), vec3(7.25f, 111.6f, -2.7f)), glm::radians(28.0f), vec3(0, 1, 0)),
        glm::radians(10.0f), vec3(0, 0, 1));
    static const mat4 inverse = glm::inverse(place);
    return inverse;
}
vec3 InKidney(vec3 p) { return vec3(ToKidney() * vec4(p, 1)); }

float Bean(vec3 q) {
    static const Curve middle{{{-0.65f, 3.35f, 0, 1.8f},
                               {0.2f, 1.75f, 0, 2.2f},
                               {0.45f, 0, 0, 2.25f},
                               {0.2f, -1.75f, 0, 2.15f},
                               {-0.55f, -3.35f, 0, 1.85f}}};
    return Around(vec3(q.x, q.y, q.z * 1.22f), middle, 10) * 0.95f;
}

/// The hollow that opens at the hilum.
float Sinus(vec3 q) {
    return Join(Ellipsoid(q - vec3(-0.6f, 0, 0), {1.15f, 2.7f, 0.75f}),
                Rod(q, {-4, 0, 0.2f}, {-0.8f, 0, 0}, 1.3f, 0.8f), 0.6f);
}

/// Tip and base of a pyramid.
struct Pyramid {
    vec3 tip, base;
    float radius;
};
const Pyramid Pyramids[] = {
    {{-0.6f, 2.5f, 0}, {-0.5f, 4.5f, 0}, 1.15f},          {{0.15f, 1.7f, 0.25f}, {1.3f, 3.3f, 0.5f}, 1.0f},
    {{0.3f, 0.9f, -0.3f}, {1.9f, 1.8f, -0.45f}, 0.98f},   {{0.45f, 0, 0.3f}, {2.2f, 0.1f, 0.5f}, 0.98f},
    {{0.3f, -0.9f, -0.3f}, {1.9f, -1.7f, -0.45f}, 0.98f}, {{0.15f, -1.7f, 0.25f}, {1.3f, -3.2f, 0.5f}, 1.0f},
    {{-0.6f, -2.5f, 0}, {-0.5f, -4.5f, 0}, 1.15f}};

float AllPyramids(vec3 q) {
    float all = 1e9f;
    for (const auto& [tip, base, radius] : Pyramids)
        all = min(all, Rod(q, tip, base, 0.24f, radius));
    return Overlap(all, Bean(q) + 0.62f, 0.3f);
}

float Cortex(vec3 p) {
    const vec3 q = InKidney(p);
    const float psoas = Rod(p, {3.7f, 115, -3.3f}, {4.9f, 106, -1.1f}, 1.35f, 1.95f);
    const float outside = Carve(Bean(q), psoas, 0.4f);
    return Carve(Carve(outside, AllPyramids(q) - 0.02f, 0.05f), Sinus(q), 0.25f);
}

float Medulla(vec3 p) { return AllPyramids(InKidney(p)); }

constexpr vec3 EndOfPelvis(-3.0f, -2.2f, 0.3f); // in the kidney's space

/// The pelvis with a calyx over each pyramid's tip, and the ureter's beginning.
std::vector<Curve> Pelvis() {
    const mat4 place = glm::inverse(ToKidney());
    const auto at = [&](vec3 q, float radius) { return vec4(vec3(place * vec4(q, 1)), radius); };
    std::vector<Curve> courses{
        {{at(EndOfPelvis, 0.26f), at({-2.7f, -1.0f, 0.3f}, 0.42f), at({-1.9f, 0, 0.2f}, 0.7f),
          at({-1.1f, 0.9f, 0.1f}, 0.4f), at({-0.8f, 1.7f, 0}, 0.3f)}},
        {{at({-1.9f, -0.1f, 0.2f}, 0.6f), at({-1.1f, -0.9f, 0.1f}, 0.4f), at({-0.8f, -1.7f, 0}, 0.3f)}}};
    for (const auto& [tip, base, radius] : Pyramids) {
        const vec3 from(-0.85f, clamp(tip.y, -1.5f, 1.5f), 0);
        courses.push_back(
            {{at(from, 0.24f), at(mix(from, tip, 0.5f), 0.24f), at(mix(tip, base, -0.05f), 0.4f)}});
    }
    return courses;
}

/// Two thin limbs that meet in a ridge and sit on the kidney like a cap.
float AdrenalGland(vec3 p) {
    const vec3 q = p - vec3(5.1f, 116.9f, -2.9f);
    const auto limb = [&](vec3 at, float lean, vec3 radii) {
        vec3 own = TurnZ(TurnX(q - at, lean), -30);
        own.x *= 1 + 1.1f * smoothstep(-0.8f, 1.0f, own.y / radii.y); // narrower above
        return Ellipsoid(own, radii) * 0.8f;
    };
    const float front = limb({0, 0, 0.4f}, 26, {2.5f, 1.75f, 0.30f});
    const float back = limb({0.1f, -0.1f, -0.4f}, -26, {2.2f, 1.35f, 0.32f});
    const float gland = Join(front, back, 0.12f) + 0.12f * Noise(p * 2.0f, 51);
    return Carve(gland, Bean(InKidney(p)) - 0.06f, 0.15f);
}

/// It goes on as the pelvis ends.
vec4 BelowPelvis(float along) {
    return vec4(vec3(glm::inverse(ToKidney()) * vec4(EndOfPelvis - along * vec3(0.25f, 1, 0), 1)), 0.24f);
}

const Curve Ureter{{BelowPelvis(-0.15f),
                    BelowPelvis(0.7f),
                    BelowPelvis(1.5f),
                    {4.6f, 105.4f, 1.4f, 0.22f},
                    {4.9f, 101.6f, 2.5f, 0.22f},
                    {4.2f, 98.4f, 3.3f, 0.2f},
                    {4.4f, 95.0f, 0.6f, 0.2f},
                    {4.2f, 91.6f, -1.2f, 0.2f},
                    {2.6f, 89.8f, 0.0f, 0.2f},
                    {1.5f, 89.6f, 0.9f, 0.18f}}};

/// Half full: pear-shaped, with its tip to the front and its neck below.
float BladderSurface(vec3 p) {
    const float body = Ellipsoid(p - vec3(0, 90.7f, 2.3f), {3.0f, 1.95f, 2.1f});
    const float tip = Rod(p, {0, 91.4f, 3.2f}, {0, 92.5f, 4.7f}, 1.2f, 0.3f);
    const float neck = Rod(p, {0, 89.6f, 2.2f}, BladderNeck, 1.2f, 0.55f);
    return Join(Join(body, tip, 0.8f), neck, 0.7f);
}

/// Its inner coat is folded, but for the triangle between the ureters and the way out.
float Bladder(vec3 p) {
    const float trigone = Ellipsoid(p - vec3(0, 89.4f, 1.0f), {1.9f, 1.2f, 1.2f});
    const float folds =
        0.22f * smoothstep(0.5f, 0.75f, Noise(p * 1.5f, 52)) * smoothstep(0.0f, 0.5f, trigone);
    const float lumen =
        min(BladderSurface(p) + 0.38f + folds, Rod(p, {0, 90, 2.2f}, BladderNeck - vec3(0, 1, 0), 0.24f));
    const float entries = Rod(OnLeft(p), {1.9f, 89.5f, 0.4f}, {1.1f, 89.7f, 1.4f}, 0.2f);
    return Carve(Carve(BladderSurface(p), lumen, 0.1f), entries, 0.03f);
}

} // namespace

float KidneySurface(vec3 p) {
    const vec3 left = OnLeft(p);
    return min(Bean(InKidney(left)), AdrenalGland(left));
}

Parts MakeKidneys(float cell) {
    constexpr Bounds Kidney{{3.4f, 105.4f, -6}, {11, 117.8f, 0.8f}};
    constexpr Organ Large[] = {{"12420010", Cortex, Kidney, true},
                               {"12420030", Medulla, Kidney, true},
                               {"12530010", Bladder, {{-3.6f, 87.4f, -0.4f}, {3.6f, 93.4f, 6}}}},
                    Small[] = {
                        {"10420010", AdrenalGland, {{2.4f, 114.4f, -5.4f}, {7.8f, 119.4f, -0.6f}}, true}};
    Parts parts;
    AppendOrgans(parts, Large, cell * 0.8f);
    AppendOrgans(parts, Small, cell * 0.6f);
    AppendPair(parts, {Pipes(Pelvis(), 0.1f), Tissue::Organ, "12420040"});
    AppendPair(parts, {Pipes({Ureter}, 0.08f), Tissue::Organ, "12420020"});
    return parts;
}

} // namespace Drawing
