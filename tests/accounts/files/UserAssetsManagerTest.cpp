/*
 * Checks how the store finds, writes, replaces and deletes a user's local files, without any
 * service. The first tests put files on disk past the store and look at what Initialize makes of
 * them. The later ones sign in first, write through the store and compare its list with the
 * folder. Initialize and the writes end later through callbacks, so each test waits for these
 * before it looks.
 */
#include "accounts/files/UserAssetsManager.h"
#include "core/Session.h"
#include "tests/ApplicationTest.h"

using namespace Engine;

class UserAssetsManagerTest : public ApplicationTest {
protected:
    // Writes past the store, which only finds these files when it looks through the folders. It
    // has to come before Initialize.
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
    // A scene needs its document and its metadata side by side. "Orphan" lacks the metadata, "x"
    // lacks the document, and "Deep" lies in a folder below, which isn't searched. The dot in
    // "Knee.left" belongs to the name and isn't taken for an ending.
    Write("me", {"Scenes/Knee.left", "Scenes/Knee.left.metadata", "Scenes/Hand", "Scenes/Hand.metadata",
                 "Scenes/Hand.res", "Scenes/Orphan", "Scenes/x.metadata", "Scenes/Below/Deep",
                 "Scenes/Below/Deep.metadata", "DICOM/Scene Files/Head", "DICOM/Scene Files/Head.metadata"});
    Brantor::Session::Current().InitializeUserPath("me");
    bool ended = false;
    Store().Initialize([&] { ended = true; });
    // Initialize only begins the search, so the store can't be ready right after it.
    EXPECT_FALSE(Store()._Ready());
    ASSERT_TRUE(WaitUntil([&] { return ended; }));
    EXPECT_TRUE(Store()._Ready());
    EXPECT_EQ(Scenes(), (std::map<std::string, bool>{{"Knee.left", false}, {"Hand", true}}));
    EXPECT_TRUE(Store().LocalAssetFileExists("Head", "dicom_scene"));
    EXPECT_TRUE(Store().LocalAssetFileExists("Head", "dicom_restore_scene")); // they share a folder
    EXPECT_FALSE(Store().LocalAssetFileExists("Head", "dicom_file"));
}

// The second user comes before the search for the first has ended. What that search finds must not
// get into the new list.
TEST_F(UserAssetsManagerTest, TheNextUserSeesNothingOfTheOneBefore) {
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
    // "Scenes" is written as a file, so it can't be read as a folder. That gives one error, while
    // the DICOM files are still found and the store still gets ready.
    Write("me", {"Scenes", "DICOM/Scene Files/Head",
                 "DICOM/Scene Files/Head.metadata"}); // a file in a folder's place
    Brantor::Session::Current().InitializeUserPath("me");
    Store().Initialize({});
    EXPECT_TRUE(WaitUntil([&] { return Store()._Ready(); }));
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_TRUE(Scenes().empty());
    EXPECT_TRUE(Store().LocalAssetFileExists("Head", "dicom_scene"));
}

class UserAssetsManagerWritingTest : public UserAssetsManagerTest {
protected:
    void SetUp() override { SignIn("me"); }
    void SignIn(const std::string& user) {
        bool ended = false;
        Brantor::Session::Current().InitializeUserPath(user);
        Store().Initialize([&] { ended = true; });
        ASSERT_TRUE(WaitUntil([&] { return ended; }));
    }
    // Hands the text over letter by letter and fails at a "!". "ne!w" therefore breaks off after
    // "ne" was taken, like a disk that gets full in the middle of a file.
    static AssetFileContent Content(const std::string& text, std::optional<std::string> resources = {}) {
        // Keeps its own copy of the text, as the store may ask for the document after this
        // function has returned.
        const auto document = [text](const AssetFileContent::Take& take) {
            for (const char letter : text) {
                if (letter == '!')
                    return Result<>(Error("The disk is full"));
                // If the store can't take a letter, its error is passed on and nothing more is
                // offered.
                if (Result<> taken = take({&letter, 1}); !taken)
                    return taken;
            }
            return Result<>();
        };
        return {document, "about " + text, std::move(resources)};
    }
    AssetFileTaskData Add(const std::string& name, AssetFileContent content,
                          UserAssetsManager::Existing existing = UserAssetsManager::Existing::Keep) {
        std::optional<AssetFileTaskData> outcome;
        Store().AddLocalAssetFile(
            name, "anatomy_scene", std::move(content), [&](const AssetFileTaskData& data) { outcome = data; },
            existing);
        EXPECT_TRUE(WaitUntil([&] { return outcome.has_value(); }));
        return outcome.value_or(AssetFileTaskData());
    }
    /// Each file of the scenes' folder with what it holds.
    std::map<std::string, std::string> OnDisk() {
        std::map<std::string, std::string> files;
        for (const auto& entry : std::filesystem::directory_iterator(Folder() / "me/Scenes"))
            files[entry.path().filename().string()] = *ReadFile(entry.path());
        return files;
    }
    using Texts = std::map<std::string, std::string>;
    static constexpr auto Replace = UserAssetsManager::Existing::Replace;
};

TEST_F(UserAssetsManagerWritingTest, AFileIsTheOldOrTheNewOne) {
    const AssetFileTaskData added = Add("Hand", Content("old", "pictures"));
    ASSERT_EQ(added._State, AssetFileTaskState::Success);
    EXPECT_EQ(*added._AssetFile->GetMetaDataString(), "about old");
    EXPECT_EQ(Scenes(), (std::map<std::string, bool>{{"Hand", true}}));
    const Texts old{{"Hand", "old"}, {"Hand.metadata", "about old"}, {"Hand.res", "pictures"}};
    EXPECT_EQ(OnDisk(), old);

    EXPECT_EQ(Add("Hand", Content("new"))._State, AssetFileTaskState::NameExistsError);
    // The write fails halfway, with leave to replace. Document, metadata and resources all have to
    // stay the old ones, with nothing half written beside them.
    const AssetFileTaskData broken = Add("Hand", Content("ne!w"), Replace);
    EXPECT_EQ(broken._State, AssetFileTaskState::GenericError);
    EXPECT_EQ(broken._Message, "The disk is full");
    EXPECT_EQ(OnDisk(), old);

    ASSERT_EQ(Add("Hand", Content("new"), Replace)._State, AssetFileTaskState::Success);
    // The new content has no resources, so the old "Hand.res" has to go. If it stayed, the new
    // scene would be listed with the old pictures.
    EXPECT_EQ(OnDisk(), (Texts{{"Hand", "new"}, {"Hand.metadata", "about new"}}));
    EXPECT_EQ(Scenes(), (std::map<std::string, bool>{{"Hand", false}}));
    ASSERT_TRUE(Store().DeleteLocalAssetFile("Hand", "anatomy_scene"));
    EXPECT_TRUE(OnDisk().empty());
    EXPECT_TRUE(Scenes().empty());
}

TEST_F(UserAssetsManagerWritingTest, TakesOnlyNamesThatAreFoundAgain) {
    // A name becomes a file name. It may not lead out of the folder, hold a line break, or end
    // like the files that the store keeps beside a document.
    for (const char* name :
         {"../evil", "a/b", "a\\b", "..", ".", "x.metadata", "x.res", "x.together", "line\nbreak"})
        EXPECT_EQ(Add(name, Content("text"))._State, AssetFileTaskState::GenericError) << name;
    EXPECT_TRUE(OnDisk().empty());
    // Dots, blanks and letters beyond ASCII are fine. "..x" only begins like the folder above.
    for (const char* name : {"Zoë 1.2", "..x", "Кисть"})
        EXPECT_EQ(Add(name, Content("text"))._State, AssetFileTaskState::Success) << name;
    // For an empty name the store makes up one of 16 characters.
    EXPECT_EQ(Add("", Content("text"))._AssetFile->_Name.size(), 16u);
    const auto before = Scenes();
    // Looks through the folder afresh: each name that was accepted has to be read back as the same
    // name.
    SignIn("me");
    EXPECT_EQ(Scenes(), before);
}

TEST_F(UserAssetsManagerWritingTest, WhatIsWrittenMeanwhileIsListed) {
    std::vector<AssetFileTaskState> outcomes;
    const auto add = [&] {
        Store().AddLocalAssetFile("Hand", "anatomy_scene", Content("text"),
                                  [&](const AssetFileTaskData& data) { outcomes.push_back(data._State); });
    };
    bool looked = false;
    // The search is still running when the file is added, and must not replace the list with one
    // that lacks it.
    Store().RefreshFiles([&] { looked = true; });
    add();
    add(); // the first one is under way
    ASSERT_TRUE(WaitUntil([&] { return looked && outcomes.size() == 2; }));
    // The second call is refused at once because the name is already taken, so its outcome comes
    // before the success of the first.
    EXPECT_EQ(outcomes, (std::vector{AssetFileTaskState::NameExistsError, AssetFileTaskState::Success}));
    EXPECT_EQ(Scenes().size(), 1u);

    // Begun for "me" and ended under "you": the file has to go to the folder of the user who began
    // it and show up only there.
    Store().AddLocalAssetFile("Foot", "anatomy_scene", Content("text"),
                              [&](const AssetFileTaskData& data) { outcomes.push_back(data._State); });
    SignIn("you");
    ASSERT_TRUE(WaitUntil([&] { return outcomes.size() == 3; }));
    EXPECT_TRUE(Scenes().empty());
    SignIn("me");
    EXPECT_EQ(Scenes().size(), 2u);
}
