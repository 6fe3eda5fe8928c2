#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "ui/windows/PanelBase.h"

/// A part's name, beside the pointer.
class LabelPanel : public PanelBase {
public:
    RECORD_ON(PanelBase, LabelPanel, _LabelBackground, _LabelText, _PcUnderlineImage)

    Engine::Handle<Engine::Image> _LabelBackground;
    Engine::Handle<Engine::Label> _LabelText;
    Engine::Handle<Engine::Image> _PcUnderlineImage;

    void SetUiTheme(const UITheme& theme) override { IntializeUITheme(theme); }
    void IntializeUITheme(const UITheme& theme) override;
    /// Never switches its object off.
    void SetPanelActive(bool value, bool ChangeObject) override;
};
