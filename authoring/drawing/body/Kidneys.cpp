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
        glm::radians(13.0f), vec3(0, 0, 1));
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
const Pyramid Pyramids[] = {{{-0.6f, 2.6f, 0}, {-1.0f, 5.0f, 0}, 1.7f},
                            {{0.0f, 2.05f, 0.12f}, {1.1f, 4.3f, 0.2f}, 1.7f},
                            {{0.4f, 1.25f, -0.12f}, {2.5f, 2.6f, -0.2f}, 1.7f},
                            {{0.55f, 0.42f, 0.12f}, {2.95f, 0.85f, 0.2f}, 1.7f},
                            {{0.55f, -0.42f, -0.12f}, {2.95f, -0.85f, -0.2f}, 1.7f},
                            {{0.4f, -1.25f, 0.12f}, {2.5f, -2.6f, 0.2f}, 1.7f},
                            {{0.0f, -2.05f, -0.12f}, {1.1f, -4.3f, -0.2f}, 1.7f},
                            {{-0.6f, -2.6f, 0}, {-1.0f, -5.0f, 0}, 1.7f}};

/// With columns of cortex between them.
float AllPyramids(vec3 q) {
    constexpr float HalfColumn = 0.11f;
    float nearest = 1e9f, next = 1e9f;
    for (const auto& [tip, base, radius] : Pyramids) {
        const float pyramid = Rod(q, tip, base, 0.2f, radius);
        next = min(next, max(pyramid, nearest));
        nearest = min(nearest, pyramid);
    }
    return max(nearest, (nearest - next) / 2 + HalfColumn);
}

/// Each pyramid has a pale tip and a dark base.
vec4 ColorOfPyramid(vec3 p) {
    const vec3 q = InKidney(p);
    float nearest = 1e9f, along = 0;
    for (const auto& [tip, base, radius] : Pyramids) {
        const vec3 axis = base - tip;
        const float away = Rod(q, tip, base, 0.2f, radius);
        if (away < nearest)
            along = Saturate(dot(q - tip, axis) / dot(axis, axis));
        nearest = min(nearest, away);
    }
    return {mix(vec3(0.86f, 0.55f, 0.45f), vec3(0.50f, 0.16f, 0.14f), smoothstep(0.0f, 0.6f, along)), 0.9f};
}

/// Smooth, but for faint borders between its lobes, and hollow where it leans on the psoas.
float Outside(vec3 p) {
    const float psoas = Rod(p, {3.7f, 115, -3.3f}, {4.9f, 106, -1.1f}, 1.35f, 1.95f);
    return Carve(Bean(InKidney(p)), psoas, 1.2f) + 0.06f * (Noise(p * 0.6f, 53) - 0.5f);
}

float Medulla(vec3 p) { return Overlap(AllPyramids(InKidney(p)), Outside(p) + 0.6f, 0.3f); }

float Cortex(vec3 p) {
    return Carve(Carve(Outside(p), Medulla(p) - 0.02f, 0.05f), Sinus(InKidney(p)), 0.35f);
}

constexpr vec3 EndOfPelvis(-2.7f, -2.8f, -0.2f); // in the kidney's space

/// The pelvis with a calyx over each pyramid's tip, and the ureter's beginning.
std::vector<Curve> Pelvis() {
    const mat4 place = glm::inverse(ToKidney());
    const auto at = [&](vec3 q, float radius) { return vec4(vec3(place * vec4(q, 1)), radius); };
    std::vector<Curve> courses{
        {{at(EndOfPelvis, 0.26f), at({-2.3f, -1.7f, -0.25f}, 0.4f), at({-1.7f, -0.4f, -0.25f}, 0.6f),
          at({-1.05f, 0.8f, -0.1f}, 0.4f), at({-0.85f, 1.7f, 0}, 0.3f)}},
        {{at({-1.7f, -0.3f, -0.25f}, 0.5f), at({-1.05f, -0.9f, -0.1f}, 0.4f), at({-0.85f, -1.7f, 0}, 0.3f)}}};
    for (const auto& [tip, base, radius] : Pyramids) {
        const vec3 from(-0.9f, clamp(tip.y, -1.6f, 1.6f) * 0.9f, 0);
        courses.push_back(
            {{at(from, 0.22f), at(mix(from, tip, 0.5f), 0.2f), at(mix(tip, base, 0.02f), 0.36f)}});
    }
    return courses;
}

/// Folded like a leaf over the kidney's upper end: its ridge in front, a limb on each side.
float FoldedGland(vec3 q, const std::vector<vec2>& outline, vec2 from, vec2 to) {
    const vec2 way = vec2(q) - from, ridge = to - from;
    const float along = Saturate(dot(way, ridge) / dot(ridge, ridge)), away = length(way - ridge * along);
    const float beside = std::sqrt(away * away + 0.06f) - 0.25f;
    const float halfThickness = 0.2f + 0.22f * Hill(away, 0, 0.5f);
    const float gland =
        Plate(Polygon(vec2(q), outline), std::abs(q.z + 0.4f * beside) - halfThickness, 0.19f);
    return gland * 0.85f + 0.1f * (Noise(q * 2.2f, 51) - 0.5f);
}

/// The right one is a pyramid, the left one a crescent that reaches down to the hilum.
float AdrenalGland(vec3 p) {
    static const std::vector<vec2> right = Rounded({{-1.3f, -1.1f},
                                                    {-1.2f, 0.2f},
                                                    {-0.5f, 1.6f},
                                                    {0.2f, 1.5f},
                                                    {1.3f, 0.3f},
                                                    {2.0f, -0.8f},
                                                    {0.6f, -0.7f},
                                                    {-0.6f, -1.4f},
                                                    {-1.3f, -1.1f}}),
                                   left = Rounded({{-1.3f, -2.4f},
                                                   {-1.6f, -0.8f},
                                                   {-1.0f, 0.8f},
                                                   {0.3f, 1.3f},
                                                   {1.8f, 0.7f},
                                                   {2.2f, -0.3f},
                                                   {0.9f, 0.0f},
                                                   {-0.3f, -0.8f},
                                                   {-0.7f, -2.2f},
                                                   {-1.3f, -2.4f}});
    const vec3 place = OnLeft(p), q = TurnX(place - vec3(4.95f, 116.75f, -2.7f), -12);
    if (dot(q, q) > 16)
        return length(q) - 3;
    const float gland = p.x < 0 ? FoldedGland(q, right, {-0.9f, -0.8f}, {0.0f, 1.1f})
                                : FoldedGland(q, left, {-1.0f, -1.8f}, {1.0f, 0.6f});
    return Carve(gland, Bean(InKidney(place)) - 0.06f, 0.15f);
}

/// It goes on as the pelvis ends.
vec4 BelowPelvis(float along) {
    return vec4(vec3(glm::inverse(ToKidney()) * vec4(EndOfPelvis - along * vec3(0.25f, 1, 0), 1)), 0.24f);
}

const Curve Ureter{{BelowPelvis(-0.15f),
                    BelowPelvis(0.5f),
                    {5.15f, 106.6f, -1.1f, 0.22f},
                    {4.8f, 105.0f, 0.6f, 0.22f},
                    {4.7f, 102.0f, 2.3f, 0.22f},
                    {4.2f, 98.4f, 3.3f, 0.2f},
                    {4.4f, 95.0f, 0.6f, 0.2f},
                    {4.2f, 91.6f, -1.2f, 0.2f},
                    {2.6f, 89.8f, 0.0f, 0.2f},
                    {1.5f, 89.6f, 0.9f, 0.18f}}};

/// Half full: pear-shaped, with its tip to the front and its neck below.
float BladderSurface(vec3 p) {
    const float body = Ellipsoid(p - vec3(0, 90.7f, 2.3f), {3.0f, 1.95f, 2.1f});
    const float tip = Rod(p, {0, 91.0f, 3.0f}, {0, 92.2f, 4.4f}, 1.4f, 0.5f);
    const float cord = Rod(p, {0, 92.2f, 4.5f}, {0, 93.8f, 5.5f}, 0.32f, 0.10f); // to the navel
    const float neck = Rod(p, {0, 89.6f, 2.2f}, BladderNeck, 1.2f, 0.55f);
    return Join(Join(Join(body, tip, 1.6f), cord, 0.8f), neck, 0.7f);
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

float KidneySurface(vec3 p) { return min(Bean(InKidney(OnLeft(p))), AdrenalGland(p)); }

Parts MakeKidneys(float cell) {
    constexpr Bounds Kidney{{3.4f, 105.4f, -6}, {11, 117.8f, 0.8f}};
    constexpr Organ Large[] = {{"12420010", Cortex, Kidney, true},
                               {"12530010", Bladder, {{-3.6f, 87.4f, -0.4f}, {3.6f, 95.0f, 6.4f}}}},
                    Small[] = {{"10420010", AdrenalGland, {{2.4f, 114.2f, -5.4f}, {7.8f, 119.4f, -0.6f}}},
                               {"10410010", AdrenalGland, {{-7.8f, 114.2f, -5.4f}, {-2.4f, 119.4f, -0.6f}}}};
    Parts parts;
    AppendOrgans(parts, Large, cell * 0.8f);
    AppendOrgans(parts, Small, cell * 0.6f);
    Part medulla{Polygonise(Medulla, Kidney, cell * 0.6f, 2.5f), Tissue::Organ, "12420030"};
    medulla.mesh.Polish(2);
    Paint(medulla, ColorOfPyramid);
    AppendPair(parts, medulla);
    AppendPair(parts, {Pipes(Pelvis(), 0.1f), Tissue::Organ, "12420040"});
    AppendPair(parts, {Pipes({Ureter}, 0.08f), Tissue::Organ, "12420020"});
    return parts;
}

} // namespace Drawing
