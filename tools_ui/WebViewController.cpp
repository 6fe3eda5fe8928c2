/*
 * Runs a window with two web views that share one external browser: one shows the page, the other
 * a small control page with the search bar. Addresses enter through URLListener, Search or a
 * favourite's button and go to mainWebView. What the view then reports comes back through
 * MainWebView_UrlChanged, which updates currentURL, the favourite toggle, the control page and the
 * WebViewManager. The control page answers with text messages, handled in Controls_MessageEmitted.
 * OnStarted has to connect the events and make the buttons before StartBrowser, which also runs
 * again when a browser ends by itself and then loads currentURL.
 */
#include "tools_ui/WebViewController.h"

#include "core/Platform.h"
#include "core/Session.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "engine/files/Assets.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/FingerRoom.h"
#include "tools/WebViewManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/ProductPages.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/ItemButtonInfo.h"
#include "ui/windows/WindowDragger.h"
#include "ui/windows/WindowOrder.h"

#include <algorithm>
#include <array>

using namespace Engine;
using Brantor::AppUIManager;
using Brantor::Platform;
using Brantor::Session;

namespace {

WebViewManager& Web() { return *WebViewManager::Instance(); }

/// Pixels for each that a page counts: one on common screens, more on those that are finer.
float DensityOf(const Transform& window) {
    // The scale is never below one. A desktop screen of 192 dots per inch gives 192 / 96 = 2, one
    // of 72 would give 0.75 and so gets 1.
    if (Platform::Current()._IsVR()) // it then counts as its canvas does
        return Canvas::Of(window)->Outermost().Scale();
    const float common = Platform::Current()._IsMobile() ? 160 : 96;
    return std::max(1.0f, Runtime::Current().Screen().DotsPerInch() / common);
}

std::string HostOf(const std::string& address) {
    const std::size_t begin = address.find("//") + 2;
    return address.substr(begin, address.find_first_of("/?#", begin) - begin);
}

} // namespace

void WebViewController::OnStarted() {
    _windowSize = Object().Get<AnchoredRect>()->Size();
    // URLListener ignores an address equal to currentURL, so with the full INITIAL_URL here the
    // start page would be turned away.
    currentURL =
        UIData().INITIAL_URL.substr(0, UIData().INITIAL_URL.size() - 1); // so the start page is another one
    // The views get their listeners before StartBrowser gives them a browser, so that neither the
    // first address nor the control page's CONTROLS_INITIALIZED is missed.
    mainWebView->OnAddressChanged.Add(
        *this, [this](const std::string& address) { MainWebView_UrlChanged(address); });
    mainWebView->OnUsed.Add(*this, [] { Web().MarkUsed(); });
    mainWebView->OnAsked.Add(*this, [this](const PageQuestion& question) { Answer(question); });
    controlsWebView->OnMessage.Add(*this,
                                   [this](const std::string& message) { Controls_MessageEmitted(message); });
    Languages::LanguagesController::Instance()->_SetPrimaryLanguage.Add(*this, [this] { TellHint(); });
    Web().OnLed.Add(*this, [this](const std::string& address) { URLListener(address); });

    // Help goes first, then the address the manager already holds, then the start page.
    const std::string wanted = Web().Address();
    URLListener(isHelp ? ProductPage(UIData().HELP_URL) : wanted.empty() ? UIData().INITIAL_URL : wanted);
    // Has to come before StartBrowser: MainWebView_UrlChanged uses favoriteToggleInfo, and the
    // refresh uses both arrow buttons, without checking that they exist.
    InitializeUI();
    OpenPanel(true);
    StartBrowser();
}

// Used for the first start and for each one after a browser has ended. Without an installed
// browser it only shows the message and leaves _browser as it was.
void WebViewController::StartBrowser() {
    using Languages::LanguagesController;
    if (!WebBrowser::IsInstalled())
        return LanguagesController::Instance()->Translate(
            *_Message, "To see pages of the web here, install Chromium, Google Chrome or Microsoft Edge.");
    constexpr double ShortLife = 10; // seconds
    constexpr int MostShortLives = 3;
    const double now = Runtime::Current().Time();
    // Counts lives under ten seconds in a row; a longer one sets the count back to 0. The first
    // start has no _browser and counts 0, then three quick ends make it 1, 2 and 3, and the third
    // restart is refused. A life is measured up to the restart, so the wait in StartAgain is part
    // of it.
    _shortLives = _browser && now - _browserStarted < ShortLife ? _shortLives + 1 : 0;
    _browserStarted = now;
    if (_shortLives >= MostShortLives) {
        ShowPages(false);
        return LanguagesController::Instance()->Translate(*_Message,
                                                          "The web browser has ended unexpectedly.");
    }
    const auto profile = std::filesystem::path(Session::Current()._UserPath) / "web";
    _browser = std::make_shared<WebBrowser>(
        WebBrowser::Options{.profile = profile,
                            .density = DensityOf(Transform()),
                            .isSilent = Runtime::Current().Options().headless,
                            .isForFingers = Platform::Current()._IsMobile() || Platform::Current()._IsVR()});
    // Starting again goes through a routine with a wait, so _browser isn't replaced inside its own
    // OnEnded call. While the window is inactive only the flag is set, and OnEnabled acts on it.
    _browser->OnEnded.Add(*this, [this] {
        _hasEnded = true;
        if (IsActive()) // else at the next look
            Start(StartAgain());
    });
    mainWebView->SetBrowser(_browser);
    controlsWebView->SetBrowser(_browser);
    controlsWebView->LoadText(*Runtime::Current().Assets().Document("web/Controls.html"));
    // At a restart this is the last page reported, since MainWebView_UrlChanged keeps currentURL
    // up to date.
    mainWebView->Load(currentURL);
}

// Catches up on what was put off while the window was inactive: a restart, or the state of the
// arrow buttons, whose timer MainWebView_UrlChanged doesn't start then. Without a browser there is
// nothing to do.
void WebViewController::OnEnabled() {
    if (_hasEnded)
        Start(StartAgain());
    else if (_browser)
        ButtonRefreshTimer_Elapsed(); // the page may have gone on
}

/// With the page that was there.
Routine WebViewController::StartAgain() {
    co_await Seconds(0.5f);
    _hasEnded = false;
    StartBrowser();
}

void WebViewController::URLListener(const std::string& NewURL) {
    if (!IsWebAddress(NewURL) || NewURL == currentURL)
        return;
    // Set before any page has answered, so a repeated request for the same address is ignored and
    // StartBrowser loads the right page even if there was no browser yet.
    currentURL = NewURL;
    mainWebView->Load(NewURL);
}

Handle<MenuToggleInfo> WebViewController::CreateToggle(const Rect& place, const char* icon,
                                                       const char* iconWhileOn, Action<bool> use) {
    // Filled by the set-up callback below. That captures by reference, so it has to run before
    // CreateMenuToggle returns.
    Handle<MenuToggleInfo> made;
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *place->Parent(), icon, "", ItemStatus::Active, std::move(use), place,
        [&](MenuToggleInfo& toggle) {
            made = toggle;
            AppUIManager::ShowAsOption(toggle, true);
        },
        {}, iconWhileOn);
    return made;
}

Handle<Button> WebViewController::CreateButton(const Rect& place, const char* icon, Action<> use) {
    return AppUIManager::Instance()
        ->CreateMenuButton(UIData()._MenuButtonTemplate, *place->Parent(), icon, "", ItemStatus::Active,
                           std::move(use), place,
                           [](MenuButtonInfo& button) { AppUIManager::ShowAsOption(button); })
        .Get<Button>();
}

void WebViewController::InitializeUI() {
    const Handle<ToggleGroup> sizes = _topButtonsPanel->Get<ToggleGroup>();
    forwardButton = CreateButton(_forwardButtonPosition, "I0004", [this] { mainWebView->GoForward(); });
    backButton = CreateButton(_backButtonPosition, "I0004", [this] { mainWebView->GoBack(); });
    // Both arrows use the same icon; half a turn makes it point the other way.
    backButton->Object().Get<MenuButtonInfo>()->_Icon->Transform().SetLocalEuler({0, 0, 180});
    // There is no history yet. ButtonRefreshTimer_Elapsed switches them on once the view says that
    // a way is open.
    for (const Handle<Button>& button : {forwardButton, backButton})
        button->SetInteractable(false);
    favoriteToggleInfo = CreateToggle(_favoriteButtonPosition, "I0020", "I0021",
                                      [this](bool state) { SetFavoriteLinkStatus(state); });
    // The panel needs the full height, so a minimised window is restored first. Its toggle is
    // changed without notice, as its handler would otherwise run as well.
    _favoritePanelToggle = CreateToggle(_favoritePanelTogglePosition, "I0019", "I0019", [this](bool state) {
        if (_minimized) {
            MinimizeBrowser(false);
            _minimizeToggle->SetIsOnWithoutNotify(false);
        }
        SetFavoritePanelStatus(state);
    });
    _minimizeToggle = CreateToggle(_minimizeTogglePosition, "I0043", "I0043", [this](bool state) {
        MinimizeBrowser(state);
        if (state) {
            SetFavoritePanelStatus(false);
            _favoritePanelToggle->SetIsOnWithoutNotify(false);
        }
        // Has to come last: SetFavoritePanelStatus(false) above shows the pages, while a minimised
        // window must hide them.
        ShowPages(!state);
    });
    _minimizeToggle->_Toggle->SetGroup(sizes);
    if (_maximizeTogglePosition->Object().IsSwitchedOn()) // else it has nothing to fill
        CreateToggle(_maximizeTogglePosition, "I0072", "I0072", [this](bool state) {
            MaximizeBrowser(state);
        })->_Toggle->SetGroup(sizes);
    CreateButton(_closeButtonPosition, "I0120", [this] { CloseBrowser(); });
    if (Platform::Current().WindowsCanBeDragged())
        _topButtonsPanel->Add<WindowDragger>().Initialize(
            Canvas::Of(Transform())->Object().Get<AnchoredRect>(), Object().Get<AnchoredRect>(), true, true);
}

/// As authored, or as much of that as there is room for.
Vector2 WebViewController::UsualSize() const {
    // Width and height are limited separately: 1200 x 800 in a room of 1000 x 900 becomes 1000 x
    // 800.
    return glm::min(_windowSize, Object().Get<AnchoredRect>()->ParentRect()->Size());
}

void WebViewController::OnLateUpdate(float) {
    const Vector2 room = Object().Get<AnchoredRect>()->ParentRect()->Size();
    // _room begins as zero, so the first pass with a real size also lays the window out. The new
    // size is remembered even while maximised, when nothing else is done. MaximizeBrowser(false)
    // sets the full height, so MinimizeBrowser has to follow to bring a minimised window back to
    // its bar. A window that was dragged returns to its usual place.
    if (std::exchange(_room, room) != room && !_maximized) { // also a device that was turned
        MaximizeBrowser(false);
        MinimizeBrowser(_minimized);
    }
}

/// Its upper edge stays.
void WebViewController::MinimizeBrowser(bool state) {
    _minimized = state;
    const float bar = _topButtonsPanel->Get<AnchoredRect>()->Height();
    // The width is the usual one in both states; only the height changes. With a usual size of 800
    // x 600 and a bar of 40, minimising gives 800 x 40.
    Object().Get<AnchoredRect>()->SetSize({UsualSize().x, state ? bar : UsualSize().y});
}

void WebViewController::MaximizeBrowser(bool state) {
    _maximized = state;
    const Handle<AnchoredRect> window = Object().Get<AnchoredRect>();
    if (state)
        return window->Fill();
    // The position is counted from the middle of the parent. For a pivot on the upper edge, half
    // the height centres the window: at 600 high, y is 300 and it reaches from 300 down to -300.
    window->SetAnchors(Vector2(0.5f), Vector2(0.5f));
    window->SetSize(UsualSize());
    window->SetAnchoredPosition({0, UsualSize().y / 2});
    if (!FingerRoom::Current().IsNeeded()) // else it has a place to itself
        WindowOrder::MoveAside(*window);
}

void WebViewController::CloseBrowser() { Web().SetWebViewStatus(false); }

// Only the images are switched. The views and the browser keep running, so a hidden page is still
// there when it is shown again.
void WebViewController::ShowPages(bool areShown) {
    _WebMainView->SetEnabled(areShown);
    _WebTopControls->SetEnabled(areShown);
}

void WebViewController::MainWebView_UrlChanged(const std::string& address) {
    _setDisplayedUrl(address);
    // Set before SetAddress below, so that URLListener ignores this address if the manager leads
    // back to it.
    currentURL = address;
    favoriteToggleInfo->SetIsOnWithoutNotify(Web().LinkIsFavorite(address));
    // One wait serves several changes in quick succession: while it runs no other is started, and
    // the question at its end gets the state of that moment.
    if (buttonRefreshTimer.HasEnded() && IsActive())
        buttonRefreshTimer = Start(ButtonRefreshTimer());
    Web().SetAddress(address);
}

Routine WebViewController::ButtonRefreshTimer() {
    co_await Seconds(0.5f);
    ButtonRefreshTimer_Elapsed();
}

void WebViewController::ButtonRefreshTimer_Elapsed() {
    // The answer may come after the window is gone, hence the handle and its check. It goes to the
    // window's own buttons and to those of the control page.
    mainWebView->AskWays([self = Handle(this)](bool canGoBack, bool canGoForward) {
        if (!self)
            return;
        self->backButton->SetInteractable(canGoBack);
        self->forwardButton->SetInteractable(canGoForward);
        self->Tell(
            JsonObject{{"type", "SET_BUTTONS"}, {"canGoBack", canGoBack}, {"canGoForward", canGoForward}}
                .Text());
    });
}

void WebViewController::Tell(const std::string& message) { controlsWebView->Post(message); }

void WebViewController::_setDisplayedUrl(const std::string& address) {
    Tell(JsonObject{{"type", "SET_URL"}, {"url", address}}.Text());
}

/// What the search bar says while it is empty.
void WebViewController::TellHint() {
    Tell(JsonObject{{"type", "SET_HINT"}, {"text", Languages::Translated("QX0009") + "..."}}.Text());
}

void WebViewController::Controls_MessageEmitted(const std::string& message) {
    constexpr std::string_view Query = "QUERRY_";
    // The control page says that it is ready, and is then given what it shows, whatever was posted
    // to it before. A message that matches none of these cases is ignored.
    if (message == "CONTROLS_INITIALIZED") {
        _setDisplayedUrl(mainWebView->Address());
        TellHint();
    } else if (message == "GO_BACK")
        mainWebView->GoBack();
    else if (message == "GO_FORWARD")
        mainWebView->GoForward();
    else if (message.starts_with(Query))
        Search(message.substr(Query.size()));
}

// Tries the text as an address first and searches for it if it can't be one or if nothing is found
// there.
void WebViewController::Search(const std::string& query) {
    Web().MarkUsed();
    // Holds a copy of the query and a handle to the window, as it may run only after the load has
    // failed. The text is encoded so that a "&" or "#" in it doesn't cut the search short.
    // INITIAL_URL has to end with its slash, since "search" is joined straight to it.
    const auto search = [self = Handle(this), query] {
        if (self)
            self->mainWebView->Load(UIData().INITIAL_URL + "search?q=" + PercentEncoded(query));
    };
    const std::string address = ToWebAddress(query);
    if (address.empty())
        return search();
    mainWebView->Load(address, [search](bool isThere) {
        if (!isThere)
            search();
    });
}

void WebViewController::Answer(const PageQuestion& question) {
    using Kind = PageQuestion::Kind;
    DialogueUIManager& dialogue = *DialogueUIManager::Instance();
    const std::string host = HostOf(mainWebView->Address());
    // Each holds its own copy of the answer function, because the dialogue stays open after this
    // call while the question is only a reference. An empty text stands for yes, no value for a
    // refusal.
    const auto yes = [answer = question.answer] { answer(""); };
    const auto no = [answer = question.answer] { answer(std::nullopt); };
    const auto enter = [answer = question.answer](const std::string& text) { answer(text); };
    switch (question.kind) {
    case Kind::Tell:
        return dialogue.OpenOkDialogue(question.text, yes, {}, host);
    case Kind::Confirm:
        return dialogue.OpenYesNoDialogue(question.text, yes, no, {}, {}, host);
    case Kind::Enter:
        return dialogue.OpenUserInputDialogue(question.text, enter, {}, {}, {}, {}, {}, no, {}, host);
    case Kind::Choose:
        return dialogue.OpenSelectionList(question.choices, enter, {}, "QX0301");
    }
}

void WebViewController::SetFavoriteLinkStatus(bool state) {
    const std::string address = mainWebView->Address();
    // With no page there is nothing to keep, so the toggle goes back to off.
    if (address.empty())
        return favoriteToggleInfo->SetIsOnWithoutNotify(false);
    if (state) {
        Web().AddFavoriteLink(address);
        // The new button goes to the end of _linkButtons, which fits the favourites as long as
        // AddFavoriteLink appends. A closed panel needs none, as opening it builds them all.
        if (_favoritePanelIsOpen)
            CreateButtonLink(address);
        return;
    }
    // Has to happen before RemoveFavoriteLink, while the indices of links and buttons still agree.
    // With A, B and C, removing B finds place 1; its button goes and that of C moves to 1, as the
    // link does.
    if (_favoritePanelIsOpen) {
        std::optional<std::size_t> place; // the first, as in the list
        Web().IterateLinks([&](const std::string& link, int index) {
            if (link == address && !place)
                place = std::size_t(index);
        });
        if (place && *place < _linkButtons.size()) {
            _linkButtons[*place]->Destroy();
            _linkButtons.erase(_linkButtons.begin() + std::ptrdiff_t(*place));
        }
    }
    Web().RemoveFavoriteLink(address);
    // Asked anew, so the toggle stays on if the same address is still in the list.
    favoriteToggleInfo->SetIsOnWithoutNotify(Web().LinkIsFavorite(address));
}

void WebViewController::SetFavoritePanelStatus(bool state) {
    ShowPages(!state);
    // Opening twice in a row would add every link button a second time.
    if (state != _favoritePanelIsOpen)
        state ? OpenFavoritesPanel() : CloseFavoritesPanel();
    _favoritePanelIsOpen = state;
}

void WebViewController::OpenFavoritesPanel() {
    _favoritePanel->SetActive(true);
    Web().IterateLinks([this](const std::string& address, int) { CreateButtonLink(address); });
}

void WebViewController::CloseFavoritesPanel() {
    _favoritePanel->SetActive(false);
    // The list is emptied first, so it never holds a button that is already destroyed.
    for (const Handle<SceneObject>& button : std::exchange(_linkButtons, {}))
        button->Destroy();
}

void WebViewController::CreateButtonLink(const std::string& address) {
    SceneObject& button = _linkButtonTemplate.Instantiate(Scene(), _linkButtonsHolder.Get());
    button.FindInChildren<Label>(Inactive::Include)->SetText(address);
    button.Get<Button>()->OnClicked.Add(*this, [this, address] {
        Web().MarkUsed();
        mainWebView->Load(address);
        SetFavoritePanelStatus(false);
        // Without notice, because the panel was closed by the line above.
        _favoritePanelToggle->SetIsOnWithoutNotify(false);
        favoriteToggleInfo->SetIsOnWithoutNotify(Web().LinkIsFavorite(mainWebView->Address()));
    });
    _linkButtons.push_back(button);
}
