#pragma once

#include "engine/Handle.h"
#include "engine/picking/MeshCollider.h"

#include <cstdint>
#include <limits>
#include <optional>
#include <utility>
#include <vector>

namespace Engine {

class MeshRenderer;

struct PickHit {
    Handle<MeshCollider> collider;
    Vector3 point{0};
    float distance = 0; // in the world's units, whatever the direction's length
    Vector3 outward{0}; // the surface's direction there, of length 1
    Vector3 corner{0};  // the triangle's first, in the collider's space
};

/// What a ray hits in the scene: `Runtime::Current().Single<Picking>()`. Sees every change at once.
class Picking : public Tracked {
public:
    static constexpr std::uint32_t AllLayers = ~0u;
    static constexpr float Endless = std::numeric_limits<float>::infinity();

    using Look = bool (MeshRenderer::*)() const;
    /// The nearest active collider in these layers, a bit each. The ray goes through what looks that way.
    std::optional<PickHit> Cast(const Ray& ray, std::uint32_t layers = AllLayers, float furthest = Endless,
                                Look isSeenThrough = nullptr);

private:
    friend class MeshCollider;

    /// A collider as the tree knows it.
    struct Placed {
        MeshCollider* collider;
        const TriangleTree* triangles;
        Matrix4 toLocal;
        Box bounds; // before that
    };
    struct Place {
        const Transform* transform;
        Matrix4 world;
        std::size_t placed; // among those that can be hit, or `Nowhere`
    };
    static constexpr auto Nowhere = std::numeric_limits<std::size_t>::max();

    void Add(MeshCollider& collider);
    void Remove(MeshCollider& collider);
    void Forget() { _isStale = true; }
    bool Follow();
    void Refresh();

    std::vector<MeshCollider*> _colliders; // until their OnDisabled, so some may be destroyed already
    std::vector<Place> _places;            // of all colliders, as the tree knows them
    std::vector<Placed> _placed;           // those that can be hit, in the tree's order
    std::vector<Box> _boxes;               // of the same, in the world
    BoxTree _tree;
    std::uint64_t _seenChanges = 0;
    bool _isStale = false;
};

} // namespace Engine
