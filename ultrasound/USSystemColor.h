#pragma once

#include "engine/Math.h"
#include "engine/Record.h"

#include <string>

namespace Brantor::Ultrasound {

/// How the parts of a body system answer to sound.
struct USSystemColor {
    RECORD(USSystemColor, System, CapColor, AcImpedance, Within)

    std::string System;     // stands in the name of the system's object
    Engine::Color CapColor; // red: how bright its grain is; green: impedance; blue: how much sound it takes
    float AcImpedance = 0;
    /// What those parts lie in that enclose nothing themselves, as the heart's valves in blood.
    Engine::Color Within = Engine::Color::Clear();

    /// Makes a grey of the impedance.
    void CalcUSCColor(float maxImpedance) {
        const float grey = AcImpedance / maxImpedance;
        CapColor = {grey, grey, grey, 1};
    }
};

} // namespace Brantor::Ultrasound
