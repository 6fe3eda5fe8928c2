/*
 * Measures how fast a room service passes on what one player does, against a bare relay that
 * copies bytes between the same number of sockets. Players opens the connections, lets the first
 * one act and waits until the others have received as many bytes as one action takes, a size that
 * is found out beforehand. Class, SpreadClass and School set up one room, one room across two
 * servers and a hundred rooms. They are made when first needed and, but for the last, dropped
 * before the next kind begins, so that their processes don't disturb each other.
 */
#include "benchmarks/Measure.h"
#include "benchmarks/ServiceProcess.h"

#include "multiuser/wire/ActionFrame.h"
#include "multiuser/wire/RoomMessages.h"
#include "tests/NatsServer.h"

#include <chrono>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

using namespace Engine;
using namespace std::chrono_literals;

constexpr auto Quiet = 300ms; // until nothing more comes

// MSG_NOSIGNAL turns a closed connection into a failed call, which Require reports, where a signal
// would end the whole program.
void Send(int socket, std::string_view bytes) {
    Require(::send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL) == ssize_t(bytes.size()),
            "The other side takes what is sent");
}

// Port 0 lets the system choose a free one; getsockname then tells which, and it goes out through
// `port`.
int Listen(int& port) {
    sockaddr_in place{.sin_family = AF_INET};
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof place;
    const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
    Require(::bind(socket, reinterpret_cast<sockaddr*>(&place), size) == 0 &&
                ::listen(socket, SOMAXCONN) == 0 &&
                ::getsockname(socket, reinterpret_cast<sockaddr*>(&place), &size) == 0,
            "The relay has a port");
    port = ntohs(place.sin_port);
    return socket;
}

// Without this the system may hold back a small packet until the one before is acknowledged, and
// that wait would be measured instead of the work.
void SendAtOnce(int socket) {
    const int yes = 1;
    ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
}

int Connect(int port) {
    sockaddr_in place{.sin_family = AF_INET, .sin_port = htons(std::uint16_t(port))};
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
    Require(::connect(socket, reinterpret_cast<sockaddr*>(&place), sizeof place) == 0, "Somebody listens");
    SendAtOnce(socket);
    return socket;
}

/// Copies what comes from one to all others, in a process of its own as the service is.
class Relay {
public:
    // `port` has to stay declared before `_door`: members are initialized in that order, and its
    // `= 0` would otherwise wipe out what Listen has written. The door is open before the fork, so
    // clients can connect at once, even if the child hasn't reached accept yet. The child leaves
    // by _exit, so that it runs none of the cleanup that belongs to the parent.
    explicit Relay(std::size_t count) : _count(count), _door(Listen(port)), _process(::fork()) {
        if (_process == 0) {
            Work();
            ::_exit(0);
        }
        ::close(_door);
    }
    ~Relay() { ::waitpid(_process, nullptr, 0); } // it ends with its clients
    int port = 0;

private:
    void Work() {
        std::vector<pollfd> clients;
        // Nothing is passed on before all `_count` clients are there. With fewer, the child stays
        // in accept and the destructor waits for it.
        while (clients.size() < _count) {
            clients.push_back({.fd = ::accept(_door, nullptr, nullptr), .events = POLLIN});
            SendAtOnce(clients.back().fd);
        }
        std::vector<char> bytes(64 * 1024);
        bool isOver = false;
        while (!isOver) {
            ::poll(clients.data(), clients.size(), -1);
            for (const pollfd& from : clients) {
                if (from.revents == 0)
                    continue;
                const ssize_t size = ::recv(from.fd, bytes.data(), bytes.size(), 0);
                // One client that closes ends the relay for all, after the current round.
                isOver = isOver || size <= 0;
                for (const pollfd& to : clients) {
                    if (size > 0 && to.fd != from.fd)
                        ::send(to.fd, bytes.data(), std::size_t(size), MSG_NOSIGNAL);
                }
            }
        }
    }

    std::size_t _count;
    int _door;
    pid_t _process;
};

/// A binary frame, masked with zeros.
std::string Frame(const std::string& message) {
    const std::size_t size = message.size();
    // The second byte holds the mask bit and a length below 126; for longer messages it holds 127,
    // and eight bytes of length follow, the highest first. A message of 1,000 bytes thus gets six
    // zero bytes, then 3 and 232, as 3 * 256 + 232 = 1,000.
    std::string head{'\x82', char(0x80 | (size < 126 ? size : 127))};
    // Starting at -8 skips the loop for short messages; starting at 56 makes eight passes.
    for (int shift = size < 126 ? -8 : 56; shift >= 0; shift -= 8)
        head += char(size >> shift);
    return head + std::string(4, '\0') + message;
}

/// As often as an object that a hand moves.
std::string Action() {
    return Frame(*Wire::ToMessage(
        {.key = 500, .values = {{"Position", Vector3(1, 2, 3)}, {"Order", std::int32_t(7)}}}));
}

/// Players who only count what they get, so that they cost little themselves.
class Players {
public:
    /// Of a relay.
    Players(int port, std::size_t count) {
        while (_sockets.size() < count)
            _sockets.push_back(Connect(port));
    }
    /// Of a room that the first one opens. They come to the services in turn.
    Players(const std::vector<ServiceProcess*>& services, std::size_t count, const std::string& room) {
        for (std::size_t i = 0; i < count; ++i) {
            // With two services, players 0, 2, 4 go to the first and 1, 3, 5 to the second.
            const ServiceProcess& service = *services[i % services.size()];
            const int socket = _sockets.emplace_back(Connect(service.port));
            Send(socket, "GET /rooms HTTP/1.1\r\nHost: 127.0.0.1:" + std::to_string(service.port) +
                             "\r\nAuthorization: Basic " + service.credential +
                             "\r\nConnection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Version: 13\r\n"
                             "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n");
            std::string head;
            // Read byte by byte, so that nothing of the frames behind the head is swallowed with
            // it.
            for (char byte; !head.ends_with("\r\n\r\n"); head += byte)
                Require(::recv(socket, &byte, 1, 0) == 1, "The service takes another player");
            Send(socket, Frame(Wire::ToMessage(Wire::Hello{std::string(Wire::Version)})));
            // The second byte is taken as the length itself, which holds for a welcome of less
            // than 126 bytes that isn't masked.
            char size[2]; // behind a byte of its own
            Require(::recv(socket, size, 2, MSG_WAITALL) == 2, "The service greets");
            std::string welcome(std::size_t(size[1]), '\0');
            Require(::recv(socket, welcome.data(), welcome.size(), MSG_WAITALL) > 0, "The service greets");
            // Each player overwrites this, so in the end it is the id of the last one, to whom
            // ShareWorkspace sends.
            _lastId = std::get<Wire::Welcome>(*Wire::ReadRoomMessage(welcome)).userId;
            if (i == 0)
                Send(socket, Frame(Wire::ToMessage(Wire::CreateRoom{{room, {}, 0, 100}, ""})));
            else
                Send(socket, Frame(Wire::ToMessage(Wire::JoinRoom{room, ""})));
            std::this_thread::sleep_for(2ms); // so that the room is there for the next one
        }
    }
    ~Players() {
        for (const int socket : _sockets)
            ::close(socket);
    }
    // A copy would close the same sockets a second time.
    Players(const Players&) = delete;

    void Act(const std::string& action) const { Send(_sockets[0], action); }
    /// What has come so far.
    void Forget() const {
        // Takes only what has already arrived. Whoever wants silence has to wait for `Quiet`
        // first, as what is still on its way comes in later.
        std::vector<char> bytes(64 * 1024);
        for (const int socket : _sockets) {
            while (::recv(socket, bytes.data(), bytes.size(), MSG_DONTWAIT) > 0) {
            }
        }
    }
    /// How long one of these is that has come.
    std::size_t SizeOf(const std::string& action) const {
        // Needs two players and sockets with nothing left in them, else an older message would be
        // measured. The service needn't send an action on in the frame it came in, so its length
        // is read from what player 1 gets. The pause lets the others receive theirs, which Forget
        // then removes.
        Act(action);
        std::vector<char> bytes(1024);
        const ssize_t size = ::recv(_sockets[1], bytes.data(), bytes.size(), 0);
        std::this_thread::sleep_for(Quiet);
        Forget();
        return std::size_t(size);
    }
    void Await(std::size_t size) const {
        // Player 0 is left out, being the one who acts. The sockets are read in turn, so this
        // returns once the slowest has its bytes.
        for (std::size_t i = 1; i < _sockets.size(); ++i)
            Await(_sockets[i], size);
    }
    /// A whole workspace for whoever has come last, and an action for all behind it.
    void ShareWorkspace(const std::string& action, std::size_t size) {
        constexpr std::size_t Usual = 1'000'000; // with 2,000 parts and some paint
        const std::string scene(Usual, 's');
        Act(Frame(*Wire::ToMessage({.key = 5300, .values = {{"Scene", scene}}, .to = _lastId})));
        // Sent right behind the large message, so that the wait of the others shows whether that
        // one holds it up.
        Act(action);
        for (std::size_t i = 1; i + 1 < _sockets.size(); ++i)
            Await(_sockets[i], size);
        // This wait goes by the size of the scene alone, not by that of the whole message around
        // it.
        Await(_sockets.back(), Usual);
    }
    /// Else the service would ask them for it; but it drops whoever does so all the time.
    void ShowLife() {
        const auto now = std::chrono::steady_clock::now();
        // Callers may come here before each run: a sign goes out at most once a second.
        // `_nextSign` starts at the clock's zero, so the first call sends one.
        if (now < _nextSign)
            return;
        _nextSign = now + 1s;
        // The length is given because the bytes contain zeros; a view made from the literal alone
        // would end after two.
        for (const int socket : _sockets)
            Send(socket, std::string_view("\x8A\x80\0\0\0\0", 6));
    }

private:
    static void Await(int socket, std::size_t size) {
        // MSG_WAITALL blocks until all of `size` is there, in however many pieces it comes. Less
        // than that means the connection has ended.
        std::vector<char> bytes(size);
        Require(::recv(socket, bytes.data(), size, MSG_WAITALL) == ssize_t(size), "All get it");
    }

    std::vector<int> _sockets;
    std::string _lastId;
    std::chrono::steady_clock::time_point _nextSign;
};

void AllowManySockets() {
    // A process may raise its soft limit up to the hard one without special rights. School holds
    // 100 * 10 = 1,000 sockets open at once.
    rlimit limit{};
    ::getrlimit(RLIMIT_NOFILE, &limit);
    limit.rlim_cur = limit.rlim_max;
    ::setrlimit(RLIMIT_NOFILE, &limit);
}

/// Thirty in a room, and the same thirty with a relay.
struct Class {
    static constexpr std::size_t Size = 30;
    const std::string action = Action();
    // Declared before `relayed`, so it is destroyed after it: its destructor waits for a child
    // that ends only when a client closes.
    Relay relay{Size};
    Players relayed{relay.port, Size};
    ServiceProcess service;
    Players players{{&service}, Size, "Class"};
    std::size_t size = 0;

    Class() {
        std::this_thread::sleep_for(Quiet);
        players.Forget(); // how they have come
        size = players.SizeOf(action);
    }

    static void Share(const Players& players, const std::string& action, std::size_t size) {
        for (int i = 0; i < 60; ++i) {
            // The next action waits until all have the last one, so nothing piles up in the
            // sockets. One call makes 60 * 29 = 1,740 deliveries.
            players.Act(action);
            players.Await(size);
        }
    }
};

/// The same number in a room that two servers have in common.
struct SpreadClass {
    const std::string action = Action();
    // Declared before the services, so it is there when they start and is still there when they
    // are destroyed.
    NatsServer nats;
    ServiceProcess first{nats.Address()}, second{nats.Address()};
    Players players{{&first, &second}, Class::Size, "Class"};
    std::size_t size = 0;

    SpreadClass() {
        std::this_thread::sleep_for(Quiet);
        players.Forget();
        size = players.SizeOf(action);
    }
    void Share() {
        players.ShowLife();
        players.Act(action);
        players.Await(size);
    }
};

/// A hundred rooms of ten.
struct School {
    ServiceProcess service;
    std::vector<std::unique_ptr<Players>> rooms;

    School() {
        AllowManySockets();
        while (rooms.size() < 100) {
            rooms.push_back(
                std::make_unique<Players>(std::vector{&service}, 10, std::to_string(rooms.size())));
            // Ten players with a pause of 2 ms each take at least 20 ms, so a hundred rooms need
            // two seconds or more, in which the earlier ones must not fall silent.
            for (const auto& room : rooms)
                room->ShowLife();
        }
    }
    /// What a second of ten actions in each room costs the service.
    double ASecond(const std::string& action) const {
        for (const auto& room : rooms) {
            room->ShowLife();
            // ASecond doesn't read what its actions bring, so the last call's messages are removed
            // here, before the service's time is taken.
            room->Forget();
        }
        const double before = service.Time();
        auto next = std::chrono::steady_clock::now();
        for (int i = 0; i < 10; ++i) {
            for (const auto& room : rooms) {
                room->Act(action);
                // 10 rounds of 100 rooms, 1 ms apart, make the second. The times are counted on
                // from the start, so a late wake-up is caught up with and doesn't lengthen the
                // whole.
                std::this_thread::sleep_until(next += 1ms);
            }
        }
        return service.Time() - before;
    }
};

const Measurements measurements([] {
    std::unique_ptr<Class> lesson; // only if something here is wanted
    const auto made = [&]() -> Class& {
        if (!lesson)
            lesson = std::make_unique<Class>();
        return *lesson;
    };
    Compare(
        "rooms: 60 actions for 29 others against a relay", 1.3, [&] { made().players.ShowLife(); },
        [&] { Class::Share(made().relayed, made().action, made().action.size()); },
        [&] { Class::Share(made().players, made().action, made().size); });
    lesson.reset(); // the service slows down who has said much

    MeasureEach("rooms: a workspace for a late joiner and an action behind it", {20, Yardstick::Driver}, 20,
                [&](int) {
                    made().players.ShowLife();
                    made().players.ShareWorkspace(made().action, made().size);
                });
    lesson.reset();

    std::unique_ptr<SpreadClass> spread;
    MeasureEach("rooms: an action for 29 others at two servers", {5, Yardstick::Driver}, 200, [&](int) {
        if (!spread)
            spread = std::make_unique<SpreadClass>();
        spread->Share();
    });
    spread.reset();

    std::unique_ptr<School> school;
    // Only what ASecond returns counts, so setting up the school in the first run isn't part of
    // the result.
    MeasurePart("rooms: a second of 100 rooms of 10", 500, 5, [&] {
        if (!school)
            school = std::make_unique<School>();
        return school->ASecond(Action());
    });
});

} // namespace
