#pragma once

#include "engine/Event.h"

#include <cstddef>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace Engine {

/// A connection on which both sides say something whenever they like, as binary messages. They move beside
/// the frame loop, which hears of them once a frame. Without TLS only the machine itself is spoken to, and
/// certificates are checked before anything is told.
class WebSocket {
public:
    struct Target {
        std::string address;            // "https://example.org:8080/rooms"
        std::string credential;         // Base64, as `Authorization: Basic` wants it
        std::size_t largest = 16 << 20; // bytes that a message can have; a longer one ends the connection
        std::string fingerprint;        // of the certificate there; empty: one for the host's name
        std::string account = {};       // the user's own beside the credential, in the same form
        /// In place of `OnReceived`, for what can't wait for a frame: on the connection's own thread.
        std::function<void(std::string_view)> hear = {};
    };

    /// Begins to connect.
    explicit WebSocket(const Target& target);
    /// What was sent still goes, for a second at most.
    ~WebSocket();
    WebSocket(const WebSocket&) = delete;
    WebSocket& operator=(const WebSocket&) = delete;

    /// In order, once it is open.
    void Send(std::string message);

    Event<> OnOpened;
    Event<std::string_view> OnReceived;
    /// And why. It also comes when there was no connection at all; there won't be another one.
    Event<const std::string&> OnEnded;

private:
    struct Line;
    std::shared_ptr<Line> _line;
};

} // namespace Engine
