#include "engine/picking/TriangleTree.h"

#include "engine/Require.h"
#include "engine/drawing/Mesh.h"

#include <utility>

// Two triangles must get exactly the same result for the edge between them.
#pragma STDC FP_CONTRACT OFF

namespace Engine {

namespace {

constexpr std::uint32_t MostInLeaf = 12; // a tree with fewer takes much more memory, and hardly less time

/// A space in which the ray is the z axis: there, a triangle is hit when it surrounds the origin. What
/// rounding does to a corner, it does in all triangles that share it.
class AlongRay {
public:
    explicit AlongRay(const Ray& ray) : _origin(ray.origin) {
        const Vector3 size = glm::abs(ray.direction);
        _z = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
        _x = (_z + 1) % 3;
        _y = (_z + 2) % 3;
        _shear = {ray.direction[_x] / ray.direction[_z], ray.direction[_y] / ray.direction[_z],
                  1 / ray.direction[_z]};
    }

    Vector3 Seen(const Vector3& point) const {
        const Vector3 way = point - _origin;
        return {way[_x] - _shear.x * way[_z], way[_y] - _shear.y * way[_z], _shear.z * way[_z]};
    }

private:
    Vector3 _origin, _shear;
    int _x, _y, _z;
};

/// Twice the area between an edge and the origin; its sign tells the side.
template <class Number> Number Side(const Vector3& from, const Vector3& to) {
    return Number(from.x) * Number(to.y) - Number(from.y) * Number(to.x);
}

/// At which distance.
std::optional<float> Meet(const Vector3& a, const Vector3& b, const Vector3& c, float furthest) {
    Vector3 sides{Side<float>(b, c), Side<float>(c, a), Side<float>(a, b)};
    if (sides.x == 0 || sides.y == 0 || sides.z == 0) // perhaps only too small for these numbers
        sides = {Side<double>(b, c), Side<double>(c, a), Side<double>(a, b)};
    if ((sides.x < 0 || sides.y < 0 || sides.z < 0) && (sides.x > 0 || sides.y > 0 || sides.z > 0))
        return std::nullopt;
    const float area = sides.x + sides.y + sides.z;
    if (area == 0) // without a surface, or seen from its edge
        return std::nullopt;
    const Vector3 weights = sides / area;
    const float distance = weights.x * a.z + weights.y * b.z + weights.z * c.z;
    return distance >= 0 && distance <= furthest ? std::optional(distance) : std::nullopt;
}

} // namespace

TriangleTree::TriangleTree(std::span<const Vector3> positions, std::span<const std::uint32_t> indices)
    : _positions(positions.begin(), positions.end()) {
    Require(indices.size() % 3 == 0, "A triangle has three corners");
    std::vector<Box> boxes;
    std::vector<std::uint32_t> triangles; // by their first index
    boxes.reserve(indices.size() / 3);
    triangles.reserve(indices.size() / 3);
    for (std::size_t i = 0; i < indices.size(); i += 3) {
        Box box;
        bool isFinite = true;
        for (const std::uint32_t index : indices.subspan(i, 3)) {
            Require(index < positions.size(), "A triangle's corners are among the positions");
            isFinite = isFinite && IsFinite(positions[index]);
            box.Add(positions[index]);
        }
        if (!isFinite)
            continue;
        boxes.push_back(box);
        triangles.push_back(std::uint32_t(i));
    }
    _tree = BoxTree(boxes, MostInLeaf);

    const auto fill = [&](auto& corners) {
        corners.reserve(triangles.size() * 3);
        for (const std::uint32_t item : _tree.TakeOrder()) {
            for (const std::uint32_t index : indices.subspan(triangles[item], 3))
                corners.push_back(typename std::decay_t<decltype(corners)>::value_type(index));
        }
    };
    if (positions.size() <= 0x10000)
        fill(_corners);
    else
        fill(_wideCorners);
}

std::optional<TriangleTree::Hit> TriangleTree::Cast(const Ray& ray, float furthest) const {
    const std::optional<Met> nearest = Search(ray, furthest, false);
    if (!nearest)
        return std::nullopt;
    const auto corner = [&](std::size_t number) {
        const std::size_t place = nearest->place * std::size_t(3) + number;
        return _positions[_wideCorners.empty() ? _corners[place] : _wideCorners[place]];
    };
    Hit hit{.distance = nearest->distance, .corner = corner(0)};
    hit.outward = glm::cross(corner(1) - hit.corner, corner(2) - hit.corner);
    hit.isFromWithin = glm::dot(hit.outward, ray.direction) > 0;
    if (hit.isFromWithin)
        hit.outward = -hit.outward;
    return hit;
}

bool TriangleTree::IsHit(const Ray& ray, float furthest) const {
    return Search(ray, furthest, true).has_value();
}

std::optional<TriangleTree::Met> TriangleTree::Search(const Ray& ray, float furthest, bool any) const {
    if (!IsFinite(ray.origin) || !IsFinite(ray.direction) || ray.direction == Vector3(0))
        return std::nullopt;
    return _wideCorners.empty() ? Search(ray, furthest, any, _corners)
                                : Search(ray, furthest, any, _wideCorners);
}

template <class Index>
std::optional<TriangleTree::Met> TriangleTree::Search(const Ray& ray, float furthest, bool any,
                                                      const std::vector<Index>& corners) const {
    const std::optional<float> skipped = _tree.Reach(ray);
    if (!skipped)
        return std::nullopt;
    const Ray near{ray.At(*skipped), ray.direction};
    const AlongRay space(near);
    furthest -= *skipped;
    std::optional<Met> met;
    _tree.Walk(near, furthest, [&](std::uint32_t place) {
        const Index* corner = &corners[std::size_t(place) * 3];
        const std::optional<float> distance =
            Meet(space.Seen(_positions[corner[0]]), space.Seen(_positions[corner[1]]),
                 space.Seen(_positions[corner[2]]), furthest);
        if (!distance)
            return;
        met = {place, *distance + *skipped};
        furthest = any ? -1 : *distance; // nothing lies before the ray
    });
    return met;
}

std::size_t TriangleTree::Bytes() const {
    return _tree.Bytes() + _positions.capacity() * sizeof(Vector3) +
           _corners.capacity() * sizeof(std::uint16_t) + _wideCorners.capacity() * sizeof(std::uint32_t);
}

std::shared_ptr<const TriangleTree> TreeOf(const Mesh& mesh) {
    std::vector<Vector3> positions;
    positions.reserve(mesh.Vertices().size());
    for (const MeshVertex& vertex : mesh.Vertices())
        positions.push_back(vertex.position);
    return std::make_shared<const TriangleTree>(positions, mesh.Levels().front().corners);
}

} // namespace Engine
