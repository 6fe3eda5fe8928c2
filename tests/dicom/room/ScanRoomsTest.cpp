#include "dicom/DICOMColorManager.h"
#include "dicom/DICOMCullingToolsManager.h"
#include "dicom/DICOMLibraryManager.h"
#include "dicom/DICOMModule.h"
#include "dicom/DICOMScenesManager.h"
#include "dicom/DICOMShaderManager.h"
#include "engine/files/Json.h"
#include "multiuser/rooms/ServiceRooms.h"
#include "tests/dicom_ui/DICOMWindowsTest.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"

#include <algorithm>

using namespace Engine;
using Cuts = DICOMCullingToolsManager;

/// A room with scans, and the service that keeps files. The program is first its host, whose actions are
/// kept, and then a member who gets them.
class ScanRoomsTest : public DICOMWindowsTest {
protected:
    void SetUp() override {
        OpenLobby(); // needs no service
        StartService();
        ChangeUser("host@example.org");
        EnterViewer();
        serviceRooms.emplace(); // files are sent only to a room that the service knows
        serviceRooms->Connect();
        ASSERT_TRUE(WaitUntil([&] { return serviceRooms->IsConnected(); }));
        serviceRooms->Create({.name = "Lesson", .mostPlayers = 11}, "");
        ASSERT_TRUE(WaitUntil([&] { return serviceRooms->IsInRoom(); }));
    }

    void OpenRoom(const std::vector<Player>& members) {
        room = &FakeRoom::Reach();
        NetworkManager::Instance()->CreateRoom({.RoomName = "Lesson", .RoomHost = "Maria"}, "");
        room->Answer();
        room->room.name = "Lesson";
        for (const Player& member : members)
            room->Come(member);
        RunFor(0.1f);
        room->sent.clear();
    }
    /// In the viewer anew, without the host's files.
    void BecomeMember() {
        room->End();
        RunFor(0.5f);
        ExitToLobby();
        ChangeUser("member@example.org");
        EnterViewer();
        JoinRoom();
    }
    void JoinRoom() {
        room = &FakeRoom::Reach({FakeRoom::Described("Lesson")});
        NetworkManager::Instance()->JoinRoom(room->rooms.front(), "");
        room->Answer();
    }

    static VolumeDatasetRef Named(const std::string& name, float value) {
        VolumeDataset dataset = *MadeVolume([value](int x, int, int) { return x < 4 ? -1000.0f : value; });
        dataset.DatasetName = name;
        return *VolumeDataset::Checked(std::move(dataset));
    }
    static void Open(const std::string& name, float value) {
        DICOMLoader::Instance()->LoadSavedDICOM(Named(name, value));
    }
    static float ShownValue() {
        const VolumeDatasetRef shown = Holder()._Volume->_GlobalDataset;
        return shown ? shown->Data.back() : 0;
    }

    /// The last action of this key, once there is one that nobody has asked for yet.
    std::optional<NetValues> Sent(int key) {
        const auto isOfKey = [key](const auto& sent) { return sent.first == key; };
        if (!WaitUntil([&] { return std::ranges::any_of(room->sent, isOfKey); }))
            return std::nullopt;
        const auto found = std::ranges::find_if(room->sent, isOfKey);
        const NetValues values = found->second;
        kept.insert(kept.end(), room->sent.begin(), found + 1);
        room->sent.erase(room->sent.begin(), found + 1);
        return values;
    }
    /// What a member says when he has got what came with `action`.
    void Confirm(const std::string& member, const NetValues& action) {
        room->OnReceived(9400,
                         {{"UserLoadedModel", "somebody"},
                          {"Number", action.at("Number")},
                          {"UserID", "nobody"},
                          {"WorkspaceMissed", false},
                          {"Order", 1}},
                         member);
        RunFor(0.1f);
    }
    static bool IsCovered() { return LoadingUIManager::Instance()->Object().IsSwitchedOn(); }
    std::string Description() {
        return Scene().Find("LoadingScreen/LoadingView/Description")->Get<Label>()->Text();
    }
    bool Reads(const std::string& text) {
        return WaitUntil([&] {
            const auto dialogue = DialogueUIManager::Instance();
            for (const Handle<Label>& label : dialogue->Object().FindAllInChildren<Label>()) {
                if (label->Text() == text)
                    return true;
            }
            return false;
        });
    }
    /// All that the room has to see alike.
    static std::string Seen() {
        DICOMVolumeScene scene = DICOMScenesManager::CaptureView();
        scene._VolumePreset->_CameraPositionPC = glm::round(scene._VolumePreset->_CameraPositionPC * 100.0f);
        return ToJson(scene) + ToJson(*scene._VolumePreset) +
               (DICOMModule::Instance()->IsOn("Cutoff") ? " with its box" : "");
    }

    std::optional<ServiceRooms> serviceRooms;
    FakeRoom* room = nullptr;
    std::vector<std::pair<int, NetValues>> kept; // all that was sent and asked for
};

TEST_F(ScanRoomsTest, WhatTheHostOpensReachesAllAndHeWaitsForEach) {
    OpenRoom({{"ann"}, {"bob"}});
    Open("1", 100);
    const auto waits = Sent(10000);
    ASSERT_TRUE(waits);
    EXPECT_EQ(*waits->at("Message").As<std::string>(), "Wait For Tutor...");
    const auto file = Sent(9000);
    ASSERT_TRUE(file);
    RunFor(0.1f);
    EXPECT_EQ(Description(), "Syncing Clients...");
    Confirm("ann", *file);
    Confirm("ann", *file);
    Confirm("bob", {{"Number", *file->at("Number").As<std::int32_t>() - 1}}); // what he had before
    EXPECT_TRUE(IsCovered());
    Confirm("bob", *file);
    EXPECT_FALSE(IsCovered());

    // Another patient's folder of the same name, while the first one's stays in the host's cloud.
    DICOMLibraryManager::Write(Named("1", 200), {}, UserAssetsManager::Existing::Replace, {});
    RunFor(0.5f);
    Open("1", 200);
    const auto other = Sent(9000);
    ASSERT_TRUE(other);
    EXPECT_NE(*file->at("UniqueHash").As<std::string>(), *other->at("UniqueHash").As<std::string>());
    Confirm("ann", *other);
    Confirm("bob", *other);
    // And the first one again needs no other copy.
    DICOMLibraryManager::Write(Named("1", 100), {}, UserAssetsManager::Existing::Replace, {});
    RunFor(0.5f);
    Open("1", 100);
    const auto again = Sent(9000);
    ASSERT_TRUE(again);
    EXPECT_EQ(*file->at("UniqueHash").As<std::string>(), *again->at("UniqueHash").As<std::string>());

    BecomeMember();
    Open("1", 300); // his own
    RunFor(1);
    room->sent.clear();
    room->OnReceived(9000, *again);
    const auto loaded = Sent(9400);
    ASSERT_TRUE(loaded);
    EXPECT_EQ(*loaded->at("Number").As<std::int32_t>(), *again->at("Number").As<std::int32_t>());
    EXPECT_EQ(ShownValue(), 100);
    EXPECT_FALSE(IsCovered());
}

TEST_F(ScanRoomsTest, WhoComesLateSeesTheSame) {
    OpenRoom({});
    Open("Head", 1000);
    RunFor(1);
    Switch("Slicing", true);
    Cuts::Instance()->SetCurrentSlicingPlane(SlicingPlaneAngle::Sagittal);
    Cuts::Instance()->UpdateSlicePosition(SlicingPlaneAngle::Sagittal, 0.2f);
    Switch("Cutoff", true);
    Cuts::Instance()->UpdateCutoffPosition(Cuts::CutoffBoxAxis::Y, 0.1f);
    Cuts::Instance()->UpdateCutoffScale(0.5f);
    DICOMColorManager::Instance()->AddColorSchemeNode(0.5f, 0.25f);
    DICOMShaderManager::Instance()->ChangeVolumeQuality(700);
    Holder()._Volume->Transform().SetLocalRotation(FromEuler({10, 20, 30}));
    RunFor(0.5f);
    const std::string seen = Seen();
    room->Come({"ann", "Ann"});
    const auto first = Sent(9300);
    ASSERT_TRUE(first);
    room->Come({"bob", "Bob"}); // gets the same file
    RunFor(0.1f);
    const auto second = Sent(9300);
    ASSERT_TRUE(second);
    EXPECT_EQ(room->receivers.back(), "bob");
    Confirm("ann", *second);
    EXPECT_TRUE(IsCovered());
    Confirm("bob", *second);
    const auto view = Sent(9100);
    ASSERT_TRUE(view);
    Confirm("ann", *view);
    Confirm("bob", *view);
    EXPECT_FALSE(IsCovered());

    // Nothing is sent there twice, and whoever has it isn't disturbed.
    room->Come({"tom", "Tom"});
    RunFor(0.5f);
    EXPECT_EQ(Description(), "Syncing Clients...");
    const auto third = Sent(9300);
    ASSERT_TRUE(third);
    EXPECT_EQ(*first->at("UniqueHash").As<std::string>(), *third->at("UniqueHash").As<std::string>());

    const std::vector<std::pair<int, NetValues>> all = std::exchange(kept, {});
    room->End(); // the host's copies go with his viewer
    DICOMModule::Instance()->Reset();
    Holder()._Volume->Clear();
    JoinRoom();
    for (const auto& [key, values] : all) {
        if (key != 10000)
            room->OnReceived(key, values);
    }
    EXPECT_TRUE(WaitUntil([&] { return ShownValue() != 0 && !IsCovered(); }));
    RunFor(1);
    EXPECT_EQ(Seen(), seen);
}

TEST_F(ScanRoomsTest, AHostWhoReturnsGoesOnWithWhatTheRoomShows) {
    const auto comeBack = [&] {
        RoomInfo lesson = FakeRoom::Described("Lesson");
        lesson.properties[RoomProperties::HostId] = FakeRoom::Self;
        room = &FakeRoom::Reach({lesson});
        NetworkManager::Instance()->JoinRoom(lesson, "");
        room->Answer();
    };
    OpenRoom({{"ann"}});
    Open("Knee", 100);
    const auto file = Sent(9000);
    ASSERT_TRUE(file);
    Confirm("ann", *file);
    Switch("Slicing", true);
    Cuts::Instance()->UpdateSlicePosition(SlicingPlaneAngle::Sagittal, 0.2f);
    RunFor(3);
    const std::string seen = Seen();
    room->End();
    ExitToLobby();
    EnterViewer();
    EXPECT_EQ(ShownValue(), 0);

    comeBack();
    const auto again = Sent(9000);
    ASSERT_TRUE(again);
    EXPECT_EQ(*again->at("UniqueHash").As<std::string>(), *file->at("UniqueHash").As<std::string>());
    EXPECT_TRUE(*again->at("IsForOthers").As<bool>()) << "nobody else loads it again";
    EXPECT_EQ(ShownValue(), 100);
    Confirm("maria", *again);
    const auto view = Sent(9100);
    ASSERT_TRUE(view);
    Confirm("maria", *view);
    EXPECT_EQ(Seen(), seen);
    EXPECT_FALSE(IsCovered());

    // A new room begins with nothing, whatever it's called.
    room->End();
    ExitToLobby();
    EnterViewer();
    OpenRoom({{"ann"}});
    RunFor(3);
    EXPECT_EQ(ShownValue(), 0);
}

TEST_F(ScanRoomsTest, NoScreenStaysWhenSomebodyLeaves) {
    OpenRoom({{"ann"}, {"bob"}});
    Open("Knee", 100);
    ASSERT_TRUE(Sent(10000));
    room->Go("ann"); // while it is sent
    const auto file = Sent(9000);
    ASSERT_TRUE(file);
    RunFor(0.1f);
    EXPECT_TRUE(IsCovered());
    room->Go("bob");
    EXPECT_TRUE(Reads("All clients disconnected"));
    EXPECT_FALSE(IsCovered());
    Answer("Ok");

    room->Come({"ann"});
    room->Come({"bob"});
    RunFor(0.5f);
    const auto again = Sent(9000); // the same copy
    ASSERT_TRUE(again);
    Confirm("ann", *again);
    room->Go("bob"); // when the other one has it already
    const auto view = Sent(9100);
    ASSERT_TRUE(view);
    Scene()
        .Find("LoadingScreen/LoadingView/WayOut")
        ->Get<Button>()
        ->Click(); // it may take longer than the host likes
    RunFor(0.1f);
    EXPECT_FALSE(IsCovered());

    Open("Foot", 200);
    ASSERT_TRUE(Sent(10000));
    room->inRoom = false;
    RunFor(0.1f);
    EXPECT_FALSE(IsCovered());
}

TEST_F(ScanRoomsTest, AMemberGoesOnAfterAnyFailure) {
    OpenRoom({{"ann"}});
    Open("Knee", 100);
    const NetValues file = Sent(9000).value();
    std::optional<CloudFileTaskData> damaged;
    UserAssetsManager::Instance()->AddLocalAssetFile(
        "Damaged", "dicom_file", {[](const auto& take) { return take("no volume"); }, "{}", {}},
        [&](const AssetFileTaskData& saved) {
            UserAssetsManager::Instance()->AddCloudFile(
                *saved._AssetFile, [&](const CloudFileTaskData& sent) { damaged = sent; });
        });
    ASSERT_TRUE(WaitUntil([&] { return damaged && damaged->_FileData; }));
    BecomeMember();
    const auto with = [&](const std::string& hash, int number) {
        NetValues values = file;
        values["UniqueHash"] = hash;
        values["Number"] = number;
        return values;
    };
    const struct {
        std::string hash;
        const char* message;
    } cases[] = {{"0123456789abcdef", "QX0370"}, {damaged->_FileData->unique_hash, "QX0346"}};
    int number = 10;
    for (const auto& [hash, message] : cases) {
        for (const int key : {9000, 9300}) {
            room->OnReceived(key, with(hash, ++number));
            EXPECT_TRUE(IsCovered());
            EXPECT_TRUE(Reads(Languages::Translated(message))) << key;
            const auto loaded = Sent(9400);
            ASSERT_TRUE(loaded);
            EXPECT_EQ(*loaded->at("Number").As<std::int32_t>(), number);
            EXPECT_FALSE(IsCovered());
            Answer("Ok");
        }
    }
    room->OnReceived(9000, with("../../secret", 1));
    EXPECT_FALSE(IsCovered());

    // The newest counts, and what comes meanwhile belongs to it.
    room->OnReceived(9000, with(cases[1].hash, 20));
    room->OnReceived(9000, file);
    room->OnReceived(8700, {{"SlicingPlaneAxis", 1}, {"PositionValue", 0.2f}});
    ASSERT_TRUE(Sent(9400));
    EXPECT_EQ(ShownValue(), 100);
    EXPECT_FALSE(IsCovered());
    EXPECT_TRUE(WaitUntil([&] { return View()._SlicingEnabled; }));

    room->OnReceived(10000, {{"LoadScreenEnabled", true}, {"Message", "Wait For Tutor..."}});
    EXPECT_TRUE(IsCovered());
    room->Go("maria");
    EXPECT_TRUE(Reads("Tutor Disconnected"));
    EXPECT_FALSE(IsCovered());
    room->Come({"maria", "Maria"});
    EXPECT_FALSE(DialogueUIManager::Instance()->IsPanelActive()) << "he is back";

    const Handle<Button> wayOut = Scene().Find("LoadingScreen/LoadingView/WayOut")->Get<Button>();
    for (int i = 0; i < 3; ++i) {
        room->OnReceived(10000, {{"LoadScreenEnabled", true}, {"Message", "Wait For Tutor..."}});
        EXPECT_TRUE(wayOut->Object().IsActive()) << "nobody can be kept in a room";
        RunFor(1);
    }
    wayOut->Click();
    RunFor(0.1f);
    EXPECT_FALSE(IsCovered());
    EXPECT_FALSE(room->inRoom);
}

TEST_F(ScanRoomsTest, ALookIsSharedByWhoeverMay) {
    OpenRoom({{"ann"}});
    Open("Knee", 100);
    Confirm("ann", Sent(9000).value());
    DICOMShaderManager::Instance()->ChangeVolumeQuality(300);
    std::optional<AssetFile> look;
    DICOMScenesManager::Instance()->SavePresetFile(
        "Soft", {}, [&](const AssetFileTaskData& saved) { look = saved._AssetFile; });
    ASSERT_TRUE(WaitUntil([&] { return look.has_value(); }));
    DICOMScenesManager::Instance()->LoadPresetFile(*look);
    const auto shared = Sent(9100);
    ASSERT_TRUE(shared);
    EXPECT_FALSE(*shared->at("IsRestorePreset").As<bool>());

    DICOMShaderManager::Instance()->ResetSettings();
    room->sent.clear();
    room->OnReceived(9100, *shared); // from a member with rights
    RunFor(0.5f);
    EXPECT_EQ(Holder()._GlobalInfo->_VolumePreset->_Density, 300);
    EXPECT_TRUE(room->sent.empty()) << "nothing is sent back";
}
