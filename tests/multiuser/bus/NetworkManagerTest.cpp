#include "multiuser/bus/NetworkManager.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/files/Assets.h"
#include "multiuser/Components.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/SceneTest.h"
#include "tests/multiuser/FakeRoom.h"

#include <limits>
#include <stdexcept>

using namespace Engine;

namespace {

class NetworkManagerTest : public SceneTest {
protected:
    NetworkManagerTest() {
        RegisterRoomComponents();
        manager = runtime->Assets().Template("NetworkManager").Instantiate<NetworkManager>(Scene());
    }

    static int Order(const NetValues& values) { return *values.at("Order").As<std::int32_t>(); }

    Handle<NetworkManager> manager;
};

} // namespace

TEST_F(NetworkManagerTest, WhoMayAct) {
    enum : unsigned { Room = 1, Host = 2, Privileged = 4, Echo = 8, Lock = 16, Loading = 32, NoChange = 64 };
    const struct {
        unsigned given;
        bool may, echoAfterwards;
    } cases[] = {
        {0, true, false},
        {NoChange, true, false},
        {Echo, false, false},
        {Echo | NoChange, false, true},
        {Lock, false, false},
        {Loading, false, false},
        {Room, false, false},
        {Room | Echo, false, true},
        {Room | Host, true, false},
        {Room | Host | Echo, false, false},
        {Room | Host | Echo | Lock, false, false},
        {Room | Host | Lock, false, false},
        {Room | Privileged, true, false},
        {Room | Privileged | Echo | NoChange, false, true},
        {Room | Privileged | Loading, false, false},
    };
    FakeRoom& room = FakeRoom::Enter();
    bool loading = false;
    manager->WatchLoading(*manager, [&] { return loading; });
    for (const auto& [given, may, echoAfterwards] : cases) {
        room.inRoom = given & Room;
        loading = given & Loading;
        RoomState& state = NetworkManager::State();
        state.isTrueMaster = given & Host;
        state.ClientWithPrivileges = given & Privileged;
        state.SentFromNet = given & Echo;
        std::optional<LockNet> lock;
        if (given & Lock)
            lock.emplace();
        EXPECT_EQ(manager->CheckNet(given & NoChange), may) << given;
        EXPECT_EQ(state.SentFromNet, echoAfterwards) << given;
    }
}

TEST_F(NetworkManagerTest, AloneNothingIsSentOrKeptAndTheOrderStillCounts) {
    EXPECT_TRUE(ShareValues(900, {{"PartID", "N0100001"}}));
    EXPECT_TRUE(ShareValues(4400, {{"Status", true}}));
    EXPECT_EQ(NetworkManager::IncStateCounter(), 3);
    EXPECT_TRUE(manager->SortStates().empty());
    EXPECT_TRUE(manager->IsAloneOrMasterClient());
}

TEST_F(NetworkManagerTest, InARoomAnActionReachesTheOthersOrOneOfThem) {
    FakeRoom& room = FakeRoom::Enter();
    NetworkManager::State().isTrueMaster = true;
    const Player joiner{"7", "Ann"};
    ShareValues(4400, {{"Status", true}});
    SendAction(5300, {{"Pose", nullptr}}, &joiner);
    ShareValues(900, {{"PartID", "N0100001"}});
    ShareValues(4400, {{"Status", false}});
    room.OnReceived(5301, {{"Scene", std::string(1'000'000, 's')}}); // isn't kept

    EXPECT_EQ(room.receivers, (std::vector<std::string>{"others", "7", "others", "others"}));
    EXPECT_EQ(*room.sent[0].second.at("Status").As<bool>(), true);
    EXPECT_EQ(Order(room.sent[3].second), 4);
    std::vector<int> keys; // each once, with its last values
    for (const auto& [key, values] : manager->SortStates())
        keys.push_back(key);
    EXPECT_EQ(keys, (std::vector<int>{5300, 900, 4400}));

    manager->LeaveRoom();
    ShareValues(4400, {{"Status", true}});
    EXPECT_EQ(room.sent.size(), 4u);
}

TEST_F(NetworkManagerTest, WhatIsReplayedIsNotSentBackAndTheUsersNextChangeIs) {
    const struct {
        const char* what;
        int key;
        int asksInside;    // how often the replay asks at once
        int asksNextFrame; // and a frame later
        int sentBack;
    } cases[] = {
        {"a switch that turns others off", 6300, 3, 0, 0},
        {"one that asks a frame later", 500, 0, 1, 0},
        {"one that never asks", 500, 0, 0, 0},
        {"poses ask nothing and leave no mark", 7600, 0, 1, 1},
        {"neither does who is seen", 7700, 0, 1, 1},
    };
    for (const auto& each : cases) {
        FakeRoom& room = FakeRoom::Enter();
        room.master = true;
        NetworkManager::State() = {.isTrueMaster = true};
        AllStateactions::ONetList()[std::size_t(each.key / 100)] = [&](const NetValues&) {
            for (int i = 0; i < each.asksInside; ++i)
                ShareValues(each.key, {});
        };
        room.OnReceived(each.key, {{"Order", 1}});
        Frame();
        for (int i = 0; i < each.asksNextFrame; ++i)
            ShareValues(each.key, {});
        EXPECT_EQ(int(room.sent.size()), each.sentBack) << each.what;
        Frame();
        ShareValues(each.key, {});
        EXPECT_EQ(int(room.sent.size()), each.sentBack + 1) << each.what;
    }
}

TEST_F(NetworkManagerTest, EachHundredOfKeysHasItsReceiver) {
    FakeRoom& room = FakeRoom::Enter();
    std::vector<int> reached;
    for (int i = 0; i < 101; ++i)
        AllStateactions::ONetList()[std::size_t(i)] = [&reached, i](const NetValues&) {
            reached.push_back(i);
        };
    for (const int key : {0, 11, 9400, 9499, 10000, 10099, 10100, -1})
        room.OnReceived(key, {});
    EXPECT_EQ(reached, (std::vector<int>{0, 0, 94, 94, 100, 100}));

    AllStateactions::ONetList()[5] = [](const NetValues&) { throw std::runtime_error("on purpose"); };
    room.master = NetworkManager::State().isTrueMaster = true;
    room.OnReceived(500, {});
    EXPECT_EQ(TakeErrors().size(), 1u);
    Frame();
    Frame();
    EXPECT_TRUE(manager->CheckNet(false));
}

TEST_F(NetworkManagerTest, WhatAReplayLeadsToLaterIsNotSentEither) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Action<> later;
    const auto change = [&] {
        later = manager->WithoutEcho([&] {
            later = manager->WithoutEcho([&] { ShareValues(900, {}); });
            ShareValues(900, {});
        });
    };
    const auto finish = [&] {
        for (int step = 0; step < 2; ++step) {
            RunFor(1);
            const Action<> due = later;
            due();
        }
        return std::exchange(room.sent, {}).size();
    };
    AllStateactions::Bind(*manager, AllStateactions::SetSystem, [&](const NetValues&) { change(); });
    room.OnReceived(301, {});
    EXPECT_EQ(finish(), 0u);
    change();
    EXPECT_EQ(finish(), 2u) << "the user's own";
}

TEST_F(NetworkManagerTest, AReceiverGetsWhatItAsksForOrNothing) {
    const float none = std::numeric_limits<float>::quiet_NaN();
    const Quaternion turn(1, 0, 0, 0);
    const struct {
        const char* what;
        NetValues values;
        bool isTaken;
    } cases[] = {
        {"all", {{"Id", "N01"}, {"Place", Vector3(1)}, {"Turn", turn}, {"Order", 1}}, true},
        {"none", {}, false},
        {"one is missing", {{"Id", "N01"}, {"Place", Vector3(1)}}, false},
        {"another name", {{"id", "N01"}, {"Place", Vector3(1)}, {"Turn", turn}}, false},
        {"another kind", {{"Id", 1}, {"Place", Vector3(1)}, {"Turn", turn}}, false},
        {"nothing", {{"Id", nullptr}, {"Place", Vector3(1)}, {"Turn", turn}}, false},
        {"no number", {{"Id", "N01"}, {"Place", Vector3(0, none, 0)}, {"Turn", turn}}, false},
        {"no rotation", {{"Id", "N01"}, {"Place", Vector3(1)}, {"Turn", Quaternion(0, 0, 0, 0)}}, false},
        {"an endless one",
         {{"Id", "N01"}, {"Place", Vector3(1)}, {"Turn", Quaternion(1e30f, 0, 0, 0)}},
         false},
    };
    FakeRoom& room = FakeRoom::Enter();
    SceneObject& owner = Scene().Create("Owner");
    int taken = 0;
    const RoomAction<std::string, Vector3, Quaternion> drag{AllStateactions::SetDrag,
                                                            {"Id", "Place", "Turn"}};
    FollowAction(owner, drag, [&](const std::string& id, const Vector3& place, const Quaternion&) {
        EXPECT_EQ(id, "N01");
        EXPECT_EQ(place, Vector3(1));
        ++taken;
    });
    for (const auto& [what, values, isTaken] : cases) {
        room.OnReceived(7400, values);
        EXPECT_EQ(std::exchange(taken, 0), int(isTaken)) << what;
    }
    owner.Destroy();
    room.OnReceived(7400, cases[0].values);
    EXPECT_EQ(taken, 0) << "gone with its owner";
}

TEST_F(NetworkManagerTest, AReceiverOfSeveralThingsIsToldWhichOneIsMeant) {
    using Text = std::optional<std::string>;
    constexpr auto receiver = AllStateactions::SetDicomCutOff;
    const RoomAction<float, Text> size{receiver, {"Size", "Why"}, {"Function", 0}};
    const RoomAction<> reset{receiver, {}, {"Function", 1}}, clear{receiver, {}, {"isClear", true}};
    FakeRoom& room = FakeRoom::EnterAsMaster();
    SceneObject &first = Scene().Create("First"), &second = Scene().Create("Second");
    std::string done;
    const auto received = [&](const NetValues& values) {
        room.OnReceived(8800, values);
        return std::exchange(done, "");
    };
    FollowAction(first, size, [&](float value, const Text& why) {
        done += "size " + std::to_string(int(value)) + why.value_or("");
    });
    FollowAction(second, reset, [&] { done += "old"; });
    FollowAction(second, reset, [&] { done += "reset"; });
    FollowAction(second, clear, [&] { done += "clear"; });

    EXPECT_EQ(received(size.Named(2, {})), "size 2");
    EXPECT_EQ(received(size.Named(2, " at last")), "size 2 at last");
    EXPECT_EQ(received({{"Function", 0}, {"Size", 2.0f}, {"Why", 7}}), "") << "another kind";
    EXPECT_EQ(received(reset.Named()), "reset");
    EXPECT_EQ(received(clear.Named()), "clear");
    EXPECT_EQ(received({{"isClear", false}}), "");
    EXPECT_EQ(received({{"Function", 2}}), "");
    second.Destroy();
    EXPECT_EQ(received(reset.Named()), "");
    EXPECT_EQ(received(size.Named(3, {})), "size 3");
}

TEST_F(NetworkManagerTest, ARebuildThatFailsHalfWayLocksNothing) {
    const auto reset = [] {
        const LockNet lock;
        throw std::runtime_error("on purpose");
    };
    EXPECT_ANY_THROW(reset());
    EXPECT_TRUE(manager->CheckNet(true));
}

TEST_F(SceneTest, TheRoomManagerOfTheTemplateTakesThePlaceOfABareOne) {
    RegisterRoomComponents();
    const Handle<NetworkManager> bare = NetworkManager::Instance();
    int joined = 0;
    bare->_OnJoinedRoom.Add([&] { ++joined; });
    const Template authored = runtime->Assets().Template("NetworkManager");
    const auto manager = authored.Instantiate<NetworkManager>(Scene());
    EXPECT_FALSE(bare);
    EXPECT_EQ(NetworkManager::Instance(), manager);
    EXPECT_FALSE(authored.Instantiate<NetworkManager>(Scene()));
    manager->_OnJoinedRoom();
    EXPECT_EQ(joined, 1);
}

TEST_F(NetworkManagerTest, TheQueueDoesNotWaitForTheConnection) {
    using Brantor::Scheduling::Coroutines::CoroutineInvoker;
    FakeRoom& room = FakeRoom::Enter();
    bool ended = false;
    Add<CoroutineInvoker>("CoroutineInvoker")->EnlistSequenceFeature({manager->InitializeFeature(), [&] {
                                                                          ended = true;
                                                                      }});
    Frame();
    EXPECT_TRUE(ended && !room.connected);
    RunFor(2.5f);
    EXPECT_TRUE(room.connected);
}

TEST_F(NetworkManagerTest, NobodyShowsAnAvatarInAnothersName) {
    FakeRoom& room = FakeRoom::Enter();
    std::string shown;
    AllStateactions::Bind(*manager, AllStateactions::SetSpawnAvatarFromNet, [&](const NetValues& values) {
        shown = *AllStateactions::Find<std::string>(values, "UserID");
    });
    room.OnReceived(7700, {{"UserID", "3"}, {"AvatarVisible", true}}, "7");
    EXPECT_EQ(shown, "7");
}
