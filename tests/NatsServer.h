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

    /// Returns when it answers, or after half a minute.
    void Start() {
        _process = ::fork();
        if (_process == 0) {
            const std::string port = std::to_string(_port);
            ::execlp("nats-server", "nats-server", "--addr", "127.0.0.1", "--port", port.c_str(), "--log",
                     "/dev/null", nullptr);
            ::_exit(1);
        }
        for (int attempt = 0; attempt < 3000 && !Answers(); ++attempt)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    void Kill() {
        if (_process > 0) {
            ::kill(_process, SIGKILL);
            ::waitpid(_process, nullptr, 0);
        }
        _process = 0;
    }
    std::string Address() const { return "nats://127.0.0.1:" + std::to_string(_port); }

private:
    /// A port that was free a moment ago.
    static std::uint16_t FreePort() {
        sockaddr_in place = Place(0);
        socklen_t size = sizeof place;
        const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
        ::bind(socket, reinterpret_cast<sockaddr*>(&place), size);
        ::getsockname(socket, reinterpret_cast<sockaddr*>(&place), &size);
        ::close(socket);
        return ntohs(place.sin_port);
    }
    bool Answers() const {
        const sockaddr_in place = Place(_port);
        const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
        const int result = ::connect(socket, reinterpret_cast<const sockaddr*>(&place), sizeof place);
        ::close(socket);
        return result == 0;
    }
    static sockaddr_in Place(std::uint16_t port) {
        sockaddr_in place{.sin_family = AF_INET, .sin_port = htons(port)};
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        return place;
    }

    const std::uint16_t _port = FreePort();
    pid_t _process = 0;
};
