/*
 * Copies the parent's material colour once, so later changes above aren't followed.
 */
#include "core/util/ParentColor.h"

#include "engine/SceneObject.h"
#include "engine/drawing/MeshRenderer.h"

using namespace Engine;

void ParentColor::OnStarted() {
    const Engine::Transform* parent = Transform().Parent();
    const auto own = Object().Get<MeshRenderer>(),
               above = parent ? parent->Object().Get<MeshRenderer>() : nullptr;
    // Without a parent, either renderer or the parent's material, the mesh stays unchanged.
    if (!own || !above || !above->Material())
        return;
    if (const Vector4* color = above->Material()->Find<Vector4>("_Color"))
        own->SetProperty("_Color", *color);
}
