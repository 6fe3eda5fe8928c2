/*
 * Connects the buttons and toggles of the tools panel to ToolsManagerTester and keeps their
 * colours in line through UIButtonVisualsManager. Begin does all the binding in one go; afterwards
 * the code runs only from clicks, hovering and presses. A mode button passes its click to
 * ToggleToolMode, and a press on RectToSpawnPins goes to HandleToolDICOM. The BindMode, BindToggle
 * and BindReset helpers skip a control that isn't set.
 */
#include "tools_ui/modes/ToolsUIListeners.h"

#include "core/util/Extensions.h"
#include "engine/ui/Image.h"
#include "tools_ui/modes/UIButtonVisualsManager.h"
#include "tools_ui/modes/UIWindowManager.h"

using namespace Engine;

namespace {

constexpr auto Tools = SubModeButtons::MainMode::Tools;

Handle<ToolsUIListeners> s_instance;

UIButtonVisualsManager& Colors() { return *UIButtonVisualsManager::instance(); }

} // namespace

Handle<ToolsUIListeners> ToolsUIListeners::instance() { return s_instance; }

void ToolsUIListeners::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
}

Routine ToolsUIListeners::Begin() {
    BindWindow();
    BindMode(_ActivatePinsModeButton, ToolMode::PinMode);
    // ToolsManagerTester::Begin must have run by now, as it sets all the flags to false and would
    // undo this.
    if (_ActivateDrawModeButton) // the panel begins with it
        ToolsManager->ToggleToolMode(ToolMode::DrawMode);
    BindMode(_ActivateDistanceModeButton, ToolMode::DistanceMode);
    BindMode(_ActivateScreenshotModeButton, ToolMode::ScreenshotMode);
    if (RectToSpawnPins) {
        // Hooks that are already on the object are used again instead of adding a second set.
        const Handle<PointerHooks> there = RectToSpawnPins->Object().Get<PointerHooks>();
        (there ? *there : RectToSpawnPins->Object().Add<PointerHooks>())
            .OnPressed.Add(*this,
                           [this](const PointerEvent& press) { ToolsManager->HandleToolDICOM(press); });
    }
    BindToggle(_ToggleColorPicker, [this](bool isOn) { ToolsManager->ToggleColorPicker(isOn); });
    BindToggle(_ToggleRemovePins, [this](bool isOn) {
        ToolsManager->_RemovePinsMode = isOn;
        if (_RemovingPinsPanel)
            _RemovingPinsPanel->SetActive(isOn);
    });
    if (_ColorPicker)
        _ColorPicker->OnColorChosen.Add(*this, [this](const Color&) { ToolsManager->UpdatePinColor(); });
    // Both buttons do the same: they remove all pins.
    BindReset(_ResetPins);
    BindReset(_ResetAllToolsButton);
    // The lambdas hold copies of the handles, so a later change of these fields wouldn't reach
    // ToolsManager. Begin doesn't wait anywhere, so they are set before it ends.
    ToolsManager->GetPinProjectionRect = [canvas = RectToSpawnPins] { return canvas; };
    ToolsManager->_GetColorPicker = [picker = _ColorPicker] { return picker; };
    co_return;
}

void ToolsUIListeners::BindWindow() {
    if (_ToolsButtonsUIWindow && _OpenToolsButton) {
        ShowHovering(_OpenToolsButton, [this] { Colors().ExitHoverButton(_OpenToolsButton); });
        _OpenToolsButton->OnClicked.Add(*this, [this] {
            UIWindowManager::instance()->SwapWindows(_ToolsButtonsUIWindow);
            Colors().SelectModeButton(_OpenToolsButton);
            // Flips NeutralMode like any other mode: if its flag was off it is now on, and the
            // model gets locked. SetToolBlocker(false) therefore has to come after this.
            ToolsManager->HandleActiveMode(ToolMode::NeutralMode);
            ToolsManager->_currentToolMode = ToolMode::NeutralMode;
            ToolsManager->SetToolBlocker(false);
            Colors().ExitHoverAllSubModeButtons(Tools);
        });
    }
    if (!_CloseToolsButton)
        return;
    ShowHovering(_CloseToolsButton, [this] { Colors().ExitHoverButton(_CloseToolsButton); });
    _CloseToolsButton->OnClicked.Add(*this, [this] {
        UIWindowManager::instance()->CloseUIWindow(_ToolsButtonsUIWindow);
        Colors().ExitHoverButton(_CloseToolsButton);
        Colors().SelectModeButton(_OpenToolsButton);
        ToolsManager->SetToolBlocker(false);
    });
}

void ToolsUIListeners::BindMode(const Button& button, ToolMode mode) {
    if (!button)
        return;
    Colors().AddNewModeSubButton(Tools, button, true);
    // The flag is read when the pointer leaves, not at binding, so the button gets the colour that
    // fits the mode at that moment.
    ShowHovering(button, [this, button, mode] {
        Colors().ExitHoverSubButton(Tools, button, true, ToolsManager->_ActiveModes[mode]);
    });
    button->OnClicked.Add(*this, [this, button, mode] {
        // All buttons are reset before the pressed one is marked; the other way round, the reset
        // would reach the new mark too.
        Colors().ExitHoverAllSubModeButtons(Tools);
        ToolsManager->ToggleToolMode(mode);
        Colors().SelectModeSubButton(Tools, button);
    });
}

void ToolsUIListeners::BindToggle(const Handle<Toggle>& toggle, Action<bool> use) {
    if (!toggle)
        return;
    // The toggle's own colours are clear while pressed or selected. Whether it is on is shown by
    // its first child, which must exist and have an Image. That is coloured only when the value
    // changes, not at binding.
    const Color clear{0, 0, 0, 0};
    toggle->SetColors({.normal = {1, 1, 1, 1},
                       .highlighted = _SelectionColor,
                       .pressed = clear,
                       .selected = clear,
                       .disabled = {0.5f, 0.5f, 0.5f, 1},
                       .fade = 0.1f});
    toggle->SetNavigation(_customNav);
    toggle->OnValueChanged.Add(*this, [this, toggle, use](bool isOn) {
        toggle->Transform().Children()[0]->Object().Get<Image>()->SetColor(isOn ? _SelectionColor
                                                                                : Color{1, 1, 1, 1});
        use(isOn);
    });
}

void ToolsUIListeners::BindReset(const Button& button) {
    if (!button)
        return;
    ShowHovering(button, [button] { Colors().ExitHoverButton(button); });
    button->OnClicked.Add(*this, [this] { ToolsManager->ResetPins(); });
}

// The button must be set, which the callers check. What happens on leaving is passed in, since
// mode buttons return to a colour that depends on their mode and the others don't.
void ToolsUIListeners::ShowHovering(const Button& button, Action<> onExit) {
    const Handle<PointerHooks> there = button->Object().Get<PointerHooks>();
    PointerHooks& hooks = there ? *there : button->Object().Add<PointerHooks>();
    EventTriggerExtensions::AddPointerEventTrigger(hooks, EventTriggerType::PointerEnter,
                                                   [button] { Colors().HoverButton(button); });
    EventTriggerExtensions::AddPointerEventTrigger(hooks, EventTriggerType::PointerExit, std::move(onExit));
}
