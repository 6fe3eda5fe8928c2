#pragma once

#include "service/http/Access.h"
#include "service/http/Certificate.h"
#include "service/http/Incoming.h"
#include "service/http/OtherServer.h"
#include "service/http/Packing.h"
#include "service/http/Router.h"
#include "service/http/Trial.h"

#include <atomic>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>

namespace httplib {
class ContentReader;
struct Request;
struct Response;
} // namespace httplib

namespace Service {

/// Speaks HTTP, with this machine or with others. Whoever may not ask is refused before the body is read, and
/// files that come along go to the disk.
class Server {
public:
    /// `credential` as "user:password"; files come into the folder `incoming`, which is cleared; `trial` may
    /// be none.
    Server(const Router& router, const std::string& credential, std::filesystem::path incoming, Trial* trial);
    ~Server();

    /// For this machine alone. Takes the port, or any other when that one isn't free; answers which, or 0 for
    /// none at all.
    int Open(int port);
    /// For all machines, with TLS. Takes the port, or any for 0; answers which, or 0 when it isn't free.
    int OpenForOthers(int port, const Certificate& certificate);
    /// Who asks for `/rooms` is handed to `take`, with his machine's address and what has come from him; to
    /// be called before `Serve`.
    using Taking = std::function<void(int socket, std::string address, std::string received)>;
    void HandOverRooms(Taking take) { _takeRooms = std::move(take); }
    /// What the router doesn't know is asked there, for whoever comes from other machines; to be called
    /// before `Serve`.
    void PassOnTo(OtherServer server);
    const Access& WhoMayAsk() const { return _access; }
    /// Whoever has signed in may ask as the application does; to be called before `Serve`.
    void LetIn(Access::IsKeyTo isKeyTo) { _access.SetAccounts(std::move(isKeyTo)); }
    /// Until `Stop`, which any thread may call.
    void Serve();
    void Stop();

private:
    class Listener;

    /// `body` is none where there can't be any.
    void Reply(const httplib::Request& request, httplib::Response& response,
               const httplib::ContentReader* body);
    Trouble TroubleWith(const httplib::Request& request) const;
    /// Why the question can't be asked.
    std::optional<Answer> RefusalOf(const httplib::Request& request, const Trouble& trouble) const;
    /// None where no files may come.
    std::unique_ptr<Space> SpaceFor(const httplib::Request& request) const;
    /// Why it was refused.
    std::optional<Answer> ReadBody(const httplib::Request& request, const httplib::ContentReader& body,
                                   Incoming& incoming, Question& question) const;
    Answer AnswerTo(std::string_view path, Question question) const;
    /// Whoever reads it slowly, or never, takes no memory meanwhile. False when there is no room.
    bool PutOnDisk(Answer& answer) const;
    void Wait(float seconds) const;

    const Router& _router;
    Access _access;
    std::filesystem::path _incoming;
    Packing _packing;
    Trial* _trial;
    std::string _address;
    Taking _takeRooms;
    std::optional<OtherServer> _elsewhere;
    std::atomic<bool> _stopping = false, _ended = false;
    std::unique_ptr<Listener> _listener;
};

} // namespace Service
