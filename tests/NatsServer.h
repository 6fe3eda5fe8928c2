/*
 * Runs nats-server as a child process on a free loopback port and brings it back there after
 * Kill(). Start() loops: it asks Answers() whether the child greets under its own name, launches
 * one when none is running, and pauses between tries. Until the first Start() has ended, a launch
 * picks a new port; later ones keep it, so Address() stays the same over a restart.
 */
#pragma once

#include <chrono>
#include <cstdint>
#include <string>
#include <thread>

#include <arpa/inet.h>
#include <csignal>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

/// A nats-server in a process and on a port of its own.
class NatsServer {
public:
    NatsServer() { Start(); }
    ~NatsServer() { Kill(); }
    NatsServer(const NatsServer&) = delete;

    /// Returns when it answers, or after half a minute. It comes back at the same port.
    void Start() {
        for (int attempt = 0; attempt < 3000 && !Answers(); ++attempt) {
            // WNOHANG only looks whether the child has ended. If so, it is reaped here and the
            // next lines launch another, before the first answer on a new port.
            if (_process > 0 && ::waitpid(_process, nullptr, WNOHANG) == _process)
                _process = 0; // another program had the port
            if (_process == 0)
                Launch();
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        _hasAnswered = true;
    }
    void Kill() {
        // The check matters: kill() with 0 would signal the test's own process group.
        if (_process > 0) {
            ::kill(_process, SIGKILL);
            ::waitpid(_process, nullptr, 0);
        }
        _process = 0;
    }
    std::string Address() const { return "nats://127.0.0.1:" + std::to_string(_port); }

private:
    void Launch() {
        if (!_hasAnswered)
            _port = FreePort();
        const std::string port = std::to_string(_port);
        // The port's text is made before the fork, so the child only has to call execlp. If that
        // fails, _exit ends the child without the exit handlers it shares with the test.
        _process = ::fork();
        if (_process > 0)
            return;
        ::execlp("nats-server", "nats-server", "--addr", "127.0.0.1", "--port", port.c_str(), "--name",
                 _name.c_str(), "--log", "/dev/null", nullptr);
        ::_exit(1);
    }
    /// A port that was free a moment ago.
    static std::uint16_t FreePort() {
        // Binding to port 0 lets the system choose; getsockname then tells which port it was.
        sockaddr_in place = Place(0);
        socklen_t size = sizeof place;
        const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
        ::bind(socket, reinterpret_cast<sockaddr*>(&place), size);
        ::getsockname(socket, reinterpret_cast<sockaddr*>(&place), &size);
        ::close(socket);
        return ntohs(place.sin_port);
    }
    /// This one, and not that of a test which runs at the same time.
    bool Answers() const {
        if (_process == 0)
            return false;
        const sockaddr_in place = Place(_port);
        const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
        const timeval patience{.tv_sec = 1};
        ::setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        std::string greeting;
        char piece[1000];
        if (::connect(socket, reinterpret_cast<const sockaddr*>(&place), sizeof place) == 0) {
            // TCP may deliver the greeting in pieces, so they are gathered up to the first line
            // break, the end of the connection or the timeout.
            for (ssize_t size;
                 greeting.find('\n') == greeting.npos && (size = ::recv(socket, piece, sizeof piece, 0)) > 0;)
                greeting.append(piece, std::size_t(size));
        }
        ::close(socket);
        // The quotes belong to the match: without them "test-12" would also be found in the
        // greeting of "test-123".
        return greeting.find('"' + _name + '"') != greeting.npos;
    }
    static sockaddr_in Place(std::uint16_t port) {
        sockaddr_in place{.sin_family = AF_INET, .sin_port = htons(port)};
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        return place;
    }

    const std::string _name = "test-" + std::to_string(::getpid());
    std::uint16_t _port = 0;
    bool _hasAnswered = false;
    pid_t _process = 0;
};
