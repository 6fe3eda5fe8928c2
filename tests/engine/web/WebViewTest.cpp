/*
 * Runs a real browser against a small site and works its pages as a user would, by clicks, keys
 * and wheel. Results are read from the view's picture, its address, its callbacks and the list of
 * what the site was asked for. The browser runs in processes of its own, so the steps wait in
 * WaitUntil(), which keeps the frames going until a condition holds. How typed text becomes an
 * address is checked first, without a browser.
 */
#include "engine/web/WebView.h"

#include "engine/Screen.h"
#include "engine/files/FileLock.h"
#include "engine/input/Pointing.h"
#include "engine/ui/Canvas.h"
#include "tests/SceneTest.h"
#include "tests/WebSite.h"

#include <algorithm>
#include <chrono>
#include <csignal>
#include <fstream>
#include <functional>
#include <optional>
#include <set>

using namespace Engine;
using Texts = std::vector<std::string>;

TEST(WebAddress, IsOneOfTheWebOrNone) {
    const struct {
        const char *typed, *address;
    } cases[] = {
        {"http://example.org/a?b#c", "http://example.org/a?b#c"},
        {" HTTPS://example.org ", "HTTPS://example.org"},
        {"example.org", "https://example.org"},
        {"example.org/a b", ""},
        {"bücher.example:8080/x", "https://bücher.example:8080/x"},
        {"localhost:8080", "http://localhost:8080"},
        {"127.0.0.1/x", "http://127.0.0.1/x"},
        {"file:///etc/passwd", ""},
        {"javascript:alert(1)", ""},
        {"data:text/html,x", ""},
        {"view-source:http://example.org", ""},
        {"http://", ""},
        {"heart", ""},
        {"2.5", ""},
        {"e.g.", ""},
        {"what is a.b?", ""},
        {"", ""},
    };
    for (const auto& [typed, address] : cases)
        EXPECT_EQ(ToWebAddress(typed), address) << typed;
}

/// A view over the whole screen, of which a page counts each pixel.
class WebViewTest : public SceneTest {
protected:
    WebViewTest() : SceneTest({.size = {640, 400}, .drawing = false}) {}
    ~WebViewTest() override {
        // View and test both let go of the browser before the lock is asked for. Left to the
        // member's own destructor, it would be dropped only after this body, too late for the
        // lock.
        view->SetBrowser(nullptr);
        browser = nullptr;
        const FileLock ended(Folder() / "web.lock", FileLock::Kind::Alone); // it would still write there
    }

    // ASSERT_TRUE returns from the function it stands in, which a constructor doesn't allow. If it
    // fails here, the test's body isn't run.
    void SetUp() override {
        ASSERT_TRUE(WebBrowser::IsInstalled());
        SceneObject& canvas = Scene().CreateRect("Canvas");
        canvas.Add<Canvas>().SetScale(1);
        SceneObject& page = Scene().CreateRect("Page", &canvas.Transform());
        AsRect(&page.Transform())->Fill();
        image = page.Add<Image>();
        view = page.Add<WebView>();
        view->OnAsked.Add(*view, [this](const PageQuestion& question) { questions.push_back(question); });
        StartBrowser();
    }
    // The profile folder is the same at each call, so a second browser goes on with what the first
    // one left.
    void StartBrowser() {
        browser =
            std::make_shared<WebBrowser>(WebBrowser::Options{.profile = Folder() / "web", .isSilent = true});
        view->SetBrowser(browser);
    }
    /// In real time.
    bool WaitUntil(const std::function<bool()>& condition, int seconds = 30) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds);
        while (!condition() && std::chrono::steady_clock::now() < end) {
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        // Asked once more, so a condition that came true during the last sleep still counts.
        // Conditions are called many times and must bear that.
        return condition();
    }
    /// A page that is still being built misses clicks, so a user tries again.
    bool ClickUntil(float x, float y, const std::function<bool()>& condition) {
        // Six attempts of 5 s make 30 s at most. The page may get several of these clicks, so use
        // it where a second one does no harm.
        for (int attempt = 0; attempt < 6; ++attempt) {
            Click(x, y);
            if (WaitUntil(condition, 5))
                return true;
        }
        return false;
    }
    /// Until it can be seen. Before that it takes no clicks.
    bool Open(const std::string& path) {
        // The new page must look different from the one shown now, or the wait below runs out: a
        // page can't be opened twice in a row this way.
        const std::string before = Shown(), address = site.Address() + path;
        bool isThere = false;
        view->Load(address, [&](bool loaded) { isThere = loaded; });
        return WaitUntil([&] { return isThere && view->Address() == address && Shown() != before; });
    }
    /// From the upper left corner.
    void Click(float x, float y) {
        using Kind = InputEvent::Kind;
        // Positions of events count from the lower left, so y = 36 becomes 400 - 36 = 364.
        for (const Kind kind : {Kind::PointerMoved, Kind::ButtonDown, Kind::ButtonUp})
            Feed({.kind = kind, .position = {x, 400 - y}});
    }
    void Type(const std::string& text) { Feed({.kind = InputEvent::Kind::Text, .text = text}); }
    std::string Shown() const {
        const TextureRef& picture = image->Texture();
        if (!picture)
            return "";
        return {reinterpret_cast<const char*>(picture->Written()),
                std::size_t(picture->Width() * picture->Height() * 4)};
    }
    /// The browser's processes of this kind; without one, the first of all.
    void Kill(const std::string& kind) {
        const std::string profile = "--user-data-dir=" + (Folder() / "web").string();
        for (const auto& entry : std::filesystem::directory_iterator("/proc")) {
            std::ifstream file(entry.path() / "cmdline");
            const std::string line{std::istreambuf_iterator<char>(file), {}};
            // The browser's child processes have a --type= in their command line, its first
            // process has none. An empty kind matches any type, and the comparison below then
            // picks the process that did not match.
            const bool isWanted = line.find("--type=" + kind) != line.npos;
            // The folder's name is read as a number only after the profile was found in its
            // command line, so entries of /proc that are no processes never get to stoi.
            if (line.find(profile) != line.npos && isWanted != kind.empty())
                ::kill(pid_t(std::stoi(entry.path().filename().string())), SIGKILL);
        }
    }
    bool HasAsked(const std::string& what) {
        const Texts asked = site.Asked();
        return std::ranges::find(asked, what) != asked.end();
    }

    WebSite site;
    Handle<Image> image;
    Handle<WebView> view;
    std::shared_ptr<WebBrowser> browser;
    std::vector<PageQuestion> questions;
};

TEST_F(WebViewTest, LinksLeadOnAndBack) {
    ASSERT_TRUE(Open("/"));
    // Starts as the opposite of the first expected answer, so the check can't pass by itself.
    bool canGoBack = true, isAsked = false;
    const auto ask = [&] {
        isAsked = false;
        view->AskWays([&](bool back, bool) {
            canGoBack = back;
            isAsked = true;
        });
        return WaitUntil([&] { return isAsked; });
    };
    ASSERT_TRUE(ask());
    EXPECT_FALSE(canGoBack);
    ASSERT_TRUE(ClickUntil(60, 36, [&] { return view->Address() == site.Address() + "/form"; }));
    ASSERT_TRUE(ask());
    EXPECT_TRUE(canGoBack);
    view->GoBack();
    ASSERT_TRUE(WaitUntil([&] { return view->Address() == site.Address() + "/"; }));
    view->GoForward();
    EXPECT_TRUE(WaitUntil([&] { return view->Address() == site.Address() + "/form"; }));
}

TEST_F(WebViewTest, OnlyTheWebIsOpened) {
    ASSERT_TRUE(Open("/"));
    for (const char* address : {"file:///etc/hostname", "javascript:document.title", "chrome://version"}) {
        bool isThere = true;
        view->Load(address, [&](bool loaded) { isThere = loaded; });
        // Refused before Load() returns, so there is no wait. The address below is one of the web
        // and fails later, through the same callback.
        EXPECT_FALSE(isThere) << address;
    }
    bool hasEnded = false, isThere = true;
    view->Load("http://127.0.0.1:9/", [&](bool loaded) {
        hasEnded = true;
        isThere = loaded;
    });
    ASSERT_TRUE(WaitUntil([&] { return hasEnded; }));
    EXPECT_FALSE(isThere);
}

TEST_F(WebViewTest, AFormIsFilledInByPointerAndKeys) {
    ASSERT_TRUE(Open("/form"));
    std::optional<std::string> written;
    view->OnWriting.Add(*view, [&](const std::optional<std::string>& text) { written = text; });
    // An optional without a value doesn't equal an empty text, so this waits until the view has
    // reported a field with nothing in it.
    const auto canWrite = [&] { return written == ""; };
    ASSERT_TRUE(ClickUntil(100, 36, canWrite));
    EXPECT_TRUE(runtime->Screen().IsEnteringText());
    for (const char* letter : {"A", "n", "n", "a"})
        Type(letter);
    PressKeys({Key::Backspace});
    ASSERT_TRUE(ClickUntil(100, 90, [&] { return !questions.empty(); }));
    EXPECT_EQ(questions.back().choices, (Texts{"Femur", "Tibia", "Talus"}));
    const std::string before = Shown();
    questions.back().answer("Talus");
    ASSERT_TRUE(WaitUntil([&] { return Shown() != before; }));
    ASSERT_TRUE(ClickUntil(100, 150, canWrite));
    // The text typed next replaces what is being composed, so the site must not receive xin.
    Feed({.kind = InputEvent::Kind::Composing, .text = "xin"});
    Type("心脏");
    runtime->Screen().SetClipboard("&\"<");
    PressKeys({Key::Control, Key::V});
    PressKeys({Key::Control, Key::A});
    PressKeys({Key::Control, Key::C});
    // Getting the whole text back shows that typing and pasting have arrived before the form is
    // sent.
    ASSERT_TRUE(WaitUntil([&] { return runtime->Screen().Clipboard() == "心脏&\"<"; }));
    // A single click, since ClickUntil() might send the form more than once.
    Click(100, 204);
    EXPECT_TRUE(WaitUntil([&] { return HasAsked("/form bone=Talus name=Ann note=心脏&\"<"); }))
        << site.Asked().back();
}

TEST_F(WebViewTest, APageWaitsForItsUsersAnswerAndAsksOnce) {
    ASSERT_TRUE(Open("/form"));
    ASSERT_TRUE(ClickUntil(100, 260, [&] { return !questions.empty(); }));
    EXPECT_EQ(questions.back().text, "Sure?");
    questions.back().answer("");
    // The old question would make the next condition true at once.
    questions.clear();
    ASSERT_TRUE(ClickUntil(100, 260, [&] { return !questions.empty(); }));
    Click(100, 36); // without an answer
    EXPECT_TRUE(Open("/text"));
}

TEST_F(WebViewTest, WheelAndVideoChangeThePicture) {
    ASSERT_TRUE(Open("/text"));
    const auto changes = [&](const std::string& before) {
        return WaitUntil([&] { return Shown() != before; });
    };
    // Lets the page settle, so the change that follows comes from the wheel.
    RunFor(1);
    const std::string top = Shown();
    Feed({.kind = InputEvent::Kind::PointerMoved, .position = {300, 200}});
    Feed({.kind = InputEvent::Kind::Wheel, .position = {0, -3}});
    EXPECT_TRUE(changes(top));
    ASSERT_TRUE(Open("/video"));
    std::set<std::string> pictures;
    // The set keeps its pictures over all attempts. Six different ones are needed, so a single
    // change, such as a button's, isn't enough.
    EXPECT_TRUE(ClickUntil(100, 100, [&] {
        pictures.insert(Shown());
        return pictures.size() > 5;
    }));
}

TEST_F(WebViewTest, AnotherBrowserGoesOnWhereOneHasEnded) {
    ASSERT_TRUE(Open("/"));
    Kill("");
    ASSERT_TRUE(WaitUntil([&] { return browser->HasEnded(); }));
    StartBrowser();
    EXPECT_TRUE(Open("/form"));
}

TEST_F(WebViewTest, PagesComeBackWhenTheirProcessesHaveEnded) {
    ASSERT_TRUE(Open("/"));
    Kill("renderer");
    // Open() made the first request; the second shows that the page was loaded again after its
    // process ended.
    ASSERT_TRUE(WaitUntil([&] { return std::ranges::count(site.Asked(), "/") == 2; }));
    EXPECT_TRUE(ClickUntil(60, 36, [&] { return view->Address() == site.Address() + "/form"; }));

    int begun = 0;
    view->OnMessage.Add(*view, [&](const std::string&) { ++begun; });
    // This page has no address on the site. Its script reports each start, so a second message
    // shows that the text itself was loaded anew. The handler is added before, or the first
    // message could be missed.
    view->LoadText("<script>tellProgram('')</script>");
    ASSERT_TRUE(WaitUntil([&] { return begun == 1; }));
    Kill("renderer");
    EXPECT_TRUE(WaitUntil([&] { return begun == 2; }));
}
