#pragma once

#include "service/Router.h"
#include "service/Trial.h"

#include <atomic>
#include <memory>
#include <string>

namespace httplib {
class Server;
struct Request;
struct Response;
} // namespace httplib

namespace Service {

/// Speaks HTTP on the loopback address.
class Server {
public:
    /// `credential` as "user:password"; `trial` may be none.
    Server(const Router& router, const std::string& credential, Trial* trial);
    ~Server();

    /// Takes the port, or any other when that one isn't free; answers which, or 0 for none at all.
    int Open(int port);
    /// Until `Stop`, which any thread may call.
    void Serve();
    void Stop();

private:
    void Reply(const httplib::Request& request, httplib::Response& response);
    Answer AnswerTo(const httplib::Request& request, std::string_view path, const Question& question) const;
    void Wait(float seconds) const;

    const Router& _router;
    std::string _authorization;
    Trial* _trial;
    std::string _address;
    std::atomic<bool> _stopping = false, _ended = false;
    std::unique_ptr<httplib::Server> _server;
};

} // namespace Service
