/*
 * Carries out pointing at, selecting and focusing one part, keeping the part's own flags, its
 * material marks and its label in step with the shared selection. A selection runs from OnSelect
 * through the SelectionController to the data buttons, the tools panel and the shared action;
 * OnDeselect undoes the mark, the label, the button and the entry in the selection. Focus is
 * separate from both: it moves the turning centre and the camera. Initialize has to come first,
 * since the id it stores is the key in all these calls.
 */
#include "interaction/BonePartSelectableOnlyDemo.h"

#include "anatomy/AnatomyDataUIManager.h"
#include "anatomy/AnatomyModuleManager.h"
#include "anatomy_ui/PartToolsUIManager.h"
#include "engine/MeshRenderer.h"
#include "interaction/CameraController.h"
#include "interaction/ModelTransformInteractionControllerPC.h"
#include "interaction/PartToolsManager.h"
#include "multiuser/bus/NetworkManager.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using namespace Brantor::Anatomy;

namespace {

/// Of what is seen of an object itself, in the world.
Box BoundsOf(const SceneObject& object) {
    // Without a renderer or a mesh the result is a default Box, so callers need no check of their
    // own.
    const Handle<MeshRenderer> renderer = object.Get<MeshRenderer>();
    return renderer && renderer->Mesh()
               ? BoundsOf(renderer->Mesh()->Extent(), object.Transform().WorldMatrix())
               : Box();
}

bool IsShown(ModelModes mode) {
    const Handle<AnatomyModuleManager> module = AnatomyModuleManager::Instance();
    return module && module->ModelMode() == mode;
}

} // namespace

// Only stores its arguments; nothing is selected or shown yet.
void BonePartSelectableOnlyDemo::Initialize(const std::string& id, Handle<PartState> partState) {
    _id = id;
    _partState = partState;
}

// Switching off removes the property from the renderer instead of writing 0. Objects without a
// renderer are passed over.
void BonePartSelectableOnlyDemo::Show(const char* mark, bool isOn) {
    const Handle<MeshRenderer> renderer = Object().Get<MeshRenderer>();
    if (!renderer)
        return;
    if (isOn)
        renderer->SetFloat(mark, 1);
    else
        renderer->ClearProperty(mark);
}

// Does nothing if the part is already selected, if module or selection is absent, in Topographic
// check mode or in Diagram mode. Sub-parts are also refused while multi-selection is on.
void BonePartSelectableOnlyDemo::OnSelect() {
    const Handle<AnatomyModuleManager> module = AnatomyModuleManager::Instance();
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    if (_isSelected || !module || !selection || module->CheckMode() == CheckModes::Topographic ||
        module->ModelMode() == ModelModes::Diagram ||
        (SelectionController::s_MultiSelectionEnabled() && _IsSubPart))
        return;
    if (Label)
        Label->SetActive(true);
    // Set before the calls below, so that a call coming back into OnSelect ends at the first test.
    _isSelected = true;
    if (SelectionController::s_MultiSelectionEnabled())
        AnatomyDataUIManager::Instance()->CreateMultiSelectButton(_id);
    selection->SelectPart(_id);
    Show("_EnableHighlight", true);
    module->_OnSelectionData();
    module->_OnSelectionChangePartTool();
    OnSelectNotifyPivot(Transform());
    PartToolsUIManager::s_Instance()->OpenPartToolsPanel(_IsSubPart);
    ShareAction(900, {{"SelectItem", _id}});
}

// Outside multi-selection only a forced call has an effect. The flag isn't tested, so the clean-up
// also runs for a part that wasn't selected.
void BonePartSelectableOnlyDemo::OnDeselect(bool forceDeselect) {
    if (!SelectionController::s_MultiSelectionEnabled() && !forceDeselect)
        return;
    AnatomyDataUIManager::Instance()->DestroyMultiselectButton(_id);
    if (Label)
        Label->SetActive(false);
    Show("_EnableHighlight", false);
    _isSelected = false;
    if (const Handle<SelectionController> selection = PartToolsManager::s_SelectionController())
        selection->DeselectPart(_id);
}

// Passes on the pivot notice alone; the selection stays as it is.
void BonePartSelectableOnlyDemo::NotifyPivot(bool selected) {
    selected ? OnSelectNotifyPivot(Transform()) : OnDeSelectNotifyPivot(Transform());
}

void BonePartSelectableOnlyDemo::OnHover(bool) {
    _isHovered = true;
    Show("_EnableHover", true);
    // A selected part has its label on already, and OnHoverEnd leaves it on for the same reason.
    if (!_isSelected && Label)
        Label->SetActive(true);
}

void BonePartSelectableOnlyDemo::OnHoverEnd() {
    _isHovered = false;
    Show("_EnableHover", false);
    if (!_isSelected && Label)
        Label->SetActive(false);
}

void BonePartSelectableOnlyDemo::ToggleFocus(bool value) {
    const Handle<AnatomyModuleManager> module = AnatomyModuleManager::Instance();
    if (!module || IsShown(ModelModes::Diagram))
        return;
    _isFocused = value;
    ModelTransformInteractionControllerPC::s_HasFocusedPart() = value;
    // The model turns around the focused part; when focus ends, around its own transform again.
    // The camera is moved only when focus begins.
    if (const auto& model = module->ModelTransformInteractionControllerNonVrBase)
        model->SetTransformToRotateAround(value ? Transform() : model->Transform());
    if (value)
        CameraController::s_Instance()->SetCameraPosition(CalculateCameraFocusPosition());
    ShareAction(7000, {{"PartID", _id}, {"Status", value}});
}

// Steps back from the centre of the bounds against the view direction, so the camera's rotation is
// kept. With a field of view of 90 degrees the slope is 1: a single part of largest side 2 gives a
// distance of 0.5 * 2 + 2 / 1 = 3, while a multi-selection of the same size gives 0.99 * 1 + 1 / 1
// = 1.99.
Vector3 BonePartSelectableOnlyDemo::CalculateCameraFocusPosition() const {
    const Camera& camera = *CameraController::s_Instance()->_CameraRef;
    const float slope = std::tan(glm::radians(camera.FieldOfView()) / 2);
    const Vector3 forward = camera.Transform().Rotation() * Vector3(0, 0, 1);
    const auto largest = [](const Vector3& size) { return std::max({size.x, size.y, size.z}); };
    if (!SelectionController::s_MultiSelectionEnabled()) {
        const Box box = BoundsOf(Object());
        const float size = largest(box.Size());
        return box.Center() - forward * (0.5f * size + size / slope);
    }
    Box box;
    // The holder's position is part of the box, so the view takes in that point as well as the
    // selected parts.
    box.Add(AnatomyModuleManager::Instance()->_ModelHolder->Transform().Position());
    for (const Handle<SceneObject>& part : PartToolsManager::s_SelectionController()->_SelectedObjects()) {
        box.Add(BoundsOf(*part));
    }
    const float half = largest(box.Size()) / 2;
    return box.Center() - forward * (0.99f * half + half / slope);
}

// The focus flag is static and outlives this part, so it must be cleared here. The button and the
// selection entry go only if the part was selected.
void BonePartSelectableOnlyDemo::OnDestroyed() {
    if (_isFocused)
        ModelTransformInteractionControllerPC::s_HasFocusedPart() = false;
    if (!_isSelected)
        return;
    AnatomyDataUIManager::Instance()->DestroyMultiselectButton(_id);
    if (const Handle<SelectionController> selection = PartToolsManager::s_SelectionController())
        selection->DeselectPart(_id);
}
