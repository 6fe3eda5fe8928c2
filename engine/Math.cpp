#include "engine/Math.h"

#include <glm/gtx/euler_angles.hpp>

#include <algorithm>
#include <cmath>
#include <limits>

namespace Engine {

namespace {

float FullCircle(float radians) {
    const float degrees = std::fmod(glm::degrees(radians), 360.0f);
    return degrees < 0 ? degrees + 360 : degrees;
}

} // namespace

Quaternion FromEuler(const Vector3& degrees) {
    const Vector3 angles = glm::radians(degrees);
    return glm::quat_cast(glm::eulerAngleYXZ(angles.y, angles.x, angles.z));
}

Vector3 ToEuler(const Quaternion& rotation) {
    float y = 0, x = 0, z = 0;
    glm::extractEulerAngleYXZ(glm::mat4_cast(rotation), y, x, z);
    return {FullCircle(x), FullCircle(y), FullCircle(z)};
}

Quaternion LookAlong(const Vector3& direction) {
    if (AlmostEqual(direction, Vector3(0)))
        return {1, 0, 0, 0};
    const Vector3 forward = glm::normalize(direction);
    const bool isUpright = std::abs(forward.y) > 0.99999f;
    const Vector3 right =
        glm::normalize(glm::cross(isUpright ? Vector3(0, 0, -forward.y) : Vector3(0, 1, 0), forward));
    return glm::quat_cast(glm::mat3(right, glm::cross(forward, right), forward));
}

bool AlmostEqual(const Vector2& a, const Vector2& b) { return glm::dot(a - b, a - b) < 1e-10f; }
bool AlmostEqual(const Vector3& a, const Vector3& b) { return glm::dot(a - b, a - b) < 1e-10f; }

bool IsFinite(const Vector3& vector) {
    return std::isfinite(vector.x) && std::isfinite(vector.y) && std::isfinite(vector.z);
}

std::optional<Quaternion> Normalized(const Quaternion& rotation) {
    const float length = glm::length(rotation);
    return std::isfinite(length) && length > 0 ? std::optional(rotation / length) : std::nullopt;
}

Rect Rect::Intersection(const Rect& other) const {
    const float left = std::max(x, other.x), bottom = std::max(y, other.y);
    return {left, bottom, std::max(0.0f, std::min(Right(), other.Right()) - left),
            std::max(0.0f, std::min(Top(), other.Top()) - bottom)};
}

Rect Rect::WithAspect(const Vector2& proportions) const {
    if (!(proportions.x > 0 && proportions.y > 0))
        return *this;
    const Vector2 size = proportions * std::min(width / proportions.x, height / proportions.y);
    const Vector2 corner = Center() - size / 2.0f;
    return {corner.x, corner.y, size.x, size.y};
}

std::array<Vector2, 4> Rect::Corners() const {
    return {Vector2(x, y), Vector2(x, Top()), Vector2(Right(), Top()), Vector2(Right(), y)};
}

Rect BoundsOf(const Rect& area, const Matrix4& toSpace) {
    Vector2 low(std::numeric_limits<float>::max()), high(-low);
    for (const Vector2& corner : area.Corners()) {
        const Vector2 point(toSpace * Vector4(corner, 0, 1));
        low = glm::min(low, point);
        high = glm::max(high, point);
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

std::uint32_t Color::Packed() const {
    const auto channel = [](float value) {
        return std::uint32_t(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f);
    };
    return channel(r) | channel(g) << 8 | channel(b) << 16 | channel(a) << 24;
}

Color Mix(const Color& from, const Color& to, float share) {
    const auto mix = [share](float a, float b) { return a + (b - a) * share; };
    return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)};
}

} // namespace Engine
