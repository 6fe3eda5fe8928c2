/*
 * Builds a closed muscle from a few lines of fibres, as rings of points around a flat ellipse.
 * `MakeFan` first finds for each place of the middle surface how far it must move out of the
 * bones, lets `Even` spread these ways over their neighbours, and then sets both faces off from
 * the moved middle. Points, paint and fibres are filled in the same order, ring by ring, which the
 * closing of the rings relies on.
 */
#include "authoring/drawing/body/MuscleFan.h"

#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/shapes/Sheet.h"

namespace Drawing {

namespace {

/// Of a grid with so many columns: each place gets nearer to its neighbours.
void Even(std::vector<vec3>& ways, int columns, int times) {
    const int rows = int(ways.size()) / columns;
    for (int time = 0; time < times; ++time) {
        // Each pass reads from a copy, so a place never sees neighbours that this pass has already
        // changed.
        const std::vector<vec3> before = ways;
        for (int row = 0; row < rows; ++row) {
            for (int column = 0; column < columns; ++column) {
                const auto at = [&](int r, int c) {
                    return before[std::size_t(clamp(r, 0, rows - 1) * columns + clamp(c, 0, columns - 1))];
                };
                // The weights add up to 1, so an even field stays as it is: a lone way of 0.8
                // shrinks to 0.4 and gives 0.1 to each of four neighbours. At the border the
                // clamped place counts in for the missing one.
                ways[std::size_t(row * columns + column)] =
                    0.5f * at(row, column) + 0.125f * (at(row - 1, column) + at(row + 1, column) +
                                                       at(row, column - 1) + at(row, column + 1));
            }
        }
    }
}

} // namespace

Part MakeFan(std::string id, const MuscleFan& fan) {
    constexpr float Step = 0.01f, Sunken = 0.7f; // how thick it is above a bone, from its middle
    const auto at = [&](float across, float along) { return CurveAcross(fan.lines, along).At(across); };
    const auto slope = [&](float across, float along) {
        const auto apart = [](vec4 from, vec4 to) { return vec3(to) - vec3(from); };
        const vec3 wide = apart(at(max(across - Step, 0.0f), along), at(min(across + Step, 1.0f), along)),
                   ahead = apart(at(across, max(along - Step, 0.0f)), at(across, min(along + Step, 1.0f)));
        return normalize(cross(ahead, wide));
    };
    const float widest = LongestLine(fan.along + 1, fan.around / 2, [&](int line, int place) {
        return vec3(at(2 * float(place) / float(fan.around), float(line) / float(fan.along)));
    });
    // Points i and `around` - i have the same cosine and so the same place: 20 points around need
    // 11 columns.
    const int columns = fan.around / 2 + 1; // both faces share their middle
    const auto placeOf = [&](int ring, int i) {
        return vec2(0.5f + 0.5f * std::cos(2 * Pi * float(i) / float(fan.around)),
                    float(ring) / float(fan.along));
    };
    std::vector<vec3> outOfBones;
    for (int ring = 0; ring <= fan.along; ++ring) {
        for (int column = 0; column < columns; ++column) {
            const vec2 place = placeOf(ring, column);
            const vec4 middle = at(place.x, place.y);
            // Only the way is kept, not the moved point, so that evening smooths the shift and
            // leaves the form of the muscle alone.
            outOfBones.push_back(MovedOutOfBones(vec3(middle), Sunken * middle.w) - vec3(middle));
        }
    }
    Even(outOfBones, columns, fan.evened);
    Part part{{}, Tissue::Muscle, std::move(id)};
    for (int ring = 0; ring <= fan.along; ++ring) {
        const float along = float(ring) / float(fan.along);
        // The steps run from no tendon to full tendon: `tendonTo` 0.2 gives full tendon up to 0.07
        // and none from 0.2 on. The 0.01 keeps the two edges of a step apart when there is no
        // tendon, at 0 and 1.
        const float share = max(smoothstep(fan.tendonTo, 0.4f * fan.tendonTo - 0.01f, along),
                                smoothstep(fan.tendonFrom, 0.6f + 0.4f * fan.tendonFrom + 0.01f, along));
        for (int i = 0; i < fan.around; ++i) {
            const float up = std::sin(2 * Pi * float(i) / float(fan.around)), across = placeOf(ring, i).x;
            const vec4 middle = at(across, along);
            const vec3 moved =
                vec3(middle) + outOfBones[std::size_t(ring * columns + min(i, fan.around - i))];
            // The power is taken of the absolute value and the sign put back, since a negative
            // base with a broken exponent has no result. At a fullness of 0.75, a sine of 0.5
            // gives about 0.59 of the half thickness.
            const float height = std::copysign(std::pow(std::abs(up), fan.fullness), up) * middle.w;
            part.mesh.points.push_back(moved + slope(across, along) * height);
            part.paint.push_back(TendonColor(share));
            part.fibres.push_back(widest * across);
        }
    }
    part.mesh.CloseRings(uint32_t(fan.around));
    return part;
}

} // namespace Drawing
