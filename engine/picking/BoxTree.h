#pragma once

#include "engine/Box.h"
#include "engine/picking/Ray.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <utility>
#include <vector>

namespace Engine {

/// Finds the boxes that a ray runs through, the near ones first.
class BoxTree {
public:
    BoxTree() = default;
    /// `mostInLeaf`: fewer are quicker to search, more take less memory.
    BoxTree(std::span<const Box> items, std::uint32_t mostInLeaf);

    /// Other boxes for the same items, in `Order`. False when they stand so differently now that a new tree
    /// would be searched much quicker.
    bool Follow(std::span<const Box> boxes);

    /// Around all items; empty without any.
    Box Bounds() const;
    /// The items as they lie in the tree. Whoever keeps data in this order finds it close together.
    const std::vector<std::uint32_t>& Order() const { return _order; }
    /// The same, for whoever needs it only once: it takes much memory.
    std::vector<std::uint32_t> TakeOrder() { return std::exchange(_order, {}); }
    std::size_t Bytes() const;

    /// Where a ray reaches the boxes, or a little before; none if it misses them all. Numbers are finer
    /// there.
    std::optional<float> Reach(const Ray& ray) const;
    /// Whether a ray that is no longer than `furthest` runs through a box.
    static bool Meets(const Ray& ray, const Box& box, float furthest) {
        return Enter(box, ray.origin, Inverse(ray.direction), furthest) != Missed;
    }
    /// Calls `visit(place)` with places in `Order`, as long as boxes begin before `furthest`, which `visit`
    /// may draw nearer.
    template <class Visit> void Walk(const Ray& ray, const float& furthest, const Visit& visit) const;

private:
    struct Node {
        Vector3 low;
        std::uint32_t first; // place of the first item, or the first of two nodes below
        Vector3 high;
        std::uint32_t count; // of items; 0: it has nodes below
    };
    struct Item;
    static constexpr int Deepest = 64;
    static constexpr float Missed = std::numeric_limits<float>::infinity();

    void Fill(std::uint32_t node, std::span<Item> items, std::uint32_t first, std::uint32_t mostInLeaf,
              int depth);
    void AddMargin();
    float Cost() const;
    template <class Bounds>
    static float Enter(const Bounds& box, const Vector3& origin, const Vector3& inverse, float furthest);
    /// Without infinite ones, which give no number on a box's own plane.
    static Vector3 Inverse(const Vector3& direction);

    std::vector<Node> _nodes;
    std::vector<std::uint32_t> _order;
    float _cost = 0; // when it was made
};

template <class Bounds>
float BoxTree::Enter(const Bounds& box, const Vector3& origin, const Vector3& inverse, float furthest) {
    const Vector3 a = (box.low - origin) * inverse, b = (box.high - origin) * inverse;
    const Vector3 in = glm::min(a, b), out = glm::max(a, b);
    const float enter = std::max(std::max(in.x, in.y), std::max(in.z, 0.0f));
    const float leave = std::min(std::min(out.x, out.y), std::min(out.z, furthest));
    return enter <= leave ? enter : Missed;
}

template <class Visit> void BoxTree::Walk(const Ray& ray, const float& furthest, const Visit& visit) const {
    if (_nodes.empty())
        return;
    struct Open {
        std::uint32_t node;
        float enter;
    } open[Deepest];
    int count = 0;
    const Vector3 origin = ray.origin, inverse = Inverse(ray.direction);
    if (const float enter = Enter(_nodes[0], origin, inverse, furthest); enter != Missed)
        open[count++] = {0, enter};
    while (count > 0) {
        const Open next = open[--count];
        if (next.enter > furthest)
            continue;
        const Node* node = &_nodes[next.node];
        while (node && node->count == 0) {
            const std::uint32_t below = node->first;
            const float left = Enter(_nodes[below], origin, inverse, furthest);
            const float right = Enter(_nodes[below + 1], origin, inverse, furthest);
            const std::uint32_t nearer = right < left ? 1 : 0;
            if (std::max(left, right) != Missed)
                open[count++] = {below + 1 - nearer, std::max(left, right)};
            node = std::min(left, right) != Missed ? &_nodes[below + nearer] : nullptr;
        }
        for (std::uint32_t i = 0; node && i < node->count; ++i)
            visit(node->first + i);
    }
}

} // namespace Engine
