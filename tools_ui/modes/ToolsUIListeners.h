/*
 * Declares the component that turns input on the tools panel into calls on ToolsManagerTester. The
 * scene fills in the recorded fields, then Begin binds those controls that are set, and the
 * handlers work on the same fields from then on. It keeps no mode of its own: that state is in
 * ToolsManager.
 */
#pragma once

#include "core/scheduling/Manager.h"
#include "engine/AnchoredRect.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/ui/Button.h"
#include "engine/ui/Toggle.h"
#include "tools_ui/modes/ToolsManagerTester.h"

/// Binds the controls of the panel of tool modes. A scene may leave out any of them. The modes themselves
/// start before this.
class ToolsUIListeners : public Engine::Component, public Brantor::Manager {
public:
    RECORD(ToolsUIListeners, _ToolsButtonsUIWindow, _OpenToolsButton, _CloseToolsButton,
           _ActivatePinsModeButton, _ActivateDrawModeButton, _ActivateDistanceModeButton,
           _ActivateScreenshotModeButton, RectToSpawnPins, _ColorPicker, _ToggleColorPicker,
           _ToggleRemovePins, _RemovingPinsPanel, _ResetPins, _ResetAllToolsButton, _SelectionColor,
           _customNav, ToolsManager)

    static Engine::Handle<ToolsUIListeners> instance();

protected:
    void OnCreated() override;

private:
    using Button = Engine::Handle<Engine::Button>;

    Engine::Routine Begin() override;
    Engine::Routine End() override { co_return; }

    void BindWindow();
    void BindMode(const Button& button, ToolMode mode);
    void BindToggle(const Engine::Handle<Engine::Toggle>& toggle, Engine::Action<bool> use);
    void BindReset(const Button& button);
    void ShowHovering(const Button& button, Engine::Action<> onExit);

    Engine::Handle<Engine::SceneObject> _ToolsButtonsUIWindow, _RemovingPinsPanel;
    Button _OpenToolsButton, _CloseToolsButton, _ActivatePinsModeButton, _ActivateDrawModeButton,
        _ActivateDistanceModeButton, _ActivateScreenshotModeButton, _ResetPins, _ResetAllToolsButton;
    // Presses here may place pins, and it is also the parent of the pins.
    Engine::Handle<Engine::AnchoredRect> RectToSpawnPins;
    Engine::Handle<Brantor::Tools::ColorPicker> _ColorPicker;
    Engine::Handle<Engine::Toggle> _ToggleColorPicker, _ToggleRemovePins;
    // For a toggle that is on or pointed at.
    Engine::Color _SelectionColor{0.216f, 0.706f, 1, 1};
    Engine::Navigation _customNav = Engine::Navigation::none;
    // Used without a check, so unlike the controls it has to be set.
    Engine::Handle<ToolsManagerTester> ToolsManager;
};
