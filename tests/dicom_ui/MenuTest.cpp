/*
 * Checks which windows the menu opens, which ones give way to others, and what a room is told of
 * it. The tests press the switches as a user does, or let a message or the module make the change,
 * and then compare the state of the panels. The fake room collects what is sent, which shows both
 * the order of the messages and that nothing goes back for one received. Several checks let the
 * clock run first, because places and visibility follow with the frames.
 */
#include "dicom/DICOMModule.h"
#include "tests/OutOfReach.h"
#include "tests/dicom_ui/DICOMWindowsTest.h"
#include "ui/menu/MenuUIController.h"

using namespace Engine;
using Keys = std::vector<int>;

class DICOMMenuTest : public DICOMWindowsTest {
protected:
    // Takes the messages out of the room as it reads them, so a second call returns just what was
    // sent since the first.
    static Keys KeysOf(FakeRoom& room) {
        Keys keys;
        for (const auto& [key, values] : std::exchange(room.sent, {}))
            keys.push_back(key);
        return keys;
    }
};

TEST_F(DICOMMenuTest, FunctionsOpenTheirWindowsOneAtATimeAndTellTheRoom) {
    OpenViewer();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const DICOMUIManager& shell = *DICOMUIManager::instance();
    Switch("Shaders", true);
    Switch("Views", true);
    EXPECT_TRUE(shell._DICOMShadersPanel->IsPanelActive());
    Switch("Slicing", true);
    EXPECT_FALSE(shell._DICOMShadersPanel->IsPanelActive());
    EXPECT_TRUE(shell._ViewportPanel->IsPanelActive());
    // Views opens beside Shaders, but Slicing takes the place of Shaders, whose closing (30) is
    // told before the opening of Slicing (41).
    EXPECT_EQ(KeysOf(room), (Keys{31, 71, 30, 41}));

    room.OnReceived(
        50, {{"Mode", NetValue(std::string("Cutoff"))}, {"Value", NetValue(true)}, {"Order", NetValue(99)}});
    EXPECT_FALSE(shell._DICOMCutoffPanel->IsPanelActive());
    EXPECT_TRUE(shell._DICOMSlicingPanel->IsPanelActive()) << "he works there";
    EXPECT_EQ(KeysOf(room), Keys{}) << "nothing is sent back";

    RunFor(0.1f);
    (*shell._LeftPanelButtons.Find("Reset"))->Click();
    EXPECT_FALSE(shell._DICOMSlicingPanel->IsPanelActive());
    EXPECT_FALSE(shell._ViewportPanel->IsPanelActive());
    const Keys sent = KeysOf(room);
    // Slicing is closed first and the reset itself comes last; what is sent between them is left
    // open here.
    EXPECT_EQ(sent.front(), 40);
    EXPECT_EQ(sent.back(), 1100);
}

TEST_F(DICOMMenuTest, AnEmptyViewerLeadsToTheLibraryWhoeverMayOpenIt) {
    OpenViewer();
    const DICOMUIManager& shell = *DICOMUIManager::instance();
    Button& open = FindBelow<Button>(shell.Transform(), "NoVolume/Open");
    const auto isShown = [&] {
        RunFor(0.1f);
        return open.Object().IsActive();
    };
    FakeRoom& room = FakeRoom::Reach({FakeRoom::Described("Head")});
    EXPECT_TRUE(isShown());
    NetworkManager::Instance()->JoinRoom(room.rooms.front(), "");
    room.Answer();
    EXPECT_FALSE(isShown());
    room.GiveRights();
    EXPECT_FALSE(isShown()) << "the library stays the host's";
    room.End();
    EXPECT_TRUE(isShown());
    open.Click();
    EXPECT_TRUE(shell._DICOMLibraryPanel->IsPanelActive());
}

TEST_F(DICOMMenuTest, SettingsCloseForWhatTheUserOpensBeneathThem) {
    OpenViewer();
    const PanelBase& settings = *MenuUIController::Instance();
    const struct {
        const char* function;
        bool staysOpen;
    } cases[] = {{"Scenes", false}, {"Network", false}, {"Colorize", false}, {"Slicing", true}};
    for (const auto& [function, staysOpen] : cases) {
        Switch("Settings", true);
        RunFor(0.5f);
        Switch(function, true);
        EXPECT_EQ(settings.IsPanelActive(), staysOpen) << function;
        Switch(function, false);
        RunFor(0.5f);
    }
    Switch("Settings", true);
    // Colorize closes the settings when the user opens it, as the third case shows; the same
    // change made past the menu must not take his window away.
    DICOMModule::Instance()->Switch("Colorize", true); // as the host of a room does
    EXPECT_TRUE(settings.IsPanelActive());
}

TEST_F(DICOMMenuTest, InARoomChatAndMembersLeaveTheWindowsFree) {
    OpenViewer();
    Show();
    FakeRoom& service = FakeRoom::Reach();
    NetworkManager::Instance()->CreateRoom({}, "");
    service.Answer();
    for (const char* function : {"Shaders", "Colorize", "Slicing", "Library"}) {
        Switch(function, true);
        Switch("Share", true);
        RunFor(2);
        EXPECT_EQ(OutOfReach(Scene()), "") << function;
        Switch("Share", false);
    }
}

TEST_F(DICOMMenuTest, InARoomMembersTakeThePlaceOfAWindowThatGoes) {
    OpenViewer();
    Show();
    FakeRoom& service = FakeRoom::Reach();
    NetworkManager::Instance()->CreateRoom({}, "");
    service.Answer();
    Switch("Library", true);
    RunFor(2);
    // Measured while the library still stands there. Afterwards the left edge of the members has
    // to lie left of its middle, so they have moved into the space it left.
    const Rect library = AreaOnScreen(DICOMUIManager::instance()->_DICOMLibraryPanel->Object());
    Switch("Colorize", true);
    RunFor(2);
    EXPECT_LT(AreaOnScreen(Find<AnchoredRect>("Members").Object()).x, library.Center().x);
}
