#include "authoring/drawing/body/PelvicFloor.h"

#include "authoring/drawing/body/MuscleFan.h"
#include "authoring/drawing/shapes/Leaf.h"

namespace Drawing {

namespace {

/// A funnel that hangs from the pubis and the side wall: its first fibres run past urethra and bowel and meet
/// behind these, its last ones run from the spine of the ischium to the tailbone.
const MuscleFan LevatorAni{.lines = {{{{0.95f, 87.1f, 3.7f, 0.15f},
                                       {1.25f, 86.0f, 1.7f, 0.30f},
                                       {1.7f, 85.7f, -0.8f, 0.34f},
                                       {2.0f, 86.3f, -3.2f, 0.36f},
                                       {1.3f, 87.0f, -4.95f, 0.32f},
                                       {0.0f, 87.15f, -5.45f, 0.26f}}},
                                     {{{1.7f, 88.3f, 3.8f, 0.10f},
                                       {2.4f, 87.0f, 1.7f, 0.17f},
                                       {2.8f, 86.8f, -0.9f, 0.18f},
                                       {2.6f, 87.7f, -3.5f, 0.20f},
                                       {1.45f, 88.0f, -5.25f, 0.20f},
                                       {0.0f, 88.2f, -5.65f, 0.16f}}},
                                     {{{2.9f, 89.6f, 3.2f, 0.08f},
                                       {3.4f, 88.6f, 0.9f, 0.15f},
                                       {3.6f, 88.2f, -1.6f, 0.16f},
                                       {3.0f, 88.6f, -4.0f, 0.16f},
                                       {1.6f, 89.0f, -5.6f, 0.16f},
                                       {0.2f, 89.3f, -5.95f, 0.12f}}},
                                     {{{4.3f, 90.2f, 0.9f, 0.08f},
                                       {4.1f, 89.3f, -1.0f, 0.15f},
                                       {3.9f, 89.0f, -3.0f, 0.16f},
                                       {3.2f, 89.4f, -4.8f, 0.16f},
                                       {1.8f, 89.8f, -6.1f, 0.15f},
                                       {0.5f, 90.05f, -6.6f, 0.12f}}},
                                     {{{4.75f, 90.0f, -2.2f, 0.08f},
                                       {4.35f, 89.6f, -3.1f, 0.14f},
                                       {3.95f, 89.6f, -4.2f, 0.15f},
                                       {3.2f, 90.0f, -5.5f, 0.15f},
                                       {2.0f, 90.4f, -6.7f, 0.14f},
                                       {0.7f, 90.5f, -7.2f, 0.10f}}},
                                     {{{4.95f, 89.45f, -4.75f, 0.08f}, // along the coccygeus
                                       {4.35f, 89.7f, -5.25f, 0.13f},
                                       {3.75f, 90.1f, -5.7f, 0.14f},
                                       {2.9f, 90.6f, -6.3f, 0.14f},
                                       {1.95f, 90.95f, -7.0f, 0.13f},
                                       {0.95f, 91.1f, -7.7f, 0.10f}}}},
                           .along = 26,
                           .around = 28};

/// From the spine of the ischium to the edges of sacrum and tailbone.
const MuscleFan Coccygeus{
    .lines = {{{{5.1f, 89.95f, -4.85f, 0.10f}, {3.7f, 91.1f, -6.2f, 0.22f}, {2.0f, 93.1f, -8.7f, 0.10f}}},
              {{{5.1f, 89.65f, -4.95f, 0.12f}, {3.4f, 90.6f, -6.35f, 0.26f}, {1.4f, 92.0f, -8.1f, 0.12f}}},
              {{{5.0f, 89.35f, -4.95f, 0.10f}, {3.2f, 90.1f, -6.1f, 0.20f}, {1.0f, 91.1f, -7.65f, 0.10f}}}},
    .tendonTo = 0.2f,
    .tendonFrom = 0.9f,
    .along = 12};

/// Around the anal canal, from the levator's sling down to the skin; a cord holds it to the tailbone.
Part Sphincter() {
    constexpr float Thickness = 0.72f;
    constexpr int Columns = 40, Rows = 12;
    static const Curve canal{{{0, 87.2f, -3.25f, 1.45f}, // to the middle of the muscle's wall
                              {0, 86.8f, -3.30f, 1.56f},
                              {0, 86.0f, -3.55f, 1.52f},
                              {0, 85.0f, -3.98f, 1.42f},
                              {0, 84.2f, -4.30f, 1.28f},
                              {0, 83.9f, -4.42f, 1.14f}}};
    const auto wall = [](vec2 at) {
        const vec4 middle = canal.At(at.y);
        const vec3 side(1, 0, 0), back = cross(side, canal.Direction(at.y));
        const float angle = 2 * Pi * at.x;
        return vec3(middle) + (side * std::cos(angle) + back * std::sin(angle)) * middle.w;
    };
    Part part{RingLeaf(wall, Thickness, Columns, Rows), Tissue::Muscle, "03530010"};
    for (const vec3& p : part.mesh.points) // they run along the ring
        part.fibres.push_back(90 - p.y);
    part.mesh.Append(
        Tube({{{0, 86.6f, -5.2f, 0.38f}, {0, 88.2f, -5.95f, 0.30f}, {0, 89.8f, -6.4f, 0.22f}}}, 10, 10));
    for (std::size_t i = part.fibres.size(); i < part.mesh.points.size(); ++i) // and along the cord
        part.fibres.push_back(part.mesh.points[i].x + 1);
    return part;
}

} // namespace

Parts MakePelvicFloor() {
    Parts parts;
    AppendPair(parts, MakeFan("03520120", LevatorAni));
    AppendPair(parts, MakeFan("03520130", Coccygeus));
    parts.push_back(Sphincter());
    return parts;
}

} // namespace Drawing
