/*
 * Shows how far two points are apart, as a text and a bar between them. `MeasureDistance` works
 * out both from where the points are now and keeps no earlier result, so it can be called at any
 * time; the late update does so, too.
 */
#include "dicom/tools/DistanceMeasurement.h"

#include "engine/SceneObject.h"
#include "engine/Text.h"
#include "engine/drawing/SharedMesh.h"
#include "tools/marks/TubeMesh.h"
#include "ui/languages/LanguagesController.h"

#include <algorithm>
#include <array>
#include <cstdio>

using namespace Engine;

namespace Brantor::Tools {

namespace {

/// Of length 1: it stretches without another mesh.
MeshRef MakeBar() { return MakeTube(std::array{Vector3(0), Vector3(0, 0, 1)}, 0.001f); }

} // namespace

void DistanceMeasurement::OnCreated() {
    _LineRenderer = AddShape(Transform(), "Line", SharedMesh<MakeBar>(), {});
}

void DistanceMeasurement::Initialize(const Color& color) {
    _color = color;
    _StartPoint->SetColor(color);
    _EndPoint->SetColor(color);
    _LineRenderer->SetColor("color", color);
}

void DistanceMeasurement::SetPoints(const Vector3& start, const Vector3& end) {
    _StartPoint->Transform().SetLocalPosition(start);
    _EndPoint->Transform().SetLocalPosition(end);
    MeasureDistance();
}

void DistanceMeasurement::MeasureDistance() {
    const Vector3 start = _StartPoint->Transform().LocalPosition();
    const Vector3 way = _EndPoint->Transform().LocalPosition() - start;
    const float length = glm::length(way);
    char text[32];
    // Metres become millimetres: from (0, 0, 0) to (0.03, 0.04, 0) it is 0.05, which reads "50.00
    // mm" before the decimal point is translated.
    std::snprintf(text, sizeof text, "%.2f mm", double(length) * 1000);
    _DistanceText->SetText(Replaced(text, ".", Languages::Translated(".")));

    // Undoes the volume's enlargement across the bar: at a scale of 2 this is 0.5, and the bar
    // stays as thin in the world. Its length isn't corrected and grows with the volume.
    const float thickness = 1 / std::max(glm::length(Vector3(Transform().WorldMatrix()[0])), 1e-6f);
    Engine::Transform& line = _LineRenderer->Transform();
    line.SetLocalPosition(start);
    // Two ends at one place give no direction to look along; the bar then keeps its rotation and
    // gets a length of 0.
    if (length > 0)
        line.SetLocalRotation(LookAlong(way));
    line.SetLocalScale({thickness, thickness, length});
}

} // namespace Brantor::Tools
