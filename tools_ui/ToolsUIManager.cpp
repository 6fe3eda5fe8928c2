/*
 * Builds the tools menu from one table and keeps its toggles, option buttons and windows in step
 * with the tools. A click goes through SwitchTool to the entry's action, after which ShowOptions
 * and ShowSettings work out from the toggles what must be visible. Changes from elsewhere, such as
 * the selection, the model, the room or a recording, come in through the Follow methods and mostly
 * set toggles without notifying, so that they don't start the action again. Begin has to find the
 * windows and create the entries before it binds these events, and End takes the feature down.
 */
#include "tools_ui/ToolsUIManager.h"

#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/AnalyticsManager.h"
#include "engine/HostPage.h"
#include "engine/Runtime.h"
#include "engine/ui/FingerRoom.h"
#include "interaction/camera/ArManager.h"
#include "interaction/parts/PartToolsManager.h"
#include "multiuser/bus/NetworkManager.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools/ScreenNoteManager.h"
#include "tools/ToolWindows.h"
#include "tools/Video360CaptureController.h"
#include "tools/WebViewManager.h"
#include "tools/notes/ImageScreenNoteManager.h"
#include "tools_ui/DissolveSettingsPanel.h"
#include "tools_ui/ExplodeToolPanel.h"
#include "tools_ui/GenericToolsSettings.h"
#include "tools_ui/HandToolsPanel.h"
#include "tools_ui/ToolsPanel.h"
#include "tools_ui/Video360UIManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/menu/FunctionMenu.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/Screenshot.h"
#include "ui/services/ToastMessageUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowManagers.h"

#include <algorithm>

using namespace Engine;
using namespace Brantor::Builds;
using Brantor::Anatomy::AnatomyModule;
using Brantor::Anatomy::ModelModes;
using Brantor::Anatomy::PartToolsManager;
using Brantor::Anatomy::SelectionController;
using Brantor::Anatomy::ToolsIds;
using Brantor::Anatomy::Video360CaptureController;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace Brantor::Tools {

using Data = UIInitializationSettings;

/// An entry of the menu. What the tool offers besides follows from its profile, and from what it has left on
/// the model.
struct ToolsUIManager::Tool {
    // Each trait is a bit of its own, so they can be combined: Marks is 1 | 2 = 3, and Multiselect
    // with Shared added has 19.
    enum Trait : unsigned {
        Alone = 1,   // one of these at a time
        ForBody = 2, // not there while the model shows something else
        Marks = Alone | ForBody,
        Press = 4,  // is used once, instead of being on or off
        Beside = 8, // has a window that stays while another tool is open
        Shared = 16 // whoever resets the model ends it for all in the room
    };
    ToolsIds id = ToolsIds::none;
    const char *name = nullptr, *icon = nullptr, *label = nullptr; // none for a divider
    // Gets the tool's id, so that one function can serve several entries. It must be set for each
    // entry with a name.
    void (*use)(ToolsIds, bool) = nullptr;
    unsigned traits = 0;
    // Also decides whether the tool gets the common options at all: without this icon there is no
    // toggle to hide its marks and none for its settings.
    const char* clear = nullptr; // the icon for taking away what it has left on the model
    // Must be set for a tool whose profile offers values, because ShowSettings reads through it
    // without a test. Slice has none and relies on its own window.
    int Data::* steps = nullptr; // from the smallest value of its settings to the largest
    unsigned builds = All;
    void (*add)() = nullptr; // makes another one at once
};

namespace {

Handle<GenericToolsManager> Hub() { return GenericToolsManager::s_Instance(); }

void TakePointer(ToolsIds tool, bool status) { status ? Hub()->OpenTool(tool) : Hub()->CloseTool(tool); }

void SelectSeveral(ToolsIds, bool status) { PartToolsManager::s_Instance()->SwitchMultiSelection(status); }

/// Who may not change it for the others in a room gets no window for it.
void SpreadParts(ToolsIds, bool status) {
    Hub()->Find<Explode>()->UpdateExplosionStatus(status);
    // Closing goes through for everybody, so a user who has lost the right meanwhile doesn't keep
    // the window.
    if (!status || NetworkManager::Instance()->IsEntitled())
        ToolWindows::Instance()->_ExplodeToolPanel->SetPanelActive(status, true);
}

void TakePicture(ToolsIds, bool) {
    // The flash is passed on as a callback, to be started by the screenshot routine and not here.
    const Handle<SceneObject> light = ToolWindows::Instance()->ScreenShotFlashPanel;
    CoroutineInvoker::Instance()->Start(TakeScreenshot(
        [light] { CoroutineInvoker::Instance()->Start(FlashScreen(GetFrom<GroupFade>(light))); }));
}

/// Its options do all.
void ShowOptionsAlone(ToolsIds, bool) {}

void AddNote() { ScreenNoteManager::Instance()->CreateNewNote(); }

void OpenShare(ToolsIds, bool status) {
    ToolWindows::Instance()->_ShareToolPanel->SetPanelActive(status, false);
}

void OpenWeb(ToolsIds, bool status) { WebViewManager::Instance()->SetWebViewStatus(status); }

// DissolveSettings doesn't count here, since it has a window of its own.
bool HasValues(const ToolProfile& tool) {
    return tool.ToolObjectSize || tool.ToolObjectDensity || tool.ToolBrushSize || tool.ToolColor;
}

} // namespace

// The order is that of the menu. An entry without a name is a divider. Multiselect and Explode
// must stay available in all builds, because other methods use their rows without asking whether
// they exist.
const ToolsUIManager::Tool ToolsUIManager::Entries[] = {
    {ToolsIds::Multiselect, "Multiselect", "I0044", "QX0003", SelectSeveral, Tool::Marks | Tool::Shared},
    {ToolsIds::Growth, "Growth", "I0025", "QX198", TakePointer, Tool::Marks, "I0116",
     &Data::_GrowthToolsStep},
    {ToolsIds::Spur, "Spur", "I0071", "QX199", TakePointer, Tool::Marks, "I0116", &Data::_SpurToolsStep},
    {ToolsIds::Pain, "Pain", "I0046", "QX200", TakePointer, Tool::Marks, "I0116", &Data::_PainToolsStep},
    {ToolsIds::Dissolve, "Slice", "I0113", "QX201", TakePointer, Tool::Marks, "I0055"},
    {ToolsIds::Paint, "Draw", "I0014", "QX214", TakePointer, Tool::Alone, "I0116", &Data::_PaintToolsStep},
    {.builds = Desktop | Phone | Web},
    {ToolsIds::Screenshot, "Screenshot", "I0060", "QX0010", TakePicture, Tool::Press, {}, {}, Desktop | Vr},
    {ToolsIds::Explode, "Explode", "I0016", "QX0402", SpreadParts, Tool::ForBody | Tool::Shared},
    {ToolsIds::ScreenNotes,
     "Notes",
     "I0045",
     "QX084",
     ShowOptionsAlone,
     {},
     "I0116",
     {},
     AllFlat & ~Phone,
     AddNote},
    {ToolsIds::Record, "Record", "I0052", "QX0166", ShowOptionsAlone, {}, {}, {}, NotWeb},
    {ToolsIds::Web, "Web", "I0121", "QX0401", OpenWeb, Tool::Beside, {}, {}, NotWeb},
    {ToolsIds::Share, "Share", "I0066", "QX0476", OpenShare, Tool::Beside},
};

void ToolsUIManager::Use(const Tool& entry, bool status) {
    // Only switching on is counted. Spur, for example, is registered as Anatomy/Tools/Spur.
    if (status)
        AnalyticsManager::RegisterEntry(std::string("Anatomy/Tools/") + entry.name);
    entry.use(entry.id, status);
}

const ToolsUIManager::Tool& ToolsUIManager::EntryOf(const UITool& tool) {
    // The result isn't tested: a UITool is made from an entry of this table, so its id is found
    // there.
    return *std::ranges::find(Entries, tool._toolId, &Tool::id);
}

Routine ToolsUIManager::Begin() {
    FindWindows();
    // Without a tools panel nothing is built or bound, and the later steps may rely on it.
    if (!toolsPanel)
        co_return;
    const auto isHere = [](const Tool& entry) {
        // A page can neither make films nor show others in itself.
        const bool lacks = IsInPage() && (entry.id == ToolsIds::Record || entry.id == ToolsIds::Web);
        // A build is a bit, so an entry is here if its mask shares one with the present build.
        // Record and Web are left out in a page even if the mask would allow them.
        return entry.builds & Builds::Present() && !lacks;
    };
    for (const Tool& entry : Entries) {
        if (isHere(entry))
            CreateEntry(entry);
    }
    // Measured after the entries are made, since their rows give the column its height.
    if (toolsPanel->_Menu)
        toolsPanel->_Menu->SetMin({-1, PreferredSize(*toolsPanel->_ToolsToggleContentHolder).y});
    const Action<> endSpreading = [this] { GetUITool(ToolsIds::Explode)->ToggleTool(false); };
    if (IsOnHand()) { // windows lead back to the list
        constexpr const char* Back = "I0005";
        _genericToolsPanel->Initialize([this] { EndOpenTool(); }, Back);
        _dissolveSettingsPanel->Initialize([this] { EndOpenTool(); }, Back);
        _explodeToolPanel->Initialize(endSpreading, Back);
    } else {
        // Where fingers work, the tool's own toggles close them.
        const Action<> close = [this] { CloseSettings(); };
        // Without an action the window gets no close button.
        _genericToolsPanel->Initialize(FingerRoom::Current().IsNeeded() ? nullptr : close);
        _dissolveSettingsPanel->Initialize(toolsPanel->_VrToolsSettingsHolder ? nullptr : close);
        _explodeToolPanel->Initialize(endSpreading);
    }
    FollowSelection();
    FollowModel();
    FollowTools();
    // Record has no row in some builds, and then the video feature isn't started either.
    if (GetUITool(ToolsIds::Record))
        co_await Video360UIManager::Instance()->InitializeFeature();
    co_await NextFrame();
}

Routine ToolsUIManager::End() {
    co_await Video360UIManager::Instance()->DestroyFeature();
    // May destroy this object, so nothing after it may touch a member.
    Runtime::Current().Drop<ToolsUIManager>(); // with what it has bound
    co_await NextFrame();
}

void ToolsUIManager::FindWindows() {
    const ToolWindows& windows = *ToolWindows::Instance();
    // The wanted type is taken from the handle that is passed in. If the panel is missing, that
    // handle stays as it was.
    const auto find = [](const Handle<PanelBase>& panel, auto& window) {
        if (panel)
            window = panel->Object().Get<std::remove_reference_t<decltype(*window)>>();
    };
    find(windows._ToolsPanel, toolsPanel);
    find(windows._GenericToolsPanel, _genericToolsPanel);
    find(windows._DissolveSettingsPanel, _dissolveSettingsPanel);
    find(windows._ExplodeToolPanel, _explodeToolPanel);
}

// Needs toolsPanel, so it may be asked only after FindWindows.
bool ToolsUIManager::IsOnHand() const { return bool(toolsPanel->Object().Get<HandToolsPanel>()); }

void ToolsUIManager::CreateEntry(const Tool& entry) {
    if (!entry.name)
        FunctionMenu::CreateDivider(*toolsPanel->_ToolsToggleContentHolder);
    else if (entry.traits & Tool::Press)
        CreateButton(entry);
    else
        CreateToggle(entry);
}

Handle<ToolToggleWithOptions> ToolsUIManager::CreateRow() {
    return toolsPanel->_ToolToggleWithOptionsTemplate.Instantiate<ToolToggleWithOptions>(
        toolsPanel->Scene(), toolsPanel->_ToolsToggleContentHolder.Get());
}

void ToolsUIManager::CreateButton(const Tool& entry) {
    const Handle<ToolToggleWithOptions> row = CreateRow();
    AppUIManager::Instance()->CreateMenuButton(
        UIData()._MenuButtonTemplate, row->Transform(), entry.icon, entry.label, ItemStatus::Active,
        [&entry] { Use(entry, true); }, row->_TogglePosition, KeepPainted);
}

void ToolsUIManager::CreateToggle(const Tool& entry) {
    const Handle<ToolToggleWithOptions> row = CreateRow();
    // On a hand there is room for one tool's window. Parts stay spread, and the web has a place of its own.
    const bool staysBeside = IsOnHand() ? entry.id == ToolsIds::Explode || entry.id == ToolsIds::Web
                                        : (entry.traits & Tool::Beside) != 0;
    // Joining the group makes the toggle exclude the others in it. Draw joins by its trait.
    // Explode doesn't, unless options have a common place and it isn't on a hand. Record joins
    // wherever there is such a place, as its options would lie there together with another tool's.
    const bool isAlone = entry.traits & Tool::Alone || (toolsPanel->_VrToolsSettingsHolder && !staysBeside);
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, row->Transform(), entry.icon, entry.label, ItemStatus::Active,
        [this, &entry](bool status) { SwitchTool(entry, status); }, row->_TogglePosition,
        [&](MenuToggleInfo& toggle) {
            row->AssignToggle(toggle);
            toggle.Transform().SetSiblingIndex(0); // its options lie on it
            if (isAlone)
                toggle._Toggle->SetGroup(toolsPanel->_ArtifactToolsToggleGroup);
            KeepPainted(toggle);
        });
    // The reference is used just within this call. Callbacks that come later look the tool up by
    // its id instead, since adding more tools might move it.
    UITool& tool = _uiTools.emplace_back(UITool{entry.id, row, {}, {}});
    if (entry.clear)
        CreateOptions(entry, tool);
    if (entry.id == ToolsIds::Record)
        CreateRecordOptions(tool);
}

void ToolsUIManager::CreateOptions(const Tool& entry, UITool& tool) {
    const ToolProfile& profile = Hub()->Profile(entry.id);
    const ToolsIds id = entry.id;
    std::vector<Handle<SceneObject>> others; // there only while the tool is on
    // Made for each tool with options, so a set _hideToggle later tells ShowSettings and
    // ResetToolsUI which tools have them.
    tool._hideToggle =
        CreateToggle(tool, "I0027", "shown", [id](bool status) { Hub()->ShowTool(id, status); });
    tool._hideToggle->SetIsOnWithoutNotify(true);
    // Where options have a common place there is no settings toggle, and the settings are open as
    // long as the tool is on.
    if (!toolsPanel->_VrToolsSettingsHolder && (HasValues(profile) || profile.DissolveSettings)) {
        tool._settingsToggle = CreateToggle(tool, "I0065", "", [this](bool) { ShowSettings(); });
        others.push_back(tool._settingsToggle->Object());
    }
    if (entry.add)
        others.push_back(CreateButton(tool, "I0094", entry.add));
    others.push_back(CreateButton(tool, entry.clear, [this, id] {
        Hub()->ClearTool(id);
        GetUITool(id)->ToggleVisibility(true); // else nothing new would be seen
    }));
    // In a row of its own, the tool hands over the options that depend on it being on, together
    // with a test for marks left on the model. The test asks for the hub first, as it may be gone
    // by then.
    if (!ShareOptionsPlace(tool))
        tool._mainToggle->SetChildTogglesToChangeStatusInsteadOfPanel(
            std::move(others), [id] { return Hub() && Hub()->HasContent(id); });
    tool._mainToggle->SetOptionsPanelStatus(false);
}

// Does more than answer: if there is a common place, the tool's options are moved into it.
bool ToolsUIManager::ShareOptionsPlace(const UITool& tool) {
    const ToolsPanel::Rect shared = toolsPanel->_VrToolsSettingsHolder;
    if (shared)
        tool._mainToggle->_OptionsHolder->SetParent(shared.Get());
    return bool(shared);
}

void ToolsUIManager::CreateRecordOptions(const UITool& tool) {
    const Handle<Video360CaptureController> videos = Video360CaptureController::s_Instance();
    const Handle<MenuToggleInfo> record =
        CreateToggle(tool, "I0052", "", [](bool status) { Hub()->ToggleRecording(status); });
    const Handle<Button> library =
        CreateButton(tool, "I0019", [videos] { videos->OpenVideoLibrary(); })->Get<Button>();
    // Recording and the library exclude each other: while one is on, the control of the other
    // can't be used. Both events run the same function, which reads the state afresh, so their
    // order doesn't matter.
    const auto follow = [this, videos, record, library] {
        record->SetIsOnWithoutNotify(videos->IsRecording());
        record->_Toggle->SetInteractable(!videos->IsLibraryOpen());
        library->SetInteractable(!videos->IsRecording());
        ShowRecording();
    };
    videos->OnRecordingSwitched.Add(*this, follow);
    videos->OnLibrarySwitched.Add(*this, follow);
    videos->OnRecordingFailed.Add(
        *this, [](const std::string& why) { DialogueUIManager::Instance()->OpenOkDialogue(why); });
    const auto stop = [] { Hub()->ToggleRecording(false); };
    _genericToolsPanel->_RecordingWindow->Initialize(stop);
    if (const auto onHand = toolsPanel->Object().Get<HandToolsPanel>()) {
        // The recording is stopped and the library closed before the tool ends, so that going back
        // to the list leaves neither running.
        _genericToolsPanel->_RecordingWindow->AddWayBack([this, videos, stop] {
            stop();
            videos->CloseVideoLibrary();
            EndOpenTool();
        });
        videos->OnRecordingSwitched.Add(*this, [videos, onHand] { onHand->TintRays(videos->IsRecording()); });
    }
    ShareOptionsPlace(tool);
    tool._mainToggle->SetOptionsPanelStatus(false);
}

Handle<MenuToggleInfo> ToolsUIManager::CreateToggle(const UITool& tool, const char* icon,
                                                    const char* iconWhileOn, Action<bool> use) {
    const ToolToggleWithOptions& row = *tool._mainToggle;
    // Filled by the setup function below, which captures it by reference and therefore has to run
    // before this method returns.
    Handle<MenuToggleInfo> made;
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *row._OptionsHolder, icon, "", ItemStatus::Active, std::move(use),
        row._ToolOptionRect,
        [&](MenuToggleInfo& toggle) {
            made = toggle;
            AppUIManager::ShowAsOption(toggle, !*iconWhileOn);
        },
        {}, iconWhileOn);
    return made;
}

Handle<SceneObject> ToolsUIManager::CreateButton(const UITool& tool, const char* icon, Action<> use) {
    const ToolToggleWithOptions& row = *tool._mainToggle;
    return AppUIManager::Instance()->CreateMenuButton(
        UIData()._MenuButtonTemplate, *row._OptionsHolder, icon, "", ItemStatus::Active, std::move(use),
        row._ToolOptionRect, [](MenuButtonInfo& button) { AppUIManager::ShowAsOption(button); });
}

void ToolsUIManager::FollowSelection() {
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    selection->OnMultiSelectionSwitched.Add(*this, [this, selection](bool status) {
        if (selection->IsOthersToo())
            return; // this user keeps the tool that he has
        ToolToggleWithOptions& several = *GetUITool(ToolsIds::Multiselect)->_mainToggle;
        // Only when it is newly switched on. If the toggle is on already, the user clicked it
        // himself, and the group has dealt with the others.
        if (status && !several._Toggle->IsOn())
            toolsPanel->_ArtifactToolsToggleGroup->SetAllOff(); // as a click on it would
        // Without notifying, as the selection has switched already and the toggle's action would
        // switch it once more.
        several.SetOnWithoutNotify(status);
    });
}

void ToolsUIManager::FollowModel() {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    module->_OnModeChange.Add(*this, [this](ModelModes mode) { OnModeChanged(mode); });
    module->_ResetToolsUI.Add(*this, [this] { ResetToolsUI(); });
}

void ToolsUIManager::FollowTools() {
    const auto notes = ScreenNoteManager::Instance();
    // Either manager may be missing, and then there are no refused pictures to report.
    if (const auto pictures = notes ? notes->_ImageScreenNoteManager() : nullptr)
        pictures->OnPictureRefused.Add(*this, [](const std::string& why) {
            ToastMessageUIManager::Instance()->ShowToastTranslatedMessage(why, 1);
        });
    WebViewManager::Instance()->OnStatusChanged.Add(*this, [this](bool isOpen) {
        // The event is bound in each build, but the Web row isn't made in each, so it has to be
        // looked up.
        if (const UITool* web = GetUITool(ToolsIds::Web))
            web->_mainToggle->SetOnWithoutNotify(isOpen);
    });
    if (const Handle<ArManager> room = ArManager::Current()) {
        room->OnArEnabled.Add(*this, [this] { LockPaint(true); });
        room->OnArDisabled.Add(*this, [this] { LockPaint(false); });
    }
    const Handle<NetworkManager> network = NetworkManager::Instance();
    // Whoever has spread the parts has a window for that, until somebody else in the room gathers them.
    Hub()->Find<Explode>()->OnSwitched.Add(*this, [this, network](bool areSpread) {
        // Concerns spreading only. When areSpread is false the test fails whoever did it, so
        // gathering by another user closes this user's window, too.
        if (areSpread && network->Actor() != network->Connection().UserId())
            return;
        GetUITool(ToolsIds::Explode)->_mainToggle->SetOnWithoutNotify(areSpread);
        _explodeToolPanel->SetPanelActive(areSpread, true);
    });
    network->OnRoleChanged.Add(*this, [this, network] {
        // The role can change while there is no tools manager, and then there is nothing to
        // adjust.
        if (!Hub())
            return;
        // Gaining the right brings back the window that SpreadParts withheld. Losing it switches
        // off the current tool, if that has a row.
        if (network->IsEntitled()) {
            if (GetUITool(ToolsIds::Explode)->_IsActive())
                _explodeToolPanel->SetPanelActive(true, true); // again
        } else if (UITool* tool = GetUITool(Hub()->CurrentTool)) {
            tool->ToggleTool(false); // its list closes, too
        }
    });
    Hub()->OnToolsInUse.Add(*this, [this] { ShowOptions(); });
    Hub()->OnToolShown.Add(*this, [this](ToolsIds id, bool isShown) {
        // A tool can be reported that has no row here, or a row without options.
        if (const UITool* tool = GetUITool(id); tool && tool->_hideToggle)
            tool->_hideToggle->SetIsOnWithoutNotify(isShown);
    });
}

// Gives null for a tool that this build or page doesn't have. Callers may leave out the test just
// for entries that are in all builds.
UITool* ToolsUIManager::GetUITool(ToolsIds id) {
    const auto found = std::ranges::find(_uiTools, id, &UITool::_toolId);
    return found == _uiTools.end() ? nullptr : &*found;
}

void ToolsUIManager::SwitchTool(const Tool& entry, bool status) {
    // What others have selected, too, stays when this user takes another tool.
    const bool goesOn = entry.id == ToolsIds::Multiselect && !status &&
                        PartToolsManager::s_SelectionController()->IsOthersToo() &&
                        toolsPanel->_ArtifactToolsToggleGroup->Active();
    // If this user goes from Multiselect to Draw while others select, too, Draw is active in the
    // group and the selection stays. If he just switches Multiselect off, nothing in the group is
    // active and the selection ends.
    if (!goesOn)
        Use(entry, status);
    // Done even if the action was skipped, because the toggles have changed in any case.
    ShowOptions();
    ShowSettings();
}

void ToolsUIManager::ShowOptions() {
    for (const UITool& tool : _uiTools) {
        // Rows without options, like those of Explode and Web, have no panel to switch.
        if (!tool._mainToggle->_OptionsHolder->Children().empty())
            tool._mainToggle->SetOptionsPanelStatus(tool._IsActive());
    }
    ShowRecording();
}

/// Where options have a common place, the tool's stand in that window.
void ToolsUIManager::ShowRecording() {
    const UITool* record = GetUITool(ToolsIds::Record);
    if (!record)
        return;
    const bool hasOptions = toolsPanel->_VrToolsSettingsHolder && record->_IsActive();
    const bool isRecording = Video360CaptureController::s_Instance()->IsRecording();
    RecordingWindow& window = *_genericToolsPanel->_RecordingWindow;
    // While recording with the options elsewhere, the window shows the stop button. With the
    // options in the common place it is open even before a recording, and the way back, if there
    // is one, replaces that button. With neither it closes.
    window.SetPanelActive(isRecording || hasOptions, true);
    window.ShowStopButton(!hasOptions);
}

/// One window serves all tools, and no two that have settings are on together.
void ToolsUIManager::ShowSettings() {
    const auto isWanted = [](const UITool& tool) {
        // A hide toggle marks a tool with options. If it has a settings toggle, that must be on as
        // well; otherwise being active is enough.
        return tool._hideToggle && tool._IsActive() && (!tool._settingsToggle || tool._IsSettingsOpen());
    };
    const auto tool = std::ranges::find_if(_uiTools, isWanted);
    // If no tool wants settings, a newly made profile is used, so that the same lines below also
    // decide about closing the windows.
    const ToolProfile profile = tool == _uiTools.end() ? ToolProfile() : Hub()->Profile(tool->_toolId);
    if (HasValues(profile)) {
        const Tool& entry = EntryOf(*tool);
        // The label serves as the name to translate, and the number of steps comes from the
        // theme's data by way of the entry's member pointer.
        _genericToolsPanel->Show(profile, entry.label, UIData().*entry.steps);
    }
    _genericToolsPanel->SetPanelActive(HasValues(profile), true);
    _dissolveSettingsPanel->SetPanelActive(profile.DissolveSettings, true);
}

void ToolsUIManager::CloseSettings() {
    for (UITool& tool : _uiTools) {
        // Tools that are off are left alone, so their settings toggles keep their state.
        if (tool._IsActive())
            tool.ToggleSettings(false);
    }
}

void ToolsUIManager::CloseTool(UITool& tool) {
    tool.ToggleSettings(false);
    tool.ToggleTool(false);
    if (tool._toolId == ToolsIds::Multiselect) // somebody else in the room may have begun it
        SelectSeveral(tool._toolId, false);
}

void ToolsUIManager::SetUsable(ToolsIds id, bool isUsable) {
    UITool* tool = GetUITool(id);
    if (!tool)
        return;
    // Closed first, while its toggles can still be used. Becoming usable again doesn't switch the
    // tool back on.
    if (!isUsable)
        CloseTool(*tool);
    tool->ToggleInteractable(isUsable);
}

/// Lines lie on the screen's picture, and in the user's room there is none. Those that the user has hidden
/// stay so.
void ToolsUIManager::LockPaint(bool isLocked) {
    const UITool* paint = GetUITool(ToolsIds::Paint);
    if (!paint)
        return;
    SetUsable(ToolsIds::Paint, !isLocked);
    // Has to be read before ShowTool hides the lines. If they were visible, they are hidden now
    // and shown again on unlocking; if not, neither call is made and they stay hidden.
    if (isLocked)
        _paintWasShown = paint->_IsVisible();
    if (_paintWasShown)
        Hub()->ShowTool(ToolsIds::Paint, !isLocked);
}

void ToolsUIManager::EndOpenTool() {
    // Record is named as well because its action does nothing, so it never makes itself the hub's
    // current tool. An id without a row is passed over.
    for (const ToolsIds id : {Hub()->CurrentTool, ToolsIds::Record}) {
        if (UITool* tool = GetUITool(id))
            tool->ToggleTool(false); // a recording goes on, with a button to stop it
    }
    UITool* share = GetUITool(ToolsIds::Share);
    if (share && IsOnHand()) // stands there, too
        share->ToggleTool(false);
}

void ToolsUIManager::OnModeChanged(ModelModes mode) {
    for (UITool& tool : _uiTools) {
        if (mode == ModelModes::Diagram) // covers the windows' place
            tool.ToggleSettings(false);
        // Draw, for example, isn't bound to the body: in a diagram it loses its settings window
        // but stays on and keeps its row.
        if (!(EntryOf(tool).traits & Tool::ForBody))
            continue;
        // Closed before the row is hidden, or the tool would go on working with no toggle to end
        // it.
        if (mode != ModelModes::Model)
            CloseTool(tool);
        tool._mainToggle->Object().SetActive(mode == ModelModes::Model);
    }
}

/// What somebody else does takes nothing out of this user's hand.
void ToolsUIManager::ResetToolsUI() {
    for (UITool& tool : _uiTools) {
        // A reset by this user closes each tool. One that comes from the room closes just
        // Multiselect and Explode, which are Shared, while Growth, for example, stays on.
        if (!NetworkManager::SentFromNet() || EntryOf(tool).traits & Tool::Shared)
            CloseTool(tool);
        // Hidden marks count as shown again after a reset, whoever did it. Only the toggle is set
        // here, without running its action.
        if (tool._hideToggle)
            tool._hideToggle->SetIsOnWithoutNotify(true);
    }
}

} // namespace Brantor::Tools
