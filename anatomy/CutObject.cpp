/*
 * Gives one cut to the mesh renderers and mesh colliders of an object, inactive ones included, so
 * that picking matches what is seen.
 */
#include "anatomy/CutObject.h"

#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/MeshCollider.h"

using namespace Engine;

void Brantor::Anatomy::CutObject(const SceneObject& object, const CutRef& cut) {
    for (const Handle<MeshRenderer>& renderer : object.FindAllInChildren<MeshRenderer>(Inactive::Include))
        renderer->SetCut(cut, object);
    for (const Handle<MeshCollider>& collider : object.FindAllInChildren<MeshCollider>(Inactive::Include))
        collider->SetCut(cut);
}
