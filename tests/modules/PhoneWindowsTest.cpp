/*
 * Opens a body at three phone sizes and, after steps that open, slide or close windows, expects
 * OutOfReach to find nothing in the whole scene. The helpers work the app through its own
 * switches, toggles and buttons and then let it run on, so a check sees the windows after they
 * have moved. Windows stay open until a later line closes them, so the order of the lines decides
 * which combination a check covers.
 */
#include "anatomy/ActionsManager.h"
#include "anatomy_ui/views/ActionsPanel.h"
#include "anatomy_ui/views/ActionsUIManager.h"
#include "interaction/parts/PartToolsManager.h"
#include "multiuser/windows/InRoomPanel.h"
#include "tests/OutOfReach.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools_ui/ToolsUIManager.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/ItemButtonInfo.h"

using namespace Engine;
using namespace Brantor::Anatomy;

namespace {

struct Phone {
    const char* name;
    Vector2 size;
};

/// Windows of the anatomy module that a user may have open together, on small screens.
class PhoneWindowsTest : public BodyInterfaceTest, public testing::WithParamInterface<Phone> {
protected:
    PhoneWindowsTest() : BodyInterfaceTest({.size = GetParam().size, .dotsPerInch = 160, .drawing = false}) {}
    void SetUp() override { OpenBody({.product = Brantor::ProductType::android, .service = "none"}); }

    // The two overloads differ in who is asked: a name goes to the module's Switch, a ToolsIds to
    // the toggle of that tool. Both run the app on before returning, so a check can follow at
    // once.
    void Use(const char* function, bool isOn) {
        Switch(function, isOn);
        RunFor(1);
    }
    void Use(ToolsIds tool, bool isOn) {
        runtime->Single<Brantor::Tools::ToolsUIManager>()->GetUITool(tool)->ToggleTool(isOn);
        RunFor(1);
    }
    static const CanvasUIReferencesHolder& Windows() { return *CanvasUIReferencesHolder::s_Instance(); }
    // Moves the first SlidingArrow found below the panel, which leaves the panel itself switched
    // on.
    void Slide(const Handle<PanelBase>& list, bool isShown) {
        list->Object().FindInChildren<SlidingArrow>()->ShowWindow(isShown);
        RunFor(1);
    }
    void Minimize(const Handle<PanelBase>& window, bool isMinimized) {
        FindBelow<Toggle>(window->Transform(), "Header/Minimize").SetIsOn(isMinimized);
        RunFor(1);
    }
    // The buttons have to be created before one can be clicked, and the click lands on the first
    // one found in the holder. Playing may begin some time after the click, hence the wait for
    // IsPlaying before the app runs on.
    void StartAnAction() {
        SwitchTo("Actions");
        ActionsUIManager::Instance()->CreateActionButtons({"A01Knee"}, "AC0");
        const Handle<ActionsPanel> list = Windows()._ActionsPanel->Object().Get<ActionsPanel>();
        list->_actionSubCategoriesActionButtonsHolder->Object()
            .FindInChildren<ItemButtonInfo>()
            ->_Button->Click();
        ASSERT_TRUE(WaitUntil([] { return ActionsManager::Instance()->IsPlaying(); }));
        RunFor(1);
    }
    // Compares with an empty text so that a failure prints what OutOfReach returned, followed by
    // the combination that was open.
    void ExpectAllInReach(const char* with) { EXPECT_EQ(OutOfReach(Scene()), "") << with; }
};

// The name of the phone ends the name of the test, so it must be unique and made of letters and
// digits. Sideways is Upright with width and height swapped.
INSTANTIATE_TEST_SUITE_P(Sizes, PhoneWindowsTest,
                         testing::Values(Phone{"Upright", {390, 844}}, Phone{"Sideways", {844, 390}},
                                         Phone{"Small", {360, 640}}),
                         [](const auto& phone) { return phone.param.name; });

} // namespace

TEST_P(PhoneWindowsTest, ARunningActionCanBeStoppedWhateverIsOpen) {
    StartAnAction();
    ExpectAllInReach("the action");
    Slide(Windows()._ActionsPanel, true);
    ExpectAllInReach("the list");
    Use("Tools", true);
    ExpectAllInReach("the list and the tools");
    Use(ToolsIds::Paint, true);
    ExpectAllInReach("the brush");
    Use(ToolsIds::Share, true);
    ExpectAllInReach("the brush and a share code");
    // The tools are put away before the views open, so the last check is about the list and the
    // views beside the running action.
    Use(ToolsIds::Paint, false);
    Use(ToolsIds::Share, false);
    Use("Tools", false);
    Use("Views", true);
    ExpectAllInReach("the list and the views");
}

TEST_P(PhoneWindowsTest, APartLeavesListsToolsAndViewsInReach) {
    Use("Views", true);
    ExpectAllInReach("views");
    // Pairs the name that SwitchTo takes with the panel expected to come out for it.
    const std::pair<const char*, Handle<PanelBase>> lists[] = {{"Systems", Windows()._SystemsPanel},
                                                               {"Regional", Windows()._RegionalPanel}};
    for (const auto& [list, window] : lists) {
        SwitchTo(list);
        // Nothing here slides the list out: switching to it must do so, or the checks below would
        // run without it.
        EXPECT_TRUE(window->Object().FindInChildren<SlidingArrow>()->IsWindowShown())
            << list << " has been asked for";
        SelectionController::Select("N01710190");
        RunFor(1);
        ExpectAllInReach(list);
        Use("Tools", true);
        ExpectAllInReach("tools");
        Use(ToolsIds::Share, true);
        ExpectAllInReach("a share code");
        // Leaves only what the next list should start with; the views stay open through both
        // rounds.
        Use(ToolsIds::Share, false);
        Use("Tools", false);
    }
}

TEST_P(PhoneWindowsTest, TheChatMakesRoomForWhatComesLaterAndListsForTheChat) {
    FakeRoom& service = FakeRoom::Reach();
    NetworkManager::Instance()->CreateRoom({}, "");
    // The request for a room is made first and answered here, then the app gets time to react
    // before windows are opened.
    service.Answer();
    RunFor(1);
    for (const char* mode : {"Topographic", "Regional"}) {
        SwitchTo(mode);
        Use("Tools", true);
        ExpectAllInReach(mode);
        Use("Tools", false);
    }
    const Handle<PanelBase> list = Windows()._RegionalPanel;
    // Asks anew at each call, so it tells the state after the last step.
    const auto isListSeen = [&] { return list->Object().FindInChildren<SlidingArrow>()->IsWindowShown(); };
    Minimize(Windows()._NetworkChatPanel, false);
    ExpectAllInReach("chat");
    Slide(list, true);
    ExpectAllInReach("the list again");
    // The reach check does not name the list, so this makes sure that it did come out beside the
    // chat.
    EXPECT_TRUE(isListSeen());
}
