/*
 * Checks how the theme is chosen at start-up, how it is handed to windows, actions and the camera,
 * and whether its colours leave texts readable. InitializeTheme builds what is registered in the
 * current theme, while ApplyTheme passes on a later change. A recording window tells the two apart
 * in a trace.
 */
#include "engine/drawing/Camera.h"
#include "engine/files/Settings.h"
#include "tests/ui/Contrast.h"
#include "tests/ui/InterfaceTest.h"

using namespace Engine;

namespace {

// Writes down which of the two theme calls reached it. The trace has to be set before a theme is
// handed out, since both calls write through the pointer.
struct PaintedWindow : PanelBase {
    std::string* trace = nullptr;
    void IntializeUITheme(const UITheme& theme) override { *trace += "build " + theme._Name + ", "; }
    void SetUiTheme(const UITheme& theme) override { *trace += "change " + theme._Name + ", "; }
};

} // namespace

TEST_F(InterfaceTest, TheThemeOfTheLastRunComesBack) {
    ThemeManager& themes = *ThemeManager::Instance();
    EXPECT_EQ(themes._CurrentTheme._Name, "Tide"); // nothing stored
    // An empty setting counts as none and gives Tide, even right after Graphite was in use. A name
    // that no theme bears gives Blue instead.
    for (const auto& [stored, chosen] : {std::pair("Graphite", "Graphite"), {"", "Tide"}, {"Gone", "Blue"}}) {
        runtime->Settings().Set("SelectedTheme", std::string(stored));
        Run(themes.InitializeFeature());
        EXPECT_EQ(themes._CurrentTheme._Name, chosen) << stored;
    }
}

TEST_F(InterfaceTest, AThemeReachesAllThatIsRegistered) {
    ThemeManager& themes = *ThemeManager::Instance();
    const Handle<Camera> camera = Add<Camera>("Camera");
    std::string trace;
    const auto window = [&](const std::string& category) {
        const Handle<PaintedWindow> added = Add<PaintedWindow>("Window");
        added->trace = &trace;
        themes.AddPanelToThemeCategory(category, added);
        return added;
    };
    const ThemeManager::ThemeAction action = [&](const UITheme&) { trace += "action"; };
    themes.AddThemeAction(action);
    // Adding the same action twice counts once: the trace below holds a single "action".
    themes.AddThemeAction(action);
    themes.InitializeTheme();
    // The exchange also empties the trace, so each stage is compared by itself.
    EXPECT_EQ(std::exchange(trace, {}), "action");

    const Handle<PaintedWindow> kept = window("Quiz");
    // The window is destroyed after it was registered, so the manager has to pass over a handle
    // whose object is gone.
    window("Anatomy")->Object().Destroy();
    window("Lobby"); // has no category
    themes.AddPanelToThemeCategory("Quiz", kept);
    themes.InitializeTheme();
    // The trace names the theme and not the window, so this checks the number of builds, and that
    // actions come after the windows.
    EXPECT_EQ(std::exchange(trace, {}), "build Tide, build Tide, action");
    EXPECT_EQ(camera->Background(), themes._CurrentTheme._CameraBackground);

    // Setting the current theme tells nobody; ApplyTheme hands it on. Windows that are already
    // built then get the change call and are not built again.
    themes._CurrentTheme = *themes._UIThemes.Find("Contrast");
    themes.ApplyTheme();
    EXPECT_EQ(trace, "change Contrast, change Contrast, action");
}

TEST_F(InterfaceTest, EveryTextCanBeReadInEveryTheme) {
    const Color bone{0.93f, 0.89f, 0.80f, 1}; // windows are a little transparent
    for (const UITheme& theme : Data()._UIThemes) {
        // Each row pairs a text colour with the ground it is drawn on. Hovered and pressed states
        // have rows of their own because the ground changes there while the text colour stays. A
        // colour without a row here is not checked.
        const struct {
            const char* what;
            Color text, behind;
        } pairs[] = {
            {"window", theme._FontColor, theme._PanelDefaultColor},
            {"header", theme._FontColor, theme._HeaderColor},
            {"white title", Color::White(), theme._HeaderColor},
            {"second names", theme._SecondaryLanguageColor, theme._PanelDefaultColor},
            {"the part's name", theme._SelectionColor, theme._PanelDefaultColor},
            {"button", theme._FontColor, theme._ButtonColors.normal},
            {"hovered button", theme._FontColor, theme._ButtonColors.highlighted},
            {"pressed button", theme._FontColor, theme._ButtonColors.pressed},
            {"hovered text", theme._FontColor, theme._LabelButtonColors.highlighted},
            {"thumbnail", theme._ThumbnailButtonLabelFontColor, theme._ThumbnailButtonLabelPanelColor},
            {"dropdown", theme._DropdownTextColor, theme._DropdownColors.normal},
            {"hovered dropdown", theme._DropdownTextColor, theme._DropdownColors.highlighted},
            {"field", theme._FontColor, theme._InputfieldColors.normal},
            {"empty field", theme._PlaceholderColor, theme._InputfieldColors.normal},
            {"hovered empty field", theme._PlaceholderColor, theme._InputfieldColors.highlighted},
        };
        for (const auto& [what, text, behind] : pairs) {
            // What lies behind a window shines through, so the ground is first blended over the
            // scene, once with the theme's own background and once with bright bone. A ratio of
            // 4.5 is the least that WCAG's level AA accepts for text of normal size.
            for (const Color& scene : {theme._CameraBackground, bone})
                EXPECT_GE(Contrast(text, Over(behind, scene)), 4.5f) << theme._Name << ": " << what;
        }
    }
}
