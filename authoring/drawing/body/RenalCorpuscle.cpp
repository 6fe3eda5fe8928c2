#include "authoring/drawing/body/RenalCorpuscle.h"

#include "authoring/drawing/shapes/Hose.h"
#include "authoring/drawing/shapes/Noise.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

// The vessels come from the left, the tubule begins at the right.
constexpr vec3 VascularPole(-8.6f, 0, 0), UrinaryPole(9.4f, 0, 0);
constexpr float CapsuleRadius = 9.6f;

/// Evenly spread over a ball; `i` counts from one pole to the other.
vec3 OnBall(int i, int count) {
    const float x = 1 - 2 * (float(i) + 0.5f) / float(count), angle = 2.399963f * float(i);
    const float ring = std::sqrt(1 - x * x);
    return {x, ring * std::cos(angle), ring * std::sin(angle)};
}

/// Cells side by side: how far the surface between them is drawn in.
float Borders(float along, float around, float depth) {
    const float row = std::floor(along), shift = 0.5f * std::fmod(std::abs(row), 2.0f);
    const float place = around + shift;
    const float edge =
        min(0.5f - std::abs(along - row - 0.5f), 0.5f - std::abs(place - std::floor(place) - 0.5f));
    const float rest = 1 - Saturate(edge / 0.16f);
    return depth * rest * rest;
}

Mesh Capsule() {
    constexpr int Cells = 70;
    std::vector<vec3> nuclei;
    for (int i = 0; i < Cells; ++i)
        nuclei.push_back(OnBall(i, Cells) * CapsuleRadius);
    const auto shape = [=](vec3 p) {
        float outside = Ball(p, CapsuleRadius);
        outside = Join(outside, Rod(p, {7, 0, 0}, UrinaryPole + vec3(1.4f, 0, 0), 2.8f), 1.6f);
        float shell = Overlap(outside, -outside - 0.42f, 0.2f);
        for (const vec3& nucleus : nuclei) {
            const vec3 out = nucleus / CapsuleRadius, way = p - nucleus * 0.945f;
            const float height = dot(way, out);
            if (dot(way, way) < 4)
                shell = Join(
                    shell, Ellipsoid(vec3(length(way - out * height), height, 0), {1.0f, 0.42f, 1.0f}), 0.4f);
        }
        const float edge = 0.5f * std::sin(5 * std::atan2(p.y, p.x));
        shell = Carve(shell, Ball(p - vec3(0, 0.4f, 14.4f), 12.2f + 0.5f * edge), 0.25f);
        shell = Carve(shell, Rod(p, {-13, 0, 0}, {-6, 0, 0}, 3.5f), 0.3f);
        return Overlap(shell, p.x - UrinaryPole.x - 1.2f, 0.1f);
    };
    return Polygonise(shape, {{-11, -11, -11}, {12, 11, 11}}, 0.26f, 2);
}

/// The tuft: from the pole into one lobe after another, each of them a coil, and back.
Curve Capillary() {
    constexpr int Lobes = 21, Turns = 2, PerTurn = 7;
    constexpr float Thickness = 0.74f;
    Curve tuft{{vec4(VascularPole + vec3(0, 1.4f, 0.3f), 1.0f), vec4(-5.5f, 0.9f, 0.2f, 0.9f)}};
    for (int lobe = Lobes - 1; lobe >= 0; --lobe) {
        const vec3 out = OnBall(lobe, Lobes);
        const vec3 side = normalize(cross(out, vec3(0.3f, 0.2f, 0.9f))), up = cross(out, side);
        const vec3 middle = out * vec3(4.9f, 5.3f, 5.3f) + vec3(0.4f, 0, 0);
        for (int i = 0; i <= Turns * PerTurn; ++i) {
            const float t = float(i) / (Turns * PerTurn), angle = 2 * Pi * t * Turns + float(lobe);
            const float wide = 1.7f - 0.55f * t;
            tuft.points.push_back(vec4(middle + out * mix(-1.0f, 1.3f, t) +
                                           (side * std::cos(angle) + up * std::sin(angle)) * wide,
                                       Thickness));
        }
        tuft.points.push_back(vec4(middle * 0.45f, Thickness));
    }
    tuft.points.push_back({-5.5f, -0.9f, 0.2f, 0.8f});
    tuft.points.push_back(vec4(VascularPole + vec3(0, -1.4f, 0.3f), 0.85f));
    return tuft;
}

/// A round body. Its radii lead outwards, along and across.
Mesh Cell(vec3 middle, vec3 out, vec3 along, vec3 radii) {
    const vec3 reach = out * radii.x * 0.7f;
    const auto halfSize = [=](float t) {
        return vec2(radii.y, radii.z) * std::sqrt(1 - 0.5f * (2 * t - 1) * (2 * t - 1));
    };
    return Sweep(
        {{vec4(middle - reach, 1), vec4(middle, 1), vec4(middle + reach, 1)}},
        {.halfSize = halfSize, .widthTowards = [=](float) { return along; }, .rings = 12, .around = 16});
}

/// Cells that clasp the capillaries with their feet.
Mesh Podocytes(const Curve& tuft) {
    constexpr int Count = 34, Feet = 7;
    std::vector<vec4> pieces;
    for (int i = 0; i <= 1500; ++i)
        pieces.push_back(tuft.At(float(i) / 1500));
    const auto vessels = [&](vec3 p) {
        float nearest = 1e9f;
        for (const vec4& piece : pieces)
            nearest = min(nearest, length(p - vec3(piece)) - piece.w);
        return nearest;
    };
    Mesh cells;
    for (int i = 0; i < Count; ++i) {
        const vec3 out = OnBall(i, Count);
        if (out.x < -0.75f)
            continue; // where the vessels come in
        vec3 body = out * 9.0f;
        for (int step = 0; step < 40 && vessels(body) > 0.25f; ++step)
            body -= out * 0.15f;
        const vec3 side = normalize(cross(out, vec3(0.2f, 0.9f, 0.3f))), up = cross(out, side);
        cells.Append(Cell(body, side, up, {0.8f, 0.75f, 0.55f}));
        for (int foot = 0; foot < Feet; ++foot) {
            const float angle = 2 * Pi * (float(foot) + 0.5f * Random(i, foot, 1)) / Feet;
            const vec3 way = side * std::cos(angle) + up * std::sin(angle);
            Curve course;
            for (int step = 0; step <= 4; ++step) {
                const float t = float(step) / 4, reach = 0.4f + 1.9f * t;
                vec3 place = body + way * reach + out * 0.3f;
                for (int down = 0; down < 16 && vessels(place) > 0.06f; ++down)
                    place -= out * 0.12f;
                course.points.push_back(vec4(place, mix(0.27f, 0.1f, t)));
            }
            cells.Append(Tube(course, 16, 8));
        }
    }
    return cells;
}

Hose Arteriole(const Curve& path, float wall) {
    // Its muscle cells lie around it.
    return {.path = path, .wall = wall, .rings = 150, .around = 28, .relief = [](float t, float angle) {
                return 0.11f * (0.5f + 0.5f * std::sin(t * 105 + 0.9f * std::sin(angle)));
            }};
}

/// A wall of cells around the lumen.
Hose Tubule(const Curve& path, float wall, float cells) {
    return {.path = path, .wall = wall, .rings = 260, .around = 108, .relief = [cells](float t, float angle) {
                return Borders(t * cells, angle / (2 * Pi) * 9, 0.11f);
            }};
}

struct Place {
    vec3 middle, out, along;
};

/// Round cells in rows on a curved sheet.
Mesh Cells(const std::function<Place(vec2 at)>& place, int columns, int rows, vec3 radii) {
    Mesh cells;
    for (int i = 0; i < columns * rows; ++i) {
        const int row = i / columns;
        const Place cell = place({(float(i % columns) + 0.5f * float(row % 2)) / float(columns),
                                  (float(row) + 0.5f) / float(rows)});
        cells.Append(Cell(cell.middle, cell.out, cell.along, radii * (0.9f + 0.2f * Random(i, row, 3))));
    }
    return cells;
}

/// Muscle cells filled with grains, in the wall of the vessel that enters.
Mesh JuxtaglomerularCells(const Curve& afferent) {
    const auto place = [&](vec2 at) {
        const float t = mix(0.16f, 0.46f, at.y), angle = 2 * Pi * at.x;
        const vec3 along = afferent.Direction(t), side = normalize(cross(along, vec3(0, 0, 1)));
        const vec3 out = side * std::cos(angle) + cross(along, side) * std::sin(angle);
        return Place{vec3(afferent.At(t)) + out * (afferent.At(t).w + 0.12f), out, along};
    };
    return Cells(place, 8, 4, {0.5f, 0.5f, 0.6f});
}

/// Where the distal tubule touches the vessels, its cells stand close together.
Mesh MaculaDensa() {
    const auto place = [](vec2 at) {
        const float angle = mix(-1.0f, 1.0f, at.x);
        const vec3 out(std::cos(angle), std::sin(angle), 0);
        return Place{vec3(-12.7f, -0.1f, mix(3.3f, -2.6f, at.y)) + out * 2.0f, out, vec3(0, 0, 1)};
    };
    return Cells(place, 6, 8, {0.62f, 0.4f, 0.42f});
}

/// Between the vessels, before they enter.
Mesh Mesangium() {
    const auto place = [](vec2 at) {
        const float angle = 2 * Pi * at.x;
        return Place{vec3(mix(-9.4f, -8.2f, at.y), 0.7f * std::cos(angle), 0.4f + 1.3f * std::sin(angle)),
                     normalize(vec3(0.3f, std::cos(angle), std::sin(angle))), vec3(1, 0, 0)};
    };
    return Cells(place, 6, 3, {0.45f, 0.4f, 0.42f});
}

Mesh BrushBorder(Curve tubule) {
    tubule.points.back().z += 0.15f; // stands out of the cut
    for (vec4& point : tubule.points)
        point.w -= 0.9f;
    const auto bristles = [](float, float angle) { return 0.12f * (0.5f + 0.5f * std::sin(angle * 30)); };
    return MakeHose(
        {.path = tubule, .wall = 0.5f, .rings = 160, .around = 150, .from = 0.02f, .relief = bristles});
}

} // namespace

Parts MakeRenalCorpuscle() {
    const Curve tuft = Capillary();
    const Curve afferent{{vec4(VascularPole + vec3(1.2f, 1.3f, 0.3f), 1.2f),
                          {-9.8f, 2.4f, 0.4f, 1.45f},
                          {-11.6f, 4.9f, 0.8f, 1.6f},
                          {-13.8f, 7.2f, 1.4f, 1.65f},
                          {-16, 8.8f, 2.4f, 1.65f}}};
    const Curve efferent{{vec4(VascularPole + vec3(1.2f, -1.3f, 0.3f), 1.0f),
                          {-9.8f, -2.3f, 0.4f, 1.1f},
                          {-11.6f, -4.8f, 0.8f, 1.15f},
                          {-13.4f, -7.6f, 1.4f, 1.15f},
                          {-15, -10.4f, 2.4f, 1.15f}}};
    const Curve distal{{{-12.6f, -0.1f, 3.4f, 2.35f},
                        {-12.7f, -0.1f, 0.4f, 2.35f},
                        {-13.2f, -0.2f, -3.4f, 2.3f},
                        {-15, -1.4f, -6.8f, 2.2f},
                        {-18, -4, -7.6f, 2.2f}}};
    const Curve proximal{{vec4(UrinaryPole + vec3(1.0f, 0, 0), 2.75f),
                          {13.2f, 0.6f, -1.4f, 2.6f},
                          {14.6f, 4.4f, -4, 2.5f},
                          {12.6f, 9.0f, -5.6f, 2.5f},
                          {8, 12.2f, -5.4f, 2.5f},
                          {3.6f, 13.4f, -2.4f, 2.5f},
                          {2, 13.4f, 2, 2.5f},
                          {2, 13.3f, 5, 2.5f}}};
    const Mesh pieces[] = {Capsule(),
                           Tube(tuft, 2600, 12),
                           Podocytes(tuft),
                           MakeHose(Arteriole(afferent, 0.5f)),
                           MakeHose(Arteriole(efferent, 0.35f)),
                           JuxtaglomerularCells(afferent),
                           MakeHose(Tubule(distal, 0.75f, 9)),
                           MaculaDensa(),
                           Mesangium(),
                           MakeHose(Tubule(proximal, 1.0f, 16)),
                           BrushBorder(proximal)};
    const mat4 tilt = glm::rotate(glm::rotate(mat4(1), glm::radians(8.0f), vec3(1, 0, 0)),
                                  glm::radians(10.0f), vec3(0, 1, 0));
    Parts parts;
    int number = 12001000;
    for (const Mesh& piece : pieces) // bone is followed closely enough for their small cells
        parts.push_back({piece.Transformed(tilt), Tissue::Bone, "MI" + std::to_string(++number)});
    return parts;
}

} // namespace Drawing
