#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Transform.h"

/// Turns its object so that it can be read from the main camera.
class FaceTarget : public Engine::Component {
public:
    RECORD(FaceTarget, IsOnHand)

    Engine::Handle<Engine::Transform> target;
    bool IsOnHand = false;

protected:
    void OnEnabled() override;
    void OnUpdate(float seconds) override;
};
