/*
 * Lets the pointer drag a window and holds it within an area. The start of a drag stores where
 * window and pointer are, and each later event places the window anew from these two, so
 * `OnDragBegin` has to come before `OnDrag`. Target and area may stay unset: then the object
 * itself moves within its outermost rectangle.
 */
#include "ui/windows/WindowDragger.h"

#include "engine/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "ui/windows/ViewBesideWindows.h"

#include <algorithm>

using namespace Engine;

namespace {

// The lower limit wins when the part is larger than the area and lies beyond it.
float Limited(float value, float lowest, float highest) {
    return value < lowest ? lowest : value > highest ? highest : value;
}

// From the space of another object.
Rect Seen(const AnchoredRect& area, const Transform* from) {
    // Goes through world space, as the two objects need not share a parent. Without `from`, the
    // result stays in world space.
    const auto corner = [&](const Vector2& point) {
        const Vector3 world = area.PointToWorld({point, 0});
        return Vector2(from ? from->PointToLocal(world) : world);
    };
    const Rect own = area.LocalRect();
    const Vector2 low = corner(own.Position()), high = corner({own.Right(), own.Top()});
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// Through all parents that are rectangles.
AnchoredRect& OutermostRect(Transform& from) {
    auto* outermost = dynamic_cast<AnchoredRect*>(&from);
    while (auto* parent = dynamic_cast<AnchoredRect*>(outermost->Parent()))
        outermost = parent;
    return *outermost;
}

// Moves the window so that `part` of it lies in the area.
void KeepInside(const AnchoredRect& area, AnchoredRect& window, const AnchoredRect& part) {
    const Rect outer = Seen(area, window.Parent()), inner = Seen(part, window.Parent());
    const Vector3 position = window.LocalPosition();
    // From the part's edges to the window's position, so that limits for the part become limits
    // for the window. With x at 50, a part from 20 to 80 and an area from 0 to 200, x may go from
    // 30 to 170.
    const float left = position.x - inner.x, right = position.x - inner.Right();
    const float below = position.y - inner.y, above = position.y - inner.Top();
    window.SetLocalPosition({Limited(position.x, outer.x + left, outer.Right() + right),
                             Limited(position.y, outer.y + below, outer.Top() + above), position.z});
}

} // namespace

void WindowDragger::Initialize(Handle<AnchoredRect> canvasTransform, Handle<AnchoredRect> targetTransform,
                               bool TopOnClick, bool AlwaysTop) {
    dragArea = canvasTransform;
    dragObject = targetTransform;
    topOnClick = TopOnClick;
    _AlwaysLast = AlwaysTop;
}

// Leaves `_AlwaysLast` as it was.
void WindowDragger::InitializeOnSelf(Handle<AnchoredRect> canvasTransform, bool TopOnClick) {
    dragArea = canvasTransform;
    dragObject = Object().Get<AnchoredRect>();
    topOnClick = TopOnClick;
}

AnchoredRect& WindowDragger::DragObjectInternal() const {
    return dragObject ? *dragObject : static_cast<AnchoredRect&>(Transform());
}

AnchoredRect& WindowDragger::DragAreaInternal() const {
    return dragArea ? *dragArea : OutermostRect(Transform());
}

// With a `HeaderOveride`, only that has to stay inside, and the rest of the window may stick out.
void WindowDragger::ClampToArea() {
    KeepInside(DragAreaInternal(), DragObjectInternal(),
               HeaderOveride ? *HeaderOveride : DragObjectInternal());
}

void WindowDragger::OnDragBegin(const PointerEvent& event) {
    AnchoredRect& window = DragObjectInternal();
    originalPanelLocalPosition = window.LocalPosition();
    originalLocalPointerPosition = event.PointOn(DragAreaInternal()).value_or(Vector2(0));
    // Only the order of siblings depends on this; `OnDrag` needs the positions above in either
    // case.
    if (!topOnClick || !window.Parent())
        return;
    const int siblings = int(window.Parent()->Children().size());
    // Of five siblings it gets index 4, or else 3, which leaves the last place to another. An only
    // child stays at 0.
    window.SetSiblingIndex(_AlwaysLast ? siblings - 1 : std::max(siblings - 2, 0));
}

void WindowDragger::OnDrag(const PointerEvent& event) {
    if (const auto pointer = event.PointOn(DragAreaInternal())) {
        const Vector2 moved = *pointer - originalLocalPointerPosition;
        DragObjectInternal().SetLocalPosition(originalPanelLocalPosition + Vector3(moved, 0));
        if (const Handle<Canvas> canvas = Canvas::Of(DragObjectInternal())) {
            if (const auto view = canvas->Object().Get<ViewBesideWindows>())
                view->LetCover(DragObjectInternal());
        }
    }
    // Comes after the move, which knows no limits. The stored start stays untouched, so a pointer
    // that went past the edge has to come back as far before the window follows again.
    ClampToArea();
}
