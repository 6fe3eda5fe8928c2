#include "ultrasound/ScanRectangle.h"

#include "engine/SceneObject.h"
#include "engine/drawing/MeshRenderer.h"
#include "ui/themes/ThemeManager.h"

#include <cmath>
#include <vector>

using namespace Engine;

namespace Brantor::Ultrasound {

namespace {

/// Around the area, in heights of the picture, whose upper edge is at 0.
std::vector<Vector2> Border(const ScanField& field) {
    if (field.halfWidth > 0)
        return {{-field.halfWidth, 0},
                {field.halfWidth, 0},
                {field.halfWidth, -field.depth},
                {-field.halfWidth, -field.depth}};
    constexpr int Pieces = 24;
    const float half = glm::radians(field.halfAngle), radius = field.apex + field.depth;
    const float face = field.apex * std::tan(half);
    std::vector<Vector2> border = {{-face, 0}, {face, 0}};
    for (int i = 0; i <= Pieces; ++i) {
        const float angle = half * (1 - 2 * float(i) / Pieces);
        border.emplace_back(radius * std::sin(angle), field.apex - radius * std::cos(angle));
    }
    return border;
}

/// The area, and a strip without a breadth for each piece of its border. As with other lines, the shader
/// gives them one: their normals tell where they lead, and their light on which side of them a corner lies.
MeshRef AreaWithin(const std::vector<Vector2>& border, float height) {
    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> corners;
    const auto add = [&](std::initializer_list<std::uint32_t> triangle, std::uint32_t first) {
        for (const std::uint32_t corner : triangle)
            corners.push_back(first + corner);
    };
    for (const Vector2& point : border)
        vertices.push_back({.position{point * height, 0}, .occlusion = 128});
    const auto count = std::uint32_t(border.size());
    for (std::uint32_t i = 1; i + 1 < count; ++i)
        add({0, i, i + 1, 0, i + 1, i}, 0);
    for (std::uint32_t i = 0; i < count; ++i) {
        const Vector3 from(border[i] * height, 0), to(border[(i + 1) % count] * height, 0);
        const auto first = std::uint32_t(vertices.size());
        for (const Vector3& end : {from, to}) {
            for (const std::uint8_t side : {0, 255}) {
                vertices.push_back({.position = end, .occlusion = side});
                vertices.back().SetNormal(to - from);
            }
        }
        add({0, 1, 2, 1, 3, 2, 0, 2, 1, 1, 2, 3}, first);
    }
    return std::make_shared<const Mesh>(std::move(vertices), std::move(corners));
}

} // namespace

void ScanRectangle::OnCreated() {
    MeshRenderer& area = Object().Add<MeshRenderer>();
    area.SetMesh(AreaWithin(Border(FieldOf(_type)), _height));
    area.SetMaterial(std::make_shared<const Material>("sector", DrawingPass::Outline));
    ThemeManager& themes = *ThemeManager::Instance();
    const auto paint = [&area](const UITheme& theme) { area.SetColor("_Color", theme._SelectionColor); };
    themes.AddThemeAction(area, paint);
    paint(themes._CurrentTheme);
}

} // namespace Brantor::Ultrasound
