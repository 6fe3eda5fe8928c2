/*
 * Lets several programs in one process meet in the rooms of a RoomService and checks what they
 * hear of joining, refusals, rights, lost connections, ending servers and voices. A Program writes
 * events as words into one string, which Hears compares and empties. Answers take real time, so
 * tests wait for them with WaitUntil and pass longer spans with RunFor. Tests that need a full
 * room call Open for each program and then Gather, which fixes the order of the players.
 */
#include "multiuser/rooms/ServiceRooms.h"

#include "accounts/web/ServiceAddresses.h"
#include "multiuser/voice/VoiceLine.h"
#include "service/Database.h"
#include "tests/NatsServer.h"
#include "tests/RoomService.h"
#include "tests/ServiceTest.h"
#include "tests/VoiceSample.h"

#include <algorithm>
#include <deque>

#include <arpa/inet.h>
#include <sys/socket.h>

using namespace Engine;
using Wire::Refusal;

namespace {

/// A program's way into rooms, and what it has heard there.
struct Program {
    // The handlers are in place before Connect, so no event is lost. They hold this, so a Program
    // must stay where it is in memory.
    Program() {
        rooms.OnJoined.Add([this] { heard += "joined "; });
        rooms.OnRefused.Add([this](Refusal why) { heard += std::string(NameOf(why)) + " "; });
        rooms.OnPlayerEntered.Add([this](const Player& player) { heard += "+" + player.name + " "; });
        rooms.OnPlayerLeft.Add([this](const Player& player) { heard += "-" + player.name + " "; });
        rooms.OnReturned.Add([this] { heard += "returned "; });
        rooms.OnEnded.Add([this](Refusal why) { heard += "ended: " + std::string(NameOf(why)) + " "; });
        rooms.OnReceived.Add(
            [this](const Wire::ActionFrame& action) { heard += std::to_string(action.key) + " "; });
        rooms.OnTaken.Add([this](int actions) { taken = actions; });
        rooms.Connect();
    }
    // Declared before the rooms so that it outlives them, as their handlers write into it.
    std::string heard;
    int taken = -1;
    ServiceRooms rooms;
};

class ServiceRoomsTest : public ServiceTest {
protected:
    // The account has to be set before Open, which waits for the connection.
    ServiceRoomsTest() {
        Services().Find(service->Address(), "");
        Services().SetAccount("user@example.org", "");
    }

    Program& Open(const std::string& name) {
        Program& program = programs.emplace_back();
        program.rooms.Introduce(name, {{"MicIsOn", "False"}});
        EXPECT_TRUE(WaitUntil([&] { return program.rooms.IsConnected(); }));
        return program;
    }
    /// Opens a room with the first, and lets the others enter one after another.
    void Gather() {
        // The host sees each one before the next enters, so the players have the same order as the
        // programs, and tests can take Players()[1] for the second one.
        for (std::size_t i = 0; i < programs.size(); ++i) {
            if (i == 0)
                programs[i].rooms.Create({"Hand", {}, 0, 11}, "secret");
            else
                programs[i].rooms.Join("Hand", "secret");
            // A failed ASSERT only leaves this method, which is why callers wrap it in
            // ASSERT_NO_FATAL_FAILURE.
            ASSERT_TRUE(WaitUntil([&] { return programs[0].rooms.Players().size() == i + 1; }));
        }
        ASSERT_TRUE(WaitUntil([&] { return AllSeeAll(); }));
    }
    /// Where else their room is, beside `service`.
    bool AllKnow(const RoomService& other) {
        return WaitUntil([&] {
            return std::ranges::all_of(programs, [&](const Program& program) {
                return program.rooms.OtherServers() == std::vector{other.Place()};
            });
        });
    }
    /// At another server.
    bool HasReturned(const Program& program) {
        return WaitUntil([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(16)); // servers go by the clock
            return program.heard.find("returned") != std::string::npos;
        });
    }
    bool AllSeeAll() {
        return std::ranges::all_of(programs, [&](const Program& program) {
            return program.rooms.Players().size() == programs.size();
        });
    }
    /// Empties what the program has heard, once all of this has come, in this order.
    testing::AssertionResult Hears(Program& program, const std::string& wanted) {
        // Waits for the length and not for the words, so a wrong event fails as soon as enough has
        // come. Whatever comes after this check turns up in the next one, and a failure leaves the
        // string as it is.
        if (!WaitUntil([&] { return program.heard.size() >= wanted.size(); }) || program.heard != wanted)
            return testing::AssertionFailure() << program.heard << "instead of " << wanted;
        program.heard.clear();
        return testing::AssertionSuccess();
    }
    /// As when a cable is pulled out and put back.
    void CutConnections() {
        // Goes through the low descriptors of this process and picks the sockets whose other end
        // is the service's port, which are the programs' ends. A shutdown breaks the line but
        // leaves the descriptor to its owner; after a close, its number could be given to
        // something else while the owner still uses it.
        for (int socket = 0; socket < 1000; ++socket) {
            sockaddr_in peer{};
            socklen_t size = sizeof peer;
            const bool isConnected = ::getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size) == 0;
            if (isConnected && peer.sin_port == htons(std::uint16_t(service->Port())))
                ::shutdown(socket, SHUT_RDWR);
        }
    }

    TemporaryFolder serviceFolder;
    // Declared before the service, which may hold a pointer to it and so has to go first.
    Service::Database database{serviceFolder / "service.db"};
    std::unique_ptr<RoomService> service = std::make_unique<RoomService>();
    // Adding at the end of a deque or removing at the front leaves the other programs in place,
    // and tests hold references to them. Declared last, they are destroyed before the service.
    std::deque<Program> programs; // over one data folder
};

} // namespace

TEST_F(ServiceRoomsTest, ProgramsShareARoom) {
    Program &host = Open("Maria"), &member = Open("Tom"), &late = Open("Ann");
    EXPECT_TRUE(late.rooms.Rooms().empty());
    host.rooms.Create({"Hand", {{"RoomTitle", "The hand"}}, 0, 11}, "secret");
    EXPECT_TRUE(Hears(host, "joined "));
    ASSERT_TRUE(WaitUntil([&] { return late.rooms.Rooms().size() == 1; }));
    EXPECT_EQ(late.rooms.Rooms()[0].properties.at("RoomTitle"), "The hand");

    // A refusal leaves the program able to try again without connecting anew.
    member.rooms.Join("Hand", "wrong");
    EXPECT_TRUE(Hears(member, "WrongPassword "));
    member.rooms.Join("Hand", "secret");
    EXPECT_TRUE(Hears(member, "joined "));
    EXPECT_TRUE(Hears(host, "+Tom "));
    late.rooms.Join("Hand", "secret");
    EXPECT_TRUE(Hears(late, "joined "));
    EXPECT_TRUE(Hears(member, "+Ann "));
    EXPECT_TRUE(Hears(host, "+Ann "));
    EXPECT_TRUE(host.rooms.IsMasterClient() && !member.rooms.IsMasterClient());

    // Tom may not act yet, so 900 is not passed on, but 7600 is. Had 900 got through, the host
    // would have heard "900 7600 ".
    member.rooms.Send(900, {}, nullptr); // without rights
    member.rooms.Send(7600, {}, nullptr);
    EXPECT_TRUE(Hears(host, "7600 "));
    EXPECT_TRUE(Hears(late, "7600 "));
    const Player tom = host.rooms.Players()[1];
    // The host's 6000 gives Tom the right to act, which then shows in Tom's own list of players.
    host.rooms.Send(6000, {}, &tom);
    EXPECT_TRUE(Hears(member, "6000 "));
    EXPECT_TRUE(member.rooms.Players()[1].mayAct);
    // The last argument is the sender's number for this action. The server reports it back through
    // OnTaken, so the host ends up with 4.
    host.rooms.Send(900, {}, nullptr, 4);
    EXPECT_TRUE(Hears(late, "900 "));
    member.rooms.Send(1000, {}, nullptr, 2);
    EXPECT_TRUE(Hears(host, "1000 "));
    EXPECT_TRUE(Hears(late, "1000 "));
    EXPECT_EQ(host.taken, 4);
    late.rooms.Join("Hand", "secret"); // once more, as somebody whose program has begun anew
    EXPECT_TRUE(Hears(late, "joined "));
    EXPECT_TRUE(Hears(host, "-Ann +Ann "));
    // The 900 is what the host sent above; Tom's string has not been checked since.
    EXPECT_TRUE(Hears(member, "900 -Ann +Ann "));
    // Whoever enters learns how far the numbers of the others have got, here 4 for Maria and 2 for
    // Tom. What Tom sent without a number doesn't show.
    const Wire::Passed passed = late.rooms.Passed();
    EXPECT_TRUE(passed.isWhole);
    EXPECT_EQ(passed.numbers, (std::map<std::string, int>{{host.rooms.UserId(), 4}, {tom.userId, 2}}));

    // Tom, the next in the list, becomes master, and the room goes on with two players.
    host.rooms.Leave();
    EXPECT_FALSE(host.rooms.IsInRoom());
    EXPECT_TRUE(Hears(member, "-Maria "));
    EXPECT_TRUE(member.rooms.IsMasterClient());
    ASSERT_TRUE(WaitUntil([&] { return host.rooms.Rooms().size() == 1; }));
    EXPECT_EQ(host.rooms.Rooms()[0].players, 2);
}

TEST_F(ServiceRoomsTest, SomebodyHasToAnswerForTheConnection) {
    Services().SetAccount("", "");
    // Not made with Open, which would expect a connection.
    const ServiceRooms& rooms = programs.emplace_back().rooms;
    for (int i = 0; i < 10; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(16)); // as long as an answer takes
        RunFor(0.5f);
    }
    EXPECT_FALSE(rooms.IsConnected());
    Services().SetAccount("user@example.org", "");
    EXPECT_TRUE(WaitUntil([&] { return rooms.IsConnected(); }));
}

TEST_F(ServiceRoomsTest, WhoIsInNoRoomConnectsAgainWhenSomebodyLooks) {
    const ServiceRooms& rooms = Open("Maria").rooms;
    CutConnections(); // as the service does when nobody uses them
    ASSERT_TRUE(WaitUntil([&] { return !rooms.IsConnected(); }));
    // A whole minute passes without an attempt to connect. Look starts one, and IsWakingUp holds
    // from then until the connection stands.
    RunFor(60);
    EXPECT_FALSE(rooms.IsConnected() || rooms.IsWakingUp());
    programs[0].rooms.Look();
    EXPECT_TRUE(rooms.IsWakingUp());
    EXPECT_TRUE(WaitUntil([&] { return rooms.IsConnected(); }));
    EXPECT_FALSE(rooms.IsWakingUp());
}

TEST_F(ServiceRoomsTest, WhoLosesTheConnectionComesBackWithHisRights) {
    Program &host = Open("Maria"), &member = Open("Tom");
    ASSERT_NO_FATAL_FAILURE(Gather());
    const Player tom = host.rooms.Players()[1];
    host.rooms.Send(6000, {}, &tom);
    ASSERT_TRUE(WaitUntil([&] { return member.rooms.Players()[1].mayAct; }));

    // Both lines are cut together, so either program may be back first. Maria has to stay the host
    // even if Tom is faster.
    CutConnections();
    for (Program* program : {&host, &member})
        EXPECT_TRUE(WaitUntil([&] { return program->heard.find("returned") != std::string::npos; }));
    ASSERT_TRUE(WaitUntil([&] { return AllSeeAll(); }));
    EXPECT_TRUE(host.rooms.IsMasterClient());
    EXPECT_TRUE(member.rooms.Players()[1].mayAct);
    EXPECT_EQ(member.rooms.UserId(), tom.userId);
}

TEST_F(ServiceRoomsTest, WhenTheServiceBeginsAnewItsLessonsGoOn) {
    const int port = service->Port();
    // The old service must be gone before the new one begins, as both use the same port. That is
    // also why the port is read beforehand.
    const auto beginService = [&] {
        service.reset();
        service = std::make_unique<RoomService>(port, "", &database);
    };
    beginService();
    Program &host = Open("Maria"), &member = Open("Tom"), &other = Open("Ann");
    ASSERT_NO_FATAL_FAILURE(Gather());
    const Player tom = host.rooms.Players()[1];
    host.rooms.Send(6000, {}, &tom);
    ASSERT_TRUE(WaitUntil([&] { return member.rooms.Players()[1].mayAct; }));

    // The second time shows that a service which got the room from the database can hand it on
    // once more.
    for (int time = 0; time < 2; ++time) {
        // Without this, the "returned" of the first time would satisfy the wait in the second.
        for (Program& program : programs)
            program.heard.clear();
        beginService();
        EXPECT_TRUE(host.rooms.IsInRoom());
        EXPECT_EQ(service->OpenRooms(), std::set<std::string>{"Hand"}) << "copies of files stay for it";
        for (const Program* program : {&host, &member, &other})
            EXPECT_TRUE(WaitUntil([&] { return program->heard.find("returned") != std::string::npos; }));
        ASSERT_TRUE(WaitUntil([&] { return AllSeeAll(); }));
        EXPECT_TRUE(host.rooms.IsMasterClient());
        EXPECT_TRUE(other.rooms.Players()[1].mayAct);
        EXPECT_FALSE(other.rooms.Players()[2].mayAct);
        EXPECT_EQ(member.rooms.UserId(), tom.userId);
    }
}

TEST_F(ServiceRoomsTest, WhenAServerEndsItsRoomGoesOnAtAnother) {
    const NatsServer nats;
    const int port = service->Port();
    service.reset();
    service = std::make_unique<RoomService>(port, nats.Address());
    const RoomService other(0, nats.Address());
    Program &host = Open("Maria"), &member = Open("Tom");
    ASSERT_NO_FATAL_FAILURE(Gather());
    const Player tom = host.rooms.Players()[1];
    host.rooms.Send(6000, {}, &tom);
    ASSERT_TRUE(WaitUntil([&] { return member.rooms.Players()[1].mayAct; }));
    // The programs must have heard of the other server while their own still runs; afterwards it
    // can't tell them any more.
    ASSERT_TRUE(AllKnow(other));

    service.reset();
    for (const Program* program : {&host, &member})
        EXPECT_TRUE(HasReturned(*program)) << program->heard;
    ASSERT_TRUE(WaitUntil([&] { return AllSeeAll(); }));
    EXPECT_TRUE(host.rooms.IsMasterClient());
    EXPECT_TRUE(member.rooms.Players()[1].mayAct);
}

TEST_F(ServiceRoomsTest, AServerThatWasSilentForAWhileIsStillFound) {
    NatsServer nats;
    const int port = service->Port();
    service.reset();
    service = std::make_unique<RoomService>(port, nats.Address());
    const RoomService other(0, nats.Address());
    const Program& host = Open("Maria");
    ASSERT_NO_FATAL_FAILURE(Gather());
    ASSERT_TRUE(AllKnow(other) && WaitUntil([&] { return other.OpenRooms().contains("Hand"); }));

    // Turns true once the service says that it knows no other server, and stays so.
    bool hasToldOfNone = false;
    WebSocket listener({service->Place() + "/rooms", RoomService::Credential});
    listener.OnReceived.Add([&](std::string_view message) {
        const auto said = Wire::ReadRoomMessage(message);
        const auto* others = said ? std::get_if<Wire::OtherServers>(&*said) : nullptr;
        hasToldOfNone = hasToldOfNone || (others && others->addresses.empty());
    });
    listener.Send(Wire::ToMessage(Wire::Hello{std::string(Wire::Version)}));
    // Without NATS the servers lose sight of each other and the service reports an empty list. The
    // host must not forget the other address because of that, or it would have nowhere to go when
    // the service ends.
    nats.Kill();
    ASSERT_TRUE(WaitUntil([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(16));
        return hasToldOfNone;
    }));
    service.reset();
    EXPECT_TRUE(HasReturned(host)) << host.heard;
}

TEST_F(ServiceRoomsTest, AHostWhoBeginsAnewIsTheHostAgain) {
    Program& host = Open("Maria");
    Open("Tom");
    ASSERT_NO_FATAL_FAILURE(Gather());
    const std::string id = host.rooms.UserId();
    ASSERT_TRUE(WaitUntil([&] { return runtime->Tasks().IsIdle(); })); // who he is has been written
    // Destroys Maria's program, so host must not be used from here on, and programs[0] is now
    // Tom's.
    programs.pop_front();
    // Tom has to be master in between, or the end of the test wouldn't show that Maria takes the
    // room back.
    ASSERT_TRUE(WaitUntil([&] { return programs[0].rooms.IsMasterClient(); }));
    Program& again = Open("Maria");
    EXPECT_EQ(again.rooms.UserId(), id);
    again.rooms.Join("Hand", "secret");
    EXPECT_TRUE(Hears(again, "joined "));
    EXPECT_TRUE(again.rooms.IsMasterClient());
}

TEST_F(ServiceRoomsTest, WithoutAServerNobodyWaitsForEver) {
    Program &host = Open("Maria"), &member = Open("Tom");
    host.rooms.Create({"Hand", {}, 0, 11}, "");
    EXPECT_TRUE(Hears(host, "joined "));

    const int port = service->Port();
    service.reset();
    // Whoever is not in a room yet is refused, while the host keeps his place and goes on trying
    // to return until PlaceIsKept has passed.
    member.rooms.Join("Hand", "");
    EXPECT_TRUE(Hears(member, "Unreachable "));
    EXPECT_TRUE(WaitUntil([&] { return host.rooms.IsReturning(); }));
    EXPECT_TRUE(host.rooms.IsInRoom());
    RunFor(float(Wire::PlaceIsKept.count()));
    EXPECT_TRUE(Hears(host, "ended: Unreachable "));
    EXPECT_FALSE(host.rooms.IsInRoom());
    host.rooms.Create({"Hand", {}, 0, 11}, "");
    EXPECT_TRUE(Hears(host, "Unreachable "));

    service = std::make_unique<RoomService>(port);
    ASSERT_TRUE(WaitUntil([&] { return host.rooms.IsConnected(); }));
    host.rooms.Create({"Hand", {}, 0, 11}, "");
    EXPECT_TRUE(Hears(host, "joined "));
    // Now a server answers, so the room ends with NoRoom and not with Unreachable, and nobody has
    // to wait for the place to run out.
    service.reset();
    service = std::make_unique<RoomService>(port); // which knows nothing of the room
    EXPECT_TRUE(Hears(host, "ended: NoRoom "));
}

TEST_F(ServiceRoomsTest, AVoiceIsHeardOnceTheHostAllowsIt) {
    Program &host = Open("Maria"), &member = Open("Tom");
    ASSERT_NO_FATAL_FAILURE(Gather());
    VoiceLine ears, mouth;
    ears.Connect(host.rooms.OpenVoice([&](std::string_view message) { ears.Hear(message); }));
    mouth.Connect(member.rooms.OpenVoice([&](std::string_view message) { mouth.Hear(message); }));
    Tone tone;
    // Sends one piece and takes one out, so a sound needs several calls to get across. It counts
    // as heard when a sample exceeds 5000.
    const auto hears = [&] {
        mouth.Speak(tone.Next());
        VoicePiece piece;
        ears.Listen(piece);
        return *std::ranges::max_element(piece) > 5000;
    };
    const auto open = [&](bool status) {
        const Player tom = host.rooms.Players()[1];
        host.rooms.Send(6800, {{"Status", status}}, &tom);
        return WaitUntil([&] { return host.rooms.Players()[1].mayTalk == status; });
    };
    // Real time passes between the hundred tries, so a voice that got through without permission
    // would have had time to arrive.
    for (int i = 0; i < 100; ++i) {
        EXPECT_FALSE(hears());
        Frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    ASSERT_TRUE(open(true));
    EXPECT_TRUE(WaitUntil(hears));
    ASSERT_TRUE(open(false));
    // Pieces already on their way can still be heard after the change, so this waits for the first
    // quiet one.
    EXPECT_TRUE(WaitUntil([&] { return !hears(); }));
}
