/*
 * Builds a piece of bone around an upright axis: nested hollow cylinders, the cells on and between
 * them, and a lined middle canal with artery, vein and nerve. Rings and linings are distance
 * functions turned into meshes, while cells and vessels are swept along curves. The side canal's
 * constants are shared by the rings that it pierces, its lining and the vessels' branches. The
 * order in which parts are added gives them their ids, and the whole is tilted last.
 */
#include "authoring/drawing/body/Osteon.h"

#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Polygoniser.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

constexpr int Lamellae = 6;
constexpr float Top = 8, Step = 1.9f, Bottom = -12, CanalRadius = 2.7f, Thickness = 1.65f;

float OuterRadius(int lamella) { return CanalRadius + Thickness * float(lamella + 1); }

/// Each stands out of the next one.
float TopOf(int lamella) { return Top + Step * float(Lamellae - 1 - lamella); }

/// The canal through which the vessels come from the bone's surface runs from the middle to one side.
constexpr float SideCanalRadius = 1.6f, SideCanalEnd = 13.1f;
constexpr vec3 SideCanal(0, -6, 0);
// At height -6 the canal meets the third row of outer cells: 8 - 2.8 - 5.6 * 2, before their
// random shift. That row has cells at the angles 0 and 2 Pi / 14, so Pi / 14 is midway. The rows
// next to it have a cell right at this angle.
const vec3 Sideways(std::sin(Pi / 14), 0, std::cos(Pi / 14)); // between the cells

// Distance to a half-line: the clamp at 0 lets it start in the middle, so that the rings aren't
// pierced on the far side as well.
float AroundSideCanal(vec3 p) {
    const vec3 from = p - SideCanal;
    return length(from - Sideways * max(dot(from, Sideways), 0.0f));
}

/// A hollow cylinder whose fibres wind around it, the other way than in the next one.
Mesh Lamella(int index) {
    const float outer = OuterRadius(index), middle = outer - Thickness / 2, turn = index % 2 ? 2.2f : -2.2f;
    const float top = TopOf(index);
    const auto shape = [=](vec3 p) {
        // The angle's factor has to be whole, 9 for the innermost ring (4.35 * 2 = 8.7), or the
        // strands would show a seam where atan2 jumps from Pi to -Pi.
        const float strands = std::sin(std::atan2(p.x, p.z) * std::round(outer * 2) + p.y * turn);
        const float wall = std::abs(length(vec2(p.x, p.z)) - middle) - Thickness / 2 + 0.1f + 0.07f * strands;
        const float ends = std::abs(p.y - (top + Bottom) / 2) - (top - Bottom) / 2;
        return max(Plate(wall, ends, 0.4f), SideCanalRadius - AroundSideCanal(p));
    };
    const float reach = outer + 0.5f;
    return Polygonise(shape, {{-reach, Bottom - 0.5f, -reach}, {reach, top + 0.5f, reach}}, 0.28f, 2);
}

/// A flat cell in its hollow, with the fine canals that lead to the next ones.
class Cells {
public:
    enum class Links { None, ToNextRings };

    /// `place` leads from a point along the ring, one across and one above it to the osteon.
    void Add(const auto& place, Links links) {
        const auto lens = [&](float size, float above) {
            Curve along;
            for (const float t : {-1.0f, -0.5f, 0.0f, 0.5f, 1.0f})
                along.points.push_back(vec4(place(0.8f * size * t, 0, above), 1));
            // Follows an ellipse: full width at t = 0.5, and about 0.14 of it at the ends, where
            // the floor of 0.02 keeps the section from shrinking to nothing.
            const auto half = [size](float t) {
                return vec2(0.42f * size * std::sqrt(max(1 - (2 * t - 1) * (2 * t - 1), 0.02f)), 0.16f);
            };
            const vec3 across = place(0, 1, above) - place(0, 0, above);
            return Sweep(
                along,
                {.halfSize = half, .widthTowards = [=](float) { return across; }, .rings = 12, .around = 10});
        };
        // The hollow is longer and wider than the body and lies 0.16 lower, so that it shows as a
        // rim around it.
        hollows.Append(lens(1.3f, -0.08f));
        bodies.Append(lens(0.85f, 0.08f));
        if (links == Links::None)
            return;
        constexpr int Canals = 7; // on each side
        for (int i = 0; i < 2 * Canals; ++i) {
            // The whole division i / 2 gives two canals the same place along the cell, one to
            // either side. Their later points lie at 1.15 and 1.3 times that place, which fans
            // them out.
            const float along = mix(-0.85f, 0.85f, float(i / 2) / (Canals - 1)), side = i % 2 ? 1.0f : -1.0f;
            const float lean = 0.5f * (Random(i, _count, 0) - 0.5f),
                        reach = 0.6f + 0.35f * Random(i, _count, 1);
            canals.Append(Tube({{vec4(place(along, 0.15f * side, 0.0f), 0.05f),
                                 vec4(place(along * 1.15f + lean * 0.4f, 0.55f * reach * side, 0.0f), 0.04f),
                                 vec4(place(along * 1.3f + lean, reach * side, 0.0f), 0.03f)}},
                               4, 5));
        }
        ++_count;
    }

    Mesh hollows, bodies, canals;

private:
    int _count = 0;
};

Cells AllCells() {
    Cells cells;
    for (int lamella = 0; lamella + 1 < Lamellae; ++lamella) {
        const float radius = OuterRadius(lamella);
        const int around = 6 + 3 * lamella;
        // The next ring's top: these cells lie on the step between two rings, for the first one at
        // radius 4.35 and height 15.6.
        const float top = TopOf(lamella + 1);
        for (int i = 0; i < around; ++i) {
            const float start = 2 * Pi * (float(i) + 0.4f * float(lamella)) / float(around);
            cells.Add(
                [=](float along, float across, float above) {
                    // Dividing by the radius turns a length along the ring into an angle, so that
                    // cells are about equally long on narrow and wide rings.
                    const float angle = start + along / radius, far = radius + across;
                    return vec3(far * std::sin(angle), top + above, far * std::cos(angle));
                },
                Cells::Links::ToNextRings);
        }
    }
    constexpr int Rows = 4, Around = 14;
    const float radius = OuterRadius(Lamellae - 1);
    for (int i = 0; i < Rows * Around; ++i) {
        const int row = i / Around;
        const float start = 2 * Pi * (float(i % Around) + 0.5f * float(row % 2)) / Around;
        const float height = Top - 2.8f - 5.6f * float(row) + Random(i, 0, 7);
        cells.Add(
            [=](float along, float across, float above) {
                // On the outer face a cell lies upright: its width runs along the axis and its
                // thickness outwards.
                const float angle = start + along / radius, far = radius - 0.07f + above;
                return vec3(far * std::sin(angle), height + across, far * std::cos(angle));
            },
            Cells::Links::None);
    }
    return cells;
}

} // namespace

Parts MakeOsteon() {
    Parts parts;
    int number = 1001000;
    // Numbers follow the order of the calls: the rings get MI01001001 to MI01001006, the hollows
    // MI01001007. A part added in between shifts the ids of those after it.
    const auto add = [&](const Mesh& mesh, Tissue tissue) {
        parts.push_back({mesh, tissue, "MI0" + std::to_string(++number)});
    };
    for (int i = 0; i < Lamellae; ++i)
        add(Lamella(i), Tissue::Bone);
    const Cells cells = AllCells();
    add(cells.hollows, Tissue::Cartilage);
    add(cells.bodies, Tissue::Organ);
    add(cells.canals, Tissue::Organ);
    const auto lining = [](vec3 p) {
        const float wall = std::abs(length(vec2(p.x, p.z)) - CanalRadius + 0.1f) - 0.12f;
        return max(Plate(wall, std::abs(p.y - 3) - 15.8f, 0.1f), SideCanalRadius - AroundSideCanal(p));
    };
    add(Polygonise(lining, {{-4, -14, -4}, {4, 20, 4}}, 0.14f, 2), Tissue::Ligament);
    // Both have a branch in the side canal, which is seen where it leaves the bone.
    const vec3 across(Sideways.z, 0, -Sideways.x);
    // Starts inside the main vessel, so that no gap shows. Aside and radius together must stay
    // below 1.38, the inner radius of the side canal's lining: the vein has 0.65 + 0.65 = 1.3, the
    // artery 0.7 + 0.55 = 1.25.
    const auto branch = [&](vec3 start, float aside, float radius) {
        const auto at = [&](float outwards) {
            return vec4(SideCanal + Sideways * outwards + across * aside, radius);
        };
        return Tube({{vec4(start, radius), at(3), at(7), at(11), at(17)}}, 60, 16);
    };
    Mesh artery = Tube({{{-0.8f, -16, 0.7f, 0.75f},
                         {-0.9f, -4, 0.8f, 0.75f},
                         {-0.7f, 9, 0.6f, 0.75f},
                         {-0.9f, 22.5f, 0.8f, 0.7f}}},
                       70, 20);
    artery.Append(branch({-0.8f, -5, 0.7f}, -0.7f, 0.55f));
    add(artery, Tissue::Artery);
    Mesh vein = Tube({{{1.1f, -16, 0, 0.95f},
                       {1.0f, -4, -0.2f, 0.95f},
                       {1.2f, 9, 0.1f, 0.95f},
                       {1.1f, 21.5f, -0.1f, 0.9f}}},
                     70, 20);
    vein.Append(branch({1.0f, -5, -0.2f}, 0.65f, 0.65f));
    add(vein, Tissue::Vein);
    add(Tube({{{-0.6f, -16, -1.3f, 0.45f},
               {-0.4f, -4, -1.4f, 0.45f},
               {-0.7f, 9, -1.3f, 0.45f},
               {-0.5f, 23.5f, -1.4f, 0.4f}}},
             70, 14),
        Tissue::Nerve);
    const auto sideLining = [](vec3 p) {
        const float wall = std::abs(AroundSideCanal(p) - SideCanalRadius + 0.1f) - 0.12f;
        const float outwards = dot(p - SideCanal, Sideways);
        return Plate(wall, max(CanalRadius - outwards, outwards - SideCanalEnd), 0.1f);
    };
    // This box is fitted to the canal's direction, whose end lies near x = 2.9, z = 12.8. If the
    // canal is turned or made longer, the box has to follow.
    add(Polygonise(sideLining, {{-2, -8, 2}, {6, -4, 14}}, 0.14f, 2), Tissue::Ligament);
    // Comes last, as all shapes above count on an upright axis. The top leans towards +z.
    const mat4 tilt = glm::rotate(mat4(1), glm::radians(32.0f), vec3(1, 0, 0)); // shows the rings
    for (Part& part : parts)
        part.mesh = part.mesh.Transformed(tilt);
    return parts;
}

} // namespace Drawing
