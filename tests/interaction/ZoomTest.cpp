/*
 * Turns the mouse wheel over a loaded body and checks where the camera ends, for a single user and
 * for a room. Input goes in as events, frames run until the motion has settled, and the result is
 * read mostly from the camera's z, which falls as the camera comes nearer. The room tests have two
 * halves: first the test acts as host while a FakeRoom records the messages, then the same
 * controller becomes a member and is fed those messages. Both halves must end at the same place,
 * so the starting view has to be restored before the replay.
 */
#include "anatomy/ActionsManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelInSight.h"
#include "interaction/camera/ModelView.h"
#include "interaction/camera/ViewportManager.h"
#include "interaction/camera/ZoomController.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/pointer/IFocusable.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"

using namespace Engine;
using namespace Brantor::Anatomy;

namespace {

void FlyTo(const char* id) {
    GetFrom<IFocusable>(AnatomyDataManager::Instance()->SpawnedObject(id))->ToggleFocus(true);
}
void Isolate(const char* id) {
    SelectionController::Select(id);
    PartToolsManager::s_Instance()->Isolate(true);
}
void ShowAction(const char* action) {
    AnatomyModule::Instance()->FunctionsListener("Actions", true);
    ActionsManager::Instance()->ActionsListener(action);
}
void ShowRegion(const char* view) { RegionalManager::Instance()->RegionalsListener(view, false); }

/// What a user looks at, how he comes there, and a part in its middle.
struct Start {
    const char* name;
    void (*begin)(const char*);
    // The first is the argument for begin, the second the spawned part that gets measured. They
    // differ for a region, where a view such as 01Knee is opened and one bone in it is measured.
    const char *of, *part;
};
constexpr Start Starts[] = {
    {"a toe from nearby", FlyTo, "N01720520", "N01720520"},
    {"a wrist bone alone", Isolate, "N01620110", "N01620110"},
    {"a vertebra alone, at the back", Isolate, "N01530020", "N01530020"},
    {"a long bone alone", Isolate, "N01720190", "N01720190"},
    {"the region of a knee", ShowRegion, "01Knee", "N01720290"},
};

class ZoomTest : public BodyInterfaceTest {
protected:
    static float Camera() { return CameraController::s_Instance()->GetCurrentCameraPosition().z; }
    // The sign of steps gives the direction, and notches the size of each event. The pointer is
    // put in the middle first, since the place it points at may matter. A pause follows each
    // event, and two more seconds let the camera come to rest, so Camera() may be read right
    // afterwards.
    void Wheel(int steps, float pause = 0.2f, float notches = 1) {
        Feed({.kind = InputEvent::Kind::PointerMoved, .position = {640, 360}});
        for (int i = 0; i < std::abs(steps); ++i) {
            Feed({.kind = InputEvent::Kind::Wheel, .position = {0, steps > 0 ? notches : -notches}});
            RunFor(pause);
        }
        RunFor(2);
    }
    // Runs frames of a chosen length, unlike RunFor, so that a test can imitate a slow machine.
    void Step(float seconds, int frames) {
        for (int frame = 0; frame < frames; ++frame)
            Frame(seconds);
    }
};

} // namespace

// The host turns three notches 0.1 s apart. The member then gets the same three messages one frame
// apart, which at 0.5 s a frame is five times slower, and must still arrive within 0.005 of the
// host.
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
    // Takes the messages and leaves the record empty in one step.
    const auto sent = std::exchange(room.sent, {});
    ASSERT_EQ(sent.size(), 3u);

    room.BecomeMember();
    for (const float frame : {1.0f / 60, 0.1f, 0.5f}) {
        CameraController::s_Instance()->PlaceCamera({0, 0, start});
        // All three replays use one controller, so what is left of the previous zoom has to go
        // along with the camera's place. Otherwise the second replay would begin with the first
        // one's way.
        CameraController::s_Instance()->Object().Get<ZoomController>()->ForgetWay();
        for (const auto& [key, values] : sent) {
            room.OnReceived(key, values);
            Step(frame, 1);
        }
        // About three seconds whatever the frame length: 30 frames of 0.1 s, or 6 of 0.5 s.
        Step(frame, int(3 / frame));
        EXPECT_NEAR(Camera(), end, 0.005f) << frame;
    }
}

TEST_F(ZoomTest, WhatOneLooksAtGrowsSeveralfoldAndTheSameStepsLeadBack) {
    OpenBody();
    for (const Start& look : Starts) {
        look.begin(look.of);
        RunFor(3);
        const Box part = BoundsOf(*AnatomyDataManager::Instance()->SpawnedObject(look.part));
        // The limits below are shares of this distance, because a toe is seen from much nearer
        // than a long bone. At a distance of 1 the camera must move by more than 0.3 and come back
        // to within 0.01.
        const float start = Camera(), distance = start - part.Center().z;
        for (const int there : {8, -8}) {
            Wheel(there);
            EXPECT_GT(std::abs(Camera() - start), 0.3f * distance) << look.name;
            Wheel(-there);
            EXPECT_NEAR(Camera(), start, 0.01f * distance) << look.name;
        }
        // Steps beyond the end have to count on the way back as well. If the zoom ended after 20
        // steps and simply dropped the other 5, 25 steps back would lead 5 past the start.
        for (const int beyond : {25, -25, 50, -50}) { // further than it goes
            Wheel(beyond);
            Wheel(-beyond);
            EXPECT_NEAR(Camera(), start, 0.01f * distance) << look.name << ", back from " << beyond;
        }
        // In perspective a third of the distance means about three times the size.
        Wheel(60);
        EXPECT_LT(Camera() - part.Center().z, distance / 3) << look.name;
        // The point of the part's box that is nearest to the camera, straight before its middle.
        const Vector3 front(part.Center().x, part.Center().y, part.high.z);
        const Engine::Camera& camera = *CameraController::s_Instance()->_CameraRef;
        // In clip space a point lies behind the near plane when z is less than -w, so the check
        // fails as soon as the part's front is cut away.
        const Vector4 seen = camera.ProjectionMatrix() * camera.ViewMatrix() * Vector4(front, 1);
        EXPECT_GT(seen.z, -seen.w) << look.name << " is cut off before the camera";
        AnatomyModule::Instance()->ResetForAll();
        RunFor(2);
    }
}

// Pauses of 0.05 s let a notch come while the camera still moves from the one before, pauses of
// 0.3 s leave it more time. The number of notches has to decide where it ends, not their pace.
TEST_F(ZoomTest, AsManyStepsLeadBackHoweverQuickTheyAre) {
    OpenBody();
    // The whole body is what one sees after opening, so nothing has to be begun.
    const auto stay = [](const char*) {};
    for (const Start& look : {Start{"the whole body", stay, "", ""}, Starts[3]}) {
        look.begin(look.of);
        RunFor(3);
        const float start = Camera();
        for (const auto& [there, back] : {std::pair(0.2f, 0.2f), {0.05f, 0.3f}, {0.3f, 0.05f}}) {
            Wheel(3, there);
            EXPECT_LT(Camera(), 0.95f * start) << look.name;
            Wheel(-3, back);
            EXPECT_NEAR(Camera(), start, 0.002f) << look.name << ", " << there << " and " << back;
        }
        constexpr float OnTrackpad = 0.2f;
        // Sixty events of 0.2 make 12 notches, sent without a pause as a trackpad does.
        Wheel(60, 0, OnTrackpad);
        const float near = Camera();
        Wheel(-30, 0, OnTrackpad);
        // Half of the events back must already undo at least 15 percent of the way, so that the
        // zoom doesn't stick at its near end. The other half has to reach the start.
        EXPECT_GT(Camera(), near + 0.15f * (start - near)) << look.name;
        Wheel(-30, 0, OnTrackpad);
        EXPECT_NEAR(Camera(), start, 0.002f) << look.name;
    }
}

// The middle is kept in the model's own space and projected anew by each look(), so it is followed
// even when the model itself moves. It may shift by less than 2 on the screen while its depth
// shrinks by a factor between 1.3 and 4.
TEST_F(ZoomTest, TheMiddleOfWhatOneLooksAtKeepsItsPlaceWhenTheWheelTurnsQuickly) {
    const struct {
        const char* name;
        void (*begin)(const char*);
        const char* of;
    } cases[] = {{"an arm that bends", ShowAction, "A01Elbow"},
                 {"somebody who walks", ShowAction, "A01Walking"},
                 {"the region of a shoulder", ShowRegion, "01Shoulder"},
                 {"a humerus from nearby", FlyTo, "N01620030"}};
    OpenBody();
    const CameraController& camera = *CameraController::s_Instance();
    for (const auto& [name, begin, of] : cases) {
        begin(of);
        RunFor(4);
        const Vector3 middle = ModelView::Instance()->Thing()->middle;
        const auto look = [&] {
            return camera._CameraRef->WorldToScreen(
                AnatomyDataManager::Instance()->_ModelHolder()->PointToWorld(middle));
        };
        const Vector3 before = look();
        // Far above the middle, so that a zoom towards the pointer would show as a shift.
        Feed({.kind = InputEvent::Kind::PointerMoved, .position = {640, 20}});
        // Four notches before the next frame: the zoom gets them all at once.
        for (int notch = 0; notch < 4; ++notch)
            runtime->Input().Feed({.kind = InputEvent::Kind::Wheel, .position = {0, 1}});
        RunFor(2);
        EXPECT_LT(glm::distance(Vector2(look()), Vector2(before)), 2) << name;
        EXPECT_GT(before.z / look().z, 1.3f) << name;
        EXPECT_LT(before.z / look().z, 4) << name;

        // A KeptView works out a step without moving the camera. It starts from the same place and
        // the same thing as the live controller, gets the same step, and must give the place the
        // camera reaches after gliding for two seconds.
        KeptView away; // as somebody has it who looks at another model meanwhile
        away.camera = camera.GetCurrentCameraPosition();
        away.lookedAt = ModelView::Instance()->NowLookedAt();
        const Vector3 back(0, 0, 1);
        away.Zoom(back, {});
        ZoomController::Current()->ZoomListener(back);
        RunFor(2);
        EXPECT_LT(glm::distance(away.camera, camera.GetCurrentCameraPosition()), 0.001f) << name;
        AnatomyModule::Instance()->ResetForAll();
        RunFor(2);
    }
}

// All messages arrive before a single frame has run, so the member gets the 60 zoom steps while
// its model has still to turn to the top view. The target must therefore not depend on how far the
// turn has come.
TEST_F(ZoomTest, MembersFollowToSmallPartsWhileTheirModelStillTurns) {
    OpenBody();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Isolate("N01620110");
    RunFor(2);
    const Vector3 start = CameraController::s_Instance()->GetCurrentCameraPosition();
    // The replay is to begin after the isolation, so what was sent until then is dropped.
    room.sent.clear();
    ViewportManager::Instance()->ChangeObjectView(ViewObjectFace::Top);
    RunFor(2);
    Wheel(60);
    const float end = Camera();
    const auto sent = std::exchange(room.sent, {});
    // Puts model and camera back to where the host began, or the member would have nothing to
    // follow.
    ViewportManager::Instance()->ChangeObjectView(ViewObjectFace::Front);
    RunFor(2);
    CameraController::s_Instance()->PlaceCamera(start);

    room.BecomeMember();
    for (const auto& [key, values] : sent)
        room.OnReceived(key, values);
    RunFor(3);
    EXPECT_NEAR(Camera(), end, 0.0005f);
}

// With one system shown and the skeleton's switched off, 12 notches must more than double what is
// seen and keep it wholly on the screen. A member whose model holder was reset has to reach the
// same camera place in all three coordinates.
TEST_F(ZoomTest, WhoeverComesNearerFindsTheOnlyOrganThatIsShown) {
    OpenBody();
    SystemsManager::Instance()->EnableSystem(true, "S08");
    SystemsManager::Instance()->EnableSystem(false, "S01");
    RunFor(2);
    const auto seen = [] { return ModelInSight::Measure().value_or(ModelInSight()); };
    const float before = seen().size;
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Wheel(12);
    EXPECT_GT(seen().size, 2 * before);
    EXPECT_FLOAT_EQ(seen().onScreen, 1);
    const Vector3 camera = CameraController::s_Instance()->GetCurrentCameraPosition();
    const auto sent = std::exchange(room.sent, {});
    ModelView::Instance()->ResetModelHolder();
    RunFor(2);

    room.BecomeMember();
    for (const auto& [key, values] : sent)
        room.OnReceived(key, values);
    RunFor(3);
    EXPECT_LT(glm::distance(CameraController::s_Instance()->GetCurrentCameraPosition(), camera), 0.005f);
}

TEST_F(ZoomTest, WhoeverComesNearerMeansWhatIsLeftWhereHeHasLooked) {
    OpenBody();
    SystemsManager::Instance()->EnableSystem(true, "S12");
    FlyTo("N01520010");
    RunFor(2);
    // How far the middle of the looked-at thing lies from x = 0, to either side.
    const auto aside = [] { return std::abs(ModelView::Instance()->Thing()->middle.x); };
    EXPECT_GT(aside(), 0.05f);
    SystemsManager::Instance()->EnableSystem(false, "S01");
    // Hiding a system alone must not change what is looked at. The next turn of the wheel chooses
    // anew among what is left.
    RunFor(2);
    EXPECT_GT(aside(), 0.05f) << "nothing moves before";
    Wheel(2);
    EXPECT_LT(aside(), 0.02f) << "kidneys and bladder lie on both sides";
}

// Goes back 40 single notches from three different views. After each one the camera may not have
// come nearer, and at the end the body must be as large as at the start, within 2 percent.
TEST_F(ZoomTest, GoingBackEndsAtTheWholeBodyAndNeverEnlargesIt) {
    OpenBody();
    const CameraController& camera = *CameraController::s_Instance();
    const auto seen = [] { return ModelInSight::Measure({}).value_or(ModelInSight()); };
    const float atStart = seen().size;
    const struct {
        const char* name;
        void (*begin)(const char*);
        const char *of, *system; // that comes around it
    } cases[] = {{"the whole body", [](const char*) {}, "", ""},
                 {"a toe from nearby", FlyTo, "N01720520", ""},
                 {"a skull, and the skeleton around it", ShowRegion, "01SkullFront", "S01"}};
    for (const auto& look : cases) {
        look.begin(look.of);
        RunFor(3);
        // An empty id means that no system is added, so the first character decides.
        if (*look.system) {
            AnatomyModule::Instance()->FunctionsListener("Systems", true);
            SystemsManager::Instance()->EnableSystem(true, look.system);
            RunFor(3);
        }
        // A little nearer first, so that going back begins from a view the wheel has changed.
        Wheel(2);
        const Vector3 before = camera.GetCurrentCameraPosition();
        FakeRoom& room = FakeRoom::EnterAsMaster();
        // Declared outside the loop because the way back below needs the same count.
        int notches = 0;
        for (float last = Camera(); notches < 40; ++notches) {
            Wheel(-1);
            EXPECT_GE(Camera(), last - 0.0001f) << look.name << ", notch " << notches;
            last = Camera();
        }
        EXPECT_GT(seen().free, 0.99f) << look.name;
        EXPECT_NEAR(seen().size, atStart, 0.02f * atStart) << look.name;
        const Vector3 end = camera.GetCurrentCameraPosition();
        // Taken before the wheel turns forward again, so that members replay just the way out.
        const auto sent = std::exchange(room.sent, {});
        if (*look.of) { // and back to the thing
            Wheel(notches);
            EXPECT_LT(glm::distance(camera.GetCurrentCameraPosition(), before), 0.02f) << look.name;
        }
        CameraController::s_Instance()->PlaceCamera(before);
        room.BecomeMember();
        for (const auto& [key, values] : sent)
            room.OnReceived(key, values);
        RunFor(3);
        EXPECT_LT(glm::distance(camera.GetCurrentCameraPosition(), end), 0.01f)
            << look.name << ", for members";
        // The next case enters as master again and needs the whole body to begin with.
        room.Leave();
        AnatomyModule::Instance()->ResetForAll();
        RunFor(2);
    }
}
