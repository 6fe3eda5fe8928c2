#pragma once

#include "engine/Math.h"
#include "engine/picking/Ray.h"

#include <optional>

namespace Brantor::Ultrasound {

/// Where a probe may rest.
struct SkinContact {
    Engine::Vector3 point{0};
    Engine::Vector3 outward{0, 1, 0}; // of the skin around it, so that small folds don't count
};

/// The skin of the body in the scene, as a probe feels it.
namespace Skin {

/// The nearest place that a ray meets.
std::optional<SkinContact> Under(const Engine::Ray& ray);
/// The skin below or above a place, not further away than `reach`, along this direction, which leads out of
/// the body.
std::optional<SkinContact> Near(const Engine::Vector3& place, const Engine::Vector3& outward,
                                float reach = 0.06f);
/// The skin at a place that lies on it or, as that of a probe's face, somewhat below, whatever its direction.
std::optional<SkinContact> Around(const Engine::Vector3& place);
/// How deep a face of this breadth must be pressed in for both of its ends to touch.
float Press(const SkinContact& contact, const Engine::Vector3& along, float halfWidth);

} // namespace Skin

} // namespace Brantor::Ultrasound
