#pragma once

#include "engine/files/FileLock.h"
#include "tests/TemporaryFolder.h"

#include <optional>
#include <string>

#include <sys/types.h>

/// The service in a process of its own, so that its time can be told apart.
class ServiceProcess {
public:
    /// With `nats`, the rooms are those of all that meet there.
    explicit ServiceProcess(const std::string& nats = "");
    ~ServiceProcess();

    /// Milliseconds of all its threads so far.
    double Time() const;

    const TemporaryFolder folder;
    int port = 0;
    std::string credential;

private:
    std::optional<Engine::FileLock> _presence{std::in_place, folder / "programs.lock",
                                              Engine::FileLock::Kind::Shared};
    pid_t _process;
};
