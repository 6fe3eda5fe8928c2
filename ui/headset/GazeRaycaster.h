#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/ui/Image.h"
#include "ui/headset/WindowsBeforeEyes.h"

#include <string>

/// Presses what the user keeps looking at, if it is tagged "VRGazeInteractable". Only for those who have
/// shown neither hands nor controllers since they put the headset on: all others read what they look at.
class GazeRaycaster : public Engine::Component {
public:
    RECORD(GazeRaycaster, delayInSeconds, loadingTime, circle)

    float delayInSeconds = 0.5f;
    float loadingTime = 0;
    Engine::Handle<Engine::Image> circle; // fills while it waits
    std::string lastTargetName;

    void ResetGazer();

protected:
    void OnUpdate(float seconds) override;
    void OnDisabled() override;

private:
    bool IsNeeded();
    void LookAway();
    Engine::Routine FillCircle(Engine::Handle<Engine::SceneObject> target);
    Engine::Handle<Engine::SceneObject> Target() const;

    Engine::Running gazeControl;
    Engine::Handle<Engine::SceneObject> _target; // others may have its name
    bool _hasHands = false;
    bool _gazes = false; // at a target, since the last reset
    WindowsBeforeEyes _windows;
};
