/*
 * Measures the shapes of joints on plain lists of vertices. Places picks the parts of one side and
 * the midline and gives their vertices, thinned out or parted into pieces. The free functions then
 * find the surface that faces another part, and from it the point around which a bone's head
 * turns.
 */
#include "authoring/body/JointFit.h"

#include "authoring/body/Sides.h"
#include <algorithm>
#include <limits>
#include <map>
#include <numeric>

using namespace Engine;

namespace Content {

std::vector<MeshRef> Places::MeshesOf(const std::vector<PartChoice>& choices) const {
    std::vector<MeshRef> all;
    for (const SourceItem& item : _source.Items()) {
        // An empty side takes the parts of both.
        const bool isHere = _side.empty() || item.id[SidePlace] == _side[0] || item.id[SidePlace] == Midline;
        if (!isHere || !item.IsPart() ||
            std::ranges::none_of(choices, [&](const PartChoice& choice) { return choice.Holds(item); }))
            continue;
        const std::vector<MeshRef> own = ShapesOf(item.id, _shapes);
        all.insert(all.end(), own.begin(), own.end());
    }
    return all;
}

PlaceList Places::Of(const std::vector<PartChoice>& choices) const {
    constexpr std::size_t Most = 3000;
    PlaceList all, some;
    for (const MeshRef& mesh : MeshesOf(choices)) {
        for (const MeshVertex& vertex : mesh->Vertices())
            all.push_back(vertex.position);
    }
    // Rounds up, so that no more than Most are left: 7000 vertices give a step of 3 and 2334
    // places.
    const std::size_t step = all.size() / Most + 1;
    for (std::size_t i = 0; i < all.size(); i += step)
        some.push_back(all[i]);
    return some;
}

std::vector<PlaceList> Places::PiecesOf(const std::vector<PartChoice>& choices) const {
    constexpr std::size_t Fewest = 10; // vertices
    std::vector<PlaceList> pieces;
    for (const MeshRef& mesh : MeshesOf(choices)) {
        // A union-find: each vertex points towards the one that stands for its piece, and the
        // three corners of a triangle are joined. Pieces hang together by shared vertex indices;
        // equal positions alone don't join them.
        std::vector<std::uint32_t> first(mesh->Vertices().size()); // of its piece, or nearer to that
        std::iota(first.begin(), first.end(), 0u);
        const auto find = [&](std::uint32_t vertex) {
            while (first[vertex] != vertex)
                vertex = first[vertex] = first[first[vertex]];
            return vertex;
        };
        const std::vector<std::uint32_t>& corners = mesh->Levels().front().corners;
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
            for (std::size_t other = i + 1; other < i + 3; ++other)
                first[find(corners[other])] = find(corners[i]);
        }
        std::map<std::uint32_t, PlaceList> byFirst;
        for (std::uint32_t i = 0; i < first.size(); ++i)
            byFirst[find(i)].push_back(mesh->Vertices()[i].position);
        for (auto& [vertex, places] : byFirst) {
            // This also drops vertices that no triangle uses, as they are pieces of one.
            if (places.size() >= Fewest)
                pieces.push_back(std::move(places));
        }
    }
    return pieces;
}

Box BoundsOf(const PlaceList& places) {
    Box bounds;
    for (const Vector3& place : places)
        bounds.Add(place);
    return bounds;
}

Vector3 MiddleOf(const PlaceList& places) {
    // An empty list gives zero, as nothing is divided then.
    Vector3 sum(0);
    for (const Vector3& place : places)
        sum += place / float(places.size());
    return sum;
}

float SquaredDistance(const Vector3& place, const PlaceList& others) {
    // Stays at this value when there are no others.
    float nearest = std::numeric_limits<float>::max();
    for (const Vector3& other : others) {
        const Vector3 way = other - place;
        nearest = std::min(nearest, glm::dot(way, way));
    }
    return nearest;
}

PlaceList NearestTo(const PlaceList& places, const PlaceList& others) {
    constexpr float Room = 0.007f;
    constexpr std::size_t Fewest = 12;
    std::vector<std::pair<float, Vector3>> byDistance;
    for (const Vector3& place : places)
        byDistance.push_back({std::sqrt(SquaredDistance(place, others)), place});
    std::ranges::sort(byDistance, {}, [](const auto& one) { return one.first; });
    PlaceList nearest;
    for (const auto& [distance, place] : byDistance) {
        // With the nearest at 2 mm, all up to 9 mm are taken, and further ones until there are
        // twelve. A list of fewer than twelve comes back whole, sorted by distance.
        if (nearest.size() >= Fewest && distance > byDistance.front().first + Room)
            break;
        nearest.push_back(place);
    }
    return nearest;
}

float DistanceToLine(const Vector3& place, const Vector3& from, const Vector3& to) {
    const Vector3 way = to - from;
    // The clamp makes the line end at both points. Where they are the same, the lower limit avoids
    // a division by zero and the distance to `from` results.
    const float share = glm::dot(place - from, way) / std::max(glm::dot(way, way), 1e-9f);
    return glm::distance(place, from + std::clamp(share, 0.0f, 1.0f) * way);
}

Vector3 MiddleOfHead(const PlaceList& bone, const PlaceList& socket, const Vector3& axis) {
    const PlaceList surface = NearestTo(bone, socket);
    const Vector3 middle = MiddleOf(surface);
    if (axis == Vector3(0))
        return middle;
    // The circle around the axis that comes nearest to the surface: x² + y² = 2ax + 2by + c.
    const Vector3 direction = glm::normalize(axis);
    // Any direction not nearly parallel to the axis will do; a parallel one would give a cross
    // product of zero.
    const Vector3 beside = std::abs(direction.y) < 0.9f ? Vector3(0, 1, 0) : Vector3(1, 0, 0);
    const Vector3 x = glm::normalize(glm::cross(direction, beside)), y = glm::cross(direction, x);
    // Normal equations of a least squares fit. Values relative to `middle` are small, and their
    // products smaller still, hence the double precision.
    glm::dmat3 sums(0);
    glm::dvec3 right(0);
    for (const Vector3& place : surface) {
        const glm::dvec3 row(glm::dot(place - middle, x), glm::dot(place - middle, y), 1);
        sums += glm::outerProduct(row, row);
        right += row * (row.x * row.x + row.y * row.y);
    }
    // Places in one line, or fewer than three, fix no circle.
    if (std::abs(glm::determinant(sums)) < 1e-18)
        return middle;
    const glm::dvec3 solved = glm::inverse(sums) * right;
    // The solution holds 2a and 2b, so half of it is the center, as seen from `middle`.
    const Vector2 center(solved.x / 2, solved.y / 2);
    constexpr float Largest = 0.035f; // of all heads; a flat surface gives no circle
    // Moves across the axis alone; along it, the result stays level with the surface's middle.
    return glm::length(center) > Largest ? middle : middle + x * center.x + y * center.y;
}

} // namespace Content
