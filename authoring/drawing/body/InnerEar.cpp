#include "authoring/drawing/body/InnerEar.h"

#include "authoring/drawing/shapes/Polygoniser.h"

namespace Drawing {

namespace {

// In the head's space. The petrous bone runs outwards and to the back.
constexpr vec3 Vestibule(3.95f, -4.62f, -1.02f);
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
/// front, side by side; the level one rises a little to there.
Mesh Canals() {
    constexpr vec3 Up(0, 1, 0);
    const vec3 aside = normalize(AlongBone + 0.3f * AcrossBone);
    const struct {
        vec3 from, outward, toBulge;
    } hoops[] = {{{0, 0.05f, 0}, Up, AcrossBone},                               // upper
                 {{0, 0, 0}, AlongBone, -Up},                                   // hind
                 {{0, 0, 0}, aside, normalize(cross(aside, Up) + 0.35f * Up)}}; // nearly level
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

// The eardrum closes the outer canal. From there the ossicles lead to the vestibule's window.
constexpr vec3 Drum(4.75f, -4.92f, -0.53f), DrumFacing(0.93f, -0.3f, 0.2f), Navel = Drum - 0.1f * DrumFacing;
constexpr vec3 HeadOfHammer(4.60f, -4.34f, -0.47f), Anvil(4.57f, -4.32f, -0.67f),
    Joint(4.31f, -4.88f, -0.74f);

/// Drawn inwards by the hammer's handle.
Mesh Eardrum() {
    constexpr float Radius = 0.34f, HalfThickness = 0.014f;
    constexpr int Around = 28, Rings = 4;
    const vec3 out = normalize(DrumFacing), up = normalize(vec3(0, 1, 0) - out * out.y),
               aside = cross(up, out);
    Mesh drum;
    for (const float face : {HalfThickness, -HalfThickness}) {
        const uint32_t middle = uint32_t(drum.points.size());
        drum.points.push_back(Navel + out * face);
        for (int ring = 1; ring <= Rings; ++ring) {
            const float reach = float(ring) / Rings;
            for (int i = 0; i < Around; ++i) {
                const float angle = 2 * Pi * float(i) / Around;
                drum.points.push_back(mix(Navel, Drum, std::pow(reach, 1.4f)) + out * face +
                                      (up * std::cos(angle) + aside * std::sin(angle)) * Radius * reach);
            }
        }
        const auto at = [&](int ring, int i) {
            return ring == 0 ? middle : middle + 1 + uint32_t((ring - 1) * Around + i % Around);
        };
        const auto add = [&](uint32_t a, uint32_t b, uint32_t c) {
            drum.triangles.push_back(face > 0 ? glm::uvec3(a, c, b) : glm::uvec3(a, b, c));
        };
        for (int ring = 0; ring < Rings; ++ring) {
            for (int i = 0; i < Around; ++i) {
                add(at(ring, i), at(ring + 1, i), at(ring + 1, i + 1));
                if (ring > 0)
                    add(at(ring, i), at(ring + 1, i + 1), at(ring, i + 1));
            }
        }
    }
    const uint32_t half = uint32_t(drum.points.size()) / 2, rim = 1 + (Rings - 1) * Around;
    for (uint32_t i = 0; i < Around; ++i) {
        const uint32_t a = rim + i, b = rim + (i + 1) % Around;
        drum.triangles.push_back({a, half + b, half + a});
        drum.triangles.push_back({a, b, half + b});
    }
    drum.SmoothNormals();
    return drum;
}

/// A round head, and a handle that is fused with the eardrum.
float Hammer(vec3 p) {
    const vec3 end = Navel - 0.04f * DrumFacing, knob = end + vec3(0.13f, 0.24f, 0.03f); // at the upper edge
    const float handle = Rod(p, knob, end, 0.05f, 0.035f);
    return Join(Join(Ellipsoid(p - HeadOfHammer, {0.115f, 0.14f, 0.12f}),
                     Rod(p, HeadOfHammer, knob, 0.08f, 0.045f), 0.05f),
                handle, 0.04f);
}

/// Its long leg runs down beside the hammer's handle and bends to the stirrup.
float AnvilBone(vec3 p) {
    const vec3 knee = Joint + vec3(0.13f, 0, 0.03f);
    const float legs = min(min(Rod(p, Anvil, knee, 0.075f, 0.035f), Rod(p, knee, Joint, 0.035f, 0.04f)),
                           Rod(p, Anvil, Anvil + vec3(0.05f, 0.0f, -0.3f), 0.085f, 0.045f));
    const float body = Ellipsoid(p - Anvil, {0.1f, 0.13f, 0.12f});
    return Carve(Join(body, legs, 0.06f), Ellipsoid(p - HeadOfHammer, {0.12f, 0.145f, 0.125f}), 0.02f);
}

/// Two legs on a plate, which closes the window.
Mesh Stirrup() {
    const vec3 away = normalize(Joint - Vestibule), window = Vestibule + 0.17f * away,
               along = normalize(cross(away, AlongBone));
    const auto at = [&](float aside, float height, float radius) {
        return vec4(mix(window, Joint, height) + along * aside, radius);
    };
    Mesh bone = Tube({{at(-0.13f, 0.05f, 0.028f), at(-0.125f, 0.35f, 0.026f), at(-0.08f, 0.68f, 0.026f),
                       at(0, 0.85f, 0.035f), at(0.08f, 0.68f, 0.026f), at(0.125f, 0.35f, 0.026f),
                       at(0.13f, 0.05f, 0.028f)}},
                     24, 8);
    bone.Append(Tube({{at(0, 0.8f, 0.045f), at(0, 0.95f, 0.045f)}}, 4, 8));
    const auto size = [](float t) {
        return vec2(0.085f * std::sqrt(max(1 - (2 * t - 1) * (2 * t - 1), 0.05f)), 0.02f);
    };
    const auto width = [&](float) { return normalize(cross(along, away)); };
    bone.Append(Sweep({{at(-0.16f, 0.02f, 0), at(0.16f, 0.02f, 0)}},
                      {.halfSize = size, .widthTowards = width, .rings = 10, .around = 8}));
    return bone;
}

Mesh Ossicle(const Shape& shape, vec3 middle) {
    constexpr float Cell = 0.04f, Reach = 0.6f;
    Mesh bone = Polygonise(shape, {middle - Reach, middle + Reach}, Cell);
    bone.DropCrumbs();
    return bone;
}

} // namespace

Parts MakeInnerEars() {
    Parts parts;
    for (const auto& [mesh, id] :
         {std::pair{Cochlea(), "14120110"}, std::pair{Canals(), "14120120"}, std::pair{Eardrum(), "14120130"},
          std::pair{Ossicle(Hammer, mix(HeadOfHammer, Navel, 0.5f)), "14120140"},
          std::pair{Ossicle(AnvilBone, Anvil), "14120150"}, std::pair{Stirrup(), "14120160"}}) {
        Part part{mesh, Tissue::Organ, id};
        for (vec3& point : part.mesh.points)
            point += HeadAt;
        AppendPair(parts, part);
    }
    return parts;
}

} // namespace Drawing
