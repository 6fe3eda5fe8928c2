/*
 * Builds a tree of scene objects from a tree of models: `Instantiate` creates the topmost object,
 * then `Fill` adds components and calls itself for each child, depth first.
 */
#include "engine/drawing/Model.h"

#include "engine/Scene.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/MeshCollider.h"

namespace Engine {

void Model::Fill(SceneObject& object, const MaterialOf& materialOf) const {
    if (mesh) {
        MeshRenderer& renderer = object.Add<MeshRenderer>();
        renderer.SetMesh(mesh);
        renderer.SetMaterial(materialOf(surface));
        // Without a mesh, `triangles` are ignored.
        if (triangles)
            object.Add<MeshCollider>().SetTree(triangles);
    }
    for (const Model& child : children) {
        // The parent's transform makes the child's position and rotation local to it.
        SceneObject& below = object.Scene().Create(child.name, &object.Transform());
        below.Transform().SetLocalPosition(child.position);
        below.Transform().SetLocalRotation(child.rotation);
        child.Fill(below, materialOf);
    }
}

SceneObject& Model::Instantiate(Scene& scene, const MaterialOf& materialOf) const {
    SceneObject& object = scene.Create(name);
    Fill(object, materialOf);
    return object;
}

} // namespace Engine
