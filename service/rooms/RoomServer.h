#pragma once

#include "service/http/Access.h"
#include "service/rooms/SharedRooms.h"

#include <memory>
#include <set>
#include <string>

namespace Service {

/// Serves all rooms over WebSockets, on a thread of its own. One message is a binary frame. Whoever floods it
/// waits in his own socket, and whoever doesn't read what comes for him is dropped.
class RoomServer {
public:
    /// For no more connections than `most`, and than the system allows.
    explicit RoomServer(const Access& access, std::unique_ptr<SharedRooms> shared = OwnRooms(),
                        std::size_t most = 4096);
    ~RoomServer();

    /// A connection from `address`, whose request begins with `received`; it is this server's from now on.
    /// Any thread may call this.
    void Add(int socket, std::string address, std::string received);
    /// Their names, on all servers that have rooms in common. Any other thread may ask, and waits for it.
    std::set<std::string> OpenRooms() const;

private:
    struct Connections;
    std::unique_ptr<Connections> _connections;
};

} // namespace Service
