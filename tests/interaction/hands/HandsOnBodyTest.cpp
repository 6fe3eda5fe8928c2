/*
 * Lets a scripted headset point, pull triggers, push sticks and form hand shapes before the
 * skeleton, and checks how parts, labels, windows and the room react. The tests write into the
 * headset's report and then run frames, for nothing reacts before a frame has read it. Places are
 * given in the world and turned into the user's space by the HeadsetRig. Trigger and stick stay as
 * they were set until a test lets them go. For rooms a FakeRoom records what is sent and hands in
 * what others would send.
 */
#include "anatomy/AnatomyModule.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/diagram/DiagramPanel.h"
#include "core/Session.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/ScriptedHeadset.h"
#include "interaction/camera/ModelTransformInteractionControllerVR.h"
#include "interaction/hands/VRControllerManager.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/parts/VRLabelManager.h"
#include "interaction/selection/BonePartDemo.h"
#include "interaction/selection/FoundParts.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/WearHeadset.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/GenericToolsManager.h"
#include "ui/headset/GestureUIController.h"
#include "ui/headset/StandsBeforeUser.h"
#include "ui/languages/LanguagesController.h"

#include <algorithm>
#include <array>
#include <limits>

using namespace Brantor::Anatomy;
using namespace Engine;
using Texts = std::vector<std::string>;

namespace {

constexpr const char *RightFemur = "N01710190", *LeftFemur = "N01720190";

/// The skeleton before a user with a headset, whose right hand points at it.
class HandsOnBodyTest : public BodyInterfaceTest {
protected:
    void SetUp() override {
        OpenLobby({.product = Brantor::ProductType::vr_windows, .service = "none"});
        // The headset has to be on before anatomy is entered, and its pointer is what all the
        // helpers write to.
        headset = WearHeadset(*runtime);
        EnterAnatomy();
        AnatomyModule::Instance()->ChangeModelMode(ModelModes::Model);
        SystemsManager::Instance()->EnableSystem(true, "S01", {});
        // Parts load over several frames. The helpers dereference them unchecked, so no test may
        // begin before the femur is there.
        ASSERT_TRUE(WaitUntil([] { return Body().SpawnedObject(RightFemur) && !IsLoading(); }));
        RunFor(2);
    }
    static AnatomyDataManager& Body() { return *AnatomyDataManager::Instance(); }
    static Engine::Transform& Model() { return AnatomyModule::Instance()->_ModelHolder->Transform(); }
    static SceneObject& Part(const char* id) { return *Body().SpawnedObject(id); }
    // Measured in the parent's space, so moving, turning or scaling the whole body doesn't count
    // as a way from home.
    static float DistanceFromHome(const char* id) {
        return glm::distance(Part(id).Transform().LocalPosition(),
                             Body()._partInfos.Find(id)->_LocalPosition);
    }
    static std::string Selected() { return PartToolsManager::s_SelectionController()->_SelectedPartId(); }
    static std::string NameOf(const char* id) { return Languages::Translated(id); }
    // Gives the report itself, not a copy. A change takes effect with the next frame.
    HandReport& Hand(HandSide side = HandSide::Right) { return headset->report.HandAt(side); }

    /// Straight ahead, from half a metre before a long part.
    void PointAt(const char* id) {
        const Vector3 middle = BoundsOf(Part(id)).Center();
        // The middle of a bone's box may lie beside the bone. So the hand tries 41 places 5 mm
        // apart, from 10 cm on one side to 10 cm on the other, until the part says it is hovered.
        for (int step = -20; step <= 20; ++step) {
            MoveHand(middle + Vector3(float(step) * 0.005f, 0, 0.5f));
            RunFor(0.05f);
            if (Part(id).Get<BonePartDemo>()->_IsHovered())
                return;
        }
        // This leaves the helper but not the test that called it, which goes on and is marked as
        // failed.
        FAIL() << "Nothing is hit of " << id;
    }
    // For parts that must be hit past the windows as the user sees them: the ray starts at the
    // eyes, not near the part. It asks the hand what it hits and not the part whether it is
    // hovered.
    void AimFromEyes(const char* id) {
        const HeadsetRig& user = *HeadsetRig::Current();
        const Vector3 eyes = Brantor::Session::Current().PlayerCamera()->Transform().Position();
        for (int step = -20; step <= 20; ++step) {
            const Vector3 point = BoundsOf(Part(id)).Center() + Vector3(float(step) * 0.005f, 0, 0);
            Hand().aim = Hand().grip = user.FromWorld({eyes, LookAlong(point - eyes)});
            Frame();
            if (user.HandAt(HandSide::Right)->ModelHit())
                return;
        }
        FAIL() << "Nothing is hit of " << id;
    }
    void PointAway() {
        // The hand points along -z from far behind the body, so the body is at its back.
        MoveHand({0, 1, -20});
        RunFor(0.6f); // so long a name stays
    }
    /// In the world, where the user looks along -z.
    void MoveHand(const Vector3& place) {
        handPlace = place;
        // The report is in the user's space, so the place is converted with the rig as it stands
        // now. If the user is moved afterwards, the hand goes along.
        Hand().aim = HeadsetRig::Current()->FromWorld({place, LookAlong({0, 0, -1})});
        Hand().grip = Hand().aim;
    }
    // The time decides what a pull means: 0.1 s and a release select a part, a full second takes
    // hold of it.
    void Pull(float trigger, float seconds = 0.1f) {
        Hand().trigger = trigger;
        RunFor(seconds);
    }
    void Select(const char* id) {
        PointAt(id);
        Pull(1);
        Pull(0);
    }
    // Leaves the trigger pulled, so the part is still in the hand afterwards. The caller lets go
    // with Pull(0).
    void PullOut(const char* id, const Vector3& way) {
        PointAt(id);
        Pull(1, 1);
        ASSERT_TRUE(Part(id).Get<BonePartDemo>()->_IsGrabed());
        // Counts from where PointAt found the part, which can be up to 10 cm beside its middle.
        MoveHand(handPlace + way);
        RunFor(0.1f);
    }
    std::vector<Handle<LabelPanel>> OpenLabels() {
        std::vector<Handle<LabelPanel>> labels;
        // Searches below each root of the scene, so it doesn't matter where a label hangs. Labels
        // whose panel is closed are left out.
        for (const Engine::Transform* root : Scene().Roots()) {
            for (const auto& label : root->Object().FindAllInChildren<VrLabelController>()) {
                const Handle<LabelPanel> panel = label->Object().FindInChildren<LabelPanel>();
                if (panel && panel->IsPanelActive())
                    labels.push_back(panel);
            }
        }
        return labels;
    }
    Texts Labels() {
        Texts texts;
        for (const Handle<LabelPanel>& label : OpenLabels())
            texts.push_back(label->_LabelText->Text());
        // Sorted, so that comparisons don't depend on the order in the scene.
        std::ranges::sort(texts);
        return texts;
    }
    LabelPanel& LabelOf(const char* id) {
        for (const Handle<LabelPanel>& label : OpenLabels()) {
            if (label->_LabelText->Text() == NameOf(id))
                return *label;
        }
        // A reference can't be empty. The exception fails the test that asked for a label which
        // isn't open.
        throw std::runtime_error("No label " + NameOf(id));
    }
    // The stick stays pushed after this. A second call with {0, 0} lets it go.
    void Push(HandSide side, const Vector2& stick, float seconds) {
        Hand(side).stick = stick;
        RunFor(seconds);
    }

    ScriptedHeadset* headset = nullptr;
    // Where MoveHand last put the hand, in the world; PullOut moves on from here.
    Vector3 handPlace{0};
};

} // namespace

// A name shows while its part is pointed at and stays when the part is selected. Selecting another
// part takes the first name away.
TEST_F(HandsOnBodyTest, NamesHangBesideWhatIsPointedAtOrSelected) {
    PointAt(RightFemur);
    const std::string english = NameOf(RightFemur);
    EXPECT_EQ(Labels(), Texts{english});
    using Languages::LanguagesController;
    constexpr int Latin = 1;
    LanguagesController::Instance()->SetPrimaryLanguage(*LanguagesController::Languages()[Latin], true);
    // Translations arrive later than the choice of a language. The open label has to change by
    // itself, without being pointed at again.
    ASSERT_TRUE(WaitUntil([&] { return NameOf(RightFemur) != english; }));
    EXPECT_EQ(Labels(), Texts{NameOf(RightFemur)});
    PointAway();
    EXPECT_EQ(Labels(), Texts());

    Select(RightFemur);
    PointAway();
    EXPECT_EQ(Selected(), RightFemur);
    EXPECT_EQ(Labels(), Texts{NameOf(RightFemur)});
    Select(LeftFemur);
    EXPECT_EQ(Selected(), LeftFemur);
    EXPECT_EQ(Labels(), Texts{NameOf(LeftFemur)});

    // While labels are off, pointing shows none, not even that of the selected part.
    VRLabelManager::s_instance()->SetLabelsActive(false);
    PointAt(RightFemur);
    EXPECT_EQ(Labels(), Texts());
    VRLabelManager::s_instance()->SetLabelsActive(true);
}

// Let go 4 cm from home, a part returns; at 20 cm it stays. The far case comes last because the
// checks after the loop need the part still outside.
TEST_F(HandsOnBodyTest, APartGlidesHomeFromNearbyAndElseStays) {
    const struct {
        float way;
        bool staysOut;
    } cases[] = {{0.04f, false}, {0.2f, true}};
    for (const auto& [way, staysOut] : cases) {
        SCOPED_TRACE(way);
        PullOut(RightFemur, {0, 0, way});
        // Lets go and leaves time for the glide to end.
        Pull(0, 0.6f);
        EXPECT_NEAR(DistanceFromHome(RightFemur), staysOut ? way : 0, 1e-3f);
        EXPECT_EQ(Selected(), RightFemur);
        PointAway();
        Select(LeftFemur);
        PointAway();
        // A part that stays outside keeps its name although the other femur is selected now, hence
        // two labels instead of one.
        EXPECT_EQ(Labels().size(), staysOut ? 2u : 1u);
    }
    // The kept state must record the new place too, not just the object in the scene.
    EXPECT_NEAR(Body().GetPartState(RightFemur)->_PartStateData()->_LocalPositon.z -
                    Body()._partInfos.Find(RightFemur)->_LocalPosition.z,
                0.2f, 1e-3f);
    BonePartDemo::ResetAllParts();
    RunFor(0.6f);
    EXPECT_NEAR(DistanceFromHome(RightFemur), 0, 1e-4f);
    EXPECT_EQ(Labels().size(), 1u);
}

TEST_F(HandsOnBodyTest, AResetPutsPartsBack) {
    PullOut(RightFemur, {0, 0, 0.2f});
    Pull(0);
    AnatomyModule::Instance()->ResetAnatomy();
    // The reset may spawn the parts anew, so they are awaited before anything is measured.
    ASSERT_TRUE(WaitUntil([] { return Body().SpawnedObject(RightFemur) && !IsLoading(); }));
    RunFor(1);
    EXPECT_NEAR(DistanceFromHome(RightFemur), 0, 1e-4f);
    PointAway();
    EXPECT_EQ(Labels(), Texts());
}

// Let go at 8 cm, the part is on its way home when it is grabbed again after 0.1 s. From then on
// it must follow the grabbing object, which stands still, and not the rest of the glide.
TEST_F(HandsOnBodyTest, AGrabStopsTheGlideHome) {
    PullOut(RightFemur, {0, 0, 0.08f});
    Pull(0, 0.1f);
    const float left = DistanceFromHome(RightFemur);
    Part(RightFemur).Get<IGrabbable>()->OnGrab(Scene().Create("Hand").Transform());
    const Vector3 place = Part(RightFemur).Transform().Position();
    RunFor(1);
    // Makes sure that the glide was still under way. If the part had been home already, the next
    // check would prove nothing.
    EXPECT_GT(left, 0.01f);
    EXPECT_EQ(Part(RightFemur).Transform().Position(), place);
}

TEST_F(HandsOnBodyTest, AHandGoesOnWhenWhatItHeldIsGone) {
    PullOut(RightFemur, {0, 0, 0.2f});
    // The part vanishes while the trigger is still pulled. The release that follows must cope with
    // this, and the hand must be able to select again.
    Body().DespawnPart(RightFemur, true);
    Pull(0);
    Select(LeftFemur);
    EXPECT_EQ(Selected(), LeftFemur);

    // Also when the hand itself is lost, or a loading screen comes.
    for (const bool isLost : {true, false}) {
        PullOut(LeftFemur, {0, 0, 0.2f});
        if (isLost)
            Hand().kind = HandKind::None;
        else
            LoadingUIManager::Instance()->Cover();
        RunFor(0.7f);
        EXPECT_FALSE(Part(LeftFemur).Get<BonePartDemo>()->_IsGrabed());
        // When the hold is broken off, the part must hang below the body again, or it would no
        // longer move with it.
        EXPECT_TRUE(Part(LeftFemur).Transform().IsWithin(Model()));
        // Hand, loading screen, trigger and parts go back to normal, so that the second round
        // starts like the first.
        Hand().kind = HandKind::Controller;
        LoadingUIManager::Instance()->CloseLoadingScreen();
        Pull(0);
        BonePartDemo::ResetAllParts();
        RunFor(1);
    }
}

TEST_F(HandsOnBodyTest, SticksMoveScaleAndTurnTheBodyWithinLimits) {
    const float height = Model().Position().y;
    const auto push = [&](const Vector2& stick) {
        // Five seconds are more than any limit needs, so the values below are the limits
        // themselves: half to one and a half times the size, and 1 up or down from the start.
        Push(HandSide::Left, stick, 5);
        Push(HandSide::Left, {0, 0}, 0.1f);
    };
    push({0.4f, -0.4f}); // not far enough
    EXPECT_EQ(Model().LocalScale(), Vector3(1));
    push({1, 0});
    EXPECT_EQ(Model().LocalScale(), Vector3(1.5f));
    push({-1, 0});
    EXPECT_EQ(Model().LocalScale(), Vector3(0.5f));
    push({0, 1});
    EXPECT_FLOAT_EQ(Model().Position().y, height + 1);
    push({0, -1});
    EXPECT_FLOAT_EQ(Model().Position().y, height - 1);

    Push(HandSide::Right, {1, 0}, 1);
    Push(HandSide::Right, {0, 1}, 0.5f); // the first direction goes on until the stick is let go
    Push(HandSide::Right, {0, 0}, 0.1f);
    const Quaternion front = Model().Rotation();
    // The remainder brings the angle between -180 and 180, and its absolute value allows either
    // direction. The second check shows that pushing up while the turn went on hasn't tilted the
    // body.
    EXPECT_NEAR(std::abs(std::remainder(ToEuler(front).y, 360.0f)), 90, 5);
    EXPECT_NEAR(std::remainder(ToEuler(front).x, 360.0f), 0, 0.01f);
    Brantor::Tools::GenericToolsManager::s_Instance()->OpenTool(ToolsIds::Paint);
    Push(HandSide::Right, {1, 0}, 1);
    Push(HandSide::Right, {0, 0}, 0.1f);
    const Quaternion turned = Model().Rotation();
    EXPECT_NE(turned, front) << "one also draws on its back";
    // Under a loading screen the same push must do nothing, hence the exact comparison.
    LoadingUIManager::Instance()->Cover();
    Push(HandSide::Right, {1, 0}, 1);
    EXPECT_EQ(Model().Rotation(), turned);
    LoadingUIManager::Instance()->CloseLoadingScreen();
}

// Switching from controllers to fingers brings another interactor for the same side and turns the
// old one off. A pinch then stands for the trigger, and a thumb for the stick.
TEST_F(HandsOnBodyTest, BareHandsDoTheSame) {
    const auto right = [] {
        return VRControllerManager::Instance()->GetVit_VRInteractorControllerByHandiness(HandSide::Right);
    };
    const auto controller = right();
    for (const HandSide side : HandSides)
        Hand(side).kind = HandKind::Fingers;
    RunFor(0.1f);
    EXPECT_NE(right(), controller);
    EXPECT_TRUE(right()->IsActive() && !controller->IsActive());
    PointAt(RightFemur);
    // Index 0 is the right hand and 1 the left. Closed for 0.1 s and opened again, a pinch selects
    // like a short pull of the trigger.
    headset->shapes[0] = "pinch";
    RunFor(0.1f);
    headset->shapes[0] = "open";
    RunFor(0.1f);
    EXPECT_EQ(Selected(), RightFemur);

    GesturesController& gestures = *VRControllerManager::Instance()->Gestures();
    int moves = 0, stops = 0;
    gestures.LeftHandUpAction.Add([&] { ++moves; });
    gestures.LeftHandNoAction.Add([&] { ++stops; });
    const float height = Model().Position().y;
    headset->shapes[1] = "thumb";
    // Turned by 90 degrees about z, the thumb points up.
    Hand(HandSide::Left).grip = {{-0.2f, 1.2f, 0.4f}, FromEuler({0, 0, 90})};
    // Counted frames, because the action is expected once for each: 30 frames, 30 moves, and a
    // single stop when the hand opens.
    for (int frame = 0; frame < 30; ++frame)
        Frame();
    const auto hint = Brantor::Session::Current()._PlayerController->Transform().Find("LeftHand/GestureHint");
    // Checked before the hand opens, while the gesture still lasts.
    EXPECT_TRUE(hint->Object().Get<GestureUIController>()->UpIcon->IsEnabled());
    headset->shapes[1] = "open";
    RunFor(0.5f);
    EXPECT_EQ(moves, 30);
    EXPECT_EQ(stops, 1);
    EXPECT_GT(Model().Position().y, height + 0.1f);

    Hand(HandSide::Left).grip.rotation = {1, 0, 0, 0}; // the thumb to the right
    headset->shapes[1] = "thumb";
    // Long enough to reach the same limit of 1.5 as with the stick.
    RunFor(5);
    EXPECT_EQ(Model().LocalScale(), Vector3(1.5f));
}

// Opens views one after another. A view comes near the eyes and enlarged, a merged one leaves the
// model where it is, and one of the whole skeleton brings it home in life size.
TEST_F(HandsOnBodyTest, AViewComesBeforeTheEyesFromItsSide) {
    const auto show = [this](const char* view, bool isMerged = false) {
        RegionalManager::Instance()->RegionalsListener(view, isMerged);
        ASSERT_TRUE(WaitUntil([] { return !RegionalManager::Instance()->IsSpawning() && !IsLoading(); }));
        RunFor(2);
    };
    // The middle of the boxes of all spawned parts together, since a view shows several.
    const auto middle = [] {
        Box all;
        for (const auto& [id, part] : Body()._SpawnedParts)
            all.Add(BoundsOf(*part->_PartObject));
        return all.Center();
    };
    const Vector3 home = Model().Position(), eyes = HeadsetRig::Current()->Eyes()->Transform().Position();
    constexpr const char *Occipital = "N01130030", *Frontal = "N01130020";
    show("01SkullBack");
    EXPECT_LT(glm::distance(middle(), eyes), 1.2f);
    const auto distance = [&](const char* id) { return glm::distance(BoundsOf(Part(id)).Center(), eyes); };
    // Seen from behind, the bone at the back of the head must be nearer than the one of the
    // forehead.
    EXPECT_LT(distance(Occipital), distance(Frontal));
    const float came = Model().LocalScale().x;
    EXPECT_GT(came, 1.8f);

    // Hands turn and enlarge it where it is, within limits that count from how it came.
    const Vector3 place = middle();
    Push(HandSide::Left, {1, 0}, 6);
    Push(HandSide::Left, {0, 0}, 0.1f);
    // The limit is a share of the size the view came with: one that came at 2 may grow to 3, not
    // just to 1.5.
    EXPECT_NEAR(Model().LocalScale().x, 1.5f * came, 1e-3f);
    Push(HandSide::Right, {1, 0}, 2);
    Push(HandSide::Right, {0, 0}, 0.1f);
    // Turning and scaling must happen about the middle of what is shown. About the model's own
    // origin, an enlarged skull would swing away from the user.
    EXPECT_LT(glm::distance(middle(), place), 0.1f);

    const Vector3 before = Model().Position();
    show("01SkullFront", true);
    EXPECT_EQ(Model().Position(), before);
    show("01Skeleton");
    EXPECT_EQ(Model().Position(), home);
    EXPECT_EQ(Model().LocalScale(), Vector3(1));
    show("08Inside");
    // Taking the headset off and on again places the view anew. The eyes were measured before the
    // user sat down, so half a metre is taken off their height below.
    headset->report.isWorn = false;
    RunFor(0.1f);
    headset->report.head.position.y -= 0.5f; // the user sits down meanwhile
    headset->report.isWorn = true;
    RunFor(2);
    EXPECT_NEAR(middle().y, eyes.y - 0.5f, 0.25f); // the aorta leads down from the heart

    // What lies beyond such a picture comes in life size.
    SystemsManager::Instance()->EnableSystem(true, "S01", {});
    ASSERT_TRUE(WaitUntil([] { return Body().SpawnedObject(RightFemur) && !IsLoading(); }));
    RunFor(2);
    EXPECT_EQ(Model().LocalScale(), Vector3(1));
    // Once more from an enlarged view, to see that a full reset also restores place and size.
    show("08Inside");
    AnatomyModule::Instance()->ResetForAll();
    RunFor(2);
    EXPECT_EQ(Model().Position(), home);
    EXPECT_EQ(Model().LocalScale(), Vector3(1));
}

// Searching for a part outside the opened view must bring it into sight together with what the
// view shows, even after the user has enlarged and turned the model.
TEST_F(HandsOnBodyTest, WhatIsFoundComesIntoSightBesideAView) {
    constexpr const char *Sartorius = "N03710040", *Radius = "N01620040";
    RegionalManager::Instance()->RegionalsListener("03Forearm", false);
    ASSERT_TRUE(WaitUntil([] { return !RegionalManager::Instance()->IsSpawning() && !IsLoading(); }));
    const HeadsetRig& user = *HeadsetRig::Current();
    const auto expectInSight = [&](const char* id) {
        const Pose eyes = user.InWorld(headset->report.head);
        for (const Vector3& corner : BoundsOf(Part(id)).Corners()) {
            // The corner as seen from the eyes, with z pointing forward. At 2 m it may lie up to
            // 0.8 to the side and 1.2 up or down. A corner behind the eyes has a negative z and
            // fails as well.
            const Vector3 way = glm::inverse(eyes.rotation) * (corner - eyes.position);
            EXPECT_LT(std::abs(way.x), 0.4f * way.z) << id << " stands before windows";
            EXPECT_LT(std::abs(way.y), 0.6f * way.z) << id;
        }
    };
    // The second time it is there already.
    for (int time = 0; time < 2; ++time) {
        // Disturbs the view before each search, so that the second one also has something to put
        // right.
        Push(HandSide::Left, {1, 0}, 2);
        Push(HandSide::Left, {0, 0}, 0.1f);
        Push(HandSide::Right, {1, 0}, 1.6f);
        Push(HandSide::Right, {0, 0}, 0.1f);
        // The search takes the id without its first letter, 03710040 for N03710040.
        FoundParts::Instance()->SearchListener(std::string(Sartorius).substr(1), true);
        ASSERT_TRUE(WaitUntil([] { return Body().SpawnedObject(Sartorius) && !IsLoading(); }));
        RunFor(4);
        EXPECT_LT(DistanceFromHome(Sartorius), 1e-4f);
        expectInSight(Sartorius);
        expectInSight(Radius);
    }
    // What is seen already moves nothing.
    const Vector3 place = Model().Position();
    // The radius has just been found to be in sight, so a search for it must leave the model
    // exactly where it is.
    FoundParts::Instance()->SearchListener(std::string(Radius).substr(1), true);
    RunFor(4);
    EXPECT_EQ(Model().Position(), place);
}

// Covers both directions: what this user's hand sends, and what arrives from others, who drag
// under the names tom and ann.
TEST_F(HandsOnBodyTest, TheOthersInARoomFollow) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    // Searches from the newest message backwards and gives null if there is none of this kind. The
    // pointer leads into the record, so it is asked for anew after each action.
    const auto last = [&](const auto& action) -> const NetValues* {
        const auto found = std::find_if(room.sent.rbegin(), room.sent.rend(),
                                        [&](const auto& sent) { return sent.first == action.Key(); });
        return found == room.sent.rend() ? nullptr : &found->second;
    };
    PullOut(RightFemur, {0, 0, 0.2f});
    ASSERT_TRUE(last(RoomActions::DragPart));
    EXPECT_TRUE(*last(RoomActions::DragPart)->at("isGrabbed").As<bool>());
    Pull(0);
    EXPECT_FALSE(*last(RoomActions::DragPart)->at("isGrabbed").As<bool>());
    // The last pose, wherever the frames between two messages end.
    Push(HandSide::Left, {1, 0}, 0.29f);
    Push(HandSide::Left, {0, 0}, 0.1f);
    ASSERT_TRUE(last(RoomActions::BodyScale));
    EXPECT_EQ(*last(RoomActions::BodyScale)->at("Scale").As<Vector3>(), Model().LocalScale());

    // Plays a message from another user and gives the part a second to get there. The place is one
    // in the world.
    const auto drag = [&](const Vector3& place, bool isHeld, const char* part = LeftFemur,
                          const char* by = "tom") {
        room.OnReceived(RoomActions::DragPart.Key(),
                        RoomActions::DragPart.Named(part, place, Quaternion(1, 0, 0, 0), isHeld, {}, {}), by);
        RunFor(1);
    };
    // Taken after the body was scaled above, because scaling has moved the parts in the world.
    const Vector3 home = Part(LeftFemur).Transform().Position();
    drag(home + Vector3(0, 0, 0.3f), true);
    EXPECT_NEAR(Part(LeftFemur).Transform().Position().z, home.z + 0.3f, 1e-4f);
    drag(home + Vector3(0, 0, 0.3f), false);
    EXPECT_FALSE(Body().GetPartState(LeftFemur)->_PartStateData()->_isAtStartingPosition) << "for scenes";
    // A place that is no number must be ignored, and the part stays where the last good message
    // left it.
    drag(Vector3(std::numeric_limits<float>::quiet_NaN()), true);
    EXPECT_NEAR(Part(LeftFemur).Transform().Position().z, home.z + 0.3f, 1e-4f);
    // Let go 2 cm from home by somebody else, it glides back just as from one's own hand.
    drag(home + Vector3(0, 0, 0.02f), false);
    EXPECT_NEAR(DistanceFromHome(LeftFemur), 0, 1e-4f);

    // Whoever may not act can still read names.
    room.BecomeMember();
    PointAt(LeftFemur);
    Pull(1, 1);
    EXPECT_FALSE(Part(LeftFemur).Get<BonePartDemo>()->_IsGrabed());
    EXPECT_NE(Selected(), LeftFemur);
    Pull(0);

    // What a hand holds when its user's rights end goes home, for all.
    const Handle<NetworkManager> network = NetworkManager::Instance();
    // Rights are given by hand here, so that the part can be taken at all, and withdrawn while it
    // is held.
    NetworkManager::State().ClientWithPrivileges = true;
    PullOut(LeftFemur, {0, 0, 0.2f});
    NetworkManager::State().ClientWithPrivileges = false;
    network->OnRoleChanged();
    RunFor(1);
    EXPECT_NEAR(DistanceFromHome(LeftFemur), 0, 1e-4f);
    // Letting go of the trigger afterwards must not bring the part back to the hand.
    Pull(0);
    EXPECT_NEAR(DistanceFromHome(LeftFemur), 0, 1e-4f);
    drag(home + Vector3(0, 0, 0.3f), true);
    drag(Part(RightFemur).Transform().Position() + Vector3(0, 0, 0.3f), true, RightFemur, "ann");
    // Both femurs are held now, by different users. When tom's rights end, his part goes home and
    // ann's must not move at all.
    const float inHand = DistanceFromHome(RightFemur);
    NetworkManager::State().isTrueMaster = true;
    network->OnActingEnded({.userId = "tom"});
    RunFor(1);
    EXPECT_NEAR(DistanceFromHome(LeftFemur), 0, 1e-4f);
    EXPECT_EQ(DistanceFromHome(RightFemur), inHand) << "another one holds it";
    // The others have to hear that the part was let go, or it would stay in tom's hand for them.
    EXPECT_FALSE(*last(RoomActions::DragPart)->at("isGrabbed").As<bool>());
}

TEST_F(HandsOnBodyTest, TheButtonsOfALabelMeanItsPartForAllInTheRoom) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const Vector3 home = Part(RightFemur).Transform().Position();
    PullOut(RightFemur, {0, 0, 0.3f});
    Pull(0);
    PointAway();
    const Vector3 out = Part(RightFemur).Transform().Position();
    // Clicks the chosen button of the femur's label and gives the one message this sends. The
    // label is looked up anew for each click, as it may have changed meanwhile.
    const auto press = [&](Handle<Button> LabelPanel::* button) {
        room.sent.clear();
        (LabelOf(RightFemur).*button)->Click();
        RunFor(1);
        EXPECT_EQ(room.sent.size(), 1u);
        return room.sent.front();
    };
    const auto reset = press(&LabelPanel::_ResetButton);
    EXPECT_NEAR(DistanceFromHome(RightFemur), 0, 1e-4f);
    const auto hide = press(&LabelPanel::_HideButton);
    EXPECT_FALSE(Part(RightFemur).IsSwitchedOn());

    // As somebody else, who has selected another part.
    room.BecomeMember();
    // From here the test plays a member. Nothing may be sent on in answer to what it receives,
    // which the last line checks.
    room.sent.clear();
    Part(RightFemur).SetActive(true);
    SelectionController::Select(LeftFemur);
    // Puts the part outside again, for otherwise the reset would have nothing to do.
    Part(RightFemur).Get<BonePartDemo>()->PartMoveListener(out, {1, 0, 0, 0}, 0.1f, false);
    RunFor(0.5f);
    EXPECT_NEAR(DistanceFromHome(RightFemur), 0.3f, 0.01f);
    // The left femur is selected here, so this works only if the message itself tells which part
    // is meant.
    room.OnReceived(reset.first, reset.second);
    RunFor(1);
    EXPECT_LT(glm::distance(Part(RightFemur).Transform().Position(), home), 1e-4f);
    EXPECT_TRUE(Body().GetPartState(RightFemur)->_PartStateData()->_isAtStartingPosition);
    room.OnReceived(hide.first, hide.second);
    EXPECT_FALSE(Part(RightFemur).IsSwitchedOn());
    EXPECT_TRUE(Part(LeftFemur).IsSwitchedOn());
    EXPECT_TRUE(room.sent.empty());
}

TEST_F(HandsOnBodyTest, AStudentReadsNamesAndActsOnlyWithRights) {
    FakeRoom& room = FakeRoom::Reach({FakeRoom::Described("Hand")});
    NetworkManager::Instance()->JoinRoom(room.rooms.front(), "");
    room.Answer();
    PointAt(RightFemur);
    EXPECT_EQ(Labels(), Texts{NameOf(RightFemur)});
    // Takes the rights in both directions while the label is open. The last round leaves the user
    // without them, as the pulls below need it.
    for (const bool hasRights : {false, true, false}) {
        room.GiveRights(hasRights);
        EXPECT_EQ(LabelOf(RightFemur)._HideButton->IsUsable(), hasRights) << "it was open before";
    }
    Pull(1, 1);
    EXPECT_FALSE(Part(RightFemur).Get<BonePartDemo>()->_IsGrabed());
    Pull(0);
    EXPECT_EQ(Selected(), "");
}

// Each name gets a label of its own, which must not be wider than the room beside the body. The
// text, once broken into lines, has to fit its area, with half a unit for rounding.
TEST_F(HandsOnBodyTest, ALongNameStaysBetweenThePartAndTheWindows) {
    constexpr float Room = 236; // canvas units, from an arm to the windows at both sides
    const char* names[] = {
        "Rib",
        "Right femur",
        "Left extensor carpi radialis longus muscle",
        "Musculus extensor carpi radialis longus sinister",
        "Linker langer speichenseitiger Handstrecker",
        "Musculus sternocleidomastoideus dexter",
        "Linker Oberarmspeichenmuskel",
        "Левая грудино-ключично-сосцевидная мышца",
    };
    for (const char* name : names) {
        VRLabelManager::CreatePersistentLabel(name, Part(RightFemur).Transform());
        Frame();
        // Nothing is pointed at or selected, and each round deletes its label, so the last open
        // one is the one just made.
        const LabelPanel& label = *OpenLabels().back();
        const AnchoredRect& text = label._LabelText->Area();
        EXPECT_EQ(label._LabelText->Text(), name);
        EXPECT_LE(AsRect(&label.Transform())->Width(), Room) << name;
        // The size the text takes after wrapping, compared with the area it was given.
        const Vector2 needed = label._LabelText->Layout().size;
        EXPECT_LE(needed.x, text.Width() + 0.5f) << name;
        EXPECT_LE(needed.y, text.Height() + 0.5f) << name;
        VRLabelManager::DeletePersistentLabel(name);
        Frame();
    }
}

// A name chooses its place when one begins to point and keeps it as long as one points. Windows
// that come or go count at the next choice.
TEST_F(HandsOnBodyTest, ANameStandsBesideBodyAndWindows) {
    const auto place = [&] {
        const AnchoredRect& panel = *AsRect(&LabelOf(RightFemur).Transform());
        return panel.PointToWorld(Vector3(panel.LocalRect().Center(), 0));
    };
    const auto pointAnew = [&] {
        PointAway();
        PointAt(RightFemur);
    };
    PointAt(RightFemur);
    const Vector3 first = place();
    EXPECT_GT(first.x, BoundsOf(Part(RightFemur)).Center().x) << "as the part lies in the body";

    const Vector3 eyes = Brantor::Session::Current().PlayerCamera()->Transform().Position();
    // Looks from the eyes at four points across the panel's middle line. No ray may hit the body,
    // and whatever it hits among the windows must belong to the label itself.
    const auto isBeside = [&] { // body and windows
        const AnchoredRect& panel = *AsRect(&LabelOf(RightFemur).Transform());
        const Rect area = panel.LocalRect();
        return std::ranges::all_of(std::array{0.0f, 0.3f, 0.7f, 1.0f}, [&](float share) {
            const Vector3 point = panel.PointToWorld({area.x + share * area.width, area.Center().y, 0});
            const Ray ray{eyes, point - eyes};
            return !runtime->Single<Picking>()->Cast(ray) &&
                   std::ranges::all_of(runtime->Pointing().HitsAt(ray), [&](const Pointing::Hit& hit) {
                       return hit.object->Transform().IsWithin(panel);
                   });
        });
    };
    EXPECT_TRUE(isBeside());
    const auto openBefore = [&](const Vector3& point) {
        const Handle<Canvas> window =
            Template::Parse(
                R"(<Object name="Window" size="0.2 0.2"><Canvas space="World"/><Image/></Object>)", "test")
                ->Instantiate<Canvas>(Scene());
        // At four fifths of the way from the eyes to the point, so that the window covers it.
        window->Transform().SetPosition(glm::mix(eyes, point, 0.8f));
        window->Transform().SetRotation(LookAlong(point - eyes));
        return window;
    };
    const Handle<Canvas> window = openBefore(first);
    RunFor(0.5f);
    EXPECT_EQ(place(), first) << "it doesn't jump while one points";
    // Pointing away ends the name, so pointing again lets it choose a place beside the window.
    pointAnew();
    const Vector3 second = place();
    EXPECT_TRUE(isBeside());
    window->Object().Destroy();
    RunFor(0.5f);
    EXPECT_EQ(place(), second) << "it doesn't jump while one points";
    // When the windows are placed anew, the name may move at once and takes its first place, which
    // is free again.
    StandsBeforeUser::Current()->Place();
    Frame();
    EXPECT_LT(glm::distance(place(), first), 1e-3f) << "the windows have come along with the user";

    Select(RightFemur);
    PointAway();
    // Nothing points at the part now, so its name is free to move as soon as a window covers it.
    openBefore(place());
    RunFor(1);
    EXPECT_TRUE(isBeside()) << "that of a selected part gives way";
}

// The window with the part's tools must give way when a part is dragged behind it, and return once
// the part is home.
TEST_F(HandsOnBodyTest, TheWindowOfAPartDoesNotHideWhereAHandHasTakenIt) {
    constexpr const char* Frontal = "N01130020";
    const Engine::Transform& window =
        *Menu()._CanvasUIReferencesHolder->_PartToolsPanel->Transform().Parent();
    const Vector3 place = window.Position();
    const Vector3 eyes = Brantor::Session::Current().PlayerCamera()->Transform().Position();
    const auto isSeen = [&](const char* id) {
        // The part counts as seen when no window lies on the line from the eyes to its middle.
        const Vector3 way = BoundsOf(Part(id)).Center() - eyes;
        return runtime->Pointing().HitsAt(Ray{eyes, way}).empty();
    };
    const auto isNameSeen = [&] {
        const AnchoredRect& name = *AsRect(&LabelOf(Frontal).Transform());
        const Rect area = name.LocalRect();
        // Here the nearest hit may be the name itself; anything else before it would hide it.
        return std::ranges::all_of(std::array{0.1f, 0.5f, 0.9f}, [&](float share) {
            const Vector3 point = name.PointToWorld({area.x + share * area.width, area.Center().y, 0});
            const auto hits = runtime->Pointing().HitsAt(Ray{eyes, point - eyes});
            return hits.empty() || hits.front().object->Transform().IsWithin(name);
        });
    };
    // No way at all: this just takes hold of the part, which by itself must not move the window.
    PullOut(Frontal, {0, 0, 0});
    EXPECT_EQ(window.Position(), place);
    const Vector3 hand = handPlace, home = BoundsOf(Part(Frontal)).Center();
    // On the line through the window, twice as far from the eyes as the window is.
    const Vector3 behindWindow = eyes + 2.0f * (place - eyes);
    for (int step = 1; step <= 10; ++step) {
        // Ten steps of 0.12 lead to 1.2 times the way, so the part passes behind the window and
        // comes a bit beyond it.
        MoveHand(hand + (behindWindow - home) * (0.12f * float(step)));
        RunFor(0.1f);
        EXPECT_TRUE(isSeen(Frontal)) << step;
        EXPECT_TRUE(isSeen(LeftFemur)) << step;
        EXPECT_TRUE(isNameSeen()) << step;
    }
    // Back to exactly the place behind the window, where the part is let go and stays.
    MoveHand(hand + behindWindow - home);
    Pull(0, 0.5f);
    PointAway();
    EXPECT_TRUE(isSeen(Frontal));
    EXPECT_NE(window.Position(), place);
    EXPECT_TRUE(isNameSeen());
    Select(LeftFemur);
    EXPECT_TRUE(isSeen(Frontal)) << "also beside the window of another part";
    BonePartDemo::ResetAllParts();
    RunFor(1);
    EXPECT_EQ(window.Position(), place);
}

// A guest follows the host's diagram and can read about the chosen part, with rights or without.
// Here the part can neither be taken nor selected, not even by somebody with rights.
TEST_F(HandsOnBodyTest, TheDiagramsPartIsReadAboutAndStaysWhole) {
    FakeRoom& room = FakeRoom::Reach({FakeRoom::Described("Hand")});
    NetworkManager::Instance()->JoinRoom(room.rooms.front(), "");
    room.Answer();
    RunFor(11); // the host never tells what the room shows
    room.OnReceived(RoomActions::Mode.Key(), RoomActions::Mode.Named("Diagram", true));
    // Messages about the diagram name the part without its first letter.
    const std::string item = std::string(RightFemur).substr(1);
    room.OnReceived(RoomActions::DiagramSelect.Key(), RoomActions::DiagramSelect.Named("", item));
    ASSERT_TRUE(WaitUntil([] { return Body().SpawnedObject(RightFemur) && !IsLoading(); }));
    RunFor(1);
    const CanvasUIReferencesHolder& windows = *CanvasUIReferencesHolder::s_Instance();
    const auto diagram = PanelOf<DiagramPanel>(windows._DiagramPanel);
    for (const bool hasRights : {false, true}) {
        room.GiveRights(hasRights);
        RunFor(0.5f);
        EXPECT_EQ(diagram->_DiagramPanelBackground->IsActive(), hasRights);
        EXPECT_EQ(windows._MainMenuPanel->IsPanelActive(), !hasRights);
        ASSERT_TRUE(diagram->_DescriptionPanel->IsActive());
        EXPECT_EQ(diagram->_DescriptionPanel->FindInChildren<Label>()->Text(), NameOf(RightFemur));

        AimFromEyes(RightFemur);
        // A short pull would select elsewhere and a long one would grab, so both are tried.
        for (const float held : {0.1f, 1.0f}) {
            Pull(1, held);
            EXPECT_FALSE(Part(RightFemur).Get<BonePartDemo>()->_IsGrabed());
            Pull(0);
            EXPECT_EQ(Selected(), "");
        }
    }
    const Quaternion before = Model().Rotation();
    Push(HandSide::Right, {1, 0}, 0.5f);
    Push(HandSide::Right, {0, 0}, 0.1f);
    // The dot product is the cosine of half the angle between the two. Less than 0.99 means a turn
    // of more than about 16 degrees. The absolute value is needed because a quaternion and its
    // negative are the same rotation.
    EXPECT_LT(std::abs(glm::dot(before, Model().Rotation())), 0.99f) << "with rights it is turned";
    room.OnReceived(RoomActions::Mode.Key(), RoomActions::Mode.Named("Systems", true));
    RunFor(0.5f);
    EXPECT_FALSE(diagram->_DescriptionPanel->IsActive());
}

TEST_F(HandsOnBodyTest, WindowsComeAlongWithWhatIsChosenOnceMore) {
    const Engine::Transform& window = Menu()._CanvasUIReferencesHolder->_PartToolsPanel->Transform();
    Select(RightFemur);
    const Vector3 place = window.Position();
    // The report's z points forward while the user looks along -z in the world, so one step ahead
    // here is -1 there.
    headset->report.head.position.z += 1;
    // The same part again: though the selection doesn't change, the windows must follow the user
    // by that step.
    Select(RightFemur);
    EXPECT_EQ(Selected(), RightFemur);
    EXPECT_LT(glm::distance(window.Position(), place - Vector3(0, 0, 1)), 0.01f);
}
