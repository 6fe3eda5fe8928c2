#pragma once

#include "anatomy/AnatomyModule.h"
#include "core/scheduling/Manager.h"
#include "engine/OrderedMap.h"
#include "ui/windows/MenuButtonInfo.h"
#include "ui/windows/MenuToggleInfo.h"

#include <string>
#include <vector>

class ToolsPanel;

namespace Brantor::Tools {

/// Fills the window of the tools for the model, and switches each tool on and off.
class ToolsUIManager : public Engine::Tracked, public Manager {
public:
    void Paint();
    /// One that isn't is switched off too.
    void SetUsable(const std::string& tool, bool isUsable);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    struct Tool;
    static const Tool Tools[];

    void CreateTool(const Tool& tool);
    void FollowSelection();
    void FollowModel();

    void OpenMultiselectListener(bool status);
    void OpenPaintToolListener(bool status);
    void OpenGrowthToolListener(bool status);
    void OpenSpurToolListener(bool status);
    void OpenPainToolListener(bool status);
    void OpenDissolveToolListener(bool status);
    void OpenExplodeToolListener(bool status);
    void OpenScreenNoteToolListener(bool status);
    void OnModeChanged(Anatomy::ModelModes mode);
    void ResetToolsUI();

    Engine::Handle<ToolsPanel> toolsPanel;
    Engine::OrderedMap<std::string, Engine::Handle<MenuToggleInfo>> _tools; // by name
    std::vector<Engine::Handle<UIInfoBase>> _ToolsColoredElements;
};

} // namespace Brantor::Tools
