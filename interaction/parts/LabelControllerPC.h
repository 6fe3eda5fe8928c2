#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Template.h"
#include "interaction/parts/LabelPanel.h"

#include <string>

/// Names what lies under the mouse, in a label that follows it.
class LabelControllerPC : public Engine::Component {
public:
    RECORD(LabelControllerPC, _LabelTemplate, MouseOffset)

    Engine::Template _LabelTemplate;
    Engine::Vector2 MouseOffset{0, 60}; // pixels to the left and down

    /// Beneath the canvas's windows.
    void CreateLabelAndAssignOnCanvas(Engine::Transform& parent);

protected:
    void OnUpdate(float seconds) override {} // goes on with the late updates alone
    void OnLateUpdate(float seconds) override;

private:
    void CheckRaycast();
    void FollowPointer();

    Engine::Handle<LabelPanel> _labelPanel;
    std::string _shownId;
};
