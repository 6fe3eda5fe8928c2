/*
 * Runs several room services and checks that their clients behave as if they were all on one
 * server. Each client writes what its socket receives into its own fields, and the tests wait on
 * those fields before comparing, since answers come later than the calls. The tests with a NATS
 * server begin with Open, which leaves two clients of different servers in one room with no
 * actions noted yet. The last test links two services without NATS, one leaving accounts to the
 * other.
 */
#include "multiuser/wire/ActionFrame.h"
#include "multiuser/wire/RoomMessages.h"
#include "tests/NatsServer.h"
#include "tests/RoomService.h"
#include "tests/ServiceTest.h"

#include "engine/files/Cipher.h"
#include "engine/network/WebSocket.h"

#include <algorithm>
#include <set>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

using namespace Engine;

namespace {

/// A program that remembers what it was told last.
struct Program {
    // Adds the handler before it greets, so no answer can be missed. Without a known Welcome it
    // comes as a new user; with that of an earlier program it offers the same user id and proof,
    // to be that user again.
    explicit Program(const RoomService& service, const Wire::Welcome& known = {})
        : socket({service.Place() + "/rooms", RoomService::Credential}) {
        socket.OnReceived.Add([this](std::string_view message) {
            if (Wire::IsAction(message))
                actions.push_back(*Wire::FromMessage(message));
            else
                std::visit([this](const auto& said) { Hear(said); }, *Wire::ReadRoomMessage(message));
        });
        Say(Wire::Hello{std::string(Wire::Version), known.userId, known.proof});
    }
    void Say(const Wire::RoomMessage& message) { socket.Send(Wire::ToMessage(message)); }
    void Act(int key, NetValues values = {}, const std::string& to = "") {
        socket.Send(*Wire::ToMessage(Wire::ActionFrame{.key = key, .values = std::move(values), .to = to}));
    }

    void Hear(const Wire::Welcome& said) { me = said; }
    void Hear(const Wire::Answer& said) { answers.push_back(said.refusal); }
    void Hear(const Wire::RoomList& said) { list = said; }
    void Hear(const Wire::PresentRoom& said) { present = said; }
    void Hear(const Wire::Incomplete&) { hasMissed = true; }
    // Takes the kinds of message that no overload above names, without which std::visit would not
    // compile. For the named kinds the plain overloads win.
    template <class T> void Hear(const T&) {}

    Wire::Welcome me;
    std::vector<Wire::Refusal> answers;
    Wire::RoomList list;
    Wire::PresentRoom present;
    std::vector<Wire::ActionFrame> actions;
    bool hasMissed = false;
    // Declared last so that it is destroyed first, while the fields its handler writes to still
    // exist.
    WebSocket socket;
};

class SeveralServersTest : public ServiceTest {
protected:
    std::unique_ptr<RoomService> Begin() { return std::make_unique<RoomService>(0, nats.Address()); }
    bool Sees(const Program& program, std::size_t players) {
        return WaitUntil([&] { return program.present.players.size() == players; });
    }
    /// A room that the host has opened on the first server, where a member from the second may act.
    void Open(Program& host, Program& member) {
        host.Say(Wire::CreateRoom{{"Hand", {}, 0, 11}, "secret"});
        // The room was made on the other server, so the member waits until its own list shows it
        // before joining.
        ASSERT_TRUE(WaitUntil([&] { return member.list.rooms.size() == 1; }));
        member.Say(Wire::JoinRoom{"Hand", "secret"});
        ASSERT_TRUE(Sees(host, 2) && Sees(member, 2));
        // Addressed to the member alone. Once it has come, the list is cleared so that the tests
        // count from zero.
        host.Act(6000, {}, member.me.userId);
        ASSERT_TRUE(WaitUntil([&] { return member.actions.size() == 1; }));
        member.actions.clear();
    }

    NatsServer nats;
};

} // namespace

TEST_F(SeveralServersTest, HaveTheirRoomsInCommon) {
    const auto first = Begin(), second = Begin();
    Program host(*first), member(*second), other(*second);
    Open(host, member);
    EXPECT_EQ(second->OpenRooms(), std::set<std::string>{"Hand"}) << "where files may be kept for them";
    member.Act(1000); // as soon as it knows that it may
    ASSERT_TRUE(WaitUntil([&] { return host.actions.size() == 1; }));
    EXPECT_EQ(host.actions[0].sender, member.me.userId);

    // Asked on the second server about a room made on the first. The refusals are kept as they
    // arrive and must match the order of the two requests.
    other.Say(Wire::CreateRoom{{"Hand", {}, 0, 11}, ""});
    other.Say(Wire::JoinRoom{"Hand", "wrong"});
    ASSERT_TRUE(WaitUntil([&] { return other.answers.size() == 2; }));
    EXPECT_EQ(other.answers, (std::vector{Wire::Refusal::NameTaken, Wire::Refusal::WrongPassword}));

    const std::string workspace(5'000'000, 'w'); // more than a nats-server takes at once
    // Only action 250 carries the big text. As each place must hold its own number, action 251 may
    // not overtake it, nor may it arrive twice or in pieces.
    for (int i = 0; i < 500; ++i)
        host.Act(900, {{"Order", i}, {"Scene", i == 250 ? workspace : ""}});
    ASSERT_TRUE(WaitUntil([&] { return member.actions.size() == 500; }));
    for (int i = 0; i < 500; ++i)
        EXPECT_EQ(*member.actions[std::size_t(i)].values.at("Order").As<std::int32_t>(), i);
    EXPECT_EQ(*member.actions[250].values.at("Scene").As<std::string>(), workspace);
    EXPECT_FALSE(host.hasMissed) << "each has acted after the other";

    host.Say(Wire::LeaveRoom{});
    member.Say(Wire::LeaveRoom{});
    EXPECT_TRUE(WaitUntil([&] { return other.list.rooms.empty(); }));
}

TEST_F(SeveralServersTest, WhenOneEndsItsMembersReturnAtAnother) {
    auto first = Begin();
    const auto second = Begin();
    Program host(*first), member(*second), guest(*first);
    Open(host, member);
    guest.Say(Wire::JoinRoom{"Hand", "secret"});
    ASSERT_TRUE(Sees(member, 3));

    first.reset(); // which has made all changes so far
    const auto third = Begin();
    // The old program still holds the Welcome from the first server, and its user id and proof let
    // this one take the host's place at the third.
    Program again(*third, host.me);
    again.Say(Wire::JoinRoom{"Hand", ""});
    ASSERT_TRUE(Sees(again, 2)); // without the guest, who is lost
    EXPECT_EQ(again.me.userId, host.me.userId);
    ASSERT_TRUE(Sees(member, 2));
    EXPECT_EQ(member.present.masterClient, host.me.userId);
    EXPECT_TRUE(member.present.players[1].mayAct);
    member.Act(1000);
    EXPECT_TRUE(WaitUntil([&] { return again.actions.size() == 1; }));
}

TEST_F(SeveralServersTest, LoseNoActionWithANatsServer) {
    const auto first = Begin(), second = Begin();
    Program host(*first), member(*second);
    Open(host, member);
    // Runs on through all four calls of act, so the numbers go from 0 to 399, and each program
    // must receive the other's 400 actions but none of its own.
    int count = 0;
    const auto act = [&] {
        for (int i = 0; i < 100; ++i, ++count) {
            host.Act(900, {{"Order", count}});
            member.Act(900, {{"Order", count}});
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    };
    act();
    // The second hundred follows right upon the loss, the third comes while each server shows only
    // its own player, and the fourth while the two find each other again.
    nats.Kill();
    act();
    ASSERT_TRUE(Sees(host, 1) && Sees(member, 1)); // each server goes on alone after a while
    act();
    nats.Start();
    act();
    for (Program* program : {&host, &member}) {
        ASSERT_TRUE(Sees(*program, 2));
        ASSERT_TRUE(WaitUntil([&] { return program->actions.size() == std::size_t(count); }));
        for (int i = 0; i < count; ++i)
            EXPECT_EQ(*program->actions[std::size_t(i)].values.at("Order").As<std::int32_t>(), i);
        EXPECT_EQ(program->present.masterClient, host.me.userId);
    }
    EXPECT_TRUE(WaitUntil([&] { return host.hasMissed; })) << "not everybody has seen them in the same order";
    EXPECT_FALSE(member.hasMissed);
}

TEST_F(ServiceTest, PagesEnterTheRoomsOfAServerThatLeavesAccountsToAnotherOne) {
    const Result<Service::Certificate> certificate =
        Service::Certificate::MakeOwn(Folder() / "certificate", {"localhost"});
    ASSERT_TRUE(certificate) << certificate.Why();
    auto first = std::make_unique<RoomService>(*certificate, [](Service::Server& server) {
        server.LetIn([](const std::string& email, const std::string& key) {
            return email == "ada@example.org" && key == "key";
        });
    });
    // The first server must be running already, because its port is read here. Both use one
    // certificate, so the same fingerprint serves the pages and the link between the servers.
    const RoomService second(*certificate, [&](Service::Server& server) {
        server.PassOnTo({.credential = "a:b",
                         .host = "127.0.0.1",
                         .port = std::to_string(first->Port()),
                         .fingerprint = certificate->Fingerprint()});
    });
    // Tries to open a room named after the credential and tells whether any message came back. The
    // wait ends when the socket does, or once there was an answer and the second server lists the
    // room.
    const auto enter = [&](const std::string& credential) {
        bool isWelcome = false, hasEnded = false;
        WebSocket socket({.address = "https://127.0.0.1:" + std::to_string(second.Port()) + "/rooms",
                          .credential = ToBase64(credential),
                          .fingerprint = certificate->Fingerprint()});
        socket.OnReceived.Add([&](std::string_view) { isWelcome = true; });
        socket.OnEnded.Add([&](const std::string&) { hasEnded = true; });
        socket.Send(Wire::ToMessage(Wire::Hello{std::string(Wire::Version)}));
        socket.Send(Wire::ToMessage(Wire::CreateRoom{{credential, {}, 0, 11}, ""}));
        EXPECT_TRUE(
            WaitUntil([&] { return hasEnded || (isWelcome && second.OpenRooms().contains(credential)); }));
        return isWelcome;
    };
    EXPECT_TRUE(enter("a:b")); // a program
    EXPECT_FALSE(enter("ada@example.org:guessed"));
    EXPECT_TRUE(enter("ada@example.org:key"));
    EXPECT_TRUE(first->OpenRooms().empty());
    // With nobody left to ask about accounts, ada's earlier admission must still count, while eva,
    // who was never admitted, stays out.
    first.reset();
    EXPECT_TRUE(enter("ada@example.org:key")) << "who is known goes on";
    EXPECT_FALSE(enter("eva@example.org:key"));
}
