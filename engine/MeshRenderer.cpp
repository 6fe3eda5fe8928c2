#include "engine/MeshRenderer.h"

#include "engine/Scene.h"

namespace Engine {

MeshRenderer::~MeshRenderer() { MeshRenderer::OnDisabled(); }

void MeshRenderer::SetMesh(MeshRef mesh) {
    _mesh = std::move(mesh);
    Scene().MarkVisibleChange();
}

void MeshRenderer::SetMaterial(std::shared_ptr<const Engine::Material> material) {
    _material = std::move(material);
    Scene().MarkVisibleChange();
}

std::vector<MeshRenderer*>& MeshRenderer::Active() {
    static std::vector<MeshRenderer*> active;
    return active;
}

void MeshRenderer::OnEnabled() {
    Active().push_back(this);
    _place = Active().size();
}

void MeshRenderer::OnDisabled() {
    if (_place == 0)
        return;
    Active().back()->_place = _place;
    Active()[_place - 1] = Active().back();
    Active().pop_back();
    _place = 0;
}

} // namespace Engine
