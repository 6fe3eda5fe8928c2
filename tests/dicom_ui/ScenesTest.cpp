/*
 * Works the windows for scenes and presets as a user would: a name is typed, Save or a list item
 * is clicked, and then the shown volume, the list or the stored files are checked. One fixture
 * holds these steps, and a second one adds captured pictures, compared by their mean difference. A
 * scene is expected to bring back data and view, a preset only the look on whatever volume is
 * there. Clicks take effect over time, so the helpers let some pass before anything is read.
 */
#include "accounts/files/UserAssetsManager.h"
#include "dicom/DICOMColorManager.h"
#include "dicom/DICOMScenesManager.h"
#include "dicom_ui/DICOMScenesUIListeners.h"
#include "engine/drawing/Drawing.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"
#include "interaction/camera/CameraController.h"
#include "tests/PictureMatch.h"
#include "tests/dicom_ui/DICOMWindowsTest.h"

using namespace Engine;

namespace {

/// The windows "DICOM Scenes" and "DICOM Presets".
class ScenesTest : public DICOMWindowsTest {
protected:
    using DICOMWindowsTest::DICOMWindowsTest;

    // Leaves the window open and any message or question unanswered, so the caller has to answer a
    // refusal or an existing name before going on.
    void SaveAs(const std::string& window, const std::string& name) {
        Switch(window.c_str(), true);
        RunFor(0.2f);
        NameIn(window).SetText(name);
        Find<Button>(window + "/Save").Click();
        RunFor(0.5f);
    }
    // Looks only at the direct children of the window and takes the first with an input field. It
    // returns a reference, so with none found it throws instead of handing out nothing.
    static InputField& NameIn(const std::string& window) {
        for (const Transform* part : Find<AnchoredRect>(window).Children()) {
            if (const auto field = part->Object().Get<InputField>())
                return *field;
        }
        throw std::runtime_error("No name can be typed");
    }
    void Open(const std::string& window, const std::string& name) {
        Switch(window.c_str(), true);
        RunFor(0.2f);
        Find<Button>(window + "/Scroll/Items/" + name).Click();
        RunFor(1);
    }
    /// By their names, as they stand there.
    static std::vector<std::string> Items(const std::string& window) {
        std::vector<std::string> names;
        for (const Transform* item : Find<AnchoredRect>(window + "/Scroll/Items").Children())
            names.push_back(item->Object().Name());
        return names;
    }
    // Gives the file with the data; the tests find its description beside it by adding ".metadata"
    // to the whole path.
    std::filesystem::path FileOf(const std::string& name) {
        return UserAssetsManager::Instance()->GetLocalAssetFile(name, "dicom_scene")._FilePath;
    }
    // One voxel is enough because ShowValue fills the whole volume with the same number.
    static float ShownValue() { return Holder()._Volume->_GlobalDataset->Data.at(0); }
    void ShowValue(float value) {
        Show([value](int, int, int) { return value; });
    }
    using Names = std::vector<std::string>;
};

/// With pictures.
class ScenePictureTest : public ScenesTest {
protected:
    static constexpr int Width = 320, Height = 180;
    ScenePictureTest() : ScenesTest(StartOptions{.size = {Width, Height}}) {}

    Picture Shot() {
        RunFor(1);
        return runtime->Drawing().Capture(*CameraController::s_Instance()->_CameraRef, Width, Height);
    }
    /// Cuts, colours, turns and moves.
    void ChangeEverything() {
        Switch("Slicing", true);
        Find<Slider>("Slicing/X/Slider").SetValue(0.1f);
        Switch("Slicing", false);
        // The entry at index 2 needs at least three stored schemes, else at() throws. A failed
        // ASSERT_TRUE returns only from this helper, and the test that called it goes on.
        ASSERT_TRUE(Colors().ApplyColorScheme(Colors()._SavedTransferFunctions.at(2).file));
        Holder().Transform().SetLocalRotation(Holder().Transform().LocalRotation() * FromEuler({0, 0, 70}));
        Holder()._Volume->Transform().SetLocalRotation(FromEuler({20, 30, 0}));
        Holder()._Volume->Transform().SetLocalPosition({0.05f, 0.02f, 0.03f});
        CameraController& camera = *CameraController::s_Instance();
        camera.SetCameraPosition(camera.GetCurrentCameraPosition() + Vector3(0, 0, 0.3f));
    }
    static DICOMColorManager& Colors() { return *DICOMColorManager::Instance(); }
    // Values depend on all three axes, so a turn changes the picture. At (2, 3, 0) the sum 5 is
    // below 9 and gives -1000; at (5, 4, 0) the sum 9 is not, and gives 200.
    static float Uneven(int x, int y, int z) { return x + y < z + 9 ? -1000.0f : float(40 * x + 10 * z); }
};

} // namespace

TEST_F(ScenePictureTest, BringsBackTheWholeView) {
    OpenViewer();
    Show(Uneven);
    const Picture untouched = Shot();
    ChangeEverything();
    const Picture saved = Shot();
    ASSERT_GT(MeanDifference(saved, untouched), 3);
    SaveAs("Scenes", "Zoë 1.2");
    EXPECT_EQ(Items("Scenes"), Names{"Zoë 1.2"});
    EXPECT_EQ(NameIn("Scenes").Text(), "");
    Switch("Scenes", false);

    Show([](int x, int, int z) { return float(30 * x - 10 * z); });
    ASSERT_GT(MeanDifference(saved, Shot()), 3);
    Open("Scenes", "Zoë 1.2");
    EXPECT_FALSE(DICOMUIManager::instance()->_DICOMScenesPanel->IsPanelActive());
    EXPECT_LT(MeanDifference(saved, Shot()), 0.5f);
}

TEST_F(ScenePictureTest, ItsOwnPictureShowsThisView) {
    OpenViewer();
    Show(Uneven);
    const auto saved = [&](const std::string& name) {
        SaveAs("Scenes", name);
        Switch("Scenes", false);
        const auto metaData = FromJson<VolumeDatasetMetaData>(*ReadFile(FileOf(name).string() + ".metadata"));
        return *metaData->Thumbnail();
    };
    const auto width = [](const Picture& picture) { // of what it shows, as a share
        // A column counts as filled if the first channel of at least one of its pixels is above
        // 40. Pixels take four bytes, row by row: in a picture 10 wide, pixel (2, 1) starts at 4 *
        // (1 * 10 + 2) = 48.
        int columns = 0;
        for (int x = 0; x < picture.width; ++x) {
            bool isFilled = false;
            for (int y = 0; y < picture.height; ++y)
                isFilled |= picture.pixels.at(std::size_t(4 * (y * picture.width + x))) > 40;
            columns += isFilled;
        }
        return float(columns) / float(picture.width);
    };
    const Picture front = saved("Front");
    Holder()._Volume->Transform().SetLocalRotation(FromEuler({0, 0, 90}));
    const Picture side = saved("Side");
    CameraController& camera = *CameraController::s_Instance();
    camera.PlaceCamera(camera.GetCurrentCameraPosition() - Vector3(0, 0, 0.1f));
    const Picture larger = saved("Larger");
    EXPECT_GT(width(front), 0.85f);
    EXPECT_GT(width(side), 0.85f);
    EXPECT_GT(MeanDifference(front, side), 5);
    // Moving the camera must change the picture less than half as much as turning the volume does:
    // it follows the turn, but hardly the camera's distance.
    EXPECT_LT(MeanDifference(side, larger), MeanDifference(front, side) / 2) << "all of it is still seen";
}

TEST_F(ScenePictureTest, APresetGivesAnotherVolumeTheSameLook) {
    OpenViewer();
    Show(Uneven);
    ChangeEverything();
    Switch("Slicing", true);
    Switch("Slicing", false);
    SaveAs("Presets", "Blue");
    // As many empty strings as the scheme has nodes; only the size is compared below.
    const Names points = Names(Colors()._ColorSchemeNodes().size());
    const Quaternion turn = Holder()._Volume->Transform().Rotation();
    Show(Uneven);
    // The fresh volume must differ first, or the equal count after opening would say nothing.
    ASSERT_NE(Colors()._ColorSchemeNodes().size(), points.size());
    Open("Presets", "Blue");
    EXPECT_EQ(Colors()._ColorSchemeNodes().size(), points.size());
    // A quaternion and its negative are the same turn, hence the absolute value. Above 0.9999 the
    // two turns are less than about 1.7 degrees apart.
    EXPECT_GT(std::abs(glm::dot(Holder()._Volume->Transform().Rotation(), turn)), 0.9999f);
    EXPECT_TRUE(DICOMUIManager::instance()->_DICOMPresetsPanel->IsPanelActive());
}

TEST_F(ScenesTest, APresetLeavesAnotherVolumeWholeInTheMiddle) {
    OpenViewer();
    Show();
    const Transform& volume = Holder()._Volume->Transform();
    CameraController& camera = *CameraController::s_Instance();
    Holder()._Volume->Transform().SetLocalPosition({0.05f, 0, 0.02f});
    Holder()._Volume->Transform().SetLocalRotation(FromEuler({0, 0, 90}));
    camera.PlaceCamera(camera.GetCurrentCameraPosition() - Vector3(0, 0, 0.2f));
    SaveAs("Presets", "Side");
    const Quaternion side = volume.Rotation();

    VolumeDataset other = *MadeVolume([](int, int, int) { return 1000.0f; });
    other.scaleX = 180;
    DICOMLoader::Instance()->LoadSavedDICOM(*VolumeDataset::Checked(std::move(other)));
    RunFor(1);
    // Taken after the load: these are the values the other volume got by itself, and the preset
    // has to leave or restore them.
    const Vector3 place = volume.Position(), size = volume.LocalScale(), eye = camera.Transform().Position();
    // Once from where the camera stood and once from 0.3 nearer; in both rounds the camera has to
    // end at the same place.
    for (const float nearer : {0.0f, 0.3f}) {
        camera.PlaceCamera(eye - Vector3(0, 0, nearer));
        Open("Presets", "Side");
        EXPECT_TRUE(AlmostEqual(volume.Position(), place));
        EXPECT_TRUE(AlmostEqual(volume.LocalScale(), size));
        EXPECT_TRUE(AlmostEqual(camera.Transform().Position(), eye));
        EXPECT_GT(std::abs(glm::dot(volume.Rotation(), side)), 0.9999f);
    }

    const auto ofHeadset = std::make_shared<DICOMInformation>();
    ofHeadset->_VolumePreset->_Scale = size;
    ofHeadset->_VolumePreset->_ParentPosition = {0.5f, 0, 0};
    DICOMLoader::Instance()->LoadSavedPreset(ofHeadset);
    RunFor(1);
    EXPECT_TRUE(AlmostEqual(volume.Position(), place));
    EXPECT_TRUE(AlmostEqual(camera.Transform().Position(), eye));
}

TEST_F(ScenesTest, RefusesWhatCantBeSaved) {
    OpenViewer();
    for (const char* window : {"Scenes", "Presets"}) {
        SaveAs(window, "Early");
        EXPECT_TRUE(ButtonWith("Ok")) << "there is no volume";
        Answer("Ok");
    }
    Show();
    for (const char* window : {"Scenes", "Presets"}) {
        // An empty name, one with a path separator, the parent folder, and one that equals the
        // description file of a scene called "a".
        for (const char* name : {"", "a/b", "..", "a.metadata"}) {
            SaveAs(window, name);
            EXPECT_TRUE(ButtonWith("Ok")) << name;
            EXPECT_EQ(NameIn(window).Text(), name) << "it can be corrected";
            Answer("Ok");
        }
        EXPECT_EQ(Items(window), Names{});
    }
}

TEST_F(ScenesTest, EnterSavesUnderTheTypedName) {
    OpenViewer();
    Show();
    for (const char* window : {"Scenes", "Presets"}) {
        Switch(window, true);
        RunFor(0.2f);
        // The first round saves at once under a new name, the second meets that name and gets a
        // question. The key that confirmed the field must not also answer it, so No has to be
        // still there after Enter is released.
        for (const bool isThere : {false, true}) {
            runtime->Pointing().Focus(NameIn(window).Object());
            Feed({.kind = InputEvent::Kind::Text, .text = "Knee"});
            Feed({.kind = InputEvent::Kind::KeyDown, .key = Key::Enter});
            Feed({.kind = InputEvent::Kind::KeyUp, .key = Key::Enter});
            RunFor(0.5f);
            EXPECT_EQ(Items(window), Names{"Knee"});
            EXPECT_EQ(bool(ButtonWith("No")), isThere) << "the same key doesn't answer";
        }
        Answer("No");
    }
}

TEST_F(ScenesTest, AnOldSceneStaysUntilTheNewOneIsThere) {
    OpenViewer();
    ShowValue(100);
    SaveAs("Scenes", "Knee");
    ShowValue(200);
    SaveAs("Scenes", "Knee");
    Answer("No");
    Open("Scenes", "Knee");
    EXPECT_EQ(ShownValue(), 100);

    ShowValue(300);
    SaveAs("Scenes", "Knee");
    Answer("Yes");
    EXPECT_EQ(Items("Scenes"), Names{"Knee"});
    ShowValue(400);
    Open("Scenes", "Knee");
    EXPECT_EQ(ShownValue(), 300);

    Switch("Scenes", true);
    RunFor(0.2f);
    Find<Button>("Scenes/Scroll/Items/Knee/Buttons/I0116").Click();
    RunFor(0.5f);
    Answer("Yes");
    EXPECT_EQ(Items("Scenes"), Names{});
}

TEST_F(ScenesTest, WhatOnlyHeadsetsListIsNeverReplaced) {
    OpenViewer();
    ShowValue(1);
    SaveAs("Scenes", "Knee");
    const std::filesystem::path file = FileOf("Knee");
    ASSERT_TRUE(WriteFile(file.string() + ".metadata", "{\"_IsVR\":true}"));
    const std::string before = *ReadFile(file);
    ExitToLobby();
    EnterViewer();
    ShowValue(2);
    SaveAs("Scenes", "Knee");
    EXPECT_TRUE(ButtonWith("Ok")) << "the name is taken";
    EXPECT_FALSE(ButtonWith("Yes"));
    Answer("Ok");
    // Starts as true so that a callback that never comes fails the check too.
    bool isSaved = true;
    DICOMScenesManager::Instance()->SaveSceneFile(
        "Knee", {}, [&](const AssetFileTaskData& outcome) { isSaved = outcome._AssetFile.has_value(); },
        UserAssetsManager::Existing::Replace);
    RunFor(0.5f);
    EXPECT_FALSE(isSaved);
    // Compared inside EXPECT_TRUE, which keeps the file's bytes out of a failure message.
    EXPECT_TRUE(*ReadFile(file) == before);
    EXPECT_EQ(NameIn("Scenes").Text(), "Knee") << "it can be corrected";
}

TEST_F(ScenesTest, DamageStaysWithItsFile) {
    OpenViewer();
    for (const float value : {1.0f, 2.0f, 3.0f, 4.0f}) {
        ShowValue(value);
        SaveAs("Scenes", "Scene " + std::to_string(int(value)));
    }
    const std::string metaData = FileOf("Scene 2").string() + ".metadata";
    ASSERT_TRUE(WriteFile(metaData, ReadFile(metaData)->substr(0, 30)));
    ASSERT_TRUE(WriteFile(FileOf("Scene 4").string() + ".metadata", "{\"_IsVR\":true}")); // from a headset
    ASSERT_TRUE(WriteFile(FileOf("Scene 1"), ReadFile(FileOf("Scene 1"))->substr(0, 100)));

    ExitToLobby();
    EnterViewer();
    // Broken metadata keeps scene 2 in the list, and its voxels still open. Scene 1 has whole
    // metadata but data cut to 100 bytes, so it is listed and fails only on opening. Scene 4 is
    // not listed.
    EXPECT_EQ(Items("Scenes"), (Names{"Scene 1", "Scene 2", "Scene 3"}));

    Open("Scenes", "Scene 1");
    EXPECT_TRUE(ButtonWith("Ok"));
    Answer("Ok");
    Open("Scenes", "Scene 2");
    EXPECT_EQ(ShownValue(), 2);
}

TEST_F(ScenesTest, ALongListHasItemsOnlyWhereItIsSeen) {
    const std::filesystem::path scenes = Folder() / "user@example.org/DICOM/Scene Files";
    constexpr int Count = 301;
    for (int i = 0; i < Count; ++i) {
        ASSERT_TRUE(WriteFile(scenes / std::to_string(i), ""));
        ASSERT_TRUE(WriteFile(scenes / (std::to_string(i) + ".metadata"), "{}"));
        // Write times rise with the number, so the order from 0 to 300 is one by time; sorted as
        // text, "99" would come last.
        std::filesystem::last_write_time(scenes / std::to_string(i),
                                         std::filesystem::file_time_type(std::chrono::seconds(i)));
    }
    OpenViewer();
    Switch("Scenes", true);
    RunFor(0.2f);
    // As the checks below show, 0 is the end of the list and 1 its beginning.
    const auto scroll = [](float position) { Find<ScrollView>("Scenes/Scroll").SetPosition({0, position}); };
    const auto isListed = [](const std::string& name) {
        const Names items = Items("Scenes");
        return std::ranges::find(items, name) != items.end();
    };
    EXPECT_TRUE(isListed("0"));
    scroll(0);
    RunFor(0.2f);
    EXPECT_LT(Items("Scenes").size(), 20);
    EXPECT_FALSE(isListed("0"));
    ASSERT_EQ(Items("Scenes").back(), "300");
    const AnchoredRect& last = Find<AnchoredRect>("Scenes/Scroll/Items/300");
    EXPECT_NEAR(last.LocalPosition().y + last.LocalRect().y, last.ParentRect()->LocalRect().y + 8, 0.1f)
        << "it stands at the end, with the list's margin below";

    for (const char* name : {"300", "299"}) { // with the last one of a row, the row goes
        Find<Button>(std::string("Scenes/Scroll/Items/") + name + "/Buttons/I0116").Click();
        RunFor(0.5f);
        Answer("Yes");
    }
    EXPECT_EQ(Items("Scenes").back(), "298");
    scroll(1);
    RunFor(0.2f);
    EXPECT_EQ(Items("Scenes").front(), "0");
}

TEST(ColorBands, ShareTheHeight) {
    // The 64 rows are shared by whole-number division and the last band takes the rest: 64 / 3 =
    // 21, so 21, 21 and 64 - 42 = 22; 64 / 5 = 12, so four times 12 and then 16. With 65 colours a
    // share would be 0 rows, and with none there is nothing to divide by; both expect a single
    // band.
    const struct {
        std::size_t colors;
        std::vector<int> rows; // from the bottom
    } cases[] = {{1, {64}}, {3, {21, 21, 22}}, {5, {12, 12, 12, 12, 16}}, {65, {64}}, {0, {64}}};
    for (const auto& [count, rows] : cases) {
        std::vector<Color> colors;
        for (std::size_t i = 0; i < count; ++i)
            colors.push_back({float(i) / 255, 0, 0});
        const Picture picture = DICOMScenesUIListeners::ColorBands(colors);
        std::vector<int> found;
        // No byte is -1, so the first row read opens a band. Rows are read from 63 down to 0
        // because the lowest row is stored last, and y * 64 * 4 is the first pixel of a row: 16128
        // for row 63.
        int last = -1;
        for (int y = 63; y >= 0; --y) {
            const int red = picture.pixels.at(std::size_t(y * 64 * 4));
            if (red != last)
                found.push_back(0);
            ++found.back();
            last = red;
        }
        EXPECT_EQ(found, rows) << count;
    }
}
