/*
 * Turns the window around its parent's origin until it no longer covers, as seen from the camera,
 * the parts that were pulled out. Each frame FindTaken brings the list of these up to date, and a
 * new place is sought only if one of them has moved relative to the windows or the list has
 * changed.
 */
#include "anatomy_ui/parts/LeavesPartInSight.h"

#include "core/Session.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/BonePartDemo.h"
#include "ui/headset/Bearing.h"

#include <utility>

using namespace Engine;
using namespace Brantor::Anatomy;

void LeavesPartInSight::OnCreated() { _home = Transform().LocalPosition(); }

void LeavesPartInSight::FindTaken() {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    const Handle<BonePartDemo> selected =
        GetFrom<BonePartDemo>(selection ? selection->_SelectedObject() : nullptr);
    // The selected part is removed and added again at the end, so the latest selection is last.
    // Parts that are gone or back in the body drop out.
    std::erase_if(_taken, [&selected](const Handle<BonePartDemo>& part) {
        return !part || part == selected || !part->IsPulledOut();
    });
    if (selected && selected->IsPulledOut())
        _taken.push_back(selected);
}

void LeavesPartInSight::OnLateUpdate(float) {
    FindTaken();
    std::vector<Vector3> places;
    for (const Handle<BonePartDemo>& part : _taken)
        places.push_back(Transform().Parent()->PointToLocal(part->Transform().Position()));
    if (std::exchange(_places, places) != places) // else it stands still, wherever the user looks from
        StandBesideTaken();
}

void LeavesPartInSight::StandBesideTaken() {
    constexpr float Nearest = -5, Farthest = 60; // between the body and what lies behind the user
    const Vector3 eyes = Brantor::Session::Current().PlayerCamera()->Transform().Position();
    std::vector<Bearing> others;
    for (const Handle<BonePartDemo>& part : _taken)
        others.push_back(Bearing::Of(BoundsOf(part->Object()), eyes));
    // The test moves the window and leaves it there, so a caller that finds a free angle can
    // simply return.
    const auto isFree = [&](float turned) {
        Stand(turned);
        return !Bearing::Of(*AsRect(&Transform()), eyes).MeetsAny(others);
    };
    const float before = _turned;
    // If no angle is free of all parts, the one selected longest ago is given up and the search
    // starts again with the rest. With none left the window goes home.
    for (; !others.empty(); others.erase(others.begin())) { // the last one matters most
        if (isFree(0) || isFree(before))                    // there it doesn't tremble with the hand
            return;
        for (float turned = Nearest; turned <= Farthest; ++turned) {
            if (isFree(turned))
                return;
        }
    }
    Stand(0);
}

void LeavesPartInSight::Stand(float turned) {
    _turned = turned;
    const Quaternion turn = FromEuler({0, turned, 0});
    Transform().SetLocalPosition(turn * _home);
    // Place and direction turn together, so the window keeps its distance and its angle to the
    // parent's origin.
    Transform().SetLocalRotation(turn * LookAlong(_home));
}
