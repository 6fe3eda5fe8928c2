/*
 * Holds the handles to the parts of the window for the shader settings and has no logic;
 * DICOMShadersUIManager fills the places, binds the sliders and writes the labels.
 */
#pragma once

#include "engine/AnchoredRect.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "ui/widgets/SliderRange.h"
#include "ui/windows/PanelBase.h"

/// The window that tells how the volume is drawn.
class DICOMShadersPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, DICOMShadersPanel, _ShaderSettingsWindow, _PanelTitleRect,
              _CloseShaderSettingsButtonPosition, _ResetSettingsButtonPosition,
              _DirectRenderingTogglePosition, _IsosurfaceRenderingTogglePosition, _DensitySlider,
              _DensityTitle, _DensityValueText, _TissueFilterTitlePosition, _TissueFilterSlider,
              _MinLayerText, _MaxLayerText)

    Engine::Handle<Engine::SceneObject> _ShaderSettingsWindow; // with the group of both modes
    Rect _PanelTitleRect, _CloseShaderSettingsButtonPosition, _ResetSettingsButtonPosition;
    // Places only: the two toggles are created here in code and share one group, so they stand for
    // a choice between two modes.
    Rect _DirectRenderingTogglePosition, _IsosurfaceRenderingTogglePosition;
    Engine::Handle<Engine::Slider> _DensitySlider;
    Rect _DensityTitle;
    // Its ends are shares from 0 to 1, which are converted to values of the volume's scale for the
    // labels.
    Engine::Handle<SliderRange> _TissueFilterSlider;
    Rect _TissueFilterTitlePosition;
    Engine::Handle<Engine::Label> _DensityValueText, _MinLayerText, _MaxLayerText; // the last two in HU
};
