/*
 * Tests the room server over real connections, with programs that keep to the protocol and with
 * plain sockets that don't. A well-behaved program says hello, creates or joins a room and
 * collects what it is told; a plain socket does the handshake and then sends whatever bytes the
 * test wants. Most tests have a host and a member in the room, add somebody who disturbs, and
 * check that an action of the host still reaches the member. Programs take in messages while
 * WaitUntil runs frames, so a plain sleep makes them look busy.
 */
#include "tests/RoomService.h"

#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/network/WebSocket.h"
#include "multiuser/wire/ActionFrame.h"
#include "multiuser/wire/RoomMessages.h"
#include "tests/SceneTest.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <deque>
#include <functional>
#include <iterator>
#include <random>
#include <thread>
#include <variant>

#include <arpa/inet.h>
#include <fcntl.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace Engine;

namespace {

// Messages shared by the tests. Hello goes first on a connection, and Create and Join mean the
// same room.
const std::string Hello = Wire::ToMessage(Wire::Hello{std::string(Wire::Version)});
const std::string Create = Wire::ToMessage(Wire::CreateRoom{{"Hand", {}, 0, 40}, ""});
const std::string Join = Wire::ToMessage(Wire::JoinRoom{"Hand", ""});

/// A program that speaks well.
struct Program {
    // The second argument bounds what the socket takes in; tests pass a small one so that more has
    // to wait at the server. The handlers keep this object's address, so it must stay where it is.
    explicit Program(const RoomService& service, std::size_t largest = Wire::LargestFrame)
        : socket({"http://127.0.0.1:" + std::to_string(service.Port()) + "/rooms", RoomService::Credential,
                  largest}) {
        socket.OnReceived.Add([this](std::string_view message) {
            // Actions are collected in the order of their arrival, while a newer state of the room
            // replaces the older one. Other messages are ignored.
            if (Wire::IsAction(message)) {
                if (const auto action = Wire::FromMessage(message)) // whose values nobody has checked
                    actions.push_back(*action);
            } else if (const auto read = *Wire::ReadRoomMessage(message);
                       std::get_if<Wire::PresentRoom>(&read)) {
                present = std::get<Wire::PresentRoom>(read);
            }
        });
        socket.OnEnded.Add([this](const std::string&) { hasEnded = true; });
        socket.Send(Hello);
    }
    void Act(int key, NetValues values = {}) {
        socket.Send(*Wire::ToMessage(Wire::ActionFrame{.key = key, .values = std::move(values)}));
    }

    Wire::PresentRoom present;
    std::vector<Wire::ActionFrame> actions;
    bool hasEnded = false;
    // Declared last and so destroyed first, while the members that its handlers write to still
    // exist.
    WebSocket socket;
};

class RoomServerTest : public SceneTest {
protected:
    ~RoomServerTest() override {
        for (const int socket : _sockets)
            ::close(socket);
    }

    /// Frames in real time, as long as it takes.
    bool WaitUntil(const std::function<bool()>& condition) {
        // A limit for the worst case, so that a condition that never comes fails the test instead
        // of hanging it.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end)
                return false;
            // The frame is what lets the programs hear; without it the condition would see nothing
            // new.
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }
    // Returns when this program itself has been told of so many players, so the next step can rely
    // on it. The number includes the program. A failed ASSERT leaves just this function, not the
    // test.
    void Enter(Program& program, const std::string& how, std::size_t players) {
        program.socket.Send(how);
        ASSERT_TRUE(WaitUntil([&] { return program.present.players.size() == players; }));
    }

    /// The rooms of a service with accounts, for "user:password" or "email:key".
    WebSocket::Target To(const RoomService& withAccounts, const std::string& credential) const {
        return {.address = "https://127.0.0.1:" + std::to_string(withAccounts.Port()) + "/rooms",
                .credential = ToBase64(credential),
                .fingerprint = certificate.Fingerprint()};
    }

    // Reading and writing both give up after 30 seconds. For Send this means that a server which
    // no longer reads makes it return false.
    int Connect(const std::string& text) {
        sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(std::uint16_t(service.Port()))};
        to.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        const int socket = _sockets.emplace_back(::socket(AF_INET, SOCK_STREAM, 0));
        const timeval patience{.tv_sec = 30};
        ::setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        ::setsockopt(socket, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof patience);
        EXPECT_EQ(::connect(socket, reinterpret_cast<sockaddr*>(&to), sizeof to), 0);
        Send(socket, text);
        return socket;
    }
    /// A program that is in the room, without anything that keeps it from nonsense.
    int Enter() {
        const int socket = Connect(Question());
        std::string answer(1, '\0'), head;
        while (!head.ends_with("\r\n\r\n") && ::recv(socket, answer.data(), 1, 0) == 1)
            head += answer;
        EXPECT_EQ(SplitOnce(head, '\r').first, "HTTP/1.1 101 Switching Protocols");
        Send(socket, Frame(Hello) + Frame(Join));
        return socket;
    }
    // Headers given here take the place of the credential, so a test that wants both has to pass
    // both.
    std::string Question(const std::string& headers = "") const {
        return "GET /rooms HTTP/1.1\r\nHost: 127.0.0.1:" + std::to_string(service.Port()) +
               "\r\nConnection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Version: 13\r\n"
               "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n" +
               (headers.empty() ? "Authorization: Basic " + std::string(RoomService::Credential) : headers) +
               "\r\n\r\n";
    }
    /// Binary and whole, masked with zeros. The length may be a lie.
    static std::string Frame(const std::string& message, std::uint64_t saidLength = 0) {
        const std::uint64_t length = std::max<std::uint64_t>(message.size(), saidLength);
        const int size = length < 126 ? 0 : length < 65536 ? 2 : 8; // no other way is allowed
        std::string frame = "\x82";
        frame += char(0x80 | (size == 0 ? int(length) : size == 2 ? 126 : 127));
        for (int shift = 8 * (size - 1); shift >= 0; shift -= 8)
            frame += char(length >> shift);
        return frame + std::string(4, '\0') + message;
    }
    using SceneTest::Frame;
    // Goes on after partial sends and gives false on an error or when the socket's patience is
    // over. MSG_NOSIGNAL matters: writing to a connection the server has closed would otherwise
    // end the test program by a signal.
    static bool Send(int socket, std::string_view bytes) {
        while (!bytes.empty()) {
            const ssize_t sent = ::send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
            if (sent <= 0)
                return false;
            bytes.remove_prefix(std::size_t(sent));
        }
        return true;
    }
    /// Reads on until the server has ended it.
    static bool HasEnded(int socket) {
        std::string rest(64 * 1024, '\0');
        ssize_t count = 1;
        while (count > 0)
            count = ::recv(socket, rest.data(), rest.size(), 0);
        ::shutdown(socket, SHUT_RDWR); // for which it waits
        return count == 0 || errno == ECONNRESET;
    }

    RoomService service;
    const Service::Certificate certificate =
        *Service::Certificate::MakeOwn(Folder() / "certificate", {"localhost"});

private:
    std::vector<int> _sockets;
};

} // namespace

TEST_F(RoomServerTest, OnlyProgramsMayEnter) {
    const std::string credential = "Authorization: Basic " + std::string(RoomService::Credential);
    // The right credential is enough without an Origin or with the server's own one. A foreign
    // Origin is refused with 403 in spite of it, and a wrong or absent credential gives 401.
    const struct {
        std::string headers, answer;
    } cases[] = {
        {credential, "HTTP/1.1 101 Switching Protocols"},
        {credential + "\r\nOrigin: http://127.0.0.1:" + std::to_string(service.Port()),
         "HTTP/1.1 101 Switching Protocols"},
        {credential + "\r\nOrigin: https://evil.example", "HTTP/1.1 403 Forbidden"},
        {"Authorization: Basic YTph", "HTTP/1.1 401 Unauthorized"},
        {"Cookie: a=b", "HTTP/1.1 401 Unauthorized"},
    };
    for (const auto& [headers, answer] : cases) {
        const int socket = Connect(Question(headers));
        std::string said(100, '\0');
        said.resize(std::size_t(std::max<ssize_t>(::recv(socket, said.data(), said.size(), 0), 0)));
        EXPECT_EQ(SplitOnce(said, '\r').first, answer) << headers;
    }
}

TEST_F(RoomServerTest, WhatIsSaidArrivesInOrderAndWhole) {
    Program host(service), member(service);
    Enter(host, Create, 1);
    Enter(member, Join, 2);
    // Ten million bytes between small messages, so that one sent afterwards could overtake if
    // order weren't kept.
    const std::string workspace(10'000'000, 'w');
    for (int i = 0; i < 500; ++i)
        host.Act(900, {{"Order", i}});
    host.Act(5300, {{"Scene", workspace}});
    host.Act(900, {{"Order", 500}});
    // 500 small actions, the large one and a last small one.
    ASSERT_TRUE(WaitUntil([&] { return member.actions.size() == 502; }));
    EXPECT_EQ(*member.actions[500].values.at("Scene").As<std::string>(), workspace);
    // The large action is at index 500; without it the index of an action equals its Order.
    member.actions.erase(member.actions.begin() + 500);
    for (int i = 0; i <= 500; ++i)
        EXPECT_EQ(*member.actions[std::size_t(i)].values.at("Order").As<std::int32_t>(), i);
}

TEST_F(RoomServerTest, AProgramThatIsBusyHearsAllLater) {
    Program host(service), member(service, 1000); // more than a few messages have to wait outside
    Enter(host, Create, 1);
    Enter(member, Join, 2);
    for (int i = 0; i < 300; ++i)
        host.Act(900, {{"Order", i}});
    // No frames run meanwhile, so the member takes nothing while the actions arrive for it.
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    ASSERT_TRUE(WaitUntil([&] { return member.actions.size() == 300; }));
    for (int i = 0; i < 300; ++i)
        EXPECT_EQ(*member.actions[std::size_t(i)].values.at("Order").As<std::int32_t>(), i);
}

TEST_F(RoomServerTest, WhoeverMisbehavesDisturbsNobody) {
    Program host(service), member(service);
    Enter(host, Create, 1);
    Enter(member, Join, 2);

    // Both stop before the end of their headers and stay open during the test.
    Connect("GET /rooms HTTP/1.1\r\n"); // and no more
    Connect("GET /rooms HTTP/1.1\r\nA: " + std::string(3000, 'a'));
    // Each of these has to end the connection. The unmasked frame is made from two pieces, because
    // "a" directly behind \x01 would be read as part of that escape. The last two announce a
    // length and send no content, so the server has to decide by the number alone, even by the
    // largest of 64 bits.
    const struct {
        const char* what;
        std::string bytes;
    } cases[] = {
        {"no frame", "GET / HTTP/1.1\r\n\r\n"},
        {"without a mask", std::string("\x82\x01", 2) + "a"},
        {"damaged", Frame("\xFF\xFF\xFF\xFE\x7F\xFF\xFF\xFF")},
        {"huge", Frame("", Wire::LargestFrame + 1)},
        {"longer than there are numbers", Frame("", ~std::uint64_t(0))},
    };
    // The host sees three players and then two again, which shows that the intruder was in the
    // room and was taken out of it. Waiting for both keeps the cases apart.
    for (const auto& [what, bytes] : cases) {
        const int socket = Enter();
        ASSERT_TRUE(WaitUntil([&] { return host.present.players.size() == 3; }));
        Send(socket, bytes);
        EXPECT_TRUE(HasEnded(socket)) << what;
        ASSERT_TRUE(WaitUntil([&] { return host.present.players.size() == 2; }));
    }
    const int restless = Enter();
    bool isHeard = true;
    // Sends masked pings without content. The size is given because the zeros would end the text
    // early. The loop ends when sending fails, which has to happen before a million of them.
    for (int i = 0; isHeard && i < 1'000'000; ++i)
        isHeard = Send(restless, std::string_view("\x89\x80\0\0\0\0", 6)); // "Are you there?"
    EXPECT_FALSE(isHeard);

    const int endless = Enter();
    std::string piece = Frame(std::string(1'000'000, 'a'));
    // 02 begins a binary message that isn't finished, and 00 continues it without finishing it
    // either. Together the pieces would make 101 million bytes of one message, so the server has
    // to stop taking them on the way.
    piece[0] = '\x02'; // goes on
    bool isTaken = Send(endless, piece);
    piece[0] = '\0';
    for (int i = 0; isTaken && i < 100; ++i)
        isTaken = Send(endless, piece);
    EXPECT_FALSE(isTaken);

    // After all this an action must still pass from host to member, on the connections they had
    // from the start.
    host.Act(900);
    ASSERT_TRUE(WaitUntil([&] { return !member.actions.empty(); }));
    EXPECT_FALSE(host.hasEnded || member.hasEnded);
}

TEST_F(RoomServerTest, NonsenseDisturbsNobody) {
    Program host(service), member(service);
    Enter(host, Create, 1);
    Enter(member, Join, 2);
    // Valid messages to start from, as damage to these gets further into the server than random
    // bytes would.
    const std::string sound[] = {
        Hello,
        Create,
        Join,
        Wire::ToMessage(Wire::LeaveRoom{}),
        Wire::ToMessage(Wire::AboutMe{"Tom", {{"ClientWithPrivileges", "True"}}}),
        Wire::ToMessage(Wire::PresentRoom{{"Hand"}, {{"id", "Tom"}}, "id"}),
        *Wire::ToMessage(Wire::ActionFrame{.key = 6000, .to = "*"}),
        *Wire::ToMessage(Wire::ActionFrame{.key = 9400, .values = {{"UserID", "id"}}, .to = "*"}),
        *Wire::ToMessage(Wire::ActionFrame{.key = 7600, .values = {{"Pose", std::vector{Vector3(1)}}}}),
    };
    // Takes the seed of the test run, so a run with the same seed sends the same bytes.
    std::mt19937 random(std::uint32_t(testing::UnitTest::GetInstance()->random_seed()));
    const auto below = [&random](std::size_t end) { return random() % end; };
    for (int villain = 0; villain < 200; ++villain) {
        const int socket = Enter();
        for (int message = 0; message < 20; ++message) {
            // Up to three bytes of the message are changed, and one message in eight is cut short,
            // perhaps to nothing. After framing, one in sixteen gets another changed byte, which
            // may hit the header. A frame has at least six bytes, so below is not called with 0.
            std::string said = sound[below(std::size(sound))];
            for (std::size_t changes = below(4); changes > 0; --changes)
                said[below(said.size())] = char(random());
            said = Frame(said.substr(0, below(8) == 0 ? below(said.size()) : said.npos));
            if (below(16) == 0)
                said[below(said.size())] = char(random());
            // The server has cut this one off, so the next one begins.
            if (!Send(socket, said))
                break;
        }
        ::shutdown(socket, SHUT_RDWR);
    }
    // Back to host and member means that the last of the 200 has left the room.
    ASSERT_TRUE(WaitUntil([&] { return host.present.players.size() == 2; }));
    // No changed message may have given the member the right to act.
    EXPECT_FALSE(host.present.players[1].mayAct);
    host.Act(900); // the others may only tell something of themselves
    // Exactly one, so nobody else's action with this key came through either.
    ASSERT_TRUE(
        WaitUntil([&] { return std::ranges::count(member.actions, 900, &Wire::ActionFrame::key) == 1; }));
    for (const Wire::ActionFrame& action : member.actions)
        EXPECT_TRUE(action.key == 900 || action.key == 7600 || action.key == 7700) << action.key;
    EXPECT_FALSE(host.hasEnded || member.hasEnded);
}

TEST_F(RoomServerTest, NobodyWaitsForWhoeverDoesNotRead) {
    Program host(service), member(service);
    Enter(host, Create, 1);
    Enter(member, Join, 2);
    Enter(); // and reads nothing any more
    ASSERT_TRUE(WaitUntil([&] { return host.present.players.size() == 3; }));
    const std::string much(9'000'000, 'm');
    // Altogether 27 million bytes wait for the one who doesn't read. The member has to get each
    // action before the next is sent, and in the end the server has to give up the silent one.
    for (std::size_t i = 1; i <= 3; ++i) {
        host.Act(5300, {{"Scene", much}});
        ASSERT_TRUE(WaitUntil([&] { return member.actions.size() == i; }));
    }
    EXPECT_TRUE(WaitUntil([&] { return host.present.players.size() == 2; }));
}

TEST_F(RoomServerTest, WhoeverFallsSilentIsMissedAndWhoeverOnlyListensIsNot) {
    Program host(service), listener(service);
    Enter(host, Create, 1);
    Enter(listener, Join, 2);
    Enter(); // and answers nothing any more
    ASSERT_TRUE(WaitUntil([&] { return host.present.players.size() == 3; }));
    // The listener sends nothing after joining either, yet it has to be the one that stays.
    ASSERT_TRUE(WaitUntil([&] { return host.present.players.size() == 2; }));
    EXPECT_FALSE(host.hasEnded || listener.hasEnded);
}

TEST_F(RoomServerTest, WhoFallsBehindHearsAllOfTheLessonButOnlyTheLatestOfPeople) {
    Program host(service), member(service), late(service, 300'000); // more has to wait outside
    Enter(host, Create, 1);
    Enter(member, Join, 2);
    Enter(late, Join, 3);
    // 60 actions of 200,000 bytes are 12 million, far more than the 300,000 this program takes in
    // at once, so the poses sent afterwards find its line full.
    constexpr int Actions = 60, Poses = 100;
    const std::string much(200'000, 'm'); // more than the system keeps for a socket
    for (int i = 0; i < Actions; ++i)
        host.Act(900, {{"Order", i}, {"Scene", much}});
    std::this_thread::sleep_for(std::chrono::milliseconds(500)); // in which nobody here hears anything
    for (int i = 0; i < Poses; ++i)
        member.Act(7600, {{"Order", i}});
    member.socket.Send(Wire::ToMessage(Wire::AboutMe{"Tom", {}}));
    std::this_thread::sleep_for(std::chrono::milliseconds(500));

    // Counts what the late one has heard with this key.
    const auto count = [&](int key) {
        return std::ranges::count(late.actions, key, &Wire::ActionFrame::key);
    };
    const auto orderOf = [](const Wire::ActionFrame& action) {
        return *action.values.at("Order").As<std::int32_t>();
    };
    // The name comes from the member's last message, sent after the poses, so it shows that the
    // newest state has arrived too.
    ASSERT_TRUE(WaitUntil(
        [&] { return count(900) == Actions && count(7600) > 0 && late.present.players[1].name == "Tom"; }));
    // Older poses are dropped on the way: fewer than 50 of the 100 may come.
    EXPECT_LT(count(7600), Poses / 2);
    // The actions have to arrive without a gap, 0 to 59, which next counts along. Of the poses
    // just the last one heard matters; it must be number 99, the latest there is.
    int next = 0, pose = 0;
    for (const Wire::ActionFrame& action : late.actions) {
        if (action.key == 900)
            EXPECT_EQ(orderOf(action), next++);
        else
            pose = orderOf(action);
    }
    EXPECT_EQ(pose, Poses - 1);
}

TEST_F(RoomServerTest, ALessonGoesOnWhateverMembersSend) {
    Program host(service), member(service);
    Enter(host, Create, 1);
    Enter(member, Join, 2);
    const std::string much(15'000'000, '\0');
    const auto action = [](int key, const std::string& to, const std::string& text) {
        return *Wire::ToMessage({.key = key, .values = {{"Text", text}}, .to = to});
    };
    const std::string text(200, 'a');
    Wire::Properties many;
    // Twelve properties with names of a little over 200 letters and values of 200, nearly 5,000
    // letters in one message.
    for (int i = 0; i < 12; ++i)
        many.emplace(std::to_string(i) + text, text);
    // The first four send 15 million bytes at a time and have to lose their connection. The others
    // send small messages without pause; they needn't be cut off, but mustn't hold up the lesson.
    const struct {
        const char* what;
        std::string message;
        bool isCutOff;
    } cases[] = {
        {"huge avatars", action(7600, "", much), true},
        {"huge questions", action(9400, "*", much), true},
        {"huge nonsense", "\xFF" + much, true},
        {"huge actions without rights", action(900, "", much), true},
        {"many avatars", action(7600, "", text), false},
        {"many properties", Wire::ToMessage(Wire::AboutMe{text, many}), false},
        {"many lines", Wire::ToMessage(Wire::Say{std::string(2000, 'a')}), false},
        {"many questions", action(9400, "*", text), false},
    };
    // Counts on through the cases, so an action of an earlier one can't be taken for the awaited
    // one.
    std::int32_t order = 0;
    for (const auto& [what, message, isCutOff] : cases) {
        std::atomic<bool> hasEnded = false;
        std::atomic<int> cutOff = 0;
        std::vector<std::jthread> villains;
        for (int i = 0; i < 4; ++i) {
            // Entering needs a socket that waits, so it is made non-blocking after that. The
            // thread then can read and write in turns without getting stuck in either.
            const int socket = Enter();
            ::fcntl(socket, F_SETFL, O_NONBLOCK);
            villains.emplace_back([&, socket, frame = Frame(message)] {
                std::string ignored(64 * 1024, '\0');
                // Sends the same frame over and over; at is the place within it. With a frame of
                // 100 bytes, 10 more sent at 90 bring it back to 0, where the next copy begins.
                for (std::size_t at = 0; !hasEnded;) {
                    const ssize_t sent = ::send(socket, frame.data() + at, frame.size() - at, MSG_NOSIGNAL);
                    // EAGAIN means that the connection has no room just now; another error means
                    // that the server has ended it.
                    if (sent < 0 && errno != EAGAIN) {
                        ++cutOff;
                        return;
                    }
                    at = sent > 0 ? (at + std::size_t(sent)) % frame.size() : at;
                    // Reads away what the server sends, so that this one isn't cut off for not
                    // reading. It sleeps if neither direction had anything to do.
                    if (::recv(socket, ignored.data(), ignored.size(), 0) < 0 && sent < 0)
                        std::this_thread::sleep_for(std::chrono::milliseconds(1));
                }
            });
        }
        for (int i = 0; i < 50; ++i) {
            // Keeps the search below short, as many messages of the others may have come.
            member.actions.clear();
            host.Act(900, {{"Order", order}});
            const auto isThere = [&] {
                return std::ranges::any_of(member.actions, [&](const Wire::ActionFrame& heard) {
                    return heard.key == 900 && *heard.values.at("Order").As<std::int32_t>() == order;
                });
            };
            // Each action has to arrive before the next is sent, so a delay shows at the action it
            // hits.
            ASSERT_TRUE(WaitUntil(isThere)) << what;
            ++order;
        }
        if (isCutOff)
            EXPECT_TRUE(WaitUntil([&] { return cutOff == 4; })) << what;
        // Must be set before the threads are cleared: that joins them, and those not cut off run
        // until they see it.
        hasEnded = true;
        villains.clear();
        EXPECT_FALSE(host.hasEnded || member.hasEnded) << what;
    }
}

TEST_F(RoomServerTest, WhoFillsTheHostsLineLosesHisOwn) {
    // Room for one of the messages below, which carry 32,000 letters, but not for two, so the rest
    // has to wait at the server.
    Program host(service, 40'000), member(service); // more has to wait outside
    Enter(host, Create, 1);
    Enter(member, Join, 2);
    const std::string message = Frame(*Wire::ToMessage(
        {.key = 9400, .values = {{"UserLoadedModel", std::string(32'000, 'a')}}, .to = "*"}));
    std::deque<std::jthread> villains;
    for (int i = 0; i < 3; ++i)
        villains.emplace_back([&message, socket = Enter()] {
            for (int i = 0; i < 5000 && Send(socket, message); ++i) {
            }
        });
    // Waits for the threads without running a frame, so the host's program has read nothing while
    // its line was filled.
    villains.clear(); // and the host's program has taken nothing meanwhile
    host.Act(900);
    EXPECT_TRUE(
        WaitUntil([&] { return std::ranges::count(member.actions, 900, &Wire::ActionFrame::key) == 1; }));
    // A question without values, unlike those of the others, so the host can tell it by that. It
    // has to get through once they are gone.
    member.socket.Send(*Wire::ToMessage({.key = 9400, .to = "*"}));
    EXPECT_TRUE(WaitUntil([&] { return !host.actions.empty() && host.actions.back().values.empty(); }));
    // The three who filled the line are out, and the host and the member remain.
    EXPECT_TRUE(WaitUntil([&] { return host.present.players.size() == 2; }));
    EXPECT_FALSE(host.hasEnded || member.hasEnded);
}

TEST_F(RoomServerTest, NobodyInARoomWaitsForWhoIsJudged) {
    std::atomic<bool> isAsked = false, isOver = false;
    const RoomService withAccounts(certificate, [&](Service::Server& server) {
        // Holds the answer back until isOver changes. The host, who comes with the other kind of
        // credential, has to get on meanwhile.
        server.LetIn([&](const std::string&, const std::string&) {
            isAsked = true;
            isOver.wait(false); // as a disk that is busy
            return true;
        });
    });
    int heard = 0, heardByPupil = 0;
    WebSocket host(To(withAccounts, "a:b")), pupil(To(withAccounts, "eva@example.org:key"));
    host.OnReceived.Add([&](std::string_view) { ++heard; });
    pupil.OnReceived.Add([&](std::string_view) { ++heardByPupil; });
    pupil.Send(Hello);
    // The host begins when the pupil's check is already under way, otherwise the test could pass
    // without any overlap. The checks up to isOver are EXPECT, so that a failure still releases
    // the waiting thread.
    EXPECT_TRUE(WaitUntil([&] { return isAsked.load(); }));
    host.Send(Hello);
    host.Send(Create);
    EXPECT_TRUE(WaitUntil([&] { return heard > 1; }));
    EXPECT_EQ(heardByPupil, 0);
    // Set before the notification, since the waiting thread looks at the value again when it
    // wakes.
    isOver = true;
    isOver.notify_all();
    EXPECT_TRUE(WaitUntil([&] { return heardByPupil > 0; }));
}

TEST_F(RoomServerTest, OneAccountDoesNotUseUpAllConnections) {
    constexpr std::size_t Most = 60, Over = 30;
    const auto letIn = [](Service::Server& server) {
        server.LetIn([](const std::string&, const std::string& key) { return key == "key"; });
    };
    // Allows 60 connections in total, while one account will try 90 beside the teacher.
    const RoomService withAccounts(certificate, letIn, Most);
    WebSocket teacher(To(withAccounts, "ada@example.org:key"));
    bool hasTeacherEnded = false;
    teacher.OnEnded.Add([&](const std::string&) { hasTeacherEnded = true; });
    teacher.Send(Hello);
    teacher.Send(Create);
    ASSERT_TRUE(WaitUntil([&] { return withAccounts.OpenRooms().contains("Hand"); }));

    // A deque leaves its elements where they are when it grows, so the sockets don't move.
    std::deque<WebSocket> villains;
    std::size_t ended = 0;
    for (std::size_t i = 0; i < Most + Over; ++i) {
        // Half of them sign in to the account themselves; the others use the program's credential
        // and name the account in another spelling. Both have to count as the same account, or it
        // would get more than its share.
        WebSocket::Target target = To(withAccounts, i % 2 == 0 ? "eva@example.org:key" : "a:b");
        if (i % 2 != 0)
            target.account = ToBase64("Eva@example.org:key"); // as programs tell
        WebSocket& socket = villains.emplace_back(target);
        socket.OnEnded.Add([&](const std::string&) { ++ended; });
        socket.Send(Hello);
        socket.Send(Wire::ToMessage(Wire::CreateRoom{{std::to_string(i), {}, 0, 11}, ""}));
    }
    // Of 90 connections at least 30 must be turned away.
    EXPECT_TRUE(WaitUntil([&] { return ended >= Over; })) << ended;

    int heard = 0;
    WebSocket pupil(To(withAccounts, "tom@example.org:key"));
    pupil.OnReceived.Add([&](std::string_view) { ++heard; });
    pupil.Send(Hello);
    // Somebody with another account still finds a free connection, and the teacher's room and
    // connection have lasted through it.
    EXPECT_TRUE(WaitUntil([&] { return heard > 0; }));
    EXPECT_TRUE(withAccounts.OpenRooms().contains("Hand"));
    EXPECT_FALSE(hasTeacherEnded);
}
