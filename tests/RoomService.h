#pragma once

#include "service/http/Server.h"
#include "service/rooms/RoomServer.h"
#include "tests/TemporaryFolder.h"

#include <memory>
#include <string>
#include <thread>
#include <utility>

/// The service's port with nothing but rooms behind it, within the test.
class RoomService {
public:
    explicit RoomService(int wantedPort = 0) : _port(_server.Open(wantedPort)), _rooms(_server.WhoMayAsk()) {
        _server.HandOverRooms(
            [this](int socket, std::string received) { _rooms.Add(socket, std::move(received)); });
        _thread = std::thread([this] { _server.Serve(); });
    }
    ~RoomService() {
        _server.Stop();
        _thread.join();
    }

    int Port() const { return _port; }
    /// As `--service` takes it.
    std::string Address() const { return "http://a:b@127.0.0.1:" + std::to_string(_port); }
    static constexpr const char* Credential = "YTpi"; // the same in Base64

private:
    TemporaryFolder _folder;
    Service::Router _router;
    Service::Server _server{_router, "a:b", _folder / "incoming", nullptr};
    int _port;
    Service::RoomServer _rooms;
    std::thread _thread;
};
