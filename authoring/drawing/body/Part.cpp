/*
 * Makes ids for parts, joins them, and moves, mirrors and paints them. Mirroring is just a
 * transformation that negates x, so moved parts and pairs share one path, landmarks included.
 * Paint and fibres belong to mesh points by index, so they have to keep the points' order.
 */
#include "authoring/drawing/body/Part.h"

#include "authoring/drawing/shapes/Parallel.h"

#include <glm/gtc/matrix_transform.hpp>

#include <iterator>

namespace Drawing {

namespace {

// Turns "03520120" on the left into "03510120" on the right.
constexpr std::size_t SideDigit = 3;

mat4 Mirror() { return glm::scale(mat4(1), vec3(-1, 1, 1)); }

Landmark Transformed(Landmark landmark, const mat4& matrix) {
    landmark.from = vec3(matrix * vec4(landmark.from, 1));
    landmark.to = vec3(matrix * vec4(landmark.to, 1));
    // With 0 as fourth component a shift doesn't change the direction, and a zero one still means
    // all around.
    landmark.facing = vec3(matrix * vec4(landmark.facing, 0));
    return landmark;
}

} // namespace

// Both 100 and 190 end as "0190", so one group can't use the two together. Numbers have to lie
// between 0 and 9999, as the leading 1 that keeps the zeros is cut off.
std::string PartId(std::string_view group, int number) {
    const int own = number % 100 == 0 ? number + 90 : number; // groups alone end with two zeros
    return std::string(group) + std::to_string(10000 + own).substr(1);
}

void Append(Parts& parts, Parts more) {
    parts.insert(parts.end(), std::make_move_iterator(more.begin()), std::make_move_iterator(more.end()));
}

void Append(Part& part, const Part& more) {
    part.mesh.Append(more.mesh);
    part.paint.insert(part.paint.end(), more.paint.begin(), more.paint.end());
    part.fibres.insert(part.fibres.end(), more.fibres.begin(), more.fibres.end());
}

void Append(std::vector<Landmark>& landmarks, const std::vector<Landmark>& more) {
    landmarks.insert(landmarks.end(), more.begin(), more.end());
}

Part Transformed(Part part, const mat4& matrix) {
    part.mesh = part.mesh.Transformed(matrix);
    for (Landmark& landmark : part.landmarks)
        landmark = Transformed(landmark, matrix);
    return part;
}

std::vector<Landmark> OnBothSides(const std::vector<Landmark>& left) {
    std::vector<Landmark> all = left;
    for (const Landmark& landmark : left) {
        if (landmark.from.x != 0 || landmark.to.x != 0)
            all.push_back(Transformed(landmark, Mirror()));
    }
    return all;
}

std::vector<Landmark> Along(const Curve& curve, std::size_t first, std::size_t last, std::string_view region,
                            float reach, vec3 facing) {
    std::vector<Landmark> pieces;
    for (std::size_t i = first; i < last; ++i)
        pieces.push_back({region, vec3(curve.points[i]), vec3(curve.points[i + 1]), reach, facing});
    return pieces;
}

void Paint(Part& part, const std::function<vec4(vec3 p)>& colorAt) {
    // Gets its full size first, since the calls may run side by side and each writes only its own
    // element. `colorAt` has to allow for that.
    part.paint.resize(part.mesh.points.size());
    Parallel(int(part.paint.size()),
             [&](int i) { part.paint[std::size_t(i)] = colorAt(part.mesh.points[std::size_t(i)]); });
}

vec4 TendonColor(float share) {
    constexpr float Least = 0.005f;
    return {0.867f, 0.824f, 0.749f, mix(Least, 0.88f, Saturate(share))};
}

// `left` must not be an element of `parts`: the first push_back may move the list's storage, and
// `left` is read again after it. An id is either empty or has at least four characters.
void AppendPair(Parts& parts, const Part& left) {
    parts.push_back(left);
    Part right = Transformed(left, Mirror());
    if (!right.id.empty())
        right.id[SideDigit] = '1';
    parts.push_back(std::move(right));
}

} // namespace Drawing
