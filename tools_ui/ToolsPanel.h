#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ToggleGroup.h"
#include "ui/windows/PanelBase.h"

/// The menu's second column, with the tools for the model.
class ToolsPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, ToolsPanel, _ToolsToggleContentHolder, _ArtifactToolsToggleGroup,
              _ToolToggleWithOptionsTemplate, _VrToolsSettingsHolder, _Menu)

    Rect _ToolsToggleContentHolder;
    Engine::Handle<Engine::ToggleGroup> _ArtifactToolsToggleGroup; // one of these at a time
    Engine::Template _ToolToggleWithOptionsTemplate;               // a tool's row
    Rect _VrToolsSettingsHolder;                 // where all options are shown, if not in the rows
    Engine::Handle<Engine::LayoutElement> _Menu; // beside it, never lower than this
};
