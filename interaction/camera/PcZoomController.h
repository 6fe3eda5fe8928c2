#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Event.h"
#include "engine/input/InputActions.h"
#include "interaction/camera/ZoomController.h"

/// Zooms by the mouse wheel.
class PcZoomController : public ZoomController, public Brantor::Manager {
public:
    RECORD(PcZoomController)

    static Engine::Handle<PcZoomController> s_Instance();

    float _TempSensitivity = 1; // authors of views may want finer steps

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override { Decelerate(seconds); }

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void OnWheel(const Engine::InputAction::Context& wheel);

    double _lastScrollTime = -1; // none yet
};
