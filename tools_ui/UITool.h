#pragma once

#include "tools/ToolsIds.h"
#include "ui/windows/ToolToggleWithOptions.h"

namespace Brantor::Tools {

/// A tool's entry in the menu. Whoever changes it does what the user would have done there.
struct UITool {
    Anatomy::ToolsIds _toolId = Anatomy::ToolsIds::none;
    Engine::Handle<ToolToggleWithOptions> _mainToggle;
    Engine::Handle<MenuToggleInfo> _hideToggle, _settingsToggle; // some tools have none

    bool _IsActive() const { return _mainToggle->_Toggle->IsOn(); }
    bool _IsVisible() const { return !_hideToggle || _hideToggle->_Toggle->IsOn(); }
    /// Also while the tool is off: they come back with it.
    bool _IsSettingsOpen() const { return _settingsToggle && _settingsToggle->_Toggle->IsOn(); }

    void ToggleTool(bool status) { _mainToggle->_Toggle->SetIsOn(status); }
    void ToggleVisibility(bool status) { Switch(_hideToggle, status); }
    void ToggleSettings(bool status) { Switch(_settingsToggle, status); }
    void ToggleInteractable(bool status) { _mainToggle->_Toggle->SetInteractable(status); }

private:
    static void Switch(const Engine::Handle<MenuToggleInfo>& toggle, bool status) {
        if (toggle)
            toggle->_Toggle->SetIsOn(status);
    }
};

} // namespace Brantor::Tools
