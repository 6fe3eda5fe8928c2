#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/input/Hand.h"

/// Keeps a panel beside the user's hand, upright and facing their eyes.
class VrOnHandUiPanelsController : public Engine::Component {
public:
    RECORD(VrOnHandUiPanelsController, _offset)

    /// The hand that all such panels follow.
    static Engine::HandSide& s_Handiness();
    static void ChangeToolsPanelHand();

protected:
    void OnLateUpdate(float seconds) override;

private:
    Engine::Vector3 _offset{0}; // in the world
};
