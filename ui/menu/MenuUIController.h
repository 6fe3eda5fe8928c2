#pragma once

#include "core/scheduling/IFeature.h"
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
class MenuUIController : public InactivableGOPanel,
                         public Brantor::Scheduling::Coroutines::IFeatureOf<MenuUIController> {
public:
    RECORD_ON(InactivableGOPanel, MenuUIController, _PanelHeaderBackground, _PanelHeaderTitlePosition,
              _CloseButtonPosition, _ScrollbarsBackground, _CopyrightText, _RightsText, _LanguageUIController,
              _OptionsUIController, _ThemeUIController, _MobileTabsHolder, _MenuTabRect)

    /// The first one that was created, until it is stopped.
    static Engine::Handle<MenuUIController> Instance();

    Engine::Action<> OnCloseButtonClicked; // set by the module's interface, after the start

    /// `parameters`: the module's theme category (`std::string`), and the canvas in which the window can be
    /// dragged (`Engine::Handle<Engine::AnchoredRect>`). Calls `actionOnSelf` alone.
    Engine::Routine InitializeFeature(Engine::Action<Engine::Handle<MenuUIController>> actionOnSelf = {},
                                      Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {},
                                      std::vector<std::any> parameters = {}) override;
    /// Takes all windows out of the module's theme category: to be stopped last.
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;

    void SetUiTheme(const UITheme& theme) override;
    void IntializeUITheme(const UITheme& theme) override;

protected:
    void OnCreated() override;

private:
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

    std::vector<Engine::Handle<UIInfoBase>> _menuColoredElements;
    std::string _currentModule;
};
