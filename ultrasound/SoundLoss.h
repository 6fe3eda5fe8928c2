#pragma once

#include "engine/Math.h"
#include "ultrasound/ScanField.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Brantor::Ultrasound {

/// Follows the sound of each beam into the body: at borders between tissues some of it turns back, and within
/// them some is taken. The machine makes up for what usual tissue takes, so there is more than usual behind
/// others. What gas takes goes back and forth in it and returns late, as a haze in the shadow.
class SoundLoss {
public:
    static constexpr int Beams = 256, Steps = 256;

    /// A picture's tissues, in the packed colours of `USSystemColor` and rows from the top.
    struct Section {
        int width, height;
        std::span<const std::uint32_t> tissues;
        float metres;      // its height
        int rowsAbove = 0; // of further tissues, which the sound passes on its way to the picture
    };
    /// What comes back from one of the picture's steps of a beam, a pixel of a texture.
    struct Echo {
        std::uint8_t brightness; // of the tissue there; 160 is as bright as right below the probe
        std::uint8_t haze;       // whatever lies there
        std::uint8_t unused = 0, opacity = 255;
    };
    /// Of each beam a column. The attenuation is 1 for the usual losses, 0 for none.
    const std::vector<Echo>& Follow(const Section& section, const ScanField& field, float attenuation);

private:
    std::vector<Echo> _echoes;
};

} // namespace Brantor::Ultrasound
