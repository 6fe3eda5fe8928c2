#pragma once

#include "engine/drawing/Sprite.h"
#include "engine/ui/Selectable.h"

#include <string>

/// The colours of the whole interface. `content/themes.xml` has them all.
struct UITheme {
    std::string _Name;
    Engine::Color _PanelDefaultColor;      // behind everything in a window
    Engine::Color _FontColor;              // texts and icons
    Engine::Color _SelectionColor;         // what is on, hovered borders, scroll bars
    Engine::Color _HeaderColor;            // windows' title bars
    Engine::Color _SecondaryLanguageColor; // second names of parts
    Engine::ColorStates _ButtonColors;
    Engine::Navigation _DefaultNavigation = Engine::Navigation::automatic;
    Engine::ColorStates _LabelButtonColors; // of buttons that are only a text
    Engine::Navigation _LabelButtonNavigation = Engine::Navigation::automatic;
    Engine::Color _ThumbnailButtonForegroundColor, _ThumbnailButtonBackgroundColor,
        _ThumbnailButtonLabelFontColor, _ThumbnailButtonLabelPanelColor;
    Engine::ColorStates _ThumbnailButtonColorBlock;
    Engine::ColorStates _DropdownColors;
    Engine::Color _DropdownTextColor;
    Engine::Navigation _DropdownNavigation = Engine::Navigation::automatic;
    Engine::ColorStates _InputfieldColors;
    Engine::Color _PlaceholderColor;
    Engine::Navigation _InputfieldNavigation = Engine::Navigation::automatic;
    Engine::ColorStates _BackspaceColors, _ClearAllColors; // keys of the keyboard in the air
    Engine::Color _KeyboardBackground;
    Engine::SpriteRef _LogoSprite;
    Engine::Color _CameraBackground;
    Engine::Color _SkinOutLineColor, _SkinOutLineColorEdge;
    RECORD(UITheme, _Name, _PanelDefaultColor, _FontColor, _SelectionColor, _HeaderColor,
           _SecondaryLanguageColor, _ButtonColors, _DefaultNavigation, _LabelButtonColors,
           _LabelButtonNavigation, _ThumbnailButtonForegroundColor, _ThumbnailButtonBackgroundColor,
           _ThumbnailButtonLabelFontColor, _ThumbnailButtonLabelPanelColor, _ThumbnailButtonColorBlock,
           _DropdownColors, _DropdownTextColor, _DropdownNavigation, _InputfieldColors, _PlaceholderColor,
           _InputfieldNavigation, _BackspaceColors, _ClearAllColors, _KeyboardBackground, _LogoSprite,
           _CameraBackground, _SkinOutLineColor, _SkinOutLineColorEdge)
};
