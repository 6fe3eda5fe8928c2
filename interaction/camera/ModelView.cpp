#include "interaction/camera/ModelView.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "core/util/Consts.h"
#include "core/util/Gliding.h"
#include "core/util/LerpFunctions.h"
#include "engine/Runtime.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"
#include "interaction/camera/ArManager.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/ModelTransformInteractionControllerVR.h"
#include "interaction/camera/PartInSight.h"
#include "interaction/camera/PlaceToSee.h"
#include "interaction/camera/ZoomController.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/BonePartDemo.h"
#include "multiuser/bus/NetworkManager.h"
#include "ui/windows/Subject.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

using HandsStart = ModelTransformInteractionControllerVR::Start;

bool IsFinitePose(const ModelHolderNonVRTransformValues& pose) {
    const Quaternion& turn = pose._Rotation;
    return IsFinite(pose._Position) && IsFinite(pose._Scale) && std::isfinite(glm::dot(turn, turn));
}

/// Most of these parts, by their places in the body, as its systems may stand apart.
bool AreWithin(const ShownThing& thing, const std::vector<std::string>& partIds) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    std::size_t within = 0;
    for (const std::string& id : partIds) {
        const PartInfo* part = data->_partInfos.Find(id);
        if (!part)
            continue;
        const Vector3 middle = AnatomyModule::_ModelOffset + part->_LocalPosition +
                               data->_subSystemInfos.Find(part->_SubSystemId)->_LocalPosition;
        within += glm::all(glm::lessThan(glm::abs(middle - thing.middle), thing.halfSize));
    }
    return 2 * within >= partIds.size();
}

/// Before somebody with a headset.
ShownThing ThingIn(const ModelHolderNonVRTransformValues& model, const Vector3& middle, float height) {
    ShownThing thing;
    thing.middle = middle;
    thing.halfSize = Vector3(height / 2);
    thing.place = model._Position + model._Rotation * (model._Scale * middle);
    thing.scale = model._Scale.y;
    thing.reach = Vector2(thing.halfSize) * thing.scale;
    return thing;
}

} // namespace

Handle<ModelView> ModelView::Instance() { return Runtime::Current().Single<ModelView>(); }

Engine::Transform& ModelView::Model() const { return *AnatomyDataManager::Instance()->_ModelHolder(); }

Routine ModelView::Begin() {
    _start = Model().Position();
    _fullModel = _microscopic = _action = _beforeSingleParts = AtStart();
    if (const Handle<AnatomyModule> module = AnatomyModule::Instance())
        module->OnModelReset.Add(*this, [this] { ResetModelHolder(); });
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    data->OnModelModeLeaving.Add(*this, [this] { _fullModel = Present(); });
    data->OnModelModeReturning.Add(*this, [this] { Show(_fullModel); });
    if (HeadsetRig::Current())
        FollowRegionsInHeadset();
    else
        FollowRegions();
    FollowParts();
    FollowMicroscopicModels();
    FollowActions();
    co_return;
}

void ModelView::FollowRegions() {
    RegionalManager::Instance()->OnPose.Add(*this,
                                            [this](const DevelopmentTools::SavedPose& pose) { Show(pose); });
}

void ModelView::FollowRegionsInHeadset() {
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    regional->OnPose.Add(*this, [this](const DevelopmentTools::SavedPose& pose) { _nextPose = pose; });
    regional->ResetRegionalforVR.Add(*this, [this] { ResetNewRegionalForVR(); });
    regional->OnViewOpens.Add(*this, [this](RegionalManager::Gender) { _isViewComing = true; });
    regional->OnChosenShown.Add(*this, [this](const auto& ids, RegionalManager::RegionalMode mode) {
        const std::optional<ShownThing>& thing = _focused ? _focused : _shown;
        const bool isView = std::exchange(_isViewComing, false); // which may be added to another one
        if (isView && mode == RegionalManager::RegionalMode::NewOnSysystems)
            BringAgain(0); // now it tells how far it reaches
        if (!isView && mode == RegionalManager::RegionalMode::MergeOnSystems && thing &&
            !AreWithin(*thing, ids))
            ResetModelHolder(); // else all that would be as large around the user
    });
    // Where others will stand around it.
    NetworkManager::Instance()->_OnJoinedRoom.Add(*this, [this] { BringAgain(1); });
    Runtime::Current().Headset().OnWorn.Add(*this, [this](bool isWorn) {
        if (isWorn)
            Model().Scene().Routines().Start(BringWhenTracked(this));
    });
}

void ModelView::BringAgain(float seconds) {
    const std::optional<ShownThing> thing = _focused ? _focused : _shown;
    if (!thing)
        return;
    Gliding::End(Model());
    const ModelBeforeUser user = ModelBeforeUser::Now(_start);
    const ModelPicture picture = user.PictureOf(thing->middle, Model().Rotation(), 2 * thing->halfSize.y);
    const Outlines parts = Outlines::OfSolidParts();
    std::vector<Vector3> solids;
    for (const std::vector<Vector3>& part : parts.Points()) {
        for (const Vector3& point : part)
            solids.push_back(Model().PointToLocal(point));
    }
    BringBeforeUser(user.BesideWindows(picture, solids), seconds);
}

/// The user may sit now. In a room it has one place for all.
Routine ModelView::BringWhenTracked(Handle<ModelView> self) {
    co_await Until([] { return Runtime::Current().Headset().Now().isTracked; });
    co_await NextFrame(); // the eyes are there
    if (self && !NetworkManager::Instance()->CheckIfRoom())
        self->BringAgain(1);
}

void ModelView::FollowActions() {
    const Handle<ActionsManager> actions = ActionsManager::Instance();
    actions->OnActionModeLeaving.Add(*this, [this, actions] { // a reset has brought back the start's
        _action = actions->_CachedActionId().empty() ? AtStart() : Present();
    });
    actions->OnActionModeReturning.Add(*this, [this] { Show(_action); });
    actions->OnReset.Add(*this, [this] { _action = AtStart(); });
    actions->OnPose.Add(*this, [this](const DevelopmentTools::SavedPose& pose) { Show(pose); });
    actions->OnPartsChanged.Add(*this, [this, actions] {
        if (const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>()) {
            model->SetTransformToRotateAround(model->Transform());
            model->SetPositionToRotateAround(actions->FindCenter());
        }
        Outlines parts;
        for (const auto& [id, part] : actions->_SpawnedActionPartsObjects())
            parts.Add(*part);
        Measure(parts, ShownThing::Extent::BetweenWindows);
    });
    actions->OnActionSpawned.Add(*this, [this, actions] {
        if (!_shown || !CameraController::s_Instance())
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
    const std::optional<DevelopmentTools::SavedPose> pose = std::exchange(_nextPose, std::nullopt);
    if (RegionalManager::Instance()->IsMergeOn())
        return;
    if (pose)
        Show(*pose);
    else
        ResetModelHolder();
    if (const Handle<SelectionController> selection = PartToolsManager::s_SelectionController())
        selection->DeselectAllParts();
    BonePartDemo::ResetAllParts();
}

void ModelView::SetFullModelView(const ModelHolderNonVRTransformValues& model, const Vector3& camera,
                                 const std::optional<LookedAt>& lookedAt) {
    _fullModel = Checked(model, camera, lookedAt);
}

void ModelView::SetMicroscopicView(const ModelHolderNonVRTransformValues& model, const Vector3& camera,
                                   const std::optional<LookedAt>& lookedAt) {
    _microscopic = Checked(model, camera, lookedAt);
}

void ModelView::SetActionView(const ModelHolderNonVRTransformValues& model, const Vector3& camera,
                              const std::optional<LookedAt>& lookedAt) {
    _action = Checked(model, camera, lookedAt);
}

void ModelView::SetViewBeforeSingleParts(const ModelHolderNonVRTransformValues& model, const Vector3& camera,
                                         std::optional<ShownThing> shown) {
    _beforeSingleParts = Checked(model, camera, LookedAt{{}, std::move(shown)});
}

ModelView::View ModelView::AtStart() const {
    View view;
    view.model._Position = _start;
    return view;
}

ModelView::View ModelView::Checked(const ModelHolderNonVRTransformValues& model, const Vector3& camera,
                                   const std::optional<LookedAt>& lookedAt) const {
    View view = AtStart();
    if (IsFinitePose(model) && model._Position != Vector3(0)) // which older files have for the start's
        view.model = model;
    view.camera = IsFinite(camera) ? camera : Vector3(0);
    view.lookedAt = lookedAt;
    return view;
}

ModelView::View ModelView::Present() const {
    View view;
    if (const auto model = Model().Object().Get<ModelTransformInteractionController>())
        view.model = model->GetModelHolderTransformValues();
    if (const Handle<CameraController> camera = CameraController::s_Instance()) {
        Gliding::End(camera->Transform());
        view.camera = camera->GetCurrentCameraPosition();
    }
    view.lookedAt = NowLookedAt();
    return view;
}

void ModelView::Show(const View& view) {
    const auto [focused, shown] = view.lookedAt.value_or(LookedAt());
    if (const auto model = Model().Object().Get<ModelTransformInteractionController>())
        model->SetModelHolderTransformValues(view.model);
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera) {
        Continue(focused, shown);
        if (!view.lookedAt && view.model._Position != _start)
            MeasureNext(view.camera);
        return;
    }
    const bool isAtStart = AlmostEqual(view.camera, Vector3(0));
    camera->SetCameraPosition(isAtStart ? camera->_CameraStartPos() : view.camera);
    Continue(focused, shown);
    if (!view.lookedAt && !isAtStart)
        MeasureNext(camera->_CameraDestination);
}

void ModelView::MeasureNext(const Vector3& eye) {
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (camera && eye == camera->_CameraStartPos())
        return Continue({}, {}); // from there one sees the whole model
    _unmeasured = eye;
}

void ModelView::Show(const DevelopmentTools::SavedPose& pose) {
    if (ArManager::s_IsArEnabled()) // it stands in the user's room
        return;
    if (HeadsetRig::Current()) // at once, or it would fly through windows
        return BringBeforeUser(ModelPicture::Of(pose), 0);
    Model().SetPosition(pose.ModelPosition);
    Model().SetRotation(pose.ModelRotation);
    if (const Handle<CameraController> camera = CameraController::s_Instance()) {
        camera->SetCameraPosition(pose.CameraPosition);
        MeasureNext(camera->_CameraDestination);
    }
}

void ModelView::BringBeforeUser(const ModelPicture& picture, float seconds) {
    const ModelHolderNonVRTransformValues place = ModelBeforeUser::Now(_start).PlaceOf(picture);
    const Handle<Engine::Transform> holder = Model();
    Scheduler& routines = holder->Scene().Routines(); // also while it is hidden
    routines.Start(LerpFunctions::LerpWorldRotation(holder, place._Rotation, seconds));
    routines.Start(LerpFunctions::LerpLocalScale(holder, place._Scale, seconds));
    routines.Start(LerpFunctions::LerpWorldPosition(holder, place._Position, seconds));
    if (place._Position == _start) // a whole body
        Continue({}, {});
    else
        Continue({}, ThingIn(place, picture.middle, picture.height));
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
    const Outlines parts = Outlines::OfSolidParts();
    const Handle<CameraController> camera = CameraController::s_Instance();
    const bool isSeenWhole =
        !camera || Vector2(*_unmeasured) == Vector2(camera->_CameraStartPos()) || // one has come nearer
        _unmeasured->z >= PlaceToSee(*camera->_CameraRef, parts.Bounds().Center(), parts.Height() / 2, 0).z;
    if (parts.Height() > LeastOfBody * Model().LocalScale().y && isSeenWhole)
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
    if (!CameraController::s_Instance() || ArManager::s_IsArEnabled() || (!_focused && !_shown))
        return;
    Outlines parts;
    for (const std::string& id : partIds) {
        const Handle<SceneObject> part = AnatomyDataManager::Instance()->ShownObject(id);
        if (part && part->IsActive())
            parts.Add(*part);
    }
    if (parts.Points().empty() || AreWithin(InPicture(), partIds) || IsInPicture(parts))
        return;
    const std::optional<ShownThing> before = _shown;
    ResetModelHolder();
    _shownBeforeOthers = before;
}

bool ModelView::IsInPicture(const Outlines& parts) const {
    constexpr Vector2 Edge{0.48f, 0.85f}; // what only reaches in there doesn't count
    const Handle<CameraController> camera = CameraController::s_Instance();
    const std::optional<ShownThing> seen =
        ShownThing::Of(parts, ShownThing::Extent::BetweenWindows, Model(), *camera->_CameraRef,
                       camera->GetCurrentCameraPosition());
    return seen && glm::all(glm::lessThanEqual(glm::abs(seen->Area(*camera->_CameraRef).Center()), Edge));
}

void ModelView::Measure(const Outlines& parts, ShownThing::Extent extent) {
    const std::optional<Vector3> eye = std::exchange(_unmeasured, std::nullopt);
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!eye || ArManager::s_IsArEnabled())
        return;
    if (!camera)
        return MeasureInHeadset(parts);
    _focused.reset();
    _shown = ShownThing::Of(parts, extent, Model(), *camera->_CameraRef, *eye);
    Tell();
}

void ModelView::MeasureInHeadset(const Outlines& parts) {
    if (parts.Points().empty())
        return;
    Gliding::End(Model());
    const ModelHolderNonVRTransformValues model{Model().Position(), Model().Rotation(), Model().LocalScale()};
    Continue({},
             ThingIn(model, Model().PointToLocal(parts.Bounds().Center()), parts.Height() / model._Scale.y));
}

void ModelView::Tell() {
    const std::optional<ShownThing>& thing = _focused ? _focused : _shown;
    if (const auto hands = ModelTransformInteractionControllerVR::s_Instance())
        hands->CountFrom(thing ? HandsStart{thing->middle, thing->place.y, Vector3(thing->scale)}
                               : HandsStart{Vector3(0), _start.y, Vector3(1)});
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera || ArManager::s_IsArEnabled())
        return;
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
    _shownBeforeOthers.reset();
    _unmeasured.reset();
    Tell();
}

std::optional<LookedAt> ModelView::NowLookedAt() const {
    return _unmeasured ? std::nullopt : std::optional(LookedAt{_focused, _shown});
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
    if (!camera || ArManager::s_IsArEnabled() || (!_focused && !_shown))
        return;
    if (!_shown)
        return ResetModelHolder(); // the body is around both
    if (const std::optional<ShownThing> both = _shown->With(parts, Model(), *camera->_CameraRef)) {
        Continue({}, both);
        Centre(Consts::LERPING_SPEED);
        return;
    }
    const Vector3 eye = parts.PlaceBefore(*camera->_CameraRef);
    if (eye.z >= camera->_CameraStartPos().z)
        return ResetModelHolder();
    camera->SetCameraPosition(eye);
    _focused.reset();
    ShowAlone(parts);
}

void ModelView::LookAtAloneAgain() {
    if (_focused || _shown || !_shownBeforeOthers)
        return;
    Gliding::End(Model());
    Continue({}, _shownBeforeOthers);
    Centre(Consts::LERPING_SPEED);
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
    if (HeadsetRig::Current())
        Continue({}, {});
    Model().SetPosition(_start);
    Model().SetRotation({1, 0, 0, 0});
    Model().SetLocalScale(Vector3(1));
}

void ModelView::ResetModelHolder() {
    // The whole body would fly around somebody who has had a part of it before him.
    const float duration = HeadsetRig::Current() && (_focused || _shown) ? 0 : 1;
    Continue({}, {});
    if (ArManager::s_IsArEnabled())
        return ArManager::Current()->ReturnModel();
    const auto turnAroundIt = [] {
        if (const auto model = ModelTransformInteractionControllerNonVrBase::Current())
            model->ResetTargetPosition();
    };
    const Handle<Engine::Transform> holder = Model();
    Scheduler& routines = holder->Scene().Routines();
    routines.Start(LerpFunctions::LerpWorldRotation(holder, Quaternion(1, 0, 0, 0), duration));
    routines.Start(LerpFunctions::LerpLocalScale(holder, Vector3(1), duration));
    routines.Start(LerpFunctions::LerpWorldPosition(holder, _start, duration, turnAroundIt));
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        camera->ResetCamera(true); // before where the model will stand
}

} // namespace Brantor::Anatomy
