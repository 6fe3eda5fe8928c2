#pragma once

#include "engine/picking/BoxTree.h"

#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace Engine {

class Mesh;

/// A mesh's triangles, sorted so that a ray finds the nearest one quickly. Made from copies, so a background
/// task may do it; never changes afterwards.
class TriangleTree {
public:
    struct Hit {
        float distance = 0;        // in lengths of the ray's direction
        Vector3 outward{0};        // away from the triangle, to the side that was hit; of any length
        Vector3 corner{0};         // its first
        bool isFromWithin = false; // that side is the inner one of a mesh
    };

    /// Three indices a triangle. One with a corner that isn't finite can't be hit.
    TriangleTree(std::span<const Vector3> positions, std::span<const std::uint32_t> indices);

    /// Both sides of a triangle count, and so do its edges: no ray slips through between two of them.
    std::optional<Hit> Cast(const Ray& ray, float furthest = std::numeric_limits<float>::infinity()) const;

    /// Whether it hits any, which is told sooner.
    bool IsHit(const Ray& ray, float furthest) const;

    Box Bounds() const { return _tree.Bounds(); }
    const std::vector<Vector3>& Positions() const { return _positions; }
    /// Three a triangle, in the tree's order.
    std::vector<std::uint32_t> Corners() const {
        return _wideCorners.empty() ? std::vector<std::uint32_t>(_corners.begin(), _corners.end())
                                    : _wideCorners;
    }
    std::size_t Bytes() const;

private:
    struct Met {
        std::uint32_t place;
        float distance;
    };
    std::optional<Met> Search(const Ray& ray, float furthest, bool any) const;
    template <class Index>
    std::optional<Met> Search(const Ray& ray, float furthest, bool any,
                              const std::vector<Index>& corners) const;

    BoxTree _tree;
    std::vector<Vector3> _positions;
    // Three for each triangle, in the tree's order. Short ones for all but huge meshes.
    std::vector<std::uint16_t> _corners;
    std::vector<std::uint32_t> _wideCorners;
};

/// Of the finest level.
std::shared_ptr<const TriangleTree> TreeOf(const Mesh& mesh);

} // namespace Engine
