/*
 * Checks how actions are shared between the players of a room: who may act, what is sent and to
 * whom, what is kept for later, and how an incoming message finds its receiver. A message is a key
 * with named values; the key divided by 100 picks the receiver from a global list. While a message
 * is replayed, whatever follows from it must not be sent again, or it would travel back and forth.
 * The fake room records what goes out and can hand in messages as if another player had sent them.
 */
#include "multiuser/bus/NetworkManager.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Tasks.h"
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

    // The function is taken by value, so it lives in the coroutine's frame. A reference could
    // dangle, since the caller's lambda may be gone by the next frame.
    static Routine Later(std::function<void()> act) {
        co_await NextFrame();
        act();
    }
    // Throws if the message has no "Order", and requires it to be a 32-bit integer.
    static int Order(const NetValues& values) { return *values.at("Order").As<std::int32_t>(); }

    Handle<NetworkManager> manager;
};

} // namespace

// Outside a room everybody may act; inside, only the host or a player with privileges. A lock or a
// running load forbids it in either case.
TEST_F(NetworkManagerTest, WhoMayAct) {
    // Each condition has its own bit, so a failure prints the whole case: 21 is Room, Privileged
    // and Loading.
    enum : unsigned { Room = 1, Host = 2, Privileged = 4, Lock = 8, Loading = 16 };
    const struct {
        unsigned given;
        bool may;
    } cases[] = {
        {0, true},
        {Lock, false},
        {Loading, false},
        {Room, false},
        {Room | Host, true},
        {Room | Host | Lock, false},
        {Room | Privileged, true},
        {Room | Privileged | Loading, false},
    };
    FakeRoom& room = FakeRoom::Enter();
    bool loading = false;
    // Takes the variable by reference, so each check sees the value of the current case.
    manager->WatchLoading(*manager, [&] { return loading; });
    for (const auto& [given, may] : cases) {
        room.inRoom = given & Room;
        loading = given & Loading;
        RoomState& state = NetworkManager::State();
        state.isTrueMaster = given & Host;
        state.ClientWithPrivileges = given & Privileged;
        // Declared inside the loop so that the lock ends with its case and doesn't reach into the
        // next one.
        std::optional<LockNet> lock;
        if (given & Lock)
            lock.emplace();
        EXPECT_EQ(manager->CheckNet(), may) << given;
    }
}

TEST_F(NetworkManagerTest, AloneNothingIsSentOrKeptAndTheOrderStillCounts) {
    EXPECT_TRUE(ShareValues(900, {{"PartID", "N0100001"}}));
    EXPECT_TRUE(ShareValues(4400, {{"Status", true}}));
    // The two calls above have used 1 and 2, although nothing was sent.
    EXPECT_EQ(NetworkManager::IncStateCounter(), 3);
    EXPECT_TRUE(manager->SortStates().empty());
    EXPECT_TRUE(manager->IsAloneOrMasterClient());
}

// The order runs on across all sends, also those to a single player. A later value for a key
// replaces the former one and moves it to the end: 4400 was sent first and fourth, so the kept
// keys are 5300, 900, 4400.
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

    // After leaving, sharing still works locally but sends nothing, so the count stays at four.
    manager->LeaveRoom();
    ShareValues(4400, {{"Status", true}});
    EXPECT_EQ(room.sent.size(), 4u);
}

// Each case is a way in which a replayed action can cause another one, at once or some frames
// later. None of these may be sent, while the user's own actions during the same time must be.
TEST_F(NetworkManagerTest, WhatFollowsFromAReplayIsNotSentBackAndWhatTheUserDoesMeanwhileIs) {
    const auto share = [] { ShareValues(500, {}); };
    const struct {
        const char* what;
        std::function<void()> follows;
    } cases[] = {
        {"at once, and more than once",
         [&] {
             share();
             share();
         }},
        {"in a routine", [&] { Scene().Routines().Start(Later(share)); }},
        {"in one that a routine starts",
         [&] { Scene().Routines().Start(Later([&] { Scene().Routines().Start(Later(share)); })); }},
        {"behind a task", [&] { runtime->Tasks().Run([] {}, [&](std::exception_ptr) { share(); }); }},
    };
    FakeRoom& room = FakeRoom::EnterAsMaster();
    for (const auto& [what, follows] : cases) {
        int replayed = 0;
        // Entry 63 receives the key 6300 that is handed in below.
        AllStateactions::ONetList()[63] = [&](const NetValues&) {
            ++replayed;
            follows();
        };
        // Started before the replay and acting a frame later, so it must not be taken for a
        // consequence of it.
        Running own = Scene().Routines().Start(Later(share));
        room.OnReceived(6300, {{"Order", 1}});
        share();
        // Enough frames for a routine that starts a second one; the half second further down gives
        // the background task its time.
        for (int frame = 0; frame < 10; ++frame)
            Frame();
        runtime->Tasks().Run([] {});
        RunFor(0.5f);
        EXPECT_EQ(replayed, 1) << what;
        // Two is the user's routine plus his direct call. The exchange also empties the record for
        // the next case.
        EXPECT_EQ(std::exchange(room.sent, {}).size(), 2u) << what << ": the user's own, at once and later";
    }
}

// 9400 and 9499 both reach entry 94. The key 10100 would need entry 101, beyond those filled here,
// and -1 must be turned away before the division, which would round it to entry 0.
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
    // As host the player may act, so the last check can only fail if the replay that threw has
    // left something locked.
    room.master = NetworkManager::State().isTrueMaster = true;
    room.OnReceived(500, {});
    EXPECT_EQ(TakeErrors().size(), 1u);
    Frame();
    Frame();
    EXPECT_TRUE(manager->CheckNet());
}

// The receiver is called only if each named value is there, has the right kind and is usable.
// Values it doesn't ask for, such as "Order" in the first case, do no harm.
TEST_F(NetworkManagerTest, AReceiverGetsWhatItAsksForOrNothing) {
    // A number that isn't one must not reach a position; comparing it would give false each time.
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
    // The binding belongs to the owner object and ends when that is destroyed, as the last lines
    // check.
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

// Several actions can share one receiver. A fixed pair of name and value, such as "Function" with
// 0, tells which is meant, and at most one of them runs.
TEST_F(NetworkManagerTest, AReceiverOfSeveralThingsIsToldWhichOneIsMeant) {
    using Text = std::optional<std::string>;
    constexpr auto receiver = AllStateactions::SetDicomCutOff;
    // The second argument is optional: it may be empty, but a value of another kind still turns
    // the whole message away.
    const RoomAction<float, Text> size{receiver, {"Size", "Why"}, {"Function", 0}};
    const RoomAction<> reset{receiver, {}, {"Function", 1}}, clear{receiver, {}, {"isClear", true}};
    FakeRoom& room = FakeRoom::EnterAsMaster();
    SceneObject &first = Scene().Create("First"), &second = Scene().Create("Second");
    std::string done;
    // Returns what has run and empties the record, so each expectation sees only its own message.
    const auto received = [&](const NetValues& values) {
        room.OnReceived(8800, values);
        return std::exchange(done, "");
    };
    FollowAction(first, size, [&](float value, const Text& why) {
        done += "size " + std::to_string(int(value)) + why.value_or("");
    });
    FollowAction(second, reset, [&] { done += "old"; });
    // Following the same action again from the same owner replaces the first binding, so "old"
    // must not show up in any result.
    FollowAction(second, reset, [&] { done += "reset"; });
    FollowAction(second, clear, [&] { done += "clear"; });

    EXPECT_EQ(received(size.Named(2, {})), "size 2");
    EXPECT_EQ(received(size.Named(2, " at last")), "size 2 at last");
    EXPECT_EQ(received({{"Function", 0}, {"Size", 2.0f}, {"Why", 7}}), "") << "another kind";
    EXPECT_EQ(received(reset.Named()), "reset");
    EXPECT_EQ(received(clear.Named()), "clear");
    EXPECT_EQ(received({{"isClear", false}}), "");
    EXPECT_EQ(received({{"Function", 2}}), "");
    // Only the actions bound to this object end; the one bound to the first object goes on.
    second.Destroy();
    EXPECT_EQ(received(reset.Named()), "");
    EXPECT_EQ(received(size.Named(3, {})), "size 3");
}

// The lock is released by its destructor while the exception unwinds the stack. A lock and unlock
// written as two calls would stay locked here.
TEST_F(NetworkManagerTest, ARebuildThatFailsHalfWayLocksNothing) {
    const auto reset = [] {
        const LockNet lock;
        throw std::runtime_error("on purpose");
    };
    EXPECT_ANY_THROW(reset());
    EXPECT_TRUE(manager->CheckNet());
}

// Uses the plain scene fixture, because the other one already creates the authored manager. Asking
// for the instance first creates a bare one, which the template's manager then replaces.
TEST_F(SceneTest, TheRoomManagerOfTheTemplateTakesThePlaceOfABareOne) {
    RegisterRoomComponents();
    const Handle<NetworkManager> bare = NetworkManager::Instance();
    int joined = 0;
    // Added to the bare manager but raised on its successor, so listeners have to move over with
    // the replacement.
    bare->_OnJoinedRoom.Add([&] { ++joined; });
    const Template authored = runtime->Assets().Template("NetworkManager");
    const auto manager = authored.Instantiate<NetworkManager>(Scene());
    EXPECT_FALSE(bare);
    EXPECT_EQ(NetworkManager::Instance(), manager);
    // Once an authored manager is in place, a further one doesn't stay.
    EXPECT_FALSE(authored.Instantiate<NetworkManager>(Scene()));
    manager->_OnJoinedRoom();
    EXPECT_EQ(joined, 1);
}

TEST_F(NetworkManagerTest, TheQueueDoesNotWaitForTheConnection) {
    using Brantor::Scheduling::Coroutines::CoroutineInvoker;
    FakeRoom& room = FakeRoom::Enter();
    bool ended = false;
    // The second entry runs only when the first has finished. It must do so within one frame,
    // before the connection exists, or starting up would hang on a slow or absent service.
    Add<CoroutineInvoker>("CoroutineInvoker")->EnlistSequenceFeature({manager->InitializeFeature(), [&] {
                                                                          ended = true;
                                                                      }});
    Frame();
    EXPECT_TRUE(ended && !room.connected);
    RunFor(2.5f);
    EXPECT_TRUE(room.connected);
}

// The message claims the id 3 but was sent by 7. The sender's id replaces the one in the values
// before the receiver sees them.
TEST_F(NetworkManagerTest, NobodyShowsAnAvatarInAnothersName) {
    FakeRoom& room = FakeRoom::Enter();
    std::string shown;
    AllStateactions::Bind(*manager, AllStateactions::SetSpawnAvatarFromNet, [&](const NetValues& values) {
        shown = *AllStateactions::Find<std::string>(values, "UserID");
    });
    room.OnReceived(7700, {{"UserID", "3"}, {"AvatarVisible", true}}, "7");
    EXPECT_EQ(shown, "7");
}
