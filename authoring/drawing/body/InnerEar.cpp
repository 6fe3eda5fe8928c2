#include "authoring/drawing/body/InnerEar.h"

namespace Drawing {

namespace {

// In the head's space. The petrous bone runs outwards and to the back.
constexpr vec3 Vestibule(3.80f, -4.32f, -0.90f);
const vec3 AlongBone = normalize(vec3(0.85f, 0, -0.52f)), AcrossBone(-AlongBone.z, 0, AlongBone.x);

/// Two and a half turns, ever narrower, whose tip looks outwards and to the front.
Mesh Cochlea() {
    constexpr float Turns = 2.6f, Height = 0.42f;
    const vec3 axis = normalize(AcrossBone - vec3(0, 0.35f, 0)),
               aside = normalize(cross(axis, vec3(0, 1, 0))), other = cross(axis, aside);
    const vec3 base = Vestibule + vec3(-0.28f, -0.08f, 0.30f);
    Curve course{{vec4(Vestibule, 0.13f)}};
    constexpr int Pieces = 30;
    for (int i = 0; i <= Pieces; ++i) {
        const float t = float(i) / Pieces, angle = 2 * Pi * Turns * t - 0.6f;
        const float reach = mix(0.38f, 0.07f, std::pow(t, 0.8f));
        course.points.push_back(
            vec4(base + axis * Height * t + (aside * std::cos(angle) + other * std::sin(angle)) * reach,
                 mix(0.125f, 0.06f, t)));
    }
    return Tube(course, 72, 9);
}

/// Three hoops at right angles, each with a bulge at one end.
Mesh Canals() {
    constexpr vec3 Up(0, 1, 0);
    const vec3 aside = normalize(AlongBone + 0.3f * AcrossBone);
    const struct {
        vec3 from, outward, beside;
    } hoops[] = {{{0, 0.05f, 0}, Up, AcrossBone},            // upper
                 {{0, 0, 0}, AlongBone, Up},                 // hind
                 {{0, -0.02f, 0}, aside, cross(aside, Up)}}; // level
    Mesh all = Tube({{vec4(Vestibule + vec3(-0.05f, -0.1f, 0.12f), 0.14f), vec4(Vestibule, 0.19f),
                      vec4(Vestibule + AlongBone * 0.12f, 0.15f)}},
                    10, 12);
    for (const auto& [from, outward, beside] : hoops) {
        Curve hoop;
        for (int i = 0; i <= 12; ++i) {
            const float part = float(i) / 12, angle = glm::radians(mix(-140.0f, 140.0f, part));
            const vec3 place = outward * (0.34f + 0.32f * std::cos(angle)) + beside * 0.33f * std::sin(angle);
            hoop.points.push_back(vec4(Vestibule + from + place, 0.06f + 0.06f * Hill(part, 0.1f, 0.09f)));
        }
        all.Append(Tube(hoop, 30, 8));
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
