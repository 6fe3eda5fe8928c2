#pragma once

namespace Brantor::Ultrasound {

/// The area that a probe sees, as part of its camera's picture. Lengths count in heights of the picture.
struct ScanField {
    float apex = 0;      // how far above the upper edge the beams meet; 0: they run side by side
    float halfAngle = 0; // between the middle beam and the outermost, in degrees
    float halfWidth = 0; // of beams that run side by side
    float depth = 1;     // from the upper edge, along the middle beam
    float below = 0;     // how far the upper edge lies under the probe; only of beams side by side

    static constexpr ScanField Curved() { return {.apex = 0.35f, .halfAngle = 29.4f}; }
    static constexpr ScanField Cardiac() { return {.apex = 0.05f, .halfAngle = 39}; }
    static constexpr ScanField Linear() { return {.halfWidth = 0.5f}; }
    friend constexpr bool operator==(const ScanField&, const ScanField&) = default;
};

} // namespace Brantor::Ultrasound
