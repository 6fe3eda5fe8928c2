/*
 * Builds a tree of boxes for rays to search, with all nodes in one array. Fill divides the items
 * again and again where surfaces promise the least work, and rearranges them in place; their final
 * order becomes _order, and each leaf names a range of it. Follow fits the same tree to other
 * boxes and compares its Cost with the one after building. Nodes stand behind their parent in the
 * array, which Follow relies on.
 */
#include "engine/picking/BoxTree.h"

#include <array>

namespace Engine {

namespace {

constexpr int Bins = 16;

/// Half of it: only proportions count.
float Surface(const Box& box) {
    const Vector3 size = box.Size();
    return box.IsEmpty() ? 0 : size.x * size.y + size.y * size.z + size.z * size.x;
}

} // namespace

struct BoxTree::Item {
    Box box;
    std::uint32_t index;

    float Middle(int axis) const { return box.low[axis] + box.high[axis]; } // twice
};

BoxTree::BoxTree(std::span<const Box> boxes, std::uint32_t mostInLeaf) {
    if (boxes.empty())
        return;
    std::vector<Item> items;
    items.reserve(boxes.size());
    for (const Box& box : boxes)
        items.push_back({box, std::uint32_t(items.size())});
    // An estimate, which the vector may outgrow: 1000 boxes with 4 in a leaf give 501. mostInLeaf
    // has to be at least 1.
    _nodes.reserve(boxes.size() * 2 / mostInLeaf + 1);
    _nodes.emplace_back();
    Fill(0, items, 0, mostInLeaf, 0);
    _nodes.shrink_to_fit();
    _order.reserve(items.size());
    for (const Item& item : items)
        _order.push_back(item.index);

    AddMargin();
    // Measured with the margin in place, as Follow does it too.
    _cost = Cost();
}

/// A ray along a flat box, or one that rounding moves by a hair, still runs through it.
void BoxTree::AddMargin() {
    // Read before the loop, which widens the root as well. For coordinates up to 100 the margin is
    // about 0.0002; the tiny addend leaves one even if all of them are 0.
    const Vector3 reach = glm::max(glm::abs(_nodes[0].low), glm::abs(_nodes[0].high));
    const float margin = std::max({reach.x, reach.y, reach.z}) * 2e-6f + 1e-20f;
    for (Node& node : _nodes) {
        node.low -= margin;
        node.high += margin;
    }
}

void BoxTree::Fill(std::uint32_t at, std::span<Item> items, std::uint32_t first, std::uint32_t mostInLeaf,
                   int depth) {
    Box bounds, middles;
    for (const Item& item : items) {
        bounds.Add(item.box);
        middles.Add(item.box.low + item.box.high);
    }
    if (items.size() <= mostInLeaf) {
        _nodes[at] = {bounds.low, first, bounds.high, std::uint32_t(items.size())};
        return;
    }

    const Vector3 size = middles.Size();
    const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
    // With middles from 0 to 32 the scale is 0.5: 9 falls into bin 4, while 32 would give 16 and
    // is held at 15. Equal middles make the scale infinite, and the items are halved instead.
    const float low = middles.low[axis], scale = float(Bins) / size[axis];
    const auto binOf = [&](const Item& item) {
        return std::min(int((item.Middle(axis) - low) * scale), Bins - 1);
    };
    std::size_t split = 0;
    // Deepest is 64, so the first 32 levels may split unevenly; 32 halvings after them are enough
    // for as many items as an index can count.
    if (std::isfinite(scale) && depth < Deepest / 2) { // from there on halves, so that the depth has an end
        std::array<Box, Bins> boxes;
        std::array<std::size_t, Bins> counts{};
        for (const Item& item : items) {
            const int bin = binOf(item);
            boxes[bin].Add(item.box);
            ++counts[bin];
        }
        // What a ray costs on each side: the chance to hit it, times what lies there.
        std::array<float, Bins> costs{};
        Box box;
        std::size_t count = 0;
        // costs[bin] is the right side alone, from bin to the last one. The next loop adds the
        // left side, from 0 to bin - 1.
        for (int bin = Bins - 1; bin > 0; --bin) {
            box.Add(boxes[bin]);
            costs[bin] = Surface(box) * float(count += counts[bin]);
        }
        box = {};
        count = 0;
        float least = std::numeric_limits<float>::infinity();
        int best = 0;
        for (int bin = 1; bin < Bins; ++bin) {
            box.Add(boxes[bin - 1]);
            count += counts[bin - 1];
            const float cost = costs[bin] + Surface(box) * float(count);
            // A split with an empty side is passed over. If no other is found, best stays 0,
            // nothing counts as left, and the halving below steps in.
            if (count > 0 && count < items.size() && cost < least)
                least = cost, best = bin;
        }
        const auto isLeft = [&](const Item& item) { return binOf(item) < best; };
        split = std::size_t(std::partition(items.begin(), items.end(), isLeft) - items.begin());
    }
    if (split == 0 || split == items.size()) {
        split = items.size() / 2;
        std::nth_element(items.begin(), items.begin() + long(split), items.end(),
                         [&](const Item& a, const Item& b) { return a.Middle(axis) < b.Middle(axis); });
    }

    const auto below = std::uint32_t(_nodes.size());
    // Written by index and not through a reference, since the resize may move all nodes. The two
    // below lie side by side, so one number finds both.
    _nodes[at] = {bounds.low, below, bounds.high, 0};
    _nodes.resize(below + 2);
    Fill(below, items.first(split), first, mostInLeaf, depth + 1);
    Fill(below + 1, items.subspan(split), first + std::uint32_t(split), mostInLeaf, depth + 1);
}

// Needs a box for each item. Bounds are made anew from the leaves up, so margins don't pile up. If
// the cost was 10, up to 15 gives true; false means a slower tree, not a wrong one.
bool BoxTree::Follow(std::span<const Box> boxes) {
    constexpr float MostTimes = 1.5f;
    if (_nodes.empty())
        return true;
    for (auto node = _nodes.rbegin(); node != _nodes.rend(); ++node) { // those below come after it
        Box box;
        for (std::uint32_t i = 0; i < node->count; ++i)
            box.Add(boxes[node->first + i]);
        for (std::uint32_t i = 0; node->count == 0 && i < 2; ++i)
            box.Add(Box{_nodes[node->first + i].low, _nodes[node->first + i].high});
        node->low = box.low;
        node->high = box.high;
    }
    AddMargin();
    return Cost() <= _cost * MostTimes;
}

/// How many boxes a ray through all of it meets, by their surfaces.
float BoxTree::Cost() const {
    float sum = 0;
    for (const Node& node : _nodes)
        sum += Surface({node.low, node.high});
    return sum > 0 ? sum / Surface(Bounds()) : 0;
}

Box BoxTree::Bounds() const { return _nodes.empty() ? Box{} : Box{_nodes[0].low, _nodes[0].high}; }

std::size_t BoxTree::Bytes() const {
    return _nodes.capacity() * sizeof(Node) + _order.capacity() * sizeof(std::uint32_t);
}

Vector3 BoxTree::Inverse(const Vector3& direction) {
    constexpr float Least = 1e-30f;
    Vector3 inverse;
    for (int axis = 0; axis < 3; ++axis) {
        const float along = direction[axis];
        // A direction of 0 gives 1e30 with its sign instead of infinity, as 0 times infinity is
        // not a number.
        inverse[axis] = 1 / (std::abs(along) < Least ? std::copysign(Least, along) : along);
    }
    return inverse;
}

std::optional<float> BoxTree::Reach(const Ray& ray) const {
    if (_nodes.empty())
        return std::nullopt;
    const float enter = Enter(_nodes[0], ray.origin, Inverse(ray.direction), Missed);
    if (!(enter < Missed))
        return std::nullopt;
    const Vector3 size = _nodes[0].high - _nodes[0].low;
    // Steps back by the root's diagonal, measured in lengths of the direction, which can't be
    // zero. A diagonal of 10 and a length of 2 make 5: 12 becomes 7, and 3 becomes 0.
    return std::max(0.0f, enter - std::sqrt(glm::dot(size, size) / glm::dot(ray.direction, ray.direction)));
}

} // namespace Engine
