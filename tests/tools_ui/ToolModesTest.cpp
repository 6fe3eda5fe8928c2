/*
 * Tries the tool modes on a panel made from a template: which clicks place a pin or take it away,
 * and while which modes the model is locked against turning. The fixture registers the components
 * before it instantiates the template that uses them, then runs the start of both singletons and
 * one frame. The tests press the panel's own controls, found by their paths, and read the state of
 * the modes afterwards.
 */
#include "engine/files/Assets.h"
#include "engine/ui/Button.h"
#include "tests/ui/InterfaceTest.h"
#include "tools_ui/Components.h"
#include "tools_ui/modes/ToolsManagerTester.h"
#include "tools_ui/modes/ToolsUIListeners.h"

using namespace Engine;

namespace {

class ToolModesTest : public InterfaceTest {
protected:
    ToolModesTest() {
        RegisterToolsUiComponents();
        panel = runtime->Assets()
                    .Template("../../tests/data/templates/ToolModes")
                    .Instantiate(Scene(), &canvas->Transform());
        Run(Modes().InitializeFeature());
        Run(ToolsUIListeners::instance()->InitializeFeature());
        Frame();
    }
    static ToolsManagerTester& Modes() { return *ToolsManagerTester::instance(); }
    static bool IsModelLocked() { return ModelLock::IsLocked(ModelControl::Turn); }
    template <class T> T& Find(const std::string& path) {
        return *panel->Transform().Find(path)->Object().Get<T>();
    }
    void Click(const char* button) {
        Find<Button>(button).Click();
        Frame();
    }
    void ClickAt(const Vector2& pixel) {
        using Kind = InputEvent::Kind;
        // The pointer is moved first, so that the press and the release happen where it already
        // is.
        for (const Kind kind : {Kind::PointerMoved, Kind::ButtonDown, Kind::ButtonUp})
            Feed({.kind = kind, .position = pixel});
    }

    Handle<SceneObject> panel;
};

constexpr Vector2 Quarter{200, 150}; // of the board

} // namespace

TEST_F(ToolModesTest, PinsArePlacedInTheChosenColorAndTakenAway) {
    Click("Open");
    Find<Slider>("Colors/Hue").SetValue(120);
    ClickAt(Quarter);
    EXPECT_TRUE(Modes()._spawnedPins.empty()) << "in no mode";
    Click("Window/Pins");
    ClickAt(Quarter);
    ASSERT_EQ(Modes()._spawnedPins.size(), 1u);
    const SceneObject& pin = *Modes()._spawnedPins[0];
    EXPECT_TRUE(AlmostEqual(Vector2(pin.Transform().Position()), Quarter));
    EXPECT_EQ(pin.Get<Image>()->BaseColor(), Find<Brantor::Tools::ColorPicker>("Colors").CurrentColor);

    Find<Toggle>("Window/Remove").SetIsOn(true);
    // Twice the quarter is {400, 300}, away from the pin at {200, 150}. The click must neither
    // remove that pin nor place a second one while the toggle is on.
    ClickAt(Quarter * 2.0f);
    EXPECT_EQ(Modes()._spawnedPins.size(), 1u);
    ClickAt(Quarter);
    EXPECT_TRUE(Modes()._spawnedPins.empty());
}

TEST_F(ToolModesTest, TheModelIsLockedOnlyWhileAModeIsOn) {
    Click("Open");
    Click("Window/Pins");
    EXPECT_TRUE(IsModelLocked());
    // A second click on the button of the current mode leads back to the neutral mode, while the
    // button of another mode changes over and keeps the lock.
    Click("Window/Pins");
    EXPECT_FALSE(IsModelLocked());
    EXPECT_EQ(Modes()._currentToolMode, ToolMode::NeutralMode);
    Click("Window/Pins");
    Click("Window/Distance");
    EXPECT_EQ(Modes()._currentToolMode, ToolMode::DistanceMode);
    EXPECT_TRUE(IsModelLocked());
    Click("Window/Close");
    EXPECT_FALSE(IsModelLocked());
    Click("Open");
    Click("Window/Pins");
    // The lock is asked without the panel and could outlast it, so a panel that goes in the middle
    // of a mode has to give it back.
    panel->Destroy();
    Frame();
    EXPECT_FALSE(IsModelLocked()) << "the panel has gone in a mode";
}
