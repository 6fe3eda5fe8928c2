/*
 * Runs the engine against a simulated OpenXR runtime that lives in a shared library together with
 * its state. The fixture points the OpenXR loader at that runtime and at a validation layer, then
 * starts the headset. A test writes into the device (poses, inputs, tracking, use), runs frames so
 * that the change passes through the runtime, and checks both the engine's report and what the
 * device was given to show. The device outlives a single fixture, so the constructor resets it.
 * The environment has to be set before Begin(), and the runtime has to end before the complaints
 * are looked for.
 */
#include "engine/xr/Headset.h"

#include "engine/Template.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/input/Input.h"
#include "engine/ui/Components.h"
#include "engine/xr/HandMeshes.h"
#include "engine/xr/HeadsetRig.h"
#include "tests/Paths.h"
#include "tests/SceneTest.h"
#include "tests/engine/xr/runtime/SimulatedHeadset.h"

#include <dlfcn.h>

#include <cstdlib>

using namespace Engine;
using Device = SimulatedHeadset;

namespace {

/// The program over OpenXR. Each complaint of its validation layer fails the test.
class DeviceHeadsetTest : public SceneTest {
protected:
    DeviceHeadsetTest() : SceneTest(StartOptions{.size = {320, 200}}), device(LoadDevice()) {
        // Nothing closes the library, so with several tests in one process this is the same
        // object, still holding what the previous test wrote.
        device = {};
        const std::filesystem::path own = ProgramFolder() / "simulated-headset";
        const auto set = [](const char* name, const std::string& value) { setenv(name, value.c_str(), 1); };
        set("XR_RUNTIME_JSON", own / "runtime.json");
        set("XR_API_LAYER_PATH", (own / "layers").string() + ":/usr/share/openxr/1/api_layers/explicit.d");
        set("XR_ENABLE_API_LAYERS", "XR_APILAYER_VITRANE_gles:XR_APILAYER_LUNARG_core_validation");
        set("XR_CORE_VALIDATION_FILE_NAME", Complaints());

        SceneObject& player = Scene().Create("Player");
        player.Add<HeadsetRig>();
        camera = Scene().Create("Camera", &player.Transform()).Add<Camera>();
        camera->SetGlow(0);
        camera->SetBackground({0.2f, 0.4f, 0.6f, 1});
        // Added before Begin(), so that the first time it is put on is recorded too; the expected
        // list starts with that one.
        runtime->Headset().OnWorn.Add([this](bool isWorn) { worn.push_back(isWorn); });
        runtime->Headset().Begin();
    }
    ~DeviceHeadsetTest() override {
        runtime.reset(); // the complaints about its end as well
        // The mere existence of the file counts as a complaint. What follows << is evaluated only
        // when the expectation fails, and then cat prints the file into the test's output.
        const bool hasComplaints = std::filesystem::exists(Complaints());
        EXPECT_FALSE(hasComplaints) << std::system(("cat " + Complaints()).c_str());
        for (const char* name :
             {"XR_RUNTIME_JSON", "XR_API_LAYER_PATH", "XR_ENABLE_API_LAYERS", "XR_CORE_VALIDATION_FILE_NAME"})
            unsetenv(name);
    }

    // Static because it runs in the initialiser list, before the members exist. When a file is
    // opened again, dlopen returns the copy already loaded, so writes through this reference also
    // reach a runtime that was loaded from the same file.
    static Device& LoadDevice() {
        void* library = dlopen((ProgramFolder() / "libsimulated-headset.so").c_str(), RTLD_NOW);
        Require(library != nullptr, "The simulated headset was built");
        return *static_cast<Device*>(dlsym(library, "TheHeadset"));
    }
    std::string Complaints() const { return Folder().string() + "-complaints.txt"; }

    /// At the headset's pace.
    void Frames(int count) {
        while (count-- > 0)
            runtime->RunFrame();
    }
    // Leaves the session time to become focused. Before that the simulated runtime reports every
    // action as inactive.
    void PutOn() { Frames(8); }
    const HeadsetReport& Now() const { return runtime->Headset().Now(); }
    // Four bytes per pixel, row after row. The eyes lie side by side in one picture, so x from
    // device.height on belongs to the right one. With a width of 200, (5, 5) begins at byte (5 *
    // 200 + 5) * 4 = 4020.
    Vector3 PixelAt(int x, int y) const {
        const auto* pixel = &device.pixels[std::size_t(y * device.width + x) * 4];
        return {pixel[0], pixel[1], pixel[2]};
    }
    int OpacityAt(int x, int y) const { return device.pixels[std::size_t(y * device.width + x) * 4 + 3]; }

    Device& device;
    Handle<Camera> camera;
    std::vector<bool> worn;
};

} // namespace

TEST_F(DeviceHeadsetTest, BothEyesSeeTheSceneFromTheirOwnPlaces) {
    MeshRenderer& ball = Scene().Create("Ball").Add<MeshRenderer>();
    ball.SetMesh(DotMesh());
    Material red("hand");
    red.Set("color", Color{1, 0, 0, 1});
    ball.SetMaterial(std::make_shared<const Material>(red));
    ball.Transform().SetLocalScale(Vector3(0.05f));
    ball.Transform().SetPosition({0.1f, 1.7f, 0.5f}); // to the right, above, ahead
    PutOn();
    device.takesPicture = true;
    // A picture that is still right is shown again without being drawn, as the end of this test
    // checks. The change makes the engine draw one after takesPicture was set.
    Scene().MarkVisibleChange();
    Frames(1);
    EXPECT_EQ(device.shown, Device::Shown::Alone);
    // Fatal, since the columns below take each eye's half to be as wide as the picture is high.
    ASSERT_EQ(device.width, 2 * device.height);

    // Tangents of the angles at which each eye sees it, within those of its picture.
    const auto column = [&](float eye, float left, float right) {
        // The ball's tangent, counted from the left edge and divided by the whole width in
        // tangents. For the left eye (1.138 + 0.264) / 2.070 is 0.68 of its half, for the right
        // one (0.932 + 0.136) / 2.070 is 0.52, so swapped eyes would miss the ball.
        return int((std::tan(left) + (0.1f - eye) / 0.5f) / (std::tan(left) + std::tan(right)) *
                   device.height);
    };
    // The ball is 0.1 m above eyes at 1.6 m and 0.5 m ahead, hence 0.2. The row is (1.138 + 0.2) /
    // 2.168 = 0.62 of the height, counted from the bottom.
    const int row = int((std::tan(0.85f) + 0.2f) / (std::tan(0.85f) + std::tan(0.8f)) * device.height);
    const int ofLeft = column(-0.032f, 0.85f, 0.75f), ofRight = device.height + column(0.032f, 0.75f, 0.85f);
    EXPECT_GT(PixelAt(ofLeft, row).r, 250);
    EXPECT_GT(PixelAt(ofRight, row).r, 250);
    // One corner in each eye's half. The background's 0.2, 0.4 and 0.6 of 255 are 51, 102 and 153.
    for (const int corner : {5, device.height + 5})
        EXPECT_EQ(PixelAt(corner, 5), Vector3(51, 102, 153)); // nobody encodes it again

    // Others follow on the screen what the left one sees.
    const Picture screen = runtime->Drawing().Capture();
    int reds = 0, above = 0;
    for (std::size_t i = 0; i < screen.pixels.size(); i += 4) {
        const bool isRed = screen.pixels[i] > 250;
        reds += isRed;
        // Here rows count from the top, unlike in the device's picture: i / 4 is the pixel, and
        // divided by the width it is the row. At 320 by 200, rows 0 to 99 are the upper half.
        above += isRed && int(i / 4) / screen.width < screen.height / 2;
        // What is not the ball must carry some of the background's blue, so a black border or an
        // unfilled part fails.
        EXPECT_TRUE(isRed || screen.pixels[i + 2] > 20);
    }
    EXPECT_GT(reds, 100);
    EXPECT_EQ(above, reds);

    // A picture that is still right is shown once more, also with a window before the eyes.
    RegisterInterfaceComponents();
    const Result<Template> window = Template::Parse(
        R"(<Object rect="true"><Canvas space="Camera"/><Object fill="9"><Image/></Object></Object>)",
        "the test");
    ASSERT_TRUE(window) << window.Why();
    window->Instantiate(Scene());
    // The new window has to be drawn first. The counts are taken once the picture has settled.
    Frames(8);
    const int frames = device.frames;
    const std::uint64_t drawn = runtime->Drawing().Statistics().drawnFrames;
    Frames(3);
    EXPECT_EQ(device.frames, frames + 3);
    EXPECT_EQ(runtime->Drawing().Statistics().drawnFrames, drawn);
    EXPECT_EQ(device.shown, Device::Shown::Alone);
}

TEST_F(DeviceHeadsetTest, EveryControllerPointsAndPresses) {
    // In OpenXR's axes, where ahead is -z, while the engine looks along +z: -0.4 here is 0.4 in
    // the report. The rotation, w first, is 90 degrees about y and turns -z to -x.
    device.controllers[Device::Right].pose = {{0.2f, 1.3f, -0.4f}, {std::sqrt(0.5f), 0, std::sqrt(0.5f), 0}};
    PutOn();
    const struct {
        const char *profile, *trigger;
        bool hasStick;
    } cases[] = {{"khr/simple_controller", "right/select/click", false},
                 {"oculus/touch_controller", "right/trigger/value", true},
                 {"valve/index_controller", "right/trigger/value", true},
                 {"htc/vive_controller", "right/trigger/value", false},
                 {"microsoft/motion_controller", "right/trigger/value", true}};
    for (const auto& [profile, trigger, hasStick] : cases) {
        SCOPED_TRACE(profile);
        // The simulated runtime looks up bindings by the current profile at each read, so one
        // frame is enough to change controllers. The stick is pushed for all of them and must stay
        // 0 where the profile has none.
        device.profile = profile;
        device.inputs = {{trigger, 1.0f}, {"right/thumbstick/x", -1.0f}};
        Frames(1);
        const HandReport& hand = Now().HandAt(HandSide::Right);
        EXPECT_EQ(hand.kind, HandKind::Controller);
        EXPECT_EQ(hand.trigger, 1);
        EXPECT_EQ(hand.stick.x, hasStick ? -1 : 0);
        EXPECT_LT(glm::distance(hand.aim.position, Vector3(0.2f, 1.3f, 0.4f)), 1e-4f);
        // A quarter to the left.
        EXPECT_LT(glm::distance(hand.aim.Ahead().direction, Vector3(-1, 0, 0)), 1e-4f);
        EXPECT_TRUE(runtime->Input().IsDown(HandSide::Right, HandButton::Trigger));
        EXPECT_FALSE(runtime->Input().IsDown(HandSide::Left, HandButton::Trigger));
        // Lets go of the trigger, so that the next profile has to press it anew.
        device.inputs.clear();
        Frames(2);
        EXPECT_FALSE(runtime->Input().IsDown(HandSide::Right, HandButton::Trigger));
    }
    runtime->Headset().Vibrate(HandSide::Right, 0.5f, 0.02f);
    EXPECT_EQ(device.vibrations, 1);
}

TEST_F(DeviceHeadsetTest, WhateverHappensToItTheProgramStaysAndHandsLetGo) {
    const auto holds = [this] { return runtime->Input().IsDown(HandSide::Right, HandButton::Trigger); };
    // Lets go before pulling, because a trigger that stayed pulled through an interruption does
    // not count as a new press.
    const auto pull = [this] {
        device.inputs.clear();
        Frames(2);
        device.inputs = {{"right/trigger/value", 1.0f}};
        Frames(1);
    };
    PutOn();
    pull();
    EXPECT_TRUE(holds());
    const Pose head = Now().head;

    // What interrupts the hand, what ends that, and what the device shows in between. Under its
    // own menu the program's picture stays; only taking it off leaves nothing shown.
    const struct {
        const char* what;
        std::function<void()> begin, end;
        Device::Shown shown;
    } cases[] = {
        {"the controller sleeps",
         [&] { device.controllers[Device::Right].tracking = Device::Tracking::Lost; },
         [&] { device.controllers[Device::Right].tracking = Device::Tracking::Seen; }, Device::Shown::Alone},
        {"its own menu is open", [&] { device.use = Device::Use::UnderItsMenu; },
         [&] { device.use = Device::Use::Worn; }, Device::Shown::Alone},
        {"taken off", [&] { device.use = Device::Use::TakenOff; }, [&] { device.use = Device::Use::Worn; },
         Device::Shown::Nothing},
    };
    for (const auto& [what, begin, end, shown] : cases) {
        SCOPED_TRACE(what);
        begin();
        Frames(8);
        EXPECT_FALSE(holds());
        EXPECT_EQ(device.shown, shown);
        EXPECT_EQ(Now().head.position, head.position);
        end();
        // The inputs still hold the trigger at 1 here, so it would count as pressed again if the
        // old pull were taken up.
        Frames(12);
        EXPECT_FALSE(holds()); // it was pulled for something else
        pull();
        EXPECT_TRUE(holds());
    }
    // Only "taken off" adds a false and a true to the first true; a sleeping controller and the
    // menu do not count as taking it off.
    EXPECT_EQ(worn, (std::vector<bool>{true, false, true}));

    // Without a tracked head the last known position stays in the report, but nothing is shown.
    device.head.tracking = Device::Tracking::Lost;
    Frames(1);
    EXPECT_FALSE(Now().isTracked);
    EXPECT_EQ(Now().head.position, head.position);
    EXPECT_EQ(device.shown, Device::Shown::Nothing);
    device.head.tracking = Device::Tracking::Seen;

    device.isConnected = false;
    Frames(3);
    EXPECT_FALSE(holds());
    EXPECT_FALSE(Now().hasHandsInSight); // the mouse is a hand again
    device.isConnected = true;
    RunFor(0.1f);
    std::this_thread::sleep_for(std::chrono::milliseconds(1100)); // until it is looked for again
    Frames(12);
    pull();
    EXPECT_TRUE(holds());

    // Unlike a lost connection, after which the program went on, this one ends it.
    device.isClosedByUser = true;
    Frames(8);
    EXPECT_TRUE(runtime->IsQuitting());
}

TEST_F(DeviceHeadsetTest, BareHandsTakeOverFromControllers) {
    std::vector<HandKind> kinds;
    runtime->Headset().OnHandsChanged.Add([&](HandKind kind) { kinds.push_back(kind); });
    device.inputs = {{"right/trigger/value", 1.0f}};
    PutOn();
    std::array<Pose, HandJointCount> joints;
    // With all joints in one point, thumb and forefinger are no distance apart, which reads as a
    // full pinch: trigger 1.
    joints.fill({{0.2f, 1.2f, -0.3f}});
    device.fingers[Device::Right] = joints; // thumb and forefinger touch
    Frames(1);
    EXPECT_EQ(Now().HandAt(HandSide::Right).kind, HandKind::Controller);
    // As long as a controller is tracked it goes before the fingers, so both have to be lost for
    // the hands to take over.
    for (Device::Device& controller : device.controllers)
        controller.tracking = Device::Tracking::Lost;
    Frames(2);
    const HandReport& hand = Now().HandAt(HandSide::Right);
    EXPECT_EQ(hand.kind, HandKind::Fingers);
    EXPECT_EQ(hand.trigger, 1);
    EXPECT_EQ(hand.JointAt(HandJoint::Wrist).position, Vector3(0.2f, 1.2f, 0.3f));
    EXPECT_EQ(Now().HandAt(HandSide::Left).kind, HandKind::None);
    // Each kind is announced once, not again for every frame in which it lasts.
    EXPECT_EQ(kinds, (std::vector{HandKind::Controller, HandKind::Fingers}));
}

TEST_F(DeviceHeadsetTest, TheRoomShowsWhereThePictureIsTransparent) {
    camera->SetBackground(Color::Clear());
    runtime->Headset().ShowSurroundings(true);
    device.takesPicture = true;
    PutOn();
    EXPECT_TRUE(runtime->Headset().AreSurroundingsShown());
    EXPECT_EQ(device.shown, Device::Shown::OverRoom);
    // Opacity 0 is where the room shows through.
    EXPECT_EQ(OpacityAt(5, 5), 0);
    runtime->Headset().ShowSurroundings(false);
    Frames(1);
    EXPECT_EQ(device.shown, Device::Shown::Alone);
}

TEST_F(DeviceHeadsetTest, WithoutAKnownFloorTheEyesBeginAtTheirUsualHeight) {
    // The runtime then refuses the floor's space and leaves the one that begins at the eyes. A
    // head at 1.6 m is at 0 in there, so the engine has to add the usual height itself.
    device.knowsFloor = false;
    device.canShowRoom = false;
    PutOn();
    EXPECT_NEAR(Now().head.position.y, 1.6f, 1e-3f);
    // A wish that the device cannot fulfil: it is not reported as shown, and the picture stays
    // alone.
    runtime->Headset().ShowSurroundings(true);
    Frames(1);
    EXPECT_FALSE(runtime->Headset().AreSurroundingsShown());
    EXPECT_EQ(device.shown, Device::Shown::Alone);
}
