#include "dicom_ui/DICOMUIManager.h"

#include "core/Platform.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/AnalyticsManager.h"
#include "dicom/DICOMCullingToolsManager.h"
#include "dicom_ui/DICOMMainMenuPanel.h"
#include "dicom_ui/WindowManagers.h"
#include "engine/ui/ToggleGroup.h"
#include "multiuser/NetworkUIManager.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/factory/AppUIManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/Screenshot.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowHeader.h"

using namespace Engine;
using namespace Brantor;

/// A toggle of the menu that opens a window.
struct DICOMUIManager::Function {
    const char* id;
    Panel DICOMUIManager::* window;
    bool isAlone;   // at most one of these is on
    int action = 0; // in rooms, while it is switched off; the next one is for on. 0: it isn't shared
    const char* usage = nullptr;
    void (DICOMCullingToolsManager::*tool)(bool) = nullptr; // goes on and off with it
};

const DICOMUIManager::Function DICOMUIManager::Functions[] = {
    {"Library", &DICOMUIManager::_DICOMLibraryPanel, true},
    {"Colorize", &DICOMUIManager::_DICOMColorizePanel, true, 20},
    {"Shaders", &DICOMUIManager::_DICOMShadersPanel, true, 30},
    {"Slicing", &DICOMUIManager::_DICOMSlicingPanel, true, 40, "Dicom/Tools/Slice",
     &DICOMCullingToolsManager::ToggleSliceToolMode},
    {"Cutoff", &DICOMUIManager::_DICOMCutoffPanel, true, 50, "Dicom/Tools/Cutoff",
     &DICOMCullingToolsManager::ToggleCutoffToolMode},
    {"Scenes", &DICOMUIManager::_DICOMScenesPanel, true, 50},
    {"Presets", &DICOMUIManager::_DICOMPresetsPanel, true, 60},
    {"Views", &DICOMUIManager::_ViewportPanel, false, 70},
    {"Network", &DICOMUIManager::_NetworkPanel, false},
    {"Share", &DICOMUIManager::_ShareToolPanel, false},
};

namespace {

constexpr const char* ThemeCategory = "Dicom";

Handle<DICOMUIManager> s_instance;

} // namespace

Handle<DICOMUIManager> DICOMUIManager::instance() { return s_instance; }

void DICOMUIManager::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
}

Routine DICOMUIManager::Begin() {
    SetupMainMenu();
    FollowRoom();
    co_await NextFrame();
    SetupPanels();
    UpdateProgress("Updating Main Menu ");
    co_await DICOMWindowManagers::Start([this](const char* description) { UpdateProgress(description); });
    ShowMenu();
    const Handle<NetworkUIManager> rooms = NetworkUIManager::Instance();
    using Scheduling::Coroutines::CoroutineInvoker;
    CoroutineInvoker::Instance()->EnlistSequenceFeature(rooms->CheckForJoinLobbyRoom());
    CoroutineInvoker::Instance()->EnlistSequenceFeature(rooms->CheckForCreateLobbyRoom());
}

Routine DICOMUIManager::End() {
    Object().SetActive(false);
    co_await DICOMWindowManagers::Stop();
    ThemeManager::Instance()->ClearThemeCategory(ThemeCategory);
}

void DICOMUIManager::SetupPanels() {
    ThemeManager& themes = *ThemeManager::Instance();
    for (const Panel& panel : {Panel(_DICOMMainMenuPanel), _DICOMLibraryPanel, _DICOMColorizePanel,
                               _DICOMShadersPanel, _DICOMSlicingPanel, _DICOMCutoffPanel, _ShareToolPanel,
                               _DICOMScenesPanel, _DICOMPresetsPanel, _ViewportPanel}) {
        if (panel)
            themes.AddPanelToThemeCategory(ThemeCategory, panel);
    }
    themes.InitializeTheme();
}

void DICOMUIManager::SetupMainMenu() {
    using Edge = SlidingArrow::Edge;
    const DICOMMainMenuPanel& menu = *_DICOMMainMenuPanel;
    const bool isPhone = Platform::Current()._IsPhone();
    if (menu._MinimizeMainBarArrowPosition)
        _mainBarToggle = SlidingArrow::Create(*menu._MinimizeMainBarArrowPosition, *menu._PanelBackground,
                                              isPhone ? Edge::Bottom : Edge::Left, 0.5f);
    if (!isPhone) {
        for (const Handle<AnchoredRect>& place : {menu._ToggleRect, menu._SecondaryButtonRect()})
            place->SetHeight(UIData()._VerticalItemSize);
    }
    AddFunctions();
    CreateFunctionsMenu(UIData()._DICOMButtonFunctions, [&menu](const FunctionData& function) {
        return function._FunctionPriority == ItemPriority::Secondary
                   ? Place{*menu._SecondaryContainer(), menu._SecondaryButtonRect()}
                   : Place{*menu._ToggleContainer, menu._ToggleRect};
    });
}

void DICOMUIManager::AddFunctions() {
    const Handle<ToggleGroup> alone = Object().Get<ToggleGroup>();
    for (const Function& function : Functions) {
        const Panel window = this->*function.window;
        if (window && window->Object().IsSwitchedOn()) // the menu leaves out the others
            AddToggle(
                function.id, [this, &function](bool status) { SwitchFunction(function, status); },
                function.isAlone ? alone : nullptr);
    }
    AddSettings();
    AddButton("Screenshot", [] {
        AnalyticsManager::RegisterEntry("Dicom/Tools/Screenshot");
        Scheduling::Coroutines::CoroutineInvoker::Instance()->Start(TakeScreenshot());
    });
    AddButton("Reset", [this] {
        AnalyticsManager::RegisterEntry("Dicom/Reset");
        ResetModule();
        ShareAction(RoomActions::Reset, true);
    });
    AddExit(AppModule::Dicom, "QX0272D");
}

void DICOMUIManager::SwitchFunction(const Function& function, bool status) {
    if (status && function.usage)
        AnalyticsManager::RegisterEntry(function.usage);
    (this->*function.window)->SetPanelActive(status, false);
    if (function.tool)
        ((*DICOMCullingToolsManager::Instance()).*function.tool)(status);
    if (function.action)
        ShareAction(RoomActions::Mode.WithSubKey(function.action + int(status)), function.id, status);
}

void DICOMUIManager::SetUpWindow(PanelBase& window, const std::string& function, const Header& header,
                                 const std::string& title, Action<> onReset) {
    SetUpHeader(window, {header.title, header.close}, title, [this, function] { Switch(function, false); });
    if (header.reset)
        AppUIManager::Instance()->CreateIconButton(UIData()._MenuButtonTemplate, *header.reset->Parent(),
                                                   "I0055", "", ItemStatus::Active, std::move(onReset),
                                                   header.reset, KeepPainted);
}

Label& DICOMUIManager::CreateText(const Handle<AnchoredRect>& place, const std::string& textId) {
    return *AppUIManager::Instance()
                ->CreateTextLabel(UIData()._LabelTemplate, *place->Parent(), "", UIData()._BodyTextSettings,
                                  place, textId, KeepPainted)
                .FindInChildren<Label>();
}

void DICOMUIManager::FunctionsListener(const std::string& Mode, bool status) {
    if (!Switch(Mode, status))
        TriggerMenuToggleListener(Mode, status);
}

void DICOMUIManager::ResetModuleUI() {
    for (const auto& [name, toggle] : _LeftPanelToggles) {
        if (toggle)
            toggle->SetIsOn(false);
    }
}

void DICOMUIManager::ResetModule() {
    ResetModuleUI();
    OnReset();
}

void DICOMUIManager::FollowRoom() {
    FollowAction(*this, RoomActions::Mode,
                 [this](const std::string& mode, bool status) { FunctionsListener(mode, status); });
    FollowAction(*this, RoomActions::Reset, [this](bool) { ResetModule(); });
}

void DICOMUIManager::UpdateProgress(const std::string& description) {
    constexpr float Steps = 10, Before = 0.5f; // the module's other managers have taken the first half
    ++_modulesLoaded;
    LoadingUIManager::TryRunInstanceMethod([&](LoadingUIManager& screen) {
        screen.LoadingPercent(Before + Before * float(_modulesLoaded) / Steps);
        screen.SetProgressDescription(description);
    });
}

void DICOMUIManager::ShowMenu() {
    _DICOMMainMenuPanel->SetPanelActive(true, false);
    LoadingUIManager::TryRunInstanceMethod([](LoadingUIManager& screen) { screen.CloseLoadingScreen(); });
    if (_mainBarToggle)
        _mainBarToggle->ShowWindow();
}
