/*
 * Opens web sockets to a room service on this machine and checks how they open, fail and end.
 * WhyNot reduces an attempt to one text, empty if it opened. The events of a socket come while
 * frames run, so WaitUntil drives most tests. The last one holds the frames back on purpose and
 * watches from a second connection through "hear", which works without them.
 */
#include "engine/network/WebSocket.h"

#include "engine/files/Cipher.h"
#include "engine/network/Fingerprint.h"
#include "engine/network/Requests.h"
#include "multiuser/wire/RoomMessages.h"
#include "tests/RoomService.h"
#include "tests/ServiceTest.h"

#include <atomic>
#include <optional>
#include <variant>

using namespace Engine;

namespace {

class WebSocketTest : public ServiceTest {
protected:
    /// Why there is no connection.
    std::string WhyNot(const WebSocket::Target& target) {
        // Tells three states apart: nothing yet, an empty text for an open connection, and a
        // reason for a failed one. The handlers are added after the constructor, which works
        // because the news comes in a later frame.
        std::optional<std::string> why;
        WebSocket socket(target);
        socket.OnOpened.Add([&] { why = ""; });
        socket.OnEnded.Add([&](const std::string& reason) { why = reason; });
        EXPECT_FALSE(why); // within a later frame
        EXPECT_TRUE(WaitUntil([&] { return why.has_value(); }));
        return *why;
    }
    RoomService service;
    // Declared after the service, because it asks it for its port as it is initialised.
    const std::string address = "http://127.0.0.1:" + std::to_string(service.Port());
};

} // namespace

TEST_F(WebSocketTest, SaysWhyThereIsNoConnection) {
    EXPECT_EQ(WhyNot({address + "/rooms", RoomService::Credential}), "");
    EXPECT_NE(WhyNot({address + "/rooms", "other"}), "");
    EXPECT_NE(WhyNot({address + "/", RoomService::Credential}), "");
    EXPECT_NE(WhyNot({"http://127.0.0.1:1/rooms"}), "");
    // The exact text shows that it is turned down for going without TLS and not for a failed
    // connection.
    EXPECT_EQ(WhyNot({"http://192.0.2.1/rooms"}), "There is no connection without TLS to 192.0.2.1");
    EXPECT_NE(WhyNot({"http://"}), "");
}

TEST_F(WebSocketTest, TellsNothingToAnotherCertificate) {
    std::filesystem::create_directories(Folder());
    const Result<Service::Certificate> certificate = Service::Certificate::MakeOwn(Folder(), {"localhost"});
    ASSERT_TRUE(certificate) << certificate.Why();
    // Has the form of a real fingerprint, so the refusals below come from comparing it and not
    // from failing to read it.
    const std::string fingerprint = certificate->Fingerprint(), other = ToBase64(Sha256("other"));
    RoomService secure(*certificate);
    const std::string port = ":" + std::to_string(secure.Port());
    const std::string byNumber = "https://127.0.0.1" + port, byName = "https://localhost" + port;

    // A matching fingerprint is enough, although no authority vouches for the certificate. Without
    // one the usual checks apply: a known issuer and the right name. SSL_CERT_FILE names the
    // issuers to accept, which is why "localhost" works once it is set, while the number still
    // fails.
    const WebSocket::Target target{byNumber + "/rooms", RoomService::Credential, 1000, fingerprint};
    EXPECT_EQ(WhyNot(target), "");
    EXPECT_EQ(WhyNot({byNumber + "/rooms", RoomService::Credential, 1000, other}), WrongFingerprint);
    EXPECT_NE(WhyNot({byName + "/rooms", RoomService::Credential}), "") << "nobody vouches for it";
    ::setenv("SSL_CERT_FILE", certificate->File().c_str(), 1);
    EXPECT_EQ(WhyNot({byName + "/rooms", RoomService::Credential}), "");
    EXPECT_NE(WhyNot({byNumber + "/rooms", RoomService::Credential}), "") << "it is for another name";
    ::unsetenv("SSL_CERT_FILE");

    const auto ask = [&] {
        const auto pending = runtime->Requests().Send(Request{.address = byNumber + "/nothing"});
        EXPECT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
        return pending->reply.error;
    };
    // "HTTP 404" would mean that the service was reached and just doesn't know the path, so here
    // it is the sign that the certificate was accepted.
    EXPECT_NE(ask(), "HTTP 404");
    runtime->Requests().Trust(byNumber, other);
    EXPECT_EQ(ask(), WrongFingerprint);
    // The later fingerprint for the same address replaces the earlier one.
    runtime->Requests().Trust(byNumber, fingerprint);
    EXPECT_EQ(ask(), "HTTP 404");
}

TEST_F(WebSocketTest, MayGoAmidItsOwnNews) {
    auto socket = std::make_unique<WebSocket>(WebSocket::Target{address + "/rooms", RoomService::Credential});
    // The handler destroys the socket whose event is calling it, so the socket mustn't touch
    // itself after its handlers have run.
    socket->OnOpened.Add([&] { socket.reset(); });
    EXPECT_TRUE(WaitUntil([&] { return socket == nullptr; }));
}

TEST_F(WebSocketTest, WhoIsFarBehindLearnsOfTheEnd) {
    constexpr std::size_t Largest = 500;
    const Wire::RoomMessage hello = Wire::Hello{std::string(Wire::Version), "", ""};
    // Atomic, because "hear" runs while this thread sleeps without turning frames.
    std::atomic<bool> isThere = false, isGone = false;
    const auto look = [&](std::string_view message) {
        const Result<Wire::RoomMessage> said = Wire::ReadRoomMessage(message);
        // A list with a room in it means that the slow one's room is there; an empty list counts
        // as its end only after that. The empty list from before the room existed is thus not
        // mistaken for it.
        if (const auto* const list = said ? std::get_if<Wire::RoomList>(&*said) : nullptr)
            list->rooms.empty() ? void(isGone = isThere.load()) : void(isThere = true);
    };
    WebSocket other({.address = address + "/rooms", .credential = RoomService::Credential, .hear = look});
    other.Send(Wire::ToMessage(hello));
    WebSocket slow({address + "/rooms", RoomService::Credential, Largest});
    bool hasEnded = false;
    slow.OnEnded.Add([&](const std::string&) { hasEnded = true; });
    slow.Send(Wire::ToMessage(hello));
    // The answers pile up unread, as no frames run, until they exceed the limit of 500. The room
    // created afterwards makes the slow one visible to the other.
    for (int i = 0; i < 20; ++i)
        slow.Send(Wire::ToMessage(Wire::LeaveRoom{})); // which has an answer
    slow.Send(Wire::ToMessage(Wire::CreateRoom{{"Hand", {}, 0, 11}, ""}));

    // Gives up after 3000 times 10 ms, about 30 seconds.
    for (int i = 0; i < 3000 && !isGone; ++i) // without frames, until it gives no more sign of life
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    ASSERT_TRUE(isGone);
    // Frames run again from here, and the slow one has to hear that it was cut off in the
    // meantime.
    EXPECT_TRUE(WaitUntil([&] { return hasEnded; }));
}
