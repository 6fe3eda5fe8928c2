#pragma once

#include "core/scheduling/Manager.h"
#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "ui/menu/ThemeButtonInfo.h"
#include "ui/windows/PanelBase.h"
#include "ui/windows/UIInfoBase.h"

#include <vector>

/// The page of the settings window on which a theme is chosen by its picture. Its object has a toggle group.
class ThemeUIController : public PanelBase, public Brantor::Manager {
public:
    RECORD_ON(PanelBase, ThemeUIController, _ThemeTitleRect, _ThemeScrollView, _ThemeScrollHandle,
              _ThemeButtonsHolder, _ThemeButton)

    bool IsInitialized = false; // until then the buttons choose nothing

    /// For the whole interface, in this run and the next ones.
    void SetTheme(const UITheme& theme);

    void SetUiTheme(const UITheme& theme) override;
    void IntializeUITheme(const UITheme& theme) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateThemeButton(const UITheme& theme);

    Engine::Handle<Engine::AnchoredRect> _ThemeTitleRect;
    Engine::Handle<Engine::Image> _ThemeScrollView, _ThemeScrollHandle;
    Engine::Handle<Engine::Transform> _ThemeButtonsHolder;
    Engine::Template _ThemeButton;

    std::vector<Engine::Handle<ThemeButtonInfo>> _themeButtonInfoList; // in the order of the themes
    std::vector<Engine::Handle<Engine::Image>> _themeSelectedBorders;
    std::vector<Engine::Handle<UIInfoBase>> _uiElements;
};
