#pragma once

#include "engine/Box.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/drawing/Cut.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Mesh.h"

#include <cstdint>
#include <memory>

namespace Engine {

class Camera;

/// Where a mesh is at the moment.
struct MeshPlace {
    Matrix4 toWorld;
    Box extent;                 // before that
    std::vector<Matrix4> bones; // from the mesh's own shape into the world; none for one that has no skin
};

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

    /// A mesh with a skin follows these, in its own order, and not this object. Without them it keeps its
    /// shape.
    void SetBones(std::vector<Handle<Engine::Transform>> bones, std::size_t root);
    MeshPlace Place() const;

    /// Values of this renderer alone. They stand before those of its material and stay when that changes. To
    /// surfaces `_EnableHighlight` 1 means selected; `_Fade` or `_EnableFade` 1 turns them into glass, as
    /// clear as the last number of `_FadeColor` says. `_EnableHover` 1 draws the camera's outline around what
    /// is seen.
    void SetProperty(const std::string& name, Material::Value value);
    void SetFloat(const std::string& name, float value) { SetProperty(name, value); }
    void SetColor(const std::string& name, const Color& color);
    /// Brings the material's back.
    void ClearProperty(const std::string& name);
    void ClearProperties();
    const Material::ValuesByName& Properties() const { return _properties; }
    /// Its own one or else the material's; 0 where neither has it.
    float Float(const std::string& name) const;

    /// What is cut through shows a face. The renderers of one solid close its surface together.
    void SetCut(CutRef cut, Handle<const SceneObject> solid = {});
    const CutRef& Cut() const { return _cut; }
    const SceneObject& Solid() const { return _solid ? *_solid : Object(); }

    bool IsFaded() const { return _isFaded; }
    /// Nothing hides behind glass and outlines, as which surfaces that are faded are drawn, too.
    bool IsClear() const;
    bool IsHovered() const { return _isHovered; }
    /// Other ones with each new mesh or material, and with each new property that changes the surface.
    std::uint64_t ShapeNumber() const { return _shapeNumber; }
    std::uint64_t LookNumber() const { return _lookNumber; }

    /// Whether any of it lies within a camera's picture, whatever stands before it.
    bool IsInViewOf(const Camera& camera) const;

    /// The active ones of all scenes, in no order.
    static const std::vector<MeshRenderer*>& All() { return Active(); }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    static std::vector<MeshRenderer*>& Active();
    void ShapeChanged();
    void LookChanged();

    MeshRef _mesh;
    std::shared_ptr<const Engine::Material> _material;
    Material::ValuesByName _properties;
    CutRef _cut;
    Handle<const SceneObject> _solid; // null: it is closed by itself
    std::vector<Handle<Engine::Transform>> _bones;
    std::size_t _rootBone = 0;
    bool _isFaded = false, _isHovered = false;
    std::uint64_t _shapeNumber = 0, _lookNumber = 0;
    std::size_t _place = 0; // among the active ones, from 1; 0: it isn't
};

/// Of the mesh on an object itself, in the world, without what a cut takes away; empty without one.
Box BoundsOf(const SceneObject& object);

} // namespace Engine
