#pragma once

#include "engine/Result.h"
#include "engine/files/FileLock.h"

#include <chrono>
#include <filesystem>
#include <optional>
#include <string>

/// The service that all programs over one data folder share: the first one starts it, and it ends with the
/// last. What takes a while here belongs beside the frame loop.
class LocalService {
public:
    /// `trial` makes it misbehave; empty: none.
    LocalService(std::filesystem::path folder, std::string trial)
        : _folder(std::move(folder)), _trial(std::move(trial)) {}

    /// Finds or starts it. It lives at least as long as this object then.
    Engine::Result<> Join();
    /// Starts it again when it has died, unless another program has done so: at once after a long life, and
    /// ever later when each life is short.
    void LookAfter();

    /// With the credential. It can be another one after a death.
    const std::string& Address() const { return _address; }
    /// How many there were so far, one after the other.
    int Lives() const { return _lives; }

private:
    using Clock = std::chrono::steady_clock;
    static constexpr std::chrono::seconds ShortestPause{1}, LongestPause{60};

    bool Runs() const;
    Engine::Result<std::string> Start() const;
    Engine::Result<> Take(const Engine::Result<std::string>& address);

    std::filesystem::path _folder;
    std::string _trial, _address;
    std::optional<Engine::FileLock> _presence; // the service ends when nobody holds one
    std::filesystem::file_time_type _begin;    // of the present life
    int _lives = 0;
    Clock::time_point _mayStart; // not before
    std::chrono::seconds _pause = ShortestPause;
};
