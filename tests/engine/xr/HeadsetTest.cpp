/*
 * Checks hands, rays, windows and hand switching without an OpenXR runtime. Most tests put on a
 * ScriptedHeadset, write into its report, run a frame and read what the right TrackedHand meets.
 * Others leave the headset out, so that the mouse stands in for a hand, or send script lines
 * through Do(), which runs frames until the step has ended. Poses in the report are relative to
 * the player, who stands at z = -2, while windows and models are placed in the world. The last
 * test needs no scene: it shapes bare hands and reads them back.
 */
#include "engine/xr/Headset.h"

#include "engine/Scheduler.h"
#include "engine/Template.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/input/script/ScriptSteps.h"
#include "engine/picking/MeshCollider.h"
#include "engine/picking/TriangleTree.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Components.h"
#include "engine/xr/BareHand.h"
#include "engine/xr/Components.h"
#include "engine/xr/HandSwitch.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/ScriptedHeadset.h"
#include "engine/xr/TrackedHand.h"
#include "tests/SceneTest.h"

using namespace Engine;
using Kind = InputEvent::Kind;

namespace {

/// A user who stands 2 m behind the world's middle and looks at a window of 40 by 20 cm there.
class HeadsetTest : public SceneTest {
protected:
    HeadsetTest() {
        // Both come before the templates below, which name these components.
        RegisterInterfaceComponents();
        RegisterHeadsetComponents();
        player = Make(R"(
            <Object name="Player" position="0 0 -2">
                <HeadsetRig/><HandSwitch/>
                <Object name="Camera" position="0 1.6 0"><Camera/></Object>
                <Object name="Right"><TrackedHand side="Right" kind="Controller"/><HandLook/></Object>
                <Object name="RightFingers"><TrackedHand side="Right" kind="Fingers"/><HandLook/></Object>
            </Object>)");
        // At a scale of 0.001 the window reaches from -0.2 to 0.2 m in x and from 1.4 to 1.6 m in
        // y. "Ok" fills its left half, so its middle is at (-0.1, 1.5, 0), where many tests aim.
        // The right half has no image and so nothing to meet.
        window = Make(R"(
            <Object name="Window" size="400 200" position="0 1.5 0" scale="0.001 0.001 0.001">
                <Canvas space="World"/>
                <Object name="Ok" anchors="0 0" pivot="0 0" size="200 200"><Image/><Button/></Object>
            </Object>)");
        window->FindInChildren<Button>()->OnClicked.Add([this] { ++clicks; });
        // The first one found, the controller in the right hand. The one for fingers is looked up
        // by name where it is needed.
        hand = player->FindInChildren<TrackedHand>();
    }
    Handle<SceneObject> Make(const char* text) {
        const Result<Template> made = Template::Parse(text, "the test");
        Require(bool(made), made ? "" : made.Why().c_str());
        return made->Instantiate(Scene());
    }
    // The runtime takes ownership; the reference is taken before the move and is good for as long
    // as the runtime keeps the headset.
    ScriptedHeadset& PutOn() {
        auto headset = std::make_unique<ScriptedHeadset>();
        ScriptedHeadset& worn = *headset;
        runtime->Headset().Add(std::move(headset));
        return worn;
    }
    // Runs one script line to its end, for at most 640 frames of 1/64 s, which is 10 s of script
    // time. The answer is the step's own text, empty when it has none to give, or "failed: " and
    // the reason.
    std::string Do(const std::string& line) {
        const Running running = routines.Start(steps->Do(line));
        for (int frame = 0; frame < 640 && !running.HasEnded(); ++frame) {
            Frame();
            routines.BeginFrame(1.0 / 64);
            routines.Advance();
        }
        const Result<std::string>& outcome = steps->Outcome();
        return outcome ? *outcome : "failed: " + outcome.Why();
    }
    ~HeadsetTest() override { Tracked::Dispose(steps); }

    Handle<SceneObject> player, window;
    Handle<TrackedHand> hand;
    Scheduler routines;
    // The base class has made the runtime by the time members are initialised. The destructor ends
    // this one through Tracked::Dispose.
    ScriptSteps* steps = new ScriptSteps(*runtime);
    int clicks = 0;
};

} // namespace

TEST_F(HeadsetTest, ARayMeetsWhateverIsNearer) {
    ScriptedHeadset& headset = PutOn();
    headset.report.HandAt(HandSide::Right).aim = {{-0.1f, 1.5f, 0.5f}}; // the window is 1.5 m away
    Frame();
    EXPECT_EQ(hand->InterfaceHit()->Name(), "Ok");
    EXPECT_FALSE(hand->ModelHit());
    EXPECT_NEAR(*hand->HitDistance(), 1.5f, 1e-4f);

    MeshCollider& model = Scene().Create("Model").Add<MeshCollider>();
    const std::vector<Vector3> corners = {{-1, -1, 0}, {0, 1, 0}, {1, -1, 0}};
    model.SetTree(std::make_shared<const TriangleTree>(corners, std::vector<std::uint32_t>{0, 1, 2}));
    // The hand is at z = 0.5 - 2 = -1.5 in the world, so the model is 0.5 m away and covers the
    // window at 1.5 m.
    model.Transform().SetPosition({-0.1f, 1.5f, -1});
    Frame();
    EXPECT_FALSE(hand->InterfaceHit());
    ASSERT_TRUE(hand->ModelHit());
    EXPECT_NEAR(*hand->HitDistance(), 0.5f, 1e-4f);
    // The order goes before the distance: the window wins though it is a metre farther.
    window->Get<Canvas>()->SetOrder(99); // as the keyboard, which is seen through everything
    Frame();
    EXPECT_EQ(hand->InterfaceHit()->Name(), "Ok");

    model.Transform().SetPosition({-0.1f, 1.5f, 1});
    // The model reaches from -1.1 to 0.9 in x and the window from -0.2 to 0.2, so a ray at x = 3
    // meets neither, and there is no distance at all.
    headset.report.HandAt(HandSide::Right).aim.position.x = 3; // past both
    Frame();
    EXPECT_FALSE(hand->InterfaceHit() || hand->ModelHit() || hand->HitDistance());

    // Whoever moves the user moves the hands along.
    player->Transform().SetPosition({-3.1f, 0, -2});
    Frame();
    EXPECT_EQ(hand->InterfaceHit()->Name(), "Ok");
}

TEST_F(HeadsetTest, WindowsAreMetWhereTheyStandInOthers) {
    ScriptedHeadset& headset = PutOn();
    headset.report.HandAt(HandSide::Right).aim = {{0.1f, 1.5f, 0.5f}}; // beside "Ok", 1.5 m from the window
    const Handle<SceneObject> between = Make(R"(
        <Object name="Between" size="400 200" position="0 1.5 -0.2" scale="0.001 0.001 0.001">
            <Canvas space="World"/><Image/>
        </Object>)");
    // "Between" is 1.3 m from the hand. The places are in the window's units, so -300 is 0.3 m
    // nearer: 1.5 - 0.3 = 1.2. A turn by 45 degrees moves the point at x = 0.1 by another 0.1 m,
    // nearer to 1.1 or, the other way round, farther to 1.6.
    const struct {
        const char* place;
        float distance; // to the inner one
        bool isInFront;
    } cases[] = {
        {R"(position="0 0 -300")", 1.2f, true},
        {R"(position="0 0 -100")", 1.4f, false},
        {R"(position="0 0 -300" rotation="0 45 0")", 1.1f, true},
        {R"(rotation="0 -45 0")", 1.6f, false},
        {"", 1.5f, false},
    };
    for (const auto& [place, distance, isInFront] : cases) {
        const Handle<SceneObject> inner = Make((std::string("<Object name=\"Inner\" size=\"400 200\" ") +
                                                place + "><Canvas space=\"World\"/><Image/></Object>")
                                                   .c_str());
        // Keeping the local place makes the window's scale apply to the inner one, which turns its
        // 400 by 200 units into 40 by 20 cm.
        inner->Transform().SetParent(&window->Transform(), KeepPlace::Local);
        Frame();
        EXPECT_EQ(hand->InterfaceHit()->Name(), isInFront ? "Inner" : "Between") << place;
        // With the one between out of the way, the ray must reach the inner window and give its
        // true distance.
        between->SetActive(false);
        Frame();
        EXPECT_EQ(hand->InterfaceHit()->Name(), "Inner") << place;
        EXPECT_NEAR(*hand->HitDistance(), distance, 1e-4f) << place;
        between->SetActive(true);
        inner->Destroy();
    }
}

TEST_F(HeadsetTest, ANameUnderWindowsIsMetFirstWhereItIsSeen) {
    ScriptedHeadset& headset = PutOn();
    const Handle<SceneObject> name = Make(R"(
        <Object name="Name" size="100 50" scale="0.001 0.001 0.001"><Canvas space="World" order="-1"/><Image/></Object>)");
    const Vector3 ok(-0.1f, 1.5f, 0);
    // Seen from the eyes at (0, 1.6, -2), the first name lies over x = 0.6 in the window's plane,
    // beside the window. The second lies over (-0.1, 1.5), right on "Ok", where the window's
    // higher order covers it.
    for (const auto& [x, isBeside] : {std::pair(0.3f, true), std::pair(-0.05f, false)}) {
        const Vector3 place(x, 1.55f, -1); // half-way to the window
        name->Transform().SetPosition(place);
        // Starts the ray so that the name is half-way between the hand and "Ok": it passes through
        // both in either case. For x = 0.3 it begins at (0.7, 1.6, -2) in the world, and without
        // the player's place at (0.7, 1.6, 0).
        headset.report.HandAt(HandSide::Right).aim = {2.0f * place - ok - player->Transform().Position(),
                                                      LookAlong(ok - place)};
        Frame();
        EXPECT_EQ(hand->InterfaceHit()->Name(), isBeside ? "Name" : "Ok") << x;
    }
}

TEST_F(HeadsetTest, ARayGoesThroughWhatIsFadedToWhatIsSolid) {
    ScriptedHeadset& headset = PutOn();
    headset.report.HandAt(HandSide::Right).aim = {{3, 1.5f, 0}}; // past the window
    const auto add = [&](float z) {
        SceneObject& model = Scene().Create("Model");
        const std::vector<Vector3> corners = {{-1, -1, 0}, {0, 1, 0}, {1, -1, 0}};
        model.Add<MeshCollider>().SetTree(
            std::make_shared<const TriangleTree>(corners, std::vector<std::uint32_t>{0, 1, 2}));
        model.Transform().SetPosition({3, 1.5f, z});
        return Handle(model.Add<MeshRenderer>());
    };
    // The hand is at z = -2, so these are 1 and 2 m away.
    const Handle<MeshRenderer> near = add(-1), far = add(0);
    // Runs a frame first, since a changed material counts only when the ray is cast again. 0 means
    // that nothing was met.
    const auto distance = [&] {
        Frame();
        return hand->ModelHit() ? hand->ModelHit()->distance : 0;
    };
    EXPECT_NEAR(distance(), 1, 1e-4f);
    near->SetFloat("_EnableFade", 1);
    EXPECT_NEAR(distance(), 2, 1e-4f);
    // With nothing solid left, the nearest faded one is met after all.
    far->SetFloat("_EnableFade", 1);
    EXPECT_NEAR(distance(), 1, 1e-4f);
}

TEST_F(HeadsetTest, WhatIsHeldFallsBeforeAnybodyHearsOfBareHands) {
    ScriptedHeadset& headset = PutOn();
    SceneObject &controller = hand->Object(), &fingers = player->Transform().Find("RightFingers")->Object();
    const Handle<HandSwitch> hands = player->Get<HandSwitch>();
    std::string heard;
    // Notes the order of the events and checks inside each that the trigger is already up, so that
    // a listener never finds something still held by the old hand. The name is captured by value,
    // because the parameter is gone when the event comes.
    const auto hear = [&](Event<>& event, const char* name) {
        event.Add([&, name] {
            heard += name;
            EXPECT_FALSE(runtime->Input().IsDown(HandSide::Right, HandButton::Trigger)) << name;
        });
    };
    hear(hands->OnControllersBegan, "controllers ");
    hear(hands->OnControllersEnded, "no controllers ");
    hear(hands->OnFingersBegan, "fingers ");
    hear(hands->OnFingersEnded, "no fingers ");
    Frame();
    // Whatever is installed takes the place for its side and kind, also from a hand that was only
    // there in the scene.
    hands->Install(HandSide::Right, HandKind::Controller, Scene().Create("Other module's"));
    EXPECT_FALSE(controller.IsActive()) << "though nobody has installed it";
    hands->Install(HandSide::Right, HandKind::Controller, controller);
    hands->Install(HandSide::Right, HandKind::Fingers, fingers);
    EXPECT_TRUE(controller.IsActive() && !fingers.IsActive());

    Frame();
    Frame();
    // Reads what was heard and empties it, so that the next check sees new events only.
    EXPECT_EQ(std::exchange(heard, {}), "controllers ");
    headset.report.HandAt(HandSide::Right).trigger = 1;
    Frame();
    EXPECT_TRUE(runtime->Input().IsDown(HandSide::Right, HandButton::Trigger));
    // The trigger stays at 1 in the report while the kind changes. The release that the listeners
    // check for must therefore come from the change itself.
    for (HandReport& one : headset.report.hands)
        one.kind = HandKind::Fingers;
    Frame();
    Frame();
    EXPECT_EQ(std::exchange(heard, {}), "no controllers fingers ");
    EXPECT_TRUE(!controller.IsActive() && fingers.IsActive());

    // One for another module takes the place.
    SceneObject& other = Scene().Create("Other");
    // Replacing the hand in use switches both objects at once, without waiting for a frame.
    hands->Install(HandSide::Right, HandKind::Fingers, other);
    EXPECT_TRUE(other.IsActive() && !fingers.IsActive());
    for (HandReport& one : headset.report.hands)
        one.kind = HandKind::None; // out of sight: nothing changes
    RunFor(0.1f);
    EXPECT_EQ(heard, "");
}

TEST_F(HeadsetTest, WithoutOneTheMouseIsAHand) {
    // No headset was added, so the mouse takes over.
    runtime->Headset().Begin();
    Frame();
    const Handle<Camera> camera = player->FindInChildren<Camera>();
    const Vector2 ok(camera->WorldToScreen({-0.1f, 1.5f, 0}));
    Feed({.kind = Kind::PointerMoved, .position = ok});
    EXPECT_EQ(hand->InterfaceHit()->Name(), "Ok");
    // Press and release go straight to the input, with no frame between them, and must still make
    // one click.
    runtime->Input().Feed({.kind = Kind::ButtonDown, .position = ok}); // within one frame
    runtime->Input().Feed({.kind = Kind::ButtonUp, .position = ok});
    RunFor(0.1f);
    EXPECT_EQ(clicks, 1);

    // The wheel stands in for the left stick. It has no release of its own, so the stick has to
    // return to 0 after a while.
    Feed({.kind = Kind::Wheel, .position = {0, 1}});
    EXPECT_EQ(runtime->Headset().Now().HandAt(HandSide::Left).stick, Vector2(0, 1));
    RunFor(0.2f);
    EXPECT_EQ(runtime->Headset().Now().HandAt(HandSide::Left).stick, Vector2(0));

    const Quaternion before = camera->Transform().Rotation();
    Feed({.kind = Kind::ButtonDown, .position = ok, .button = MouseButton::Right});
    // With the right button down, 200 pixels to the right turn the view by more than 17 degrees,
    // the angle whose sine is 0.3.
    Feed({.kind = Kind::PointerMoved, .position = ok + Vector2(200, 0)});
    const Vector3 ahead = camera->Transform().Rotation() * Vector3(0, 0, 1);
    EXPECT_GT(ahead.x, 0.3f);
    Feed({.kind = Kind::ButtonUp, .position = ok, .button = MouseButton::Right});
    // After the release the same way back must not turn the view back.
    Feed({.kind = Kind::PointerMoved, .position = ok});
    EXPECT_EQ(camera->Transform().Rotation() * Vector3(0, 0, 1), ahead);
    EXPECT_NE(camera->Transform().Rotation(), before);
}

TEST_F(HeadsetTest, ScriptsWearOne) {
    const auto right = [&]() -> const HandReport& {
        return runtime->Headset().Now().HandAt(HandSide::Right);
    };
    EXPECT_EQ(Do("head 0,1.6,0"), "");
    // The second group turns the head: 90 degrees make it look along +x.
    EXPECT_EQ(Do("head 0,1.7,0.2 90,0"), "");
    const Vector3 ahead = runtime->Headset().Now().head.rotation * Vector3(0, 0, 1);
    EXPECT_LT(glm::distance(ahead, Vector3(1, 0, 0)), 1e-4f);
    EXPECT_EQ(Do("head 0,1.6,0"), "");
    EXPECT_EQ(Do("hand right 0.2,1.3,0.4 0,45,0"), "");
    EXPECT_GT(right().aim.Ahead().direction.y, 0.5f); // upwards
    EXPECT_EQ(Do("stick right 0.5,-1"), "");
    EXPECT_EQ(right().stick, Vector2(0.5f, -1));
    EXPECT_EQ(Do("button right primary"), "");
    EXPECT_TRUE(right().primary);

    // The answer is the place that the hand was put in, in the form that "hand right" takes, so
    // the aim can be repeated below.
    const std::string place = Do("point right Ok");
    EXPECT_EQ(hand->InterfaceHit()->Name(), "Ok");
    Do("hand right 0,1,0 90,0,0");
    EXPECT_FALSE(hand->InterfaceHit());
    EXPECT_EQ(Do("hand right " + place), "");
    EXPECT_EQ(hand->InterfaceHit()->Name(), "Ok");
    // Two empty answers joined are still empty, so one check covers both. The click comes from the
    // pull and the release together.
    EXPECT_EQ(Do("trigger right") + Do("trigger right 0"), "");
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(Do("click Ok"), "");
    EXPECT_EQ(clicks, 2);
    EXPECT_EQ(Do("fingers pinch"), "");
    EXPECT_GT(right().trigger, 0.9f);
    // An open hand must let go of the pinch, and "click" then has to work with bare fingers as
    // well.
    EXPECT_EQ(Do("fingers right open"), "");
    EXPECT_EQ(Do("click Ok"), "");
    EXPECT_EQ(clicks, 3);
    EXPECT_EQ(Do("head away"), "");
    EXPECT_FALSE(runtime->Headset().Now().isWorn);

    // Missing words, too few numbers, one that is not a number, an unknown side or name and a
    // trigger beyond its range: each is refused with a hint at what is needed, instead of being
    // half carried out.
    for (const char* line :
         {"head", "head 1,2", "head 1,2,3 nan,0", "hand up 1,2,3", "hand left", "trigger", "trigger right 2",
          "stick left 1", "button left none", "fingers crossed", "point Ok", "point right"})
        EXPECT_TRUE(Do(line).starts_with("failed: it needs")) << line << ": " << Do(line);
}

TEST(BareHand, ShapesAreReadAsTheyWereMade) {
    // For each shape, which of the two readings must pass 0.6: the trigger for a pinch, the
    // squeeze for a fist. "thumb" counts as a fist too, while "point" is neither.
    const struct {
        const char* name;
        bool pinches, isFist;
    } cases[] = {{"open", false, false},
                 {"fist", false, true},
                 {"point", false, false},
                 {"pinch", true, false},
                 {"thumb", false, true}};
    for (const HandSide side : HandSides) {
        for (const auto& [name, pinches, isFist] : cases) {
            SCOPED_TRACE(name);
            HandReport hand;
            // Also gives the sign for the last check. The little finger is farther out than the
            // forefinger, to +x on the right and to -x on the left, and times aside both are
            // positive.
            const float aside = side == HandSide::Right ? 0.2f : -0.2f;
            ASSERT_TRUE(ShapeHand(name, side, {{aside, 1.2f, 0.35f}}, hand.joints));
            ReadFingers(hand, side, {{0, 1.6f, 0}});
            EXPECT_EQ(hand.trigger > 0.6f, pinches) << hand.trigger;
            EXPECT_EQ(hand.squeeze > 0.6f, isFist) << hand.squeeze;
            EXPECT_GT(hand.aim.Ahead().direction.z, 0.8f);
            // The thumbs are on the inner sides.
            EXPECT_GT((hand.JointAt(HandJoint::LittleProximal).position.x -
                       hand.JointAt(HandJoint::IndexProximal).position.x) *
                          aside,
                      0);
        }
    }
}
