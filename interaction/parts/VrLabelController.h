#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "interaction/parts/LabelPanel.h"

#include <string>

/// A name that hangs beside its part and turns to whoever looks at it. Its buttons hide the part and bring it
/// back to its place.
class VrLabelController : public Engine::Component {
public:
    RECORD(VrLabelController)

    void OpenLabel(const std::string& id, Engine::Transform& part);
    void CloseLabel();
    Engine::Vector3 MiddleOfButtons() const;

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    void CreateLine();
    void CreateButtons();
    void FollowRights();
    void FitName();
    void Place();
    /// How many of some all over the name lie behind windows.
    int HiddenPoints(const Engine::Vector3& eye) const;
    void LeadLineTo(const Engine::Vector3& target);

    Engine::Handle<LabelPanel> _labelPanel;
    std::string _CorespondingPartId;
    // To the eye: -1 is left, 1 is right.
    float _partSide = 0;           // of the body; 0 until the label has chosen its own
    float _side = 1;               // of the part
    Engine::Vector3 _partPlace{0}; // in the body
};
