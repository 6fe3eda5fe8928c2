#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"

/// Lets the user drag its object across his view, with the left mouse button down anywhere.
class ViewDrag : public Engine::Component {
public:
    RECORD(ViewDrag, invert, yBecomesZ, speed)

    bool invert = false;
    bool yBecomesZ = true; // it keeps its height
    float speed = 2;

protected:
    void OnUpdate(float seconds) override;

private:
    bool _isDragging = false;
    Engine::Vector2 hit_position{0};    // of the pointer when the button went down
    Engine::Vector3 camera_position{0}; // of the object, then
};
