#include "ui/windows/ViewBesideWindows.h"

#include "core/Session.h"
#include "engine/Pointing.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/Sight.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace {

float Approach(float place, float target, float seconds) {
    constexpr float Speed = 12, Near = 0.002f;
    const float way = target - place;
    return std::abs(way) < Near ? target : place + way * std::min(seconds * Speed, 1.0f);
}

} // namespace

void ViewBesideWindows::OnLateUpdate(float seconds) {
    if (!_camera) {
        const Handle<SceneObject> player = Brantor::Session::Current()._PlayerController;
        _camera = player ? player->FindInChildren<Camera>() : nullptr;
    }
    if (!_camera)
        return;
    const auto open = std::ranges::find_if(
        _Windows, [](const Handle<PanelBase>& window) { return window && window->IsPanelActive(); });
    Follow(open == _Windows.end() ? nullptr : *open);

    _camera->SetMiddle(Approach(_camera->Middle(), Middle(), seconds));
    _camera->SetCovered(Approach(_camera->Covered(), ShareBelow(), seconds));
}

void ViewBesideWindows::OnDisabled() {
    if (!_camera)
        return;
    _camera->SetMiddle(0);
    _camera->SetCovered(0);
}

void ViewBesideWindows::Follow(const Handle<PanelBase>& window) {
    const Vector2 place = window ? AsRect(&window->Transform())->AnchoredPosition() : Vector2(0);
    if (window != _followed)
        _isDragged = false;
    else if (place != _place && Runtime::Current().Pointing().Pressed())
        _isDragged = true;
    _followed = window;
    _place = place;
}

ViewBesideWindows::Gap ViewBesideWindows::GapBetweenColumns() const {
    const float screen = Runtime::Current().Screen().Size().x;
    Gap gap{0, screen};
    for (const Handle<AnchoredRect>& column : _Columns) {
        const std::optional<Sight> sight = column ? SightOf(column->Object()) : std::nullopt;
        if (sight && sight->area.Center().x < screen / 2)
            gap.left = std::max(gap.left, sight->area.Right());
        else if (sight)
            gap.right = std::min(gap.right, sight->area.x);
    }
    return gap;
}

float ViewBesideWindows::ShareBelow() const {
    const std::optional<Sight> sight = _Below ? SightOf(_Below->Object()) : std::nullopt;
    return sight ? sight->area.Top() / Runtime::Current().Screen().Size().y : 0;
}

/// From -1 at the screen's left edge to 1 at its right one.
float ViewBesideWindows::Middle() const {
    const Vector2 screen = Runtime::Current().Screen().Size();
    const float trunk = _Trunk * screen.y, body = 0.22f * screen.y; // half of its width, also with the arms
    const auto [left, right] = GapBetweenColumns();
    const float middle = (left + right) / 2;
    const auto shareOf = [&](float place) { return 2 * place / screen.x - 1; };
    if (!_followed || _isDragged)
        return shareOf(middle);
    const Rect window = AreaOnScreen(_followed->Object());
    const bool isRight = window.Center().x > middle;
    const float edge = isRight ? window.x : window.Right(), room = isRight ? edge - left : right - edge;
    const bool coversTrunk = isRight ? edge < middle + trunk : edge > middle - trunk;
    if (!coversTrunk || room < 1.5f * body)
        return shareOf(middle);
    if (room < 2 * body) // of the arms something stays covered
        return shareOf(isRight ? left + room / 2 : right - room / 2);
    return shareOf(isRight ? edge - body : edge + body);
}
