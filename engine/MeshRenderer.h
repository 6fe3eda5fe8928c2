#pragma once

#include "engine/Component.h"
#include "engine/Mesh.h"
#include "engine/Record.h"

#include <memory>

namespace Engine {

class Material;

/// Shows a mesh where its object stands, to the cameras that see the object's layer.
class MeshRenderer : public Component {
public:
    RECORD(MeshRenderer)
    ~MeshRenderer() override;

    const MeshRef& Mesh() const { return _mesh; }
    void SetMesh(MeshRef mesh);
    /// Many may share one. To change what is seen, set another.
    const std::shared_ptr<const Engine::Material>& Material() const { return _material; }
    void SetMaterial(std::shared_ptr<const Engine::Material> material);

    /// The active ones of all scenes, in no order.
    static const std::vector<MeshRenderer*>& All() { return Active(); }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    static std::vector<MeshRenderer*>& Active();

    MeshRef _mesh;
    std::shared_ptr<const Engine::Material> _material;
    std::size_t _place = 0; // among the active ones, from 1; 0: it isn't
};

} // namespace Engine
