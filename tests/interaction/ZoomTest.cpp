#include "interaction/camera/CameraController.h"
#include "interaction/camera/ZoomController.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"

using namespace Engine;

namespace {

class ZoomTest : public BodyInterfaceTest {
protected:
    static float Camera() { return CameraController::s_Instance()->GetCurrentCameraPosition().z; }
    void Step(float seconds, int frames) {
        for (int frame = 0; frame < frames; ++frame)
            Frame(seconds);
    }
};

} // namespace

TEST_F(ZoomTest, MembersComeAsFarAsTheirHostWhateverTheirFramesTake) {
    OpenBody();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const float start = Camera();
    for (int notch = 0; notch < 3; ++notch) {
        Feed({.kind = InputEvent::Kind::PointerMoved, .position = {640, 360}});
        Feed({.kind = InputEvent::Kind::Wheel, .position = {0, 1}});
        RunFor(0.1f);
    }
    RunFor(3);
    const float end = Camera();
    EXPECT_LT(end, start - 0.1f);
    const auto sent = std::exchange(room.sent, {});
    ASSERT_EQ(sent.size(), 3u);

    room.BecomeMember();
    for (const float frame : {1.0f / 60, 0.1f, 0.5f}) {
        CameraController::s_Instance()->PlaceCamera({0, 0, start});
        CameraController::s_Instance()->Object().Get<ZoomController>()->ForgetWay();
        for (const auto& [key, values] : sent) {
            room.OnReceived(key, values);
            Step(frame, 1);
        }
        Step(frame, int(3 / frame));
        EXPECT_NEAR(Camera(), end, 0.005f) << frame;
    }
}
