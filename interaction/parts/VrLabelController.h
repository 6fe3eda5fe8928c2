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
    Engine::Vector3 Middle() const;

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    void CreateLine();
    void CreateButtons();
    void FollowRights();
    void FitName();
    void Place();
    void LeadLineTo(const Engine::Vector3& target);

    Engine::Handle<LabelPanel> _labelPanel;
    std::string _CorespondingPartId;
};
