#include "interaction/diagram/tree/PartBeforeCamera.h"

#include "anatomy/AnatomyDataManager.h"
#include "core/Platform.h"
#include "core/util/Gliding.h"
#include "engine/Box.h"
#include "engine/Screen.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/xr/HeadsetRig.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/ModelView.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Brantor::Anatomy::ModelView;

namespace {

float RadiusOf(const SceneObject& part) {
    Box box;
    for (const Handle<MeshRenderer>& renderer : part.FindAllInChildren<MeshRenderer>(Inactive::Include)) {
        if (renderer->Mesh())
            box.Add(BoundsOf(renderer->Mesh()->Extent(), renderer->Transform().WorldMatrix()));
    }
    return box.IsEmpty() ? 0 : glm::length(box.HalfSize());
}

/// The share of the screen's width that no window covers, up to its right edge.
float FreeWidth() { return Brantor::Platform::Current().WindowsCoverModel() ? 1 : 0.25f; }

/// So that it fits into the free place, whichever way it is turned, and is drawn in front as well.
float DistanceFor(float radius, const Camera& camera) {
    constexpr float Nearest = 0.06f, Margin = 1.05f;
    const Vector2 size = camera.PixelSize();
    const float halfWidth =
        std::tan(glm::radians(camera.FieldOfView()) / 2) * size.x / size.y * FreeWidth(); // in 1 m
    return std::max({CalculateCameraFocusPosition(radius, camera.FieldOfView()), radius * Margin / halfWidth,
                     Nearest + radius});
}

/// In the middle of the free place. The camera may still be turning aside for a window that has just closed,
/// so its axis counts as the screen's middle.
Vector3 PlaceBefore(const Camera& camera, float distance) {
    const Vector2 size = camera.PixelSize();
    const float halfHeight = std::tan(glm::radians(camera.FieldOfView()) / 2) * distance;
    const float pixel = std::floor(size.x * (1 - FreeWidth() / 2));
    return camera.Transform().PointToWorld({(2 * pixel - size.x) / size.y * halfHeight, 0, distance});
}

/// Its region and system may be hidden, and so may the part have been.
void TakeOut(SceneObject& part, Transform& model) {
    part.Transform().SetParent(&model, KeepPlace::World);
    part.SetActive(true);
}

} // namespace

float CalculateCameraFocusPosition(float radius, float fieldOfView) {
    return float(double(radius) * 0.99 * 2 / std::tan(double(fieldOfView) * 0.5 * 0.017453292));
}

void PlaceBeforeCamera(SceneObject& part) {
    if (HeadsetRig::Current()) {
        TakeOut(part, *Brantor::Anatomy::AnatomyDataManager::Instance()->_ModelHolder());
        part.Transform().SetLocalPosition(Vector3(0));
        return ModelView::Instance()->BringBeforeUser({.height = 2 * RadiusOf(part)}, 0);
    }
    const Handle<CameraController> camera = CameraController::s_Instance();
    const auto model = ModelTransformInteractionControllerNonVrBase::Current();
    if (!camera || !model)
        return;
    Gliding::End(camera->Transform());
    TakeOut(part, model->Transform());
    const float distance = DistanceFor(RadiusOf(part), *camera->_CameraRef);
    part.Transform().SetPosition(PlaceBefore(*camera->_CameraRef, distance));
    model->SetTransformToRotateAround(part.Transform());
    model->SetTargetPosition(part.Transform());
}
