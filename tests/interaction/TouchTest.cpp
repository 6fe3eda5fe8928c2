#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModuleManager.h"
#include "engine/Input.h"
#include "tests/ApplicationTest.h"
#include "ui/lobby/LobbyManager.h"

using namespace Engine;
using namespace Brantor::Anatomy;

class TouchTest : public ApplicationTest {
protected:
    TouchTest() : ApplicationTest({.size = {390, 844}, .dotsPerInch = 160, .drawing = false}) {
        OpenLobby({.product = Brantor::ProductType::android, .service = "none"});
        LobbyManager::Instance()->OpenAnatomy();
        EXPECT_TRUE(WaitUntil([] { return !AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty(); }));
        RunFor(2);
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
    const Transform& model = AnatomyModuleManager::Instance()->_ModelHolder->Transform();
    const Vector2 chest(100, 544), menu(100, 20);
    const Quaternion first = model.Rotation();
    Drag(chest, menu);
    const Quaternion turned = model.Rotation();
    EXPECT_NE(turned, first);
    Drag(chest, chest);
    EXPECT_EQ(model.Rotation(), turned);
}
