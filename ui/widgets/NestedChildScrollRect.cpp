/*
 * Decides at the start of a drag who gets it, this view or the handlers above, and sends all later
 * events of the drag the same way.
 */
#include "ui/widgets/NestedChildScrollRect.h"

#include <cmath>

using namespace Engine;

void NestedChildScrollRect::OnDragBegin(const PointerEvent& event) {
    const Vector2 moved = glm::abs(event.position - event.pressPosition);
    // A view that scrolls just vertically gives away a drag of 30 across and 5 down; an exact
    // diagonal stays here.
    routeToParent = (!IsHorizontal() && moved.x > moved.y) || (!IsVertical() && moved.y > moved.x);
    if (routeToParent)
        DoForParents<DragHandler>([&](DragHandler& parent) { parent.OnDragBegin(event); });
    else
        ScrollView::OnDragBegin(event);
}

void NestedChildScrollRect::OnDrag(const PointerEvent& event) {
    if (routeToParent)
        DoForParents<DragHandler>([&](DragHandler& parent) { parent.OnDrag(event); });
    else
        ScrollView::OnDrag(event);
}

void NestedChildScrollRect::OnDragEnd(const PointerEvent& event) {
    // Clears the flag while reading it, so the route ends with its drag.
    if (std::exchange(routeToParent, false))
        DoForParents<DragHandler>([&](DragHandler& parent) { parent.OnDragEnd(event); });
    else
        ScrollView::OnDragEnd(event);
}
