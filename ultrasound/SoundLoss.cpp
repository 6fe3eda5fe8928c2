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
constexpr float MostLost = 14;
constexpr std::uint32_t Nothing = 256; // before the first tissue

float LostAtBorder(std::uint32_t before, std::uint32_t behind) {
    const float difference = float(behind) - float(before);
    const float reflected = difference / (float(behind) + float(before) + 5);
    return AtBorders * reflected * reflected;
}

} // namespace

const std::vector<std::uint32_t>& SoundLoss::Follow(const Section& section, const ScanField& field) {
    _pixels.resize(std::size_t(Beams) * Steps);
    std::array<float, 256> within; // a step of a tissue, by its absorption
    for (std::size_t i = 0; i < within.size(); ++i) {
        const float absorption = float(i) / 255;
        const float more = absorption - UsualAbsorption;
        within[i] = Within * section.metres / UsualMetres *
                    ((more < 0 ? BrighterBehindFluid * more : more) + 4 * absorption * absorption);
    }
    const float step = field.depth / Steps, size = float(section.height);
    const int height = section.height + section.rowsAbove;
    const int stepsAbove = int(std::ceil(float(section.rowsAbove) / (step * size)));
    for (int beam = 0; beam < Beams; ++beam) {
        const float across = (float(beam) + 0.5f) / Beams * 2 - 1; // -1 to 1
        const float angle = glm::radians(field.halfAngle) * across;
        const Vector2 way = field.apex > 0 ? Vector2(std::sin(angle), std::cos(angle)) : Vector2(0, 1);
        const Vector2 start =
            way * field.apex + Vector2(field.apex > 0 ? 0 : field.halfWidth * across, -field.apex);
        const Vector2 onward = way * step * size;
        Vector2 place = start * size + Vector2(float(section.width) / 2, section.rowsAbove) +
                        onward * (0.5f - float(stepsAbove));
        float lost = 0;
        std::uint32_t before = Nothing;
        for (int i = -stepsAbove; i < Steps; ++i, place += onward) {
            const int x = int(place.x), y = int(place.y);
            if (place.x >= 0 && place.y >= 0 && x < section.width && y < height) {
                const std::uint32_t tissue = section.tissues[std::size_t(y) * section.width + x];
                const std::uint32_t impedance = tissue >> 8 & 255;
                if (impedance != before && before != Nothing)
                    lost += LostAtBorder(before, impedance);
                lost += within[tissue >> 16 & 255];
                before = impedance;
            }
            if (i < 0)
                continue;
            const auto number = std::uint32_t((std::clamp(lost, -1.0f, MostLost) + 1) * (65535.0f / 16));
            _pixels[std::size_t(i) * Beams + beam] = number >> 8 | (number & 255) << 8 | 0xff000000;
        }
    }
    return _pixels;
}

} // namespace Brantor::Ultrasound
