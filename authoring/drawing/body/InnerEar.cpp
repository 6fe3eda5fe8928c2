#include "authoring/drawing/body/InnerEar.h"

namespace Drawing {

namespace {

// In the head's space. The petrous bone runs outwards and to the back.
constexpr vec3 Vestibule(3.80f, -4.32f, -0.90f);
const vec3 AlongBone = normalize(vec3(0.85f, 0, -0.52f)), AcrossBone(-AlongBone.z, 0, AlongBone.x);

/// Two and a half turns, ever narrower, whose tip looks outwards and to the front. The first one leaves the
/// vestibule forwards and down.
Mesh Cochlea() {
    constexpr float Turns = 2.4f, Height = 0.46f, Reach = 0.36f, Apart = 0.46f;
    const vec3 axis = normalize(AcrossBone - vec3(0, 0.35f, 0)),
               aside = normalize(AlongBone - axis * dot(AlongBone, axis)), down = cross(aside, axis);
    const vec3 base = Vestibule - aside * Apart + axis * 0.05f;
    const float first = std::acos(Reach / Apart); // runs on from the vestibule without a bend
    Curve course{{vec4(Vestibule, 0.12f)}};
    constexpr int Pieces = 48;
    for (int i = 0; i <= Pieces; ++i) {
        const float t = float(i) / Pieces, angle = 2 * Pi * Turns * t + first;
        const float reach = mix(Reach, 0.045f, std::pow(t, 0.85f));
        course.points.push_back(
            vec4(base + axis * Height * t + (aside * std::cos(angle) + down * std::sin(angle)) * reach,
                 mix(0.112f, 0.055f, std::pow(t, 0.8f))));
    }
    return Tube(course, 110, 14);
}

/// Three hoops at right angles, each with a bulge at one end. Those of the upper and the level one lie in
/// front, side by side.
Mesh Canals() {
    constexpr vec3 Up(0, 1, 0);
    const vec3 aside = normalize(AlongBone + 0.3f * AcrossBone);
    const struct {
        vec3 from, outward, toBulge;
    } hoops[] = {{{0, 0.05f, 0}, Up, AcrossBone},            // upper
                 {{0, 0, 0}, AlongBone, -Up},                // hind
                 {{0, -0.02f, 0}, aside, cross(aside, Up)}}; // level
    Mesh all = Tube({{vec4(Vestibule + vec3(-0.05f, -0.1f, 0.12f), 0.14f), vec4(Vestibule, 0.19f),
                      vec4(Vestibule + AlongBone * 0.12f, 0.15f)}},
                    10, 16);
    for (const auto& [from, outward, toBulge] : hoops) {
        Curve hoop;
        constexpr int Pieces = 20;
        for (int i = 0; i <= Pieces; ++i) {
            const float part = float(i) / Pieces, angle = glm::radians(mix(145.0f, -145.0f, part));
            const vec3 place =
                outward * (0.34f + 0.32f * std::cos(angle)) + toBulge * 0.33f * std::sin(angle);
            hoop.points.push_back(vec4(Vestibule + from + place, 0.052f + 0.062f * Hill(part, 0.1f, 0.075f)));
        }
        all.Append(Tube(hoop, 44, 10));
    }
    return all;
}

} // namespace

Parts MakeInnerEars() {
    Parts parts;
    for (const auto& [mesh, id] : {std::pair{Cochlea(), "14120110"}, std::pair{Canals(), "14120120"}}) {
        Part part{mesh, Tissue::Organ, id};
        for (vec3& point : part.mesh.points)
            point += HeadAt;
        AppendPair(parts, part);
    }
    return parts;
}

} // namespace Drawing
