/*
 * Puts a theme's colours on the parts of finished elements. Colours per state go to the button,
 * toggle, dropdown or input field, while pictures and texts get one fixed colour. Two helpers do
 * the setting and skip a part that is missing, so one function can serve templates with and
 * without it. Nothing is kept between calls, so painting again with another theme replaces the
 * colours set before.
 */
#include "ui/factory/ElementPaint.h"

#include "ui/themes/ThemedGraphic.h"

using namespace Engine;

namespace {

// Takes texts as well as pictures, since both are passed as graphics. A null handle is skipped, so
// callers can hand over the result of a component lookup unchecked.
void Paint(Handle<Graphic> graphic, const Color& color) {
    if (graphic)
        graphic->SetColor(color);
}

void SetColors(Handle<Selectable> element, const ColorStates& colors) {
    if (element)
        element->SetColors(colors);
}

// An icon alone is multiplied by the state's colour; while it can't be used, it is faint already.
ColorStates IconColors(ColorStates colors) {
    // The parameter is a copy, so the theme keeps its own colours. White multiplies by 1: an icon
    // painted 0.2 grey stays 0.2 in the normal state, while the states not set here still tint it.
    colors.normal = colors.disabled = Color::White();
    return colors;
}

// White leaves a picture its own colours; an icon would be lost on a light thumbnail.
Color ForegroundColor(const ItemButtonInfo& info, const UITheme& theme) {
    // The choice depends on the sprite shown at this moment, so the sprite has to be set before
    // painting. Without a foreground or a sprite the result is the picture colour.
    const SpriteRef sprite = info._Foreground ? info._Foreground->Sprite() : nullptr;
    return sprite && sprite->kind == Sprite::Kind::Icon ? theme._ThumbnailButtonLabelFontColor
                                                        : theme._ThumbnailButtonForegroundColor;
}

void PartTool(PartSelectableInfo& info, const UITheme& theme) {
    Paint(info._LabelText, theme._FontColor);
    // The pictures are components on the slots' objects, so they are looked up at each painting. A
    // tool with one icon, or with a slot that holds no picture, passes through unharmed.
    for (const Handle<AnchoredRect>& slot : {info._ImagePositionRect, info._SecondImagePositionRect}) {
        if (slot)
            Paint(slot->Object().Get<Engine::Image>(), theme._FontColor);
    }
}

} // namespace

namespace ElementPaint {

void MenuButton(MenuButtonInfo& info, const UITheme& theme) {
    SetColors(info._Button, theme._ButtonColors);
    Paint(info._Icon, theme._FontColor);
    Paint(info._Label, theme._FontColor);
}

void IconButton(MenuButtonInfo& info, const UITheme& theme) {
    Paint(info._Icon, theme._FontColor);
    SetColors(info._Button, IconColors(theme._ButtonColors));
}

void MenuToggle(MenuToggleInfo& info, const UITheme& theme) {
    SetColors(info._Toggle, theme._ButtonColors);
    Paint(info._Icon, theme._FontColor);
    Paint(info._Checkmark, theme._SelectionColor);
    Paint(info._Label, theme._FontColor);
    // Runs last, so that what the callback changes for a toggle that is on isn't painted over by
    // the base colours above.
    if (info._Toggle && info._Toggle->IsOn())
        info._ChangeMenuToggleColorOnSetInOnWithoutNotify(true);
}

void IconToggle(MenuToggleInfo& info, const UITheme& theme) {
    Paint(info._Icon, theme._FontColor);
    // The icon's own colour is set by the line above; these states only multiply it, which is why
    // normal must be white here.
    SetColors(info._Toggle, IconColors(theme._ButtonColors));
    if (info._Toggle && info._Toggle->IsOn())
        info._ChangeMenuToggleColorOnSetInOnWithoutNotify(true);
}

void ItemToggle(ItemToggleInfo& info, const UITheme& theme) {
    SetColors(info._Toggle, theme._ButtonColors);
    Paint(info._Background, theme._ButtonColors.normal);
    Paint(info._Checkmark, theme._SelectionColor);
    Paint(info._LabelText, theme._FontColor);
    // As with menu toggles, the state that is on has the last word, after background, checkmark
    // and text have their base colours.
    if (info._Toggle && info._Toggle->IsOn())
        info._ChangeItemToggleColorOnSetInOnWithoutNotify(true);
}

void LabelToggle(ItemToggleInfo& info, const UITheme& theme) {
    Paint(info._LabelText, theme._FontColor);
    Paint(info._Checkmark, theme._SelectionColor);
    SetColors(info._Toggle, theme._LabelButtonColors);
}

void ItemButton(ItemButtonInfo& info, const UITheme& theme) {
    ColorStates colors = theme._ThumbnailButtonColorBlock;
    // Changed in the local copy only: the thumbnail's state colours are used unscaled, whatever
    // multiplier the theme holds.
    colors.multiplier = 1;
    Paint(info._LabelText, theme._ThumbnailButtonLabelFontColor);
    SetColors(info._Button, colors);
    Paint(info._Foreground, ForegroundColor(info, theme));
    // The panel behind the text is a picture on the label's object, apart from the text itself.
    if (info._Label)
        Paint(info._Label->Get<Engine::Image>(), theme._ThumbnailButtonLabelPanelColor);
    Paint(info._HoverBorder, theme._SelectionColor);
}

void LabelButton(ItemButtonInfo& info, const UITheme& theme) {
    SetColors(info._Button, theme._LabelButtonColors);
    Paint(info._LabelText, theme._FontColor);
}

void AnatomyButton(AnatomyButtonInfo& info, const UITheme& theme) {
    SetColors(info._Button, theme._LabelButtonColors);
    Paint(info._LabelText, theme._FontColor);
}

// White in every theme, so the theme is not looked at.
void HeaderTitle(ItemTextInfo& info, const UITheme&) { Paint(info._LabelText, Color::White()); }

void TextLabel(ItemTextInfo& info, const UITheme& theme) {
    // The colour is chosen from where the text stands among the transforms, so the text must exist
    // and be in its place before this is called.
    Paint(info._LabelText, ThemedGraphic::OfText(info._LabelText->Transform(), theme));
}

void Description(DescriptionTextInfo& info, const UITheme& theme) {
    Paint(info._LabelText, theme._FontColor);
}

void SecondLanguageDescription(DescriptionTextInfo& info, const UITheme& theme) {
    Paint(info._LabelText, theme._SecondaryLanguageColor);
}

void Dropdown(DropdownInfo& info, const UITheme& theme) {
    SetColors(info._Dropdown, theme._DropdownColors);
    Paint(info._Template, theme._DropdownColors.normal);
    if (info._Dropdown) {
        Paint(info._Dropdown->Caption(), theme._DropdownTextColor);
        Paint(info._Dropdown->EntryLabel(), theme._DropdownTextColor);
    }
    // The entries are objects of their own and don't follow the template's colours, so those that
    // exist are painted one by one below.
    if (!info._Content)
        return;
    for (const Transform* entry : info._Content->Children()) {
        const std::vector<Transform*>& parts = entry->Children(); // background, checkmark, text
        // The order of the children is what tells the parts apart. An entry with two children is
        // skipped, because index 2 would lie outside the list; the checkmark at index 1 keeps its
        // colour.
        if (parts.size() < 3)
            continue;
        Paint(parts[0]->Object().Get<Engine::Image>(), theme._DropdownColors.normal);
        Paint(parts[2]->Object().Get<Label>(), theme._DropdownTextColor);
    }
}

void InputField(InputFieldInfo& info, const UITheme& theme) {
    ColorStates colors = theme._InputfieldColors;
    colors.multiplier = 1;
    SetColors(info._InputField, colors);
    Paint(info._InputFieldText, theme._FontColor);
    Paint(info._PlaceHolderText, theme._PlaceholderColor);
}

// Inside this namespace the name Image means this function, so the picture type has to be written
// Engine::Image.
void Image(ItemImageInfo& info, const UITheme& theme) { Paint(info._ItemImage, theme._FontColor); }

void PartToggle(PartToggleInfo& info, const UITheme& theme) {
    PartTool(info, theme);
    Paint(info._Checkmark, theme._SelectionColor);
    SetColors(info._Toggle, theme._LabelButtonColors);
}

void PartButton(PartButtonInfo& info, const UITheme& theme) {
    PartTool(info, theme);
    SetColors(info._Button, theme._LabelButtonColors);
}

} // namespace ElementPaint
