/*
 * Carries out the tools for selected parts: hiding, fading, isolating and resetting. The usual
 * path of a tool is to find the ids, change the model through the controllers, raise OnToolUsed
 * for the buttons and share the action with the room. What comes from the room enters by the same
 * methods, with ids in place of the selection. Begin creates the controllers that everything else
 * relies on, and End takes the keys away again.
 */
#include "interaction/parts/PartToolsManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/SystemsManager.h"
#include "engine/Runtime.h"
#include "engine/input/Pointing.h"
#include "engine/ui/InputField.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelView.h"
#include "interaction/pointer/Vit_InteractorController.h"
#include "interaction/selection/BonePartDemo.h"
#include "interaction/selection/ISelectable.h"
#include "interaction/selection/PartsInRoom.h"
#include "multiuser/bus/RoomActions.h"

#include <algorithm>

using namespace Engine;
using Brantor::Input::InputManager;

namespace Brantor::Anatomy {

namespace {

/// Who types means the text with his keys, not the model.
bool IsTyping() {
    // A field that has the focus but is not being edited does not count.
    const Handle<SceneObject> focused = Runtime::Current().Pointing().Focused();
    const Handle<InputField> field = focused ? focused->Get<InputField>() : nullptr;
    return field && field->IsEditing();
}

/// Parts of those of which only a piece is selected.
std::vector<std::string> WholeParts(std::vector<std::string> ids) {
    // The list keeps its length, so two pieces of one part both become the id of that part.
    for (std::string& id : ids)
        id = AnatomyDataManager::Instance()->WholePartOf(id);
    return ids;
}

} // namespace

Handle<PartToolsManager> PartToolsManager::s_Instance() {
    return Runtime::Current().Single<PartToolsManager>();
}
Handle<SelectionController> PartToolsManager::s_SelectionController() {
    // The manager owns the controllers; these handles are null until Begin has created them.
    return s_Instance()->_selection.get();
}
Handle<AnatomyFadeController> PartToolsManager::s_FadeController() { return s_Instance()->_fade.get(); }
Handle<IsolateController> PartToolsManager::s_IsolateController() { return s_Instance()->_isolate.get(); }
// Stays null where there is no AnatomyModule, as Begin creates it only with one.
Handle<PartReading> PartToolsManager::s_Reading() { return s_Instance()->_reading.get(); }

std::vector<std::string> PartToolsManager::SelectedIds() const {
    // May be asked before Begin has made the selection.
    if (!_selection || !_selection->AreAnyPartsSelected())
        return {};
    // In single mode the list holds just the one selected part.
    return SelectionController::s_MultiSelectionEnabled()
               ? _selection->_SelectedPartsIds()
               : std::vector<std::string>{_selection->_SelectedPartId()};
}

bool PartToolsManager::AreSelectedHidden() const {
    const std::vector<std::string> ids = SelectedIds();
    // An empty list would satisfy all_of, hence the check before it. A part without a shown object
    // counts as not hidden.
    return !ids.empty() && std::ranges::all_of(ids, [](const std::string& id) {
        const Handle<SceneObject> object = AnatomyDataManager::Instance()->ShownObject(id);
        return object && !object->IsSwitchedOn();
    });
}

bool PartToolsManager::AreSelectedFaded() const {
    const std::vector<std::string> ids = SelectedIds();
    // One selected part that is not faded, or has no state, makes the answer false.
    return !ids.empty() && std::ranges::all_of(ids, [](const std::string& id) {
        const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(id);
        return part && part->_Fade();
    });
}

// The buttons speak for the selection. An action on other parts, say one from the room, must not
// change them, so the ids have to be the same and in the same order.
void PartToolsManager::TellUse(PartTool tool, const Ids& ids, bool isOn) {
    if (ids == SelectedIds())
        OnToolUsed(tool, isOn);
}

// Brings the buttons in line with the parts' real state. Fade is left out while the others are
// faded.
void PartToolsManager::TellWhatWasDoneToSelected() {
    OnToolUsed(PartTool::Hide, AreSelectedHidden());
    if (!_fade->AreOthersFaded())
        OnToolUsed(PartTool::Fade, AreSelectedFaded());
}

void PartToolsManager::Hide(const Ids& ids, bool hides) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    for (const std::string& id : ids) {
        // An id without a state of its own may still have an object, such as a piece of a part;
        // that is switched directly.
        if (const Handle<PartState> part = data->GetPartState(id))
            hides ? part->HidePart() : part->Reinitialize();
        else if (const Handle<SceneObject> subpart = data->SpawnedObject(id))
            subpart->SetActive(!hides);
    }
    TellUse(PartTool::Hide, ids, hides);
    ShareAction(RoomActions::HideSelected, hides, TextOf(ids));
}

void PartToolsManager::ManageSelectedPartsVisibility(bool hides) {
    // Without a selection the button is set back, and the room hears nothing.
    if (_selection && _selection->AreAnyPartsSelected())
        Hide(SelectedIds(), hides);
    else
        OnToolUsed(PartTool::Hide, false); // there was nothing to hide
}

// Hides one part, selected or not. An unknown id ends here and is not shared, and the button
// changes only if it is the selected part.
void PartToolsManager::HidePart(const std::string& partId) {
    const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(partId);
    if (!part)
        return;
    if (const Handle<SceneObject> object = part->ShownObject())
        object->SetActive(false);
    if (_selection && partId == _selection->_SelectedPartId())
        OnToolUsed(PartTool::Hide, true);
    ShareAction(RoomActions::HidePart, partId);
}

void PartToolsManager::Fade(bool value) {
    // Nothing selected means nothing to fade or share, but a button that was pressed has to go
    // back.
    if (const Ids ids = SelectedIds(); !ids.empty())
        Fade(ids, value);
    else
        OnToolUsed(PartTool::Fade, false);
}

void PartToolsManager::Fade(const Ids& ids, bool value) {
    _fade->Fade(ids, value);
    TellUse(PartTool::Fade, ids, value);
    ShareAction(RoomActions::Fade, value, TextOf(ids));
}

// The parts that stand out are whole ones, even if only a piece of each is selected.
void PartToolsManager::FadeOther(bool value) { FadeOther(WholeParts(SelectedIds()), value); }

void PartToolsManager::FadeOther(const Ids& standingOut, bool value) {
    _fade->FadeOther(standingOut, value);
    // Told without comparing ids, as this tool is about all the other parts and not the selection.
    OnToolUsed(PartTool::FadeOther, value);
    ShareAction(RoomActions::FadeOther, value, TextOf(standingOut));
}

// Takes over a fading that was begun elsewhere, without sharing it. An empty list of faded parts
// sets the button to off.
void PartToolsManager::ContinueFadingOthers(const std::vector<std::string>& faded,
                                            const std::vector<std::string>& standingOut) {
    _fade->Continue(faded, standingOut);
    OnToolUsed(PartTool::FadeOther, !faded.empty());
}

void PartToolsManager::StopFadingOthers() {
    _fade->FadeOther({}, false); // else it would bring back what is faded later
    OnToolUsed(PartTool::FadeOther, false);
}

// Whole parts here too, as IsolateController compares these ids with those of the shown parts.
void PartToolsManager::Isolate(bool value) { Isolate(WholeParts(SelectedIds()), value); }

void PartToolsManager::Isolate(const Ids& ids, bool value) {
    // First: the others' cameras start from where they are, too.
    ShareAction(RoomActions::Isolate, value, TextOf(ids));
    _isolate->Isolate(ids, value);
}

// Changes the mode here only; SwitchMultiSelection also tells the room.
void PartToolsManager::ToggleMultiSelection(bool value) { _selection->ToggleMultiSelection(value); }

void PartToolsManager::SwitchMultiSelection(bool value) {
    // No change, so nothing to share.
    if (value == SelectionController::s_MultiSelectionEnabled())
        return;
    ToggleMultiSelection(value);
    ShareAction(RoomActions::MultiSelect, value); // else the others hide and fade one part of several
}

// Sets back the view, the parts, what was uncovered, the feature maps and the selection, in this
// order, and then has the room do the same.
void PartToolsManager::ResetPartTool() {
    ModelView::Instance()->ResetModelHolder();
    BonePartDemo::ResetAllParts();
    SystemsManager::Instance()->UncoverHidden();
    FeatureMappingManager::Instance()->DeleteAllFeatureMaps();
    _selection->DeselectAllParts();
    // If the selection still knows an object after that, it is told by itself as well.
    if (const auto part = GetFrom<ISelectable>(_selection->_SelectedObject()))
        part->OnDeselect(true);
    ShareAction(RoomActions::ResetPartTool);
}

void PartToolsManager::ResetMicroscopic() {
    BonePartDemo::ResetPieces();
    ShareAction(RoomActions::ResetMicroscopic);
}

// Two things end the fading of others: a reset of the model, and a newly selected part under the
// conditions below.
void PartToolsManager::FollowModel(AnatomyModule& module) {
    module.OnModelReset.Add(*this, [this] { StopFadingOthers(); });
    _selection->OnPartSelected.Add(*this, [this](const SelectablePart&) {
        // Their systems may have been switched off and on.
        if (!SelectionController::s_MultiSelectionEnabled() && !_fade->AreOthersFaded())
            StopFadingOthers();
    });
}

// KnownIn turns the shared text back into ids. Hiding and fading take them as they are, pieces
// included, while isolating and fading others need whole parts. The mode for several parts is
// shared but not followed here.
void PartToolsManager::FollowRoom() {
    FollowAction(*this, RoomActions::HideSelected,
                 [this](bool hides, const std::string& parts) { Hide(KnownIn(parts), hides); });
    FollowAction(*this, RoomActions::HidePart, [this](const std::string& partId) { HidePart(partId); });
    FollowAction(*this, RoomActions::Isolate, [this](bool value, const std::string& parts) {
        Isolate(WholeParts(KnownIn(parts)), value);
    });
    FollowAction(*this, RoomActions::Fade,
                 [this](bool value, const std::string& parts) { Fade(KnownIn(parts), value); });
    FollowAction(*this, RoomActions::FadeOther, [this](bool value, const std::string& parts) {
        FadeOther(WholeParts(KnownIn(parts)), value);
    });
    FollowAction(*this, RoomActions::ResetPartTool, [this] { ResetPartTool(); });
    FollowAction(*this, RoomActions::ResetMicroscopic, [this] { ResetMicroscopic(); });
}

// The order matters: the three controllers exist before the first wait, so the static getters can
// hand them out while the selection initializes. PartReading comes last, because it hooks itself
// to the selection and the AnatomyModule.
Routine PartToolsManager::Begin() {
    _selection = std::make_unique<SelectionController>();
    _fade = std::make_unique<AnatomyFadeController>();
    _isolate = std::make_unique<IsolateController>();
    co_await _selection->InitializeFeature();
    _isolate->FollowModel();
    _selection->OnSelectionChange.Add(*this, [this] { _fade->FollowSelection(); });
    if (CameraController::s_Instance()) { // there are keys beside its screen
        // Ctrl only turns the mode on. It is ignored while typing, while a tool blocks the
        // pointer, or in a mode other than the body's; without an AnatomyModule the body counts as
        // shown.
        _ctrlToggleMultiselect = InputManager::SetCtrlPressDownAction([](const InputAction::Context&) {
            const Handle<AnatomyModule> module = AnatomyModule::Instance();
            const bool isBodyShown = !module || module->ModelMode() == ModelModes::Model;
            const bool isForTool = Vit_InteractorController::ToolBlocker();
            if (isBodyShown && !IsTyping() && !isForTool)
                s_Instance()->SwitchMultiSelection(true);
        });
        // Delete only hides and never shows again, so pressing it twice does no more than once.
        __delToggleHide = InputManager::SetDeletePressDownAction([](const InputAction::Context&) {
            if (!IsTyping() && Vit_InteractorController::_CanInteract())
                s_Instance()->ManageSelectedPartsVisibility(true);
        });
    }
    // Rooms, resets and reading matter come with the AnatomyModule; without it only the tools
    // themselves work.
    if (const Handle<AnatomyModule> module = AnatomyModule::Instance()) {
        FollowModel(*module);
        FollowRoom();
        _reading = std::make_unique<PartReading>();
        co_await _reading->InitializeFeature();
    }
    co_await NextFrame();
}

Routine PartToolsManager::End() {
    co_await _selection->DestroyFeature();
    for (const Input::ActionHolder& keys : {_ctrlToggleMultiselect, __delToggleHide}) {
        // Begin sets the keys only where there is a CameraController, so these holders may be
        // empty.
        if (keys._InputAction)
            InputManager::RemoveAction(keys);
    }
    // After this the manager can no longer be had from the runtime, so the selection and the keys,
    // which use it, go first.
    Runtime::Current().Drop<PartToolsManager>();
    co_await NextFrame();
}

} // namespace Brantor::Anatomy
