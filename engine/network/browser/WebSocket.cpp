#include "engine/network/WebSocket.h"

#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/Text.h"

#include <emscripten/websocket.h>

#include <algorithm>
#include <vector>

namespace Engine {

/// The browser's own connection.
struct WebSocket::Line : std::enable_shared_from_this<Line> {
    explicit Line(WebSocket& owner) : owner(&owner) {}

    void Begin(const Target& target) {
        const std::string address = "ws" + target.address.substr(4); // for "http" or "https"
        // Browsers let a page say nothing else with its question.
        std::string credential = target.credential;
        std::ranges::replace(credential, '+', '-');
        std::ranges::replace(credential, '/', '_');
        std::erase(credential, '=');
        const std::string protocols = "vitrane,credential." + credential;
        EmscriptenWebSocketCreateAttributes attributes{address.c_str(), protocols.c_str(), EM_TRUE};
        socket = emscripten_websocket_new(&attributes);
        if (socket <= 0)
            return Tell([](WebSocket& to) { to.OnEnded("The browser makes no connection."); });
        emscripten_websocket_set_onopen_callback(socket, this,
                                                 [](int, const EmscriptenWebSocketOpenEvent*, void* line) {
                                                     return static_cast<Line*>(line)->Open();
                                                 });
        emscripten_websocket_set_onmessage_callback(
            socket, this, [](int, const EmscriptenWebSocketMessageEvent* event, void* line) {
                std::string message(reinterpret_cast<const char*>(event->data), event->numBytes);
                static_cast<Line*>(line)->Tell(
                    [message = std::move(message)](WebSocket& to) { to.OnReceived(message); });
                return EM_TRUE;
            });
        emscripten_websocket_set_onclose_callback(socket, this,
                                                  [](int, const EmscriptenWebSocketCloseEvent*, void* line) {
                                                      static_cast<Line*>(line)->isOpen = false;
                                                      static_cast<Line*>(line)->Tell([](WebSocket& to) {
                                                          to.OnEnded("The connection has ended.");
                                                      });
                                                      return EM_TRUE;
                                                  });
    }

    EM_BOOL Open() {
        isOpen = true;
        for (std::string& message : std::exchange(early, {}))
            Send(std::move(message));
        Tell([](WebSocket& to) { to.OnOpened(); });
        return EM_TRUE;
    }

    void Send(std::string message) {
        if (isOpen)
            emscripten_websocket_send_binary(socket, message.data(), std::uint32_t(message.size()));
        else
            early.push_back(std::move(message));
    }

    void Leave() {
        owner = nullptr;
        if (socket <= 0)
            return;
        emscripten_websocket_close(socket, 1000, nullptr); // what was sent still goes
        emscripten_websocket_delete(socket);
    }

    /// The browser calls between frames.
    void Tell(std::function<void(WebSocket&)> news) {
        Runtime::Current().Tasks().Post([self = shared_from_this(), news = std::move(news)] {
            if (self->owner)
                news(*self->owner);
        });
    }

    WebSocket* owner;
    EMSCRIPTEN_WEBSOCKET_T socket = 0;
    bool isOpen = false;
    std::vector<std::string> early; // until it is open
};

WebSocket::WebSocket(const Target& target) : _line(std::make_shared<Line>(*this)) { _line->Begin(target); }
WebSocket::~WebSocket() { _line->Leave(); }
void WebSocket::Send(std::string message) { _line->Send(std::move(message)); }

} // namespace Engine
