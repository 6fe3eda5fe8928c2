#include "engine/network/WebSocket.h"

#include "tests/RoomService.h"
#include "tests/ServiceTest.h"

#include <optional>

using namespace Engine;

namespace {

class WebSocketTest : public ServiceTest {
protected:
    /// Why there is no connection.
    std::string WhyNot(const WebSocket::Target& target) {
        std::optional<std::string> why;
        WebSocket socket(target);
        socket.OnOpened.Add([&] { why = ""; });
        socket.OnEnded.Add([&](const std::string& reason) { why = reason; });
        EXPECT_FALSE(why); // within a later frame
        EXPECT_TRUE(WaitUntil([&] { return why.has_value(); }));
        return *why;
    }
    RoomService service;
    const std::string address = "http://127.0.0.1:" + std::to_string(service.Port());
};

} // namespace

TEST_F(WebSocketTest, SaysWhyThereIsNoConnection) {
    EXPECT_EQ(WhyNot({address + "/rooms", RoomService::Credential}), "");
    EXPECT_NE(WhyNot({address + "/rooms", "other"}), "");
    EXPECT_NE(WhyNot({address + "/", RoomService::Credential}), "");
    EXPECT_NE(WhyNot({"http://127.0.0.1:1/rooms"}), "");
    EXPECT_EQ(WhyNot({"http://192.0.2.1/rooms"}), "There is no connection without TLS to 192.0.2.1");
    EXPECT_NE(WhyNot({"http://"}), "");
}

TEST_F(WebSocketTest, MayGoAmidItsOwnNews) {
    auto socket = std::make_unique<WebSocket>(WebSocket::Target{address + "/rooms", RoomService::Credential});
    socket->OnOpened.Add([&] { socket.reset(); });
    EXPECT_TRUE(WaitUntil([&] { return socket == nullptr; }));
}
