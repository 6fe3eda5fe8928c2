/*
 * Builds the tools on the user's hand: toggles on the hand bar, the list of functions, and a
 * settings window each for pins, paint and distance. Toggles in the list switch functions of the
 * DICOM module by name, while the settings windows act on the tools manager by tool type. When a
 * tool changes, Show copies its visibility, colour and brush size back into its window. The names
 * given to the list, the settings windows and EndTools have to agree, as they all reach the same
 * switch.
 */
#include "dicom_ui/DICOMHandToolsUIManager.h"

#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/AnalyticsManager.h"
#include "dicom/DICOMModule.h"
#include "dicom/tools/Paint.h"
#include "dicom_ui/DICOMMainMenuPanel.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/Runtime.h"
#include "interaction/panels/HandBar.h"
#include "interaction/panels/LeftPanelVRUIManager.h"
#include "interaction/panels/VrOnHandUiPanelsController.h"
#include "ui/factory/AppUIManager.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/Screenshot.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowHeader.h"

#include <algorithm>

using namespace Engine;
using Brantor::AppUIManager;

namespace {

constexpr const char* Back = "I0005";

DICOMToolsManager& Tools() { return *DICOMToolsManager::Instance(); }

/// There is no way back.
void ConfirmDeletion(DICOMToolsManager::ToolType tool) {
    const auto remove = [tool] {
        Tools().DeleteToolInstances(tool);
        Tools().ToggleToolInstancesVisibility(tool, true); // else nothing new would be seen
    };
    // With no marks there is nothing to lose, so the question is skipped. The removal still runs,
    // because it also makes the tool's marks visible again.
    if (Tools().GetToolByType(tool)->Names().empty())
        return remove();
    DialogueUIManager::Instance()->OpenYesNoDialogue("Delete all of these marks?", remove);
}

} // namespace

Routine DICOMHandToolsUIManager::Begin() {
    DICOMUIManager& shell = *DICOMUIManager::instance();
    // The panel hangs somewhere under the shell's parent and may be switched off at this point, so
    // inactive objects are searched too.
    _DICOMToolsPanel =
        shell.Transform().Parent()->Object().FindInChildren<DICOMToolsPanel>(Inactive::Include);
    // The shell has to know these windows before the loop below, which reads them from it.
    shell._DICOMPaintPanel = _DICOMToolsPanel->_DICOMPaintPanel;
    shell._DICOMPinsPanel = _DICOMToolsPanel->_DICOMPinsPanel;
    shell._DICOMDistancePanel = _DICOMToolsPanel->_DICOMDistancePanel;
    ThemeManager& themes = *ThemeManager::Instance();
    for (const Handle<PanelBase>& panel : {Handle<PanelBase>(_DICOMToolsPanel), shell._DICOMPaintPanel,
                                           shell._DICOMPinsPanel, shell._DICOMDistancePanel}) {
        themes.AddPanelToThemeCategory("Dicom", panel);
        // Joining the category doesn't replace this step: the current theme is applied to each
        // panel here by hand.
        panel->IntializeUITheme(themes._CurrentTheme);
    }
    CreateBar();
    CreateList();
    CreateSettings(ToolType::Pin, _DICOMToolsPanel->_DICOMPinsPanel, "Pins", "QX0501");
    CreateSettings(ToolType::Paint, _DICOMToolsPanel->_DICOMPaintPanel, "Paint", "QX214");
    CreateSettings(ToolType::Distance, _DICOMToolsPanel->_DICOMDistancePanel, "Distance", "QX0502");
    Tools().OnToolChanged.Add(*this, [this](ToolType tool) { Show(tool); });
    Tools().ScreenshotCompleted.Add(*this, [light = _DICOMToolsPanel->_screenshotFlashPanel] {
        // The flash runs as a coroutine of the invoker, so the event's handler returns without
        // waiting for it.
        Brantor::Scheduling::Coroutines::CoroutineInvoker::Instance()->Start(FlashScreen(light));
    });
    co_await NextFrame();
}

Routine DICOMHandToolsUIManager::End() {
    // The panel is hidden first, because its handle belongs to this object, which is given up in
    // the next step.
    _DICOMToolsPanel->Transform().Parent()->Object().SetActive(false);
    Runtime::Current().Drop<DICOMHandToolsUIManager>();
    co_return;
}

void DICOMHandToolsUIManager::CreateBar() {
    const DICOMToolsPanel::Rect place = _DICOMToolsPanel->_VrToolsTogglePosition;
    _vrMainPanelToggle = AddToHandBar(place, "I0127", "PinnedMenu", [](bool isOn) {
        const Handle<LeftPanelVRUIManager> menu =
            DICOMUIManager::instance()->_DICOMMainMenuPanel->Object().Get<LeftPanelVRUIManager>();
        // A menu that isn't pinned to the hand is left as it is, whatever the toggle says.
        if (menu->IsPinned())
            menu->Transform().Parent()->Object().SetActive(isOn);
    });
    // Hidden at first; other code gets at it through MainPanelToggle().
    _vrMainPanelToggle->Object().SetActive(false);
    _ToolsToggle = AddToHandBar(place, "I0077", "Tools", [this](bool isOn) {
        _DICOMToolsPanel->SetPanelActive(isOn, true);
        // Closing the list also ends the tools, or they would stay on while their toggles are out
        // of sight.
        if (!isOn)
            EndTools();
    });
    AddOtherHand(place, [] { VrOnHandUiPanelsController::ChangeToolsPanelHand(); });
}

void DICOMHandToolsUIManager::EndTools() {
    // Slicing and Cutoff aren't named here, so closing the list leaves them as they are.
    for (const char* function : {"Paint", "Pins", "Distance", "Share"})
        DICOMModule::Instance()->Switch(function, false);
}

void DICOMHandToolsUIManager::CreateList() {
    // The close button switches the toggle on the hand instead of hiding the panel itself. The
    // toggle's handler then hides the panel and ends the tools, and the toggle stays in step with
    // what is seen.
    SetUpHeader(*_DICOMToolsPanel, {_DICOMToolsPanel->_ToolsTitleRect, _DICOMToolsPanel->_CloseRect},
                "QX0490", [this] { _ToolsToggle->SetIsOn(false); });
    CreateFunction("Slicing", "I0113", "QX0268");
    CreateFunction("Cutoff", "I0093", "QX0269");
    CreateFunction("Paint", "I0014", "QX214");
    CreateFunction("Pins", "I0129", "QX0501");
    CreateFunction("Distance", "I0130", "Distance");
    // A screenshot is a single act with no state to switch off, so it gets a button where the
    // others get toggles.
    AppUIManager::Instance()->CreateMenuButton(
        UIData()._MenuButtonTemplate, *_DICOMToolsPanel->_ToolsToggleContentHolder, "I0060", "QX0010",
        ItemStatus::Active,
        [] {
            AnalyticsManager::RegisterEntry("Dicom/Tools/Screenshot");
            Tools().SetActiveTool(ToolType::Screenshot);
        },
        {}, KeepPainted);
    CreateFunction("Share", "I0096", "Share");
}

// The handler keeps the pointer to the id and not a copy, so the id has to be a literal or live as
// long as the toggle.
void DICOMHandToolsUIManager::CreateFunction(const char* id, const char* icon, const char* label) {
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *_DICOMToolsPanel->_ToolsToggleContentHolder, icon, label,
        ItemStatus::Active, [id](bool isOn) { DICOMModule::Instance()->Switch(id, isOn); }, {},
        [id](MenuToggleInfo& toggle) {
            toggle.Object().SetName(id);
            KeepPainted(toggle);
            DICOMUIManager::instance()->_LeftPanelToggles[id] = toggle._Toggle; // for rooms and resets
        });
}

void DICOMHandToolsUIManager::CreateSettings(ToolType tool, const Handle<PanelBase>& panel,
                                             const std::string& function, const std::string& title) {
    // This reference holds only until the next window is added, which can move the elements. The
    // handlers below therefore capture the tool type and not the settings.
    Settings& settings = _settings.emplace_back(tool, panel->Object().Get<DICOMAnnotationPanel>());
    const DICOMAnnotationPanel& window = *settings.window;
    SetUpHeader(
        *settings.window, {window._PanelTitleRect, window._CloseButtonRect}, title,
        [function] { DICOMModule::Instance()->Switch(function, false); }, Back);
    AppUIManager& elements = *AppUIManager::Instance();
    elements.CreateMenuToggle(
        UIData()._MenuToggleTemplate, *window._HideToggleRect->Parent(), "I0027", "", ItemStatus::Active,
        [tool](bool isShown) { Tools().ToggleToolInstancesVisibility(tool, isShown); },
        window._HideToggleRect,
        [&](MenuToggleInfo& toggle) {
            settings.shown = toggle;
            toggle.Object().SetName("Shown");
            AppUIManager::ShowAsOption(toggle, false);
        },
        {}, "shown");
    elements.CreateMenuButton(
        UIData()._MenuButtonTemplate, *window._DeleteButtonRect->Parent(), "I0116", "", ItemStatus::Active,
        [tool] { ConfirmDeletion(tool); }, window._DeleteButtonRect,
        [](MenuButtonInfo& button) {
            button.Object().SetName("DeleteAll");
            AppUIManager::ShowAsOption(button);
        });
    // Show uses the brush size whenever the tool is Paint, so the paint window has to have this
    // holder.
    if (window._AdjustValueHolder)
        CreateBrushSize(window);
    settings.colors.Create(*window._ColorContainter, window._ColorPreset,
                           [tool](const Color& color) { Tools().SetToolColor(tool, color); });
    // Fills the controls at once if the tool is already there; otherwise they wait for
    // OnToolChanged.
    Show(tool);
}

void DICOMHandToolsUIManager::CreateBrushSize(const DICOMAnnotationPanel& window) {
    _brushSize = window._AdjustValueLayout.Instantiate<AdjustToolSettingsLayout>(
        window.Scene(), window._AdjustValueHolder.Get());
    _brushSize->Initialize("QX193", 1);
}

void DICOMHandToolsUIManager::Show(ToolType tool) {
    const auto settings = std::ranges::find(_settings, tool, &Settings::tool);
    const Handle<Brantor::Tools::VolumeTool> shown = Tools().GetToolByType(tool);
    // Tools without a settings window, such as Screenshot, and tools that aren't there yet are
    // passed over.
    if (settings == _settings.end() || !shown)
        return;
    // Set without notifying, or showing the state would itself switch the visibility of the marks.
    settings->shown->SetIsOnWithoutNotify(shown->IsVisible());
    settings->colors.Show(shown->ToolColor());
    if (tool != ToolType::Paint)
        return;
    const Handle<Brantor::Tools::Paint> paint = Tools().GetTool<Brantor::Tools::Paint>();
    // The manager takes a difference in steps, not a size: going from step 2 to step 5 passes 3.
    // Steps and current size are read anew in the handler, as the brush may have changed since the
    // window was filled.
    _brushSize->Show(paint->BrushSteps(), paint->BrushSize(), [paint](float size) {
        const ValueSteps steps = paint->BrushSteps();
        Tools().AdjustBrushSize(steps.StepOf(size) - steps.StepOf(paint->BrushSize()));
    });
}
