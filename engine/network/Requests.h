#pragma once

#include "engine/Routine.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Engine {

struct FormPart {
    std::string name, fileName, contentType;
    std::string content;
};

struct Request {
    std::string method = "GET";
    std::string address;
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body;                 // its kind stands in the headers
    std::vector<FormPart> form;       // sent as multipart form data when there are any
    std::filesystem::path file;       // the reply goes there instead, moved into place when it is whole
    std::string sha256;               // that the file must have, as hexadecimal digits; empty: any
    std::uint64_t largest = 16 << 20; // bytes that the reply can have; a longer one is broken off
    int patience = 10;                // seconds without progress that end it
    std::function<void(std::uint64_t received, std::uint64_t total)> onProgress; // total 0: not known
    std::function<void(std::uint64_t sent, std::uint64_t total)> onSent;
};

struct Reply {
    int status = 0;          // 0: no answer at all
    std::string error;       // of the transport, or "HTTP 404" and the like; empty for a status below 400
    bool isBroken = false;   // the connection failed, before the answer or within it
    bool cantBeKept = false; // it came, but the file can't be written; `error` tells why
    std::string body;
    std::vector<std::pair<std::string, std::string>> headers;

    explicit operator bool() const { return error.empty(); }
};

/// Web requests beside the frame loop, which is told of them once a frame. Three seconds to connect, and an
/// answer that only trickles counts as none. Only the machine itself is spoken to without TLS, and
/// certificates are checked before anything is told.
class Requests {
public:
    Requests();
    ~Requests();

    /// Whoever answers at this address must have the certificate with this fingerprint
    /// (engine/network/Fingerprint.h), which then nobody else has to vouch for. Browsers decide themselves.
    void Trust(const std::string& address, const std::string& fingerprint);

    /// `ended` comes in a later frame, on the main thread.
    void Send(Request request, std::function<void(Reply)> ended);

    /// For routines: `const auto reply = requests.Send(request); co_await reply->ended;`
    struct Pending {
        Moment ended;
        Reply reply;
    };
    std::shared_ptr<Pending> Send(Request request) {
        auto pending = std::make_shared<Pending>();
        Send(std::move(request), [pending](Reply reply) {
            pending->reply = std::move(reply);
            pending->ended.Happen();
        });
        return pending;
    }

    void Update();
    /// All later requests fail at once, as without a network.
    void SetOffline(bool offline);
    std::size_t RunningCount() const;

private:
    struct Transfers;
    std::unique_ptr<Transfers> _transfers;
};

} // namespace Engine
