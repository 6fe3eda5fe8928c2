#pragma once

#include "anatomy/AnatomyModule.h"
#include "core/scheduling/Manager.h"
#include "tools_ui/UITool.h"

#include <vector>

class DissolveSettingsPanel;
class ExplodeToolPanel;
class GenericToolsSettings;
class ToolsPanel;

namespace Brantor::Tools {

/// The menu of the tools for the model, with the windows that belong to them.
class ToolsUIManager : public Engine::Tracked, public Manager {
public:
    using ToolsIds = Anatomy::ToolsIds;

    /// Null for a tool that this menu doesn't have.
    UITool* GetUITool(ToolsIds tool);
    const std::vector<UITool>& Tools() const { return _uiTools; }
    /// One that isn't is switched off too.
    void SetUsable(ToolsIds tool, bool isUsable);
    /// That which has the pointer, with its settings. Once the menu is closed, nothing would show it.
    void EndOpenTool();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    struct Tool;
    static const Tool Entries[];
    static const Tool& EntryOf(const UITool& tool);
    static void Use(const Tool& entry, bool status);

    void FindWindows();
    bool IsOnHand() const;
    void CreateEntry(const Tool& entry);
    Engine::Handle<ToolToggleWithOptions> CreateRow();
    void CreateButton(const Tool& entry);
    void CreateToggle(const Tool& entry);
    void CreateOptions(const Tool& entry, UITool& tool);
    void CreateRecordOptions(const UITool& tool);
    /// True when all of them stand in one place, beside the menu.
    bool ShareOptionsPlace(const UITool& tool);
    Engine::Handle<MenuToggleInfo> CreateToggle(const UITool& tool, const char* icon, const char* iconWhileOn,
                                                Engine::Action<bool> use);
    Engine::Handle<Engine::SceneObject> CreateButton(const UITool& tool, const char* icon,
                                                     Engine::Action<> use);
    void FollowSelection();
    void FollowModel();
    void FollowTools();

    void SwitchTool(const Tool& entry, bool status);
    void ShowOptions();
    void ShowSettings();
    void ShowRecording();
    void CloseSettings();
    void CloseTool(UITool& tool);
    void OnModeChanged(Anatomy::ModelModes mode);
    void ResetToolsUI();
    void LockPaint(bool isLocked);

    Engine::Handle<ToolsPanel> toolsPanel;
    Engine::Handle<GenericToolsSettings> _genericToolsPanel;
    Engine::Handle<DissolveSettingsPanel> _dissolveSettingsPanel;
    Engine::Handle<ExplodeToolPanel> _explodeToolPanel;
    std::vector<UITool> _uiTools;
    bool _paintWasShown = true; // before its lock
};

} // namespace Brantor::Tools
