/*
 * Turns a window around the user in steps of five degrees until neither the body hides it nor it
 * hides a part that was taken out. Each late update refreshes the list of taken parts and compares
 * their places with the last ones; only a change, or a hand letting go, starts a new search. The
 * search tries angles by really putting the window there, so the first free angle is also where it
 * stays. Resetting _takenTo is how the rest of the class asks for a new search.
 */
#include "anatomy_ui/shell/GivesWay.h"

#include "core/Session.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/parts/VRLabelManager.h"
#include "interaction/selection/BonePartDemo.h"
#include "ui/headset/StandsBeforeUser.h"

#include <algorithm>
#include <map>
#include <utility>

using namespace Engine;
using namespace Brantor::Anatomy;

namespace {

Vector3 Eyes() { return Brantor::Session::Current().PlayerCamera()->Transform().Position(); }

// True also for something deeper inside a part that was pulled out, since the parents are
// searched.
bool IsTaken(const SceneObject& thing) {
    const Handle<BonePartDemo> part = thing.FindInParents<BonePartDemo>();
    return part && part->IsPulledOut();
}

bool IsBehindBody(const AnchoredRect& window) { return StandsBeforeUser::IsHidden(window, Eyes(), IsTaken); }

/// The window stands before some of it.
bool Hides(const AnchoredRect& window, const Box& thing) {
    // In the window's own space its plane is z = 0, and what has a positive z lies beyond it.
    const Vector3 eyes = window.PointToLocal(Eyes());
    const Rect area = window.LocalRect();
    Box seen; // through the window's plane
    // Each corner beyond the plane is moved along the line to the eyes until it meets the plane.
    // With the eyes at z = -2 and a corner at z = 1 the share is -2 / -3, two thirds of the way.
    // Corners before the window are left out, so a thing entirely before it gives an empty box and
    // isn't hidden.
    for (const Vector3& corner : thing.Corners()) {
        const Vector3 point = window.PointToLocal(corner);
        if (point.z > 0)
            seen.Add(glm::mix(eyes, point, eyes.z / (eyes.z - point.z)));
    }
    return !seen.IsEmpty() && seen.low.x < area.Right() && seen.high.x > area.x && seen.low.y < area.Top() &&
           seen.high.y > area.y;
}

} // namespace

void GivesWay::OnStarted() {
    _window = Object().FindInChildren<PanelBase>(Inactive::Include);
    const Handle<StandsBeforeUser> all = Object().FindInParents<StandsBeforeUser>();
    if (!all)
        return;
    // An empty _takenTo differs from any list, even an empty one, so the next late update looks
    // for a place.
    all->OnMoved.Add(*this, [this] { _takenTo.reset(); });
    all->OnRest.Add(*this, [this] {
        if (_window && IsBehindBody(*AsRect(&_window->Transform())))
            _takenTo.reset();
    });
}

void GivesWay::FindTaken() {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    const Handle<BonePartDemo> selected =
        GetFrom<BonePartDemo>(selection ? selection->_SelectedObject() : nullptr);
    // The selected part is removed even if it is still out, so that adding it again moves it to
    // the end, where the most recent one belongs.
    std::erase_if(_taken, [&selected](const Handle<BonePartDemo>& part) {
        return !part || part == selected || !part->IsPulledOut();
    });
    if (selected && selected->IsPulledOut())
        _taken.push_back(selected);
    // These go to the front, so they are the first that FindPlace gives up.
    for (const Handle<SceneObject>& named : VRLabelManager::Named()) { // others in a room, or a scene, have
        const Handle<BonePartDemo> part = named->Get<BonePartDemo>();
        if (part && part->IsPulledOut() && std::ranges::find(_taken, part) == _taken.end())
            _taken.insert(_taken.begin(), part);
    }
}

void GivesWay::OnLateUpdate(float) {
    FindTaken();
    if (!_window || !_window->IsPanelActive())
        return _takenTo.reset();
    // Stand() notes every place it gives, so any other one came from outside and becomes the new
    // home. This also takes over the initial place in the first update.
    if (Transform().LocalPosition() != _place) { // a hand has carried it
        _home = _place = Transform().LocalPosition();
        _homeRotation = Transform().LocalRotation();
        _turned = 0;
    }
    // Measured in the parent's space, so that moving the parent with everything in it counts as no
    // change.
    std::vector<Vector3> places;
    for (const Handle<BonePartDemo>& part : _taken)
        places.push_back(Transform().Parent()->PointToLocal(part->Transform().Position()));
    const bool isHeld =
        std::ranges::any_of(_taken, [](const Handle<BonePartDemo>& part) { return part->_IsGrabed(); });
    const bool isLetGo = std::exchange(_isHeld, isHeld) && !isHeld;
    if (std::exchange(_takenTo, places) != places || isLetGo) // else it stands still, wherever he looks from
        FindPlace();
}

void GivesWay::FindPlace() {
    // Between the body and where he would have to turn, which is better only than to see nothing of it.
    constexpr float Nearest = -5, Farthest = 20, Beyond = 60, Step = 5;
    const AnchoredRect& area = *AsRect(&_window->Transform());
    std::vector<Box> others;
    for (const Handle<BonePartDemo>& part : _taken)
        others.push_back(BoundsOf(part->Object()));
    // The body's test doesn't depend on the parts in others, so each angle needs it only once,
    // even when the loop starts again with fewer parts.
    std::map<float, bool> hidden; // the same whatever hands have taken
    const auto isFree = [&](float turned) {
        Stand(turned);
        if (std::ranges::any_of(others, [&area](const Box& other) { return Hides(area, other); }))
            return false;
        const auto [place, isNew] = hidden.try_emplace(turned);
        if (isNew)
            place->second = IsBehindBody(area);
        return !place->second;
    };
    // Kept here because isFree() overwrites _turned with each angle that it tries.
    const float before = _turned;
    // Each round that finds nothing drops the part selected longest ago and tries again. Once none
    // is left, only the body counts and the window may go as far as 60 degrees; if that fails too,
    // it goes home.
    for (;; others.erase(others.begin())) {           // the last one matters most
        if (isFree(0) || (_isHeld && isFree(before))) // there it doesn't tremble with the hand
            return;
        for (float turned = Nearest; turned <= (others.empty() ? Beyond : Farthest); turned += Step) {
            if (isFree(turned))
                return;
        }
        if (others.empty())
            return Stand(0);
    }
}

void GivesWay::Stand(float turned) {
    _turned = turned;
    // The turn is around the parent's origin and mirrored for a window at the left: with _home.x =
    // -1, 10 degrees become -10.
    const Quaternion turn = FromEuler({0, _home.x < 0 ? -turned : turned, 0});
    Transform().SetLocalPosition(turn * _home);
    Transform().SetLocalRotation(turn * _homeRotation);
    // Read back rather than computed, since OnLateUpdate() compares it exactly.
    _place = Transform().LocalPosition();
}
