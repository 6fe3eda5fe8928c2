#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <list>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Service {

/// What one program has open to the service. Whoever says nothing, or too much, is no longer waited for.
class Connection {
public:
    /// Whether the service knows who asks this, by the beginning of a question.
    using Knowing = std::function<bool(std::string_view received)>;
    /// `address` is the machine's on the other side.
    Connection(int socket, std::string address, const Knowing& isKnown)
        : _socket(socket), _address(std::move(address)), _isKnown(isKnown), _received(4096) {}
    ~Connection();
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    /// False when none comes. Then its head is read, and what follows with `ExpectBody`.
    bool AwaitRequest();
    void ExpectBody(std::uint64_t length);
    /// What was read so far lies in nobody's memory any more. Whoever keeps too much gets no more.
    void LetGo() { _kept = 0; }
    /// Else what comes next isn't the beginning of a request.
    bool HasWholeBody() const { return _left == 0; }

    /// Few connections work at a time: reading a question or making an answer may take megabytes, and waiting
    /// for the other side takes little. This one works from the moment that something has come until it
    /// waits, or until this is called. Whom the service knows needn't wait for strangers.
    void Rest();
    /// Whether the other side is still there; any thread may ask.
    bool IsAwaited() const;

    /// As the system's own functions: 0 at the end, negative numbers for failures.
    ssize_t Read(char* to, std::size_t count);
    ssize_t Write(std::string_view bytes);

    const std::string& Address() const { return _address; }
    /// What has come of the request that is awaited: at least its beginning.
    std::string_view Received() const { return {_received.data() + _begin, _end - _begin}; }
    /// Another socket for the same connection, for whoever goes on with it when this is gone. Negative when
    /// there are too many.
    int Share() const;

    /// So that the other side sees the reply although it was still sending.
    void TakeLeave();

private:
    friend class Connections;
    using Clock = std::chrono::steady_clock;

    bool Wait(short forWhat, Clock::time_point until);
    bool Receive(Clock::time_point until);
    bool Work();

    int _socket;
    std::string _address;
    const Knowing& _isKnown;
    std::vector<char> _received;
    std::size_t _begin = 0, _end = 0;        // of what hasn't been read yet
    std::uint64_t _left = 0;                 // bytes that may be read of this head or body
    std::uint64_t _kept = 0;                 // of what was read
    Clock::time_point _until;                // by then all of it must be there
    bool _works = false, _isOfKnown = false; // the question

    static constexpr Clock::time_point Works = Clock::time_point::max();
    std::atomic<Clock::time_point> _waitsSince = Works; // for the other side
    std::atomic<short> _waitsFor = 0;
};

/// Each has a thread to itself, which then takes another one. When there are too many, the one that has been
/// waited for longest makes room, so those that never ask anything keep nobody out; else the last of the
/// strangers does.
class Connections {
public:
    using Serving = std::function<void(Connection&)>;
    Connections(Serving serve, Connection::Knowing isKnown)
        : _serve(std::move(serve)), _isKnown(std::move(isKnown)) {}
    ~Connections() { EndAll(); }

    void Add(int socket, std::string address);
    /// Returns when all threads have ended.
    void EndAll();

private:
    void ServeNext();
    bool EndIdlest();
    void MakeRoom(std::unique_lock<std::mutex>& lock);

    Serving _serve;
    Connection::Knowing _isKnown;
    std::mutex _mutex;
    std::condition_variable _oneCame, _oneEnded;
    std::list<Connection> _open;
    std::deque<std::list<Connection>::iterator> _come; // of these, without a thread so far
    std::size_t _threads = 0, _freeThreads = 0;
    bool _isOver = false;
};

} // namespace Service
