#include "service/http/Server.h"

#include "engine/LetterCase.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"
#include "service/http/Connections.h"
#include "service/http/TlsDoor.h"

#include <httplib.h>

#include <algorithm>
#include <charconv>
#include <chrono>
#include <fstream>
#include <limits>
#include <thread>

#include <arpa/inet.h>
#include <unistd.h>

namespace Service {

namespace {

constexpr const char* Loopback = "127.0.0.1";
constexpr const char* Encodings =
    "Encodings"; // the header that says what the asker understands, as it is kept here
constexpr std::uint64_t LargestBody = 1024 * 1024;
constexpr std::size_t MostInMemory = 64 * 1024; // of an answer, until it is read
constexpr std::uint64_t LargestFiles = std::uint64_t(2) * 1024 * 1024 * 1024; // as much as a user may keep

/// The library's own choice would let two services share a port.
void ReuseClosedPorts(int socket) {
    const int yes = 1;
    ::setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
}

/// A connection as the library sees it.
class Stream final : public httplib::Stream {
public:
    explicit Stream(Connection& connection) : _connection(connection) {}
    bool is_readable() const override { return true; }
    bool is_writable() const override { return true; }
    ssize_t read(char* to, std::size_t count) override { return _connection.Read(to, count); }
    ssize_t write(const char* from, std::size_t count) override { return _connection.Write({from, count}); }
    void get_remote_ip_and_port(std::string& address, int& port) const override {
        address = _connection.Address(), port = 0;
    }
    void get_local_ip_and_port(std::string& address, int& port) const override {
        address = Loopback, port = 0;
    }
    socket_t socket() const override { return 0; }

private:
    Connection& _connection;
};

/// The library's tasks only hand over connections.
class HandingOver final : public httplib::TaskQueue {
public:
    explicit HandingOver(Connections& connections) : _connections(connections) {}
    void enqueue(std::function<void()> task) override { task(); }
    void shutdown() override { _connections.EndAll(); }

private:
    Connections& _connections;
};

struct Failed {
    std::string failure;
    RECORD(Failed, failure)
};

std::uint64_t BodyLength(const httplib::Request& request) {
    if (request.has_header("Transfer-Encoding")) // it tells its end itself, and nothing is read behind it
        return std::numeric_limits<std::uint64_t>::max();
    return request.get_header_value<std::uint64_t>("Content-Length");
}

Asking AskingOf(const httplib::Request& request) {
    return Asking::Of([&](const char* name) { return request.get_header_value(name); });
}

/// From the library, which would take a second to pack a megabyte, and unpack what comes to any size.
void HideEncodings(httplib::Headers& headers) {
    headers.erase(Encodings);
    headers.erase("Content-Encoding");
    if (auto accepted = headers.extract("Accept-Encoding")) {
        accepted.key() = Encodings;
        headers.insert(std::move(accepted));
    }
}

std::string_view PathOf(const httplib::Request& request) {
    return Engine::SplitOnce(request.target, '?').first; // as it was sent; the library's own is decoded
}

/// Promises the whole reply and breaks off in it.
void CutOff(httplib::Response& response, Answer answer, std::size_t length) {
    const std::size_t whole = std::max(answer.body.size(), length + 1);
    response.set_content_provider(
        whole, answer.type,
        [body = std::move(answer.body), length](std::size_t offset, std::size_t, auto& sink) {
            const std::string_view rest = std::string_view(body).substr(0, length).substr(offset);
            return !rest.empty() && sink.write(rest.data(), rest.size());
        });
}

struct Piece {
    std::uint64_t begin = 0, length = 0;
};

/// That a question asks for, of what is so long; nothing of it when it begins behind the end. Who wants
/// several gets the whole. The library has refused what is no range.
std::optional<Piece> PieceOf(std::uint64_t size, const httplib::Request& request) {
    const std::string header = request.get_header_value("Range");
    const auto [first, last] = Engine::SplitOnce(Engine::SplitOnce(header, '=').second, '-');
    if (!request.has_header("Range") || header.find(',') != header.npos)
        return std::nullopt;
    const auto number = [](std::string_view digits) {
        constexpr std::uint64_t Far = std::numeric_limits<std::int64_t>::max();
        std::uint64_t read = Far; // also for more than there are numbers
        std::from_chars(digits.data(), digits.data() + digits.size(), read);
        return std::min(read, Far);
    };
    if (first.empty())
        return Piece{size - std::min(size, number(last)), std::min(size, number(last))};
    const std::uint64_t begin = number(first), end = std::min(size, last.empty() ? size : number(last) + 1);
    return Piece{begin, end - std::min(begin, end)};
}

/// Whole or a piece of it, as it was asked for.
void SendFile(const httplib::Request& request, httplib::Response& response, const Answer& answer) {
    const auto file = std::make_shared<std::ifstream>(answer.file, std::ios::binary | std::ios::ate);
    const auto size = std::uint64_t(std::max<std::streamoff>(file->tellg(), 0));
    const std::optional<Piece> asked = PieceOf(size, request);
    const Piece piece = asked.value_or(Piece{0, size});
    response.status = asked ? 206 : 200;
    if (asked && asked->length == 0) {
        response.status = 416;
        response.set_header("Content-Range", "bytes */" + std::to_string(size));
    } else if (asked) {
        response.set_header("Content-Range", "bytes " + std::to_string(piece.begin) + "-" +
                                                 std::to_string(piece.begin + piece.length - 1) + "/" +
                                                 std::to_string(size));
    }
    const auto bytes = std::make_shared<std::string>();
    const auto send = [=](std::size_t offset, std::size_t length, httplib::DataSink& sink) {
        constexpr std::size_t Most = 32 * 1024; // hundreds may wait with them
        bytes->resize(std::min(length, Most));
        file->seekg(std::streamoff(piece.begin + offset));
        return file->read(bytes->data(), std::streamsize(bytes->size())) &&
               sink.write(bytes->data(), bytes->size());
    };
    if (piece.length > 0)
        response.set_content_provider(piece.length, answer.type, send);
}

} // namespace

/// The library reads questions and writes answers; whom it listens to, and how long, is decided here.
class Server::Listener final : public httplib::Server {
public:
    explicit Listener(const Service::Server& server)
        : _server(server), _connections([this](Connection& connection) { Serve(connection); },
                                        [this](std::string_view received) { return IsOfKnown(received); }) {
        new_task_queue = [this] { return new HandingOver(_connections); };
    }
    /// The library's own queue is so short that a few others would keep a program waiting.
    bool QueueMore() { return ::listen(svr_sock_, SOMAXCONN) == 0; }
    void UseTls(const Certificate& certificate) {
        _door.emplace(certificate, [this](int socket, std::string address) {
            _connections.Add(socket, std::move(address));
        });
    }

    void PassOn(int socket, std::string begun) {
        _door ? _door->PassOn(socket, std::move(begun), *_server._elsewhere) : void(::close(socket));
    }

private:
    bool process_and_close_socket(socket_t socket) override {
        _door ? _door->Add(socket) : _connections.Add(socket, Loopback);
        return true;
    }

    void Serve(Connection& connection) {
        while (connection.AwaitRequest()) {
            const std::string_view received = connection.Received();
            if (_server._takeRooms && received.starts_with("GET /rooms "))
                return _server._takeRooms(connection.Share(), connection.Address(), std::string(received));
            if (_door && _server._elsewhere && !KnowsAnswer(received))
                return _door->PassOn(connection.Share(), std::string(received), *_server._elsewhere);
            bool isUnderstood = false, isLast = false;
            Stream stream(connection);
            const bool isAnswered = process_request(stream, false, isLast, [&](httplib::Request& request) {
                isUnderstood = true;
                connection.ExpectBody(BodyLength(request));
                // The library itself tells clients alone; here `ReadBody` does.
                request.progress = [&connection](std::uint64_t come, std::uint64_t) {
                    come > 0 ? connection.LetGo() : connection.Rest();
                    return true;
                };
                request.response_handler = [&connection](const auto&) { return connection.IsAwaited(); };
                request.ranges.clear(); // the library promises what isn't there, and copies it for each
                request.path.clear();   // else it is matched with a pattern, which takes much of the stack
                HideEncodings(request.headers);
            });
            if (!isAnswered || !isUnderstood || isLast || !connection.HasWholeBody())
                return connection.TakeLeave();
        }
    }

    /// Names in a head stand in any case.
    bool IsOfKnown(std::string_view received) const {
        constexpr std::string_view Name = "authorization:";
        for (std::string_view line : Engine::Lines(received)) {
            if (Engine::WithoutCase(line.substr(0, Name.size())) == Name)
                return _server._access.WasKnown(
                    {.authorization = std::string(Engine::Trimmed(line.substr(Name.size())))});
        }
        return false;
    }

    bool KnowsAnswer(std::string_view received) const {
        const auto [method, rest] = Engine::SplitOnce(received, ' ');
        const std::string_view target = Engine::SplitOnce(rest, ' ').first;
        return _server._router.Find(method, Engine::SplitOnce(target, '?').first).has_value();
    }

    const Service::Server& _server;
    Connections _connections;
    std::optional<TlsDoor> _door;
};

Server::Server(const Router& router, const std::string& credential, std::filesystem::path incoming,
               Trial* trial)
    : _router(router), _access(credential), _incoming(std::move(incoming)),
      _packing(_incoming.parent_path() / "packed"), _trial(trial),
      _listener(std::make_unique<Listener>(*this)) {
    std::error_code missing; // what an earlier service has left when it was killed
    std::filesystem::remove_all(_incoming, missing);

    _listener->set_socket_options(ReuseClosedPorts);
    // Head and body go in two pieces, and the second would wait for the first.
    _listener->set_tcp_nodelay(true);
    _listener->Get(".*", [this](const httplib::Request& request, httplib::Response& response) {
        Reply(request, response, nullptr);
    });
    const auto replyToBody = [this](const httplib::Request& request, httplib::Response& response,
                                    const httplib::ContentReader& body) { Reply(request, response, &body); };
    _listener->Post(".*", replyToBody);
    _listener->Delete(".*", replyToBody);
    // Programs with much to send ask first.
    _listener->set_expect_100_continue_handler(
        [this](const httplib::Request& request, httplib::Response& response) {
            constexpr int GoOn = 100;
            const std::optional<Answer> refusal = RefusalOf(request, TroubleWith(request));
            if (!refusal)
                return GoOn;
            response.set_content(refusal->body, refusal->type);
            response.set_header("Connection", "close"); // as the body may still come
            return response.status = refusal->status;
        });
}

Server::~Server() = default;

int Server::Open(int port) {
    if (port <= 0 || !_listener->bind_to_port(Loopback, port))
        port = std::max(_listener->bind_to_any_port(Loopback), 0);
    if (port > 0 && !_listener->QueueMore())
        return 0;
    const std::string behind = ":" + std::to_string(port), host = Loopback + behind;
    _access.SetOwn("http",
                   [=](const std::string& asked) { return asked == host || asked == "localhost" + behind; });
    _address = _access.AddressFor(host);
    return port;
}

int Server::OpenForOthers(int port, const Certificate& certificate) {
    constexpr const char* Everywhere = "0.0.0.0";
    if (port == 0)
        port = std::max(_listener->bind_to_any_port(Everywhere), 0);
    else if (!_listener->bind_to_port(Everywhere, port))
        return 0;
    if (port == 0 || !_listener->QueueMore())
        return 0;
    _listener->UseTls(certificate);
    // Only a name can be made to lead here for a page from elsewhere, and then the certificate isn't for it.
    _access.SetOwn("https", [certificate](const std::string& asked) {
        const std::string name = asked.substr(0, asked.rfind(':'));
        in_addr address;
        return name == "localhost" || ::inet_pton(AF_INET, name.c_str(), &address) == 1 ||
               certificate.IsFor(name);
    });
    _address = _access.AddressFor(Loopback + (":" + std::to_string(port)));
    return port;
}

void Server::PassOnTo(OtherServer server) {
    _elsewhere = std::move(server);
    _access.SetWayToAccounts(
        [this](int socket, std::string begun) { _listener->PassOn(socket, std::move(begun)); });
}

void Server::Serve() {
    _listener->listen_after_bind();
    _ended = true;
}

void Server::Stop() {
    _stopping = true;
    while (!_listener->is_running() && !_ended) // the library forgets what it is told before
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    _listener->stop();
}

void Server::Reply(const httplib::Request& request, httplib::Response& response,
                   const httplib::ContentReader* body) {
    const std::string_view path = PathOf(request);
    Question question{.method = request.method,
                      .encodings = request.get_header_value(Encodings),
                      .address = request.remote_addr,
                      .server = _address,
                      .letOthersGoOn = [&request] { request.progress(0, 0); },
                      .isAwaited = [&request] { return request.response_handler({}); }};
    if (request.has_header("Host"))
        question.server = _access.AddressFor(request.get_header_value("Host"));
    for (const auto& [name, value] : request.params)
        question.query.emplace(name, value);

    question.hasCredential = _access.HasCredential(AskingOf(request));
    const Trouble trouble = TroubleWith(request);
    std::optional<Answer> refusal = RefusalOf(request, trouble);
    Incoming incoming(_incoming, body && !refusal ? SpaceFor(request) : nullptr);
    if (body && refusal)
        response.set_header("Connection", "close"); // nobody reads on to the next question
    if (body && !refusal) {
        if (std::optional<Answer> wrong = ReadBody(request, *body, incoming, question))
            refusal = std::move(wrong);
    }

    if (_trial) {
        _trial->Record(question, path); // whoever reads the record may change the trouble of the next one
        if (trouble.delay > 0)
            question.letOthersGoOn();
        Wait(trouble.delay);
    }

    Answer answer = refusal ? std::move(*refusal) : AnswerTo(path, std::move(question));
    if (trouble.reply)
        answer = {.body = Engine::Replaced(*trouble.reply, "{server}", _address), .type = answer.type};
    if (request.get_header_value(Encodings).find("gzip") != std::string::npos && !request.has_header("Range"))
        _packing.Pack(answer);
    for (const auto& [name, value] : answer.headers)
        response.set_header(name, value);
    response.status = trouble.status.value_or(answer.status);
    if (answer.status == 200 && !trouble.status && !trouble.cut && answer.body.size() > MostInMemory &&
        PutOnDisk(answer)) {
        SendFile(request, response, answer);
        std::error_code gone; // with the incoming ones, when the next service begins
        std::filesystem::remove(answer.file, gone);
        return;
    }
    if (!answer.file.empty()) {
        if (!trouble.status && !trouble.cut)
            return SendFile(request, response, answer);
        const Engine::Result<std::string> bytes = Engine::ReadFile(answer.file);
        answer.body = bytes ? *bytes : "";
    }
    if (trouble.cut)
        CutOff(response, std::move(answer), std::size_t(std::max(*trouble.cut, 0)));
    else
        response.set_content(std::move(answer.body), answer.type);
}

bool Server::PutOnDisk(Answer& answer) const {
    std::error_code exists; // writing tells
    std::filesystem::create_directories(_incoming, exists);
    const std::filesystem::path file = _incoming / Engine::ToHex(Engine::RandomBytes(8));
    if (!Engine::WriteFile(file, answer.body, Engine::Readers::Owner))
        return false;
    answer.file = file;
    answer.body = {};
    return true;
}

Trouble Server::TroubleWith(const httplib::Request& request) const {
    return _trial ? _trial->TroubleWith(PathOf(request)) : Trouble();
}

std::optional<Answer> Server::RefusalOf(const httplib::Request& request, const Trouble& trouble) const {
    const Asking asking = AskingOf(request);
    if (_access.IsForeign(asking))
        return Answer{"Only pages of this service may ask it.", "text/plain", 403};
    if (trouble.reply)
        return std::nullopt; // it stands in for what there may not be
    std::optional<Router::Found> route = _router.Find(request.method, PathOf(request));
    if (!route)
        return NotFound();
    const bool mayAsk = route->asker == Asker::Anybody || _access.IsKnown(asking) ||
                        (route->asker == Asker::Page && _access.IsOwnPage(asking));
    if (!mayAsk)
        return Answer{"Only the application may ask this.", "text/plain", 401};
    if (*route->mayAsk) {
        const Question head{.method = request.method,
                            .names = std::move(route->names),
                            .accountKey = request.get_header_value("Account-Key")};
        if (!(*route->mayAsk)(head))
            return Answer{"Only who has signed in to this account may ask this.", "text/plain", 403};
    }
    const bool mayBringFiles = request.is_multipart_form_data() && _access.IsKnown(asking);
    if (!request.has_header("Transfer-Encoding") &&
        BodyLength(request) > LargestBody + (mayBringFiles ? LargestFiles : 0))
        return Answer{"This is too much.", "text/plain", 413};
    return std::nullopt;
}

std::optional<Answer> Server::ReadBody(const httplib::Request& request, const httplib::ContentReader& body,
                                       Incoming& incoming, Question& question) const {
    // The library keeps the rest: lines between pieces, and what stands around the parts of a form.
    const auto begin = [&](const httplib::MultipartFormData& part) {
        return incoming.BeginPart(part.name, part.filename.empty() ? PartKind::Text : PartKind::File);
    };
    const auto add = [&](const char* bytes, std::size_t count) {
        return request.progress(count, 0) && incoming.Add({bytes, count});
    };
    const bool isWhole = request.is_multipart_form_data() ? body(begin, add) : body(add);
    if (std::optional<Answer> refusal = incoming.Finish(question))
        return refusal;
    return isWhole ? std::nullopt : std::optional(Answer{"This isn't all.", "text/plain", 400});
}

std::unique_ptr<Space> Server::SpaceFor(const httplib::Request& request) const {
    std::optional<Router::Found> route = _router.Find(request.method, PathOf(request));
    if (!route || !*route->space || !_access.IsKnown(AskingOf(request)))
        return nullptr;
    return (*route->space)({.method = request.method, .names = std::move(route->names)});
}

Answer Server::AnswerTo(std::string_view path, Question question) const {
    std::optional<Router::Found> route = _router.Find(question.method, path);
    if (!route)
        return NotFound();
    question.names = std::move(route->names);
    try {
        return (*route->answering)(question);
    } catch (const std::exception& error) {
        Engine::Log::Error(question.method + " " + std::string(path) + " failed: " + error.what());
        const bool mayKnow = route->asker == Asker::Application;
        return {Engine::ToJson(Failed{mayKnow ? error.what() : "The service failed."}), Answer().type, 500};
    }
}

void Server::Wait(float seconds) const {
    using Clock = std::chrono::steady_clock;
    const auto until = Clock::now() + std::chrono::duration<float>(seconds);
    while (!_stopping && Clock::now() < until)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
}

} // namespace Service
