/*
 * These tests play a user in a headset: they write hand poses, button values and hand shapes into
 * a scripted report, let time run so that the program reads it, and then look at the tools. Marks
 * and lines are checked in the tools' saved data and in the meshes that are seen, cuts by the
 * plane each bone's mesh carries. The fixture enters with the headset on, shows the bones and
 * switches the tools on, and its helpers open a tool from the list, move a hand and press its
 * button. Many tests then disturb the result by a reset, a saved scene, another mode or a room's
 * message, and expect the same state again.
 */
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/ScriptedHeadset.h"
#include "interaction/panels/VrOnHandUiPanelsController.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/BonePartDemo.h"
#include "multiuser/bus/RoomActions.h"
#include "scenes/RoomWorkspace.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tests/WearHeadset.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools/PaintTool.h"
#include "tools/SliceDissolveVR.h"
#include "tools/Spawner.h"
#include "tools/Video360CaptureController.h"
#include "tools_ui/ToolsUIManager.h"

#include <functional>
#include <limits>
#include <map>

using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Engine;

namespace {

// One bone high in the body and one low, so that a level cut between them takes the first and
// leaves the second.
constexpr const char *Femur = "N01710190", *Mandible = "N01130010";

/// The skeleton before a user with a headset, who has the tools in the right hand and their list on the left.
class ToolsInHeadsetTest : public BodyInterfaceTest {
protected:
    // The headset is put on in the lobby, before the anatomy is entered, so the workspace starts
    // with it.
    void SetUp() override {
        OpenLobby({.product = Brantor::ProductType::vr_windows, .service = "none"});
        headset = WearHeadset(*runtime);
        EnterAnatomy();
        ShowBones();
        Switch("Tools", true);
        RunFor(0.5f);
    }
    // Also called later in tests, after a reset or when the system was switched off. It returns
    // only when the femur is spawned and nothing is loading, since the helpers below use the part
    // without a check.
    void ShowBones() {
        Switch("Systems", true);
        SystemsManager::Instance()->EnableSystem(true, "S01");
        ASSERT_TRUE(
            WaitUntil([] { return AnatomyDataManager::Instance()->SpawnedObject(Femur) && !IsLoading(); }));
        RunFor(1);
    }
    void Save(const std::string& name) {
        WorkSpaceSceneManager::Instance()->SaveAsScene(name, WorkSpaceSceneManager::SaveAs::New, {});
        RunFor(0.5f);
    }
    // The return value and the callback are checked separately. A failed result leaves isThere
    // false, so the wait runs out and the test fails.
    void Load(const std::string& name) {
        bool isThere = false;
        EXPECT_TRUE(WorkSpaceSceneManager::Instance()->LoadScene(
            name, [&](const Result<>& result) { isThere = bool(result); }));
        ASSERT_TRUE(WaitUntil([&] { return isThere; }));
        RunFor(2);
    }
    static GenericToolsManager& Hub() { return *GenericToolsManager::s_Instance(); }
    static ToolsUIManager& List() { return *Runtime::Current().Single<ToolsUIManager>(); }
    static SceneObject& Part(const char* id) { return *AnatomyDataManager::Instance()->SpawnedObject(id); }
    static Engine::Transform& Model() { return AnatomyModule::Instance()->_ModelHolder->Transform(); }
    // Empty when nothing cuts the part.
    static CutRef CutOf(const char* id) { return Part(id).FindInChildren<MeshRenderer>()->Cut(); }
    // The plane is a normal and an offset, so the product with (point, 1) is negative on the side
    // that is cut off. For a normal of (0, -1, 0) through height 1.2 the plane is (0, -1, 0, 1.2):
    // a middle at 1.5 gives -0.3 and is away, one at 0.5 gives 0.7 and stays. Without a cut the
    // answer is false.
    static bool IsAway(const char* id) { // its middle
        const CutRef cut = CutOf(id);
        const MeshPlace place = Part(id).Get<MeshRenderer>()->Place();
        return cut && glm::dot(cut->InWorld(), place.toWorld * Vector4(place.extent.Center(), 1)) < 0;
    }

    // Goes through the tool's entry in the list, as a user would, and not straight to the manager.
    void Open(ToolsIds tool) {
        List().GetUITool(tool)->ToggleTool(true);
        RunFor(0.5f);
    }
    // The place is given in the world, but the report holds poses as the headset tracks them,
    // hence FromWorld. By default the hand looks along -z, towards the body from its front.
    void Move(const Vector3& place, const Quaternion& turn = LookAlong({0, 0, -1}),
              HandSide side = HandSide::Right) {
        HandReport& hand = headset->report.HandAt(side);
        hand.aim = hand.grip = HeadsetRig::Current()->FromWorld({place, turn});
        RunFor(0.1f);
    }
    // Writes to whichever field button points at, so one assignment in a test turns every helper
    // from squeeze to trigger. The value stays until it is set again, which is how a hold lasts
    // over several moves.
    void Squeeze(float strength, HandSide side = HandSide::Right, float seconds = 0.1f) {
        headset->report.HandAt(side).*button = strength;
        RunFor(seconds);
    }
    /// From half a metre before a bone.
    void MarkFemur(HandSide side = HandSide::Right) {
        const Vector3 middle = BoundsOf(Part(Femur)).Center();
        // The middle of a bone's box needn't lie on the bone, so 21 presses sweep from 10 cm on
        // one side to 10 cm on the other. Some may miss, and tests therefore ask only for more
        // than 0 marks.
        for (int step = -10; step <= 10; ++step) {
            Move(middle + Vector3(float(step) * 0.01f, 0, 0.5f), LookAlong({0, 0, -1}), side);
            Squeeze(1, side);
            Squeeze(0, side);
        }
    }
    // A stroke counts once here, however many marks it has.
    std::size_t Marks() const {
        return Hub().Find<Spawner>()->GetToolArtifacts().size() +
               Hub().Find<Spawner>()->GetToolArtifactsGroups().size();
    }
    void Draw(HandSide side = HandSide::Right) {
        Move({0, 1.2f, 2.2f}, LookAlong({0, 0, -1}), side);
        Squeeze(1, side);
        for (int i = 1; i <= 30; ++i)
            Move({0.01f * float(i), 1.2f, 2.2f}, LookAlong({0, 0, -1}), side);
        Squeeze(0, side);
    }
    // Looks for the meshes under the tool's "Lines" object and not at the saved data: a hidden
    // line still counts in Lines() but has no mesh to be found here.
    static bool AreLinesSeen() {
        return !Hub()
                    .Find<PaintTool>()
                    ->Transform()
                    .Find("Lines")
                    ->Object()
                    .FindAllInChildren<MeshRenderer>()
                    .empty();
    }
    std::size_t Lines() const { return Hub().Find<PaintTool>()->GetLines().size(); }
    /// Holds the pane anywhere and brings it down from above the head; then half the body is away.
    void CarryPane(float down = 0.8f) {
        Move({0.2f, 1.2f, 2.2f});
        // The pane follows the hand's movement, not its place, so it can be held from anywhere. By
        // default the hand goes from 1.2 down to 0.4; with a down of 0 the pane is held but not
        // carried.
        Squeeze(1, HandSide::Right, 1);
        Move({0.2f, 1.2f - down, 2.2f});
        Squeeze(0);
    }

    ScriptedHeadset* headset = nullptr;
    float HandReport::* button = &HandReport::squeeze; // by which hands use a tool
};

} // namespace

TEST_F(ToolsInHeadsetTest, AHandMarksPaintsAndCuts) {
    Open(ToolsIds::Growth);
    MarkFemur();
    EXPECT_GT(Marks(), 0u);

    Open(ToolsIds::Paint);
    Draw();
    ASSERT_EQ(Lines(), 1u);
    const LineData line = Hub().Find<PaintTool>()->GetLines()[0];
    EXPECT_GT(line._LinePoints.size(), 20u);
    // Thirty steps of 0.01 give 0.3.
    EXPECT_NEAR(line._LinePoints.back().x - line._LinePoints.front().x, 0.3f, 0.02f);

    Open(ToolsIds::Dissolve);
    CarryPane(0);
    EXPECT_FALSE(IsAway(Mandible)) << "whole until the pane is carried";
    CarryPane();
    EXPECT_TRUE(IsAway(Mandible));
    EXPECT_FALSE(IsAway(Femur));
    // Hiding takes the cut off the parts but keeps the plane, so showing the tool restores it.
    // Clearing forgets the plane as well, and the pane must be carried down anew.
    Hub().ShowTool(ToolsIds::Dissolve, false);
    EXPECT_FALSE(CutOf(Mandible));
    Hub().ShowTool(ToolsIds::Dissolve, true);
    EXPECT_TRUE(IsAway(Mandible));
    Hub().ClearTool(ToolsIds::Dissolve);
    EXPECT_FALSE(CutOf(Mandible));
    CarryPane();
    EXPECT_TRUE(IsAway(Mandible)) << "it begins at its place again";
}

TEST_F(ToolsInHeadsetTest, TheTriggerDoesTheSameWhereItHasNoWindowToPress) {
    button = &HandReport::trigger;
    Open(ToolsIds::Growth);
    MarkFemur();
    EXPECT_GT(Marks(), 0u);
    // The trigger also selects parts, and while a tool is in use it must not do both.
    EXPECT_FALSE(PartToolsManager::s_SelectionController()->_SelectedObject());
    Open(ToolsIds::Dissolve);
    CarryPane();
    EXPECT_TRUE(IsAway(Mandible));

    Open(ToolsIds::Paint);
    Draw();
    ASSERT_EQ(Lines(), 1u);
    const Engine::Transform& list = *Menu()._CanvasUIReferencesHolder->_SystemsPanel->Transform().Parent();
    const Vector3 ahead = list.Rotation() * Vector3(0, 0, 1);
    // The hand stands 0.3 m before the list and points straight at it.
    Move(list.Position() - 0.3f * ahead, LookAlong(ahead));
    // Without this the last check would prove nothing, because the hand might simply be pointing
    // past the list.
    ASSERT_TRUE(Hub().ToolHand()->Object().Get<TrackedHand>()->InterfaceHit());
    Squeeze(1);
    // The trigger is held and moved as for a line, but over a window it belongs to the window, so
    // the one line drawn before stays the only one.
    Move(list.Position() - 0.3f * ahead + Vector3(0, 0.05f, 0), LookAlong(ahead));
    Squeeze(0);
    EXPECT_EQ(Lines(), 1u);
}

TEST_F(ToolsInHeadsetTest, APartThatItsViewCutsStaysCut) {
    PartState& femur = *AnatomyDataManager::Instance()->GetPartState(Femur);
    const auto height = [] { return BoundsOf(Part(Femur)).Size().y; };
    const float whole = height();
    // A level plane at the height of the part's own position, which takes more than a fifth off
    // the bone.
    femur.ShowBeside(Vector4(0, 1, 0, -femur._PartInfo()._LocalPosition.y));
    const float shown = height();
    EXPECT_LT(shown, 0.8f * whole);
    Open(ToolsIds::Dissolve);
    CarryPane();
    // The part's own cut comes first in the chain and the tool's is second, so both apply at once.
    EXPECT_EQ(CutOf(Femur)->second, Hub().Find<DissolveController>()->Present());
    Hub().ClearTool(ToolsIds::Dissolve);
    // Clearing the tool removes only its own link of the chain: the height returns to what the
    // view showed, not to the whole bone.
    EXPECT_NEAR(height(), shown, 0.001f);
}

TEST_F(ToolsInHeadsetTest, APartThatIsPulledOutStaysAsItWas) {
    const Handle<DissolveController> cuts = Hub().Find<DissolveController>();
    BonePartDemo& femur = *Part(Femur).Get<BonePartDemo>();
    Engine::Transform& hand = Scene().Create("Hand").Transform();
    const auto height = [] { return BoundsOf(Part(Femur)).Size().y; };
    const float whole = height();
    const Vector3 up(0, 1, 0), overhead(0, 3, 0);
    // The normal points up, so the upper half stays.
    cuts->Cut(BoundsOf(Part(Femur)).Center(), up);
    const float half = height();
    EXPECT_LT(half, 0.6f * whole);

    // From here the bone carries its half with it. The cut at height 3 takes the whole body below
    // it, but must not touch what is in the hand.
    femur.OnGrab(hand);
    hand.SetPosition({0.5f, 0.6f, 0.4f});
    EXPECT_NEAR(height(), half, 0.001f);
    cuts->Cut(overhead, up);
    EXPECT_TRUE(IsAway(Mandible));
    EXPECT_NEAR(height(), half, 0.001f);
    // Clearing reaches the bone in the hand too and makes it whole.
    Hub().ClearTool(ToolsIds::Dissolve);
    EXPECT_NEAR(height(), whole, 0.001f);
    femur.OnGrabRelease();
    // Letting go isn't enough to bring the bone under the body's cut again; only putting it back
    // is.
    cuts->Cut(overhead, up);
    EXPECT_NEAR(height(), whole, 0.001f);
    femur.ResetPartTransfrom();
    EXPECT_TRUE(IsAway(Femur)) << "it belongs to the body again";
}

TEST_F(ToolsInHeadsetTest, APieceThatWasPulledOutComesBackAsItWas) {
    const Handle<DissolveController> cuts = Hub().Find<DissolveController>();
    const auto height = [] { return BoundsOf(Part(Femur)).Size().y; };
    const float whole = height();
    cuts->Cut(BoundsOf(Part(Femur)).Center(), Vector3(0, 1, 0));
    const float half = height();
    Engine::Transform& hand = Scene().Create("Hand").Transform();
    Part(Femur).Get<BonePartDemo>()->OnGrab(hand);
    hand.SetPosition({0.5f, 0.6f, 0.4f});
    Part(Femur).Get<BonePartDemo>()->OnGrabRelease();
    cuts->Cut({0, 0.2f, 0}, Vector3(0, 1, 0)); // of which it knows nothing
    // The pulled pieces must survive being written and read even in the form that leaves changed
    // parts out.
    const auto shared = RoomWorkspace::ReadWithoutChangedParts(RoomWorkspace::Now().WithoutChangedParts());
    ASSERT_TRUE(shared);
    EXPECT_EQ(shared->scene._PulledParts, cuts->PulledParts());
    Save("Piece");
    AnatomyModule::Instance()->ResetAnatomy();
    RunFor(1);
    Load("Piece");
    // The height comes from the first cut, which the piece was pulled out with, and not from the
    // later one at 0.2.
    EXPECT_NEAR(height(), half, 0.001f);
    Hub().ClearTool(ToolsIds::Dissolve);
    EXPECT_NEAR(height(), whole, 0.001f);
}

TEST_F(ToolsInHeadsetTest, ALineStaysOnWhatItWasDrawnOn) {
    const Handle<PaintTool> paint = Hub().Find<PaintTool>();
    const auto showMode = [this](ModelModes mode) {
        AnatomyModule::Instance()->SetModelModeAndNotifyUI(mode);
        RunFor(1);
    };
    Open(ToolsIds::Paint);
    const Vector3 middle = BoundsOf(Part(Femur)).Center();
    Move(middle + Vector3(0, 0, 0.02f)); // the ball is at its tip
    Squeeze(1);
    for (int i = 1; i <= 5; ++i)
        Move(middle + Vector3(0, 0.01f * float(i), 0.02f));
    Squeeze(0);
    ASSERT_EQ(Lines(), 1u);
    // The saved points are in the world and change when the model moves. Taken into the model's
    // space they must stay the same, which makes them comparable before and after.
    const auto onModel = [&] { return Model().PointToLocal(paint->GetLines()[0]._LinePoints.back()); };
    const Vector3 place = onModel();
    const float width = paint->GetLines()[0]._LineWidth;

    // The model is moved, turned and doubled in size at once, so a line that follows only one of
    // these is found out. Its width must double too.
    Model().SetPosition(Model().Position() + Vector3(0.3f, 0, 0.2f));
    Model().SetRotation(FromEuler({0, 90, 0}));
    Model().SetLocalScale(Vector3(2));
    RunFor(0.1f);
    EXPECT_TRUE(AreLinesSeen());
    EXPECT_LT(glm::distance(onModel(), place), 1e-4f);
    EXPECT_NEAR(paint->GetLines()[0]._LineWidth, 2 * width, 1e-3f);
    // The mesh is checked as well as the data, since the points could be right while the line is
    // drawn elsewhere.
    const Box seen =
        BoundsOf(paint->Transform().Find("Lines")->Object().FindInChildren<MeshRenderer>()->Object());
    EXPECT_LT(glm::distance(seen.Center(), BoundsOf(Part(Femur)).Center()), 0.2f);

    // Another bone's absence must not matter to the line.
    PartToolsManager::s_Instance()->HidePart(Mandible);
    RunFor(0.1f);
    EXPECT_TRUE(AreLinesSeen());
    SystemsManager::Instance()->EnableSystem(false, "S01");
    RunFor(0.5f);
    EXPECT_FALSE(AreLinesSeen()) << "its bones have gone";
    ShowBones();
    EXPECT_TRUE(AreLinesSeen());

    showMode(ModelModes::Action);
    EXPECT_FALSE(AreLinesSeen());
    // Saved while the line is hidden: it must be in the scene all the same and come back hidden,
    // until both the mode and the bones are there again.
    Save("On the body");
    AnatomyModule::Instance()->ResetAnatomy();
    RunFor(1);
    Load("On the body");
    EXPECT_EQ(Lines(), 1u);
    EXPECT_FALSE(AreLinesSeen());
    showMode(ModelModes::Model);
    ShowBones();
    EXPECT_TRUE(AreLinesSeen());
    EXPECT_LT(glm::distance(onModel(), place), 1e-3f);
}

TEST_F(ToolsInHeadsetTest, ALineBeforeABoneIsSeenWithIt) {
    Open(ToolsIds::Paint);
    const Box femur = BoundsOf(Part(Femur));
    // The line starts 7 cm in front of the bone's foremost point, so it touches nothing and must
    // still be counted as belonging to the bone.
    const Vector3 before(femur.Center().x, femur.Center().y, femur.high.z + 0.07f);
    Move(before + Vector3(0, 0, 0.02f)); // the ball is at its tip
    Squeeze(1);
    for (int i = 1; i <= 5; ++i)
        Move(before + Vector3(0, 0.01f * float(i), 0.02f));
    Squeeze(0);
    EXPECT_TRUE(AreLinesSeen());
    // This region takes the place of the skeleton, and the line must go with the femur.
    RegionalManager::Instance()->RegionalsListener("01SkullFront", false);
    ASSERT_TRUE(WaitUntil([] { return !IsLoading(); }));
    RunFor(1);
    EXPECT_FALSE(AreLinesSeen());
    ShowBones();
    EXPECT_TRUE(AreLinesSeen());
}

TEST_F(ToolsInHeadsetTest, LinesInTheAirAreAwayDuringAFilm) {
    Open(ToolsIds::Paint);
    Draw();
    const auto areSeen = [] {
        const auto pieces = Hub().Find<PaintTool>()->Object().FindAllInChildren<MeshRenderer>();
        return !pieces.empty();
    };
    // Both states are tried because closing the library must restore what was there before: a tool
    // that was hidden has to stay hidden. The line itself is kept throughout.
    for (const bool isShown : {true, false}) {
        Hub().ShowTool(ToolsIds::Paint, isShown);
        RunFor(0.1f);
        EXPECT_EQ(areSeen(), isShown);
        Video360CaptureController::s_Instance()->OpenVideoLibrary();
        RunFor(0.5f);
        EXPECT_FALSE(areSeen());
        EXPECT_EQ(Lines(), 1u);
        Video360CaptureController::s_Instance()->CloseVideoLibrary();
        RunFor(1);
        EXPECT_EQ(areSeen(), isShown);
    }
}

TEST_F(ToolsInHeadsetTest, AFistDoesTheSame) {
    // Tracked fingers have no button to squeeze, so the shape of the hand has to start and end the
    // line.
    for (const HandSide side : HandSides)
        headset->report.HandAt(side).kind = HandKind::Fingers;
    RunFor(0.1f);
    Open(ToolsIds::Paint);
    Move({0, 1.2f, 2.2f});
    headset->shapes[0] = "fist";
    RunFor(0.1f);
    for (int i = 1; i <= 10; ++i)
        Move({0.02f * float(i), 1.2f, 2.2f});
    // Opening the hand ends the line, as letting go of the button does.
    headset->shapes[0] = "open";
    RunFor(0.1f);
    ASSERT_EQ(Lines(), 1u);
    EXPECT_GT(Hub().Find<PaintTool>()->GetLines()[0]._LinePoints.size(), 5u);
}

TEST_F(ToolsInHeadsetTest, ToolAndListChangeHandsTogether) {
    const auto press = [this] { Press("OnHand/HandPanels/Bar/OtherHand"); };
    Open(ToolsIds::Paint);
    press();
    // This names the hand that has the list, and the tool is in the other one. With Right here,
    // only the left hand may draw.
    EXPECT_EQ(VrOnHandUiPanelsController::s_Handiness(), HandSide::Right);
    Draw(HandSide::Right);
    EXPECT_EQ(Lines(), 0u);
    Draw(HandSide::Left);
    EXPECT_EQ(Lines(), 1u);
    press();
    EXPECT_EQ(VrOnHandUiPanelsController::s_Handiness(), HandSide::Left);
    Draw(HandSide::Left);
    EXPECT_EQ(Lines(), 1u);
    Draw(HandSide::Right);
    EXPECT_EQ(Lines(), 2u);
}

TEST_F(ToolsInHeadsetTest, AWindowTakesTheListsPlaceAndLeadsBack) {
    const auto isSeen = [](const std::string& path) {
        return Menu()._Canvas->Transform().Find("OnHand/HandPanels/" + path)->Object().IsActive();
    };
    EXPECT_TRUE(isSeen("Tools/List"));
    for (const char* window : {"Settings", "Dissolve", "Explode"}) {
        // Three tools are opened in turn, one for each window; Pain is the one used to reach
        // "Settings".
        Open(window == std::string("Settings")   ? ToolsIds::Pain
             : window == std::string("Dissolve") ? ToolsIds::Dissolve
                                                 : ToolsIds::Explode);
        const std::string path = std::string("ToolWindows/") + window;
        EXPECT_TRUE(isSeen(path) && !isSeen("Tools/List")) << window;
        if (window == std::string("Explode")) {
            Press("OnHand/HandPanels/" + path + "/Values/Value/Buttons/I0094");
            EXPECT_GT(Hub().Find<Explode>()->_currentExplodeValue(), 0);
            // One header button sets the value back to 0 and keeps the window open, while the
            // other, pressed below, returns to the list. They must not be confused.
            Press("OnHand/HandPanels/" + path + "/Header/I0056");
            EXPECT_EQ(Hub().Find<Explode>()->_currentExplodeValue(), 0);
            EXPECT_TRUE(isSeen(path)) << "that was only the reset";
        }
        Press("OnHand/HandPanels/" + path + "/Header/I0005");
        EXPECT_TRUE(isSeen("Tools/List") && !isSeen(path)) << window;
    }
    // Leaving the last window has closed its tool as well, not just hidden the window.
    EXPECT_FALSE(Hub().Find<Explode>()->ExplodeEnabled());
    EXPECT_EQ(Hub().CurrentTool, ToolsIds::none);
    // In a headset the list has no entry for this tool.
    EXPECT_FALSE(List().GetUITool(ToolsIds::ScreenNotes));
}

TEST_F(ToolsInHeadsetTest, ALostHandLeavesThemWhereTheOtherReachesThem) {
    const Engine::Transform& list = *Menu()._Canvas->Transform().Find("OnHand");
    Move({-0.2f, 1.2f, 2.2f}, LookAlong({0, 0, -1}), HandSide::Left);
    const Vector3 left = list.Position();
    headset->report.HandAt(HandSide::Left).kind = HandKind::None;
    // The report goes on changing, but a hand that isn't tracked must not drag the list away, so
    // its position is compared exactly.
    Move({-0.9f, 0.4f, 2.2f}, LookAlong({0, 0, -1}), HandSide::Left);
    EXPECT_EQ(list.Position(), left);

    Switch("Tools", false);
    // The head turns while the list is off, so switching it on has to place it anew and not where
    // it last was.
    headset->report.head.rotation = FromEuler({0, 180, 0});
    RunFor(0.1f);
    Switch("Tools", true);
    const Pose eyes = HeadsetRig::Current()->InWorld(headset->report.head);
    const Vector3 ahead = glm::normalize(list.Position() - eyes.position);
    // A product above 0.8 means less than about 37 degrees from where the user looks.
    EXPECT_GT(glm::dot(ahead, eyes.rotation * Vector3(0, 0, 1)), 0.8f) << "the user has turned round";
}

TEST_F(ToolsInHeadsetTest, AfterAResetTheHandsHaveTheBody) {
    Open(ToolsIds::Paint);
    AnatomyModule::Instance()->ResetAnatomy();
    RunFor(1);
    // Going through both modes must not bring the tool back after the reset.
    for (const ModelModes mode : {ModelModes::Action, ModelModes::Model}) {
        AnatomyModule::Instance()->SetModelModeAndNotifyUI(mode);
        RunFor(1);
    }
    EXPECT_FALSE(List().GetUITool(ToolsIds::Paint)->_IsActive());
    EXPECT_EQ(Hub().CurrentTool, ToolsIds::none);
    ShowBones();
    const Vector3 middle = BoundsOf(Part(Femur)).Center();
    bool isHeld = false;
    // The same sweep as for marking, but it stops at the first place where the bone is held. The
    // trigger stays down for a second to give the grab time.
    for (int step = -10; step <= 10 && !isHeld; ++step) {
        Move(middle + Vector3(float(step) * 0.01f, 0, 0.5f));
        headset->report.HandAt(HandSide::Right).trigger = 1;
        RunFor(1);
        // Read before the trigger is let go, since that would release the bone.
        isHeld = Part(Femur).Get<BonePartDemo>()->_IsGrabed();
        headset->report.HandAt(HandSide::Right).trigger = 0;
        RunFor(0.1f);
    }
    EXPECT_TRUE(isHeld);
}

TEST_F(ToolsInHeadsetTest, ASavedWorkspaceBringsMarksLinesAndCutBack) {
    Open(ToolsIds::Growth);
    MarkFemur();
    Open(ToolsIds::Paint);
    Draw();
    Open(ToolsIds::Dissolve);
    CarryPane();
    const Handle<DissolveController> cuts = Hub().Find<DissolveController>();
    // Marks, lines and cut are copied here, because the reset empties the tools they come from.
    const std::size_t marks = Marks();
    const std::vector<LineData> lines = Hub().Find<PaintTool>()->GetLines();
    const DissolveSceneStateVR cut = cuts->GetStateForSceneVR();
    Save("By hand");
    AnatomyModule::Instance()->ResetAnatomy();
    RunFor(1);
    EXPECT_EQ(Marks() + Lines(), 0u);
    EXPECT_FALSE(cuts->_IsActive());

    Load("By hand");
    EXPECT_EQ(Marks(), marks);
    ASSERT_EQ(Lines(), 1u);
    // Points must come back exactly, whereas the plane's position is allowed a small rounding
    // error.
    EXPECT_EQ(Hub().Find<PaintTool>()->GetLines()[0]._LinePoints, lines[0]._LinePoints);
    EXPECT_LT(glm::distance(cuts->GetStateForSceneVR()._PlanePosition, cut._PlanePosition), 1e-4f);
    EXPECT_TRUE(IsAway(Mandible));
    EXPECT_FALSE(IsAway(Femur));
}

TEST_F(ToolsInHeadsetTest, ASpreadBodyComesBackWithWhatWasPulledOut) {
    // Places are taken in the model's space, so that only movement within the body counts.
    const auto places = [] {
        std::map<std::string, Vector3> places;
        for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts)
            places[id] = Model().PointToLocal(part->_PartObject->Transform().Position());
        return places;
    };
    const Handle<Explode> explode = Hub().Find<Explode>();
    const auto spread = [&] {
        explode->UpdateExplosionStatus(true);
        explode->UpdateExplosionLevelFromUI(0.3f);
        RunFor(2);
    };
    const auto pull = [&] {
        Engine::Transform& hand = Scene().Create("Hand").Transform();
        BonePartDemo& femur = *Part(Femur).Get<BonePartDemo>();
        femur.OnGrab(hand);
        hand.SetPosition({0.5f, 0.6f, 0.4f});
        femur.OnGrabRelease();
        // The hand is destroyed after the release, when the bone no longer hangs on it, and each
        // run makes its own.
        hand.Object().Destroy();
        RunFor(1);
    };
    const auto level = [&] {
        explode->UpdateExplosionLevelFromUI(0.5f);
        RunFor(2);
    };
    const auto end = [&] {
        explode->UpdateExplosionStatus(false);
        RunFor(2);
    };
    // A bone pulled out before the body is spread and one pulled out after it end up differently,
    // as do a change of level and an end to the spread afterwards. So each order is saved and
    // loaded on its own.
    const std::pair<const char*, std::vector<std::function<void()>>> cases[] = {
        {"pulled first", {pull, spread}},
        {"spread first", {spread, pull}},
        {"spread further", {spread, pull, level}},
        {"together again", {spread, pull, end}},
    };
    for (const auto& [name, steps] : cases) {
        for (const auto& step : steps)
            step();
        const std::map<std::string, Vector3> before = places();
        Save(name);
        AnatomyModule::Instance()->ResetAnatomy();
        RunFor(1);
        Load(name);
        // A loaded part that wasn't there before makes at() throw, which fails the test as well.
        for (const auto& [id, place] : places())
            ASSERT_LT(glm::distance(place, before.at(id)), 1e-3f) << name << ": " << id;
        // The next case has to start from a body that is whole and not spread.
        AnatomyModule::Instance()->ResetAnatomy();
        RunFor(1);
        ShowBones();
    }
}

TEST_F(ToolsInHeadsetTest, SystemsThatStandApartAreCutAlone) {
    bool isThere = false;
    SystemsManager::Instance()->EnableSystem(true, "S13", [&] { isThere = true; });
    ASSERT_TRUE(WaitUntil([&] { return isThere; }));
    RunFor(1);
    SceneObject& group = Scene().Create("Group", &Model());
    const Handle<SliceDissolveVR> plane = SliceDissolveVR::AddTo(group.Transform(), {"S01"});
    const Handle<DissolveController> body = Hub().Find<DissolveController>();
    // The body's cut gives up S01, so each system answers to one cut only: S01 to the group's pane
    // and S13 to the body's.
    body->SetSystems({"S13"});
    RunFor(0.1f);
    plane->Cuts()->Cut({0, 1.2f, 0}, Vector3(0, -1, 0));
    EXPECT_TRUE(IsAway(Mandible));
    // This plane would keep everything above height 0, so the mandible would return if the body's
    // cut still reached it.
    body->Cut({0, 0, 0}, Vector3(0, 1, 0));
    EXPECT_TRUE(IsAway(Mandible)) << "the body's cut leaves it alone";
    // The pane rises with its group from 1.2 to 2.2, above the mandible, and the cut follows
    // without time having to run.
    group.Transform().SetPosition(group.Transform().Position() + Vector3(0, 1, 0));
    EXPECT_FALSE(IsAway(Mandible)) << "it moves with the group";

    // S01 goes back to the body before the group is destroyed. The group's end must then leave the
    // body's cut on it alone.
    body->SetSystems({"S01", "S13"});
    plane->Cuts()->SetSystems({});
    EXPECT_TRUE(CutOf(Mandible) == body->Present());
    group.Destroy();
    EXPECT_TRUE(CutOf(Mandible) == body->Present());
}

TEST_F(ToolsInHeadsetTest, ThePaneIsAsLargeAsWhatIsSeen) {
    // The pane is looked up before its tool is opened, so inactive objects have to be included.
    const Handle<SliceDissolveVR> pane =
        AnatomyModule::Instance()->_ModelHolder->FindInChildren<SliceDissolveVR>(Inactive::Include);
    // The length of the matrix's first column is the pane's scale along its own x axis.
    const auto size = [&] { return glm::length(Vector3(pane->Transform().WorldMatrix()[0])); };
    Open(ToolsIds::Dissolve);
    CarryPane();
    const float whole = size();
    RegionalManager::Instance()->RegionalsListener("02Knee", false); // which is below the cut
    RunFor(4);
    ASSERT_TRUE(Hub().Find<DissolveController>()->_IsActive());
    EXPECT_LT(size(), 1.2f * whole) << "it would be between the hand and the windows";
    const CutRef cut = Hub().Find<DissolveController>()->Present();
    // A point on the plane gives 0, so the pane is still where the cut is after its size was
    // fitted anew.
    EXPECT_NEAR(glm::dot(cut->InWorld(), Vector4(pane->Transform().Position(), 1)), 0, 0.001f);
}

TEST_F(ToolsInHeadsetTest, TheOthersSeeThePaneMove) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Open(ToolsIds::Dissolve);
    CarryPane();
    // As master, this user's carrying of the pane must have been sent to the room.
    const auto sent = std::ranges::find(room.sent, RoomActions::DissolvePlane.Key(),
                                        [](const auto& entry) { return entry.first; });
    ASSERT_NE(sent, room.sent.end());
    EXPECT_TRUE(*sent->second.at("PlaneActive").As<bool>());

    // Plays another user's message. The half turn about z makes the plane keep what lies below it:
    // at height 5 nothing goes, at 0.2 both bones do.
    const auto receive = [&](bool isActive, const Vector3& place) {
        room.OnReceived(RoomActions::DissolvePlane.Key(),
                        RoomActions::DissolvePlane.Named(isActive, place, FromEuler({0, 0, -180}), {}, {}));
        RunFor(1);
    };
    receive(true, {0, 5, 0});
    EXPECT_FALSE(IsAway(Mandible));
    // A place that isn't a number must neither remove the cut nor take the mandible away.
    receive(true, Vector3(std::numeric_limits<float>::quiet_NaN()));
    EXPECT_TRUE(CutOf(Mandible) && !IsAway(Mandible));
    receive(true, {0, 0.2f, 0});
    EXPECT_TRUE(IsAway(Mandible) && IsAway(Femur));
    // The message still names a place, but an inactive plane has to lift the cut whatever the
    // place is.
    receive(false, {0, 1, 0});
    EXPECT_FALSE(CutOf(Mandible));
}
