/*
 * Checks the settings window against the things it controls: the screen, the themes, the languages
 * and the stored choices. A test opens the window from a template, works its toggles as a user
 * would, and reads the outcome from the window's texts and from the registry or the screen.
 * Closing and opening again shows what was really stored rather than merely displayed. Product,
 * account and screen are set before the window is opened when its first state should depend on
 * them.
 */
#include "engine/files/Settings.h"
#include "accounts/settings/PlayerRegistry.h"
#include "accounts/web/ServiceAddresses.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "engine/Screen.h"
#include "engine/files/Files.h"
#include "tests/ui/InterfaceTest.h"
#include "ui/menu/MenuUIController.h"
#include "ui/menu/SwitchPicture.h"

#include <chrono>
#include <set>
#include <thread>

using namespace Engine;
using Brantor::ProductType;
using Languages::LanguagesController;

namespace {

class SettingsTest : public InterfaceTest {
protected:
    using InterfaceTest::InterfaceTest;

    /// The settings window, open.
    void Open(const std::string& name = "SettingsWindow") {
        window = runtime->Assets().Template(name).Instantiate(Scene(), &canvas->Transform());
        menu = window->Get<MenuUIController>();
        // The window learns its module and its area before its start-up runs, and is shown only
        // after that.
        menu->BelongTo("Anatomy", *canvas->Get<AnchoredRect>());
        Run(menu->InitializeFeature());
        menu->SetPanelActive(true, true);
        RunFor(0.25f);
    }
    void Close() {
        // The window's feature ends while its object still exists; the frame after the destruction
        // lets it go before a test opens the next one.
        Run(menu->DestroyFeature());
        window->Destroy();
        Frame();
    }

    /// All that can be read there.
    std::set<std::string> Texts() {
        // Equal texts fall together in the set: it tells whether a text is there, not how often.
        std::set<std::string> texts;
        for (const Handle<Label>& label : window->FindAllInChildren<Label>())
            texts.insert(label->Text());
        return texts;
    }
    Toggle& ToggleAt(const std::string& path) {
        const Handle<Engine::Transform> found = window->Transform().Find(path);
        // A path that leads nowhere is reported by its name, before the handle is used.
        Require(bool(found), path);
        return *found->Object().Get<Toggle>();
    }
    // Of("Greek", "Primary") looks for Languages/Scroll/Content/Greek/Primary.
    Toggle& Of(const char* language, const char* which) {
        return ToggleAt("Languages/Scroll/Content/" + std::string(language) + "/" + which);
    }
    // Finds a toggle by the text beside it, so the caller has to use the language that is shown at
    // the moment. The first match counts.
    Toggle& Switch(const std::string& text) {
        for (const Handle<Toggle>& toggle : window->FindAllInChildren<Toggle>()) {
            const Handle<Label> label = toggle->Object().FindInChildren<Label>();
            if (label && label->Text() == text)
                return *toggle;
        }
        Require(false, text);
        // Closes the path on which no reference could be returned.
        std::abort();
    }

    Handle<SceneObject> window;
    Handle<MenuUIController> menu;
};

class PhoneSettingsTest : public SettingsTest {
protected:
    PhoneSettingsTest()
        : SettingsTest("data/interface/Phone.xml",
                       {.size = {390, 844}, .dotsPerInch = 160, .drawing = false}) {}
};

} // namespace

TEST_F(SettingsTest, ShowWhatTheDeviceCanDo) {
    // Leaving stands for both Log out and Exit. Closing also chooses the template, as the windows
    // for headsets have no button in their header for it.
    const struct {
        ProductType product;
        bool fullScreen, quality, leaving, closing;
    } cases[] = {
        {ProductType::windows, true, true, true, true},
        {ProductType::webgl, true, true, false, true},
        {ProductType::vr_windows, false, false, true, false},
        {ProductType::vr_webgl, false, false, true, false},
    };
    // Without a known user Log out would be absent on each product, and the table would not hold.
    PlayerRegistry::SetEmail("a@b.c");
    for (const auto& [product, fullScreen, quality, leaving, closing] : cases) {
        // The window fits itself to the product while it is built, so this has to come before it
        // is opened.
        Brantor::Platform::Current().product = product;
        Open(closing ? "SettingsWindow" : "SettingsWindowVR");
        const std::set<std::string> texts = Texts();
        EXPECT_TRUE(texts.contains("Help") && texts.contains("Version 1.0.0")) << NameOf(product);
        EXPECT_EQ(texts.contains("Full screen"), fullScreen) << NameOf(product);
        EXPECT_EQ(texts.contains("High quality"), quality) << NameOf(product);
        EXPECT_EQ(texts.contains("Log out"), leaving) << NameOf(product);
        EXPECT_EQ(texts.contains("Exit"), leaving) << NameOf(product);
        EXPECT_EQ(bool(window->Transform().Find("Header/I0120")), closing) << NameOf(product);
        Close();
    }
}

TEST_F(SettingsTest, OnlyWhoIsKnownCanLogOut) {
    PlayerRegistry::SetEmail("");
    Open();
    EXPECT_FALSE(Texts().contains("Log out"));
    menu->SetPanelActive(false, true);
    // The user becomes known while the same window is closed. Log out has to appear when it is
    // shown again, not only when it is built.
    PlayerRegistry::SetEmail("a@b.c");
    RunFor(0.25f);
    menu->SetPanelActive(true, true);
    RunFor(0.25f);
    EXPECT_TRUE(Texts().contains("Log out"));
    Close();
}

TEST_F(SettingsTest, QualityAndSizeAreKept) {
    Open();
    EXPECT_EQ(PlayerRegistry::GetQualityLevel(), 0);
    EXPECT_EQ(PlayerRegistry::GetScreenWidth(), 1280);
    EXPECT_EQ(runtime->Screen().MipmapLimit(), 0);

    // High quality is level 0 and on at first. Submitting switches it off: level 1, a mipmap limit
    // of 1 and a refresh divisor of 2.
    Switch("High quality").OnSubmit();
    EXPECT_EQ(PlayerRegistry::GetQualityLevel(), 1);
    EXPECT_EQ(runtime->Screen().MipmapLimit(), 1);
    EXPECT_EQ(runtime->Screen().RefreshDivisor(), 2);

    Close();
    // Clears what the first window did to the screen, so that the limit of 1 found below can only
    // come from the stored level.
    runtime->Screen().SetMipmapLimit(0); // another start
    Open();
    EXPECT_EQ(runtime->Screen().MipmapLimit(), 1);
    EXPECT_FALSE(Switch("High quality").IsOn());
}

TEST_F(SettingsTest, TheSwitchFollowsTheScreen) {
    Screen& screen = runtime->Screen();
    // The screen changes before there is a switch to tell, so the switch has to read the state
    // when it is made.
    screen.TakeFullScreen(true); // before another module's window is made
    Open();
    EXPECT_TRUE(Switch("Full screen").IsOn());
    // Now the window is open, and the switch and its picture have to follow a change that they
    // didn't cause.
    screen.TakeFullScreen(false); // by Escape
    EXPECT_FALSE(Switch("Full screen").IsOn());
    const auto picture = Switch("Full screen").Object().FindInChildren<SwitchPicture>();
    EXPECT_FALSE(picture->Transform().Find("Track/On")->Object().IsActive());
    // The other direction: here the switch drives the screen.
    Switch("Full screen").OnSubmit();
    EXPECT_TRUE(screen.IsFullScreen());
}

TEST_F(SettingsTest, AThemeIsChosenByItsPicture) {
    Open();
    EXPECT_FALSE(runtime->Settings().Has("SelectedTheme")) << "building the page chooses nothing";
    // The page has one button for each theme, in the same order, so a position in one list is
    // valid in the other.
    const auto& buttons = window->Transform().Find("Themes/Scroll/Content")->Children();
    const auto& themes = ThemeManager::Instance()->_UIThemes;
    ASSERT_EQ(buttons.size(), themes.Size());
    const auto isMarked = [&](std::size_t i) { return buttons[i]->Find("Chosen")->Object().IsActive(); };
    EXPECT_TRUE(isMarked(0));

    // The third theme. Choosing it has to take the mark from the first, store the name and recolor
    // the open window at once.
    buttons[2]->Object().Get<Toggle>()->OnSubmit();
    EXPECT_FALSE(isMarked(0));
    EXPECT_TRUE(isMarked(2));
    const UITheme& chosen = std::next(themes.begin(), 2)->second;
    EXPECT_EQ(runtime->Settings().Text("SelectedTheme"), chosen._Name);
    EXPECT_EQ(window->Get<Image>()->BaseColor(), chosen._PanelDefaultColor);
}

TEST_F(SettingsTest, AnotherThemeLooksAsIfAllHadBeenBuiltInIt) {
    // Pairs each graphic's path below the canvas with its packed color. The path is built from the
    // inside out: C inside B inside A gives /A/B/C. With it a failed comparison names the element
    // as well as the color.
    const auto colors = [&] {
        std::vector<std::pair<std::string, std::uint32_t>> all;
        for (const Handle<Graphic>& graphic : window->FindAllInChildren<Graphic>()) {
            std::string path;
            for (const Engine::Transform* at = &graphic->Transform(); at != &canvas->Transform();
                 at = at->Parent())
                path = "/" + at->Object().Name() + path;
            all.emplace_back(path, graphic->ShownColor().Packed());
        }
        return all;
    };
    // Begins at 1, as theme 0 is the one in use at first and choosing it would change nothing.
    for (std::size_t theme = 1; theme < ThemeManager::Instance()->_UIThemes.Size(); ++theme) {
        Open();
        window->Transform()
            .Find("Themes/Scroll/Content")
            ->Children()[theme]
            ->Object()
            .Get<Toggle>()
            ->SetIsOn(true);
        // These colors come from a window that was recolored while open; the second list comes
        // from one opened with the theme already chosen. An element that the recoloring passes
        // over shows up as a difference.
        const auto changed = colors();
        Close();
        Open();
        ThemeManager::Instance()->InitializeTheme();
        const auto built = colors();
        // The loop below reads both lists by one index, so it may only run when they are equally
        // long.
        ASSERT_EQ(changed.size(), built.size());
        for (std::size_t i = 0; i < built.size(); ++i)
            EXPECT_EQ(changed[i], built[i]) << ThemeManager::Instance()->_CurrentTheme._Name;
        Close();
    }
}

TEST_F(SettingsTest, ALanguageIsInstalledChosenAndRemoved) {
    const auto waitUntil = [&](const std::function<bool()>& condition) {
        // Gives up after 30000 frames, which the pauses alone stretch to at least thirty seconds.
        // The pause leaves time for work that goes on outside the frames.
        for (int frame = 0; frame < 30000 && !condition(); ++frame) {
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ASSERT_TRUE(condition());
    };
    using Brantor::Utilities::Web::ServiceAddresses;
    const std::string trial = (Folder() / "trial.json").string();
    // Lets only the file with index 2, French, fail, so that one window shows a failed
    // installation and a successful one.
    ASSERT_TRUE(WriteFile(trial, R"({"/files/languages/L-E_2.xml": {"status": 500}})"));
    runtime->Single<ServiceAddresses>()->Find("", trial);
    // The service has to be ready before the languages start, as they begin to ask it at once.
    waitUntil([&] { return runtime->Single<ServiceAddresses>()->Ready().HasHappened(); });
    Brantor::Session::Current().Internet = true;
    const Running start = Scene().Routines().Start(LanguagesController::Instance()->InitializeFeature());
    waitUntil([&] { return start.HasEnded(); });
    Open();

    Of("French", "Installed").OnSubmit();
    // The toggle goes on as soon as it is pressed and falls back when the download fails. Primary
    // stays locked, since there is nothing to show.
    EXPECT_TRUE(Of("French", "Installed").IsOn());
    waitUntil([&] { return !Of("French", "Installed").IsOn(); });
    EXPECT_FALSE(Of("French", "Primary").IsUsable());

    EXPECT_FALSE(Of("Greek", "Primary").IsUsable());
    Of("Greek", "Installed").OnSubmit();
    // Primary becomes usable only when the language has arrived, so the choice below has to wait
    // for it.
    waitUntil([&] { return Of("Greek", "Primary").IsUsable(); });
    Of("Greek", "Primary").OnSubmit();
    // There is one primary language: choosing Greek takes the mark from English, translates the
    // open window and stores index 14.
    EXPECT_FALSE(Of("English", "Primary").IsOn());
    EXPECT_TRUE(Texts().contains("Ρυθμίσεις"));
    EXPECT_EQ(PlayerRegistry::GetPrimaryLanguage(), 14);

    // Pressing Installed again removes the language. As it was the primary one, English takes
    // over, the window is translated back and index 0 is stored.
    Of("Greek", "Installed").OnSubmit();
    EXPECT_TRUE(Of("English", "Primary").IsOn());
    EXPECT_FALSE(Of("Greek", "Primary").IsOn());
    EXPECT_FALSE(Of("Greek", "Primary").IsUsable());
    EXPECT_TRUE(Texts().contains("Settings"));
    EXPECT_EQ(PlayerRegistry::GetPrimaryLanguage(), 0);
}

TEST_F(PhoneSettingsTest, ShowOnePageAtATime) {
    Open("SettingsWindowPhone");
    // Joins the names of the active pages, each with a blank behind it; two pages open at once
    // would show as two names.
    const auto shown = [&] {
        std::string pages;
        for (const Engine::Transform* page : window->Transform().Find("Pages")->Children())
            pages += page->Object().IsActive() ? page->Object().Name() + " " : "";
        return pages;
    };
    EXPECT_EQ(shown(), "Options ");
    Switch("Languages").OnSubmit();
    EXPECT_EQ(shown(), "Languages ");
    // Pressing the chosen tab again must not switch it off, or no page would be left.
    Switch("Languages").OnSubmit();
    EXPECT_EQ(shown(), "Languages ");
    Switch("Themes").OnSubmit();
    EXPECT_EQ(shown(), "Themes ");
}
