#include "anatomy/ActionLists.h"
#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy_ui/views/ActionControllsPanel.h"
#include "anatomy_ui/views/ActionsPanel.h"
#include "anatomy_ui/views/ActionsUIManager.h"
#include "engine/Screen.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/files/Xml.h"
#include "engine/picking/MeshCollider.h"
#include "engine/ui/Button.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/CameraController.h"
#include "interaction/selection/ISelectable.h"
#include "multiuser/bus/AllStateactions.h"
#include "multiuser/bus/RoomActions.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tests/ServedContent.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "ui/windows/ItemButtonInfo.h"

#include <set>

using namespace Engine;
using namespace Brantor::Anatomy;
using Texts = std::vector<std::string>;

namespace {

constexpr const char *Elbow = "A03Elbow", *Fingers = "A01Fingers", *HeartAndLungs = "A09Heart";

/// The window of actions, open.
class ActionsWindowTest : public BodyInterfaceTest {
protected:
    void SetUp() override {
        OpenBody();
        SwitchTo("Actions");
    }
    static ActionControllsPanel& Controls() {
        return *CanvasUIReferencesHolder::s_Instance()
                    ->_ActionControlsPanel->Object()
                    .Get<ActionControllsPanel>();
    }
    /// As a click on its thumbnail.
    static void Click(const char* action) {
        ActionsUIManager::Instance()->CreateActionButtons({action}, "AC0");
        const auto window =
            CanvasUIReferencesHolder::s_Instance()->_ActionsPanel->Object().Get<ActionsPanel>();
        const std::vector<Transform*>& thumbnails =
            window->_actionSubCategoriesActionButtonsHolder->Children();
        for (const Transform* thumbnail : thumbnails) {
            if (thumbnail->Object().Name() == action)
                thumbnail->Object().Get<ItemButtonInfo>()->_Button->Click();
        }
    }
    void Choose(const char* action) {
        Click(action);
        ASSERT_TRUE(WaitUntil([] { return Actions().IsPlaying(); }));
    }
    static void Press(const Handle<AnchoredRect>& place) {
        for (const Transform* beside : place->Parent()->Children()) {
            const bool isThere =
                beside != &*place &&
                static_cast<const AnchoredRect*>(beside)->AnchoredPosition() == place->AnchoredPosition();
            if (!isThere)
                continue;
            if (const Handle<Toggle> toggle = beside->Object().Get<Toggle>())
                toggle->SetIsOn(!toggle->IsOn());
            if (const Handle<Button> button = beside->Object().Get<Button>())
                button->Click();
        }
    }
    static ActionsManager& Actions() { return *ActionsManager::Instance(); }
    static std::set<std::string> Shown() {
        std::set<std::string> ids;
        for (const auto& [id, part] : Actions()._SpawnedActionPartsObjects())
            ids.insert(id);
        return ids;
    }
    static std::set<std::string> PartsOf(const char* action) {
        Brantor::DevelopmentTools::Precon view;
        EXPECT_TRUE(view.LoadXMLFromTextAsset(*Actions().ActionXmlFiles().Find(action)));
        return {view.Parts.begin(), view.Parts.end()};
    }
    static Vector3 PlaceOf(const std::string& name) {
        for (const auto& [id, part] : Actions()._SpawnedActionPartsObjects()) {
            if (part->Name().ends_with(name))
                return BoundsOf(*part).Center();
        }
        ADD_FAILURE() << name;
        return Vector3(0);
    }
};

} // namespace

TEST_F(ActionsWindowTest, AnElbowBendsUntilItIsStopped) {
    const SceneObject& noAction = Find<AnchoredRect>("NoAction").Object();
    EXPECT_FALSE(Controls().IsPanelActive());
    EXPECT_TRUE(noAction.IsActive());
    Choose(Elbow);
    EXPECT_FALSE(noAction.IsActive());
    EXPECT_EQ(Shown(), PartsOf(Elbow));
    EXPECT_TRUE(AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty());
    EXPECT_TRUE(Controls().IsPanelActive());
    EXPECT_FALSE(IsLoading());

    const Vector3 humerus = PlaceOf("_Left humerus"), hand = PlaceOf("_Left third metacarpal bone");
    RunFor(1.5f);
    EXPECT_GT(Controls()._actionTimeSlider->Value(), 0.2f);
    EXPECT_LT(glm::distance(PlaceOf("_Left humerus"), humerus), 0.001f);
    EXPECT_GT(PlaceOf("_Left third metacarpal bone").y, hand.y + 0.2f);
    Press(Controls()._actionStopToggle);
    RunFor(0.5f);
    EXPECT_EQ(Controls()._actionTimeSlider->Value(), 0);
    EXPECT_LT(glm::distance(PlaceOf("_Left third metacarpal bone"), hand), 0.05f);

    Press(Controls()._actionPlayToggle);
    RunFor(1);
    Press(Controls()._actionPlayToggle);
    const float paused = Actions().GetActionTime();
    EXPECT_GT(paused, 0.1f);
    RunFor(1);
    EXPECT_EQ(Actions().GetActionTime(), paused);
}

TEST_F(ActionsWindowTest, WhatIsNotRepeatedStopsOnceAlsoInSlowFrames) {
    Choose(HeartAndLungs);
    Press(Controls()._actionLoopToggle);
    int stops = 0;
    Actions().OnActionStopped.Add(*ActionsUIManager::Instance(), [&] { ++stops; });
    for (int frame = 0; frame < 200; ++frame)
        runtime->Step(0.05f);
    EXPECT_EQ(stops, 1);
    EXPECT_EQ(Actions().GetActionTime(), 0);
    EXPECT_FALSE(Actions().IsPlaying());
}

TEST_F(ActionsWindowTest, TheHeartBeatsFasterThanTheChestBreathes) {
    Choose(HeartAndLungs);
    const auto player = [](const char* limb) {
        return AnatomyModule::Instance()
            ->_ModelHolder->Transform()
            .Find(std::string("ActionRig/") + limb)
            ->Object()
            .Get<MovementPlayer>();
    };
    const auto secondsOf = [&](const char* limb) {
        return player(limb)->Time() * player(limb)->Movement()->seconds;
    };
    const double heart = secondsOf("S08_HEART"), chest = secondsOf("S09_CHEST");
    for (int frame = 0; frame < 50; ++frame)
        runtime->Step(0.02f);
    EXPECT_NEAR(secondsOf("S08_HEART") - heart, 4.8, 0.01);
    EXPECT_NEAR(secondsOf("S09_CHEST") - chest, 0.8, 0.01);
}

TEST_F(ActionsWindowTest, OfQuickChoicesTheLastOneStands) {
    for (const char* action : {Elbow, HeartAndLungs, Elbow, HeartAndLungs, Fingers})
        Click(action);
    RunFor(3);
    EXPECT_EQ(Shown(), PartsOf(Fingers));
    EXPECT_FALSE(IsLoading());

    Click(Elbow);
    Switch("Systems", true);
    RunFor(3);
    EXPECT_EQ(Shown(), std::set<std::string>());
    EXPECT_FALSE(AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty());
    EXPECT_FALSE(Controls().IsPanelActive());
    EXPECT_FALSE(IsLoading());

    SwitchTo("Actions"); // the same again, from where one looked at it
    EXPECT_EQ(Shown(), PartsOf(Elbow));
    CameraController::s_Instance()->SetCameraPosition({0.1f, 0, 2});
    RunFor(2);
    SwitchTo("Systems");
    SwitchTo("Actions");
    EXPECT_TRUE(AlmostEqual(CameraController::s_Instance()->GetCurrentCameraPosition(), Vector3(0.1f, 0, 2)));

    ClickReset();
    RunFor(2);
    SwitchTo("Actions");
    EXPECT_EQ(Shown(), std::set<std::string>());
}

TEST_F(ActionsWindowTest, AResetLeadsBackToTheFirstSystem) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const auto window = CanvasUIReferencesHolder::s_Instance()->_ActionsPanel->Object().Get<ActionsPanel>();
    const auto group = [&] {
        RunFor(0.1f);
        const Handle<Label> first = window->_actionSubCategoriesHolder->Object().FindInChildren<Label>();
        return first ? first->Text() : "";
    };
    const std::string first = group();
    ASSERT_NE(first, "");
    for (const bool isHost : {false, true}) {
        SwitchTo("Actions");
        Choose(Elbow);
        EXPECT_EQ(group(), "");
        if (isHost)
            room.OnReceived(1100, {{"Reset", true}});
        else
            ClickReset();
        RunFor(2);
        SwitchTo("Actions");
        EXPECT_EQ(group(), first);
        EXPECT_FALSE(window->_actionSubCategoriesActionButtonsScrollViewGO->IsActive());
        EXPECT_TRUE(window->_actionSubCategoriesActionButtonsHolder->Children().empty());
    }
}

TEST_F(ActionsWindowTest, OneThatIsPausedBeforeItBeginsStandsForAll) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Click(Elbow);
    Press(Controls()._actionPlayToggle);
    RunFor(3);
    EXPECT_EQ(Shown(), PartsOf(Elbow));
    EXPECT_FALSE(Actions().IsPlaying());
    EXPECT_EQ(Actions().PlayedSeconds(), 0);
    EXPECT_EQ(*AllStateactions::Find<bool>(room.sent.back().second, "Status"), false);
    Press(Controls()._actionPlayToggle);
    RunFor(1);
    EXPECT_GT(Actions().PlayedSeconds(), 0.5f);
}

TEST_F(ActionsWindowTest, APausedOneComesBackAtItsMoment) {
    Choose(Elbow);
    const SceneXML playing = WorkSpaceSceneManager::Instance()->SaveSceneData();
    RunFor(1);
    Press(Controls()._actionPlayToggle);
    RunFor(0.2f);
    const float moment = Actions().GetActionTime();
    const Vector3 hand = PlaceOf("_Left third metacarpal bone");
    const std::string document = ToSceneDocument(WorkSpaceSceneManager::Instance()->SaveSceneData());
    const auto open = [&](const SceneXML& scene) {
        AnatomyModule::Instance()->ResetForAll();
        RunFor(2);
        EXPECT_TRUE(WorkSpaceSceneManager::Instance()->LoadScene("", {}, scene));
        RunFor(3);
    };
    const auto expectMoment = [&](const char* when) {
        EXPECT_TRUE(Actions().IsPaused()) << when;
        EXPECT_NEAR(Controls()._actionTimeSlider->Value(), moment, 0.01f) << when;
        EXPECT_LT(glm::distance(PlaceOf("_Left third metacarpal bone"), hand), 0.001f) << when;
    };
    open(*ReadScene(document));
    expectMoment("from a scene");
    SwitchTo("Systems");
    SwitchTo("Actions");
    RunFor(2);
    expectMoment("after another mode");
    Press(Controls()._actionPlayToggle);
    RunFor(0.5f);
    EXPECT_GT(Actions().GetActionTime(), moment) << "it goes on from there";
    open(playing);
    EXPECT_TRUE(Actions().IsPlaying());
    Click(Fingers);
    RunFor(2);
    EXPECT_TRUE(Actions().IsPlaying());
}

TEST_F(ActionsWindowTest, TheRoomFollows) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Choose(Elbow);
    room.sent.clear();
    Press(Controls()._actionStopToggle);
    ASSERT_EQ(room.sent.size(), 2u);
    EXPECT_EQ(room.sent[0].first, 6600);
    EXPECT_EQ(room.sent[1].first, 6500);

    room.OnReceived(200, {{"ActionID", std::string("A99")}});
    RunFor(1);
    EXPECT_FALSE(IsLoading());
    EXPECT_EQ(Shown(), PartsOf(Elbow));
    room.OnReceived(200, {{"ActionID", std::string(Fingers)}});
    RunFor(3);
    EXPECT_EQ(Shown(), PartsOf(Fingers));
    room.OnReceived(6600, {{"Status", false}});
    EXPECT_FALSE(Actions().IsPlaying());
    room.OnReceived(6700, {{"Status", false}});
    EXPECT_FALSE(Actions().IsLooping());
}

TEST_F(ActionsWindowTest, WhileNoneIsChosenAllInTheRoomReadSo) {
    FakeRoom& room = FakeRoom::Reach({FakeRoom::Described("Hand")});
    NetworkManager::Instance()->JoinRoom(room.rooms.front(), "");
    room.Answer();
    ASSERT_TRUE(WaitUntil([] { return !NetworkManager::Instance()->IsAwaitingWorkspace(); }));
    room.OnReceived(RoomActions::Mode.Key(), RoomActions::Mode.Named("Actions", true));
    RunFor(1);
    const SceneObject& noAction = Find<AnchoredRect>("NoAction").Object();
    EXPECT_TRUE(noAction.IsActive());
    const auto middle = [&] { return AreaOnScreen(noAction).Center().x; };
    for (const bool hasRights : {true, false}) {
        room.GiveRights(hasRights);
        RunFor(2);
        EXPECT_TRUE(noAction.IsActive());
        const Rect before =
            AreaOnScreen(Find<AnchoredRect>(hasRights ? "Actions/Window" : "MainMenu/Menu").Object());
        EXPECT_NEAR(middle(), (before.Right() + runtime->Screen().Size().x) / 2, 30);
    }
    room.OnReceived(RoomActions::ShowAction.Key(), RoomActions::ShowAction.Named(Elbow));
    EXPECT_TRUE(WaitUntil([&] { return !noAction.IsActive(); }));
}

TEST_F(BodyInterfaceTest, EachSystemOffersItsOwnActionsBesideOneThatIsNotOffered) {
    ActionDataIndexing actions;
    AnimationCategoriesIds names{
        {"First", "Second", "Third", "Fourth"}, {"Any"}, {"S01", "S10", "S03", "S09"}};
    for (std::int32_t i = 0; i < 4; ++i) {
        actions.DataNameID.push_back(Fingers);
        actions.DataCategory.push_back(i);
        actions.DataSubCategorie.push_back(i);
        actions.DataChildSubCategorie.push_back(0);
    }
    ServedContent content(Folder() / "other");
    content.AddBuilt();
    content.Add({.address = "Assets/Animations2021/AnimationsList.xml", .kind = "text"},
                ToXml(actions, "ItemsData"));
    content.Add({.address = "Assets/AnimationCategoriesIds.xml", .kind = "text"},
                ToXml(names, "AnimationCategoriesIds"));
    content.Publish(1);
    KeepContent(Folder() / "other");
    OpenBody();
    SwitchTo("Actions");

    const auto window = CanvasUIReferencesHolder::s_Instance()->_ActionsPanel->Object().Get<ActionsPanel>();
    const auto firstGroup = [&] {
        RunFor(0.1f);
        return window->_actionSubCategoriesHolder->Object().FindInChildren<Label>()->Text();
    };
    for (const auto& [system, group] : {std::pair("S03", "Third"), {"S09", "Fourth"}, {"S01", "First"}}) {
        ActionsUIManager::Instance()->ShowCategory(system);
        EXPECT_EQ(firstGroup(), group) << system;
    }
    ActionsUIManager::Instance()->ShowCategory("S10");
    EXPECT_EQ(firstGroup(), "First") << "nothing follows";
}

TEST_F(ActionsWindowTest, APartOfItsOwnCanBeSelected) {
    const std::string id = *PartsOf(Elbow).begin();
    bool isThere = false;
    Actions().SpawnActionPart(id, [&] { isThere = true; });
    ASSERT_TRUE(WaitUntil([&] { return isThere; }));
    const Handle<SceneObject> part = *Actions()._SpawnedActionPartsObjects().Find(id);
    EXPECT_TRUE(part->Get<MeshCollider>());
    EXPECT_TRUE(part->Get<ISelectable>());
    Choose(Elbow); // with the others
    EXPECT_EQ(Shown(), PartsOf(Elbow));
    Actions().DeleteActions(true);
    EXPECT_TRUE(Shown().empty());
}

TEST_F(BodyInterfaceTest, WhoMayActFollowsSomebodyOutOfTheRegionsOfTheBody) {
    OpenBody();
    FakeRoom::EnterAsMaster();
    AnatomyModule& module = *AnatomyModule::Instance();
    const std::pair<const char*, bool> steps[] = {
        {"Systems", false}, {"Topographic", true}, {"Topographic", false}, {"Systems", true}};
    for (const auto& [function, isOn] : steps) {
        module.FollowFunction(function, isOn);
        RunFor(1);
    }
    EXPECT_EQ(module.Function(), "Systems");
}

TEST_F(BodyInterfaceTest, WhoLeavesAFunctionWithoutAChoiceFindsTheBodyAgain) {
    OpenBody();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const auto isOn = [](const char* function) { return (*Menu()._LeftPanelToggles.Find(function))->IsOn(); };
    for (const char* before : {"Systems", "Regional"}) {
        SwitchTo(before);
        for (const char* function : {"Actions", "Microscopic", "Diagram"}) {
            SwitchTo(function);
            ASSERT_TRUE(AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty()) << function;
            room.sent.clear();
            Switch(function, false);
            RunFor(2);
            EXPECT_FALSE(AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty()) << function;
            EXPECT_TRUE(isOn(before)) << function;
            const auto isTold = [&](const auto& sent) {
                const std::string* mode = AllStateactions::Find<std::string>(sent.second, "Mode");
                return mode && *mode == before && *AllStateactions::Find<bool>(sent.second, "Value");
            };
            EXPECT_TRUE(std::ranges::any_of(room.sent, isTold)) << function;
        }
    }
}

TEST_F(BodyInterfaceTest, WhoHadClosedTheWindowOfTheBodyFindsItClosedAgain) {
    OpenBody();
    const AnatomyModule& module = *AnatomyModule::Instance();
    for (const char* before : {"Topographic", "Regional", "Systems"}) {
        SwitchTo(before);
        Switch(before, false);
        for (const char* function : {"Microscopic", "Diagram"}) {
            SwitchTo(function);
            Switch(function, false);
            RunFor(2);
            EXPECT_EQ(module.Function(), "") << before << " before " << function;
            EXPECT_EQ(module.ModelMode(), ModelModes::Model);
            EXPECT_FALSE(AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty()) << function;
        }
    }
}

TEST_F(ActionsWindowTest, AChosenOneStaysWithoutItsWindow) {
    Choose(Elbow);
    Switch("Actions", false);
    RunFor(2);
    EXPECT_EQ(Shown(), PartsOf(Elbow));
}
