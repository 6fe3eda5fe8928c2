#pragma once

#include "engine/Result.h"

#include <string>
#include <string_view>

namespace Service {

/// A server on another machine, as it tells programs where it is found.
struct OtherServer {
    std::string credential; // "user:password"
    std::string host, port;
    std::string fingerprint; // engine/network/Fingerprint.h

    /// "https://user:password@host:port#fingerprint"
    static Engine::Result<OtherServer> Parse(std::string_view address);
};

} // namespace Service
