#include "interaction/camera/ModelView.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "core/Platform.h"
#include "core/util/Gliding.h"
#include "core/util/LerpFunctions.h"
#include "engine/Runtime.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/camera/ArManager.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/PartInSight.h"
#include "interaction/camera/PlaceToSee.h"
#include "interaction/camera/ZoomController.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/BonePartDemo.h"
#include "ui/windows/Subject.h"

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
    FollowParts();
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
        model->SetPositionToRotateAround(actions->FindCenter());
        Outlines parts;
        for (const auto& [id, part] : actions->_SpawnedActionPartsObjects())
            parts.Add(*part);
        Measure(parts, ShownThing::Extent::BetweenWindows);
    });
    actions->OnActionSpawned.Add(*this, [this, actions] {
        if (!_shown)
            return;
        Outlines parts;
        actions->VisitMoments([&] {
            for (const auto& [id, part] : actions->_SpawnedActionPartsObjects())
                parts.Add(*part);
        });
        _unmeasured = _shown->camera;
        Measure(parts, ShownThing::Extent::BetweenWindows);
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
        Outlines pieces;
        for (const auto& [id, piece] : models->_SpawnedMicroscopicPartsObjects)
            pieces.Add(*piece);
        Measure(pieces, ShownThing::Extent::Whole);
    });
}

Routine ModelView::End() {
    Runtime::Current().Drop<Subject>();   // the next module's picture is about something else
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

void ModelView::SetViewBeforeSingleParts(const ModelHolderNonVRTransformValues& model, const Vector3& camera,
                                         std::optional<ShownThing> shown) {
    _beforeSingleParts = Checked(model, camera);
    _beforeSingleParts.shown = std::move(shown);
    _beforeSingleParts.isMeasured = true;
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
    view.focused = _focused;
    view.shown = _shown;
    view.isMeasured = !_unmeasured;
    return view;
}

void ModelView::Show(const View& view) {
    if (const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>())
        model->SetModelHolderTransformValues(view.model);
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera)
        return;
    const bool isAtStart = AlmostEqual(view.camera, Vector3(0));
    camera->SetCameraPosition(isAtStart ? camera->_CameraStartPos() : view.camera);
    Continue(view.focused, view.shown);
    if (!view.isMeasured && !isAtStart)
        MeasureNext(camera->_CameraDestination);
}

void ModelView::MeasureNext(const Vector3& eye) {
    if (eye == CameraController::s_Instance()->_CameraStartPos())
        return Continue({}, {}); // from there one sees the whole model
    _unmeasured = eye;
}

void ModelView::Show(const DevelopmentTools::SavedPose& pose) {
    if (ArManager::s_IsArEnabled()) // it stands in the user's room
        return;
    Model().SetPosition(pose.ModelPosition);
    Model().SetRotation(pose.ModelRotation);
    if (const Handle<CameraController> camera = CameraController::s_Instance()) {
        camera->SetCameraPosition(pose.CameraPosition);
        MeasureNext(camera->_CameraDestination);
    }
}

void ModelView::CenterPivot() {
    const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>();
    if (!model)
        return;
    const auto& parts = AnatomyDataManager::Instance()->_SpawnedParts;
    Vector3 sum(0);
    for (const auto& [id, part] : parts)
        sum += part->_PartObject->Transform().Position();
    model->SetPositionToRotateAround(sum / float(std::max<std::size_t>(parts.Size(), 1)));
}

void ModelView::MeasureBody() {
    constexpr float LeastOfBody = 1.2f; // metres
    Outlines parts;
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
        if (!part->_Fade() && !part->_PartStateData()->_IsHidden) // glass only shows where the others lie
            parts.Add(*part->_PartObject);
    }
    const Handle<CameraController> camera = CameraController::s_Instance();
    const bool isSeenWhole =
        !camera ||
        _unmeasured->z >= PlaceToSee(*camera->_CameraRef, parts.Bounds().Center(), parts.Height() / 2, 0).z;
    if (parts.Height() > LeastOfBody && isSeenWhole)
        Continue({}, {}); // one may look at any of it
    else
        Measure(parts, ShownThing::Extent::BetweenWindows);
}

void ModelView::FollowParts() {
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    regional->OnFinishedSpawning.Add(*this, [this, regional](bool) {
        if (_unmeasured && !regional->IsSpawning())
            MeasureBody();
        if (!_focused && !_shown)
            CenterPivot();
    });
    regional->OnChosenShown.Add(*this, [this](const auto& ids, RegionalManager::RegionalMode mode) {
        if (mode == RegionalManager::RegionalMode::MergeOnSystems)
            BringIntoPicture(ids);
    });
    SystemsManager::Instance()->OnSystemShown.Add(*this, [this](const std::string&) {
        if (!_shown || PartToolsManager::s_IsolateController()->IsIsolating())
            return;
        if (!_focused) // one still looks at it, but the body is around it now
            _focused = _shown;
        _shown.reset();
    });
}

void ModelView::BringIntoPicture(const std::vector<std::string>& partIds) {
    constexpr Vector2 Edge{0.48f, 0.85f}; // what only reaches in there doesn't count
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera || ArManager::s_IsArEnabled() || (!_focused && !_shown))
        return;
    Outlines parts;
    for (const std::string& id : partIds) {
        const Handle<SceneObject> part = AnatomyDataManager::Instance()->ShownObject(id);
        if (part && part->IsActive())
            parts.Add(*part);
    }
    if (parts.Points().empty())
        return;
    const std::optional<ShownThing> seen =
        ShownThing::Of(parts, ShownThing::Extent::BetweenWindows, Model(), *camera->_CameraRef,
                       camera->GetCurrentCameraPosition());
    if (!seen || glm::any(glm::greaterThan(glm::abs(seen->Area(*camera->_CameraRef).Center()), Edge)))
        ResetModelHolder();
}

void ModelView::Measure(const Outlines& parts, ShownThing::Extent extent) {
    const std::optional<Vector3> eye = std::exchange(_unmeasured, std::nullopt);
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!eye || !camera || ArManager::s_IsArEnabled())
        return;
    _focused.reset();
    _shown = ShownThing::Of(parts, extent, Model(), *camera->_CameraRef, *eye);
    Tell();
}

void ModelView::Tell() {
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera || ArManager::s_IsArEnabled())
        return;
    const std::optional<ShownThing>& thing = _focused ? _focused : _shown;
    PartInSight::Forget();
    Subject::Current()->area = thing ? std::optional(thing->Area(*camera->_CameraRef)) : std::nullopt;
    if (const Handle<ZoomController> zoom = ZoomController::Current())
        zoom->LookAt(thing ? std::optional(thing->Bounds()) : std::nullopt);
    const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>();
    if (thing && model)
        model->SetPositionToRotateAround(Model().PointToWorld(thing->middle));
}

void ModelView::Continue(std::optional<ShownThing> focused, std::optional<ShownThing> shown) {
    _focused = std::move(focused);
    _shown = std::move(shown);
    _unmeasured.reset();
    Tell();
}

ShownThing ModelView::InPicture() const {
    if (_focused || _shown)
        return _focused ? *_focused : *_shown;
    const Vector3 model = Model().Position();
    ShownThing whole;
    whole.camera = CameraController::s_Instance()->_CameraStartPos() - Vector3(model.x, model.y, 0);
    whole.place = {whole.camera.x, whole.camera.y, _start.z};
    whole.middle = whole.place - _start;
    return whole;
}

void ModelView::LookAt(const Outlines& parts, const Vector3& camera) {
    const Handle<CameraController> controller = CameraController::s_Instance();
    if (!controller || ArManager::s_IsArEnabled())
        return;
    controller->SetCameraPosition(camera);
    const bool isWholeModelSeen = controller->_CameraDestination == controller->_CameraStartPos();
    _focused = isWholeModelSeen ? std::nullopt
                                : ShownThing::Of(parts, ShownThing::Extent::Whole, Model(),
                                                 *controller->_CameraRef, controller->_CameraDestination);
    Tell();
}

void ModelView::ShowAlone(const Outlines& parts) {
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera || ArManager::s_IsArEnabled())
        return;
    _shown = ShownThing::Of(parts, ShownThing::Extent::Whole, Model(), *camera->_CameraRef,
                            camera->GetCurrentCameraPosition());
    Tell();
}

void ModelView::TakeIn(const Outlines& parts) {
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera || ArManager::s_IsArEnabled())
        return;
    for (std::optional<ShownThing>* thing : {&_shown, &_focused}) {
        if (*thing)
            (*thing)->TakeIn(parts, Model(), *camera->_CameraRef);
    }
    if (_shown || _focused)
        Tell();
}

bool ModelView::TurnTo(const Quaternion& side, float seconds) {
    const Handle<CameraController> camera = CameraController::s_Instance();
    const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>();
    if (!camera || !model || ArManager::s_IsArEnabled() || (!_focused && !_shown))
        return false;
    for (std::optional<ShownThing>* thing : {&_shown, &_focused}) {
        if (*thing)
            (*thing)->Turn(side, *camera->_CameraRef);
    }
    Tell();
    model->SmoothTurnAround(model->positionToRotateAround(), side, seconds);
    return true;
}

bool ModelView::Centre(float seconds) {
    const Handle<CameraController> camera = CameraController::s_Instance();
    const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>();
    if (!camera || !model || ArManager::s_IsArEnabled())
        return false;
    _focused.reset();
    if (!_shown)
        model->SetTransformToRotateAround(Model());
    Tell();
    if (!_shown)
        return false;
    model->SmoothMoveObject(_shown->place - Model().Rotation() * (Model().LocalScale() * _shown->middle),
                            seconds);
    camera->SetCameraPosition(_shown->camera);
    return true;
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
    Continue({}, {});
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
