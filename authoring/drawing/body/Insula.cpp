#include "authoring/drawing/body/Insula.h"

namespace Drawing {

namespace {

constexpr float HalfInsula = 0.2f; // its thickness

float InsulaOutline(vec3 left) {
    const vec2 side((left.y + 0.05f) / 1.40f, (left.z - 0.85f) / 2.10f);
    return max((length(side) - 1) * 1.4f, 2.2f - left.x);
}

float InsulaMiddle(vec3 left) { return Ellipsoid(left - vec3(1.5f, -0.10f, 0.90f), {2.40f, 2.90f, 3.60f}); }

} // namespace

/// Its folds spread like a fan from the lower front end.
float Insula(vec3 left) {
    const float across = std::sin(std::atan2(left.y + 1.5f, 2.3f - left.z) * 6);
    const float furrow = 0.16f * std::exp(-across * across * 7);
    const float middle = InsulaMiddle(left);
    return Plate(InsulaOutline(left), max(middle + furrow, -middle) - HalfInsula, 0.12f);
}

float BesideInsula(vec3 left) {
    return max(InsulaOutline(left) - 0.03f, HalfInsula + 0.02f - InsulaMiddle(left));
}

} // namespace Drawing
