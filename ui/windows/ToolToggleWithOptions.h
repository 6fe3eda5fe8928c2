#pragma once

#include "engine/AnchoredRect.h"
#include "engine/ui/Toggle.h"
#include "ui/windows/MenuToggleInfo.h"

#include <functional>
#include <vector>

/// A tool's row in a menu: its toggle, and at the row's end the tool's options.
class ToolToggleWithOptions : public Engine::Component {
public:
    RECORD(ToolToggleWithOptions, _TogglePosition, _OptionsHolder, _ToolOptionRect)

    Engine::Handle<Engine::AnchoredRect> _TogglePosition;
    Engine::Handle<Engine::Transform> _OptionsHolder;     // menus without room for them in the rows move it
    Engine::Handle<Engine::AnchoredRect> _ToolOptionRect; // a place like all options have
    Engine::Handle<Engine::Toggle> _Toggle;

    void AssignToggle(MenuToggleInfo& menuToggleInfo);
    void SetOnWithoutNotify(bool status);
    /// While the condition holds, switching the tool off hides only these of its options.
    void SetChildTogglesToChangeStatusInsteadOfPanel(std::vector<Engine::Handle<Engine::SceneObject>> toggles,
                                                     std::function<bool()> condition);
    /// For a tool that is on or off.
    void SetOptionsPanelStatus(bool status);

private:
    void FitName();

    Engine::Handle<MenuToggleInfo> _MenuToggleInfo;
    float _nameEnd = 0; // before the row's end, without options
    std::vector<Engine::Handle<Engine::SceneObject>> _childTogglesToSetStatus;
    std::function<bool()> _conditionToChangeListener;
};
