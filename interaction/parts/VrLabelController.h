#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/picking/Ray.h"
#include "interaction/parts/LabelPanel.h"

#include <functional>
#include <string>
#include <vector>

/// A name that hangs beside its part and turns to whoever looks at it. Its buttons hide the part and bring it
/// back to its place.
class VrLabelController : public Engine::Component {
public:
    RECORD(VrLabelController)

    void OpenLabel(const std::string& id, Engine::Transform& part);
    void CloseLabel();
    /// It moves if something has come into its way, or its user has walked on.
    void LookAnew() { _looksAnew = true; }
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
    /// As `_aside`; it tries some.
    Engine::Vector2 FreePlace(const Engine::Vector3& eye,
                              const std::function<void(const Engine::Vector2&)>& standAt) const;
    /// To points all over the name.
    std::vector<Engine::Ray> RaysFrom(const Engine::Vector3& eye) const;
    bool HidesBody(const Engine::Vector3& eye) const;
    bool IsInWindowsWay(const Engine::Vector3& eye) const;
    void LeadLineTo(const Engine::Vector3& target);

    Engine::Handle<LabelPanel> _labelPanel;
    std::string _CorespondingPartId;
    float _side = 0;               // of the body, to the eye: -1 is left, 1 is right; 0 without a place yet
    Engine::Vector2 _aside{0};     // from right beside the part, for each metre to the eye
    Engine::Vector3 _partPlace{0}; // in the body
    bool _looksAnew = false;
};
