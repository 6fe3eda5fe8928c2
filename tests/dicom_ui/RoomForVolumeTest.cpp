/*
 * Checks that the volume makes room when a window opens on a small screen, stays large enough, and
 * comes back afterwards. Its corners are projected through the player's camera and compared in
 * pixels with the areas of the windows. One fixture holds the measuring, and its subclasses change
 * nothing but the size and density of the screen, so a single check runs for tablet, half screen
 * and phone. The other tests combine this with zooming, moves by the user, saved views and looks.
 * Movements take time, so the clock runs on before places are compared.
 */
#include "accounts/files/UserAssetsManager.h"
#include "core/Session.h"
#include "dicom/DICOMManipulation.h"
#include "dicom/DICOMScenesManager.h"
#include "engine/Box.h"
#include "engine/Screen.h"
#include "engine/drawing/Camera.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/PartInSight.h"
#include "interaction/camera/ViewportManager.h"
#include "interaction/camera/ZoomController.h"
#include "tests/dicom_ui/DICOMWindowsTest.h"
#include "ui/windows/Subject.h"

using namespace Engine;

/// On devices whose windows would cover the volume if it stayed where it is.
class RoomForVolumeTest : public DICOMWindowsTest {
protected:
    explicit RoomForVolumeTest(Vector2 size = {1024, 768}, float dotsPerInch = 96)
        : DICOMWindowsTest({.size = size, .dotsPerInch = dotsPerInch, .drawing = false}) {}

    void SetUp() override {
        OpenLobby({.product = Brantor::ProductType::android, .service = "none"});
        EnterViewer();
        Show();
    }
    /// What the volume takes of the screen, measured in its middle.
    Rect Volume() const {
        // The box has no extent along local y, so its eight corners fall in pairs on the four of a
        // plane through the centre. That keeps perspective from counting the nearer half as
        // larger. The rectangle spans the smallest and largest screen coordinates of these points.
        const Camera& camera = *Brantor::Session::Current()._PlayerController->FindInChildren<Camera>();
        Box seen;
        for (const Vector3& corner : Box{{-0.5f, 0, -0.5f}, {0.5f, 0, 0.5f}}.Corners())
            seen.Add(camera.WorldToScreen(Holder()._Volume->Transform().PointToWorld(corner)));
        return {seen.low.x, seen.low.y, seen.high.x - seen.low.x, seen.high.y - seen.low.y};
    }
    // Gives 1 when the volume lies wholly in the area and 0 when they are apart. The volume's
    // rectangle must not be empty, as its area is the divisor.
    static float ShareWithin(const Rect& volume, const Rect& area) {
        const Rect common = volume.Intersection(area);
        return common.width * common.height / (volume.width * volume.height);
    }
    // Opens seven windows one after another and asks four things of each: at most 5 % of the
    // volume lies under the window, at least 95 % on the screen, its width stays above 60 % of
    // what it was alone, and the window's upper edge is on the screen. A volume 300 pixels wide
    // alone may thus shrink to just over 180.
    void ExpectRoomBesideEachWindow() {
        constexpr float Little = 0.05f; // of its corners
        RunFor(1);
        const Rect alone = Volume();
        const Vector2 screen = runtime->Screen().Size();
        const DICOMUIManager& shell = *DICOMUIManager::instance();
        const std::pair<const char*, Handle<PanelBase>> windows[] = {
            {"Library", shell._DICOMLibraryPanel}, {"Colorize", shell._DICOMColorizePanel},
            {"Shaders", shell._DICOMShadersPanel}, {"Slicing", shell._DICOMSlicingPanel},
            {"Cutoff", shell._DICOMCutoffPanel},   {"Scenes", shell._DICOMScenesPanel},
            {"Presets", shell._DICOMPresetsPanel}};
        for (const auto& [function, window] : windows) {
            Switch(function, true);
            RunFor(2);
            const Rect volume = Volume(), area = AreaOnScreen(window->Object());
            EXPECT_LE(ShareWithin(volume, area), Little) << function;
            EXPECT_GE(ShareWithin(volume, {0, 0, screen.x, screen.y}), 1 - Little) << function;
            EXPECT_GT(volume.width, 0.6f * alone.width) << function << " has made it small";
            EXPECT_LE(area.Top(), screen.y) << function;
            Switch(function, false);
        }
        RunFor(2);
        // Compared exactly, after seven rounds, so that even a small drift left by one of the
        // windows shows.
        EXPECT_EQ(Volume().Position(), alone.Position());
    }
};

class RoomForVolumeUpright : public RoomForVolumeTest {
protected:
    RoomForVolumeUpright() : RoomForVolumeTest({768, 1024}) {}
};

class RoomForVolumeInHalfScreen : public RoomForVolumeTest {
protected:
    RoomForVolumeInHalfScreen() : RoomForVolumeTest({683, 728}) {}
};

class RoomForVolumeOnPhone : public RoomForVolumeTest {
protected:
    explicit RoomForVolumeOnPhone(Vector2 size = {390, 844}) : RoomForVolumeTest(size, 160) {}
};

class RoomForVolumeSideways : public RoomForVolumeOnPhone {
protected:
    RoomForVolumeSideways() : RoomForVolumeOnPhone({844, 390}) {}
};

TEST_F(RoomForVolumeTest, StaysWhereItWasEnlargedOrMovedTo) {
    // The rounds build on each other: nothing is reset, so the volume is enlarged again from where
    // the last one left it. The first adds no move, so zooming alone is covered too.
    for (const Vector2& way : {Vector2(0), Vector2(0.05f, 0), Vector2(-0.05f, 0.03f)}) {
        ZoomController::Current()->ZoomListener({0, 0, -2});
        RunFor(2);
        Transform& volume = ModelTransformInteractionControllerNonVrBase::Current()->Transform();
        volume.SetPosition(volume.Position() + Vector3(way, 0));
        // The position was set directly, without any input, so the move has to be reported as the
        // user's own.
        PartInSight::Tell(PartInSight::MovedBy::User);
        RunFor(1);
        const Rect before = Volume();
        for (const char* function : {"Cutoff", "Slicing", "Colorize", "Library"}) {
            Switch(function, true);
            RunFor(2);
            // Opening a window must not rescale what the user has enlarged. It may shift it while
            // open, but for Cutoff not even that, and after closing the place is the old one
            // again.
            EXPECT_FLOAT_EQ(Volume().width, before.width) << function;
            if (function == std::string("Cutoff")) // beside its middle
                EXPECT_EQ(Volume().Position(), before.Position()) << function;
            Switch(function, false);
            RunFor(2);
            EXPECT_EQ(Volume().Position(), before.Position()) << function;
        }
    }
}

TEST_F(RoomForVolumeTest, ItsFrontHasRoomAboveAndBelow) {
    RunFor(1);
    const Handle<Camera> camera = Brantor::Session::Current().PlayerCamera();
    Box seen;
    // Unlike in Volume(), the box reaches through local y, so the nearer part, which looks larger,
    // counts here.
    for (const Vector3& corner : Box{{0, -0.5f, -0.5f}, {0, 0.5f, 0.5f}}.Corners())
        seen.Add(camera->WorldToScreen(Holder()._Volume->Transform().PointToWorld(corner)));
    // The height of the free area in pixels: with a height of 2, a size of 1 and a screen 768
    // pixels high it comes to 768. The pixel taken off below allows for rounding.
    const float room =
        Subject::Current()->area->height * camera->Place().size * runtime->Screen().Size().y / 2;
    EXPECT_GE(room, seen.Size().y - 1);
}

TEST_F(RoomForVolumeTest, ASavedViewFromNearIsAsLargeAgain) {
    RunFor(1);
    const float alone = Volume().width;
    Switch("Scenes", true);
    RunFor(2);
    // Without this the view would be saved at the size it has alone, and the test would prove
    // nothing about room already made.
    ASSERT_LT(Volume().width, 0.95f * alone) << "it has made room";
    ZoomController::Current()->ZoomListener({0, 0, -2});
    RunFor(2);
    const float saved = Volume().width;
    const Handle<DICOMScenesManager> scenes = DICOMScenesManager::Instance();
    scenes->SavePresetFile("Near", {}, [](const AssetFileTaskData&) {}, DICOMScenesManager::Existing::Keep);
    RunFor(1);
    const AssetFile file =
        UserAssetsManager::Instance()->GetLocalAssetFile("Near", DICOMScenesManager::PresetFileType());
    for (const char* function : {"Scenes", "Presets", "Colorize"}) { // the first one closes then
        // Brings the usual size back, so that the width measured below comes from the file and not
        // from the round before.
        DICOMManipulation::Instance()->OnResetDICOM();
        Switch(function, true);
        RunFor(2);
        scenes->LoadPresetFile(file);
        RunFor(2);
        EXPECT_NEAR(Volume().width, saved, 1) << function;
    }
}

TEST_F(RoomForVolumeTest, AnotherLookLeavesItWhereItStands) {
    RunFor(1);
    const Rect alone = Volume();
    const auto look = std::make_shared<DICOMInformation>();
    DICOMManipulation::Capture(*look->_VolumePreset);
    Switch("Presets", true);
    RunFor(2);
    const Rect beside = Volume();
    ASSERT_GT(beside.x, alone.x + 20);
    DICOMLoader::Instance()->LoadSavedPreset(look);
    RunFor(2);
    EXPECT_EQ(Volume().Position(), beside.Position());
    Switch("Presets", false);
    RunFor(2);
    EXPECT_EQ(Volume().Position(), alone.Position());
}

TEST_F(RoomForVolumeTest, IsBesideEachWindowOfATablet) { ExpectRoomBesideEachWindow(); }
TEST_F(RoomForVolumeUpright, IsAboveEachWindow) { ExpectRoomBesideEachWindow(); }
TEST_F(RoomForVolumeInHalfScreen, IsAboveEachWindow) { ExpectRoomBesideEachWindow(); }
TEST_F(RoomForVolumeOnPhone, IsAboveEachCard) { ExpectRoomBesideEachWindow(); }
TEST_F(RoomForVolumeSideways, IsBesideEachCard) { ExpectRoomBesideEachWindow(); }

TEST_F(RoomForVolumeSideways, ColorSchemesCanBeReadAndColorsPicked) {
    Switch("Colorize", true);
    RunFor(2);
    const Rect list = AreaOnScreen(Find<AnchoredRect>("Colors/Below/Schemes/Scroll").Object());
    const SceneObject& scheme =
        Find<AnchoredRect>("Colors/Below/Schemes/Scroll/Items").Children().front()->Object();
    EXPECT_GT(list.height, 1.5f * AreaOnScreen(scheme).height) << "one sees that there are more";
    Find<Toggle>("Colors/Modes/I0105").SetIsOn(true);
    RunFor(1);
    const Rect window = AreaOnScreen(Find<AnchoredRect>("Colors").Object()),
               picker = AreaOnScreen(Find<AnchoredRect>("Colors/Below/Picker").Object());
    EXPECT_EQ(picker.Intersection(window), picker);
}

TEST_F(RoomForVolumeOnPhone, StaysBetweenTheFingersThatBroughtItBack) {
    const auto middle = [this] { return Volume().Center(); };
    const auto touch = [this](InputEvent::Kind kind, const Vector2& place, const Vector2& reach) {
        runtime->Input().Feed({.kind = kind, .position = place - reach, .finger = 0});
        runtime->Input().Feed({.kind = kind, .position = place + reach, .finger = 1});
        Frame();
    };
    const auto hold = [&](const Vector2& from, const Vector2& to, float by) {
        constexpr int Steps = 30;
        // The reach grows from 40 / sqrt(by) to 40 * sqrt(by), so the fingers part by the factor
        // wanted and stay near 40 pixels from the middle: for 1.6 from about 32 to 51.
        const Vector2 before = Vector2(40, 0) / std::sqrt(by), after = before * by;
        touch(InputEvent::Kind::TouchDown, from, before);
        for (int step = 1; step <= Steps; ++step) {
            const float share = float(step) / Steps;
            touch(InputEvent::Kind::TouchMoved, glm::mix(from, to, share), glm::mix(before, after, share));
        }
        touch(InputEvent::Kind::TouchUp, to, after);
        RunFor(2);
    };
    const auto expectAt = [&](const Vector2& place, const std::string& when) {
        EXPECT_LT(glm::distance(middle(), place), 2) << when;
    };
    const Vector2 start = middle();
    const float width = Volume().width;
    Switch("Colorize", true);
    RunFor(2);
    const Vector2 above = middle();
    ASSERT_GT(above.y, start.y + 100);
    hold(above, above, 1.6f);
    Switch("Colorize", false);
    // No time passes between closing the window and this touch, so the fingers take hold while the
    // volume would be on its way back.
    hold(above, start, 1);
    // Four times 0.85 after 1.6 makes about 0.84, yet the width below ends at the first one:
    // shrinking stops there, and the middle must not slip when it does.
    for (const char* time : {"first", "second", "third", "fourth"}) {
        hold(start, start, 0.85f);
        expectAt(start, std::string(time) + " time smaller");
    }
    EXPECT_NEAR(Volume().width, width, 1);
    Switch("Colorize", true);
    RunFor(2);
    expectAt(above, "beside the window");
    Switch("Colorize", false);
    RunFor(2);
    expectAt(start, "when it has gone");
    ViewportManager::Instance()->ResetObjectPositionAndZoom();
    RunFor(3);
    expectAt(start, "brought back");
}
