/*
 * Builds the controls of the window once and then keeps them in step with selection, tools and
 * reading. A click on a toggle only calls PartToolsManager or its reading state; the events that
 * come back set the toggles silently and switch the views, so changes made elsewhere show up in
 * the same way. The selection handlers open, close and refresh the window, with multiselection as
 * a mode of its own in which opening and closing for a single part do nothing. Begin creates the
 * controls before it binds the events, because the handlers use what was created.
 */
#include "anatomy_ui/parts/PartToolsUIManager.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy_ui/parts/PartToolsPanel.h"
#include "anatomy_ui/parts/PartToolsScrollViewScaler.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "core/Platform.h"
#include "engine/Runtime.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/ToggleGroup.h"
#include "interaction/camera/CameraController.h"
#include "interaction/parts/VRLabelManager.h"
#include "interaction/selection/SelectablePart.h"
#include "multiuser/bus/NetworkManager.h"
#include "tools/ScreenNoteManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/headset/StandsBeforeUser.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowDragger.h"
#include "ui/windows/WindowPlace.h"

#include <algorithm>
#include <optional>

using namespace Engine;
using Languages::LanguagesController;

namespace Brantor::Anatomy {

/// A toggle of the window, and what it does with the selected parts.
struct PartToolsUIManager::Tool {
    std::optional<PartTool> id; // none for isolating
    const char *icon, *label;
    void (PartToolsManager::*use)(bool);
    bool isOneOfGroup;
};

namespace {

using Reading = PartReading::Kind;

/// The views for reading, and what their toggles show.
constexpr struct {
    // FollowReading looks its view up by this kind and uses the result unchecked, so each kind
    // that can be switched needs an entry here.
    Reading kind;
    const char *icon, *text;
    ::PartToolsPanel::Object(::PartToolsPanel::* view);
} Views[] = {{Reading::Cadaver, "I0006", "QX0125", &::PartToolsPanel::_CadaverScrollView},
             {Reading::Clinical, "I0011", "QX0189", &::PartToolsPanel::_ClinicalScrollView},
             {Reading::Definition, "I0075", "QX0065", &::PartToolsPanel::_DefinitionScrollView}};

const UIInitializationSettings& Data() { return UIData(); }

void AddNoteToSelectedPart() {
    // Without a selected part the click does nothing.
    if (const Handle<SceneObject> part = PartToolsManager::s_SelectionController()->_SelectedObject())
        Tools::ScreenNoteManager::Instance()->CreateNewNoteAndAttachToTransform(part->Transform());
}

// Shows a state that has already been reached. Notifying would run the toggle's callback and use
// the tool a second time. An empty handle is skipped, as for isolating where there is no
// CameraController.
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
    const std::string& id = PartToolsManager::s_SelectionController()->_SelectedPartId();
    const Handle<PartState> part = AnatomyDataManager::Instance()->GetPartState(id);
    // A part without a known state counts as not mapped, so hiding stays possible for it.
    return part && part->_PartStateData()->_IsFeatureMap;
}

std::size_t CountOfSelected() {
    return PartToolsManager::s_SelectionController()->_SelectedPartsIds().size();
}

} // namespace

Handle<PartToolsUIManager> PartToolsUIManager::s_Instance() {
    return Runtime::Current().Single<PartToolsUIManager>();
}

Routine PartToolsUIManager::Begin() {
    _partToolsPanel = PanelOf<::PartToolsPanel>(CanvasUIReferencesHolder::s_Instance()->_PartToolsPanel);
    // Without the window nothing is created or bound, so the event handlers below never run.
    if (!_partToolsPanel)
        co_return;
    _names.Create(*_partToolsPanel);
    _dissect.Create(*_partToolsPanel);
    CreateCloseButton();
    CreateTools();
    CreateInformationToggles();
    if (CanvasUIReferencesHolder::s_Instance()->_ScreenNotesHolder)
        CreateNotesButton();
    if (VRLabelManager::s_instance())
        CreateToolsVR();
    // Has to come after CreateInformationToggles: it adds the multiselection list as the last
    // view, and ShowWantedView prefers the last one that is wanted.
    CreateDefinition();
    _clinicalNotes.Create(*_partToolsPanel);
    _cadaverImages.Create(*_partToolsPanel);
    CreateHandles();
    // Binding waits until here because the handlers dereference the definition's label and the
    // toggle for FadeOther without a check.
    FollowSelection();
    FollowTools();
    FollowReading();
    co_await NextFrame();
}

Routine PartToolsUIManager::End() {
    _cadaverImages.Clear();
    _names.Destroy();
    Runtime::Current().Drop<PartToolsUIManager>(); // with what it has bound
    co_await NextFrame();
}

void PartToolsUIManager::CreateHandles() {
    // Where windows stay in place, neither the head nor the handle for the height gets its
    // component, even if the window has these elements.
    if (!Platform::Current().WindowsCanBeDragged())
        return;
    const Handle<AnchoredRect> canvas = AsRect(&CanvasUIReferencesHolder::s_Instance()->Transform());
    if (const auto head = _partToolsPanel->PartToolsUIDragablePanel)
        head->Object().Add<WindowDragger>().Initialize(canvas, AsRect(&_partToolsPanel->Transform()), true,
                                                       false);
    if (const auto handle = _partToolsPanel->_PartToolsScrollScale)
        handle->Object().Add<PartToolsScrollViewScaler>().Initialize(canvas,
                                                                     _partToolsPanel->PartScrollViewHolder);
}

void PartToolsUIManager::CreateCloseButton() {
    const Handle<AnchoredRect> place = _partToolsPanel->_ClosePanelButtonRect;
    // Changes only the selection. The window follows through the handlers bound in
    // FollowSelection, which close it when the selection is empty or multiselection ends.
    const auto close = [] {
        if (SelectionController::s_MultiSelectionEnabled())
            PartToolsManager::s_Instance()->SwitchMultiSelection(false);
        else
            PartToolsManager::s_SelectionController()->DeselectSelectedPart();
    };
    AppUIManager::Instance()->CreateIconButton(Data()._MenuButtonTemplate, *place->Parent(), "I0120", "",
                                               ItemStatus::Active, close, place);
}

void PartToolsUIManager::CreateTools() {
    const Tool tools[] = {
        {PartTool::Hide, "I0027", "QX0036", &PartToolsManager::ManageSelectedPartsVisibility, false},
        {{}, "I0032", "QX0042", &PartToolsManager::Isolate, false},
        {PartTool::Fade, "I0017", "QX0038", &PartToolsManager::Fade, true},
        {PartTool::FadeOther, "I0018", "QX0040", &PartToolsManager::FadeOther, true},
    };
    for (const auto& holder :
         {_partToolsPanel->PartToolsFuntionsToggles, _partToolsPanel->PartToolsInfoToggles}) {
        // Keeps the width of the cells and takes only their height from the settings; a holder
        // without a grid is left as it is.
        if (const Handle<GridLayout> grid = holder->Get<GridLayout>())
            grid->SetCell({grid->Cell().x, Data()._VerticalItemSize});
    }
    // Isolating has no id and so no place in _tools; its toggle is kept in _isolate, which stays
    // empty if the tool is passed over.
    for (const Tool& tool : tools) {
        if (!tool.id && !CameraController::s_Instance()) // which comes near what is isolated
            continue;
        (tool.id ? _tools[*tool.id] : _isolate) = CreateTool(tool);
    }
}

void PartToolsUIManager::CreateToolsVR() {
    AppUIManager::Instance()->CreatePartToolTemplate(
        _partToolsPanel->PartToolsFuntionsToggles->Transform(),
        [](bool areShown) { VRLabelManager::s_instance()->SetLabelsActive(areShown); }, "I0028", "Flags", {},
        {}, {}, [](PartToggleInfo& flags) { flags._Toggle->SetIsOn(true); });
    AppUIManager::Instance()->CreatePartToolButton(
        _partToolsPanel->PartToolsInfoToggles->Transform(),
        [] { PartToolsManager::s_Instance()->ResetPartTool(); }, "I0055", "QX0001", {}, {}, {}, false);
}

void PartToolsUIManager::CreateInformationToggles() {
    for (const auto& [kind, icon, text, view] : Views) {
        // Open holds one kind or none, so at most one of these views is wanted at a time, and none
        // while nothing is open.
        _partToolsPanel->AddView((*_partToolsPanel).*view,
                                 [kind] { return PartToolsManager::s_Reading()->Open() == kind; });
        // The callback for clicks outlives the loop and takes its kind by value. The last one,
        // which stores the toggle, refers to the loop's variables and has to run within the call.
        AppUIManager::Instance()->CreatePartToolTemplate(
            _partToolsPanel->PartToolsInfoToggles->Transform(),
            [kind](bool isShown) { PartToolsManager::s_Reading()->Switch(kind, isShown); }, icon, text, {},
            {}, {}, [&](PartToggleInfo& toggle) { _information[kind] = toggle; });
    }
}

void PartToolsUIManager::CreateNotesButton() {
    AppUIManager::Instance()->CreatePartToolButton(
        _partToolsPanel->PartToolsInfoToggles->Transform(), [] { AddNoteToSelectedPart(); }, "I0045", "QX084",
        {}, {}, {}, false,
        [this](PartButtonInfo& notes) {
            notes._Button->SetInteractable(
                bool(CameraController::s_Instance())); // which sees where it belongs
            _notes = notes;
        });
}

Handle<PartToggleInfo> PartToolsUIManager::CreateTool(const Tool& tool) {
    // Filled by the last callback below, which captures it by reference and so has to run before
    // CreatePartToolTemplate returns.
    Handle<PartToggleInfo> made;
    Engine::Transform& holder = _partToolsPanel->PartToolsFuntionsToggles->Transform();
    // The member pointer is copied out of the tool, because the array in CreateTools is gone by
    // the time somebody clicks. The manager is looked up anew with each click.
    AppUIManager::Instance()->CreatePartToolTemplate(
        holder, [use = tool.use](bool value) { (*PartToolsManager::s_Instance().*use)(value); }, tool.icon,
        tool.label, {}, {}, {},
        [&](PartToggleInfo& toggle) {
            made = toggle;
            // Fade and FadeOther share the holder's group, so that they exclude each other; hiding
            // and isolating can be combined with either.
            if (tool.isOneOfGroup)
                toggle._Toggle->SetGroup(holder.Object().Get<ToggleGroup>());
        });
    return made;
}

void PartToolsUIManager::CreateDefinition() {
    // While multiselection is on, this view is wanted whatever the reading state says.
    _partToolsPanel->AddView(_partToolsPanel->MultiselectScrollView,
                             [] { return SelectionController::s_MultiSelectionEnabled(); });
    AppUIManager::Instance()->CreateDescriptionText(
        Data()._DescriptionTemplate, *_partToolsPanel->_DefinitionHolder,
        LabelData(FontStyle::Normal, 15, Alignment::UpperLeft), {}, "",
        [this](DescriptionTextInfo& text) { _definitionText = text._LabelText; });
    // Nothing is selected to read about yet; AdjustReadingArea switches the area on with the first
    // open view.
    _partToolsPanel->PartScrollViewHolder->Object().SetActive(false);
}

void PartToolsUIManager::FollowSelection() {
    AnatomyModule::Instance()->_OnModeChange.Add(*this, [this](ModelModes mode) {
        if (mode == ModelModes::None)
            ClosePartToolsPanel();
    });
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    // Runs for selections from the network too. These open the window and refresh it, but only the
    // user's own selection brings it forward.
    selection->OnPartSelected.Add(*this, [this](const SelectablePart& part) {
        ShowWhatWasDoneToSelected();
        SetDefinitionText();
        // Spawned microscopic pieces are treated like subparts: the window shows their names,
        // without tools and voice.
        const auto& pieces = MicroscopicManager::Instance()->_SpawnedMicroscopicPartsObjects;
        OpenPartToolsPanel(part._IsSubPart || pieces.contains(part._Id()));
        if (!NetworkManager::SentFromNet())
            BringPartToolsPanel();
    });
    selection->OnAskedAgain.Add(*this, [this] { BringPartToolsPanel(); });
    // The shield is needed only if the window was already visible, since only then can a click
    // meant for the previous part be under way.
    selection->OnSelectionChange.Add(*this, [this] {
        if (_partToolsPanel && _partToolsPanel->IsPanelActive() && NetworkManager::SentFromNet())
            _partToolsPanel->ShieldAMoment();
        SetSelectedText();
    });
    selection->OnMultiSelectionSwitched.Add(*this, [this](bool on) { SetMultiSelectionPartToolsPanel(on); });
    const Handle<LanguagesController> languages = LanguagesController::Instance();
    languages->_SetPrimaryLanguage.Add(*this, [this] {
        SetSelectedText();
        SetDefinitionText();
    });
    // Only names are refreshed here; the definition is set again with the primary language alone.
    languages->_SetSecondaryLanguage.Add(*this, [this] { SetSelectedText(); });
    languages->OnAddedTextsShown.Add(*this, [this] { SetSelectedText(); });
}

void PartToolsUIManager::FollowTools() {
    // Also reached by the user's own click, whose toggle already has this state; the silent setter
    // ends the round there.
    PartToolsManager::s_Instance()->OnToolUsed.Add(
        *this, [this](PartTool tool, bool isOn) { SetSilently(_tools[tool], isOn); });
    PartToolsManager::s_IsolateController()->OnSwitched.Add(
        *this, [this](bool isIsolating) { SetSilently(_isolate, isIsolating); });
    const Handle<FeatureMappingManager> maps = FeatureMappingManager::Instance();
    // Whether a part has a feature map decides if it can be hidden, so the toggles are checked
    // again when maps come and go.
    maps->OnFeatureMapSpawned.Add(*this, [this](const std::string&) { ShowWhatWasDoneToSelected(); });
    maps->OnFeatureMapRemoved.Add(*this, [this](const std::string&) { ShowWhatWasDoneToSelected(); });
    RegionalManager::Instance()->OnUncovered.Add(*this, [this] { ShowWhatWasDoneToSelected(); });
}

void PartToolsUIManager::FollowReading() {
    const Handle<PartReading> reading = PartToolsManager::s_Reading();
    // When a kind closes, another view may still be wanted, such as the multiselection list; if
    // none is, the area for reading disappears.
    reading->OnSwitched.Add(*this, [this](Reading kind, bool isOpen) {
        SetSilently(_information[kind], isOpen);
        if (!isOpen)
            return _partToolsPanel->ShowWantedView();
        const auto* opened = std::ranges::find(Views, kind, [](const auto& view) { return view.kind; });
        _partToolsPanel->ShowView((*_partToolsPanel).*opened->view);
    });
    // Without images for the part, the toggle can't be used.
    reading->cadaverImages.OnImagesChanged.Add(*this, [this, reading] {
        SetUsable(_information[Reading::Cadaver], reading->cadaverImages.PathIdExists());
    });
}

// Does nothing during multiselection, where SetMultiSelectionPartToolsPanel decides about the
// window.
void PartToolsUIManager::OpenPartToolsPanel(bool issubpartselected) {
    if (!_partToolsPanel || SelectionController::s_MultiSelectionEnabled())
        return;
    // The toggles are about to be hidden, so an open view could no longer be closed with them.
    if (issubpartselected)
        CloseViews();
    ShowTools(!issubpartselected);
    if (!_partToolsPanel->IsPanelActive())
        _partToolsPanel->SetPanelActive(true, false);
    StandsBeforeUser::ComeAlong(*_partToolsPanel);
    _names.ShowVoice(!issubpartselected);
}

/// From the first one on.
void PartToolsUIManager::ShowTools(bool areShown) {
    _partToolsPanel->PartTogglesHolder->SetActive(areShown);
    if (const auto row = _partToolsPanel->PartTogglesHolder->Get<ScrollView>())
        row->SetPosition({0, 1});
}

void PartToolsUIManager::ClosePartToolsPanel() {
    if (!_partToolsPanel || SelectionController::s_MultiSelectionEnabled())
        return;
    _partToolsPanel->ClosePanel(false);
}

void PartToolsUIManager::BringPartToolsPanel() {
    const auto place = _partToolsPanel ? _partToolsPanel->Transform().Object().Get<WindowPlace>() : nullptr;
    // Goes on only for a window that moves no others or that is crowded. One that moves others and
    // has its room stays as it is.
    if (!place || (!WindowPlace::MovesNothing(place->Object()) && !place->IsCrowded()))
        return;
    _partToolsPanel->ClosePanel(false);
    _partToolsPanel->OpenPanel(false);
}

void PartToolsUIManager::SetSelectedText() {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    if (!selection || !_partToolsPanel)
        return;
    ShowWhatWasDoneToSelected();
    // Tested before the empty id: in multiselection an empty selection shows a count of 0 and
    // leaves the window open, while otherwise it closes the window.
    if (SelectionController::s_MultiSelectionEnabled()) {
        _names.ShowCount(CountOfSelected());
        return _partToolsPanel->ShowWantedView();
    }
    const std::string& id = selection->_SelectedPartId();
    if (id.empty())
        return ClosePartToolsPanel();
    _names.ShowPart(id);
}

// Sets the toggles for hiding and fading from the actual state of the selected parts, so it can be
// called after any change and as often as needed.
void PartToolsUIManager::ShowWhatWasDoneToSelected() {
    const Handle<PartToolsManager> tools = PartToolsManager::s_Instance();
    const bool isHidden = tools->AreSelectedHidden();
    const Handle<PartToggleInfo> hide = _tools[PartTool::Hide];
    SetSilently(hide, isHidden);
    // What is hidden can be shown again, and multiselection sets no limit. Only a single visible
    // part with a feature map can't be hidden.
    SetUsable(hide, isHidden || SelectionController::s_MultiSelectionEnabled() || !IsSelectedMapped());
    if (!_tools[PartTool::FadeOther]->_Toggle->IsOn()) // which is in the same group
        SetSilently(_tools[PartTool::Fade], tools->AreSelectedFaded());
}

void PartToolsUIManager::CloseViews() {
    // Goes through Switch instead of closing the view directly, so that OnSwitched also releases
    // the toggle. Open is tested first because it may hold no kind.
    const Handle<PartReading> reading = PartToolsManager::s_Reading();
    if (reading->Open())
        reading->Switch(*reading->Open(), false);
}

void PartToolsUIManager::SetMultiSelectionPartToolsPanel(bool isMultiSelection) {
    if (!_partToolsPanel)
        return;
    // Comes first in both directions: what was open belongs to a single part, and if it stayed
    // open, its view would be wanted again once multiselection ends.
    CloseViews();
    _partToolsPanel->SetPanelActive(isMultiSelection, false);
    // A switch that came over the network shows the window without bringing it forward.
    if (isMultiSelection && !NetworkManager::SentFromNet())
        BringPartToolsPanel();
    // Reading and notes concern one part, so their toggles and button are there only outside
    // multiselection.
    for (const auto& [kind, toggle] : _information)
        toggle->Object().SetActive(!isMultiSelection);
    if (_notes)
        _notes->Object().SetActive(!isMultiSelection);
    ShowTools(true);
    _names.ShowSecondary(!isMultiSelection);
    _names.ShowVoice(!isMultiSelection);
    if (isMultiSelection)
        _names.ShowCount(CountOfSelected());
    ShowWhatWasDoneToSelected();
    // Picks the list when multiselection is on. When it is off and CloseViews has left no kind
    // open, nothing is wanted and the area is hidden.
    _partToolsPanel->ShowWantedView();
}

void PartToolsUIManager::SetDefinitionText() {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    if (!selection || !_partToolsPanel || !selection->_SelectedPartId().starts_with('N'))
        return;
    // The definition of a part has the same id with another first letter: N12 becomes D12.
    const std::string id = "D" + selection->_SelectedPartId().substr(1);
    std::string definition = Languages::Translated(id);
    // Getting the id back is taken as the sign that there is no text for it.
    if (definition == id)
        definition.clear(); // there is none
    _definitionText->SetText(definition);
    SetUsable(_information[Reading::Definition], !definition.empty());
    // Leaves the definition before the height is adjusted, so that the area isn't fitted to an
    // empty text.
    if (definition.empty())
        PartToolsManager::s_Reading()->Leave(Reading::Definition);
    // The new text may need another height although the same view stays open.
    _partToolsPanel->AdjustReadingArea();
}

} // namespace Brantor::Anatomy
