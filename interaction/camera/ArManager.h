#pragma once

#include "core/scheduling/Manager.h"
#include "engine/xr/ArPlaneManager.h"
#include "interaction/pointer/ModelPointer.h"

/// Shows the model in the user's own room: a tap on a surface that the device has found puts it there.
class ArManager : public Engine::Component, public Brantor::Manager {
public:
    RECORD(ArManager, _arSession, _arPlaneManager, _aRCamera, _mainCamera)

    /// The player's, while a module uses it; null elsewhere.
    static Engine::Handle<ArManager> Current();
    static bool s_IsArEnabled();

    /// Until the next tap on a surface nothing is seen of the model.
    void ToggleAR(bool value);
    /// Back to where the user has put the model.
    void ReturnModel();

    Engine::Event<> OnArEnabled, OnArDisabled;

protected:
    void OnCreated() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void SwitchCameras(bool toRoom);
    void OnTapModelPlacement(const ModelPointer& pointer);
    void PlaceModel();

    Engine::Handle<Engine::ArSession> _arSession;
    Engine::Handle<Engine::ArPlaneManager> _arPlaneManager;
    Engine::Handle<Engine::Camera> _aRCamera, _mainCamera;
    bool _isEnabled = false, _modelIsPlaced = false;
    std::optional<Engine::PickHit> _hit;
};
