/*
 * Drives the ultrasound module as a user would, with pointer, wheel, key and touch events, and as
 * a room would, with numbered messages, then checks where the probe lies, what its camera shows
 * and what is sent. The tests enter the module through OpenModule or EnterModule and read its
 * state from singletons, so the module has to be open before the probe is asked for. FakeRoom
 * records outgoing messages in sent, which many tests empty just before the step they measure.
 * Positions are compared in the body's space or, where a finger or pointer is followed, in pixels.
 */
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/SystemsManager.h"
#include "engine/Process.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/CameraController.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/ApplicationTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "ui/lobby/LobbyManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ultrasound/ProbeHand.h"
#include "ultrasound/Skin.h"
#include "ultrasound/UltrasoundLayers.h"
#include "ultrasound/UltrasoundManager.h"
#include "ultrasound_ui/UltrasoundUIManager.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using namespace Brantor;
using namespace Brantor::Ultrasound;
using Kind = InputEvent::Kind;

// The helpers dereference the module's instance, its probe and its window without a check, so they
// may be used only while the module is open. Window() looks the component up anew at each call and
// is of no use once a test has destroyed the window's object.
class UltrasoundModuleTest : public ApplicationTest {
protected:
    void OpenModule() {
        OpenLobby();
        EnterModule();
    }
    // Expects the lobby to be open already, which lets a test come back after closing the module.
    // A failed ASSERT here ends this helper and not the test that called it.
    void EnterModule() {
        LobbyManager::Instance()->OpenUltrasound();
        ASSERT_TRUE(WaitUntil([this] { return modules.back() == AppModule::Ultrasound; }));
        RunFor(1);
    }
    static UltrasoundManager& Module() { return *UltrasoundManager::Instance(); }
    static UltraProbeController& Probe() { return *Module().Probe; }
    static Transform& Place() { return Probe().Transform(); }
    // The probe's own z axis in the world. It points out of the skin the probe rests on: up on the
    // belly, sideways on the flank.
    static Vector3 Axis() { return Place().Rotation() * Vector3(0, 0, 1); }
    UltrasoundUIManager& Window() { return *Scene().FindComponent<UltrasoundUIManager>(); }

    // Goes through the main camera as it stands now, so the same place gives another pixel once
    // the view has moved.
    static Vector2 OnScreen(const Vector3& place) {
        return Vector2(CameraController::s_Instance()->_CameraRef->WorldToScreen(place));
    }
    /// How far the probe's face is from the skin below it.
    static float Gap() {
        // Measured along the probe's axis, so a probe beside its skin point is not noticed, while
        // one sunk into the skin counts like one above it. Where no skin is found the result is 1,
        // far over the 0.016 that the tests allow.
        const auto skin = Skin::Near(Place().Position(), Axis());
        return skin ? std::abs(glm::dot(skin->point - Place().Position(), Axis())) : 1;
    }
    // The move comes first, so that the pointer is already at the pixel when the button goes down.
    void Press(const Vector2& pixel) {
        Feed({.kind = Kind::PointerMoved, .position = pixel});
        Feed({.kind = Kind::ButtonDown, .position = pixel});
    }
    // The half second afterwards gives the probe time to settle before a test measures it.
    void Release(const Vector2& pixel) {
        Feed({.kind = Kind::ButtonUp, .position = pixel});
        RunFor(0.5f);
    }
};

TEST_F(UltrasoundModuleTest, AProbeRestsOnTheSkinOfAWholeBody) {
    OpenModule();
    const auto& systems = Anatomy::AnatomyDataManager::Instance()->_SpawnedSystems;
    EXPECT_EQ(systems.Size(), 13u);
    EXPECT_FALSE(systems.contains("S02") || systems.contains("S07"));
    const std::uint32_t seen = CameraController::s_Instance()->_CameraRef->Layers();
    // Of the two layers the camera must show the skin and leave out the parts under it; the mask
    // keeps other layers out of the comparison.
    EXPECT_EQ(seen & (1u << Layers::Parts | 1u << Layers::Skin), 1u << Layers::Skin);
    EXPECT_LT(Gap(), 0.016f);
    // An upward share of 0.9 allows a lean of about 26 degrees, as the belly is not flat.
    EXPECT_GT(Axis().y, 0.9f);
    EXPECT_GE(Module().GetMaterialsFromInstantiatedParts().size(),
              Anatomy::AnatomyDataManager::Instance()->_SpawnedParts.Size());
    Module().ChangeSystemsColors();
    const auto bone = Anatomy::AnatomyDataManager::Instance()->SpawnedObject("N01710190");
    EXPECT_EQ(std::get<Vector4>(bone->Get<MeshRenderer>()->Properties().at("_CapColor")), Vector4(1));

    app->Close(AppModule::Ultrasound);
    WaitForLobby();
    // The camera is shared with the lobby, so closing has to give back every layer and the
    // direction of view.
    EXPECT_EQ(CameraController::s_Instance()->_CameraRef->Layers(), ~0u);
    EXPECT_TRUE(
        AlmostEqual(CameraController::s_Instance()->Transform().Rotation() * Vector3(0, 0, 1), {0, 0, -1}));
}

TEST_F(UltrasoundModuleTest, ThePointerSlidesItOverTheSkin) {
    OpenModule();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const Vector3 start = Place().Position();
    // The way is about 65 pixels long, so each of the 60 steps below moves the pointer by little
    // more than one pixel.
    const Vector2 from = OnScreen(start), to = from + Vector2(-26, 60); // up to the ribs
    Press(from);
    Vector3 before = Place().Position(), axis = Axis();
    for (int i = 1; i <= 60; ++i) {
        Feed({.kind = Kind::PointerMoved, .position = glm::mix(from, to, float(i) / 60)});
        // The bounds hold for one step, not for the whole way: a jump over the skin or a flip of
        // more than about 8 degrees between two moves fails, however good the end is.
        EXPECT_LT(glm::distance(Place().Position(), before), 0.02f);
        EXPECT_GT(glm::dot(Axis(), axis), 0.99f);
        EXPECT_LT(Gap(), 0.016f);
        before = Place().Position();
        axis = Axis();
    }
    Release(to);
    EXPECT_LT(glm::distance(OnScreen(Place().Position()), to), 4);

    // The room hears of the way, and of its end.
    ASSERT_GT(room.sent.size(), 10u);
    // Sixty moves must give fewer than 45 messages, so they may not be sent one for one. The last
    // one still has to carry the final place, or the others would keep the probe short of it.
    EXPECT_LT(room.sent.size(), 45u);
    EXPECT_EQ(room.sent.back().first, 8400);
    EXPECT_TRUE(AlmostEqual(*room.sent.back().second.at("ProbePos").As<Vector3>(), Place().Position()));

    // A click close beside it calls it there.
    const Vector2 beside = OnScreen(Place().Position()) + Vector2(15, 0);
    Press(beside);
    Release(beside);
    RunFor(1);
    EXPECT_LT(glm::distance(OnScreen(Place().Position()), beside), 4);

    // Beside the body it stays at the edge.
    Press(OnScreen(Place().Position()));
    // The pixel lies near the left border of the screen, where no skin is under the pointer. The
    // probe has to stay on the body all the same.
    Feed({.kind = Kind::PointerMoved, .position = {5, 300}});
    Release({5, 300});
    EXPECT_LT(Gap(), 0.016f);
}

TEST_F(UltrasoundModuleTest, AHandSlidesItAsWell) {
    OpenModule();
    ProbeHand& probe = *Probe().Object().Get<ProbeHand>();
    // The wrist stays where it is and only the direction of the ray changes, as when a hand turns.
    // The target is taken from the skin itself, because start plus an offset would lie off the
    // curved surface.
    const Vector3 start = Place().Position(), wrist = start + Vector3(0.3f, 0.5f, 0.2f);
    const Vector3 there = Skin::Near(start + Vector3(0.03f, 0, -0.05f), Axis())->point;
    const auto pointing = [&](const Vector3& place) {
        return ModelPointer(Ray{wrist, glm::normalize(place - wrist)});
    };
    probe.Press(pointing(start));
    probe.Move(pointing(there));
    RunFor(1);
    probe.Release();
    EXPECT_LT(glm::distance(Place().Position(), there), 0.02f);
    EXPECT_LT(Gap(), 0.016f);
}

TEST_F(UltrasoundModuleTest, WheelAndKeysTurnTiltAndMoveIt) {
    OpenModule();
    const auto right = [] { return Place().Rotation() * Vector3(1, 0, 0); };
    const Vector3 before = right(), axis = Axis();
    const Vector3 place = Place().Position();
    // A wheel event carries the amount of scrolling in its position, so the place of the pointer
    // has to be set by a move beforehand.
    Feed({.kind = Kind::PointerMoved, .position = {300, 100}});
    Feed({.kind = Kind::Wheel, .position = {0, 5}});
    RunFor(0.5f);
    // Five wheel units give 30 degrees, so one turns the probe by 6. The turn is about its own
    // axis, which therefore has to stay the same.
    EXPECT_NEAR(glm::degrees(std::acos(glm::dot(right(), before))), 30, 0.5f);
    EXPECT_GT(glm::dot(Axis(), axis), 0.999f);

    // Shift must be down before the wheel event and is let go after it. The same five units now
    // tilt the axis by 15 degrees, 3 for each, about a place that hardly moves.
    Feed({.kind = Kind::KeyDown, .key = Key::Shift});
    Feed({.kind = Kind::Wheel, .position = {0, 5}});
    Feed({.kind = Kind::KeyUp, .key = Key::Shift});
    RunFor(0.5f);
    EXPECT_NEAR(glm::degrees(std::acos(glm::dot(Axis(), axis))), 15, 0.5f);
    EXPECT_LT(glm::distance(Place().Position(), place), 0.01f);

    PressKeys({Key::Up});
    RunFor(0.5f);
    EXPECT_NEAR(place.z - Place().Position().z, 0.002f, 0.0005f); // towards the head
    // Holds the lock until the end of the test. While Interact is locked the same key must not
    // move the probe at all, hence the exact comparison.
    const ModelLock watching{ModelControl::Interact};
    const Vector3 held = Place().Position();
    PressKeys({Key::Up});
    RunFor(0.5f);
    EXPECT_EQ(Place().Position(), held);
}

TEST_F(UltrasoundModuleTest, TwoFingersTurnItWhereItIs) {
    OpenModule();
    const Vector3 belly = Place().Position();
    // The angle on screen of the probe's local x direction, from a point 0.02 beside its centre.
    // It shows a turn as the user sees it, whatever the skin's slope.
    const auto faceOnScreen = [] { // degrees
        const Vector2 way = OnScreen(Place().PointToWorld({0.02f, 0, 0})) - OnScreen(Place().Position());
        return glm::degrees(std::atan2(way.y, way.x));
    };
    const auto handleOnScreen = [] { return OnScreen(Place().PointToWorld({0, 0, 0.1f})).y; };
    // The cases run one after the other on the same probe, and its turn carries over. The first
    // five add up to 0 + 40 - 40 + 40 + 140 = 180 degrees, which is why the sixth finds it upside
    // down; moving or leaving out one of them breaks that.
    const struct {
        const char* what;
        float below;              // the belly, where it lies on the body's side; 0 on the belly itself
        float turn, apart, moved; // degrees and pixels
    } cases[] = {
        {"they move up, and the handle with them", 0, 0, 0, 60},
        {"they turn to the left", 0, 40, 0, 0},
        {"to the right", 0, -40, 0, 0},
        {"they turn, spread and move at once", 0, 40, 30, 25},
        {"half a turn", 0, 140, 0, 0},
        {"they move up when it is upside down, and the handle with them", 0, 0, 0, 60},
        {"on the flank", 0.05f, 90, 0, 0},
        {"on skin that looks away", 0.13f, 90, 0, 0},
    };
    for (const auto& [what, below, turn, apart, moved] : cases) {
        SCOPED_TRACE(what);
        if (below > 0) {
            // The ray starts beside the body and runs in -x, so it meets the side at the given
            // distance below the belly's skin. The probe is then set upright on that spot, which
            // also drops the turn from the cases before.
            const auto skin = Skin::Under({belly + Vector3(0.5f, -below, 0), {-1, 0, 0}});
            Probe().PlaceAt(skin->point, LookAlong(skin->outward));
        }
        const Vector3 place = Place().Position();
        const float face = faceOnScreen(), handle = handleOnScreen();
        const Vector2 middle = OnScreen(belly) + Vector2(0, 20);
        // Gives the place of one finger, with side -1 or 1 choosing which and share running from 0
        // to 1. For a turn of 40, spread 30 and move 25, share 0.5 puts the middle 12.5 pixels up,
        // the angle at 20 degrees and each finger 55 pixels from the middle.
        const auto finger = [&](float share, float side) {
            const float angle = glm::radians(turn * share);
            return middle + Vector2(0, moved * share) +
                   side * (40 + apart * share) * Vector2(std::cos(angle), std::sin(angle));
        };
        // One finger is down alone for a moment. The probe may not run to it, since the distance
        // below is measured from the place it had before the touch.
        Feed({.kind = Kind::TouchDown, .position = finger(0, -1)});
        RunFor(0.3f); // a calm hand
        Feed({.kind = Kind::TouchDown, .position = finger(0, 1), .finger = 1});
        for (int step = 1; step <= 40; ++step) {
            runtime->Input().Feed({.kind = Kind::TouchMoved, .position = finger(float(step) / 40, -1)});
            Feed({.kind = Kind::TouchMoved, .position = finger(float(step) / 40, 1), .finger = 1});
            // Checked at every step, because the gesture is meant to turn and tilt the probe where
            // it lies, even when the fingers move as a pair.
            EXPECT_LT(glm::distance(Place().Position(), place), 0.02f);
        }
        Feed({.kind = Kind::TouchUp, .position = finger(1, 1), .finger = 1});
        Feed({.kind = Kind::TouchUp, .position = finger(1, -1)});
        RunFor(1);
        // On the side of the body the skin is seen at a slant, so a turn about its normal looks
        // larger or smaller on screen. The tolerance there is 65 degrees instead of 5.
        const float aslant = below > 0 ? 60 : 0;
        // The remainder removes whole turns. A face at 140 degrees turned by 140 reads as -80, and
        // -80 - 140 - 140 = -360 gives 0.
        EXPECT_NEAR(std::remainder(faceOnScreen() - face - turn, 360.0f), 0, 5 + aslant);
        if (turn == 0)
            EXPECT_GT(handleOnScreen(), handle + 2);
    }

    // A tap calls it.
    const Vector2 there = OnScreen(belly) + Vector2(-30, 40);
    Feed({.kind = Kind::TouchDown, .position = there});
    Feed({.kind = Kind::TouchUp, .position = there});
    RunFor(1);
    EXPECT_LT(glm::distance(OnScreen(Place().Position()), there), 4);
}

TEST_F(UltrasoundModuleTest, OnAPhoneThePictureFollowsItToTheFeetAndBack) {
    OpenLobbyOn(Devices::Phone);
    EnterModule();
    const Vector3 belly = Place().Position();
    const Vector2 before = OnScreen(belly);
    // The upper edge of the window. Screen y grows upwards, so what has a larger y than this is
    // not covered by it.
    const float window = AreaOnScreen(Window().Object()).Top();
    // Looks straight down from above a leg, as the feet lie towards +z and the head towards -z.
    const auto skin = Skin::Under({belly + Vector3(0.1f, 0.5f, 0.9f), {0, -1, 0}});
    ASSERT_TRUE(skin);
    Probe().PlaceAt(skin->point, LookAlong(skin->outward));
    RunFor(2);
    EXPECT_GT(OnScreen(skin->point).y, window + 20);
    Probe().PlaceAt(belly, LookAlong({0, 1, 0}));
    RunFor(2);
    // The belly's own place has not changed, so an equal pixel means that the camera has come back
    // to where it was.
    EXPECT_LT(glm::distance(OnScreen(belly), before), 1);
}

TEST_F(UltrasoundModuleTest, OnAPhoneHeldSidewaysAllOfThePatientLiesBesideTheWindow) {
    OpenLobbyOn({"Phone sideways", ProductType::android, {844, 390}, 160});
    EnterModule();
    RunFor(2);
    // The left edge of the window, which is the right border of the space left for the patient.
    const float window = AreaOnScreen(Window().Object()).x;
    const auto expectAllOfHim = [&](const char* when) {
        // Half the width tested, on both sides of the body's middle. Each elbow is checked against
        // both borders, so the test holds whichever way round he is shown.
        constexpr float Elbow = 0.35f;
        EXPECT_GT(OnScreen({-Elbow, 0, 0}).x, 0) << when;
        EXPECT_LT(OnScreen({-Elbow, 0, 0}).x, window) << when;
        EXPECT_GT(OnScreen({Elbow, 0, 0}).x, 0) << when;
        EXPECT_LT(OnScreen({Elbow, 0, 0}).x, window) << when;
    };
    expectAllOfHim("at first");
    const Vector2 from = OnScreen(Place().Position()), to = from + Vector2(-28, 40);
    Press(from);
    Release(to);
    RunFor(1);
    expectAllOfHim("with the probe on his shoulder");
}

TEST_F(UltrasoundModuleTest, WhatAProbeSeesFollowsFromItsSettingsAlone) {
    OpenModule();
    const Transform& camera = Probe().USCamera->Transform();
    // The result is 0 when the picture begins at the probe's face. The camera stands 3.6 times as
    // far back as the picture reaches to either side of its middle: with a depth of 0.1, z is
    // -0.36 and -0.36 / 3.6 + 0.1 = 0. The linear probe has a fixed 0.03 in place of the depth.
    const auto top = [&] { // of its picture, from the probe's face
        return camera.LocalPosition().z / 3.6f +
               (Module().CurrentProbeSettings.Probe == USProbesIDs::Linear ? 0.03f : Module().CurrentDepth);
    };
    const float height = camera.LocalPosition().z;
    EXPECT_NEAR(top(), 0, 1e-5f);
    Window().DepthSlider->SetValue(0.08f);
    // Going from a depth of 0.1 to 0.08 brings the camera 3.6 * 0.02 = 0.072 nearer, and the
    // rectangle shrinks to 0.08 / 0.1 = 0.8.
    EXPECT_NEAR(camera.LocalPosition().z, height + 0.072f, 1e-5f);
    EXPECT_TRUE(AlmostEqual(Probe().CurvedRectangle->Transform().LocalScale(), {0.8f, 0.8f, 1}));
    EXPECT_NEAR(top(), 0, 1e-5f);

    Module().LoadProbe(USProbesIDs::Linear);
    EXPECT_NEAR(top(), 0, 1e-5f);
    Slider& slide = *Window().LinearCamSlide;
    EXPECT_FALSE(slide.Object().IsActive());
    // A linear picture can slide once the depth goes beyond what it shows at one time, so the
    // slider appears with this change.
    Window().DepthSlider->SetValue(0.06f);
    EXPECT_TRUE(slide.Object().IsActive());
    slide.SetValue(slide.Min());
    // At the lowest setting z is 3.6 * (-0.06 - 0.03) = -0.324.
    EXPECT_NEAR(top(), -0.06f, 1e-5f); // down to where its reach ends

    int moves = 0;
    // Listens from here on, so that the test's own SetValue above is not counted. Hiding the
    // slider on a change of probe must not raise its event.
    slide.OnValueChanged.Add([&](float) { ++moves; });
    Module().LoadProbe(USProbesIDs::Curved);
    EXPECT_FALSE(slide.Object().IsActive());
    // The curved probe was left at a depth of 0.08, yet the camera is back at its first height:
    // loading a probe starts it from its usual depth.
    EXPECT_FLOAT_EQ(camera.LocalPosition().z, height);
    EXPECT_EQ(moves, 0) << "else another probe would get the linear one's picture";
    Module().LoadProbe(USProbesIDs::Cardiac);
    EXPECT_TRUE(AlmostEqual(Probe().CardiacRectangle->Transform().LocalScale(), {0.667f, 0.667f, 1}));
}

TEST_F(UltrasoundModuleTest, SavedPositionsAreFoundAgain) {
    OpenModule();
    const Vector3 saved = Place().Position();
    EXPECT_TRUE(Module().SaveProbePosition("A"));
    EXPECT_TRUE(Module().SaveProbePosition("B"));
    // Removes the newest, B, so that the module has to keep both the saving and the removal over
    // its closing.
    EXPECT_TRUE(Module().RemoveProbePosition(Module().ProbePositions().back()->PosID));
    app->Close(AppModule::Ultrasound);
    WaitForLobby();
    EnterModule();
    ASSERT_EQ(Module().ProbePositions().size(), 1u);
    EXPECT_EQ(Module().ProbePositions().front()->Name, "A");

    // A turn of one radian about the probe's own axis, which leaves the axis itself as it was when
    // A was saved.
    const Quaternion turned = Place().Rotation() * glm::angleAxis(1.0f, Vector3(0, 0, 1));
    Probe().PlaceAt({0.2f, 1, 0.3f}, turned);
    Answer("Probe Positions");
    Click("A");
    RunFor(0.5f);
    EXPECT_TRUE(AlmostEqual(Place().Position(), saved));
    // Loading brings back the place but keeps the present turn about the axis. The absolute value
    // is needed because a quaternion and its negative are the same rotation.
    EXPECT_GT(std::abs(glm::dot(Place().Rotation(), turned)), 0.99999f);
    EXPECT_TRUE(Module().ClearAllProbePositions());
    EXPECT_TRUE(Module().ProbePositions().empty());
}

TEST_F(UltrasoundModuleTest, APositionIsSavedOnceItHasAName) {
    OpenModule();
    Answer("Probe Positions");
    Answer("Save");
    // A name that is empty or blank is refused with a message, which OK closes before the next
    // try.
    for (const char* letters : {"", " "}) {
        Feed({.kind = Kind::Text, .text = letters});
        Answer("Enter");
        EXPECT_TRUE(Module().ProbePositions().empty());
        Answer("OK");
    }
    Feed({.kind = Kind::Text, .text = "Liver"});
    Answer("Enter");
    EXPECT_EQ(Module().ProbePositions().size(), 1u);
}

TEST_F(UltrasoundModuleTest, ASavedPositionHasTheDirectionOfItsSkin) {
    OpenModule();
    const Vector3 start = Place().Position();
    ProbeHand& probe = *Probe().Object().Get<ProbeHand>();
    probe.Press(ModelPointer(Ray{start + Vector3(0.5f, -0.05f, 0), Vector3(-1, 0, 0)}));
    RunFor(2);
    probe.Release();
    const Vector3 saved = Place().Position(), axis = Axis();
    // Makes sure the probe has really left the belly; otherwise the comparison of directions at
    // the end would prove nothing.
    ASSERT_LT(axis.y, 0.9f);
    EXPECT_TRUE(Module().SaveProbePosition("Flank"));

    // Minus 90 degrees about x turns the z axis to straight up, so loading has to change the
    // direction as well as the place.
    Probe().PlaceAt(start, Quaternion(Vector3(glm::radians(-90.0f), 0, 0)));
    Module().LoadProbePosition(*Module().ProbePositions().back());
    RunFor(0.5f);
    EXPECT_TRUE(AlmostEqual(Place().Position(), saved));
    EXPECT_GT(glm::dot(Axis(), axis), 0.98f);
}

TEST_F(UltrasoundModuleTest, ARoomSharesTheProbe) {
    OpenModule();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const Vector3 there = Place().Position() + Vector3(0.05f, 0, 0.1f);
    room.OnReceived(8400, {{"ProbePos", there}, {"ProbeRot", Place().Rotation()}, {"Order", 1}});
    // A received place is approached over time: not reached after 0.15 seconds, but reached after
    // 0.45.
    RunFor(0.15f);
    EXPECT_FALSE(AlmostEqual(Place().Position(), there)); // on its way
    RunFor(0.3f);
    EXPECT_TRUE(AlmostEqual(Place().Position(), there));
    // The probe comes before its depth, since loading one sets the depth back.
    room.OnReceived(8500, {{"ProbeMode", 2}, {"Order", 2}});
    room.OnReceived(8600, {{"ProbeSetting", 0}, {"Value", 0.07f}, {"Order", 3}});
    RunFor(0.5f);
    EXPECT_EQ(Module().CurrentProbeSettings.Probe, USProbesIDs::Cardiac);
    EXPECT_FLOAT_EQ(Module().CurrentDepth, 0.07f);
    EXPECT_TRUE(room.sent.empty()); // nothing goes back

    room.Come({"late"});
    std::vector<int> keys;
    for (const auto& [key, values] : room.sent)
        keys.push_back(key);
    // The order matters to the one who receives it: the body (700) comes before the probe's place
    // on its skin (8400), and the probe's kind (8500) before its settings (8600).
    EXPECT_EQ(keys, (std::vector<int>{5300, 700, 8500, 500, 600, 8400, 8600, 8600, 8600}));
    EXPECT_TRUE(std::ranges::all_of(room.receivers, [](const std::string& to) { return to == "late"; }));
    EXPECT_FALSE(NetworkManager::State().PlayerToRestore);

    room.OnReturned(); // who was away asks what the others have done meanwhile
    EXPECT_EQ(room.sent.back().first, RoomActions::WorkspaceMissed.Key());
    EXPECT_EQ(room.receivers.back(), "late");
    // With nobody else known by name, the question goes to the others in general.
    room.Go("late");
    room.OnReturned();
    EXPECT_EQ(room.receivers.back(), "others") << "his own counts where nobody else is";
}

TEST_F(UltrasoundModuleTest, NobodyTakesTheProbeOutOfAHandAndAllEndWithTheSame) {
    OpenModule();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const Vector3 start = Place().Position(), annas = start + Vector3(0.05f, 0, 0.1f);
    const auto annaMovesIt = [&] {
        room.OnReceived(8400, {{"ProbePos", annas}, {"ProbeRot", Place().Rotation()}}, "anna");
        RunFor(0.5f);
    };
    const Vector2 from = OnScreen(start), to = from + Vector2(-20, 30);
    Press(from);
    Feed({.kind = Kind::PointerMoved, .position = to});
    RunFor(1);
    const Vector3 own = Place().Position();
    // Without a real move of his own, the check that anna's message is ignored could pass by
    // accident.
    ASSERT_GT(glm::distance(own, start), 0.02f);
    annaMovesIt();
    EXPECT_TRUE(AlmostEqual(Place().Position(), own)) << "it is in his hand";
    // Emptied while the probe is still held, so that what is found below was sent by the release.
    // That message corrects anna, whose own move had no effect here.
    room.sent.clear();
    Release(to);
    ASSERT_FALSE(room.sent.empty()) << "the others have it where she has left it";
    EXPECT_TRUE(AlmostEqual(*room.sent.back().second.at("ProbePos").As<Vector3>(), own));
    annaMovesIt();
    EXPECT_TRUE(AlmostEqual(Place().Position(), annas));
}

TEST_F(UltrasoundModuleTest, AHostWhoReturnsTakesOverWhatTheOthersHaveDone) {
    OpenModule();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    room.players = {{.userId = FakeRoom::Self}, {.userId = "anna", .mayAct = true}};
    room.room.properties[RoomProperties::HostId] = FakeRoom::Self;
    Module().LoadProbe(USProbesIDs::Linear);
    Module().ChangeDepth(0.06f);
    Probe().PlaceAt(Place().Position() + Vector3(0.03f, 0, 0.02f), Place().Rotation());
    RunFor(0.1f);
    const Vector3 place = Place().Position();
    room.sent.clear();
    // As anna's program would, which shows the same.
    room.OnReceived(RoomActions::WorkspaceMissed.Key(), RoomActions::WorkspaceMissed.Named("host"), "host");
    // Takes the messages out and leaves sent empty. They and the players are kept as copies to
    // fill the second room.
    const auto answer = std::exchange(room.sent, {});
    const std::vector<Player> players = room.players;
    ASSERT_GT(answer.size(), 5u);

    NetworkManager::Instance()->LeaveRoom();
    // Puts the probe and its place out of step with the answer, so that the equal values at the
    // end can only come from the messages.
    Module().LoadProbe(USProbesIDs::Curved);
    Probe().PlaceAt(place + Vector3(-0.1f, 0, 0), Place().Rotation());
    FakeRoom& again = FakeRoom::EnterAsMaster();
    again.players = players;
    again.OnReturned();
    ASSERT_EQ(again.sent.size(), 1u) << "he asks";
    for (const auto& [key, values] : answer)
        again.OnReceived(key, values, "anna");
    RunFor(1);
    EXPECT_EQ(Module().CurrentProbeSettings.Probe, USProbesIDs::Linear);
    EXPECT_FLOAT_EQ(Module().CurrentDepth, 0.06f);
    EXPECT_TRUE(AlmostEqual(Place().Position(), place));
    EXPECT_EQ(again.sent.size(), 1u) << "and tells nobody what they know";
}

TEST_F(UltrasoundModuleTest, WhoEntersLateSeesTheSameAlsoWhileHisBodyIsLoading) {
    OpenModule();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Module().ChangeModelGender(false);
    RunFor(2);
    ASSERT_FALSE(room.sent.empty());
    EXPECT_EQ(room.sent.back().first, 8400) << "how the probe lies on the other skin";
    Module().LoadProbe(USProbesIDs::Linear);
    Module().ChangeDepth(0.06f);
    Module().ChangeLinearCamSlide(0);
    // Tilted by 0.4 radians, about 23 degrees, from the skin's direction, so a receiver that
    // merely set the probe upright would be noticed.
    const Quaternion tilted = Place().Rotation() * glm::angleAxis(0.4f, Vector3(1, 0, 0));
    Probe().PlaceAt(Place().Position() + Vector3(0.03f, 0, 0.02f), tilted);
    RunFor(0.1f);
    const Vector3 place = Place().Position(), camera = Probe().USCamera->Transform().LocalPosition();
    room.sent.clear();
    room.Come({"late"});
    const auto snapshot = std::exchange(room.sent, {});

    // The same program plays the newcomer, so it first goes back to a man and the curved probe.
    Module().ChangeModelGender(true);
    Module().LoadProbe(USProbesIDs::Curved);
    RunFor(2);
    NetworkManager::Instance()->LeaveRoom();
    FakeRoom& other = FakeRoom::Enter();
    // A watcher may not act himself, but what he receives still has to be carried out.
    const ModelLock watching{ModelControl::Interact};
    // The messages arrive without any time between them, so the probe's place comes while the
    // other body is still loading and has to outlast that.
    for (const auto& [key, values] : snapshot)
        other.OnReceived(key, values);
    RunFor(2);
    EXPECT_EQ(SystemsManager::Instance()->SystemGender(), Anatomy::Gender::FEMALE);
    EXPECT_TRUE(AlmostEqual(Place().Position(), place));
    EXPECT_GT(std::abs(glm::dot(Place().Rotation(), tilted)), 0.99999f);
    EXPECT_TRUE(AlmostEqual(Probe().USCamera->Transform().LocalPosition(), camera));
}

TEST_F(UltrasoundModuleTest, AMemberWatchesUntilHeHasRights) {
    OpenModule();
    FakeRoom& room = FakeRoom::Reach({FakeRoom::Described("Liver")});
    const auto hasRooms = [this] { return (*Window()._LeftPanelToggles.Find("Network"))->IsUsable(); };
    // Reads the slider, the probe and the reset button together. Counting those equal to the first
    // gives 3 only if they agree, so rights can't reach some controls and miss others. Exit has to
    // work in either case.
    const auto canAct = [this] {
        EXPECT_TRUE((*Window()._LeftPanelButtons.Find("Exit"))->IsUsable());
        const std::array usable{
            Window().DepthSlider->IsUsable(), Probe().CanMove(),
            FindBelow<Button>(Window().Transform(), "Buttons/Reset/ItemButton").IsUsable()};
        EXPECT_EQ(std::ranges::count(usable, usable[0]), 3);
        return usable[0];
    };
    EXPECT_TRUE(canAct());
    NetworkManager::Instance()->JoinRoom(room.rooms.front(), "");
    room.Answer();
    EXPECT_FALSE(canAct());
    EXPECT_FALSE(hasRooms());
    room.GiveRights();
    EXPECT_TRUE(canAct());
    room.GiveRights(false);
    EXPECT_FALSE(canAct());
    // Outside a room nobody else grants rights, so he can act again and choose among the rooms.
    room.End();
    EXPECT_TRUE(canAct());
    EXPECT_TRUE(hasRooms());
}

TEST_F(UltrasoundModuleTest, EachChangeIsSharedOnceAndNeedsNoWindowElsewhere) {
    OpenModule();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    // What somebody who comes late gets, and the body.
    const auto shown = [&room] {
        room.sent.clear();
        NetworkManager::State().PlayerToRestore = Player{.userId = "late"};
        Module().RestoreClient();
        std::vector<float> settings;
        for (const auto& [key, values] : std::exchange(room.sent, {})) {
            if (key == 8600)
                settings.push_back(*values.at("Value").As<float>());
        }
        return std::tuple(Module().CurrentProbeSettings.Probe, settings,
                          SystemsManager::Instance()->SystemGender());
    };
    const struct {
        const char* what;
        std::function<void()> change;
        int sent;
    } steps[] = {
        {"deeper", [] { Module().ChangeDepth(0.12f); }, 8600},
        {"as it began", [] { Module().ResetProbeSettings(); }, 1100},
        {"another probe", [] { Module().LoadProbe(USProbesIDs::Cardiac); }, 8500},
        {"less deep", [] { Module().ChangeDepth(0.07f); }, 8600},
        {"less grain", [] { Module().ChangeNoiseOpactiy(0.1f); }, 8600},
        {"more shadow", [] { Module().ChangeAttenuation(0.8f); }, 8600},
        {"a woman", [] { Module().ChangeModelGender(false); }, 700},
    };
    std::vector<std::pair<int, NetValues>> all;
    for (const auto& [what, change, sent] : steps) {
        change();
        // Counted before time runs on. A change of body is followed by the probe's new place,
        // which is dropped by the clear below.
        ASSERT_EQ(room.sent.size(), 1u) << what;
        EXPECT_EQ(room.sent.front().first, sent) << what;
        all.push_back(room.sent.front());
        RunFor(1); // the probe settles on the other skin
        room.sent.clear();
    }
    const auto here = shown();
    EXPECT_FLOAT_EQ(Window().DepthSlider->Value(), 0.07f);
    EXPECT_FLOAT_EQ(Window().AttenuationSlider->Value(), 0.8f);

    // From here on Window() can't be used. The messages must take effect through the module alone.
    Window().Object().Destroy();
    Module().LoadProbe(USProbesIDs::Linear);
    Module().ChangeModelGender(true);
    RunFor(1);
    // Proves that the state really differs before the replay, which has to bring it back in the
    // order it was made.
    EXPECT_NE(shown(), here);
    room.sent.clear();
    for (const auto& [key, values] : all) {
        room.OnReceived(key, values);
        RunFor(0.1f);
    }
    EXPECT_TRUE(room.sent.empty()) << "nothing is sent back";
    RunFor(0.1f);
    EXPECT_EQ(shown(), here);
}

TEST_F(UltrasoundModuleTest, TheNextModuleBeginsWithAMan) {
    OpenModule();
    Module().ChangeModelGender(false);
    RunFor(1);
    EXPECT_EQ(SystemsManager::Instance()->SystemGender(), Anatomy::Gender::FEMALE);
    EXPECT_LT(Gap(), 0.016f); // on the other skin
    app->Close(AppModule::Ultrasound);
    WaitForLobby();
    EXPECT_EQ(SystemsManager::Instance()->SystemGender(), Anatomy::Gender::MALE);
}

TEST_F(UltrasoundModuleTest, NothingOfItStaysBehind) {
    OpenLobby();
    std::size_t objects = 0;
    double megabytes = 0;
    for (int round = 0; round < 4; ++round) {
        EnterModule();
        app->Close(AppModule::Ultrasound);
        WaitForLobby();
        // Measured after the second round, so what the first loads and keeps is not taken for a
        // leak. The two rounds that follow may add no object.
        if (round == 1) { // the first one fills what is kept
            objects = Scene().ObjectCount();
            megabytes = MegabytesInUse();
        }
    }
    EXPECT_EQ(Scene().ObjectCount(), objects);
    EXPECT_LT(MegabytesInUse(), megabytes + 20); // a body has more
}
