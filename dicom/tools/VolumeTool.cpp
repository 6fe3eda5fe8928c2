#include "dicom/tools/VolumeTool.h"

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

} // namespace Brantor::Tools
