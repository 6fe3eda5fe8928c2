/*
 * Colours the name label by the theme, and opens or closes it in one of two ways.
 */
#include "interaction/parts/LabelPanel.h"

#include "ui/themes/UITheme.h"

void LabelPanel::IntializeUITheme(const UITheme& theme) {
    _LabelBackground->SetColor(theme._PanelDefaultColor);
    _LabelText->SetColor(theme._FontColor);
    // The line and the underline are optional; background and text must be there.
    if (_VrLineRender)
        _VrLineRender->SetColor("color", theme._PanelDefaultColor);
    if (_PcUnderlineImage)
        _PcUnderlineImage->SetColor(theme._ButtonColors.pressed);
}

void LabelPanel::SetPanelActive(bool value, bool ChangeObject) {
    // ChangeObject counts only with ActiveException.
    if (!ActiveException)
        value ? OpenPanel(false) : ClosePanel(false);
    else
        value ? ForceOpenPanel(ChangeObject) : ForceClosePanel(ChangeObject);
}
