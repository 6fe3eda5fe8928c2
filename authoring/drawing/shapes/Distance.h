#pragma once

#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/mat4x4.hpp>
#include <glm/trigonometric.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

#include <algorithm>
#include <cmath>
#include <vector>

/// Bodies are drawn as formulas: each tells for a point `p` how far it lies from the surface, negative
/// inside. Centimetres; x to the body's left, y up, z to the front.
namespace Drawing {

using glm::clamp, glm::cross, glm::dot, glm::length, glm::mix, glm::normalize, glm::smoothstep;
using glm::mat4, glm::vec2, glm::vec3, glm::vec4;
using std::max, std::min;

constexpr float Pi = 3.14159265f;

/// What lies nearest to a point: how far from it, and how thick the shape is there.
struct NearPlace {
    float distance = 1e9f, halfThickness = 0;
    float across = 0; // of a sheet, from its first line, where it is widest
};

inline float Saturate(float value) { return clamp(value, 0.0f, 1.0f); }

/// 1 in the middle of a soft hill of this width.
inline float Hill(float place, float middle, float width) {
    const float away = (place - middle) / width;
    return std::exp(-away * away);
}

/// Both shapes in one, with a fillet of about `softness` between them.
inline float Join(float one, float other, float softness) {
    const float near = max(softness - std::abs(one - other), 0.0f) / softness;
    return min(one, other) - near * near * softness * 0.25f;
}

/// What both shapes have in common.
inline float Overlap(float one, float other, float softness) { return -Join(-one, -other, softness); }

inline float Carve(float shape, float hole, float softness) { return Overlap(shape, -hole, softness); }

inline float Ball(vec3 p, float radius) { return length(p) - radius; }

inline float Ellipsoid(vec3 p, vec3 radii) {
    const float scaled = length(p / radii), slope = length(p / (radii * radii));
    return scaled < 1e-5f ? -min(radii.x, min(radii.y, radii.z)) : scaled * (scaled - 1) / slope;
}

inline float Box(vec3 p, vec3 halfSize, float rounding) {
    const vec3 beyond = glm::abs(p) - halfSize + rounding;
    return length(glm::max(beyond, vec3(0))) + min(max(beyond.x, max(beyond.y, beyond.z)), 0.0f) - rounding;
}

/// A rod with round ends, `start` thick at one and `end` at the other.
inline float Rod(vec3 p, vec3 from, vec3 to, float start, float end) {
    const vec3 way = p - from, axis = to - from;
    const float along = Saturate(dot(way, axis) / dot(axis, axis));
    return length(way - axis * along) - mix(start, end, along);
}

inline float Rod(vec3 p, vec3 from, vec3 to, float radius) { return Rod(p, from, to, radius, radius); }

/// A plate from the distance to its outline and the distance to its faces.
inline float Plate(float outline, float faces, float rounding) {
    const vec2 beyond = vec2(outline, faces) + rounding;
    return length(glm::max(beyond, vec2(0))) + min(max(beyond.x, beyond.y), 0.0f) - rounding;
}

float Polygon(vec2 p, const std::vector<vec2>& corners);

/// Where a shape's distance grows most.
vec3 SlopeOf(const auto& shape, vec3 p) {
    constexpr float Step = 0.05f;
    const float here = shape(p);
    return normalize(
        vec3(shape(p + vec3(Step, 0, 0)), shape(p + vec3(0, Step, 0)), shape(p + vec3(0, 0, Step))) - here);
}

/// Moves a place until it lies at this height over the shape.
vec3 Onto(const auto& shape, vec3 p, float height) {
    constexpr float Step = 0.05f;
    for (int i = 0; i < 14; ++i) { // most formulas only estimate the distance
        const vec3 out = SlopeOf(shape, p);
        const float here = shape(p), steepness = (shape(p + out * Step) - here) / Step;
        p -= out * clamp((here - height) / max(steepness, 0.3f), -1.0f, 1.0f);
    }
    return p;
}

/// The left half's formula serves the right one too.
inline vec3 OnLeft(vec3 p) { return {std::abs(p.x), p.y, p.z}; }
/// The same with a rounded middle, for shapes that reach across it.
inline vec3 WithoutEdge(vec3 p) { return {std::sqrt(p.x * p.x + 0.02f), p.y, p.z}; }

vec3 TurnX(vec3 p, float degrees);
vec3 TurnY(vec3 p, float degrees);
vec3 TurnZ(vec3 p, float degrees);

} // namespace Drawing
