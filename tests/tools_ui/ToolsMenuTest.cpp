/*
 * Exercises the tool rows, their settings windows and the tools behind them in an opened body,
 * then compares what the tools manager, the labels and the screen report. The fixture opens the
 * body before a case starts; the cases then reach rows by tool id, windows by their path below the
 * canvas, and tools through the shared manager. Rows are mostly switched by calls, while marks,
 * cuts and undo go through simulated clicks, drags and keys. A second fixture adds captured
 * pictures to find what a reset leaves on the screen. The value step test needs neither fixture.
 */
#include "anatomy/AnatomyModule.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "core/ModuleSwitch.h"
#include "engine/Screen.h"
#include "engine/drawing/Drawing.h"
#include "engine/files/UserFolders.h"
#include "interaction/pointer/Vit_InteractorController.h"
#include "multiuser/bus/NetworkManager.h"
#include "tests/PictureMatch.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tools/DissolveController.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools/ScreenNoteManager.h"
#include "tools/Spawner.h"
#include "tools_ui/ToolsUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/windows/AdjustToolSettingsLayout.h"

#include <fstream>

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Engine;

class ToolsMenuTest : public BodyInterfaceTest {
protected:
    using BodyInterfaceTest::BodyInterfaceTest;

    void SetUp() override { OpenBody(); }
    static GenericToolsManager& Hub() { return *GenericToolsManager::s_Instance(); }
    static CanvasUIReferencesHolder& Windows() { return *CanvasUIReferencesHolder::s_Instance(); }
    // The row is dereferenced unchecked, so ask just for ids that have one.
    UITool& Tool(ToolsIds id) { return *runtime->Single<ToolsUIManager>()->GetUITool(id); }
    /// Below the tools' windows.
    static Handle<Transform> Element(const std::string& path) {
        return ModelUIManager::s_Instance()->_Canvas->Transform().Find("ToolWindows/" + path);
    }
    static std::string TextOf(const std::string& path) {
        return Element(path)->Object().Get<Label>()->Text();
    }
    // Presses the button through its component, so the position on the screen plays no part. The
    // frame afterwards lets the windows take up the change before a text is read.
    void Click(const std::string& path) {
        Element(path)->Object().Get<Button>()->Click();
        Frame();
    }
    /// Those at the end of a tool's row.
    static int OptionsOf(const UITool& tool) {
        int shown = 0;
        // An active option adds 1 and a hidden one 0, so the result counts what the user could
        // press.
        for (const Transform* option : tool._mainToggle->_OptionsHolder->Children())
            shown += option->Object().IsActive();
        return shown;
    }
    // Halfway across and at 55% of the height, for example (320, 198) on a screen of 640 by 360.
    // It is set while the fixture is constructed, before SetUp, so the runtime has to exist by
    // then.
    const Vector2 spine = runtime->Screen().Size() * Vector2(0.5f, 0.55f);
};

// Follows the number of options in a row: none for a tool that is off without marks, three while
// it is on, one when it is off but its marks remain.
TEST_F(ToolsMenuTest, AToolThatHasLeftMarksKeepsItsEyeAlone) {
    Switch("Tools", true);
    UITool &growth = Tool(ToolsIds::Growth), &spur = Tool(ToolsIds::Spur);
    EXPECT_EQ(OptionsOf(growth), 0);
    growth.ToggleTool(true);
    EXPECT_EQ(OptionsOf(growth), 3);
    ClickAt(spine);
    ASSERT_TRUE(Hub().HasContent(ToolsIds::Growth));
    // Switching one tool on ends the other, without a call to switch growth off.
    spur.ToggleTool(true);
    EXPECT_FALSE(growth._IsActive());
    EXPECT_EQ(Hub().CurrentTool, ToolsIds::Spur);
    EXPECT_EQ(OptionsOf(growth), 1);
    EXPECT_EQ(OptionsOf(spur), 3);

    // The marks are cleared while they are hidden. With nothing left to show or hide, the row must
    // lose its last option when the tool goes off, and the hidden state must not keep options away
    // when it comes on again.
    growth.ToggleVisibility(false);
    growth.ToggleTool(true);
    Hub().ClearTool(ToolsIds::Growth);
    growth.ToggleTool(false);
    EXPECT_EQ(OptionsOf(growth), 0);
    growth.ToggleTool(true);
    EXPECT_EQ(OptionsOf(growth), 3) << "all of them are back";
}

// Traces the count through one history: three marks, undo to 2, bin to 0, undo to 2, redo to 0,
// two undos to 1. Emptying by the bin therefore counts as a single step, and the mark undone
// before it must not return with the others.
TEST_F(ToolsMenuTest, TheBinIsAStepLikeOthersAndNothingElseBringsBackWhatWasTakenBack) {
    // Adds up the artifacts and the painted lines, so one count serves both tools. This works
    // because each round ends with a reset that leaves neither.
    const auto left = [] {
        const Handle<Spawner> marks = Hub().Find<Spawner>();
        return marks->GetToolArtifacts().size() + Hub().Find<PaintTool>()->GetLines().size();
    };
    const auto press = [this](Key key) { PressKeys({Key::Control, key}); };
    for (const ToolsIds id : {ToolsIds::Growth, ToolsIds::Paint}) {
        Switch("Tools", true);
        UITool& tool = Tool(id);
        tool.ToggleTool(true);
        for (const float higher : {0.0f, 20.0f, 40.0f})
            ClickAt(spine + Vector2(0, higher));
        ASSERT_EQ(left(), 3u) << int(id);
        // One mark is taken back before the bin is used, so that a bin restoring all three would
        // be told from one restoring the two that were there.
        press(Key::Z);
        // The bin is the last option of the row; a new option placed behind it would be clicked
        // here instead.
        tool._mainToggle->_OptionsHolder->Children().back()->Object().Get<Button>()->Click();
        EXPECT_EQ(left(), 0u);
        EXPECT_FALSE(Hub().HasContent(id));
        press(Key::Z);
        EXPECT_EQ(left(), 2u);
        press(Key::Y);
        EXPECT_EQ(left(), 0u);
        press(Key::Z);
        press(Key::Z);
        EXPECT_EQ(left(), 1u);
        // Hiding and showing must leave out the two marks that are undone at this point.
        tool.ToggleVisibility(false);
        tool.ToggleVisibility(true);
        EXPECT_EQ(left(), 1u);
        // Undo and redo have to work without an active tool: the redo brings back the second mark,
        // from 1 to 2.
        Switch("Tools", false);
        press(Key::Y);
        EXPECT_EQ(left(), 2u) << "the tool is closed";
        // A reset drops the history along with the marks, so the undo after it finds nothing to
        // restore. The next round also relies on starting from zero.
        Hub().ResetTools();
        press(Key::Z);
        EXPECT_EQ(left(), 0u);
    }
}

// A drag either turns the body or leaves content, and the two expectations are opposites in each
// case. Growth depends on where the drag starts: beside the body it turns it, on the spine it
// marks. Paint and Dissolve take the drag even beside the body.
TEST_F(ToolsMenuTest, WhoMarksPartsTurnsTheBodyBesideThem) {
    const Engine::Transform& body = *AnatomyDataManager::Instance()->_ModelHolder();
    const struct {
        ToolsIds tool;
        Vector2 from;
        bool turns;
    } cases[] = {{ToolsIds::Growth, {500, 60}, true},
                 {ToolsIds::Growth, spine, false},
                 {ToolsIds::Paint, {500, 60}, false},
                 {ToolsIds::Dissolve, {500, 60}, false}};
    for (const auto& [tool, from, turns] : cases) {
        Tool(tool).ToggleTool(true);
        // Taken anew in each round, because an earlier case may have left the body turned.
        const Quaternion before = body.Rotation();
        // The starting point is given twice, so the pointer is down there before it moves 30 and
        // then 60 to the right.
        Drag({from, from, from + Vector2(30, 0), from + Vector2(60, 0)}, 0.1f);
        EXPECT_EQ(body.Rotation() != before, turns) << int(tool) << " from " << from.x;
        EXPECT_EQ(Hub().HasContent(tool), !turns);
        Hub().ResetTools();
    }
}

// A cut can be removed by clearing the tool or by a click on the body, and both must be steps that
// undo and redo know.
TEST_F(ToolsMenuTest, ACutThatWasTakenAwayComesBack) {
    const Handle<DissolveController> cuts = Hub().Find<DissolveController>();
    Tool(ToolsIds::Dissolve).ToggleTool(true);
    Drag({{500, 300}, {780, 320}}, 0.3f);
    const Vector3 place = cuts->PresentPlane().position;
    // The two lambdas have different types; wrapping them in std::function gives the list a single
    // element type.
    for (const auto& clear : {std::function([] { Hub().ClearTool(ToolsIds::Dissolve); }),
                              std::function([this] { ClickAt(spine); })}) {
        clear();
        EXPECT_FALSE(cuts->_IsActive());
        PressKeys({Key::Control, Key::Z});
        EXPECT_TRUE(cuts->_IsActive());
        EXPECT_EQ(cuts->PresentPlane().position, place);
        PressKeys({Key::Control, Key::Y});
        EXPECT_FALSE(cuts->_IsActive());
        // Leaves the cut standing again, which the second way of clearing needs as its starting
        // point.
        PressKeys({Key::Control, Key::Z});
    }
    Hub().ResetTools();
    PressKeys({Key::Control, Key::Z});
    EXPECT_FALSE(cuts->_IsActive());
}

// Closing the list of tools must end the current one and close its settings, whichever of the two
// windows they use.
TEST_F(ToolsMenuTest, AToolEndsWithItsList) {
    for (const ToolsIds id :
         {ToolsIds::Growth, ToolsIds::Spur, ToolsIds::Pain, ToolsIds::Dissolve, ToolsIds::Paint}) {
        Switch("Tools", true);
        Tool(id).ToggleTool(true);
        Tool(id).ToggleSettings(true);
        Switch("Tools", false);
        EXPECT_EQ(Hub().CurrentTool, ToolsIds::none) << int(id);
        EXPECT_FALSE(Windows()._GenericToolsPanel->IsPanelActive() ||
                     Windows()._DissolveSettingsPanel->IsPanelActive());
    }
    // With the tools gone, a drag across the spine has to turn the body again; a tool still
    // holding the pointer would keep it still.
    const Quaternion stood = AnatomyModule::Instance()->_ModelHolder->Transform().Rotation();
    Drag({spine, spine + Vector2(40, 0), spine + Vector2(80, 0)});
    EXPECT_NE(AnatomyModule::Instance()->_ModelHolder->Transform().Rotation(), stood);
}

// Growth and Paint share one settings window, while whether it is open, the size and the colour
// are kept for each tool.
TEST_F(ToolsMenuTest, SettingsBelongToTheToolThatIsOn) {
    UITool &growth = Tool(ToolsIds::Growth), &paint = Tool(ToolsIds::Paint);
    growth.ToggleTool(true);
    growth.ToggleSettings(true);
    EXPECT_EQ(TextOf("Settings/Header/Title"), "Growth");
    EXPECT_EQ(TextOf("Settings/Values/Value/Buttons/Text"), "3");
    // More presses than there is room for: from 3 the second press reaches 5, and the remaining
    // three must leave it at the maximum.
    for (int i = 0; i < 5; ++i)
        Click("Settings/Values/Value/Buttons/I0094");
    EXPECT_EQ(TextOf("Settings/Values/Value/Buttons/Text"), "5");
    EXPECT_EQ(Hub().CurrentToolObjectSize, Hub().Profile(ToolsIds::Growth).Size().MaxValue);
    Element("Settings/Colors")->Children()[2]->Object().Get<Toggle>()->SetIsOn(true);
    const Color chosen = Hub().ToolColor(ToolsIds::Growth);

    paint.ToggleTool(true);
    EXPECT_FALSE(Windows()._GenericToolsPanel->IsPanelActive()) << "Drawing has none open";
    // The settings were left open when Paint took over, so they reappear with the tool and without
    // another call to open them.
    growth.ToggleTool(true);
    EXPECT_TRUE(Windows()._GenericToolsPanel->IsPanelActive());
    paint.ToggleSettings(true); // of a tool that is off: nothing to see
    paint.ToggleSettings(false);
    EXPECT_EQ(TextOf("Settings/Header/Title"), "Growth");
    EXPECT_EQ(TextOf("Settings/Values/Value/Buttons/Text"), "5");
    EXPECT_EQ(Hub().ToolColor(ToolsIds::Growth), chosen);

    // The title is already on the screen and has to follow the new language. The expected text is
    // looked up by its id, so no translation is written down here.
    Languages::LanguagesController::Instance()->SetPrimaryLanguageByIndex(6);
    EXPECT_EQ(TextOf("Settings/Header/Title"),
              Languages::LanguagesController::Instance()->ReturnTranslationofId("QX198"));
    // Closing from the window itself must reach the tool's own state as well, or the window would
    // come back the next time the tool is switched on.
    Click("Settings/Header/I0120");
    EXPECT_FALSE(growth._IsSettingsOpen());
    EXPECT_FALSE(Windows()._GenericToolsPanel->IsPanelActive());
}

// Ten presses take the text from 0 to 10 and the value to 1, where the button stops accepting
// input.
TEST_F(ToolsMenuTest, PartsSpreadStepByStepAndTheWindowFollows) {
    const Handle<Explode> explode = Hub().Find<Explode>();
    const std::string value = "Explode/Values/Value/Buttons/";
    Tool(ToolsIds::Explode).ToggleTool(true);
    for (int i = 1; i <= 10; ++i) {
        Click(value + "I0094");
        EXPECT_EQ(TextOf(value + "Text"), std::to_string(i));
    }
    EXPECT_FALSE(Element(value + "I0094")->Object().Get<Button>()->IsInteractable());
    EXPECT_EQ(explode->_currentExplodeValue(), 1);
    Click("Explode/Header/I0056");
    EXPECT_EQ(TextOf(value + "Text"), "0");
    // A level other than zero is set first, so that the zero expected after the change of mode
    // shows a real reset.
    explode->UpdateExplosionLevelFromUI(0.4f);
    AnatomyModule::Instance()->ChangeModelMode(ModelModes::Diagram);
    RunFor(1);
    EXPECT_FALSE(Windows()._ExplodeToolPanel->IsPanelActive());
    EXPECT_FALSE(Tool(ToolsIds::Explode)._mainToggle->Object().IsSwitchedOn());
    AnatomyModule::Instance()->ChangeModelMode(ModelModes::Model);
    RunFor(1);
    // The row returns with the model, but the spread does not: the tool is off and its window
    // reads 0.
    EXPECT_TRUE(Tool(ToolsIds::Explode)._mainToggle->Object().IsSwitchedOn());
    EXPECT_FALSE(explode->ExplodeEnabled());
    EXPECT_EQ(TextOf(value + "Text"), "0");
}

// Changing to the diagram and back must not reveal a cut the user has hidden. Making a new cut
// shows it again, as its result would otherwise be invisible.
TEST_F(ToolsMenuTest, AHiddenCutStaysHiddenUntilTheNextOne) {
    const Handle<DissolveController> cuts = Hub().Find<DissolveController>();
    UITool& dissolve = Tool(ToolsIds::Dissolve);
    dissolve.ToggleTool(true);
    dissolve.ToggleSettings(true);
    Drag({{500, 300}, {780, 320}}, 0.3f);
    ASSERT_TRUE(cuts->_IsActive());
    // The first toggle of the list belongs to the system S01, and switching it off exempts that
    // system from the cut.
    Element("Dissolve/Systems")->Children()[0]->Object().Get<Toggle>()->SetIsOn(false);
    EXPECT_FALSE(cuts->IsSystemSlicable("S01"));
    dissolve.ToggleVisibility(false);
    for (const ModelModes mode : {ModelModes::Diagram, ModelModes::Model}) {
        AnatomyModule::Instance()->ChangeModelMode(mode);
        RunFor(1);
    }
    EXPECT_FALSE(cuts->_IsVisible());
    EXPECT_FALSE(dissolve._IsVisible());
    dissolve.ToggleTool(true);
    Drag({{500, 300}, {780, 320}}, 0.3f);
    EXPECT_TRUE(dissolve._IsVisible());
}

// Control pressed alone can begin multi-selection, yet it is also the first key of undo and redo.
// While a tool is on it must leave that tool active.
TEST_F(ToolsMenuTest, AShortcutOfAToolDoesNotSelectSeveralParts) {
    Tool(ToolsIds::Paint).ToggleTool(true);
    PressKeys({Key::Control});
    EXPECT_TRUE(Tool(ToolsIds::Paint)._IsActive());
    EXPECT_FALSE(Tool(ToolsIds::Multiselect)._IsActive());
}

TEST_F(ToolsMenuTest, PicturesOfTheScreenAreNeverReplacedAndFailuresAreTold) {
    // Copied into a string at once, because setenv may invalidate the pointer that getenv
    // returned.
    const std::string home = std::getenv("HOME") ? std::getenv("HOME") : "";
    // A missing folder counts as 0 and is tested for first, since the directory iterator throws
    // when its folder does not exist.
    const auto pictures = [this] {
        const auto folder = Folder() / "home/Pictures";
        return std::filesystem::exists(folder)
                   ? std::distance(std::filesystem::directory_iterator(folder), {})
                   : 0;
    };
    std::filesystem::create_directories(Folder() / "home");
    ::setenv("HOME", (Folder() / "home").c_str(), 1);
    ::unsetenv("XDG_CONFIG_HOME");
    // The same name is used three times; the count must rise from 1 to 3, which an overwritten
    // picture would prevent.
    for (int i = 1; i <= 3; ++i) {
        const Result<std::string> kept = KeepPicture("same.png", "picture");
        ASSERT_TRUE(kept);
        EXPECT_EQ(pictures(), i) << *kept;
    }
    // HOME now names a plain file, so no folder can be created below it and keeping the picture
    // has to report a failure.
    std::ofstream(Folder() / "file") << "no folder";
    ::setenv("HOME", (Folder() / "file").c_str(), 1);
    EXPECT_FALSE(KeepPicture("same.png", "picture"));
    ::setenv("HOME", home.c_str(), 1);
}

TEST(ValueSteps, MeetBothEndsOfTheirRange) {
    const struct {
        float min, max;
        int count;
    } ranges[] = {{0.5f, 2.5f, 4}, {0, 1, 5}, {0.1f, 1, 10}, {0.006f, 0.022f, 4}};
    for (const auto& [min, max, count] : ranges) {
        const ValueSteps steps{min, max, count};
        float value = min;
        // The count is that of steps, so one more value is visited: for {0, 1, 5} these are steps
        // 0 to 5. The last pass asks for step 6, one beyond the end, which must still give exactly
        // the maximum.
        for (int step = 0; step <= count; ++step) {
            EXPECT_EQ(steps.StepOf(value), step) << max;
            value = steps.At(step + 1);
        }
        EXPECT_EQ(value, max);
        EXPECT_EQ(steps.At(0), min);
    }
}

/// With pictures.
class AllToolsTest : public ToolsMenuTest {
protected:
    AllToolsTest() : ToolsMenuTest({.size = {640, 360}}) {}

    // The pointer is parked in a corner so that nothing under it is highlighted, and the wait lets
    // movements settle. Without both, two pictures of the same state could differ.
    Picture PictureNow() {
        runtime->Input().Feed({.kind = InputEvent::Kind::PointerMoved, .position = {2, 2}});
        RunFor(3);
        return runtime->Drawing().Capture();
    }
    // Works by switching off the toggle named I0034 among the systems, so it goes one way, from
    // male to female.
    static void ChangeSex() {
        const Handle<Transform> systems = ModelUIManager::s_Instance()->_Canvas->Transform().Find("Systems");
        for (const Handle<Toggle>& toggle : systems->Object().FindAllInChildren<Toggle>()) {
            if (toggle->Object().Name() == "I0034")
                toggle->SetIsOn(false);
        }
    }
    // Leaves a trace of many tools at once: a spread body, open settings, a short drag over the
    // spine with each tool and a note on the screen. Each tool is switched on while the previous
    // one is still active.
    void UseAll() {
        Switch("Tools", true);
        Tool(ToolsIds::Explode).ToggleTool(true);
        Hub().Find<Explode>()->UpdateExplosionLevelFromUI(0.3f);
        for (const ToolsIds id : {ToolsIds::Multiselect, ToolsIds::Growth, ToolsIds::Spur, ToolsIds::Pain,
                                  ToolsIds::Dissolve, ToolsIds::Paint}) {
            Tool(id).ToggleTool(true);
            Tool(id).ToggleSettings(true);
            Drag({spine, spine + Vector2(15, 10), spine + Vector2(30, 20)}, 0.2f);
        }
        Tool(ToolsIds::ScreenNotes).ToggleTool(true);
        ScreenNoteManager::Instance()->CreateNewNote();
    }
    // Checks the state behind the picture too, since a blocked pointer or an open tool need not be
    // visible.
    void Reset() {
        ClickReset();
        RunFor(2);
        EXPECT_FALSE(Hub().AnyToolOpen());
        EXPECT_FALSE(Vit_InteractorController::ToolBlocker());
        EXPECT_FALSE((*ModelUIManager::s_Instance()->_LeftPanelToggles.Find("Tools"))->IsOn());
        for (const UITool& tool : runtime->Single<ToolsUIManager>()->Tools())
            EXPECT_FALSE(tool._IsActive() || tool._IsSettingsOpen() || !tool._IsVisible());
    }
};

TEST_F(AllToolsTest, LeaveNothingBehindAfterAReset) {
    const Picture male = PictureNow();
    for (const bool isFemale : {false, true}) {
        if (isFemale)
            ChangeSex();
        // Each sex needs its own picture to compare with; the first one is kept for the end of the
        // test.
        const Picture fresh = PictureNow();
        for (const ModelModes between : {ModelModes::Model, ModelModes::Diagram}) {
            UseAll();
            // Shows that the tools do change the picture, without which the match after the reset
            // would prove nothing.
            EXPECT_GT(Difference(PictureNow(), fresh), 0.01);
            AnatomyModule::Instance()->ChangeModelMode(between);
            RunFor(1);
            Reset();
            EXPECT_LT(Difference(PictureNow(), fresh), 0.0005) << isFemale << int(between);
        }
    }
    // This time the module is closed with everything in use and no reset before it.
    UseAll();
    ModuleSwitch::Current().Close(AppModule::Anatomy);
    RunFor(4);
    LobbyManager::Instance()->OpenAnatomy();
    // The instance may be null while the module loads, so it is tested before the parts are asked
    // for.
    ASSERT_TRUE(WaitUntil([] {
        return AnatomyModule::Instance() && !AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty();
    }));
    RunFor(3);
    // Compared with the very first picture: the reopened body is male again, although the female
    // one was showing when it closed.
    EXPECT_LT(Difference(PictureNow(), male), 0.0005);
}
