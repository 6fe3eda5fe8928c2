/*
 * Drives the lobby's files window as a user would: puts made files into the store, clicks items
 * and answers questions, then compares what is shown with what is expected. Items() boils a page
 * down to texts of name and icon, so one comparison covers which files are listed, in what order
 * and where they are kept. Files come in through Save() or as a folder from MadeFolder(). The
 * tests call OpenWindow() before they look anything up in the window.
 */
#include "accounts/files/cloud/CloudRequests.h"
#include "engine/Screen.h"
#include "engine/ui/Toggle.h"
#include "files_ui/UserAssetsUIManager.h"
#include "tests/ApplicationTest.h"
#include "tests/dicom/MadeSlice.h"
#include "ui/lobby/LobbyCanvasRefereces.h"
#include "ui/lobby/LobbyUIManager.h"
#include "ui/services/ToastMessageUIManager.h"

using namespace Engine;

/// The lobby's window "Files".
class FilesWindowTest : public ApplicationTest {
protected:
    void SetUp() override { OpenLobby(); }
    static UserAssetsManager& Store() { return *UserAssetsManager::Instance(); }
    static UserAssetsUIManager& Window() {
        const Handle<PanelBase> panel =
            LobbyUIManager::Instance()->_lobbyCanvasRefereces->userAssetsUIManager;
        // The cast is to a reference, so a panel of another type throws std::bad_cast here instead
        // of giving a null to trip over later.
        return dynamic_cast<UserAssetsUIManager&>(*panel);
    }
    template <class T> static T& Find(const std::string& path) {
        return FindBelow<T>(Window().Transform(), "Window/" + path);
    }
    void Save(const std::string& name, const std::string& fileType = "dicom_file") {
        Store().AddLocalAssetFile(name, fileType,
                                  {[](const auto& take) { return take("volume"); }, "damaged"}, {});
        RunFor(0.1f);
    }
    void OpenWindow() {
        Click("Files");
        RunFor(0.5f);
    }
    void Press(int item, const std::string& button) {
        Find<Button>("Scroll/Items/Item_" + std::to_string(item) + "/" + button).Click();
        RunFor(0.5f);
    }
    /// Names of the items, with the icon that tells where each file is.
    static std::vector<std::string> Items() {
        std::vector<std::string> items;
        for (const Transform* item : Find<AnchoredRect>("Scroll/Items").Children()) {
            const auto info = item->Object().Get<ItemButtonInfo>();
            // Items that are switched off are left out, so a page that is not full gives just what
            // the user sees.
            if (item->Object().IsActive())
                items.push_back(info->_LabelText->Text() + " " +
                                info->_ButtonsLayout->Children()[0]
                                    ->Object()
                                    .Get<MenuButtonInfo>()
                                    ->_Icon->Sprite()
                                    ->name);
        }
        return items;
    }
    static std::string Page() { return Find<Label>("Footer/Pages/Count").Text(); }
    // The value is part of the path but the last folder is always "Knee", so several imports aim
    // at the same file: MadeFolder(3, 100) writes 100/Knee/0.dcm to 2.dcm, one step apart along z.
    std::filesystem::path MadeFolder(int slices, std::int16_t value) {
        const std::filesystem::path folder = Folder() / std::to_string(value) / "Knee";
        for (int z = 0; z < slices; ++z) {
            MadeSlice slice{.position = "0\\0\\" + std::to_string(z), .number = z, .columns = 8, .rows = 8};
            slice.SetPixels(std::vector<std::int16_t>(64, value));
            EXPECT_TRUE(WriteFile(folder / (std::to_string(z) + ".dcm"), slice.Bytes()));
        }
        return folder;
    }
    std::string Knee() { return *ReadFile(Store().GetLocalAssetFile("Knee", "dicom_file")._FilePath); }
    using Texts = std::vector<std::string>;
    // Each begins with the space that Items() puts between name and icon.
    static constexpr const char *Here = " I0109", *InCloud = " I0096", *Both = " I0131";
};

TEST_F(FilesWindowTest, PagesEndWhereTheFilesEnd) {
    // A page takes 15 items, so 16 scans leave one for the second page. The preset is of another
    // type and must not turn up beside it.
    for (int i = 0; i < 16; ++i)
        Save("Scan " + std::to_string(i));
    Save("Look", "dicom_preset");
    OpenWindow();
    EXPECT_EQ(Items().size(), 15u);
    EXPECT_EQ(Page(), "1/2");
    Find<Button>("Scroll/Items/Item_0").Click();
    EXPECT_EQ(ToastMessageUIManager::Instance()->Object().FindInChildren<Label>()->Text(),
              "Opened in: DICOM › Library");
    Find<Button>("Footer/Pages/I0004").Click(); // there is nothing before
    EXPECT_EQ(Page(), "1/2");
    Window().NextPage();
    // The scans stand in the order of their numbers; compared as plain text, "Scan 9" would be the
    // last.
    EXPECT_EQ(Items(), Texts{std::string("Scan 15") + Here});
    Press(0, "Buttons/I0116");
    Answer("Cancel");
    EXPECT_EQ(Page(), "2/2");
    // With its one item deleted the second page is gone, and the window has to fall back to the
    // first.
    Press(0, "Buttons/I0116");
    Answer("Yes");
    EXPECT_EQ(Page(), "1/1");
    EXPECT_EQ(Items().size(), 15u);
    Window().ChangeCategory("dicom_preset");
    EXPECT_EQ(Items(), Texts{std::string("Look") + Here});
}

TEST_F(FilesWindowTest, AFileGoesIntoTheCloudAndComesBack) {
    StartService();
    ChangeUser("a@example.org");
    Save("Knee");
    OpenWindow();
    const auto becomes = [this](const std::string& item) {
        return WaitUntil([&] { return Items() == Texts{item}; });
    };
    Press(0, "Buttons/I0109");
    ASSERT_TRUE(becomes(std::string("Knee") + Both));
    // Puts the 32 characters on the clipboard by which the file is deleted from the cloud further
    // down.
    Press(0, "Badges/I0066");
    EXPECT_EQ(runtime->Screen().Clipboard().size(), 32u);

    Press(0, "Buttons/I0116");
    Answer("On this device");
    EXPECT_EQ(Items(), Texts{std::string("Knee") + InCloud});
    // The path names the button's object while Items() reads the sprite, so it is still I0109 here
    // although the item shows I0096.
    Press(0, "Buttons/I0109");
    ASSERT_TRUE(becomes(std::string("Knee") + Both));
    EXPECT_EQ(Knee(), "volume");

    bool isGone = false; // on another device
    // Goes past the window, which therefore can't know yet that the cloud's copy is gone.
    Scene().Routines().Start(CloudRequests::Delete(runtime->Screen().Clipboard(),
                                                   [&](const auto& reply) { isGone = bool(reply); }));
    ASSERT_TRUE(WaitUntil([&] { return isGone; }));
    // Closing and opening makes the window look again at what the cloud holds.
    Window().SetPanelActive(false, false);
    Window().SetPanelActive(true, false);
    ASSERT_TRUE(becomes(std::string("Knee") + Here));
    Press(0, "Buttons/I0109");
    ASSERT_TRUE(becomes(std::string("Knee") + Both));
    Press(0, "Buttons/I0116");
    Answer("Both");
    ASSERT_TRUE(WaitUntil([] { return Store()._CloudStorageSize() == 0; }));
    EXPECT_EQ(Items(), Texts{});
}

TEST_F(FilesWindowTest, AnImportedFolderIsADatasetThatOnlyAWholeOneReplaces) {
    OpenWindow();
    // The "" adds a separator at the end, which makes the path's filename() empty; the dataset
    // must be called "Knee" all the same.
    Window().ImportFolder(MadeFolder(3, 100) / "");
    RunFor(1);
    EXPECT_EQ(Items(), Texts{std::string("Knee") + Here});
    const std::string first = Knee();
    Window().ImportFolder(MadeFolder(1, 200)); // one file is no series
    Answer("Yes");
    Answer("Ok");
    EXPECT_EQ(Knee(), first);
    // Without 2.dcm there is a gap between slices 1 and 3. Unlike the single file, this still
    // replaces the dataset, and a toast tells of the gap instead of a message to confirm.
    const std::filesystem::path folder = MadeFolder(6, 300);
    std::filesystem::remove(folder / "2.dcm");
    Window().ImportFolder(folder);
    Answer("Yes");
    EXPECT_NE(Knee(), first);
    EXPECT_FALSE(ButtonWith("Ok"));
    EXPECT_EQ(ToastMessageUIManager::Instance()->Object().FindInChildren<Label>()->Text(),
              "Missing slices were filled in from their neighbours");
}
