#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"

/// Holds windows that stand in the world: its object comes to where the user's eyes are when it appears or
/// the headset is put on, upright, with its z axis where the user's floor points ahead. What is below it
/// stands around the user.
class StandsBeforeUser : public Engine::Component {
public:
    RECORD(StandsBeforeUser, _offset, _turned)

    /// Once more, after the user's floor has moved.
    void Place();

protected:
    void OnCreated() override;
    void OnEnabled() override { Place(); }
    void OnUpdate(float seconds) override;

private:
    Engine::Vector3 _offset{0}; // from the eyes, in metres; z ahead
    float _turned = 0;          // to the right, in degrees
    bool _waitsForHead = false; // it isn't seen yet
};
