#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"

/// Moves its object with the mouse, as long as the left button is held.
class ViewDrag : public Engine::Component {
public:
    RECORD(ViewDrag, invert, yBecomesZ, speed)

protected:
    void OnUpdate(float seconds) override;

private:
    bool invert = false;
    bool yBecomesZ = true; // up on the screen is away on the ground
    float speed = 2;
    bool _isDragging = false;
    Engine::Vector2 hit_position{0};    // where the button went down
    Engine::Vector3 camera_position{0}; // where the object was then
};
