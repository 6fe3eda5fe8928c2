#include "anatomy/AnatomyModule.h"
#include "core/AppModule.h"
#include "engine/Screen.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/pointer/ModelLock.h"
#include "multiuser/bus/AllStateactions.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"

using namespace Engine;
using namespace Brantor::Anatomy;

class TouchTest : public BodyInterfaceTest {
protected:
    TouchTest() : BodyInterfaceTest({.size = {390, 844}, .dotsPerInch = 160, .drawing = false}) {
        OpenBody({.product = Brantor::ProductType::android, .service = "none"});
    }
    void Feed(InputEvent::Kind kind, const Vector2& pixel, int finger = 0) {
        runtime->Input().Feed({.kind = kind, .position = pixel, .finger = finger});
        Frame();
    }
    static float Distance() { return CameraController::s_Instance()->GetCurrentCameraPosition().z; }
    void Drag(const Vector2& from, const Vector2& to) {
        constexpr int Steps = 20;
        Feed(InputEvent::Kind::TouchDown, from);
        for (int step = 1; step <= Steps; ++step)
            Feed(InputEvent::Kind::TouchMoved, glm::mix(from, to, float(step) / Steps));
        Feed(InputEvent::Kind::TouchUp, to);
    }
};

TEST_F(TouchTest, AFingerThatLeavesOverTheMenuDoesNotTurnTheModelLater) {
    const Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    const Vector2 chest(100, 544), menu(100, 20);
    const Quaternion first = model.Rotation();
    Drag(chest, menu);
    const Quaternion turned = model.Rotation();
    EXPECT_NE(turned, first);
    Drag(chest, chest);
    EXPECT_EQ(model.Rotation(), turned);
}

TEST_F(TouchTest, AFingerTurnsTheModelOnceNoSecondOneFollows) {
    const Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    const Quaternion first = model.Rotation();
    Vector2 finger(100, 544);
    Feed(InputEvent::Kind::TouchDown, finger);
    for (float seconds = 0; seconds < 0.05f; seconds += 1.0f / 64)
        Feed(InputEvent::Kind::TouchMoved, finger += Vector2(10, 0));
    EXPECT_EQ(model.Rotation(), first);
    for (int frame = 0; frame < 8; ++frame)
        Feed(InputEvent::Kind::TouchMoved, finger += Vector2(10, 0));
    EXPECT_NE(model.Rotation(), first);
}

TEST_F(TouchTest, OnlyFingersThatPartQuicklyZoom) {
    const float start = Distance();
    for (const float apart : {8.0f, 20.0f}) { // pixels a frame
        Vector2 left(90, 500), right(110, 500);
        Feed(InputEvent::Kind::TouchDown, left, 0);
        Feed(InputEvent::Kind::TouchDown, right, 1);
        for (int frame = 0; frame < 7; ++frame) {
            left.x -= apart / 2;
            right.x += apart / 2;
            runtime->Input().Feed({.kind = InputEvent::Kind::TouchMoved, .position = left});
            Feed(InputEvent::Kind::TouchMoved, right, 1);
        }
        EXPECT_EQ(Distance() < start - 0.01f, apart > 8) << apart;
        Feed(InputEvent::Kind::TouchUp, right, 1);
        Feed(InputEvent::Kind::TouchUp, left, 0);
    }
}

TEST_F(TouchTest, ATapSelectsNothingWhileThatIsLocked) {
    const Vector2 femur = PartOnScreen("N01710190").value();
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    for (const ModelControl control : {ModelControl::Interact, ModelControl::Select}) {
        const ModelLock watching{control};
        ClickAt(femur);
        EXPECT_FALSE(selection->AreAnyPartsSelected());
    }
    ClickAt(femur);
    EXPECT_TRUE(selection->AreAnyPartsSelected());
}

TEST_F(TouchTest, OthersInTheRoomSeeTheModelWhereTheFingerLeavesIt) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Drag({100, 544}, {180, 560});
    Frame();
    const auto last = std::find_if(room.sent.rbegin(), room.sent.rend(),
                                   [](const auto& action) { return action.first == 600; });
    ASSERT_NE(last, room.sent.rend());
    EXPECT_EQ(*AllStateactions::Find<Quaternion>(last->second, "Rotation"),
              AnatomyModule::Instance()->_ModelHolder->Transform().Rotation());
}

TEST_F(TouchTest, InAPartOfTheDisplayFingersMoveTheModelLess) {
    const Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    const auto move = [&] {
        const float before = model.Position().x;
        Vector2 left(90, 500), right(110, 500);
        Feed(InputEvent::Kind::TouchDown, left, 0);
        Feed(InputEvent::Kind::TouchDown, right, 1);
        for (int frame = 0; frame < 10; ++frame) {
            runtime->Input().Feed({.kind = InputEvent::Kind::TouchMoved, .position = left += Vector2(4, 0)});
            Feed(InputEvent::Kind::TouchMoved, right += Vector2(4, 0), 1);
        }
        Feed(InputEvent::Kind::TouchUp, right, 1);
        Feed(InputEvent::Kind::TouchUp, left, 0);
        return model.Position().x - before;
    };
    const float whole = move();
    runtime->Screen().SetResolution({390, 700}, false);
    RunFor(1);
    const float share = glm::length(Vector2(390, 700)) / glm::length(Vector2(390, 844));
    EXPECT_NE(whole, 0);
    EXPECT_NEAR(move() / whole, share, 0.01f);
}
