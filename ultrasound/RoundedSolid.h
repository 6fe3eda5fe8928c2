#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"

#include <vector>

namespace Brantor::Ultrasound {

/// A thing around the body, as a bed or a probe: it grows along its z axis, and is a rounded rectangle
/// everywhere across.
class RoundedSolid : public Engine::Component {
public:
    struct Section {
        float at = 0; // on the z axis
        Engine::Vector2 size{0};
        float corner = 0; // its radius
        RECORD(Section, at, size, corner)
    };
    RECORD(RoundedSolid, sections, edge, color, roughness)

protected:
    void OnCreated() override;

private:
    std::vector<Section> sections; // two or more, from the lowest to the highest
    float edge = 0;                // the radius of the edges around both ends
    Engine::Color color;
    float roughness = 0.6f;
};

} // namespace Brantor::Ultrasound
