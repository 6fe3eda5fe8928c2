#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Event.h"
#include "interaction/camera/ZoomController.h"

#include <optional>

/// Zooms by two fingers: what lies between them grows and shrinks as their distance does. Where that ends
/// with the whole body, it comes to the middle when they let it go.
class MobileZoomController : public ZoomController, public Brantor::Manager {
public:
    RECORD(MobileZoomController)

    static Engine::Handle<MobileZoomController> s_Instance();

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;
    void OnLateUpdate(float seconds) override;

private:
    struct Pinch {
        float apart = 0; // pixels between the fingers when it last counted
        float depth = 0; // of what lies between them, along the camera's way
        bool counts = false;
        bool wasAtEnd = false;
    };

    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CheckPinch();

    std::optional<Pinch> _pinch;
    bool _hasGoneBack = false; // to the whole body
    bool _isInitialized = false;
};
