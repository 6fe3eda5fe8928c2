#pragma once

#include "engine/AnchoredRect.h"
#include "tools_ui/ToolWindow.h"
#include "ui/windows/FunctionData.h"
#include "ui/windows/MenuToggleInfo.h"

#include <map>
#include <string>

/// The body systems that are cut open.
class DissolveSettingsPanel : public ToolWindow {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(ToolWindow, DissolveSettingsPanel, _systemToggleHolder, _ClosePanelRect, _labelRect,
              _systemToggle)

    Rect _systemToggleHolder, _ClosePanelRect, _labelRect;
    Rect _systemToggle; // a place like all of them have

    /// Without an action there is no button to close it.
    void Initialize(Engine::Action<> onClose, const char* closeIcon = "I0120");

private:
    void CreateSystem(const std::string& system, const std::string& icon, ItemStatus status);

    std::map<std::string, Engine::Handle<MenuToggleInfo>> _dissolveSystemToggles; // by the system's id
};
