#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Event.h"
#include "interaction/camera/ZoomController.h"

/// Zooms by two fingers.
class MobileZoomController : public ZoomController, public Brantor::Manager {
public:
    RECORD(MobileZoomController)

    static Engine::Handle<MobileZoomController> s_Instance();

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CheckPinch();

    Engine::Vector2 _lastFrameTouchesDifference{0}; // none for zero
    bool _isInitialized = false;
};
