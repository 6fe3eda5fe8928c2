/*
 * Feeds raw events of mouse, touch, hands and headset into the runtime and checks which subscribed
 * actions hear of them. Which subscriptions are accepted depends on the product, so a test sets it
 * and initializes the manager before it subscribes. Events are fed first and take effect in the
 * frames run afterwards. Subscribing gives a holder, which is needed to remove that subscription
 * later, and an empty holder means that it was refused.
 */
#include "core/input/InputManager.h"

#include "core/Platform.h"
#include "engine/xr/Headset.h"
#include "engine/xr/ScriptedHeadset.h"
#include "tests/SceneTest.h"

using namespace Brantor::Input;
using Brantor::Platform;
using Brantor::ProductType;
using Kind = Engine::InputEvent::Kind;

namespace {

class InputManagerTest : public SceneTest {
protected:
    // The product must be set before the manager initializes. The frame lets the routine get on
    // before the test subscribes.
    void StartAs(ProductType product) {
        Platform::Current().product = product;
        Scene().Routines().Start(InputManager::s_Instance()->InitializeFeature());
        Frame();
    }
    // Press and release come in the same frame and at the same position, so the press can't count
    // as a hold.
    void Tap(Engine::MouseButton button = Engine::MouseButton::Left) {
        runtime->Input().Feed({.kind = Kind::ButtonDown, .position = {10, 10}, .button = button});
        runtime->Input().Feed({.kind = Kind::ButtonUp, .position = {10, 10}, .button = button});
        Frame();
    }
    ActionCallback Count() {
        return [this](const auto&) { ++count; };
    }
    int count = 0;
};

} // namespace

TEST_F(InputManagerTest, SubscriptionsAreRemovedOneByOneOrAllTogether) {
    StartAs(ProductType::windows);
    const ActionCallback callback = Count();
    const ActionHolder first = InputManager::SetLeftMouseTapAction(callback);
    const ActionHolder second = InputManager::SetLeftMouseTapAction(callback);
    // The same callback subscribed twice gives equal holders but is called twice per tap. Removing
    // one holder takes away one subscription only: 2 calls, then 1 more, makes 3.
    EXPECT_EQ(first, second);
    Tap();
    EXPECT_EQ(count, 2);
    InputManager::RemoveAction(first);
    Tap();
    EXPECT_EQ(count, 3);

    InputManager::SetLeftMouseHoldStopedAction(callback);
    InputManager::ClearSubscribedActions();
    Tap();
    runtime->Input().Feed({.kind = Kind::ButtonDown});
    // Half a second is held to be long enough for a hold, so the stop action would be heard here
    // if it were still subscribed.
    RunFor(0.5f);
    runtime->Input().Feed({.kind = Kind::ButtonUp});
    Frame();
    EXPECT_EQ(count, 3);
}

TEST_F(InputManagerTest, WhoKeepsActionsHimselfHearsThatAllAreCleared) {
    StartAs(ProductType::windows);
    // Adds to the same count as the actions do. The first hold gives 2, for start and stop, and
    // each of the two clearings gives 1, so 4 at the end means that the second hold was heard by
    // nobody.
    InputManager::s_Instance()->OnClearSubscribedActions.Add([this] { ++count; });
    InputManager::SetRightMouseHoldStartedAction(Count());
    InputManager::SetRightMouseHoldStopedAction(Count());
    const auto hold = [this] {
        runtime->Input().Feed({.kind = Kind::ButtonDown, .button = Engine::MouseButton::Right});
        RunFor(0.5f);
        runtime->Input().Feed({.kind = Kind::ButtonUp, .button = Engine::MouseButton::Right});
        Frame();
    };
    hold();
    EXPECT_EQ(count, 2);
    InputManager::ClearSubscribedActions();
    InputManager::ClearSubscribedActions();
    hold();
    EXPECT_EQ(count, 4);
}

TEST_F(InputManagerTest, StartingAgainKeepsSubscriptions) {
    StartAs(ProductType::windows);
    InputManager::SetLeftMouseTapAction(Count());
    // Initializing again must neither drop the subscription nor connect it twice. Either would
    // show in the count after one tap.
    StartAs(ProductType::windows);
    Tap();
    EXPECT_EQ(count, 1);
}

TEST_F(InputManagerTest, TheOtherKindOfBuildIsRefused) {
    // Nothing has been started yet, so this is refused just like a mouse action in a headset
    // build. Each refusal logs one error.
    const ActionHolder tooEarly = InputManager::SetLeftMouseTapAction(Count());
    EXPECT_EQ(tooEarly, ActionHolder());
    StartAs(ProductType::vr_windows);
    EXPECT_EQ(InputManager::SetLeftMouseTapAction(Count()), ActionHolder());
    EXPECT_EQ(TakeErrors().size(), 2u);
    // Removing an empty holder does no harm but is logged as an error.
    InputManager::RemoveAction(tooEarly);
    EXPECT_EQ(TakeErrors().size(), 1u);

    InputManager::SetSelectRightPressDownAction(Count());
    InputManager::SetSelectLeftPressDownAction(Count());
    runtime->Input().Feed({.kind = Kind::HandPressed, .handButton = Engine::HandButton::Grip});
    Frame();
    // The event belongs to one hand, so just one of the two subscriptions may hear it.
    EXPECT_EQ(count, 1);
}

TEST_F(InputManagerTest, SticksTellWhereTheyArePushedUntilTheyAreLetGo) {
    StartAs(ProductType::vr_windows);
    std::string told;
    InputManager::SetThumbStickLeftStartedAction(
        [&](const Engine::InputAction::Context& event) { told += event.vector.x < 0 ? "left " : "right "; });
    InputManager::SetThumbStickLeftStopedAction([&](const auto&) { told += "rest "; });
    const auto push = [&](float x, Engine::HandSide hand = Engine::HandSide::Left) {
        runtime->Input().Feed({.kind = Kind::HandStick, .position = {x, 0}, .hand = hand});
        Frame();
        // Hands over what was told and empties it, so each push answers for its own frame only.
        return std::exchange(told, {});
    };
    EXPECT_EQ(push(0.1f), ""); // it never comes to rest in the very middle
    EXPECT_EQ(push(1, Engine::HandSide::Right), "");
    // A push that stays where it is isn't told again, but going over to the other side is a new
    // start, without a rest between them.
    EXPECT_EQ(push(0.6f), "right ");
    EXPECT_EQ(push(0.6f), "");
    EXPECT_EQ(push(-1), "left ");
    // A hand that gets lost sends no more stick events, so losing it has to count as letting go.
    runtime->Input().Feed({.kind = Kind::HandLost, .hand = Engine::HandSide::Left});
    Frame();
    EXPECT_EQ(told, "rest ");
}

TEST_F(InputManagerTest, TellsWhetherHandsAreBareOrHoldControllers) {
    using namespace Engine;
    StartAs(ProductType::vr_windows);
    std::string told;
    InputManager::SetOnHandTrackedAction([&](const auto&) { told += "bare "; });
    InputManager::SetOnControllerTrackedAction([&](const auto&) { told += "controllers "; });
    auto worn = std::make_unique<ScriptedHeadset>();
    // Taken before the ownership moves to the runtime, so that the test can still change what the
    // headset reports.
    ScriptedHeadset& headset = *worn;
    runtime->Headset().Add(std::move(worn));
    for (const HandKind kind :
         {HandKind::Controller, HandKind::Fingers, HandKind::None, HandKind::Controller}) {
        headset.report.hands[0].kind = headset.report.hands[1].kind = kind;
        RunFor(0.1f);
    }
    // Only changes are told, and None is passed over in silence: four reports give three words.
    EXPECT_EQ(told, "controllers bare controllers ");
}

TEST_F(InputManagerTest, OnPhonesTheFirstFingerTaps) {
    StartAs(ProductType::android);
    // The action for the left mouse button is the one that a tap of the finger sets off in this
    // build.
    InputManager::SetLeftMouseTapAction(Count());
    runtime->Input().Feed({.kind = Kind::TouchDown, .position = {10, 10}, .finger = 0});
    Frame();
    EXPECT_TRUE(InputManager::s_Touch1._IsPressent());
    // One finger fills only the first touch. The second must neither be present nor have a finger.
    EXPECT_FALSE(InputManager::s_Touch2._IsPressent() || InputManager::s_Touch2._Finger());
    EXPECT_EQ(InputManager::s_PointerPos(), Engine::Vector2(10, 10));
    runtime->Input().Feed({.kind = Kind::TouchUp, .position = {10, 10}, .finger = 0});
    Frame();
    EXPECT_EQ(count, 1);
}
