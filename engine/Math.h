#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

#include <array>
#include <cstdint>
#include <optional>

namespace Engine {

using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Matrix4 = glm::mat4;
using Quaternion = glm::quat;

/// Left-handed, y up. Degrees, applied Z, then X, then Y.
Quaternion FromEuler(const Vector3& degrees);
/// Each between 0 and 360.
Vector3 ToEuler(const Quaternion& rotation);
/// Turns z into this direction and keeps y up.
Quaternion LookAlong(const Vector3& direction);

/// Closer than any user could see: squared distance below 1e-10.
bool AlmostEqual(const Vector2& a, const Vector2& b);
bool AlmostEqual(const Vector3& a, const Vector3& b);
bool IsFinite(const Vector3& vector);
/// With the length 1 that a rotation needs; none for what can't be one, as values that were never filled.
std::optional<Quaternion> Normalized(const Quaternion& rotation);

/// `x` and `y` are the lower left corner.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    Vector2 Position() const { return {x, y}; }
    Vector2 Size() const { return {width, height}; }
    Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    float Right() const { return x + width; }
    float Top() const { return y + height; }
    bool Contains(const Vector2& point) const {
        return point.x >= x && point.y >= y && point.x < Right() && point.y < Top();
    }
    Rect Intersection(const Rect& other) const;
    /// The largest area of these proportions in its middle; all of it for no proportions.
    Rect WithAspect(const Vector2& proportions) const;
    /// Clockwise, from the lower left.
    std::array<Vector2, 4> Corners() const;
    friend bool operator==(const Rect&, const Rect&) = default;
};

/// Around all corners, seen in another space.
Rect BoundsOf(const Rect& area, const Matrix4& toSpace);

/// As authored (sRGB), each channel from 0 to 1.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    static constexpr Color White() { return {}; }
    static constexpr Color Black() { return {0, 0, 0, 1}; }
    static constexpr Color Clear() { return {0, 0, 0, 0}; }
    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    /// Rounded to the 256 steps that a picture can show; red is the lowest byte.
    std::uint32_t Packed() const;
    friend Color operator*(const Color& a, const Color& b) {
        return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a};
    }
    friend bool operator==(const Color&, const Color&) = default;
};

Color Mix(const Color& from, const Color& to, float share);

} // namespace Engine
