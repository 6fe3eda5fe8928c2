#include "service/http/Connections.h"

#include "engine/Log.h"

#include <algorithm>
#include <cerrno>
#include <deque>
#include <exception>
#include <optional>
#include <thread>
#include <utility>

#include <fcntl.h>
#include <poll.h>
#include <pthread.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Service {

namespace {

using namespace std::chrono_literals;

constexpr std::size_t ManyOpen = 500, MostOpen = 700; // from many on, one goes for each that comes
constexpr std::uint64_t MostKept = 16 * 1024;         // so a head is no longer

constexpr auto LongestPause = 5s; // between two requests
constexpr auto ShortestIdle = 1s; // the question of who has just connected is on its way
constexpr auto LongestHeadTime = 10s;
constexpr auto LongestSilence = 30s; // within a body or an answer
constexpr auto LongestLeave = 2s;
constexpr std::uint64_t SlowestBody = 16 * 1024; // bytes a second, of a poor line
constexpr std::uint64_t LongestBodySeconds = 24 * 60 * 60;

/// Where connections work. Who waits for one is called in the order in which he came; strangers wait for the
/// others, but for one in a few.
class Places {
public:
    /// False when it was turned away.
    bool Take(bool isKnown) {
        std::unique_lock lock(_mutex);
        if (_free > 0) {
            --_free;
            return true;
        }
        Waiting self;
        (isKnown ? _known : _strangers).push_back(&self);
        self.isCalled.wait(lock, [&] { return self.hasPlace.has_value(); });
        return *self.hasPlace;
    }
    void GiveBack() {
        const std::lock_guard lock(_mutex);
        const bool isForStranger = _known.empty() || (++_calls % 4 == 0 && !_strangers.empty());
        std::deque<Waiting*>& next = isForStranger ? _strangers : _known;
        if (next.empty()) {
            ++_free;
            return;
        }
        next.front()->Call(true);
        next.pop_front();
    }
    /// The stranger who came last. False when there is none.
    bool TurnOneAway() {
        const std::lock_guard lock(_mutex);
        if (_strangers.empty())
            return false;
        _strangers.back()->Call(false);
        _strangers.pop_back();
        return true;
    }

private:
    struct Waiting {
        std::condition_variable isCalled;
        std::optional<bool> hasPlace;
        void Call(bool toPlace) {
            hasPlace = toPlace;
            isCalled.notify_one();
        }
    };
    std::mutex _mutex;
    int _free = 12; // somewhat more than most machines can do at once, as some wait for the disk
    unsigned int _calls = 0;
    std::deque<Waiting*> _known, _strangers;
};

Places& ThePlaces() {
    static Places places;
    return places;
}

/// What this thread's earlier calls have taken of its stack, beyond the present one, goes back to the system:
/// the library's patterns need megabytes for a long line, and hundreds of threads may wait with them.
void GiveBackStack() {
    pthread_attr_t thread;
    if (::pthread_getattr_np(::pthread_self(), &thread) != 0)
        return;
    void* lowest = nullptr;
    std::size_t size = 0;
    ::pthread_attr_getstack(&thread, &lowest, &size);
    ::pthread_attr_destroy(&thread);
    constexpr std::uintptr_t Page = 4096, StillUsed = 16 * Page; // by the calls below
    const auto here = reinterpret_cast<std::uintptr_t>(__builtin_frame_address(0)) / Page * Page;
    const auto begin = reinterpret_cast<std::uintptr_t>(lowest);
    if (here > begin + StillUsed)
        ::madvise(lowest, here - StillUsed - begin, MADV_DONTNEED);
}

} // namespace

Connection::~Connection() {
    Rest();
    ::close(_socket);
}

bool Connection::Work() {
    if (!_works)
        _works = ThePlaces().Take(_isOfKnown);
    return _works;
}

void Connection::Rest() {
    if (!_works)
        return;
    GiveBackStack();
    _works = false;
    ThePlaces().GiveBack();
}

bool Connection::AwaitRequest() {
    if (_begin == _end && !Receive(Clock::now() + LongestPause))
        return false;
    _isOfKnown = _isKnown(Received());
    if (!Work() || (!_isOfKnown && !IsAwaited())) // a program may tell something as it ends
        return false;
    _left = MostKept;
    _kept = 0;
    _until = Clock::now() + LongestHeadTime;
    return true;
}

bool Connection::IsAwaited() const {
    pollfd socket{.fd = _socket, .events = POLLRDHUP, .revents = 0};
    return ::poll(&socket, 1, 0) == 0;
}

void Connection::ExpectBody(std::uint64_t length) {
    _left = length;
    _kept = 0;
    const std::uint64_t seconds = std::min(length / SlowestBody, LongestBodySeconds);
    _until = Clock::now() + LongestHeadTime + std::chrono::seconds(seconds);
}

ssize_t Connection::Read(char* to, std::size_t count) {
    if (_left == 0)
        return 0;
    if (_kept >= MostKept ||
        (_begin == _end && !(Receive(std::min(_until, Clock::now() + LongestSilence)) && Work())))
        return -1;
    count = std::size_t(std::min<std::uint64_t>({count, _end - _begin, _left}));
    std::copy_n(_received.begin() + std::ptrdiff_t(_begin), count, to);
    _begin += count;
    _left -= count;
    _kept += count;
    return ssize_t(count);
}

ssize_t Connection::Write(std::string_view bytes) {
    if (!Wait(POLLOUT, Clock::now() + LongestSilence))
        return -1;
    return ::send(_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
}

int Connection::Share() const { return ::fcntl(_socket, F_DUPFD_CLOEXEC, 0); }

void Connection::TakeLeave() {
    ::shutdown(_socket, SHUT_WR);
    const Clock::time_point until = Clock::now() + LongestLeave;
    while (Receive(until)) {
    }
}

/// In place of what was received before.
bool Connection::Receive(Clock::time_point until) {
    _begin = _end = 0;
    if (!Wait(POLLIN, until))
        return false;
    const ssize_t count = ::recv(_socket, _received.data(), _received.size(), MSG_DONTWAIT);
    _end = std::size_t(std::max<ssize_t>(count, 0));
    return count > 0;
}

bool Connection::Wait(short forWhat, Clock::time_point until) {
    _waitsFor = forWhat;
    _waitsSince = Clock::now();
    pollfd socket{.fd = _socket, .events = forWhat, .revents = 0};
    if (::poll(&socket, 1, 0) == 0)
        Rest();
    int ready;
    do {
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(until - Clock::now());
        ready = left > 0ms ? ::poll(&socket, 1, int(std::min<std::int64_t>(left.count(), 1 << 30))) : 0;
    } while (ready < 0 && errno == EINTR);
    _waitsSince = Works;
    return ready > 0;
}

void Connections::Add(int socket, std::string address) {
    std::unique_lock lock(_mutex);
    MakeRoom(lock);
    _come.push_back(_open.emplace(_open.end(), socket, std::move(address), _isKnown));
    if (_come.size() <= _freeThreads)
        return _oneCame.notify_one();
    ++_threads;
    lock.unlock(); // a thread takes a while to begin
    try {
        std::thread([this] { ServeNext(); }).detach();
    } catch (const std::exception& error) {
        Engine::Log::Error(std::string("A connection has to wait: ") + error.what());
        lock.lock();
        --_threads;
    }
}

/// Many come at once, and beginning and ending a thread takes longer than most answers.
void Connections::ServeNext() {
    constexpr auto LongestRest = 5s;
    std::unique_lock lock(_mutex);
    ++_freeThreads;
    while (_oneCame.wait_for(lock, LongestRest, [this] { return !_come.empty() || _isOver; }) &&
           !_come.empty()) {
        --_freeThreads;
        const auto connection = _come.front();
        _come.pop_front();
        lock.unlock();
        try {
            _serve(*connection);
        } catch (const std::exception& error) {
            Engine::Log::Error(std::string("A connection has failed: ") + error.what());
        }
        connection->Rest();
        lock.lock();
        _open.erase(connection);
        ++_freeThreads;
        _oneEnded.notify_all();
    }
    --_freeThreads;
    --_threads;
    _oneEnded.notify_all(); // while locked: nothing of this is left once all have ended
}

void Connections::MakeRoom(std::unique_lock<std::mutex>& lock) {
    while (_open.size() >= ManyOpen) {
        if ((EndIdlest() || ThePlaces().TurnOneAway()) && _open.size() < MostOpen)
            return; // as it will end soon
        _oneEnded.wait_for(lock, 10ms);
    }
}

/// Of those who really wait. False when all work, or have only begun to wait.
bool Connections::EndIdlest() {
    const auto since = [](const Connection& connection) { return connection._waitsSince.load(); };
    while (true) {
        Connection& idlest = *std::ranges::min_element(_open, {}, since);
        if (since(idlest) > Connection::Clock::now() - ShortestIdle)
            return false;
        idlest._waitsSince = Connection::Works;
        pollfd socket{.fd = idlest._socket, .events = idlest._waitsFor, .revents = 0};
        if (::poll(&socket, 1, 0) > 0)
            continue;                          // its thread only hasn't noticed yet
        ::shutdown(idlest._socket, SHUT_RDWR); // its thread wakes up and ends
        return true;
    }
}

void Connections::EndAll() {
    std::unique_lock lock(_mutex);
    for (const Connection& connection : _open)
        ::shutdown(connection._socket, SHUT_RDWR);
    _isOver = true;
    _oneCame.notify_all();
    _oneEnded.wait(lock, [this] { return _threads == 0; });
}

} // namespace Service
