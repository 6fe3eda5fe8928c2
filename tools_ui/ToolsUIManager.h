#pragma once

#include "anatomy/AnatomyModuleManager.h"
#include "core/scheduling/IFeature.h"
#include "engine/OrderedMap.h"
#include "ui/windows/MenuButtonInfo.h"
#include "ui/windows/MenuToggleInfo.h"

#include <string>
#include <vector>

class ToolsPanel;

namespace Brantor::Tools {

/// Fills the window of the tools for the model, and switches each tool on and off.
class ToolsUIManager : public Engine::Tracked, public Scheduling::Coroutines::IFeature {
public:
    /// None of the callbacks is called. What can be done with selected parts comes before.
    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {}) override;
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;
    void Paint();

private:
    struct Tool;
    static const Tool Tools[];

    void CreateTool(const Tool& tool);
    void CreateCloseButton();
    void FollowSelection();
    void FollowModel();

    void OpenMultiselectListener(bool status);
    void OnModeChanged(Anatomy::ModelModes mode);
    void ResetToolsUI();

    Engine::Handle<ToolsPanel> toolsPanel;
    Engine::OrderedMap<std::string, Engine::Handle<MenuToggleInfo>> _tools; // by name
    std::vector<Engine::Handle<UIInfoBase>> _ToolsColoredElements;
};

} // namespace Brantor::Tools
