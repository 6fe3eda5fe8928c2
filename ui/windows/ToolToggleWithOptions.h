#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Toggle.h"
#include "ui/windows/MenuToggleInfo.h"

#include <functional>
#include <vector>

/// A tool's toggle that opens a panel with the tool's options.
class ToolToggleWithOptions : public Engine::Component {
public:
    RECORD(ToolToggleWithOptions, _TogglePosition, _OptionsHolder, _anotationImage, _ToolsPanel,
           _ToolOptionRect)

    Engine::Handle<Engine::AnchoredRect> _TogglePosition;
    Engine::Handle<Engine::Transform> _OptionsHolder;
    Engine::Handle<Engine::SceneObject> _ToolsPanel;
    Engine::Handle<Engine::AnchoredRect> _ToolOptionRect;
    Engine::Handle<Engine::Toggle> _Toggle;

    const std::vector<Engine::Handle<Engine::SceneObject>>& _ChildTogglesToSetStatus() const {
        return _childTogglesToSetStatus;
    }
    void AssignToggle(Engine::Handle<Engine::Toggle> toggle, Engine::Handle<MenuToggleInfo> menuToggleInfo);
    /// While the condition holds, the toggle shows and hides these objects instead of the options.
    void SetChildTogglesToChangeStatusInsteadOfPanel(std::vector<Engine::Handle<Engine::SceneObject>> toggles,
                                                     std::function<bool()> condition);
    void AddListenerToToggle(Engine::Action<bool> listener);
    void AddListenerToToggleSetOptionsPanelStatus(Engine::Action<> onPanelClosed);
    void SetOnAndNotify(bool status, const Engine::Action<>& onPanelClosed);
    void SetOnWithoutNotify(bool status, const Engine::Action<>& onPanelClosed);
    void SetOptionsPanelStatus(bool status, const Engine::Action<>& onPanelClosed);
    void ResetToolStatus();
    void SetSettingsToggle(Engine::Handle<Engine::Toggle> toggle) { _settingsToggle = toggle; }
    void TurnSettingsOff();
    /// The line that leads from the toggle to its options.
    void Initialize(const Engine::Color& annotationColor, bool annotationShown);

private:
    Engine::Handle<Engine::Image> _anotationImage;
    Engine::Handle<MenuToggleInfo> _MenuToggleInfo;
    Engine::Handle<Engine::Toggle> _settingsToggle;
    std::vector<Engine::Handle<Engine::SceneObject>> _childTogglesToSetStatus;
    std::function<bool()> _conditionToChangeListener;
};
