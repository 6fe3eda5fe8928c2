/*
 * Plays a lesson in which scans and their views are shared, with one program that is first the
 * host and later a member. FakeRoom stands for the network: what the program sends is gathered in
 * `sent`, with its receivers beside it, and tests replay it through OnReceived as if others had
 * sent it. A scan goes through the cloud, the room hears its hash and number, and each member
 * answers with that number, until which the loading screen stays. The tests cover late arrivals,
 * returning hosts, departures and failures along this path.
 */
#include "accounts/files/cloud/CloudRequests.h"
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
    // The order matters: the user is changed once the service runs, the viewer is entered as that
    // user, and a room can be created when the connection stands. A failed check here keeps the
    // test itself from running.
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

    // Creates the room as its host, lets the members come and then forgets what was sent
    // meanwhile, so a test begins with empty lists.
    void OpenRoom(const std::vector<Player>& members) {
        room = &FakeRoom::Reach();
        NetworkManager::Instance()->CreateRoom({.RoomName = "Lesson", .RoomHost = "Maria"}, "");
        room->Answer();
        room->room.name = "Lesson";
        for (const Player& member : members)
            room->Come(member);
        // Time for what the arrivals set off, before the lists are emptied.
        RunFor(0.1f);
        room->sent.clear();
        room->receivers.clear();
    }
    /// In the viewer anew, without the host's files.
    void BecomeMember() {
        // Ends the old room first, as JoinRoom makes `room` point to another one.
        room->End();
        RunFor(0.5f);
        ExitToLobby();
        ChangeUser("member@example.org");
        EnterViewer();
        JoinRoom();
    }
    void JoinRoom() {
        // The room has to be in the list before it can be joined, and `rooms.front()` is that
        // single entry.
        room = &FakeRoom::Reach({FakeRoom::Described("Lesson")});
        NetworkManager::Instance()->JoinRoom(room->rooms.front(), "");
        room->Answer();
    }

    static VolumeDatasetRef Named(const std::string& name, float value) {
        // Air for x below 4, the value elsewhere. The last voxel therefore holds the value, which
        // ShownValue relies on.
        VolumeDataset dataset = *MadeVolume([value](int x, int, int) { return x < 4 ? -1000.0f : value; });
        dataset.DatasetName = name;
        return *VolumeDataset::Checked(std::move(dataset));
    }
    static void Open(const std::string& name, float value) {
        DICOMLoader::Instance()->LoadSavedDICOM(Named(name, value));
    }
    static float ShownValue() {
        const VolumeDatasetRef shown = Holder()._Volume->_GlobalDataset;
        // 0 means that no volume is shown, so the tests use other values for their scans.
        return shown ? shown->Data.back() : 0;
    }

    /// The last action of this key, once there is one that nobody has asked for yet.
    std::optional<NetValues> Sent(int key) {
        // Takes the first action with this key and drops it with everything before it, so a second
        // call gives the next one. Ask in the order of sending: after 9000 has been taken, a 10000
        // that came before it can't be found any more.
        const auto isOfKey = [key](const auto& sent) { return sent.first == key; };
        if (!WaitUntil([&] { return std::ranges::any_of(room->sent, isOfKey); }))
            return std::nullopt;
        const auto found = std::ranges::find_if(room->sent, isOfKey);
        // A copy, since the erasing below makes `found` invalid.
        const NetValues values = found->second;
        kept.insert(kept.end(), room->sent.begin(), found + 1);
        // Shortens `sent` but not `receivers`. Their entries no longer match then, so both must be
        // cleared before Told is used.
        room->sent.erase(room->sent.begin(), found + 1);
        return values;
    }
    /// All that has gone to this player since he was last asked about, with a scan's file in it.
    std::vector<std::pair<int, NetValues>> Told(const std::string& player) {
        std::vector<std::pair<int, NetValues>> told;
        const auto read = [&] {
            // Each attempt reads the list from its beginning, so nothing is gathered twice.
            told.clear();
            for (std::size_t i = 0; i < room->sent.size(); ++i) {
                // The two lists run side by side: entry i of one is the receiver of entry i of the
                // other.
                if (room->receivers[i] == player)
                    told.push_back(room->sent[i]);
            }
            return FileIn(told) != nullptr;
        };
        EXPECT_TRUE(WaitUntil(read)) << player;
        // Also forgets what went to other players in the meantime.
        room->sent.clear();
        room->receivers.clear();
        return told;
    }
    static const NetValues* FileIn(const std::vector<std::pair<int, NetValues>>& actions) {
        // Either key can bring a scan's file. The result points into the list, which has to live
        // as long as it is used.
        const auto found = std::ranges::find_if(
            actions, [](const auto& action) { return action.first == 9000 || action.first == 9300; });
        return found == actions.end() ? nullptr : &found->second;
    }
    // Keeps the order of sending, as the view that follows a file builds on it.
    void Receive(const std::vector<std::pair<int, NetValues>>& actions, const std::string& sender) {
        for (const auto& [key, values] : actions)
            room->OnReceived(key, values, sender);
    }

    /// What a member says when he has got what came with `action`.
    void Confirm(const std::string& member, const NetValues& action) {
        // The names in the values are wrong on purpose; the host has to go by the sender that the
        // room gives. The number says which file is meant, so an answer to an older one can be
        // told apart.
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
        // Waits, as a dialogue may open some frames later, and accepts the text in any of its
        // labels.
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
        // Rounds to hundredths, so 1.234 becomes 123 and tiny differences of the camera don't make
        // two equal views differ.
        scene._VolumePreset->_CameraPositionPC = glm::round(scene._VolumePreset->_CameraPositionPC * 100.0f);
        // Joined into one text, so that a single comparison covers the scene, its preset and the
        // switch of the box.
        return ToJson(scene) + ToJson(*scene._VolumePreset) +
               (DICOMModule::Instance()->IsOn("Cutoff") ? " with its box" : "");
    }

    std::optional<ServiceRooms> serviceRooms;
    // Null until a room is opened or joined, and set anew each time, so no reference to an earlier
    // room should be kept.
    FakeRoom* room = nullptr;
    std::vector<std::pair<int, NetValues>> kept; // all that was sent and asked for
};

TEST_F(ScanRoomsTest, WhatTheHostOpensReachesAllAndHeWaitsForEach) {
    OpenRoom({{"ann"}, {"bob"}});
    Open("1", 100);
    // The others are told to wait before the file is ready.
    const auto waits = Sent(10000);
    ASSERT_TRUE(waits);
    EXPECT_EQ(*waits->at("Message").As<std::string>(), "Wait For Tutor...");
    const auto file = Sent(9000);
    ASSERT_TRUE(file);
    RunFor(0.1f);
    EXPECT_EQ(Description(), "Syncing Clients...");
    Confirm("ann", *file);
    // A second answer from ann must not count for bob.
    Confirm("ann", *file);
    // One less than the current number, so it belongs to an earlier file and is passed over.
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
    // Same name, other content: the hash has to differ, or the members would see the first
    // patient.
    EXPECT_NE(*file->at("UniqueHash").As<std::string>(), *other->at("UniqueHash").As<std::string>());
    Confirm("ann", *other);
    Confirm("bob", *other);
    // And the first one again needs no other copy.
    DICOMLibraryManager::Write(Named("1", 100), {}, UserAssetsManager::Existing::Replace, {});
    RunFor(0.5f);
    Open("1", 100);
    const auto again = Sent(9000);
    ASSERT_TRUE(again);
    // Same content as at first, so the copy in the cloud is used again.
    EXPECT_EQ(*file->at("UniqueHash").As<std::string>(), *again->at("UniqueHash").As<std::string>());

    BecomeMember();
    // A file of the same name with 300 in it. The member has to end up with the host's 100, so the
    // name can't decide what is loaded.
    Open("1", 300); // his own
    RunFor(1);
    room->sent.clear();
    room->OnReceived(9000, *again);
    const auto loaded = Sent(9400);
    ASSERT_TRUE(loaded);
    // The number goes back unchanged, as the host compares it with that of his file.
    EXPECT_EQ(*loaded->at("Number").As<std::int32_t>(), *again->at("Number").As<std::int32_t>());
    EXPECT_EQ(ShownValue(), 100);
    EXPECT_FALSE(IsCovered());
}

TEST_F(ScanRoomsTest, WhoComesLateSeesTheSameAndNobodyElseIsDisturbed) {
    OpenRoom({});
    Open("Head", 1000);
    RunFor(1);
    // From here on the host sets one thing of each kind, slices, box, colours, quality and
    // rotation, so that a part left out of the workspace shows up in Seen.
    Switch("Slicing", true);
    Cuts::Instance()->UpdateSlicePosition(SlicingPlaneAngle::Frontal, 0.1f); // its slider stays there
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
    // Clears both lists together, so that Told finds matching entries.
    room->sent.clear();
    room->receivers.clear();
    room->Come({"ann", "Ann"});
    const auto first = Told("ann");
    room->Come({"bob", "Bob"}); // gets the same file
    const auto second = Told("bob");
    const auto hashOf = [](const std::vector<std::pair<int, NetValues>>& told) {
        return *FileIn(told)->at("UniqueHash").As<std::string>();
    };
    // The file is not sent up a second time for the second arrival.
    EXPECT_EQ(hashOf(first), hashOf(second));
    RunFor(0.1f);
    EXPECT_EQ(Description(), "Syncing Clients...");
    Confirm("ann", *FileIn(first));
    // Bob came while ann was still awaited and is waited for as well.
    EXPECT_TRUE(IsCovered());
    // The number from ann's copy does for bob too, as it is the same file.
    Confirm("bob", *FileIn(first));
    EXPECT_FALSE(IsCovered());

    // Takes the list of players away and brings it back. The host must not take those in it for
    // newcomers or for people who have left.
    const std::vector<Player> players = std::exchange(room->players, {});
    room->ShowPlayers(); // the host's own line is gone for a moment
    room->players = players;
    room->ShowPlayers();

    // Who has it and lost only his line needs no file, and nobody waits for him.
    room->room.properties[RoomProperties::Away] = "ann";
    room->Go("ann");
    // The mark is there when ann goes and is gone when she returns, which tells a lost line from a
    // departure.
    room->room.properties.erase(RoomProperties::Away);
    room->Come({"ann", "Ann"});
    EXPECT_EQ(hashOf(Told("ann")), hashOf(first));
    RunFor(0.5f);
    // Ann has not answered, and still no screen may be up.
    EXPECT_FALSE(IsCovered());
    // Without the mark she counts as new when she returns, so her answer is needed again.
    room->Go("ann"); // for good
    room->Come({"ann", "Ann"});
    Confirm("ann", *FileIn(Told("ann")));
    // Told emptied the list, so an entry here would be something sent because of ann's answer.
    EXPECT_TRUE(room->receivers.empty());

    room->End(); // the host's copies go with his viewer
    // Empties the viewer, so that what is seen below can come just from the actions that ann got.
    DICOMModule::Instance()->Reset();
    Holder()._Volume->Clear();
    JoinRoom();
    Receive(first, "maria");
    EXPECT_TRUE(WaitUntil([&] { return ShownValue() != 0 && !IsCovered(); }));
    RunFor(1);
    EXPECT_EQ(Seen(), seen);
    // The sagittal plane is the current one, but the frontal slider that was set before it has to
    // arrive too.
    EXPECT_NEAR(Cuts::Instance()->SlicePlaces()->z, 0.1f, 1e-5f);
}

TEST_F(ScanRoomsTest, WhoComesLateSeesWhatTheHostsOtherDeviceHasRemovedFromTheCloud) {
    OpenRoom({{"ann"}});
    Open("Knee", 100);
    // Throws when no file comes, which ends the test here.
    const NetValues file = Sent(9000).value();
    Confirm("ann", file);
    const std::string hash = *file.at("UniqueHash").As<std::string>();
    bool isGone = false;
    // Removes the copy behind the host's back: his program still knows the hash and has to find
    // out that nothing is there.
    Scene().Routines().Start(CloudRequests::Delete(hash, [&](const auto& reply) { isGone = bool(reply); }));
    ASSERT_TRUE(WaitUntil([&] { return isGone; }));
    // Sent has shortened one of the lists, so both start anew before Told.
    room->sent.clear();
    room->receivers.clear();
    room->Come({"bob", "Bob"});
    const auto told = Told("bob");
    // Another hash shows that the scan was sent up again instead of pointing bob to the missing
    // copy.
    EXPECT_NE(*FileIn(told)->at("UniqueHash").As<std::string>(), hash);
    Confirm("bob", *FileIn(told));
    EXPECT_FALSE(IsCovered());
}

TEST_F(ScanRoomsTest, AHostWhoReturnsTakesOverWhatTheClassHasDone) {
    OpenRoom({{"ann"}});
    Open("Knee", 100);
    // What goes to the whole room has "others" as its receiver.
    const auto opened = Told("others");
    Confirm("ann", *FileIn(opened));

    // A pupil who has it, and goes on while the host is away.
    BecomeMember();
    // Rights come before the changes below, which a member could not share without them.
    room->GiveRights();
    Receive(opened, "maria");
    ASSERT_TRUE(WaitUntil([&] { return ShownValue() == 100 && !IsCovered(); }));
    RunFor(10); // in which he might still hear what the room shows
    Switch("Slicing", true);
    Cuts::Instance()->UpdateSlicePosition(SlicingPlaneAngle::Sagittal, 0.2f);
    DICOMShaderManager::Instance()->ChangeVolumeQuality(700);
    const std::string seen = Seen();
    room->sent.clear();
    room->receivers.clear();
    const auto ask = RoomActions::WorkspaceMissed.Named("maria");
    // The returning host asks what he has missed, and the answer goes to him alone. It is kept for
    // both returns below.
    room->OnReceived(RoomActions::WorkspaceMissed.Key(), ask, "maria");
    const auto answer = Told("maria");

    // Plays one return, from joining to the end of the room, so it can run twice. With the HostId
    // set to this program, it joins as the host and not as a member.
    const auto comeBack = [&] {
        RoomInfo lesson = FakeRoom::Described("Lesson");
        lesson.properties[RoomProperties::HostId] = FakeRoom::Self;
        room = &FakeRoom::Reach({lesson});
        NetworkManager::Instance()->JoinRoom(lesson, "");
        room->Answer();
        RunFor(0.1f);
        // The host asks the class first and doesn't send his own state, which may be older.
        EXPECT_EQ(room->sent.back().first, RoomActions::WorkspaceMissed.Key());
        room->sent.clear();
        room->receivers.clear();
        Receive(answer, "maria");
        ASSERT_TRUE(WaitUntil([&] { return ShownValue() == 100 && !IsCovered(); }));
        RunFor(1);
        EXPECT_EQ(Seen(), seen);
        // The host has just loaded the scan, but must not hand it out as if he had opened it.
        EXPECT_EQ(room->sent.size(), 0u) << "the others have it already";
        room->End();
    };
    room->End();
    DICOMModule::Instance()->Reset(); // he has lost only his line, and sees what was there before
    RunFor(1);
    comeBack();
    ExitToLobby();
    // The second return is made by another user in a fresh viewer, so nothing in memory can help.
    ChangeUser("host@example.org");
    EnterViewer(); // his program has begun anew
    comeBack();
}

TEST_F(ScanRoomsTest, WhoEntersWhenAHostReturnsSeesWhatTheClassHasDone) {
    OpenRoom({});
    Open("Knee", 100);
    RunFor(1);
    DICOMShaderManager::Instance()->ChangeVolumeQuality(700);
    room->receivers.clear();
    room->sent.clear();
    room->Come({.userId = "ann", .mayAct = true});
    // Ann's answer holds the quality 700, which differs from what the host sets next.
    auto answer = Told("ann"); // as she gives it later
    Confirm("ann", *FileIn(answer));
    // The host's own state is now 300, so the value that bob gets shows whose state he was given.
    DICOMShaderManager::Instance()->ChangeVolumeQuality(300);

    // Beside all that the host has sent himself, one action of ann's is named, by which he can
    // tell on his return that something has passed him by.
    room->passed = {{{FakeRoom::Self, room->actionsSent}, {"ann", 1}}, true};
    room->Come({"bob", "Bob"}); // before the host knows that he has missed something
    room->OnReturned();
    RunFor(0.1f);
    // The answer was recorded earlier, so it is brought up to what the host knows now; otherwise
    // it would count as older than his own changes.
    std::ranges::find(answer, 5300, &std::pair<int, NetValues>::first)->second["Known"] =
        NetworkManager::Instance()->KnownActions();
    Receive(answer, "ann");
    const auto densityIn = [](const std::vector<std::pair<int, NetValues>>& workspace) {
        // The preset is in the last action, which comes after the file.
        return workspace.back().second.at("DicomPreset").As<DICOMVolumePreset>()->_Density;
    };
    EXPECT_EQ(densityIn(Told("bob")), 700);
}

TEST_F(ScanRoomsTest, AHostWhoReturnsNeedsNotWaitForWhoHasGotTheScanFromAnother) {
    OpenRoom({});
    Open("Knee", 100);
    RunFor(1);
    room->Come({"ann", "Ann"});
    const auto answer = Told("ann");
    BecomeMember();
    // First another member passes the scan on, then the host sends it. The second time it is shown
    // already, and the answer has to come all the same, or the host would go on waiting.
    for (const char* sender : {"ann", "maria"}) {
        // Otherwise the answer from the first round would do for the second.
        room->sent.clear();
        for (const auto& [key, values] : answer)
            room->Hear(
                *Wire::ToMessage({.key = key, .values = values, .to = FakeRoom::Self, .sender = sender}));
        EXPECT_TRUE(Sent(9400)) << sender;
        EXPECT_EQ(ShownValue(), 100);
        EXPECT_FALSE(IsCovered());
    }
}

TEST_F(ScanRoomsTest, AHostWhomNobodyAnswersGoesOnWithWhatTheRoomShowed) {
    // Unlike the return in the test above, this one leaves the room open for the checks that
    // follow.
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
    // Gives the room time to take over the view, which is all that is left once the host has gone.
    RunFor(3);
    const std::string seen = Seen();
    room->End();
    ExitToLobby();
    EnterViewer();
    // Makes sure that the scan seen later comes from the return and was not simply left over.
    EXPECT_EQ(ShownValue(), 0);

    comeBack();
    // Nobody answers the host, so he goes on by himself and sends the scan out again.
    const auto again = Sent(9000);
    ASSERT_TRUE(again);
    // The copy that is already in the cloud, not a new one.
    EXPECT_EQ(*again->at("UniqueHash").As<std::string>(), *file->at("UniqueHash").As<std::string>());
    EXPECT_TRUE(*again->at("IsForOthers").As<bool>()) << "nobody else loads it again";
    EXPECT_EQ(ShownValue(), 100);
    // Maria is the player in the room that the fake describes, and the host waits for her.
    Confirm("maria", *again);
    EXPECT_EQ(Seen(), seen);
    EXPECT_FALSE(IsCovered());

    // A new room begins with nothing, whatever it's called.
    room->End();
    ExitToLobby();
    EnterViewer();
    // Has the same name as the room before but is created and not returned to.
    OpenRoom({{"ann"}});
    RunFor(3);
    EXPECT_EQ(ShownValue(), 0);
}

TEST_F(ScanRoomsTest, NoScreenStaysWhenSomebodyLeaves) {
    OpenRoom({{"ann"}, {"bob"}});
    Open("Knee", 100);
    ASSERT_TRUE(Sent(10000));
    // She must not be awaited for a file that is sent after she has gone.
    room->Go("ann"); // while it is sent
    const auto file = Sent(9000);
    ASSERT_TRUE(file);
    RunFor(0.1f);
    EXPECT_TRUE(IsCovered());
    // The last one who was awaited leaves, so the screen goes and a dialogue says why.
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
    // Ann has answered, so with bob gone nobody is awaited any more, and the host's view has to
    // come out.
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
    // The room is lost without any notice of leaving, and the screen must not outlast it.
    room->inRoom = false;
    RunFor(0.1f);
    EXPECT_FALSE(IsCovered());
}

TEST_F(ScanRoomsTest, AMemberGoesOnAfterAnyFailure) {
    OpenRoom({{"ann"}});
    Open("Knee", 100);
    const NetValues file = Sent(9000).value();
    std::optional<CloudFileTaskData> damaged;
    // A file of the right kind whose content is no volume. It is really sent to the cloud, so
    // downloading works and reading fails.
    UserAssetsManager::Instance()->AddLocalAssetFile(
        "Damaged", "dicom_file", {[](const auto& take) { return take("no volume"); }, "{}", {}},
        [&](const AssetFileTaskData& saved) {
            UserAssetsManager::Instance()->AddCloudFile(
                *saved._AssetFile, [&](const CloudFileTaskData& sent) { damaged = sent; });
        });
    ASSERT_TRUE(WaitUntil([&] { return damaged && damaged->_FileData; }));
    BecomeMember();
    const auto with = [&](const std::string& hash, int number) {
        // Copies the genuine message and changes just the hash and the number, so a refusal comes
        // from one of these.
        NetValues values = file;
        values["UniqueHash"] = hash;
        values["Number"] = number;
        return values;
    };
    // One hash that the cloud doesn't have and one whose file can't be read, each with its own
    // message.
    const struct {
        std::string hash;
        const char* message;
    } cases[] = {{"0123456789abcdef", "QX0370"}, {damaged->_FileData->unique_hash, "QX0346"}};
    int number = 10;
    for (const auto& [hash, message] : cases) {
        for (const int key : {9000, 9300}) {
            // The number rises from 11 to 14, so no case can be taken for a repetition of the one
            // before.
            room->OnReceived(key, with(hash, ++number));
            EXPECT_TRUE(IsCovered());
            EXPECT_TRUE(Reads(Languages::Translated(message))) << key;
            // The member answers after a failure as well; the host would otherwise wait for him
            // without end.
            const auto loaded = Sent(9400);
            ASSERT_TRUE(loaded);
            EXPECT_EQ(*loaded->at("Number").As<std::int32_t>(), number);
            EXPECT_FALSE(IsCovered());
            Answer("Ok");
        }
    }
    // A path instead of a hash starts no loading, so the screen doesn't even appear.
    room->OnReceived(9000, with("../../secret", 1));
    EXPECT_FALSE(IsCovered());

    // The newest counts, and what comes meanwhile belongs to it.
    room->OnReceived(9000, with(cases[1].hash, 20));
    room->OnReceived(9000, file);
    // Arrives while the scan is still loading. It has to be kept and applied afterwards, or the
    // member would lack the slice.
    room->OnReceived(8700, {{"SlicingPlaneAxis", 1}, {"PositionValue", 0.2f}});
    ASSERT_TRUE(Sent(9400));
    // The damaged file that was asked for first must not have the last word.
    EXPECT_EQ(ShownValue(), 100);
    EXPECT_FALSE(IsCovered());
    EXPECT_TRUE(WaitUntil([&] { return View()._SlicingEnabled; }));

    room->OnReceived(10000, {{"LoadScreenEnabled", true}, {"Message", "Wait For Tutor..."}});
    EXPECT_TRUE(IsCovered());
    room->Go("maria");
    EXPECT_TRUE(Reads("Tutor Disconnected"));
    EXPECT_FALSE(IsCovered());
    // The return takes the message away by itself, without a click.
    room->Come({"maria", "Maria"});
    EXPECT_FALSE(DialogueUIManager::Instance()->IsPanelActive()) << "he is back";

    const Handle<Button> wayOut = Scene().Find("LoadingScreen/LoadingView/WayOut")->Get<Button>();
    // The screen is asked for again while it is up, and that must not hide the button or put it
    // off each time.
    for (int i = 0; i < 3; ++i) {
        room->OnReceived(10000, {{"LoadScreenEnabled", true}, {"Message", "Wait For Tutor..."}});
        EXPECT_TRUE(wayOut->Object().IsActive()) << "nobody can be kept in a room";
        RunFor(1);
    }
    wayOut->Click();
    RunFor(0.1f);
    EXPECT_FALSE(IsCovered());
    // The way out of a member's screen leads out of the room, while a host who uses it goes on
    // with his lesson.
    EXPECT_FALSE(room->inRoom);
}

TEST_F(ScanRoomsTest, ALookIsSharedByWhoeverMay) {
    OpenRoom({{"ann"}});
    Open("Knee", 100);
    Confirm("ann", Sent(9000).value());
    // Takes the first 9100 out of the list, so the next one found is from loading the look.
    ASSERT_TRUE(Sent(9100)) << "the host's view of it";
    DICOMShaderManager::Instance()->ChangeVolumeQuality(300);
    std::optional<AssetFile> look;
    DICOMScenesManager::Instance()->SavePresetFile(
        "Soft", {}, [&](const AssetFileTaskData& saved) { look = saved._AssetFile; });
    ASSERT_TRUE(WaitUntil([&] { return look.has_value(); }));
    // Opening a saved look shares it with the room, without any further step.
    DICOMScenesManager::Instance()->LoadPresetFile(*look);
    const auto shared = Sent(9100);
    ASSERT_TRUE(shared);
    EXPECT_FALSE(*shared->at("IsRestorePreset").As<bool>());

    // Takes the quality away from 300, so that finding it again proves that the received look was
    // applied.
    DICOMShaderManager::Instance()->ResetSettings();
    room->sent.clear();
    room->OnReceived(9100, *shared); // from a member with rights
    RunFor(0.5f);
    EXPECT_EQ(Holder()._GlobalInfo->_VolumePreset->_Density, 300);
    // A look that is received and sent on would go round between the members.
    EXPECT_TRUE(room->sent.empty()) << "nothing is sent back";
}
