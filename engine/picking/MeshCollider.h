#pragma once

#include "engine/Component.h"
#include "engine/drawing/Cut.h"
#include "engine/picking/TriangleTree.h"

#include <functional>
#include <memory>
#include <optional>

namespace Engine {

/// Lets rays find its object by the exact triangle, wherever its transform places, turns and scales it.
class MeshCollider : public Component {
public:
    /// Copies of a mesh share one tree. Null: nothing to hit.
    void SetTree(std::shared_ptr<const TriangleTree> tree);
    const std::shared_ptr<const TriangleTree>& Tree() const { return _tree; }
    void SetCut(CutRef cut) { _cut = std::move(cut); }
    const CutRef& Cut() const { return _cut; }
    /// What a ray meets within the triangles, in their place: for something of which only a part is seen.
    using Search = std::function<std::optional<TriangleTree::Hit>(const Ray& ray, float furthest)>;
    void SetSearch(Search search) { _search = std::move(search); }
    std::optional<TriangleTree::Hit> Cast(const Ray& ray, float furthest) const {
        return _search ? _search(ray, furthest) : _tree->Cast(ray, furthest);
    }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::shared_ptr<const TriangleTree> _tree;
    CutRef _cut;
    Search _search;
};

} // namespace Engine
