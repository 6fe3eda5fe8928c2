#pragma once

#include "engine/Component.h"
#include "engine/drawing/Cut.h"
#include "engine/picking/TriangleTree.h"

#include <memory>

namespace Engine {

/// Lets rays find its object by the exact triangle, wherever its transform places, turns and scales it.
class MeshCollider : public Component {
public:
    /// Copies of a mesh share one tree. Null: nothing to hit.
    void SetTree(std::shared_ptr<const TriangleTree> tree);
    const std::shared_ptr<const TriangleTree>& Tree() const { return _tree; }
    void SetCut(CutRef cut) { _cut = std::move(cut); }
    const CutRef& Cut() const { return _cut; }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::shared_ptr<const TriangleTree> _tree;
    CutRef _cut;
};

} // namespace Engine
