#pragma once

#include "engine/AnchoredRect.h"
#include "engine/ui/Slider.h"
#include "ui/windows/PanelBase.h"

#include <vector>

/// The window that moves the slicing planes.
class DICOMSlicingPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, DICOMSlicingPanel, _PanelTitleRect, _CloseSliceToolSettingsButtonPosition,
              _ResetSliceToolSettingsButtonPosition, _SliceMoveAxisX, _SliceMoveAxisY, _SliceMoveAxisZ,
              _Letters, _LettersInUse)

    Rect _PanelTitleRect, _CloseSliceToolSettingsButtonPosition, _ResetSliceToolSettingsButtonPosition;
    Engine::Handle<Engine::Slider> _SliceMoveAxisX, _SliceMoveAxisY, _SliceMoveAxisZ;
    // Before the sliders, in their order. One of the second kind stands in for that of the plane in use.
    std::vector<Engine::Handle<Engine::SceneObject>> _Letters, _LettersInUse;
};
