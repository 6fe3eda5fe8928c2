/*
 * Gives a tool's marks their name and colour, and converts places between the tool's space and
 * shares of the volume's sides.
 */
#include "dicom/tools/VolumeTool.h"

#include "multiuser/bus/NetworkManager.h"

using namespace Engine;

namespace Brantor::Tools {

VolumeMark VolumeTool::NewMark() const { return {.name = NetworkManager::NewName(), .color = _ToolColorVal}; }

float VolumeTool::Enlargement() const { return glm::length(Vector3(Transform().WorldMatrix()[0])); }

// With a parent's scale of 4, a place at 0.1 becomes a share of 0.4, and FromShare divides it
// back.
Vector3 VolumeTool::ToShare(const Vector3& place) const { return place * Transform().Parent()->LocalScale(); }

Vector3 VolumeTool::FromShare(const Vector3& share) const {
    return share / Transform().Parent()->LocalScale();
}

bool VolumeTool::IsNear(const Vector3& share) {
    constexpr float Furthest = 100;
    return IsFinite(share) && glm::length(share) < Furthest;
}

} // namespace Brantor::Tools
