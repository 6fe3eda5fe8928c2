#pragma once

#include "engine/Result.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Service {

/// What all servers of a service hear and say, by a nats-server. Much may get lost while that is changed for
/// another one.
class NatsSubject {
public:
    /// `address` as "nats://user:password@host:4222", several with commas between them.
    static Engine::Result<std::unique_ptr<NatsSubject>> Connect(const std::string& address);
    ~NatsSubject();

    /// To all others. Goes at once.
    void Say(std::string_view bytes);
    static constexpr std::size_t MostBytes = 500'000; // a nats-server takes twice as much

    /// What has come since the last time, in order.
    std::vector<std::string> Take();
    /// `wake` is called when something comes to be taken, on another thread.
    void OnNews(std::function<void()> wake);
    bool IsConnected() const;

private:
    struct Connection;
    explicit NatsSubject(std::unique_ptr<Connection> connection);
    std::unique_ptr<Connection> _connection;
};

} // namespace Service
