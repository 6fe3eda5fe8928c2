/*
 * Moves a window just far enough that a part of it lies in an area. Both rectangles are first
 * brought into the space of the window's parent, where its position is set as well, and then each
 * axis is limited on its own.
 */
#include "ui/windows/DragArea.h"

#include "engine/SceneObject.h"

using namespace Engine;

namespace {

// The lower limit wins when the part is larger than the area and lies beyond it.
float Limited(float value, float lowest, float highest) {
    // std::clamp isn't defined for a lowest above the highest, which can occur here.
    return value < lowest ? lowest : value > highest ? highest : value;
}

// From the space of another object.
Rect Seen(const AnchoredRect& area, const Transform* from) {
    const auto corner = [&](const Vector2& point) {
        const Vector3 world = area.PointToWorld({point, 0});
        return Vector2(from ? from->PointToLocal(world) : world);
    };
    const Rect own = area.LocalRect();
    const Vector2 low = corner(own.Position()), high = corner({own.Right(), own.Top()});
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

} // namespace

AnchoredRect& OutermostRect(Transform& from) {
    // `from` has to be a rectangle itself. The climb ends at the first parent that isn't one.
    auto* outermost = dynamic_cast<AnchoredRect*>(&from);
    while (auto* parent = dynamic_cast<AnchoredRect*>(outermost->Parent()))
        outermost = parent;
    return *outermost;
}

void KeepInside(const AnchoredRect& area, AnchoredRect& window, const AnchoredRect& part) {
    const Rect outer = Seen(area, window.Parent()), inner = Seen(part, window.Parent());
    const Vector3 position = window.LocalPosition();
    const float left = position.x - inner.x, right = position.x - inner.Right();
    const float below = position.y - inner.y, above = position.y - inner.Top();
    // Limits for the part become limits for the position: a part from 10 to 30 with the window at
    // 20, in an area from 0 to 100, lets the position go from 10 to 90.
    window.SetLocalPosition({Limited(position.x, outer.x + left, outer.Right() + right),
                             Limited(position.y, outer.y + below, outer.Top() + above), position.z});
}
