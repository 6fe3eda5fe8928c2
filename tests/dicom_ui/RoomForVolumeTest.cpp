#include "core/Session.h"
#include "engine/Box.h"
#include "engine/Screen.h"
#include "engine/drawing/Camera.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/PartInSight.h"
#include "interaction/camera/ZoomController.h"
#include "tests/dicom_ui/DICOMWindowsTest.h"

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
        const Camera& camera = *Brantor::Session::Current()._PlayerController->FindInChildren<Camera>();
        Box seen;
        for (const Vector3& corner : Box{{-0.5f, 0, -0.5f}, {0.5f, 0, 0.5f}}.Corners())
            seen.Add(camera.WorldToScreen(Holder()._Volume->Transform().PointToWorld(corner)));
        return {seen.low.x, seen.low.y, seen.high.x - seen.low.x, seen.high.y - seen.low.y};
    }
    static float ShareWithin(const Rect& volume, const Rect& area) {
        const Rect common = volume.Intersection(area);
        return common.width * common.height / (volume.width * volume.height);
    }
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
    for (const Vector2& way : {Vector2(0), Vector2(0.05f, 0), Vector2(-0.05f, 0.03f)}) {
        ZoomController::Current()->ZoomListener({0, 0, -2});
        RunFor(2);
        Transform& volume = ModelTransformInteractionControllerNonVrBase::Current()->Transform();
        volume.SetPosition(volume.Position() + Vector3(way, 0));
        PartInSight::Tell(PartInSight::MovedBy::User);
        RunFor(1);
        const Rect before = Volume();
        for (const char* function : {"Cutoff", "Slicing", "Colorize", "Library"}) {
            Switch(function, true);
            RunFor(2);
            EXPECT_FLOAT_EQ(Volume().width, before.width) << function;
            if (function == std::string("Cutoff")) // beside its middle
                EXPECT_EQ(Volume().Position(), before.Position()) << function;
            Switch(function, false);
            RunFor(2);
            EXPECT_EQ(Volume().Position(), before.Position()) << function;
        }
    }
}

TEST_F(RoomForVolumeTest, IsBesideEachWindowOfATablet) { ExpectRoomBesideEachWindow(); }
TEST_F(RoomForVolumeUpright, IsAboveEachWindow) { ExpectRoomBesideEachWindow(); }
TEST_F(RoomForVolumeInHalfScreen, IsAboveEachWindow) { ExpectRoomBesideEachWindow(); }
TEST_F(RoomForVolumeOnPhone, IsAboveEachCard) { ExpectRoomBesideEachWindow(); }
TEST_F(RoomForVolumeSideways, IsBesideEachCard) { ExpectRoomBesideEachWindow(); }
