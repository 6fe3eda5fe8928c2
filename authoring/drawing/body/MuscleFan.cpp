#include "authoring/drawing/body/MuscleFan.h"

#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/shapes/Sheet.h"

namespace Drawing {

Part MakeFan(std::string id, const MuscleFan& fan) {
    constexpr float Step = 0.01f, Sunken = 0.7f; // how thick it is above a bone, from its middle
    const auto at = [&](float across, float along) {
        Curve section;
        for (const Curve& line : fan.lines)
            section.points.push_back(line.At(along));
        return section.At(across);
    };
    const auto slope = [&](float across, float along) {
        const auto apart = [](vec4 from, vec4 to) { return vec3(to) - vec3(from); };
        const vec3 wide = apart(at(max(across - Step, 0.0f), along), at(min(across + Step, 1.0f), along)),
                   ahead = apart(at(across, max(along - Step, 0.0f)), at(across, min(along + Step, 1.0f)));
        return normalize(cross(ahead, wide));
    };
    const float widest = LongestLine(fan.along + 1, fan.around / 2, [&](int line, int place) {
        return vec3(at(2 * float(place) / float(fan.around), float(line) / float(fan.along)));
    });
    Part part{{}, Tissue::Muscle, std::move(id)};
    for (int ring = 0; ring <= fan.along; ++ring) {
        const float along = float(ring) / float(fan.along);
        const float share = max(smoothstep(fan.tendonTo, 0.4f * fan.tendonTo - 0.01f, along),
                                smoothstep(fan.tendonFrom, 0.6f + 0.4f * fan.tendonFrom + 0.01f, along));
        for (int i = 0; i < fan.around; ++i) {
            const float angle = 2 * Pi * float(i) / float(fan.around), up = std::sin(angle);
            const float across = 0.5f + 0.5f * std::cos(angle);
            vec4 middle = at(across, along);
            middle = vec4(MovedOutOfBones(vec3(middle), Sunken * middle.w), middle.w);
            const float height = std::copysign(std::pow(std::abs(up), fan.fullness), up) * middle.w;
            part.mesh.points.push_back(vec3(middle) + slope(across, along) * height);
            part.paint.push_back(TendonColor(share));
            part.fibres.push_back(widest * across);
        }
    }
    part.mesh.CloseRings(uint32_t(fan.around));
    return part;
}

} // namespace Drawing
