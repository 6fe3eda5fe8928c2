/*
 * Works out how bright each spot of a scan looks after the sound has crossed the tissues before
 * it. Follow first tabulates what one step leaves for each absorption, then lays out the beams as
 * a fan or in parallel, and finally moves them all forward one step at a time. Each beam carries
 * its brightness, haze and last impedance along, so the steps must run from the probe downwards.
 * The returned echoes belong to the object and are overwritten by the next call.
 */
#include "ultrasound/SoundLoss.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Brantor::Ultrasound {

using namespace Engine;

namespace {

constexpr float AtBorders = 0.9f, Within = 0.02f; // of what is lost, in a picture of the usual height
constexpr float UsualAbsorption = 0.1f, UsualMetres = 0.18f;
constexpr float BrighterBehindFluid = 3;
constexpr float AtProbe = 160;
constexpr float Contrast = 0.7f;       // twice as much sound looks less than twice as bright
constexpr std::uint32_t Nothing = 256; // before the first tissue
constexpr std::uint32_t Gas = 40;      // has a lower impedance
constexpr float FromGas = 0.55f, HazeMetres = 0.06f;

// The same in both directions. From 100 to 20: -80 / 125 = -0.64, squared 0.41, times 0.9 gives
// 0.37. The 5 keeps the divisor above zero when both are 0.
float LostAtBorder(std::uint32_t before, std::uint32_t behind) {
    const float difference = float(behind) - float(before);
    const float reflected = difference / (float(behind) + float(before) + 5);
    return AtBorders * reflected * reflected;
}

} // namespace

const std::vector<SoundLoss::Echo>& SoundLoss::Follow(const Section& section, const ScanField& field,
                                                      float attenuation) {
    _echoes.resize(std::size_t(Beams) * Steps);
    // Losses add up in the exponent, so factors can be multiplied step by step. With an
    // attenuation of 0 each factor is 1.
    const auto left = [weight = -Contrast * attenuation](float lost) { return std::exp(weight * lost); };
    std::array<float, 256> within; // what a step of a tissue leaves, by its absorption
    for (std::size_t i = 0; i < within.size(); ++i) {
        const float absorption = float(i) / 255;
        const float more = absorption - UsualAbsorption;
        // Below the usual absorption the sum can be negative and the beam gains: absorption 0
        // gives -0.3, at 0.18 metres a factor of about 1.004 per step.
        within[i] = left(Within * section.metres / UsualMetres *
                         ((more < 0 ? BrighterBehindFluid * more : more) + 4 * absorption * absorption));
    }
    const float step = field.depth / Steps, size = float(section.height);
    const int height = section.height + section.rowsAbove;
    // Rounded up, so that part of a step still counts: 31 rows at 2 rows per step make 16 steps.
    const int stepsAbove = int(std::ceil(float(section.rowsAbove) / (step * size)));
    struct Beam {
        Vector2 place, onward; // in pixels
        std::uint32_t before = Nothing;
    };
    std::array<Beam, Beams> beams;
    std::array<float, Beams> brightness, haze{};
    brightness.fill(AtProbe);
    const float hazeLeft = std::exp(-step * section.metres / HazeMetres);
    for (int i = 0; i < Beams; ++i) {
        const float across = (float(i) + 0.5f) / Beams * 2 - 1; // -1 to 1
        const float angle = glm::radians(field.halfAngle) * across;
        const Vector2 way = field.apex > 0 ? Vector2(std::sin(angle), std::cos(angle)) : Vector2(0, 1);
        const Vector2 start =
            way * field.apex + Vector2(field.apex > 0 ? 0 : field.halfWidth * across, -field.apex);
        const Vector2 onward = way * step * size;
        beams[i] = {start * size + Vector2(float(section.width) / 2, section.rowsAbove) +
                        onward * (0.5f - float(stepsAbove)),
                    onward};
    }
    // All beams go on together: none waits for what another one has lost.
    for (int i = -stepsAbove; i < Steps; ++i) {
        for (int j = 0; j < Beams; ++j) {
            Beam& beam = beams[j];
            const int x = int(beam.place.x), y = int(beam.place.y);
            // The unrounded place is tested too, since -0.5 would become column 0. Outside the
            // section a beam keeps its brightness and last tissue.
            if (beam.place.x >= 0 && beam.place.y >= 0 && x < section.width && y < height) {
                const std::uint32_t tissue = section.tissues[std::size_t(y) * section.width + x];
                const std::uint32_t impedance = tissue >> 8 & 255;
                const float arriving = brightness[j];
                if (impedance != beam.before && beam.before != Nothing)
                    brightness[j] *= left(LostAtBorder(beam.before, impedance));
                brightness[j] *= within[tissue >> 16 & 255];
                beam.before = impedance;
                // Taken after both losses, so the border into gas counts as well. If 160 arrives
                // and 120 is left, 22 is added to the fading haze.
                haze[j] = hazeLeft * haze[j] + (impedance < Gas ? FromGas * (arriving - brightness[j]) : 0);
            }
            beam.place += beam.onward;
        }
        if (i < 0)
            continue;
        Echo* row = &_echoes[std::size_t(i) * Beams];
        const auto softly = [](const std::array<float, Beams>& of, int j) { // shadows have soft edges
            // An edge beam stands in for its missing neighbour, and the weights add up to 1, so an
            // even row stays as it is. The carried values aren't softened, or edges would widen
            // with depth.
            const float beside = of[std::max(j - 1, 0)] + of[std::min(j + 1, Beams - 1)];
            return std::uint8_t(std::min(0.76f * of[j] + 0.12f * beside + 0.5f, 255.0f));
        };
        for (int j = 0; j < Beams; ++j)
            row[j] = {softly(brightness, j), softly(haze, j)};
    }
    return _echoes;
}

} // namespace Brantor::Ultrasound
