/*
 * Drives the viewer's library, scene, preset and share windows against a running service, to check
 * that items go up, come back by click or by code, and vanish again. The fixture enters as one
 * user; a test then shows a made volume, presses buttons found by their path in the window and
 * waits until the lists or the shown volume change. Requests started directly through
 * CloudRequests play the user's other devices. Since replies arrive while frames run, most results
 * are awaited rather than read at once.
 */
#include "accounts/files/UserAssetsManager.h"
#include "accounts/files/cloud/CloudRequests.h"
#include "engine/Screen.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Toggle.h"
#include "tests/dicom_ui/DICOMWindowsTest.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/LoadingUIManager.h"

using namespace Engine;

/// The viewer's windows with a service that keeps what is sent to it.
class CloudWindowsTest : public DICOMWindowsTest {
protected:
    void SetUp() override {
        // The lobby comes first because EnterAs looks at the last module and expects one to be
        // there.
        OpenLobby(); // needs no service
        StartService();
        EnterAs("a@example.org");
    }
    // The user is changed only outside the viewer. From SetUp this goes straight on from the
    // lobby; a second call, made while the viewer is open, leaves it first.
    void EnterAs(const std::string& user) {
        if (modules.back() == Brantor::AppModule::Dicom)
            ExitToLobby();
        ChangeUser(user);
        EnterViewer();
    }
    static UserAssetsManager& Store() { return *UserAssetsManager::Instance(); }

    // Each voxel gets the same value, which serves as the dataset's mark: a test that shows Knee
    // with 100 and then Foot with 200 can tell by ShownValue which of them is open.
    void ShowDataset(const std::string& name, float value) {
        VolumeDataset dataset = *MadeVolume([value](int, int, int) { return value; });
        dataset.DatasetName = name;
        DICOMLoader::Instance()->LoadSavedDICOM(*VolumeDataset::Checked(std::move(dataset)));
        RunFor(1);
    }
    // The first voxel is enough, as the made volumes are uniform. A dataset must be open, since
    // the pointers are followed without a check.
    static float ShownValue() { return Holder()._Volume->_GlobalDataset->Data.at(0); }
    /// The item's buttons, as they stand there: a bin, one that uploads or removes, one that shares.
    static std::vector<std::string> Buttons(const std::string& item) {
        std::vector<std::string> names;
        for (const Transform* button : Find<AnchoredRect>(item + "/Buttons").Children())
            names.push_back(button->Object().Name());
        return names;
    }
    // An item that is only in the cloud has no such toggle, just I0132 and I0066, so this needs
    // one with a local file.
    static Toggle& Cloud(const std::string& item) { return Find<Toggle>(item + "/Buttons/I0109"); }
    static bool IsShared(const std::string& item) { return Buttons(item).back() == "I0066"; }
    static std::vector<std::string> Items(const std::string& window) {
        std::vector<std::string> names;
        for (const Transform* item : Find<AnchoredRect>(window + "/Scroll/Items").Children()) {
            // Inactive rows stay among the children, so they are skipped to get what the user
            // sees, in the order in which it stands there.
            if (item->Object().IsActive())
                names.push_back(item->Object().Name());
        }
        return names;
    }
    /// Sends it into the cloud and copies its code.
    std::string Share(const std::string& window, const std::string& name) {
        Switch(window.c_str(), true);
        RunFor(0.2f);
        const std::string item = window + "/Scroll/Items/" + name;
        Cloud(item).SetIsOn(true);
        // The share button appears only after the upload, so its arrival is the sign that there is
        // a code to copy.
        EXPECT_TRUE(WaitUntil([&] { return IsShared(item); })) << item;
        Find<Button>(item + "/Buttons/I0066").Click();
        return runtime->Screen().Clipboard();
    }
    /// From another device of the user's, and in place of what he knows to be there.
    std::string UploadElsewhere(const std::string& name, const std::string& replaces = "") {
        PostFileForm form = *PostFileForm::Of(Store().GetLocalAssetFile(name, "dicom_file"));
        form.replaces = replaces;
        std::string hash;
        Scene().Routines().Start(CloudRequests::Upload(
            "a@example.org", std::move(form),
            [&](const Result<ResultPostFileData>& reply) { hash = reply ? reply->unique_hash : "refused"; },
            {}));
        EXPECT_TRUE(WaitUntil([&] { return !hash.empty(); }));
        return hash;
    }
    // Returns without waiting for the reply; the caller waits for the effect it expects, be it a
    // volume, a list or a question.
    void TypeCode(const std::string& code) {
        Switch("Share", true);
        RunFor(0.2f);
        Find<AnchoredRect>("Share").Object().FindInChildren<InputField>()->SetText(code);
        Find<Button>("Share/I0096").Click();
    }
    void SaveAs(const std::string& window, const std::string& name) {
        Switch(window.c_str(), true);
        RunFor(0.2f);
        Find<AnchoredRect>(window).Object().FindInChildren<InputField>()->SetText(name);
        Find<Button>(window + "/Save").Click();
        RunFor(1);
    }
    using Names = std::vector<std::string>;
    const std::string knee = "Library/Scroll/Items/Knee";
};

TEST_F(CloudWindowsTest, ADatasetGoesIntoTheCloudAndComesBack) {
    ShowDataset("Knee", 100);
    EXPECT_EQ(Buttons(knee), (Names{"I0116", "I0109"}));
    const std::string code = Share("Library", "Knee");
    EXPECT_EQ(code.size(), 32u);
    EXPECT_EQ(Items("Library"), (Names{"Head", "Knee"}));

    // With the local file binned, the item stays in the list through its cloud copy, and its
    // buttons change to those of a cloud item.
    Find<Button>(knee + "/Buttons/I0116").Click();
    RunFor(0.5f);
    Answer("Yes");
    ASSERT_TRUE(WaitUntil([&] { return Items("Library").size() == 2; })) << "it is still in the cloud";
    EXPECT_EQ(Buttons(knee), (Names{"I0132", "I0066"}));
    // Puts 200 on show, so that the 100 awaited below can only come from the downloaded Knee.
    ShowDataset("Foot", 200);
    Switch("Library", true);
    RunFor(0.2f);
    Find<Button>(knee).Click();
    ASSERT_TRUE(WaitUntil([&] { return ShownValue() == 100; }));
    EXPECT_EQ(Items("Library"), (Names{"Head", "Foot", "Knee"}));
    EXPECT_TRUE(Cloud(knee).IsOn());

    // Switching off asks first. "No" must put the toggle back on, while "Yes" empties the cloud
    // and leaves the local file with its toggle off.
    Cloud(knee).SetIsOn(false);
    RunFor(0.5f);
    Answer("No");
    EXPECT_TRUE(Cloud(knee).IsOn());
    Cloud(knee).SetIsOn(false);
    RunFor(0.5f);
    Answer("Yes");
    ASSERT_TRUE(WaitUntil([&] { return !IsShared(knee); }));
    EXPECT_FALSE(Cloud(knee).IsOn());
    EXPECT_EQ(Store()._CloudStorageSize(), 0);
}

TEST_F(CloudWindowsTest, AnOpenedListShowsWhatOtherDevicesHaveChanged) {
    ShowDataset("Knee", 100);
    // Share leaves the library open, so it has to be closed before it can be opened anew and show
    // the changes.
    const auto reopen = [this] {
        Switch("Library", false);
        RunFor(0.2f);
        Switch("Library", true);
    };
    // Declarators are initialised from left to right, so own already holds the code when it is
    // passed on as the one to replace.
    const std::string own = Share("Library", "Knee"), theirs = UploadElsewhere("Knee", own);
    reopen();
    // One Knee is the local file, whose upload was replaced; the other is the newer upload, which
    // is only in the cloud.
    EXPECT_TRUE(WaitUntil([&] { return Items("Library") == Names{"Head", "Knee", "Knee"}; }));
    EXPECT_FALSE(Cloud(knee).IsOn()) << "it was replaced there";
    EXPECT_FALSE(IsShared(knee));

    bool isGone = false;
    Scene().Routines().Start(CloudRequests::Delete(theirs, [&](const auto& reply) { isGone = bool(reply); }));
    ASSERT_TRUE(WaitUntil([&] { return isGone; }));
    reopen();
    EXPECT_TRUE(WaitUntil([&] { return Items("Library") == Names{"Head", "Knee"}; }));
}

TEST_F(CloudWindowsTest, WhatAnotherDeviceHasRemovedIsClickedInVainOnlyOnce) {
    ShowDataset("Knee", 100);
    const std::string code = Share("Library", "Knee");
    Find<Button>(knee + "/Buttons/I0116").Click();
    RunFor(0.5f);
    Answer("Yes");
    ASSERT_TRUE(WaitUntil([&] { return Items("Library").size() == 2; })) << "it is only in the cloud";
    bool isGone = false;
    Scene().Routines().Start(CloudRequests::Delete(code, [&](const auto& reply) { isGone = bool(reply); }));
    ASSERT_TRUE(WaitUntil([&] { return isGone; }));
    // The list hasn't been reopened since the deletion, so it still offers Knee. The failed
    // download has to take the row away.
    Find<Button>(knee).Click();
    EXPECT_TRUE(WaitUntil([&] { return Items("Library") == Names{"Head"}; }));
}

TEST_F(CloudWindowsTest, TheLoadingScreenSaysWhatIsGoingOn) {
    // Loading texts come and go, so they are collected at each poll instead of being looked for at
    // the end. A text is struck off once a label shows its translation, in whichever order they
    // come; what is left was never seen.
    const auto expect = [this](std::vector<const char*> texts, const std::function<bool()>& isDone) {
        const auto takeSaid = [&] {
            for (const Handle<Label>& label :
                 LoadingUIManager::Instance()->Object().FindAllInChildren<Label>())
                std::erase_if(texts,
                              [&](const char* id) { return Languages::Translated(id) == label->Text(); });
            return isDone();
        };
        EXPECT_TRUE(WaitUntil(takeSaid));
        EXPECT_EQ(texts, std::vector<const char*>());
    };
    ShowDataset("Knee", 100);
    // Nothing is named as replaced, so the cloud holds a Knee that this device didn't send, and
    // the toggle asks before uploading.
    UploadElsewhere("Knee");
    Switch("Library", true);
    RunFor(0.2f);
    Cloud(knee).SetIsOn(true);
    ASSERT_TRUE(WaitUntil([&] { return bool(ButtonWith("Yes")); }));
    Click("Yes");
    expect({"QX0342"}, [&] { return IsShared(knee); });

    Find<Button>(knee + "/Buttons/I0116").Click();
    RunFor(0.5f);
    Answer("Yes");
    ASSERT_TRUE(WaitUntil([&] { return Items("Library").size() == 2; }));
    ShowDataset("Foot", 200);
    Switch("Library", true);
    RunFor(0.2f);
    Find<Button>(knee).Click();
    expect({"QX0341", "QX0340"}, [&] { return ShownValue() == 100; });
}

TEST_F(CloudWindowsTest, WhatFailsLeavesEverythingAsItWas) {
    ShowDataset("Knee", 100);
    // The files path now answers with status 500, so the upload fails and the toggle must fall
    // back to off.
    SetTrial(R"({"/api/nuvelta/files/": {"status": 500}})");
    Switch("Library", true);
    RunFor(0.2f);
    Cloud(knee).SetIsOn(true);
    ASSERT_TRUE(WaitUntil([&] { return bool(ButtonWith("Ok")); }));
    Answer("Ok");
    EXPECT_FALSE(Cloud(knee).IsOn());
    EXPECT_FALSE(IsShared(knee));
    TypeCode("unknown");
    ASSERT_TRUE(WaitUntil([&] { return bool(ButtonWith("Ok")); }));
}

TEST_F(CloudWindowsTest, AFetchedSceneStandsBesideOneThatOnlyHeadsetsList) {
    ShowDataset("Knee", 100);
    SaveAs("Scenes", "Lesson");
    const std::string code = Share("Scenes", "Lesson");
    const std::string file = Store().GetLocalAssetFile("Lesson", "dicom_scene")._FilePath;
    // The local Lesson becomes a scene marked as _IsVR, which the window doesn't list. The fetched
    // one may not overwrite it, nor ask about a scene the user can't see, so it is stored as
    // "Lesson 2".
    ASSERT_TRUE(WriteFile(file, "a headset's"));
    ASSERT_TRUE(WriteFile(file + ".metadata", "{\"_IsVR\":true}"));
    ShowDataset("Foot", 200);
    TypeCode(code);
    ASSERT_TRUE(WaitUntil([&] { return ShownValue() == 100; }));
    EXPECT_EQ(*ReadFile(file), "a headset's");
    EXPECT_TRUE(Store().LocalAssetFileExists("Lesson 2", "dicom_scene"));

    RunFor(1);
    TypeCode(code);
    ASSERT_TRUE(WaitUntil([&] { return bool(ButtonWith("Yes")); })) << "this one is seen";
    Answer("No");
}

TEST_F(CloudWindowsTest, AnotherUserOpensWhatWasSharedByItsCode) {
    ShowDataset("Knee", 100);
    const std::string dataset = Share("Library", "Knee");
    SaveAs("Scenes", "Lesson");
    const std::string scene = Share("Scenes", "Lesson");
    SaveAs("Presets", "Look");
    const std::string preset = Share("Presets", "Look");

    EnterAs("b@example.org");
    EXPECT_EQ(Items("Library"), Names{"Head"});
    TypeCode(dataset);
    // A user who has just entered may have no dataset yet, so the pointer is tested before
    // ShownValue follows it.
    ASSERT_TRUE(WaitUntil([&] { return Holder()._Volume->_GlobalDataset && ShownValue() == 100; }));
    RunFor(1);
    ShowDataset("Foot", 200);
    TypeCode(scene);
    ASSERT_TRUE(WaitUntil([&] { return ShownValue() == 100; }));
    RunFor(1);
    TypeCode(preset);
    ASSERT_TRUE(WaitUntil([&] { return Items("Presets") == Names{"Look"}; }));
    RunFor(1);
    EXPECT_EQ(Items("Scenes"), Names{"Lesson"});
    // Knee stands here once: opening the scene used the copy fetched before instead of adding
    // another.
    EXPECT_EQ(Items("Library"), (Names{"Head", "Knee", "Foot"}));

    // Once more, with the service gone in between: the copy survives.
    TypeCode(dataset);
    ASSERT_TRUE(WaitUntil([&] { return bool(ButtonWith("Yes")); }));
    // The failure is set only when the question is already open, so it strikes what "Yes" starts.
    SetTrial(R"({"/": {"status": 500}})");
    Answer("Yes");
    ASSERT_TRUE(WaitUntil([&] { return bool(ButtonWith("Ok")); }));
    EXPECT_TRUE(Store().LocalAssetFileExists("Knee", "dicom_file"));
}
