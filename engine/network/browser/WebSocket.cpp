/*
 * Carries messages over the browser's own WebSocket. JavaScript knows a Line by its pointer, and
 * the socket's handlers reach its Open, Receive and End through the exported functions. Do brings
 * work to the connection's thread, and Tell posts news for the owner to the runtime's tasks. The
 * Line is shared, so it can outlive its WebSocket until such work and news are done.
 */
#include "engine/network/WebSocket.h"

#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/browser/BesideFrames.h"

#include <emscripten/emscripten.h>

#include <algorithm>
#include <utility>
#include <vector>

namespace {

/// Whom the browser tells about a connection.
struct Connected {
    virtual ~Connected() = default;
    virtual void Open() = 0;
    virtual void Receive(std::string_view message) = 0;
    virtual void End() = 0;
};

} // namespace

// The browser's own connection, on the thread that opens it.
// clang-format off
EM_JS(void, OpenSocket, (Connected* line, const char* address, const char* protocols), {
    if (!Module.sockets)
        Module.sockets = new Map();
    try {
        const socket = new WebSocket(UTF8ToString(address), UTF8ToString(protocols).split(","));
        Module.sockets.set(line, socket);
        socket.binaryType = "arraybuffer";
        socket.onopen = () => Module._OpenConnected(line);
        // The bytes are freed as soon as Receive returns, so whoever keeps a message, hear
        // included, has to copy it.
        socket.onmessage = event => {
            const size = event.data.byteLength, bytes = _malloc(size);
            HEAPU8.set(new Uint8Array(event.data), bytes);
            Module._ReceiveConnected(line, bytes, size);
            _free(bytes);
        };
        socket.onclose = () => Module._EndConnected(line);
    } catch (failure) {
        console.warn("The browser makes no connection:", failure);
        Module._EndConnected(line);
    }
});

EM_JS(void, SendOnSocket, (Connected* line, const void* bytes, std::size_t size), {
    Module.sockets.get(line).send(HEAPU8.slice(bytes, bytes + size));
});

// What was sent still goes.
EM_JS(void, CloseSocket, (Connected* line), {
    const socket = Module.sockets.get(line);
    Module.sockets.delete(line);
    if (!socket)
        return;
    socket.onopen = socket.onmessage = socket.onclose = null;
    socket.close(1000);
});
// clang-format on
extern "C" EMSCRIPTEN_KEEPALIVE void OpenConnected(Connected* line) { line->Open(); }
extern "C" EMSCRIPTEN_KEEPALIVE void EndConnected(Connected* line) { line->End(); }
extern "C" EMSCRIPTEN_KEEPALIVE void ReceiveConnected(Connected* line, const char* bytes, std::size_t size) {
    line->Receive({bytes, size});
}

namespace Engine {

struct WebSocket::Line : Connected, std::enable_shared_from_this<Line> {
    Line(WebSocket& owner, const Target& target) : owner(&owner), hear(target.hear) {}

    void Begin(const Target& target) {
        // Browsers let a page say nothing else with its question.
        std::string credential = target.credential;
        // A subprotocol is an HTTP token, which has no room for / or =. So a+b/cQ== becomes
        // a-b_cQ.
        std::ranges::replace(credential, '+', '-');
        std::ranges::replace(credential, '/', '_');
        std::erase(credential, '=');
        // Only the first four letters go: https leaves its s and gives wss, http gives ws.
        Do([this, address = "ws" + target.address.substr(4), // for "http" or "https"
            protocols = "vitrane,credential." + credential] {
            OpenSocket(this, address.c_str(), protocols.c_str());
        });
    }

    // What waited is sent before the news is posted, so it stays ahead of anything that OnOpened
    // sends.
    void Open() override {
        isOpen = true;
        for (const std::string& message : std::exchange(early, {}))
            SendOnSocket(this, message.data(), message.size());
        Tell([](WebSocket& to) { to.OnOpened(); });
    }
    void Receive(std::string_view message) override {
        if (hear)
            hear(message);
        else
            Tell([message = std::string(message)](WebSocket& to) { to.OnReceived(message); });
    }
    // Also comes for a socket that never opened, and what waits in early is then not sent. If the
    // browser refuses at once, this may run while the WebSocket is still being constructed.
    void End() override {
        isOpen = false;
        hasEnded = true;
        Tell([](WebSocket& to) { to.OnEnded("The connection has ended."); });
    }

    void Send(std::string message) {
        Do([this, message = std::move(message)]() mutable {
            if (isOpen)
                SendOnSocket(this, message.data(), message.size());
            else if (!hasEnded)
                early.push_back(std::move(message));
        });
    }

    // Clearing the owner silences news that is already posted. CloseSocket then takes the handlers
    // away, so the browser no longer uses the pointer to this Line.
    void Leave() {
        owner = nullptr;
        Do([this] { CloseSocket(this); });
    }

    /// On the connection's thread: the main one, unless what comes can't wait for a frame.
    void Do(std::function<void()> work) {
        // The work holds only a bare this, so self has to keep the Line alive until it has run.
        // Without hear it runs at once, inside the call.
        if (hear)
            DoBesideFrames([self = shared_from_this(), work = std::move(work)] { work(); });
        else
            work();
    }

    /// The browser calls between frames.
    void Tell(std::function<void(WebSocket&)> news) {
        Runtime::Current().Tasks().Post([self = shared_from_this(), news = std::move(news)] {
            // Asked when the news arrives, not when it is posted: the WebSocket may be gone by
            // then.
            if (self->owner)
                news(*self->owner);
        });
    }

    WebSocket* owner;
    const std::function<void(std::string_view)> hear;
    bool isOpen = false, hasEnded = false;
    std::vector<std::string> early; // until it is open
};

WebSocket::WebSocket(const Target& target) : _line(std::make_shared<Line>(*this, target)) {
    // Can't happen in Line's constructor, as shared_from_this needs the finished shared_ptr.
    _line->Begin(target);
}
WebSocket::~WebSocket() { _line->Leave(); }
void WebSocket::Send(std::string message) { _line->Send(std::move(message)); }

} // namespace Engine
