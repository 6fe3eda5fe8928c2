#include "dicom/tools/VolumeTool.h"

#include "engine/Scene.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Tools {

void VolumeTool::SetVisible(bool isVisible) {
    if (!isVisible) {
        ReleaseTool(Author::User);
        ReleaseTool(Author::Room);
    }
    Object().SetActive(isVisible);
}

float VolumeTool::Enlargement() const { return glm::length(Vector3(Transform().WorldMatrix()[0])); }

Vector3 VolumeTool::ToShare(const Vector3& place) const { return place * Transform().Parent()->LocalScale(); }

Vector3 VolumeTool::FromShare(const Vector3& share) const {
    return share / Transform().Parent()->LocalScale();
}

bool VolumeTool::IsNear(const Vector3& share) {
    constexpr float Furthest = 100;
    return IsFinite(share) && glm::length(share) < Furthest;
}

MeshRenderer& AddShape(Transform& parent, const char* name, MeshRef mesh, const Color& color) {
    static const auto material = [] {
        Material look("hand");
        look.Set("shaded", 1.0f);
        return std::make_shared<const Material>(std::move(look));
    }();
    MeshRenderer& shape = parent.Scene().Create(name, &parent).Add<MeshRenderer>();
    shape.SetMaterial(material);
    shape.SetMesh(std::move(mesh));
    shape.SetColor("color", color);
    return shape;
}

} // namespace Brantor::Tools
