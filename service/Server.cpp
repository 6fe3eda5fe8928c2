/*
 * Serves HTTP on the loopback address with httplib, which only carries the requests: all go to
 * Reply, which makes a Question of them, lets AnswerTo find and ask the route, and sends the
 * answer from memory or from a file. A Trial may delay, replace or cut off what is sent. Open has
 * to come before Serve, since it binds the port and sets the address that routes build links from.
 * Stop comes from another thread, because Serve blocks.
 */
#include "service/Server.h"

#include "engine/Cipher.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Text.h"

#include <httplib.h>

#include <algorithm>
#include <chrono>
#include <fstream>
#include <thread>

namespace Service {

namespace {

constexpr const char* Loopback = "127.0.0.1";

/// The library's own choice would let two services share a port.
void ReuseClosedPorts(int socket) {
    // SO_REUSEADDR lets a service that starts again take its port while old connections still
    // linger there.
    const int yes = 1;
    ::setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
}

/// Promises the whole reply and breaks off in it.
void CutOff(httplib::Response& response, Answer answer, std::size_t length) {
    // Promises at least one byte more than is sent, so that the reply is incomplete even when the
    // cut lies past its end. Of 10 bytes cut at 4 it promises 10 and sends 4; cut at 20 it
    // promises 21 and sends 10.
    const std::size_t whole = std::max(answer.body.size(), length + 1);
    response.set_content_provider(
        whole, answer.type,
        [body = std::move(answer.body), length](std::size_t offset, std::size_t, auto& sink) {
            const std::string_view rest = std::string_view(body).substr(0, length).substr(offset);
            return !rest.empty() && sink.write(rest.data(), rest.size());
        });
}

/// Whole or a range of it, as it was asked for.
void SendFile(httplib::Response& response, const Answer& answer) {
    // Opened at its end, so that the position tells the size. The library calls the provider after
    // this function has returned and needs one that can be copied, hence the shared pointer.
    const auto file = std::make_shared<std::ifstream>(answer.file, std::ios::binary | std::ios::ate);
    const auto size = file->tellg();
    const auto send = [file, piece = std::string()](std::size_t offset, std::size_t length,
                                                    httplib::DataSink& sink) mutable {
        constexpr std::size_t Most = 1024 * 1024;
        // A piece is at most 1 MiB, so that a large file never lies in memory whole; the library
        // asks again from the next offset. 2.5 MiB go out as 1, 1 and 0.5.
        piece.resize(std::min(length, Most));
        file->seekg(std::streamoff(offset));
        return file->read(piece.data(), std::streamsize(piece.size())) &&
               sink.write(piece.data(), piece.size());
    };
    response.status = -1; // the library knows whether a range was asked for
    if (size > 0)
        response.set_content_provider(std::size_t(size), answer.type, send);
}

} // namespace

Server::Server(const Router& router, const std::string& credential, Trial* trial)
    : _router(router), _authorization("Basic " + Engine::ToBase64(credential)), _trial(trial),
      _server(std::make_unique<httplib::Server>()) {
    _server->set_socket_options(ReuseClosedPorts);
    _server->set_tcp_nodelay(true); // head and body go in two pieces, and the second would wait for the first
    const auto reply = [this](const httplib::Request& request, httplib::Response& response) {
        Reply(request, response);
    };
    // The patterns take any path, since the router and not the library decides what exists.
    _server->Get(".*", reply);
    _server->Post(".*", reply);
    _server->Delete(".*", reply);
}

Server::~Server() = default;

int Server::Open(int port) {
    // The library answers -1 when it finds no port at all, which becomes 0 here.
    if (port <= 0 || !_server->bind_to_port(Loopback, port))
        port = std::max(_server->bind_to_any_port(Loopback), 0);
    _address = "http://" + std::string(Loopback) + ":" + std::to_string(port);
    return port;
}

void Server::Serve() {
    _server->listen_after_bind();
    _ended = true;
}

void Server::Stop() {
    // Set first, so that replies held up in Wait go on at once and don't keep Serve from
    // returning.
    _stopping = true;
    // _ended is needed for a server that has already returned from Serve, or never got to listen:
    // it won't be running again, and this would wait forever.
    while (!_server->is_running() && !_ended) // the library forgets what it is told before
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    _server->stop();
}

void Server::Reply(const httplib::Request& request, httplib::Response& response) {
    // As it was sent; the library's own path is decoded already.
    const std::string_view path = Engine::SplitOnce(request.target, '?').first;
    Question question{.method = request.method, .body = request.body, .server = _address};
    for (const auto& [name, value] : request.params)
        question.query.emplace(name, value);
    for (const auto& [name, part] : request.files)
        question.parts.emplace(name, part.content);

    Trouble trouble;
    if (_trial) {
        trouble = _trial->TroubleWith(path);
        _trial->Record(question, path); // whoever reads the record may change the trouble of the next one
        Wait(trouble.delay);
    }

    // The route is asked even when the trial then replaces its reply, so whatever it changes is
    // changed all the same.
    Answer answer = AnswerTo(request, path, question);
    if (trouble.reply)
        answer = {.body = Engine::Replaced(*trouble.reply, "{server}", _address), .type = answer.type};
    response.status = trouble.status.value_or(answer.status);
    if (!answer.file.empty()) {
        // SendFile leaves the status to the library and sends all that was asked for. With a
        // status or a cut from the trial, the file is therefore read into the body and goes the
        // ordinary way.
        if (!trouble.status && !trouble.cut)
            return SendFile(response, answer);
        const Engine::Result<std::string> bytes = Engine::ReadFile(answer.file);
        answer.body = bytes ? *bytes : "";
    }
    if (trouble.cut)
        CutOff(response, std::move(answer), std::size_t(std::max(*trouble.cut, 0)));
    else
        response.set_content(std::move(answer.body), answer.type);
}

Answer Server::AnswerTo(const httplib::Request& request, std::string_view path,
                        const Question& question) const {
    // An unknown path is answered with 404 before the credential is looked at; a wrong credential
    // gets 401 before the route runs.
    std::optional<Router::Found> route = _router.Find(request.method, path);
    if (!route)
        return NotFound();
    if (route->asker == Asker::Application && request.get_header_value("Authorization") != _authorization)
        return {"Only the application may ask this.", "text/plain", 401};
    Question named = question;
    named.names = std::move(route->names);
    // An exception from a route costs only this reply: it is logged, and the asker gets 500
    // without the details.
    try {
        return (*route->answering)(named);
    } catch (const std::exception& error) {
        Engine::Log::Error(request.method + " " + std::string(path) + " failed: " + error.what());
        return {"The service failed.", "text/plain", 500};
    }
}

void Server::Wait(float seconds) const {
    using Clock = std::chrono::steady_clock;
    // Sleeps in steps of 10 milliseconds, so that Stop needn't wait for a long delay to pass.
    const auto until = Clock::now() + std::chrono::duration<float>(seconds);
    while (!_stopping && Clock::now() < until)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
}

} // namespace Service
