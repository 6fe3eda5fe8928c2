/*
 * Builds the settings window around three pages, and passes start, end and theme changes on to
 * them. Begin makes the header and tabs first, joins the module's theme category, and then starts
 * the pages one after another. The factory's callbacks collect the window's own elements in
 * `_menuColoredElements`, which SetUiTheme repaints. End leaves the theme category before it stops
 * the pages, and gives up the single instance last.
 */
#include "ui/menu/MenuUIController.h"

#include "core/Platform.h"
#include "engine/Runtime.h"
#include "engine/files/Assets.h"
#include "engine/ui/Layout.h"
#include "ui/factory/AppUIManager.h"
#include "ui/headset/KeyboardManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/menu/MenuElements.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowDragger.h"

#include <limits>

using namespace Brantor;
using namespace Engine;
using Languages::LanguagesController;

namespace {

// Claimed in OnCreated and emptied in End, but only by the window that holds it.
Handle<MenuUIController> s_instance;

} // namespace

Handle<MenuUIController> MenuUIController::Instance() { return s_instance; }

void MenuUIController::OnCreated() {
    // A second window destroys itself and leaves the first in place.
    if (s_instance)
        Destroy();
    else
        s_instance = this;
    InactivableGOPanel::OnCreated();
}

void MenuUIController::BelongTo(const std::string& module, AnchoredRect& canvas) {
    _currentModule = module;
    _area = canvas;
}

Routine MenuUIController::Begin() {
    CreateHeader();
    if (Platform::Current().WindowsCanBeDragged()) {
        Object().Add<WindowDragger>().Initialize(_area, Object().Get<AnchoredRect>(), true, true);
        // The largest index stands for the last place among the siblings, however many there are.
        Transform().SetSiblingIndex(std::numeric_limits<int>::max());
    }
    if (_MobileTabsHolder)
        CreateTabs();

    // End clears the category by this same name, so `_currentModule` must not change in between.
    ThemeManager::Instance()->AddPanelToThemeCategory(_currentModule, this);
    // Colours the parts that exist already. Buttons that the pages make later get their colours
    // while the pages create them.
    IntializeUITheme(ThemeManager::Instance()->_CurrentTheme);
    co_await _OptionsUIController->InitializeFeature();
    co_await _ThemeUIController->InitializeFeature();
    co_await _LanguageUIController->InitializeFeature();
    if (const Handle<KeyboardManager> keyboard = KeyboardManager::instance())
        co_await keyboard->InitializeFeature();
    if (_CopyrightText)
        LanguagesController::Instance()->Translate(*_CopyrightText, "QX0080");
    if (_RightsText)
        LanguagesController::Instance()->Translate(*_RightsText, "QX0081");
    // Until now the theme toggles ignore changes, so setting them up neither saves nor applies a
    // theme.
    _ThemeUIController->IsInitialized = true;
    co_await NextFrame();
}

void MenuUIController::CreateHeader() {
    const UIInitializationSettings& data = UIData();
    const Handle<AppUIManager> factory = AppUIManager::Instance();
    factory->CreateTextLabel(
        data._LabelTemplate, *_PanelHeaderTitlePosition->Parent(), "HN19", data._HeaderTextSettings,
        _PanelHeaderTitlePosition, "HN19",
        [this](ItemTextInfo& title) { _menuColoredElements.push_back(title); }, true);
    if (Platform::Current()._IsVR())
        return; // the module's own menu closes it there
    // The click reads `OnCloseButtonClicked` through `this` at that moment. A copy taken here
    // would still be empty, because the action is set after the start.
    factory->CreateMenuButton(
        data._MenuButtonTemplate, *_CloseButtonPosition->Parent(), "I0120", "", ItemStatus::Active,
        [this] { OnCloseButtonClicked(); }, _CloseButtonPosition,
        [this](MenuButtonInfo& button) {
            // Takes the button out of its parent's automatic layout, so that it keeps the place
            // given to it.
            button.Object().Add<LayoutElement>().SetIgnored(true);
            FitForFingers(*button._Icon);
            _menuColoredElements.push_back(button);
        });
}

void MenuUIController::CreateTabs() {
    const struct {
        const char* label;
        Handle<SceneObject> page;
    } tabs[] = {
        {"QX217", _OptionsUIController->Object()},
        {"QX0412", _ThemeUIController->Object()},
        {"QX0396", _LanguageUIController->Object()},
    };
    const Handle<ToggleGroup> group = _MobileTabsHolder->Object().Get<ToggleGroup>();
    for (const auto& [label, page] : tabs) {
        // Comparing addresses works because the loop binds by reference, so `page` is the array's
        // own member. With a copy no tab would count as the first.
        const bool isFirst = &page == &tabs[0].page;
        // Sets the page directly, so the right one is visible without waiting for a toggle to
        // report a change.
        page->SetActive(isFirst);
        AppUIManager::Instance()->CreateLabelToggle(
            UIData()._ItemToggleTemplate, *_MobileTabsHolder, label,
            [page](bool isOn) {
                if (page)
                    page->SetActive(isOn);
            },
            15, _MenuTabRect,
            [&](ItemToggleInfo& tab) {
                tab._Checkmark->SetSprite(Runtime::Current().Assets().Sprite("checkmark-below"));
                tab._Toggle->SetIsOn(isFirst);
                tab._Toggle->SetGroup(group);
                _menuColoredElements.push_back(tab);
                // Each pass overwrites the handle, so the language tab has to stay last in the
                // array or OpenLanguages would open another page.
                _languagesTab = tab._Toggle; // the last one
            });
    }
}

// Turning the tab on shows its page through the tab's callback, and the group turns the other tab
// off. Without tabs the handle is empty and nothing happens.
void MenuUIController::OpenLanguages() {
    if (_languagesTab)
        _languagesTab->SetIsOn(true);
}

Routine MenuUIController::End() {
    // Dropped first, so that a click while the pages are stopping no longer reaches the module's
    // interface.
    OnCloseButtonClicked = {};
    ThemeManager::Instance()->ClearThemeCategory(_currentModule);
    co_await _OptionsUIController->DestroyFeature();
    co_await _ThemeUIController->DestroyFeature();
    co_await _LanguageUIController->DestroyFeature();
    if (const Handle<KeyboardManager> keyboard = KeyboardManager::instance())
        co_await keyboard->DestroyFeature();
    if (s_instance == this)
        s_instance = nullptr;
    co_await NextFrame();
}

void MenuUIController::IntializeUITheme(const UITheme& theme) {
    _PanelHeaderBackground->SetColor(theme._HeaderColor);
    Object().Get<Image>()->SetColor(theme._PanelDefaultColor);
    _OptionsUIController->IntializeUITheme(theme);
    _ThemeUIController->IntializeUITheme(theme);
    _LanguageUIController->IntializeUITheme(theme);
    if (const Handle<KeyboardManager> keyboard = KeyboardManager::instance())
        keyboard->IntializeUITheme(theme);
    for (const Handle<Image>& background : _ScrollbarsBackground)
        background->SetColor(theme._SelectionColor);
}

// The keyboard is reached only through IntializeUITheme. The options and theme pages call their
// own IntializeUITheme again from SetUiTheme, which sets the same colours twice.
void MenuUIController::SetUiTheme(const UITheme& theme) {
    IntializeUITheme(theme);
    _OptionsUIController->SetUiTheme(theme);
    _ThemeUIController->SetUiTheme(theme);
    _LanguageUIController->SetUiTheme(theme);
    Repaint(_menuColoredElements);
}
