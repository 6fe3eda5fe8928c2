#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"

namespace Brantor::Ultrasound {

/// A cloth that lies over the body, whatever its shape. The probe goes under it.
class DrapedCloth : public Engine::Component {
public:
    RECORD(DrapedCloth, size, color)

    /// Over the skin that is there now.
    void Fall();

private:
    Engine::Vector2 size{0.5f}; // around its place, which lies on the bed
    Engine::Color color;
};

} // namespace Brantor::Ultrasound
