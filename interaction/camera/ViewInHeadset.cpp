/*
 * Places the model before a headset's wearer and describes what then stands there as a
 * `ShownThing`. Events of the regions, the room and the headset lead to `BringAgain`, which lets
 * `ModelBeforeUser` work out a picture of the current thing and hands it to `Bring`. That starts
 * the movement and returns the thing as it will be on arrival, which the `ModelView` then keeps. A
 * pose announced for a view waits in `_nextPose` until the region is replaced. `_start`, the whole
 * body's place, also serves to recognise that no single thing is shown.
 */
#include "interaction/camera/ViewInHeadset.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/RegionalManager.h"
#include "core/util/Gliding.h"
#include "core/util/LerpFunctions.h"
#include "engine/Runtime.h"
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"
#include "interaction/camera/ModelView.h"
#include "interaction/camera/PartsLookedAt.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/BonePartDemo.h"
#include "ui/headset/StandsBeforeUser.h"

#include <algorithm>
#include <utility>
#include <vector>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

// Only a height is known, so the thing becomes a cube in the model's space. `reach` is in the
// world's measure: a height of 0.4 at scale 2 gives a half size of 0.2 and a reach of 0.4. The y
// scale stands for all three axes.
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

ViewInHeadset::ViewInHeadset(ModelView& view, const Vector3& start) : _view(view), _start(start) {
    FollowRegions();
}

Engine::Transform& ViewInHeadset::Model() const { return *AnatomyDataManager::Instance()->_ModelHolder(); }

void ViewInHeadset::FollowRegions() {
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    // Only kept here. `ReplaceRegion` uses it up, so the pose has to be announced before
    // `ResetRegionalforVR` is raised for the same view.
    regional->OnPose.Add(*this, [this](const DevelopmentTools::SavedPose& pose) { _nextPose = pose; });
    regional->ResetRegionalforVR.Add(*this, [this] { ReplaceRegion(); });
    regional->OnChosenShown.Add(
        *this, [this](const auto& ids, RegionalManager::RegionalMode mode, bool isView) {
            if (isView && mode == RegionalManager::RegionalMode::NewOnSysystems)
                BringAgain(0); // now it tells how far it reaches
            // With no current thing the inner condition is false, so the parts are looked at as a
            // whole then too.
            if (!isView && mode == RegionalManager::RegionalMode::MergeOnSystems && _view.HasLooked() &&
                !(_view.Thing() && AreAllBeside(*_view.Thing(), ids)))
                _view.LookAtWhole(ids); // else all that would be as large around the user
        });
    // Where others will stand around it.
    NetworkManager::Instance()->_OnJoinedRoom.Add(*this, [this] { BringAgain(1); });
    Runtime::Current().Headset().OnWorn.Add(*this, [this](bool isWorn) {
        if (isWorn)
            Model().Scene().Routines().Start(BringToWearer(this));
    });
}

// Without a thing, as when the whole body is shown, the model stays where it is.
void ViewInHeadset::BringAgain(float seconds) {
    const std::optional<ShownThing> thing = _view.Thing();
    if (!thing)
        return;
    Gliding::End(Model());
    const ModelBeforeUser user = ModelBeforeUser::Now(_start);
    // The height is twice the half size, which undoes the halving in `ThingIn`, so bringing a
    // thing again and again doesn't change its size. The rotation is the present one and thus
    // keeps what hands have turned.
    const ModelPicture picture = user.PictureOf(thing->middle, Model().Rotation(), 2 * thing->halfSize.y);
    const Outlines parts = Outlines::OfSolidParts();
    std::vector<Vector3> solids;
    for (const std::vector<Vector3>& part : parts.Points()) {
        // In the model's space, like the picture's middle, the points stay right wherever the
        // model is put.
        for (const Vector3& point : part)
            solids.push_back(Model().PointToLocal(point));
    }
    _view.ReplaceThing(Bring(user.BesideWindows(picture, solids), seconds));
}

/// The user may sit now. In a room it has one place for all.
Routine ViewInHeadset::BringToWearer(Handle<ViewInHeadset> self) {
    // The object may be gone after this wait, which is why the routine is static and tests a
    // handle instead of relying on `this`.
    co_await NextFrame(); // the windows are there
    if (self && !NetworkManager::Instance()->CheckIfRoom())
        self->BringAgain(1);
}

void ViewInHeadset::ReplaceRegion() {
    // Taken out before the early return, so that a pose which came with a merge can't be applied
    // to a later view.
    const std::optional<DevelopmentTools::SavedPose> pose = std::exchange(_nextPose, std::nullopt);
    if (RegionalManager::Instance()->IsMergeOn())
        return;
    if (pose)
        _view.Show(*pose);
    else
        _view.ResetModelHolder();
    if (const Handle<SelectionController> selection = PartToolsManager::s_SelectionController())
        selection->DeselectAllParts();
    BonePartDemo::ResetAllParts();
}

// Returns at once, while the three movements run on for the same time. The thing is therefore
// computed from the target place, not from the model's present transform.
std::optional<ShownThing> ViewInHeadset::Bring(const ModelPicture& picture, float seconds) const {
    const ModelHolderNonVRTransformValues place = ModelBeforeUser::Now(_start).PlaceOf(picture);
    const Handle<Engine::Transform> holder = Model();
    Scheduler& routines = holder->Scene().Routines(); // also while it is hidden
    routines.Start(LerpFunctions::LerpWorldRotation(holder, place._Rotation, seconds));
    routines.Start(LerpFunctions::LerpLocalScale(holder, place._Scale, seconds));
    routines.Start(LerpFunctions::LerpWorldPosition(holder, place._Position, seconds));
    // The comparison is exact: a place even slightly off `_start` counts as that of a single
    // thing.
    const bool isWholeBody = place._Position == _start;
    return isWholeBody ? std::nullopt : std::optional(ThingIn(place, picture.middle, picture.height));
}

void ViewInHeadset::StandAround() const {
    constexpr float ArmsLength = 1; // metres
    const std::optional<float> distance = ModelBeforeUser::Now(_start).distance;
    const Vector3 way = HeadsetRig::Current()->Head().position - _start;
    // Height is left out, as only the steps on the floor matter. With a distance of 2 the windows
    // come back while the head is within 1 metre of `_start`; with a distance below 1 they never
    // do.
    if (!distance || glm::length(Vector2(way.x, way.z)) > *distance - ArmsLength)
        return;
    if (const Handle<StandsBeforeUser> windows = StandsBeforeUser::Current())
        windows->Appear();
}

// One point out of sight is enough for false. Without any points the answer is true.
bool ViewInHeadset::AreSeen(const Outlines& parts) const {
    const ModelBeforeUser user = ModelBeforeUser::Now(_start);
    return std::ranges::all_of(parts.Points(), [&user](const std::vector<Vector3>& points) {
        return std::ranges::all_of(points, [&user](const Vector3& point) { return user.Sees(point); });
    });
}

ShownThing ViewInHeadset::Measure(const Box& parts) const {
    const ModelHolderNonVRTransformValues model{Model().Position(), Model().Rotation(), Model().LocalScale()};
    // The box is in the world, so its height is divided by the scale: 0.8 at scale 2 becomes 0.4
    // in the model. Its width and depth have no influence.
    return ThingIn(model, Model().PointToLocal(parts.Center()), parts.Size().y / model._Scale.y);
}

ShownThing ViewInHeadset::Measure(const Outlines& parts) const {
    Gliding::End(Model());
    return Measure(parts.Bounds());
}

ShownThing ViewInHeadset::With(const ShownThing& thing, const Outlines& parts) const {
    // The half size is scaled but not turned, so the thing goes into the box upright along the
    // world's axes. If it spans heights 1.0 to 1.4 and the parts 1.3 to 1.8, both together are 0.8
    // high.
    const Vector3 middle = Model().PointToWorld(thing.middle), half = Model().LocalScale() * thing.halfSize;
    Box both = parts.Bounds();
    both.Add(middle - half);
    both.Add(middle + half);
    return Measure(both);
}

} // namespace Brantor::Anatomy
