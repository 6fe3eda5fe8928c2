#pragma once

#include "core/persistence/SimpleXmlList.h"
#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/SceneObject.h"
#include "engine/Template.h"

#include <optional>
#include <string>
#include <vector>

/// The file of the user's favourite addresses, in the order in which they were added.
struct FavoriteLinks {
    Engine::Flat<std::vector<std::string>> Links;
    RECORD(FavoriteLinks, Links)

    std::vector<std::string>& Items() { return Links; }
    static std::string RootName() { return "FavoriteLinks"; }
};

/// The web beside the model: its windows, the user's favourites, and the page that the others in a room see.
class WebViewManager : public Engine::Component, public Brantor::Manager {
public:
    RECORD(WebViewManager, webViewControllerTemplate, webViewControllerTemplateVR,
           webViewControllerTemplateMobile, webViewControllerTemplateTablet)

    /// That of the open module; null while none is open.
    static Engine::Handle<WebViewManager> Instance();

    // What a user does.
    /// Opens a window, or closes all.
    void SetWebViewStatus(bool status);
    /// He has come to another page. One to which somebody else has led him isn't sent back, nor what follows
    /// from it, until he does something himself.
    void SetAddress(const std::string& address);
    void MarkUsed() { _isLed = false; }
    /// Opens a window for it where there is none.
    void ShowPage(const std::string& address);

    bool IsOpen() const { return !webViewControllers.empty(); }
    Engine::Event<bool> OnStatusChanged;
    /// Empty until there was a page since it has been opened.
    const std::string& Address() const { return _address; }
    /// Somebody else leads there.
    Engine::Event<const std::string&> OnLed;

    void AddFavoriteLink(const std::string& address);
    /// The first one.
    void RemoveFavoriteLink(const std::string& address);
    bool LinkIsFavorite(const std::string& address) const;
    void IterateLinks(const Engine::Action<const std::string&, int>& action) const;

protected:
    void OnCreated() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateWebViewBrowser();
    void BringInSight();
    void DestroyWebViewBrowsers();

    Engine::Template webViewControllerTemplate, webViewControllerTemplateVR, webViewControllerTemplateMobile,
        webViewControllerTemplateTablet;
    std::vector<Engine::Handle<Engine::SceneObject>> webViewControllers; // the windows
    Engine::Vector3 _windowsPlace{0};                                    // as they open
    std::optional<Brantor::Utilities::Files::SimpleXmlList<std::string, FavoriteLinks>> _favoriteLinks;
    std::string _address;
    bool _isLed = false;
};
