/*
 * Turns the model to one of its sides or brings it back to the middle, and shares each such step
 * with the room. Actions from the room arrive in the handler set up by `Initialize`, which either
 * changes the kept view of a model that is away or calls the methods for the shown one. For a body
 * the `ModelView` gets the first try; if it declines, or without a body, the transforms are moved
 * directly.
 */
#include "interaction/camera/ViewportManager.h"

#include "anatomy/AnatomyModule.h"
#include "core/util/LerpFunctions.h"
#include "engine/Scene.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelView.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/windows/Subject.h"

using namespace Engine;
using Brantor::Anatomy::AnatomyModule;
using Brantor::Anatomy::KeptView;
using Brantor::Anatomy::ModelView;

namespace {

constexpr int Middle = 6; // rooms call it by the number behind those of the sides
const Quaternion Straight(1, 0, 0, 0);

// Empty until `Initialize` has run, so `Instance` gives an empty handle before that.
Handle<ViewportManager> s_instance;

/// Not a volume, which stays in the middle.
bool IsBody() { return bool(AnatomyModule::Instance()); }

} // namespace

Handle<ViewportManager> ViewportManager::Instance() { return s_instance; }

void ViewportManager::Initialize(const Faces& faces, Handle<Engine::Transform> within) {
    s_instance = this;
    _targetObjectFaces = faces;
    _within = within;
    FollowAction(*this, RoomActions::ViewFace, [this](int view, const auto& model) {
        if (KeptView* away = ModelView::Away(model))
            ChangeKeptView(*away, view);
        else if (view >= Middle)
            ResetObjectPositionAndZoom();
        else
            ChangeObjectView(ViewObjectFace(view));
    });
}

// A number that is neither the middle nor among the known faces changes nothing.
void ViewportManager::ChangeKeptView(KeptView& kept, int view) const {
    const auto side = _targetObjectFaces.find(ViewObjectFace(view));
    if (view >= Middle)
        ModelView::Instance()->CentreAway(kept);
    else if (side != _targetObjectFaces.end())
        kept.TurnTo(FromEuler(side->second));
}

void ViewportManager::ChangeObjectView(ViewObjectFace face) {
    const auto found = _targetObjectFaces.find(face);
    // An unknown face ends here, before anything is shared with the room.
    if (found == _targetObjectFaces.end())
        return;
    ShareAction(RoomActions::ViewFace, int(face),
                ModelView::ShownModel()); // where that leads comes behind it
    const Quaternion side = FromEuler(found->second);
    // `IsBody` has to come first: without a body the `ModelView` isn't asked at all.
    if (IsBody() && ModelView::Instance()->TurnTo(side, Consts::LERPING_SPEED))
        return;
    Scheduler& routines = Scene().Routines(); // also while it is hidden
    routines.Start(LerpFunctions::LerpLocalRotation(Transform(), side, Consts::LERPING_SPEED));
    // `_within` loses its own rotation over the same time, else a turn left in it would remain
    // besides the chosen side.
    routines.Start(LerpFunctions::LerpLocalRotation(_within, Straight, Consts::LERPING_SPEED));
}

void ViewportManager::ResetObjectPositionAndZoom() {
    ShareAction(RoomActions::ViewFace, Middle, ModelView::ShownModel());
    // When the `ModelView` has centred the body, the camera and the subject are left alone here.
    if (IsBody() && ModelView::Instance()->Centre(Consts::LERPING_SPEED))
        return;
    // Only positions go back to zero; both transforms keep their rotation.
    for (const Handle<Engine::Transform>& moved : {Handle(Transform()), _within})
        Scene().Routines().Start(LerpFunctions::LerpLocalPosition(moved, Vector3(0), Consts::LERPING_SPEED));
    if (const Handle<CameraController> camera = CameraController::s_Instance())
        camera->ResetCamera(true);
    Subject::Current()->Choose();
}
