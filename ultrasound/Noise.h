#pragma once

namespace Brantor::Ultrasound {

/// Smooth random heights over a plane, the same ones each time: 0.5 in the mean, 0 to 1 nearly everywhere.
float SmoothNoise(float x, float y);

} // namespace Brantor::Ultrasound
