#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Transform.h"

/// Keeps its object on another one.
class FollowTarget : public Engine::Component {
public:
    RECORD(FollowTarget, _Target, _Correction)

    Engine::Handle<Engine::Transform> _Target;
    Engine::Vector3 _Correction{0}; // along the world's axes

protected:
    void OnLateUpdate(float seconds) override; // after whatever has moved the target
};
