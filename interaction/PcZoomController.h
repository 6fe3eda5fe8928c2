/*
 * Takes mouse wheel steps in OnWheel and leaves the movement to the inherited zoom. A zoom sets a
 * velocity there, and OnUpdate then uses it up frame by frame.
 */
#pragma once

#include "engine/Event.h"
#include "interaction/ZoomController.h"

/// Zooms by the mouse wheel.
class PcZoomController : public ZoomController, public Brantor::Scheduling::Coroutines::IFeature {
public:
    RECORD(PcZoomController)

    static Engine::Handle<PcZoomController> s_Instance();

    /// None of the callbacks is called.
    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {}) override;
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;

protected:
    void OnCreated() override;
    // Does nothing while no zoom runs, because Decelerate returns at once in that case.
    void OnUpdate(float seconds) override { Decelerate(seconds); }

private:
    void OnWheel(float steps);

    double _lastScrollTime = -1; // none yet
};
