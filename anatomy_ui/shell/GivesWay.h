#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "ui/windows/PanelBase.h"

#include <optional>
#include <vector>

class BonePartDemo;

/// On the place of a window beside the body in headsets: the window moves a little further around the user
/// where it would hide what hands have taken out of the body, or where the body would hide it. It stays in
/// his sight, and where it is when hands hold something before it.
class GivesWay : public Engine::Component {
public:
    RECORD(GivesWay)

protected:
    void OnStarted() override;
    void OnLateUpdate(float seconds) override;

private:
    void FindTaken();
    void FindPlace();
    void Stand(float turned);

    Engine::Handle<PanelBase> _window;
    // Among the windows: where it belongs, and where it was put.
    Engine::Vector3 _home{0}, _place{0};
    Engine::Quaternion _homeRotation{1, 0, 0, 0};
    float _turned = 0;                                // away from the body, in degrees
    std::vector<Engine::Handle<BonePartDemo>> _taken; // in the order in which they were last selected
    // Of these, among the windows. None while it has no place yet.
    std::optional<std::vector<Engine::Vector3>> _takenTo;
    bool _isHeld = false; // one of them, by a hand
};
