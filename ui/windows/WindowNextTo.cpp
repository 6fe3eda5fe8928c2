#include "ui/windows/WindowNextTo.h"

#include "engine/SceneObject.h"

using namespace Engine;

void WindowNextTo::OnLateUpdate(float) {
    AnchoredRect& own = *AsRect(&Transform());
    if (_place && own.AnchoredPosition() != *_place)
        return; // the user has dragged it
    const bool isBelow = _Window->Pivot().y == 1;
    const float way = _Window->Object().IsActive() ? _Window->Height() + _Gap : 0;
    _place = _Window->AnchoredPosition() + Vector2(0, isBelow ? -way : way);
    own.SetPivot(_Window->Pivot());
    own.SetAnchors(_Window->AnchorMin(), _Window->AnchorMax());
    own.SetAnchoredPosition(*_place);
}
