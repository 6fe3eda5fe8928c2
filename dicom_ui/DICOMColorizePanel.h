#pragma once

#include "dicom_ui/ColorSchemeGraph.h"
#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "ui/widgets/ColorPicker.h"
#include "ui/widgets/SliderRange.h"
#include "ui/windows/PanelBase.h"

/// The window in which the volume gets its colours.
class DICOMColorizePanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    using Object = Engine::Handle<Engine::SceneObject>;
    RECORD_ON(PanelBase, DICOMColorizePanel, _ColorsMainWindow, _WindowTitleRect, _CloseColorsButtonPosition,
              _AddingNodesModeTogglePosition, _RemovingNodesModeTogglePosition, _ColorPickerTogglePosition,
              _ResetColorSchemeButtonPosition, _ConfirmSavingColorSchemeButton, _Histogram, _HUSlider,
              _RemovingNodesPanel, _NodeInputPanel, _HUInputTitleRect, _HUInputRect, _AlphaInputTitleRect,
              _AlphaInputRect, _ColorPicker, _TransferFunctionContainer, _ColorSchemeRect, _BadgeTemplate)

    Object _ColorsMainWindow; // with the group of both modes
    Rect _WindowTitleRect, _CloseColorsButtonPosition;
    Rect _AddingNodesModeTogglePosition, _RemovingNodesModeTogglePosition, _ColorPickerTogglePosition;
    Rect _ResetColorSchemeButtonPosition;
    Engine::Handle<Engine::Button> _ConfirmSavingColorSchemeButton;
    Engine::Handle<ColorSchemeGraph> _Histogram;
    Engine::Handle<SliderRange> _HUSlider; // the part of the scale that the graph shows
    Object _RemovingNodesPanel;
    Object _NodeInputPanel; // the selected point
    Rect _HUInputTitleRect, _HUInputRect, _AlphaInputTitleRect, _AlphaInputRect;
    Engine::Handle<Brantor::Tools::ColorPicker> _ColorPicker;
    Engine::Handle<Engine::Transform> _TransferFunctionContainer;
    Rect _ColorSchemeRect; // the size of a scheme in the list
    Engine::Template _BadgeTemplate;
};
