#include "ui/windows/WindowPlace.h"

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Sight.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/WindowOrder.h"

#include <algorithm>
#include <utility>

using namespace Engine;

namespace {

/// What a window at the right edge leaves no room for, in canvas units. One that is on its way out needs
/// none.
float Covered(const AnchoredRect& window) {
    if (const Handle<PanelBase> panel = window.Object().Get<PanelBase>(); panel && !panel->IsPanelActive())
        return 0;
    const std::optional<Sight> sight = SightOf(window.Object());
    const float right = Runtime::Current().Screen().Size().x;
    return sight ? (right - sight->area.x) / Canvas::Of(window)->Scale() : 0;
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

bool WindowPlace::IsDragged() const { return _place && AsRect(&Transform())->AnchoredPosition() != *_place; }

Vector2 WindowPlace::PositionAt(const AnchoredRect& place, float edge) const {
    constexpr float BelowWindow = 16, BelowLines = 8;
    Vector2 position = place.AnchoredPosition();
    if (_Aside == &place)
        return position - Vector2(edge, 0);
    for (const auto& [other, gap] : {std::pair(_Above, BelowWindow), {_Below, BelowLines}}) {
        if (other && other->AnchorMin().y == place.AnchorMin().y && SightOf(other->Object()))
            position.y = std::min(position.y, other->AnchoredPosition().y - other->Height() - gap);
    }
    return position;
}

/// In the canvas's space, which both places have in common with the window.
Rect WindowPlace::AreaAt(const AnchoredRect& place, float edge) const {
    const AnchoredRect& own = *AsRect(&Transform());
    Vector2 size = own.Size(), pivot = place.Pivot();
    if (_With && _With->Object().IsActive()) {
        constexpr float Gap = 24;
        size.y += _With->Height() + Gap;
    }
    const Rect canvas = own.ParentRect()->LocalRect();
    const Vector2 corner =
        canvas.Position() + place.AnchorMin() * canvas.Size() + PositionAt(place, edge) - pivot * size;
    return {corner.x, corner.y, size.x, size.y};
}

Vector2 WindowPlace::LeaveFree(const WindowOrder& windows, float edge) {
    const Rect wish = AreaAt(Place(), edge);
    std::vector<Rect> places{wish};
    if (_Aside)
        places.push_back(AreaAt(_isAside ? *_Home : *_Aside, edge));
    const std::optional<Rect> chosen = windows.PlaceFor(Transform(), places, _chosen);
    _chosen = chosen;
    if (chosen)
        _fitting = wish.Size();
    _isCrowded = !chosen;
    if (!chosen || chosen == wish)
        return Vector2(0);
    if (chosen == places.back()) {
        _isAside = !_isAside;
        return Vector2(0);
    }
    return chosen->Position() - wish.Position();
}

/// Once others have ended their ways.
void WindowPlace::AskForRoom(float seconds) {
    constexpr float LongestSlide = 0.6f;
    const float before = std::exchange(_crowdedFor, _isCrowded ? _crowdedFor + seconds : 0);
    if (before > LongestSlide || _crowdedFor <= LongestSlide)
        return;
    MakeRoom(true);
    if (AreaAt(Place(), 0).Size() == _fitting) // the user may make it larger all the same
        OnCrowded();
}

void WindowPlace::MakeRoom(bool isNeeded) {
    if (std::exchange(_hasAsked, isNeeded) == isNeeded)
        return;
    for (const Handle<SceneObject>& window : _GiveWay) {
        if (const auto arrow = window->FindInChildren<SlidingArrow>(Inactive::Include))
            arrow->MakeRoom(*this, isNeeded);
    }
}

void WindowPlace::OnLateUpdate(float seconds) {
    AnchoredRect& own = *AsRect(&Transform());
    const auto isOpen = [](const Handle<PanelBase>& other) { return other && other->IsPanelActive(); };
    const Handle<PanelBase> panel = Object().Get<PanelBase>();
    const bool isNeeded = panel ? isOpen(panel) : own.Height() > 0;
    if (!isNeeded) {
        MakeRoom(false);
        _chosen.reset();
    }
    if (IsDragged())
        return;
    float edge = 0;
    for (const Handle<AnchoredRect>& window : _Edges)
        edge = std::max(edge, Covered(*window));
    _isAside = _Others.empty() ? edge >= 1 : std::ranges::any_of(_Others, isOpen);
    _isAside &= bool(_Aside);
    const Handle<WindowOrder> windows = own.Parent()->Object().Get<WindowOrder>();
    _isCrowded = false;
    const Vector2 way = windows && isNeeded ? LeaveFree(*windows, edge) : Vector2(0);
    AskForRoom(seconds);
    const AnchoredRect& place = Place();
    const float below = AreaAt(place, edge).y + way.y - own.ParentRect()->LocalRect().y;
    _place =
        PositionAt(place, edge) + way - Vector2(0, std::clamp(BelowPointer(), 0.0f, std::max(below, 0.0f)));
    own.SetPivot(place.Pivot());
    own.SetAnchors(place.AnchorMin(), place.AnchorMax());
    own.SetAnchoredPosition(*_place);
}
