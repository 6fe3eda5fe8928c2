#include "ultrasound/SoundLoss.h"

#include <algorithm>
#include <cmath>

namespace Brantor::Ultrasound {

using namespace Engine;

namespace {

constexpr float AtBorders = 0.9f, Within = 0.02f; // of what is lost, in a picture of the usual height
constexpr float UsualAbsorption = 0.1f, UsualMetres = 0.18f;
constexpr float MostLost = 14;

float Lost(float before, float behind, float absorption, float share) {
    const float reflected = (behind - before) / (behind + before + 0.02f);
    return AtBorders * reflected * reflected +
           share * (absorption - UsualAbsorption + 4 * absorption * absorption);
}

} // namespace

const std::vector<std::uint32_t>& SoundLoss::Follow(const Section& section, const ScanField& field) {
    _pixels.resize(std::size_t(Beams) * Steps);
    const float share = Within * section.metres / UsualMetres;
    const float step = field.depth / Steps;
    for (int beam = 0; beam < Beams; ++beam) {
        const float across = (float(beam) + 0.5f) / Beams * 2 - 1; // -1 to 1
        const float angle = glm::radians(field.halfAngle) * across;
        const Vector2 way = field.apex > 0 ? Vector2(std::sin(angle), std::cos(angle)) : Vector2(0, 1);
        const Vector2 start =
            way * field.apex + Vector2(field.apex > 0 ? 0 : field.halfWidth * across, -field.apex);
        const float size = float(section.height);
        Vector2 place = (start + way * step * 0.5f) * size + Vector2(section.width, 0) * 0.5f;
        const Vector2 onward = way * step * size;
        float lost = 0, before = -1; // nothing is before the probe
        for (int i = 0; i < Steps; ++i, place += onward) {
            const int x = int(place.x), y = int(place.y);
            if (place.x >= 0 && place.y >= 0 && x < section.width && y < section.height) {
                const std::uint32_t tissue = section.tissues[std::size_t(y) * section.width + x];
                const float impedance = float(tissue >> 8 & 255) / 255,
                            absorption = float(tissue >> 16 & 255) / 255;
                lost += Lost(before < 0 ? impedance : before, impedance, absorption, share);
                before = impedance;
            }
            const auto number = std::uint32_t((std::clamp(lost, -1.0f, MostLost) + 1) / 16 * 65535);
            _pixels[std::size_t(i) * Beams + beam] = number >> 8 | (number & 255) << 8 | 0xff000000;
        }
    }
    return _pixels;
}

} // namespace Brantor::Ultrasound
