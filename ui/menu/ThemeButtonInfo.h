#pragma once

#include "engine/input/Pointing.h"
#include "engine/ui/Image.h"
#include "engine/ui/Toggle.h"
#include "ui/themes/UITheme.h"

#include <vector>

/// A theme to choose, shown as a small picture of the interface in its colours.
class ThemeButtonInfo : public Engine::Component,
                        public Engine::PointerEnterHandler,
                        public Engine::PointerExitHandler {
public:
    RECORD(ThemeButtonInfo, _ThemeToggle, _ThemeBackground, _ThemePanelColor, _ThemePanelCentralImage,
           _SelectedBorder, _SelectedBorderHover, _ButtonImagePreviewList, Header)

    Engine::Handle<Engine::Toggle> _ThemeToggle;
    Engine::Handle<Engine::Image> _ThemeBackground, _ThemePanelColor, _ThemePanelCentralImage;
    Engine::Handle<Engine::Image> _SelectedBorder;      // always there
    Engine::Handle<Engine::Image> _SelectedBorderHover; // while the theme is chosen or under the pointer
    std::vector<Engine::Handle<Engine::Image>> _ButtonImagePreviewList;
    Engine::Handle<Engine::Image> Header;
    bool _Selected = false;

    void Preview(const UITheme& theme);
    void SetSelected(bool selected);

    void OnPointerEnter(const Engine::PointerEvent& event) override;
    void OnPointerExit(const Engine::PointerEvent& event) override;
};
