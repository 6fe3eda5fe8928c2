#pragma once

#include "engine/Text.h"
#include "service/http/Server.h"
#include "service/rooms/RoomServer.h"
#include "tests/TemporaryFolder.h"

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <thread>
#include <utility>

/// The service's port with nothing but rooms behind it, within the test.
class RoomService {
public:
    /// With `nats`, the rooms are those of all that meet there; with a database, it has those of the one
    /// before.
    explicit RoomService(int wantedPort = 0, const std::string& nats = "",
                         Service::Database* database = nullptr)
        : RoomService(nullptr, wantedPort, nats, database) {}
    /// As for other machines. `prepare` says who has the accounts.
    explicit RoomService(
        const Service::Certificate& certificate,
        const std::function<void(Service::Server&)>& prepare = [](Service::Server&) {},
        std::size_t mostConnections = 4096)
        : RoomService(&certificate, 0, "", nullptr, prepare, mostConnections) {}
    ~RoomService() {
        _server.Stop();
        _thread.join();
    }

    int Port() const { return _port; }
    std::string Place() const { return "http://127.0.0.1:" + std::to_string(_port); }
    /// As `--service` takes it.
    std::string Address() const { return Engine::Replaced(Place(), "//", "//a:b@"); }
    std::set<std::string> OpenRooms() const { return _rooms.OpenRooms(); }
    static constexpr const char* Credential = "YTpi"; // the same in Base64

private:
    RoomService(
        const Service::Certificate* certificate, int wantedPort, const std::string& nats,
        Service::Database* database,
        const std::function<void(Service::Server&)>& prepare = [](Service::Server&) {},
        std::size_t mostConnections = 4096)
        : _port(certificate ? _server.OpenForOthers(wantedPort, *certificate) : _server.Open(wantedPort)),
          _rooms(_server.WhoMayAsk(),
                 nats.empty() ? Service::OwnRooms(database)
                              : std::move(*Service::RoomsOverNats(nats, Place())),
                 mostConnections) {
        _server.HandOverRooms([this](int socket, std::string address, std::string received) {
            _rooms.Add(socket, std::move(address), std::move(received));
        });
        prepare(_server);
        _thread = std::thread([this] { _server.Serve(); });
    }

    TemporaryFolder _folder;
    Service::Router _router;
    Service::Server _server{_router, "a:b", _folder / "incoming", nullptr};
    int _port;
    Service::RoomServer _rooms;
    std::thread _thread;
};
