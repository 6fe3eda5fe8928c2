#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/ToggleGroup.h"
#include "engine/web/WebView.h"
#include "ui/windows/MenuButtonInfo.h"
#include "ui/windows/MenuToggleInfo.h"
#include "ui/windows/PanelBase.h"

#include <memory>
#include <string>
#include <vector>

/// A window with pages of the web. Its bar is a small page too, in which the user searches. A browser in a
/// process of its own draws both as long as the window is there.
class WebViewController : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, WebViewController, _topButtonsPanel, controlsWebView, mainWebView,
              _forwardButtonPosition, _backButtonPosition, _favoriteButtonPosition,
              _favoritePanelTogglePosition, _minimizeTogglePosition, _maximizeTogglePosition,
              _closeButtonPosition, _WebMainView, _WebTopControls, _favoritePanel, _linkButtonTemplate,
              _linkButtonsHolder, _Message, isHelp)

    /// Leads to another page, if it is one of the web and another one.
    void URLListener(const std::string& NewURL);
    const std::string& CurrentURL() const { return currentURL; }

    void MinimizeBrowser(bool state);
    void MaximizeBrowser(bool state);
    void CloseBrowser();
    void SetFavoritePanelStatus(bool state);
    void SetFavoriteLinkStatus(bool state);

protected:
    void OnStarted() override;
    void OnEnabled() override;
    void OnLateUpdate(float seconds) override;

private:
    void InitializeUI();
    Engine::Handle<MenuToggleInfo> CreateToggle(const Rect& place, const char* icon, const char* iconWhileOn,
                                                Engine::Action<bool> use);
    Engine::Handle<Engine::Button> CreateButton(const Rect& place, const char* icon, Engine::Action<> use);

    void StartBrowser();
    Engine::Routine StartAgain();
    void Tell(const std::string& message);
    void TellHint();
    void Answer(const Engine::PageQuestion& question);

    void MainWebView_UrlChanged(const std::string& address);
    void Controls_MessageEmitted(const std::string& message);
    Engine::Routine ButtonRefreshTimer();
    void ButtonRefreshTimer_Elapsed();
    void _setDisplayedUrl(const std::string& address);
    void Search(const std::string& query);

    void OpenFavoritesPanel();
    void CloseFavoritesPanel();
    void CreateButtonLink(const std::string& address);
    void ShowPages(bool areShown);
    Engine::Vector2 UsualSize() const;

    Engine::Handle<Engine::SceneObject> _topButtonsPanel;
    Engine::Handle<Engine::WebView> controlsWebView, mainWebView;
    Rect _forwardButtonPosition, _backButtonPosition, _favoriteButtonPosition, _favoritePanelTogglePosition,
        _minimizeTogglePosition, _maximizeTogglePosition, _closeButtonPosition;
    Engine::Handle<Engine::Image> _WebMainView, _WebTopControls;
    Engine::Handle<Engine::SceneObject> _favoritePanel;
    Engine::Template _linkButtonTemplate;
    Engine::Handle<Engine::Transform> _linkButtonsHolder;
    Engine::Handle<Engine::Label> _Message; // why there is no page
    bool isHelp = false;                    // begins with the help pages

    std::shared_ptr<Engine::WebBrowser> _browser;
    bool _hasEnded = false; // by itself
    double _browserStarted = 0;
    int _shortLives = 0; // of browsers, one after another
    Engine::Handle<Engine::Button> forwardButton, backButton;
    Engine::Handle<MenuToggleInfo> favoriteToggleInfo, _favoritePanelToggle, _minimizeToggle;
    std::vector<Engine::Handle<Engine::SceneObject>> _linkButtons; // in the order of the favourites
    Engine::Running buttonRefreshTimer;
    std::string currentURL;
    Engine::Vector2 _windowSize{0}, _room{0}; // as authored, and of what it lies in
    bool _minimized = false, _maximized = false, _favoritePanelIsOpen = false;
};
