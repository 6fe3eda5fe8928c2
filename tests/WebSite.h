/*
 * Serves a handful of pages from the test data on a local port, from a thread of its own. The
 * constructor adds the routes, opens the port and only then starts the thread, so Address() can be
 * used at once. The handlers note requests through Remember() on the serving side while the test
 * reads them with Asked(); a mutex guards the list they share.
 */
#pragma once

#include "engine/files/Files.h"
#include "service/http/Server.h"
#include "tests/Paths.h"
#include "tests/TemporaryFolder.h"

#include <mutex>
#include <string>
#include <thread>
#include <vector>

/// A few pages of the web on this machine, those of `tests/data/web`: "/", "/form", "/text", "/video". What
/// was searched there is remembered.
class WebSite {
public:
    WebSite() {
        // The empty name stands for the path "/" and the file index.html.
        for (const std::string name : {"", "form", "text", "video"})
            _router.Add("GET", "/" + name, Service::Asker::Anybody,
                        [this, name](const Service::Question& question) {
                            std::string sent;
                            // A query is noted behind the path: "/form?a=1" is remembered as
                            // "/form a=1".
                            for (const auto& [key, value] : question.query)
                                sent += " " + key + "=" + value;
                            Remember("/" + name + sent);
                            const std::string file = (name.empty() ? "index" : name) + ".html";
                            return Service::Answer{*Engine::ReadFile(TestData() / "web" / file),
                                                   "text/html; charset=utf-8"};
                        });
        _router.Add("GET", "/search", Service::Asker::Anybody, [this](const Service::Question& question) {
            // The search words are noted without their key, and the query has to contain "q".
            Remember("/search " + question.query.at("q"));
            return Service::Answer{"<h1>Found</h1>", "text/html"};
        });
        _router.Add("GET", "/film.webm", Service::Asker::Anybody, [](const Service::Question&) {
            return Service::Answer{*Engine::ReadFile(TestData() / "web/film.webm"), "video/webm"};
        });
        _port = _server.Open(0);
        _thread = std::thread([this] { _server.Serve(); });
    }
    // Serve() has to return before the thread can be joined, and a thread that is still joinable
    // when destroyed would end the program.
    ~WebSite() {
        _server.Stop();
        _thread.join();
    }

    std::string Address() const { return "http://127.0.0.1:" + std::to_string(_port); }
    std::vector<std::string> Asked() const {
        // Gives a copy, so the caller can go through it while further requests come in.
        const std::lock_guard lock(_mutex);
        return _asked;
    }

private:
    void Remember(std::string page) {
        const std::lock_guard lock(_mutex);
        _asked.push_back(std::move(page));
    }

    mutable std::mutex _mutex;
    std::vector<std::string> _asked;
    // The folder and the router stand before the server because it is built from them; members are
    // made in this order and destroyed in reverse.
    TemporaryFolder _folder;
    Service::Router _router;
    Service::Server _server{_router, "a:b", _folder / "incoming", nullptr};
    int _port;
    std::thread _thread;
};
