#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/drawing/Camera.h"

/// Moves the flat camera, on whose object it is: to where a view wants to look from, and back to the start.
class CameraController : public Engine::Component {
public:
    RECORD(CameraController)

    static Engine::Handle<CameraController> s_Instance();

    Engine::Handle<Engine::Camera> _CameraRef; // the one in use
    Engine::Vector3 _CameraDestination{0};

    /// In front of the model, wherever that has been moved.
    Engine::Vector3 _CameraStartPos() const;
    Engine::Vector3 StartBefore(const Engine::Vector3& model) const {
        return _cameraStartPos + Engine::Vector3(model.x, model.y, 0);
    }
    /// Or where it is gliding to.
    Engine::Vector3 GetCurrentCameraPosition() const;
    /// Glides there. A place further away than the start means the start.
    void SetCameraPosition(Engine::Vector3 position);
    /// From where it stands or is gliding to, and on with that.
    void Shift(const Engine::Vector3& way);
    /// The same at once, where nobody sees the way.
    void PlaceCamera(const Engine::Vector3& position);
    /// A hard one goes to where the program began, wherever the model is.
    void ResetCamera(bool isHardResset);
    /// At once to where the program began.
    void ResetCameraTransform();

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    void GlideTo(const Engine::Vector3& place);
    void Glide();

    Engine::Vector3 _cameraStartPos{0};
    float _cameraMoveSmoothness = 0; // seconds
    Engine::Running _glide;
};
