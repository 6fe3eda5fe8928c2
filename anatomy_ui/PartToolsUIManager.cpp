/*
 * Builds the window of tools for the selected parts and keeps it in step with the selection, the
 * languages and the actions of others in a room. Begin makes the toggles first and then binds them
 * to those events. Where state is merely shown, toggles are set silently; where a view has to
 * close as well, they are switched with notification. The views below the toggles share one list
 * and one reading area: a change of view ends in AdjustReadingArea, which shows, hides and sizes
 * that area. Multi-selection takes the window over, so the usual opening and closing do nothing
 * while it is on.
 */
#include "anatomy_ui/PartToolsUIManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy_ui/AnatomyDataUIManager.h"
#include "anatomy_ui/CadaverFullScreenPanel.h"
#include "anatomy_ui/ModelUIManager.h"
#include "anatomy_ui/PartToolsPanel.h"
#include "anatomy_ui/PartToolsScrollViewScaler.h"
#include "core/Platform.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Runtime.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/ToggleGroup.h"
#include "interaction/ISelectable.h"
#include "interaction/ModelView.h"
#include "interaction/PartToolsManager.h"
#include "interaction/SelectablePart.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/ScreenNoteManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowDragger.h"

#include <algorithm>

using namespace Engine;
using Languages::LanguagesController;

namespace Brantor::Anatomy {

/// A toggle of the window, and what it does with the selected parts.
struct PartToolsUIManager::Tool {
    // The field that receives the toggle, which lets CreateTools fill the fields from one table.
    Handle<PartToggleInfo> PartToolsUIManager::* toggle;
    const char *icon, *label;
    // Called with the toggle's new value, both when it goes on and when it goes off.
    void (PartToolsManager::*use)(bool);
    // Those in the group exclude each other, as fading the selected parts and fading the others
    // do.
    bool isOneOfGroup;
};

namespace {

const UIInitializationSettings& Data() { return UIData(); }

void AddNoteToSelectedPart() {
    if (const Handle<SceneObject> part = PartToolsManager::s_SelectionController()->_SelectedObject())
        Tools::ScreenNoteManager::Instance()->CreateNewNoteAndAttachToTransform(part->Transform());
}

// For showing what has already happened: a notification would run the tool a second time. A toggle
// that wasn't made is skipped.
void SetSilently(const Handle<PartToggleInfo>& toggle, bool isOn) {
    if (toggle)
        toggle->_Toggle->SetIsOnWithoutNotify(isOn);
}

void SetUsable(const Handle<PartToggleInfo>& toggle, bool isUsable) {
    if (toggle)
        toggle->_Toggle->SetInteractable(isUsable);
}

/// Its regions are seen instead.
bool IsSelectedMapped() {
    // A part without a known state counts as not mapped.
    const std::string& id = PartToolsManager::s_SelectionController()->_SelectedPartId();
    const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(id);
    return part && part->_PartStateData()->_IsFeatureMap;
}

std::size_t CountOfSelected() {
    return PartToolsManager::s_SelectionController()->_SelectedPartsIds().size();
}

} // namespace

Handle<PartToolsUIManager> PartToolsUIManager::s_Instance() {
    return Runtime::Current().Single<PartToolsUIManager>();
}

// Without a panel nothing is made or followed, which is why the methods called from elsewhere test
// _partToolsPanel first.
Routine PartToolsUIManager::Begin() {
    _partToolsPanel = PanelOf<::PartToolsPanel>(CanvasUIReferencesHolder::s_Instance()->_PartToolsPanel);
    if (!_partToolsPanel)
        co_return;
    _names.Create(*_partToolsPanel);
    _dissect.Create(*_partToolsPanel);
    CreateCloseButton();
    CreateTools();
    CreateInformationToggles();
    if (!Platform::Current()._IsPhone())
        CreateNotesButton();
    CreateDefinition();
    CreateCadaverScreen();
    // On phones the window stays where it is and keeps the height that AdjustReadingArea gives it.
    if (!Platform::Current()._IsPhone()) {
        const Handle<AnchoredRect> canvas = AsRect(&ModelUIManager::s_Instance()->_Canvas->Transform());
        _partToolsPanel->PartToolsUIDragablePanel->Object().Add<WindowDragger>().Initialize(
            canvas, AsRect(&_partToolsPanel->Transform()), true, false);
        _partToolsPanel->_PartToolsScrollScale->Object().Add<PartToolsScrollViewScaler>().Initialize(
            canvas, _partToolsPanel->PartScrollViewHolder);
    }
    FollowSelection();
    // Has to follow the making of the toggles, because it copies their handles into its table;
    // before that they would be null.
    FollowRoom();
    const Handle<FeatureMappingManager> maps = FeatureMappingManager::Instance();
    // Mapping decides whether the selected part can be hidden, so the toggles are checked again
    // when a map comes or goes.
    maps->OnFeatureMapSpawned.Add(*this, [this](const std::string&) { ShowWhatWasDoneToSelected(); });
    maps->OnFeatureMapRemoved.Add(*this, [this](const std::string&) { ShowWhatWasDoneToSelected(); });
    // The two loads run side by side, and Begin ends when both are done.
    std::vector<Routine> loads;
    loads.push_back(cadaverImages.InitializeFeature());
    loads.push_back(clinicalNotes.LoadClinicalXml());
    co_await Scheduling::Coroutines::CoroutineInvoker::Instance()->WaitConcurrentCoroutines(std::move(loads));
}

// What belongs to the members is taken down before the drop, after which no member is used.
Routine PartToolsUIManager::End() {
    co_await cadaverImages.DestroyFeature();
    _names.Destroy();
    Runtime::Current().Drop<PartToolsUIManager>(); // with what it has bound
    co_await NextFrame();
}

void PartToolsUIManager::CreateCloseButton() {
    const Handle<AnchoredRect> place = _partToolsPanel->_ClosePanelButtonRect;
    // In multi-selection ClosePartToolsPanel does nothing, so the button ends that mode, and the
    // window goes with it. Otherwise it deselects the part, and the empty selection closes the
    // window through SetSelectedText.
    const auto close = [] {
        if (SelectionController::s_MultiSelectionEnabled())
            PartToolsManager::s_Instance()->SwitchMultiSelection(false);
        else
            PartToolsManager::s_SelectionController()->DeselectSelectedPart();
    };
    AppUIManager::Instance()->CreateIconButton(Data()._MenuButtonTemplate, *place->Parent(), "I0120", "",
                                               ItemStatus::Active, close, place,
                                               [this](MenuButtonInfo& button) { Keep(button); });
}

void PartToolsUIManager::CreateTools() {
    const Tool tools[] = {
        {&PartToolsUIManager::_hide, "I0027", "QX0036", &PartToolsManager::ManageSelectedPartsVisibility,
         false},
        {&PartToolsUIManager::_isolate, "I0032", "QX0042", &PartToolsManager::Isolate, false},
        {&PartToolsUIManager::_fade, "I0017", "QX0038", &PartToolsManager::Fade, true},
        {&PartToolsUIManager::_fadeOther, "I0018", "QX0040", &PartToolsManager::FadeOther, true},
    };
    for (const auto& holder :
         {_partToolsPanel->PartToolsFuntionsToggles, _partToolsPanel->PartToolsInfoToggles}) {
        // Only the height follows the settings; the width of the cells stays as it was laid out.
        if (const Handle<GridLayout> grid = holder->Get<GridLayout>())
            grid->SetCell({grid->Cell().x, Data()._VerticalItemSize});
    }
    if (!Platform::Current()._IsPhone())
        _partToolsPanel->_MultiselectionButton->SetHeight(Data()._LabelItemHeight);
    for (const Tool& tool : tools)
        this->*tool.toggle = CreateTool(tool);
}

void PartToolsUIManager::CreateInformationToggles() {
    // The label is the key by which UpdatePartToolsUIOnOpen tells the opened view from the rest.
    const struct {
        const char *label, *icon, *text;
        Handle<PartToggleInfo> PartToolsUIManager::* toggle;
        ::PartToolsPanel::Object view;
        Action<bool> show;
    } views[] = {
        {"Cadaver", "I0006", "QX0125", &PartToolsUIManager::_cadaver, _partToolsPanel->_CadaverScrollView,
         [this](bool isShown) { cadaverImages.CadaverToggle(isShown); }},
        {"Clinical", "I0011", "QX0189", &PartToolsUIManager::_clinical, _partToolsPanel->_ClinicalScrollView,
         [this](bool isShown) {
             clinicalNotes.LoadClinical(isShown);
             // Sent from the toggle alone. FollowRoom calls LoadClinical directly, so what arrives
             // from the room isn't sent back to it.
             ShareAction(RoomActions::ClinicalList, isShown);
         }},
        {"Definition", "I0075", "QX0065", &PartToolsUIManager::_definition,
         _partToolsPanel->_DefinitionScrollView, [this](bool isShown) { ShowDefinition(isShown); }}};
    for (const auto& [label, icon, text, member, view, show] : views) {
        AppUIManager::Instance()->CreatePartToolTemplate(
            _partToolsPanel->PartToolsInfoToggles->Transform(), show, icon, text, {}, {}, {},
            [&](PartToggleInfo& toggle) {
                this->*member = toggle;
                // The group leaves at most one of these views switched on.
                toggle._Toggle->SetGroup(_partToolsPanel->Transform().Object().Get<ToggleGroup>());
                _partToolsUIList.push_back({label, toggle, view});
                Keep(toggle);
            });
    }
}

// A view with a toggle is chosen by the toggle; one without, such as Multiselect, has to be asked
// through its condition.
bool PartToolsUIManager::IsChosen(const PartToolInfo& view) {
    return view._Toggle ? view._Toggle->_Toggle->IsOn() : view.isWanted();
}

// The condition is required, since there is no toggle to ask instead. The place in the list
// matters too: of several wanted views the last is shown.
void PartToolsUIManager::AddView(std::string label, Handle<SceneObject> view,
                                 std::function<bool()> isWanted) {
    _partToolsUIList.push_back({std::move(label), nullptr, view, std::move(isWanted)});
}

void PartToolsUIManager::CreateNotesButton() {
    AppUIManager::Instance()->CreatePartToolButton(
        _partToolsPanel->PartToolsInfoToggles->Transform(), [] { AddNoteToSelectedPart(); }, "I0045", "QX084",
        {}, {}, {}, false,
        [this](PartButtonInfo& notes) {
            // In VR the button is seen but can't be used.
            notes._Button->SetInteractable(!Platform::Current()._IsVR());
            _notes = notes;
            Keep(notes);
        });
}

Handle<PartToggleInfo> PartToolsUIManager::CreateTool(const Tool& tool) {
    Handle<PartToggleInfo> made;
    Engine::Transform& holder = _partToolsPanel->PartToolsFuntionsToggles->Transform();
    // The manager is looked up at each use and not held by the toggle. The last callback writes to
    // a local variable, so it has to run before this call returns.
    AppUIManager::Instance()->CreatePartToolTemplate(
        holder, [use = tool.use](bool value) { (*PartToolsManager::s_Instance().*use)(value); }, tool.icon,
        tool.label, {}, {}, {},
        [&](PartToggleInfo& toggle) {
            made = toggle;
            Keep(toggle);
            if (tool.isOneOfGroup)
                toggle._Toggle->SetGroup(holder.Object().Get<ToggleGroup>());
        });
    return made;
}

void PartToolsUIManager::CreateDefinition() {
    // Wanted only while the mode is on and something is selected, so the list of parts disappears
    // when the last one is deselected.
    AddView("Multiselect", _partToolsPanel->MultiselectScrollView, [] {
        return SelectionController::s_MultiSelectionEnabled() &&
               PartToolsManager::s_SelectionController()->AreAnyPartsSelected();
    });
    AppUIManager::Instance()->CreateDescriptionText(
        Data()._DescriptionTemplate, *_partToolsPanel->_DefinitionHolder,
        LabelData(FontStyle::Normal, 15, Alignment::UpperLeft), {}, "", [this](DescriptionTextInfo& text) {
            _definitionText = text._LabelText;
            Keep(text);
        });
    // Hidden until AdjustReadingArea finds an open view.
    _partToolsPanel->PartScrollViewHolder->Object().SetActive(false);
}

void PartToolsUIManager::CreateCadaverScreen() {
    const auto screen =
        PanelOf<CadaverFullScreenPanel>(CanvasUIReferencesHolder::s_Instance()->_CadaverFullScreenPanel);
    if (!screen)
        return;
    // Leaving by hand tells the room as well. An answer from the room calls LeaveCadaverScreen
    // alone, so the message doesn't go round.
    screen->Fill([this] {
        LeaveCadaverScreen();
        ShareAction(RoomActions::CadaverImage, false, "");
    });
}

void PartToolsUIManager::LeaveCadaverScreen() {
    const Handle<PanelBase> screen = CanvasUIReferencesHolder::s_Instance()->_CadaverFullScreenPanel;
    if (!screen)
        return;
    // Switched off with notification, so that the list of pictures closes together with the
    // screen.
    _cadaver->_Toggle->SetIsOn(false);
    screen->SetPanelActive(false, false);
}

void PartToolsUIManager::FollowSelection() {
    AnatomyModule::Instance()->_OnModeChange.Add(*this, [this](ModelModes mode) {
        if (mode == ModelModes::None)
            ClosePartToolsPanel();
    });
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    selection->item.OnGone.Add(*this, [this] { cadaverImages.DeleteCadaverImages(); });
    selection->item.OnShown.Add(*this, [this] {
        // Pictures are loaded for a new item only while their list is open. The clinical buttons
        // belong to the former item and go in either case.
        if (cadaverImages.IsScollViewOpen)
            cadaverImages.LoadCadaverImages();
        clinicalNotes.DeleteClinicalButtons();
    });
    selection->OnPartSelected.Add(*this, [this](const SelectablePart& part) {
        // The toggles are brought up to date before the window opens, so it doesn't appear with
        // the state of the part selected before.
        PartToolsCheckSelection();
        const auto& pieces = MicroscopicManager::Instance()->_SpawnedMicroscopicPartsObjects;
        OpenPartToolsPanel(part._IsSubPart || pieces.contains(part._Id()));
    });
    selection->OnSelectionChange.Add(*this, [this] { SetSelectedText(); });
    selection->OnMultiSelectionSwitched.Add(*this, [this](bool on) { SetMultiSelectionPartToolsPanel(on); });
    const Handle<PartToolsManager> tools = PartToolsManager::s_Instance();
    // The parts have been hidden by other means here, so the toggle just has to show it.
    tools->NotifyUIResetButton.Add(*this, [this] { SetSilently(_hide, true); });
    tools->OnHideSelectedPartByPressingDelete.Add(*this, [this] { SetSilently(_hide, true); });
    PartToolsManager::s_IsolateController()->OnSwitched.Add(
        *this, [this](bool isIsolating) { SetSilently(_isolate, isIsolating); });
    const Handle<LanguagesController> languages = LanguagesController::Instance();
    // The definition is read again for the primary language but not for the secondary one, which
    // changes the names alone.
    languages->_SetPrimaryLanguage.Add(*this, [this] {
        SetSelectedText();
        SetDefinitionText();
    });
    languages->_SetSecondaryLanguage.Add(*this, [this] { SetSelectedText(); });
    languages->OnAddedTextsShown.Add(*this, [this] { SetSelectedText(); });
}

void PartToolsUIManager::FollowRoom() {
    // Turns a method of the manager into an action, looking the manager up when the action
    // arrives.
    const auto withTool = [](void (PartToolsManager::*replay)(bool)) {
        return [replay](bool status) { (*PartToolsManager::s_Instance().*replay)(status); };
    };
    const struct {
        const RoomAction<bool>& action;
        Handle<PartToggleInfo> toggle; // shows what the others have done
        Action<bool> replay;
    } tools[] = {{RoomActions::HideSelected, _hide, withTool(&PartToolsManager::HideSelectedListener)},
                 {RoomActions::Isolate, _isolate, withTool(&PartToolsManager::Isolate)},
                 {RoomActions::Fade, _fade, withTool(&PartToolsManager::Fade)},
                 {RoomActions::FadeOther, _fadeOther, withTool(&PartToolsManager::FadeOther)},
                 {RoomActions::ClinicalList, _clinical, [this](bool on) { clinicalNotes.LoadClinical(on); }},
                 {RoomActions::CadaverList, _cadaver, [this](bool on) { cadaverImages.CadaverToggle(on); }}};
    for (const auto& [action, toggle, replay] : tools)
        FollowAction(*this, action, [toggle, replay](bool status) {
            // Silent, because the replay below does the work; with a notification the tool would
            // run twice.
            SetSilently(toggle, status);
            replay(status);
        });
    FollowAction(*this, RoomActions::ResetPartTool, [this] {
        ModelView::Instance()->ResetModelHolder(false);
        FeatureMappingManager::Instance()->DeleteAllFeatureMaps();
        ClosePartToolsPanel();
        const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
        selection->DeselectAllParts();
        if (const auto part = GetFrom<ISelectable>(selection->_SelectedObject()))
            part->OnDeselect(true);
    });
    FollowAction(*this, RoomActions::CadaverImage, [this](bool isShown, const std::string& id) {
        if (isShown)
            cadaverImages.CadaverListener(id);
        else
            LeaveCadaverScreen();
    });
}

void PartToolsUIManager::OpenPartToolsPanel(bool issubpartselected) {
    if (!_partToolsPanel || SelectionController::s_MultiSelectionEnabled())
        return;
    // The views are closed before their toggles are hidden, or an open one would be left with
    // nothing to close it.
    if (issubpartselected)
        CloseViews();
    _partToolsPanel->PartTogglesHolder->SetActive(!issubpartselected);
    if (Platform::Current()._IsPhone()) { // its row scrolls
        AnchoredRect& tools = *AsRect(&_partToolsPanel->PartToolsFuntionsToggles->Transform());
        // Goes back to the start of the row and leaves its height alone.
        tools.SetAnchoredPosition({0, tools.AnchoredPosition().y});
    }
    if (!_partToolsPanel->IsPanelActive())
        _partToolsPanel->SetPanelActive(true, false);
    _names.ShowVoice(!issubpartselected);
}

// In multi-selection the window stays open even when nothing is selected.
void PartToolsUIManager::ClosePartToolsPanel() {
    if (!_partToolsPanel || SelectionController::s_MultiSelectionEnabled())
        return;
    _partToolsPanel->ClosePanel(false);
    AnatomyDataUIManager::Instance()->ClearAnatomyButtonsHierarchyList();
}

// Several selected parts are shown as a count, a single one by its name, and an empty id closes
// the window. The hide and fade toggles are set first in each case.
void PartToolsUIManager::SetSelectedText() {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    if (!selection || !_partToolsPanel)
        return;
    ShowWhatWasDoneToSelected();
    if (SelectionController::s_MultiSelectionEnabled()) {
        _names.ShowCount(CountOfSelected());
        // The last part may just have been deselected or the first one selected, which changes
        // whether the Multiselect view is wanted.
        return UpdatePartToolsUIOnClose();
    }
    const std::string& id = selection->_SelectedPartId();
    if (id.empty())
        return ClosePartToolsPanel();
    _names.ShowPart(id);
}

void PartToolsUIManager::ShowWhatWasDoneToSelected() {
    const Handle<PartToolsManager> tools = PartToolsManager::s_Instance();
    const bool isHidden = tools->AreSelectedHidden();
    SetSilently(_hide, isHidden);
    // A hidden part must stay usable here, or it couldn't be shown again. A single mapped part
    // that is still visible gives false, false and false, so the toggle is locked; with several
    // selected it is open.
    SetUsable(_hide, isHidden || SelectionController::s_MultiSelectionEnabled() || !IsSelectedMapped());
    // Switching Fade on would switch the other toggle off through the group, though the other
    // parts are still faded.
    if (!_fadeOther->_Toggle->IsOn()) // which is in the same group
        SetSilently(_fade, tools->AreSelectedFaded());
}

// Brings the toggles, the pictures and the definition in line with a single selected part;
// multi-selection has its own way through SetSelectedText.
void PartToolsUIManager::PartToolsCheckSelection() {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    if (SelectionController::s_MultiSelectionEnabled() || !selection->AreAnyPartsSelected())
        return;
    if (!PartToolsManager::s_FadeController()->AreOthersFaded())
        EndFadingOthers(); // their systems may have been switched off and on
    ShowWhatWasDoneToSelected();
    CheckCadaverImages();
    SetDefinitionText();
}

void PartToolsUIManager::EndFadingOthers() {
    SetSilently(_fadeOther, false);
    if (const Handle<AnatomyFadeController> fade = PartToolsManager::s_FadeController())
        fade->FadeOther(false); // else it would bring back what is faded later
}

void PartToolsUIManager::CheckCadaverImages() {
    const bool hasImages = cadaverImages.PathIdExists();
    SetUsable(_cadaver, hasImages);
    if (hasImages)
        return;
    // A silent switch doesn't run the toggle's action, so the view has to be hidden separately.
    SetSilently(_cadaver, false);
    _partToolsPanel->_CadaverScrollView->SetActive(false);
}

void PartToolsUIManager::CloseViews() {
    for (const PartToolInfo& view : _partToolsUIList) {
        // With notification, so that the action of each open view closes it. Views without a
        // toggle are left to UpdatePartToolsUIOnClose.
        if (view._Toggle)
            view._Toggle->_Toggle->SetIsOn(false);
    }
}

// Serves both entering and leaving the mode. The views are closed before their toggles are hidden,
// and the choice of view comes last, when no toggle is on any more and Multiselect can take the
// place.
void PartToolsUIManager::SetMultiSelectionPartToolsPanel(bool isMultiSelection) {
    if (!_partToolsPanel)
        return;
    AnatomyDataUIManager::Instance()->ClearAnatomyButtonsHierarchyList(); // they lead to a single part
    CloseViews();
    _partToolsPanel->SetPanelActive(isMultiSelection, false);
    _partToolsPanel->PartTogglesHolder->SetActive(true);
    for (const PartToolInfo& view : _partToolsUIList) {
        if (view._Toggle)
            view._Toggle->Object().SetActive(!isMultiSelection);
    }
    // Phones have no button for notes.
    if (_notes)
        _notes->Object().SetActive(!isMultiSelection);
    _names.ShowSecondary(!isMultiSelection);
    _names.ShowVoice(!isMultiSelection);
    if (isMultiSelection)
        _names.ShowCount(CountOfSelected());
    ShowWhatWasDoneToSelected();
    UpdatePartToolsUIOnClose();
}

void PartToolsUIManager::SetDefinitionText() {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    // Definitions exist for ids that begin with N; for others the text and its toggle stay as they
    // are.
    if (!selection || !_partToolsPanel || !selection->_SelectedPartId().starts_with('N'))
        return;
    const std::string id = "D" + selection->_SelectedPartId().substr(1);
    // The text for N12 is looked up as D12. A lookup that finds nothing gives the id back, so
    // getting D12 itself means there is no definition.
    std::string definition = Languages::Translated(id);
    if (definition == id)
        definition.clear(); // there is none
    _definitionText->SetText(definition);
    SetUsable(_definition, !definition.empty());
    // With notification, so that ShowDefinition hides the view, which would otherwise stay open
    // and empty.
    if (definition.empty() && _definition->_Toggle->IsOn())
        _definition->_Toggle->SetIsOn(false);
    AdjustReadingArea();
}

void PartToolsUIManager::ShowDefinition(bool isShown) {
    _partToolsPanel->_DefinitionScrollView->SetActive(isShown);
    isShown ? UpdatePartToolsUIOnOpen("Definition") : UpdatePartToolsUIOnClose();
}

// Hides the other views but doesn't show the labelled one; the caller does that first, as
// ShowDefinition does, or the reading area would close.
void PartToolsUIManager::UpdatePartToolsUIOnOpen(const std::string& label) {
    for (const PartToolInfo& view : _partToolsUIList) {
        if (view._Label != label)
            view._ScrollView->SetActive(false);
    }
    AdjustReadingArea();
}

void PartToolsUIManager::UpdatePartToolsUIOnClose() {
    const PartToolInfo* next = nullptr; // one at a time, though several may be wanted
    for (const PartToolInfo& view : _partToolsUIList) {
        // No break here: the last wanted view wins. With both Definition and Multiselect wanted,
        // Multiselect is shown because it was added later. If none is wanted, next stays null and
        // they are all hidden.
        if (IsChosen(view))
            next = &view;
    }
    for (const PartToolInfo& view : _partToolsUIList)
        view._ScrollView->SetActive(&view == next);
    AdjustReadingArea();
}

// Has to be called after views are shown or hidden, since it goes by the first one that is
// switched on and hides the whole area if there is none.
void PartToolsUIManager::AdjustReadingArea() {
    constexpr float Lowest = 60;
    if (!_partToolsPanel)
        return;
    const auto open = std::ranges::find_if(
        _partToolsUIList, [](const PartToolInfo& view) { return view._ScrollView->IsSwitchedOn(); });
    _partToolsPanel->PartScrollViewHolder->Object().SetActive(open != _partToolsUIList.end());
    if (open == _partToolsUIList.end())
        return;
    AnchoredRect& content = *open->_ScrollView->Get<ScrollView>()->Content();
    if (open->_Toggle)
        LayOutNow(content); // a text's height follows from its width
    const AnchoredRect& canvas = *AsRect(&ModelUIManager::s_Instance()->_Canvas->Transform());
    const float wished = PreferredSize(content).y;
    // On a canvas 1080 high, content of 700 is cut to 540 and scrolls, 300 stays 300, and 40 is
    // raised to 60. The lower limit is applied last, so it wins on a very low canvas.
    _partToolsPanel->PartScrollViewHolder->SetHeight(std::max(std::min(wished, canvas.Height() / 2), Lowest));
}

// Puts the window back without running the tools' actions, apart from ending the fading of the
// others. As the toggles are set silently, their views have to be hidden here too.
void PartToolsUIManager::ResetAllTools() {
    ClosePartToolsPanel();
    SetSilently(_isolate, false);
    EndFadingOthers();
    for (const PartToolInfo& view : _partToolsUIList) {
        SetSilently(view._Toggle, false);
        view._ScrollView->SetActive(false);
    }
    if (_partToolsPanel)
        AdjustReadingArea();
}

// Called by the panel when the theme changes.
void PartToolsUIManager::Paint() { Repaint(_ColoredElements); }

} // namespace Brantor::Anatomy
