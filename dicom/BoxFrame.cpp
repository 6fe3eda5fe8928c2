#include "dicom/BoxFrame.h"

#include "engine/SceneObject.h"
#include "engine/drawing/MeshRenderer.h"
#include "ui/themes/ThemeManager.h"

using namespace Engine;

namespace {

/// Each edge is a strip without a breadth; the shader gives it one. Its normals tell where it leads, and its
/// light on which side of the line a corner lies.
MeshRef Edges() {
    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> corners;
    for (int axis = 0; axis < 3; ++axis) {
        for (int side = 0; side < 4; ++side) {
            const auto first = std::uint32_t(vertices.size());
            Vector3 direction(0);
            direction[axis] = 1;
            for (int corner = 0; corner < 4; ++corner) {
                MeshVertex vertex{.occlusion = std::uint8_t(corner & 1 ? 255 : 0)};
                vertex.position[axis] = corner & 2 ? 0.5f : -0.5f;
                vertex.position[(axis + 1) % 3] = side & 1 ? 0.5f : -0.5f;
                vertex.position[(axis + 2) % 3] = side & 2 ? 0.5f : -0.5f;
                vertex.SetNormal(direction);
                vertices.push_back(vertex);
            }
            for (const std::uint32_t corner : {0, 1, 2, 1, 3, 2, 0, 2, 1, 1, 2, 3}) // seen from both sides
                corners.push_back(first + corner);
        }
    }
    return std::make_shared<const Mesh>(std::move(vertices), std::move(corners));
}

} // namespace

void BoxFrame::OnCreated() {
    MeshRenderer& lines = Object().Add<MeshRenderer>();
    lines.SetMesh(Edges());
    lines.SetMaterial(std::make_shared<const Material>("edges"));
    ThemeManager& themes = *ThemeManager::Instance();
    const auto paint = [&lines](const UITheme& theme) { lines.SetColor("_Color", theme._SelectionColor); };
    themes.AddThemeAction(lines, paint);
    paint(themes._CurrentTheme);
}
