#include "ui/windows/WindowPlace.h"

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Sight.h"

#include <algorithm>
#include <utility>

using namespace Engine;

namespace {

/// What a window at the right edge leaves no room for, in canvas units.
float Covered(const AnchoredRect& window) {
    const std::optional<Sight> sight = SightOf(window.Object());
    const float right = Runtime::Current().Screen().Size().x;
    return sight ? (right - sight->area.x) / Canvas::Of(window)->Scale() : 0;
}

bool IsAtRight(const Handle<AnchoredRect>& window) {
    const std::optional<Sight> sight = SightOf(window->Object());
    return sight && sight->area.x > Runtime::Current().Screen().Size().x / 2;
}

} // namespace

float WindowPlace::BelowPointer() {
    constexpr float Gap = 24;
    const Vector2 pointer = Runtime::Current().Input().PointerPosition();
    const Handle<PanelBase> panel = Object().Get<PanelBase>();
    if (const bool isOpen = panel && panel->IsPanelActive(); isOpen != std::exchange(_wasOpen, isOpen)) {
        _openedAt = pointer;
        _lowered = 0;
    }
    const Rect area = AreaOnScreen(Object());
    if (_wasOpen && pointer == _openedAt && area.Contains(pointer))
        _lowered += (area.Top() - pointer.y) / Canvas::Of(*AsRect(&Transform()))->Scale() + Gap;
    return _lowered;
}

void WindowPlace::OnLateUpdate(float) {
    constexpr float Gap = 16;
    AnchoredRect& own = *AsRect(&Transform());
    if (_place && own.AnchoredPosition() != *_place)
        return; // the user has dragged it
    float edge = 0;
    for (const Handle<AnchoredRect>& window : _Edges)
        edge = std::max(edge, Covered(*window));
    const auto isOpen = [](const Handle<PanelBase>& other) { return other && other->IsPanelActive(); };
    _isAside = _Others.empty() ? edge >= 1 || std::ranges::any_of(_AtRight, IsAtRight)
                               : std::ranges::any_of(_Others, isOpen);
    _isAside |= std::ranges::any_of(_Crossing, [&](const Handle<PanelBase>& other) {
        const Rect shared = AreaOnScreen(other->Object()).Intersection(AreaOnScreen(_Home->Object()));
        return isOpen(other) && std::min(shared.width, shared.height) > 0;
    });
    const AnchoredRect& place = _isAside ? *_Aside : *_Home;
    _place = place.AnchoredPosition();
    const bool hangAlike = _Above && _Above->AnchorMin().y == place.AnchorMin().y;
    if (hangAlike && !_isAside && SightOf(_Above->Object()))
        _place->y = std::min(_place->y, _Above->AnchoredPosition().y - _Above->Height() - Gap);
    if (_isAside)
        _place->x -= edge;
    _place->y -= BelowPointer();
    own.SetPivot(place.Pivot());
    own.SetAnchors(place.AnchorMin(), place.AnchorMax());
    own.SetAnchoredPosition(*_place);
}
