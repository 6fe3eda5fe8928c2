/*
 * Enters a collider with the runtime's one Picking while it is enabled, and calls Forget there
 * once a new tree is in place.
 */
#include "engine/picking/MeshCollider.h"

#include "engine/Runtime.h"
#include "engine/picking/Picking.h"

namespace Engine {

void MeshCollider::SetTree(std::shared_ptr<const TriangleTree> tree) {
    _tree = std::move(tree);
    Runtime::Current().Single<Picking>()->Forget();
}

void MeshCollider::OnEnabled() { Runtime::Current().Single<Picking>()->Add(*this); }

void MeshCollider::OnDisabled() { Runtime::Current().Single<Picking>()->Remove(*this); }

} // namespace Engine
