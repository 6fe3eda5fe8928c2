/*
 * Places the window anew in each late update from the other one's position and size, until its
 * position differs from the one set last, which counts as a drag and leaves it alone.
 */
#include "ui/windows/WindowNextTo.h"

#include "engine/SceneObject.h"
#include "ui/windows/WindowPlace.h"

using namespace Engine;

/// Where the user has dragged the other one, only its other side may have room.
bool WindowNextTo::IsBelow() const {
    const AnchoredRect& own = *AsRect(&Transform());
    const bool isUsual = _Window->Pivot().y == 1;
    const Handle<WindowPlace> place = _Window->Object().Get<WindowPlace>();
    if (!place || !place->IsDragged())
        return isUsual;
    const Rect canvas = own.ParentRect()->LocalRect(), window = _Window->LocalRect();
    const float middle = _Window->LocalPosition().y, below = middle + window.y - canvas.y,
                above = canvas.Top() - middle - window.Top();
    return (isUsual ? below : above) < own.Height() + _Gap ? below > above : isUsual;
}

void WindowNextTo::OnLateUpdate(float) {
    AnchoredRect& own = *AsRect(&Transform());
    if (_place && own.AnchoredPosition() != *_place)
        return; // the user has dragged it
    const bool isBelow = IsBelow();
    // Both get the same pivot, so the step is the height between equal edges. Below a window hung
    // from the top, 300 high and with a gap of 24, this one goes 324 lower; above it, its own
    // height counts.
    const AnchoredRect& passed = isBelow == (_Window->Pivot().y == 1) ? *_Window : own;
    const float way = _Window->Object().IsActive() ? passed.Height() + _Gap : 0;
    _place = _Window->AnchoredPosition() + Vector2(0, isBelow ? -way : way);
    own.SetPivot(_Window->Pivot());
    own.SetAnchors(_Window->AnchorMin(), _Window->AnchorMax());
    own.SetAnchoredPosition(*_place);
}
