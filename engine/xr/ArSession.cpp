/*
 * While enabled, runs the room view and keeps its latest report. Each update gives the camera, if
 * there is one, the head's pose and the first eye's projection. Disabling ends the view and
 * restores the refresh divisor that enabling saved.
 */
#include "engine/xr/ArSession.h"

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/xr/RoomView.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Engine {

namespace {

RoomView* View() { return Runtime::Current().Single<PresentRoomView>()->view.get(); }

} // namespace

bool ArSession::IsOffered() { return View() && View()->IsOffered(); }

void ArSession::OnEnabled() {
    // Otherwise Planes() would give those of the last run until the next update.
    _report = {};
    if (View())
        View()->Begin();
    Screen& screen = Runtime::Current().Screen();
    _usualDivisor = screen.RefreshDivisor();
    screen.SetRefreshDivisor(1); // each of the camera's pictures needs one of the program's
}

void ArSession::OnDisabled() {
    if (View())
        View()->End();
    if (_camera)
        _camera->SetEyes({});
    Runtime::Current().Screen().SetRefreshDivisor(_usualDivisor);
}

void ArSession::OnUpdate(float) {
    // Raised again at each update until the view is wanted or this is disabled.
    if (!View() || !View()->IsWanted())
        return OnLost();
    View()->Update(_report);
    Scene().MarkVisibleChange();
    if (!_camera)
        return;
    _camera->Transform().SetPosition(_report.head.position);
    _camera->Transform().SetRotation(_report.head.rotation);
    if (!_report.eyes.empty())
        _camera->SetEyes({{.projection = _report.eyes.front().projection}});
}

} // namespace Engine
