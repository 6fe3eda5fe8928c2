/*
 * Finds where a probe can rest on the body by casting rays that meet only the skin layer. Under,
 * Near and Around each settle on one hit and hand it to ContactAt, which replaces the hit's own
 * direction by a mean over the skin nearby. Press starts from such a contact and measures how far
 * the skin falls away below the ends of a probe's face. Nothing is kept between calls.
 */
#include "ultrasound/Skin.h"

#include "engine/Runtime.h"
#include "engine/picking/Picking.h"
#include "ultrasound/UltrasoundLayers.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

using namespace Engine;

namespace Brantor::Ultrasound {

namespace {

std::optional<PickHit> Cast(const Ray& ray, float furthest = Picking::Endless) {
    return Runtime::Current().Single<Picking>()->Cast(ray, 1u << Layers::Skin, furthest);
}

// The ray starts `reach` outside the place and runs twice as far, so by default it finds skin up
// to 0.06 above or below. Only the first hit counts: if that surface faces away from `outward`,
// there is no result.
std::optional<PickHit> CastDown(const Vector3& place, const Vector3& outward, float reach = 0.06f) {
    const std::optional<PickHit> hit = Cast({place + outward * reach, -outward}, 2 * reach);
    return hit && glm::dot(hit->outward, outward) > 0 ? hit : std::nullopt;
}

/// Two directions along a surface.
std::array<Vector3, 2> Along(const Vector3& outward) {
    // An axis nearly parallel to `outward` would give a cross product close to zero, so steep
    // directions take x instead of y.
    const Vector3 other = std::abs(outward.y) < 0.7f ? Vector3(0, 1, 0) : Vector3(1, 0, 0);
    const Vector3 first = glm::normalize(glm::cross(other, outward));
    return {first, glm::cross(outward, first)};
}

/// The mean over as much skin as a probe covers.
Vector3 OutwardAround(const Vector3& point, const Vector3& outward) {
    constexpr float Radii[] = {0.012f, 0.024f};
    constexpr int Directions = 8;
    const auto [right, up] = Along(outward);
    Vector3 sum = outward;
    for (const float radius : Radii) {
        for (int i = 0; i < Directions; ++i) {
            const float angle = glm::radians(360.0f / Directions * float(i));
            const Vector3 beside = (right * std::cos(angle) + up * std::sin(angle)) * radius;
            // Misses are left out. Each hit leans less than 90 degrees from `outward`, so the sum
            // can't cancel to zero length.
            if (const std::optional<PickHit> hit = CastDown(point + beside, outward))
                sum += hit->outward;
        }
    }
    return glm::normalize(sum);
}

/// Directions that lie equally close to each other.
std::vector<Vector3> AllAround(int count) {
    constexpr float GoldenAngle = 2.39996323f;
    std::vector<Vector3> directions;
    for (int i = 0; i < count; ++i) {
        // Equal steps in height cut a sphere into equal areas. For 256 directions they run from
        // 0.996 to -0.996, never quite to the poles.
        const float up = 1 - (2 * float(i) + 1) / float(count), across = std::sqrt(1 - up * up);
        const float angle = GoldenAngle * float(i);
        directions.emplace_back(across * std::cos(angle), up, across * std::sin(angle));
    }
    return directions;
}

SkinContact ContactAt(const PickHit& hit) {
    // The first mean may still lean with the fold that was hit.
    return {hit.point, OutwardAround(hit.point, OutwardAround(hit.point, hit.outward))};
}

} // namespace

std::optional<SkinContact> Skin::Under(const Ray& ray) {
    const std::optional<PickHit> hit = Cast(ray);
    return hit ? std::optional(ContactAt(*hit)) : std::nullopt;
}

std::optional<SkinContact> Skin::Near(const Vector3& place, const Vector3& outward, float reach) {
    const std::optional<PickHit> hit = CastDown(place, outward, reach);
    return hit ? std::optional(ContactAt(*hit)) : std::nullopt;
}

std::optional<SkinContact> Skin::Around(const Vector3& place) {
    constexpr float Outside = 3, Reach = 0.06f; // beyond any body; from the place
    constexpr int Directions = 256, Steps = 4;
    std::optional<PickHit> nearest;
    float least = Reach;
    for (const Vector3& direction : AllAround(Directions)) {
        const std::optional<PickHit> hit = Cast({place + direction * Outside, -direction}, Outside + Reach);
        const float distance = hit ? glm::distance(hit->point, place) : Reach;
        // A miss was given exactly `Reach`, which this strict comparison turns down.
        if (distance < least) {
            least = distance;
            nearest = hit;
        }
    }
    if (!nearest)
        return std::nullopt;
    SkinContact skin = ContactAt(*nearest);
    for (int i = 0; i < Steps; ++i) // until it lies straight above the place
        skin = Near(place, skin.outward).value_or(skin);
    return skin;
}

float Skin::Press(const SkinContact& contact, const Vector3& along, float halfWidth) {
    constexpr float Deepest = 0.015f; // more would hurt
    float press = 0;
    for (const float side : {-halfWidth, halfWidth}) {
        const std::optional<PickHit> hit = CastDown(contact.point + along * side, contact.outward);
        // Positive where the skin lies lower than the contact. Ends 0.004 and 0.009 lower give
        // 0.009; a rising end counts as 0, and one without skin as the deepest.
        press = std::max(press, hit ? glm::dot(contact.point - hit->point, contact.outward) : Deepest);
    }
    return std::min(press, Deepest);
}

} // namespace Brantor::Ultrasound
