#pragma once

#include "engine/AnchoredRect.h"
#include "ui/windows/PanelBase.h"

/// The menu's second column, with the tools for the model.
class ToolsPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, ToolsPanel, _ToolsToggleContentHolder, _TogglePosition)

    Rect _ToolsToggleContentHolder;
    Rect _TogglePosition; // a place like all tools have

    void SetUiTheme(const UITheme& theme) override;
};
