#include "ui/windows/ViewBesideWindows.h"

#include "core/Session.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/input/Pointing.h"
#include "engine/ui/Sight.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/WindowPlace.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace Engine;

namespace {

// In halves of a body.
constexpr float LeastRoom = 1.5f; // so that only its arms are covered
constexpr float TrunkRoom = 1;

bool IsUpright() { return Runtime::Current().Screen().Size().y > Runtime::Current().Screen().Size().x; }

float Approach(float place, float target, float seconds) {
    constexpr float Speed = 12, Near = 0.002f;
    const float way = target - place;
    return std::abs(way) < Near ? target : place + way * std::min(seconds * Speed, 1.0f);
}

} // namespace

void ViewBesideWindows::OnLateUpdate(float seconds) {
    if (!_camera)
        _camera = Brantor::Session::Current().PlayerCamera();
    if (!_camera)
        return;
    const auto open = std::ranges::find_if(_Windows, [](const Handle<PanelBase>& window) {
        return window && window->IsPanelActive() && window->Object().IsActive();
    });
    Follow(open == _Windows.end() ? nullptr : *open);

    // From -1 at the screen's left edge to 1 at its right one.
    const Gap gap = GapBetweenColumns();
    _bodyAt = PlaceBesideList(gap);
    const float middle = 2 * _bodyAt / Runtime::Current().Screen().Size().x - 1;
    _camera->SetMiddle(Approach(_camera->Middle(), middle, seconds));
    _coveredBelow = Approach(_coveredBelow, ShareBelow(), seconds);
    _coveredAbove = Approach(_coveredAbove, ShareAbove(), seconds);
    _shrunken = Approach(_shrunken, ShareIn(gap), seconds);
    ShowBetween();
}

/// The camera makes room for what lies below its view alone. With something above, that is less, and the view
/// fills more of what is left.
void ViewBesideWindows::ShowBetween() {
    constexpr float Least = 0.1f;
    const float covered = _coveredBelow - _coveredAbove,
                room = std::max(1 - _coveredBelow - _coveredAbove, Least);
    _camera->SetCovered(covered);
    _camera->SetFilled(std::max(_Height * (1 - covered) / room, (1 - covered) / _shrunken));
}

void ViewBesideWindows::OnDisabled() {
    if (!_camera)
        return;
    _camera->SetMiddle(0);
    _camera->SetCovered(0);
    _camera->SetFilled(1);
}

void ViewBesideWindows::Follow(const Handle<PanelBase>& window) {
    const Vector2 place = window ? AsRect(&window->Transform())->AnchoredPosition() : Vector2(0);
    const Handle<SceneObject> pressed = Runtime::Current().Pointing().Pressed();
    if (window != _followed)
        _isDragged = false;
    else if (place != _place && pressed && pressed->Transform().IsWithin(window->Transform()))
        _isDragged = true; // others push it aside when they come
    _followed = window;
    _place = place;
}

/// Where it leaves the body less room than at the other side.
bool ViewBesideWindows::IsAtLeft(const Rect& window) const {
    const float menu = _Beside ? AreaOnScreen(_Beside->Object()).x : 0;
    return window.x - menu < Runtime::Current().Screen().Size().x - window.Right();
}

void ViewBesideWindows::Narrow(Gap& gap, const Elements& columns) const {
    for (const Handle<AnchoredRect>& column : columns) {
        const std::optional<Sight> sight = column ? SightOf(column->Object()) : std::nullopt;
        if (!sight)
            continue;
        if (IsAtLeft(sight->area))
            gap.left = std::max(gap.left, sight->area.Right());
        else
            gap.right = std::min(gap.right, sight->area.x);
    }
}

ViewBesideWindows::Gap ViewBesideWindows::GapBetweenColumns() const {
    const Vector2 screen = Runtime::Current().Screen().Size();
    Gap gap{0, screen.x};
    Narrow(gap, _Columns);
    if (!IsUpright())
        Narrow(gap, _Cards);
    if (Gap rest = gap; gap.left > 0) {
        Narrow(rest, _BeyondColumns);
        if (rest.right - rest.left >= LeastRoom * _HalfWidth * screen.y)
            gap = rest;
    }
    if (gap.right - gap.left < 2 * _Trunk * screen.y) // then it stands behind them
        return {0, screen.x};
    return gap;
}

bool ViewBesideWindows::StandsBelow() const {
    return IsUpright() && _BelowUpright && _followed && !_isDragged &&
           _followed->Transform().IsWithin(*_BelowUpright);
}

float ViewBesideWindows::ShareBelow() const {
    float top = 0;
    const auto leaveFree = [&top](const Elements& cards) {
        for (const Handle<AnchoredRect>& card : cards) {
            if (const std::optional<Sight> sight = SightOf(card->Object()))
                top = std::max(top, sight->area.Top());
        }
    };
    leaveFree(_Below);
    if (IsUpright())
        leaveFree(_Cards);
    if (StandsBelow())
        leaveFree({*AsRect(&_followed->Transform())});
    return top / Runtime::Current().Screen().Size().y;
}

float ViewBesideWindows::ShareAbove() const {
    if (!IsUpright())
        return 0;
    const float height = Runtime::Current().Screen().Size().y;
    float bottom = height;
    for (const Handle<AnchoredRect>& window : _Above) {
        if (const std::optional<Sight> sight = SightOf(window->Object()))
            bottom = std::min(bottom, sight->area.y);
    }
    if (_isAboveBody)
        bottom = std::min(bottom, AreaOnScreen(_followed->Object()).y);
    return 1 - bottom / height;
}

/// Of its size, for which an upright screen has room there.
float ViewBesideWindows::ShareIn(const Gap& gap) const {
    constexpr float Least = 0.6f;
    if (!IsUpright())
        return 1;
    const float room = gap.right - std::max(gap.left, MenuEdge());
    return std::clamp(room / (2 * _HalfWidth * Runtime::Current().Screen().Size().y), Least, 1.0f);
}

float ViewBesideWindows::MenuEdge() const {
    float edge = 0;
    for (const Handle<AnchoredRect>& menu : _Menus) {
        if (const std::optional<Sight> sight = SightOf(menu->Object()))
            edge = std::max(edge, sight->area.Right());
    }
    return edge;
}

bool ViewBesideWindows::IsFollowedAtLeft() const {
    return _followed && !_isDragged && IsAtLeft(AreaOnScreen(_followed->Object()));
}

float ViewBesideWindows::PlaceIn(const Gap& gap) {
    const Vector2 screen = Runtime::Current().Screen().Size();
    const float trunk = _Trunk * screen.y, body = _HalfWidth * screen.y;
    const float right = gap.right, left = std::max(gap.left, MenuEdge());
    float middle = (gap.left + right) / 2;
    if (middle - body < left)
        middle = std::min(left + body, (left + right) / 2);
    _isAboveBody = false;
    if (!_followed || _isDragged || StandsBelow())
        return middle;
    const Rect window = AreaOnScreen(_followed->Object());
    const bool isRight = !IsAtLeft(window);
    const float edge = isRight ? window.x : window.Right(), room = isRight ? edge - left : right - edge;
    const bool coversTrunk = isRight ? edge < middle + trunk : edge > middle - trunk;
    const float leastBelow = std::max(0.5f, room / (2 * body)); // of the height, for a body that is as large
    _isAboveBody = IsUpright() && coversTrunk && window.y > leastBelow * screen.y;
    if (!coversTrunk || _isAboveBody || room < TrunkRoom * body)
        return middle;
    if (room < 2 * body) // of the arms something stays covered
        return isRight ? left + room / 2 : right - room / 2;
    return isRight ? edge - body : edge + body;
}

float ViewBesideWindows::PlaceBesideHead(float place) const {
    constexpr float Head = 0.045f, Shoulders = 0.79f; // in heights of the screen, with some air
    const Vector2 screen = Runtime::Current().Screen().Size();
    const bool isMoved = place > screen.x / 2; // for windows at the left, which come first
    if (!_BesideHead || isMoved || !SightOf(_GivesWay->Object()))
        return place;
    const float body = _HalfWidth * screen.y;
    const Rect window = AreaOnScreen(_BesideHead->Object());
    const float furthest = window.x - (window.y < Shoulders * screen.y ? body : Head * screen.y);
    const float nearest = IsFollowedAtLeft() ? AreaOnScreen(_followed->Object()).Right() + _Trunk * screen.y
                                             : MenuEdge() + body;
    return std::min(place, std::max(furthest, nearest));
}

std::vector<Rect> ViewBesideWindows::Body() const {
    constexpr float Hands = 0.4f, Shoulders = 0.8f;
    const float height = Runtime::Current().Screen().Size().y;
    const auto part = [&](float halfWidth, float from, float to) {
        return Rect{_bodyAt - halfWidth * height, from * height, 2 * halfWidth * height,
                    (to - from) * height};
    };
    return {part(_Trunk, Hands, 1), part(_Trunk, 0, Hands), part(_HalfWidth, Hands, Shoulders)};
}

/// Between the windows at the left and one that stands beside the list, if there is one.
bool ViewBesideWindows::HasRoomBesideList(float left) const {
    const Handle<WindowPlace> place = _followed ? _followed->Object().Get<WindowPlace>() : nullptr;
    if (!place || !place->IsBesideEdge() || _isDragged)
        return true;
    const Vector2 screen = Runtime::Current().Screen().Size();
    const Rect list = AreaOnScreen(_GivesWay->Object());
    const float withoutList = AreaOnScreen(_followed->Object()).x + screen.x - list.x;
    return withoutList - list.width - left >= LeastRoom * _HalfWidth * screen.y;
}

float ViewBesideWindows::PlaceBesideList(Gap gap) {
    const Vector2 screen = Runtime::Current().Screen().Size();
    const float body = _HalfWidth * screen.y;
    if (!_GivesWay || !_GivesWay->IsPanelActive())
        return PlaceIn(gap);
    const float list = screen.x - AreaOnScreen(_GivesWay->Object()).width; // where it begins while it's seen
    if (gap.left > 0 && list - gap.left >= 2 * body)
        gap.right = std::min(gap.right, list);
    const float place = PlaceBesideHead(PlaceIn(gap));
    const Rect window = _followed && !_isDragged ? AreaOnScreen(_followed->Object()) : Rect();
    const bool reachesList = IsAtLeft(window) && window.Right() > list;
    const bool needsList =
        reachesList || (place > screen.x / 2 && place + body > list) || !HasRoomBesideList(gap.left);
    if (std::exchange(_needsList, needsList) != needsList) {
        if (const auto arrow = _GivesWay->Object().FindInChildren<SlidingArrow>())
            arrow->MakeRoom(*this, needsList);
    }
    return place;
}
