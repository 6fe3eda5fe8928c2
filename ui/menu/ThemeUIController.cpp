/*
 * Offers a button for each known theme and makes the chosen one current. Begin creates the
 * buttons, whose toggles call SetTheme once `IsInitialized` is set. SetTheme stores the name and
 * applies the theme.
 */
#include "ui/menu/ThemeUIController.h"

#include "engine/Runtime.h"
#include "engine/files/Settings.h"
#include "engine/ui/ToggleGroup.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Brantor;
using namespace Engine;

Routine ThemeUIController::Begin() {
    const UIInitializationSettings& data = UIData();
    AppUIManager::Instance()->CreateTextLabel(data._LabelTemplate, *_ThemeTitleRect->Parent(), "QX0412",
                                              data._HeaderTextSettings, _ThemeTitleRect, "QX0412",
                                              [this](ItemTextInfo& title) { _uiElements.push_back(title); });
    for (const auto& [name, theme] : ThemeManager::Instance()->_UIThemes)
        CreateThemeButton(theme);
    co_await NextFrame();
}

void ThemeUIController::CreateThemeButton(const UITheme& theme) {
    const Handle<ThemeButtonInfo> button =
        _ThemeButton.Instantiate<ThemeButtonInfo>(Scene(), _ThemeButtonsHolder.Get());
    button->Preview(theme);
    button->_ThemeToggle->SetGroup(Object().Get<ToggleGroup>());
    // Captures the theme by value, so the button keeps a complete copy whatever happens to the
    // manager's list.
    button->_ThemeToggle->OnValueChanged.Add(*this, [this, button, theme](bool on) {
        if (!IsInitialized)
            return;
        // Runs for the toggle that goes off as well, which removes its border; only the one that
        // goes on applies a theme.
        button->SetSelected(on);
        if (on)
            SetTheme(theme);
    });
    const bool isCurrent = theme._Name == ThemeManager::Instance()->_CurrentTheme._Name;
    // Called directly, because the toggle's callback still ignores changes while the page is being
    // built.
    button->SetSelected(isCurrent);
    button->_ThemeToggle->SetIsOn(isCurrent);
    // Shown last, when its colours and state are set.
    button->Object().SetActive(true);
    _themeButtonInfoList.push_back(button);
    _themeSelectedBorders.push_back(button->_SelectedBorder);
    _themeSelectedBorders.push_back(button->_SelectedBorderHover);
}

// Lets go of the handles, so that a later repaint doesn't reach buttons of an ended page.
Routine ThemeUIController::End() {
    _themeButtonInfoList.clear();
    _uiElements.clear();
    _themeSelectedBorders.clear();
    co_await NextFrame();
}

void ThemeUIController::SetTheme(const UITheme& theme) {
    Runtime::Current().Settings().Set("SelectedTheme", theme._Name);
    // ApplyTheme takes no theme, so the current one has to be replaced before the call.
    ThemeManager::Instance()->_CurrentTheme = theme;
    ThemeManager::Instance()->ApplyTheme();
}

void ThemeUIController::IntializeUITheme(const UITheme& theme) {
    _ThemeScrollView->SetColor(theme._PanelDefaultColor);
    _ThemeScrollHandle->SetColor(theme._SelectionColor);
    // Covers both borders of each button, so the selection colour follows the current theme while
    // the rest of each picture keeps its own theme's colours.
    for (const Handle<Image>& border : _themeSelectedBorders)
        border->SetColor(theme._SelectionColor);
}

void ThemeUIController::SetUiTheme(const UITheme& theme) {
    IntializeUITheme(theme);
    Repaint(_uiElements);
}
