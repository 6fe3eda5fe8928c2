/*
 * Plays fingers on a phone's screen and checks how model, camera and selection answer. Touch
 * events go into the runtime's input, a frame follows, and the tests compare the model's rotation,
 * the camera's place or the pixel of a part before and after. Where two fingers act, both moves
 * are fed before the one frame, as they would otherwise be seen one at a time. Several tests slide
 * the systems window away first and let that end, so that the fingers meet the model.
 */
#include "anatomy/AnatomyModule.h"
#include "core/AppModule.h"
#include "engine/Screen.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelInSight.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/pointer/IFocusable.h"
#include "interaction/pointer/ModelLock.h"
#include "interaction/pointer/ModelPointer.h"
#include "multiuser/bus/AllStateactions.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "ui/widgets/SlidingArrow.h"

using namespace Engine;
using namespace Brantor::Anatomy;

class TouchTest : public BodyInterfaceTest {
protected:
    // The body is opened here, so a test starts with the app running. Nothing is drawn, but size
    // and density still decide what a pixel means to a finger.
    explicit TouchTest(const Vector2& size = {390, 844}, float dotsPerInch = 160)
        : BodyInterfaceTest({.size = size, .dotsPerInch = dotsPerInch, .drawing = false}) {
        OpenBody({.product = Brantor::ProductType::android, .service = "none"});
    }
    // A frame follows each event, so a sequence of calls is spread over time as a real touch is.
    void Feed(InputEvent::Kind kind, const Vector2& pixel, int finger = 0) {
        runtime->Input().Feed({.kind = kind, .position = pixel, .finger = finger});
        Frame();
    }
    // Moves in twenty equal steps, and the last one lies exactly on the end, so lifting the finger
    // there adds no movement.
    void Drag(const Vector2& from, const Vector2& to) {
        constexpr int Steps = 20;
        Feed(InputEvent::Kind::TouchDown, from);
        for (int step = 1; step <= Steps; ++step)
            Feed(InputEvent::Kind::TouchMoved, glm::mix(from, to, float(step) / Steps));
        Feed(InputEvent::Kind::TouchUp, to);
    }
    /// With so many pixels between the middle and each finger, one after another.
    void Pinch(const Vector2& middle, const std::vector<float>& reaches) {
        // The fingers stand below and above the middle in y, so a reach is half their distance:
        // {100, 280} takes them from 200 to 560 pixels apart and enlarges 2.8 times.
        Feed(InputEvent::Kind::TouchDown, middle - Vector2(0, reaches.front()), 0);
        Feed(InputEvent::Kind::TouchDown, middle + Vector2(0, reaches.front()), 1);
        for (std::size_t i = 1; i < reaches.size(); ++i) {
            for (int step = 1; step <= 20; ++step) {
                const Vector2 reach(0, glm::mix(reaches[i - 1], reaches[i], float(step) / 20));
                // Fed without a frame; the Feed after it runs the frame for both fingers.
                // Otherwise the middle would swing to and fro with every step.
                runtime->Input().Feed({.kind = InputEvent::Kind::TouchMoved, .position = middle - reach});
                Feed(InputEvent::Kind::TouchMoved, middle + reach, 1);
            }
        }
        Feed(InputEvent::Kind::TouchUp, middle + Vector2(0, reaches.back()), 1);
        Feed(InputEvent::Kind::TouchUp, middle - Vector2(0, reaches.back()), 0);
        RunFor(0.5f);
    }
};

struct PhoneScreen {
    Vector2 size;
    float dotsPerInch;
};
// Runs its tests once for each screen, so that distances given in pixels are tried at two
// densities.
class TouchScreenTest : public TouchTest, public testing::WithParamInterface<PhoneScreen> {
protected:
    TouchScreenTest() : TouchTest(GetParam().size, GetParam().dotsPerInch) {}
};
INSTANTIATE_TEST_SUITE_P(Pixels, TouchScreenTest,
                         testing::Values(PhoneScreen{{390, 844}, 160}, PhoneScreen{{1080, 2340}, 420}),
                         [](const auto& screen) { return screen.index ? "Many" : "Few"; });

// A drag belongs to whatever it began on. One that starts on the model goes on turning it over the
// menu, and one that starts on the menu never turns it.
TEST_F(TouchTest, AFingerTurnsTheModelAlsoOverTheMenuUntilItIsLifted) {
    const Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    const Vector2 chest(100, 544), menu(100, 20), up(0, 200);
    // Gives the angle between the rotations before and after one drag, whatever the model's
    // rotation was at first.
    const auto turnBy = [&](const Vector2& from, const Vector2& to) {
        const Quaternion before = model.Rotation();
        Drag(from, to);
        return glm::angle(glm::inverse(before) * model.Rotation());
    };
    // Both drags go the same way, but the second ends 200 pixels away from the menu. Equal angles
    // show that the menu took nothing from the first.
    EXPECT_NEAR(turnBy(chest, menu), turnBy(chest + up, menu + up), 0.001f);
    EXPECT_EQ(turnBy(chest, chest), 0);
    EXPECT_EQ(turnBy(menu, chest), 0) << "it has scrolled the menu";
}

TEST_F(TouchTest, TwoFingersKeepTheModelAlsoOverTheMenu) {
    const CanvasUIReferencesHolder& windows = *CanvasUIReferencesHolder::s_Instance();
    windows._SystemsPanel->Object().FindInChildren<SlidingArrow>()->ShowWindow(false);
    RunFor(1);
    const float before = ModelInSight::Measure()->metre;
    const Vector2 femur = PartOnScreen("N01710190").value();
    // The lower finger ends at y = 20, over the menu. With the femur at y = 300 the reach grows
    // from 100 to 280, so a metre must become about 2.8 times as large.
    Pinch(femur, {100, femur.y - 20});
    EXPECT_NEAR(ModelInSight::Measure()->metre / before, (femur.y - 20) / 100, 0.1f);
}

// One finger may be the first of two, so the model waits a moment before it turns.
TEST_F(TouchTest, AFingerTurnsTheModelOnceNoSecondOneFollows) {
    const Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    const Quaternion first = model.Rotation();
    Vector2 finger(100, 544);
    Feed(InputEvent::Kind::TouchDown, finger);
    // Four moves of 10 pixels fit into this time at 64 frames a second, at 0, 1/64, 2/64 and 3/64
    // s. After these 40 pixels the model must still stand as it did.
    for (float seconds = 0; seconds < 0.05f; seconds += 1.0f / 64)
        Feed(InputEvent::Kind::TouchMoved, finger += Vector2(10, 0));
    EXPECT_EQ(model.Rotation(), first);
    for (int frame = 0; frame < 8; ++frame)
        Feed(InputEvent::Kind::TouchMoved, finger += Vector2(10, 0));
    EXPECT_NE(model.Rotation(), first);
}

// The spot held between two fingers must follow them and grow with their distance, at a slow and
// at a quick pace. Afterwards the messages sent meanwhile are played to a member of the room, who
// has to arrive at the same model and camera.
TEST_P(TouchScreenTest, TwoFingersKeepWhatTheyHold) {
    const PanelBase& systems = *CanvasUIReferencesHolder::s_Instance()->_SystemsPanel;
    systems.Object().FindInChildren<SlidingArrow>()->ShowWindow(false);
    RunFor(1); // else a finger would meet its handle
    const Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    CameraController& camera = *CameraController::s_Instance();
    const auto onScreen = [&](const Vector3& place) {
        return Vector2(camera._CameraRef->WorldToScreen(place));
    };
    // How many pixels a centimetre covers at this place, which is a measure of the scale at that
    // depth.
    const auto sizeAt = [&](const Vector3& place) {
        return glm::distance(onScreen(place), onScreen(place + Vector3(0.01f, 0, 0)));
    };
    const Vector3 modelStart = model.Position(), cameraStart = camera.GetCurrentCameraPosition();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const struct {
        int steps; // a calm hand or a quick one
        float by;
        Vector2 way;
    } cases[] = {{80, 2.5f, {30, 40}}, {4, 0.4f, {-20, -60}}, {30, 1, {60, 30}}};
    for (const auto& [steps, by, way] : cases) {
        // Distances below are meant for a screen 390 wide: the factor is 1 there and about 2.77 on
        // the one that is 1080 wide.
        const float pixels = runtime->Screen().Size().x / 390;
        const Vector2 from = PartOnScreen("N01710190").value(), to = from + way * pixels;
        // Dividing by the root keeps both ends of the pinch around the same reach. For a factor of
        // 2.5 it goes from about 19, 13 to 47, 32.
        const Vector2 before = Vector2(30, 20) * pixels / std::sqrt(by), after = before * by;
        // The point under the fingers' middle before they touch, in the model's coordinates, so
        // that it can be found again after model and camera have moved.
        const Vector3 held = model.PointToLocal(ModelPointer(from).Hit()->point);
        const float size = sizeAt(model.PointToWorld(held));
        Feed(InputEvent::Kind::TouchDown, from - before, 0);
        Feed(InputEvent::Kind::TouchDown, from + before, 1);
        for (int step = 1; step <= steps; ++step) {
            const Vector2 middle = glm::mix(from, to, float(step) / steps),
                          reach = glm::mix(before, after, float(step) / steps);
            runtime->Input().Feed({.kind = InputEvent::Kind::TouchMoved, .position = middle - reach});
            Feed(InputEvent::Kind::TouchMoved, middle + reach, 1);
        }
        Feed(InputEvent::Kind::TouchUp, to + after, 1);
        Feed(InputEvent::Kind::TouchUp, to - after, 0);
        Frame();
        EXPECT_LT(glm::distance(onScreen(model.PointToWorld(held)), to), pixels) << steps;
        EXPECT_NEAR(sizeAt(model.PointToWorld(held)) / size, by, 0.02f) << steps;
    }

    // The others in the room end with the same.
    const Vector3 modelEnd = model.Position(), cameraEnd = camera.GetCurrentCameraPosition();
    // Back to the beginning, so that only the messages can lead to the end.
    AnatomyModule::Instance()->_ModelHolder->Transform().SetPosition(modelStart);
    camera.PlaceCamera(cameraStart);
    room.BecomeMember();
    // The list is taken out of the room first, so anything sent while these messages are received
    // can't change the list being walked through.
    for (const auto& [key, values] : std::exchange(room.sent, {}))
        room.OnReceived(key, values);
    RunFor(1);
    EXPECT_LT(glm::distance(model.Position(), modelEnd), 1e-4f);
    EXPECT_LT(glm::distance(camera.GetCurrentCameraPosition(), cameraEnd), 1e-4f);
}

// The fingers go 40 times further apart or together, more than the model follows, and then return.
// The camera must be back at its distance too, for the whole body and for an isolated part.
TEST_F(TouchTest, FingersThatWentFurtherThanTheModelLeadItBack) {
    const CanvasUIReferencesHolder& windows = *CanvasUIReferencesHolder::s_Instance();
    windows._SystemsPanel->Object().FindInChildren<SlidingArrow>()->ShowWindow(false);
    SelectionController::Select("N01710190");
    for (const bool isAlone : {false, true}) {
        if (isAlone)
            PartToolsManager::s_Instance()->Isolate(true);
        RunFor(2);
        const Vector2 middle = PartOnScreen("N01710190").value();
        const float start = CameraController::s_Instance()->GetCurrentCameraPosition().z;
        for (const auto& [from, to] : {std::pair(4.0f, 160.0f), std::pair(160.0f, 4.0f)}) {
            // There and back in one touch; lifting the fingers in between would begin a new pinch
            // from where the model had stopped.
            Pinch(middle, {from, to, from});
            EXPECT_NEAR(CameraController::s_Instance()->GetCurrentCameraPosition().z, start, 0.01f * start)
                << isAlone << " to " << to;
        }
    }
}

// However one came close, pinching back must end at the whole body as it was at the start, and
// pinching further than that may not pile up.
TEST_F(TouchTest, FingersThatGoBackAsFarAsTheyCanSeeTheWholeBody) {
    const CanvasUIReferencesHolder& windows = *CanvasUIReferencesHolder::s_Instance();
    windows._SystemsPanel->Object().FindInChildren<SlidingArrow>()->ShowWindow(false);
    RunFor(1);
    const ModelInSight start = ModelInSight::Measure().value();
    const Vector2 femur = PartOnScreen("N01710190").value(), aside = femur + Vector2(60, 150);
    for (const char* near : {"", "N01710190"}) { // by the fingers alone, or by a flight
        // The empty name stands for coming closer by the fingers, eightfold from 20 to 160; the
        // other case focuses the femur.
        if (*near)
            GetFrom<IFocusable>(AnatomyDataManager::Instance()->SpawnedObject(near))->ToggleFocus(true);
        else
            Pinch(femur, {20, 160});
        RunFor(2);
        EXPECT_LT(ModelInSight::Measure()->free, 0.9f) << near;
        // Four pinches to a quarter each make 256 times smaller, far beyond the limit, and beside
        // the femur instead of on it.
        for (int again = 0; again < 4; ++again)
            Pinch(aside, {160, 40});
        RunFor(1);
        const ModelInSight end = ModelInSight::Measure().value();
        EXPECT_GE(end.free, start.free - 0.01f) << near;
        EXPECT_NEAR(end.metre, start.metre, 0.01f * start.metre) << near;
        // Enlarges 1.5 times. Had the surplus of the pinches before been kept, this would only use
        // up some of it.
        Pinch(femur, {40, 60});
        EXPECT_GT(ModelInSight::Measure()->metre, 1.3f * start.metre) << "at once, not only after as many";
        Pinch(femur, {60, 20});
        RunFor(1);
    }
}

// A femur moved to the middle of the screen must stay there while it is made smaller in small
// steps, and return to its first place only when the whole body does.
TEST_F(TouchTest, WhatTheHandHasMovedStaysBetweenFingersThatMakeItSmaller) {
    constexpr const char* Femur = "N01710190";
    const CanvasUIReferencesHolder& windows = *CanvasUIReferencesHolder::s_Instance();
    windows._SystemsPanel->Object().FindInChildren<SlidingArrow>()->ShowWindow(false);
    RunFor(1);
    const Vector2 start = PartOnScreen(Femur).value(), middle(195, 422), reach(30, 0);
    const float metre = ModelInSight::Measure()->metre;
    ClickAt(start);
    RunFor(2);
    Pinch(PartOnScreen(Femur).value(), {40, 80});
    PartToolsManager::s_SelectionController()->DeselectSelectedPart();
    RunFor(2);
    const Vector2 from = PartOnScreen(Femur).value();
    Feed(InputEvent::Kind::TouchDown, from - reach, 0);
    Feed(InputEvent::Kind::TouchDown, from + reach, 1);
    // The distance of the fingers doesn't change here, so this only carries the femur to the
    // middle.
    for (int step = 1; step <= 30; ++step) {
        const Vector2 to = glm::mix(from, middle, float(step) / 30);
        runtime->Input().Feed({.kind = InputEvent::Kind::TouchMoved, .position = to - reach});
        Feed(InputEvent::Kind::TouchMoved, to + reach, 1);
    }
    Feed(InputEvent::Kind::TouchUp, middle + reach, 1);
    Feed(InputEvent::Kind::TouchUp, middle - reach, 0);
    for (int time = 0; time < 4; ++time) {
        // Each pinch shrinks to 68 / 80 = 0.85, so all four together leave about 0.52 of the size,
        // still larger than the whole body at rest.
        Pinch(middle, {80, 68});
        RunFor(2);
        EXPECT_LT(glm::distance(PartOnScreen(Femur).value(), middle), 8) << time;
    }
    // Halves the size once more, which goes past the whole body and so ends at its resting place.
    Pinch(middle, {80, 40});
    RunFor(2);
    EXPECT_LT(glm::distance(PartOnScreen(Femur).value(), start), 2) << "the whole body is back";
    EXPECT_NEAR(ModelInSight::Measure()->metre, metre, 0.01f * metre);
}

TEST_F(TouchTest, ATapSelectsNothingWhileThatIsLocked) {
    const Vector2 femur = PartOnScreen("N01710190").value();
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    for (const ModelControl control : {ModelControl::Interact, ModelControl::Select}) {
        // Holds the lock until the end of the round. It needs a name, since a temporary would be
        // gone before the tap.
        const ModelLock watching{control};
        ClickAt(femur);
        EXPECT_FALSE(selection->AreAnyPartsSelected());
    }
    ClickAt(femur);
    EXPECT_TRUE(selection->AreAnyPartsSelected());
}

// A tap needn't hit a thin bone exactly, but one far from both bones counts as a tap on nothing
// and ends the selection.
TEST_F(TouchTest, ATapCloseBesideAThinBoneSelectsIt) {
    const Vector2 femur = PartOnScreen("N01710190").value(), other = PartOnScreen("N01720190").value(),
                  middle = (femur + other) / 2.0f;
    const auto isSelected = [] { return PartToolsManager::s_SelectionController()->IsSelected("N01710190"); };
    Vector2 beside = femur;
    // Walks pixel by pixel towards the gap between the legs until the pointer meets nothing, which
    // finds the femur's edge whatever its width. The tap then goes 4 pixels further.
    while (ModelPointer(beside).Hit())
        beside += glm::normalize(middle - femur);
    ClickAt(beside + 4.0f * glm::normalize(middle - femur));
    EXPECT_TRUE(isSelected());
    ClickAt(middle);
    EXPECT_FALSE(isSelected()) << "a tap on nothing";
}

// The last rotation sent must be exactly the one the model has after the finger is lifted, not
// that of an earlier move.
TEST_F(TouchTest, OthersInTheRoomSeeTheModelWhereTheFingerLeavesIt) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Drag({100, 544}, {180, 560});
    Frame();
    // Searches from the end, because the drag may have sent several actions with this key and only
    // the latest one counts.
    const auto last = std::find_if(room.sent.rbegin(), room.sent.rend(),
                                   [](const auto& action) { return action.first == 600; });
    ASSERT_NE(last, room.sent.rend());
    EXPECT_EQ(*AllStateactions::Find<Quaternion>(last->second, "Rotation"),
              AnatomyModule::Instance()->_ModelHolder->Transform().Rotation());
}
