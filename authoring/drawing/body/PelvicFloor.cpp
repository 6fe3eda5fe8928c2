#include "authoring/drawing/body/PelvicFloor.h"

#include "authoring/drawing/shapes/Leaf.h"

namespace Drawing {

namespace {

/// From one edge to the other; `sag` is how far the middle hangs down.
Mesh Between(const Curve& outer, const Curve& inner, float sag, float thickness) {
    const auto surface = [&](vec2 at) {
        const vec3 p = mix(vec3(outer.At(at.y)), vec3(inner.At(at.y)), at.x);
        return p - vec3(0, sag * std::sin(at.x * Pi), 0);
    };
    return Leaf(surface, thickness, 8, 22);
}

/// From the pubis along the side wall to the spine of the ischium.
const Curve SideWall{{{0.9f, 88.2f, 3.7f, 0},
                      {2.6f, 89.4f, 3.3f, 0},
                      {4.3f, 90.0f, 1.4f, 0},
                      {4.9f, 90.1f, -1.2f, 0},
                      {4.9f, 89.9f, -3.4f, 0},
                      {4.9f, 89.5f, -5.5f, 0}}};
/// Past the openings for urethra and bowel to the tailbone.
const Curve Slit{{{0.7f, 86.9f, 3.5f, 0},
                  {1.0f, 86.0f, 1.6f, 0},
                  {1.15f, 85.2f, -0.8f, 0},
                  {1.25f, 84.8f, -3.2f, 0},
                  {0.75f, 85.1f, -5.1f, 0},
                  {0.10f, 86.4f, -6.4f, 0}}};

const Curve SpineOfIschium{{{4.8f, 90.0f, -5.3f, 0}, {4.8f, 89.3f, -5.1f, 0}}};
const Curve Tailbone{{{1.9f, 90.6f, -7.6f, 0}, {0.6f, 86.8f, -6.2f, 0}}};

/// Around the last piece of the bowel, and held by the tailbone.
Mesh Sphincter() {
    constexpr vec3 Middle(0, 83.8f, -3.9f), ToTail(0, 85.7f, -5.9f);
    constexpr float Radius = 1.32f;
    constexpr int Pieces = 24;
    const vec3 axis = normalize(vec3(0, 2.0f, 0.75f)), side(1, 0, 0), back = cross(side, axis);
    Curve ring;
    for (int i = 0; i <= Pieces; ++i) {
        const float angle = 2 * Pi * float(i) / Pieces;
        ring.points.push_back(vec4(Middle + (side * std::cos(angle) + back * std::sin(angle)) * Radius, 0));
    }
    const auto size = [](float) { return vec2(0.95f, 0.26f); };
    Mesh mesh = Sweep(ring, {size, [=](float) { return axis; }, 60, 14, 2.4f});
    mesh.Append(Tube(
        {{vec4(Middle + vec3(0, 0.5f, -1.0f), 0.50f), vec4(0, 84.9f, -5.2f, 0.40f), vec4(ToTail, 0.22f)}}, 12,
        10));
    return mesh;
}

} // namespace

Parts MakePelvicFloor() {
    Parts parts;
    AppendPair(parts, {Between(SideWall, Slit, 0.5f, 0.3f), Tissue::Muscle, "03520120"});
    AppendPair(parts, {Between(SpineOfIschium, Tailbone, 0, 0.32f), Tissue::Muscle, "03520130"});
    parts.push_back({Sphincter(), Tissue::Muscle, "03530010"});
    return parts;
}

} // namespace Drawing
