#include "engine/Model.h"

#include "engine/MeshCollider.h"
#include "engine/MeshRenderer.h"
#include "engine/Scene.h"

namespace Engine {

void Model::Place(SceneObject& object, const MaterialOf& materialOf) const {
    MeshRenderer& renderer = object.Add<MeshRenderer>();
    renderer.SetMesh(mesh);
    renderer.SetMaterial(materialOf(surface));
    object.Add<MeshCollider>().SetTree(triangles);
}

SceneObject& Model::Instantiate(Scene& scene, const MaterialOf& materialOf) const {
    SceneObject& object = scene.Create(name);
    Place(object, materialOf);
    for (const Model& child : children) {
        SceneObject& below = scene.Create(child.name, &object.Transform());
        below.Transform().SetLocalPosition(child.position);
        below.Transform().SetLocalRotation(child.rotation);
        child.Place(below, materialOf);
    }
    return object;
}

} // namespace Engine
