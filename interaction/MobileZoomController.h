/*
 * Declares the zoom that follows two touches; it remembers their difference from the last frame,
 * because a pinch shows only as a change between frames.
 */
#pragma once

#include "engine/Event.h"
#include "interaction/ZoomController.h"

/// Zooms by two fingers.
class MobileZoomController : public ZoomController, public Brantor::Scheduling::Coroutines::IFeature {
public:
    RECORD(MobileZoomController)

    static Engine::Handle<MobileZoomController> s_Instance();

    /// None of the callbacks is called.
    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {}) override;
    // All arguments have empty defaults, so it can be awaited without any, just like
    // InitializeFeature.
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;

private:
    void CheckPinch();

    Engine::Vector2 _lastFrameTouchesDifference{0}; // none for zero
    bool _isInitialized = false;
};
