/*
 * Draws one window full of interface elements and compares it with kept pictures, once in each
 * theme and once in a second language. The fixture makes the elements in three columns and gathers
 * them in the window, which passes a change of theme on to them. A second panel throws on purpose
 * whenever a theme is set, so the pictures also prove that one failing window doesn't keep the
 * theme from the others.
 */
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "tests/PictureMatch.h"
#include "tests/ui/InterfaceTest.h"

using namespace Engine;

namespace {

/// A window as the modules have them, with one element of every kind.
class ElementWindow : public PanelBase {
public:
    RECORD_ON(PanelBase, ElementWindow)
    std::vector<Handle<UIInfoBase>> elements;

    // Paints the window's own background and nothing else; the elements are reached through
    // SetUiTheme.
    void IntializeUITheme(const UITheme& theme) override {
        Object().Get<Image>()->SetColor(theme._PanelDefaultColor);
    }
    void SetUiTheme(const UITheme& theme) override {
        IntializeUITheme(theme);
        // The elements are told of the change without being handed the theme, so the current one
        // has to be in place before this runs, as the test sees to with _CurrentTheme.
        for (const Handle<UIInfoBase>& element : elements)
            element->_OnChangeTheme();
    }
};

// The error leaves SetUiTheme, so whoever goes through the panels has to catch it for each one if
// the rest are to be served.
struct BrokenWindow : PanelBase {
    void SetUiTheme(const UITheme&) override { throw std::runtime_error("on purpose"); }
};

class ElementsTest : public InterfaceTest {
protected:
    // The options don't repeat the `.drawing = false` of the base's default, because this test
    // captures what is drawn.
    ElementsTest() : InterfaceTest("data/interface/Desktop.xml", {.size = {520, 300}}) {
        Add<Camera>("Camera");
        SceneObject& object = Scene().CreateRect("Window", &canvas->Transform());
        object.Add<Image>().SetSprite(runtime->Assets().Sprite("window"));
        window = object.Add<ElementWindow>();
        static_cast<AnchoredRect&>(object.Transform()).Fill();
        // This is the fixture's own Fill, which makes the elements, while the one above belongs to
        // the rect. It runs before the theme is initialized, so that the window's list is complete
        // by then.
        Fill();
        // Put in ahead of the good window: if its error ended the round, the good one would keep
        // the old colours and its picture would not match.
        ThemeManager::Instance()->AddPanelToThemeCategory("Anatomy",
                                                          &Scene().Create("Broken").Add<BrokenWindow>());
        ThemeManager::Instance()->AddPanelToThemeCategory("Anatomy", window);
        ThemeManager::Instance()->InitializeTheme();
    }

    /// The next place in a column that begins at `from`.
    void GoTo(const Vector2& from) { at = from; }
    // Gives the place at `at` and then moves `at` down by the height and a gap of 8. From {24, 24}
    // a place 44 high leaves the next one at y = 76.
    Handle<AnchoredRect> Next(float width, float height) {
        const Handle<AnchoredRect> place = Placeholder(at, {width, height});
        at.y += height + 8;
        return place;
    }
    void Fill() {
        Brantor::AppUIManager& make = Factory();
        const UIInitializationSettings& data = Data();
        Transform& parent = window->Transform();
        // `keep` is content with the base type and so fits every element. `keepOn` is generic,
        // since it needs the toggle's own type to switch it on, which it does without calling the
        // toggle's callback.
        const auto keep = [this](UIInfoBase& element) { window->elements.push_back(element); };
        const auto keepOn = [this](auto& element) {
            element.SetIsOnWithoutNotify(true);
            window->elements.push_back(element);
        };
        GoTo({24, 24});
        make.CreateMenuToggle(data._MenuToggleTemplate, parent, "IS01", "S01", ItemStatus::Active, {},
                              Next(188, 44), keepOn);
        make.CreateMenuToggle(data._MenuToggleTemplate, parent, "IS02", "S02", ItemStatus::Inactive, {},
                              Next(188, 44), keep);
        make.CreateMenuDivider(parent, 0, Next(160, 1));
        make.CreateMenuButton(data._MenuButtonTemplate, parent, "IS03", "S03", ItemStatus::Active, {},
                              Next(188, 44), keep);
        make.CreateMenuToggle(data._MenuToggleTemplate, parent, "IS04", "", ItemStatus::Active, {},
                              Next(44, 44), keepOn);
        make.CreateIconButton(data._MenuButtonTemplate, parent, "IS05", "", ItemStatus::Active, {},
                              Next(40, 40), keep);
        make.CreateIconToggle(data._MenuToggleTemplate, parent, "IS06", "", ItemStatus::Active, {},
                              Next(40, 40), keepOn);
        // A new column from the top. The first one is 188 wide at x = 24 and ends at 212; this one
        // is 200 wide and ends at 460, before the third at 500.
        GoTo({260, 24});
        make.CreateItemButton(data._ItemButtonTemplate, parent, "IS07", "S07", {}, Next(200, 160), keep);
        make.CreateLabelButton(data._ItemButtonTemplate, parent, "S08", {}, 44, Next(200, 44), keep);
        make.CreateLabelToggle(data._ItemToggleTemplate, parent, "S09", {}, 44, Next(200, 44), keepOn);
        make.CreatePartToolTemplate(parent, {}, "IS10", "S10", Next(200, 44), {}, {}, keep);
        make.CreatePartToolButton(parent, {}, "IS11", "S11", Next(200, 44), "I0044", {}, true, keep);
        GoTo({500, 24});
        make.CreateTextLabel(data._LabelTemplate, parent, "", data._HeaderTextSettings, Next(200, 32), "S12",
                             keep);
        make.CreateDescriptionText(data._DescriptionTemplate, parent, data._BodyTextSettings, Next(200, 32),
                                   "S13", keep);
        make.CreateDescriptionText(data._DescriptionTemplate, parent, data._BodyTextSettings, Next(200, 32),
                                   "S14", keep, true);
        make.CreateDropdownItem(data._DropdownTemplate, parent, {{"One"}, {"Two"}}, {}, Next(200, 44), keep);
        make.CreateInputfieldItem(data._InputfieldTemplate, parent, "", {}, Next(200, 48), keep, "S15");
        make.CreateImageItem(data._ItemImageTemplate, parent, "IS08", Next(48, 48), keep);
    }

    Handle<ElementWindow> window;
    Vector2 at{0};
};

} // namespace

TEST_F(ElementsTest, FollowTheThemeAndTheLanguageThoughAnotherWindowFails) {
    ThemeManager& themes = *ThemeManager::Instance();
    for (const auto& [name, theme] : themes._UIThemes) {
        themes._CurrentTheme = theme;
        themes.ApplyTheme();
        // One error in each round, so they don't pile up from theme to theme. A second one would
        // mean that the good window had failed as well.
        EXPECT_EQ(TakeErrors().size(), 1u); // of the broken window
        RunFor(0.25f);
        ExpectPicture(runtime->Drawing().Capture(), "elements-" + name);
    }
    // No theme is set again here, so this picture is in the one the loop ended with, the last in
    // the order of _UIThemes.
    Languages::LanguagesController::Instance()->SetPrimaryLanguageByIndex(1);
    RunFor(0.25f);
    ExpectPicture(runtime->Drawing().Capture(), "elements-Latin");
}
