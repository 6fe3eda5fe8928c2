/*
 * Hides every seen part but the chosen ones, turns the view to these, and later undoes both.
 * Isolate leads to Begin or End, which work through HideOthers and ShowHidden. What ties them
 * together is the list of hidden ids: only parts that were seen before get into it, so only these
 * are shown again. Events of the model can end the isolation too.
 */
#include "interaction/parts/IsolateController.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelView.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/pointer/IFocusable.h"

#include <algorithm>
#include <utility>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

bool MovesCamera() { return AnatomyModule::Instance() && CameraController::s_Instance(); }

/// Now, or as soon as it comes.
bool IsSeen(const PartState& part) {
    const Handle<SceneObject> object = part.ShownObject();
    return object ? object->IsSwitchedOn() : !part._PartStateData()->_IsHidden;
}

} // namespace

void IsolateController::FollowModel() {
    AnatomyDataManager::Instance()->OnPartBundleDespawn.Add(*this, [this] { EndWithoutParts(); });
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    systems->OnSystemSwitched.Add(*this, [this] { EndWithoutParts(); });
    // Once a layer hides the part, it is no longer this class's to show again.
    systems->OnLayerPartHidden.Add(*this, [this](const std::string& id) { std::erase(_hidden, id); });
    const Handle<RegionalManager> regional = RegionalManager::Instance();
    regional->OnViewOpens.Add(*this, [this, regional](Gender) {
        if (!regional->IsMergeOn())
            EndForView();
    });
    if (const Handle<AnatomyModule> module = AnatomyModule::Instance())
        module->OnModeLeaves.Add(*this, [this](ModelModes) { // the body is remembered without it
            if (_isIsolating)
                Isolate({}, false);
        });
}

// Listeners hear the real state even if nothing changed: with no parts and true they are told
// false, unless an isolation is already going on.
void IsolateController::Isolate(const Ids& parts, bool value) {
    if (value)
        Begin(parts);
    else if (_isIsolating)
        End();
    OnSwitched(_isIsolating);
}

// Going from one isolation to another first shows what the old one hid, so that HideOthers judges
// all parts afresh. The camera's place is stored only at the start of the first, so End returns to
// where the user was before all of them.
void IsolateController::Begin(const Ids& parts) {
    if (parts.empty())
        return;
    if (_isIsolating && parts != _isolated)
        ShowHidden();
    else if (!_isIsolating && MovesCamera())
        ModelView::Instance()->CacheModelHolderAndCameraPos();
    _isIsolating = true;
    _isolated = parts;
    HideOthers();
}

// Only takes over the lists; it neither hides parts nor moves the camera.
void IsolateController::Continue(std::vector<std::string> isolated, std::vector<std::string> hidden) {
    _isolated = std::move(isolated);
    _hidden = std::move(hidden);
    _isIsolating = !_isolated.empty();
    OnSwitched(_isIsolating);
}

void IsolateController::End() {
    _isIsolating = false;
    if (MovesCamera())
        ModelView::Instance()->ApplyModelHolderAndCameraPos(_isolated);
    ShowHidden();
}

/// The view brings its own parts and its own look at them.
void IsolateController::EndForView() {
    // Unlike End, this leaves the camera alone.
    if (!std::exchange(_isIsolating, false))
        return;
    ShowHidden();
    OnSwitched(false);
}

// One isolated part that is still shown, in an active subsystem, is enough to go on.
void IsolateController::EndWithoutParts() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const bool isAnyShown = std::ranges::any_of(_isolated, [&](const std::string& id) {
        return data->IsShown(id) && data->GetPartState(id)->GetSubSystemObject()->IsActive();
    });
    // The flag is needed, as _isolated keeps its ids after the end.
    if (_isIsolating && !isAnyShown)
        Isolate({}, false);
}

void IsolateController::HideOthers() {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    Handle<SceneObject> focus;
    for (const std::string& id : data->ShownParts()) {
        const Handle<PartState> part = data->GetPartState(id);
        if (std::ranges::find(_isolated, id) != _isolated.end()) {
            // The last isolated part that has an object gets the focus. Without one, the others
            // are hidden but the view stays.
            focus = part->_PartObject ? part->_PartObject : focus;
        } else if (IsSeen(*part)) {
            part->HidePart();
            _hidden.push_back(id);
            OnItemHide(*part);
        }
    }
    const Handle<IFocusable> part = GetFrom<IFocusable>(focus);
    if (!part)
        return;
    part->ToggleFocus(true);
    Outlines seen;
    for (const std::string& id : _isolated) {
        if (const Handle<SceneObject> object = data->SpawnedObject(id))
            seen.Add(*object);
    }
    ModelView::Instance()->ShowAlone(_isolated, seen);
}

void IsolateController::ShowHidden() {
    // The list is emptied before the loop, so handlers of OnItemUnHide already find nothing
    // hidden.
    for (const std::string& id : std::exchange(_hidden, {})) {
        const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(id);
        part->Reinitialize(); // also of one that has gone meanwhile, for when it comes again
        OnItemUnHide(*part);
    }
}

} // namespace Brantor::Anatomy
