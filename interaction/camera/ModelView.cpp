/*
 * Keeps what the user looks at: the model's pose, the camera and the order of parts looked at,
 * with a kept view for each kind of model that one can leave and return to. Events of the managers
 * lead here; they change _looks, and Tell then passes the result on to the hands, the picture's
 * subject, the zoom and the pivot. When a view comes without a known thing, _unmeasured holds the
 * eye until the parts have spawned and Measure can find out what is seen from there. Most
 * movements differ between a camera, a headset and AR, where much is left alone.
 */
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
#include "engine/xr/HeadsetRig.h"
#include "interaction/camera/ArManager.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/Eye.h"
#include "interaction/camera/FlightInRoom.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/ModelTransformInteractionControllerVR.h"
#include "interaction/camera/PartInSight.h"
#include "interaction/camera/PartsLookedAt.h"
#include "interaction/camera/PlaceToSee.h"
#include "interaction/camera/ZoomController.h"
#include "interaction/parts/PartToolsManager.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/windows/Subject.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

using HandsStart = ModelTransformInteractionControllerVR::Start;

constexpr float LeastOfBody = 1.2f; // metres; of less one sees too little beside so much room

/// The whole body has its middle there.
HandsStart StartOf(const std::optional<ShownThing>& thing, float bodyHeight) {
    // The limits of size and height count from this. With a thing they belong to its middle and
    // the height it is placed at, without one to the origin and the size 1.
    return thing ? HandsStart{thing->middle, thing->place.y, Vector3(thing->scale)}
                 : HandsStart{Vector3(0), bodyHeight, Vector3(1)};
}

// A part can be there while its system is switched off; then it doesn't count as shown.
bool IsPartShown(const std::string& id) { return IsThere(id) && IsSystemShown(id); }

/// And no microscopic model or the like.
bool IsBodyShown() {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    // Without a module there is no other model either, so this is true.
    return !module || !module->ShowsAnotherModel();
}

/// Whoever comes there sees something of the model. What comes from elsewhere may have it miles away, or
/// behind the camera.
bool IsInSight(const KeptView& view, const Vector3& start) {
    constexpr float Room = 4, Smallest = 0.1f, Largest = 1000; // metres, and times its size
    constexpr float Slope = 0.4f;                              // to the edge of the widest picture
    constexpr Vector3 Body{0.95f, 0.95f, 0.25f};               // half of it, with its arms spread
    const auto& [place, turn, scale] = view.model;
    const auto [least, most] = std::minmax({scale.x, scale.y, scale.z});
    // NaN fails no comparison with the limits, so it has to be caught by the finite tests; the dot
    // product covers the four numbers of the turn at once. A zero or negative scale falls below
    // the least.
    if (!IsFinite(place) || !IsFinite(scale) || !std::isfinite(glm::dot(turn, turn)) || least < Smallest ||
        most > Largest)
        return false;
    Box body;
    // The corners are turned and scaled, then boxed again along the world's axes. That box is at
    // least as large as the turned body, so the test rather accepts too much.
    for (const Vector3& corner : Box{-Body, Body}.Corners())
        body.Add(place + turn * (scale * corner));
    // The way to the nearest point of the box, which is zero for a point inside it.
    const auto wayFrom = [&body](const Vector3& point) {
        return glm::clamp(point, body.low, body.high) - point;
    };
    if (!CameraController::s_Instance())
        return glm::length(wayFrom(start)) < Room;
    const Vector3 eye = view.Eye();
    // The sideways way to the box may be 0.4 of the depth to its far side: with that at z = -0.25
    // and the eye at 1.75, less than 0.8. An eye level with the far side or beyond it fails, as
    // the right side is then zero or less.
    return glm::length(Vector2(wayFrom(eye))) < Slope * (eye.z - body.low.z);
}

/// It would draw the picture away from a group that was found elsewhere. A single part gets selected itself.
void LeaveSelected(const LookOrder::Ids& found) {
    if (found.size() > 1)
        PartInSight::Leave();
}

} // namespace

Handle<ModelView> ModelView::Instance() { return Runtime::Current().Single<ModelView>(); }

Engine::Transform& ModelView::Model() const { return *AnatomyDataManager::Instance()->_ModelHolder(); }

Routine ModelView::Begin() {
    // Has to come first, since AtStart builds the four views below from it.
    _start = Model().Position();
    _fullModel = _microscopic = _action = _beforeSingleParts = AtStart();
    if (const Handle<AnatomyModule> module = AnatomyModule::Instance())
        module->OnModelReset.Add(*this, [this] { ResetModelHolder(); });
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    // Leaving keeps the present view and returning shows it again; actions and microscopic models
    // do the same with views of their own.
    data->OnModelModeLeaving.Add(*this, [this] { _fullModel = Present(); });
    data->OnModelModeReturning.Add(*this, [this, data] {
        // Shared from the kept view, so what the room gets doesn't depend on how far Show has
        // brought the model here.
        if (!data->_CachedParts.empty()) // else it is a reset
            TellFullModel();
        Show(_fullModel);
    });
    if (HeadsetRig::Current())
        _headset = std::make_unique<ViewInHeadset>(*this, _start);
    else
        FollowRegions();
    FollowParts();
    FlightInRoom::Follow(*this);
    FollowMicroscopicModels();
    FollowActions();
    co_return;
}

void ModelView::FollowRegions() {
    RegionalManager::Instance()->OnPose.Add(*this,
                                            [this](const DevelopmentTools::SavedPose& pose) { Show(pose); });
}

void ModelView::FollowActions() {
    const Handle<ActionsManager> actions = ActionsManager::Instance();
    actions->OnActionModeLeaving.Add(*this, [this, actions] { // a reset has brought back the start's
        _action = actions->_CachedActionId().empty() ? AtStart() : Present();
    });
    actions->OnActionModeReturning.Add(*this, [this] { Show(_action); });
    actions->OnReset.Add(*this, [this] { _action = AtStart(); });
    actions->OnPose.Add(*this, [this](const DevelopmentTools::SavedPose& pose) {
        // In a headset the model is brought to the user; elsewhere the pose places model and
        // camera.
        _headset ? BringBeforeUser(ModelPicture::OfAction(pose), 0) : Show(pose);
    });
    actions->OnPartsChanged.Add(*this, [this, actions] {
        if (const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>()) {
            // The pivot is taken off whatever it was bound to before it gets the centre of the new
            // parts. If Measure then finds a thing, Tell moves the pivot on to the middle of that.
            model->SetTransformToRotateAround(model->Transform());
            model->SetPositionToRotateAround(actions->FindCenter());
        }
        Outlines parts;
        for (const auto& [id, part] : actions->_SpawnedActionPartsObjects())
            parts.Add(*part);
        Measure(parts, ShownThing::Extent::BetweenWindows);
    });
    // Once the action is there, a thing that is already looked at gets measured again, over the
    // moments that VisitMoments goes through, so that the outlines take in the movement.
    actions->OnActionSpawned.Add(*this, [this, actions] {
        if (!Thing() || !CameraController::s_Instance())
            return;
        Outlines parts;
        actions->VisitMoments([&] {
            for (const auto& [id, part] : actions->_SpawnedActionPartsObjects())
                parts.Add(*part);
        });
        // Measure does nothing without an eye, so it gets the one from which the thing was seen so
        // far.
        _unmeasured = Thing()->camera;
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

// This and the three setters below take views from elsewhere, so each of them goes through Checked
// before it is kept.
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
                                         const std::optional<LookedAt>& lookedAt) {
    _beforeSingleParts = Checked(model, camera, lookedAt);
}

KeptView ModelView::AtStart() const {
    KeptView view;
    view.model._Position = _start;
    return view;
}

KeptView ModelView::Checked(const ModelHolderNonVRTransformValues& model, const Vector3& camera,
                            const std::optional<LookedAt>& lookedAt) const {
    KeptView view{model, camera, lookedAt, {}, {}};
    // Before the test of sight, which has to judge the place where the model will really stand.
    if (model._Position == Vector3(0)) // which older files have for the start's
        view.model._Position = _start;
    // A view that fails is given up as a whole, with its camera and what was looked at, as these
    // belong together.
    return IsInSight(view, _start) ? view : AtStart();
}

// Collects the view as it can be shown again later. It isn't a mere reading: a glide of the camera
// gets ended on the way.
KeptView ModelView::Present() const {
    KeptView view;
    if (const auto model = Model().Object().Get<ModelTransformInteractionController>())
        view.model = model->GetModelHolderTransformValues();
    if (const Handle<CameraController> camera = CameraController::s_Instance()) {
        // Else the kept position could be one from the middle of a flight.
        Gliding::End(camera->Transform());
        view.camera = camera->GetCurrentCameraPosition();
    }
    if (const Handle<ZoomController> zoom = ZoomController::Current())
        view.way = zoom->WayInStep();
    // Empty while the thing is still unmeasured. Show takes that as a sign to have it measured
    // again, unlike an empty order, which means the whole model.
    view.lookedAt = NowLookedAt();
    view.choice = Subject::Current()->choice;
    return view;
}

std::optional<std::int32_t> ModelView::ShownModel() {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    return module ? std::optional(std::int32_t(module->ModelMode())) : std::nullopt;
}

// Empty where a middle would mean nothing to others: without module or camera, in AR, and while
// the thing is still unmeasured.
std::optional<Vector3> ModelView::ShownMiddle() {
    if (!AnatomyModule::Instance() || !CameraController::s_Instance() || ArManager::s_IsArEnabled() ||
        Instance()->_unmeasured)
        return std::nullopt;
    return Instance()->Thing().value_or(ShownThing()).middle;
}

// Tells where the model's origin belongs if somebody else's middle differs from the one here, and
// nothing if both are about the same.
std::optional<Vector3> ModelView::PlaceUnlessAbout(const Vector3& middle) {
    constexpr float Near = 0.05f, Share = 0.25f; // metres, and of what one looks at
    const std::optional<Vector3> own = ShownMiddle();
    const ModelView& view = *Instance();
    const ShownThing thing = view.Thing().value_or(ShownThing{.place = view._start});
    // The tolerance grows with the thing: a half size of 0.4 allows 0.1, while one of 0.1 would
    // allow 0.025 and gets 0.05.
    if (!own || glm::distance(*own, middle) < std::max(Near, Share * glm::length(thing.halfSize)))
        return std::nullopt;
    Gliding::End(view.Model()); // a turn has come before
    // Puts the thing's middle at its place. Unturned, with the place at height 1, the middle at
    // 1.5 and a scale of 2, the origin goes to 1 - 2 * 1.5 = -2.
    return thing.place - view.Model().Rotation() * (view.Model().LocalScale() * thing.middle);
}

// Null means that the message is about the model shown now, or that this can't be told; the caller
// then changes the model itself. Otherwise the change goes into the view that is kept for later.
KeptView* ModelView::Away(const std::optional<std::int32_t>& mode) {
    const std::optional<std::int32_t> shown = ShownModel();
    if (!mode || !shown || *mode == *shown)
        return nullptr;
    ModelView& view = *Instance();
    const bool isKept = *mode >= 0 && *mode <= std::int32_t(ModelModes::Micro);
    // A number that stands for no known mode gets a view of its own, so that the change reaches
    // none of the kept ones.
    return isKept ? &view.Kept(ModelModes(*mode)) : &view._none;
}

KeptView& ModelView::Kept(ModelModes mode) {
    return mode == ModelModes::Action ? _action : mode == ModelModes::Micro ? _microscopic : _fullModel;
}

void ModelView::CentreAway(KeptView& away) const {
    // The address tells which view it is. Only the full model has cached parts to be centred by;
    // the others get an empty list.
    away.Centre(&away == &_fullModel ? AnatomyDataManager::Instance()->_CachedParts : Ids(), _start);
}

void ModelView::ResizeAway(KeptView& away, const Vector3& scale) const {
    const auto hands = ModelTransformInteractionControllerVR::s_Instance();
    // The limits count from what that view looks at, not from what is shown now. Needs the hands'
    // controller, which is not tested for.
    away.model._Scale = hands->ScaleWithin(scale, StartOf(away.Thing(), _start.y));
}

// The model is placed before Continue, because Tell works out the subject's area and the pivot
// from where the model stands.
void ModelView::Show(const KeptView& view) {
    const LookedAt lookedAt = view.lookedAt.value_or(LookedAt());
    if (const auto model = Model().Object().Get<ModelTransformInteractionController>())
        model->SetModelHolderTransformValues(view.model);
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera) {
        Continue(lookedAt);
        // After Continue, which would clear the eye again.
        if (!view.lookedAt && view.model._Position != _start)
            MeasureNext(view.camera);
        return;
    }
    // A camera at zero stands for the camera's own start position.
    const bool isAtStart = AlmostEqual(view.camera, Vector3(0));
    camera->SetCameraPosition(isAtStart ? camera->_CameraStartPos() : view.camera);
    Continue(lookedAt);
    // After Continue too, since its Tell can choose anew and would replace the kept choice.
    if (view.choice)
        Subject::Current()->choice = *view.choice;
    if (!view.lookedAt && !isAtStart)
        MeasureNext(camera->_CameraDestination);
}

// Keeps the eye until the next parts are measured. Only the exact start position counts as seeing
// the whole, so pass the camera's destination and not a rounded copy.
void ModelView::MeasureNext(const Vector3& eye) {
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (camera && eye == camera->_CameraStartPos())
        return Continue({}); // from there one sees the whole model
    _unmeasured = eye;
}

void ModelView::Show(const DevelopmentTools::SavedPose& pose) {
    if (ArManager::s_IsArEnabled()) // it stands in the user's room
        return;
    if (_headset) // at once, or it would fly through windows
        return BringBeforeUser(ModelPicture::Of(pose), 0);
    Model().SetPosition(pose.ModelPosition);
    Model().SetRotation(pose.ModelRotation);
    if (const Handle<CameraController> camera = CameraController::s_Instance()) {
        camera->SetCameraPosition(pose.CameraPosition);
        // Until its parts come and tell their middle.
        if (const auto model = ModelTransformInteractionControllerNonVrBase::Current())
            model->SetPositionToRotateAround({Vector2(pose.CameraPosition), _start.z});
        MeasureNext(camera->_CameraDestination);
    }
}

// Only for a headset, as _headset is used untested. The thing is made known first; only if there
// is one does anything have to stand around it.
void ModelView::BringBeforeUser(const ModelPicture& picture, float seconds) {
    LookAtAlone(_headset->Bring(picture, seconds));
    if (Thing())
        _headset->StandAround();
}

void ModelView::ReplaceThing(std::optional<ShownThing> thing) {
    _looks.Replace(std::move(thing));
    Tell();
}

void ModelView::CenterPivot() {
    const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>();
    if (!model)
        return;
    const auto& parts = AnatomyDataManager::Instance()->_SpawnedParts;
    Vector3 sum(0);
    for (const auto& [id, part] : parts)
        sum += part->_PartObject->Transform().Position();
    // The mean of where the part objects stand, not of their outlines. Without parts the divisor
    // is 1 instead of 0, and the pivot goes to the world's origin.
    model->SetPositionToRotateAround(sum / float(std::max<std::size_t>(parts.Size(), 1)));
}

// Decides whether the user faces the whole body or some of it. _unmeasured has to be set, which
// the caller tests.
void ModelView::MeasureBody() {
    const Outlines parts = Outlines::OfSolidParts();
    const Handle<CameraController> camera = CameraController::s_Instance();
    // Whole counts for a headset, for an eye straight before the start, and for one at least as
    // far off as the full height needs.
    const bool isSeenWhole =
        !camera || Vector2(*_unmeasured) == Vector2(camera->_CameraStartPos()) || // one has come nearer
        _unmeasured->z >= PlaceToSee(*camera->_CameraRef, parts.Bounds().Center(), parts.Height() / 2, 0).z;
    // The limit shrinks with the model: at a scale of 0.5, parts higher than 0.6 are enough for a
    // body.
    if (parts.Height() > LeastOfBody * Model().LocalScale().y && isSeenWhole)
        Continue({}); // one may look at any of it
    else
        Measure(parts, ShownThing::Extent::BetweenWindows);
}

void ModelView::FollowParts() {
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    regional->OnFinishedSpawning.Add(*this, [this, regional](bool) {
        if (!IsBodyShown())
            return; // the last parts have only been called off
        // Measuring comes first, since it replaces the order of looks, and that order is told the
        // seen parts just below. While parts are still coming it waits, or it would measure too
        // few.
        if (_unmeasured && !regional->IsSpawning())
            MeasureBody();
        if (!regional->IsSpawning()) {
            _looks.Tell(SeenParts());
            TellAround();
        }
        // With a thing, Tell has set the pivot to its middle already.
        if (!Thing())
            CenterPivot();
    });
    regional->OnChosenShown.Add(*this,
                                [this](const auto& ids, RegionalManager::RegionalMode mode, bool isView) {
                                    if (mode == RegionalManager::RegionalMode::MergeOnSystems)
                                        isView ? TakeInView(ids) : BringIntoPicture(ids);
                                });
    AnatomyDataManager::Instance()->OnModelModeSelected.Add(*this, [this] { FollowLooks(); }); // meanwhile
    SystemsManager::Instance()->OnSystemChosen.Add(
        *this, [this](const std::string& system) { LookAtWholeSystem(system); });
    SystemsManager::Instance()->OnSystemSwitched.Add(*this, [this] {
        // If the zoom is showing the whole, that has to be noted first, so that FollowLooks
        // doesn't return to a thing the user has left.
        MeanWhole();
        FollowLooks();
    });
    AnatomyDataManager::Instance()->OnPartBundleDespawn.Add(*this, [this] { FollowLooks(); });
}

void ModelView::FollowLooks() {
    // Follow is asked last, so it isn't run while another model is shown, a measurement is due or
    // AR is on. If it reports nothing to do, the picture stays.
    if (!IsBodyShown() || _unmeasured || ArManager::s_IsArEnabled() ||
        !_looks.Follow(IsThere, IsPartShown, [this] { return LeftInPicture(); }))
        return;
    Gliding::End(Model());
    if (Thing())
        GoToThing(Consts::LERPING_SPEED);
    else
        GoToWhole(_headset ? 0 : 1);
}

ModelView::Ids ModelView::LeftInPicture() const {
    constexpr float HardlyAnything = 0.3f; // in halves of the picture's height
    if (!CameraController::s_Instance())
        return {};
    Gliding::End(Model()); // for all in the room alike
    Ids left = SeenParts();
    Outlines all;
    // Drops the parts that aren't in the present picture and gathers the outlines of the rest on
    // the way, for the test of their common size.
    std::erase_if(left, [&](const std::string& id) {
        const Handle<SceneObject> part = AnatomyDataManager::Instance()->ShownObject(id);
        Outlines outline;
        if (part)
            outline.Add(*part);
        if (!SeenNow(outline))
            return true;
        all.Add(*part);
        return false;
    });
    const std::optional<ShownThing> seen = SeenNow(all);
    // If what is left reaches no further than 0.3 in either direction, the result is empty, as if
    // nothing were left.
    return seen && std::max(seen->reach.x, seen->reach.y) > HardlyAnything ? left : Ids();
}

// Needs a thing. Brings its middle to its place and the camera to where it is seen from.
void ModelView::GoToThing(float seconds) {
    if (_headset)
        return _headset->BringAgain(0); // or it would fly through windows
    Tell();
    const ShownThing& thing = *Thing();
    // The same sum as in PlaceUnlessAbout: the origin is set so that the middle lands on the
    // place.
    if (const auto model = ModelTransformInteractionControllerNonVrBase::Current())
        model->SmoothMoveObject(thing.place - Model().Rotation() * (Model().LocalScale() * thing.middle),
                                seconds);
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        camera->SetCameraPosition(thing.camera);
}

void ModelView::LookAtWhole(const Ids& ids) {
    // Read before the new look is added, as that has no thing. If the whole was looked at already,
    // the look is noted and nothing flies.
    const bool wasThing = Thing().has_value();
    _looks.Add({{}, ids});
    if (wasThing)
        GoToWhole(_headset ? 0 : 1);
}

/// Where nothing else is shown than some of it, one has chosen to see all of it. Else it joins what one looks
/// at.
void ModelView::LookAtWholeSystem(const std::string& system) {
    const Ids& parts = AnatomyDataManager::Instance()->_systemInfos.Find(system)->_PartListIds;
    const auto isOfSystem = [&parts](const std::string& id) { return std::ranges::count(parts, id) > 0; };
    // With no part seen, all_of is true as well, so a system chosen into an empty scene counts as
    // a wish for the whole of it.
    if (CameraController::s_Instance() && IsBodyShown() && !ArManager::s_IsArEnabled() &&
        std::ranges::all_of(SeenParts(), isOfSystem))
        LookAtWhole(parts);
}

// For parts that have just been shown: the picture goes back to the whole only if they would
// otherwise be missed.
void ModelView::BringIntoPicture(const Ids& ids) {
    if (!CameraController::s_Instance() || ArManager::s_IsArEnabled() || _looks.IsEmpty())
        return;
    if (!Thing())
        return LookAtWhole(ids);
    Gliding::End(Model()); // the same parts are in the picture for all in the room
    Outlines parts;
    for (const std::string& id : ids) {
        const Handle<SceneObject> part = AnatomyDataManager::Instance()->ShownObject(id);
        if (part && part->IsActive())
            parts.Add(*part);
    }
    // Three reasons to stay: nothing of them is active, they lie within what is looked at, or
    // their middle is well inside the picture.
    if (!parts.Points().empty() && !AreWithin(InPicture(), ids) && !IsInPicture(parts))
        LookAtWhole(ids);
}

void ModelView::TakeInView(const Ids& ids) {
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera || !Thing())
        return BringIntoPicture(ids);
    // Stays where it is if the new parts are seen completely. Otherwise the camera goes to where
    // the solid parts fill the picture together.
    if (AreSeen(Outlines::Of(ids), Extent::Whole))
        return;
    const Outlines all = Outlines::OfSolidParts();
    LookAt(SeenParts(), all, all.PlaceToFill(*camera->_CameraRef));
}

// How the parts look from the present camera, which has to exist; callers test for it.
std::optional<ShownThing> ModelView::SeenNow(const Outlines& parts) const {
    const CameraController& camera = *CameraController::s_Instance();
    return ShownThing::Of(parts, ShownThing::Extent::BetweenWindows, Model(), *camera._CameraRef,
                          camera.GetCurrentCameraPosition());
}

bool ModelView::IsInPicture(const Outlines& parts) const {
    constexpr Vector2 Edge{0.48f, 0.85f}; // what only reaches in there doesn't count
    const std::optional<ShownThing> seen = SeenNow(parts);
    const Engine::Camera& camera = *CameraController::s_Instance()->_CameraRef;
    // Only the middle counts: at (0.4, -0.8) it is in the picture, at (0.5, 0) it is not, however
    // far the parts reach.
    return seen && glm::all(glm::lessThanEqual(glm::abs(seen->Area(camera).Center()), Edge));
}

bool ModelView::AreSeen(const Outlines& parts, Extent least) const {
    if (_headset)
        return _headset->AreSeen(parts);
    constexpr Vector2 Frame{1.2f, 0.97f}; // on most screens, between the windows at both sides
    const CameraController& camera = *CameraController::s_Instance();
    const Rect& subject = Subject::Current()->area.value_or(Rect());
    const Eye eye(*camera._CameraRef, camera.GetCurrentCameraPosition());
    Box seen;
    // Projected points, counted from the centre of the subject's area, so that the frame lies
    // around that and not around the picture's middle.
    for (const std::vector<Vector3>& points : parts.Points()) {
        for (const Vector3& point : points)
            seen.Add(eye.See(point) - Vector3(subject.Center(), 0));
    }
    // The overlap with the frame along each axis. It gets negative for parts that lie wholly
    // outside, and those fail below.
    const Vector2 size(seen.Size()),
        inside = glm::min(Vector2(seen.high), Frame) - glm::max(Vector2(seen.low), -Frame);
    const auto isWell = [&](int axis) {
        // What is to be seen whole, or is smaller than the frame, has to lie inside completely;
        // larger things have to fill half the frame. A width of 3 around the centre overlaps by
        // 2.4: enough for BetweenWindows, which asks for 1.2, but not for Whole.
        return inside[axis] >=
               (least == Extent::Whole || size[axis] < 2 * Frame[axis] ? size[axis] : Frame[axis]);
    };
    return isWell(0) && isWell(1);
}

void ModelView::Measure(const Outlines& parts, ShownThing::Extent extent) {
    // Taken and cleared at once, so one eye serves one measurement, and later calls return until
    // another eye is set.
    const std::optional<Vector3> eye = std::exchange(_unmeasured, std::nullopt);
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!eye || ArManager::s_IsArEnabled())
        return;
    if (!camera) {
        if (!parts.Points().empty())
            LookAtAlone(_headset->Measure(parts));
        return;
    }
    // Seen from the kept eye, not from where the camera is now, which may still be on its way.
    LookAtAlone(ShownThing::Of(parts, extent, Model(), *camera->_CameraRef, *eye));
}

void ModelView::LookAtAlone(std::optional<ShownThing> thing) {
    // Replaces the earlier looks by this one, which names no parts. Without a thing the order
    // becomes empty, which means the whole model.
    Continue(thing ? LookedAt{{}, {}, {{std::move(thing), {}}}} : LookedAt());
}

// Has to follow each change of _looks, or hands, subject, zoom and pivot go on with the former
// thing. The model should stand in place by then, since the area and the pivot are worked out from
// it.
void ModelView::Tell(Looked looked) {
    const std::optional<ShownThing>& thing = Thing();
    // Before the test for a camera, because hands need their new start where there is none.
    if (const auto hands = ModelTransformInteractionControllerVR::s_Instance())
        hands->CountFrom(StartOf(thing, _start.y));
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera || ArManager::s_IsArEnabled())
        return;
    PartInSight::Forget();
    if (looked == Looked::AtAnother)
        Subject::Current()->Choose();
    else
        Subject::Current()->Turn();
    Subject::Current()->area = thing ? std::optional(thing->Area(*camera->_CameraRef)) : std::nullopt;
    // Emptied first, as TellAround leaves it untouched where it doesn't apply. A mere turn leaves
    // it empty.
    Subject::Current()->around.reset();
    if (looked == Looked::AtAnother)
        TellAround();
    if (const Handle<ZoomController> zoom = ZoomController::Current())
        zoom->LookAt(thing);
    const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>();
    // The middle is in the model's space and the pivot in the world's. Without a thing the pivot
    // stays, and callers such as MeanWhole set it themselves.
    if (thing && model)
        model->SetPositionToRotateAround(Model().PointToWorld(thing->middle));
}

void ModelView::TellAround() const {
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (Thing() && camera && IsBodyShown() && !ArManager::s_IsArEnabled())
        Subject::Current()->around =
            Thing()->AreaAround(Outlines::OfSolidParts(), Model(), *camera->_CameraRef);
}

void ModelView::FollowSpread() const {
    const Handle<CameraController> camera = CameraController::s_Instance();
    Subject& subject = *Subject::Current();
    if (!Thing() || !camera || ArManager::s_IsArEnabled() || Subject::IsNear(subject.enlarged))
        return;
    const Camera& view = *camera->_CameraRef;
    // While the view is widened the parts stand apart, so the area comes from where they are now
    // and not from the thing as it was measured.
    subject.area = view.Widened() == 1 ? Thing()->Area(view) : Thing()->AreaApart(Model(), view);
    TellAround();
}

void ModelView::Continue(const LookedAt& lookedAt) {
    _looks = OrderOf(lookedAt);
    // What is looked at is known now, so no measurement is due. Who still wants one has to set the
    // eye after this call.
    _unmeasured.reset();
    Tell();
}

std::optional<LookedAt> ModelView::NowLookedAt() const {
    return _unmeasured ? std::nullopt : std::optional(LookedAt{{}, {}, _looks.Looks()});
}

ShownThing ModelView::InPicture() const {
    if (Thing())
        return *Thing();
    // Without a thing it makes one up for the whole, as if the model hadn't been shifted: with the
    // model 0.5 to the right, the camera's start counts as 0.5 further left.
    const Vector3 model = Model().Position();
    ShownThing whole;
    whole.camera = CameraController::s_Instance()->_CameraStartPos() - Vector3(model.x, model.y, 0);
    whole.place = {whole.camera.x, whole.camera.y, _start.z};
    whole.middle = whole.place - _start;
    return whole;
}

void ModelView::LookAt(const Ids& ids, const Outlines& parts, const Vector3& camera) {
    const Handle<CameraController> controller = CameraController::s_Instance();
    if (!controller || ArManager::s_IsArEnabled())
        return;
    // Before the comparison below, which reads the destination that this call sets.
    controller->SetCameraPosition(camera);
    const bool isWholeModelSeen = controller->_CameraDestination == controller->_CameraStartPos();
    // From the start position one sees the whole, so the look is kept without a thing but still
    // names its parts.
    _looks.Add({isWholeModelSeen ? std::nullopt
                                 : ShownThing::Of(parts, ShownThing::Extent::Whole, Model(),
                                                  *controller->_CameraRef, controller->_CameraDestination),
                ids});
    Tell();
    // After the look was added, since the last look is what gets sent.
    TellFlight();
}

void ModelView::LookAtAll(const Ids& ids) {
    const Handle<CameraController> camera = CameraController::s_Instance();
    Ids present = ids;
    // Parts that aren't spawned have no outline here. If none remain, the picture stays and
    // nothing is shared.
    std::erase_if(present,
                  [](const std::string& id) { return !AnatomyDataManager::Instance()->SpawnedObject(id); });
    if (!camera || !IsBodyShown() || present.empty())
        return;
    const Outlines parts = Outlines::Of(present);
    LookAt(present, parts, parts.PlaceToFill(*camera->_CameraRef));
    PartInSight::Leave();
    FlightInRoom::ShareFocus(present);
}

/// What somebody has ended before the others did it may have led elsewhere for them. The last one who goes
/// back is right.
void ModelView::TellFullModel() const {
    constexpr auto Mode = std::int32_t(ModelModes::Model);
    const auto& [model, camera, lookedAt, way, choice] = _fullModel;
    if (const auto controller = Model().Object().Get<ModelTransformInteractionController>()) {
        ShareAction(RoomActions::BodyRotation, model._Rotation, Mode);
        // Positions go out as PlaceInRoom gives them, not as they are kept here.
        ShareAction(RoomActions::BodyPosition, controller->PlaceInRoom(model._Position), Mode, {});
    }
    // Nothing about the flight is sent while the thing was unmeasured. An empty order goes out as
    // an empty look.
    if (CameraController::s_Instance() && lookedAt)
        FlightInRoom::Share(Mode, _fullModel.Eye(),
                            lookedAt->looks.empty() ? Look() : lookedAt->looks.back());
}

void ModelView::ShowAlone(const Ids& ids, const Outlines& parts) {
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera || ArManager::s_IsArEnabled())
        return;
    // Doesn't move the camera; it notes what is seen from its position, so a flight has to be set
    // before.
    _looks.Add({ShownThing::Of(parts, ShownThing::Extent::Whole, Model(), *camera->_CameraRef,
                               camera->GetCurrentCameraPosition()),
                ids});
    Tell();
}

// Makes room for parts that were just added. It tries the mildest way first: widen the present
// thing to hold them, then go before the new parts, then show the whole.
void ModelView::TakeIn(const Ids& ids, const Outlines& parts) {
    if (_headset)
        return TakeInBeforeUser(ids, parts);
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera || ArManager::s_IsArEnabled())
        return;
    Ids others = SeenParts();
    // The new parts may be shown already, and with them among the others one couldn't tell what
    // the picture was about before.
    std::erase_if(others, [&](const std::string& id) { return std::ranges::count(ids, id) > 0; });
    const Look* around = Thing() ? _looks.Around(others) : nullptr;
    if (!around)
        return GoWithinBody(ids, parts);
    const ShownThing shown = *around->thing;
    others.insert(others.end(), ids.begin(), ids.end());
    if (const std::optional<ShownThing> both = shown.With(parts, Model(), *camera->_CameraRef)) {
        _looks.Add({both, others});
        return GoToThing(Consts::LERPING_SPEED);
    }
    const Vector3 eye = parts.PlaceBefore(*camera->_CameraRef);
    // As far off as the start one sees the whole anyway, so that is noted instead of a thing.
    if (eye.z >= camera->_CameraStartPos().z)
        return LookAtWhole(ids);
    camera->SetCameraPosition(eye);
    ShowAlone(others, parts);
    LeaveSelected(ids);
}

void ModelView::TakeInBeforeUser(const Ids& ids, const Outlines& parts) {
    if (!Thing() || AreSeen(parts, Extent::Whole))
        return;
    // Parts away from the thing can't be had before the user together with it, so the whole comes
    // back.
    if (!AreAllBeside(*Thing(), ids))
        return LookAtWhole(ids);
    _looks.Add({_headset->With(*Thing(), parts), SeenParts()});
    GoToThing(0);
}

void ModelView::GoWithinBody(const Ids& ids, const Outlines& parts) {
    if (AreSeen(parts, Extent::BetweenWindows))
        return;
    CameraController& camera = *CameraController::s_Instance();
    Vector3 eye = parts.PlaceBefore(*camera._CameraRef);
    // Never nearer than now: if the parts ask for 0.8 and the camera is at 1.5, it stays at 1.5.
    // From the start's distance on, the whole is shown instead.
    eye.z = std::max(eye.z, camera.GetCurrentCameraPosition().z); // as near as the user has come
    if (eye.z >= camera._CameraStartPos().z)
        return Thing() ? LookAtWhole(ids) : camera.ResetCamera(false);
    camera.SetCameraPosition(eye);
    ShowAlone(ids, parts);
    LeaveSelected(ids);
}

// Turns the model to a side, and steps back to the whole while the thing is hidden by the body
// there. False means that there was nothing to turn around and the caller's model hasn't moved.
bool ModelView::TurnTo(const Quaternion& side, float seconds) {
    // Can replace the thing by the whole, so it has to come before the test for one.
    MeanWhole();
    const Handle<CameraController> camera = CameraController::s_Instance();
    const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>();
    if (!camera || !model || ArManager::s_IsArEnabled() || !Thing())
        return false;
    const Handle<ZoomController> zoom = ZoomController::Current();
    const Vector3 before = camera->GetCurrentCameraPosition();
    // The last turn may have stepped back already. Then the camera first returns to the thing, so
    // that the new side is judged from there.
    const bool wasHidden = (zoom && zoom->LooksAtWhole()) ||
                           AlmostEqual(before, camera->StartBefore(model->PlaceAfterTurn())); // as saved
    if (wasHidden)
        camera->SetCameraPosition(Thing()->camera);
    _looks.Turn(side, *camera->_CameraRef);
    Tell(Looked::FromAnotherSide);
    // Asked before the turn begins, because it works out the remaining way from the model's
    // present rotation.
    const bool isHidden = IsHiddenWithinBody(side);
    model->SmoothTurnAround(model->positionToRotateAround(), side, seconds);
    if (isHidden) {
        camera->SetCameraPosition(camera->StartBefore(model->PlaceAfterTurn()));
        Subject::Current()->area.reset();
        // There is a zoom here, as without one IsHiddenWithinBody is false.
        zoom->LookAt({});
    }
    // Compared with the position before all this, so stepping to the thing and back again shares
    // nothing.
    if (camera->GetCurrentCameraPosition() != before)
        TellFlight();
    return true;
}

bool ModelView::IsHiddenWithinBody(const Quaternion& side) const {
    constexpr float Least = 0.5f;
    const Handle<ZoomController> zoom = ZoomController::Current();
    if (!zoom)
        return false;
    const CameraController& camera = *CameraController::s_Instance();
    const Vector3 eye = camera.GetCurrentCameraPosition(),
                  middle = ModelTransformInteractionControllerNonVrBase::Current()->positionToRotateAround();
    // The turn that is still to come. Instead of turning the parts, the eye goes the other way
    // around the middle: for 90 degrees around y, an eye at (0, 0, 2) from the middle goes to (-2,
    // 0, 0).
    const Quaternion way = side * glm::inverse(Model().Rotation());
    const Matrix4 turn =
        glm::translate(Matrix4(1), middle) * glm::mat4_cast(way) * glm::translate(Matrix4(1), -middle);
    const auto [unseen, isUpToThing] = zoom->UnseenBefore(eye, turn);
    const Vector3 eyeNow = middle + glm::inverse(way) * (eye - middle),
                  forward =
                      glm::inverse(way) * (camera._CameraRef->Transform().Rotation() * Vector3(0, 0, 1));
    // Hidden means that less than half of the last look's parts would be seen.
    return isUpToThing && ShareSeen(_looks.Looks().back().parts, eyeNow, forward, unseen) < Least;
}

std::optional<Vector3> ModelView::PlaceBeforeWhole(const LookOrder& looks, const Ids& seen,
                                                   const Vector3& model) const {
    const Handle<CameraController> camera = CameraController::s_Instance();
    // No place if there is no thing, if a look already holds the seen parts, or if they lie beside
    // the thing.
    if (!camera || !looks.Thing() || looks.Around(seen) || AreAllBeside(*looks.Thing(), seen))
        return std::nullopt;
    // The camera keeps its distance: with the model 0.3 further along z than at the start, it goes
    // 0.3 further too.
    return camera->StartBefore(model) + Vector3(0, 0, model.z - _start.z);
}

std::optional<Vector3> ModelView::PlaceBeforeWhole() const {
    return IsBodyShown() && AnatomyModule::Instance() && !_unmeasured
               ? PlaceBeforeWhole(_looks, SeenParts(), Model().Position())
               : std::nullopt;
}

std::optional<Vector3> ModelView::PlaceBeforeWhole(const KeptView& away) const {
    const LookOrder looks(away.lookedAt ? away.lookedAt->looks : std::vector<Look>());
    // Only the full model has a list of cached parts to judge by, so other kept views give no
    // place.
    return &away == &_fullModel
               ? PlaceBeforeWhole(looks, AnatomyDataManager::Instance()->_CachedParts, away.model._Position)
               : std::nullopt;
}

// Once the user has zoomed out to the whole, the order of looks has to say so, or the next step
// would return to the former thing. The camera isn't moved.
void ModelView::MeanWhole() {
    const Handle<ZoomController> zoom = ZoomController::Current();
    if (!zoom || !zoom->ShowsWhole())
        return;
    Instance()->_looks.Add({{}, SeenParts()});
    Instance()->Tell();
    if (const auto model = ModelTransformInteractionControllerNonVrBase::Current())
        model->SetTransformToRotateAround(model->Transform());
    // After Tell, which sets no pivot without a thing.
    Instance()->CenterPivot();
}

// Tells whether the picture is now about the parts that are left. It keeps out of the way once the
// user has shifted the picture by hand by more than 0.05.
bool ModelView::MeanWhatIsLeft() {
    constexpr float Near = 0.05f; // metres, and halves of the picture's height
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera || !AnatomyModule::Instance() || !IsBodyShown() || ArManager::s_IsArEnabled() ||
        glm::length(Subject::Current()->wayByHand) > Near)
        return false;
    ModelView& view = *Instance();
    if (view.Thing()) {
        const Ids left = view._looks.IsLeft(IsPartShown) ? view.LeftInPicture() : Ids();
        if (!left.empty())
            view.ShowAlone(left, Outlines::Of(left));
        return !left.empty();
    }
    // Without a thing it acts only while the camera is still at its start, so a place the user
    // chose isn't lost.
    if (glm::distance(camera->GetCurrentCameraPosition(), camera->_CameraStartPos()) > Near)
        return false;
    view.LookAtFew();
    if (!view.Thing())
        return false;
    // Moves sideways and up or down to the few parts, but keeps the start's distance. Tell comes
    // after it.
    camera->SetCameraPosition({Vector2(view.Thing()->camera), camera->_CameraStartPos().z});
    view.Tell();
    return true;
}

// Needs an open module, a camera and at least one look, as none of them is tested here.
void ModelView::TellFlight() const {
    FlightInRoom::Share(*ShownModel(), CameraController::s_Instance()->_CameraDestination,
                        _looks.Looks().back());
}

bool ModelView::Centre(float seconds) {
    const Handle<CameraController> camera = CameraController::s_Instance();
    const auto model = Model().Object().Get<ModelTransformInteractionControllerNonVrBase>();
    if (!camera || !model || ArManager::s_IsArEnabled())
        return false;
    // Read before Widen changes the order. If nothing was looked at so far, a small rest isn't
    // made a thing.
    const bool hasLooked = !_looks.IsEmpty();
    _looks.Widen(SeenParts());
    if (hasLooked && !Thing())
        LookAtFew();
    if (Thing()) {
        GoToThing(seconds);
        return true;
    }
    model->SetTransformToRotateAround(Model());
    Tell();
    return false;
}

// Makes a thing of what is shown if it is lower than 1.2 metres. It only adds the look; the caller
// has to see to Tell. Without solid parts the height is 0 and nothing happens.
void ModelView::LookAtFew() {
    const Outlines parts = Outlines::OfSolidParts();
    const Engine::Camera& camera = *CameraController::s_Instance()->_CameraRef;
    if (parts.Height() > 0 && parts.Height() < LeastOfBody)
        _looks.Add(
            {ShownThing::Of(parts, ShownThing::Extent::Whole, Model(), camera, parts.PlaceBefore(camera)),
             SeenParts()});
}

void ModelView::CacheModelHolderAndCameraPos() { _beforeSingleParts = Present(); }

void ModelView::ApplyModelHolderAndCameraPos(const Ids& singleParts) {
    const LookOrder before = OrderOf(_beforeSingleParts.lookedAt.value_or(LookedAt()));
    // Looks at the single parts don't count as news. What remains as the last look decides whether
    // the user has moved on.
    _looks.Forget(singleParts);
    const std::vector<Look> since = _looks.Looks(), known = before.Looks();
    const bool isNew =
        !since.empty() && std::ranges::find(known, since.back().parts, &Look::parts) == known.end();
    // Goes back to the cached view if the last look was known before, or if it was about the whole
    // both then and now. Otherwise what one looked at since is kept.
    if (!isNew || (!Thing() && !before.Thing()))
        Show(_beforeSingleParts);
    else if (Thing())
        GoToThing(Consts::LERPING_SPEED);
    else
        GoToWhole(_headset ? 0 : 1);
}

// At once, with no glide, in contrast to ResetModelHolder.
void ModelView::PlaceAtStart() {
    Continue({});
    Model().SetPosition(_start);
    Model().SetRotation({1, 0, 0, 0});
    Model().SetLocalScale(Vector3(1));
}

void ModelView::ResetModelHolder() {
    // The whole body would fly around somebody who has had a part of it before him.
    const float duration = _headset && Thing() ? 0 : 1;
    // After the duration was chosen, since this call empties the thing that it depends on.
    Continue({});
    GoToWhole(duration);
}

// Brings the model back to its start. The callers have changed _looks before, so the first Tell
// already speaks of the whole.
void ModelView::GoToWhole(float duration) {
    Tell();
    if (ArManager::s_IsArEnabled())
        return ArManager::Current()->ReturnModel();
    const auto turnAroundIt = [] {
        if (const auto model = ModelTransformInteractionControllerNonVrBase::Current())
            model->ResetTargetPosition();
    };
    const Handle<Engine::Transform> holder = Model();
    Scheduler& routines = holder->Scene().Routines();
    // Turn, size and place run side by side for the same time. The place's glide also carries the
    // callback that resets the pivot's target.
    routines.Start(LerpFunctions::LerpWorldRotation(holder, Quaternion(1, 0, 0, 0), duration));
    routines.Start(LerpFunctions::LerpLocalScale(holder, Vector3(1), duration));
    routines.Start(LerpFunctions::LerpWorldPosition(holder, _start, duration, turnAroundIt));
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        camera->ResetCamera(true); // before where the model will stand
}

} // namespace Brantor::Anatomy
