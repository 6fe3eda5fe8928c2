/*
 * Checks what the library window keeps, replaces, shows and deletes when folders of slices are
 * imported. The folders are written to disk with one value in all their pixels, so the first voxel
 * of the shown volume tells which import it came from. A test imports a folder, answers the
 * questions that come up by the text of their buttons, then opens the entry and reads that voxel.
 * The helpers let the clock run on after a step, so that what is read next shows its result.
 */
#include "dicom_ui/DICOMLibraryUIManager.h"
#include "tests/dicom/MadeSlice.h"
#include "tests/dicom_ui/DICOMWindowsTest.h"
#include "ui/services/ToastMessageUIManager.h"

using namespace Engine;

/// The window "DICOM Library", with a folder of slices to import.
class LibraryTest : public DICOMWindowsTest {
protected:
    void SetUp() override { OpenViewer(); }
    // The value is part of the path, so folders of one name but different values exist side by
    // side, and a second import meets a name that is taken. A slice has 8 x 8 = 64 pixels, and
    // slice z lies at height z, which gives even steps of 1.
    std::filesystem::path MadeFolder(const std::string& name, int slices, std::int16_t value) {
        const std::filesystem::path folder = Folder() / std::to_string(value) / name;
        for (int z = 0; z < slices; ++z) {
            MadeSlice slice{.position = "0\\0\\" + std::to_string(z), .number = z, .columns = 8, .rows = 8};
            slice.SetPixels(std::vector<std::int16_t>(64, value));
            EXPECT_TRUE(WriteFile(folder / (std::to_string(z) + ".dcm"), slice.Bytes()));
        }
        return folder;
    }
    void Import(const std::filesystem::path& folder) {
        runtime->Single<DICOMLibraryUIManager>()->ImportFolder(folder);
        RunFor(1);
    }
    void Answer(const std::string& text) {
        Click(text);
        RunFor(1);
    }
    /// The window closes whenever a volume is shown.
    void Open(const std::string& dataset) {
        Switch("Library", true);
        RunFor(0.2f);
        Answer(dataset);
    }
    /// By their names, as they stand there.
    std::vector<std::string> Items() {
        std::vector<std::string> names;
        for (const Transform* item : Find<AnchoredRect>("Library/Scroll/Items").Children()) {
            if (item->Object().IsActive())
                names.push_back(item->Object().Name());
        }
        return names;
    }
    static float ShownValue() { return Holder()._Volume->_GlobalDataset->Data.at(0); }
    using Names = std::vector<std::string>;
};

TEST_F(LibraryTest, KeepsWhatWasImportedUntilSomethingWholeReplacesIt) {
    EXPECT_EQ(Items(), (Names{"Head"})); // comes along
    // The path ends in a separator here, so its last part is empty, and the name has to come from
    // the folder before it.
    Import(MadeFolder("QX0001", 3, 100) / "");
    EXPECT_EQ(Items(), (Names{"Head", "QX0001"}));
    EXPECT_TRUE(ButtonWith("QX0001")) << "a user's word isn't translated";
    EXPECT_FALSE(DICOMUIManager::instance()->_DICOMLibraryPanel->IsPanelActive());

    Import(MadeFolder("QX0001", 1, 200)); // one file is no series
    Answer("Yes");
    Answer("Ok");
    Show();
    Open("QX0001");
    // A value of 200 would show that the failed import had replaced the whole one.
    EXPECT_EQ(ShownValue(), 100);

    Import(MadeFolder("QX0001", 3, 300));
    Answer("No");
    EXPECT_EQ(ShownValue(), 100);
    Import(MadeFolder("QX0001", 3, 300));
    Answer("Yes");
    Show();
    Open("QX0001");
    EXPECT_EQ(ShownValue(), 300);
}

TEST_F(LibraryTest, KeepsWhatComesFromFoldersWithOddNames) {
    // A backslash and a line break become underscores, while the byte F6, which can't occur in
    // UTF-8, stays as it is.
    const struct {
        const char *folder, *name;
    } cases[] = {{"Knee\\left", "Knee_left"}, {"Knee\nright", "Knee_right"}, {"K\xF6rper", "K\xF6rper"}};
    for (const auto& [folder, name] : cases) {
        Import(MadeFolder(folder, 3, 100));
        Import(MadeFolder(folder, 3, 200));
        Answer("Yes"); // it replaces the first one
        Show();
        ASSERT_TRUE(DICOMLibraryManager::Instance()->HasLocalFile(name)) << name;
        DICOMLibraryManager::Instance()->LoadDICOMFile(name);
        RunFor(1);
        EXPECT_EQ(ShownValue(), 200) << name;
    }
}

TEST_F(LibraryTest, TellsOnceThatSlicesWereFilledIn) {
    const Handle<ToastMessageUIManager> toast = ToastMessageUIManager::Instance();
    const std::filesystem::path folder = MadeFolder("Spine", 6, 100);
    // Slices 1 and 3 are then 2 apart where the others are 1 apart, so one is missing between
    // them.
    std::filesystem::remove(folder / "2.dcm");
    Import(folder);
    EXPECT_TRUE(toast->Object().IsActive());
    EXPECT_EQ(toast->Object().FindInChildren<Label>()->Text(),
              "Missing slices were filled in from their neighbours");
    RunFor(10);
    Open("Spine");
    EXPECT_FALSE(toast->Object().IsActive());
}

TEST_F(LibraryTest, ASampleBecomesTheUsersOwnUntilThatIsDeleted) {
    Open("Head");
    const VolumeDatasetRef sample = Holder()._Volume->_GlobalDataset;
    ASSERT_TRUE(sample);
    EXPECT_TRUE(DICOMLibraryManager::Instance()->HasLocalFile("Head"));
    EXPECT_EQ(Items(), (Names{"Head"}));
    Open("Head");
    // A local file of that name exists by now, and opening the entry again must still give the
    // sample's voxels.
    EXPECT_EQ(Holder()._Volume->_GlobalDataset->Data, sample->Data);

    Switch("Library", true);
    RunFor(0.2f);
    Find<Button>("Library/Scroll/Items/Head/Buttons/I0116").Click();
    RunFor(1);
    Answer("Yes");
    EXPECT_FALSE(DICOMLibraryManager::Instance()->HasLocalFile("Head"));
    EXPECT_EQ(Items(), (Names{"Head"}));
}

TEST_F(LibraryTest, WhatCantBeReadLeavesTheVolumeBefore) {
    Import(MadeFolder("Knee", 3, 100));
    const std::string path = UserAssetsManager::Instance()->GetLocalAssetFile("Knee", "dicom_file")._FilePath;
    // The file stays in its place but ends after 60 bytes, so the entry can still be chosen and
    // the failure comes on opening.
    ASSERT_TRUE(WriteFile(path, ReadFile(path)->substr(0, 60)));
    Open("Knee");
    EXPECT_TRUE(ButtonWith("Ok"));
    EXPECT_EQ(ShownValue(), 100);
    Answer("Ok");
    Open("Head");
    EXPECT_NE(ShownValue(), 100);
}
