/*
 * Plays a user with a headset in the anatomy module and checks where the windows, the body and its
 * parts then stand. The fixture opens the lobby for the headset product, gives the runtime a
 * scripted headset and only then enters the module. A test changes what that headset reports, lets
 * frames run, and reads the outcome as an angle from the line of sight, a world position or a ray
 * from the eyes. How long the frames run is part of several checks: soon after a move a window may
 * still have to stand where it was, and a second later it must have followed.
 */
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "core/ModuleSwitch.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/ScriptedHeadset.h"
#include "interaction/diagram/DiagramManager.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/BonePartDemo.h"
#include "interaction/selection/FoundParts.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "ui/headset/KeyboardManager.h"

#include <algorithm>

using namespace Brantor::Anatomy;
using namespace Engine;
using Panel = CanvasUIReferencesHolder::Panel;

namespace {

// Ids as the spawned objects carry them. The search and the diagram know the same part without the
// leading letter, so tests for those cut it off with substr(1), which gives 01710190 for the
// first.
constexpr const char *RightFemur = "N01710190", *LeftFemur = "N01720190";

/// The windows that stand around a user with a headset.
class HeadsetWindowsTest : public BodyInterfaceTest {
protected:
    void SetUp() override {
        OpenLobby({.product = Brantor::ProductType::vr_windows, .service = "none"});
        auto source = std::make_unique<ScriptedHeadset>();
        // The plain pointer has to be taken before the move, which leaves source empty. The
        // runtime owns the headset from then on, so nothing here deletes it.
        headset = source.get();
        runtime->Headset().Add(std::move(source));
        EnterAnatomy();
        RunFor(1);
    }
    static const CanvasUIReferencesHolder& Windows() { return *CanvasUIReferencesHolder::s_Instance(); }
    static bool IsSeen(const Panel& window) { return window->IsPanelActive(); }
    static Engine::Transform& Model() { return AnatomyModule::Instance()->_ModelHolder->Transform(); }
    // The handle is empty as long as the part is not spawned, which is why tests wait for it to
    // become true before they use it.
    static Handle<SceneObject> Part(const char* id) {
        return AnatomyDataManager::Instance()->SpawnedObject(id);
    }
    void ShowSkeleton() {
        Switch("Systems", true);
        SystemsManager::Instance()->EnableSystem(true, "S01", {});
        // Both conditions are needed: one bone may be there while others still load, and callers
        // go on to use the left femur and other parts without a wait of their own.
        ASSERT_TRUE(WaitUntil([] { return Part(RightFemur) && !IsLoading(); }));
        RunFor(1);
    }
    static WorkSpaceSceneManager& Scenes() { return *WorkSpaceSceneManager::Instance(); }
    /// On the floor; degrees to the right.
    void Walk(const Vector2& place, float looks) {
        // The pose is in the space of the rig, not of the world, and is set in one jump. The y of
        // place becomes the forward z, so Walk({0, 1.6f}, 0) puts the head at (0, 1.6, 1.6). The
        // height goes back to 1.6 each time, which would undo a test's own change to it.
        headset->report.head = {{place.x, 1.6f, place.y}, FromEuler({0, looks, 0})};
        RunFor(0.2f);
    }
    // The parent is what gets moved about to place a window, so its position counts and not that
    // of the panel.
    static Vector3 PlaceOf(const Panel& window) { return window->Transform().Parent()->Position(); }
    static Vector3 Eyes() { return Brantor::Session::Current().PlayerCamera()->Transform().Position(); }
    /// At that share of its size.
    bool IsSeenAt(const Panel& window, const Vector2& share) {
        const AnchoredRect& place = *AsRect(&window->Transform());
        const Rect area = place.LocalRect();
        // A share of {0.5, 0.5} is the middle of the window, and {0.2, 0.5} lies a fifth of the
        // width in from the side where the rect begins.
        const Vector3 point = place.PointToWorld({area.Position() + area.Size() * share, 0});
        const auto hits = runtime->Pointing().HitsAt(Ray{Eyes(), point - Eyes()});
        // Only the first hit counts, so something else in front of that point makes this false. A
        // hit on a child, such as a button, counts as the window.
        return !hits.empty() && hits.front().object->Transform().IsWithin(place);
    }
    /// How far to the right of where he looks one is seen, in degrees.
    static float Aside(const Vector3& place) {
        // In the camera's own space x is to the right and z ahead, so a point at (1, 0, 1) gives
        // 45, one to the left is negative and one straight behind comes near 180 or -180. Height
        // plays no part.
        const Vector3 seen = Brantor::Session::Current().PlayerCamera()->Transform().PointToLocal(place);
        return glm::degrees(std::atan2(seen.x, seen.z));
    }

    // Owned by the runtime. Tests write to its report, and the change takes effect in the frames
    // that run afterwards.
    ScriptedHeadset* headset = nullptr;
};

} // namespace

TEST_F(HeadsetWindowsTest, AViewHasTheMenusPlaceUntilItsOwnButtonClosesIt) {
    // The panels are looked up inside the test because they can be reached only once SetUp has
    // entered the module.
    const struct {
        const char *function, *close;
        Panel window;
        ModelModes mode;
    } cases[] = {
        {"Actions", "ActionsPlace/Actions/Window/Header/I0005", Windows()._ActionsPanel, ModelModes::Action},
        {"Diagram", "DiagramPlace/Diagram/Tree/Header/I0005", Windows()._DiagramPanel, ModelModes::Diagram},
    };
    for (const auto& [function, close, window, mode] : cases) {
        SCOPED_TRACE(function);
        Switch(function, true);
        RunFor(1);
        EXPECT_TRUE(IsSeen(window));
        EXPECT_FALSE(IsSeen(Windows()._MainMenuPanel));
        EXPECT_EQ(AnatomyModule::Instance()->ModelMode(), mode);
        // The window is closed by the button in its own header and not by the menu's toggle, so
        // the checks below show that toggle, model mode and main menu all follow. The second case
        // also relies on this, as it starts from the main menu again.
        Press(close);
        EXPECT_FALSE(IsSeen(window));
        EXPECT_TRUE(IsSeen(Windows()._MainMenuPanel));
        EXPECT_FALSE((*Menu()._LeftPanelToggles.Find(function))->IsOn());
        EXPECT_EQ(AnatomyModule::Instance()->ModelMode(), ModelModes::None);
    }
}

TEST_F(HeadsetWindowsTest, TheSearchIsClosedByItsOwnButton) {
    EXPECT_FALSE(Windows()._SearchPanel->Object().IsActive());
    Windows()._SearchPanel->SetPanelActive(true, true); // as the tools do
    RunFor(0.5f);
    Press("OnHand/HandPanels/Search/I0005");
    EXPECT_FALSE(IsSeen(Windows()._SearchPanel));
}

TEST_F(HeadsetWindowsTest, APartThatWasFoundShowsItselfBeforeTheEyes) {
    ShowSkeleton();
    // Noted while the skeleton still stands, since the system is switched off next and the part
    // has to come back through the search. It is a local position, so it holds wherever the model
    // itself is.
    const Vector3 home = Part(RightFemur)->Transform().LocalPosition();
    SystemsManager::Instance()->EnableSystem(false, "S01");
    FoundParts::Instance()->SearchListener(std::string(RightFemur).substr(1), true);
    ASSERT_TRUE(WaitUntil([] { return bool(Part(RightFemur)); }));
    const Engine::Transform& eyes = Brantor::Session::Current().PlayerCamera()->Transform();
    RunFor(1);
    // The two waits belong together: a second after it is found the part must be half a unit
    // straight ahead of the eyes, and two seconds later back at home.
    EXPECT_LT(glm::distance(Part(RightFemur)->Transform().Position(), eyes.PointToWorld({0, 0, 0.5f})),
              0.01f);
    RunFor(2);
    EXPECT_LT(glm::distance(Part(RightFemur)->Transform().LocalPosition(), home), 1e-4f);
}

TEST_F(HeadsetWindowsTest, APartOfTheDiagramComesBeforeTheEyes) {
    const Vector3 home = Model().Position();
    Switch("Diagram", true);
    RunFor(1);
    const Handle<DiagramManager> diagram = DiagramManager::s_Instance();
    const std::string item = std::string(RightFemur).substr(1);
    // The series that holds the part is not known beforehand, so all are searched. If none has it,
    // nothing is shown and the wait below fails.
    for (Diagram::Series& series : diagram->Tree().series) {
        const auto node = std::ranges::find(series.dataList, item, &Diagram::Data::id);
        if (node != series.dataList.end())
            diagram->ShowItem(*node);
    }
    ASSERT_TRUE(WaitUntil([] { return Part(RightFemur) && !IsLoading(); }));

    const Handle<Engine::Transform> bar = Menu()._Canvas->Transform().Find("OnHand/HandPanels/Bar");
    // The tools cannot be chosen while the diagram shows its part; the end of the test checks that
    // closing the diagram gives them back.
    EXPECT_FALSE(bar->Find("Tools")->Object().Get<Toggle>()->IsInteractable());

    const HeadsetRig& user = *HeadsetRig::Current();
    const Vector3 middle = BoundsOf(*Part(RightFemur)).Center();
    // InWorld takes the reported head from the rig's space into the world, and the inverse
    // rotation turns the difference into the rig's axes. So x is sideways, y is height and z is
    // the distance ahead, which must lie between 0.5 and 1.5.
    const Vector3 fromEyes = glm::inverse(user.Transform().Rotation()) *
                             (middle - user.InWorld(runtime->Headset().Now().head).position);
    EXPECT_NEAR(fromEyes.x, 0, 0.15f);
    EXPECT_NEAR(fromEyes.y, 0, 0.1f);
    EXPECT_GT(fromEyes.z, 0.5f);
    EXPECT_LT(fromEyes.z, 1.5f);

    Switch("Diagram", false);
    RunFor(1);
    // Compared exactly: the model has to be back at the very position it had, not merely near it.
    EXPECT_EQ(Model().Position(), home);
    EXPECT_TRUE(bar->Find("Tools")->Object().Get<Toggle>()->IsInteractable());
}

TEST_F(HeadsetWindowsTest, ScenesStandInThePlaceOfTheOpenWindow) {
    ShowSkeleton();
    Switch("Scenes", true);
    RunFor(0.5f);
    EXPECT_TRUE(IsSeen(Windows()._ScenesPanel));
    EXPECT_FALSE(IsSeen(Windows()._SystemsPanel));
    EXPECT_TRUE(Part(RightFemur)->IsActive()) << "what is to be saved goes";
    Press("ScenesPlace/Scenes/Header/I0005");
    EXPECT_FALSE(IsSeen(Windows()._ScenesPanel));
    // Closing the scenes must bring back the window they replaced, not the main menu.
    EXPECT_TRUE(IsSeen(Windows()._SystemsPanel));
}

TEST_F(HeadsetWindowsTest, WindowsComeAlongWithWhoeverWalksToTheBody) {
    ShowSkeleton();
    const Vector3 systems = PlaceOf(Windows()._SystemsPanel);
    Walk({0, 0.4f}, 0);
    SelectionController::Select(RightFemur);
    EXPECT_EQ(PlaceOf(Windows()._SystemsPanel), systems) << "after a step they stay";
    Walk({0.8f, 0}, 0);
    RunFor(1);
    EXPECT_EQ(PlaceOf(Windows()._SystemsPanel), systems) << "and where he still reads them";
    Walk({0, 1.6f}, 0);
    SelectionController::Select(LeftFemur); // the window of the part is open
    EXPECT_NEAR(Aside(PlaceOf(Windows()._PartToolsPanel)), 30, 3);
    const Vector3 body = Model().Position();
    // FromWorld gives the body's place in the rig's space, the one Walk uses, and 1 more is just
    // beyond it. With the body at z = 2 the user would stand at 3, and turning by 180 makes him
    // face it from the back.
    const float behind = HeadsetRig::Current()->FromWorld({body, {1, 0, 0, 0}}).position.z + 1;
    Walk({0, behind}, 180);
    Switch("Regional", true);
    EXPECT_NEAR(Aside(PlaceOf(Windows()._RegionalPanel)), -57, 3);
    RegionalManager::Instance()->RegionalsListener("01Shoulder", false);
    ASSERT_TRUE(WaitUntil([] { return !IsLoading(); }));
    RunFor(2);
    EXPECT_NEAR(Aside(BoundsOf(*Part("N01620020")).Center()), 0, 15) << "what is chosen comes before him";

    Walk({1.2f, behind}, -130);
    // The regional window is already open here, so the choice alone has to bring the part before
    // him, without the help of a window that opens.
    RegionalManager::Instance()->RegionalsListener("01SkullFront", false);
    ASSERT_TRUE(WaitUntil([] { return !IsLoading(); }));
    RunFor(2);
    EXPECT_NEAR(Aside(BoundsOf(*Part("N01130010")).Center()), 0, 15) << "also when its window was open";

    const Vector2 pastTheWindow(1.2f, behind - 2);
    Walk(pastTheWindow, -30);
    // Adding 57 gives the distance from the usual angle of -57, so a window at -100 is 43 off.
    // Walk runs only 0.2 seconds, so the window has not yet followed.
    EXPECT_GT(std::abs(Aside(PlaceOf(Windows()._RegionalPanel)) + 57), 20);
    Walk(pastTheWindow, 40);
    // The window gets its time to move while he looks 40 degrees to the right. Found at -57 once
    // he looks to -30 again, it cannot have been placed by the direction of his gaze.
    RunFor(1);
    Walk(pastTheWindow, -30);
    EXPECT_NEAR(Aside(PlaceOf(Windows()._RegionalPanel)), -57, 5)
        << "nobody reads it from behind, and it stands beside what is seen, wherever he looked meanwhile";
}

TEST_F(HeadsetWindowsTest, NoWindowStaysEdgeOnBesideTheUser) {
    ShowSkeleton();
    SelectionController::Select(RightFemur);
    const Panel windows[] = {Windows()._SystemsPanel, Windows()._PartToolsPanel};
    const Vector3 start = PlaceOf(windows[0]);
    Walk({0.2f, 0.4f}, 0);
    RunFor(2);
    EXPECT_EQ(PlaceOf(windows[0]), start) << "he only leans";
    for (const float way : {0.8f, 1.4f, 2.0f}) { // up to the body
        Walk({0, way}, 0);
        RunFor(1);
        // Both windows must keep within 50 degrees of straight ahead at each stop, though he walks
        // 0.6 further every time.
        for (const Panel& window : windows)
            EXPECT_LT(std::abs(Aside(PlaceOf(window))), 50) << way;
    }
    for (const Vector2& place : {Vector2(0, 1), {0.9f, 1.3f}, {0, 0.4f}, {-0.9f, 0.4f}}) {
        SCOPED_TRACE(testing::Message() << place.x << " " << place.y);
        Walk(place, 0);
        RunFor(1);
        const Vector3 eyes = Brantor::Session::Current().PlayerCamera()->Transform().Position();
        for (const Panel& window : windows) {
            ASSERT_TRUE(IsSeen(window));
            const Vector3 way = glm::normalize(PlaceOf(window) - eyes);
            // The z axis of a window points away from its reader. The product is 1 when it is seen
            // squarely, 0 when edge-on and negative from behind, so more than 0.5 means turned by
            // less than 60 degrees.
            EXPECT_GT(glm::dot(window->Transform().Rotation() * Vector3(0, 0, 1), way), 0.5f);
        }
    }
}

TEST_F(HeadsetWindowsTest, NoWindowStaysBehindTheBody) {
    ShowSkeleton();
    SelectionController::Select(RightFemur);
    const Panel windows[] = {Windows()._SystemsPanel, Windows()._PartToolsPanel};
    // The order matters: the windows begin each step where the one before has left them.
    const struct {
        Vector2 place;
        float looks;
    } steps[] = {{{0, 2.4f}, 0}, {{0.65f, 2.8f}, -90}, {{0.35f, 2.4f}, -30}, {{-0.4f, 3.2f}, 140}};
    for (const auto& [place, looks] : steps) {
        SCOPED_TRACE(testing::Message() << place.x << " " << place.y);
        Walk(place, looks);
        RunFor(1);
        for (const Panel& window : windows) {
            ASSERT_TRUE(IsSeen(window));
            // Nine points are tried on each window, a fifth in from the edges, so a body that
            // covers only one side of it is noticed too.
            for (const float x : {0.2f, 0.5f, 0.8f}) {
                for (const float y : {0.2f, 0.5f, 0.8f})
                    EXPECT_TRUE(IsSeenAt(window, {x, y})) << window->Object().Name() << " " << x << " " << y;
            }
        }
    }
}

TEST_F(HeadsetWindowsTest, TheSystemsStandBesideWhatAHandHasTakenOut) {
    ShowSkeleton();
    Engine::Transform& list = *Windows()._SystemsPanel->Transform().Parent();
    BonePartDemo& bone = *Part(LeftFemur)->Get<BonePartDemo>();
    SelectionController::Select(LeftFemur);
    SceneObject& hand = Scene().Create("Hand");
    const auto isSeen = [&] {
        const Vector3 way = BoundsOf(bone.Object()).Center() - Eyes();
        // No hit at all is allowed on the ray towards the middle of the bone, so a window on that
        // line is enough to make this false. The bone is measured anew at each call.
        return runtime->Pointing().HitsAt(Ray{Eyes(), way}).empty();
    };
    // The list is tried at two homes, the one it was given and one turned 20 degrees to the left,
    // since it has to come back to wherever it stood and not to a fixed place.
    const Vector3 made = list.LocalPosition(), carried = FromEuler({0, -20, 0}) * made;
    for (const Vector3& home : {made, carried}) {
        list.SetLocalPosition(home);
        RunFor(0.1f);
        EXPECT_EQ(list.LocalPosition(), home);
        const Vector3 way = list.Position() - Eyes();
        const auto carryTo = [&](const Vector3& place) {
            // The hand moves by what the middle of the bone still lacks: with the middle at x = 1
            // and the place at x = 3 it goes 2 to the right. This works only while the bone is
            // held and follows the hand.
            hand.Transform().SetPosition(hand.Transform().Position() + place -
                                         BoundsOf(bone.Object()).Center());
            RunFor(0.1f);
        };
        bone.OnGrab(hand.Transform());
        // At 0.7 of the way the bone is nearer than the list, so the list may stay. At 2.0 it is
        // twice as far away and right behind the list, which has to step aside.
        carryTo(Eyes() + 0.7f * way);
        EXPECT_EQ(list.LocalPosition(), home) << "it hides nothing of that";
        carryTo(Eyes() + 2.0f * way);
        bone.OnGrabRelease();
        RunFor(0.1f);
        EXPECT_TRUE(isSeen());
        // Both directions are taken from the origin of the list's parent. The cosine of 20 degrees
        // is about 0.94, so 0.93 leaves a little room, up to some 21.6 degrees.
        EXPECT_GT(glm::dot(glm::normalize(list.LocalPosition()), glm::normalize(home)), 0.93f)
            << "at most 20 degrees further, so that he still sees it";
        bone.ResetPartTransfrom();
        RunFor(1);
        EXPECT_LT(glm::distance(list.LocalPosition(), home), 1e-4f);
    }
    // With nothing selected and no hand on the bone, the list must make way for the move alone.
    PartToolsManager::s_SelectionController()->DeselectAllParts();
    bone.PartMoveListener(Eyes() + 2.0f * (list.Position() - Eyes()), Quaternion(1, 0, 0, 0), 0, false);
    RunFor(0.5f);
    EXPECT_TRUE(isSeen()) << "somebody else has put it there";
}

TEST_F(HeadsetWindowsTest, WindowsComeAlongWithWhoeverStepsBackFromTheBody) {
    ShowSkeleton();
    Walk({0, 1.4f}, 0);
    SelectionController::Select(RightFemur);
    const Vector3 beside = PlaceOf(Windows()._PartToolsPanel);
    for (const auto& [place, looks] : {std::pair(Vector2(0, 1.1f), 0.0f), {{0.2f, 1.3f}, 70.0f}}) {
        Walk(place, looks);
        RunFor(2);
        EXPECT_EQ(PlaceOf(Windows()._PartToolsPanel), beside) << "he only leans and looks around";
    }
    // The 0.2 seconds within Walk are too short for the window to follow; the second after the
    // next check is what brings it along.
    Walk({0, 0}, 0);
    EXPECT_EQ(PlaceOf(Windows()._PartToolsPanel), beside) << "he may go on";
    RunFor(1);
    const Vector3 eyes = Brantor::Session::Current().PlayerCamera()->Transform().Position();
    EXPECT_LT(glm::distance(PlaceOf(Windows()._PartToolsPanel), eyes), 1.1f);
    EXPECT_NEAR(Aside(PlaceOf(Windows()._PartToolsPanel)), 30, 3);
}

TEST_F(HeadsetWindowsTest, WhatOpensStandsWhereTheUserLooks) {
    // Angles and distance are noted as they are after the first entry, and the same values are
    // expected after each new start, wherever the user has gone.
    const float menu = Aside(PlaceOf(Windows()._MainMenuPanel)), body = Aside(Model().Position());
    const Vector3 place = Model().Position();
    const auto distance = [] {
        return glm::distance(HeadsetRig::Current()->Eyes()->Transform().Position(), Model().Position());
    };
    const float away = distance();
    Walk({1, 3}, 130);
    Brantor::ModuleSwitch::Current().Close(Brantor::AppModule::Anatomy);
    WaitForLobby();
    RunFor(1);
    const auto& roots = Scene().Roots();
    const auto lobby = std::ranges::find(roots, "LobbyCanvas",
                                         [](const Engine::Transform* root) { return root->Object().Name(); });
    ASSERT_NE(lobby, roots.end());
    EXPECT_NEAR(Aside((*lobby)->Position()), 0, 1);
    EnterAnatomy();
    RunFor(1);
    EXPECT_NEAR(Aside(PlaceOf(Windows()._MainMenuPanel)), menu, 1);
    EXPECT_NEAR(Aside(Model().Position()), body, 1);
    EXPECT_NEAR(distance(), away, 0.01f);
    // The distance and angle are as before and the body has not moved in the world, so it is the
    // rig that was placed anew around the user's head.
    EXPECT_EQ(Model().Position(), place) << "as for all in a room";
    Walk({1, 3}, 0);
    RunFor(1);
    // Turning the head from 130 back to 0 makes all that stands still appear 130 degrees further
    // to the right.
    EXPECT_NEAR(Aside(Model().Position()), body + 130, 1) << "it stays there";
    headset->report.isWorn = headset->report.isTracked = false;
    RunFor(1);
    headset->report.isWorn = true; // and sees a moment later where it is
    RunFor(0.5f);
    // No frame runs between this line and the new pose that Walk sets, so the first tracked frame
    // already shows the new place. Half a second worn but untracked came before, and the old pose
    // from then must not decide where things stand.
    headset->report.isTracked = true;
    Walk({2, 1}, 60);
    RunFor(1);
    EXPECT_NEAR(Aside(Model().Position()), body, 1) << "put on elsewhere";
    EXPECT_NEAR(Aside(PlaceOf(Windows()._MainMenuPanel)), menu, 1);
}

TEST_F(HeadsetWindowsTest, WhatOpensIsAtTheHeightOfTheEyes) {
    constexpr float Chair = 0.45f;
    const float height = PlaceOf(Windows()._MainMenuPanel).y;
    // Changed directly because Walk would put the head back at 1.6. Sitting down alone leaves the
    // window at its height; only the next one that opens brings it down by 0.45.
    headset->report.head.position.y -= Chair;
    RunFor(1);
    EXPECT_EQ(PlaceOf(Windows()._MainMenuPanel).y, height);
    Brantor::Anatomy::AnatomyModule::Instance()->FunctionsListener("Regional", true);
    RunFor(1);
    EXPECT_NEAR(PlaceOf(Windows()._MainMenuPanel).y, height - Chair, 0.01f);
}

TEST_F(HeadsetWindowsTest, ASceneOutOfSightComesBeforeTheUser) {
    ShowSkeleton();
    const Matrix4 before = Model().WorldMatrix();
    Scenes().SaveAsScene("Body", WorkSpaceSceneManager::SaveAs::New, {});
    ASSERT_TRUE(WaitUntil([] { return Scenes().IsLocal("Body") && !IsLoading(); }));
    Walk({0, 5}, 0); // past it
    EXPECT_GT(std::abs(Aside(Model().Position())), 170);
    // The call only starts the loading and its result is not looked at, so the wait below needs
    // both the scene and its parts to be finished.
    ASSERT_TRUE(Scenes().LoadScene("Body", [](const Result<>&) {}));
    ASSERT_TRUE(WaitUntil([] { return !Scenes()._isLoading() && !IsLoading(); }));
    EXPECT_NEAR(Aside(Model().Position()), 0, 3);
    // The body is ahead again with exactly the matrix it had, so the user's rig was moved and not
    // the model.
    EXPECT_EQ(Model().WorldMatrix(), before);
    EXPECT_LT(std::abs(Aside(PlaceOf(Windows()._MainMenuPanel))), 90);
}

TEST_F(HeadsetWindowsTest, AWorkspaceComesBackAsHandsHaveLeftIt) {
    ShowSkeleton();
    const Vector3 raised = Model().Position() + Vector3(0, 0.3f, 0), large(1.5f);
    Model().SetPosition(raised);
    Model().SetLocalScale(large);
    SceneObject& hand = Scene().Create("Hand");
    Part(LeftFemur)->Get<BonePartDemo>()->OnGrab(hand.Transform());
    // The bone is already held, so it goes along with the hand. Its position is noted only after
    // the release, as that is what the scene has to keep.
    hand.Transform().SetPosition({0.5f, 0, 0});
    Part(LeftFemur)->Get<BonePartDemo>()->OnGrabRelease();
    const Vector3 pulledOut = Part(LeftFemur)->Transform().Position();
    Scenes().SaveAsScene("By hand", WorkSpaceSceneManager::SaveAs::New, {});
    ASSERT_TRUE(WaitUntil([] { return Scenes().IsLocal("By hand") && !IsLoading(); }));

    Switch("Systems", false);
    // Moves the model away from the saved place, so that the raised position has to come from the
    // scene.
    Model().SetPosition({0, 0, 0});
    RunFor(1);
    Switch("Scenes", true);
    // The list fills some time after its window opens. Its entries are named after the scenes,
    // which is how the press below finds this one.
    ASSERT_TRUE(WaitUntil(
        [] { return !Find<AnchoredRect>("ScenesPlace/Scenes/SceneList/Scroll/Items").Children().empty(); }));
    Press("ScenesPlace/Scenes/SceneList/Scroll/Items/By hand");
    ASSERT_TRUE(WaitUntil([] { return Part(LeftFemur) && !IsLoading(); }));
    RunFor(1);

    EXPECT_LT(glm::distance(Model().Position(), raised), 1e-3f);
    EXPECT_LT(glm::distance(Model().LocalScale(), large), 1e-3f);
    EXPECT_LT(glm::distance(Part(LeftFemur)->Transform().Position(), pulledOut), 1e-2f);
    // The scene was saved with the systems open, so loading it must open them again and close the
    // list of scenes it was chosen from.
    EXPECT_TRUE(IsSeen(Windows()._SystemsPanel));
    EXPECT_FALSE(IsSeen(Windows()._ScenesPanel));
}

TEST_F(HeadsetWindowsTest, APartOfSeveralCanBePointedOut) {
    ShowSkeleton();
    // Has to come before the two selections, so that the second bone joins the first instead of
    // replacing it.
    PartToolsManager::s_Instance()->SwitchMultiSelection(true);
    SelectionController::Select(RightFemur);
    SelectionController::Select(LeftFemur);
    PartToolsManager::s_SelectionController()->list.PointOut(LeftFemur, true);
    RunFor(0.5f); // without an error in any frame
    EXPECT_TRUE(*PartToolsManager::s_SelectionController()->list.Parts().Find(LeftFemur));
}

TEST_F(HeadsetWindowsTest, TheKeyboardGoesWithTheDialogueItTypesInto) {
    ShowSkeleton();
    Switch("Scenes", true);
    RunFor(0.5f);
    Press("ScenesPlace/Scenes/SceneList/SaveAs");
    EXPECT_TRUE(KeyboardManager::instance()->IsActive());
    // Cancelling the dialogue has to put the keyboard away as well, though the scenes window
    // beneath was not closed.
    Answer("Cancel");
    RunFor(0.5f);
    EXPECT_FALSE(KeyboardManager::instance()->IsActive());
}
