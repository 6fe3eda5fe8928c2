/*
 * Drives the web window through its buttons, its messages and a room, against a local site that
 * remembers what it was asked. Open points the interface data at that site, switches the tool on
 * and waits for the first page; Find reaches into the window and needs it to exist. Pages take
 * their time, so addresses and requests are waited for with WaitUntil instead of being read at
 * once. The headset tests use the same helpers with a scripted headset and the keyboard in the
 * air.
 */
#include "engine/files/FileLock.h"
#include "engine/ui/Sight.h"
#include "engine/web/WebView.h"
#include "engine/xr/Headset.h"
#include "engine/xr/ScriptedHeadset.h"
#include "multiuser/bus/NetworkManager.h"
#include "tests/WebSite.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/WebViewManager.h"
#include "tools_ui/ToolsUIManager.h"
#include "tools_ui/WebViewController.h"
#include "ui/headset/KeyboardManager.h"
#include "ui/services/ProductPages.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <chrono>
#include <fstream>

using namespace Brantor::Tools;
using namespace Engine;
using Brantor::Anatomy::ToolsIds;
using Texts = std::vector<std::string>;

/// The web beside the body, with a site on this machine in place of the usual one.
class WebWindowTest : public BodyInterfaceTest {
protected:
    void SetUp() override { OpenBody(); }
    // The order matters: the web is switched off, if there is one, and gets 0.1 s to close before
    // the lock is asked for alone.
    void TearDown() override {
        if (Web())
            Web()->SetWebViewStatus(false);
        RunFor(0.1f);
        const FileLock ended(Links().string() + "/../web.lock",
                             FileLock::Kind::Alone); // it would still write there
    }

    static Handle<WebViewManager> Web() { return WebViewManager::Instance(); }
    Toggle& Tool() {
        return *runtime->Single<ToolsUIManager>()->GetUITool(ToolsIds::Web)->_mainToggle->_Toggle;
    }
    Handle<WebViewController> Window() { return Scene().FindComponent<WebViewController>(); }
    static std::filesystem::path Links() {
        return std::filesystem::path(Brantor::Session::Current()._UserPath) / "links";
    }
    // Changes a copy of the interface data and sets that in place of the old. It has to run before
    // the tool is switched on, so that the window begins at the site.
    void UseSite() {
        UIInitializationSettings data = UIData();
        data.INITIAL_URL = site.Address() + "/";
        SetUIData(data);
    }
    bool Open() {
        UseSite();
        Tool().SetIsOn(true);
        return Shows("/");
    }
    // Window() is tested first because Find goes through it, and early in the wait there may be no
    // window yet. The whole address has to match, so "/form" fits only that page of this site.
    bool Shows(const std::string& page) {
        return WaitUntil(
            [&] { return Window() && Find<WebView>("Content/Page").Address() == site.Address() + page; });
    }
    // Hands the message to the Controls view directly instead of typing into its page. The prefix
    // has to stay spelled as it is, since it is part of the message.
    void Search(const std::string& text) { Find<WebView>("Content/Controls").OnMessage("QUERRY_" + text); }
    // Takes the list anew on each try, since the request may arrive at any moment of the wait.
    bool WasAsked(const std::string& what) {
        return WaitUntil([&] {
            const Texts asked = site.Asked();
            return std::ranges::find(asked, what) != asked.end();
        });
    }
    /// In the window.
    template <class T> T& Find(const std::string& path) { return FindBelow<T>(Window()->Transform(), path); }
    Texts Favorites() {
        Texts links;
        Web()->IterateLinks([&](const std::string& link, int) { links.push_back(link); });
        return links;
    }

    WebSite site;
};

TEST_F(WebWindowTest, OpensSearchesAndGoesBack) {
    ASSERT_TRUE(Open());
    Search("a&b \"c\"");
    EXPECT_TRUE(WasAsked("/search a&b \"c\""));
    Search("file:///etc/hostname");
    EXPECT_TRUE(WasAsked("/search file:///etc/hostname")) << "is no address";
    Search(site.Address().substr(7) + "/form");
    ASSERT_TRUE(Shows("/form"));
    std::vector<Handle<Button>> ways;
    // Both ways bear the name I0004 and are told apart by their order: ways[1] goes back and
    // ways[0] forward. On the newest page only back can be clicked; after one step back, forward
    // can be too.
    for (const Handle<Button>& button : Window()->Object().FindAllInChildren<Button>()) {
        if (button->Object().Name() == "I0004")
            ways.push_back(button);
    }
    ASSERT_EQ(ways.size(), 2u);
    EXPECT_TRUE(WaitUntil([&] { return ways[1]->IsInteractable() && !ways[0]->IsInteractable(); }));
    ways[1]->Click();
    EXPECT_TRUE(WaitUntil([&] { return ways[0]->IsInteractable(); }));
}

TEST_F(WebWindowTest, KeepsFavorites) {
    ASSERT_TRUE(Open());
    Toggle &star = Find<Toggle>("Bar/I0020"), &favorites = Find<Toggle>("Bar/I0019");
    star.SetIsOn(true);
    // Another page that is no favorite has to switch the star off by itself, without taking the
    // first page from the list.
    Window()->URLListener(site.Address() + "/form");
    ASSERT_TRUE(Shows("/form"));
    EXPECT_FALSE(star.IsOn());
    favorites.SetIsOn(true);
    const Transform& links = Find<AnchoredRect>("Content/Favorites/Links");
    EXPECT_EQ(links.Children().size(), 1u);
    star.SetIsOn(true);
    EXPECT_EQ(links.Children().size(), 2u);
    star.SetIsOn(false);
    // A new favorite is looked for at once, but the row of a removed one is counted only after a
    // frame has passed.
    Frame();
    EXPECT_EQ(links.Children().size(), 1u);
    // The row left is that of the first page. A click on it opens the page, lights the star again
    // and closes the favorites.
    links.Children()[0]->Object().Get<Button>()->Click();
    ASSERT_TRUE(Shows("/"));
    EXPECT_TRUE(star.IsOn());
    EXPECT_FALSE(favorites.IsOn());

    // Builds a second list from what was stored, as a new start would. It shows that the first
    // page was written down and that the removed one was taken out there too.
    const auto list = Brantor::Utilities::Files::SimpleXmlList<std::string, FavoriteLinks>("links");
    EXPECT_EQ(list._List(), Texts{site.Address() + "/"}) << "after the next start";
}

TEST_F(WebWindowTest, IsSmallOrFillsItsPlaceOrNeither) {
    ASSERT_TRUE(Open());
    const AnchoredRect& window = *Window()->Object().Get<AnchoredRect>();
    Toggle &small = Find<Toggle>("Bar/I0043"), &large = Find<Toggle>("Bar/I0072"),
           &favorites = Find<Toggle>("Bar/I0019");
    // Kept as the size to come back to: 900 x 630 has to return when large is switched off, and
    // also when the favorites end the small state.
    const Vector2 usual = window.Size();
    EXPECT_EQ(usual, Vector2(900, 630));
    small.SetIsOn(true);
    EXPECT_EQ(window.Size(), Vector2(900, 60));
    large.SetIsOn(true);
    EXPECT_FALSE(small.IsOn());
    // Large is measured against the parent and not against fixed numbers, as it fills whatever
    // place the window has.
    EXPECT_EQ(window.Size(), window.ParentRect()->Size());
    large.SetIsOn(false);
    EXPECT_EQ(window.Size(), usual);
    small.SetIsOn(true);
    favorites.SetIsOn(true);
    // Small and favorites exclude each other in both directions: either one switched on puts the
    // other off.
    EXPECT_FALSE(small.IsOn());
    EXPECT_EQ(window.Size(), usual);
    small.SetIsOn(true);
    EXPECT_FALSE(favorites.IsOn());
}

TEST_F(WebWindowTest, FollowsTheRoomButOnlyThroughTheWeb) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    ASSERT_TRUE(Open());
    // Counts by key, because the room gathers other actions in the same list. 2400 carries the
    // status and 4200 the address, as the messages received further down show.
    const auto sent = [&](int key) {
        return std::ranges::count_if(room.sent, [&](const auto& action) { return action.first == key; });
    };
    EXPECT_EQ(sent(2400), 1);
    EXPECT_EQ(sent(4200), 1);
    // Closing sends the status a second time.
    Tool().SetIsOn(false);
    EXPECT_EQ(sent(2400), 2);

    room.BecomeMember();
    // Emptied here so that the check near the end speaks of the member alone: following the room
    // must send nothing.
    room.sent.clear();
    room.OnReceived(4200, {{"NewURL", site.Address() + "/text"}}); // nothing is open
    room.OnReceived(2400, {{"status", true}});
    room.OnReceived(4200, {{"NewURL", site.Address() + "/form"}});
    EXPECT_TRUE(Tool().IsOn());
    ASSERT_TRUE(Shows("/form"));
    // Neither a file, nor a script, nor an empty text from the room may replace the page, so the
    // address stays at "/form" after each of them.
    for (const char* address : {"file:///etc/hostname", "javascript:alert(1)", ""}) {
        room.OnReceived(4200, {{"NewURL", std::string(address)}});
        EXPECT_EQ(Window()->CurrentURL(), site.Address() + "/form");
    }
    EXPECT_TRUE(room.sent.empty());
    Find<Button>("Bar/I0120").Click();
    EXPECT_FALSE(Tool().IsOn()) << "his own window";
}

TEST_F(WebWindowTest, SaysWhatToInstallWhereThereIsNoBrowser) {
    // The old value is copied into a string before setenv, since the pointer from getenv need not
    // stay valid after it. PATH belongs to the whole process, so it is set back at the end for the
    // tests that follow.
    const std::string path = std::getenv("PATH");
    ::setenv("PATH", Folder().c_str(), 1);
    // Open is not used here, because it waits for a page and without a browser none will come.
    UseSite();
    Tool().SetIsOn(true);
    RunFor(0.5f);
    EXPECT_NE(Find<Label>("Content/Message").Text().find("install"), std::string::npos);
    ::setenv("PATH", path.c_str(), 1);
}

/// The sound way to treat a list that can't be read.
TEST(FavoriteLinks, ADamagedFileIsKeptAside) {
    const TemporaryFolder folder;
    // The text breaks off inside the first link, so it can't be read as XML.
    std::ofstream(folder / "links") << "<FavoriteLinks><Links>http://a";
    // The damage is expected to be reported, so the log is silenced just while the list is being
    // read.
    Log::SetSink([](Log::Level, const std::string&) {});
    Brantor::Utilities::Files::SimpleXmlList<std::string, FavoriteLinks> list("links", folder.Path());
    Log::SetSink({});
    EXPECT_TRUE(list._List().empty());
    EXPECT_TRUE(std::filesystem::exists(folder / "links.damaged"));
    // The "&" would be markup in XML, so the address comes back whole only if it is escaped on
    // writing. The second list below reads the same folder again, which takes the text through the
    // disk.
    ASSERT_TRUE(list.AddElement("http://b/?x=1&y"));
    EXPECT_EQ((Brantor::Utilities::Files::SimpleXmlList<std::string, FavoriteLinks>("links", folder.Path())
                   ._List()),
              Texts{"http://b/?x=1&y"});
}

/// The same around a user with a headset.
class WebInHeadsetTest : public WebWindowTest {
protected:
    // OpenBody is not called: the headset is added between the lobby and the anatomy, so that it
    // is already there when the anatomy is entered.
    void SetUp() override {
        OpenLobby({.product = Brantor::ProductType::vr_windows, .service = "none"});
        runtime->Headset().Add(std::make_unique<ScriptedHeadset>());
        EnterAnatomy();
        RunFor(1);
    }
    // Hidden buttons are searched too, as a key may lie on a part of the keyboard that is not
    // shown at the moment.
    void Press(const std::string& key) {
        for (const Handle<Button>& button :
             KeyboardManager::instance()->Object().FindAllInChildren<Button>(Inactive::Include)) {
            if (button->Object().Name() == key)
                button->Click();
        }
        Frame();
    }
    static bool IsKeyboardThere() { return KeyboardManager::instance()->Object().IsActive(); }
};

TEST_F(WebInHeadsetTest, TheKeyboardInTheAirWritesIntoPages) {
    ASSERT_TRUE(Open());
    Window()->URLListener(site.Address() + "/form");
    ASSERT_TRUE(Shows("/form"));
    EXPECT_FALSE(IsKeyboardThere());
    WebView& page = Find<WebView>("Content/Page");
    runtime->Pointing().Focus(page.Object());
    // Each try sends one Tab and waits a second at most: the condition also holds once the time is
    // up, so that WaitUntil returns and the next Tab can follow. Twenty tries keep the whole
    // search to about 20 s.
    for (int tries = 0; tries < 20 && !IsKeyboardThere();
         ++tries) {                    // a page that is still being built takes no keys
        PressKeys({Engine::Key::Tab}); // to the first field
        const auto patience = std::chrono::steady_clock::now() + std::chrono::seconds(1);
        WaitUntil([&] { return IsKeyboardThere() || std::chrono::steady_clock::now() > patience; });
    }
    ASSERT_TRUE(IsKeyboardThere());
    const auto shows = [](const std::string& text) {
        // The inner function keeps its own copy of the text, so it can be called after `shows` has
        // returned.
        return [text] { return KeyboardManager::instance()->Input() == text; };
    };
    // The input goes from "a" to "ab", back to "a" with Backspace, and then to "a.com", as Key_com
    // adds four characters at once.
    for (const char* key : {"Key_a", "Key_b", "Backspace", "Key_com"})
        Press(key);
    EXPECT_TRUE(WaitUntil(shows("a.com")));
    Press("ClearAll");
    EXPECT_TRUE(WaitUntil(shows("")));
    Press("Key_x");
    Press("Enter");
    // Enter sends the form: the typed x arrives as the name, together with the bone the page had
    // chosen and a note left empty.
    EXPECT_TRUE(WasAsked("/form bone=Femur name=x note="));
    EXPECT_TRUE(WaitUntil([] { return !IsKeyboardThere(); })) << "another page has come";
}

TEST_F(WebInHeadsetTest, HelpOpensBesideTheModel) {
    OpenProductPage(site.Address() + "/text");
    RunFor(0.1f);
    EXPECT_TRUE(Tool().IsOn());
    EXPECT_TRUE(Shows("/text"));
    // The tool is on by now, so the second page has to arrive in a window that is already open.
    OpenProductPage(site.Address() + "/form");
    EXPECT_TRUE(Shows("/form"));
}
