/*
 * Shows datasets one after another and checks which of them the library stores. Each is put into a
 * volume and handed to UpdateValues; the names reported by OnStored and the files in the user's
 * folder tell what was kept. A name already stored, or information given along with the dataset,
 * keeps it out. The thumbnail is stored as metadata beside the document.
 */
#include "dicom/DICOMLibraryManager.h"

#include "core/Session.h"
#include "dicom/documents/DatasetDocument.h"
#include "engine/files/Json.h"
#include "tests/ApplicationTest.h"

using namespace Engine;

/// Without the module around it: only what becomes of the documents.
class DICOMLibraryManagerTest : public ApplicationTest {
protected:
    void SetUp() override {
        // Chooses the folder "me", in which StoredValue looks for the documents. Initializing
        // reports its end through a callback, so the test waits for that.
        Brantor::Session::Current().InitializeUserPath("me");
        bool ended = false;
        UserAssetsManager::Instance()->Initialize([&] { ended = true; });
        ASSERT_TRUE(WaitUntil([&] { return ended; }));
        volume = Add<VolumeRenderedObject>("Volume");
        Library().OnStored.Add([this](const AssetFile& file) { stored.push_back(file._Name); });
    }
    DICOMLibraryManager& Library() { return *DICOMLibraryManager::Instance(); }

    /// As after it has been shown.
    void Take(const std::string& name, float value, DICOMInformationRef information = nullptr) {
        VolumeDataset dataset;
        dataset.dimX = dataset.dimY = dataset.dimZ = 2;
        // Eight equal values for 2 * 2 * 2 voxels, so the first one read back tells which dataset
        // was stored.
        dataset.Data.assign(8, value);
        dataset.DatasetName = name;
        volume->_GlobalDataset = *VolumeDataset::Checked(std::move(dataset));
        const Running taking = Scene().Routines().Start(Library().UpdateValues(volume, information));
        ASSERT_TRUE(WaitUntil([&] { return taking.HasEnded(); }));
    }
    float StoredValue(const std::string& name) {
        const Result<std::string> packed = ReadFile(Folder() / "me/DICOM/DICOM Files" / name);
        // A missing document gives 0, so the values in use have to differ from 0.
        return packed ? DatasetDocument::Read(*packed)->Data.at(0) : 0;
    }

    Handle<VolumeRenderedObject> volume;
    std::vector<std::string> stored;
};

TEST_F(DICOMLibraryManagerTest, KeepsWhatIsNew) {
    Picture picture{.width = 2, .height = 1, .pixels = {1, 2, 3, 255, 4, 5, 6, 255}};
    // Has to be set before the first Take, which stores it with the dataset.
    volume->_GlobalMetadata.SetThumbnail(picture);
    Take("Knee", 1);
    Take("Knee", 2); // opened again, or a sample of that name: what the user has stays
    Take("Foot", 3, std::make_shared<DICOMInformation>()); // belongs to a scene
    EXPECT_EQ(stored, (std::vector<std::string>{"Knee"}));
    EXPECT_EQ(StoredValue("Knee"), 1);

    const AssetFile knee = UserAssetsManager::Instance()->GetLocalAssetFile("Knee", "dicom_file");
    const auto metaData = FromJson<VolumeDatasetMetaData>(*knee.GetMetaDataString());
    EXPECT_EQ(metaData->Thumbnail()->pixels, picture.pixels);
}

TEST(VolumeDatasetMetaData, GivesNoPictureForADamagedOne) {
    for (const char* text : {"", "?", "aGVsbG8="})
        EXPECT_FALSE(VolumeDatasetMetaData{.m_ThumbnailCompressed = text}.Thumbnail()) << text;
}
