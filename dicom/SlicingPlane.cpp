/*
 * Draws a slice as a flat square with the "slice" material and fits its frame to the followed
 * volume. Follow must come first; until then, or without a parent, the late update leaves the
 * frame alone.
 */
#include "dicom/SlicingPlane.h"

#include "engine/SceneObject.h"

using namespace Engine;

namespace {

/// From -0.5 to 0.5, seen from both sides.
MeshRef Panel() {
    std::vector<MeshVertex> vertices;
    for (int corner = 0; corner < 4; ++corner)
        vertices.push_back({.position{corner & 1 ? 0.5f : -0.5f, 0, corner & 2 ? 0.5f : -0.5f}});
    for (MeshVertex& vertex : vertices)
        vertex.SetNormal({0, 1, 0});
    return std::make_shared<const Mesh>(std::move(vertices),
                                        std::vector<std::uint32_t>{0, 1, 2, 1, 3, 2, 0, 2, 1, 1, 2, 3});
}

} // namespace

void SlicingPlane::OnCreated() {
    MeshRenderer& panel = Object().Add<MeshRenderer>();
    panel.SetMesh(Panel());
    panel.SetMaterial(std::make_shared<const Material>("slice"));
}

void SlicingPlane::Follow(VolumeRenderedObject& volume) {
    // Only the first call registers the panel, so following the same volume again doesn't add it
    // twice.
    if (!VolumeTranform)
        volume.AddSlice(*Object().Get<MeshRenderer>());
    VolumeTranform = volume.Transform();
}

void SlicingPlane::OnLateUpdate(float) {
    if (!VolumeTranform || !Transform().Parent())
        return;
    const Vector3 size = VolumeTranform->LocalScale() / Transform().Parent()->LocalScale();
    // Turns the volume's size into the panel's own axes; abs drops the signs that turning brings.
    // A size of (2, 1, 3) with the panel turned 90 degrees about x gives (2, 3, 1), so the frame
    // becomes (2, 0, 1).
    const Vector3 own = glm::abs(glm::inverse(Transform().LocalRotation()) * size);
    if (const Vector3 frame(own.x, 0, own.z); frame != _Frame->LocalScale())
        _Frame->SetLocalScale(frame);
}
