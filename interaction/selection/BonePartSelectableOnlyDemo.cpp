/*
 * Marks a part as hovered or selected and, when it is focused, makes it the model's turning point
 * and flies the view to it. ToggleFocus also sets the flag that a part is focused, which is shared
 * by all parts, and tells the room. FlyThere works out the eye's place, for this part alone or for
 * all that are selected. Destroying a focused part clears the shared flag, which would otherwise
 * outlive it.
 */
#include "interaction/selection/BonePartSelectableOnlyDemo.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "core/util/Gliding.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerPC.h"
#include "interaction/camera/ModelView.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/MarkPart.h"
#include "multiuser/bus/RoomActions.h"

#include <algorithm>

using namespace Engine;
using namespace Brantor::Anatomy;

void BonePartSelectableOnlyDemo::Initialize(const std::string& id, Handle<PartState> partState) {
    _id = id;
    _partState = partState;
}

void BonePartSelectableOnlyDemo::Mark(const char* mark, bool isOn) {
    MarkPart(Object(), _IsSubPart ? nullptr : _partState, mark, isOn);
}

void BonePartSelectableOnlyDemo::NotifyPivot(bool selected) {
    selected ? OnSelectNotifyPivot(Transform()) : OnDeSelectNotifyPivot(Transform());
}

void BonePartSelectableOnlyDemo::OnHover(bool) {
    _isHovered = true;
    Mark("_EnableHover", true);
    // While the part is selected, hovering neither shows nor hides its label.
    if (!_IsSelected() && Label)
        Label->SetActive(true);
}

void BonePartSelectableOnlyDemo::OnHoverEnd() {
    _isHovered = false;
    Mark("_EnableHover", false);
    if (!_IsSelected() && Label)
        Label->SetActive(false);
}

void BonePartSelectableOnlyDemo::ToggleFocus(bool value) {
    // In a diagram nothing is focused, and the room isn't told either.
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    if (!module || module->ModelMode() == ModelModes::Diagram)
        return;
    _isFocused = value;
    // A glide still under way would carry the part away from the place that the view is worked out
    // for.
    Gliding::End(Transform());
    ModelTransformInteractionControllerPC::s_HasFocusedPart() = value;
    const auto model = ModelTransformInteractionControllerNonVrBase::Current();
    if (value && model)
        model->SetTransformToRotateAround(Transform());
    else if (model) // around the same point: one still looks there
        model->_transformToRotateAround = model->Transform();
    if (value)
        FlyThere();
    ShareAction(RoomActions::FocusItem, _id, value);
}

void BonePartSelectableOnlyDemo::FlyThere() const {
    const Camera& camera = *CameraController::s_Instance()->_CameraRef;
    Outlines parts;
    parts.Add(Object());
    if (!SelectionController::s_MultiSelectionEnabled()) {
        Vector3 eye = parts.PlaceBefore(camera);
        // The view may stay farther off than PlaceBefore wants, but no farther than PlaceToFill.
        // With these at z -3 and -5, a camera at -4 stays at -4, and one at -8 comes to -5.
        if (PartToolsManager::s_IsolateController()->IsIsolating()) // it stays as large as all of it can be
            eye.z = std::min(eye.z, std::max(parts.PlaceToFill(camera).z,
                                             CameraController::s_Instance()->GetCurrentCameraPosition().z));
        return ModelView::Instance()->LookAt({AnatomyDataManager::Instance()->WholePartOf(_id)}, parts, eye);
    }
    // The parts alone fill the picture: beside the body's middle, those of a foot would hardly be seen. A
    // double click takes this one out of the selection again.
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    for (const Handle<SceneObject>& part : selection->_SelectedObjects()) {
        Gliding::End(part->Transform());
        parts.Add(*part);
    }
    std::vector<std::string> ids = selection->_SelectedPartsIds();
    // Its outline is in parts from the start, so its id has to be in the list too.
    ids.push_back(_id);
    ModelView::Instance()->LookAt(ids, parts, parts.PlaceToFill(camera));
}

void BonePartSelectableOnlyDemo::OnDestroyed() {
    if (_isFocused)
        ModelTransformInteractionControllerPC::s_HasFocusedPart() = false;
    LeaveSelection();
}
