#include "interaction/camera/ModelView.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "core/Platform.h"
#include "core/util/Gliding.h"
#include "core/util/LerpFunctions.h"
#include "engine/Runtime.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/camera/ArManager.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/BonePartDemo.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

bool IsFinitePose(const ModelHolderNonVRTransformValues& pose) {
    const Quaternion& turn = pose._Rotation;
    return IsFinite(pose._Position) && IsFinite(pose._Scale) && std::isfinite(glm::dot(turn, turn));
}

} // namespace

Handle<ModelView> ModelView::Instance() { return Runtime::Current().Single<ModelView>(); }

Engine::Transform& ModelView::Model() const { return *AnatomyDataManager::Instance()->_ModelHolder(); }

Routine ModelView::Begin() {
    _start = Model().Position();
    if (const Handle<AnatomyModule> module = AnatomyModule::Instance())
        module->OnModelReset.Add(*this, [this] { ResetModelHolder(); });
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    if (Platform::Current()._IsVR()) { // one walks around it there
        regional->ResetRegionalforVR.Add(*this, [this] { ResetNewRegionalForVR(); });
        FollowMicroscopicPlace();
        co_return;
    }
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    data->OnModelModeLeaving.Add(*this, [this] { _fullModel = Present(); });
    data->OnModelModeReturning.Add(*this, [this] { Show(_fullModel); });
    regional->OnPose.Add(*this, [this](const DevelopmentTools::SavedPose& pose) { Show(pose); });
    regional->OnFinishedSpawning.Add(*this, [this](bool) {
        CenterPivot();
        Box parts;
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
            if (!part->_Fade()) // glass only shows where the others lie
                parts.Add(BoundsOf(*part->_PartObject));
        }
        constexpr float BetweenWindows = 0.56f; // is the region; other parts may go on beyond it
        FitToNarrowScreen(parts, BetweenWindows);
    });
    FollowMicroscopicModels();
    FollowActions();
}

void ModelView::FollowActions() {
    const Handle<ActionsManager> actions = ActionsManager::Instance();
    actions->OnActionModeLeaving.Add(*this, [this, actions] { // a reset has brought back the start's
        _action = actions->_CachedActionId().empty() ? View() : Present();
    });
    actions->OnActionModeReturning.Add(*this, [this] { Show(_action); });
    actions->OnReset.Add(*this, [this] { _action = {}; });
    actions->OnPose.Add(*this, [this](const DevelopmentTools::SavedPose& pose) { Show(pose); });
    actions->OnPartsChanged.Add(*this, [this, actions] {
        const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>();
        if (!model)
            return;
        model->SetTransformToRotateAround(model->Transform());
        model->positionToRotateAround = actions->FindCenter();
        Box parts;
        for (const auto& [id, part] : actions->_SpawnedActionPartsObjects())
            parts.Add(BoundsOf(*part));
        FitToNarrowScreen(parts);
    });
}

void ModelView::FollowMicroscopicPlace() {
    const Handle<MicroscopicManager> models = MicroscopicManager::Instance();
    const auto place = [this] { return Model().Object().Get<ModelTransformInteractionController>(); };
    models->OnMicroModeLeaving.Add(
        *this, [this, place] { _microscopic.model = place()->GetModelHolderTransformValues(); });
    models->OnMicroModeReturning.Add(
        *this, [this, place] { place()->SetModelHolderTransformValues(_microscopic.model); });
}

void ModelView::FollowMicroscopicModels() {
    const Handle<MicroscopicManager> models = MicroscopicManager::Instance();
    models->OnMicroModeLeaving.Add(*this, [this] { _microscopic = Present(); });
    models->OnMicroModeReturning.Add(*this, [this] { Show(_microscopic); });
    models->OnPose.Add(*this, [this](const DevelopmentTools::SavedPose& pose) { Show(pose); });
    models->OnModelChanged.Add(*this, [this, models] {
        if (const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>())
            model->SetTransformToRotateAround(model->Transform()); // a piece may have been its middle
        Box pieces;
        for (const auto& [id, piece] : models->_SpawnedMicroscopicPartsObjects)
            pieces.Add(BoundsOf(*piece));
        FitToNarrowScreen(pieces);
    });
}

Routine ModelView::End() {
    Runtime::Current().Drop<ModelView>(); // with what it has bound
    co_await NextFrame();
}

void ModelView::ResetNewRegionalForVR() {
    if (RegionalManager::Instance()->IsMergeOn())
        return;
    ResetModelHolder();
    if (const Handle<SelectionController> selection = PartToolsManager::s_SelectionController())
        selection->DeselectAllParts();
    BonePartDemo::ResetAllParts();
}

void ModelView::SetFullModelView(const ModelHolderNonVRTransformValues& model, const Vector3& camera) {
    _fullModel = Checked(model, camera);
}

void ModelView::SetMicroscopicView(const ModelHolderNonVRTransformValues& model, const Vector3& camera) {
    _microscopic = Checked(model, camera);
}

void ModelView::SetActionView(const ModelHolderNonVRTransformValues& model, const Vector3& camera) {
    _action = Checked(model, camera);
}

void ModelView::SetViewBeforeSingleParts(const ModelHolderNonVRTransformValues& model,
                                         const Vector3& camera) {
    _beforeSingleParts = Checked(model, camera);
}

ModelView::View ModelView::Checked(const ModelHolderNonVRTransformValues& model, const Vector3& camera) {
    return {IsFinitePose(model) ? model : ModelHolderNonVRTransformValues(),
            IsFinite(camera) ? camera : Vector3(0)};
}

ModelView::View ModelView::Present() const {
    View view;
    if (const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>())
        view.model = model->GetModelHolderTransformValues();
    if (const Handle<CameraController> camera = CameraController::s_Instance()) {
        Gliding::End(camera->Transform());
        view.camera = camera->GetCurrentCameraPosition();
    }
    return view;
}

void ModelView::Show(const View& view) {
    if (const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>())
        model->SetModelHolderTransformValues(view.model);
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        camera->SetCameraPosition(AlmostEqual(view.camera, Vector3(0)) ? camera->_CameraStartPos()
                                                                       : view.camera);
}

void ModelView::Show(const DevelopmentTools::SavedPose& pose) {
    if (ArManager::s_IsArEnabled()) // it stands in the user's room
        return;
    Model().SetPosition(pose.ModelPosition);
    Model().SetRotation(pose.ModelRotation);
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        camera->SetCameraPosition(pose.CameraPosition);
    _viewPoint = pose.CameraPosition;
}

void ModelView::CenterPivot() {
    const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>();
    if (!model)
        return;
    const auto& parts = AnatomyDataManager::Instance()->_SpawnedParts;
    Vector3 sum(0);
    for (const auto& [id, part] : parts)
        sum += part->_PartObject->Transform().Position();
    model->positionToRotateAround = sum / float(std::max<std::size_t>(parts.Size(), 1));
}

void ModelView::FitToNarrowScreen(const Box& shown, float reach) {
    constexpr float Margin = 1.08f;
    const std::optional<Vector3> viewPoint = std::exchange(_viewPoint, std::nullopt);
    const Handle<CameraController> controller = CameraController::s_Instance();
    if (!viewPoint || !controller)
        return;
    const Camera& camera = *controller->_CameraRef;
    const Vector2 screen = camera.PixelSize();
    if (screen.x >= screen.y || shown.IsEmpty())
        return;
    const float slope = std::tan(glm::radians(camera.FieldOfView()) / 2);
    const float halfWidth = std::min(std::max(shown.high.x - viewPoint->x, viewPoint->x - shown.low.x),
                                     reach * slope * viewPoint->z);
    const float needed = shown.Center().z + halfWidth * Margin / (slope * screen.x / screen.y);
    const float furthest = controller->_CameraStartPos().z;
    if (needed > viewPoint->z)
        controller->SetCameraPosition({viewPoint->x, viewPoint->y, std::min(needed, furthest)});
}

void ModelView::CacheModelHolderAndCameraPos() { _beforeSingleParts = Present(); }

void ModelView::ApplyModelHolderAndCameraPos() { Show(_beforeSingleParts); }

void ModelView::PlaceAtStart() {
    Model().SetPosition(_start);
    Model().SetRotation({1, 0, 0, 0});
    Model().SetLocalScale(Vector3(1));
}

void ModelView::ResetModelHolder() {
    constexpr float Duration = 1;
    if (ArManager::s_IsArEnabled())
        return ArManager::Current()->ReturnModel();
    const auto turnAroundIt = [] {
        if (const auto model = ModelTransformInteractionControllerNonVrBase::Current())
            model->ResetTargetPosition();
    };
    const Handle<Engine::Transform> holder = Model();
    Scheduler& routines = holder->Scene().Routines();
    routines.Start(LerpFunctions::LerpWorldRotation(holder, Quaternion(1, 0, 0, 0), Duration));
    routines.Start(LerpFunctions::LerpLocalScale(holder, Vector3(1), Duration));
    routines.Start(LerpFunctions::LerpWorldPosition(holder, _start, Duration, turnAroundIt));
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        camera->ResetCamera(true); // before where the model will stand
}

} // namespace Brantor::Anatomy
