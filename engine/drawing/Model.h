#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/picking/TriangleTree.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class Material;
class Scene;
class SceneObject;
class Transform;

/// A mesh with what an object needs besides, and the objects below it.
struct Model {
    std::string name;
    std::string surface; // its material's name
    Vector3 position{0};
    Quaternion rotation;
    MeshRef mesh;                                  // null for an object that only holds others
    std::shared_ptr<const TriangleTree> triangles; // null for a mesh that follows bones, as its shape changes
    std::vector<Model> children;

    using MaterialOf = std::function<std::shared_ptr<const Material>(const std::string& surface)>;
    /// Everything can be seen, and found by rays where it has triangles for them. The model's own place is
    /// left to the caller.
    SceneObject& Instantiate(Scene& scene, const MaterialOf& materialOf) const;

private:
    void Fill(SceneObject& object, const MaterialOf& materialOf) const;
};
using ModelRef = std::shared_ptr<const Model>;

/// A binary glTF file: its first node and all below it, each with one mesh, as `ReadMesh` tells, or none.
/// Made for background tasks.
Result<ModelRef> ReadModel(std::string_view file);

} // namespace Engine
