/*
 * Checks the topographic window, in which each region has toggles for the systems it contains. The
 * fixture opens the window before each test, and its helpers flip toggles, let time run until the
 * parts have come or gone, and read the result from the spawned subsystems and parts or from
 * pixels on the screen. The cases go through loading by sex and region, reset, selection, the
 * lines to the regions, the place of the body between the columns, messages of a shared room, and
 * a phone.
 */
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "anatomy_ui/views/TopographicUIManager.h"
#include "engine/Screen.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/CameraController.h"
#include "interaction/parts/PartToolsManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "ui/services/LoadingUIManager.h"

#include <set>

using namespace Engine;
using namespace Brantor::Anatomy;
using Ids = std::set<std::string>;

/// The window of the topographic view, open.
class TopographicWindowTest : public BodyInterfaceTest {
protected:
    using BodyInterfaceTest::BodyInterfaceTest;

    void SetUp() override { OpenWindow(); }
    void OpenWindow(Brantor::AppOptions options = {.service = "none"}) {
        OpenBody(std::move(options));
        SwitchTo("Topographic");
    }

    static TopographicPanel& Window() {
        return *CanvasUIReferencesHolder::s_Instance()->_TopographicPanel->Object().Get<TopographicPanel>();
    }
    // The region has to be in the dictionary, as the result of Find is dereferenced without a
    // check.
    static TopographicSubPanel& Region(const std::string& id) {
        return **TopographicUIManager::Instance()->_topographicPanelDict.Find(id);
    }
    static Toggle& ToggleOf(const std::string& region, const std::string& system) {
        return *Region(region)._ToggleHolder->Find("I" + system)->Object().Get<Toggle>();
    }
    // Lets a second pass after the change, because the parts of a subsystem do not come at once.
    // Tests that want to catch them on their way use the toggle directly.
    void Show(const std::string& region, const std::string& system, bool isShown = true) {
        ToggleOf(region, system).SetIsOn(isShown);
        RunFor(1);
    }
    void Reset() {
        Window()._TopographicSettingsPanel->Find("I0055")->Object().Get<Button>()->Click();
        RunFor(1);
    }
    static Toggle& LinesToggle() {
        return *Window()._TopographicSettingsPanel->Find("I0033")->Object().Get<Toggle>();
    }
    // Matches by the beginning of the id: S12 collects S1205, which goes for both sexes, as well
    // as S12M5 and S12F5.
    static Ids SubsystemsOf(const std::string& system) {
        Ids ids;
        for (const auto& [id, state] : AnatomyDataManager::Instance()->_SpawnedSubSystems) {
            if (id.starts_with(system))
                ids.insert(id);
        }
        return ids;
    }
    /// With what hides them.
    static std::set<std::pair<std::string, bool>> Shown() {
        // The flag is kept beside the id, so two snapshots differ also when the same parts are
        // spawned but one of them is hidden.
        std::set<std::pair<std::string, bool>> parts;
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts)
            parts.emplace(id, part->_PartObject->IsActive());
        return parts;
    }
    /// Around the middles of all parts, in pixels.
    static Rect BodyOnScreen() {
        // Starting from infinities lets the first part set both corners. At least one part has to
        // be spawned, or the rectangle stays infinite.
        Vector2 low(INFINITY), high(-INFINITY);
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
            const Vector2 place(CameraController::s_Instance()->_CameraRef->WorldToScreen(
                part->_PartObject->Transform().Position()));
            low = glm::min(low, place);
            high = glm::max(high, place);
        }
        return {low.x, low.y, high.x - low.x, high.y - low.y};
    }
    static Rect EndOfLine(const std::string& region) {
        return AreaOnScreen(Region(region)._LineRenderer->_Target->Object());
    }
    static bool HasLine(const std::string& region) {
        return IsSeen(Region(region)._LineRenderer->_Target->Object());
    }
};

TEST_F(TopographicWindowTest, AToggleShowsWhatItsSexHasOfASystemInARegion) {
    const struct {
        Gender gender;
        const char *region, *system;
        Ids subsystems;
    } cases[] = {
        {Gender::MALE, "5", "S12", {"S1205", "S12M5"}},   {Gender::MALE, "5", "S13", {"S13M5"}},
        {Gender::FEMALE, "5", "S12", {"S1205", "S12F5"}}, {Gender::FEMALE, "5", "S13", {"S13F5"}},
        {Gender::FEMALE, "3", "S13", {"S13F3"}}, // men have nothing there
        {Gender::FEMALE, "5", "S01", {"S0105"}},
    };
    // As the body opens, it has nothing of this system in the region, so the toggle cannot be used
    // until the sex is changed below.
    EXPECT_FALSE(ToggleOf("3", "S13").IsInteractable());
    // The bones of this region are there on entry. They go first, because the loop expects each
    // toggle to be off when its case begins.
    Show("5", "S01", false);
    for (const auto& [gender, region, system, subsystems] : cases) {
        SystemsManager::Instance()->ChangeModelGender(gender);
        RunFor(1);
        // Whatever else is spawned of the system is taken out of the comparison, so just what this
        // toggle adds counts. The same set has to be left once the toggle is off again.
        const Ids before = SubsystemsOf(system);
        EXPECT_FALSE(ToggleOf(region, system).IsOn()) << system;
        Show(region, system);
        Ids after = SubsystemsOf(system);
        for (const std::string& id : before)
            after.erase(id);
        EXPECT_EQ(after, subsystems);
        for (const std::string& id : subsystems)
            EXPECT_TRUE((*AnatomyDataManager::Instance()->_SpawnedSubSystems.Find(id))->_Object->IsActive())
                << id;
        EXPECT_TRUE(ToggleOf(region, system).IsOn()) << system;
        Show(region, system, false);
        EXPECT_EQ(SubsystemsOf(system), before);
        EXPECT_FALSE(ToggleOf(region, system).IsOn()) << system;
        EXPECT_FALSE(LoadingUIManager::Instance()->Object().IsActive());
    }
}

TEST_F(TopographicWindowTest, WhatIsSwitchedOffOnItsWayDoesntCome) {
    // Both changes happen without a frame between them, so the subsystem is still being fetched
    // when it is no longer wanted. The toggle of another region follows, to show that the dropped
    // request does not hold up the next one.
    ToggleOf("4", "S11").SetIsOn(true);
    ToggleOf("4", "S11").SetIsOn(false);
    ToggleOf("3", "S08").SetIsOn(true);
    RunFor(2);
    EXPECT_EQ(SubsystemsOf("S11"), Ids{});
    EXPECT_FALSE(ToggleOf("4", "S11").IsOn());
    EXPECT_EQ(SubsystemsOf("S08"), Ids{"S0803"});
    EXPECT_FALSE(LoadingUIManager::Instance()->Object().IsActive());
}

TEST_F(TopographicWindowTest, ResetBringsBackWhatWasThereOnEntry) {
    SwitchTo("Systems");
    SystemsManager::Instance()->EnableSystem(true, "S03"); // of which only the deepest layer can be seen
    RunFor(2);
    const auto id = AnatomyDataManager::Instance()->_SpawnedParts.begin()->first;
    // One hidden part makes the entry state differ from a plain list of systems, so reset has to
    // restore the flag of each part too.
    AnatomyDataManager::Instance()->GetPartState(id)->HidePart();
    const auto before = Shown();

    SwitchTo("Topographic");
    // Taking a region away and bringing it back spawns its parts anew, which could lose the hidden
    // state. Region 7 is left off further down, so reset also has a toggle to turn on again.
    Show("1", "S01", false);
    Show("1", "S01");
    Show("6", "S03", false);
    Show("6", "S03");
    Show("4", "S11");
    Show("7", "S03", false);
    EXPECT_EQ(SystemsManager::Instance()->MuscleLevel(), 0) << "those of a region make no layer";
    Reset();
    EXPECT_EQ(Shown(), before);
    EXPECT_EQ(SystemsManager::Instance()->MuscleLevel(), 0);
    EXPECT_TRUE(ToggleOf("7", "S03").IsOn());

    SwitchTo("Systems");
    // Now the window is entered with an empty body, and reset has to lead back to nothing instead
    // of to some default.
    SystemsManager::Instance()->EnableSystem(false, "S01");
    SystemsManager::Instance()->EnableSystem(false, "S03");
    SwitchTo("Topographic");
    Show("4", "S11");
    Reset();
    EXPECT_TRUE(Shown().empty());
}

TEST_F(TopographicWindowTest, PartsAreOnlyReadHere) {
    SwitchTo("Systems");
    SelectionController::Select("N01130010");
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    ASSERT_TRUE(selection->AreAnyPartsSelected());
    SwitchTo("Topographic");
    EXPECT_FALSE(selection->AreAnyPartsSelected());
    // Entering has dropped the earlier selection; a new one has to be refused as long as the
    // window is open.
    SelectionController::Select("N01130010");
    EXPECT_FALSE(selection->AreAnyPartsSelected());
}

TEST_F(TopographicWindowTest, LinesLeadToTheRegionsThatAreShown) {
    EXPECT_FALSE(HasLine("1"));
    LinesToggle().SetIsOn(true);
    RunFor(0.1f);
    const Rect body = BodyOnScreen();
    // Heights count from the lowest to the highest middle of a part. Region 1 at 0.93 with a
    // tolerance of 0.1 may thus end between 0.83 and 1.03 of the body's height.
    const struct {
        const char* region;
        float height; // in the body, from 0 to 1
    } regions[] = {{"1", 0.93f}, {"2", 0.85f}, {"3", 0.75f}, {"4", 0.65f}, {"5", 0.52f}, {"7", 0.25f}};
    for (const auto& [region, height] : regions) {
        ASSERT_TRUE(HasLine(region)) << region;
        const Vector2 end = EndOfLine(region).Center();
        EXPECT_NEAR((end.y - body.y) / body.height, height, 0.1f) << region;
        EXPECT_GT(end.x, body.x) << region;
        EXPECT_LT(end.x, body.Right()) << region;
    }
    EXPECT_FALSE(HasLine("8"));
    // Both systems have to go before the region is empty; with one of them left the line would
    // still have something to lead to.
    for (const char* system : {"S01", "S02"}) // discs lie between the bones
        Show("7", system, false);
    EXPECT_FALSE(HasLine("7"));

    AnatomyDataManager::Instance()->_ModelHolder()->SetLocalPosition({0, 0.2f, 0});
    // Measured after the body has been lifted but before a frame has run. The line catches up in
    // the next frame, by more than 20 pixels.
    const Vector2 before = EndOfLine("1").Center();
    Frame();
    EXPECT_GT(EndOfLine("1").Center().y, before.y + 20);

    SwitchTo("Systems");
    SwitchTo("Topographic");
    // Leaving the window turns the lines off, and coming back does not restore them.
    EXPECT_FALSE(LinesToggle().IsOn());
    EXPECT_FALSE(HasLine("1"));
}

TEST_F(TopographicWindowTest, TheBodyStandsBetweenTheColumnsAlsoBesideTheTools) {
    // The free space from the right edge of the left column to the left edge of region 2, over the
    // full height of the screen. It is a function because the columns move when the tools open.
    const auto gap = [] {
        const float left = AreaOnScreen(Window().TopographicLeftPanel->Object()).Right();
        return Rect{left, 0, AreaOnScreen(Region("2").Object()).x - left,
                    Runtime::Current().Screen().Size().y};
    };
    const Rect home = gap();
    const Toggle& tools = **ModelUIManager::s_Instance()->_LeftPanelToggles.Find("Tools");
    for (const bool isOpen : {false, true, false}) {
        // The first round finds the tools closed already and measures without switching, the
        // second opens them, the third closes them again.
        if (isOpen != tools.IsOn()) {
            Switch("Tools", isOpen);
            RunFor(2);
        }
        const Rect body = BodyOnScreen();
        EXPECT_LT(gap().x, body.x);
        EXPECT_GT(gap().Right(), body.Right());
        EXPECT_EQ(gap().x > home.x, isOpen);
    }
    // Each switch follows the last after 0.2 seconds, far sooner than the two seconds allowed
    // above. Ending on closed, the columns have to come back to exactly where they began, without
    // a remainder from the interrupted moves.
    for (const bool isOpen : {true, false, true, false}) {
        Switch("Tools", isOpen);
        RunFor(0.2f);
    }
    RunFor(1);
    EXPECT_EQ(gap(), home);
}

TEST_F(TopographicWindowTest, OthersInTheRoomSeeTheSame) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Show("4", "S04");
    ASSERT_FALSE(room.sent.empty());
    const auto [key, values] = room.sent.front();
    EXPECT_EQ(key, 1500);
    EXPECT_EQ(*values.at("id").As<std::string>(), "S0404");
    EXPECT_EQ(*values.at("panelid").As<std::string>(), "4");
    EXPECT_TRUE(*values.at("Status").As<bool>());

    // Emptied so that the check at the end proves that nothing received from the room is sent back
    // to it.
    room.sent.clear();
    const auto receive = [&](int key, const NetValues& values) {
        room.OnReceived(key, values);
        RunFor(1);
    };
    const auto receiveToggle = [&](const std::string& id, bool isOn) {
        receive(1500, {{"id", id}, {"panelid", std::string("4")}, {"Status", isOn}});
    };
    receiveToggle("S0404", false);
    EXPECT_EQ(SubsystemsOf("S04"), Ids{});
    EXPECT_FALSE(ToggleOf("4", "S04").IsOn());
    receiveToggle("S1104", true);
    EXPECT_TRUE(ToggleOf("4", "S11").IsOn());
    // Ids that are empty, too short, of no known system, or longer than a known one. They have to
    // be ignored without harm to the messages that follow.
    for (const char* unknown : {"", "S1", "S9904", "S110444"})
        receiveToggle(unknown, true);
    receive(1700, {{"Status", true}});
    EXPECT_TRUE(LinesToggle().IsOn());
    EXPECT_TRUE(HasLine("1"));
    // This message needs no values; it takes away what the toggles have added.
    receive(1600, {});
    EXPECT_EQ(SubsystemsOf("S11"), Ids{});
    EXPECT_TRUE(room.sent.empty());
}

class TopographicWindowOnPhone : public TopographicWindowTest {
protected:
    // The screen is passed on through the constructor that TopographicWindowTest inherits from its
    // base with a using declaration.
    TopographicWindowOnPhone()
        : TopographicWindowTest({.size = {390, 844}, .dotsPerInch = 160, .drawing = false}) {}

    void SetUp() override { OpenWindow({.product = Brantor::ProductType::android, .service = "none"}); }
};

TEST_F(TopographicWindowOnPhone, TheBodyStandsAboveTheRegions) {
    const Transform& card = *Window()._CloseButtonPosition->Parent();
    // The lower edge of the rectangle, as y grows upwards. Once the card is closed the body may
    // sink into its place, by more than 50 pixels.
    const float feet = BodyOnScreen().y;
    EXPECT_GT(feet, AreaOnScreen(card.Object()).Top());
    card.Find("I0120")->Object().Get<Button>()->Click();
    RunFor(2);
    EXPECT_FALSE(Window().IsPanelActive());
    EXPECT_TRUE((*ModelUIManager::s_Instance()->_LeftPanelToggles.Find("Systems"))->IsOn());
    EXPECT_LT(BodyOnScreen().y, feet - 50);
}

TEST_F(TopographicWindowTest, WithoutItPartsCanBeSelectedAgain) {
    const char* femur = "N01710190";
    SelectionController::Select(femur);
    EXPECT_FALSE(PartToolsManager::s_SelectionController()->IsSelected(femur));
    // Closing the window through its own toggle, without choosing another view, has to be enough
    // to allow selection again.
    Switch("Topographic", false);
    RunFor(1);
    SelectionController::Select(femur);
    EXPECT_TRUE(PartToolsManager::s_SelectionController()->IsSelected(femur));
}
