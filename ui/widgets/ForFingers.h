#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Component.h"
#include "engine/Record.h"

/// Places its element for fingers, where they work the interface: further on and larger, by so many canvas
/// units.
class ForFingers : public Engine::Component {
public:
    RECORD(ForFingers, _moved, _grown, _paddedRight)

protected:
    void OnCreated() override;

private:
    Engine::Vector2 _moved{0}, _grown{0};
    int _paddedRight = 0; // of its layout
};
