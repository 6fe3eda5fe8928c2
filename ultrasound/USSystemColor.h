#pragma once

#include "engine/Math.h"
#include "engine/Record.h"

#include <string>

namespace Brantor::Ultrasound {

/// How the parts of a body system answer to sound.
struct USSystemColor {
    RECORD(USSystemColor, System, CapColor, AcImpedance)

    std::string System;     // stands in the name of the system's object
    Engine::Color CapColor; // red: how bright its grain is; green: impedance; blue: how much sound it takes
    float AcImpedance = 0;

    /// Makes a grey of the impedance.
    void CalcUSCColor(float maxImpedance) {
        const float grey = AcImpedance / maxImpedance;
        CapColor = {grey, grey, grey, 1};
    }
};

} // namespace Brantor::Ultrasound
