#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Template.h"
#include "engine/drawing/Camera.h"

#include <optional>

namespace Brantor::Ultrasound {

/// The root of the ultrasound module: starts everything that belongs to it in order, and stops everything
/// again.
class UltrasoundModuleManager : public Engine::Component, public Manager {
public:
    RECORD(UltrasoundModuleManager, _body, _camera, _user, _UIModuleDesktop, _UIModulePhone, _UIModuleVR)

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    Engine::Routine StartBody();
    Engine::Routine StopBody();
    Engine::Routine StartWindows();
    void FinishStart();
    /// From above the bed, or with a headset to its side; it goes back at the end.
    void MoveCamera();
    void ReturnCamera();
    /// What moves the eyes.
    static Engine::Transform& Eye(Engine::Camera& camera);

    struct CameraBefore {
        Engine::Vector3 position;
        Engine::Quaternion rotation;
        std::uint32_t layers;
    };

    Engine::Handle<Engine::Transform> _body;   // holds it on its bed
    Engine::Handle<Engine::Transform> _camera; // where a flat screen looks from
    Engine::Handle<Engine::Transform> _user;   // where somebody with a headset stands
    Engine::Template _UIModuleDesktop, _UIModulePhone, _UIModuleVR;
    std::optional<CameraBefore> _cameraBefore;
};

} // namespace Brantor::Ultrasound
