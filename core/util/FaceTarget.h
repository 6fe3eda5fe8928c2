#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Transform.h"

/// Keeps its object turned towards the user's eyes.
class FaceTarget : public Engine::Component {
public:
    RECORD(FaceTarget, IsOnHand)

    Engine::Handle<Engine::Transform> target; // the eyes, since it was last enabled
    bool IsOnHand = false;                    // turns its back to them, as what is read from there

protected:
    void OnEnabled() override;
    void OnLateUpdate(float seconds) override; // after the user has moved
};
