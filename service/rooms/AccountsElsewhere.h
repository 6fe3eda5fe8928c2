#pragma once

#include "service/http/Access.h"

#include <chrono>
#include <functional>
#include <map>
#include <string>

namespace boost::asio {
class io_context;
}

namespace Service {

/// Has the server that keeps the accounts judge who shows the key of one, where that is another server. What
/// it has said of somebody holds for a while, also when it can't be reached.
class AccountsElsewhere {
public:
    AccountsElsewhere(boost::asio::io_context& io, const Access& access) : _io(io), _access(access) {}

    /// `authorization` as a question brings it. `then` is called at once or later, on the thread of `io`.
    void Judge(const std::string& authorization, std::function<void(bool isKnown)> then);

private:
    using Clock = std::chrono::steady_clock;

    void Remember(const std::string& authorization);

    boost::asio::io_context& _io;
    const Access& _access;
    std::map<std::string, Clock::time_point> _known; // digests of what was shown, and until when they hold
};

} // namespace Service
