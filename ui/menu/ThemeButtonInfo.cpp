/*
 * Colours a small picture from a theme and shows its hover border while the theme is selected or
 * pointed at.
 */
#include "ui/menu/ThemeButtonInfo.h"

using namespace Engine;

void ThemeButtonInfo::Preview(const UITheme& theme) {
    // A fully transparent camera background would show nothing of the theme, so the thumbnail's
    // own colour stands in.
    _ThemeBackground->SetColor(theme._CameraBackground.a != 0 ? theme._CameraBackground
                                                              : theme._ThumbnailButtonBackgroundColor);
    _ThemePanelColor->SetColor(theme._PanelDefaultColor);
    _ThemePanelCentralImage->SetColor(theme._PanelDefaultColor);
    for (const Handle<Image>& button : _ButtonImagePreviewList)
        button->SetColor(theme._ButtonColors.normal);
    _SelectedBorder->SetColor(theme._SelectionColor);
    _SelectedBorderHover->SetColor(theme._SelectionColor);
}

void ThemeButtonInfo::SetSelected(bool selected) {
    _Selected = selected;
    _SelectedBorderHover->Object().SetActive(selected);
}

void ThemeButtonInfo::OnPointerEnter(const PointerEvent&) { _SelectedBorderHover->Object().SetActive(true); }

void ThemeButtonInfo::OnPointerExit(const PointerEvent&) {
    // Falls back to the stored selection, so the chosen theme keeps its border when the pointer
    // leaves.
    _SelectedBorderHover->Object().SetActive(_Selected);
}
