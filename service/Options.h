#pragma once

#include "engine/Result.h"
#include "service/http/OtherServer.h"

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace Service {

/// All that can stand behind the service's name.
struct Options {
    std::filesystem::path data;  // a folder of its own
    std::filesystem::path trial; // makes it misbehave; empty: none
    std::string nats;            // where other servers with the same rooms are met; empty: it has its own

    /// It serves programs on other machines, with TLS and until it is ended. Otherwise those that hold
    /// `programs.lock` in its folder, on this machine.
    bool isForOthers = false;
    /// Browsers get the page, and whoever opens it may sign in. Otherwise only who has the credential is let
    /// in.
    bool isForBrowsers = false;
    // These are for others alone.
    int port = 7443;
    std::string name;                       // under which they find this machine; empty: it finds one
    std::filesystem::path certificate, key; // PEM files; empty: it makes its own
    std::optional<OtherServer> accounts;    // which has accounts and files in its place

    static Engine::Result<Options> Parse(const std::vector<std::string>& words);
};

} // namespace Service
