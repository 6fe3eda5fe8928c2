#pragma once

#include "engine/AnchoredRect.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/ToggleGroup.h"
#include "ui/windows/InactivableGOPanel.h"

/// The list of tools for the volume on the user's hand, and the windows above that.
class DICOMToolsPanel : public InactivableGOPanel {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, DICOMToolsPanel, _VrToolsTogglePosition, _ToolsTitleRect, _CloseRect,
              _ToolsToggleContentHolder, _DICOMPaintPanel, _DICOMPinsPanel, _DICOMDistancePanel,
              _screenshotFlashPanel)

    Rect _VrToolsTogglePosition; // a place like all in the bar have
    Rect _ToolsTitleRect, _CloseRect, _ToolsToggleContentHolder;
    Engine::Handle<PanelBase> _DICOMPaintPanel, _DICOMPinsPanel, _DICOMDistancePanel;
    Engine::Handle<Engine::GroupFade> _screenshotFlashPanel;
};
