#pragma once

#include "engine/Component.h"
#include "engine/Record.h"

#include <vector>

class BonePartDemo;

/// On the place of the part's window in headsets: the window moves further around the user when hands take
/// parts out of the body to where it would hide them.
class LeavesPartInSight : public Engine::Component {
public:
    RECORD(LeavesPartInSight)

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    void FindTaken();
    void StandBesideTaken();
    void Stand(float turned);

    Engine::Vector3 _home{0};                         // among the windows
    float _turned = 0;                                // away from there, to the right, in degrees
    std::vector<Engine::Handle<BonePartDemo>> _taken; // in the order in which they were last selected
    std::vector<Engine::Vector3> _places;             // of these, among the windows
};
