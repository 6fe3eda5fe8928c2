/*
 * Declares one painting function per kind of element, each taking the element's parts and the
 * theme to show. They share this shape, so code that makes an element can paint it at once and
 * call the same function again when the theme changes.
 */
#pragma once

#include "ui/themes/UITheme.h"
#include "ui/windows/AnatomyButtonInfo.h"
#include "ui/windows/DescriptionTextInfo.h"
#include "ui/windows/DropdownInfo.h"
#include "ui/windows/InputFieldInfo.h"
#include "ui/windows/ItemButtonInfo.h"
#include "ui/windows/ItemImageInfo.h"
#include "ui/windows/ItemTextInfo.h"
#include "ui/windows/ItemToggleInfo.h"
#include "ui/windows/MenuButtonInfo.h"
#include "ui/windows/MenuToggleInfo.h"
#include "ui/windows/PartSelectableInfo.h"

/// How each kind of element looks in a theme.
namespace ElementPaint {

// Several kinds share one parts type, as here with the icon button, so the type alone doesn't tell
// which function fits: use the one that matches how the element was built.
void MenuButton(MenuButtonInfo& info, const UITheme& theme);
void IconButton(MenuButtonInfo& info, const UITheme& theme);
void MenuToggle(MenuToggleInfo& info, const UITheme& theme);
void IconToggle(MenuToggleInfo& info, const UITheme& theme);
void ItemToggle(ItemToggleInfo& info, const UITheme& theme);
void LabelToggle(ItemToggleInfo& info, const UITheme& theme);
void ItemButton(ItemButtonInfo& info, const UITheme& theme);
void LabelButton(ItemButtonInfo& info, const UITheme& theme);
void AnatomyButton(AnatomyButtonInfo& info, const UITheme& theme);
void HeaderTitle(ItemTextInfo& info, const UITheme& theme);
void TextLabel(ItemTextInfo& info, const UITheme& theme);
// Differs from the next one only in the text's colour.
void Description(DescriptionTextInfo& info, const UITheme& theme);
void SecondLanguageDescription(DescriptionTextInfo& info, const UITheme& theme);
void Dropdown(DropdownInfo& info, const UITheme& theme);
void InputField(InputFieldInfo& info, const UITheme& theme);
void Image(ItemImageInfo& info, const UITheme& theme);
void PartToggle(PartToggleInfo& info, const UITheme& theme);
void PartButton(PartButtonInfo& info, const UITheme& theme);

} // namespace ElementPaint
