#pragma once

#include "core/scheduling/Manager.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "ui/menu/LanguageUIController.h"
#include "ui/menu/OptionsUIController.h"
#include "ui/menu/ThemeUIController.h"
#include "ui/windows/InactivableGOPanel.h"

#include <string>
#include <vector>

/// The settings window of a module, with its pages for options, themes and languages. The module's interface
/// opens and closes it.
class MenuUIController : public InactivableGOPanel, public Brantor::Manager {
public:
    RECORD_ON(InactivableGOPanel, MenuUIController, _PanelHeaderBackground, _PanelHeaderTitlePosition,
              _CloseButtonPosition, _ScrollbarsBackground, _CopyrightText, _RightsText, _LanguageUIController,
              _OptionsUIController, _ThemeUIController, _MobileTabsHolder, _MenuTabRect)

    /// The first one that was created, until it is stopped.
    static Engine::Handle<MenuUIController> Instance();

    Engine::Action<> OnCloseButtonClicked; // set by the module's interface, after the start

    /// Comes before the start: the module's theme category, and the canvas in which the window can be
    /// dragged.
    void BelongTo(const std::string& module, Engine::AnchoredRect& canvas);
    /// Where the pages are shown one at a time.
    void OpenLanguages();

    void SetUiTheme(const UITheme& theme) override;
    void IntializeUITheme(const UITheme& theme) override;

protected:
    void OnCreated() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateHeader();
    void CreateTabs();

    Engine::Handle<Engine::Image> _PanelHeaderBackground;
    Engine::Handle<Engine::AnchoredRect> _PanelHeaderTitlePosition, _CloseButtonPosition;
    std::vector<Engine::Handle<Engine::Image>> _ScrollbarsBackground;
    Engine::Handle<Engine::Label> _CopyrightText, _RightsText; // may be missing
    Engine::Handle<LanguageUIController> _LanguageUIController;
    Engine::Handle<OptionsUIController> _OptionsUIController;
    Engine::Handle<ThemeUIController> _ThemeUIController;
    Engine::Handle<Engine::Transform> _MobileTabsHolder; // with a toggle group
    Engine::Handle<Engine::AnchoredRect> _MenuTabRect;
    Engine::Handle<Engine::Toggle> _languagesTab;

    std::vector<Engine::Handle<UIInfoBase>> _menuColoredElements;
    std::string _currentModule;
    Engine::Handle<Engine::AnchoredRect> _area;
};
