#pragma once

#include "engine/Component.h"
#include "engine/Record.h"

/// On a handle near the floor, which can be read and reached from wherever the user stands.
class LeansTowardsUser : public Engine::Component {
public:
    RECORD(LeansTowardsUser)

protected:
    void OnLateUpdate(float seconds) override;
};
