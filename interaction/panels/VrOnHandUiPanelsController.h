#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/input/Hand.h"

/// Keeps a panel beside the user's hand, upright and facing their eyes. When the hand is lost, it stays where
/// it was, so that the other one can go on with it.
class VrOnHandUiPanelsController : public Engine::Component {
public:
    RECORD(VrOnHandUiPanelsController, _offset)

    /// The hand that all such panels follow.
    static Engine::HandSide& s_Handiness();
    static void ChangeToolsPanelHand();

    /// Where the user looks, unless a hand holds it.
    void ComeIntoSight();

protected:
    void OnLateUpdate(float seconds) override;

private:
    void Stand(const Engine::Vector3& place);

    Engine::Vector3 _offset{0}; // in the world
};
