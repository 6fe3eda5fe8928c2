#pragma once

#include "service/http/Certificate.h"
#include "service/http/OtherServer.h"

#include <functional>
#include <memory>
#include <string>

namespace Service {

/// Takes connections with TLS, and hands on others within this process, on which the same is said in the
/// clear. So whoever serves them needs to know nothing of it.
class TlsDoor {
public:
    using Serving = std::function<void(int socket, std::string address)>;
    /// `serve` is called from several threads, for those who have shown that they speak TLS, with their
    /// machine's address.
    TlsDoor(const Certificate& certificate, Serving serve);
    ~TlsDoor();

    /// From one thread alone.
    void Add(int socket);
    /// The other way round: a connection that was handed on, and has begun with `received`, leads to another
    /// server. It ends when that can't be reached.
    void PassOn(int socket, std::string received, const OtherServer& to);

private:
    struct Passages;
    std::unique_ptr<Passages> _passages;
};

} // namespace Service
