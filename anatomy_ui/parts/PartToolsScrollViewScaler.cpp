/*
 * Sets the height of a target while its handle is dragged. Each move starts again from the height
 * at the beginning of the drag, so nothing adds up between events.
 */
#include "anatomy_ui/parts/PartToolsScrollViewScaler.h"

#include <algorithm>

using namespace Engine;

void PartToolsScrollViewScaler::Initialize(Handle<AnchoredRect> canvasTransform,
                                           Handle<AnchoredRect> targetTransform) {
    dragArea = canvasTransform;
    dragObject = targetTransform;
}

void PartToolsScrollViewScaler::OnDragBegin(const PointerEvent&) { _heightAtBegin = dragObject->Height(); }

void PartToolsScrollViewScaler::OnDrag(const PointerEvent& event) {
    constexpr float Lowest = 200;
    const auto grabbed = event.PressPointOn(*dragArea), now = event.PointOn(*dragArea);
    if (!grabbed || !now)
        return;
    // Dragged from y 100 down to y 40, a height of 300 becomes 360.
    const float wished = _heightAtBegin + grabbed->y - now->y;
    // On a low canvas the lower limit wins.
    dragObject->SetHeight(std::max(std::min(wished, dragArea->Height() / 2), Lowest));
}
