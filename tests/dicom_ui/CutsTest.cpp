/*
 * Checks the slicing planes and the cut-out box from end to end: sliders, toggles and room
 * messages go in, and scene objects, the stored view and rendered colours are read back. One
 * fixture reads state alone; the one built on it also captures a picture and samples it at points
 * of the volume. Each test opens the viewer and loads a volume before it works a tool. Colours are
 * read from the last picture taken, so a change has to be followed by a new picture before it can
 * be judged.
 */
#include "dicom/CutoutBox.h"
#include "dicom/DICOMCullingToolsManager.h"
#include "engine/drawing/Drawing.h"
#include "interaction/camera/CameraController.h"
#include "tests/dicom_ui/DICOMWindowsTest.h"

using namespace Engine;

namespace {

class DICOMCutsTest : public DICOMWindowsTest {
protected:
    using DICOMWindowsTest::DICOMWindowsTest;

    // The name has to match an object under the slice holder, because what Find returns is
    // dereferenced at once.
    static SceneObject& Plane(const char* name) {
        return Holder()._SliceHolder->Transform().Find(name)->Object();
    }
    static SceneObject& Box() { return Holder()._CutoffBoxHolder->Transform().Find("CutoffBox")->Object(); }
    // "Slicing/X" becomes "Slicing/X/Slider"; its first part also tells Find which window to
    // search.
    static Slider& Axis(const char* path) { return Find<Slider>(std::string(path) + "/Slider"); }
};

/// With pictures.
class DICOMCutPictureTest : public DICOMCutsTest {
protected:
    // The start size equals the size of the captures, so that both have the same proportions and a
    // share of the screen is the same share of the picture.
    DICOMCutPictureTest() : DICOMCutsTest(StartOptions{.size = {320, 180}}) {}

    // Runs the application briefly first, so that changes just made reach the scene before it is
    // captured. A failed assertion leaves only this helper, not the test that called it.
    void TakePicture() {
        RunFor(0.1f);
        const Handle<Camera> camera = CameraController::s_Instance()->_CameraRef;
        picture = runtime->Drawing().Capture(*camera, 320, 180);
        ASSERT_FALSE(picture.pixels.empty());
    }
    /// Over a place of the volume, whose sides are 1.
    Color At(const Vector3& place) {
        // Projects the place with the live camera and reads the pixel at the same share of the
        // stored picture. The place must fall inside the picture, as the index is used as it
        // comes.
        const Handle<Camera> camera = CameraController::s_Instance()->_CameraRef;
        camera->SetPlace({}); // as in a picture
        const Vector3 seen = camera->WorldToScreen(Holder()._Volume->Transform().PointToWorld(place));
        const Vector2 share = Vector2(seen) / camera->PixelSize();
        // Screen y grows upwards while the rows of the picture run downwards, hence 1 - share.y. A
        // share of (0.25, 0.75) in 320 x 180 gives x = 80 and y = 45.
        const int x = int(share.x * float(picture.width)), y = int((1 - share.y) * float(picture.height));
        // Four bytes a pixel, row after row: pixel (80, 45) begins at byte 4 * (45 * 320 + 80) =
        // 57920.
        const std::uint8_t* pixel = picture.pixels.data() + 4 * (y * picture.width + x);
        return {float(pixel[0]) / 255, float(pixel[1]) / 255, float(pixel[2]) / 255, 1};
    }
    // The largest difference of one channel, without alpha: yellow against blue gives 1.
    static float Difference(const Color& a, const Color& b) {
        return std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b)});
    }

    Picture picture;
};

} // namespace

TEST_F(DICOMCutsTest, SlidersMoveThePlanes) {
    OpenViewer();
    Show();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Switch("Slicing", true);
    // Drops what switching the tool on has sent, so that the counts below are of slider moves
    // alone.
    room.sent.clear();
    Axis("Slicing/X").SetValue(0.3f);
    Axis("Slicing/Y").SetValue(0.2f);
    Axis("Slicing/Z").SetValue(-0.1f);
    // The signs differ by axis: X moves the sagittal plane along -x, Y the transverse one along
    // +z, and Z the frontal one along -y, so that -0.1 becomes 0.1.
    EXPECT_FLOAT_EQ(Plane("Sagittal").Transform().LocalPosition().x, -0.3f);
    EXPECT_FLOAT_EQ(Plane("Transverse").Transform().LocalPosition().z, 0.2f);
    EXPECT_FLOAT_EQ(Plane("Frontal").Transform().LocalPosition().y, 0.1f);
    ASSERT_EQ(room.sent.size(), 3u);
    EXPECT_EQ(*room.sent[0].second.at("SlicingPlaneAxis").As<std::int32_t>(), 0);
    EXPECT_FLOAT_EQ(*room.sent[0].second.at("PositionValue").As<float>(), 0.3f);
    EXPECT_TRUE(Plane("Frontal").IsActive()) << "which was moved last";

    // A move by someone else also brings its plane to the front: axis 0 replaces the frontal plane
    // with the sagittal one.
    room.OnReceived(
        8700,
        {{"SlicingPlaneAxis", NetValue(0)}, {"PositionValue", NetValue(0.1f)}, {"Order", NetValue(50)}});
    EXPECT_TRUE(Plane("Sagittal").IsActive());
    EXPECT_FALSE(Plane("Frontal").IsActive());
    EXPECT_FLOAT_EQ(View()._SlicingPanelPosition.x, -0.1f);
    // Still three, since a received move must not be sent back into the room.
    EXPECT_EQ(room.sent.size(), 3u);

    RunFor(0.1f);
    Find<Button>("Slicing/Header/I0055").Click();
    // The button returns the plane to its end, -0.5, and its slider to 0.5, and this goes out as
    // one message with axis 3 instead of 0.
    EXPECT_EQ(Plane("Sagittal").Transform().LocalPosition(), Vector3(-0.5f, 0, 0));
    EXPECT_EQ(Axis("Slicing/X").Value(), 0.5f);
    ASSERT_EQ(room.sent.size(), 4u);
    EXPECT_EQ(*room.sent[3].second.at("SlicingPlaneAxis").As<std::int32_t>(), 3);
}

TEST_F(DICOMCutsTest, OneToolCutsAtATimeAndItsCutOutlivesItsWindow) {
    OpenViewer();
    Show();
    EXPECT_FALSE(Box().IsActive());
    Switch("Slicing", true);
    Switch("Cutoff", true);
    EXPECT_TRUE(Box().IsActive());
    EXPECT_FALSE(Plane("Transverse").IsActive());
    // Switching the tool off closes its window but leaves the box cutting; only the other tool or
    // a new volume ends that here.
    Switch("Cutoff", false);
    EXPECT_TRUE(Box().IsActive());
    EXPECT_TRUE(View()._CutoffEnabled);
    EXPECT_FALSE(View()._SlicingEnabled);

    Show(); // another volume is whole
    EXPECT_FALSE(Box().IsActive());
    EXPECT_FALSE(View()._CutoffEnabled);
}

TEST_F(DICOMCutsTest, TheBoxStandsWhereItsSlidersSay) {
    OpenViewer();
    Show();
    Switch("Cutoff", true);
    EXPECT_EQ(Box().Transform().LocalPosition(), Vector3(0, 0, 0.8f));
    Axis("Cutoff/X").SetValue(0.3f);
    Axis("Cutoff/Z").SetValue(0.2f);
    Find<Slider>("Cutoff/Scale").SetValue(0);
    Find<Toggle>("Cutoff/I0115").SetIsOn(true);
    // X and Z are negated and land in x and y. The height stays at 0.8 because the Y slider was
    // not touched.
    EXPECT_EQ(Box().Transform().LocalPosition(), Vector3(-0.3f, -0.2f, 0.8f));
    EXPECT_EQ(View()._CutOutBoxPosition, Vector3(-0.3f, -0.2f, 0.8f));
    // Scale 0 ends as 0.1, so the box keeps some size.
    EXPECT_EQ(View()._CutOutBoxScale, Vector3(0.1f));
    EXPECT_EQ(View()._CutOutMode, CutoutType::Inclusive);

    // Restores place, scale and mode together, and the toggles have to follow the mode.
    Find<Button>("Cutoff/Header/I0055").Click();
    EXPECT_EQ(View()._CutOutBoxPosition, Vector3(0, 0, 0.8f));
    EXPECT_EQ(Box().Transform().LocalScale(), Vector3(1));
    EXPECT_EQ(Box().Get<CutoutBox>()->cutoutType, CutoutType::Exclusive);
    EXPECT_TRUE(Find<Toggle>("Cutoff/I0114").IsOn());
}

TEST_F(DICOMCutsTest, ASavedCutComesBack) {
    OpenViewer();
    const auto saved = std::make_shared<DICOMInformation>();
    DICOMVolumeScene& scene = saved->_VolumeScene;
    scene._SlicingEnabled = true;
    scene._SliceAngle = SlicingPlaneAngle::Sagittal;
    // 0.7 would need a slider value of -0.7. The slider stops at -0.5, and the stored position has
    // to follow it back to 0.5.
    scene._SlicingPanelPosition = {0.7f, 0, 0}; // further than the slider goes
    const VolumeDatasetRef volume = MadeVolume([](int x, int, int) { return float(x); });
    DICOMLoader::Instance()->LoadSavedScene(volume, saved);
    RunFor(1);
    EXPECT_TRUE(Plane("Sagittal").IsActive());
    EXPECT_EQ(Axis("Slicing/X").Value(), -0.5f);
    EXPECT_EQ(View()._SlicingPanelPosition.x, 0.5f);

    // The reference still points into the saved record, so these edits are what the second load
    // reads.
    scene._SlicingEnabled = false;
    scene._CutoffEnabled = true;
    scene._CutOutMode = CutoutType::Inclusive;
    scene._CutOutBoxPosition = {0.1f, 0.2f, 0.3f};
    scene._CutOutBoxScale = Vector3(0.5f);
    DICOMLoader::Instance()->LoadSavedScene(volume, saved);
    RunFor(1);
    EXPECT_FALSE(Plane("Sagittal").IsActive());
    EXPECT_TRUE(Box().IsActive());
    EXPECT_EQ(View()._CutOutBoxPosition, Vector3(0.1f, 0.2f, 0.3f));
    EXPECT_EQ(View()._CutOutMode, CutoutType::Inclusive);
    EXPECT_EQ(Find<Slider>("Cutoff/Scale").Value(), 0.5f);
    EXPECT_TRUE(View()._CutoffEnabled && !View()._SlicingEnabled);
}

TEST_F(DICOMCutPictureTest, EachSliderCutsFromItsSide) {
    OpenViewer();
    // All voxels but the one at 0, 0, 0 are dense, so the volume fills its cube while its values
    // still run from -1000 to 1000.
    Show([](int x, int y, int z) { return x + y + z > 0 ? 1000.0f : -1000.0f; });
    Switch("Slicing", true);
    // Seen from the front: the patient's left is at the viewer's right.
    const Vector3 left(-0.3f, 0, 0), right(0.3f, 0, 0), crown(0, 0, 0.3f), neck(0, 0, -0.3f);
    TakePicture();
    const Color bone = At(right);
    // The volume ends at 0.5, so 0.8 shows the bare background.
    const Color behind = At({0.8f, 0, 0});
    // Without a clear contrast here the threshold of 0.15 below would prove nothing.
    ASSERT_GT(Difference(bone, behind), 0.2f);
    const auto isSeen = [&](const Vector3& place) { return Difference(At(place), behind) > 0.15f; };

    DICOMCullingToolsManager& cuts = *DICOMCullingToolsManager::Instance();
    cuts.SetCurrentSlicingPlane(SlicingPlaneAngle::Sagittal);
    Axis("Slicing/X").SetValue(0);
    TakePicture();
    EXPECT_FALSE(isSeen(left));
    EXPECT_TRUE(isSeen(right));
    cuts.SetCurrentSlicingPlane(SlicingPlaneAngle::Transverse);
    Axis("Slicing/Y").SetValue(0);
    TakePicture();
    EXPECT_FALSE(isSeen(crown));
    EXPECT_TRUE(isSeen(neck));
    // The left side was cut away by the sagittal plane and is back now: only the current plane
    // cuts.
    EXPECT_TRUE(isSeen(left + neck));
}

TEST_F(DICOMCutPictureTest, ASliceShowsWhatLiesInIt) {
    OpenViewer();
    const auto isMarked = [](int x, int y, int z) {
        return x >= 20 && x < 26 && y >= 14 && y < 18 && z >= 22 && z < 28;
    };
    Show([&](int x, int y, int z) { return isMarked(x, y, z) ? 2500.0f : 60.0f; });
    const auto colors = std::make_shared<DICOMTransferFunction>();
    // Each stop is entered twice, as 1 in the first half of the pair and as a colour in the
    // second. Blue holds up to 0.5 and yellow from 0.6, so the samples stay clear of the blend
    // between them.
    for (const auto& [value, color] : std::initializer_list<std::pair<float, Color>>{
             {0, {0, 0, 1, 1}}, {0.5f, {0, 0, 1, 1}}, {0.6f, {1, 1, 0, 1}}, {1, {1, 1, 0, 1}}})
        colors->_ColorAlphaPair.push_back({{value, 1}, {value, color}});
    Holder()._Volume->ShowTransferFunction(colors);
    Switch("Slicing", true);
    DICOMCullingToolsManager::Instance()->SetCurrentSlicingPlane(SlicingPlaneAngle::Frontal);
    Axis("Slicing/Z").SetValue(0); // through voxel 16 from the face
    TakePicture();
    // Voxel x runs against local x: voxel 23 lies at 0.5 - 23 / 32 = -0.21875, while voxel z 25
    // lies at 25 / 32 - 0.5 = 0.28125.
    const auto placeOf = [](float x, float z) { return Vector3(0.5f - x / Side, 0, z / Side - 0.5f); };
    EXPECT_LT(Difference(At(placeOf(23, 25)), {1, 1, 0, 1}), 0.02f);
    EXPECT_LT(Difference(At(placeOf(17, 25)), {0, 0, 1, 1}), 0.02f);
    EXPECT_LT(Difference(At(placeOf(23, 18)), {0, 0, 1, 1}), 0.02f);
    // Voxel 9 is the mirror image of 23 in 32, so yellow here would mean swapped sides.
    EXPECT_LT(Difference(At(placeOf(9, 25)), {0, 0, 1, 1}), 0.02f) << "not mirrored";
}

TEST_F(DICOMCutPictureTest, TheBoxRemovesItsInsideOrAllElse) {
    OpenViewer();
    Show([](int x, int y, int z) { return x + y + z > 0 ? 1000.0f : -1000.0f; });
    TakePicture();
    const Color behind = At({0.8f, 0, 0});
    Switch("Cutoff", true);
    Find<Slider>("Cutoff/Scale").SetValue(0.4f);
    // Brings the box down from 0.8 to the middle. With scale 0.4 it reaches 0.2 to each side, so
    // 0.1 lies inside and 0.35 outside.
    Axis("Cutoff/Y").SetValue(0);
    Find<Toggle>("Cutoff/I0115").SetIsOn(true);
    TakePicture();
    EXPECT_GT(Difference(At({0.1f, 0, 0}), behind), 0.15f);
    EXPECT_LT(Difference(At({0.35f, 0, 0}), behind), 0.05f);

    // Now the inside is removed instead, and the place at 0.35, which was gone a moment ago, has
    // to return.
    Find<Toggle>("Cutoff/I0114").SetIsOn(true);
    Axis("Cutoff/Z").SetValue(0.5f); // at the face, so that one looks into the hollow
    Axis("Cutoff/X").SetValue(0.5f); // and beyond the left ear
    TakePicture();
    EXPECT_GT(Difference(At({0.35f, 0, 0}), behind), 0.15f);
}
