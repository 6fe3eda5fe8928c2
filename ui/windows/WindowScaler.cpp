/*
 * Sizes the window from its size at the start of the drag plus the pointer's whole way since then,
 * so steps cut off at the least size don't add up.
 */
#include "ui/windows/WindowScaler.h"

#include <algorithm>

using namespace Engine;

void WindowScaler::OnDragBegin(const PointerEvent& event) {
    WindowDragger::OnDragBegin(event);
    originalDeltaSize = DragObjectInternal().Size();
}

void WindowScaler::OnDrag(const PointerEvent& event) {
    const auto pointer = event.PointOn(DragAreaInternal());
    const Rect area = DragAreaInternal().LocalRect();
    if (!pointer || pointer->x > area.Right() || pointer->y < area.y)
        return;
    const Vector2 moved = *pointer - originalLocalPointerPosition;
    // y grows upwards: pulling down by 10 makes a height of 100 into 110.
    const Vector2 size(std::max(_minWidth, originalDeltaSize.x + moved.x),
                       std::max(_minHeight, originalDeltaSize.y - moved.y));
    DragObjectInternal().SetSize(size);
    onDrag(size);
}
