#pragma once

#include "service/Incoming.h"
#include "service/Router.h"
#include "service/Trial.h"

#include <atomic>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>

namespace httplib {
class ContentReader;
struct Request;
struct Response;
} // namespace httplib

namespace Service {

/// Speaks HTTP on the loopback address. Whoever may not ask is refused before the body is read, and files
/// that come along go to the disk.
class Server {
public:
    /// `credential` as "user:password"; files come into the folder `incoming`, which is cleared; `trial` may
    /// be none.
    Server(const Router& router, const std::string& credential, std::filesystem::path incoming, Trial* trial);
    ~Server();

    /// Takes the port, or any other when that one isn't free; answers which, or 0 for none at all.
    int Open(int port);
    /// Until `Stop`, which any thread may call.
    void Serve();
    void Stop();

private:
    class Listener;

    /// `body` is none where there can't be any.
    void Reply(const httplib::Request& request, httplib::Response& response,
               const httplib::ContentReader* body);
    bool HasCredential(const httplib::Request& request) const;
    /// Asked by a page that a browser has from elsewhere, perhaps by a name that leads here.
    bool IsForeign(const httplib::Request& request) const;
    Trouble TroubleWith(const httplib::Request& request) const;
    /// Why the question can't be asked.
    std::optional<Answer> RefusalOf(const httplib::Request& request, const Trouble& trouble) const;
    /// Why it was refused.
    std::optional<Answer> ReadBody(const httplib::Request& request, const httplib::ContentReader& body,
                                   Incoming& incoming, Question& question) const;
    Answer AnswerTo(std::string_view path, Question question) const;
    void Wait(float seconds) const;

    const Router& _router;
    std::string _authorization;
    std::filesystem::path _incoming;
    Trial* _trial;
    std::string _address;
    std::atomic<bool> _stopping = false, _ended = false;
    std::unique_ptr<Listener> _listener;
};

} // namespace Service
