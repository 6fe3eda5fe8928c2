/*
 * Stores and restores how the model and the camera stand to each other. Begin ties this to the
 * module's events: leaving the full model saves a view, returning shows it, a regional pose
 * replaces it and a finished spawning moves the pivot. A second stored view serves the isolation
 * of parts, so neither overwrites the other. Resetting instead glides the model back to its
 * neutral pose.
 */
#include "interaction/ModelView.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/RegionalManager.h"
#include "core/Platform.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/LerpFunctions.h"
#include "engine/Runtime.h"
#include "interaction/CameraController.h"
#include "interaction/ModelTransformInteractionControllerNonVrBase.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace Brantor::Anatomy {

namespace {

// The dot product of the rotation with itself sums four squares, which can't cancel out, so one
// NaN or infinite component is enough to make it fail.
bool IsFinitePose(const ModelHolderNonVRTransformValues& pose) {
    const Quaternion& turn = pose._Rotation;
    return IsFinite(pose._Position) && IsFinite(pose._Scale) && std::isfinite(glm::dot(turn, turn));
}

} // namespace

Handle<ModelView> ModelView::Instance() { return Runtime::Current().Single<ModelView>(); }

// Dereferences the holder without a check, so callers need a model holder to exist.
Engine::Transform& ModelView::Model() const { return *AnatomyDataManager::Instance()->_ModelHolder(); }

Routine ModelView::Begin() {
    // Bound before the VR test, so a reset works there too, while the bindings after it are for
    // flat screens only.
    if (const Handle<AnatomyModule> module = AnatomyModule::Instance())
        module->OnModelReset.Add(*this, [this] { ResetModelHolder(false); });
    if (Platform::Current()._IsVR()) // one walks around it there
        co_return;
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    data->OnModelModeLeaving.Add(*this, [this] { _fullModel = Present(); });
    data->OnModelModeReturning.Add(*this, [this] { Show(_fullModel); });
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    regional->OnPose.Add(*this, [this](const DevelopmentTools::SavedPose& pose) { Show(pose); });
    regional->OnFinishedSpawning.Add(*this, [this](bool) { CenterPivot(); });
}

Routine ModelView::End() {
    Runtime::Current().Drop<ModelView>(); // with what it has bound
    co_await NextFrame();
}

// Values that aren't finite are replaced: the pose by a default one, the camera by zero, which
// Show takes as the start position.
void ModelView::SetFullModelView(const ModelHolderNonVRTransformValues& model, const Vector3& camera) {
    _fullModel = {IsFinitePose(model) ? model : ModelHolderNonVRTransformValues(),
                  IsFinite(camera) ? camera : Vector3(0)};
}

// Where the controller or the camera is absent, that half of the view keeps its initial value.
ModelView::View ModelView::Present() const {
    View view;
    if (const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>())
        view.model = model->GetModelHolderTransformValues();
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        view.camera = camera->GetCurrentCameraPosition();
    return view;
}

void ModelView::Show(const View& view) {
    if (const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>())
        model->SetModelHolderTransformValues(view.model);
    // A camera position of almost (0, 0, 0) means that none was stored, and the start position is
    // used instead.
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        camera->SetCameraPosition(AlmostEqual(view.camera, Vector3(0)) ? camera->_CameraStartPos()
                                                                       : view.camera);
}

// Sets position and rotation but not scale, and takes the camera position as it is, even if it is
// zero.
void ModelView::Show(const DevelopmentTools::SavedPose& pose) {
    Model().SetPosition(pose.ModelPosition);
    Model().SetRotation(pose.ModelRotation);
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        camera->SetCameraPosition(pose.CameraPosition);
}

// The pivot is the plain mean of the parts' positions, whatever their size: (0, 0, 0), (2, 0, 0)
// and (4, 3, 0) give (2, 1, 0).
void ModelView::CenterPivot() {
    const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>();
    if (!model)
        return;
    const auto& parts = AnatomyDataManager::Instance()->_SpawnedParts;
    Vector3 sum(0);
    for (const auto& [id, part] : parts)
        sum += part->_PartObject->Transform().Position();
    // The divisor is at least 1, so without parts the pivot is the origin and not NaN.
    model->positionToRotateAround = sum / float(std::max<std::size_t>(parts.Size(), 1));
}

void ModelView::CacheModelHolderAndCameraPos() { _beforeSingleParts = Present(); }

void ModelView::ApplyModelHolderAndCameraPos() { Show(_beforeSingleParts); }

// Position, rotation and scale run side by side, each for one second, so the method returns before
// the model has arrived.
void ModelView::ResetModelHolder(bool isHardReset, Action<> onComplete) {
    constexpr float Duration = 1;
    const Handle<Engine::Transform> holder = Model();
    // Called later by the scale's routine, hence the copies it captures and the new check of the
    // holder. The camera is reset along with each scale it receives.
    const auto scaleAndResetCamera = [holder, isHardReset](const Vector3& scale) {
        if (holder)
            holder->SetLocalScale(scale);
        if (const Handle<CameraController> camera = CameraController::s_Instance())
            camera->ResetCamera(isHardReset);
    };
    std::vector<Routine> steps;
    steps.push_back(LerpFunctions::LerpWorldPosition(holder, Vector3(0), Duration));
    steps.push_back(LerpFunctions::LerpWorldRotation(holder, Quaternion(1, 0, 0, 0), Duration));
    steps.push_back(
        LerpFunctions::LerpVector3(holder->LocalScale(), Vector3(1), Duration, scaleAndResetCamera));
    // The controller's target is reset and `onComplete` called from the completion callback, not
    // on return.
    CoroutineInvoker::Instance()->RunConcurrentCoroutines(std::move(steps), [onComplete] {
        if (const auto model = ModelTransformInteractionControllerNonVrBase::Current())
            model->ResetTargetPosition();
        onComplete();
    });
}

} // namespace Brantor::Anatomy
