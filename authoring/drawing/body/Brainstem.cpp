#include "authoring/drawing/body/Brainstem.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Drawing {

namespace {

float Outside(vec3 p) {
    const vec3 left = OnLeft(p);
    float stem = Rod(p, {0, -25, -0.6f}, {0, -4, -0.4f}, 4.4f, 6.4f); // medulla oblongata
    stem = Join(stem, Ellipsoid(left - vec3(3.8f, -6.6f, 3.6f), {1.5f, 3.4f, 1.6f}), 0.8f);
    stem = Join(stem, Rod(left, {1.3f, -22, 3.0f}, {1.7f, -3, 5.2f}, 1.0f, 1.5f), 0.8f);
    stem = Join(stem, Ellipsoid(p - vec3(0, 5, 2.4f), {9.0f, 7.4f, 7.2f}), 1.2f); // pons
    stem = Join(stem, Rod(left, {5.4f, 4.6f, 0.4f}, {9.0f, 4.4f, -6.0f}, 3.4f, 3.0f), 2.0f);
    stem = Join(stem, Rod(p, {0, 12, -0.8f}, {0, 24, -0.4f}, 5.6f, 5.8f), 1.5f); // midbrain
    stem = Join(stem, Rod(left, {2.4f, 11, 4.2f}, {6.0f, 24, 5.2f}, 2.7f, 3.0f), 1.4f);
    stem = Join(stem, Ball(left - vec3(2.6f, 20.4f, -5.4f), 2.5f), 0.6f);
    stem = Join(stem, Ball(left - vec3(2.3f, 15.8f, -5.4f), 2.1f), 0.6f);
    stem += 0.3f * std::exp(-p.x * p.x * 2) * Saturate(p.z); // the groove in front
    const float pons = smoothstep(8.0f, 6.5f, std::abs(p.y - 4.8f)) * smoothstep(0.0f, 3.0f, p.z);
    stem += 0.13f * pons * std::sin(p.y * 3.3f + 0.4f * std::sin(left.x)); // its fibres run across
    stem = Carve(stem, Ellipsoid(p - vec3(0, 2.6f, -8.6f), {4.6f, 9.4f, 3.8f}), 1.0f); // fourth ventricle
    const float cuts = max(max(p.y - 24.5f, -24.5f - p.y), -7.6f - p.z);
    return Overlap(stem, cuts, 0.3f);
}

/// Room for the nuclei.
float Inside(vec3 p) {
    float room = Rod(p, {0, -21.4f, -0.7f}, {0, -5, -1.0f}, 3.3f, 5.2f);
    room = Join(room, Ellipsoid(p - vec3(0, 3.4f, 0.2f), {6.4f, 7.4f, 4.6f}), 1.5f);
    room = Join(room, Rod(p, {0, 8, -1.4f}, {0, 20.4f, -1.8f}, 4.0f, 3.6f), 1.5f);
    constexpr float ThinnestWall = 0.8f;
    return Overlap(room, Outside(p) + ThinnestWall, 0.6f);
}

/// What begins or ends in the brainstem, of the left side.
struct Nucleus {
    const char* id;
    Curve course;
};

const Nucleus Nuclei[] = {
    {"MI07001003",
     {{{1.0f, 18.4f, -2.2f, 0.8f}, {1.1f, 19.8f, -2.0f, 1.0f}, {1.0f, 21.2f, -1.8f, 0.8f}}}}, // oculomotor
    {"MI07001004", {{{0.6f, 20.4f, -3.6f, 0.4f}, {0.6f, 21.8f, -3.4f, 0.45f}}}},  // its accessory one
    {"MI07001005", {{{1.0f, 15.0f, -2.6f, 0.65f}, {1.0f, 16.0f, -2.5f, 0.65f}}}}, // trochlear
    {"MI07001006",
     {{{3.0f, 9.2f, -2.6f, 0.35f}, {3.1f, 14, -2.6f, 0.35f}, {2.8f, 21, -2.6f, 0.3f}}}}, // trigeminal
    {"MI07001007", {{{3.0f, 6.6f, -1.2f, 0.8f}, {3.1f, 8.2f, -1.2f, 0.8f}}}},
    {"MI07001008", {{{4.7f, 6.4f, -0.8f, 0.85f}, {4.7f, 8.0f, -0.8f, 0.85f}}}},
    {"MI07001009",
     {{{4.5f, 4.8f, -0.8f, 0.75f},
       {4.1f, -4, -1.0f, 0.75f},
       {3.2f, -13, -1.0f, 0.7f},
       {2.5f, -22, -1.0f, 0.6f}}}},
    {"MI07001010", {{{1.2f, 2.4f, -2.8f, 0.7f}, {1.2f, 3.2f, -2.8f, 0.7f}}}},  // abducens
    {"MI07001011", {{{3.0f, 0.6f, 0.4f, 0.7f}, {3.0f, 2.4f, 0.4f, 0.8f}}}},    // facial
    {"MI07001012", {{{2.2f, 0.2f, -1.2f, 0.4f}, {2.1f, -2.6f, -1.4f, 0.4f}}}}, // salivatory
    {"MI07001013",
     {{{3.0f, -3.4f, -2.2f, 0.6f}, {3.2f, 0, -2.0f, 0.8f}, {3.2f, 3.4f, -2.0f, 0.6f}}}}, // vestibular
    {"MI07001014", {{{4.3f, -3.0f, -1.4f, 0.5f}, {4.6f, -1.2f, -1.4f, 0.6f}}}},          // cochlear
    {"MI07001015", {{{2.7f, -3, 0.6f, 0.4f}, {2.5f, -8, 0.7f, 0.45f}, {2.2f, -13, 0.6f, 0.35f}}}}, // ambiguus
    {"MI07001016",
     {{{1.4f, -5, -2.8f, 0.4f}, {1.3f, -8.6f, -2.8f, 0.5f}, {1.1f, -13, -2.6f, 0.35f}}}}, // dorsal vagal
    {"MI07001017",
     {{{2.3f, -4.4f, -2.4f, 0.4f}, {2.1f, -9, -2.4f, 0.45f}, {1.8f, -15, -2.2f, 0.35f}}}}, // solitary
    {"MI07001018",
     {{{0.6f, -4.6f, -2.2f, 0.45f}, {0.6f, -9, -2.0f, 0.5f}, {0.6f, -14, -1.6f, 0.4f}}}}, // hypoglossal
    {"MI07001019", {{{1.8f, -16, 1.0f, 0.4f}, {1.7f, -23, 0.8f, 0.4f}}}},                 // accessory
};

} // namespace

Parts MakeBrainstem() {
    const auto rightHalf = [](vec3 p) {
        return Overlap(Carve(Outside(p), Inside(p), 0.2f), p.x + 0.05f, 0.15f);
    };
    const Mesh right = Polygonise(rightHalf, {{-13, -25.5f, -9}, {0.5f, 25.5f, 11}}, 0.28f, 2.5f);
    Parts parts = {{right.Transformed(glm::translate(mat4(1), vec3(-11, 0, 0))), Tissue::Brain, "MI07001001"},
                   {right.Mirrored(), Tissue::Brain, "MI07001002"}};
    for (const Nucleus& nucleus : Nuclei) {
        const int rings = 12 * int(nucleus.course.points.size());
        parts.push_back({Tube(nucleus.course, rings, 16), Tissue::Nerve, nucleus.id});
    }
    const mat4 turn = glm::rotate(mat4(1), glm::radians(48.0f), vec3(0, 1, 0)); // shows the inside
    for (Part& part : parts)
        part.mesh = part.mesh.Transformed(turn);
    return parts;
}

} // namespace Drawing
