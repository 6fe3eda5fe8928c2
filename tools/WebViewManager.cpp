/*
 * Opens and closes web windows beside the model and keeps their page in step with the others in a
 * room. What the user does is shared through ShareAction; what arrives from the room comes in
 * through the two actions that Begin follows, and is passed to the windows by OnLed. _isLed stops
 * a page to which somebody else has led from being sent back. Whether a window is open is read
 * from the list of windows alone, so there is no second flag to keep in line with it.
 */
#include "tools/WebViewManager.h"

#include "core/Platform.h"
#include "engine/HostPage.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/web/WebAddress.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/GenericToolsManager.h"
#include "tools/ToolWindows.h"
#include "ui/headset/OpensInSight.h"
#include "ui/services/NotSaved.h"
#include "ui/services/ProductPages.h"

#include <algorithm>

using namespace Engine;
using Brantor::Platform;
using Brantor::Anatomy::ToolsIds;
using Brantor::Tools::GenericToolsManager;

namespace {

Handle<WebViewManager> s_instance;

void Report(const Result<>& written) {
    if (!written)
        NotSaved::Tell(written.Why());
}

} // namespace

Handle<WebViewManager> WebViewManager::Instance() { return s_instance; }

void WebViewManager::OnCreated() {
    // The first instance stays; a later one destroys itself and leaves s_instance as it was.
    if (s_instance)
        return Destroy();
    s_instance = this;
}

Routine WebViewManager::Begin() {
    if (Platform::Current()._IsWeb() || IsInPage())
        co_return; // a page can't show others in itself
    _favoriteLinks.emplace("links");
    FollowAction(*this, RoomActions::WebOpen, [this](bool status) {
        // Set before the window opens, so that an address it reports while it starts isn't shared
        // as the user's own choice.
        _isLed = true;
        SetWebViewStatus(status);
    });
    FollowAction(*this, RoomActions::WebAddress, [this](const std::string& address) {
        // An address from the room counts only while a window is open here, and only if it is one
        // of the web.
        if (!IsOpen() || !IsWebAddress(address))
            return;
        _isLed = true;
        OnLed(_address = address);
    });
    if (Platform::Current()._IsVR())
        Runtime::Current().Single<ProductPageViewer>()->OnOpened.Add(
            *this, [this](const std::string& address) { ShowPage(address); });
    co_await NextFrame();
}

Routine WebViewManager::End() {
    // This bypasses SetWebViewStatus, so leaving the module doesn't close the web for the others
    // in the room.
    DestroyWebViewBrowsers();
    co_return;
}

void WebViewManager::SetWebViewStatus(bool status) {
    // A status that already holds ends here, so one that comes back from the room is neither
    // carried out nor shared again.
    if (status == IsOpen())
        return;
    if (status)
        CreateWebViewBrowser();
    else
        DestroyWebViewBrowsers();
    ShareAction(RoomActions::WebOpen, status);
    // IsOpen() is told rather than the wish, since no window appears where its template or its
    // place is missing.
    OnStatusChanged(IsOpen());
}

void WebViewManager::CreateWebViewBrowser() {
    const Platform& platform = Platform::Current();
    const Template& window = platform._IsTablet()
                                 ? webViewControllerTemplateTablet
                                 : platform.FormOf(webViewControllerTemplate, webViewControllerTemplateMobile,
                                                   webViewControllerTemplateVR);
    const Handle<Engine::Transform> place = ToolWindows::Instance()->_DesktopToolsPanelHolder;
    if (!window || !place)
        return;
    _address.clear();
    webViewControllers.push_back(window.Instantiate(Scene(), place.Get()));
    // Has to be read before BringInSight, which puts the windows at this place.
    _windowsPlace = webViewControllers.back()->Transform().LocalPosition();
    BringInSight();
    GenericToolsManager::s_Instance()->SetToolInUse(ToolsIds::Web);
}

/// In a headset, where hands may have carried it elsewhere.
void WebViewManager::BringInSight() {
    const Handle<Engine::Transform> place = ToolWindows::Instance()->_DesktopToolsPanelHolder;
    const Handle<OpensInSight> aroundUser = place ? place->Object().Get<OpensInSight>() : nullptr;
    if (!aroundUser)
        return;
    aroundUser->Come();
    for (const Handle<SceneObject>& window : webViewControllers) {
        window->Transform().SetLocalPosition(_windowsPlace);
        window->Transform().SetLocalRotation({1, 0, 0, 0});
    }
}

void WebViewManager::DestroyWebViewBrowsers() {
    // The list is emptied first, so IsOpen() is already false while the windows go. Some may be
    // gone before, hence the check.
    for (const Handle<SceneObject>& window : std::exchange(webViewControllers, {})) {
        if (window)
            window->Destroy();
    }
    if (const auto hub = GenericToolsManager::s_Instance())
        hub->RemoveToolFromUse(ToolsIds::Web);
}

void WebViewManager::SetAddress(const std::string& address) {
    _address = address;
    if (!_isLed)
        ShareAction(RoomActions::WebAddress, address);
}

// Counts as the user's own act: MarkUsed comes first, so that the address a window then reports
// through SetAddress is shared. An open window is fetched here, because SetWebViewStatus returns
// early for it; a new one is fetched as it is created.
void WebViewManager::ShowPage(const std::string& address) {
    MarkUsed();
    if (IsOpen())
        BringInSight();
    SetWebViewStatus(true);
    OnLed(_address = address);
}

void WebViewManager::AddFavoriteLink(const std::string& address) {
    Report(_favoriteLinks->AddElement(address));
}

void WebViewManager::RemoveFavoriteLink(const std::string& address) {
    Report(_favoriteLinks->RemoveElement(address));
}

bool WebViewManager::LinkIsFavorite(const std::string& address) const {
    const std::vector<std::string>& links = _favoriteLinks->_List();
    // Compares the exact text, so the same address with and without a slash at its end counts as
    // two.
    return std::ranges::find(links, address) != links.end();
}

void WebViewManager::IterateLinks(const Action<const std::string&, int>& action) const {
    // A copy, so that the action may add or remove favourites while it goes through them.
    const std::vector<std::string> links = _favoriteLinks->_List();
    for (std::size_t i = 0; i < links.size(); ++i)
        action(links[i], int(i));
}
