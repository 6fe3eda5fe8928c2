#include "anatomy/AnatomyModule.h"
#include "core/AppModule.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"

using namespace Engine;
using namespace Brantor::Anatomy;

class TouchTest : public BodyInterfaceTest {
protected:
    TouchTest() : BodyInterfaceTest({.size = {390, 844}, .dotsPerInch = 160, .drawing = false}) {
        OpenBody({.product = Brantor::ProductType::android, .service = "none"});
    }
    void Feed(InputEvent::Kind kind, const Vector2& pixel) {
        runtime->Input().Feed({.kind = kind, .position = pixel});
        Frame();
    }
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
