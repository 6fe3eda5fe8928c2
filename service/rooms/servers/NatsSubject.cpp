#include "service/rooms/servers/NatsSubject.h"

#include "engine/Text.h"

#include <cstdint>
#include <mutex>
#include <thread>
#include <utility>

#include <nats/nats.h>

namespace Service {

namespace {

constexpr const char* Subject = "vitrane.rooms";
constexpr std::int64_t BetweenAttempts = 100, BetweenSigns = 1000, LongestWrite = 1000; // milliseconds
constexpr int MostBytesWaiting = 256 << 20;

} // namespace

struct NatsSubject::Connection {
    ~Connection() {
        natsConnection_Close(connection);
        if (listening.joinable())
            listening.join();
        natsSubscription_Destroy(subscription);
        natsConnection_Destroy(connection);
    }

    natsStatus Open(const std::string& address) {
        std::vector<std::string> addresses;
        for (const std::string_view one : Engine::Split(address, ','))
            addresses.emplace_back(one);
        std::vector<const char*> servers;
        for (const std::string& one : addresses)
            servers.push_back(one.c_str());

        natsOptions* made = nullptr;
        natsStatus status = natsOptions_Create(&made);
        const std::unique_ptr<natsOptions, decltype(&natsOptions_Destroy)> options(made, natsOptions_Destroy);
        const auto then = [&](auto function, auto... arguments) {
            if (status == NATS_OK)
                status = function(arguments...);
        };
        then(natsOptions_SetServers, made, servers.data(), int(servers.size()));
        then(natsOptions_SetSecure, made, address.starts_with("tls://"));
        then(natsOptions_SetMaxReconnect, made, -1);
        then(natsOptions_SetReconnectWait, made, BetweenAttempts);
        then(natsOptions_SetPingInterval, made,
             BetweenSigns); // else a silent machine is noticed after minutes
        then(natsOptions_SetWriteDeadline, made, LongestWrite);
        then(natsOptions_SetSendAsap, made, true); // else the library collects for a while
        then(natsOptions_SetNoEcho, made, true);
        then(natsConnection_Connect, &connection, made);
        then(natsConnection_SubscribeSync, &subscription, connection, Subject);
        then(natsSubscription_SetPendingLimits, subscription, -1, MostBytesWaiting);
        if (status == NATS_OK)
            listening = std::thread([this] { Listen(); });
        return status;
    }

    void Listen() {
        constexpr std::int64_t Long = 1000 * 60 * 60;
        natsStatus status = NATS_OK;
        while (status != NATS_CONNECTION_CLOSED && status != NATS_INVALID_SUBSCRIPTION) {
            natsMsg* message = nullptr;
            status = natsSubscription_NextMsg(&message, subscription, Long);
            if (status != NATS_OK)
                continue;
            std::string bytes(natsMsg_GetData(message), std::size_t(natsMsg_GetDataLength(message)));
            natsMsg_Destroy(message);
            const std::lock_guard lock(mutex);
            heard.push_back(std::move(bytes));
            if (heard.size() == 1 && wake)
                wake();
        }
    }

    std::mutex mutex;
    std::vector<std::string> heard;
    std::function<void()> wake;
    natsConnection* connection = nullptr;
    natsSubscription* subscription = nullptr; // a second one would have an order of its own
    std::thread listening;
};

Engine::Result<std::unique_ptr<NatsSubject>> NatsSubject::Connect(const std::string& address) {
    auto connection = std::make_unique<Connection>();
    if (const natsStatus status = connection->Open(address); status != NATS_OK)
        return Engine::Error(std::string("The nats-server can't be used: ") + natsStatus_GetText(status));
    return std::unique_ptr<NatsSubject>(new NatsSubject(std::move(connection)));
}

NatsSubject::NatsSubject(std::unique_ptr<Connection> connection) : _connection(std::move(connection)) {}
NatsSubject::~NatsSubject() = default;

void NatsSubject::Say(std::string_view bytes) {
    // Whatever fails is noticed as lost by those who miss it.
    natsConnection_Publish(_connection->connection, Subject, bytes.data(), int(bytes.size()));
}

std::vector<std::string> NatsSubject::Take() {
    const std::lock_guard lock(_connection->mutex);
    return std::exchange(_connection->heard, {});
}

void NatsSubject::OnNews(std::function<void()> wake) {
    const std::lock_guard lock(_connection->mutex);
    _connection->wake = std::move(wake);
}

bool NatsSubject::IsConnected() const {
    return natsConnection_Status(_connection->connection) == NATS_CONN_STATUS_CONNECTED;
}

} // namespace Service
