#pragma once

#include "engine/AnchoredRect.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "ui/windows/PanelBase.h"

/// A part's name, beside the pointer or the part.
class LabelPanel : public PanelBase {
public:
    RECORD_ON(PanelBase, LabelPanel, _LabelBackground, _LabelText, _PcUnderlineImage, _VrHideButtonPosition,
              _VrRessetButtonPosition)

    Engine::Handle<Engine::Image> _LabelBackground;
    Engine::Handle<Engine::Label> _LabelText;
    Engine::Handle<Engine::Image> _PcUnderlineImage;
    // In VR.
    Engine::Handle<Engine::MeshRenderer> _VrLineRender; // to the part
    Engine::Handle<Engine::AnchoredRect> _VrHideButtonPosition, _VrRessetButtonPosition;
    Engine::Handle<Engine::Button> _HideButton, _ResetButton;

    void SetUiTheme(const UITheme& theme) override { IntializeUITheme(theme); }
    void IntializeUITheme(const UITheme& theme) override;
    /// One with `ActiveException` is there at once; others fade, and their objects stay.
    void SetPanelActive(bool value, bool ChangeObject) override;
};
