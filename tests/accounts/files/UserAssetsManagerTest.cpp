#include "accounts/files/UserAssetsManager.h"
#include "core/Session.h"
#include "tests/ApplicationTest.h"

using namespace Engine;

class UserAssetsManagerTest : public ApplicationTest {
protected:
    void Write(const std::string& user, const std::vector<std::string>& files) {
        for (const std::string& file : files)
            ASSERT_TRUE(WriteFile(Folder() / user / file, "content"));
    }
    UserAssetsManager& Store() { return *UserAssetsManager::Instance(); }
    /// Name and whether there are resources.
    std::map<std::string, bool> Scenes() {
        std::map<std::string, bool> found;
        for (const AssetFile& file : Store().EnumarateLocalFilesByType("anatomy_scene"))
            found[file._Name] = file._ResoursesPath.has_value();
        return found;
    }
};

TEST_F(UserAssetsManagerTest, ListsWhatIsComplete) {
    OpenAndWait();
    Write("me", {"Scenes/Knee.left", "Scenes/Knee.left.metadata", "Scenes/Hand", "Scenes/Hand.metadata",
                 "Scenes/Hand.res", "Scenes/Orphan", "Scenes/x.metadata", "Scenes/Below/Deep",
                 "Scenes/Below/Deep.metadata", "DICOM/Scene Files/Head", "DICOM/Scene Files/Head.metadata"});
    Brantor::Session::Current().InitializeUserPath("me");
    bool ended = false;
    Store().Initialize([&] { ended = true; });
    EXPECT_FALSE(Store()._Ready());
    ASSERT_TRUE(WaitUntil([&] { return ended; }));
    EXPECT_TRUE(Store()._Ready());
    EXPECT_EQ(Scenes(), (std::map<std::string, bool>{{"Knee.left", false}, {"Hand", true}}));
    EXPECT_TRUE(Store().LocalAssetFileExists("Head", "dicom_scene"));
    EXPECT_TRUE(Store().LocalAssetFileExists("Head", "dicom_restore_scene")); // they share a folder
    EXPECT_FALSE(Store().LocalAssetFileExists("Head", "dicom_file"));
}

TEST_F(UserAssetsManagerTest, TheNextUserSeesNothingOfTheOneBefore) {
    OpenAndWait();
    Write("me", {"Scenes/Hand", "Scenes/Hand.metadata"});
    int ended = 0;
    Brantor::Session::Current().InitializeUserPath("me");
    Store().Initialize([&] { ++ended; });
    Brantor::Session::Current().InitializeUserPath("you");
    Store().Initialize([&] { ++ended; });
    ASSERT_TRUE(WaitUntil([&] { return ended == 2; })); // whoever waits for the first one goes on too
    EXPECT_TRUE(Scenes().empty());
}

TEST_F(UserAssetsManagerTest, AFolderThatCantBeReadCostsItsOwnFilesAlone) {
    OpenAndWait();
    Write("me", {"Scenes", "DICOM/Scene Files/Head",
                 "DICOM/Scene Files/Head.metadata"}); // a file in a folder's place
    Brantor::Session::Current().InitializeUserPath("me");
    Store().Initialize({});
    EXPECT_TRUE(WaitUntil([&] { return Store()._Ready(); }));
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_TRUE(Scenes().empty());
    EXPECT_TRUE(Store().LocalAssetFileExists("Head", "dicom_scene"));
}
