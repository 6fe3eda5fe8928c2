#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"

#include <vector>

namespace Brantor::Ultrasound {

/// Turns the windows around the bed to whichever side of it the user walks.
class UltraUIRotation : public Engine::Component {
public:
    /// Wherever the eyes are in this box, the windows are turned so far.
    struct Side {
        Engine::Vector3 middle{0}, size{0};
        float yaw = 0;
        RECORD(Side, middle, size, yaw)
    };
    RECORD(UltraUIRotation, _sides)

protected:
    void OnUpdate(float seconds) override;

private:
    std::vector<Side> _sides;
    std::size_t _side = 0; // the last one; it stays where none is
};

} // namespace Brantor::Ultrasound
