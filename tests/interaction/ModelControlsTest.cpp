/*
 * Drives the controls that turn and move the body by mouse, finger or headset sticks, with the
 * same tests run for three products. SetUp brings the body into view, and TurnAndMove makes the
 * gestures that the device has. The tests check that a member without rights cannot move the
 * model, that a player who loses his rights is told where it stands, and that smooth turns and
 * moves which overlap both arrive.
 */
#include "anatomy/SystemsManager.h"
#include "engine/xr/ScriptedHeadset.h"
#include "interaction/camera/ModelTransformInteractionController.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/WearHeadset.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"

#include <map>

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Engine;

/// The body before somebody in a room, with what turns and moves it on his device.
class ModelControlsTest : public BodyInterfaceTest, public testing::WithParamInterface<ProductType> {
protected:
    void SetUp() override {
        OpenLobby({.product = GetParam(), .service = "none"});
        if (Platform::Current()._IsVR())
            headset = WearHeadset(*runtime);
        EnterAnatomy();
        AnatomyModule::Instance()->ChangeModelMode(ModelModes::Model);
        SystemsManager::Instance()->EnableSystem(true, "S01", {});
        // Parts appear some time after their system is switched on, so the gestures wait until at
        // least one has been spawned.
        ASSERT_TRUE(WaitUntil([] { return !AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty(); }));
        RunFor(3);
    }
    void TurnAndMove() {
        if (headset)
            return PushSticks();
        Turn({640, 300}, {700, 340});
        MoveModel({640, 300}, {700, 340});
    }
    void PushSticks() {
        // Both sticks are pushed all the way and then let go, or the push would last into the
        // checks that follow.
        for (const float way : {1.0f, 0.0f}) {
            for (const HandSide side : HandSides)
                headset->report.HandAt(side).stick = {0, way};
            RunFor(0.5f);
        }
    }
    /// With the left button, or with one finger.
    void Turn(const Vector2& from, const Vector2& to) {
        using Kind = InputEvent::Kind;
        if (!Platform::Current()._IsMobile())
            return Drag({from, glm::mix(from, to, 0.5f), to}, 0.2f);
        // Small steps give the finger a path: from (640, 300) to (700, 340) it goes on by (3, 2)
        // pixels each time.
        constexpr int Steps = 20;
        Feed({.kind = Kind::TouchDown, .position = from});
        for (int step = 1; step <= Steps; ++step)
            Feed({.kind = Kind::TouchMoved, .position = glm::mix(from, to, float(step) / Steps)});
        Feed({.kind = Kind::TouchUp, .position = to});
    }

    // Null unless the product is a headset's, which is also how TurnAndMove picks its gestures.
    ScriptedHeadset* headset = nullptr;
};

// In the order of the products below, as the name is looked up by index.
constexpr const char* Controls[] = {"Desktops", "TouchScreens", "Headsets"};
INSTANTIATE_TEST_SUITE_P(On, ModelControlsTest,
                         testing::Values(ProductType::windows, ProductType::android, ProductType::vr_windows),
                         [](const auto& device) { return Controls[device.index]; });

TEST_P(ModelControlsTest, StandStillForWhoOnlyWatches) {
    const Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    const Vector3 place = model.Position();
    const Quaternion turn = model.Rotation();
    FakeRoom::Enter();
    TurnAndMove();
    EXPECT_EQ(model.Position(), place);
    EXPECT_EQ(model.Rotation(), turn);

    // The same gestures now succeed, which shows that it was the missing right that held the model
    // before.
    NetworkManager::State().ClientWithPrivileges = true;
    TurnAndMove();
    EXPECT_NE(model.Position(), place);
    EXPECT_NE(model.Rotation(), turn);
}

TEST_P(ModelControlsTest, TellWhereItStandsToWhoseRightsEndWhileHeTurnsIt) {
    FakeRoom& room = FakeRoom::Reach();
    NetworkManager::Instance()->CreateRoom({.RoomTitle = "Anatomy"}, "");
    room.Answer();
    room.Come({.userId = "peter", .name = "Peter", .mayAct = true});
    TurnAndMove();
    // The two lists run in parallel, a receiver for each message, so they are emptied together.
    room.sent.clear();
    room.receivers.clear();
    room.players.back().mayAct = false;
    room.ShowPlayers();
    const Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    // Insert keeps the first message of each key, so this holds the first place and turn that
    // Peter is told after his right has ended.
    std::map<int, NetValues> told;
    for (std::size_t i = 0; i < room.sent.size(); ++i) {
        if (room.receivers[i] == "peter")
            told.insert(room.sent[i]);
    }
    using All = AllStateactions;
    const auto* place = All::Find<Vector3>(told[RoomActions::BodyPosition.Key()], "Position");
    const auto* turn = All::Find<Quaternion>(told[RoomActions::BodyRotation.Key()], "Rotation");
    ASSERT_TRUE(place && turn);
    EXPECT_EQ(*place, model.Position());
    EXPECT_EQ(*turn, model.Rotation());
}

TEST_P(ModelControlsTest, ATurnArrivesWhereOthersHaveTheModelElsewhere) {
    const Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    const auto controls = model.Object().Get<ModelTransformInteractionController>();
    const Quaternion side = FromEuler({0, 90, 0}), back = FromEuler({0, 180, 0});
    const Vector3 start = model.Position(), middle = start + Vector3(0.2f, 0, 0),
                  above(start.x, start.y + 0.1f, start.z);
    controls->SmoothTurnAround(middle, side, 0.3f);
    RunFor(0.05f);
    // The move starts 0.05 s into a turn of 0.3 s and takes over the position, while the rotation
    // still has to reach its own end.
    controls->SmoothMoveObject(above, 0.3f);
    RunFor(1);
    EXPECT_GT(std::abs(glm::dot(model.Rotation(), side)), 0.9999f);
    EXPECT_LT(glm::distance(model.Position(), above), 1e-4f);

    // This is where the turn about middle from side to back would bring the position: the offset
    // (-0.2, 0.1, 0) makes a quarter turn, which leaves its height and puts the 0.2 m along z. The
    // rotation is meanwhile called back to side, so place and turn each have to follow their own
    // last target.
    const Vector3 end = middle + back * glm::inverse(side) * (above - middle);
    controls->SmoothTurnAround(middle, back, 0.3f);
    RunFor(0.05f);
    controls->SmoothRotObject(side, 0.3f);
    controls->SmoothMoveObject(end, 0.3f);
    RunFor(1);
    EXPECT_GT(std::abs(glm::dot(model.Rotation(), side)), 0.9999f);
    EXPECT_LT(glm::distance(model.Position(), end), 1e-4f);
}
