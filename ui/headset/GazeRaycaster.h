#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/ui/Image.h"

#include <string>

/// Presses a button, tagged "VRGazeInteractable", that the user keeps looking at.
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
    void OnDisabled() override { LookAway(); }

private:
    void LookAway();
    Engine::Routine FillCircle(Engine::Handle<Engine::SceneObject> target);
    Engine::Handle<Engine::SceneObject> Target() const;

    Engine::Running gazeControl;
    bool _gazes = false; // at a target, since the last reset
};
