/*
 * Lets the user drag the height of the part tools' scroll area; Initialize must come before the
 * first drag.
 */
#include "anatomy_ui/PartToolsScrollViewScaler.h"

#include "engine/SceneObject.h"
#include "engine/ui/Canvas.h"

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
    const float scale = Object().FindInParents<Canvas>()->Scale();
    // Measured from the start of the drag, so rounding doesn't build up: 100 pixels at scale 2
    // change the height by 50, at most to half the canvas.
    const float wished = _heightAtBegin + (event.pressPosition.y - event.position.y) / scale;
    // On a low canvas the lower limit wins.
    dragObject->SetHeight(std::max(std::min(wished, dragArea->Height() / 2), Lowest));
}
