/*
 * Widens small controls for fingers and works out the extra distance that layouts keep between
 * neighbouring controls.
 */
#include "engine/ui/FingerRoom.h"

#include "engine/Runtime.h"
#include "engine/ui/Parts.h"
#include "engine/ui/Selectable.h"

#include <algorithm>

namespace Engine {

namespace {

/// Itself, or a row that holds one.
bool IsControl(const SceneObject& object) {
    // Looks just one level down, and only at children that are switched on.
    return FindPart<Selectable>(object, Part::Control) ||
           std::ranges::any_of(object.Transform().Children(), [](const Transform* child) {
               return child->Object().IsSwitchedOn() && FindPart<Selectable>(child->Object(), Part::Control);
           });
}

} // namespace

FingerRoom& FingerRoom::Current() {
    static FingerRoom none; // tools lay out without a runtime
    return Runtime::Exists() ? *Runtime::Current().Single<FingerRoom>() : none;
}

Vector2 FingerRoom::PointOn(const Rect& control, const Vector2& point) const {
    constexpr float Inside = 0.01f;
    // Half of what is lacking, on each side: at size 48 a control of 30 by 60 reacts 9 further
    // left and right, and no further up or down.
    const Vector2 around = glm::max(Vector2(size) - control.Size(), Vector2(0)) / 2.0f;
    const Vector2 low = control.Position(), high = low + control.Size();
    const bool isMeant =
        Rect{low.x - around.x, low.y - around.y, control.width + 2 * around.x, control.height + 2 * around.y}
            .Contains(point);
    return isMeant ? glm::clamp(point, low, glm::max(low, high - Inside)) : point;
}

float FingerRoom::Between(const SceneObject& one, float length, const SceneObject& next,
                          float nextLength) const {
    if (gap <= 0 || !IsControl(one) || !IsControl(next))
        return 0;
    // The gap lies between the widened areas: gap 8, size 48 and lengths 30 and 40 give 8 + (18 +
    // 8) / 2 = 21.
    return gap + (std::max(size - length, 0.0f) + std::max(size - nextLength, 0.0f)) / 2;
}

} // namespace Engine
