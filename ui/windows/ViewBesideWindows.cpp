#include "ui/windows/ViewBesideWindows.h"

#include "core/Session.h"
#include "engine/Pointing.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/Sight.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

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

    constexpr float Speed = 12, Near = 0.002f;
    const float way = Middle() - _camera->Middle();
    _camera->SetMiddle(std::abs(way) < Near ? Middle()
                                            : _camera->Middle() + way * std::min(seconds * Speed, 1.0f));
}

void ViewBesideWindows::OnDisabled() {
    if (_camera)
        _camera->SetMiddle(0);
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

float ViewBesideWindows::EndOfColumns() const {
    float end = 0;
    for (const Handle<AnchoredRect>& column : _Columns) {
        if (const std::optional<Sight> sight = column ? SightOf(column->Object()) : std::nullopt)
            end = std::max(end, sight->area.Right());
    }
    return end;
}

/// From -1 at the screen's left edge to 1 at its right one.
float ViewBesideWindows::Middle() const {
    const Vector2 screen = Runtime::Current().Screen().Size();
    const float trunk = _Trunk * screen.y, body = 0.22f * screen.y; // half of its width, also with the arms
    const float column = EndOfColumns(), middle = (column + screen.x) / 2;
    const auto shareOf = [&](float place) { return 2 * place / screen.x - 1; };
    if (!_followed || _isDragged)
        return shareOf(middle);
    const Rect window = AreaOnScreen(_followed->Object());
    const bool isRight = window.Center().x > middle;
    const float edge = isRight ? window.x : window.Right(), room = isRight ? edge - column : screen.x - edge;
    const bool coversTrunk = isRight ? edge < middle + trunk : edge > middle - trunk;
    if (!coversTrunk || room < 2 * body)
        return shareOf(middle);
    return shareOf(isRight ? edge - body : edge + body);
}
