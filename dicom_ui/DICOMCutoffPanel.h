/*
 * Holds the handles through which other code reaches the parts of the cutoff window: the places
 * for its title and buttons, the places for both mode toggles, and the sliders for three axes and
 * the scale.
 */
#pragma once

#include "engine/AnchoredRect.h"
#include "engine/ui/Slider.h"
#include "ui/windows/PanelBase.h"

/// The window that moves the box that cuts the volume.
class DICOMCutoffPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    // Names each handle declared below, so a new one has to be added in both places.
    RECORD_ON(PanelBase, DICOMCutoffPanel, _CutoffToolSettingsWindow, _PanelTitleRect,
              _CloseCutoffToolSettingsButtonPosition, _ResetCutoffToolSettingsButtonPosition,
              _CutoffExclusiveTogglePosition, _CutoffInclusiveTogglePosition, _ScaleTitleRect,
              _CutoffMoveAxisX, _CutoffMoveAxisY, _CutoffMoveAxisZ, _CutoffToolScale)

    Engine::Handle<Engine::SceneObject> _CutoffToolSettingsWindow; // with the group of both modes
    Rect _PanelTitleRect, _CloseCutoffToolSettingsButtonPosition, _ResetCutoffToolSettingsButtonPosition;
    Rect _CutoffExclusiveTogglePosition, _CutoffInclusiveTogglePosition, _ScaleTitleRect;
    Engine::Handle<Engine::Slider> _CutoffMoveAxisX, _CutoffMoveAxisY, _CutoffMoveAxisZ, _CutoffToolScale;
};
